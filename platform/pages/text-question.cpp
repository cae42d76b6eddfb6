#include "platform/pages/text-question.h"

#include "platform/glazier/metrics.h"
#include "platform/mfc/buttons.h"
#include "platform/mfc/dialog-place.h"
#include "platform/mfc/edit.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/windows/desktop.h"

namespace TmsBrowser {
namespace {

class TextQuestion final : public CDialog {
public:
    TextQuestion(CWnd* owner, const std::wstring& question, const std::wstring& text, bool isSecret)
        : CDialog(IDD_AFX_PLAIN, owner), text(text), question(question), isSecret(isSecret) {}

    std::wstring text;

private:
    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(CDialog::GetMessageMap(), {On<WM_ERASEBKGND, &TextQuestion::OnErase>()});
        return &map;
    }
    BOOL OnErase(CDC* dc) {
        CRect rect;
        GetClientRect(rect);
        FillRect(*dc, rect, GetSysColorBrush(COLOR_BTNFACE));
        return TRUE;
    }

    BOOL OnInitDialog() override {
        using Framework::Resources;
        const auto scaled = [this](int pixels) {
            return MulDiv(pixels, static_cast<int>(GetDpiForWindow(m_hWnd)), 96);
        };
        const int gap = scaled(12), row = scaled(24), width = scaled(400), button = scaled(88);
        CRect place(gap, gap, width - gap, gap + 3 * row);
        label.Create(ToMenuText(question), WS_VISIBLE, place, this);
        place.top = place.bottom + gap;
        place.bottom = place.top + row;
        constexpr DWORD isField = WS_VISIBLE | WS_TABSTOP;
        field.Create(isField | WS_BORDER | ES_AUTOHSCROLL | (isSecret ? ES_PASSWORD : 0u), place, this, 100);
        field.SetWindowText(text.c_str());
        place.OffsetRect(0, row + gap);
        place.left = place.right - button;
        refuse.Create(Resources::GetString(kCancelText).c_str(), isField, place, this, IDCANCEL);
        place.OffsetRect(-button - gap, 0);
        accept.Create(Resources::GetString(kOkText).c_str(), isField | BS_DEFPUSHBUTTON, place, this, IDOK);

        CRect frame(0, 0, width, place.bottom + gap);
        AdjustWindowRectEx(frame, GetStyle(), FALSE, GetExStyle());
        PlaceDialog(*this, frame.Size());
        Glazier::Metrics(this).ApplyFonts(m_hWnd);
        field.SetSel(0, -1);
        field.SetFocus();
        return FALSE;
    }
    void OnOK() override {
        text = field.GetWindowText();
        CDialog::OnOK();
    }

    const std::wstring question;
    const bool isSecret;
    CStatic label;
    CEdit field;
    CButton accept, refuse;
};

}  // namespace

std::optional<std::wstring> AskForText(CWnd* owner, const std::wstring& question, const std::wstring& text,
                                       bool isSecret) {
    TextQuestion dialog(owner, question, text, isSecret);
    return dialog.DoModal() == IDOK ? std::optional(dialog.text) : std::nullopt;
}

}  // namespace TmsBrowser
