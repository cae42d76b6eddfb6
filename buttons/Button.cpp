#include "buttons/Button.h"

#include "binding/ControlProp.h"
#include "core/PlatformCreators.h"
#include "items/AttributeNames.h"
#include "items/ElementFactory.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

const ElementRegistration<ElementFactory<WButton, WButtonFactory>> button_factoryfactory(L"button");
const AttributeNames ofButtons(L"appearance", {L"toolbar", L"dialog", L"help", L"textLink",
                                               L"textLinkLeftAligned", L"customImage"});

// Fires the event and reports it to the usage tracking. The tracker is not enabled earlier, because trackers
// need memory and most buttons are never pressed.
void FireInvoke(IEventBinding event) {
    event.Tracker().Enable(true);
    event.Tracker().SetActivityProperty(L"control", L"button");
    event.EstablishBind(*event.GetEventBind());
    event.Fire();
}

}  // namespace

AbstractButtonImpl::AbstractButtonImpl(WButton& control) : button(&control) {}
AbstractButtonImpl::~AbstractButtonImpl() = default;

WButton::WButton(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      appearance(TmsUtils::MakeDelegate<&WButton::UpdateAvailableForAppearance>(this)),
      href(TmsUtils::MakeDelegate<&WButton::UpdateAvailableForHref>(this)),
      sizeType(TmsUtils::MakeDelegate<&WButton::UpdateAvailableForSizeType>(this)),
      clickAtPos(TmsUtils::MakeDelegate<&WButton::UpdateAvailableForClickAtPos>(this)),
      depressable(TmsUtils::MakeDelegate<&WButton::UpdateAvailableForDepressable>(this)),
      flyoutBarRef(TmsUtils::MakeDelegate<&WButton::UpdateAvailableForFlyoutBarRef>(this)),
      popupRef(TmsUtils::MakeDelegate<&WButton::UpdateAvailableForPopupRef>(this)),
      currentActiveOfGroup(TmsUtils::MakeDelegate<&WButton::UpdateAvailableForCurrentActiveOfGroup>(this)) {}

BindingMap WButton::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"appearance", &WButton::appearance, L"toolbar"),
        Prop(L"href", &WButton::href),
        Prop(L"sizeType", &WButton::sizeType, L"normal"),
        Prop(L"clickAtPos", &WButton::clickAtPos),
        Prop(L"depressable", &WButton::depressable, 1),
        Prop(L"flyoutBarRef", &WButton::flyoutBarRef),
        Prop(L"pressAndHoldTouchBarRef", &WButton::pressAndHoldTouchBarRef),
        Prop(L"allowPressAndHoldTouchBar", &WButton::allowPressAndHoldTouchBar, 1),
        Prop(L"popupRef", &WButton::popupRef),
        Prop(L"currentActiveOfGroup", &WButton::currentActiveOfGroup),
        Event<void()>(L"onInvoke", &WButton::onInvoke),
        Prop(L"shortLabelRef", &WButton::shortLabelRef),
        Prop(L"longLabelRef", &WButton::longLabelRef),
    };
    return map;
}

void WButton::SetBinds(WBindCollection& binds) {
    WControl::SetBinds(binds);
    sizeType.InitValue();
    flyoutBarRef.InitValue();
    pressAndHoldTouchBarRef.InitValue();
    allowPressAndHoldTouchBar.InitValue();
    popupRef.InitValue();
    currentActiveOfGroup.Update(true);
    shortLabelRef.InitValue();
    longLabelRef.InitValue();
}

void WButton::CreateControlImpl(bool windowed) {
    const auto& creators = Framework::UI::Experimental::GetButtonImplCreators();
    const auto make = [this](const auto& creator, auto... arguments) -> IButtonImpl* {
        return creator ? creator(*this, arguments...) : nullptr;
    };
    appearance.InitValue();
    const TmsStringT<wchar_t>& look = appearance;

    if (!flyoutBarRef->IsEmpty())
        buttonImpl = make(windowed ? creators.windowedFlyoutButton : creators.flyoutButton);
    else if (!popupRef->IsEmpty())
        buttonImpl = make(creators.popupButton);
    else if (windowed || look == L"dialog" || look == L"help")
        buttonImpl = make(creators.windowedButton);
    else if (look == L"toolbar")
        buttonImpl = make(creators.windowlessButton);
    else if (look == L"textLink")
        buttonImpl = make(creators.textLink, true);
    else if (look == L"textLinkLeftAligned")
        buttonImpl = make(creators.textLink, false);
    else if (look == L"customImage")
        buttonImpl = make(creators.customImage);
    SetControlImpl(buttonImpl);
}

void WButton::Invoke() {
    if (EnableBinding()) FireInvoke(onInvoke);
}

void WButton::UpdateAvailableForCurrentActiveOfGroup() {
    if (buttonImpl && !currentActiveOfGroup.GetValue().IsEmpty())
        buttonImpl->OnActiveOfGroupChanged(currentActiveOfGroup);
}

bool WButtonFactory::InvokeControl(WCmnUI_GlobalItemProperties& properties) {
    if (!WouldControlBeEnabled(properties)) return false;
    FireInvoke(IEventBinding(static_cast<Framework::IEventBind&>(*properties._Binds().GetBind(L"onInvoke"))));
    return true;
}
