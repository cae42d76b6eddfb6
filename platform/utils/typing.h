#pragma once

#include <functional>

#include "platform/kernel/types.h"

HWND GetTypedField();  // the text field with the keyboard

// The control with the keyboard hands over what was typed or chosen there, as it does when it loses the
// keyboard, and keeps that. For everything that works with the values without a click: shortcuts, and the end
// of the program.
void FinishTyping();
// A field that only hands over has not lost the keyboard, for nobody around it. Who hears there that it has
// left looks whether that is so when this runs: now, or once the field is done.
void OnceHandedOver(HWND around, const std::function<void()>& look);
// What is no text field hears it this way, or a window around it does, which then answers 1.
inline constexpr UINT WM_FINISHINPUT = 0xB435;

// The field with the keyboard is going to be disabled. Whoever waits for it goes on with what he was typing,
// unless there is news of the value meanwhile, equal or not: then it is that of another object.
void HoldTyping(const void* control, const void* cause);  // the property that has disabled it
void DropHeldTyping(const void* control, const void* news);
bool IsTypingHeld(HWND field);
bool TakeHeldTyping();                           // the field asks before it goes on; false: it was dropped
inline constexpr UINT WM_HOLDTYPING = 0xB436;    // to the field
inline constexpr UINT WM_RESUMETYPING = 0xB437;  // from the field to itself
inline constexpr UINT WM_ISTYPINGHELD = 0xB439;

// While one lives, a field tells its control what it goes on with. That is written with what follows, or when
// one is done with it: nobody is typing now.
class TypingResumption {
public:
    TypingResumption() { ++count; }
    ~TypingResumption() { --count; }
    TypingResumption(const TypingResumption&) = delete;
    TypingResumption& operator=(const TypingResumption&) = delete;
    static bool IsUnderWay() { return count != 0; }

private:
    static int count;
};

// The keyboard leaves this field for another program or a question, and comes back to it afterwards.
bool IsInterrupted(HWND field);
