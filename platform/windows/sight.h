#pragma once
// What the desktop does with windows: for those whose content costs something while it is seen, and those
// that choose their own size.

#include "platform/kernel/types.h"

// Posted to those that are watched: nothing of them shows any more (wParam 0), or something does again.
inline constexpr UINT WM_SIGHTCHANGED = 0xB40B;

namespace TmsWindows {

// The window's frame is in the task bar, or on another workspace of the desktop.
bool IsPutAway(HWND window);

// The desktop lets the frame have no other size than it has, as tiling ones do.
bool IsSizeGiven(HWND frame);

// A maximised window goes to the screen on which it would be restored, unless it is there.
void FillScreenOfPlace(HWND window);

void WatchSight(HWND window);  // as long as it lives

// Called before the next input once windows have moved, come or gone. Null for none.
void SetArrangementObserver(void (*observer)());

}  // namespace TmsWindows
