#pragma once

#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/ItemIterator.h"
#include "items/KnownGuids.h"

// Access to command bars, for buttons that open a bar or show its items.

WCmnUI_ToolBarData* FindBar(ICmnUI_FrameWrkMgr* manager, const WCmnUI_Guid& bar, IDataContext* context);
// Creates an empty menu. The manager owns the menu, and deletes it after it has closed. If the menu never
// opens, it is deleted when the next one is created. Null: the menu could not be created.
WCmnUI_ToolBarData* CreateTemporaryMenu(ICmnUI_FrameWrkMgr* manager, const WCmnUI_Guid& bar,
                                        IDataContext* context, const wchar_t* name);

// Calls `visit` for each item of the bar that can be shown, until `visit` returns true. Returns false if it
// never does. An empty mode stands for all modes.
template <class Visit>
bool FindInBar(WCmnUI_ToolBarData* bar, Visit visit, const TmsStringT<wchar_t>& mode = {}) {
    if (!bar) return false;
    WCmnUI_ItemIterator items(bar->AsContainerData(), mode);
    items.Start();
    _ICmnUI_ItemBundle* bundle = nullptr;
    while (items.Next(&bundle))
        if (bundle->IsApplicable() && visit(*bundle)) return true;
    return false;
}

WCmnUI_Guid GetItemGuid(_ICmnUI_ItemBundle& bundle);
bool IsCommandEnabled(const WCmnUI_Guid& item, IDataContext* context);
// Whether the bar contains an item that is not a separator. With `onlyEnabled`, disabled items do not count.
bool HasEntryToOffer(WCmnUI_ToolBarData* bar, IDataContext* context, bool onlyEnabled);
