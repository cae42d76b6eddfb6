#pragma once

#include "platform/windows.h"

// The control with the keyboard hands over what was typed or chosen there, as it does when it loses the
// keyboard, and keeps that. For everything that works with the values without a click: shortcuts, and the end
// of the program.
void FinishTyping();
// What is no text field hears it this way, or a window around it does, which then answers 1.
inline constexpr UINT WM_FINISHINPUT = 0xB435;

// False: the keyboard is in a field with nothing to take back or to do again, so that the key means the
// program.
bool CanUndoTyping();
bool CanRedoTyping();
