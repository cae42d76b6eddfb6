/*
 * Connects a native check box with its control, which sets the mark and receives the clicks.
 */
#pragma once

#include "buttons/CheckButtonImpl.h"
#include "buttons/MFCMarkedButtonImpl.h"

// A native check box with three states.
class WMFCCheckImpl : public WMFCMarkedButtonImpl, public AbstractCheckButtonImpl {
public:
    explicit WMFCCheckImpl(WCheckButton& control);

    void SetCheck(bool check) override { CButton::SetCheck(check); }
    // 2 is BST_INDETERMINATE, which needs a button style with three states.
    void SetIndeterminate() override { CButton::SetCheck(2); }

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;

protected:
    void OnClicked() override;
};
