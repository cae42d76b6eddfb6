/*
 * Drives a native progress bar from bound properties. A change of min, max or position leads to
 * ShowShare, which turns the three into a share of a fixed native range, while state and marquee
 * have handlers that pass their value on by themselves. CreateItem makes the window and sets that
 * range.
 */
#include "controls/ProgressCtrl.h"

#include "items/AttributeNames.h"
#include "platform/windows/desktop.h"

#include <algorithm>

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_ProgressCtrl>> progress_factoryfactory(L"progress");
const AttributeNames ofProgressState(L"state of progress", {L"normal", L"paused", L"error"});

constexpr short wholeBar = 10'000;   // the position at which the bar is full
constexpr int marqueeInterval = 50;  // milliseconds

}  // namespace

WCmnUI_ProgressCtrl::WCmnUI_ProgressCtrl(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      min(MakeDelegate<&WCmnUI_ProgressCtrl::ShowShare>(this)),
      max(MakeDelegate<&WCmnUI_ProgressCtrl::ShowShare>(this)),
      position(MakeDelegate<&WCmnUI_ProgressCtrl::ShowShare>(this)),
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
    // The native range stays the same whatever min and max are, so fractional bounds work too and
    // only the share is cut to ten-thousandths.
    SetRange(0, wholeBar);
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

void WCmnUI_ProgressCtrl::ShowShare() {
    // An empty or reversed range counts as 0, which also avoids a division by zero. With min 0,
    // max 4 and position 1 the share is 0.25 and the bar goes to 2,500; position 5 is clamped to
    // 10,000.
    const double share = max > min ? std::clamp((position - min) / (max - min), 0.0, 1.0) : 0.0;
    SetPos(static_cast<int>(share * wholeBar));
}

void WCmnUI_ProgressCtrl::OnStateChanged() {
    SetState(state.GetValue() == L"error"    ? PBST_ERROR
             : state.GetValue() == L"paused" ? PBST_PAUSED
                                             : PBST_NORMAL);
}

void WCmnUI_ProgressCtrl::OnMarqueeChanged() { SetMarquee(marquee, marqueeInterval); }

Framework::LayoutProperties WCmnUI_ProgressCtrl::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = WCmnUI_UIItem_Wnd::CalculateLayoutProperties(dock);
    // An item without any area in the base class's answer keeps that answer, so the fixed height
    // does not give it room.
    if (CRect(CPoint(), properties.minimum).IsRectEmpty() &&
        CRect(CPoint(), properties.preferred).IsRectEmpty())
        return properties;
    properties.minimum.cy = properties.preferred.cy = properties.maximum.cy = GetLayoutMetrics().ScaleH(14);
    return properties;
}
