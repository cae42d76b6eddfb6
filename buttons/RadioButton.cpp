/*
 * Lets the user choose one of several buttons whose common state is a single bound text, the
 * identity of the chosen button. When activated, the control writes its own identity to that
 * binding, and a change of the binding comes back as a delegate call that sets or clears the check
 * mark. A second binding carries the identity of the previewed button. Writes and event handlers
 * can destroy the control, so methods that go on afterwards hold a weak reference and test it
 * first. The factory makes the same choice and answers the same state query from an item's
 * properties alone, without a control.
 */
#include "buttons/RadioButton.h"

#include "binding/ControlProp.h"
#include "binding/IDataContext.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/PlatformCreators.h"
#include "items/AttributeNames.h"
#include "items/ElementFactory.h"
#include "items/Exception.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

using Str = TmsStringT<wchar_t>;
using TextBind = Framework::IDataBind<Str>;

const AttributeNames ofActivateOn(L"activateOn", {L"click", L"navigate"});

// Registered during static initialization. WCmnUI_ToolTray later asks for the factory by this type
// name and casts it to WGroupedRadioButtonFactory.
const ElementRegistration<ElementFactory<WRadioButton, WGroupedRadioButtonFactory>>
    groupedRadioButton_factoryfactory(L"groupedRadioButton");

// The caller must name a property that has a bind and holds text, because the pointer is
// dereferenced at once and static_cast does not check the type.
TextBind& GetTextBind(WCmnUI_GlobalItemProperties& properties, const wchar_t* name) {
    return static_cast<TextBind&>(*properties._Binds().GetBind(name));
}

}  // namespace

AbstractRadioButtonImpl::AbstractRadioButtonImpl(WRadioButton& control) : radioButton(&control) {}
// Defined here, where WRadioButton is a complete type: the unique_ptr member deletes the control,
// and the header only declares that class.
AbstractRadioButtonImpl::~AbstractRadioButtonImpl() = default;

// ownIdentity starts as the item's GUID, so the button has an identity even before
// UpdateAvailableForIdentifier runs.
WRadioButton::WRadioButton(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      identifier(TmsUtils::MakeDelegate<&WRadioButton::UpdateAvailableForIdentifier>(this)),
      currentActiveOfGroup(
          TmsUtils::MakeDelegate<&WRadioButton::UpdateAvailableForCurrentActiveOfGroup>(this)),
      activateOn(TmsUtils::MakeDelegate<&WRadioButton::UpdateAvailableForActivateOn>(this)),
      appearance(TmsUtils::MakeDelegate<&WRadioButton::UpdateAvailableForAppearance>(this)),
      currentPreviewOfGroup(
          TmsUtils::MakeDelegate<&WRadioButton::UpdateAvailableForCurrentPreviewOfGroup>(this)),
      sendRedundantSelection(
          TmsUtils::MakeDelegate<&WRadioButton::UpdateAvailableForSendRedundantSelection>(this)),
      sizeType(TmsUtils::MakeDelegate<&WRadioButton::UpdateAvailableForSizeType>(this)),
      ownIdentity(properties.GetGuid().GetString()) {
    currentActiveOfGroup.Tracker().Enable(true);
    currentActiveOfGroup.Tracker().SetActivityProperty(L"control", L"groupedRadioButton");
}

BindingMap WRadioButton::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"identifier", &WRadioButton::identifier),
        Prop(L"currentActiveOfGroup", &WRadioButton::currentActiveOfGroup),
        Prop(L"activateOn", &WRadioButton::activateOn, L"click"),
        Prop(L"appearance", &WRadioButton::appearance, L"toolbar"),
        Prop(L"currentPreviewOfGroup", &WRadioButton::currentPreviewOfGroup),
        Prop(L"sendRedundantSelection", &WRadioButton::sendRedundantSelection),
        Prop(L"sizeType", &WRadioButton::sizeType, L"normal"),
        Event<void()>(L"onDoubleClick", &WRadioButton::onDoubleClick),
        Event<void()>(L"onPreview", &WRadioButton::onPreview),
        Event<void()>(L"onApplyPreview", &WRadioButton::onApplyPreview),
        Event<void()>(L"onCancelPreview", &WRadioButton::onCancelPreview),
        Prop(L"shortLabelRef", &WRadioButton::shortLabelRef),
        Prop(L"longLabelRef", &WRadioButton::longLabelRef),
    };
    return map;
}

void WRadioButton::SetBinds(WBindCollection& binds) {
    WControl::SetBinds(binds);
    sizeType.InitValue();
    // The appearance needs its value before CreateControlImpl runs, which picks the implementation
    // by it.
    appearance.InitValue();
    shortLabelRef.InitValue();
    longLabelRef.InitValue();
}

void WRadioButton::CreateControlImpl(bool windowed) {
    const auto& creators = Framework::UI::Experimental::GetButtonImplCreators();
    // The appearance "dialog" forces the windowed variant even if `windowed` is false. With
    // "toolbar" the argument alone decides.
    const bool needsWindow = windowed || appearance.GetValue() == L"dialog";
    const auto& creator = needsWindow ? creators.windowedRadio : creators.windowlessRadio;
    // Without a creator the pointer stays null, which is why the other methods test radioImpl
    // before they use it.
    radioImpl = creator ? creator(*this) : nullptr;
    SetControlImpl(radioImpl);
}

// Refreshes the group value, then takes one of two paths. If the group holds "A" and this button
// is "B", the preview ends, "B" is written and the button is checked. If the group already holds
// "B", it is written again only on request or while the binding is ambiguous, and a running
// preview of this button ends with onApplyPreview.
void WRadioButton::Activate() {
    const auto self = TmsUtils::GetWeak(this);
    currentActiveOfGroup.Update(true);
    if (!self) return;
    const Str identity = ownIdentity;
    if (currentActiveOfGroup.GetValue() != identity) {
        EndPreview();
        if (self) WriteChoice();
        if (self && radioImpl) radioImpl->SetCheck(true);
        return;
    }

    if (sendRedundantSelection || ShowAmbiguousBinding()) WriteChoice();
    if (!self || !IsPreviewed()) return;
    // The preview state is cleared before the event, because the handler may destroy the button.
    EndPreview();
    if (self) onApplyPreview.Fire();
}

// Passes a copy, because the write can destroy this button and ownIdentity with it.
void WRadioButton::WriteChoice() { currentActiveOfGroup.WriteAtOnce(Str(ownIdentity)); }

void WRadioButton::SetPreview() {
    // Without a binding this flag is all that IsPreviewed can go by.
    isPreviewSet = true;
    currentPreviewOfGroup.WriteAtOnce(ownIdentity);
}

// The events of a preview also work if "currentPreviewOfGroup" is not bound.
bool WRadioButton::IsPreviewed() const {
    if (currentPreviewOfGroup.GetBindType() == Framework::OneTime) return isPreviewSet;
    // With a binding the data source decides: once button "B" has written its identity, "A" is no
    // longer previewed, although its own isPreviewSet is still true.
    return currentPreviewOfGroup.GetValue() == ownIdentity;
}

void WRadioButton::EndPreview() {
    isPreviewSet = false;
    currentPreviewOfGroup.WriteAtOnce(Str());
}

void WRadioButton::FirePreview() { onPreview.Fire(); }
void WRadioButton::FireDoubleClick() { onDoubleClick.Fire(); }

void WRadioButton::CancelPreview() {
    if (isCancelingPreview) return;  // the handler of onCancelPreview has closed the menu of this button
    const auto self = TmsUtils::GetWeak(this);
    currentPreviewOfGroup.Update(true);
    if (!self || !IsPreviewed()) return;
    // Makes a nested call return at once while the handler runs. It is reset only if the button
    // still exists.
    isCancelingPreview = true;
    onCancelPreview.Fire();
    if (!self) return;
    isCancelingPreview = false;
    EndPreview();
}

void WRadioButton::UpdateAvailableForIdentifier() {
    ownIdentity = identifier.GetValue().IsEmpty() ? Str(GlobalItemProps().GetGuid().GetString())
                                                  : identifier.GetValue();
}

void WRadioButton::UpdateAvailableForCurrentActiveOfGroup() {
    // While the binding is ambiguous, no single value describes the selection, so the check mark
    // is left alone.
    if (radioImpl && !ShowAmbiguousBinding())
        radioImpl->SetCheck(ownIdentity == currentActiveOfGroup.GetValue());
}

void WRadioButton::UpdateAvailableForSendRedundantSelection() {
    // With the filter on, a write of the identity that the group already holds would be dropped,
    // and the repeated write in Activate would have no effect.
    if (sendRedundantSelection) currentActiveOfGroup.DisableOnlyWriteNewValues();
}

// Ambiguity suspends the filter, so that a click can write even the value that the binding already
// reports. Afterwards the filter returns, unless sendRedundantSelection needs it off, and the
// value is refreshed because the check mark had been cleared.
void WRadioButton::UpdateAvailableForShowAmbiguous() {
    if (!radioImpl) return;
    if (ShowAmbiguousBinding()) {
        currentActiveOfGroup.DisableOnlyWriteNewValues();
        radioImpl->Uncheck();
        return;
    }
    if (!sendRedundantSelection) currentActiveOfGroup.EnableOnlyWriteNewValues();
    currentActiveOfGroup.Update(true);
}

// An item whose properties cannot be bound, for instance because its add-on is missing, belongs to no group.
bool AreInSameGroup(WCmnUI_GlobalItemProperties& a, WCmnUI_GlobalItemProperties& b) {
    const Framework::IBaseBind* const first = a.GetBind(L"currentActiveOfGroup");
    const Framework::IBaseBind* const second = b.GetBind(L"currentActiveOfGroup");
    return first && second && first->GetDataSourceName() == second->GetDataSourceName() &&
           first->GetPath() == second->GetPath();
}

Str WGroupedRadioButtonFactory::GetIdentity(WCmnUI_GlobalItemProperties& member) {
    Str identity;
    // The cast gives null for a missing bind as well as for one that does not hold text, and the
    // GUID is used in both cases.
    if (auto* const identifier = dynamic_cast<Framework::IDataBind<Str>*>(member.GetBind(L"identifier")))
        identifier->Read(identity);
    return identity.IsEmpty() ? Str(member.GetGuid().GetString()) : identity;
}

bool WGroupedRadioButtonFactory::InvokeControl(WCmnUI_GlobalItemProperties& properties) {
    if (!WouldControlBeEnabled(properties)) return false;
    const Str identity = GetIdentity(properties);
    auto& group = GetTextBind(properties, L"currentActiveOfGroup");
    group.Write(identity);

    // The value was written straight to the bind, not through a control's tracked binding, so the
    // activity is reported by hand under the same control name.
    BindingTracker tracker;
    tracker.Enable(true);
    tracker.SetActivityProperty(L"control", L"groupedRadioButton");
    tracker.LoadActivity(group);
    tracker.TrackSetValue(identity);
    return true;
}

void WGroupedRadioButtonFactory::UpdateCommandUI(WCmnUI_GlobalItemProperties& properties, CCmdUI& commandUI) {
    commandUI.Enable(WouldControlBeEnabled(properties));
    Str active;
    GetTextBind(properties, L"currentActiveOfGroup").Read(active);
    commandUI.SetRadio(active == GetIdentity(properties));
}

// The query matches either attribute, since an item without an identifier is known by its GUID.
// The same identity may occur in several groups, so the group of each candidate is compared too,
// and the first one that fits is returned.
Str WGroupedRadioButtonFactory::FindGroupGuid(const Str& identifier,
                                              WCmnUI_GlobalItemProperties& groupMember) {
    try {
        WCmnUI_FrameWorkMgrPriv* const documents = PrivOf(&GetFrameworkManager());
        if (!documents) return {};
        const WXmlNode root = documents->GetAppUIConfig().GetDoc().GetRootNode();
        const auto members = root.GetNodes(WXPath::Format(
            L"/uiConfig/items/itemData[@type='groupedRadioButton'][@identifier='%s' or @guid='%s']",
            identifier, identifier));
        for (const WXmlNode& member : members) {
            const Str guid = member.Attribute(L"@guid").GetString();
            if (AreInSameGroup(groupMember.GetItemDataContext()->GetGIPMgr()->GetItemProperties(guid),
                               groupMember))
                return guid;
        }
    } catch (...) {  // an item that is not available ends the search
        TmsPlatform::LogCaught();
    }
    return {};
}
