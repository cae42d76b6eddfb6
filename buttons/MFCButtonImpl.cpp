/*
 * Runs a native push button from its creation to the press. A click arrives as a BN_CLICKED
 * notification that the parent reflects, Return is turned into such a click, and a mnemonic takes
 * the focus first; all three end in FireButton. There, a stock button posts its command to the
 * owner window, while another button gives the focus back and then invokes its control.
 */
#include "buttons/MFCButtonImpl.h"

#include <algorithm>

#include "buttons/Button.h"
#include "buttons/ButtonMargins.h"
#include "items/AfterUse.h"
#include "items/KnownGuids.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

// The standard buttons of dialogs. A press only sends the command to the dialog, and does not fire
// "onInvoke".
struct StockButton {
    const wchar_t* item;
    WPARAM command;
    // Whether the button discards typed text. A click on such a button does not move the focus: a text field
    // that loses the focus writes its text.
    bool discardsTypedText = false;
};
constexpr StockButton kStockButtons[] = {
    {kOkItem, IDOK},
    {kCancelItem, IDCANCEL, true},
    {kCloseItem, IDCANCEL},
    {kHelpItem, IDHELP},
};

const StockButton* FindStockButton(const WCmnUI_Guid& item) {
    const auto found =
        std::ranges::find_if(kStockButtons, [&](const auto& each) { return item == each.item; });
    return found == std::end(kStockButtons) ? nullptr : found;
}

}  // namespace

WMFCButtonImpl::WMFCButtonImpl(WButton& control)
    : WBaseWindowedItemImpl(control), AbstractButtonImpl(control) {}

int WMFCButtonImpl::CreateItem(CWnd* parent) {
    Button().SizeTypeBinding().Update(true);
    const int created = CreateButton(*this, WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_PUSHBUTTON, parent);
    const StockButton* const stock = FindStockButton(GetGUID());
    // The extended style can only be changed once the window exists, so this step follows
    // CreateButton.
    if (created && stock && stock->discardsTypedText) ModifyStyleEx(0, WS_EX_NOACTIVATE);
    return created;
}

int WMFCButtonImpl::SetCaption(const TmsStringT<wchar_t>& text) {
    const int result = WBaseWindowedItemImpl::SetCaption(text);
    // The caption can be set before the window exists, and SetWindowText needs a window.
    if (GetSafeHwnd()) SetWindowText(text);
    return result;
}

void WMFCButtonImpl::FireButton() {
    if (!IsItemEnabled()) return;  // a disabled default button would otherwise react to the Return key
    if (const StockButton* const stock = FindStockButton(GetGUID())) {
        // Posted, not sent, so that the click is finished before the dialog handles the command
        // and perhaps destroys this button.
        if (CWnd* const owner = GetParentOwner()) owner->PostMessage(WM_COMMAND, stock->command, 0);
        return;
    }
    // Moving the focus runs foreign code, which may destroy this button. The weak reference tells
    // whether Invoke may still be called.
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    ReturnFocusAfterUse(*this, Use::Chosen);
    if (self) Button().Invoke();
}

void WMFCButtonImpl::OnMnemonicFired() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    TakeFocus();
    if (self) FireButton();
}

int WMFCButtonImpl::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    // BM_CLICK makes the button notify its parent, so Return takes the same path through
    // OnChildNotify as the mouse.
    if (key == VK_RETURN) SendMessage(BM_CLICK);
    return 0;
}

BOOL WMFCButtonImpl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) {
        FireButton();
        return TRUE;
    }
    return CButton::OnChildNotify(message, wParam, lParam, result);
}

Framework::LayoutProperties WMFCButtonImpl::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    auto properties = WCmnUI_UIItem_Wnd_NoWnd::CalculateLayoutProperties(dock);
    if (HasNoSize(properties)) return properties;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // A help button is a square with the side of an icon, whatever its caption.
    if (Button().AppearanceBinding().GetValue() == L"help") {
        const int side = metrics.IconSize(0);
        properties.SetFixed(CSize(side, side));
        return properties;
    }
    FitCaption(properties, metrics, GlobalProperties().GetCaption(), GetItemFont());
    return properties;
}
