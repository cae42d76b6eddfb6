#include "buttons/CustomImageButtonImpl.h"
#include "buttons/MFCButtonImpl.h"
#include "buttons/MFCCheckImpl.h"
#include "buttons/MFCRadioImpl.h"
#include "buttons/WindowlessCheckImpl.h"
#include "buttons/WindowlessFlyoutButtonImpl.h"
#include "buttons/WindowlessLinkButtonImpl.h"
#include "buttons/WindowlessRadioImpl.h"
#include "core/PlatformCreators.h"

namespace Framework::UI::Experimental {
namespace {

template <class Made, class Face, class Control, class... Args>
Face* Make(Control& control, Args... arguments) {
    return new Made(control, arguments...);
}

}  // namespace

ButtonImplCreators& GetButtonImplCreators() {
    static ButtonImplCreators creators = [] {
        ButtonImplCreators table;
        table.windowlessButton = Make<WWindowlessButtonImpl<WCmnUI_UIItem_Button>, IButtonImpl, WButton>;
        table.textLink = Make<WWindowlessLinkButtonImpl, IButtonImpl, WButton, bool>;
        table.customImage = Make<WCustomImageButtonImpl, IButtonImpl, WButton>;
        table.windowedButton = Make<WMFCButtonImpl, IButtonImpl, WButton>;
        table.popupButton = Make<WWindowlessFlyoutButtonImpl, IButtonImpl, WButton>;
        table.flyoutButton = table.popupButton;
        table.windowlessCheck = Make<WWindowlessCheckImpl, ICheckButtonImpl, WCheckButton>;
        table.windowedCheck = Make<WMFCCheckImpl, ICheckButtonImpl, WCheckButton>;
        table.windowlessRadio = Make<WWindowlessRadioImpl, IRadioImpl, WRadioButton>;
        table.windowedRadio = Make<WMFCRadioImpl, IRadioImpl, WRadioButton>;
        return table;
    }();
    return creators;
}

}  // namespace Framework::UI::Experimental
