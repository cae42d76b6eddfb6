/*
 * Shows plain tooltips through the platform's tooltip object and rich ones, built from a guid and
 * a data context, through WToolTipController. Creating a helper cancels the controller's tips and
 * makes it ask whether a platform tooltip is showing before it shows another. Without an owner,
 * neither kind is shown.
 */
#include "xplatform/PlatformTooltipHelper.h"

#include "binding/IDataContext.h"
#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "frames/CustomTooltip.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/windows/desktop.h"

namespace {

std::unique_ptr<Framework::UI::IPlatformTooltip> MakeTooltip(Framework::PEHandle owner) {
    const auto& create = Framework::UI::Experimental::GetPlatformElementCreators().tooltip;
    return create ? create(owner) : nullptr;
}

}  // namespace

PlatformTooltipHelper::PlatformTooltipHelper(Framework::UI::IPlatformElement* owner)
    : tooltip(MakeTooltip(owner ? owner->GetHandle() : Framework::PEHandle())), owner(owner) {
    WToolTipController& classic = WToolTipController::Instance();
    // The controller keeps this function after the helper is gone, so it captures nothing and
    // creates a tooltip object for each query.
    classic.SetAllowShowingFunc([] {
        const auto shown = MakeTooltip({});
        return !shown || !shown->IsShowing();
    });
    classic.CancelToolTips();
}

void PlatformTooltipHelper::Show(const Str& header, const Str& body, CPoint point, CRect rect) {
    if (!tooltip || !owner) return;
    if (rect.IsRectEmpty()) rect = owner->GetRect();
    tooltip->Show(header, body, point, rect);
}

void PlatformTooltipHelper::ShowRich(const WCmnUI_Guid& guid, IDataContext* context, CPoint point,
                                     CRect rect) {
    auto* uiManager = owner ? UIMgrOf(context) : nullptr;
    if (!uiManager) return;
    const CRect screen = owner->ClientToScreen(rect.IsRectEmpty() ? owner->GetRect() : rect);
    // No tip appears if the point is outside the area, or if a frame with this guid already
    // exists.
    if (!screen.PtInRect(point) || uiManager->FindFrame(guid.GetString(), context)) return;
    WToolTipController::Instance().ShowElementTip(Framework::CreateTooltip(context, guid), point, screen);
}

void PlatformTooltipHelper::Hide() {
    if (tooltip) tooltip->Hide();
}
