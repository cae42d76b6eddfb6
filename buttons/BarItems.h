#pragma once

#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/ItemIterator.h"
#include "items/KnownGuids.h"

// Command bars as the buttons need them that open them or show their items.

// What draws a separator wherever items are generated.

WCmnUI_ToolBarData* FindBar(ICmnUI_FrameWrkMgr* manager, const WCmnUI_Guid& bar, IDataContext* context);
// A menu for one opening; null: it was refused.
WCmnUI_ToolBarData* CreateTemporaryMenu(ICmnUI_FrameWrkMgr* manager, const WCmnUI_Guid& bar,
                                        IDataContext* context, const wchar_t* name);

// Visits the items that apply, in all modes or in one; true ends the walk and is the answer. No bar has no
// items.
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
// Whether the bar has more to offer than separators.
bool HasEntryToOffer(WCmnUI_ToolBarData* bar, IDataContext* context, bool onlyEnabled);
