#pragma once

#include <unordered_set>

#include "items/Guid.h"
#include "platform/host/unknown.h"

class WCmnUI_GlobalItemProperties;
class WorkspaceComparison;

// Provides the properties of items by GUID, and reads those of items in the documents at the first request.
// The properties of an available item exist until `DropItemProperties` or `Clear` is called, or the manager
// is destroyed.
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
    // False with `properties` set: the item exists, but cannot be created. False with null: there is no such
    // item, or `create` is false and nothing has requested the item yet.
    virtual bool FindItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties,
                                    bool create) = 0;
    virtual bool GetGuidFromCommandID(unsigned commandId, Str& guid) = 0;
    virtual bool FindDynamicCommandItem(const Str& category, const Str& command, Str& guid) = 0;
    virtual bool FindHostedControlItem(const Str& name, const Str& qualifier, Str& guid) = 0;
    // Makes items read their definitions again after the documents were loaded again, except the bars in
    // `keptBars`. With `comparison`, also skips items that have not changed, unless their binds could not be
    // created.
    virtual void InvalidateAll(const WorkspaceComparison* comparison = nullptr,
                               const std::unordered_set<WCmnUI_Guid>& keptBars = {}) = 0;
    virtual void NotifyShortcutsChanged() = 0;
    // Releases the item's binds when the data source is destroyed. The next use of the item creates them
    // again.
    virtual void AttachDataSource(const WCmnUI_Guid& guid, const Str& dataSourceName) = 0;
    virtual void OnContextShutdown() {}
    virtual bool Clear() = 0;
    virtual void ClearCommandIdCache() = 0;
    virtual bool CreateItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties) = 0;
};
