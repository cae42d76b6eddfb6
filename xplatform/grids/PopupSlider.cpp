#include "xplatform/grids/PopupSlider.h"

#include "controls/grids/UIItem_SpinBase.h"
#include "core/PlatformCreators.h"
#include "items/UIItemContainer.h"
#include "items/WrittenLater.h"

using TmsUtils::MakeDelegate;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WPopupSlider>> popupSliderEx_factoryfactory(L"popupSliderEx");

}  // namespace

// A change of trackingPos does not call ApplyState, because the slider writes this value, but never shows it.
WPopupSlider::WPopupSlider(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      value(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      rangeMin(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      rangeMax(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      numDecimalPlaces(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      displayUnit(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      showUnit(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      majorTickFreq(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      minorTickFreq(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      increment(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      vertical(MakeDelegate<&WPopupSlider::ApplyState>(this)),
      unitStringType(MakeDelegate<&WPopupSlider::ApplyState>(this)) {}

BindingMap WPopupSlider::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"rangeMin", &WPopupSlider::rangeMin),
        Prop(L"rangeMax", &WPopupSlider::rangeMax, 100),
        Prop(L"value", &WPopupSlider::value),
        Prop(L"trackingPos", &WPopupSlider::trackingPos),
        Prop(L"numDecimalPlaces", &WPopupSlider::numDecimalPlaces),
        Prop(L"displayUnit", &WPopupSlider::displayUnit, 22),
        Prop(L"showUnit", &WPopupSlider::showUnit),
        Prop(L"unitStringType", &WPopupSlider::unitStringType, 4),
        Prop(L"majorTickFreq", &WPopupSlider::majorTickFreq, 20),
        Prop(L"minorTickFreq", &WPopupSlider::minorTickFreq, 10),
        Prop(L"increment", &WPopupSlider::increment, 1),
        Prop(L"vertical", &WPopupSlider::vertical),
    };
    return map;
}

int WPopupSlider::CreateItem(_ICmnUI_UIItemContainer& container) {
    OnItemCreated();
    // Reads the values before the element exists, so that the element gets all of them at once.
    for (const auto& entry : GetBindingMap()) entry->Update(*this, false);

    IPlatformPopupSliderControl::RequestHandlers requests;
    IPlatformPopupSliderControl::EventHandlers events;
    InitializeCommonHandlers(events.common, requests);
    events.onStepped = [this] { ReturnFocusFromBar(); };
    events.onSliderEnded = [this](bool accepts) { accepts ? Ok() : Cancel(); };
    events.onTracking = [this](double position) { trackingPos = KeepIfSame(trackingPos, position); };
    events.onValueChanged = [this](double number) { OnValueSet(number); };

    PEHandle window;
    container.GetPlatformWindow(window);
    const auto& create = GetPlatformElementCreators().popupSliderControl;
    element = create ? create(window, requests, events) : nullptr;
    if (!element || !Base::CreateItem(container)) return 0;
    displayUnit.Update(true);
    return 1;
}

void WPopupSlider::DestroyItem() {
    Base::DestroyItem();
    element.reset();
}

bool WPopupSlider::EndTyping(bool accepts) {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    // Before EndNativeTyping, which may undo a drag and set trackingPos back.
    if (!accepts) trackingPos.Cancel();
    if (alive) EndNativeTyping(accepts);
    // Writes trackingPos here, because WritePending would write it only after `value`.
    if (accepts && alive) trackingPos.OnLostFocus();
    if (accepts || !alive) return static_cast<bool>(alive);
    // If trackingPos is written later, the source still has its former value, so nothing must be set back.
    if (IsWrittenLater(trackingPos)) trackingPos.Cancel();
    if (alive) value.Cancel();
    // Cancelling restores the number that the slider showed before. If `value` has changed since then,
    // ApplyState shows the new one.
    if (alive) ApplyState();
    return static_cast<bool>(alive);
}

void WPopupSlider::ApplyState() {
    if (!element) return;
    element->SetState({.rangeMin = rangeMin,
                       .rangeMax = rangeMax,
                       .value = value,
                       .trackingPos = trackingPos,
                       .numDecimalPlaces = numDecimalPlaces,
                       .displayUnit = displayUnit,
                       .showUnit = showUnit,
                       .unitStringType = unitStringType,
                       .majorTickFreq = majorTickFreq,
                       .minorTickFreq = minorTickFreq,
                       .increment = increment,
                       .vertical = vertical,
                       .ambiguous = ShowAmbiguousBinding() != 0});
}

// The element may report a typed number late, when the control has already lost the focus. The number must
// then be written at once.
void WPopupSlider::OnValueSet(double number) {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    value = KeepIfSame(value, number);
    if (alive && !IsKeyboardFocusOnItem()) WritePending();
}

void WPopupSlider::UpdateAvailableForShowAmbiguous() {
    AllowWritingSameValue(value, ShowAmbiguousBinding() != 0);
    ApplyState();
}

LayoutProperties WPopupSlider::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    LayoutProperties properties = Base::CalculateLayoutProperties(dock);
    const auto isFlat = [](CSize size) { return !size.cx || !size.cy; };
    if (isFlat(properties.preferred) && isFlat(properties.minimum)) return properties;
    const CRect padding = GetPadding();
    properties.WidthAtLeast(GetLayoutMetrics().ScaleH(40) + padding.left + padding.right);
    return properties;
}

}  // namespace Framework::UI::Experimental
