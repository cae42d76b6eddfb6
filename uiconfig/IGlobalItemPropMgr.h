#pragma once

#include <unordered_set>

#include "items/Guid.h"
#include "platform/host/unknown.h"

class WCmnUI_GlobalItemProperties;
class WorkspaceComparison;

// Stores the properties of items by GUID. If an item is defined in the XML documents, its properties are
// created at the first request.
// The reference that `GetItemProperties` returns stays valid until `DropItemProperties` is called for this
// item, `Clear` is called, or the manager is destroyed.
class _ICmnUI_GlobalItemPropMgr : public ICmnUI_Unknown {
public:
    using Str = TmsStringT<wchar_t>;

    // Takes ownership. If the manager has properties of this item already, and the item is available, keeps
    // those and deletes the new ones.
    virtual void AddItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties* properties) = 0;
    // Deletes the properties of an item or container that is destroyed, and whose GUID will not be used
    // again.
    virtual void DropItemProperties(const WCmnUI_Guid& guid) = 0;
    virtual void RemoveComponentItems(const Str& component) = 0;
    // Throws if the item is not available.
    virtual WCmnUI_GlobalItemProperties& GetItemProperties(const WCmnUI_Guid& guid) = 0;
    // Returns false if the item cannot be used. `properties` then shows why:
    // - null: the item is unknown. If `create` is false, this includes items whose definition has not been
    // read yet.
    // - not null: the item is known, but its definition lacks a type, or its binds could not be created.
    virtual bool FindItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties,
                                    bool create) = 0;
    virtual bool GetGuidFromCommandID(unsigned commandId, Str& guid) = 0;
    virtual bool FindDynamicCommandItem(const Str& category, const Str& command, Str& guid) = 0;
    virtual bool FindHostedControlItem(const Str& name, const Str& qualifier, Str& guid) = 0;
    // Call this after the documents have changed. All items and bars, also those of child contexts, then read
    // their definitions again, except:
    // - bars in `keptBars`
    // - items that have not changed according to `comparison`, and whose binds have not failed
    virtual void InvalidateAll(const WorkspaceComparison* comparison = nullptr,
                               const std::unordered_set<WCmnUI_Guid>& keptBars = {}) = 0;
    virtual void NotifyShortcutsChanged() = 0;  // also for child contexts
    // Makes the item watch a data source that its binds use. When the data source is destroyed, the item
    // releases its binds, and creates them again at its next use.
    virtual void AttachDataSource(const WCmnUI_Guid& guid, const Str& dataSourceName) = 0;
    virtual void OnContextShutdown() {}
    virtual bool Clear() = 0;
    virtual void ClearCommandIdCache() = 0;
    virtual bool CreateItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties) = 0;
};
