#pragma once
// How keys move among the controls of a dialog.

#include "platform/windows/queue.h"

// Handles a message for the dialog or something inside it, and dispatches it when it means nothing to the
// dialog: answers false only for windows elsewhere.
bool AfxIsDialogMessage(HWND dialog, MSG* message);

// To the first tab stop, else to the first child.
void AfxFocusFirst(HWND dialog);
