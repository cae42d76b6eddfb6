#pragma once

#include "buttons/PopupDialogOwner.h"
#include "platform/mfc/values.h"

namespace Framework::UI::Experimental {

// Places a pop-up beside what it was launched from, inside given bounds: on the side asked for, else on the
// opposite one, else wherever it fits.
class PopupPositionDeterminator {
public:
    using LaunchDirection = IPopupDialogOwner::LaunchDirection;

    PopupPositionDeterminator(const CSize& size, const CRect& launchSite, const CRect& bounds,
                              LaunchDirection direction)
        : size(size), launchSite(launchSite), bounds(bounds), requested(direction) {}

    void Calc();
    CRect GetCalculatedRect() const { return rect; }
    LaunchDirection GetCalculatedDirection() const { return direction; }

    // For programs; the library itself never calls these.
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
