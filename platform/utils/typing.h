#pragma once

#include <functional>

#include "platform/kernel/types.h"

HWND GetTypedField();  // the text field with the focus; null: none

// Makes the focused control commit what was typed or chosen in it: a text field loses the focus for a moment,
// other controls get WM_FINISHINPUT. Call it before a shortcut uses the values and before the program ends,
// because neither moves the focus.
void FinishTyping();
// A container that loses the focus calls this, to handle the loss in `check`. Normally `check` runs at once.
// If FinishTyping takes the focus only for a moment, `check` runs afterwards, and must test whether the focus
// has returned.
void AfterFinishTyping(HWND container, const std::function<void()>& check);
// FinishTyping sends this to a focused control that is no text field, then to the windows around it, until
// one returns 1.
inline constexpr UINT WM_FINISHINPUT = 0xB435;

// Call it before the focused field is disabled. The field keeps what was typed, and the user can continue
// when the field is enabled again and gets the focus back.
void KeepTypedText(const void* control, const void* cause);  // cause: the property that disables the field
// Call it when the change of a property may mean that the user has selected another object. Discards the text
// kept for the control, unless the changed property is the one that disabled the field.
void DiscardKeptText(const void* control, const void* changedProperty);
bool IsTextKept(HWND field);
bool ClaimKeptText();  // call it before the field restores the text; false: the text was discarded
inline constexpr UINT WM_KEEPTYPEDTEXT = 0xB436;     // KeepTypedText sends this to the focused field
inline constexpr UINT WM_RESTORETYPEDTEXT = 0xB437;  // the field posts this to itself when it is enabled
inline constexpr UINT WM_ISTEXTKEPT = 0xB439;

// Exists while a field puts the kept text back. The control gets the text, but does not write it to the data
// source yet, since the user is not typing now. It is written with the next change, or when the field loses
// the focus.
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
