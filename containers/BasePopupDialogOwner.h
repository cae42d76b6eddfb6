#pragma once

#include "buttons/PopupDialogOwner.h"

class IUserInterfaceMgr;

// An owner that tells its pop-up where and how to open. Set the members before opening the pop-up.
class WBasePopupDialogOwner : public IPopupDialogOwner {
public:
    Framework::PEHandle PopupGetOwnerWindow() override;
    IDataContext* PopupGetDataContext() override;
    void PopupGiveOwnerFocus() override;
    void PopupOnDestroy() override { returnFocusTo = nullptr; }
    CRect PopupGetLaunchSiteRect() override { return launchSiteRect; }
    CRect PopupGetOwnerWindowRect() override { return anchorRect; }
    LaunchDirection PopupGetLaunchDirection() override { return launchDirection; }
    bool PopupGetAlwaysOnTop() override { return alwaysOnTop; }
    bool PopupGetShowIconsOnFlyout() override { return showIconsOnFlyout; }
    bool PopupIsTouchBar() override { return isTouchBar; }

    IUserInterfaceMgr* uiManager = nullptr;
    Framework::PEHandle ownerWindow;
    HWND returnFocusTo = nullptr;  // control that gets the focus back after its context menu
    CRect launchSiteRect;
    // The screen rectangle of the control or list row to which the pop-up belongs, or empty. The pop-up
    // avoids covering this rectangle, unless it opens at a point inside the rectangle.
    CRect anchorRect;
    LaunchDirection launchDirection = BelowAtLeft;
    bool returnFocusToDocument = true;
    bool alwaysOnTop = false;
    bool showIconsOnFlyout = false;
    bool isTouchBar = false;
};
