/*
 * Translates between bound numbers of type double and the int positions of a native scroll bar.
 * OnRangeChanged computes the limits and the scale on which MoveTo, ToPosition and FromPosition
 * depend, so it has to run before them. OnScroll moves the thumb and stores the result in
 * trackingPos during a drag, otherwise in value. SB_ENDSCROLL then writes what is pending.
 */
#include "controls/grids/Scrollbar.h"

#include "platform/windows/desktop.h"

#include <algorithm>
#include <cmath>
#include <utility>

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_Scrollbar>> scrollbar_factoryfactory(L"scrollbar");

// Truncates to a whole number. NaN becomes 0. The result is limited to a range in which a double can
// represent every whole number.
double Whole(double number) {
    constexpr double most = 1e15;
    // Only NaN differs from itself, and clamp would pass it on. Truncation goes toward zero: -2.7
    // becomes -2.
    return number == number ? std::trunc(std::clamp(number, -most, most)) : 0;
}

}  // namespace

WCmnUI_Scrollbar::WCmnUI_Scrollbar(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      value(MakeDelegate<&WCmnUI_Scrollbar::OnValueChanged>(this)),
      rangeMin(MakeDelegate<&WCmnUI_Scrollbar::OnRangeChanged>(this)),
      rangeMax(MakeDelegate<&WCmnUI_Scrollbar::OnRangeChanged>(this)),
      increment(MakeDelegate<&WCmnUI_Scrollbar::OnRangeChanged>(this)),
      pageSize(MakeDelegate<&WCmnUI_Scrollbar::OnRangeChanged>(this)) {}

BindingMap WCmnUI_Scrollbar::GetBindingMap() {
    using Self = WCmnUI_Scrollbar;
    static const BindingMapDestructor map{
        Prop(L"increment", &Self::increment, 1.0),
        Prop(L"pageSize", &Self::pageSize, 10.0),
        Prop(L"rangeMin", &Self::rangeMin),
        Prop(L"rangeMax", &Self::rangeMax, 100.0),
        Prop(L"value", &Self::value),
        Prop(L"trackingPos", &Self::trackingPos),
        Prop(L"orientation", &Self::orientation, L"horizontal"),
    };
    return map;
}

int WCmnUI_Scrollbar::CreateItem(CWnd* parent) {
    SetForceRefresh(true);
    window = this;
    orientation.Update(true);
    const DWORD style = WS_CHILD | SBS_TOPALIGN | (IsVertical() ? SBS_VERT : SBS_HORZ);
    return Create(style, GetLayoutRect(), parent, GetCommandID()) ? WCmnUI_UIItem_Wnd::CreateItem(parent) : 0;
}

int WCmnUI_Scrollbar::EnableItem(int enable) {
    const int result = WCmnUI_UIItem_Wnd::EnableItem(enable);
    if (!result || !HasWindow()) return result;
    EnableScrollBar(enable ? ESB_ENABLE_BOTH : ESB_DISABLE_BOTH);
    OnRangeChanged();  // while disabled, the bar has ignored changes of its properties
    return result;
}

// The range of the native bar ends one page after rangeMax, otherwise the thumb could not reach rangeMax.
// Also reads the value again, which may have been outside the former range.
void WCmnUI_Scrollbar::OnRangeChanged() {
    if (!IsItemEnabled()) return;
    const double page = std::max(Whole(pageSize), 0.0);
    first = Whole(rangeMin);
    // Keeps last from falling below first, because clamp needs ordered limits: rangeMin 10 and
    // rangeMax 5 give 10 to 10.
    last = std::max(Whole(rangeMax), first);
    constexpr double most = 1 << 29;  // keeps sums in the native bar from overflowing
    const bool areValues = first >= -most && last + page <= most;
    origin = areValues ? 0 : first;
    // Rounds up so that the scaled range fits. A span of 2,000,000,000 including the page gives
    // ceil(3.73), so one position stands for 4. The lower limit of 1 prevents a division by zero
    // when the span and the page are 0.
    unit = areValues ? 1 : std::max(std::ceil((last - first + page) / most), 1.0);

    thumbValue = std::clamp(isThumbHeld ? thumbValue : Whole(value), first, last);
    const int pageLength = std::max(static_cast<int>(page / unit), 1);
    // With a range of 0 to 100 and a page of 10, nMax is 10 + 100 - 1 = 109, and the thumb stops
    // at 100. During a drag SIF_POS is left out, so that the thumb is not pulled away from the
    // mouse.
    SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | (isThumbHeld ? 0u : SIF_POS),
                    .nMin = ToPosition(first),
                    .nMax = pageLength + ToPosition(last) - 1,
                    .nPage = static_cast<UINT>(pageLength),
                    .nPos = ToPosition(thumbValue)};
    SetScrollInfo(&info);
}

void WCmnUI_Scrollbar::OnValueChanged() {
    if (IsItemEnabled() && !isThumbHeld) MoveTo(Whole(value));
}

// thumbValue stays exact even if positions are coarser. With a unit of 4, a step from 0 to 1
// leaves the native thumb in place, yet the next step starts from 1.
void WCmnUI_Scrollbar::MoveTo(double newValue) {
    thumbValue = std::clamp(newValue, first, last);
    SetScrollPos(ToPosition(thumbValue));
}

// The end position stands for last itself, which truncation could miss: with a unit of 4, a last
// of 1,999,999,990 has the position 499,999,997, which alone would give 1,999,999,988.
double WCmnUI_Scrollbar::FromPosition(int position) const {
    return position >= ToPosition(last) ? last : origin + position * unit;
}

// The position in the message has only 16 bits, so it is read from the window.
void WCmnUI_Scrollbar::OnScroll(unsigned code, unsigned) {
    SCROLLINFO info{};
    if (!GetScrollInfo(&info)) return;
    // A completed drag sends SB_THUMBPOSITION before SB_ENDSCROLL, and that clears isThumbHeld. If
    // it is still set at SB_ENDSCROLL, the drag was cancelled. The flag is cleared first, as
    // OnValueChanged would otherwise not move the thumb back.
    const bool isCancelled = std::exchange(isThumbHeld, code == SB_THUMBTRACK) && code == SB_ENDSCROLL;
    if (isCancelled) return OnValueChanged();
    switch (code) {
        case SB_LINEUP:
            MoveTo(thumbValue - Whole(increment));
            break;
        case SB_LINEDOWN:
            MoveTo(thumbValue + Whole(increment));
            break;
        case SB_PAGEUP:
            MoveTo(thumbValue - Whole(pageSize));
            break;
        case SB_PAGEDOWN:
            MoveTo(thumbValue + Whole(pageSize));
            break;
        case SB_THUMBTRACK:
            MoveTo(FromPosition(info.nTrackPos));
            break;
        default:
            break;
    }
    const Alive alive(this);
    if (code != SB_ENDSCROLL) return void((code == SB_THUMBTRACK ? trackingPos : value) = thumbValue);
    // Writes a pending `trackingPos` first, because a pending `value` must be written last.
    trackingPos.OnLostFocus();
    if (alive) WritePending();
}

Framework::LayoutProperties WCmnUI_Scrollbar::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    if (!IsItemVisible()) return {};
    Framework::LayoutProperties properties = WCmnUI_UIItem_Wnd::CalculateLayoutProperties(dock);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    if (IsVertical()) {
        // The system metric is in pixels of the system's DPI, so it is made logical before it is
        // scaled for this layout.
        properties.WidthAtMost(
            metrics.ScaleH(Glazier::IMetrics::SystemDpiPixelsToLogical(GetSystemMetrics(SM_CXVSCROLL))));
        properties.HeightAtLeast(metrics.ScaleV(100));
        properties.StretchVertically();
    } else {
        properties.WidthAtLeast(metrics.ScaleH(100));
        properties.HeightAtMost(
            metrics.ScaleV(Glazier::IMetrics::SystemDpiPixelsToLogical(GetSystemMetrics(SM_CYHSCROLL))));
        properties.StretchHorizontally();
    }
    return properties;
}
