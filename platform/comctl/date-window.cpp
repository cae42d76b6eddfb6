/*
 * Runs a field for a date or a time of day, and the month calendar that drops down from a date
 * field. Typed characters collect as text per part of the format in `typed`; EndTyping hands them
 * to ApplyInput, which makes a new time of them or asks the parent to interpret them, and Change
 * stores the result and notifies the parent. If the parent can parse text, a temporary edit box
 * may take over the typing, and its text also ends in ApplyInput. The calendar reports a chosen
 * day to the field at once, and cancelling restores the former value. Notifications are sent
 * synchronously and a handler may destroy the window, so many methods copy the handle and test it
 * with IsWindow before they go on.
 */
#include "platform/comctl/date-window.h"

#include "platform/comctl/edit-box.h"
#include "platform/comctl/looks.h"
#include "platform/comctl/typed-date.h"
#include "platform/glazier/painter.h"
#include "platform/mfc/date-time.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"
#include "platform/windows/menu.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <utility>

namespace TmsControls {
namespace {

constexpr const wchar_t* calendarClass = L"TamsoCalendar";
constexpr UINT_PTR arrowTimer = 1;
// Milliseconds: a held arrow steps at once, again after 400, and then every 80.
constexpr UINT firstRepeat = 400, nextRepeat = 80;

// The constructor of this static object registers both window classes before any code of the
// program creates such a window by name.
const struct DateWindowRegistration {
    DateWindowRegistration() {
        NativeControl::Register<DateField>(DATETIMEPICK_CLASSW, CS_DBLCLKS);
        NativeControl::Register<Calendar>(calendarClass, CS_DBLCLKS | CS_SAVEBITS | CS_DROPSHADOW);
    }
} dateWindowRegistration;

// The local time, not UTC.
SYSTEMTIME Now() {
    SYSTEMTIME now;
    ATL::COleDateTime::GetCurrentTime().GetAsSystemTime(now);
    return now;
}

bool HasText(const std::wstring& text) { return !text.empty(); }
bool IsName(const std::wstring& text) { return !text.empty() && !IsDigit(text[0]); }

}  // namespace

// The field

LRESULT DateField::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_CREATE:
            time = Now();
            SetFormat(nullptr);
            return 0;
        case WM_DESTROY:
            // Drops the text of an edit box instead of applying it, so that a window being
            // destroyed reports no new value.
            EndFreeText(false);
            if (calendarWindow) CloseCalendar();
            return Default(message, wParam, lParam);
        case WM_GETDLGCODE:
            // The set of wanted keys depends on the state: Return is claimed only while the
            // calendar is open, and Escape only while the calendar or the edit box is. Otherwise
            // they are left to the dialog.
            return DLGC_WANTARROWS | DLGC_WANTCHARS | Keys_Arrows | Keys_Letters | Keys_F2 | Keys_F4 |
                   Keys_Delete | Keys_SelectAll |
                   (IsTyping() || isAllSelected || calendarWindow ? Keys_Text : 0) |
                   (calendarWindow ? Keys_Return : 0) | (calendarWindow || edit ? Keys_Escape : 0);
        case DTM_GETSYSTEMTIME:
            if (isEmpty) return GDT_NONE;
            *reinterpret_cast<SYSTEMTIME*>(lParam) = time;
            return GDT_VALID;
        case DTM_SETSYSTEMTIME:
            // If the user is typing, the typed parts stay in `typed`. When the user accepts them later, they
            // replace the same parts of the new time that is set here.
            isEmpty = wParam != GDT_VALID;
            // An empty field still holds a time, today at 0:00, because stepping and typing single
            // parts need a value to start from. `isEmpty` alone tells that it does not count.
            time = isEmpty ? Now() : *reinterpret_cast<const SYSTEMTIME*>(lParam);
            if (isEmpty) time.wHour = time.wMinute = time.wSecond = time.wMilliseconds = 0;
            // Also replaces the value that CancelCalendar restores. Otherwise, cancelling an open
            // calendar would bring back a value older than the one the program has just set.
            formerTime = time, wasEmpty = isEmpty;
            Invalidate();
            return TRUE;
        case DTM_ENDINPUT:
            EndInput(wParam != 0);
            return 0;
        case WM_KEEPTYPEDTEXT:
            KeepTypedText();
            return 0;
        case WM_ISTEXTKEPT:
            return keptTyping && (keptTyping->text || std::ranges::any_of(keptTyping->typed, HasText));
        case WM_RESTORETYPEDTEXT:
            RestoreTypedText();
            return 0;
        case WM_ENABLE:
            // Posted, not called, so that the text comes back only after the current handling of
            // WM_ENABLE is over.
            if (wParam && keptTyping) PostMessageW(window, WM_RESTORETYPEDTEXT, 0, 0);
            return NativeControl::Handle(message, wParam, lParam);
        case DTM_SETFORMATW:
            SetFormat(reinterpret_cast<const wchar_t*>(lParam));
            return TRUE;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            OnPress(CPoint(lParam));
            return 0;
        case WM_LBUTTONUP:
            // Releasing the capture sends WM_CAPTURECHANGED, and the handler there stops the timer
            // and clears `heldArrow`. Losing the capture in another way thus cleans up the same
            // way.
            if (GetCapture() == window) ReleaseCapture();
            return 0;
        case WM_CAPTURECHANGED:
            KillTimer(window, arrowTimer);
            heldArrow = 0;
            Invalidate();
            return 0;
        case WM_TIMER:
            if (wParam != arrowTimer || !heldArrow) return 0;
            // Setting a timer with the same id replaces its interval, so the first tick switches
            // from 400 to 80. This happens before Step: if the parent reacts to the new value by
            // taking the capture, the timer is stopped and must not be started again afterwards.
            SetTimer(window, arrowTimer, nextRepeat, nullptr);
            Step(heldArrow);
            return 0;
        case WM_MOUSEWHEEL:
            if (calendarWindow) return SendMessageW(calendarWindow, message, wParam, lParam);
            if (!IsFocused()) return Default(message, wParam, lParam);
            if (const int steps = CountWheelSteps(wParam, 1)) Step(steps);
            return 0;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            OnKeyDown(message, wParam, lParam);
            return 0;
        case WM_CHAR:
            OnChar(static_cast<wchar_t>(wParam));
            return 0;
        case WM_KILLFOCUS: {
            // EndTyping and CloseCalendar notify the parent, which may destroy this window. The
            // handle is therefore copied, and members are read again only if the window still
            // exists.
            const HWND self = window;
            EndTyping(true, !IsFocusLossTemporary(self));
            if (!IsWindow(self)) return 0;
            if (calendarWindow) CloseCalendar();
            return IsWindow(self) ? NativeControl::Handle(message, wParam, lParam) : 0;
        }
        case WM_FINISHINPUT:
            // A held arrow or an open calendar would otherwise change an object that is selected later.
            if (heldArrow) ReleaseCapture();
            EndTyping(true);
            if (calendarWindow) CloseCalendar();
            // Returns 0, so that the sender passes WM_FINISHINPUT on to the parent, which writes the value to
            // the data source.
            return 0;
        case WM_SIZE:
            Invalidate();
            return 0;
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

void DateField::Notify(UINT code) {
    NMHDR notification{window, static_cast<UINT_PTR>(GetDlgCtrlID(window)), code};
    SendMessageW(GetParent(window), WM_NOTIFY, notification.idFrom, reinterpret_cast<LPARAM>(&notification));
}

void DateField::NotifyChange() {
    NMDATETIMECHANGE change;
    change.nmhdr = {window, static_cast<UINT_PTR>(GetDlgCtrlID(window)), DTN_DATETIMECHANGE};
    change.st = time;
    SendMessageW(GetParent(window), WM_NOTIFY, change.nmhdr.idFrom, reinterpret_cast<LPARAM>(&change));
}

// Discards text that was typed for the former format, since it belongs to parts that may no longer
// exist.
void DateField::SetFormat(const wchar_t* format) {
    parts = ParseDateFormat(format && *format ? std::wstring(format)
                            : IsTime()        ? UserTimeFormat()
                                              : UserDateFormat());
    // `typed` must have one entry for each part, because both are read with the same index.
    // MoveToPart then selects the first editable part, and SelectPart copies `typed` to
    // `typedBefore`, which gives that the right size too.
    typed.assign(parts.size(), {});
    MoveToPart(0);
}

bool DateField::IsTyping() const { return std::ranges::any_of(typed, HasText); }

void DateField::EndTyping(bool accepts, bool selectsFirst) {
    // `typedText` covers only what was typed since the last selection of a part. If other parts
    // were typed before, it is not the whole input, and the parent gets no text to interpret.
    // Example: with "5" typed as the day and then, after a click on the year, "2024",
    // `typedBefore` contains "5", so `text` is empty.
    const std::wstring text = std::ranges::any_of(typedBefore, HasText) ? std::wstring() : typedText;
    // Takes the texts out and resets the state of typing before ApplyInput runs, because
    // ApplyInput notifies the parent and the parent may send messages back to this field. For the
    // same reason ApplyInput comes last: the window may be gone afterwards.
    const auto texts = std::exchange(typed, std::vector<std::wstring>(parts.size()));
    typedBefore = typed;
    typedText.clear();
    firstTyped = current;
    if (selectsFirst) MoveToPart(0);
    Invalidate();
    if (accepts && std::ranges::any_of(texts, HasText)) ApplyInput(text, texts);
}

// At most one kind of input is ended per call: an open calendar comes first, then the edit box,
// then text typed into the parts.
void DateField::EndInput(bool accepts) {
    if (calendarWindow) return accepts ? CloseCalendar() : CancelCalendar();
    if (edit) return EndFreeText(accepts);
    EndTyping(accepts, !IsFocusLossTemporary(window));
}

// Stores what RestoreTypedText needs, without changing the current input. `typedText` is not
// stored, because ContinuePart takes it from the text of the current part.
void DateField::KeepTypedText() {
    keptTyping = {
        .time = time, .typed = typed, .current = current, .ignoresNextRightKey = ignoresNextRightKey};
    if (!edit) return;
    // The count passed to GetWindowTextW includes the terminating null, which goes to the place
    // that the string reserves behind its last character.
    keptTyping->text.emplace(static_cast<size_t>(GetWindowTextLengthW(edit)), L'\0');
    GetWindowTextW(edit, keptTyping->text->data(), static_cast<int>(keptTyping->text->size()) + 1);
}

void DateField::RestoreTypedText() {
    if (!keptTyping || !IsEnabled()) return;
    // Takes the kept text out before the checks below, so that it is used at most once: if a check
    // fails, it is dropped. While the field is disabled, the line above returns first and the text
    // stays kept.
    const Typing kept = *std::exchange(keptTyping, std::nullopt);
    // The typed text is meant for the value and the parts that the field had then. With another
    // value or another number of parts it would change the wrong thing.
    if (!IsFocused() || !ClaimKeptText() || kept.time != time || kept.typed.size() != parts.size()) return;
    typed = kept.typed;
    // Needs the restored `typed`, from which it builds `typedBefore` and `typedText`. It also
    // clears `ignoresNextRightKey`, so that flag is restored only after it.
    ContinuePart(kept.current);
    ignoresNextRightKey = kept.ignoresNextRightKey;
    if (kept.text) BeginFreeText(*kept.text, false);
}

// The pasted line takes the place of `typedText`: it is read from the part where the current
// typing began and may fill several parts from there.
void DateField::Paste() {
    const std::wstring text = FirstLineOnClipboard(window);
    if (!text.empty() && current < parts.size()) TypeText(text);
}

void DateField::ApplyInput(const std::wstring& text, const std::vector<std::wstring>& texts) {
    SYSTEMTIME changed = time;
    // AllParts only appends to `parts`. More texts than parts therefore means that the texts are
    // for AllParts, and with equal counts both lists are the same. SetParts works on a copy, so a
    // failure leaves `time` as it was and the parent is asked next.
    if (!texts.empty() && SetParts(changed, texts.size() > parts.size() ? AllParts() : parts, texts))
        return Change(changed);
    if (!HasStyle(DTS_APPCANPARSE) || text.empty()) return;
    const HWND self = window;
    NMDATETIMESTRINGW request;
    request.nmhdr = {self, static_cast<UINT_PTR>(GetDlgCtrlID(self)), DTN_USERSTRINGW};
    request.pszUserString = text.c_str();
    request.st = Now();
    request.dwFlags = GDT_NONE;  // a handler that understands the text sets GDT_VALID
    SendMessageW(GetParent(self), WM_NOTIFY, request.nmhdr.idFrom, reinterpret_cast<LPARAM>(&request));
    // The structure is local, so its flags can be read after the call, but Change needs a window
    // that still exists.
    if (IsWindow(self) && request.dwFlags == GDT_VALID) Change(request.st);
}

void DateField::Change(const SYSTEMTIME& newTime) {
    Invalidate();
    // An empty field is different from any time. If it internally holds today at 0:00 and the user
    // chooses exactly that, the parent must still be told.
    if (!isEmpty && newTime == time) return;
    time = newTime;
    isEmpty = false;
    // Comes last, with the new value already stored, because the parent may ask for the time or
    // destroy the window while it handles the notification.
    NotifyChange();
}

CRect DateField::ButtonRect() const {
    if (!IsTime()) return ComboButtonRect(window, ClientRect());
    CRect rect = ClientRect();
    rect.DeflateRect(Scaled(1), Scaled(1));
    // In a field narrower than the button, the button shrinks to the field instead of reaching
    // beyond its left edge.
    rect.left = std::max<int>(rect.right - Scaled(16), rect.left);
    return rect;
}

// Adds up the widths of the texts as they are shown now, including typed ones. Paint and OnPress
// both use it, so a click hits the part that is seen there.
CRect DateField::PartRect(size_t index) const {
    CRect rect = ClientRect();
    rect.left += Scaled(6);
    for (size_t i = 0; i < index; ++i) rect.left += TextWidth(Font(), ShownPart(i));
    rect.right = rect.left + TextWidth(Font(), ShownPart(index));
    return rect;
}

// The centre line of the button separates the arrows, as it does in Paint. A date field has no
// arrows and gets 0.
int DateField::ArrowAt(CPoint point) const {
    const CRect button = ButtonRect();
    if (!IsTime() || !button.PtInRect(point)) return 0;
    return point.y < button.CenterPoint().y ? 1 : -1;
}

// Starts a new run of typing at this part. From here on, `typed` is `typedBefore` plus whatever
// ReadParts finds in `typedText` from `firstTyped` on, so these members must be set together.
void DateField::SelectPart(size_t index) {
    current = firstTyped = index;
    typedBefore = typed;
    typedText.clear();
    isAllSelected = ignoresNextRightKey = false;
    Invalidate();
}

void DateField::ContinuePart(size_t index) {
    SelectPart(index);
    // Moves the text of this part from `typedBefore` to `typedText`. The next character is then
    // appended to it, and the part is read anew instead of being kept twice.
    typedText = std::exchange(typedBefore[index], {});
}

void DateField::MoveToPart(int step) {
    const size_t count = parts.size();
    // Step 0 starts at the last part and goes one forward, which wraps round to index 0. With 5
    // parts: (4 + 1) % 5 = 0. Step -1 adds count - 1 instead of subtracting, so that the unsigned
    // index does not go below zero: from 0 it gets to (0 + 4) % 5 = 4.
    size_t index = step ? current : count - 1;
    // Looks at each part at most once. If none is editable, or there are no parts, the selection
    // stays as it is.
    for (size_t tries = 0; tries < count; ++tries) {
        index = (index + (step < 0 ? count - 1 : 1)) % count;
        if (parts[index].IsEditable()) return SelectPart(index);
    }
}

void DateField::Step(int count) {
    const HWND self = window;
    // Applies typed text first, so that the step starts from what the user sees. If "12" is typed,
    // Up steps from 12 and not from the former value.
    EndTyping(true);
    if (!IsWindow(self) || current >= parts.size()) return;
    isAllSelected = false;
    Change(parts[current].Step(time, count));
}

void DateField::OnPress(CPoint point) {
    const HWND self = window;
    if (!IsFocused()) SetFocus(self);
    if (!IsWindow(self)) return;
    if (const int arrow = ArrowAt(point); arrow && current < parts.size()) {
        // The held state, the capture and the timer are set up before the first step, since Step
        // notifies the parent. If the parent then takes the capture, WM_CAPTURECHANGED finds
        // everything in place and undoes it.
        heldArrow = arrow;
        SetCapture(self);
        SetTimer(self, arrowTimer, firstRepeat, nullptr);
        return Step(arrow);
    }
    if (ButtonRect().PtInRect(point)) return calendarWindow ? CloseCalendar() : OpenCalendar();
    for (size_t i = 0; i < parts.size(); ++i)
        if (parts[i].IsEditable() && PartRect(i).PtInRect(point)) return SelectPart(i);
    // Reached by a click beside the editable parts, for example on a separator or on the empty
    // space behind the text.
    EditAsText();
}

void DateField::OnKeyDown(UINT message, WPARAM key, LPARAM lParam) {
    // The key that toggles the calendar is tested before the calendar gets its keys, so it can
    // also close it.
    if (TogglesList(key) && !IsTime()) return calendarWindow ? CloseCalendar() : OpenCalendar();
    if (calendar && calendar->OnKey(key)) return;
    switch (key) {
        case VK_LEFT:
        case VK_RIGHT:
            // When typing has just moved the selection on, Right stays at that part. SelectPart
            // clears the flag, so a second Right moves on.
            if (key == VK_RIGHT && ignoresNextRightKey) return SelectPart(current);
            return MoveToPart(key == VK_LEFT ? -1 : 1);
        case VK_ADD:
        case VK_SUBTRACT:
            if (IsTyping()) return;  // while typing, plus and minus are separators
            [[fallthrough]];
        case VK_UP:
        case VK_DOWN:
            return Step(key == VK_UP || key == VK_ADD ? 1 : -1);
        case VK_RETURN:
        case VK_ESCAPE:
            return EndInput(key == VK_RETURN);
        case VK_F2:
            return EditAsText();
        case 'A':
            if (GetKeyState(VK_CONTROL) >= 0) return;
            // MoveToPart selects a part and thereby clears `isAllSelected`, so the flag must be
            // set after it.
            MoveToPart(0);
            isAllSelected = true;
            return;
        case 'Z':
            // Undoes only text that is not applied yet; a value that was already accepted stays.
            if (GetKeyState(VK_CONTROL) < 0) EndTyping(false);
            return;
        case 'C':
        case VK_INSERT:
            // Copies only if the whole field is selected. Insert shares this case: with Ctrl it
            // copies, with Shift it pastes.
            if (IsDown(VK_CONTROL) && isAllSelected) return CopyToClipboard(window, ShownText());
            if (key == VK_INSERT && IsDown(VK_SHIFT)) Paste();
            return;
        case 'V':
            if (IsDown(VK_CONTROL)) Paste();
            return;
        default:
            Default(message, key, lParam);
            return;
    }
}

void DateField::OnChar(wchar_t character) {
    if (current >= parts.size()) return;
    if (character == L'\b') return EraseCharacter();
    // Plus and minus on the numeric keypad have already stepped the value in OnKeyDown if nothing
    // was typed. The character that follows the key must not be taken as text as well.
    if (!IsText(character) || (!IsTyping() && (IsDown(VK_ADD) || IsDown(VK_SUBTRACT)))) return;
    TypeText(typedText + character);
}

void DateField::TypeText(const std::wstring& text) {
    // Reads everything typed since the part was selected, not just the last character, because a
    // new character can change how the earlier ones are divided among the parts.
    const std::optional<TypedParts> read = ReadParts(parts, firstTyped, text);
    const wchar_t last = text.empty() ? L' ' : text.back();
    const bool isHalfDay = parts[current].kind == DatePart::HalfDay;
    // A number replaces the name of the month, and "a" replaces "p". But the parent may read "ap" as April.
    const bool replacesName = isHalfDay ? IsTime() || !HasStyle(DTS_APPCANPARSE) : IsDigit(last);
    // Starts the part again with the last character alone. The nested call has a text of one
    // character, so `text.size() > 1` fails there and it goes no deeper. Example: if "ap" stands
    // in the month and "4" makes "ap4" unreadable, "4" replaces the name.
    if (!read && replacesName && text.size() > 1 && IsName(typed[current])) {
        SelectPart(current);
        return TypeText({last});
    }
    // The parent can read names, and a time beside a date.
    const bool isName = IsNameLetter(last) && !(IsTime() && last >= 0x80) && !isHalfDay;
    // A colon in a format without minutes, as in "5:30" typed into a plain date, can only be
    // handled as free text.
    const bool isTimeOfDay = text.find(L':') != text.npos && !FindPart(parts, {DatePart::Minute});
    if (HasStyle(DTS_APPCANPARSE) && (!read || isName || isTimeOfDay)) {
        // The edit box must show all the input, so the texts of parts typed earlier go in front,
        // separated by spaces: "5" typed before and "x" now give "5 x". They are collected here
        // because BeginFreeText discards the typed parts.
        std::wstring all;
        for (const std::wstring& each : typedBefore)
            if (!each.empty()) all += each + L' ';
        return BeginFreeText(all + text, false);
    }
    // Text that does not fit is ignored, and the input stays as it was before this character.
    if (!read) return;
    typedText = text;
    // Starts from the state before this run of typing, so that parts filled by an earlier reading
    // become empty again if the shorter or changed text no longer reaches them.
    typed = typedBefore;
    for (size_t i = 0; i < parts.size(); ++i)
        if (!read->texts[i].empty()) typed[i] = read->texts[i];
    current = read->next;
    // Set only if a digit was typed and the part now selected has no text yet, so that the user
    // may not have noticed the move.
    ignoresNextRightKey = IsDigit(last) && read->texts[current].empty();
    isAllSelected = false;
    Invalidate();
}

void DateField::EraseCharacter() {
    if (typedText.empty()) {
        // Erases the selected part or, if nothing was typed there, the end of the part before.
        size_t part = current;
        while (part > 0 && typed[part].empty()) --part;
        if (typed[part].empty()) return;
        const bool isSelected = part == current;
        // Makes the text of that part the current `typedText`. If it is the selected part, all of
        // its text is erased at once; if it is an earlier one, only its last character is, by the
        // code below.
        ContinuePart(part);
        if (isSelected) return TypeText({});
    }
    // Separators at the end are dropped first, since erasing one of them alone might change
    // nothing that is visible. Example: "12." becomes "12" here, and the next statement makes it
    // "1".
    const auto isShown = [](wchar_t c) { return IsDigit(c) || IsNameLetter(c); };
    while (!typedText.empty() && !isShown(typedText.back())) typedText.pop_back();
    // Subtracts 1 only if there is text; otherwise the unsigned length would wrap round.
    TypeText(typedText.substr(0, typedText.size() - !typedText.empty()));
}

void DateField::Paint(HDC dc) {
    const LookState state{.hot = isHot,
                          .dropped = calendarWindow != nullptr,
                          .focused = IsFocused() || edit,
                          .disabled = !IsEnabled()};
    if (IsTime()) {
        PaintField(window, dc, ClientRect(), Appearance::Field, state, false);
        const CRect button = ButtonRect();
        for (const bool up : {true, false}) {
            CRect half = button;
            (up ? half.bottom : half.top) = button.CenterPoint().y;
            PaintSpinArrow(window, dc, half, up ? Direction::Up : Direction::Down,
                           {.pressed = heldArrow == (up ? 1 : -1), .disabled = !IsEnabled()});
        }
    } else {
        PaintCombo(window, dc, ClientRect(), state);
    }
    // An edit box covers the text, and an empty field shows none until the user types.
    if (edit || (isEmpty && !IsTyping())) return;
    const COLORREF color = FaceTextColor(state);
    for (size_t i = 0; i < parts.size(); ++i) {
        CRect rect = PartRect(i);
        const bool isCurrent = (i == current || isAllSelected) && IsFocused();
        if (isCurrent) {
            const int height = LineHeight(Font());
            // Calculated before the rectangle is widened below, so the mark covers just the text,
            // at the height of one line.
            const CRect mark(CPoint(rect.left, rect.top + (rect.Height() - height) / 2),
                             CSize(rect.Width(), height));
            Fill(dc, mark, GetSelectionColors().background);
        }
        rect.right = std::min<int>(rect.right + Scaled(20), ButtonRect().left);
        PaintText(dc, rect, ShownPart(i), Font(), isCurrent ? GetSelectionColors().text : color);
    }
}

// The text of the field

std::wstring DateField::ShownPart(size_t index) const {
    // Typed text hides the value of its part even before it is applied.
    return typed[index].empty() ? parts[index].Show(time) : typed[index];
}

std::wstring DateField::ShownText() const {
    if (isEmpty && !IsTyping()) return {};
    std::wstring text;
    for (size_t i = 0; i < parts.size(); ++i) text += ShownPart(i);
    return text;
}

// The parts of the format, and those of the time that it does not show.
std::vector<DatePart> DateField::AllParts() const {
    // The additional parts go to the end, so an index into `parts` means the same part in this
    // list. A format without a time of day gets three more entries; one with a 12-hour hour gets
    // no second hour.
    std::vector<DatePart> all = parts;
    if (!FindPart(parts, {DatePart::Hour, DatePart::HalfDayHour})) all.push_back({DatePart::Hour, 0, {}});
    for (const DatePart::Kind kind : {DatePart::Minute, DatePart::Second})
        if (!FindPart(parts, {kind})) all.push_back({kind, 0, {}});
    return all;
}

// Returns one text for each of AllParts, or nothing if `text` does not fit the format.
std::vector<std::wstring> DateField::ReadFreeText(const std::wstring& text) const {
    const std::vector<DatePart> all = AllParts();
    const std::optional<TypedParts> read = ReadParts(all, 0, text);
    if (!read || !read->isValid || text.empty()) return {};
    std::vector<std::wstring> texts = read->texts;
    // AllParts contains an hour, a minute and a second in any case, so FindPart has a result here
    // and in the loop below.
    const std::wstring& hour = texts[*FindPart(all, {DatePart::Hour, DatePart::HalfDayHour})];
    // Minutes and seconds that the user leaves out are 0. But a time like that of the field keeps the seconds
    // if the field does not show them.
    const bool isLikeField =
        FindPart(parts, {DatePart::Hour, DatePart::HalfDayHour}) && !IsNameLetter(text.back());
    for (const DatePart::Kind kind : {DatePart::Minute, DatePart::Second}) {
        std::wstring& number = texts[*FindPart(all, {kind})];
        // Example: in a field that shows hours and minutes, "7:15" leaves the text of the seconds
        // empty, and they keep their value. In a field that shows only a date, an added hour 7
        // gets "0" for both minutes and seconds.
        const bool isKept = isLikeField && !FindPart(parts, {kind});
        if (number.empty() && !hour.empty() && !isKept) number = L"0";
    }
    // A text of digits alone, such as "2024", gives no result here, so ApplyInput leaves it to the
    // parent.
    const bool isNumber = text.find_first_not_of(L"0123456789") == text.npos;  // no date
    return isNumber || std::ranges::none_of(texts, HasText) ? std::vector<std::wstring>() : texts;
}

void DateField::EditAsText() {
    if (!HasStyle(DTS_APPCANPARSE)) return;
    const HWND self = window;
    // Applies typed parts first, so that the edit box starts with the accepted value.
    EndTyping(true);
    if (IsWindow(self)) BeginFreeText(ShownText(), true);
}

void DateField::BeginFreeText(const std::wstring& text, bool isSelected) {
    EndFreeText(false);
    // Must come before ShownText, so that `formerText` describes the value without typed parts.
    // EndFreeText later compares with it to find out what the user has changed.
    EndTyping(false);
    formerText = ShownText();
    CRect rect = ClientRect();
    rect.DeflateRect(Scaled(6), Scaled(2));
    rect.right = ButtonRect().left;
    edit = CreateWindowExW(0, WC_EDITW, text.c_str(), WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, rect.left,
                           rect.top, rect.Width(), rect.Height(), window, nullptr, nullptr, nullptr);
    if (!edit) return;
    // The pointer must be in place before the procedure is replaced, because EditProcedure reads
    // it for each message.
    SetWindowLongPtrW(edit, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    editProcedure = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrW(edit, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&EditProcedure)));
    SendMessageW(edit, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), FALSE);
    // 0 to -1 selects everything. Starting at the length of the text selects nothing and puts the
    // caret at the end, so that typing goes on there.
    SendMessageW(edit, EM_SETSEL, isSelected ? 0 : text.size(), -1);
    // Sends WM_KILLFOCUS to the field, which closes an open calendar. The typed parts were
    // discarded above, so nothing is applied by it.
    SetFocus(edit);
    Invalidate();
}

LRESULT DateField::EditProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const field = reinterpret_cast<DateField*>(GetWindowLongPtrW(edit, GWLP_USERDATA));
    const WNDPROC procedure = field->editProcedure;
    if (message == WM_KEYDOWN && (wParam == VK_RETURN || wParam == VK_ESCAPE)) {
        field->EndFreeText(wParam == VK_RETURN);
        return 0;
    }
    if ((message == WM_KEYDOWN || message == WM_SYSKEYDOWN) && TogglesList(wParam) && !field->IsTime()) {
        const HWND self = field->window;
        // Accepts the text and destroys the edit box, then gives the same key to the field, so
        // that the calendar opens at the date just typed.
        field->EndFreeText(true);
        return SendMessageW(self, message, wParam, lParam);
    }
    if (message == WM_KEEPTYPEDTEXT) {
        field->KeepTypedText();
        return 0;
    }
    // EndFreeText clears `field->edit` before it moves the focus or destroys the box. A loss of
    // focus caused by that fails this test and does not end the input a second time.
    if (message == WM_KILLFOCUS && field->edit == edit) {
        field->EndFreeText(true);
        return 0;
    }
    return CallWindowProcW(procedure, edit, message, wParam, lParam);
}

void DateField::EndFreeText(bool accepts) {
    // Clearing `edit` first turns nested calls, which the change of focus can cause, into calls
    // that do nothing.
    const HWND self = window, ended = std::exchange(edit, nullptr);
    if (!ended) return;
    std::wstring text(static_cast<size_t>(GetWindowTextLengthW(ended)), L'\0');
    GetWindowTextW(ended, text.data(), static_cast<int>(text.size()) + 1);
    // Takes the focus back only from the edit box itself. If the user has gone to another window,
    // the focus stays there.
    if (GetFocus() == ended) SetFocus(self);
    DestroyWindow(ended);
    if (!IsWindow(self)) return;
    Invalidate();
    // Unchanged text is not applied, so opening and leaving the edit box does not alter the value.
    if (!accepts || text == formerText) return;
    auto texts = ReadFreeText(text);
    const auto former = ReadFreeText(formerText);
    if (!texts.empty() && texts.size() == former.size()) {
        // Leaves out what the user has not changed. Otherwise it would overwrite a value that the program has
        // set in the meantime.
        const std::vector<DatePart> all = AllParts();
        bool changesTime = false;
        // Kinds from Hour on are treated as the time of day, which is kept or left out as a whole;
        // the parts of the date are compared one by one. Example: changing only the day from 5 to
        // 6 clears month, year and time, while changing 7:15 to 7:20 keeps the hour "7" too.
        for (size_t i = 0; i < all.size(); ++i)
            changesTime |= all[i].kind >= DatePart::Hour && texts[i] != former[i];
        for (size_t i = 0; i < all.size(); ++i)
            if (all[i].kind >= DatePart::Hour ? !changesTime : texts[i] == former[i]) texts[i].clear();
    }
    ApplyInput(text, texts);
}

// The calendar

bool DateField::IsOwn(HWND other) const {
    // A null window is not the field's own. Children count as own, so this includes the edit box.
    return other && (other == window || other == calendarWindow || IsChild(window, other));
}

void DateField::OpenCalendar() {
    const HWND self = window;
    EndTyping(true);
    if (!IsWindow(self)) return;
    // Sent before the calendar exists, so that the parent can still set another value, with which
    // the calendar then opens. The handler might also destroy the field or open the calendar
    // itself, hence the test that follows.
    Notify(DTN_DROPDOWN);
    if (!IsWindow(self) || calendarWindow) return;
    // Saved after the typed text was applied: cancelling goes back to the value at opening, not to
    // the one before typing.
    formerTime = time, wasEmpty = isEmpty, isDayChosen = false;
    calendar = Calendar::Make(*this, time);
    if (!calendar) return;
    calendarWindow = calendar->Window();
    watch.Start([this](HWND pressed) { return IsOwn(pressed); }, [this] { CancelCalendar(); }, window,
                [this] { CloseCalendar(); });
    CRect face, place;
    GetWindowRect(self, &face);
    const CSize size = calendar->Size();
    const CPoint corner(face.left, face.bottom);
    // Places the calendar below the field. `face` is the area to keep free, so if there is no room
    // below, the calendar goes elsewhere without covering the field.
    CalculatePopupWindowPosition(&corner, &size, TPM_VERTICAL, face, place);
    SetWindowPos(calendarWindow, HWND_TOPMOST, place.left, place.top, size.cx, size.cy,
                 SWP_NOACTIVATE | SWP_SHOWWINDOW);
    Invalidate();
}

void DateField::CloseCalendar() {
    // Clearing `calendarWindow` first makes a nested call, for instance from a handler of the
    // notification below, return at once.
    const HWND self = window, closed = std::exchange(calendarWindow, nullptr);
    if (!closed) return;
    calendar = nullptr;
    watch.Stop();
    DestroyWindow(closed);
    Invalidate();
    // Copied because the parent may destroy the window during DTN_CLOSEUP. The test after it uses
    // only local values, and a destroyed window cannot have the focus, so no member is read then.
    const bool isChosen = isDayChosen;
    Notify(DTN_CLOSEUP);
    // Without the focus, the calendar was closed because the user types the date or works elsewhere.
    if (isChosen && GetFocus() == self) Notify(DTN_DAYCHOSEN);
}

void DateField::CancelCalendar() {
    const HWND self = window;
    // If no day was chosen there is nothing to restore. Resetting the flag also keeps
    // CloseCalendar from sending DTN_DAYCHOSEN for a cancelled choice.
    if (!std::exchange(isDayChosen, false)) return CloseCalendar();
    if (wasEmpty)
        isEmpty = true;
    else
        Change(formerTime);
    if (IsWindow(self)) CloseCalendar();
}

void DateField::OnDaySelected(const SYSTEMTIME& day) {
    isDayChosen = true;
    SYSTEMTIME changed = day;  // only the date changes; the time of day is taken from `time`
    changed.wHour = time.wHour, changed.wMinute = time.wMinute, changed.wSecond = time.wSecond;
    changed.wMilliseconds = time.wMilliseconds;
    Change(changed);
}

Calendar* Calendar::Make(DateField& field, const SYSTEMTIME& day) {
    Calendar* calendar = nullptr;
    CRect place;
    // Creates the calendar at the place of the field, so that the calendar gets the scale of the field's
    // monitor.
    GetWindowRect(field.Window(), &place);
    // WM_NCCREATE stores the new object in `calendar` through the last argument; if creation fails
    // early, it stays null. The popup is created hidden and with no size, so it is not painted
    // before `day` and `month` are set below. OpenCalendar sizes and shows it.
    CreateWindowExW(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, calendarClass, nullptr, WS_POPUP,
                    place.left, place.top, 0, 0, field.Window(), nullptr, nullptr, &calendar);
    if (!calendar) return nullptr;
    calendar->field = &field;
    calendar->day = calendar->month = day;
    return calendar;
}

LRESULT Calendar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        // Hands the object to Make through the pointer that CreateWindowExW was given.
        case WM_NCCREATE:
            *static_cast<Calendar**>(reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams) = this;
            return TRUE;
        case WM_MOUSEACTIVATE:
            // A click must not activate the popup, since the field would lose the focus and close
            // the calendar.
            return MA_NOACTIVATE;
        case WM_MOUSEMOVE:
            pointer = CPoint(lParam);
            Invalidate();
            return NativeControl::Handle(message, wParam, lParam);
        case WM_MOUSEWHEEL:
            // Turns only the page; the selected day and the value of the field stay. A positive
            // count goes back in time.
            month = AddMonths(month, -CountWheelSteps(wParam, 1));
            Invalidate();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            const CPoint point(lParam);
            for (const bool isNext : {false, true})
                if (ArrowRect(isNext).PtInRect(point)) {
                    month = AddMonths(month, isNext ? 1 : -1);
                    Invalidate();
                    return 0;
                }
            // Six weeks of seven days, below the row of names. Cell 9, for example, is row 2,
            // column 2, and stands for the day 9 days after FirstShown.
            for (int i = 0; i < 42; ++i)
                if (CellRect(i / 7 + 1, i % 7).PtInRect(point)) {
                    const HWND self = window;
                    Choose(AddDays(FirstShown(), i));
                    // Choose notifies the parent, so the window may already be gone.
                    if (IsWindow(self)) field->CloseCalendar();
                    return 0;
                }
            return 0;
        }
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

// Returns true if the key was used, and the field then ignores it. Moving by key changes the value
// of the field at once; Return only closes the calendar, while Escape takes the changes back.
bool Calendar::OnKey(WPARAM key) {
    switch (key) {
        case VK_LEFT:
            Choose(AddDays(day, -1));
            return true;
        case VK_RIGHT:
            Choose(AddDays(day, 1));
            return true;
        case VK_UP:
            Choose(AddDays(day, -7));
            return true;
        case VK_DOWN:
            Choose(AddDays(day, 7));
            return true;
        case VK_PRIOR:
            Choose(AddMonths(day, -1));
            return true;
        case VK_NEXT:
            Choose(AddMonths(day, 1));
            return true;
        case VK_RETURN:
            field->CloseCalendar();
            return true;
        case VK_ESCAPE:
            field->CancelCalendar();
            return true;
        default:
            return false;
    }
}

void Calendar::Choose(const SYSTEMTIME& newDay) {
    // The page follows the selected day, so a step past the end of the month, or a click on a grey
    // day, shows the other month.
    day = month = newDay;
    Invalidate();
    field->OnDaySelected(day);
}

CSize Calendar::Size() const {
    // Seven columns and seven rows (the names and six weeks) with margins. Without scaling: 7 * 28
    // + 2 * 8 = 212 wide and 36 + 7 * 22 + 8 = 198 high. The numbers must match those in CellRect.
    return {7 * Scaled(28) + 2 * Scaled(8), Scaled(36) + 7 * Scaled(22) + Scaled(8)};
}

// Row 0 shows the names of the days.
CRect Calendar::CellRect(int row, int column) const {
    const CSize size(Scaled(28), Scaled(22));
    return {CPoint(Scaled(8) + column * size.cx, Scaled(36) + row * size.cy), size};
}

CRect Calendar::ArrowRect(bool isNext) const {
    const int side = Scaled(20), top = Scaled(8);
    const int left = isNext ? ClientRect().right - Scaled(8) - side : Scaled(8);
    return {CPoint(left, top), CSize(side, side)};
}

SYSTEMTIME Calendar::FirstShown() const {
    SYSTEMTIME first = month;
    first.wDay = 1;
    // Days of the week before the 1st. If the 1st has number 3 and the week starts with 1, this is
    // (3 - 1 + 7) % 7 = 2. Adding 7 keeps the result from being negative: 0 - 1 + 7 gives 6.
    const int before = (WeekDayOf(first.wYear, first.wMonth, 1) - FirstDayOfWeek() + 7) % 7;
    // If the month starts in the first column, a whole week of the previous month is shown above
    // it. At most 7 days come before the 1st, and 7 + 31 = 38 fits into the 42 cells.
    return AddDays(first, before ? -before : -7);
}

void Calendar::Paint(HDC dc) {
    Glazier::WGlazier glazier(Glazier::Metrics(window));
    const CRect client = ClientRect();
    Fill(dc, client, FieldColor());
    glazier.FrameRectangle(dc, client, Scaled(1), Glazier::SchemeColorAt(Glazier::Color_FieldBorder));
    const auto centered = [&](const CRect& rect, const std::wstring& text, int font,
                              Glazier::SchemeColor color) {
        glazier.DrawUIText(dc, text, rect, font, Glazier::SchemeColorAt(color), 48, 3);
    };
    for (const bool isNext : {false, true}) {
        const CRect arrow = ArrowRect(isNext);
        // `pointer` keeps its last position, so `isHot` is needed as well to tell whether it still
        // counts.
        const bool isUnder = isHot && arrow.PtInRect(pointer);
        if (isUnder) glazier.FillSolidRect(dc, arrow, Glazier::SchemeColorAt(Glazier::Color_ButtonHot));
        CRect glyph = arrow;
        glyph.DeflateRect(Scaled(6), Scaled(6));
        glazier.DrawGlyph(dc, glyph, isNext ? Glazier::Glyph_Right : Glazier::Glyph_Left,
                          Glazier::SchemeColorAt(Glazier::Color_Text));
    }
    CRect title = client;
    title.top = Scaled(8), title.bottom = title.top + Scaled(20);
    centered(title, MonthTitle(month.wMonth) + L" " + std::to_wstring(month.wYear), Glazier::Font_Bold,
             Glazier::Color_Text);
    // The names start with the first day of the week and wrap round: if that is 6, column 1 shows
    // day (6 + 1) % 7 = 0.
    for (int column = 0; column < 7; ++column)
        centered(CellRect(0, column), WeekDayName((FirstDayOfWeek() + column) % 7, true).substr(0, 2),
                 Glazier::Font_Default, Glazier::Color_Cue);
    const SYSTEMTIME first = FirstShown(), today = Now();
    // Compares the date alone, because `today` also holds the current time of day.
    const auto isSame = [](const SYSTEMTIME& a, const SYSTEMTIME& b) {
        return a.wDay == b.wDay && a.wMonth == b.wMonth && a.wYear == b.wYear;
    };
    for (int i = 0; i < 42; ++i) {
        const SYSTEMTIME shown = AddDays(first, i);
        CRect cell = CellRect(i / 7 + 1, i % 7);
        const CRect inner(cell.left + Scaled(1), cell.top + Scaled(1), cell.right - Scaled(1),
                          cell.bottom - Scaled(1));
        // The selected day takes precedence over the one under the pointer. The frame for today is
        // drawn in addition to either.
        const bool isChosen = isSame(shown, day);
        if (isChosen)
            glazier.FillSolidRect(dc, inner, Glazier::SchemeColorAt(Glazier::Color_Highlight));
        else if (isHot && cell.PtInRect(pointer))
            glazier.FillSolidRect(dc, inner, Glazier::SchemeColorAt(Glazier::Color_ButtonHot));
        if (isSame(shown, today))
            glazier.FrameRectangle(dc, inner, Scaled(1), Glazier::SchemeColorAt(Glazier::Color_Highlight));
        centered(cell, std::to_wstring(shown.wDay), Glazier::Font_Default,
                 isChosen                       ? Glazier::Color_Field
                 : shown.wMonth == month.wMonth ? Glazier::Color_Text
                                                : Glazier::Color_DisabledText);
    }
}

}  // namespace TmsControls
