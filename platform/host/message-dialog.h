#pragma once
// A modal message with the button sets of classic message boxes.

#include "platform/host/plain-dialog.h"
#include "platform/mfc/buttons.h"
#include "platform/mfc/edit.h"
#include "platform/utils/string.h"

#include <deque>
#include <span>

namespace TmsComponent {

// The type word: buttons in bits 0 to 3, the icon in bits 4 to 7, the default button in bits 8 to 11.
class MessageType {
public:
    struct Button {
        int result;
        const wchar_t* caption;  // resource id of its text
    };
    enum Icon : unsigned { Error = 0x10, Question = 0x20, Warning = 0x30, Information = 0x40 };

    explicit MessageType(unsigned type) : type(type) {}

    std::span<const Button> GetButtons() const;
    int GetDefaultResult() const;        // the requested button, or the last one if there are fewer
    int GetCancelResult() const;         // for Escape and the close button; 0: the user must choose
    int GetResultWithoutAnswer() const;  // if the dialog closes by itself, as when the program ends
    unsigned GetIcon() const { return type & 0xF0; }

private:
    unsigned type;
};

class MessageDialog : public WPlainDialog {
public:
    MessageDialog(const TmsStringT<wchar_t>& text, const TmsStringT<wchar_t>& caption,
                  const TmsStringT<wchar_t>& instruction, unsigned type, CWnd* owner);

    int Ask();  // runs the dialog and returns the result of the pressed button

protected:
    const AFX_MSGMAP* GetMessageMap() const override;
    BOOL OnInitDialog() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL PreTranslateMessage(MSG* message) override;

private:
    void MakeButtons();
    void ShowLongText();
    CSize Arrange();
    CRect GetWorkArea();
    void OnPaint();
    BOOL OnEraseBkgnd(CDC* dc);
    // No idle work: the message may report an error in the middle of an operation, which nothing else must
    // disturb.
    LRESULT OnKickIdle() { return 0; }

    TmsStringT<wchar_t> text, caption, instruction;
    MessageType type;
    std::deque<CButton> buttons;
    CEdit longText;  // scrollable, for a text that is too long for the screen
    CRect iconRect, instructionRect, textRect, footer;
};

}  // namespace TmsComponent
