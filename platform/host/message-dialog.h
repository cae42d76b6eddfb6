#pragma once
// A modal dialog with a message and buttons such as "Yes" and "No".

#include "platform/host/message-type.h"
#include "platform/host/plain-dialog.h"
#include "platform/mfc/buttons.h"
#include "platform/mfc/edit.h"
#include "platform/utils/string.h"

#include <deque>

namespace TmsComponent {

class MessageDialog : public WPlainDialog {
public:
    MessageDialog(const TmsStringT<wchar_t>& text, const TmsStringT<wchar_t>& caption,
                  const TmsStringT<wchar_t>& instruction, unsigned type, CWnd* owner);

    int Ask();  // shows the dialog and returns the result of a button, such as IDYES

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
    // Does no idle work: the message may report an error in the middle of an operation, which idle work could
    // disturb.
    LRESULT OnKickIdle() { return 0; }

    TmsStringT<wchar_t> text, caption, instruction;
    MessageType type;
    std::deque<CButton> buttons;
    CEdit longText;  // scrollable, for a text that is too long for the screen
    CRect iconRect, instructionRect, textRect, footer;
};

}  // namespace TmsComponent
