#include "platform/comctl/date-window.h"

#include "platform/comctl/edit-box.h"
#include "platform/comctl/looks.h"
#include "platform/glazier/painter.h"
#include "platform/mfc/date-time.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"
#include "platform/windows/menu.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <cwctype>
#include <utility>

namespace TmsControls {
namespace {

constexpr const wchar_t* calendarClass = L"TamsoCalendar";
constexpr UINT_PTR arrowTimer = 1;
constexpr UINT firstRepeat = 400, nextRepeat = 80;

const struct DateWindowRegistration {
    DateWindowRegistration() {
        NativeControl::Register<DateField>(DATETIMEPICK_CLASSW, CS_DBLCLKS);
        NativeControl::Register<Calendar>(calendarClass, CS_DBLCLKS | CS_SAVEBITS | CS_DROPSHADOW);
    }
} dateWindowRegistration;

SYSTEMTIME Now() {
    SYSTEMTIME now;
    ATL::COleDateTime::GetCurrentTime().GetAsSystemTime(now);
    return now;
}

bool HasText(const std::wstring& text) { return !text.empty(); }
const DatePart timeOfDay[] = {{DatePart::Hour}, {DatePart::Minute}, {DatePart::Second}};
bool IsName(const std::wstring& text) { return !text.empty() && !IsDigit(text[0]); }
bool IsOfDate(const DatePart& part) { return part.IsEditable() && part.kind < DatePart::Hour; }
// Whether the text is a time of day such as "11:05", or the beginning of one.
bool IsTimeOfDay(const std::wstring& text) {
    const size_t end = text.find_last_not_of(L' ') + 1;
    return text.find(L':') != text.npos && text.find_first_not_of(L"0123456789:") >= end;
}
std::vector<std::wstring> SplitNumbers(const std::wstring& text) {
    std::vector<std::wstring> numbers;
    for (size_t i = 0; i < text.size(); ++i) {
        if (!IsDigit(text[i])) continue;
        if (!i || !IsDigit(text[i - 1])) numbers.emplace_back();
        numbers.back() += text[i];
    }
    return numbers;
}

}  // namespace

// The field

LRESULT DateField::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_CREATE:
            time = Now();
            SetFormat(nullptr);
            return 0;
        case WM_DESTROY:
            EndFreeText(false);
            if (calendarWindow) CloseCalendar();
            return Default(message, wParam, lParam);
        case WM_GETDLGCODE:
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
            time = isEmpty ? Now() : *reinterpret_cast<const SYSTEMTIME*>(lParam);
            if (isEmpty) time.wHour = time.wMinute = time.wSecond = time.wMilliseconds = 0;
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
            if (GetCapture() == window) ReleaseCapture();
            return 0;
        case WM_CAPTURECHANGED:
            KillTimer(window, arrowTimer);
            heldArrow = 0;
            Invalidate();
            return 0;
        case WM_TIMER:
            if (wParam != arrowTimer || !heldArrow) return 0;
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
            const HWND self = window;
            if (!IsFocusLossTemporary(self)) MoveToPart(0);
            EndTyping(true);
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

void DateField::SetFormat(const wchar_t* format) {
    parts = ParseDateFormat(format && *format ? std::wstring(format)
                            : IsTime()        ? UserTimeFormat()
                                              : UserDateFormat());
    typed.assign(parts.size(), {});
    writingOrder.clear();
    MoveToPart(0);
}

bool DateField::IsTyping() const { return std::ranges::any_of(typed, HasText); }
bool DateField::IsComplete() const {
    for (size_t i = 0; i < parts.size(); ++i)
        if (parts[i].IsEditable() && typed[i].empty()) return false;
    return true;
}
std::optional<size_t> DateField::FindPart(DatePart::Kind kind) const {
    const auto found = std::ranges::find(parts, kind, &DatePart::kind);
    return found == parts.end() ? std::nullopt : std::optional(static_cast<size_t>(found - parts.begin()));
}

void DateField::EndTyping(bool accepts) {
    const std::wstring text = TypedText();
    const auto numbers = std::exchange(typed, std::vector<std::wstring>(parts.size()));
    typedSinceSelection.clear();
    writingOrder.clear();
    Invalidate();
    if (accepts && !text.empty()) ApplyInput(text, numbers);
}

void DateField::EndInput(bool accepts) {
    if (calendarWindow) return accepts ? CloseCalendar() : CancelCalendar();
    if (edit) return EndFreeText(accepts);
    if (!IsFocusLossTemporary(window)) MoveToPart(0);
    EndTyping(accepts);
}

void DateField::KeepTypedText() {
    keptTyping = {
        .time = time, .typed = typed, .current = current, .ignoresNextRightKey = ignoresNextRightKey};
    if (!edit) return;
    keptTyping->text.emplace(static_cast<size_t>(GetWindowTextLengthW(edit)), L'\0');
    GetWindowTextW(edit, keptTyping->text->data(), static_cast<int>(keptTyping->text->size()) + 1);
}

void DateField::RestoreTypedText() {
    if (!keptTyping || !IsEnabled()) return;
    const Typing kept = *std::exchange(keptTyping, std::nullopt);
    if (!IsFocused() || !ClaimKeptText() || kept.time != time || kept.typed.size() != parts.size()) return;
    typed = kept.typed;
    current = kept.current;
    ignoresNextRightKey = kept.ignoresNextRightKey;
    replaces = false;
    Invalidate();
    if (kept.text) BeginFreeText(*kept.text, false);
}

// Splits the text from the clipboard into the parts. A text that does not fit is edited as free text, if the
// parent can read such texts.
void DateField::Paste() {
    const std::wstring text = FirstLineOnClipboard(window);
    const auto numbers = NumbersIn(text);
    if (numbers.size() == parts.size()) {
        typed = numbers;
        replaces = isAllSelected = false;
        typedSinceSelection.clear();
        Invalidate();
    } else if (HasStyle(DTS_APPCANPARSE) && !text.empty()) {
        BeginFreeText(text, false);
    }
}

void DateField::ApplyInput(const std::wstring& text, const std::vector<std::wstring>& numbers) {
    SYSTEMTIME changed = time;
    std::vector<DatePart> all = parts;
    if (numbers.size() > parts.size()) all.insert(all.end(), std::begin(timeOfDay), std::end(timeOfDay));
    if (!numbers.empty() && SetParts(changed, all, numbers)) return Change(changed);
    if (!HasStyle(DTS_APPCANPARSE)) return;
    const HWND self = window;
    NMDATETIMESTRINGW request;
    request.nmhdr = {self, static_cast<UINT_PTR>(GetDlgCtrlID(self)), DTN_USERSTRINGW};
    request.pszUserString = text.c_str();
    request.st = Now();
    request.dwFlags = GDT_NONE;  // a handler that understands the text sets GDT_VALID
    SendMessageW(GetParent(self), WM_NOTIFY, request.nmhdr.idFrom, reinterpret_cast<LPARAM>(&request));
    if (IsWindow(self) && request.dwFlags == GDT_VALID) Change(request.st);
}

void DateField::Change(const SYSTEMTIME& newTime) {
    Invalidate();
    if (!isEmpty && newTime == time) return;
    time = newTime;
    isEmpty = false;
    NotifyChange();
}

CRect DateField::ButtonRect() const {
    if (!IsTime()) return ComboButtonRect(window, ClientRect());
    CRect rect = ClientRect();
    rect.DeflateRect(Scaled(1), Scaled(1));
    rect.left = std::max<int>(rect.right - Scaled(16), rect.left);
    return rect;
}

CRect DateField::PartRect(size_t index) const {
    CRect rect = ClientRect();
    rect.left += Scaled(6);
    for (size_t i = 0; i < index; ++i) rect.left += TextWidth(Font(), ShownPart(i));
    rect.right = rect.left + TextWidth(Font(), ShownPart(index));
    return rect;
}

int DateField::ArrowAt(CPoint point) const {
    const CRect button = ButtonRect();
    if (!IsTime() || !button.PtInRect(point)) return 0;
    return point.y < button.CenterPoint().y ? 1 : -1;
}

void DateField::SelectPart(size_t index) {
    current = index;
    replaces = true;
    isAllSelected = ignoresNextRightKey = false;
    Invalidate();
}

void DateField::MoveToPart(int step) {
    const size_t count = parts.size();
    size_t index = step ? current : count - 1;
    for (size_t tries = 0; tries < count; ++tries) {
        index = (index + (step < 0 ? count - 1 : 1)) % count;
        if (parts[index].IsEditable()) return SelectPart(index);
    }
}

void DateField::SelectNextTypedPart() {
    const size_t former = current;
    if (const auto place = std::ranges::find(writingOrder, current); place != writingOrder.end()) {
        if (std::next(place) != writingOrder.end()) SelectPart(*std::next(place));
        return;
    }
    MoveToPart(1);
    if (current <= former) current = former, replaces = false;
}

// Puts the numbers into the parts in the given order, and selects the part that follows.
void DateField::PlaceNumbers(const std::vector<std::wstring>& numbers, const std::vector<size_t>& order) {
    typed.assign(parts.size(), {});
    for (size_t i = 0; i < numbers.size(); ++i) typed[order[i]] = numbers[i];
    SelectPart(order[numbers.size()]);
}

void DateField::Step(int count) {
    const HWND self = window;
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
        heldArrow = arrow;
        SetCapture(self);
        SetTimer(self, arrowTimer, firstRepeat, nullptr);
        return Step(arrow);
    }
    if (ButtonRect().PtInRect(point)) return calendarWindow ? CloseCalendar() : OpenCalendar();
    for (size_t i = 0; i < parts.size(); ++i)
        if (parts[i].IsEditable() && PartRect(i).PtInRect(point))
            return typedSinceSelection.clear(), SelectPart(i);
    EditAsText();
}

void DateField::OnKeyDown(UINT message, WPARAM key, LPARAM lParam) {
    if (TogglesList(key) && !IsTime()) return calendarWindow ? CloseCalendar() : OpenCalendar();
    if (calendar && calendar->OnKey(key)) return;
    switch (key) {
        case VK_LEFT:
        case VK_RIGHT:
            typedSinceSelection.clear();
            if (key == VK_LEFT || !std::exchange(ignoresNextRightKey, false))
                MoveToPart(key == VK_LEFT ? -1 : 1);
            return;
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
            MoveToPart(0);
            isAllSelected = true;
            return;
        case 'Z':
            if (GetKeyState(VK_CONTROL) < 0) EndTyping(false);
            return;
        case 'C':
        case VK_INSERT:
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
    if (IsDigit(character)) return OnDigit(character);
    if (character == L'\b') return EraseDigit();
    if (!IsText(character) || (!IsTyping() && (IsDown(VK_ADD) || IsDown(VK_SUBTRACT)))) return;
    if (!HasStyle(DTS_APPCANPARSE) && TypeMonth(character)) return;
    std::wstring& text = typed[current];
    // A time field ignores the names of AM and PM in other scripts.
    if (!IsNameLetter(character) || (IsTime() && character >= 0x80)) return OnSign(character);
    const auto letter = static_cast<wchar_t>(std::towupper(static_cast<wint_t>(character)));
    const bool isHalfDay = parts[current].kind == DatePart::HalfDay;
    const std::optional<size_t> halfDay = FindPart(DatePart::HalfDay), hour = FindPart(DatePart::Hour);
    const bool isHourTyped = hour && !typed[*hour].empty();
    // The last numbers before AM or PM may be left out, as in "9 pm".
    const bool skipsParts = IsTime() && IsTyping() && !HasStyle(DTS_APPCANPARSE) && halfDay;
    if (isHourTyped && !HasStyle(DTS_APPCANPARSE) && (letter == L'A' || letter == L'P')) {
        // The field shows 24 hours, so "6:50 pm" becomes 18:50.
        std::wstring& number = typed[*hour];
        const int value = number.size() <= 2 ? std::stoi(number) : 24;
        if (value <= 12) number = std::to_wstring(value % 12 + (letter == L'P' ? 12 : 0));
        Invalidate();
    } else if ((isHalfDay || skipsParts) && (letter == L'A' || letter == L'P')) {
        if (!isHalfDay) SelectPart(*halfDay);
        typed[current] = letter;
        Invalidate();
    } else if (HasStyle(DTS_APPCANPARSE) && !(isHalfDay && letter == L'M' && !text.empty())) {
        BeginFreeText(IsTyping() ? TypedText() + L' ' + character : std::wstring{character}, false);
    }
}

bool DateField::TypeMonth(wchar_t letter) {
    const DatePart& part = parts[current];
    if (part.kind != DatePart::Month || part.length < 3) return false;
    std::wstring& text = typed[current];
    const std::wstring beginning = IsName(text) && !replaces ? text + letter : std::wstring{letter};
    const int month = FindMonth(beginning);
    if (!month) return false;
    text = MonthName(month, false).substr(0, beginning.size());
    replaces = isAllSelected = false;
    typedSinceSelection.clear();
    Invalidate();
    return true;
}

// Any punctuation mark or space ends a part, not only the separator of the format. The user may type a whole
// date or time while any part is selected, and may begin with the year, whatever the format says.
void DateField::OnSign(wchar_t sign) {
    const size_t former = current;
    const bool endsPart = !typed[current].empty() && !replaces;
    if (endsPart) SelectNextTypedPart();
    if (endsPart && current == former && !IsTime() && HasStyle(DTS_APPCANPARSE) && IsComplete())
        return BeginFreeText(ShownText() + sign, false);  // the user may add a time of day
    if (typedSinceSelection.empty() || !writingOrder.empty()) return;
    typedSinceSelection += sign;

    const std::vector<std::wstring> numbers = SplitNumbers(typedSinceSelection);
    std::vector<size_t> order, yearFirst;
    for (size_t i = 0; i < parts.size(); ++i)
        if (parts[i].IsEditable()) order.push_back(i);
    // Numbers with colons are a time of day, if the field shows one.
    const auto isDate = [&](size_t i) { return IsOfDate(parts[i]); };
    const bool isTimeOfDay = IsTimeOfDay(typedSinceSelection);
    const size_t timeParts = order.size() - static_cast<size_t>(std::ranges::count_if(order, isDate));
    if (isTimeOfDay && timeParts) std::erase_if(order, isDate);
    // The field does not show the minutes or seconds that follow. The parent can read them.
    if (isTimeOfDay && sign == L':' && numbers.size() >= timeParts && !IsTime() &&
        HasStyle(DTS_APPCANPARSE) && IsTypedInOneGo())
        return BeginFreeText(std::wstring(typedSinceSelection), false);
    // Some signs tell that the numbers were typed into the wrong parts: no colon follows a part of the date,
    // and no slash leads to a part of the time.
    const bool joinsDate = sign == L'/' || sign == L'-' || (sign == L'.' && isDate(former));
    const bool leavesDate = joinsDate && !isDate(current);
    if (leavesDate) std::ranges::stable_partition(order, isDate);
    const bool isMisplaced = isTimeOfDay ? isDate(former) && numbers.size() < timeParts
                                         : leavesDate && numbers.size() < order.size() - timeParts;
    // AM and PM are typed last, even if they are shown first.
    std::ranges::stable_partition(order, [&](size_t i) { return parts[i].kind != DatePart::HalfDay; });
    // In "3/4 17:45", the last number before the colon is the hour, not the year.
    const auto hour = std::ranges::find_if_not(order, isDate);
    const bool followsDate = !isTimeOfDay || !IsTypedInOneGo();
    if (sign == L':' && followsDate && endsPart && isDate(former) && hour != order.end()) {
        typed[*hour] = std::exchange(typed[former], {});
        SelectPart(*hour);
        return MoveToPart(1);
    }
    for (const DatePart::Kind kind : {DatePart::Year, DatePart::Month, DatePart::Day})
        for (const size_t i : order)
            if (parts[i].kind == kind) yearFirst.push_back(i);
    const bool hasDate = yearFirst.size() == 3;
    for (const size_t i : order)  // appends the parts of the time of day
        if (std::ranges::count(yearFirst, i) == 0) yearFirst.push_back(i);
    // In a time field, "630:" has filled two parts already, and "45:" can only be the minutes.
    const auto beginsTime = [&] {
        std::vector<std::wstring> filled = typed;
        std::erase(filled, std::wstring());
        SYSTEMTIME changed = time;
        return numbers == filled && SetParts(changed, {parts[order[0]]}, {numbers[0]});
    };
    // Whether no number can follow. A space after a single number only leads to AM or PM, as in "45 pm".
    // If the field also shows the date, the numbers are the time that has been typed already.
    const bool isAtHalfDay =
        parts[current].kind == DatePart::HalfDay && parts[order[0]].kind == DatePart::HalfDayHour;
    const bool isAtEnd =
        (endsPart && current == former) || (isAtHalfDay && (sign != L' ' || numbers.size() > 1));
    const bool isYear = numbers.size() == 1 && numbers[0].size() == 4 &&
                        (numbers[0].starts_with(L"19") || numbers[0].starts_with(L"20"));
    if (isYear && hasDate && order != yearFirst) {
        PlaceNumbers(numbers, yearFirst);
        writingOrder = yearFirst;
    } else if (isMisplaced || (isAtEnd && numbers.size() < order.size() && (!IsTime() || beginsTime()))) {
        PlaceNumbers(numbers, order);
    }
}

void DateField::OnDigit(wchar_t digit) {
    if (IsName(typed[current]) && !replaces) SelectNextTypedPart();
    if (parts[current].kind == DatePart::HalfDay) {
        const std::optional<size_t> hour = FindPart(DatePart::HalfDayHour);
        if (IsTyping() || !hour) return;
        SelectPart(*hour);  // a whole time begins
    }
    typedSinceSelection += digit;
    std::wstring& number = typed[current];
    if (std::exchange(replaces, false) || IsName(number)) number.clear();
    isAllSelected = ignoresNextRightKey = false;
    number += digit;
    Invalidate();
    if (!parts[current].IsFull(number)) return;
    const size_t former = current;
    SelectNextTypedPart();
    ignoresNextRightKey = current != former;
}

void DateField::EraseDigit() {
    for (size_t i = current; typed[current].empty() && i-- > 0;)
        if (!typed[i].empty()) current = i, replaces = false;
    std::wstring& text = typed[current];
    if (text.empty()) return;
    typedSinceSelection.clear();
    std::exchange(replaces, false) ? text.clear() : text.pop_back();
    Invalidate();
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
    if (edit || (isEmpty && !IsTyping())) return;
    const COLORREF color = FaceTextColor(state);
    for (size_t i = 0; i < parts.size(); ++i) {
        CRect rect = PartRect(i);
        const bool isCurrent = (i == current || isAllSelected) && IsFocused();
        if (isCurrent) {
            const int height = LineHeight(Font());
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
    return typed[index].empty() ? parts[index].Show(time) : typed[index];
}

std::wstring DateField::ShownText() const {
    if (isEmpty && !IsTyping()) return {};
    std::wstring text;
    for (size_t i = 0; i < parts.size(); ++i) text += ShownPart(i);
    return text;
}

// Whether all typed digits are in `typedSinceSelection`.
bool DateField::IsTypedInOneGo() const {
    ptrdiff_t digits = 0;
    for (const std::wstring& each : typed) digits += std::ranges::count_if(each, IsDigit);
    return digits == std::ranges::count_if(typedSinceSelection, IsDigit);
}

std::wstring DateField::TypedText() const {
    // In a time field, the parent would take "5.30.10" for a date, and could not read "530 pm".
    const bool canBeRead =
        typedSinceSelection.find(L':') != std::wstring::npos || std::ranges::any_of(parts, IsOfDate);
    if (canBeRead && IsTypedInOneGo() && std::ranges::none_of(typed, IsName))
        return typedSinceSelection.substr(0, typedSinceSelection.find_last_not_of(L' ') + 1);
    std::wstring text;
    for (const std::wstring& each : typed) {
        if (!each.empty() && !text.empty()) text += IsTime() ? L':' : L' ';
        text += each;
    }
    return text;
}

// Splits `text` into one text for each part of the format. The month may be a name. If `text` is only the
// name of a month, the other parts stay empty. If `text` also has a time of day, but the format has none, the
// result has three more texts at its end: hour, minute and second. Returns an empty vector if `text` does not
// fit the format.
std::vector<std::wstring> DateField::NumbersIn(const std::wstring& text) const {
    if (IsTimeOfDay(text) && std::ranges::any_of(parts, IsOfDate)) return {};
    std::vector<std::wstring> numbers(parts.size()), found;
    const std::optional<size_t> month = FindPart(DatePart::Month);
    std::wstring* const name = month ? &numbers[*month] : nullptr;
    for (size_t i = 0; i < text.size();) {
        std::wstring part;
        while (i < text.size() && IsDigit(text[i])) part += text[i++];
        if (!part.empty()) found.push_back(std::exchange(part, {}));
        while (i < text.size() && IsNameLetter(text[i])) part += text[i++];
        constexpr size_t shortestName = 3;
        // Other words in another script only separate the numbers, such as the "г." after a Russian year.
        if (name && name->empty() && part.size() >= shortestName && FindMonth(part))
            *name = part;
        else if (std::ranges::any_of(part, [](wchar_t letter) { return letter < 0x80; }))
            return {};
        while (i < text.size() && !IsDigit(text[i]) && !IsNameLetter(text[i])) ++i;
    }
    if (found.empty() && name && !name->empty()) return numbers;
    size_t next = 0;
    for (size_t i = 0; i < parts.size(); ++i) {
        if (!parts[i].IsEditable() || !numbers[i].empty()) continue;
        if (next == found.size() || parts[i].kind == DatePart::HalfDay) return {};
        numbers[i] = found[next++];
    }
    const size_t extra = found.size() - next;
    const bool hasTime = IsTime() || FindPart(DatePart::Hour) || FindPart(DatePart::HalfDayHour);
    if (extra && (hasTime || extra < 2 || extra > 3 || text.find(L':') == text.npos)) return {};
    numbers.insert(numbers.end(), found.begin() + static_cast<ptrdiff_t>(next), found.end());
    if (extra == 2) numbers.push_back(L"0");
    return numbers;
}

void DateField::EditAsText() {
    if (!HasStyle(DTS_APPCANPARSE)) return;
    const HWND self = window;
    EndTyping(true);
    if (IsWindow(self)) BeginFreeText(ShownText(), true);
}

void DateField::BeginFreeText(const std::wstring& text, bool isSelected) {
    EndFreeText(false);
    EndTyping(false);
    formerText = ShownText();
    CRect rect = ClientRect();
    rect.DeflateRect(Scaled(6), Scaled(2));
    rect.right = ButtonRect().left;
    edit = CreateWindowExW(0, WC_EDITW, text.c_str(), WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, rect.left,
                           rect.top, rect.Width(), rect.Height(), window, nullptr, nullptr, nullptr);
    if (!edit) return;
    SetWindowLongPtrW(edit, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    editProcedure = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrW(edit, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&EditProcedure)));
    SendMessageW(edit, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), FALSE);
    SendMessageW(edit, EM_SETSEL, isSelected ? 0 : text.size(), -1);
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
        field->EndFreeText(true);
        return SendMessageW(self, message, wParam, lParam);
    }
    if (message == WM_KEEPTYPEDTEXT) {
        field->KeepTypedText();
        return 0;
    }
    if (message == WM_KILLFOCUS && field->edit == edit) {
        field->EndFreeText(true);
        return 0;
    }
    return CallWindowProcW(procedure, edit, message, wParam, lParam);
}

void DateField::EndFreeText(bool accepts) {
    const HWND self = window, ended = std::exchange(edit, nullptr);
    if (!ended) return;
    std::wstring text(static_cast<size_t>(GetWindowTextLengthW(ended)), L'\0');
    GetWindowTextW(ended, text.data(), static_cast<int>(text.size()) + 1);
    if (GetFocus() == ended) SetFocus(self);
    DestroyWindow(ended);
    if (!IsWindow(self)) return;
    Invalidate();
    if (!accepts || text == formerText) return;
    auto numbers = NumbersIn(text);
    const auto former = NumbersIn(formerText);
    // Leaves out the numbers that the user has not changed. Otherwise they would overwrite a value that the
    // program has set in the meantime.
    for (size_t i = 0; i < std::min(numbers.size(), former.size()); ++i)
        if (numbers[i] == former[i]) numbers[i].clear();
    ApplyInput(text, numbers);
}

// The calendar

bool DateField::IsOwn(HWND other) const {
    return other && (other == window || other == calendarWindow || IsChild(window, other));
}

void DateField::OpenCalendar() {
    const HWND self = window;
    EndTyping(true);
    if (!IsWindow(self)) return;
    Notify(DTN_DROPDOWN);
    if (!IsWindow(self) || calendarWindow) return;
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
    CalculatePopupWindowPosition(&corner, &size, TPM_VERTICAL, face, place);
    SetWindowPos(calendarWindow, HWND_TOPMOST, place.left, place.top, size.cx, size.cy,
                 SWP_NOACTIVATE | SWP_SHOWWINDOW);
    Invalidate();
}

void DateField::CloseCalendar() {
    const HWND self = window, closed = std::exchange(calendarWindow, nullptr);
    if (!closed) return;
    calendar = nullptr;
    watch.Stop();
    DestroyWindow(closed);
    Invalidate();
    const bool isChosen = isDayChosen;
    Notify(DTN_CLOSEUP);
    // Without the focus, the calendar was closed because the user types the date or works elsewhere.
    if (isChosen && GetFocus() == self) Notify(DTN_DAYCHOSEN);
}

void DateField::CancelCalendar() {
    const HWND self = window;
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
    CreateWindowExW(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, calendarClass, nullptr, WS_POPUP,
                    place.left, place.top, 0, 0, field.Window(), nullptr, nullptr, &calendar);
    if (!calendar) return nullptr;
    calendar->field = &field;
    calendar->day = calendar->month = day;
    return calendar;
}

LRESULT Calendar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_NCCREATE:
            *static_cast<Calendar**>(reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams) = this;
            return TRUE;
        case WM_MOUSEACTIVATE:
            return MA_NOACTIVATE;
        case WM_MOUSEMOVE:
            pointer = CPoint(lParam);
            Invalidate();
            return NativeControl::Handle(message, wParam, lParam);
        case WM_MOUSEWHEEL:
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
            for (int i = 0; i < 42; ++i)
                if (CellRect(i / 7 + 1, i % 7).PtInRect(point)) {
                    const HWND self = window;
                    Choose(AddDays(FirstShown(), i));
                    if (IsWindow(self)) field->CloseCalendar();
                    return 0;
                }
            return 0;
        }
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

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
    day = month = newDay;
    Invalidate();
    field->OnDaySelected(day);
}

CSize Calendar::Size() const {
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
    const int before = (WeekDayOf(first.wYear, first.wMonth, 1) - FirstDayOfWeek() + 7) % 7;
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
    for (int column = 0; column < 7; ++column)
        centered(CellRect(0, column), WeekDayName((FirstDayOfWeek() + column) % 7, true).substr(0, 2),
                 Glazier::Font_Default, Glazier::Color_Cue);
    const SYSTEMTIME first = FirstShown(), today = Now();
    const auto isSame = [](const SYSTEMTIME& a, const SYSTEMTIME& b) {
        return a.wDay == b.wDay && a.wMonth == b.wMonth && a.wYear == b.wYear;
    };
    for (int i = 0; i < 42; ++i) {
        const SYSTEMTIME shown = AddDays(first, i);
        CRect cell = CellRect(i / 7 + 1, i % 7);
        const CRect inner(cell.left + Scaled(1), cell.top + Scaled(1), cell.right - Scaled(1),
                          cell.bottom - Scaled(1));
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
