/*
 * Implements an edit control under the class name of the system's own, with its own text, layout,
 * scrolling and painting. Handle first settles an unfinished composition, then passes messages to
 * OnKeyDown, HandleMouse or HandleText. Typing, deleting, pasting, undoing and EM_REPLACESEL go
 * through Edit, which changes `text`, updates `lines` and notifies the parent; WM_SETTEXT goes
 * through SetText and Relayout without notifying it. `lines` must match `text` before anything
 * measures, scrolls or paints, because line numbers and character positions refer to this shared
 * pair.
 */
#include "platform/comctl/edit-box.h"

#include "platform/comctl/combo-window.h"
#include "platform/comctl/looks.h"
#include "platform/drawing/dc.h"
#include "platform/ole/memory.h"
#include "platform/resources.h"
#include "platform/utils/files.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

namespace TmsControls {
namespace {

// The constructor runs during static initialization. CS_DBLCLKS is needed for WM_LBUTTONDBLCLK, on
// which the selection of words and paragraphs in OnPress depends.
const struct EditBoxRegistration {
    EditBoxRegistration() { NativeControl::Register<EditBox>(WC_EDITW, CS_DBLCLKS); }
} editBoxRegistration;

constexpr wchar_t passwordCharacter = L'\x25CF';
constexpr UINT_PTR dragTimer = 1;
// In milliseconds. The timer repeats OnDrag while the mouse rests outside the box, when no
// WM_MOUSEMOVE arrives, so that the text keeps scrolling.
constexpr UINT dragInterval = 50;

}  // namespace

// Returns an empty string if the clipboard holds no Unicode text or cannot be opened, for instance
// because another program has it open. The text is copied before CloseClipboard, as the
// clipboard's block must not be used afterwards.
static std::wstring TextOnClipboard(HWND window) {
    if (!IsClipboardFormatAvailable(CF_UNICODETEXT) || !OpenClipboard(window)) return {};
    const std::wstring text = TmsOle::TextFromBlock(GetClipboardData(CF_UNICODETEXT));
    CloseClipboard();
    return text;
}

std::wstring FirstLineOnClipboard(HWND window) {
    const std::wstring text = TextOnClipboard(window);
    // Skips leading line breaks; if there is nothing else, `start` is the size of the text and the
    // result is empty. For "\r\nab\r\ncd", `start` is 2, the next break is at 4, and "ab" is
    // returned. If no break follows, the count is larger than the rest, and `substr` stops at the
    // end.
    const size_t start = std::min(text.find_first_not_of(L"\r\n"), text.size());
    return text.substr(start, text.find_first_of(L"\r\n", start) - start);
}

LRESULT EditBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (textWithoutComposition && EndsComposition(message)) TmsWindows::FinishComposition();
    if (textWithoutComposition && AppliesToFinalText(message)) {
        // Saved before ShowComposition clears `composed`. The caret is kept relative to the
        // composed part, since the message may change where that part goes back in: with
        // `composed` from 4 to 7 and the caret at 6, it is restored as 2.
        const std::wstring part(text.Part(composed));
        const size_t caret = text.Caret() - composed.start;
        ShowComposition({}, 0);
        const LRESULT result = HandleText(message, wParam, lParam);
        ShowComposition(part, caret);
        return result;
    }
    switch (message) {
        case WM_NCCREATE: {
            const auto* create = reinterpret_cast<const CREATESTRUCT*>(lParam);
            if ((create->style & WS_BORDER) || (create->dwExStyle & WS_EX_CLIENTEDGE))
                appearance = Appearance::Field;
            if (create->lpszName) text.Set(create->lpszName);
            shownText = text.Get();
            text.limit = UsualLimit();
            return TRUE;
        }
        case WM_CREATE:
            // The margins come first, because Relayout takes its width from TextRect, which
            // subtracts them.
            ResetMargins();
            Relayout();
            return 0;
        case WM_SIZE:
            Relayout();
            return 0;
        case WM_GETDLGCODE:
            // For this message, wParam is the key that the dialog asks about. A box with several
            // lines claims all keys, including Return, but leaves Tab to the dialog, which moves
            // the focus with it.
            return DLGC_WANTARROWS | DLGC_HASSETSEL | DLGC_WANTCHARS | Keys_Arrows | Keys_Text |
                   (IsMultiLine() && wParam != VK_TAB ? DLGC_WANTALLKEYS | Keys_Return : 0);
        case WM_SETFOCUS:
            OnFocus(true);
            return 0;
        case WM_KILLFOCUS:
            OnFocus(false);
            return 0;
        case WM_ENABLE:
            // A disabled window gets no mouse input, so the button release that would end the drag
            // might not arrive.
            if (!wParam) EndDrag();
            // Posted rather than done at once, because RestoreTypedText discards the kept text if
            // the box lacks the focus. This leaves the program time to set it after enabling the
            // box.
            if (wParam && keptTyping) PostMessageW(window, WM_RESTORETYPEDTEXT, 0, 0);
            return NativeControl::Handle(message, wParam, lParam);
        case WM_SETAPPEARANCE:
            appearance = static_cast<Appearance>(wParam);
            ResetMargins();
            Relayout();
            return 0;
        case WM_PAINTDECORATION:
        case WM_USEREDITED:
            return 0;  // only subclasses handle these messages
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            return OnKeyDown(message, wParam, lParam);
        case WM_CHAR:
            // Takes out a composition that is still shown, so that the character replaces it
            // instead of landing behind it.
            ShowComposition({}, 0);
            OnChar(static_cast<wchar_t>(wParam));
            return 0;
        case WM_IME_COMPOSITION:
            ShowComposition(TmsWindows::GetComposition().text, TmsWindows::GetComposition().caret);
            return 0;
        case WM_VSCROLL:
            OnVScroll(LOWORD(wParam));
            return 0;
        default:
            if (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST)
                return HandleMouse(message, wParam, lParam);
            return HandleText(message, wParam, lParam);
    }
}

LRESULT EditBox::HandleText(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_SETTEXT:
            SetText(reinterpret_cast<const wchar_t*>(lParam));
            return TRUE;
        case WM_CORRECTTYPING:
            text.CorrectTyping(reinterpret_cast<const wchar_t*>(lParam));
            Relayout();
            return TRUE;
        case WM_GETTEXTLENGTH:
            return static_cast<LRESULT>(FinalText().Length());
        case WM_GETTEXT:
            return CopyText(reinterpret_cast<wchar_t*>(lParam), wParam);
        case WM_CUT:
            Cut();
            return 0;
        case WM_COPY:
            Copy();
            return 0;
        case WM_PASTE:
            Paste();
            return 0;
        case WM_CLEAR:
            if (!IsReadOnly() && !text.Selection().IsEmpty()) Insert({}, EditText::Kind::Other);
            return 0;
        case WM_UNDO:
        case EM_UNDO:
            // Yields 1 if something was undone, and 0 if the box is read-only or there was nothing
            // to undo.
            return !IsReadOnly() && Edit([this] { return text.Undo(); });
        case EM_CANUNDO:
            return FinalText().CanUndo();
        case EM_CANREDO:
            return FinalText().CanRedo();
        case EM_EMPTYUNDOBUFFER:
            text.ClearHistory();
            writtenText = text.Get();
            return 0;
        case EM_REPLACESEL: {
            // The limit applies only to what the user enters, not to this text from the program.
            const size_t limit = text.limit;
            text.limit = EditText::largest;
            Insert(lParam ? reinterpret_cast<const wchar_t*>(lParam) : L"", EditText::Kind::Other,
                   wParam != 0);
            text.limit = limit;
            return 0;
        }
        // The pointers receive whole 32-bit positions. The return value has 16 bits for each, so
        // it is -1 if the end is above 65535. With 3 to 8 selected, it is 0x00080003.
        case EM_GETSEL: {
            const TextRange selection = FinalText().Selection();
            if (wParam) *reinterpret_cast<DWORD*>(wParam) = static_cast<DWORD>(selection.start);
            if (lParam) *reinterpret_cast<DWORD*>(lParam) = static_cast<DWORD>(selection.end);
            if (selection.end > 0xFFFF) return -1;
            return MAKELPARAM(static_cast<unsigned>(selection.start), static_cast<unsigned>(selection.end));
        }
        case EM_SETSEL: {
            // Only the low 32 bits count, so -1 is recognized even if the caller didn't extend it
            // to 64 bits. A negative start removes the selection and leaves the caret where it is;
            // a negative end stands for the end of the text.
            const auto start = static_cast<int32_t>(wParam), end = static_cast<int32_t>(lParam);
            if (start < 0)
                Select(text.Caret(), text.Caret());
            else
                Select(static_cast<size_t>(start), end < 0 ? text.Length() : static_cast<size_t>(end));
            // Select doesn't scroll, so a former scroll position would stay. A single line that is
            // selected as a whole shows its beginning instead.
            if (!IsMultiLine() && IsAllSelected()) ScrollTo(BeginningX(), 0);
            return TRUE;
        }
        case EM_SCROLLCARET:
            // If everything is selected, the caret may stand at the end, and scrolling there would
            // hide the beginning.
            ShowCaretPlace(!IsAllSelected());
            return TRUE;
        case WM_ISEDITED:
            return IsEdited();
        case WM_SETWRITTENTEXT:
            writtenText = reinterpret_cast<const wchar_t*>(lParam);
            return 0;
        case WM_KEEPTYPEDTEXT:
            // Keeps text, selection and edited state until WM_RESTORETYPEDTEXT, while the program
            // may show other texts. A second message replaces what the first one kept.
            keptTyping =
                std::make_unique<Typing>(Typing{text.Get(), text.Anchor(), text.Caret(), IsEdited()});
            return 0;
        case WM_ISTEXTKEPT:
            return keptTyping && keptTyping->isEdited;
        case WM_RESTORETYPEDTEXT:
            RestoreTypedText();
            return 0;
        case EM_GETMODIFY:
            return FinalText().isModified;
        case EM_SETMODIFY:
            text.isModified = wParam != 0;
            // By clearing the flag, the program takes the current text as its own, so it is
            // recorded as if WM_SETTEXT had set it.
            if (!wParam) RecordShownText();
            return 0;
        case EM_GETLINECOUNT:
            return static_cast<LRESULT>(lines.Count());
        case EM_LIMITTEXT:
            // Zero brings back the usual limit, and a larger value than `largest` is reduced to
            // it. Text that already exceeds the new limit is not shortened here.
            text.limit = wParam ? std::min<size_t>(wParam, EditText::largest) : UsualLimit();
            return 0;
        case EM_SETREADONLY:
            SetWindowLongPtrW(window, GWL_STYLE,
                              static_cast<LONG_PTR>(wParam ? Style() | ES_READONLY : Style() & ~ES_READONLY));
            // The caret decides whether input methods are available, depending on the read-only
            // style, so it is created again after the style has changed.
            if (IsFocused()) CreateTextCaret();
            Invalidate();
            return TRUE;
        // These margins last until the appearance or the font changes, because ResetMargins then
        // overwrites them.
        case EM_SETMARGINS:
            if (wParam & EC_LEFTMARGIN) leftMargin = LOWORD(static_cast<uintptr_t>(lParam));
            if (wParam & EC_RIGHTMARGIN) rightMargin = HIWORD(static_cast<uintptr_t>(lParam));
            Relayout();
            return 0;
        case EM_GETMARGINS:
            return MAKELPARAM(static_cast<unsigned>(leftMargin), static_cast<unsigned>(rightMargin));
        case EM_POSFROMCHAR: {
            // The position behind the last character is valid, too. Text that is scrolled out of
            // view can have negative coordinates, so the caller must read both halves of the
            // result as signed 16-bit numbers.
            if (wParam > text.Length()) return -1;
            const CPoint place = PlaceOf(lines.LineOf(wParam), wParam);
            return MAKELPARAM(static_cast<unsigned>(place.x), static_cast<unsigned>(place.y));
        }
        case EM_SETCUEBANNER:
            cue = lParam ? reinterpret_cast<const wchar_t*>(lParam) : L"";
            cueStays = wParam != 0;
            if (text.Length() == 0) Invalidate();
            return TRUE;
        case WM_SETCURSOR:
            // Remembers the scroll position for OnPress: if getting the focus scrolls the text, the click
            // must still hit what the user saw.
            if (const WORD next = HIWORD(static_cast<uintptr_t>(lParam));
                next == WM_LBUTTONDOWN || next == WM_LBUTTONDBLCLK)
                scrollAtPress = {scrollX, firstLine};
            if (LOWORD(static_cast<uintptr_t>(lParam)) == HTCLIENT) {
                SetCursor(LoadCursorW(nullptr, IDC_IBEAM));
                return TRUE;
            }
            return Default(message, wParam, lParam);
        case WM_CONTEXTMENU:
            ShowMenu(CPoint(lParam));
            return 0;
        case WM_CAPTURECHANGED:
            EndDrag();
            return 0;
        case WM_TIMER: {
            POINT point;
            // KillTimer doesn't remove a WM_TIMER that is already in the queue, so one can arrive
            // when the drag is over.
            if (wParam != dragTimer || drag == Drag::None || !GetCursorPos(&point)) return 0;
            ScreenToClient(window, &point);
            OnDrag(point);
            return 0;
        }
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

LRESULT EditBox::HandleMouse(UINT message, WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            OnPress(point, (wParam & MK_SHIFT) != 0, message == WM_LBUTTONDBLCLK);
            return 0;
        case WM_MOUSEMOVE:
            if (drag != Drag::None) OnDrag(point);
            return NativeControl::Handle(message, wParam, lParam);
        case WM_LBUTTONUP:
            // Losing the capture sends WM_CAPTURECHANGED, which calls EndDrag. A released button
            // and a capture taken by another window thus end the drag in the same way.
            if (drag != Drag::None) ReleaseCapture();
            return 0;
        case WM_RBUTTONDOWN:
            if (GetFocus() != window) SetFocus(window);
            return 0;
        case WM_MOUSEWHEEL: {
            const int visible = TextRect().Height() / lines.LineHeight();
            // If there is nothing to scroll, the wheel is left to Default instead of being
            // swallowed.
            if (!IsMultiLine() || static_cast<int>(lines.Count()) <= visible)
                return Default(message, wParam, lParam);
            // Turning the wheel away from the user gives a positive delta but must lower
            // `firstLine`, hence the minus.
            ScrollLines(-CountWheelSteps(wParam, LinesPerNotch()));
            return 0;
        }
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

bool EditBox::IsInCombo() const { return IsComboBox(GetParent(window)); }

// Null counts as an empty text. BeginningX must see the new text, and its result may be too large
// until Relayout has called ClampScroll. Neither EN_UPDATE nor EN_CHANGE is sent.
void EditBox::SetText(const wchar_t* newText) {
    text.Set(newText ? newText : L"");
    RecordShownText();
    scrollX = BeginningX();
    firstLine = 0;
    Relayout();
}

void EditBox::RecordShownText() {
    const std::wstring& shown = text.Get();
    // A text that is neither the last one shown, nor the last one written, nor the kept one counts
    // as a new value, so the kept text must not overwrite it later. If "5" was shown and "7" is
    // kept, showing "5" again changes nothing, but "9" drops the "7". Only the text goes:
    // WM_ISTEXTKEPT still reports the edited state.
    if (keptTyping && shown != shownText && shown != writtenText && shown != keptTyping->text)
        keptTyping->text.reset();
    shownText = writtenText = shown;
}

void EditBox::RestoreTypedText() {
    // A disabled box holds on to the kept text, because WM_ENABLE posts the message again.
    // Otherwise there is one attempt: the kept text is taken out first, and is lost if the box has
    // no focus or ClaimKeptText refuses.
    if (!keptTyping || !IsEnabled()) return;
    const Typing kept = std::move(*std::exchange(keptTyping, nullptr));
    if (!IsFocused() || !ClaimKeptText() || !kept.text) return;
    if (text.Get() != *kept.text) {
        // While this object exists, Edit doesn't send WM_USEREDITED, as the text is brought back
        // rather than typed anew. EM_REPLACESEL is used because it ignores the limit and still
        // sends EN_CHANGE.
        const TypingResumption resumption;
        Select(0, text.Length());
        HandleText(EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(kept.text->c_str()));
    }
    // Replacing the text has moved the caret, so the former selection is set last.
    Select(kept.anchor, kept.caret);
}

LRESULT EditBox::CopyText(wchar_t* buffer, size_t size) const {
    if (!buffer || !size) return 0;
    // One place is reserved for the terminating null, which the result doesn't count. For "abcdef"
    // and a size of 4, the buffer gets "abc" and the null, and 3 is returned.
    const size_t length = std::min(FinalText().Length(), size - 1);
    std::copy_n(FinalText().Get().data(), length, buffer);
    buffer[length] = 0;
    return static_cast<LRESULT>(length);
}

void EditBox::OnFocus(bool gained) {
    if (gained) {
        CreateTextCaret();
    } else {
        // The text counts as written when the focus leaves. If the program then shows the same
        // text again, RecordShownText keeps the typed text.
        writtenText = text.Get();
        DestroyCaret();
        if (GetCapture() == window) ReleaseCapture();
        if (!IsMultiLine()) ScrollTo(BeginningX(), 0);  // shows the beginning of a long text again
    }
    Invalidate();
    // Sent last, so that the parent's handler finds the caret and the scroll position settled.
    NotifyCommand(gained ? EN_SETFOCUS : EN_KILLFOCUS);
}

// Also called for a box that already has its caret, since the line height or the read-only style
// may have changed.
void EditBox::CreateTextCaret() {
    using TmsWindows::CaretFor;
    TmsWindows::CreateCaret(window, std::max(Scaled(1), 1), lines.LineHeight(),
                            IsReadOnly() || IsPassword() ? CaretFor::NoInputMethod : CaretFor::Text);
    // A single line went back to its beginning when it lost the focus, so it scrolls to the caret
    // again, unless all of it is selected. A box with several lines keeps its scroll position.
    ShowCaretPlace(!IsMultiLine() && !IsAllSelected());
    ShowCaret(window);
}

// Input methods

void EditBox::ShowComposition(std::wstring_view added, size_t caret) {
    if (!textWithoutComposition && added.empty()) return;
    if (textWithoutComposition) {
        // Read before `text` is overwritten. The arguments below are swapped, because the
        // insertion is taken back: if 3 composed characters had replaced 2 selected ones at 5,
        // then 3 are removed at 5 and 2 inserted.
        const EditText::Place former = text.lastChange;
        text = *std::exchange(textWithoutComposition, std::nullopt);
        lines.Update(text.Get(), former.at, former.inserted, former.removed);
    }
    composed = {};
    if (!added.empty()) {
        textWithoutComposition = text;
        // Unfinished characters are not limited. The usual limit returns together with the
        // original text.
        text.limit = EditText::largest;
        text.ReplaceSelection(added);
        const EditText::Place place = text.lastChange;
        lines.Update(text.Get(), place.at, place.removed, place.inserted);
        composed = {place.at, place.at + place.inserted};
        text.Select(place.at + caret, place.at + caret);
    }
    // Updates the view as Edit does, but notifies nobody, since unfinished characters are no
    // change for the program yet.
    isCaretBehindLine = false;
    ClampScroll();
    UpdateScrollBar();
    InvalidateText();
    ShowCaretPlace(true);
}

// Whether an unfinished composition is accepted before this message is handled. Clicks and keys have ended it
// before they arrive here.
bool EditBox::EndsComposition(UINT message) const {
    switch (message) {
        case WM_ENABLE:
        case WM_CUT:
        case WM_COPY:
        case WM_PASTE:
        case WM_CLEAR:
        case WM_UNDO:
        case EM_UNDO:
        case EM_REPLACESEL:
        case EM_SETREADONLY:
            return true;
        default:
            return false;
    }
}

// Returns true if the characters that the user is still composing with an input method must be removed while
// this message is handled. Afterwards, these characters are inserted again. The program can thus set the
// text, for instance, while the user is composing.
bool EditBox::AppliesToFinalText(UINT message) {
    return message == WM_SETTEXT || message == WM_CORRECTTYPING || message == EM_SETSEL ||
           message == EM_SETMODIFY || message == EM_LIMITTEXT;
}

// Keys

LRESULT EditBox::OnKeyDown(UINT message, WPARAM key, LPARAM lParam) {
    const bool control = IsDown(VK_CONTROL), shift = IsDown(VK_SHIFT), alt = IsDown(VK_MENU);
    const bool movesList = key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT ||
                           key == VK_F4 || key == VK_RETURN || key == VK_ESCAPE;
    // The parent must get these keys before MoveByKey, which would use up and down to move the
    // caret in a single line.
    if (movesList && IsInCombo()) return SendMessageW(GetParent(window), message, key, lParam);
    // AltGr arrives as Ctrl+Alt. Without this line, typing a special character with AltGr and C or
    // V would also copy or paste.
    if (alt) return Default(message, key, lParam);
    if (MoveByKey(key, control, shift)) return 0;

    const bool canEdit = !IsReadOnly();
    switch (key) {
        case VK_DELETE:
            // Shift+Delete without a selection acts like Delete. Cut comes before the test of
            // `canEdit`, because it checks for read-only itself.
            if (shift && !text.Selection().IsEmpty())
                Cut();
            else if (!canEdit)
                break;
            else if (!text.Selection().IsEmpty())
                Insert({}, EditText::Kind::Other);
            else
                Edit([&] {
                    // With Ctrl, a password box erases everything behind the caret, because
                    // NextWord returns the end of the text there.
                    const size_t caret = text.Caret();
                    return text.Erase({caret, control ? NextWord() : text.Next(caret)});
                });
            return 0;
        case VK_INSERT:
            if (control)
                Copy();
            else if (shift)
                Paste();
            return 0;
        // Returning 0 without Ctrl doesn't lose the letter: TranslateMessage makes a WM_CHAR of
        // the same key press, which reaches OnChar.
        case 'A':
            if (control) Select(0, text.Length());
            return 0;
        case 'C':
            if (control) Copy();
            return 0;
        case 'X':
            if (control) Cut();
            return 0;
        case 'V':
            if (control) Paste();
            return 0;
        case 'Z':
            if (control && canEdit) Edit([&] { return shift ? text.Redo() : text.Undo(); });
            return 0;
        case 'Y':
            if (control && canEdit) Edit([&] { return text.Redo(); });
            return 0;
        default:
            break;
    }
    return Default(message, key, lParam);
}

// Returns false for keys that don't move the caret here, among them Page Up and Page Down in a
// single line, so that OnKeyDown goes on with them.
bool EditBox::MoveByKey(WPARAM key, bool control, bool shift) {
    const size_t caret = text.Caret(), line = CaretLine();
    // In a line that reads from the right, the left arrow key leads forwards.
    const bool isFromRight = lines[line].reading == TmsDrawing::Reading::FromRight;
    if (isFromRight && (key == VK_LEFT || key == VK_RIGHT)) key = key == VK_LEFT ? VK_RIGHT : VK_LEFT;
    const TextRange selection = text.Selection();
    size_t to = caret;
    switch (key) {
        case VK_LEFT:
            // Without Shift and Ctrl, an arrow key first removes the selection and goes to its
            // edge, wherever the caret was: with 3 to 8 selected, left leads to 3 and right to 8.
            if (!shift && !control && !selection.IsEmpty())
                to = selection.start;
            else
                to = control ? PreviousWord() : text.Previous(caret);
            break;
        case VK_RIGHT:
            if (!shift && !control && !selection.IsEmpty())
                to = selection.end;
            else
                to = control ? NextWord() : text.Next(caret);
            break;
        case VK_HOME:
            to = control ? 0 : lines[line].start;
            break;
        case VK_END:
            to = control ? text.Length() : lines.LastCaretPosition(text.Get(), line);
            break;
        case VK_UP:
        case VK_DOWN:
            if (!IsMultiLine()) {
                to = key == VK_UP ? text.Previous(caret) : text.Next(caret);
                break;
            }
            MoveByLines(key == VK_UP ? -1 : 1, shift);
            return true;
        case VK_PRIOR:
        case VK_NEXT: {
            if (!IsMultiLine()) return false;
            // One line less than fits, but at least one, so that the keys also work in a very low
            // box. With a height of 100 and lines of 16, 6 lines fit and the caret moves by 5.
            const int page = std::max(TextRect().Height() / lines.LineHeight() - 1, 1);
            MoveByLines(key == VK_PRIOR ? -page : page, shift);
            return true;
        }
        default:
            return false;
    }
    // After End, the line is passed on, because in wrapped text its end can be the same position
    // as the beginning of the next line. SIZE_MAX is not below any line number, so the caret then
    // stands on the position's own line.
    Select(shift ? text.Anchor() : to, to, key == VK_END && !control ? line : SIZE_MAX);
    ShowCaretPlace(true);
    return true;
}

// A password counts as a single word, so that moving by words doesn't reveal where its blanks are.
size_t EditBox::NextWord() const { return IsPassword() ? text.Length() : text.NextWord(text.Caret()); }
size_t EditBox::PreviousWord() const { return IsPassword() ? 0 : text.PreviousWord(text.Caret()); }

void EditBox::MoveByLines(int count, bool extend) {
    const size_t from = CaretLine();
    const int x = wantedX >= 0 ? wantedX : lines.OffsetOf(text.Get(), from, text.Caret());
    const auto line = static_cast<size_t>(
        std::clamp(static_cast<int>(from) + count, 0, static_cast<int>(lines.Count()) - 1));
    const size_t to = lines.PositionAt(text.Get(), line, x);
    Select(extend ? text.Anchor() : to, to, line);
    ShowCaretPlace(true);
    // Set last, because Select and ShowCaretPlace reset it to -1.
    wantedX = x;
}

void EditBox::OnChar(wchar_t character) {
    if (IsReadOnly()) return;
    const bool erasesWord = character == 0x7F;  // Ctrl+Backspace
    // If there is a selection, both keys remove just that, not a character or word in front of it.
    if ((character == L'\b' || erasesWord) && !text.Selection().IsEmpty())
        return Insert({}, EditText::Kind::Other);
    if (character == L'\b') {
        Edit([this] { return text.Erase({text.PreviousTyped(text.Caret()), text.Caret()}); });
        return;
    }
    if (erasesWord) {
        Edit([this] { return text.Erase({PreviousWord(), text.Caret()}); });
        return;
    }
    if (character == L'\r') {
        if (IsMultiLine()) Insert(L"\r\n", EditText::Kind::Other);
        return;
    }
    if (!IsText(character)) return;  // a control character, for example from Ctrl+C
    Insert({&character, 1}, EditText::Kind::Typing);
}

// Changes

template <class Change>
bool EditBox::Edit(Change&& change) {
    // `change` alters `text` and returns whether it did; if not, nothing is updated and nobody is
    // notified. On success, `text.lastChange` tells which part of `lines` must be laid out again.
    if (!change()) return false;
    // Must precede the steps below, as they use line numbers from `lines` with positions from
    // `text`.
    lines.Update(text.Get(), text.lastChange.at, text.lastChange.removed, text.lastChange.inserted);
    isCaretBehindLine = false;
    ClampScroll();
    UpdateScrollBar();
    NotifyCommand(EN_UPDATE);
    InvalidateText();
    ShowCaretPlace(true);
    // Goes to the box itself, so a subclass can react before the parent hears of the change
    // through EN_CHANGE.
    if (!TypingResumption::IsRunning()) SendMessageW(window, WM_USEREDITED);
    NotifyCommand(EN_CHANGE);
    return true;
}

void EditBox::Insert(std::wstring_view added, EditText::Kind kind, bool canUndo) {
    const bool changed = Edit([&] { return text.ReplaceSelection(added, kind, canUndo); });
    if (!changed && !text.wasTruncated) return;
    if (text.wasTruncated) {
        // Cleared before the parent is notified, so that a handler that inserts text again starts
        // with a clear flag. In a full box, text can be cut off without any change, hence the test
        // apart from `changed`.
        text.wasTruncated = false;
        NotifyCommand(EN_MAXTEXT);
    }
}

void EditBox::Cut() {
    if (IsReadOnly() || IsPassword() || text.Selection().IsEmpty()) return;
    // Copies first, because Insert removes the selection.
    Copy();
    Insert({}, EditText::Kind::Other);
}

void EditBox::Copy() {
    if (!IsPassword() && !text.Selection().IsEmpty()) CopyToClipboard(window, text.Part(text.Selection()));
}

void EditBox::Paste() {
    if (IsReadOnly()) return;
    const std::wstring added = IsMultiLine() ? TextOnClipboard(window) : FirstLineOnClipboard(window);
    if (!added.empty()) Insert(added, EditText::Kind::Other);
}

// Mouse

void EditBox::OnPress(CPoint point, bool extend, bool isDouble) {
    if (GetFocus() != window) {
        SetFocus(window);
        if (GetFocus() != window) return;  // for instance, a focus handler has moved the focus on
    }
    // Must happen before the point is converted to a position, which depends on the scrolling.
    // Taking the value out keeps a later press from using it again.
    if (const auto scroll = std::exchange(scrollAtPress, std::nullopt)) ScrollTo(scroll->x, scroll->y);
    const LONG now = GetMessageTime();
    // Windows reports the third click as an ordinary press, so it is recognized by its time and
    // distance from the double click.
    const bool isTriple = !isDouble && now - doubleClickTime <= static_cast<LONG>(GetDoubleClickTime()) &&
                          std::abs(point.x - doubleClickPoint.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
                          std::abs(point.y - doubleClickPoint.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
    // After any other click, the time is set just outside the interval, so that the next press
    // can't count as a third one. With an interval of 500 and `now` at 10000, it becomes 9499, and
    // even a press at the same moment is 501 later.
    doubleClickTime = isDouble ? now : now - static_cast<LONG>(GetDoubleClickTime()) - 1;
    doubleClickPoint = point;

    if (isDouble || isTriple) {
        drag = isDouble ? Drag::Words : Drag::Paragraphs;
        const size_t pressed = CharacterAt(point);
        dragOrigin = isTriple       ? text.ParagraphAt(pressed)
                     : IsPassword() ? TextRange{0, text.Length()}
                                    : text.WordAt(pressed);
        Select(dragOrigin.start, dragOrigin.end);
    } else {
        drag = Drag::Characters;
        const size_t position = PositionAt(point);
        Select(extend ? text.Anchor() : position, position, LineAt(point));
    }
    SetCapture(window);
    SetTimer(window, dragTimer, dragInterval, nullptr);
}

void EditBox::OnDrag(CPoint point) {
    if (drag == Drag::Characters) {
        Select(text.Anchor(), PositionAt(point), LineAt(point));
    } else {
        const size_t position = CharacterAt(point);
        const TextRange part = drag == Drag::Words ? text.WordAt(position) : text.ParagraphAt(position);
        // The word or paragraph pressed first stays selected in both directions. With `dragOrigin`
        // from 5 to 9, dragging to a word from 0 to 4 selects from 9 back to 0, and dragging to
        // one from 10 to 14 selects 5 to 14.
        if (part.start < dragOrigin.start)
            Select(dragOrigin.end, part.start);
        else
            Select(dragOrigin.start, std::max(part.end, dragOrigin.end));
    }
    // Select doesn't scroll, so this makes the text follow a mouse that is outside the box, one
    // step for each move or timer tick.
    ShowCaretPlace(true);
}

void EditBox::ShowMenu(CPoint screen) {
    if (screen == CPoint(-1, -1)) {  // opened by a key
        screen = CaretPlace() + CPoint(0, lines.LineHeight());
        ClientToScreen(window, &screen);
    }
    const bool isSelected = !text.Selection().IsEmpty(), canEdit = !IsReadOnly(), canCopy = !IsPassword();
    const struct {
        UINT message;  // 0: a separator
        const wchar_t* caption;
        bool isOn;
    } entries[] = {{WM_UNDO, L"tmsfrmwk_edit_undo", canEdit && text.CanUndo()},
                   {},
                   {WM_CUT, L"tmsfrmwk_edit_cut", isSelected && canEdit && canCopy},
                   {WM_COPY, L"tmsfrmwk_edit_copy", isSelected && canCopy},
                   {WM_PASTE, L"tmsfrmwk_edit_paste", canEdit && IsClipboardFormatAvailable(CF_UNICODETEXT)},
                   {WM_CLEAR, L"tmsfrmwk_edit_delete", isSelected && canEdit},
                   {},
                   {EM_SETSEL, L"tmsfrmwk_edit_all", text.Selection().Length() < text.Length()}};
    const HMENU menu = CreatePopupMenu();
    // The caption may be a temporary string: it lives until AppendMenuW returns, and the menu has
    // its own copy then.
    for (const auto& [message, caption, isOn] : entries)
        AppendMenuW(menu,
                    !message ? MF_SEPARATOR
                    : isOn   ? MF_STRING
                             : MF_STRING | MF_GRAYED,
                    message, caption ? Framework::Resources::GetString(caption).c_str() : nullptr);
    const auto chosen = static_cast<UINT>(
        TrackPopupMenu(menu, TPM_RETURNCMD | TPM_RIGHTBUTTON, screen.x, screen.y, 0, window, nullptr));
    DestroyMenu(menu);
    // The entries use their messages as command numbers, so the chosen one is sent as it is. It is
    // 0 if the menu was dismissed. EM_SETSEL with 0 and -1 selects the whole text.
    if (chosen) SendMessageW(window, chosen, 0, chosen == EM_SETSEL ? -1 : 0);
}

void EditBox::EndDrag() {
    if (drag == Drag::None) return;
    // Cleared before ReleaseCapture, which sends WM_CAPTURECHANGED and so calls EndDrag again.
    // That call must find no drag.
    drag = Drag::None;
    KillTimer(window, dragTimer);
    if (GetCapture() == window) ReleaseCapture();
}

// Layout

void EditBox::ResetMargins() {
    leftMargin = rightMargin = 0;
    if (appearance == Appearance::Plain) return;
    // Aligns the text with that of combo boxes. In a box with several lines, WCmnUI_EditBox adds the missing
    // three pixels on the left.
    leftMargin = Scaled(IsMultiLine() ? 2 : 5);
    rightMargin = Scaled(IsMultiLine() ? 1 : 4);
}

void EditBox::OnFontChanged() {
    ResetMargins();
    Relayout();
}

// Lays out the whole text anew, as is needed when the width, the font, the margins or the entire
// text change. Edit updates just the changed part.
void EditBox::Relayout() {
    const int caretWidth = std::max(Scaled(1), 1);
    // Without wrapping, the width of the caret is left free, so that the caret has room behind a
    // line that fills the box.
    lines.Reset(Font(), TextRect().Width() - (Wraps() ? 0 : caretWidth), Wraps(), IsMultiLine(),
                IsPassword() ? passwordCharacter : L'\0');
    lines.Layout(text.Get());
    isCaretBehindLine = false;
    ClampScroll();
    UpdateScrollBar();
    // The height of the caret depends on the font, so a new caret is created.
    if (IsFocused()) CreateTextCaret();
    Invalidate();
}

// In a very small box, the frame and the margins can exceed the client area, which gives an empty
// rectangle or a negative width. Code that divides this area or clamps to it has to allow for
// that.
CRect EditBox::TextRect() const {
    CRect rect = ClientRect();
    if (appearance != Appearance::Plain) {
        const int frame = Scaled(1);
        rect.DeflateRect(frame, frame);
        // Aligns the first line with that of a single-line field beside the box.
        if (IsMultiLine()) rect.DeflateRect(0, Scaled(3), 0, Scaled(1));
    }
    rect.left += leftMargin;
    rect.right -= rightMargin;
    return rect;
}

// Invalidates the text without the frame, because the round corners of the frame would make the parent
// repaint, too.
void EditBox::InvalidateText() {
    CRect rect = TextRect();
    // Includes the strip at the right edge that Paint adds to its clip area.
    rect.right += Scaled(1);
    if (!IsMultiLine()) {
        rect.top = FirstLineTop();
        rect.bottom = rect.top + lines.LineHeight();
    }
    Invalidate(rect);
}

int EditBox::FirstLineTop() const {
    const CRect rect = TextRect();
    // A single line is centered: in an area from 1 to 23 with a line height of 16, it begins at 1
    // + (22 - 16) / 2 = 4.
    return IsMultiLine() ? rect.top : rect.top + (rect.Height() - lines.LineHeight()) / 2;
}

CPoint EditBox::PlaceOf(size_t line, size_t position) const {
    return {TextRect().left - scrollX + lines.OffsetOf(text.Get(), line, position),
            FirstLineTop() + (static_cast<int>(line) - firstLine) * lines.LineHeight()};
}

size_t EditBox::LineAt(CPoint point) const {
    const int row = point.y - FirstLineTop();
    // Above the text, the result is one line before the first visible one, however far away the
    // mouse is, so dragging upwards scrolls line by line. A plain division would turn -5 / 16 into
    // 0 and not scroll at all.
    const int below = row >= 0 ? row / lines.LineHeight() : -1;
    return static_cast<size_t>(
        IsMultiLine() ? std::clamp(firstLine + below, 0, static_cast<int>(lines.Count()) - 1) : 0);
}

size_t EditBox::PositionAt(CPoint point) const {
    return lines.PositionAt(text.Get(), LineAt(point), point.x - TextRect().left + scrollX);
}

size_t EditBox::CharacterAt(CPoint point) const {
    const size_t line = LineAt(point);
    const TmsDrawing::ShapedText shaped = lines.Shape(text.Get(), line);
    // Reverses the offsets of painting: the scrolling is added and the indent subtracted, since
    // the shaped line starts at 0.
    return lines[line].start +
           shaped.GetCharacter(point.x - TextRect().left + scrollX - lines.Indent(shaped));
}

void EditBox::Select(size_t anchor, size_t caret, size_t line) {
    const TextRange former = text.Selection();
    text.Select(anchor, caret);
    isCaretBehindLine = line < lines.LineOf(text.Caret());
    // Moving a caret without any selection changes nothing that Paint draws, so it needs no
    // repainting.
    if (former != text.Selection() && !(former.IsEmpty() && text.Selection().IsEmpty())) InvalidateText();
    ShowCaretPlace(false);
}

void EditBox::ShowCaretPlace(bool scroll) {
    wantedX = -1;
    if (scroll) ScrollToCaret();
    // A thread's windows share one caret, so without the focus, SetCaretPos could move the caret
    // of another window.
    if (!IsFocused()) return;
    CPoint place = CaretPlace();
    const CRect rect = TextRect();
    // Behind the blanks at the end of a full line, the caret stays at the edge.
    if (Wraps()) place.x = std::clamp(place.x, rect.left, std::max(rect.left, rect.right));
    // A caret that is scrolled out of sight must not blink over the frame.
    const bool isVisible = place.x >= rect.left - 1 && place.x <= rect.right &&
                           place.y >= rect.top - lines.LineHeight() / 2 && place.y < rect.bottom;
    // Moved far away instead of hidden, because calls of HideCaret add up and each would need its
    // own ShowCaret.
    SetCaretPos(isVisible ? place.x : -1000, place.y);
}

void EditBox::ScrollToCaret() {
    const CRect rect = TextRect();
    if (rect.IsRectEmpty()) return;
    const int oldX = scrollX, oldLine = firstLine;
    const int caretWidth = std::max(Scaled(1), 1);
    const int x = lines.OffsetOf(text.Get(), CaretLine(), text.Caret());
    // On the left, a quarter of the width is shown in front of the caret, so that not every
    // further step scrolls: for x = 200 and a width of 80, `scrollX` becomes 180. On the right,
    // the text moves just as far as the caret needs.
    if (!Wraps() && x < scrollX) scrollX = std::max(x - rect.Width() / 4, 0);
    if (!Wraps() && x + caretWidth > scrollX + rect.Width()) scrollX = x + caretWidth - rect.Width();
    if (IsMultiLine()) {
        const int line = static_cast<int>(CaretLine());
        const int visible = std::max(rect.Height() / lines.LineHeight(), 1);
        firstLine = std::clamp(firstLine, line - visible + 1, line);
    }
    if (oldX == scrollX && oldLine == firstLine) return;
    if (oldLine != firstLine) UpdateScrollBar();
    InvalidateText();
}

// Returns the scroll position that shows the beginning of the text. A single line that reads from the right
// begins at its right end. For such a line, the returned position is too large, and ClampScroll reduces it to
// the largest valid position.
int EditBox::BeginningX() const {
    const bool isFromRight = !IsMultiLine() && !IsPassword() &&
                             TmsDrawing::FindReading(text.Get()) == TmsDrawing::Reading::FromRight;
    return isFromRight ? std::numeric_limits<int>::max() : 0;
}

void EditBox::ClampScroll() {
    const CRect rect = TextRect();
    if (!IsMultiLine()) {
        // Counts the caret, which must fit behind the last character. A text 200 wide with a caret
        // of 1 in a box 80 wide can scroll up to 121; a text that fits stays at 0.
        const int width = lines.Shape(text.Get(), 0).GetWidth() + std::max(Scaled(1), 1);
        scrollX = std::clamp(scrollX, 0, std::max(width - rect.Width(), 0));
    }
    const int visible = std::max(rect.Height() / lines.LineHeight(), 1);
    firstLine = std::clamp(firstLine, 0, std::max(static_cast<int>(lines.Count()) - visible, 0));
}

// Takes values out of range, too, such as those of BeginningX or SB_BOTTOM, since ClampScroll
// corrects them. The caret moves along with the text but is not scrolled back into sight.
void EditBox::ScrollTo(int x, int line) {
    if (x == scrollX && line == firstLine) return;
    scrollX = x, firstLine = line;
    ClampScroll();
    UpdateScrollBar();
    ShowCaretPlace(false);
    InvalidateText();
}

void EditBox::ScrollLines(int count) {
    const int former = firstLine;
    ScrollTo(scrollX, firstLine + count);
    // At either end, clamping can leave `firstLine` as it was, and then the parent isn't notified.
    if (former != firstLine) NotifyCommand(EN_VSCROLL);
}

void EditBox::UpdateScrollBar() {
    if (!IsMultiLine() || !HasStyle(WS_VSCROLL)) return;
    // SIF_DISABLENOSCROLL disables the bar instead of hiding it when all lines fit, so the width
    // for the text stays the same. `nMax` is the last line, not the count: for 20 lines and a page
    // of 6, the bar ends at 19 - 6 + 1 = 14, the same limit as in ClampScroll.
    const SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL,
                          .nMax = static_cast<int>(lines.Count()) - 1,
                          .nPage = static_cast<UINT>(std::max(TextRect().Height() / lines.LineHeight(), 1)),
                          .nPos = firstLine};
    SetScrollInfo(window, SB_VERT, &info, TRUE);
}

void EditBox::OnVScroll(WORD code) {
    SCROLLINFO info{.fMask = SIF_ALL};
    GetScrollInfo(window, SB_VERT, &info);
    const int page = std::max(static_cast<int>(info.nPage) - 1, 1);
    switch (code) {
        case SB_LINEUP:
            return ScrollLines(-1);
        case SB_LINEDOWN:
            return ScrollLines(1);
        case SB_PAGEUP:
            return ScrollLines(-page);
        case SB_PAGEDOWN:
            return ScrollLines(page);
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION:
            // Taken from SCROLLINFO, because the position in WM_VSCROLL itself has just 16 bits
            // and would be wrong for very long texts.
            return ScrollLines(info.nTrackPos - firstLine);
        case SB_TOP:
            return ScrollLines(-firstLine);
        case SB_BOTTOM:
            // Further than possible; ClampScroll reduces it to the last page.
            return ScrollLines(static_cast<int>(lines.Count()));
        default:
            return;
    }
}

// Painting

void EditBox::Paint(HDC dc) {
    const CRect client = ClientRect();
    const FieldColors colors = AskFieldColors(window, dc);
    PaintField(window, dc, client, PaintsFrame() ? appearance : Appearance::Plain,
               {.hot = isHot, .focused = IsFocused(), .disabled = !IsEnabled()}, colors.isTransparent);

    const int saved = SaveDC(dc);
    const CRect rect = TextRect();
    CRect clip = rect;
    clip.right += std::max(Scaled(1), 1);
    IntersectClipRect(dc, clip.left, clip.top, clip.right, clip.bottom);
    SetBkMode(dc, TRANSPARENT);
    CPoint at(rect.left - scrollX, FirstLineTop());
    if (text.Length() == 0) {
        if (!cue.empty() && (cueStays || !IsFocused()))
            PaintCue(window, dc, CRect(at, CSize(rect.right - at.x, lines.LineHeight())), cue);
    } else {
        const HGDIOBJ former = SelectObject(dc, Font());
        // Without the focus, an empty range is passed, so the selection is kept but not shown.
        const TextRange selection = IsFocused() ? text.Selection() : TextRange{};
        // Starts at the first visible line and ends below the text area, so a long text costs no
        // more than a short one. The last line may be cut off by the clip area.
        for (size_t line = static_cast<size_t>(firstLine); line < lines.Count() && at.y < rect.bottom;
             ++line) {
            PaintLine(dc, line, at, selection, colors.text);
            at.y += lines.LineHeight();
        }
        SelectObject(dc, former);
    }
    RestoreDC(dc, saved);
    // Sent after the clip area has been restored, so that a subclass can also draw outside the
    // text.
    SendMessageW(window, WM_PAINTDECORATION, reinterpret_cast<WPARAM>(dc));
}

void EditBox::PaintLine(HDC dc, size_t index, CPoint at, TextRange selection, COLORREF textColor) const {
    const EditLines::Line& line = lines[index];
    const TmsDrawing::ShapedText shaped = lines.Shape(text.Get(), index);
    at.x += lines.Indent(shaped);
    const int baseline = at.y + TmsDrawing::GetFontMetrics(Font()).ascent;
    const auto paint = [&](COLORREF color) {
        if (SkCanvas* const canvas = TmsDrawing::GetCanvas(dc))
            shaped.Draw(*canvas, static_cast<float>(at.x), static_cast<float>(baseline),
                        SkColorSetRGB(GetRValue(color), GetGValue(color), GetBValue(color)));
    };
    paint(textColor);
    // Limits the composition to this line and counts from its start. For a composition from 4 to 9
    // in a line from 6 to 20, this gives 0 to 3; for one in another line, both ends are equal.
    const size_t start = std::clamp(composed.start, line.start, line.end) - line.start;
    const size_t end = std::clamp(composed.end, line.start, line.end) - line.start;
    // One range can give several spans, because characters that follow each other may be apart on
    // the screen where reading directions mix.
    for (const auto& [left, right] : shaped.GetSpans(start, end))
        Fill(dc, CRect(at.x + left, baseline + Scaled(1), at.x + right, baseline + Scaled(2)), textColor);

    const size_t from = std::clamp(selection.start, line.start, line.end) - line.start;
    const size_t to = std::clamp(selection.end, line.start, line.end) - line.start;
    std::vector<TmsDrawing::ShapedText::Span> selected = shaped.GetSpans(from, to);
    // A selected line end shows as a little space.
    if (selection.start <= line.end && selection.end > line.end && line.next > line.end) {
        const int end = shaped.IsFromRight() ? 0 : shaped.GetWidth();
        selected.push_back({end, end + Scaled(4)});
    }
    // Paints the whole line again, clipped to the selection, because the selected letters alone might have
    // other forms or positions.
    const SelectionColors colors = GetSelectionColors();
    for (const auto& [left, right] : selected) {
        // IntersectClipRect can only narrow the clip area, so it is saved and restored for each
        // span.
        const int saved = SaveDC(dc);
        const CRect place(at.x + left, at.y, at.x + right, at.y + lines.LineHeight());
        IntersectClipRect(dc, place.left, place.top, place.right, place.bottom);
        Fill(dc, place, colors.background);
        paint(colors.text);
        RestoreDC(dc, saved);
    }
}

}  // namespace TmsControls
