#pragma once

#include <span>

#include "platform/mfc/values.h"
#include "platform/utils/string.h"

// The values of "@dock".
enum DockPosition : int {
    DockPosition_NotRead = 0,
    DockPosition_Top = 1,
    DockPosition_Bottom = 2,
    DockPosition_Left = 3,
    DockPosition_Right = 4,
    DockPosition_Fill = 5,
    DockPosition_TopCenter = 6,
    DockPosition_BottomCenter = 7,
    DockPosition_LeftCenter = 8,
    DockPosition_RightCenter = 9,
    DockPosition_Header = 10,
    DockPosition_Float = 11,
};

// For an unknown text, the first function returns `fallback`. For an unknown value, the second one returns
// "notRead".
DockPosition DockPositionFromString(const TmsStringT<wchar_t>& text, DockPosition fallback);
const wchar_t* DockPositionToString(DockPosition position);

// The side on which something is docked.
enum CMNUI_DOCK_POSITION_TYPE : int {
    CMNUI_DOCK_FLOAT = 1,
    CMNUI_DOCK_TOP = 2,
    CMNUI_DOCK_BOTTOM = 4,
    CMNUI_DOCK_LEFT = 8,
    CMNUI_DOCK_RIGHT = 16,
    CMNUI_DOCK_NONE = 32,  // no particular side
    CMNUI_DOCK_FILL = 64,
    CMNUI_DOCK_HEADER = 128,
};

// One of the eight ways to rotate and mirror a layout. An odd `index` exchanges x and y.
struct CoordinateSystem {
    int index;
    int xSign;
    int ySign;

    // Returns the edges of a rectangle (0 left, 1 top, 2 right, 3 bottom) in this order: start of the main
    // axis, start of the cross axis, end of the main axis, end of the cross axis.
    std::span<const int, 4> EdgeOrder() const;
    bool IsTransposed() const { return index & 1; }
    static const CoordinateSystem& Get(int index);
};
bool IsDefaultCoordinateSystem(const CoordinateSystem& system);

// At which side of its parent an item is placed, and whether it is centered there.
struct CMNUI_DOCK_POSITION {
    CMNUI_DOCK_POSITION_TYPE side = CMNUI_DOCK_NONE;
    bool centerHorizontally = false;
    bool centerVertically = false;

    CMNUI_DOCK_POSITION() = default;
    CMNUI_DOCK_POSITION(CMNUI_DOCK_POSITION_TYPE s, bool horizontally = false, bool vertically = false)
        : side(s), centerHorizontally(horizontally), centerVertically(vertically) {}
    // `DockPosition_NotRead` and `DockPosition_Float` give CMNUI_DOCK_NONE.
    static CMNUI_DOCK_POSITION FromDockPosition(DockPosition position);

    CRect LayoutInRect(CRect parent, CSize size) const;
    DockPosition GetDockPosition() const;
    const CoordinateSystem& GetCoordinateSystem(CMNUI_DOCK_POSITION_TYPE type) const;
};
