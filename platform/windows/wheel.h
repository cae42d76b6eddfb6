#pragma once
// Converts turns of the mouse wheel to steps.

#include <algorithm>

#include "platform/windows/desktop.h"
#include "platform/windows/messages.h"

namespace TmsWindows {

// Returns the turn in whole steps. Fine wheels send parts of a notch: the remainder is kept in `leftover` for
// the next call.
inline int CountWheelSteps(int& leftover, int turn, int stepsPerNotch = 1) {
    const int all = leftover + turn * stepsPerNotch;
    leftover = all % WHEEL_DELTA;
    return all / WHEEL_DELTA;
}

inline int WheelLinesPerNotch() {
    UINT lines = 3;
    SystemParametersInfoW(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    return static_cast<int>(std::min(lines, 100u));
}

}  // namespace TmsWindows
