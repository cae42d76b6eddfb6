/*
 * Owns the item properties of one data context and finds them by guid, by command id or by dynamic
 * command. Lookups by guid create missing entries on demand from the app and user documents, and
 * fall back to the root context for items made in code. Command ids are resolved through a small
 * index that is checked on use and may be cleared at any time. Invalidation and shortcut changes
 * travel down from this context to its children. Items taken out with `RemoveItem` or
 * `RemoveComponentItems` stay alive in `removed` until `Clear`.
 */
#include "uiconfig/GlobalItemPropMgr.h"

#include "binding/DataContext.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "items/BoundTexts.h"
#include "items/Exception.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/CommandBarGIP.h"
#include "uiconfig/ItemsWithoutSource.h"
#include "uiconfig/UserUIConfig.h"
#include "uiconfig/WorkspaceComparison.h"

using Str = TmsStringT<wchar_t>;

WCmnUI_GlobalItemPropMgr::WCmnUI_GlobalItemPropMgr(_ICmnUI_FrameWrkMgr* frameworkManager,
                                                   IDataContext* context)
    : frameworkManager(frameworkManager), context(context) {}

// Takes ownership of `properties`. If a usable entry exists already, that entry stays and the new
// object is destroyed on return, so the caller must not go on using its pointer without looking
// the item up again.
void WCmnUI_GlobalItemPropMgr::AddItemProperties(const WCmnUI_Guid& guid,
                                                 WCmnUI_GlobalItemProperties* properties) {
    std::unique_ptr<WCmnUI_GlobalItemProperties> owned(properties), &existing = items[guid];
    // An existing entry may be unavailable because the item was requested before the program created the
    // item. Such an entry is replaced.
    if (!existing || existing->IsUnavailable()) existing = std::move(owned);
}

// Destroys the properties when the function returns, unlike `RemoveItem`, which keeps them alive.
// `extract` holds the object long enough to ask it for its command id.
void WCmnUI_GlobalItemPropMgr::DropItemProperties(const WCmnUI_Guid& guid) {
    const auto existing = items.extract(guid);
    if (existing.empty()) return;
    const auto command = guidsByCommandId.find(existing.mapped()->GetCommandId());
    // Several items can share a command id, so the index entry is erased only if it leads to this
    // item.
    if (command != guidsByCommandId.end() && guid == command->second) guidsByCommandId.erase(command);
}

void WCmnUI_GlobalItemPropMgr::RemoveComponentItems(const Str& component) {
    try {
        for (auto item = items.begin(); item != items.end();) {
            Str own;
            try {
                own = item->second->Component();
            } catch (const WCmnUI_ExceptionItemNotInBaseline&) {  // the definition of the item was removed
            }
            // Moves on before the entry is erased, because erasing invalidates the iterator to
            // that entry but not the others.
            const auto entry = item++;
            if (own.IsEmpty() || own != component) continue;
            removed.push_back(std::move(entry->second));
            items.erase(entry);
        }
    } catch (...) {
        throw Str(L"Global item properties not found for given Command ID.");
    }
    ClearCommandIdCache();
}

// For callers that cannot go on without the item: creates it if needed and throws where
// `FindItemProperties` returns false.
WCmnUI_GlobalItemProperties& WCmnUI_GlobalItemPropMgr::GetItemProperties(const WCmnUI_Guid& guid) {
    WCmnUI_GlobalItemProperties* properties = nullptr;
    if (FindItemProperties(guid, properties, true)) return *properties;
    ThrowItemException<WCmnUI_ExceptionItemNotAvailable>(
        Str::Format(L"Item %s not available.", guid.GetString()),
        L"WCmnUI_GlobalItemPropMgr::GetItemProperties()");
}

// Looks in this context first, then creates the item from the documents if `create` is set, and
// finally tries the root context. The result belongs to a manager and not to the caller. False can
// come with a pointer that is not null, for an item that is unavailable or recorded as failed, so
// callers that need a working item must test the result.
bool WCmnUI_GlobalItemPropMgr::FindItemProperties(const WCmnUI_Guid& guid,
                                                  WCmnUI_GlobalItemProperties*& properties, bool create) {
    properties = nullptr;
    try {
        const auto existing = items.find(guid);
        if (existing != items.end()) {
            properties = existing->second.get();
            // After `ResetCache` the node is gone, and `Node()` searches the documents again. If
            // the item is no longer in them, this throws, and the handler below turns the entry
            // into "not found".
            if (!properties->HasNoAttributes()) properties->Node();
        } else {
            // Returns at once, without asking the root context.
            if (!create) return false;
            if (CreateItemProperties(guid, properties)) AddItemProperties(guid, properties);
        }
    } catch (const WCmnUI_ExceptionItemNotInBaseline&) {
        properties = nullptr;
    }
    // For an item that is made in code, the documents contain at most the user's changes. Uses the properties
    // that the code has made.
    if (!properties || properties->IsUnavailable())
        if (WCmnUI_GlobalItemProperties* const madeInCode = FindItemMadeInCode(guid)) properties = madeInCode;
    return properties && !properties->IsUnavailable() && !ItemsWithoutSource::HasFailed(*properties);
}

// Searches the root context for an item that was made in code. An item that is registered only there may also
// be shown by menus in other contexts. Null: not found, or this manager itself belongs to the root context.
WCmnUI_GlobalItemProperties* WCmnUI_GlobalItemPropMgr::FindItemMadeInCode(const WCmnUI_Guid& guid) {
    IDataContext* const root = frameworkManager->GetDataContext();
    // The second test also ends the recursion, since the call below enters `FindItemProperties` of
    // the root manager, which comes back to this function.
    if (!root || root == context) return nullptr;
    WCmnUI_GlobalItemProperties* properties = nullptr;
    root->GetGIPMgr()->FindItemProperties(guid, properties, false);
    return properties && properties->IsTemporary() ? properties : nullptr;
}

// The new object is not registered here. The caller owns it and hands it to `AddItemProperties`.
bool WCmnUI_GlobalItemPropMgr::CreateItemProperties(const WCmnUI_Guid& guid,
                                                    WCmnUI_GlobalItemProperties*& properties) {
    properties = nullptr;
    WCmnUI_FrameWorkMgrPriv* const priv = frameworkManager->GetFrameWorkMgrPriv();
    auto node =
        std::make_unique<WXmlCompositeNode>(priv->GetAppUIConfig().GetDoc(), priv->GetUserUIConfig().GetDoc(),
                                            WXPath::Format(L"items/itemData[@guid='%s']", guid.GetString()));
    if (!node->Validate()) return false;
    properties = new WCmnUI_GlobalItemProperties(frameworkManager, context, guid, std::move(node));
    return true;
}

bool WCmnUI_GlobalItemPropMgr::GetGuidFromCommandID(unsigned commandId, Str& guid) {
    guid = Str();
    // Each item without a type that has a dynamic command gets `kMacroButtonCommand`, so that id
    // cannot identify a single item.
    if (commandId == kMadeInCodeCommand || commandId == kMacroButtonCommand) return false;
    // The id of a menu entry from data belongs to its data source. The program may use the same id for
    // another command.
    const auto hasCommand = [commandId](WCmnUI_GlobalItemProperties& item) {
        return item.GetCommandId() == commandId &&
               !(item.IsTemporary() && item.GetType() == L"dynamicButton");
    };
    // The index may be out of date, because the item can have been removed or replaced since. A
    // hit therefore counts only if the item still exists and still has the command.
    const auto cached = guidsByCommandId.find(commandId);
    if (cached != guidsByCommandId.end())
        if (const auto item = items.find(cached->second); item != items.end() && hasCommand(*item->second)) {
            guid = cached->second;
            return true;
        }
    // Scans all items and remembers the hit. If several items share the id, whichever the
    // unordered map yields first is taken.
    for (const auto& [itemGuid, properties] : items)
        if (hasCommand(*properties)) {
            guid = guidsByCommandId[commandId] = itemGuid.GetString();
            return true;
        }
    return false;
}

// Searches only items that are already loaded, not the documents. `guid` stays untouched if
// nothing matches, which `FindDynamicCommand` relies on to return an empty text.
bool WCmnUI_GlobalItemPropMgr::FindDynamicCommandItem(const Str& category, const Str& command, Str& guid) {
    for (const auto& [itemGuid, properties] : items) {
        try {
            if (properties->DynamicCategory() != category || properties->GetDynamicCommand() != command)
                continue;
            guid = itemGuid.GetString();
            return true;
        } catch (const WCmnUI_ExceptionItemNotInBaseline&) {  // the definition of the item was removed
        }
    }
    return false;
}

// Searches the documents, so the item need not be loaded. The type is compared as qualifier,
// comma, name: `A` and `B` give `A,B`. A failure inside the guarded part means "not found".
bool WCmnUI_GlobalItemPropMgr::FindHostedControlItem(const Str& name, const Str& qualifier, Str& guid) {
    bool found = false;
    Guarded([&] {
        const Str hostedType = qualifier.IsEmpty() ? name : qualifier + L"," + name;
        WCmnUI_FrameWorkMgrPriv* const priv = frameworkManager->GetFrameWorkMgrPriv();
        const WXmlCompositeNode node(
            priv->GetAppUIConfig().GetDoc(), priv->GetUserUIConfig().GetDoc(),
            WXPath::Format(L"items/itemData[@type='wpfhost'][@hostedType='%s']", hostedType));
        if (!node.Validate()) return;
        guid = node.ReadableAttribute(L"@guid").GetString();
        found = true;
    });
    return found;
}

void WCmnUI_GlobalItemPropMgr::InvalidateAll(const WorkspaceComparison* comparison,
                                             const std::unordered_set<WCmnUI_Guid>& keptBars) {
    // Bars are judged by `keptBars` alone, and `typeid` matches exactly that class, not classes
    // derived from it. Other items keep their cache only if the comparison finds them the same and
    // they have not failed. Without a comparison they are all reset.
    const auto keepsCache = [&](const WCmnUI_Guid& guid, const WCmnUI_GlobalItemProperties& properties) {
        if (typeid(properties) == typeid(WCommandBarGIP)) return keptBars.contains(guid);
        return comparison && comparison->IsItemSame(guid) && !ItemsWithoutSource::HasFailed(properties);
    };
    std::vector<WCmnUI_Guid> shown;  // in documents and dialogs that stay open
    Guarded([&] {
        for (const auto& [guid, properties] : items) {
            if (keepsCache(guid, *properties)) continue;
            properties->ResetCache();
            if (properties->AreListenersAvailable(L"Caption")) shown.push_back(guid);
        }
    });
    ClearCommandIdCache();
    // Runs after the loop over `items`, because reading texts and calling listeners may add or
    // remove items. Each item is looked up again for that reason, and guarded separately so that
    // one failure does not stop the rest.
    for (const WCmnUI_Guid& guid : shown)
        Guarded([&] {
            const auto item = items.find(guid);
            if (item == items.end()) return;
            WCmnUI_GlobalItemProperties& properties = *item->second;
            ReadBoundTexts(properties);
            properties.UpdateListeners(L"Caption,Bitmap");
        });
    DataContext::ForEachChild(
        context, [&](IDataContext* child) { child->GetGIPMgr()->InvalidateAll(comparison, keptBars); });
}
void WCmnUI_GlobalItemPropMgr::NotifyShortcutsChanged() {
    Guarded([&] {
        for (const auto& [guid, properties] : items) properties->OnShortcutChanged();
    });
    DataContext::ForEachChild(context,
                              [](IDataContext* child) { child->GetGIPMgr()->NotifyShortcutsChanged(); });
}
// Creates the item if needed. When the data source is destroyed, the item releases its binds.
void WCmnUI_GlobalItemPropMgr::AttachDataSource(const WCmnUI_Guid& guid, const Str& dataSourceName) {
    Guarded(
        [&] { GetItemProperties(guid).WatchDataSource(context->GetDataSourceReference(dataSourceName)); });
}
// Also destroys the objects in `removed`, so bars and panels must no longer use them.
bool WCmnUI_GlobalItemPropMgr::Clear() {
    items.clear();
    removed.clear();
    ClearCommandIdCache();
    return true;
}

Framework::Internal::IItemProperties* WCmnUI_GlobalItemPropMgr::GetItem(const WCmnUI_Guid& guid) {
    WCmnUI_GlobalItemProperties* properties = nullptr;
    return FindItemProperties(guid, properties, true) ? properties : nullptr;
}
Str WCmnUI_GlobalItemPropMgr::FindDynamicCommand(const Str& category, const Str& command) {
    Str guid;
    FindDynamicCommandItem(category, command, guid);
    return guid;
}
Str WCmnUI_GlobalItemPropMgr::CreateDynamicCommand(const Str& category, const Str& command) {
    auto* const factory = frameworkManager->GetInterface<_ICmnUI_UIItemFactory>();
    // The factory expects the command first and then the category, the reverse of this function.
    return factory ? Str(factory->CreateDynamicCommandItem(command, category).GetString()) : Str();
}

bool WCmnUI_GlobalItemPropMgr::ResetItem(const WCmnUI_Guid& guid) {
    bool isReset = false;
    Guarded([&] {
        WCmnUI_GlobalItemProperties& item = GetItemProperties(guid);
        // An item that the user has created gets blank references and a blank icon. Any other item
        // is restored from the file, except one with a dynamic category, which only loses its user
        // properties below.
        if (item.IsUserCreated()) {
            item.SetCaptionRef(kBlankItem);
            item.SetTooltipRef(kBlankItem);
            item.SetIcon(Str(L"guid://") + kBlankItem);
        } else if (item.DynamicCategory().IsEmpty()) {
            frameworkManager->GetFrameWorkMgrPriv()->GetUserUIConfig().RestoreSectionFromFile(
                WXPath::Format(L"items/itemData[@guid='%s']", guid.GetString()).GetText());
        }
        item.ResetUserProperties();
        isReset = true;
    });
    return isReset;
}

// The object moves to `removed` instead of being destroyed. Its command id has to be read before
// the move empties the map entry.
void WCmnUI_GlobalItemPropMgr::RemoveItem(const WCmnUI_Guid& guid) {
    Guarded([&] {
        const auto found = items.find(guid);
        if (found == items.end()) return;
        guidsByCommandId.erase(found->second->GetCommandId());
        removed.push_back(std::move(found->second));
        items.erase(found);
    });
}
void WCmnUI_GlobalItemPropMgr::NotifyBitmapChanged(const WCmnUI_Guid& guid) {
    Guarded([&] {
        GetItemProperties(guid).ForEachContext(
            [](WCmnUI_GlobalItemProperties& item) { item.UpdateListeners(L"Bitmap"); });
    });
}
