#pragma once
// Whether windows are visible, and whether the desktop sets their size. For windows with content that is
// expensive while it is visible, and for those that choose their own size.

#include "platform/kernel/types.h"

// Posted to watched windows when nothing of them is visible any more (wParam 0), or something is again.
inline constexpr UINT WM_SIGHTCHANGED = 0xB40B;

namespace TmsWindows {

// Whether the window's frame is minimised, or on another workspace of the desktop.
bool IsPutAway(HWND window);

// Whether the desktop lets the frame have no other size, as tiling ones do.
bool IsSizeGiven(HWND frame);

// Moves a maximised window to the monitor on which it would be restored, unless it is there.
void FillScreenOfPlace(HWND window);

void WatchSight(HWND window);  // posts WM_SIGHTCHANGED until the window is destroyed

// Called before the next input is handled, once windows have moved, appeared or disappeared. Null: no
// observer.
void SetArrangementObserver(void (*observer)());

}  // namespace TmsWindows
