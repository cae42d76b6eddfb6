/*
 * Shows a modal message with an optional icon, an instruction, a text and a row of buttons, and
 * returns the result of the chosen button. MessageType decodes the bits of the type into buttons,
 * default, icon and fallback results, and the dialog asks it at every stage. OnInitDialog creates
 * the buttons, and Arrange then computes the rectangles that OnPaint and OnEraseBkgnd use later. A
 * text that is too high for the screen goes into a scrolling edit control instead of being
 * painted. OnCommand ends the dialog, and Ask turns a missing answer into a refusal.
 */
#include "platform/host/message-dialog.h"

#include "platform/display/pen.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/text.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/theme.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/windows/desktop.h"

#include "include/core/SkImage.h"

#include <algorithm>

namespace TmsComponent {
namespace {

using Button = MessageType::Button;

// The second member is the key that MakeButtons looks up with GetString, not the caption itself.
// The first serves both as the control's id and as the dialog's result.
constexpr Button Ok{IDOK, kOkText};
constexpr Button Cancel{IDCANCEL, kCancelText};
constexpr Button Abort{IDABORT, L"6522a77d-5e9a-92a5-4144-9fec7caf997c"};
constexpr Button Retry{IDRETRY, L"4a438ed9-39fd-51ba-4484-fdbc4a54c104"};
constexpr Button Ignore{IDIGNORE, L"8c443d5a-014f-049f-4818-4786263988f1"};
constexpr Button Yes{IDYES, L"5a54192f-31d1-d1a8-4775-c3e99ba4488f"};
constexpr Button No{IDNO, L"c04f413e-c6c6-f3be-4784-00beac76a364"};
constexpr Button TryAgain{10, L"6be3cb06-bbd3-fd8b-40b1-08040e014afd"};
constexpr Button Continue{11, L"2738d596-ed35-3ca8-476d-ea784184d4cd"};

constexpr Button okOnly[] = {Ok}, okCancel[] = {Ok, Cancel}, abortRetryIgnore[] = {Abort, Retry, Ignore},
                 yesNoCancel[] = {Yes, No, Cancel}, yesNo[] = {Yes, No}, retryCancel[] = {Retry, Cancel},
                 cancelTryContinue[] = {Cancel, TryAgain, Continue};
// Indexed by the low four bits of the type, so the order is fixed: 4 selects yesNo, 6
// cancelTryContinue.
constexpr std::span<const Button> sets[] = {okOnly, okCancel,    abortRetryIgnore, yesNoCancel,
                                            yesNo,  retryCancel, cancelTryContinue};

// In pixels at 96 dpi
constexpr int kMargin = 16, kGap = 12, kIconSize = 32, kTextWidth = 380, kButtonWidth = 75,
              kButtonHeight = 24, kButtonGap = 8;

}  // namespace

// For the type 0x34 the set is 4, Yes and No. The values 7 to 15 have no set and fall back to OK
// alone, so the span is not empty and callers may read buttons[0].
std::span<const Button> MessageType::GetButtons() const {
    const unsigned set = type & 0xF;
    return set < std::size(sets) ? sets[set] : sets[0];
}

// Bits 8 to 11 hold the index of the default button. 0x104 selects the second button of Yes and
// No, thus IDNO. An index of 2 or 3 beyond the end is cut to the last button; 4 and above mean the
// first.
int MessageType::GetDefaultResult() const {
    const auto buttons = GetButtons();
    const size_t requested = type >> 8 & 0xF;
    return buttons[requested > 3 ? 0 : std::min(requested, buttons.size() - 1)].result;
}

// Returns 0 if the dialog cannot be cancelled, as with Yes and No. A single button also serves as
// the answer to Escape, so an OK message returns IDOK.
int MessageType::GetCancelResult() const {
    const auto buttons = GetButtons();
    if (buttons.size() == 1) return buttons[0].result;
    return std::ranges::find(buttons, IDCANCEL, &Button::result) == buttons.end() ? 0 : IDCANCEL;
}

const wchar_t* MessageType::GetIcon() const {
    switch (type & 0xF0) {
        case Error:
            return L"StockIcon::Error";
        case Question:
            return L"StockIcon::Help";
        case Warning:
            return L"StockIcon::Warning";
        case Information:
            return L"StockIcon::Info";
        default:
            return nullptr;
    }
}

// The order of the search matters: Yes, No, Cancel gives IDCANCEL, while Yes, No gives IDNO. Only
// a set without any refusal, such as OK alone, gives its first button.
int MessageType::GetResultWithoutAnswer() const {
    const auto buttons = GetButtons();
    for (const int refusal : {IDCANCEL, IDNO, IDABORT})
        if (std::ranges::find(buttons, refusal, &Button::result) != buttons.end()) return refusal;
    return buttons[0].result;
}

MessageDialog::MessageDialog(const TmsStringT<wchar_t>& text, const TmsStringT<wchar_t>& caption,
                             const TmsStringT<wchar_t>& instruction, unsigned type, CWnd* owner)
    : WPlainDialog(IDD_AFX_PLAIN, owner),
      text(text),
      caption(caption),
      instruction(instruction),
      type(type) {}

// DoModal returns -1 if the dialog cannot be created. Callers still get the result of one of the
// buttons they asked for.
int MessageDialog::Ask() {
    const int result = static_cast<int>(DoModal());
    return result > 0 ? result : type.GetResultWithoutAnswer();
}

const AFX_MSGMAP* MessageDialog::GetMessageMap() const {
    // Built at the first call and shared by all dialogs, so the entries must not depend on the
    // state of one object.
    static const AFX_MSGMAP map(
        WPlainDialog::GetMessageMap(),
        {On<WM_PAINT, &MessageDialog::OnPaint>(), On<WM_ERASEBKGND, &MessageDialog::OnEraseBkgnd>(),
         On<WM_KICKIDLE, &MessageDialog::OnKickIdle>()});
    return &map;
}

BOOL MessageDialog::OnInitDialog() {
    SetWindowText(caption.c_str());
    // The buttons must exist before Arrange, which measures their captions and moves them.
    MakeButtons();
    SetContentSize(Arrange());
    if (!type.GetCancelResult())
        EnableMenuItem(::GetSystemMenu(m_hWnd, FALSE), SC_CLOSE, MF_BYCOMMAND | MF_GRAYED);
    if (CWnd* const button = GetDlgItem(type.GetDefaultResult())) button->SetFocus();
    // FALSE keeps the focus set above; TRUE would let the dialog move it to the first control.
    return FALSE;
}

BOOL MessageDialog::OnCommand(WPARAM wParam, LPARAM lParam) {
    if (HIWORD(wParam) != BN_CLICKED) return CDialog::OnCommand(wParam, lParam);
    const int id = LOWORD(wParam);
    const bool isButton =
        std::ranges::find(type.GetButtons(), id, &Button::result) != type.GetButtons().end();
    // Escape and the close button arrive as IDCANCEL even if there is no such button. With OK
    // alone this becomes IDOK; with Yes and No it becomes 0, and the dialog stays open.
    const int result = isButton ? id : id == IDCANCEL ? type.GetCancelResult() : 0;
    if (result) EndDialog(result);
    return TRUE;
}

// The wheel and the page keys scroll a long text, whichever control has the focus. Return and Escape always
// work on the buttons.
BOOL MessageDialog::PreTranslateMessage(MSG* message) {
    if (!longText.m_hWnd) return CDialog::PreTranslateMessage(message);
    const WPARAM key = message->message == WM_KEYDOWN ? message->wParam : 0;
    if (key == VK_PRIOR || key == VK_NEXT) {
        longText.SendMessage(WM_VSCROLL, key == VK_NEXT ? SB_PAGEDOWN : SB_PAGEUP);
        return TRUE;
    }
    if (message->message == WM_MOUSEWHEEL) message->hwnd = longText.m_hWnd;
    // A multiline edit control claims these keys for itself. Addressed to the default button
    // instead, they reach the dialog's usual handling.
    if (key == VK_RETURN || key == VK_ESCAPE)
        if (const CWnd* const focus = GetFocus(); focus == &longText)
            message->hwnd = GetDlgItem(type.GetDefaultResult())->m_hWnd;
    return CDialog::PreTranslateMessage(message);
}

void MessageDialog::MakeButtons() {
    for (const Button& button : type.GetButtons()) {
        const DWORD look = button.result == type.GetDefaultResult() ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON;
        // The rectangle is empty because Arrange places the buttons once the common width is
        // known.
        buttons.emplace_back().Create(Framework::Resources::GetString(button.caption).c_str(),
                                      WS_VISIBLE | WS_TABSTOP | look, CRect(), this,
                                      static_cast<UINT>(button.result));
    }
    Glazier::Metrics(this).ApplyFonts(m_hWnd);
}

CSize MessageDialog::Arrange() {
    const Glazier::IMetrics& metrics = Glazier::Metrics(this);
    const int margin = metrics.ScaleH(kMargin), gap = metrics.ScaleH(kGap),
              buttonGap = metrics.ScaleH(kButtonGap);
    int buttonWidth = metrics.ScaleH(kButtonWidth);
    // All buttons get the width of the widest one.
    for (const CButton& button : buttons)
        buttonWidth = std::max(buttonWidth, GetButtonWidth(button.GetWindowText()));
    const int buttonHeight = metrics.ScaleV(kButtonHeight), footerHeight = buttonHeight + 2 * gap;
    // The last button has no gap after it: three buttons of 75 with gaps of 8 take 3 * 83 - 8 =
    // 241 pixels.
    const int buttonsWidth = static_cast<int>(buttons.size()) * (buttonWidth + buttonGap) - buttonGap;

    CPoint at(margin, margin);
    if (type.GetIcon()) {
        iconRect = CRect(at, CSize(metrics.ScaleH(kIconSize), metrics.ScaleV(kIconSize)));
        at.x = iconRect.right + gap;
    }
    // The lower right corner of the space for the texts. A text that is too high for this space is laid out
    // wider, and scrolls if it is still too high.
    const CSize end = GetWorkArea().Size() - GetFrameSize() - CSize(margin, margin + footerHeight);
    // An instruction that would take more than half of the height moves to the front of the text,
    // where it can scroll along. Emptying it keeps `add` and OnPaint from using it a second time.
    if (metrics.TextExtent(instruction, Glazier::Font_Instruction, metrics.ScaleH(kTextWidth)).cy >
        end.cy / 2)
        text = std::exchange(instruction, {}) + (text.IsEmpty() ? L"" : L"\n\n") + text;
    int right = std::max(at.x, margin + buttonsWidth);
    bool scrolls = false;
    // Places one text at `at` and moves `at` below it. Empty words change nothing, so they leave
    // no gap.
    const auto add = [&](const TmsStringT<wchar_t>& words, int font, CRect& rect) {
        if (words.IsEmpty()) return;
        const int room = std::max<int>(end.cy - at.y, 0);
        CSize extent = metrics.TextExtent(words, font, metrics.ScaleH(kTextWidth));
        if (extent.cy > room) extent = metrics.TextExtent(words, font, end.cx - at.x);
        scrolls = extent.cy > room;
        // The scroll bar's width is added so that the lines keep the full text width.
        if (scrolls) extent = {metrics.ScaleH(kTextWidth) + GetSystemMetrics(SM_CXVSCROLL), room};
        rect = CRect(at, extent);
        at.y = rect.bottom + gap;
        right = std::max<int>(right, rect.right);
    };
    add(instruction, Glazier::Font_Instruction, instructionRect);
    add(text, Glazier::Font_Default, textRect);
    if (scrolls) ShowLongText();
    // A short text is centered beside the icon.
    if (instruction.IsEmpty() && textRect.Height() < iconRect.Height())
        textRect.OffsetRect(0, (iconRect.Height() - textRect.Height()) / 2);

    const int bottom = std::max<int>(at.y - gap, iconRect.bottom) + margin;
    footer = CRect(0, bottom, right + margin, bottom + footerHeight);
    int x = footer.right - margin - buttonsWidth;
    for (CButton& button : buttons) {
        button.MoveWindow(x, footer.top + gap, buttonWidth, buttonHeight);
        x += buttonWidth + buttonGap;
    }
    return {footer.right, footer.bottom};
}

// Once this control exists, its m_hWnd tells PreTranslateMessage to send it the scrolling keys and
// OnPaint to leave out the text. The instruction is still painted.
void MessageDialog::ShowLongText() {
    longText.Create(WS_CHILD | WS_VISIBLE | WS_VSCROLL | ES_MULTILINE | ES_READONLY, textRect, this, 0);
    longText.SetWindowText(text.c_str());
    Glazier::Metrics(this).ApplyFonts(longText.m_hWnd);
}

CRect MessageDialog::GetWorkArea() {
    MONITORINFO monitor;
    // The owner decides on the monitor, since the dialog should fit on the screen where its owner
    // is.
    GetMonitorInfoW(MonitorFromWindow(m_pParentWnd ? m_pParentWnd->m_hWnd : m_hWnd, MONITOR_DEFAULTTONEAREST),
                    &monitor);
    return monitor.rcWork;
}

BOOL MessageDialog::OnEraseBkgnd(CDC* dc) {
    CRect rect;
    GetClientRect(rect);
    dc->FillSolidRect(rect, Glazier::SchemeColorAt(Glazier::Color_Field).ToColorRef());
    // Must follow the first fill, which covers the footer's area too.
    dc->FillSolidRect(footer, Glazier::SchemeColorAt(Glazier::Color_Base).ToColorRef());
    return TRUE;
}

void MessageDialog::OnPaint() {
    CPaintDC dc(this);
    // The frame repaints without WM_ERASEBKGND. Unless the background is drawn anew, the text is painted over
    // itself and looks bold.
    OnEraseBkgnd(&dc);
    const Glazier::IMetrics& metrics = Glazier::Metrics(this);
    if (const wchar_t* const icon = type.GetIcon())
        if (const auto picture = Framework::Resources::GetPicture(icon, iconRect.Width()))
            if (SkCanvas* const canvas = TmsDrawing::GetCanvas(dc))
                canvas->drawImage(picture->asImage(), static_cast<SkScalar>(iconRect.left),
                                  static_cast<SkScalar>(iconRect.top));
    dc.SetBkMode(TRANSPARENT);
    const auto paint = [&](const TmsStringT<wchar_t>& words, int font, CRect rect, unsigned color) {
        if (words.IsEmpty()) return;
        const HGDIOBJ former = dc.SelectObject(static_cast<HGDIOBJ>(metrics.FontHandle(font)));
        dc.SetTextColor(Glazier::SchemeColorAt(color).ToColorRef());
        // DT_NOPREFIX shows an ampersand in the text as it is, instead of underlining the next
        // character.
        dc.DrawText(words.AsView(), rect, DT_READINGSIDE | DT_WORDBREAK | DT_BREAKWORDS | DT_NOPREFIX);
        dc.SelectObject(former);
    };
    paint(instruction, Glazier::Font_Instruction, instructionRect, Glazier::Color_Link);
    if (!longText.m_hWnd) paint(text, Glazier::Font_Default, textRect, Glazier::Color_Text);
}

}  // namespace TmsComponent
