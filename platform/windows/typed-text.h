#pragma once

namespace TmsWindows {

// Whether the last press of the key typed a character. If it did while Ctrl and Alt were held, these keys
// meant AltGr, and the press is no shortcut.
bool HasTyped(int virtualKey);

}  // namespace TmsWindows
