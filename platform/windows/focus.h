#pragma once

#include "platform/kernel/types.h"

namespace TmsWindows {

// Posted to the top-level window when the focused window was hidden, disabled or destroyed, and one of its
// parents got the focus. wParam: the window to which the focus is to return.
inline constexpr UINT WM_FOCUSLEFT = 0xB438;

// Gives the focus back to the window as soon as that window is shown and enabled, unless the focus moves or
// the user presses a key or button first.
void ReturnFocusLaterTo(HWND window);
bool WillGetFocusBack(HWND window);

bool WasKeyPressedLast();  // false: a mouse button was pressed last, possibly by a finger or pen

}  // namespace TmsWindows
