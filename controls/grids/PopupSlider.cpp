#include "controls/grids/PopupSlider.h"

#include "controls/grids/UIItem_SpinBase.h"
#include "items/WrittenLater.h"

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_PopupSlider>> popupSlider_factoryfactory(L"popupSlider");

}  // namespace

WCmnUI_PopupSlider::WCmnUI_PopupSlider(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      value(MakeDelegate<&WCmnUI_PopupSlider::OnValueChanged>(this)),
      rangeMin(MakeDelegate<&WCmnUI_PopupSlider::OnRangeMinChanged>(this)),
      rangeMax(MakeDelegate<&WCmnUI_PopupSlider::OnRangeMaxChanged>(this)),
      numDecimalPlaces(MakeDelegate<&WCmnUI_PopupSlider::OnNumDecimalPlacesChanged>(this)),
      displayUnit(MakeDelegate<&WCmnUI_PopupSlider::OnDisplayUnitChanged>(this)),
      showUnit(MakeDelegate<&WCmnUI_PopupSlider::OnShowUnitChanged>(this)),
      majorTickFreq(MakeDelegate<&WCmnUI_PopupSlider::OnMajorTickFreqChanged>(this)),
      minorTickFreq(MakeDelegate<&WCmnUI_PopupSlider::OnMinorTickFreqChanged>(this)),
      increment(MakeDelegate<&WCmnUI_PopupSlider::OnIncrementChanged>(this)),
      vertical(MakeDelegate<&WCmnUI_PopupSlider::OnVerticalChanged>(this)),
      unitStringType(MakeDelegate<&WCmnUI_PopupSlider::OnUnitStringTypeChanged>(this)) {}

BindingMap WCmnUI_PopupSlider::GetBindingMap() {
    using Self = WCmnUI_PopupSlider;
    static const BindingMapDestructor map{
        Prop(L"rangeMin", &Self::rangeMin),
        Prop(L"rangeMax", &Self::rangeMax, 100.0),
        Prop(L"value", &Self::value),
        Prop(L"trackingPos", &Self::trackingPos),
        Prop(L"numDecimalPlaces", &Self::numDecimalPlaces),
        Prop(L"displayUnit", &Self::displayUnit, TmsUnit_Plain),
        Prop(L"showUnit", &Self::showUnit),
        Prop(L"unitStringType", &Self::unitStringType, 4),
        Prop(L"majorTickFreq", &Self::majorTickFreq, 20.0),
        Prop(L"minorTickFreq", &Self::minorTickFreq, 10.0),
        Prop(L"increment", &Self::increment, 1.0),
        Prop(L"vertical", &Self::vertical),
    };
    return map;
}

// The control as an item of its container

int WCmnUI_PopupSlider::CreateItem(CWnd* parent) {
    OnItemCreated();
    if (!WCmnUI_UIItem_PopupSliderSpinCtrl::CreateItem(parent)) return 0;
    Initialize(0.0, 100.0, 0.0, nullptr, 17, 0.0, AutomaticDecimals, 0.0, 1.0, nullptr);
    displayUnit.Update(true);
    return 1;
}

// If `accepts` is false, discards input that is not written yet. If an arrow button is still pressed, also
// undoes its steps and sets trackingPos back.
bool WCmnUI_PopupSlider::EndTyping(bool accepts) {
    const Alive alive(this);
    if (accepts) {
        FinishTyping();
        // Writes a pending `trackingPos` first, because a pending `value` must be written last.
        if (alive) trackingPos.OnLostFocus();
        return static_cast<bool>(alive);
    }
    trackingPos.Cancel();
    if (alive && CancelPress()) trackingPos = KeepIfSame(trackingPos, GetCtrlValue());
    // If trackingPos is written later, the source still has its former value, so nothing must be set back.
    if (alive && IsWrittenLater(trackingPos)) trackingPos.Cancel();
    if (alive) value.Cancel();
    if (!alive) return false;
    SetCtrlValue(value);
    CancelChanges();
    SetAmbiguous(ShowAmbiguousBinding() != 0);  // a step or a typed number may have cleared this state
    return true;
}

Framework::LayoutProperties WCmnUI_PopupSlider::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties =
        WCmnUI_UIItem_PopupSliderSpinCtrl::CalculateLayoutProperties(dock);
    const auto isEmpty = [](CSize size) { return !size.cx || !size.cy; };
    if (!isEmpty(properties.minimum) || !isEmpty(properties.preferred))
        properties.WidthAtLeast(GetLayoutMetrics().ScaleH(40));
    return properties;
}

// Properties

// Range, steps and value are in the display unit, so they must be set again.
void WCmnUI_PopupSlider::OnDisplayUnitChanged() {
    OnRangeMinChanged();
    OnRangeMaxChanged();
    SetUnit(displayUnit);
    OnIncrementChanged();
    OnValueChanged();
}

void WCmnUI_PopupSlider::OnShowUnitChanged() {
    SetStyle((GetStyles() & ~SPS_HIDEUNIT) | (showUnit ? 0 : SPS_HIDEUNIT));
}

void WCmnUI_PopupSlider::OnMajorTickFreqChanged() {
    double minor = 0.0, major = 0.0;
    GetTickFreq(minor, major);
    SetTickFreq(minor, majorTickFreq);
}

void WCmnUI_PopupSlider::OnMinorTickFreqChanged() {
    double minor = 0.0, major = 0.0;
    GetTickFreq(minor, major);
    SetTickFreq(minorTickFreq, major);
}

void WCmnUI_PopupSlider::OnVerticalChanged() {
    SetPopUpStyle((GetPopUpStyle() & ~SLS_VERTICAL) | (vertical ? SLS_VERTICAL : 0));
}

void WCmnUI_PopupSlider::UpdateAvailableForShowAmbiguous() {
    SetAmbiguous(ShowAmbiguousBinding() != 0);
    AllowWritingSameValue(value, ShowAmbiguousBinding() != 0);
}

// The window

BOOL WCmnUI_PopupSlider::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    if (message == WM_COMMAND) switch (HIWORD(wParam)) {
            case SCN_SPINNING:
                trackingPos = KeepIfSame(trackingPos, GetCtrlValue());
                return TRUE;
            case SCN_CHANGED: {
                const Alive alive(this);
                value = KeepIfSame(value, GetCtrlValue());
                // Losing the focus ends the press of an arrow or the drag of the thumb. The number is then
                // reported late, and must be written at once.
                if (alive && !IsKeyboardFocusOnItem()) WritePending();
                return TRUE;
            }
            default:
                break;
        }
    return WCmnUI_UIItem_PopupSliderSpinCtrl::OnChildNotify(message, wParam, lParam, result);
}
