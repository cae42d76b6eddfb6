#pragma once

#include <functional>

#include "platform/kernel/types.h"

HWND GetTypedField();  // the text field with the focus; null: none
bool HasTypedText();   // whether the user has changed the text of this field

// Makes the focused control commit what was typed or chosen in it: a text field loses the focus for a moment,
// other controls get WM_FINISHINPUT. Call it before a shortcut uses the values and before the program ends,
// because neither moves the focus.
void FinishTyping();
// Call it before a key presses a button without moving the focus. Like FinishTyping, but a text field keeps
// the focus if the user has not changed its text.
void FinishTypingForButton();
// Makes the focused control write a value that was chosen in it, such as a row. Leaves the focus and the
// typed text as they are. Call it before Return presses a button, because the key has already committed typed
// text.
void WriteChoice();
// Call this function when a container loses the focus. `check` handles the loss, normally at once. But
// FinishTyping takes the focus from a text field only for a moment. If the container has lost the focus for
// this reason, `check` runs at the end of FinishTyping, and must test whether the focus has returned.
void AfterFinishTyping(HWND container, const std::function<void()>& check);
// FinishTyping sends this to a focused control that is no text field, then to the windows around it, until
// one returns 1.
inline constexpr UINT WM_FINISHINPUT = 0xB435;

// Call it before the focused field is disabled. The field keeps what was typed, and the user can continue
// when the field is enabled again and gets the focus back.
// `cause`: the property that disables and enables the field. A change of this property does not discard the
// typed text.
void KeepTypedText(const void* control, const void* cause);
// Discards the text that KeepTypedText has kept for a disabled control. Call this function when a property of
// the control has changed and the reason may be that the user has selected another object: the text is not
// meant for that object. Does nothing if `changedProperty` is the property that disables and enables the
// control (`cause` in KeepTypedText).
void DiscardKeptText(const void* control, const void* changedProperty);
bool IsTextKept(HWND field);
// Returns whether a field may still restore the text that it has kept. Only the first call after
// KeepTypedText can return true, so call it right before restoring the text.
bool ClaimKeptText();
inline constexpr UINT WM_KEEPTYPEDTEXT = 0xB436;     // KeepTypedText sends this to the focused field
inline constexpr UINT WM_RESTORETYPEDTEXT = 0xB437;  // the field posts this to itself when it is enabled
inline constexpr UINT WM_ISTEXTKEPT = 0xB439;

// Exists while a text field restores what the user had typed before the field was disabled. Meanwhile the
// control does not write the text to the data source, because the user is not typing at this moment. The text
// is written later, at the latest when the field loses the focus.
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
