#pragma once
// The keys that move the focus in a dialog or press its buttons.

#include "platform/windows/queue.h"

// Handles Tab, arrows, Return, Escape and mnemonics in a dialog, and dispatches every other message for the
// dialog and its children. False: the message is for another window.
bool AfxIsDialogMessage(HWND dialog, MSG* message);

// Moves the focus to the first tab stop, or else to the first child, unless the focus is in the dialog
// already.
void AfxFocusFirst(HWND dialog);
