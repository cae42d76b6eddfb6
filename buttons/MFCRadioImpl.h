/*
 * Connects a native radio button with its control, which reads and sets the mark and receives the
 * clicks.
 */
#pragma once

#include "buttons/MFCMarkedButtonImpl.h"
#include "buttons/RadioImpl.h"

// A native radio button.
class WMFCRadioImpl : public WMFCMarkedButtonImpl, public AbstractRadioButtonImpl {
public:
    explicit WMFCRadioImpl(WRadioButton& control);

    // GetCheck returns 1, BST_CHECKED, for a marked button.
    bool IsChecked() override { return GetCheck() == 1; }
    void SetCheck(bool check) override { CButton::SetCheck(check); }
    void Uncheck() override { CButton::SetCheck(0); }

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;

protected:
    void OnClicked() override;
};
