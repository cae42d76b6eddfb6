#pragma once

namespace TmsWindows {

// Whether the last press of the key typed a character. If it did while Ctrl and Alt were held, these stood
// for AltGr, and it is no shortcut.
bool HasTyped(int virtualKey);

}  // namespace TmsWindows
