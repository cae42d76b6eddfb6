#pragma once

#include "buttons/UIItem_SimpleDropDownButton.h"

// Opens the flyout bar that its definition names. A press opens the flyout at once. If the pointer slides
// onto the button in piano mode, the bar that contains the button may delay the flyout.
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
