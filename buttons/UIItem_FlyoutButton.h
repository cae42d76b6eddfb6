#pragma once

#include "buttons/UIItem_SimpleDropDownButton.h"

// Opens the flyout bar that its definition names. A press opens the flyout at once. While the bar that
// contains the button is in piano mode, the flyout also opens when the pointer slides onto the button. Some
// bars delay this.
class WCmnUI_UIItem_FlyoutButton : public WCmnUI_UIItem_SimpleDropDownButton {
public:
    ~WCmnUI_UIItem_FlyoutButton() override;

    int OnDDBDropDown() override;
    int OnDDBDelayDropDown() override;
    virtual IDataContext* GetFlyoutDataContext() { return GetDataContext(); }
    virtual void ShowFlyout();

    bool IsFlyoutBarOwner() override { return true; }
    bool HasEnabledContent() override;
    void DragEnter(const WCmnUI_Guid& guid) override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    virtual WCmnUI_Guid GetFlyoutBar();

private:
    static void OnDelayTimer(HWND window, UINT message, UINT_PTR id, DWORD time);

    static WCmnUI_UIItem_FlyoutButton* pendingButton;  // waits for `delayTimer`, which all buttons share
    static UINT_PTR delayTimer;
};
