#pragma once

// Whether a shortcut of several keys has begun. Then the next key belongs to the shortcut, and no control
// uses it, not even a text field. A change of focus or a click ends the shortcut.
void SetShortcutBegun(bool begun);
bool HasShortcutBegun();
