/*
 * Translates dock positions between text, `DockPosition` and a side with centering flags, and
 * computes where a docked item lies. Attribute text goes through `DockPositionFromString` and
 * `FromDockPosition` to a `CMNUI_DOCK_POSITION`, whose `LayoutInRect` yields the rectangle.
 * `GetCoordinateSystem` separately decides whether content has to exchange its axes on that side.
 * The tables are indexed by enumerator or by `index`, so the order of their entries carries
 * meaning.
 */
#include "items/DockPosition.h"

#include "items/AttributeNames.h"

#include <array>

namespace {

// The place in this array is the value of the enumerator, so a new name needs the same place here
// as in `DockPosition`.
constexpr std::array<const wchar_t*, 12> dockNames = {
    L"notRead",   L"top",          L"bottom",     L"left",        L"right",  L"fill",
    L"topCenter", L"bottomCenter", L"leftCenter", L"rightCenter", L"header", L"float"};
const AttributeNames ofDock(L"dock", dockNames), ofDefaultDock(L"defaultDock", dockNames);

constexpr std::array<CoordinateSystem, 8> coordinateSystems = {
    {{0, 1, 1}, {1, 1, -1}, {2, -1, -1}, {3, -1, 1}, {4, -1, 1}, {5, -1, -1}, {6, 1, -1}, {7, 1, 1}}};
// Row `i` belongs to coordinate system `i`. Opposite edges are two places apart in each row.
constexpr int edgeOrders[8][4] = {{0, 1, 2, 3}, {1, 2, 3, 0}, {2, 3, 0, 1}, {3, 0, 1, 2},
                                  {2, 1, 0, 3}, {3, 2, 1, 0}, {0, 3, 2, 1}, {1, 0, 3, 2}};

// Shortens the range from `start` to `end` to `length`, and keeps it centered. A range that is not longer
// than `length` stays as it is.
void Center(LONG& start, LONG& end, int length) {
    const int spare = end - start - length;
    // The odd pixel goes before the range: 0 to 10 with length 5 has 5 to spare and becomes 3 to
    // 8.
    if (spare > 0) start += (spare + 1) / 2;
    if (spare > 0) end = start + length;
}

}  // namespace

DockPosition DockPositionFromString(const TmsStringT<wchar_t>& text, DockPosition fallback) {
    for (size_t i = 0; i < dockNames.size(); ++i)
        if (text == dockNames[i]) return static_cast<DockPosition>(i);
    return fallback;
}
const wchar_t* DockPositionToString(DockPosition position) {
    const auto index = static_cast<size_t>(position);
    // A negative value becomes a huge `size_t`, so this one comparison catches it too.
    return dockNames[index < dockNames.size() ? index : 0];
}

// The mask keeps the index within the eight rows: 8 wraps to 0.
std::span<const int, 4> CoordinateSystem::EdgeOrder() const { return edgeOrders[index & 7]; }
const CoordinateSystem& CoordinateSystem::Get(int index) { return coordinateSystems[index & 7]; }
bool IsDefaultCoordinateSystem(const CoordinateSystem& system) { return system.index == 0; }

CMNUI_DOCK_POSITION CMNUI_DOCK_POSITION::FromDockPosition(DockPosition position) {
    switch (position) {
        case DockPosition_Top:
            return CMNUI_DOCK_TOP;
        case DockPosition_Bottom:
            return CMNUI_DOCK_BOTTOM;
        case DockPosition_Left:
            return CMNUI_DOCK_LEFT;
        case DockPosition_Right:
            return CMNUI_DOCK_RIGHT;
        case DockPosition_Fill:
            return CMNUI_DOCK_FILL;
        case DockPosition_TopCenter:
            return {CMNUI_DOCK_TOP, true, false};
        case DockPosition_BottomCenter:
            return {CMNUI_DOCK_BOTTOM, true, false};
        case DockPosition_LeftCenter:
            return {CMNUI_DOCK_LEFT, false, true};
        case DockPosition_RightCenter:
            return {CMNUI_DOCK_RIGHT, false, true};
        case DockPosition_Header:
            return CMNUI_DOCK_HEADER;
        default:
            return CMNUI_DOCK_NONE;
    }
}

// Cuts a strip of the item's size from the docked side, then centers along the strip. For a parent
// from (0, 0) to (200, 100), size 50 x 20 and top center, the strip is (0, 0) to (200, 20) and the
// result (75, 0) to (125, 20). Nothing is clipped, so a size larger than the parent reaches beyond
// it.
CRect CMNUI_DOCK_POSITION::LayoutInRect(CRect parent, CSize size) const {
    CRect rect = parent;
    switch (side) {
        case CMNUI_DOCK_TOP:
        case CMNUI_DOCK_HEADER:
            rect.bottom = rect.top + size.cy;
            break;
        case CMNUI_DOCK_BOTTOM:
            rect.top = rect.bottom - size.cy;
            break;
        case CMNUI_DOCK_LEFT:
            rect.right = rect.left + size.cx;
            break;
        case CMNUI_DOCK_RIGHT:
            rect.left = rect.right - size.cx;
            break;
        case CMNUI_DOCK_FILL:
            break;
        default:
            rect = CRect(rect.TopLeft(), size);
    }
    if (centerHorizontally) Center(rect.left, rect.right, size.cx);
    if (centerVertically) Center(rect.top, rect.bottom, size.cy);
    return rect;
}

// Ignores the centering flags, so `DockPosition_TopCenter` comes back as `DockPosition_Top` after
// a round trip.
DockPosition CMNUI_DOCK_POSITION::GetDockPosition() const {
    switch (side) {
        case CMNUI_DOCK_FLOAT:
            return DockPosition_Float;
        case CMNUI_DOCK_TOP:
            return DockPosition_Top;
        case CMNUI_DOCK_BOTTOM:
            return DockPosition_Bottom;
        case CMNUI_DOCK_LEFT:
            return DockPosition_Left;
        case CMNUI_DOCK_RIGHT:
            return DockPosition_Right;
        case CMNUI_DOCK_FILL:
            return DockPosition_Fill;
        case CMNUI_DOCK_HEADER:
            return DockPosition_Header;
        default:
            return DockPosition_NotRead;
    }
}

// Exchanges the axes if the content made for `type` runs in the other direction than `side`:
// content for the left on a top side gives system 7, which swaps x and y without mirroring. Sides
// without a direction, such as fill, keep system 0.
const CoordinateSystem& CMNUI_DOCK_POSITION::GetCoordinateSystem(CMNUI_DOCK_POSITION_TYPE type) const {
    const bool verticalContent = type == CMNUI_DOCK_LEFT || type == CMNUI_DOCK_RIGHT;
    bool transposed = false;
    switch (side) {
        case CMNUI_DOCK_TOP:
        case CMNUI_DOCK_BOTTOM:
        case CMNUI_DOCK_HEADER:
            transposed = verticalContent;
            break;
        case CMNUI_DOCK_LEFT:
        case CMNUI_DOCK_RIGHT:
            transposed = !verticalContent;
            break;
        default:
            break;
    }
    return CoordinateSystem::Get(transposed ? 7 : 0);
}
