/*
 * Creates a native check box that steps through its three states by itself, and hands each click
 * to Toggle of the control.
 */
#include "buttons/MFCCheckImpl.h"

#include "buttons/CheckButton.h"

WMFCCheckImpl::WMFCCheckImpl(WCheckButton& control)
    : WMFCMarkedButtonImpl(control), AbstractCheckButtonImpl(control) {}

int WMFCCheckImpl::CreateItem(CWnd* parent) {
    CheckButton().SizeTypeBinding().Update(true);
    return CreateButton(*this, WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_AUTO3STATE, parent);
}

void WMFCCheckImpl::OnClicked() { CheckButton().Toggle(); }
