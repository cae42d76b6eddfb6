/*
 * Implements a slider with an optional number field, the mappings between thumb position and
 * value, and a spin edit that opens such a slider in a pop-up. The slider keeps no value of its
 * own: it reads and writes `buddy`, which is either an object of the program or its own number
 * field, even if that field has no window. Mouse, wheel and keys end in SetByUser, which rounds
 * and limits the value, and the callers then send the SLN notifications. Notifications and changes
 * of focus can run code that destroys the control, so many methods check an Alive object before
 * they go on.
 */
#include "platform/tmsctl/slider.h"

#include "platform/comctl/drop-down-watch.h"
#include "platform/comctl/looks.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/services.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/wheel.h"

#include <algorithm>
#include <cmath>
#include <utility>

using Glazier::WGlazier;

namespace {

// Lengths before scaling; ScaledLength converts them for the display of the window at each use.
constexpr int editWidth = 50, editMargins = 13, editGap = 6,
              thumbReach = 7;  // how far the thumb extends beyond each end of the track

}  // namespace

// The mapping between the place of the thumb and the value

double WCmnUIDefaultSliderTransformation::GetRangeMin() { return min; }
double WCmnUIDefaultSliderTransformation::GetRangeMax() { return max; }
void WCmnUIDefaultSliderTransformation::SetRangeMin(double newMin) { min = newMin; }
void WCmnUIDefaultSliderTransformation::SetRangeMax(double newMax) { max = newMax; }
// At least 1, because GetMappedValue and GetThumbFraction divide by this number.
void WCmnUIDefaultSliderTransformation::SetSliderRange(int range) { sliderRange = std::max(range, 1); }
int WCmnUIDefaultSliderTransformation::GetSliderRange() { return sliderRange; }
void WCmnUIDefaultSliderTransformation::InitTransformation(double newMin, double newMax,
                                                           double newIncrement) {
    min = newMin, max = newMax, increment = newIncrement;
}
void WCmnUIDefaultSliderTransformation::SetIncrementValue(double newIncrement) { increment = newIncrement; }
double WCmnUIDefaultSliderTransformation::GetIncrementValue() { return increment; }

// Goes from the value to its share of the range, then through the inverse function to a place on
// the track. With a range of 0 to 200, a linear mapping and a sliderRange of 100, the value 50
// gives the share 0.25 and the position 25. Values outside the range end up at the nearer end, and
// an empty range gives 0 instead of a division by zero.
double WCmnUIDefaultSliderTransformation::GetLinearValue(double value) {
    const double part = max > min ? std::clamp((value - min) / (max - min), 0.0, 1.0) : 0.0;
    return InverseFunction(part) * sliderRange;
}
// The way back from GetLinearValue, so FunctionTransform and InverseFunction of a derived class
// must undo each other; otherwise the thumb would not stay under the pointer. Both work on shares
// from 0 to 1 and must keep 0 and 1 in place, so that the ends of the track give min and max.
double WCmnUIDefaultSliderTransformation::GetMappedValue(double position) {
    return min + FunctionTransform(std::clamp(position / sliderRange, 0.0, 1.0)) * (max - min);
}
double WCmnUIDefaultSliderTransformation::FunctionTransform(double part) { return part; }
double WCmnUIDefaultSliderTransformation::InverseFunction(double part) { return part; }

double WCmnUILogarithmicSliderTransformation::FunctionTransform(double part) {
    // The center of the track gives log10(5.5), about 0.74, so with a range of 0 to 100 it stands
    // for 74, and the upper values get more room.
    return std::log10(1 + 9 * part);
}
double WCmnUILogarithmicSliderTransformation::InverseFunction(double part) {
    return (std::pow(10.0, part) - 1) / 9;
}

double WCmnUIExponentialSliderTransformation::FunctionTransform(double part) {
    // The center of the track gives (3.162 - 1) / 9, about 0.24, so with a range of 0 to 100 it
    // stands for 24, and the lower values get more room.
    return (std::pow(10.0, part) - 1) / 9;
}
double WCmnUIExponentialSliderTransformation::InverseFunction(double part) {
    return std::log10(1 + 9 * part);
}

// A power function that maps the center of the track to `middle`.
double WCmnUICombinedSliderTransformation::FunctionTransform(double part) {
    // With a range of 0 to 100 and a middle of 20, the share is 0.2 and the exponent log(0.2) /
    // log(0.5), about 2.32; 0.5 to that power is 0.2, so the center of the track gives 20. A
    // middle at or beyond an end of the range has no usable exponent, and the mapping becomes
    // linear.
    const double share = max > min ? (middle - min) / (max - min) : 0.5;
    return share > 0 && share < 1 ? std::pow(part, std::log(share) / std::log(0.5)) : part;
}
double WCmnUICombinedSliderTransformation::InverseFunction(double part) {
    const double share = max > min ? (middle - min) / (max - min) : 0.5;
    // The exponent is the reciprocal of the one in FunctionTransform, and the condition is the
    // same, so both directions switch to the linear mapping together.
    return share > 0 && share < 1 ? std::pow(part, std::log(0.5) / std::log(share)) : part;
}

void WCmnUISliderAppearance::SetTrackImage(const Framework::IImageDelayedPtr& image) {
    trackImage = std::make_unique<Framework::IImageDelayedPtr>(image);
}

// The slider

WCmnUISliderCtrl::WCmnUISliderCtrl(WICmnUISliderValue* value, WICmnUISliderTransform* newTransform,
                                   WCmnUISliderAppearance* newAppearance)
    : transform(newTransform ? newTransform : new WCmnUIDefaultSliderTransformation),
      appearance(newAppearance ? newAppearance : new WCmnUISliderAppearance),
      edit(std::make_unique<WCmnUISliderBuddyEdit>(*this)) {
    // The slider takes over the transformation and the appearance, but `value` stays with the
    // caller and must live as long as the slider uses it. Without it, the number field object
    // holds the value, whether or not Create gives it a window.
    buddy = value ? value : edit.get();
}

WCmnUISliderCtrl::~WCmnUISliderCtrl() {
    // Destroyed here, while the members still exist and messages still reach this class; in the
    // destructor of the base class, both would be gone.
    if (m_hWnd) DestroyWindow();
}

void WCmnUISliderCtrl::Register() { AfxRegisterWndClass(CS_DBLCLKS, LoadCursorW(nullptr, IDC_ARROW)); }

BOOL WCmnUISliderCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    // The lower 16 bits are the slider's own SLS styles and are kept here; only the upper 16 bits
    // go to the window as WS styles.
    styles = style & 0xFFFF;
    if (!CreateEx(WS_EX_CONTROLPARENT, AfxRegisterWndClass(CS_DBLCLKS, LoadCursorW(nullptr, IDC_ARROW)), L"",
                  (style & 0xFFFF0000) | WS_CHILD | WS_CLIPCHILDREN, rect, parent, id))
        return FALSE;
    // The number field gets a window only if it also holds the value. Elsewhere, `edit->m_hWnd`
    // therefore tells whether there is a visible field.
    if ((styles & (SLS_EDITLEFT | SLS_EDITRIGHT)) && buddy == edit.get()) {
        edit->Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, CRect(), this, 1);
        // The font comes before PlaceEdit, which measures the numbers with it. Setting the value
        // to itself shows a number that was set before the window existed, since ShowValue does
        // nothing without a window.
        Glazier::Metrics(this).ApplyFonts(edit->m_hWnd);
        edit->SetCtrlValue(edit->GetCtrlValue());
        PlaceEdit();
    }
    return TRUE;
}

void WCmnUISliderCtrl::SetRangeMin(double min) {
    transform->SetRangeMin(min);
    // The width of the number field depends on the texts of both ends of the range, so a new end
    // can move the field and shorten the track. The value itself is not limited to the new range;
    // only the thumb stops at the end.
    PlaceEdit();
    Invalidate(FALSE);
}
void WCmnUISliderCtrl::SetRangeMax(double max) {
    transform->SetRangeMax(max);
    PlaceEdit();
    Invalidate(FALSE);
}
void WCmnUISliderCtrl::SetIncrementValue(double increment) { transform->SetIncrementValue(increment); }
void WCmnUISliderCtrl::SetLineSize(double size) { lineSize = size; }
void WCmnUISliderCtrl::SetDecimalPlaces(UINT decimals) {
    edit->SetDecimalPlaces(decimals);
    PlaceEdit();
}
void WCmnUISliderCtrl::SetTickFreq(double minor, double major, int equidistant) {
    minorTicks = minor, majorTicks = major, equidistantTicks = equidistant;
    Invalidate(FALSE);
}
void WCmnUISliderCtrl::GetTickFreq(double& minor, double& major) const {
    minor = minorTicks, major = majorTicks;
}
void WCmnUISliderCtrl::SetEditBoxMax(double max) { edit->SetMax(max); }

void WCmnUISliderCtrl::SetTransform(WICmnUISliderTransform* newTransform) {
    // The same pointer is left alone, because the reset below would destroy the object that is
    // still in use.
    if (!newTransform || newTransform == transform.get()) return;
    // The new transformation takes over range and increment before it replaces the old one, which
    // the slider then destroys.
    newTransform->InitTransformation(transform->GetRangeMin(), transform->GetRangeMax(),
                                     transform->GetIncrementValue());
    transform.reset(newTransform);
    Invalidate(FALSE);
}

void WCmnUISliderCtrl::SetCtrlValue(double value) {
    // During a drag, the thumb belongs to the user, so a value from the program is only noted
    // here. EndDrag applies it if the user has not moved the thumb, and drops it otherwise. No
    // notification is sent, so the program can call this from a handler without starting a loop.
    valueFromProgram = value;
    if (!isDragging) buddy->SetCtrlValue(value), Invalidate(FALSE);
}
double WCmnUISliderCtrl::GetCtrlValue() { return buddy->GetCtrlValue(); }
bool WCmnUISliderCtrl::IsAmbiguous() { return buddy->IsAmbiguous(); }
void WCmnUISliderCtrl::SetAmbiguous(bool on) {
    isProgramValueAmbiguous = on;
    if (!isDragging) buddy->SetAmbiguous(on), Invalidate(FALSE);
}
HWND WCmnUISliderCtrl::GetBuddyWnd() { return buddy->GetBuddyWnd(); }
void WCmnUISliderCtrl::SetFocusToBuddy() { buddy->SetFocusToBuddy(); }
void WCmnUISliderCtrl::SelectBuddyContent() { buddy->SelectBuddyContent(); }

void WCmnUISliderCtrl::SLN_ThumbTrack() {}
void WCmnUISliderCtrl::SLN_ThumbPosition() {}
void WCmnUISliderCtrl::SLN_ChangeValueNotification() {}

void WCmnUISliderCtrl::PositionBuddyEdit(HWND editWindow, const CRect& area, UINT flags) {
    ::SetWindowPos(editWindow, nullptr, area.left, area.top, area.Width(), area.Height(),
                   flags | SWP_NOZORDER);
}

void WCmnUISliderCtrl::FillBackground(CDC& dc, const CRect& rect) {
    dc.FillSolidRect(rect, TmsControls::SchemeColorRef(Glazier::Color_Base));
}

// Geometry

int WCmnUISliderCtrl::GetWidthBesideTrack() const {
    // The counterpart of TrackRect: with unscaled lengths and a field 50 wide, this gives 14 + 50
    // + 6 = 70, so a slider 200 wide has a track of 130.
    const int ends = 2 * TmsControls::ScaledLength(m_hWnd, thumbReach);
    return edit->m_hWnd ? ends + GetEditWidth() + TmsControls::ScaledLength(m_hWnd, editGap) : ends;
}

// Wide enough for the longest number of the range.
int WCmnUISliderCtrl::GetEditWidth() const {
    const auto font = reinterpret_cast<HFONT>(edit->SendMessage(WM_GETFONT));
    int text = 0;
    // Both ends are measured because the minimum can have the longer text, as with -100 to 50.
    for (const double end : {transform->GetRangeMin(), transform->GetRangeMax()})
        text = std::max(text, TmsControls::TextWidth(font, edit->Format(end).AsView()));
    return std::max(TmsControls::ScaledLength(m_hWnd, editWidth),
                    text + TmsControls::ScaledLength(m_hWnd, editMargins));
}

void WCmnUISliderCtrl::PlaceEdit() {
    if (!edit->m_hWnd) return;
    CRect area;
    GetClientRect(area);
    const int width = std::min<int>(GetEditWidth(), area.Width());
    if (styles & SLS_EDITLEFT)
        area.right = area.left + width;
    else
        area.left = area.right - width;
    // TrackRect reads the place of this window, so the field has to be moved before the slider is
    // painted or its track is measured.
    PositionBuddyEdit(edit->m_hWnd, area, SWP_NOACTIVATE);
}

CRect WCmnUISliderCtrl::TrackRect() const {
    CRect rect;
    GetClientRect(rect);
    const int gap = TmsControls::ScaledLength(m_hWnd, editGap),
              half = TmsControls::ScaledLength(m_hWnd, thumbReach);
    // Takes the place that the field really has, not a calculated one. With a client area 200 wide
    // and the field from 150 to 200, the right end moves to 144; after the reach of the thumb is
    // taken off both ends, the track goes from 7 to 137.
    if (edit->m_hWnd) {
        CRect place;
        edit->GetWindowRect(place);
        ScreenToClient(static_cast<RECT*>(place));
        if (styles & SLS_EDITLEFT)
            rect.left = place.right + gap;
        else
            rect.right = place.left - gap;
    }
    IsVertical() ? rect.DeflateRect(0, half) : rect.DeflateRect(half, 0);
    return rect;
}

// The place of the thumb from 0 to 1, independent of the size of the track and of sliderRange.
double WCmnUISliderCtrl::GetThumbFraction() const {
    return transform->GetLinearValue(buddy->GetCtrlValue()) / transform->GetSliderRange();
}

CRect WCmnUISliderCtrl::ThumbRect() const {
    const CRect track = TrackRect();
    // This half size must agree with thumbReach, by which TrackRect shortens the track; a larger
    // thumb would be cut off at both ends.
    const int half = TmsControls::ScaledLength(m_hWnd, 7);
    // A vertical slider has its minimum at the bottom, so the distance is subtracted there. On a
    // horizontal track from 7 to 137, the fraction 0.5 gives 7 + 65 = 72, and the thumb goes from
    // 65 to 79.
    const CPoint middle =
        IsVertical()
            ? CPoint(track.CenterPoint().x, track.bottom - std::lround(GetThumbFraction() * track.Height()))
            : CPoint(track.left + std::lround(GetThumbFraction() * track.Width()), track.CenterPoint().y);
    return {middle.x - half, middle.y - half, middle.x + half, middle.y + half};
}

// Painting

void WCmnUISliderCtrl::PaintTicks(CDC& dc, const CRect& track) {
    const double min = transform->GetRangeMin(), max = transform->GetRangeMax();
    const int line = TmsControls::ScaledLength(m_hWnd, 1), offset = TmsControls::ScaledLength(m_hWnd, 9);
    const CPoint middle = track.CenterPoint();
    const int trackLength = IsVertical() ? track.Height() : track.Width();
    const auto paint = [&](double frequency, int length) {
        // The number of intervals, which need not be whole. Ticks are left out if not even one
        // interval fits, or if they would be closer together than two line widths: a track of 130
        // with lines of 1 takes at most 65 intervals.
        const double count = frequency > 0 ? (max - min) / frequency : 0;
        if (count < 1 || count > trackLength / (2.0 * line)) return;
        // The small addition makes up for rounding errors: 0.3 / 0.1 is slightly less than 3 in
        // floating point, and the last tick would be missing.
        for (int i = 0; i <= static_cast<int>(count + 1e-9); ++i) {
            // Equidistant ticks ignore the transformation and divide the track evenly. Otherwise
            // each tick stands where the thumb would be for its value, so a logarithmic slider
            // shows uneven gaps.
            const double part = equidistantTicks ? i / count
                                                 : transform->GetLinearValue(min + i * frequency) /
                                                       transform->GetSliderRange();
            const int at = static_cast<int>(std::lround(part * trackLength));
            const COLORREF color = TmsControls::SchemeColorRef(Glazier::Color_FieldBorder);
            IsVertical() ? dc.FillSolidRect(middle.x + offset, track.bottom - at, length, line, color)
                         : dc.FillSolidRect(track.left + at, middle.y + offset, line, length, color);
        }
    };
    // The ticks start below the center, or to the right of it on a vertical slider. With unscaled
    // lengths they need a track at least 2 * (9 + 2) = 22 across, and a narrower slider shows
    // none.
    if ((IsVertical() ? track.Width() : track.Height()) < 2 * (offset + 2 * line)) return;
    paint(minorTicks, 2 * line);
    // Painted second, so that the longer line covers the minor tick at the same place.
    paint(majorTicks, 4 * line);
}

void WCmnUISliderCtrl::Paint(CDC& dc) {
    CRect client;
    GetClientRect(client);
    // The whole client area has to be filled here, because WM_ERASEBKGND paints nothing.
    FillBackground(dc, client);
    const CRect track = TrackRect();
    if (track.IsRectEmpty()) return;
    const Glazier::IMetrics& metrics = Glazier::Metrics(this);
    WGlazier glazier(metrics);
    const unsigned state = (IsWindowEnabled() ? 0u : Glazier::State_Disabled) |
                           (isHot ? Glazier::State_Hot : 0u) | (isDragging ? Glazier::State_Pressed : 0u) |
                           (TmsControls::ShowsFocus(m_hWnd) ? Glazier::State_Focused : 0u);
    PaintTicks(dc, track);
    Framework::IImageDelayedPtr* const trackImage = appearance->GetTrackImage();
    if (Framework::IImage* const image = trackImage ? trackImage->GetIImage() : nullptr) {
        CRect place = track;
        const int height = std::min<int>(track.Height(), metrics.ScaleV(10));
        place.top = track.CenterPoint().y - height / 2, place.bottom = place.top + height;
        image->Draw(Framework::DCXCDC(&dc), place, metrics, Framework::IImage::Fill,
                    Framework::IImage::Picture);
    } else {
        // An ambiguous value has no place on the track: the track is drawn with the fraction 0,
        // and the thumb is left out below.
        glazier.DrawSliderTrack(dc.m_hDC, track, IsVertical(), IsAmbiguous() ? 0 : GetThumbFraction(), state);
    }
    if (!IsAmbiguous()) glazier.DrawSliderThumb(dc.m_hDC, ThumbRect(), IsVertical(), state);
}

// Input

LRESULT WCmnUISliderCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    switch (message) {
        case WM_GETDLGCODE:
            // Claims the arrow and paging keys, which a dialog would otherwise use to move the
            // focus.
            return DLGC_WANTARROWS | DLGC_WANTCHARS | Keys_Arrows | Keys_Paging;
        case WM_ERASEBKGND:
            return 1;
        case WM_PAINT: {
            CPaintDC dc(this);
            Paint(dc);
            return 0;
        }
        case WM_PRINTCLIENT: {  // paints the background behind the round corners of the number field
            AfxBorrowedDC dc(reinterpret_cast<HDC>(wParam));
            Paint(*static_cast<CDC*>(dc));
            return 0;
        }
        case WM_SIZE:
            // The field is placed first, since the track and the thumb follow from its position.
            PlaceEdit();
            Invalidate(FALSE);
            return 0;
        case WM_ENABLE:
            // Disabling a parent window does not change the state of its child, so the field is
            // told separately.
            if (edit->m_hWnd) edit->EnableWindow(static_cast<BOOL>(wParam));
            Invalidate(FALSE);
            break;
        case WM_SETFONT:
            if (edit->m_hWnd) edit->SendMessage(message, wParam, lParam);
            break;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
        case WM_UPDATEUISTATE:
            Invalidate(FALSE);
            break;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            OnPress(point);
            return 0;
        case WM_MOUSEMOVE: {
            if (isDragging) {
                CPoint place;
                GetCursorPos(&place);
                if (!(wParam & MK_LBUTTON))
                    EndDrag();  // the slider has missed the release of the button
                else if (std::exchange(dragPlace, place) != place)
                    OnDrag(point);  // the pointer itself has moved, not only the slider under it
                return 0;
            }
            const bool isOver = ThumbRect().PtInRect(point);
            if (std::exchange(isHot, isOver) != isOver) Invalidate(FALSE);
            // Windows sends WM_MOUSELEAVE only once for each request, so every move without a drag
            // asks for it again.
            TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = m_hWnd};
            TrackMouseEvent(&request);
            break;
        }
        case WM_MOUSELEAVE:
            isHot = false;
            Invalidate(FALSE);
            break;
        case WM_LBUTTONUP:
        // An interruption, for example by a dialog or a shortcut, ends the drag as if the button had been
        // released.
        case WM_CANCELMODE:
        case WM_FINISHINPUT:
        case WM_CAPTURECHANGED:
            EndDrag();
            return 0;
        case WM_MOUSEWHEEL: {
            const HWND focus = ::GetFocus();
            if (TakesFocus() && focus != m_hWnd && !::IsChild(m_hWnd, focus))
                break;  // without the focus, the slider leaves the wheel to its parent
            const int steps = TmsWindows::CountWheelSteps(wheelRemainder, GET_WHEEL_DELTA_WPARAM(wParam));
            if (steps) StepBy(steps * lineSize);
            return 0;
        }
        case WM_KEYDOWN:
            if (OnKeyDown(static_cast<UINT>(wParam))) return 0;
            break;
        default:
            break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

void WCmnUISliderCtrl::OnPress(CPoint point) {
    // SetFocus below takes the focus from another control, whose handlers can destroy this slider.
    const Alive alive(this);
    dragPlace = point;  // the position of the press; the pointer may have moved since
    ClientToScreen(&dragPlace);
    if (TakesFocus() && ::GetFocus() != m_hWnd) SetFocus();
    // The change of focus may have opened a message box, and the button was released there.
    if (!alive || !m_hWnd || GetKeyState(VK_LBUTTON) >= 0) return;
    const CRect thumb = ThumbRect();
    const CPoint middle = thumb.CenterPoint();
    const bool isOnThumb = !IsAmbiguous() && thumb.PtInRect(point);
    // The distance from the pointer to the middle of the thumb, which OnDrag adds again so that
    // the thumb does not jump when it is gripped off center. A press at 75 on a thumb with its
    // middle at 72 gives -3.
    grip = !isOnThumb ? 0 : IsVertical() ? middle.y - point.y : middle.x - point.x;
    isDragging = true;
    hasMoved = false;
    // Both start with the present value: CancelDrag returns to dragStart, while valueFromProgram
    // can be replaced by SetCtrlValue during the drag and is used by EndDrag if the thumb has not
    // moved.
    valueFromProgram = dragStart = buddy->GetCtrlValue();
    isProgramValueAmbiguous = wasAmbiguous = buddy->IsAmbiguous();
    SetCapture();
    escape.Start([this] {
        // OnEscape can close and destroy the slider, so OnThumbUp follows only if it still exists.
        // EndDrag makes the same call, so that the end of the drag is reported either way.
        const Alive stays(this);
        OnEscape();
        if (stays) OnThumbUp();
    });
    Invalidate(FALSE);
    if (!isOnThumb) OnDrag(point);  // the thumb jumps to the pointer
}

void WCmnUISliderCtrl::OnDrag(CPoint point) {
    const CRect track = TrackRect();
    // At least 1, so that a slider too small for a track does not cause a division by zero.
    const double length = std::max(IsVertical() ? track.Height() : track.Width(), 1);
    // Measured from the end with the minimum. On a track from 7 to 137, a pointer at 72 with a
    // grip of 0 gives 65 / 130 = 0.5, and a linear range of 0 to 100 then gives 50.
    const double distance = IsVertical() ? track.bottom - point.y - grip : point.x + grip - track.left;
    if (SetByUser(transform->GetMappedValue(distance / length * transform->GetSliderRange())))
        SLN_ThumbTrack();
}

void WCmnUISliderCtrl::EndDrag() {
    // The flag is cleared first because ReleaseCapture sends WM_CAPTURECHANGED at once, which
    // calls this method again; the second call must do nothing. It also lets SetCtrlValue below
    // reach the buddy.
    if (!std::exchange(isDragging, false)) return;
    escape.Stop();
    const Alive alive(this);
    Invalidate(FALSE);
    if (::GetCapture() == m_hWnd) ReleaseCapture();
    if (!alive) return;
    if (!hasMoved) SetCtrlValue(valueFromProgram), SetAmbiguous(isProgramValueAmbiguous);
    // The order is position, changed value, button released. These calls are also made if the
    // thumb has not moved.
    SLN_ThumbPosition();
    if (alive) SLN_ChangeValueNotification();
    if (alive) OnThumbUp();
}

// Restores the value from before the drag, and reports it like a move of the thumb, so that a preview shows
// it again.
void WCmnUISliderCtrl::CancelDrag() {
    // As in EndDrag, the flag has to be cleared before the capture is released, or EndDrag would
    // run and report the dragged value as final.
    if (!std::exchange(isDragging, false)) return;
    escape.Stop();
    const Alive alive(this);
    if (::GetCapture() == m_hWnd) ReleaseCapture();
    if (!alive) return;
    SetCtrlValue(dragStart);
    SetAmbiguous(wasAmbiguous);
    SLN_ThumbTrack();
}

bool WCmnUISliderCtrl::SetByUser(double value) {
    const double min = transform->GetRangeMin(), max = transform->GetRangeMax();
    if (const double step = transform->GetIncrementValue(); step > 0) {
        // Steps are counted from the minimum, not from zero: with a minimum of 1 and steps of 5,
        // the values are 1, 6, 11 and so on.
        const double distance = std::round((value - min) / step) * step;
        const double nearestStep = UNITRoundOff(min + distance, std::max(std::abs(min), std::abs(distance)));
        // The maximum can be reached even if it is between two steps.
        value = std::abs(max - value) < std::abs(nearestStep - value) ? max : nearestStep;
    }
    // std::clamp needs a lower limit that is not above the upper one; if max is below min, the
    // result is min.
    value = std::clamp(value, min, std::max(min, max));
    // An ambiguous value counts as changed even if the number is the same, because the user has
    // now settled on it.
    if (value == buddy->GetCtrlValue() && !buddy->IsAmbiguous()) return false;
    hasMoved = true;
    buddy->SetAmbiguous(false);
    buddy->SetCtrlValue(value);
    Invalidate(FALSE);
    return true;
}

void WCmnUISliderCtrl::StepBy(double amount) {
    const Alive alive(this);
    edit->AcceptText();  // steps start from the typed number
    // SetByUser rounds the sum to the increment, so a small step can have no effect: with an
    // increment of 5, a minimum of 0 and a distant maximum, 10 + 2 goes back to 10. A notification
    // is sent only for a real change.
    if (alive && SetByUser(buddy->GetCtrlValue() + amount)) SLN_ChangeValueNotification();
}

bool WCmnUISliderCtrl::OnKeyDown(UINT key) {
    // A page is the distance of the major ticks, or a fifth of the range if that distance does not
    // fit into it, but at least one line. With a range of 100, major ticks of 25 give 25 and major
    // ticks of 200 give 20.
    const double range = transform->GetRangeMax() - transform->GetRangeMin(),
                 page = std::max(majorTicks < range ? majorTicks : range / 5, lineSize);
    switch (key) {
        case VK_LEFT:
        case VK_DOWN:
            StepBy(-lineSize);
            return true;
        case VK_RIGHT:
        case VK_UP:
            StepBy(lineSize);
            return true;
        case VK_NEXT:
            StepBy(-page);
            return true;
        case VK_PRIOR:
            StepBy(page);
            return true;
        case VK_HOME:
            // A step by the whole range reaches the end from any value within it, because
            // SetByUser limits the result.
            StepBy(-range);
            return true;
        case VK_END:
            StepBy(range);
            return true;
        default:
            return false;
    }
}

// The number field

WCmnUISliderBuddyEdit::WCmnUISliderBuddyEdit(WCmnUISliderCtrl& slider) : slider(slider) { buddy = &slider; }

void WCmnUISliderBuddyEdit::SetDecimalPlaces(UINT newDecimals) { decimals = newDecimals, ShowNewValue(); }

void WCmnUISliderBuddyEdit::ShowNewValue() {
    // A new value does not overwrite a text that the user is typing; the text is replaced once it
    // has been accepted or rejected.
    if (!IsBeingTyped())
        ShowValue();
    else if (shownValue)
        shownValue = value;  // ReadText returns this value if the user undoes the typing
}

void WCmnUISliderBuddyEdit::ShowValue() {
    if (!m_hWnd) return;
    if (IsHalfTyped(value)) return KeepText(Format(value));
    // Remembers the exact number behind the text, which may show fewer decimals. Null means that
    // the field is empty because the value is ambiguous.
    shownValue = ambiguous ? std::nullopt : std::optional(value);
    ReplaceText(ambiguous ? TmsStringT<wchar_t>() : Format(value));
}
TmsStringT<wchar_t> WCmnUISliderBuddyEdit::Format(double number) const {
    // Limited to 15 places, about the precision of a double.
    const int places = static_cast<int>(std::min(decimals, 15u));
    return UNITConvToUnitAndStringEx(number, TmsUnit_Plain, 0, places, false);
}

void WCmnUISliderBuddyEdit::SetCtrlValue(double newValue) { value = newValue, ShowNewValue(); }
double WCmnUISliderBuddyEdit::GetCtrlValue() { return value; }
bool WCmnUISliderBuddyEdit::IsAmbiguous() { return ambiguous; }
void WCmnUISliderBuddyEdit::SetAmbiguous(bool on) {
    if (std::exchange(ambiguous, on) != on) ShowNewValue();
}
HWND WCmnUISliderBuddyEdit::GetBuddyWnd() { return m_hWnd; }
// Without a window of its own, the field passes the focus on to the slider.
void WCmnUISliderBuddyEdit::SetFocusToBuddy() { m_hWnd ? SetFocus() : slider.SetFocus(); }
void WCmnUISliderBuddyEdit::SelectBuddyContent() {
    if (m_hWnd) SetSel(0, -1);
}

LRESULT WCmnUISliderBuddyEdit::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_KEYDOWN && wParam == VK_RETURN) {
        AcceptText();
        return 0;
    }
    if (message == WM_KEYDOWN && (wParam == VK_UP || wParam == VK_DOWN)) {
        // StepBy first accepts the typed number and then steps from it, so typing 12 and pressing
        // the up key with a line size of 1 leads to 13 if range and increment allow it.
        slider.StepBy(wParam == VK_UP ? slider.lineSize : -slider.lineSize);
        return 0;
    }
    const Alive alive(this);
    const LRESULT result = WNumberEdit::WindowProc(message, wParam, lParam);
    // Leaving the field accepts the text, after the base class has handled the message, which may
    // have destroyed the field.
    if (message == WM_KILLFOCUS && alive) AcceptText();
    return result;
}

std::optional<double> WCmnUISliderBuddyEdit::ReadText() const {
    // An untouched text gives the exact value, not the rounded one: 0.3333 shown as 0.33 stays
    // 0.3333.
    if (!IsEdited()) return shownValue.value_or(value);
    const std::optional<double> number = ReadNumber(*WUnit::GetDefaultWUnit(), TmsUnit_Plain, 0);
    if (!number) return std::nullopt;
    // A positive `max` replaces the maximum of the slider for typed numbers. With a range of 0 to
    // 100 and a `max` of 200, the user can type 150, and the thumb then stands at the end of the
    // track.
    const double least = slider.transform->GetRangeMin(),
                 most = max > 0 ? max : slider.transform->GetRangeMax();
    return std::clamp(*number, least, std::max(least, most));
}

void WCmnUISliderBuddyEdit::AcceptText() {
    if (!m_hWnd || !GetModify()) return;
    const std::optional<double> typed = ReadText();
    // An unreadable text, or one that brings no new value, is replaced by the present value
    // without a notification.
    if (!typed || !MustBeAccepted(*typed, value)) return ShowValue();
    ambiguous = false;
    value = *typed;
    ShowValue();
    RecordAcceptedText();
    slider.Invalidate(FALSE);
    // Comes last, because the program's handler may destroy the slider and this field; StepBy
    // checks for that after the call.
    slider.SLN_ChangeValueNotification();
}

// The spin edit with a slider in a pop-up

class WCmnUIPopUpSliderSpinnerCtrl::PopUp : public CWnd {
public:
    // The slider object lives as long as the pop-up object, but its window is created by each Open
    // and destroyed with the pop-up's window by each Close. It gets no value object and no style
    // for a number field, so its own field holds the value without being visible.
    PopUp(WCmnUIPopUpSliderSpinnerCtrl& spin, WICmnUISliderTransform* transform,
          WCmnUISliderAppearance* appearance)
        : spin(spin), slider(*this, transform, appearance) {}
    ~PopUp() override { Close(); }

    void Close() {
        watch.Stop();
        if (m_hWnd) DestroyWindow();
    }
    void CancelDrag() { slider.CancelDrag(); }
    void Cancel() {
        const Alive alive(this);
        // The drag is undone while the slider still has its window, so the field gets its earlier
        // value back before the pop-up closes.
        CancelDrag();
        if (alive) Close();
    }
    CRect GetPopUpRect() const {
        const bool isVertical = (spin.popUpStyle & SLS_VERTICAL) != 0;
        const Glazier::IMetrics& metrics = Glazier::Metrics(&spin);
        CRect field, place;
        spin.GetWindowRect(field);
        // At least 140 wide before scaling, or as wide as the field if that is wider.
        CSize size(std::max<int>(field.Width(), metrics.ScaleH(140)), metrics.ScaleV(32));
        if (isVertical) size = {metrics.ScaleH(32), metrics.ScaleV(140)};
        const CPoint corner(field.left, field.bottom);
        // The field is passed as the area to keep free, so the pop-up goes to another side of it
        // if there is no room below.
        CalculatePopupWindowPosition(&corner, &size, TPM_VERTICAL, field, place);
        return place;
    }
    CRect GetSliderRect(const CRect& place) const {
        const int border = Glazier::Metrics(&spin).ScaleH(1);
        CRect inside(CPoint(), place.Size());
        // Leaves a margin in which the background of the pop-up stays visible as its frame.
        inside.DeflateRect(border, border);
        return inside;
    }
    void MoveToField() {
        if (!m_hWnd) return;
        const CRect place = GetPopUpRect();
        MoveWindow(place);
        slider.MoveWindow(GetSliderRect(place));
    }
    void Open() {
        const bool isVertical = (spin.popUpStyle & SLS_VERTICAL) != 0;
        const CRect place = GetPopUpRect();
        // The pop-up must not become active: the field would lose the focus, and its WM_KILLFOCUS
        // closes the pop-up. WM_MOUSEACTIVATE and TakesFocus below serve the same rule.
        if (!CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST,
                      AfxRegisterWndClass(CS_SAVEBITS | CS_DROPSHADOW), L"", WS_POPUP, place, &spin, 0))
            return;
        slider.Create(WS_VISIBLE | SLS_BASE | (isVertical ? SLS_VERTICAL : 0), GetSliderRect(place), this, 1);
        // The thumb moves in steps of the last decimal place that the field can show, but not finer than
        // 0.000001.
        slider.SetIncrementValue(std::pow(10.0, -std::min(spin.GetDecimalPlaces(), 6)));
        slider.SetLineSize(spin.GetIncrement());
        slider.SetTickFreq(spin.minorTicks, spin.majorTicks, 0);
        // Range and value are set while the pop-up is still hidden, so it appears with the thumb
        // in the right place.
        ShowFieldValue();
        SetWindowPos(&wndTopMost, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
        watch.Start([this](HWND pressed) { return IsPartOfControl(pressed); }, [this] { Close(); });
    }
    bool IsPartOfControl(HWND pointed) const {
        // The field counts as a part, so a press on its button reaches TogglePopUp with the slider
        // still open and closes it; otherwise the button would open it again.
        return pointed == m_hWnd || ::IsChild(m_hWnd, pointed) || pointed == spin.m_hWnd;
    }
    // The field keeps the focus and passes its keys on to the slider here.
    void MoveThumb(WPARAM key) { slider.SendMessage(WM_KEYDOWN, key); }
    // Shows the number of the field, which can also change while the slider is open.
    void ShowFieldValue() {
        if (!m_hWnd) return;
        slider.SetRangeMin(spin.GetMin());
        slider.SetRangeMax(spin.GetMax());
        slider.SetCtrlValue(spin.GetCtrlValue());
        slider.SetAmbiguous(spin.IsAmbiguous());
    }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_MOUSEACTIVATE) return MA_NOACTIVATE;
        if (message == WM_ERASEBKGND) {
            CRect rect;
            GetClientRect(rect);
            AfxBorrowedDC dc(reinterpret_cast<HDC>(wParam));
            static_cast<CDC*>(dc)->FillSolidRect(rect,
                                                 TmsControls::SchemeColorRef(Glazier::Color_FieldBorder));
            return 1;
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }

private:
    class Slider : public WCmnUISliderCtrl {
    public:
        Slider(PopUp& popUp, WICmnUISliderTransform* transform, WCmnUISliderAppearance* appearance)
            : WCmnUISliderCtrl(nullptr, transform, appearance), popUp(popUp) {}
        void SLN_ThumbTrack() override {
            ShowInField();
            popUp.spin.OnSCNSpinning();
        }
        void SLN_ChangeValueNotification() override {
            ShowInField();
            popUp.spin.OnSCNChanged();
        }

    private:
        void ShowInField() {
            const double value = GetCtrlValue();  // read first, because SetAmbiguous can reset the slider
            popUp.spin.SetAmbiguous(IsAmbiguous());
            popUp.spin.SetCtrlValue(value);
            popUp.spin.CancelChanges();  // replaces a typed text by the value of the thumb
        }
        bool TakesFocus() const override { return false; }  // the focus stays in the field
        // Takes the same way as Esc in the field, whose handler cancels the drag and closes the
        // pop-up.
        void OnEscape() override { popUp.spin.SendMessage(WM_KEYDOWN, VK_ESCAPE); }
        PopUp& popUp;
    };

    WCmnUIPopUpSliderSpinnerCtrl& spin;
    Slider slider;
    TmsControls::DropDownWatch watch;
};

WCmnUIPopUpSliderSpinnerCtrl::WCmnUIPopUpSliderSpinnerCtrl(WICmnUISliderTransform* transform,
                                                           WCmnUISliderAppearance* appearance)
    : popUp(std::make_unique<PopUp>(*this, transform, appearance)) {}
WCmnUIPopUpSliderSpinnerCtrl::~WCmnUIPopUpSliderSpinnerCtrl() {
    // Sets `popUp` to null before the pop-up is destroyed, because closing the pop-up sends messages to this
    // object.
    popUp.reset();
}

void WCmnUIPopUpSliderSpinnerCtrl::SetTickFreq(double minor, double major) {
    minorTicks = minor, majorTicks = major;
}
void WCmnUIPopUpSliderSpinnerCtrl::GetTickFreq(double& minor, double& major) const {
    minor = minorTicks, major = majorTicks;
}
void WCmnUIPopUpSliderSpinnerCtrl::SetPopUpStyle(DWORD style) { popUpStyle = style; }

// SetCtrlValue and GetCtrlValue both use the present unit of the field, so the slider can read a
// number and write it back without converting it.
void WCmnUIPopUpSliderSpinnerCtrl::SetCtrlValue(double value) { SetValue(value, GetUnit()); }
double WCmnUIPopUpSliderSpinnerCtrl::GetCtrlValue() { return GetValue(GetUnit()); }
bool WCmnUIPopUpSliderSpinnerCtrl::IsAmbiguous() { return WSpinBase::IsAmbiguous(); }
void WCmnUIPopUpSliderSpinnerCtrl::SetAmbiguous(bool on) { WUnitSpinBase::SetAmbiguous(on); }
HWND WCmnUIPopUpSliderSpinnerCtrl::GetBuddyWnd() { return m_hWnd; }
void WCmnUIPopUpSliderSpinnerCtrl::SetFocusToBuddy() { SetFocus(); }
void WCmnUIPopUpSliderSpinnerCtrl::SelectBuddyContent() { SetSel(0, -1); }

void WCmnUIPopUpSliderSpinnerCtrl::ShowValue() {
    WSpinCtrl::ShowValue();
    // A move of the thumb changes the field, which leads back to the slider here. The circle ends
    // there, because the slider's setters send no notification, and during a drag they only note
    // the value.
    if (popUp) popUp->ShowFieldValue();
}

int WCmnUIPopUpSliderSpinnerCtrl::GetWidthBesideArrows() const {
    return TmsControls::ScaledLength(m_hWnd, 14);
}

CRect WCmnUIPopUpSliderSpinnerCtrl::ButtonRect() const {
    CRect rect;
    GetClientRect(rect);
    const int frame = TmsControls::ScaledLength(m_hWnd, 1);
    rect.DeflateRect(frame, frame);
    // The button lies directly left of the arrows, inside the frame. With unscaled lengths, a
    // width of 100 and arrows of 16, it goes from 69 to 83.
    rect.right -= ArrowsWidth();
    rect.left = rect.right - GetWidthBesideArrows();
    return rect;
}

LRESULT WCmnUIPopUpSliderSpinnerCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case TmsControls::WM_PAINTDECORATION: {
            // The base class paints first, so that the glyph lies on top of its decoration.
            const LRESULT result = WSpinCtrl::WindowProc(message, wParam, lParam);
            const CRect button = ButtonRect();
            const int side = TmsControls::ScaledLength(m_hWnd, 8);
            const CPoint middle = button.CenterPoint();
            const CRect glyph(CPoint(middle.x - side / 2, middle.y - side / 2), CSize(side, side));
            WGlazier(Glazier::Metrics(this))
                .DrawGlyph(reinterpret_cast<HDC>(wParam), glyph, Glazier::Glyph_Down,
                           Glazier::SchemeColorAt(IsWindowEnabled() ? Glazier::Color_TabText
                                                                    : Glazier::Color_DisabledText));
            return result;
        }
        case WM_SETCURSOR: {
            CPoint pointer;
            GetCursorPos(&pointer);
            ScreenToClient(&pointer);
            // Only the button gets the arrow pointer; elsewhere the base class chooses it.
            if (!ButtonRect().PtInRect(pointer)) break;
            SetCursor(LoadCursorW(nullptr, IDC_ARROW));
            return TRUE;
        }
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: {
            if (!ButtonRect().PtInRect(CPoint(lParam))) break;
            const Alive alive(this);
            // The field needs the focus while the slider is open, since it handles the keys and
            // closes the pop-up when it loses the focus. Taking the focus can run other code,
            // hence the checks of Alive and of the button below.
            if (::GetFocus() != m_hWnd) SetFocus();
            if (alive && GetKeyState(VK_LBUTTON) < 0) TogglePopUp();
            return 0;
        }
        case WM_GETDLGCODE:
            if (!popUp->m_hWnd) break;
            // While the slider is open, Enter and Esc belong to it; a dialog would otherwise use
            // them for its default and cancel buttons.
            return WSpinCtrl::WindowProc(message, wParam, lParam) | Keys_Return | Keys_Escape;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            if (TogglesList(wParam)) {
                TogglePopUp();
                return 0;
            }
            if (wParam == VK_ESCAPE && popUp->m_hWnd) {
                const Alive alive(this);
                // Esc reports the end before the pop-up is cancelled, whereas Enter below closes
                // the pop-up and accepts the typed text first.
                OnSliderEnded(false);
                if (alive) popUp->Cancel();
                if (alive) OnSpinUp(0);  // as if the mouse button had been released
                return 1;                // 1: the key was used
            }
            // The key codes from VK_PRIOR to VK_DOWN are consecutive and cover paging, End, Home
            // and the arrows. They move the thumb only while the text is unedited; after that,
            // they work in the text.
            if (wParam >= VK_PRIOR && wParam <= VK_DOWN && popUp->m_hWnd && !IsEdited()) {
                popUp->MoveThumb(wParam);
                return 0;
            }
            if (wParam == VK_RETURN && popUp->m_hWnd) {
                const Alive alive(this);
                popUp->Close();
                if (alive) FinishTyping();
                if (alive) OnSliderEnded(true);
                if (alive) OnSpinUp(0);
                return 1;
            }
            break;
        // While the slider is open, the wheel works only over the field and the slider.
        case WM_MOUSEWHEEL:
            if (popUp->m_hWnd && !popUp->IsPartOfControl(::WindowFromPoint(CPoint(lParam)))) return 0;
            break;
        case WM_SIZE:  // the scale of the display may have changed while the slider is open
            if (popUp) popUp->MoveToField();
            break;
        case WM_KILLFOCUS:
        case WM_DESTROY:
            // `popUp` is null while the destructor runs, and these messages can still arrive then.
            if (popUp) popUp->Close();
            break;
        default:
            break;
    }
    return WSpinCtrl::WindowProc(message, wParam, lParam);
}

bool WCmnUIPopUpSliderSpinnerCtrl::CancelPress() {
    const Alive alive(this);
    popUp->CancelDrag();
    // Undoing the drag notifies the program, which may destroy this control; the base class is
    // called only if it still exists.
    return alive && WSpinCtrl::CancelPress();
}

void WCmnUIPopUpSliderSpinnerCtrl::TogglePopUp() {
    if (popUp->m_hWnd) return popUp->Close();
    const Alive alive(this);
    FinishTyping();  // the slider starts from the typed number
    // Accepting the typed number can run handlers that destroy the object or only its window, so
    // both are checked.
    if (alive && m_hWnd) popUp->Open();
}
