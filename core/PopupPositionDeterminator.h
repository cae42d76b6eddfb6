#pragma once

#include "buttons/PopupDialogOwner.h"
#include "platform/mfc/values.h"

namespace Framework::UI::Experimental {

// Computes the place of a pop-up beside its launch site, inside the given bounds: on the requested side, else
// on the opposite one, else on the first side where it fits. If it fits nowhere, it goes to the requested
// side.
class PopupPositionDeterminator {
public:
    using LaunchDirection = IPopupDialogOwner::LaunchDirection;

    PopupPositionDeterminator(const CSize& size, const CRect& launchSite, const CRect& bounds,
                              LaunchDirection direction)
        : size(size), launchSite(launchSite), bounds(bounds), requested(direction) {}

    void Calc();
    CRect GetCalculatedRect() const { return rect; }
    LaunchDirection GetCalculatedDirection() const { return direction; }

    // Called by programs that use this library, never by the library itself.
    CPoint GetCalculatedPosition() const { return rect.TopLeft(); }

private:
    CRect GetPopupRectForDirection(LaunchDirection direction) const;
    LaunchDirection DetermineLaunchDirection(LaunchDirection wanted) const;
    bool Fits(LaunchDirection direction) const;
    static LaunchDirection ShiftLaunchDirectionBy(int count, LaunchDirection direction);

    CSize size;
    CRect launchSite;
    CRect bounds;
    LaunchDirection requested;
    CRect rect;
    LaunchDirection direction = {};
};

}  // namespace Framework::UI::Experimental
