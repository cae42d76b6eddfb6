#pragma once

#include <functional>

#include "platform/kernel/types.h"

HWND GetTypedField();  // the text field with the focus; null: none

// Makes the focused control commit what was typed or chosen in it, by taking the focus away and returning it.
// Call it before values are used without a click elsewhere, as by shortcuts, and at the end of the program.
void FinishTyping();
// For a container that is notified that it loses the focus. `check` finds out whether the focus has really
// left, since FinishTyping takes it away only for a moment. While FinishTyping runs for a field inside
// `container`, `check` is called at its end, otherwise at once.
void AfterFinishTyping(HWND container, const std::function<void()>& check);
// FinishTyping sends this to a focused control that is no text field, then to the windows around it, until
// one returns 1.
inline constexpr UINT WM_FINISHINPUT = 0xB435;

// Call it before the focused field is disabled. The field keeps what was typed, and continues with it when it
// is enabled again and still has the focus. DiscardKeptText discards the text when another property than
// `cause` reports a change, because the value may now belong to another object.
void KeepTypedText(const void* control, const void* cause);  // cause: the property that disables the field
void DiscardKeptText(const void* control, const void* changedProperty);
bool IsTextKept(HWND field);
bool ClaimKeptText();                             // called by the field before it continues; false: discarded
inline constexpr UINT WM_KEEPTYPEDTEXT = 0xB436;  // to the field
inline constexpr UINT WM_RESTORETYPEDTEXT = 0xB437;  // from the field to itself
inline constexpr UINT WM_ISTEXTKEPT = 0xB439;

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
bool IsFocusLossTemporary(HWND field);
