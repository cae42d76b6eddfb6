#pragma once
// Whether windows are visible, and whether the desktop sets their size. For windows with content that is
// expensive while it is visible, and for those that choose their own size.

#include "platform/kernel/types.h"

// Posted to a watched window when a part of it becomes visible (wParam 1), and when no part is visible any
// more (wParam 0). Parts behind other top-level windows count as visible, unless the desktop reports that the
// whole frame is hidden.
inline constexpr UINT WM_VISIBILITYCHANGED = 0xB40B;

namespace TmsWindows {

// Whether the desktop does not show the window's frame, for instance because it is minimized or on another
// workspace. Some desktops also count frames that are completely covered.
bool IsHiddenByDesktop(HWND window);

// Whether the desktop determines the size of the frame, as tiling desktops do.
bool IsSizeForced(HWND frame);

// Moves a maximized window to the monitor on which it would be restored, unless it is on that monitor
// already.
void MaximizeOnRestoreMonitor(HWND window);

void WatchVisibility(HWND window);  // posts WM_VISIBILITYCHANGED until the window is destroyed

// The observer is called after windows have moved, appeared or disappeared, before the next input is handled.
// Null: no observer.
void SetArrangementObserver(void (*observer)());

}  // namespace TmsWindows
