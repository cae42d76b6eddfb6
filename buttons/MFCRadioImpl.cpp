#include "buttons/MFCRadioImpl.h"

#include "buttons/RadioButton.h"

WMFCRadioImpl::WMFCRadioImpl(WRadioButton& control)
    : WBaseWindowedItemImpl(control), AbstractRadioButtonImpl(control) {}

int WMFCRadioImpl::CreateItem(CWnd* parent) {
    RadioButton().SizeTypeBinding().Update(true);
    return CreateButton(*this, WS_CHILD | WS_VISIBLE | BS_RADIOBUTTON, parent);
}

int WMFCRadioImpl::SetCaption(const TmsStringT<wchar_t>& text) {
    const int result = WBaseWindowedItemImpl::SetCaption(text);
    if (GetSafeHwnd()) SetWindowText(text);
    InvalidateParentLayout();
    return result;
}

void WMFCRadioImpl::OnMnemonicFired() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    TakeFocus();
    if (self) RadioButton().Activate();
}

BOOL WMFCRadioImpl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) {
        RadioButton().Activate();
        return TRUE;
    }
    return CButton::OnChildNotify(message, wParam, lParam, result);
}
