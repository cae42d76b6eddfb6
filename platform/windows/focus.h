#pragma once

#include "platform/kernel/types.h"

namespace TmsWindows {

// Posted to the top-level window when the focused window was hidden, disabled or destroyed, and one of its
// parents got the focus. wParam: the window that gets the focus back once it can have it.
inline constexpr UINT WM_FOCUSLEFT = 0xB438;

// Gives the focus back to this window as soon as it can have it, unless the focus is moved or the user
// presses a key or button before that.
void ReturnFocusLaterTo(HWND window);
bool WillGetFocusBack(HWND window);

bool WasKeyPressedLast();  // false: a mouse button was pressed last, possibly by a finger or pen

}  // namespace TmsWindows
