#pragma once
// What people expect of lists and trees alike, whichever family of controls shows them.
#include "platform/comctl/looks.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/timer.h"
#include "platform/windows/input.h"
#include "platform/windows/wheel.h"

#include <algorithm>

namespace TmsControls {

enum class ListKind {
    Rows,
    Pictures,  // with their names below them
    Picker,    // a few cells to choose from
};

// What an arrow of the scroll bar moves by. A whole picture would be too much.
inline int ScrollLine(ListKind kind, int rowHeight) {
    return std::max(kind == ListKind::Pictures ? rowHeight / 2 : rowHeight, 1);
}

// What a notch of the wheel moves by.
inline int WheelStep(ListKind kind, int rowHeight) {
    return ScrollLine(kind, rowHeight) * (kind == ListKind::Picker ? 1 : TmsWindows::WheelLinesPerNotch());
}

// The room of a picture with its name below it, in two lines.
inline CSize PictureCell(HWND window, CSize picture, int lineHeight) {
    return {std::max<int>(picture.cx + ScaledLength(window, 16), ScaledLength(window, 75)),
            picture.cy + ScaledLength(window, 8) + 2 * lineHeight};
}

// The field over a row that is edited: high enough for its text, and out of sight as far as the row is.
inline CRect FieldOver(CRect row, const CRect& view, const Glazier::IMetrics& metrics) {
    const bool isSeen = row.top >= view.top && row.bottom <= view.bottom;
    const int least = metrics.TextHeight(Glazier::Font_Default) + metrics.ScaleV(4);
    if (const int missing = least - row.Height(); missing > 0)
        row.InflateRect(0, missing - missing / 2, 0, missing / 2);
    if (isSeen) return row;
    for (LONG* const edge : {&row.top, &row.bottom})
        *edge = std::clamp(*edge, view.top, std::max(view.top, view.bottom));
    return row;
}

// Two quick presses are a double click on one row only: another may have come under the pointer.
template <class Row>
bool IsDoubleClick(bool isSecondPress, const Row& former, const Row& now) {
    return isSecondPress && former == now;
}

// A click on the chosen row edits it, but only once no double click can come of it.
class EditWait : public Glazier::WTimer {
public:
    using WTimer::WTimer;
    void Start() {
        presses = TmsWindows::CountPresses();
        WTimer::Start(GetDoubleClickTime());
    }
    // At its tick. False: a key or a press has come, which means something else.
    bool End() {
        Stop();
        return presses == TmsWindows::CountPresses();
    }

private:
    unsigned presses = 0;
};

}  // namespace TmsControls
