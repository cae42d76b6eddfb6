#pragma once
// One scroll bar of an element, in pixels.

#include "platform/elements/records.h"
#include "platform/mfc/window.h"

namespace Framework::UI::Elements {

class ScrollAxis {
public:
    ScrollAxis(CWnd& window, ScrollbarOrientation orientation) : window(window), orientation(orientation) {}

    // Shows the bar if the extent is larger than the page. If a larger page reduces the position, the former
    // position is restored when the page shrinks again.
    void SetRange(int newExtent, int newPage);
    // Sets the size of a line: the arrows of the bar scroll by one line. The next SetRange adjusts the
    // position, so that the same line stays at the top.
    void SetLine(int newLine);
    int GetPosition() const { return position; }
    int GetLast() const { return extent > page ? extent - page : 0; }
    bool MoveTo(int newPosition);  // false: no change
    bool MoveBy(int code);         // `code`: from WM_HSCROLL or WM_VSCROLL
    // `turn`: 120 for each notch of the wheel. `step`: pixels for each notch; 0: as many lines as the user
    // has chosen in the system's settings.
    bool MoveByWheel(int turn, int step = 0);

private:
    int Bar() const { return orientation == ScrollbarOrientation::Vertical ? SB_VERT : SB_HORZ; }

    CWnd& window;
    const ScrollbarOrientation orientation;
    int extent = 0, page = 0, position = 0, line = 16;
    int requestedPosition = 0;  // the position before SetRange limited it
    bool isScaled = false;      // the size of a line has changed since the range was set
    int wheelRemainder = 0;
};

}  // namespace Framework::UI::Elements
