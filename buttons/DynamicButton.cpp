#include "buttons/DynamicButton.h"

#include <algorithm>
#include <optional>

#include "binding/ControlProp.h"
#include "binding/IDataContext.h"
#include "buttons/GeneratedItems.h"
#include "buttons/PlaceHolder.h"
#include "core/UIUpdate.h"
#include "items/AfterUse.h"
#include "items/Exception.h"
#include "items/IItemBundle.h"
#include "items/ItemIterator.h"
#include "items/UIItemContainer.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Framework::IBaseBind;
using Framework::IDataBind;
using Str = TmsStringT<wchar_t>;

namespace {

const ElementRegistration<WDynamicButtonFactory> dynamicButton_factoryfactory(L"dynamicButton");

// The category must be a constant GUID: a binding could name another item at each read.
bool IsUsableCategory(const Str& text) {
    return !text.IsEmpty() && !(text.GetAt(0) == L'*' && text.GetLength() > 1 && text.GetAt(1) != L',');
}

template <class T>
IDataBind<T>& GetDataBind(WCmnUI_GlobalItemProperties& properties, const wchar_t* name) {
    return static_cast<IDataBind<T>&>(*properties._Binds().GetBind(name));
}

// Several entries may share the bind "check". Writes the command id of this entry to the data source, so that
// "check" returns the state of this entry.
void IdentifyEntry(WCmnUI_GlobalItemProperties& entry) {
    // Each update calls this function. Without the hold, each write could request the next update.
    const Framework::UpdateHold hold;
    auto& identify = GetDataBind<unsigned int>(entry, L"identify");
    if (identify.GetBindType() == Framework::TwoWay) identify.Write(entry.GetCommandId());
}

// Calls `use` for the text and the command id of each entry that is in the data of the item `owner` now.
void ForEachEntryOf(WCmnUI_Guid owner, IDataContext& context,
                    TmsUtils::function_view<void(const Str& text, unsigned id)> use) {
    WCmnUI_GlobalItemProperties* item = nullptr;
    const auto read = [&](auto value, const wchar_t* name) {
        auto* const bind = item ? dynamic_cast<IDataBind<decltype(value)>*>(item->GetBind(name)) : nullptr;
        if (bind) bind->Read(value);
        return value;
    };
    // From a submenu to its placeholder, which has the data
    for (; !owner.IsEmpty(); owner = read(WCmnUI_Guid(), L"owningItemGuid"))
        item = &context.GetGIPMgr()->GetItemProperties(owner);
    for (const auto& entry : read(WCmnUI_PlaceHolder::EntryList(), L"items"))
        use(entry.GetCaption(), entry.number);
    const WXmlNode entries = read(WXmlNode(), L"xmlItems");
    for (const WXmlNode& entry : entries.GetNodes(L".//itemData[@placeholderCommandID]"))
        use(entry.Attribute(L"@text").GetString(),
            static_cast<unsigned>(entry.Attribute(L"@placeholderCommandID").GetInt()));
}

}  // namespace

WCmnUI_DynamicButton::WCmnUI_DynamicButton(WCmnUI_GlobalItemProperties& properties)
    : WItemControl(properties),
      check(TmsUtils::MakeDelegate<&WCmnUI_DynamicButton::OnCheckChanged>(this)),
      radio(TmsUtils::MakeDelegate<&WCmnUI_DynamicButton::OnRadioChanged>(this)) {
    invokedCmd.DisableOnlyWriteNewValues();  // also writes the command id if the same entry is clicked again
    const auto track = [](IBindingTracker& tracker, const wchar_t* control) {
        tracker.Enable(true);
        tracker.SetActivityProperty(L"control", control);
    };
    track(invokedCmd.Tracker(), L"buttonCommandDynamic");
    track(onInvoke.Tracker(), L"buttonDynamic");
    track(check.Tracker(), L"checkButtonDynamic");
    track(radio.Tracker(), L"groupedRadioButtonDynamic");
}

BindingMap WCmnUI_DynamicButton::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"invokedCmd", &WCmnUI_DynamicButton::invokedCmd),
        Event<void(unsigned int)>(L"onInvoke", &WCmnUI_DynamicButton::onInvoke),
        Prop(L"identify", &WCmnUI_DynamicButton::identify),
        Prop(L"check", &WCmnUI_DynamicButton::check),
        Prop(L"radio", &WCmnUI_DynamicButton::radio),
        Prop(L"dynamicCategory", &WCmnUI_DynamicButton::dynamicCategory),
    };
    return map;
}

void WCmnUI_DynamicButton::UpdateFromBindings(bool force) {
    IdentifyEntry(GlobalItemProps());
    WItemControl::UpdateFromBindings(force);
}

Framework::ImageList WCmnUI_DynamicButton::GetImageList() {
    Framework::ImageList images = WCmnUI_Control::GetImageList();
    if (!images.Get() && GetPlaceHolderParent()) images = GetPlaceHolderParent()->GetImageList();
    return images;
}

void WCmnUI_DynamicButton::OnCheckChanged() {
    identify.WriteAtOnce(GetCommandID());
    CheckItem(check);
}
void WCmnUI_DynamicButton::OnRadioChanged() {
    identify.WriteAtOnce(GetCommandID());
    SetItemRadio(radio);
}

// The program may number its entries by position, and may have renumbered them since the user saw them. Takes
// over the command id that this entry has in the data now. False: this entry was removed, and its id now
// belongs to another entry of the same bar, or reading the data has destroyed this button.
bool WCmnUI_DynamicButton::UpdateCommandId() {
    if (!GetItemContainer()) return true;  // the command has taken this button out of its bar
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const unsigned former = GetCommandID();
    const Str caption = GlobalItemProps().GetCaption();
    std::vector<Str> shown;
    WCmnUI_ItemIterator items(GetItemContainer()->GetContainerData(),
                              GetItemContainer()->GetCurrentModeGuid());
    items.Start();
    for (_ICmnUI_ItemBundle* bundle = nullptr; items.Next(&bundle);)
        shown.push_back(bundle->GetPrimaryItemProperties().GetCaption());

    std::optional<unsigned> current;
    bool isTaken = false;
    TmsPlatform::Guarded([&] {  // if reading fails, the entry keeps its id
        ForEachEntryOf(dynamicCategory.GetValue(), *GetDataContext(), [&](const Str& text, unsigned id) {
            const Str listed = GeneratedEntryText(text).caption;
            if (listed == caption && (!current || id == former)) current = id;
            if (id == former) isTaken = std::ranges::count(shown, listed) > 0;
        });
    });
    if (self && current) GlobalItemProps().SetCommandId(*current);
    return self && (current || !isTaken);
}

void WCmnUI_DynamicButton::OnClick() {
    CancelTransientWindows();
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    ReturnFocusAfterUse(*this, Use::Chosen);
    if (!self) return;  // a text field that loses the focus writes its text, which may destroy this button
    if (!UpdateCommandId()) return;
    const unsigned id = GetCommandID();
    invokedCmd.WriteAtOnce(id);
    if (self) onInvoke.Fire(id);
    if (!self || !UpdateCommandId()) return;  // the command may have changed the list
    IdentifyEntry(GlobalItemProps());         // otherwise the state of another entry would be written
    if (self) radio.WriteAtOnce(1);
    if (self) check.WriteAtOnce(check == 0);
    if (self && check.IsWritable() && check.InitValue()) CheckItem(check);  // the source may refuse a state
}

void WDynamicButtonFactory::GetBinds(const WXmlNode& node, IDataContext* context, WBindCollection& binds) {
    WDynamicButtonFactoryBase::CreateBinds(node, context, binds);
    try {
        const Str category = node.Attribute(L"@dynamicCategory").GetString();
        WCmnUI_GlobalItemProperties* owner = nullptr;
        if (!IsUsableCategory(category) || !context->GetGIPMgr()->FindItemProperties(category, owner, true))
            throw WCmnUI_Exception(category);

        const auto share = [&](const wchar_t* name) {
            if (!owner->GetBind(name)) throw WCmnUI_Exception(name);
            binds.Share(name, owner->_Binds());
        };
        share(L"invokedCmd");
        if (owner->GetBind(L"onInvoke")) share(L"onInvoke");

        // If "useCheckIdentify" is 0, the entry keeps its own "identify" and "check".
        int sharesState = 1;
        if (auto* const choice = dynamic_cast<IDataBind<int>*>(owner->GetBind(L"useCheckIdentify")))
            choice->Read(sharesState);
        if (sharesState) {
            share(L"identify");
            share(L"check");
        }
        share(L"imageList");
    } catch (...) {
        TmsPlatform::LogCaught();
        ThrowItemException<WCmnUI_ExceptionItemPostConstruct>(L"Binding bad for dynamicCategory property.",
                                                              L"WDynamicButtonFactory::GetBinds()");
    }
}

bool WDynamicButtonFactory::InvokeControl(WCmnUI_GlobalItemProperties& properties) {
    if (!WouldControlBeEnabled(properties)) return false;
    GetDataBind<unsigned int>(properties, L"invokedCmd").Write(properties.GetCommandId());
    return true;
}

void WDynamicButtonFactory::UpdateCommandUI(WCmnUI_GlobalItemProperties& properties, CCmdUI& commandUI) {
    commandUI.Enable(WouldControlBeEnabled(properties));
    IdentifyEntry(properties);
    int check = 0;
    GetDataBind<int>(properties, L"check").Read(check);
    commandUI.SetCheck(check);
}

void WDynamicButtonFactory::SetupItemProperties(const WCmnUI_Guid& item, IDataContext* context,
                                                const Entry& entry) {
    if (entry.caption.IsEmpty()) throw Str(L"Empty item in placeholder");
    WCmnUI_GlobalItemProperties& properties = context->GetGIPMgr()->GetItemProperties(item);
    const UserChangesOff isProgram(properties.GetFrameworkManager());
    properties.SetType(L"dynamicButton");
    properties.SetUserCaption(entry.caption);
    properties.SetUserToolTip(entry.tooltip);
    properties.SetIcon(entry.icon);
    properties.SetTipGuid(entry.tooltipGuid);
    properties.SetComponent(entry.component);
    properties.SetAttribute(L"dynamicCategory", entry.category);
    properties.SetAttribute(L"controlType", entry.controlType);
    properties.SetAttribute(L"check", entry.check);
    properties.SetAttribute(L"radio", entry.radio);
    properties.SetAttribute(L"enable", entry.enable);
    properties.SetNewForVersion(entry.newForVersion);
}
