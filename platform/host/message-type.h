#pragma once

#include <span>

namespace TmsComponent {

// What a message box shows: the buttons in bits 0 to 3, the icon in bits 4 to 7, the default button in bits 8
// to 11.
class MessageType {
public:
    struct Button {
        int result;
        const wchar_t* caption;  // a resource id, not the text itself
    };
    // Flags of the type, joined with "|". Without flags, the message box has only an OK button and no icon.
    enum Part : unsigned {
        OkCancel = 1,
        YesNoCancel = 3,
        YesNo = 4,
        RetryCancel = 5,

        Error = 0x10,
        Question = 0x20,
        Warning = 0x30,
        Information = 0x40,

        SecondIsDefault = 0x100,  // the second button instead of the first
    };

    explicit MessageType(unsigned type) : type(type) {}

    std::span<const Button> GetButtons() const;
    // Returns the result of the default button. The index of this button is in bits 8 to 11 of `type`. Valid
    // indices are 0 to 3. If a valid index is higher than that of the last button, the last button is the
    // default. If the index is invalid, the first button is the default.
    int GetDefaultResult() const;
    int GetCancelResult() const;         // for Escape and the close button; 0: the user must choose
    int GetResultWithoutAnswer() const;  // if the dialog closes by itself, as when the program ends
    const wchar_t* GetIcon() const;      // the resource id of the icon; null: the message box has none

private:
    unsigned type;
};

}  // namespace TmsComponent
