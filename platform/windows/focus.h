#pragma once

#include "platform/kernel/types.h"

namespace TmsWindows {

// Posted to the top-level window when what had the keyboard can no longer be used, and a window around it has
// it now. wParam: that window, which lends it.
inline constexpr UINT WM_FOCUSLEFT = 0xB438;

// The keyboard goes back there from the window that has it now, as soon as it can, unless the user goes on
// with a key or a press.
void LendFocusOf(HWND window);
bool IsFocusLentBy(HWND window);  // until somebody moves it

bool IsWorkedByKeys();  // the last press was one of a key, not of a button, finger or pen

}  // namespace TmsWindows
