#pragma once

#include "buttons/ItemControl.h"
#include "buttons/UIItem_ToolsPlaceholder.h"

class WCmnUI_ToolBarData;

// Shows the tools of the group to which the active tool belongs.
class WCmnUI_ToolTray : public WItemControl<WCmnUI_ToolTray, WCmnUI_UIItem_ToolsPlaceholder> {
public:
    explicit WCmnUI_ToolTray(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    void UpdateItem() override;
    bool IsRefreshNeeded() override { return false; }
    int GenerateItems() override;

private:
    void CollectGroups();
    bool FindActiveGroup();  // true: the active group has changed
    bool SetActiveGroup(const TmsStringT<wchar_t>& group);
    WCmnUI_ToolBarData* FindBar(const TmsStringT<wchar_t>& group);
    void OnActiveChanged();
    void OnCollapseChanged();
    void Collapse();

    ITamsoBinding<TmsStringT<wchar_t>> currentActiveOfGroup;
    ITamsoBinding<int> collapse;
    std::vector<TmsStringT<wchar_t>> groups;  // GUIDs of the groups' buttons, collected when first needed
    TmsStringT<wchar_t> activeGroup;          // empty: none
};
