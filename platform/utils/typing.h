#pragma once

// A field in which somebody types hands over its value, as it does when it loses the keyboard, and gets the
// keyboard back. For everything that works with the values without a click: shortcuts, and the end of the
// program.
void FinishTyping();
// False: the keyboard is in a field with nothing to take back or to do again, so that the key means the
// program.
bool CanUndoTyping();
bool CanRedoTyping();
