/*
 * Gives a pop-up default answers for owners that do not override them. The owner window receives
 * the focus and serves as launch site, one corner of which becomes the anchor point, and the
 * layout may stretch in both directions.
 */
#include "buttons/PopupDialogOwner.h"

#include "platform/windows/input.h"
#include "platform/windows/window.h"

void IPopupDialogOwner::PopupGiveOwnerFocus() { SetFocus(PopupGetOwnerWindow().GetWindow()); }

CRect IPopupDialogOwner::PopupGetLaunchSiteRect() {
    CRect rect;
    GetWindowRect(PopupGetOwnerWindow().GetWindow(), &rect);
    return rect;
}

CPoint IPopupDialogOwner::PopupGetAnchorPoint() {
    const CRect site = PopupGetLaunchSiteRect();
    switch (PopupGetLaunchDirection()) {
        case LeftAtTop:
        case AboveAtLeft:
            return {site.left, site.top};
        case AboveAtRight:
        case RightAtTop:
            return {site.right, site.top};
        case RightAtBottom:
        case BelowAtRight:
            return {site.right, site.bottom};
        // BelowAtLeft and LeftAtBottom both start from the lower left corner.
        default:
            return {site.left, site.bottom};
    }
}

Framework::LayoutProperties IPopupDialogOwner::PopupGetLayoutProperties() {
    Framework::LayoutProperties anySize;
    anySize.StretchHorizontally();
    anySize.StretchVertically();
    return anySize;
}
