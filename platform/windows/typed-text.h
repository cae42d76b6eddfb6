#pragma once

namespace TmsWindows {

// Whether the last press of the key typed something. With Ctrl and Alt held that was the right Alt key, which
// chooses a character: no shortcut.
bool HasTyped(int virtualKey);

}  // namespace TmsWindows
