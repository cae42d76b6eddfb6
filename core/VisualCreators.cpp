#include "core/PlatformCreators.h"
#include "frames/MFCFlyoutVisual.h"
#include "frames/MFCMainFrameVisual.h"

namespace Framework::UI::Experimental {

VisualCreators& GetVisualCreators() {
    static VisualCreators creators = [] {
        VisualCreators table;
        table.mainFrame = [](WMainFrame& frame) -> IVisual* { return new WMFCMainFrameVisual(&frame); };
        table.flyout = [](WDialog& dialog, IPopupDialogOwner& owner, WCmnUI_ToolBarData* bar,
                          CMNUI_FLYOUT_ANIMATION_STYLE) -> IVisual* {
            return new WMFCFlyoutVisual(&dialog, &owner, bar);
        };
        return table;
    }();
    return creators;
}

}  // namespace Framework::UI::Experimental
