/*
 * Creates a native radio button and hands clicks to the control.
 */
#include "buttons/MFCRadioImpl.h"

#include "buttons/RadioButton.h"

WMFCRadioImpl::WMFCRadioImpl(WRadioButton& control)
    : WMFCMarkedButtonImpl(control), AbstractRadioButtonImpl(control) {}

int WMFCRadioImpl::CreateItem(CWnd* parent) {
    RadioButton().SizeTypeBinding().Update(true);
    // Unlike BS_AUTORADIOBUTTON, this style leaves it to the program to set the mark.
    return CreateButton(*this, WS_CHILD | WS_VISIBLE | BS_RADIOBUTTON, parent);
}

void WMFCRadioImpl::OnClicked() { RadioButton().Activate(); }
