#pragma once

// Records whether a shortcut of several keys has begun. If so, the next key belongs to the shortcut, and no
// control uses it, not even a text field. A change of focus or a click ends the shortcut.
void SetShortcutBegun(bool begun);
bool HasShortcutBegun();
