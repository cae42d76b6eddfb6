#include "controls/grids/Scrollbar.h"

#include <algorithm>
#include <utility>

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_Scrollbar>> scrollbar_factoryfactory(L"scrollbar");

// Windows count in whole numbers. A quarter of their range leaves room for sums.
int ToScrollUnits(double number) {
    constexpr double most = 1 << 29;
    return number == number ? static_cast<int>(std::clamp(number, -most, most)) : 0;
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
    OnRangeChanged();  // a disabled one has followed nothing
    return result;
}

// The last position is that at which the page ends, so that it can be the greatest value. One that did not
// fit the former range may fit this one.
void WCmnUI_Scrollbar::OnRangeChanged() {
    if (!IsItemEnabled()) return;
    const int page = std::max(ToScrollUnits(pageSize), 0);
    SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | (isThumbHeld ? 0u : SIF_POS),
                    .nMin = ToScrollUnits(rangeMin),
                    .nMax = page + ToScrollUnits(rangeMax) - 1,
                    .nPage = static_cast<UINT>(page),
                    .nPos = ToScrollUnits(value)};
    SetScrollInfo(&info);
}

void WCmnUI_Scrollbar::OnValueChanged() {
    if (IsItemEnabled() && !isThumbHeld) SetScrollPos(ToScrollUnits(value));
}

// The position that comes along has 16 bits, the window's own 32.
void WCmnUI_Scrollbar::OnScroll(unsigned code, unsigned) {
    SCROLLINFO info{};
    if (!GetScrollInfo(&info)) return;
    const bool isCalledOff = std::exchange(isThumbHeld, code == SB_THUMBTRACK) && code == SB_ENDSCROLL;
    if (isCalledOff) return OnValueChanged();
    const int line = ToScrollUnits(increment), page = ToScrollUnits(pageSize);
    switch (code) {
        case SB_LINEUP:
            SetScrollPos(info.nPos - line);
            break;
        case SB_LINEDOWN:
            SetScrollPos(info.nPos + line);
            break;
        case SB_PAGEUP:
            SetScrollPos(info.nPos - page);
            break;
        case SB_PAGEDOWN:
            SetScrollPos(info.nPos + page);
            break;
        case SB_THUMBTRACK:
            SetScrollPos(info.nTrackPos);
            break;
        default:
            break;
    }
    GetScrollInfo(&info);
    const Alive alive(this);
    (code == SB_THUMBTRACK ? trackingPos : value) = static_cast<double>(info.nPos);
    if (!alive || code != SB_ENDSCROLL) return;
    trackingPos.OnLostFocus();  // the value comes last
    if (alive) WritePending();
}

Framework::LayoutProperties WCmnUI_Scrollbar::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    if (!IsItemVisible()) return {};
    Framework::LayoutProperties properties = WCmnUI_UIItem_Wnd::CalculateLayoutProperties(dock);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    if (IsVertical()) {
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
