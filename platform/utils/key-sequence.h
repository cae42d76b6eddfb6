#pragma once

// A shortcut of several keys has begun: the next key is left to it everywhere, even a letter in a field.
void SetShortcutBegun(bool begun);
