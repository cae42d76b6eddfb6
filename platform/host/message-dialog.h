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
        const wchar_t* caption;  // its resource
    };
    enum Icon : unsigned { Error = 0x10, Question = 0x20, Warning = 0x30, Information = 0x40 };

    explicit MessageType(unsigned type) : type(type) {}

    std::span<const Button> GetButtons() const;
    int GetDefaultResult() const;  // of the requested button, or of the nearest one before it
    int GetCancelResult() const;   // of Escape and the close button; 0: there is no way around a choice
    int GetLeastResult() const;    // when it goes without an answer, as at the end of the program
    unsigned GetIcon() const { return type & 0xF0; }

private:
    unsigned type;
};

class MessageDialog : public WPlainDialog {
public:
    MessageDialog(const TmsStringT<wchar_t>& text, const TmsStringT<wchar_t>& caption,
                  const TmsStringT<wchar_t>& instruction, unsigned type, CWnd* owner);

    int Ask();  // the result of the button chosen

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
    LRESULT OnKickIdle() { return 0; }  // it may tell of what failed halfway: nothing else begins then

    TmsStringT<wchar_t> text, caption, instruction;
    MessageType type;
    std::deque<CButton> buttons;
    CEdit longText;  // where the screen has no room for all of it
    CRect iconRect, instructionRect, textRect, footer;
};

}  // namespace TmsComponent
