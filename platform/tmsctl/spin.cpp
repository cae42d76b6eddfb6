/*
 * Steps a number in an edit field by means of arrows drawn in its right margin, the Up and Down
 * keys or the wheel, and adds a variant whose number has a unit. The base class turns window
 * messages into steps and notifications to the parent; the unit class holds value and limits in a
 * base unit and converts them for display. Typed text stays pending until a step, the loss of
 * focus or a call of GetValue accepts it. A parent may destroy the field while it handles a
 * notification, so `Alive` is tested before members are used again.
 */
#include "platform/tmsctl/spin.h"

#include "platform/comctl/looks.h"
#include "platform/comctl/native-control.h"
#include "platform/utils/decimal-sign.h"
#include "platform/windows/wheel.h"

#include <algorithm>
#include <cmath>

using TmsControls::Appearance;

namespace {

constexpr UINT_PTR repeatTimer = 0x5350;
// Milliseconds from the press to the first timer message. RepeatStep then sets its own, shorter
// interval.
constexpr UINT repeatDelay = 400;

}  // namespace

// WSpinBase

BOOL WSpinBase::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    // The low 16 bits are the styles of this class and must not reach the edit control, which
    // would read them as ES_ styles. For example, 0x50010002 leaves 0x0002 in `styles` and passes
    // 0x50010000 on, with ES_AUTOHSCROLL added.
    styles = style & 0xFFFF;
    return WNumberEdit::Create((style & 0xFFFF0000) | ES_AUTOHSCROLL, rect, parent, id);
}

const AFX_MSGMAP* WSpinBase::GetMessageMap() const {
    static const AFX_MSGMAP map(WNumberEdit::GetMessageMap(), {On<WM_KILLFOCUS, &WSpinBase::OnKillFocus>()});
    return &map;
}

LRESULT WSpinBase::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const Alive alive(this);
    // Client coordinates for the button and move messages, but screen coordinates for
    // WM_MOUSEWHEEL, which is what WindowFromPoint expects there.
    const CPoint point(lParam);
    switch (message) {
        case TmsControls::WM_SETAPPEARANCE:
            // Two fields that share a border keep their look, whatever the bar around them asks for.
            if (styles & SPS_STACKED) wParam = static_cast<WPARAM>(Appearance::StackedField);
            break;
        case TmsControls::WM_PAINTDECORATION:
            PaintArrows(reinterpret_cast<HDC>(wParam));
            return 0;
        case TmsControls::WM_USEREDITED:
            lastChangeWasStep = false;
            // While this flag is set, GetValue only reads the text. A parent that asks for the
            // value in its handler therefore doesn't cause the text to be accepted and reformatted
            // between two keystrokes.
            isReportingKeystroke = true;
            OnSCNKeystroke();
            if (alive) isReportingKeystroke = false;
            return 0;
        case WM_SETCURSOR: {
            POINT pointer;
            if (!GetCursorPos(&pointer)) break;
            ScreenToClient(&pointer);
            if (ArrowAt(pointer) == Arrow::None) break;
            SetCursor(LoadCursorW(nullptr, IDC_ARROW));
            return TRUE;
        }
        case WM_LBUTTONDOWN:
        // The second press of a quick pair arrives as a double click, so over an arrow it must
        // step just like a single press.
        case WM_LBUTTONDBLCLK:
            if (const Arrow arrow = ArrowAt(point); arrow != Arrow::None) {
                PressArrow(arrow);
                return 0;
            }
            if (message == WM_LBUTTONDBLCLK) {  // selects the number and its unit, not only one of them
                WNumberEdit::WindowProc(message, wParam, lParam);  // so that a third click is recognized
                if (!alive) return 0;
                ReleaseCapture();  // otherwise the next mouse move would change the selection made below
                SetSel(0, -1);
                return 0;
            }
            break;
        case WM_LBUTTONUP:
            if (pressed != Arrow::None) {
                ReleaseArrow(static_cast<UINT>(wParam));
                return 0;
            }
            break;
        // Losing the capture ends a press like a release, but without key flags. When EndPress
        // itself gives up the capture, `pressed` is already None and the message goes on to the
        // base class.
        case WM_CAPTURECHANGED:
            if (pressed != Arrow::None) {
                ReleaseArrow(0);
                return 0;
            }
            break;
        case WM_TIMER:
            if (wParam == repeatTimer) {
                RepeatStep();
                return 0;
            }
            break;
        case WM_MOUSEMOVE:
            OnPointerMove(point);
            if (pressed != Arrow::None) return 0;
            break;
        case WM_MOUSELEAVE:
            hasPointer = false;
            hot = Arrow::None;
            NotifyPointer(SCN_POINTERLEFT);
            break;
        // Each key message is a complete step with its own report, so holding the key down repeats
        // it. The message isn't passed on, because the edit control would move the caret.
        case WM_KEYDOWN:
            if (wParam != VK_UP && wParam != VK_DOWN) break;
            StepOnce(wParam == VK_UP ? 1 : -1);
            return 0;
        case WM_MOUSEWHEEL: {
            if (::GetFocus() != m_hWnd) break;
            // Of a pair of numbers, only the one under the pointer may change.
            const HWND pointed = ::WindowFromPoint(point);
            if (styles & SPS_STACKED && pointed != m_hWnd && ::GetParent(pointed) == ::GetParent(m_hWnd))
                break;
            // A small turn can yield 0 steps. The message still counts as handled, and
            // `wheelRemainder` carries over to the next one.
            const int steps = TmsWindows::CountWheelSteps(wheelRemainder, GET_WHEEL_DELTA_WPARAM(wParam));
            if (steps) StepOnce(steps);
            return 0;
        }
        default:
            break;
    }
    const LRESULT result = WNumberEdit::WindowProc(message, wParam, lParam);
    // These messages reset the margin for the arrows.
    if (alive && (message == WM_SETFONT || message == WM_CREATE || message == TmsControls::WM_SETAPPEARANCE))
        UpdateMargins();
    return result;
}

void WSpinBase::OnKillFocus(CWnd* newWindow) {
    const Alive alive(this);
    WNumberEdit::OnKillFocus(newWindow);
    // With `ownerCommits` set, typed text stays pending when the focus leaves, and the owner has
    // to accept or discard it.
    if (alive && !ownerCommits) FinishTyping();
}

// Ends typing in one of two ways: accepted text is reported as a change, and refused text is
// replaced by the current value without a report.
void WSpinBase::FinishTyping() {
    if (!GetModify()) return;
    if (AcceptText())
        OnSCNChanged();
    else
        ShowValue();
}

// Steps

bool WSpinBase::GetLastIncrementData(double& amount, bool& wasTracking) const {
    // On false, both outputs are left untouched. The amount is negative for a step down.
    if (!lastChangeWasStep) return false;
    amount = lastIncrement;
    wasTracking = tracking;
    return true;
}

// Pending text is accepted first, so the step starts from the typed number: typing 12 over 5 and
// stepping up by 1 gives 13. Refused text is dropped and the step starts from the old value. With
// `byUser` true nothing is reported here; the caller does it, at once in StepOnce or later during
// an arrow press.
void WSpinBase::Increment(int count, bool byUser) {
    if (GetModify()) {
        if (AcceptText())
            pendingCommit = true;
        else
            ShowValue();
    }
    lastIncrement = Step(count);
    lastChangeWasStep = true;
    if (!byUser) ReportChange();
}

void WSpinBase::Decrement(int count, bool byUser) { Increment(-count, byUser); }

void WSpinBase::StepOnce(int count) {
    const Alive alive(this);
    if (count > 0)
        Increment(count, true);
    else
        Decrement(-count, true);
    if (alive) ReportChange();
}

// The step data is cleared only after the notification, so the parent can still call
// GetLastIncrementData while it handles the change.
void WSpinBase::ReportChange() {
    const Alive alive(this);
    OnSCNChanged();
    if (alive && clearsReportedStep) lastChangeWasStep = false;
}

void WSpinBase::PressArrow(Arrow arrow) {
    const Alive alive(this);
    if (::GetFocus() != m_hWnd) SetFocus();
    // The change of focus may have opened a message box, and the button was released there.
    if (!alive || !m_hWnd || GetKeyState(VK_LBUTTON) >= 0) return;
    pressed = arrow;
    tracking = false;
    // Must come before the first step, which may also accept typed text: CancelPress goes back to
    // the value saved here.
    SaveValue();
    SetCapture();
    InvalidateArrows();
    SetTimer(repeatTimer, repeatDelay);
    if (arrow == Arrow::Up)
        Increment(1, true);
    else
        Decrement(1, true);
}

// Repeats the step while an arrow is held. The first call also reports the step that was made when the arrow
// was pressed. That step could not be reported earlier: the press might have been a short click, which sends
// no SCN_SPINNING.
void WSpinBase::RepeatStep() {
    if (pressed == Arrow::None) return;
    const Alive alive(this);
    if (!tracking) {
        tracking = true;
        OnSCNSpinning();
        if (!alive || pressed == Arrow::None) return;
    }
    // Replaces the running timer, since the identifier is the same. Speed bits of 0 give 200 ms,
    // and a value of 1 gives 100 ms.
    SetTimer(repeatTimer, 200 / ((styles & SPS_SPEED) + 1));
    POINT pointer;
    if (!GetCursorPos(&pointer)) return;
    ScreenToClient(&pointer);
    // Off the arrow, stepping pauses but the timer keeps running, so it resumes when the pointer
    // returns.
    if (ArrowAt(pointer) != pressed) return;
    if (pressed == Arrow::Up)
        Increment(1, true);
    else
        Decrement(1, true);
    if (alive) OnSCNSpinning();
}

// `pressed` must be cleared before ReleaseCapture, which sends WM_CAPTURECHANGED immediately.
// Otherwise that message would be taken for another release and the change would be reported
// twice.
void WSpinBase::EndPress() {
    pressed = Arrow::None;
    KillTimer(repeatTimer);
    InvalidateArrows();
    if (::GetCapture() == m_hWnd) ReleaseCapture();
}

// Returns false if no arrow was held, so a caller can tell whether there was anything to cancel.
// The restored value isn't reported from here.
bool WSpinBase::CancelPress() {
    if (pressed == Arrow::None) return false;
    EndPress();
    tracking = false;
    pendingCommit = false;
    RestoreValue();
    return true;
}

// `tracking` is reset only after the report. During it, GetLastIncrementData can thus tell the end
// of a repeated press from a short click.
void WSpinBase::FinishPress() {
    if (pressed == Arrow::None) return;
    const Alive alive(this);
    EndPress();
    ReportChange();
    if (alive) tracking = false;
}

void WSpinBase::ReleaseArrow(UINT flags) {
    const Alive alive(this);
    FinishPress();
    if (alive) OnSpinUp(flags);
}

// Notifications

void WSpinBase::OnSCNSpinning() { TmsControls::NotifyParent(m_hWnd, SCN_SPINNING); }

void WSpinBase::OnSCNChanged() { TmsControls::NotifyParent(m_hWnd, SCN_CHANGED); }

void WSpinBase::OnSCNKeystroke() { TmsControls::NotifyParent(m_hWnd, SCN_KEYSTROKE); }

LRESULT WSpinBase::OnPointerMove(CPoint point) {
    const Arrow now = ArrowAt(point);
    if (now != hot) {
        hot = now;
        InvalidateArrows();
    }
    // The entry is reported once; WM_MOUSELEAVE clears the flag for the next visit.
    if (!hasPointer) {
        hasPointer = true;
        NotifyPointer(SCN_POINTERENTERED);
    }
    return 0;
}

void WSpinBase::NotifyPointer(UINT code) {
    NMHDR header{.hwndFrom = m_hWnd, .idFrom = static_cast<UINT_PTR>(GetDlgCtrlID()), .code = code};
    SendMessageW(::GetParent(m_hWnd), WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

// Arrows

int WSpinBase::ArrowsWidth() const {
    // A width of 0 also switches off hit testing and painting, and takes the arrows out of the
    // margin.
    if (styles & SPS_HIDEARROWS) return 0;
    return TmsControls::ScaledLength(m_hWnd, styles & SPS_HORIZONTAL ? 26 : 16);
}

// At a scale of 1, a client area of 100 by 22 with 16 wide arrows becomes 1 to 99 by 1 to 21
// inside the frame. The arrows start at 83, Up takes the rows from 1 to 11 and Down those from 11
// to 21. In a very narrow field, the left edge stops at the frame.
CRect WSpinBase::ArrowRect(Arrow arrow) const {
    CRect rect;
    GetClientRect(&rect);
    const int frame = TmsControls::ScaledLength(m_hWnd, 1);
    rect.DeflateRect(frame, frame);
    rect.left = std::max(rect.right - ArrowsWidth(), rect.left);
    const CPoint middle = rect.CenterPoint();
    const bool isUp = arrow == Arrow::Up;
    // Of two arrows side by side, the right one steps up.
    if (styles & SPS_HORIZONTAL)
        (isUp ? rect.left : rect.right) = middle.x;
    else
        (isUp ? rect.bottom : rect.top) = middle.y;
    return rect;
}

WSpinBase::Arrow WSpinBase::ArrowAt(CPoint point) const {
    if (!ArrowsWidth()) return Arrow::None;
    for (const Arrow arrow : {Arrow::Up, Arrow::Down})
        if (ArrowRect(arrow).PtInRect(point)) return arrow;
    return Arrow::None;
}

void WSpinBase::InvalidateArrows() {
    CRect rect = ArrowRect(Arrow::Up);
    rect |= ArrowRect(Arrow::Down);
    InvalidateRect(&rect, FALSE);
}

// Keeps the text clear of the arrows and of whatever a derived class puts beside them. It has to
// run again whenever one of these widths changes.
void WSpinBase::UpdateMargins() {
    const int right = TmsControls::ScaledLength(m_hWnd, 2) + ArrowsWidth() + GetWidthBesideArrows();
    SendMessage(EM_SETMARGINS, EC_RIGHTMARGIN, MAKELPARAM(0, static_cast<unsigned>(right)));
}

void WSpinBase::PaintArrows(HDC dc) const {
    if (!ArrowsWidth()) return;
    const bool isHorizontal = (styles & SPS_HORIZONTAL) != 0;
    for (const Arrow arrow : {Arrow::Up, Arrow::Down}) {
        const bool isUp = arrow == Arrow::Up;
        const TmsControls::Direction direction =
            isHorizontal ? (isUp ? TmsControls::Direction::Right : TmsControls::Direction::Left)
                         : (isUp ? TmsControls::Direction::Up : TmsControls::Direction::Down);
        // An arrow looks pressed only while the pointer is over it, which matches the pause in
        // RepeatStep.
        TmsControls::PaintSpinArrow(m_hWnd, dc, ArrowRect(arrow), direction,
                                    {.hot = hot == arrow,
                                     .pressed = pressed == arrow && hot == arrow,
                                     .disabled = !IsWindowEnabled()});
    }
}

// WUnitSpinBase

void WUnitSpinBase::Initialize(double newMin, double newMax, double newValue,
                               const WUnitValuePair* newIncrements, int newUnitStringType,
                               double newIncrement, UINT newDecimals, double newResolution, double newScale,
                               WUnit* unitObject) {
    // Resolution comes first, because the conversions of the limits and the value below use it.
    resolution = newResolution;
    scale = newScale;
    min = ToBase(newMin, displayUnit);
    max = ToBase(newMax, displayUnit);
    value = ToBase(newValue, displayUnit);
    increments = newIncrements ? *newIncrements : WUnitValuePair();
    increment = newIncrement;
    incrementUnit = displayUnit;
    unitStringType = newUnitStringType;
    decimals = newDecimals;
    textEvaluator = unitObject ? unitObject : WUnit::GetDefaultWUnit();
    ShowValue();
}

// The base unit is the one in which `value`, `min` and `max` are kept. With TmsUnit_None, numbers
// pass through unchanged.
double WUnitSpinBase::ToBase(double number, int unit) const {
    return unit == TmsUnit_None ? number : UNITConvertUnitToBase(unit, resolution, number);
}

double WUnitSpinBase::FromBase(double number, int unit) const {
    return unit == TmsUnit_None ? number : UNITConvertBaseToUnit(unit, resolution, number);
}

// A new limit doesn't move the current value. Limits are applied when a step is made or typed text
// is read.
void WUnitSpinBase::SetMinValue(double number, int unit) { min = ToBase(number, unit); }
void WUnitSpinBase::SetMaxValue(double number, int unit) { max = ToBase(number, unit); }

void WUnitSpinBase::SetValue(double number, int unit) {
    value = ToBase(number, unit);
    ShowNewValue();
}

// The increment stays in the unit it was given in and is converted on use, so a later change of
// the display unit doesn't alter its size.
void WUnitSpinBase::SetIncrement(double number, int unit) {
    increment = number;
    incrementUnit = unit;
}

void WUnitSpinBase::SetIncrements(const WUnitValuePair& newIncrements) { increments = newIncrements; }

// Not a plain getter: it accepts pending text, and may thus change the value and the shown text,
// without notifying the parent. Text that is refused leaves the old value as the result.
double WUnitSpinBase::GetValue(int unit) {
    // Text that is being typed must not change under the caret.
    if (isReportingKeystroke) return GetValueNoUpdate(unit);
    if (GetModify()) AcceptChanges();
    return FromBase(value, unit);
}

// Takes readable typed text into account but leaves field and value as they are.
double WUnitSpinBase::GetValueNoUpdate(int unit) const {
    const std::optional<double> typed = GetModify() ? ReadText() : std::nullopt;
    return FromBase(typed.value_or(value), unit);
}

void WUnitSpinBase::SetUnit(int unit) {
    displayUnit = unit;
    ShowNewValue();
}

void WUnitSpinBase::SetUnitStringType(int type) {
    unitStringType = type;
    ShowNewValue();
}

void WUnitSpinBase::SetNumDecimalPlaces(UINT newDecimals) {
    decimals = newDecimals;
    ShowNewValue();
}

void WUnitSpinBase::SetScale(double newScale) {
    scale = newScale;
    ShowNewValue();
}

void WUnitSpinBase::SetDPI(double newResolution) {
    resolution = newResolution;
    ShowNewValue();
}

void WUnitSpinBase::SetAmbiguous(bool on) {
    if (ambiguous == on) return;
    ambiguous = on;
    ShowNewValue();
}

void WUnitSpinBase::SetStyle(DWORD newStyles) {
    // Whether the field is stacked is decided by Create; that bit in the argument is ignored.
    newStyles = (newStyles & 0xFFFF & ~SPS_STACKED) | (styles & SPS_STACKED);
    // The exclusive or leaves the bits that differ: going from 0101 to 0110 gives 0011.
    const DWORD changed = std::exchange(styles, newStyles) ^ newStyles;
    if (!m_hWnd) return;
    UpdateMargins();
    if (changed & (SPS_HIDEUNIT | SPS_TRAILINGZEROS)) ShowNewValue();
}

void WUnitSpinBase::RefreshSpinCtrl() {
    ShowNewValue();
    Invalidate(FALSE);
}

int WUnitSpinBase::AcceptChanges() { return AcceptText() ? 1 : 0; }

void WUnitSpinBase::CancelChanges() { ShowValue(); }

// The first source that applies wins: the entry for the shown unit, the plain entry taken without
// conversion, the default entry converted from its own unit, then the single increment. A result
// of 0 means that no step was set, and the automatic one is used.
double WUnitSpinBase::GetIncrement() const {
    double step = 0.0;
    if (!increments.GetValue(displayUnit, step) && !increments.GetValue(TmsUnit_Plain, step)) {
        int unit = displayUnit;
        if (increments.GetDefaultValue(unit, step))
            step = FromBase(ToBase(step, unit), displayUnit);
        else if (increment != 0.0)
            step = FromBase(ToBase(increment, incrementUnit), displayUnit);
    }
    return step != 0.0 ? step : UNITGetAutoIncrement(displayUnit, 0.0, displayUnit, 0, 1.0);
}

// With a scale of 2 and a value of 5, the field shows 10; three steps of 1 make it 13, and 6.5 is
// stored. The result is the requested amount, even if a limit cut the step short.
double WUnitSpinBase::Step(int count) {
    const double amount = count * GetIncrement(), shown = FromBase(value, displayUnit) * scale;
    // The step is added to the number that is shown, which is the value multiplied by the scale.
    const double next = UNITRoundOff(shown + amount, std::max(std::abs(shown), std::abs(amount)));
    // Ordering the limits keeps std::clamp defined when `min` is greater than `max`.
    value = std::clamp(ToBase(next / scale, displayUnit), std::min(min, max), std::max(min, max));
    ambiguous = false;
    ShowValue();
    if (::GetFocus() == m_hWnd) SetSel(0, -1);
    // Paints the new number now, before the caller sends its notification.
    UpdateWindow();
    return amount;
}

// Reads a typed number in the unit that was shown when it was typed, even if the unit has changed since. An
// unchanged text stands for the exact value, not for the rounded one.
std::optional<double> WUnitSpinBase::ReadText() const {
    if (!IsEdited()) return shownValue;
    const std::optional<double> number =
        textEvaluator ? ReadNumber(*textEvaluator, textEvaluatorContext, resolution) : std::nullopt;
    if (!number) return std::nullopt;
    // Undoes the scale under which the text was shown: at a scale of 100, a typed 50 stands for
    // 0.5. Numbers outside the limits are moved to the nearest one, not refused.
    return std::clamp(ToBase(*number / shownScale, textEvaluatorContext), std::min(min, max),
                      std::max(min, max));
}

// On false, value and text are unchanged, and the caller decides whether to show the old value
// again. Otherwise ShowValue rewrites the text in its normal format before it is recorded as
// accepted.
bool WUnitSpinBase::AcceptText() {
    const std::optional<double> typed = ReadText();
    if (!typed || !MustBeAccepted(*typed, value)) return false;
    value = *typed;
    ambiguous = false;
    ShowValue();
    RecordAcceptedText();
    return true;
}

// Shows the new value, unless the user is typing. During typing, the new value only replaces the value in
// `shownValue`, which the field takes if the user undoes the typing. But if the new value is the typed number
// itself, `shownValue` stays unchanged: undoing must restore the value from before the typing.
void WUnitSpinBase::ShowNewValue() {
    // Unreadable text compares as different from any value, so it too lets `shownValue` follow the
    // new value.
    if (!IsBeingTyped())
        ShowValue();
    else if (shownValue && ReadText() != value)
        shownValue = value;
}

void WUnitSpinBase::ShowValue() {
    if (IsHalfTyped(value)) return KeepText(FormatValue());
    // These three members describe the text in the field, and ReadText interprets it by them. They
    // must change together with the text, not when the unit or scale is set.
    textEvaluatorContext = displayUnit;
    shownScale = scale;
    shownValue = ambiguous ? std::nullopt : std::optional(value);
    if (!m_hWnd) return;
    ReplaceText(ambiguous ? TmsStringT<wchar_t>() : FormatValue());
}

int WUnitSpinBase::GetDecimalPlaces() const {
    constexpr int asManyAsNeeded = 10000, ownDecimals = 3;
    if (decimals != AutomaticDecimals) return static_cast<int>(decimals);
    return displayUnit == TmsUnit_Plain ? asManyAsNeeded : ownDecimals;
}

// Formats again only if something in `Shown` differs from last time. Any new setting that affects
// the text must therefore become part of `Shown`, or the old text would be reused.
const TmsStringT<wchar_t>& WUnitSpinBase::FormatValue() {
    const Shown now{.number = value * scale,
                    .resolution = resolution,
                    .unit = displayUnit,
                    .places = GetDecimalPlaces(),
                    .hasUnit = !(styles & SPS_HIDEUNIT) && unitStringType != 0,
                    .hasZeros = (styles & SPS_TRAILINGZEROS) != 0};
    if (lastFormatted != now) {
        lastText = Format(now);
        lastFormatted = now;
    }
    return lastText;
}

// The unit text is what remains of the long form after the length of the number: "12.50 mm" less
// "12.50" leaves " mm". It must be cut off before zeros are trimmed, while the lengths still
// match.
TmsStringT<wchar_t> WUnitSpinBase::Format(const Shown& shown) {
    const auto convert = [&](bool withUnit) {
        return UNITConvToUnitAndStringEx(shown.number, shown.unit, shown.resolution, shown.places, withUnit);
    };
    TmsStringT<wchar_t> number = convert(false);
    const TmsStringT<wchar_t> unit =
        shown.hasUnit ? convert(true).Mid(number.GetLength()) : TmsStringT<wchar_t>();
    // Only digits after a decimal sign may be trimmed, so "100" stays intact. "12.50" becomes
    // "12.5", and "12.00" first becomes "12." and then loses the sign as well.
    if (const wchar_t sign = TmsUtl::DecimalSign(); !shown.hasZeros && number.Find(sign) >= 0) {
        std::wstring_view digits = number.AsView();
        digits = digits.substr(0, digits.find_last_not_of(L'0') + 1);
        if (digits.ends_with(sign)) digits.remove_suffix(1);
        number = TmsStringT<wchar_t>(digits);
    }
    return number + unit;
}
