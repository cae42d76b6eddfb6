#pragma once

#include <functional>

#include "platform/kernel/types.h"

HWND GetTypedField();  // the text field with the focus; null: none

// Makes the focused control report what was typed or chosen in it, as if it lost the focus; the focus returns
// to it. To be called before values are used without a click elsewhere, as by shortcuts, and at the end of
// the program.
void FinishTyping();
// For a container that is told that the focus leaves it. In FinishTyping that is so for a moment only, so
// `look` checks whether it has really left. It runs at once, or while FinishTyping is at a field inside
// `around`, at the end of that.
void AfterFinishTyping(HWND around, const std::function<void()>& look);
// FinishTyping sends this to a focused control that is no text field, then to the windows around it, until
// one returns 1.
inline constexpr UINT WM_FINISHINPUT = 0xB435;

// To be called before the focused field is disabled. The field keeps what was typed, and continues with it
// when it is enabled again and still has the focus. DropHeldTyping discards it when another property than
// `cause` announces a change, because the value may now belong to another object.
void KeepTypedText(const void* control, const void* cause);  // cause: the property that disables the field
void DropHeldTyping(const void* control, const void* news);
bool IsTypingHeld(HWND field);
bool ClaimKeptText();                            // called by the field before it continues; false: discarded
inline constexpr UINT WM_HOLDTYPING = 0xB436;    // to the field
inline constexpr UINT WM_RESUMETYPING = 0xB437;  // from the field to itself
inline constexpr UINT WM_ISTYPINGHELD = 0xB439;

// Exists while a field puts the kept text back. The control gets the text, but does not write it yet, since
// the user is not typing now: it is written with the next change, or when the field is left.
class TypingResumption {
public:
    TypingResumption() { ++count; }
    ~TypingResumption() { --count; }
    TypingResumption(const TypingResumption&) = delete;
    TypingResumption& operator=(const TypingResumption&) = delete;
    static bool IsRunning() { return count != 0; }

private:
    static int count;
};

// Whether the field loses the focus only for a while, to another program or a modal dialog.
bool IsInterrupted(HWND field);
