/*
 * Asks for one line of text in a modal dialog whose controls are created in code. AskForText
 * passes the question and the initial text in, and OnInitDialog lays out the label, field and
 * buttons from top to bottom. OnOK copies the field into `text`, which AskForText reads after the
 * dialog has closed.
 */
#include "platform/pages/text-question.h"

#include "platform/glazier/metrics.h"
#include "platform/host.h"
#include "platform/host/plain-dialog.h"
#include "platform/mfc/buttons.h"
#include "platform/mfc/edit.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/windows/desktop.h"

namespace TmsBrowser {
namespace {

class TextQuestion final : public WPlainDialog {
public:
    TextQuestion(CWnd* owner, const std::wstring& question, const std::wstring& text, bool isPassword)
        : WPlainDialog(IDD_AFX_PLAIN, owner), text(text), question(question), isPassword(isPassword) {}

    // First the initial text, then the user's answer. Cancelling leaves it unchanged.
    std::wstring text;

private:
    BOOL OnInitDialog() override {
        using Framework::Resources;
        if (ITamsoCmn_App* const app = TmsComponent::GetAppInterface())
            SetWindowText(app->GetMessageBoxCaption().c_str());
        const int gap = Scaled(12), row = Scaled(24), width = Scaled(400), button = Scaled(80);
        CRect place(gap, gap, width - gap, gap + 3 * row);
        label.Create(ToMenuText(question), WS_VISIBLE, place, this);
        place.top = place.bottom + gap;
        place.bottom = place.top + row;
        constexpr DWORD isField = WS_VISIBLE | WS_TABSTOP;
        field.Create(isField | WS_BORDER | ES_AUTOHSCROLL | (isPassword ? ES_PASSWORD : 0u), place, this,
                     100);
        field.SetWindowText(text.c_str());
        // Without scaling, the label spans 12 to 84, the field 96 to 120 and the buttons 132 to
        // 156, so the content is 168 high.
        place.OffsetRect(0, row + gap);
        place.left = place.right - button;
        refuse.Create(Resources::GetString(kCancelText).c_str(), isField, place, this, IDCANCEL);
        place.OffsetRect(-button - gap, 0);
        accept.Create(Resources::GetString(kOkText).c_str(), isField | BS_DEFPUSHBUTTON, place, this, IDOK);

        SetContentSize({width, place.bottom + gap});
        Glazier::Metrics(this).ApplyFonts(m_hWnd);
        field.SetSel(0, -1);
        field.SetFocus();
        // FALSE keeps the focus that was just set. With TRUE, the dialog would choose the control
        // itself.
        return FALSE;
    }
    void OnOK() override {
        text = field.GetWindowText();
        CDialog::OnOK();
    }

    const std::wstring question;
    const bool isPassword;
    CStatic label;
    CEdit field;
    CButton accept, refuse;
};

}  // namespace

std::optional<std::wstring> AskForText(CWnd* owner, const std::wstring& question, const std::wstring& text,
                                       bool isPassword) {
    TextQuestion dialog(owner, question, text, isPassword);
    // An empty field that is accepted gives an empty string, not nullopt.
    return dialog.DoModal() == IDOK ? std::optional(dialog.text) : std::nullopt;
}

}  // namespace TmsBrowser
