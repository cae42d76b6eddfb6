#include "buttons/BarItems.h"

#include "core/IFrameWrkMgr.h"
#include "items/UIDriver.h"
#include "uiconfig/GlobalItemProperties.h"

WCmnUI_ToolBarData* FindBar(ICmnUI_FrameWrkMgr* manager, const WCmnUI_Guid& bar, IDataContext* context) {
    WCmnUI_BarDataMgr* const registry = bar.IsEmpty() ? nullptr : BarDataMgrOf(manager);
    return registry ? registry->FindBarData(bar, context) : nullptr;
}

WCmnUI_ToolBarData* CreateTemporaryMenu(ICmnUI_FrameWrkMgr* manager, const WCmnUI_Guid& bar,
                                        IDataContext* context, const wchar_t* name) {
    WCmnUI_BarDataMgr* const registry = BarDataMgrOf(manager);
    return registry ? registry->GenerateMenu(bar, context, name) : nullptr;
}

bool IsCommandEnabled(const WCmnUI_Guid& item, IDataContext* context) {
    return Framework::Internal::WUIDriver().IsEnabled(item, context);
}

WCmnUI_Guid GetItemGuid(_ICmnUI_ItemBundle& bundle) {
    const WCmnUI_Guid guid = bundle.GetNode().Attribute(L"@guidRef").GetString();
    return guid.IsEmpty() ? bundle.GetItemProperties().GetGuid() : guid;
}

bool HasEntryToOffer(WCmnUI_ToolBarData* bar, IDataContext* context, bool onlyEnabled) {
    if (!bar) return false;
    WCmnUI_ItemIterator items(bar->AsContainerData(), {});
    items.Start();
    _ICmnUI_ItemBundle* bundle = nullptr;
    while (items.Next(&bundle)) {
        const WCmnUI_Guid guid = GetItemGuid(*bundle);
        if (guid != kSeparatorItem && (!onlyEnabled || IsCommandEnabled(guid, context))) return true;
    }
    return false;
}
