/*
 * Places a pop-up by testing candidate rectangles against the bounds. Calc first settles the
 * direction, then derives the rectangle from it; the getters have no result before Calc.
 * Directions are handled as numbers from 0 to 7, so that the search can step through them.
 */
#include "core/PopupPositionDeterminator.h"

namespace Framework::UI::Experimental {

void PopupPositionDeterminator::Calc() {
    direction = DetermineLaunchDirection(requested);
    rect = GetPopupRectForDirection(direction);
}

CRect PopupPositionDeterminator::GetPopupRectForDirection(LaunchDirection direction) const {
    const CRect& site = launchSite;
    CPoint corner;
    // 0 to 3 mean below, left, above and right of the site; 4 to 7 repeat these sides, but align
    // the pop-up with the other edge.
    switch (static_cast<int>(direction)) {
        default:
            corner = CPoint(site.left, site.bottom);
            break;
        case 1:
            corner = CPoint(site.left - size.cx, site.top);
            break;
        case 2:
            corner = CPoint(site.right - size.cx, site.top - size.cy);
            break;
        case 3:
            corner = CPoint(site.right, site.bottom - size.cy);
            break;
        case 4:
            corner = CPoint(site.right - size.cx, site.bottom);
            break;
        case 5:
            corner = CPoint(site.left - size.cx, site.bottom - size.cy);
            break;
        case 6:
            corner = CPoint(site.left, site.top - size.cy);
            break;
        case 7:
            corner = CPoint(site.right, site.top);
            break;
    }
    return CRect(corner, size);
}

bool PopupPositionDeterminator::Fits(LaunchDirection direction) const {
    CRect both;
    // The union exceeds the bounds unless the pop-up lies within them. Touching an edge still
    // fits.
    both.UnionRect(bounds, GetPopupRectForDirection(direction));
    return both == bounds;
}

PopupPositionDeterminator::LaunchDirection PopupPositionDeterminator::ShiftLaunchDirectionBy(
    int count, LaunchDirection direction) {
    // The mask wraps around at both ends: 0 - 2 gives 6.
    return static_cast<LaunchDirection>((static_cast<int>(direction) + count) & 7);
}

PopupPositionDeterminator::LaunchDirection PopupPositionDeterminator::DetermineLaunchDirection(
    LaunchDirection wanted) const {
    if (Fits(wanted)) return wanted;
    // 0, 1, 4 and 5 go back by two, the others forward. This keeps the alignment: 0 (below, left
    // edges aligned) becomes 6 (above, left edges aligned).
    const bool isMirroredBackwards = (static_cast<unsigned>(wanted) & ~5u) == 0;
    const LaunchDirection mirror = ShiftLaunchDirectionBy(isMirroredBackwards ? -2 : 2, wanted);
    if (Fits(mirror)) return mirror;
    for (int other = 0; other < 8; ++other)
        if (Fits(static_cast<LaunchDirection>(other))) return static_cast<LaunchDirection>(other);
    return wanted;
}

}  // namespace Framework::UI::Experimental
