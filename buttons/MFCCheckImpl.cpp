#include "buttons/MFCCheckImpl.h"

#include "buttons/CheckButton.h"

WMFCCheckImpl::WMFCCheckImpl(WCheckButton& control)
    : WBaseWindowedItemImpl(control), AbstractCheckButtonImpl(control) {}

int WMFCCheckImpl::CreateItem(CWnd* parent) {
    CheckButton().SizeTypeBinding().Update(true);
    return CreateButton(*this, WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_AUTO3STATE, parent);
}

int WMFCCheckImpl::SetCaption(const TmsStringT<wchar_t>& text) {
    const int result = WBaseWindowedItemImpl::SetCaption(text);
    if (GetSafeHwnd()) SetWindowText(text);
    InvalidateParentLayout();
    return result;
}

void WMFCCheckImpl::OnMnemonicFired() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    TakeFocus();
    if (self) CheckButton().Toggle();
}

BOOL WMFCCheckImpl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) {
        CheckButton().Toggle();  // the box has gone on to its next state by itself; this sets the right one
        return TRUE;
    }
    return CButton::OnChildNotify(message, wParam, lParam, result);
}
