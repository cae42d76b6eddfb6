#pragma once

// A shortcut of several keys has begun: the next key is left to it everywhere, even a letter in a field. It
// is over when the keyboard goes elsewhere, and with a click.
void SetShortcutBegun(bool begun);
bool HasShortcutBegun();
