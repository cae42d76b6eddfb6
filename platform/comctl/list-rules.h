#pragma once
// Rules that lists, trees and pickers share: how far they scroll, how large their cells are, and what counts
// as a double click or starts editing.
#include "platform/comctl/looks.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/timer.h"
#include "platform/windows/input.h"
#include "platform/windows/wheel.h"

#include <algorithm>

namespace TmsControls {

enum class ListKind {
    Rows,
    Pictures,  // their names may be shown below them
    Picker,    // a few cells to choose from
};

// How far an arrow of the scroll bar scrolls: by a row, or by half a picture, as a whole one is too much.
inline int ScrollLine(ListKind kind, int rowHeight) {
    return std::max(kind == ListKind::Pictures ? rowHeight / 2 : rowHeight, 1);
}

// How far a notch of the mouse wheel scrolls.
inline int WheelStep(ListKind kind, int rowHeight) {
    return ScrollLine(kind, rowHeight) * (kind == ListKind::Picker ? 1 : TmsWindows::WheelLinesPerNotch());
}

// The size of a cell with a picture and, below it, two lines for its name.
inline CSize PictureCell(HWND window, CSize picture, int lineHeight) {
    return {std::max<int>(picture.cx + ScaledLength(window, 16), ScaledLength(window, 75)),
            picture.cy + ScaledLength(window, 8) + 2 * lineHeight};
}

// The rectangle for the edit field over a row: high enough for its text. If the row is partly outside the
// view, the field is clipped to the view.
inline CRect EditFieldOver(CRect row, const CRect& view, const Glazier::IMetrics& metrics) {
    const bool isFullyVisible = row.top >= view.top && row.bottom <= view.bottom;
    const int least = metrics.TextHeight(Glazier::Font_Default) + metrics.ScaleV(4);
    if (const int missing = least - row.Height(); missing > 0)
        row.InflateRect(0, missing - missing / 2, 0, missing / 2);
    if (isFullyVisible) return row;
    for (LONG* const edge : {&row.top, &row.bottom})
        *edge = std::clamp(*edge, view.top, std::max(view.top, view.bottom));
    return row;
}

// Two quick presses are a double click only on the same row: the rows may have moved in between.
template <class Row>
bool IsDoubleClick(bool isSecondPress, const Row& former, const Row& now) {
    return isSecondPress && former == now;
}

// Whether the second press of a double click also changes the selection. It does not if the first press has
// selected only this row: the same selection would be reported twice. `extends`: several rows can be
// selected, and Ctrl or Shift is pressed.
inline bool SelectsAgain(bool isOnlySelected, bool extends) { return extends || !isOnlySelected; }

// A click on the selected row starts editing, but only when the time for a double click is over.
class EditWait : public Glazier::WTimer {
public:
    using WTimer::WTimer;
    void Start() {
        // With Ctrl or Shift, a click only changes the selection.
        if (GetKeyState(VK_CONTROL) < 0 || GetKeyState(VK_SHIFT) < 0) return;
        presses = TmsWindows::CountPresses();
        WTimer::Start(GetDoubleClickTime());
    }
    // Called by the timer. False: the user has pressed a key or button since the click, so nothing is to be
    // edited.
    bool End() {
        Stop();
        return presses == TmsWindows::CountPresses();
    }

private:
    unsigned presses = 0;
};

}  // namespace TmsControls
