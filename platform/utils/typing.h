#pragma once

#include "platform/kernel/types.h"

// The control with the keyboard hands over what was typed or chosen there, as it does when it loses the
// keyboard, and keeps that. For everything that works with the values without a click: shortcuts, and the end
// of the program.
void FinishTyping();
// What is no text field hears it this way, or a window around it does, which then answers 1.
inline constexpr UINT WM_FINISHINPUT = 0xB435;

// The field with the keyboard is going to be disabled. Whoever waits for it goes on with what he was typing.
// It is dropped when he has gone on to something else, or other news has come: it was for what the field
// showed then, which may be another object now.
void HoldTyping();
bool IsTypingHeld(HWND field);
inline constexpr UINT WM_HOLDTYPING = 0xB436;    // to the field
inline constexpr UINT WM_RESUMETYPING = 0xB437;  // from the field to itself
inline constexpr UINT WM_ISTYPINGHELD = 0xB439;

// The keyboard leaves this field for another program or a question, and comes back to it afterwards.
bool IsInterrupted(HWND field);
