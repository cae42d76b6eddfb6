#pragma once

#include "buttons/BaseWindowedItemImpl.h"
#include "buttons/CheckButtonImpl.h"

// A native check box with three states.
class WMFCCheckImpl : public CButton,
                      public WBaseWindowedItemImpl<WCmnUI_UIItem_Wnd>,
                      public AbstractCheckButtonImpl {
public:
    explicit WMFCCheckImpl(WCheckButton& control);

    void SetCheck(bool check) override { CButton::SetCheck(check); }
    void SetIndeterminate() override { CButton::SetCheck(2); }

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    int SetCaption(const TmsStringT<wchar_t>& text) override;
    void OnMnemonicFired() override;
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override {
        return MeasureMarkedCaption(dock);
    }
};
