#include "items/Control.h"

#include "binding/ControlProp.h"
#include "binding/DestructionGuard.h"
#include "core/DocumentLog.h"
#include "items/AttributeNames.h"
#include "items/Exception.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "items/UnwrittenChange.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/typing.h"
#include "uiconfig/GlobalItemProperties.h"

using TmsUtils::MakeDelegate;

namespace {

// The default value of the attribute "caption". With this value, the item keeps the caption that it already
// has.
constexpr wchar_t kUseCaption[] = L"useCaption";
const AttributeNames ofFocusStyle(L"focusStyle", {L"noThrow", L"throwOnCommit"});

}  // namespace

WCmnUI_Control::WCmnUI_Control(WCmnUI_GlobalItemProperties& properties)
    : properties(properties),
      visible(MakeDelegate<&WCmnUI_Control::UpdateAvailableForVisible>(this)),
      enable(MakeDelegate<&WCmnUI_Control::UpdateAvailableForEnable>(this)),
      showAmbiguous(MakeDelegate<&WCmnUI_Control::UpdateAvailableForShowAmbiguous>(this)),
      caption(MakeDelegate<&WCmnUI_Control::UpdateAvailableForCaption>(this)),
      icon(MakeDelegate<&WCmnUI_Control::UpdateAvailableForIcon>(this)),
      toolTip(MakeDelegate<&WCmnUI_Control::UpdateAvailableForToolTip>(this)),
      imageList(MakeDelegate<&WCmnUI_Control::UpdateAvailableForImageList>(this)),
      iconRef(MakeDelegate<&WCmnUI_Control::UpdateAvailableIconRef>(this)),
      forceTooltipOn(MakeDelegate<&WCmnUI_Control::UpdateAvailableForceToolTipOn>(this)),
      focusStyle(MakeDelegate<&WCmnUI_Control::UpdateAvailableForFocusStyle>(this)),
      isCustomizable(MakeDelegate<&WCmnUI_Control::UpdateAvailableForIsCustomizable>(this)),
      binds(MakeDelegate<&WCmnUI_Control::UpdateAvailableForBinds>(this)) {
    // Other code changes these texts without the binding, so even an unchanged value has to be applied again.
    caption.DisableOnlyReadNewValues();
    icon.DisableOnlyReadNewValues();
    toolTip.DisableOnlyReadNewValues();
}
WCmnUI_Control::~WCmnUI_Control() { Framework::DestructionGuard::OnDestroyed(this); }

BindingMap WCmnUI_Control::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"visible", &WCmnUI_Control::visible, 1),
        Prop(L"enable", &WCmnUI_Control::enable, 1),
        Prop(L"showAmbiguous", &WCmnUI_Control::showAmbiguous),
        Prop(L"caption", &WCmnUI_Control::caption, kUseCaption),
        Prop(L"icon", &WCmnUI_Control::icon),
        Prop(L"toolTip", &WCmnUI_Control::toolTip),
        Prop(L"imageList", &WCmnUI_Control::imageList),
        Prop(L"iconRef", &WCmnUI_Control::iconRef),
        Prop(L"forceTooltipOn", &WCmnUI_Control::forceTooltipOn),
        Prop(L"focusStyle", &WCmnUI_Control::focusStyle, L"notRead"),
        Prop(L"isCustomizable", &WCmnUI_Control::isCustomizable, 1),
    };
    return map;
}

void WCmnUI_Control::IterateBindings(Visit visit) {
    for (const auto& entry : GetBindingMap()) visit(*entry);
}
WXmlNode WCmnUI_Control::GetXmlTemplate(IDataContext*, const WXmlNode&) { return {}; }

void WCmnUI_Control::LogFault(const ControlBinding& failed) const {
    LogFault(TmsStringT<wchar_t>(L"\"") + failed.GetName() + L"\": " + TmsPlatform::DescribeException());
}
void WCmnUI_Control::LogFault(const TmsStringT<wchar_t>& what) const {
    Framework::LogDocumentFault(properties.GetType() + L" " + properties.GetGuid().GetString(), what);
}
void WCmnUI_Control::LogWrongType(const wchar_t* property) const {
    LogFault(TmsStringT<wchar_t>(L"\"") + property +
             L"\": the value has the wrong type; docs/elements.md names the right one");
}

_ICmnUI_UIItem* WCmnUI_Control::GetUIItem() { return dynamic_cast<_ICmnUI_UIItem*>(this); }

void WCmnUI_Control::SetBinds(WBindCollection& newBinds) {
    const auto former = std::exchange(usedBinds, newBinds.weak_from_this().lock());
    properties.ControlFactory().IterateBindings(*this, newBinds);
    visible.InitValue();  // `visible` and `enable` are used before the first update
    enable.InitValue();
}

void WCmnUI_Control::OnItemCreated() {
    SetForceRefresh(true);
    imageList.Update(true);
    iconRef.Update(true);
    icon.Update(true);
    enable.Update(true);
}

void WCmnUI_Control::UpdateFromBindings(bool force) {
    // A disabled field keeps the text that the user typed before the field was disabled. If showAmbiguous
    // changes, the user may have selected another object, for which this text is not meant.
    if (showAmbiguous.IsReadPending()) DiscardKeptText(static_cast<IBindingOwner*>(this), &showAmbiguous);
    UpdateMap(GetBindingMap(), force);
}
// Throws if the update destroys the control, because the callers would still use it.
void WCmnUI_Control::UpdateMap(BindingMap map, bool force) {
    const Framework::DestructionGuard self(this);
    for (const auto& entry : map) {
        try {
            entry->Update(*this, force);
        } catch (...) {  // the other properties are still updated
            if (self) LogFault(*entry);
        }
        if (!self)
            ThrowItemException<WCmnUI_Exception>(
                L"The control was destroyed while \"" + entry->GetName() + L"\" was updated.",
                L"WCmnUI_Control::UpdateMap()");
    }
    SetForceRefresh(false);
}

void WCmnUI_Control::UpdateAvailableForEnable() {
    _ICmnUI_UIItem* const item = GetUIItem();
    _ICmnUI_UIItemContainer* const container = item ? item->GetItemContainer() : nullptr;
    const int enables = container && !container->AreItemsEnabled() ? 0 : enable.GetValue();
    // When a focused control is disabled, its input is not written, but typed text is kept for when the
    // control is enabled again. If the control is also hidden, its input is written.
    if (!enables && visible && container && container->GetFocusItem() == item && item->IsItemEnabled()) {
        const Framework::DestructionGuard self(&enable);
        KeepTypedText(static_cast<IBindingOwner*>(this), &enable);
        if (!self) return;
        item->Cancel();  // the input may be for an object that no longer exists
        auto* const control = self ? dynamic_cast<IPendingChanges*>(this) : nullptr;
        if (!self || (control && !control->DropPending())) return;
    }
    EnableControl(enables);
}
void WCmnUI_Control::UpdateAvailableForCaption() {
    if (caption.GetValue() != kUseCaption) properties.SetCaption(caption);
}
void WCmnUI_Control::UpdateAvailableForBinds() {
    if (WBindCollection* const collection = binds.GetValue()) SetBinds(*collection);
}
