#pragma once

#include <unordered_set>

#include "items/Guid.h"
#include "platform/host/unknown.h"

class WCmnUI_GlobalItemProperties;
class WorkspaceComparison;

// Hands out the properties of items by GUID. They are made at the first question and live as long as the
// manager.
class _ICmnUI_GlobalItemPropMgr : public ICmnUI_Unknown {
public:
    using Str = TmsStringT<wchar_t>;

    // Owned from then on; one that is known stays.
    virtual void AddItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties* properties) = 0;
    // Of a container that goes, whose GUID never comes again.
    virtual void DropItemProperties(const WCmnUI_Guid& guid) = 0;
    virtual void RemoveComponentItems(const Str& component) = 0;
    virtual WCmnUI_GlobalItemProperties& GetItemProperties(
        const WCmnUI_Guid& guid) = 0;  // throws when not available
    // False with properties: there is such an item, but it cannot be made.
    virtual bool FindItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties,
                                    bool create) = 0;
    virtual bool GetGuidFromCommandID(unsigned commandId, Str& guid) = 0;
    virtual bool FindDynamicCommandItem(const Str& category, const Str& command, Str& guid) = 0;
    virtual bool FindHostedControlItem(const Str& name, const Str& qualifier, Str& guid) = 0;
    // The documents were loaded again. With a comparison, only what differs is read anew, and the bars but
    // for those that are kept.
    virtual void InvalidateAll(const WorkspaceComparison* comparison = nullptr,
                               const std::unordered_set<WCmnUI_Guid>& keptBars = {}) = 0;
    virtual void NotifyShortcutsChanged() = 0;
    // The item reads its binding texts again when this data source goes.
    virtual void AttachDataSource(const WCmnUI_Guid& guid, const Str& dataSourceName) = 0;
    virtual void OnContextShutdown() {}
    virtual bool Clear() = 0;
    virtual void ClearCommandIdCache() = 0;
    virtual bool CreateItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties) = 0;
};
