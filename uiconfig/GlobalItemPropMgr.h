/*
 * Declares the manager that serves two interfaces from the same set of items: one for the
 * framework itself, with references and ownership, and `IItems`, which mostly wraps it with
 * simpler results.
 */
#pragma once

#include <memory>
#include <unordered_map>

#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/Items.h"

class WCmnUI_GlobalItemPropMgr : public _ICmnUI_GlobalItemPropMgr, public Framework::Internal::IItems {
public:
    using Str = TmsStringT<wchar_t>;

    WCmnUI_GlobalItemPropMgr(_ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context);
    WCmnUI_GlobalItemPropMgr(const WCmnUI_GlobalItemPropMgr&) = delete;
    WCmnUI_GlobalItemPropMgr& operator=(const WCmnUI_GlobalItemPropMgr&) = delete;

    // _ICmnUI_GlobalItemPropMgr
    void AddItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties* properties) override;
    void DropItemProperties(const WCmnUI_Guid& guid) override;
    void RemoveComponentItems(const Str& component) override;
    WCmnUI_GlobalItemProperties& GetItemProperties(const WCmnUI_Guid& guid) override;
    bool FindItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties,
                            bool create) override;
    bool GetGuidFromCommandID(unsigned commandId, Str& guid) override;
    bool FindDynamicCommandItem(const Str& category, const Str& command, Str& guid) override;
    bool FindHostedControlItem(const Str& name, const Str& qualifier, Str& guid) override;
    void InvalidateAll(const WorkspaceComparison* comparison,
                       const std::unordered_set<WCmnUI_Guid>& keptBars) override;
    void NotifyShortcutsChanged() override;
    void AttachDataSource(const WCmnUI_Guid& guid, const Str& dataSourceName) override;
    bool Clear() override;
    // Costs only time: `GetGuidFromCommandID` fills the index again by scanning the items.
    void ClearCommandIdCache() override { guidsByCommandId.clear(); }
    bool CreateItemProperties(const WCmnUI_Guid& guid, WCmnUI_GlobalItemProperties*& properties) override;

    // IItems
    Framework::Internal::IItemProperties* GetItem(const WCmnUI_Guid& guid) override;
    // Returns an empty text if no loaded item matches.
    Str FindDynamicCommand(const Str& category, const Str& command) override;
    Str CreateDynamicCommand(const Str& category, const Str& command) override;
    bool ResetItem(const WCmnUI_Guid& guid) override;
    void RemoveItem(const WCmnUI_Guid& guid) override;
    void NotifyBitmapChanged(const WCmnUI_Guid& guid) override;

private:
    // The result belongs to the manager of the root context.
    WCmnUI_GlobalItemProperties* FindItemMadeInCode(const WCmnUI_Guid& guid);

    _ICmnUI_FrameWrkMgr* frameworkManager;
    IDataContext* context;
    // Owns the properties. Since the map holds pointers, an object keeps its address when the map
    // grows, and pointers handed out stay valid until the item is dropped or replaced or the
    // manager is cleared.
    std::unordered_map<WCmnUI_Guid, std::unique_ptr<WCmnUI_GlobalItemProperties>> items;
    // Only a shortcut for `GetGuidFromCommandID`. Entries may be stale and are checked against
    // `items` before use.
    std::unordered_map<unsigned, Str> guidsByCommandId;
    std::vector<std::unique_ptr<WCmnUI_GlobalItemProperties>> removed;  // bars and panels may still use them
};
