#pragma once

#include <unordered_set>

#include "items/Guid.h"
#include "platform/host/unknown.h"

class WCmnUI_GlobalItemProperties;
class WorkspaceComparison;

// Provides the properties of items by GUID. They are created at the first request, and exist as long as the
// manager, unless `DropItemProperties` or `Clear` deletes them.
class _ICmnUI_GlobalItemPropMgr : public ICmnUI_Unknown {
public:
    using Str = TmsStringT<wchar_t>;

    // Takes ownership. If the item exists and is available, it keeps its former properties.
    virtual void AddItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties* properties) = 0;
    // Deletes the properties of a container that is destroyed and whose GUID will not be used again.
    virtual void DropItemProperties(const WCmnUI_Guid& guid) = 0;
    virtual void RemoveComponentItems(const Str& component) = 0;
    // Throws if the item is not available.
    virtual WCmnUI_GlobalItemProperties& GetItemProperties(const WCmnUI_Guid& guid) = 0;
    // False: there is no such item, or `create` is false and nothing has requested the item yet. If
    // `properties` is set nevertheless, the item exists, but cannot be created.
    virtual bool FindItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties,
                                    bool create) = 0;
    virtual bool GetGuidFromCommandID(unsigned commandId, Str& guid) = 0;
    virtual bool FindDynamicCommandItem(const Str& category, const Str& command, Str& guid) = 0;
    virtual bool FindHostedControlItem(const Str& name, const Str& qualifier, Str& guid) = 0;
    // To be called after the documents were loaded again. With a comparison, only reads items again that
    // differ or could not be created, and all bars except `keptBars`.
    virtual void InvalidateAll(const WorkspaceComparison* comparison = nullptr,
                               const std::unordered_set<WCmnUI_Guid>& keptBars = {}) = 0;
    virtual void NotifyShortcutsChanged() = 0;
    // Makes the item read its binding texts again when the data source is destroyed.
    virtual void AttachDataSource(const WCmnUI_Guid& guid, const Str& dataSourceName) = 0;
    virtual void OnContextShutdown() {}
    virtual bool Clear() = 0;
    virtual void ClearCommandIdCache() = 0;
    virtual bool CreateItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties) = 0;
};
