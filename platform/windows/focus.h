#pragma once

#include "platform/kernel/types.h"

namespace TmsWindows {

// Posted to the top-level window when what had the keyboard can no longer be used. wParam: that window,
// lParam: the one around it, which has the keyboard now.
inline constexpr UINT WM_FOCUSLEFT = 0xB438;

// The keyboard goes back there from the window that has it now, as soon as it can, unless the user goes on
// with a key or a press.
void LendFocusOf(HWND window);

}  // namespace TmsWindows
