#pragma once
// The keys that move the focus in a dialog or press its buttons.

#include "platform/windows/queue.h"

// A dialog sends this to its children when the user presses a letter with Alt. `lParam`: the MSG of the key.
// A container of items presses the item with this letter, and returns 1 if there is one.
inline constexpr UINT WM_PRESSMNEMONIC = 0xB43A;
// A dialog that is cancelled sends this to the focused control, then to the windows around it, until one
// returns 1. That window discards the input that its control has not written yet.
inline constexpr UINT WM_DISCARDINPUT = 0xB43B;

// Handles Tab, arrows, Return, Escape and mnemonics in a dialog, and dispatches every other message for the
// dialog and its children. False: the message is for another window.
bool AfxIsDialogMessage(HWND dialog, MSG* message);

// Moves the focus to the first tab stop, or else to the first child, unless the focus is in the dialog
// already.
void AfxFocusFirst(HWND dialog);
