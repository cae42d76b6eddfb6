#pragma once
// For windows whose content costs something while it is seen.

#include "platform/kernel/types.h"

// Posted to those that are watched: nothing of them shows any more (wParam 0), or something does again.
inline constexpr UINT WM_SIGHTCHANGED = 0xB40B;

namespace TmsWindows {

// The window's frame is in the task bar, or on another workspace of the desktop.
bool IsPutAway(HWND window);

void WatchSight(HWND window);  // as long as it lives

}  // namespace TmsWindows
