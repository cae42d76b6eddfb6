/*
 * Fills a bar or a native menu from bound data. When the list or the XML changes, its handler
 * replaces the generated items, which follow the placeholder; the items of the prefill bar go
 * before it. If items cannot be replaced at the moment, the handler only requests another refresh.
 * The XML may instead hold content for the surrounding container, which then receives it. For a
 * native menu, the XML is read without changing the bar, and its entries are appended with command
 * ids from the emulator.
 */
#include "buttons/PlaceHolder.h"

#include "binding/ControlProp.h"
#include "binding/IDataContext.h"
#include "buttons/BarItems.h"
#include "buttons/DynamicButton.h"
#include "commandbars/CommandHandlingEmulator.h"
#include "core/IUIItemFactory.h"
#include "core/UIUpdate.h"
#include "frames/Container.h"
#include "frames/Visual.h"
#include "items/ElementFactory.h"
#include "items/UIItemContainer.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Str = TmsStringT<wchar_t>;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_PlaceHolder>> placeHolder_factoryfactory(L"placeHolder");

Str BoolText(bool value) { return value ? L"true" : L"false"; }

// Returns the container around a placeholder. The data source may provide content for this container instead
// of entries for the placeholder.
WContainer* ContainerAround(_ICmnUI_ItemBundle* placeholder) {
    // Climbs from the bundle through its visual and element to the parent. The result is null if
    // one of these links is missing or the parent is not a WContainer.
    IVisual* const visual = placeholder ? placeholder->GetVisual() : nullptr;
    IElement* const element = visual ? visual->GetElement() : nullptr;
    IParent* const above = element ? element->GetParent() : nullptr;
    return above ? dynamic_cast<WContainer*>(above->GetElement()) : nullptr;
}

}  // namespace

WCmnUI_PlaceHolder::WCmnUI_PlaceHolder(WCmnUI_GlobalItemProperties& properties)
    : WItemControl(properties),
      items(TmsUtils::MakeDelegate<&WCmnUI_PlaceHolder::OnItemsChanged>(this)),
      xmlItems(TmsUtils::MakeDelegate<&WCmnUI_PlaceHolder::OnXmlItemsChanged>(this)),
      prefillBarGuid(TmsUtils::MakeDelegate<&WCmnUI_PlaceHolder::OnPrefillChanged>(this)) {}

BindingMap WCmnUI_PlaceHolder::GetBindingMap() {
    // Built at the first call and shared by all placeholders, so it holds member pointers and not
    // the bindings of one object.
    static const BindingMapDestructor map{
        Prop(L"items", &WCmnUI_PlaceHolder::items),
        Prop(L"xmlItems", &WCmnUI_PlaceHolder::xmlItems),
        Prop(L"invokedCmd", &WCmnUI_PlaceHolder::invokedCmd, 0xFFFFFFFF),
        Event<void(unsigned int)>(L"onInvoke", &WCmnUI_PlaceHolder::onInvoke),
        Prop(L"check", &WCmnUI_PlaceHolder::check),
        Prop(L"identify", &WCmnUI_PlaceHolder::identify, 0xFFFFFFFF),
        Prop(L"useCheckIdentify", &WCmnUI_PlaceHolder::useCheckIdentify, 1),
        Prop(L"addSeparator", &WCmnUI_PlaceHolder::addSeparator, 1),
        Prop(L"hideDisabledPrefillItems", &WCmnUI_PlaceHolder::hideDisabledPrefillItems),
        Prop(L"prefillBarGuid", &WCmnUI_PlaceHolder::prefillBarGuid),
    };
    return map;
}

void WCmnUI_PlaceHolder::UpdateItem() {
    UpdateOwnFace();
    // The update of the bindings could replace the generated item that is being pressed, so it
    // waits for a later call.
    if (IsGeneratedItemPressed()) return;
    // A pending read may bring content for the container around. If that container cannot swap its
    // content now, the XML stays unread until a later update.
    if (WContainer* const around = xmlItems.IsReadPending() ? ContainerAround(GetItemBundle()) : nullptr)
        if (!around->CanSwapContent()) return;
    // Resets "identify", to which a generated button may have written its command id.
    {
        // The block ends the hold before the base class updates the bindings.
        const Framework::UpdateHold hold;
        identify.WriteAtOnce(0);
        identify.Update(false);
    }
    WItemControl::UpdateItem();
}

int WCmnUI_PlaceHolder::CreateItem(_ICmnUI_UIItemContainer& container) {
    // CreateBoundItem is no substitute here: it calls CreateItem of WCmnUI_UIItem directly and so
    // passes over WCmnUI_UIItem_PlaceHolder.
    OnItemCreated();
    return WCmnUI_UIItem_PlaceHolder::CreateItem(container);
}

// Collects what generated entries take over from this placeholder: its data context, its tooltip,
// and its GUID as owner and category.
GeneratedEntryDefaults WCmnUI_PlaceHolder::GetEntryDefaults() {
    const Str self = GetGUID().GetString();
    GeneratedEntryDefaults defaults{.context = GetDataContext(), .owner = self, .category = self};
    GetToolTipText(defaults.tooltip);
    return defaults;
}

void WCmnUI_PlaceHolder::OnItemsChanged() {
    if (!CanReplaceGeneratedItems()) return SetForceRefresh(true);
    TmsPlatform::Guarded([this] {  // an entry without a caption throws, and the entries after it are left out
        ReplaceGeneratedItems([this] { GenerateItems(); });
    });
}

int WCmnUI_PlaceHolder::GenerateItems() {
    const GeneratedEntryDefaults defaults = GetEntryDefaults();
    auto* const factory = GetFrameWorkMgr()->GetInterface<_ICmnUI_UIItemFactory>();
    // The first entry goes directly after the placeholder. If the placeholder has index 3, the
    // entries get the positions 4, 5 and so on. An entry that cannot be inserted uses up no
    // position.
    int position = static_cast<int>(GetItemIndex()) + 1;
    const EntryList entries = items;
    for (const WCmnUI_PlaceholderContentData& entry : entries) {
        WCmnUI_Guid guid = entry.guid;
        // An entry with a GUID and without fourthFlag is inserted under this GUID, and its item
        // properties are left alone.
        if (guid.IsEmpty() || entry.fourthFlag) {
            const GeneratedEntryText text(entry.GetCaption(), defaults.tooltip);
            guid =
                factory->CreateTemporaryCommandItem(defaults.context, entry.number, entry.guid.GetString());
            // An entry with a GUID of its own keeps its item. In the former list, it may have had another id.
            defaults.context->GetGIPMgr()->GetItemProperties(guid).SetCommandId(entry.number);
            WDynamicButtonFactory::SetupItemProperties(guid, defaults.context,
                                                       {.caption = text.caption,
                                                        .tooltip = text.tooltip,
                                                        .tooltipGuid = text.tooltipGuid,
                                                        .icon = entry.secondText,
                                                        .check = BoolText(entry.firstFlag),
                                                        .radio = BoolText(entry.secondFlag),
                                                        .enable = BoolText(entry.thirdFlag),
                                                        .category = defaults.category,
                                                        .newForVersion = entry.thirdText});
        }
        // Tests the GUID of the entry and not the local one, which has been filled by now. Only an
        // item made for an entry without a GUID is temporary.
        if (entry.guid.IsEmpty()) MarkAsTemporary(guid);
        if (!InsertGenerated(guid, position)) continue;
        AdoptGenerated(position++);
    }
    return 1;
}

void WCmnUI_PlaceHolder::OnXmlItemsChanged() {
    const WXmlNode node = xmlItems;
    // While AddNativeMenuEntries updates the binding, the bar must stay as it is. Without a
    // container, there is no place for the items.
    if (ignoreXmlChange || !node.IsValid() || !GetItemContainer()) return;
    // The data source provides either entries for this placeholder or, in a "uiConfigData" element, content
    // for the container around the placeholder.
    const bool isContent = node.GetName() == L"uiConfigData";
    // Content for the container does not go through ReplaceGeneratedItems, so this condition
    // applies to entries only.
    if (!isContent && !CanReplaceGeneratedItems()) return SetForceRefresh(true);
    TmsPlatform::Guarded([&] {
        if (isContent) {
            if (WContainer* const container = ContainerAround(GetItemBundle()))
                container->SetPlaceholderContent(node, GetGUID().GetString());
            RelayoutRow();
        } else {
            ReplaceGeneratedItems([&] { GenerateFromXml(node); });
        }
    });
}

void WCmnUI_PlaceHolder::GenerateFromXml(const WXmlNode& node) {
    GeneratedEntryDefaults defaults = GetEntryDefaults();
    // In the list, each entry carries these states as flags. In the XML, an entry may leave them
    // out, so they need defaults.
    defaults.check = defaults.radio = L"false";
    defaults.enable = L"true";
    const Str ownVersion = GlobalItemProps().NewForVersion();
    int position = static_cast<int>(GetItemIndex()) + 1;
    for (const WXmlNode& entry : node.GetNodes(L"itemData")) {
        // The defaults object is shared by the entries, so this is set in each turn. Otherwise an
        // entry without the attribute would take the value of the entry before it.
        defaults.newForVersion = entry.Attribute(L"@newForVersion").GetString(ownVersion);
        const WCmnUI_Guid item = MakeGeneratedItem(entry, defaults);
        if (entry.Attribute(L"@guid").GetString().IsEmpty()) MarkAsTemporary(item);
        if (item.IsEmpty() || !InsertGenerated(item, position)) continue;
        AdoptGenerated(position++);
    }
}

WCmnUI_ToolBarData* WCmnUI_PlaceHolder::FindPrefillBar() {
    ICmnUI_FrameWrkMgr* const manager = GetFrameWorkMgr();
    return manager ? FindBar(manager, prefillBarGuid, manager->GetDataContext()) : nullptr;
}

// Inserts the items of the prefill bar before this item. If "prefillBarGuid" names another bar later, the
// items of the former bar stay.
void WCmnUI_PlaceHolder::OnPrefillChanged() {
    if (!CanReplaceGeneratedItems()) return SetForceRefresh(true);
    TmsPlatform::Guarded([&] {
        WCmnUI_ToolBarData* const bar = FindPrefillBar();
        // The items of the same bar are not inserted twice while they are still there. Once a
        // rebuild has removed them, they are inserted again although the GUID is unchanged.
        if (!bar || (prefilledBar == prefillBarGuid.GetValue() && HasPrefilledItems())) return;
        prefilledBar = prefillBarGuid;
        // Each insertion pushes the placeholder on by one. If it has index 2 and a separator is
        // wanted, the separator goes to 2 and the first item to 3, and the placeholder ends up at
        // 4.
        int position = static_cast<int>(GetItemIndex());
        bool needsSeparator = addSeparator == 1;
        FindInBar(bar, [&](_ICmnUI_ItemBundle& bundle) {
            const WCmnUI_Guid item = GetItemGuid(bundle);
            if (hideDisabledPrefillItems && !IsCommandEnabled(item, GetDataContext())) return false;
            // The separator waits for the first item that passes the filter, so a bar without such
            // an item adds no separator.
            if (needsSeparator && InsertItemAt(kSeparatorItem, position)) ++position;
            needsSeparator = false;
            if (InsertItemAt(item, position)) {
                ++position;
                lastPrefilled = item;
            }
            return false;
        });
    });
}

// Whether the prefilled items are still before this item. They stay when the bar changes its orientation, but
// are removed when the bar is rebuilt.
bool WCmnUI_PlaceHolder::HasPrefilledItems() {
    _ICmnUI_ModeData* const mode = GetItemContainer()->GetContainerData()->GetCurrentModeData();
    _ICmnUI_ItemBundle* before = nullptr;
    const int index = static_cast<int>(GetItemIndex());
    // Looks only at the direct neighbour: it must be temporary and have the GUID of the item
    // inserted last. At index 0, there is no neighbour.
    return mode && index > 0 && mode->GetBundleAt(index - 1, &before) && before->IsTemporary() &&
           GetItemGuid(*before) == lastPrefilled;
}

bool WCmnUI_PlaceHolder::HasEnabledContent() {
    // Asks the prefill bar itself, so the answer does not depend on whether its items are inserted
    // yet. The list and the XML are not considered.
    return HasEntryToOffer(FindPrefillBar(), GetDataContext(), hideDisabledPrefillItems != 0);
}

bool WCmnUI_PlaceHolder::AddNativeMenuEntries(HMENU menu) {
    // The update may call OnXmlItemsChanged, which would change the bar. The flag makes that
    // handler return at once.
    ignoreXmlChange = true;
    xmlItems.Update(false);
    ignoreXmlChange = false;
    WCmnUI_BarDataMgr* const registry = BarDataMgrOf(GetFrameWorkMgr());
    const WXmlNode node = xmlItems;
    // False means that nothing was appended. Once filling has begun the result is true, even if an
    // entry fails.
    if (!node.IsValid() || !registry) return false;
    TmsPlatform::Guarded([&] {  // if an entry cannot be created, the entries after it are left out
        FillNativeMenu(menu, node, registry->CommandEmulator());
    });
    return true;
}

WCmnUI_Guid WCmnUI_PlaceHolder::GetNativeEntryItem(const WXmlNode& entry,
                                                   const GeneratedEntryDefaults& defaults) {
    // A text seen for the first time gets an empty GUID, which the next line fills through the
    // reference. If that throws, the GUID stays empty and the next call tries again. Entries with
    // equal text share one item.
    WCmnUI_Guid& item = nativeEntries[entry.GetXml()];
    if (item.IsEmpty()) item = MakeGeneratedItem(entry, defaults);
    return item;
}

void WCmnUI_PlaceHolder::FillNativeMenu(HMENU menu, const WXmlNode& entries,
                                        WCommandHandlingEmulator& emulator) {
    GeneratedEntryDefaults defaults = GetEntryDefaults();
    const Str ownVersion = GlobalItemProps().NewForVersion();
    for (const WXmlNode& entry : entries.GetNodes(L"itemData")) {
        const auto is = [&](const wchar_t* name, const wchar_t* value) {
            return EqualsNoCase(entry.Attribute(name).GetString(), value);
        };
        // Of the entries that name an item by its GUID, only separators appear in a native menu.
        if (const WCmnUI_Guid existing = entry.Attribute(L"@guid").GetString(); !existing.IsEmpty()) {
            if (existing == kSeparatorItem) AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
            continue;
        }
        const GeneratedEntryText text(entry.Attribute(L"@text").GetString(), defaults.tooltip);
        const WXmlNode container = entry.GetNode(L"container");
        if (container.IsValid()) {
            // A submenu without entries is left out altogether.
            if (!container.DoesNodeExist(L"itemData")) continue;
            const HMENU subMenu = CreatePopupMenu();
            // The submenu is attached before it is filled. From then on it belongs to the menu
            // above and is destroyed with it, even if one of its entries throws.
            AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(subMenu), text.caption);
            FillNativeMenu(subMenu, container, emulator);
            continue;
        }
        defaults.newForVersion = entry.Attribute(L"@newForVersion").GetString(ownVersion);
        // Upper and lower case do not matter. An entry without these attributes is unchecked and
        // enabled.
        const UINT flags =
            (is(L"@check", L"true") ? MF_CHECKED : 0) | (is(L"@enable", L"false") ? MF_DISABLED : 0);
        AppendMenuW(menu, MF_STRING | flags, emulator.GetCommandId(GetNativeEntryItem(entry, defaults)),
                    text.caption);
    }
}
