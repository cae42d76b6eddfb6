/*
 * Places a popup of a given size at an anchor point, aligned by flags and pushed back onto the
 * nearest monitor. If it then overlaps an excluded rectangle, such as a button, up to four places
 * next to that rectangle are tried.
 */
#include "platform/windows/desktop.h"
#include "platform/windows/menu.h"

#include <algorithm>

namespace {

RECT At(POINT corner, SIZE size) { return {corner.x, corner.y, corner.x + size.cx, corner.y + size.cy}; }

RECT KeptOn(const RECT& monitor, POINT corner, SIZE size) {
    // The left edge wins if the popup is too wide. On a monitor from 0 to 1000, width 300 at 900
    // moves to 700, and width 1200 goes to 0.
    corner.x = std::max(monitor.left, std::min(corner.x, monitor.right - size.cx));
    corner.y = std::max(monitor.top, std::min(corner.y, monitor.bottom - size.cy));
    return At(corner, size);
}

bool Contains(const RECT& outer, const RECT& inner) {
    return inner.left >= outer.left && inner.top >= outer.top && inner.right <= outer.right &&
           inner.bottom <= outer.bottom;
}

}  // namespace

BOOL CalculatePopupWindowPosition(const POINT* anchor, const SIZE* size, UINT flags, const RECT* exclude,
                                  RECT* position) {
    if (!anchor || !size || !position) return FALSE;
    MONITORINFO info;
    GetMonitorInfoW(MonitorFromPoint(*anchor, MONITOR_DEFAULTTONEAREST), &info);

    POINT corner = *anchor;
    if (flags & TPM_RIGHTALIGN) corner.x -= size->cx;
    if (flags & TPM_CENTERALIGN) corner.x -= size->cx / 2;
    if (flags & TPM_BOTTOMALIGN) corner.y -= size->cy;
    if (flags & TPM_VCENTERALIGN) corner.y -= size->cy / 2;
    *position = KeptOn(info.rcMonitor, corner, *size);

    RECT common;
    if (!exclude || !IntersectRect(&common, position, exclude)) return TRUE;
    const LONG x = position->left, y = position->top;
    // Each candidate changes one coordinate and keeps the other from the clamped position. The
    // alignment flags decide which side comes first.
    POINT vertical[] = {{x, exclude->bottom}, {x, exclude->top - size->cy}};
    POINT beside[] = {{exclude->right, y}, {exclude->left - size->cx, y}};
    if (flags & TPM_BOTTOMALIGN) std::swap(vertical[0], vertical[1]);
    if (flags & TPM_RIGHTALIGN) std::swap(beside[0], beside[1]);
    const POINT* first = flags & TPM_VERTICAL ? vertical : beside;
    const POINT* second = flags & TPM_VERTICAL ? beside : vertical;
    // Takes the first candidate that fits entirely; if none does, the overlapping position stays
    // and the result is still TRUE.
    for (const POINT* p : {first, first + 1, second, second + 1})
        if (Contains(info.rcMonitor, At(*p, *size))) {
            *position = At(*p, *size);
            break;
        }
    return TRUE;
}
