#pragma once

#include "buttons/PopupDialogOwner.h"

class IUserInterfaceMgr;

// The stock owner: the launcher fills in the members before the pop-up opens.
class WBasePopupDialogOwner : public IPopupDialogOwner {
public:
    Framework::PEHandle PopupGetOwnerWindow() override;
    IDataContext* PopupGetDataContext() override;
    void PopupGiveOwnerFocus() override;
    void PopupOnDestroy() override { keyboard = nullptr; }
    CRect PopupGetLaunchSiteRect() override { return launchSiteRect; }
    CRect PopupGetOwnerWindowRect() override { return anchorRect; }
    LaunchDirection PopupGetLaunchDirection() override { return launchDirection; }
    bool PopupGetAlwaysOnTop() override { return alwaysOnTop; }
    bool PopupGetShowIconsOnFlyout() override { return showIconsOnFlyout; }
    bool PopupIsTouchBar() override { return isTouchBar; }

    IUserInterfaceMgr* uiManager = nullptr;
    Framework::PEHandle ownerWindow;
    HWND keyboard = nullptr;  // of a context menu: the control that gets the keyboard back
    CRect launchSiteRect;
    CRect anchorRect;  // what the pop-up belongs to, on the screen; empty: the launch site alone
    LaunchDirection launchDirection = BelowAtLeft;
    bool returnFocusToDocument = true;
    bool alwaysOnTop = false;
    bool showIconsOnFlyout = false;
    bool isTouchBar = false;
};
