/*
 * Holds the tooltip state of a frame as bindable properties: a new item waits in a pending field
 * until the timer runs out and Publish tells the listeners, while a custom tooltip is announced at
 * once.
 */
#include "containers/ItemContDS.h"

#include "binding/ActiveViewDataContextDS.h"

static DataSourceFactory<ItemContDS> itemContDS_factory(L"frame");

ItemContDS::ItemContDS() : publishTimer(TmsUtils::MakeDelegate<&ItemContDS::Publish>(this)) {}

void ItemContDS::FillDataSourceMap() {
    RegisterStringProperty<&ItemContDS::GetTooltipItem>(L"TooltipItem");
    RegisterStringProperty<&ItemContDS::GetCustomTooltipGuid>(L"CustomTooltipGuid");
    MakeEventSource(L"Customize");
}

ItemContDS* ItemContDS::Find(IDataContext* context) { return Framework::FindDataSource<ItemContDS>(context); }

void ItemContDS::SetPendingTooltipItem(const Str& guid, unsigned milliseconds) {
    // Naming the pending item again does not restart its time.
    if (guid == pendingTooltipItem) return;
    publishTimer.Stop();
    pendingTooltipItem = guid;
    if (!guid.IsEmpty()) publishTimer.Start(milliseconds);
}

void ItemContDS::Publish() {
    publishTimer.Stop();
    // True if the pointer left the published item and came back in time.
    if (pendingTooltipItem == tooltipItem) return;
    tooltipItem = pendingTooltipItem;
    UpdateListeners(L"TooltipItem");
}

void ItemContDS::SetCustomTooltip(const Str& guid) {
    if (EqualsNoCase(guid, customTooltipGuid)) return;
    customTooltipGuid = guid;
    UpdateListeners(L"CustomTooltipGuid");
}
