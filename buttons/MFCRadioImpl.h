#pragma once

#include "buttons/BaseWindowedItemImpl.h"
#include "buttons/RadioImpl.h"

// A native radio button.
class WMFCRadioImpl : public CButton,
                      public WBaseWindowedItemImpl<WCmnUI_UIItem_Wnd>,
                      public AbstractRadioButtonImpl {
public:
    explicit WMFCRadioImpl(WRadioButton& control);

    bool IsChecked() override { return GetCheck() == 1; }
    void SetCheck(bool check) override { CButton::SetCheck(check); }
    void Uncheck() override { CButton::SetCheck(0); }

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
