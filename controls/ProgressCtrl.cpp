#include "controls/ProgressCtrl.h"

#include <algorithm>

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_ProgressCtrl>> progress_factoryfactory(L"progress");

constexpr double stepsInWhole = 200;
constexpr int marqueeInterval = 50;  // milliseconds

int ToSteps(double fraction) {
    return static_cast<int>(std::clamp(fraction * stepsInWhole, -2147483648.0, 2147483647.0));
}

}  // namespace

WCmnUI_ProgressCtrl::WCmnUI_ProgressCtrl(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      min(MakeDelegate<&WCmnUI_ProgressCtrl::OnRangeChanged>(this)),
      max(MakeDelegate<&WCmnUI_ProgressCtrl::OnRangeChanged>(this)),
      position(MakeDelegate<&WCmnUI_ProgressCtrl::OnPositionChanged>(this)),
      state(MakeDelegate<&WCmnUI_ProgressCtrl::OnStateChanged>(this)),
      marquee(MakeDelegate<&WCmnUI_ProgressCtrl::OnMarqueeChanged>(this)) {}

BindingMap WCmnUI_ProgressCtrl::GetBindingMap() {
    using Self = WCmnUI_ProgressCtrl;
    static const BindingMapDestructor map{
        Prop(L"min", &Self::min),     Prop(L"max", &Self::max, 1.0),    Prop(L"position", &Self::position),
        Prop(L"state", &Self::state), Prop(L"marquee", &Self::marquee),
    };
    return map;
}

int WCmnUI_ProgressCtrl::CreateItem(CWnd* parent) {
    OnItemCreated();
    if (!Create(WS_CHILD | WS_VISIBLE | PBS_SMOOTH, GetLayoutRect(), parent, GetCommandID())) return 0;
    window = this;
    lastPosition = GetPos();
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

void WCmnUI_ProgressCtrl::OnRangeChanged() {
    SetRange(static_cast<short>(ToSteps(min)), static_cast<short>(ToSteps(max)));
    lastPosition = GetPos();  // the window keeps it within the range
    OnPositionChanged();      // which may have room for it only now
}

void WCmnUI_ProgressCtrl::OnPositionChanged() {
    const int steps = ToSteps(position);
    if (steps == lastPosition) return;
    SetPos(steps);
    lastPosition = steps;
}

void WCmnUI_ProgressCtrl::OnStateChanged() {
    SetState(state.GetValue() == L"error"    ? PBST_ERROR
             : state.GetValue() == L"paused" ? PBST_PAUSED
                                             : PBST_NORMAL);
}

void WCmnUI_ProgressCtrl::OnMarqueeChanged() { SetMarquee(marquee, marqueeInterval); }

Framework::LayoutProperties WCmnUI_ProgressCtrl::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = WCmnUI_UIItem_Wnd::CalculateLayoutProperties(dock);
    if (CRect(CPoint(), properties.minimum).IsRectEmpty() &&
        CRect(CPoint(), properties.preferred).IsRectEmpty())
        return properties;
    properties.minimum.cy = properties.preferred.cy = properties.maximum.cy = GetLayoutMetrics().ScaleH(14);
    return properties;
}
