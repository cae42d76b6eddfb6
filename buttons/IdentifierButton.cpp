#include "buttons/IdentifierButton.h"

#include "binding/ControlProp.h"
#include "buttons/IdFlyoutButtonImpl.h"
#include "items/ElementFactory.h"

namespace {

const ElementRegistration<ElementFactory<IdentifierButton>> idButton_factoryfactory(L"idButton");

}  // namespace

IdentifierButton::IdentifierButton(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      identifier(TmsUtils::MakeDelegate<&IdentifierButton::UpdateAvailableForIdentifier>(this)),
      activeIdentifier(TmsUtils::MakeDelegate<&IdentifierButton::UpdateAvailableForActiveIdentifier>(this)),
      idEnable(TmsUtils::MakeDelegate<&IdentifierButton::UpdateAvailableForIdEnable>(this)),
      idIcon(TmsUtils::MakeDelegate<&IdentifierButton::UpdateAvailableForIdIcon>(this)),
      idTooltip(TmsUtils::MakeDelegate<&IdentifierButton::UpdateAvailableForIdTooltip>(this)),
      onIdInvoke(TmsUtils::MakeDelegate<&IdentifierButton::UpdateAvailableForOnIdInvoke>(this)) {}

BindingMap IdentifierButton::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"identifier", &IdentifierButton::identifier),
        Prop(L"activeIdentifier", &IdentifierButton::activeIdentifier),
        Prop(L"idEnable", &IdentifierButton::idEnable, TmsUtils::Any(0)),
        Prop(L"idIcon", &IdentifierButton::idIcon, TmsUtils::Any(0)),
        Prop(L"idTooltip", &IdentifierButton::idTooltip, TmsUtils::Any(0)),
        Prop(L"onIdInvoke", &IdentifierButton::onIdInvoke),
        // The following entries repeat those of WButton. Only "sizeType" differs: its default is "mini"
        // instead of "normal".
        Prop(L"sizeType", &IdentifierButton::sizeType, L"mini"),
        Prop(L"flyoutBarRef", &IdentifierButton::flyoutBarRef),
        Prop(L"appearance", &IdentifierButton::appearance, L"toolbar"),
        Prop(L"href", &IdentifierButton::href),
        Prop(L"clickAtPos", &IdentifierButton::clickAtPos),
        Prop(L"depressable", &IdentifierButton::depressable, 1),
        Event<void()>(L"onInvoke", &IdentifierButton::onInvoke),
    };
    return map;
}

void IdentifierButton::SetBinds(WBindCollection& binds) {
    WCmnUI_Control::SetBinds(binds);
    flyoutBarRef.InitValue();
}

void IdentifierButton::CreateControlImpl(bool) {
    activeIdentifier.DisableOnlyWriteNewValues();
    if (flyoutBarRef->IsEmpty()) return;
    buttonImpl = new WIdFlyoutButtonImpl(*this);
    SetControlImpl(buttonImpl);
}

void IdentifierButton::ActivateIdentifier() { activeIdentifier.WriteAtOnce(identifier); }

bool IdentifierButton::Ask(Request& request, TmsStringT<wchar_t>& answer) {
    if (asking || request.GetValue().IsEmpty() || !request.IsWritable()) return false;
    asking = true;  // prevents recursion: the answer changes `request`, and that may call this function
    request.WriteAtOnce(TmsUtils::Any(ID_CString{identifier, {}}));
    request.InitValue();
    asking = false;
    answer = request.GetValue().Get<ID_CString>().answer;
    return true;
}

void IdentifierButton::UpdateAvailableForIdIcon() {
    TmsStringT<wchar_t> icon;
    if (GetControlImpl() && Ask(idIcon, icon)) GetControlImpl()->SetControlIcon(icon);
}

void IdentifierButton::UpdateAvailableForIdTooltip() {
    TmsStringT<wchar_t> tooltip;
    if (GetControlImpl() && Ask(idTooltip, tooltip)) GetControlImpl()->SetToolTip(tooltip);
}
