/*
 * Passes the values of a button's bindings on to the item that shows it. The setters and update
 * handlers forward to controlImpl and do nothing while it is null; GetUIItem throws then. Caption
 * and icon first go through ChooseForContainer, which prefers the text meant for the kind of bar
 * that holds the button, and otherwise come from the general caption or icon binding.
 */
#include "buttons/Control.h"

#include "binding/ControlProp.h"
#include "frames/Container.h"
#include "items/Exception.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "uiconfig/GlobalItemProperties.h"

void IControlImpl::RefreshControl() {
    control->SetForceRefresh(true);
    control->UpdateFromBindings(true);
}

WControl::WControl(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      toolBarCaption(TmsUtils::MakeDelegate<&WControl::UpdateAvailableForCaption>(this)),
      touchBarCaption(TmsUtils::MakeDelegate<&WControl::UpdateAvailableForCaption>(this)),
      toolBarIcon(TmsUtils::MakeDelegate<&WControl::UpdateAvailableForIcon>(this)),
      touchBarIcon(TmsUtils::MakeDelegate<&WControl::UpdateAvailableForIcon>(this)) {
    // Other code sets the shown caption and icon, too, so even an unchanged value has to be applied again.
    for (Text* text : {&toolBarCaption, &touchBarCaption, &toolBarIcon, &touchBarIcon})
        text->DisableOnlyReadNewValues();
}

BindingMap WControl::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"toolBarCaption", &WControl::toolBarCaption),
        Prop(L"touchBarCaption", &WControl::touchBarCaption),
        Prop(L"toolBarIcon", &WControl::toolBarIcon),
        Prop(L"touchBarIcon", &WControl::touchBarIcon),
    };
    return map;
}

_ICmnUI_UIItem* WControl::GetUIItem() {
    if (!controlImpl)
        ThrowItemException<WCmnUI_Exception>(
            TmsStringT<wchar_t>::Format(L"Item %s has no implementation.",
                                        GlobalItemProps().GetGuid().GetString()),
            L"WControl::GetUIItem()");
    // A cast across the class hierarchy: the result is null if the object behind controlImpl is
    // not a UI item as well.
    return dynamic_cast<_ICmnUI_UIItem*>(controlImpl);
}

void WControl::EnableControl(int enabled) {
    if (controlImpl) controlImpl->EnableControl(enabled);
}
void WControl::ShowControl(int shown) {
    if (controlImpl) controlImpl->ShowControl(shown);
}
void WControl::SetToolTip(TmsStringT<wchar_t> text) {
    if (controlImpl) controlImpl->SetToolTip(text);
}

// The returned pointer leads into the value held by the binding, so use it before that binding
// changes.
const TmsStringT<wchar_t>* WControl::ChooseForContainer(const Text& toolBarText, const Text& touchBarText) {
    if (toolBarText.GetValue().IsEmpty() && touchBarText.GetValue().IsEmpty())
        return nullptr;  // the usual case, checked first to save time
    _ICmnUI_UIItemContainer* const container = GetUIItem()->GetItemContainer();
    if (!container) return nullptr;
    auto* const toolbar = dynamic_cast<WContainer*>(container->GetElement());
    // An empty toolbar text does not end the search. With toolBarText empty and touchBarText "Go",
    // a toolbar that is also a touch bar gets "Go", and a toolbar that is not gets null.
    if (toolbar && toolbar->GetToolbarFlag() && !toolBarText.GetValue().IsEmpty())
        return &toolBarText.GetValue();
    if (container->IsTouchbar() && !touchBarText.GetValue().IsEmpty()) return &touchBarText.GetValue();
    return nullptr;
}

void WControl::UpdateAvailableForCaption() {
    // Has to come before ChooseForContainer, which may call GetUIItem and would throw without an
    // item.
    if (!controlImpl) return;
    // The value "useCaption" is a marker and is not shown: without a text for the bar, the item
    // then keeps its present caption.
    if (const auto* const text = ChooseForContainer(toolBarCaption, touchBarCaption))
        controlImpl->SetCaption(*text);
    else if (CaptionBinding().GetValue() != L"useCaption")
        controlImpl->SetCaption(CaptionBinding());
}

void WControl::UpdateAvailableForIcon() {
    if (!controlImpl) return;
    // Unlike an empty caption, an empty icon is not passed on, so the item keeps the icon it has.
    if (const auto* const icon = ChooseForContainer(toolBarIcon, touchBarIcon))
        controlImpl->SetControlIcon(*icon);
    else if (!IconBinding().GetValue().IsEmpty())
        controlImpl->SetControlIcon(IconBinding());
}
