#pragma once
// One scroll bar of an element, in pixels.

#include "platform/elements/records.h"
#include "platform/mfc/window.h"

namespace Framework::UI::Elements {

class ScrollAxis {
public:
    ScrollAxis(CWnd& window, ScrollbarOrientation orientation) : window(window), orientation(orientation) {}

    // Shows the bar while the extent is larger than the page. The position stays as far as it can, and comes
    // back with the room.
    void SetRange(int newExtent, int newPage);
    void SetLine(int newLine);  // which stays at the top though it is higher or lower now
    int GetPosition() const { return position; }
    int GetLast() const { return extent > page ? extent - page : 0; }
    bool MoveTo(int newPosition);  // false: it stays
    bool MoveBy(int code);         // of WM_HSCROLL or WM_VSCROLL
    bool MoveByWheel(int turn, int step = 0);  // 120 a notch, which moves by the step or by some lines

private:
    int Bar() const { return orientation == ScrollbarOrientation::Vertical ? SB_VERT : SB_HORZ; }

    CWnd& window;
    const ScrollbarOrientation orientation;
    int extent = 0, page = 0, position = 0, line = 16;
    int wanted = 0;         // the position, had it room enough
    bool isScaled = false;  // since the last range
    int wheelRest = 0;
};

}  // namespace Framework::UI::Elements
