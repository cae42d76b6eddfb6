#pragma once

#include "binding/IDataContext.h"
#include "platform/bindery/data-source.h"
#include "platform/glazier/timer.h"

// What the containers of one frame report about their items: the item that the pointer was over last, the
// custom tooltip shown last, and that items were customized.
class ItemContDS : public DataSource<ItemContDS> {
public:
    using Str = TmsStringT<wchar_t>;

    ItemContDS();

    void FillDataSourceMap();
    static ItemContDS* Find(IDataContext* context);  // null: the context has no such data source

    // Sets "TooltipItem" to `guid` after this time, unless another item is set before. An empty `guid` only
    // cancels the pending change.
    void SetPendingTooltipItem(const Str& guid, unsigned milliseconds);
    void SetCustomTooltip(const Str& guid);
    void OnCustomized() { UpdateListeners(L"Customize"); }

private:
    const Str& GetTooltipItem() { return tooltipItem; }
    const Str& GetCustomTooltipGuid() { return customTooltipGuid; }
    void Publish();

    Str customTooltipGuid;
    Str tooltipItem;
    Str pendingTooltipItem;
    Glazier::WTimer publishTimer;
};
