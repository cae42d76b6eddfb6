#pragma once
// How far a wheel turns.

#include <algorithm>

#include "platform/windows.h"

namespace TmsWindows {

// In whole steps. Fine wheels send parts of a notch: what is left over stays in `rest` and counts the next
// time.
inline int TurnWheel(int& rest, int turn, int stepsPerNotch = 1) {
    const int all = rest + turn * stepsPerNotch;
    rest = all % WHEEL_DELTA;
    return all / WHEEL_DELTA;
}

inline int WheelLinesPerNotch() {
    UINT lines = 3;
    SystemParametersInfoW(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    return static_cast<int>(std::min(lines, 100u));
}

// The wheel comes to whoever has the keyboard. What would change its value by it asks first whether the
// pointer, which the message brings, stands there.
inline bool IsUnderPointer(HWND window, LPARAM lParam) {
    RECT rect;
    const POINT pointer{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    return GetWindowRect(window, &rect) && PtInRect(&rect, pointer);
}

}  // namespace TmsWindows
