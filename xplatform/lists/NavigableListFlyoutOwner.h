#pragma once

#include "buttons/PianoFlyoutOwner.h"
#include "xplatform/lists/NavigableListEntry.h"

// A row with a flyout bar, which opens like a submenu: by the Right key, or when the pointer enters the
// selected row.
class WNavigableListFlyoutOwner : public WPianoFlyoutOwner<WNavigableListEntry> {
public:
    WNavigableListFlyoutOwner(Row row, _ICmnUI_UIItem& item, const WCmnUI_Guid& flyoutBarRef);
    ~WNavigableListFlyoutOwner() override;

    // INavigableItem
    void ShowItem(int show, Framework::IWindowMover& mover) override;
    void DestroyItem() override;
    int OnItemPianoModeMouseEnter(unsigned flags, CPoint point) override;
    int OnItemPianoModeMouseLeave(unsigned flags) override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;

    void OnListKillFocus() override;
    bool IsBusy() const override;

    // WPianoFlyoutOwner
    void DropDownPopup(unsigned flags, CPoint point, bool fromKeyboard) override;
    void CloseUpPopup(unsigned flags, CPoint point) override;

    // IPopupDialogOwner
    Framework::PEHandle PopupGetOwnerWindow() override;
    IDataContext* PopupGetDataContext() override;
    CRect PopupGetLaunchSiteRect() override;
    LaunchDirection PopupGetLaunchDirection() override { return RightAtTop; }

private:
    void OpenFlyout();
    void CloseFlyout(bool atOnce);

    WCmnUI_Guid flyoutBarRef;
    WTimer openTimer;
};
