#pragma once

#include "platform/kernel/types.h"

namespace TmsWindows {

// Posted to the top-level window when the focused window was hidden, disabled or destroyed, and one of its
// parents got the focus. wParam: the window that gets the focus back once it can have it.
inline constexpr UINT WM_FOCUSLEFT = 0xB438;

// Gives the focus back to this window as soon as it can have it, unless the focus moves on or the user
// presses a key or button before.
void ReturnFocusLaterTo(HWND window);
bool IsFocusLentBy(HWND window);  // whether the window is still to get the focus back

bool IsWorkedByKeys();  // the last press was that of a key, not of a button, finger or pen

}  // namespace TmsWindows
