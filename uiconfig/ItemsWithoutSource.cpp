/*
 * Keeps a process-wide map from the address of an item to the data sources it lacks and to whether
 * its binds failed. Record fills the map, and Retry reads an item again once one of its names can
 * be resolved. Retry dereferences the addresses, so Remove has to be called before an item is
 * destroyed.
 */
#include "uiconfig/ItemsWithoutSource.h"

#include <algorithm>
#include <map>
#include <vector>

#include "binding/DataContext.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

namespace {

struct Missing {
    TmsUtils::Weak<DataContext> context;  // items may outlive their context
    std::set<Str> names;
    bool failed = false;
};
std::map<const WCmnUI_GlobalItemProperties*, Missing>& WaitingItems() {
    // Never destroyed: items still unregister at the end of the process.
    static auto& items = *new std::map<const WCmnUI_GlobalItemProperties*, Missing>;
    return items;
}

}  // namespace

void ItemsWithoutSource::Record(WCmnUI_GlobalItemProperties& item, std::set<Str> names, bool failed) {
    // A failed item without missing names is recorded too. HasFailed then reports it, but Retry
    // does not pick it, as there is no name to look for.
    if (!names.empty() || failed)
        WaitingItems()[&item] = {TmsUtils::GetWeak(dynamic_cast<DataContext*>(item.GetItemDataContext())),
                                 std::move(names), failed};
}
void ItemsWithoutSource::Remove(WCmnUI_GlobalItemProperties& item) { WaitingItems().erase(&item); }
bool ItemsWithoutSource::HasFailed(const WCmnUI_GlobalItemProperties& item) {
    const auto found = WaitingItems().find(&item);
    return found != WaitingItems().end() && found->second.failed;
}

std::set<Str> ItemsWithoutSource::Retry(IDataContext* activeView) {
    std::vector<WCmnUI_GlobalItemProperties*> ready;
    // Iterates over a copy: creating a data source may read other items.
    for (const auto& [item, missing] : std::map(WaitingItems())) {
        // Null if the context is gone; then only the active view is asked.
        DataContext* const own = missing.context.Lock();
        const auto exists = [&](const Str& name) {
            return (own && own->GetDataSource(name)) || (activeView && activeView->GetDataSource(name));
        };
        if (std::ranges::any_of(missing.names, exists))
            ready.push_back(const_cast<WCmnUI_GlobalItemProperties*>(item));
    }
    std::set<Str> found;
    for (WCmnUI_GlobalItemProperties* const item : ready) {
        if (!WaitingItems().contains(item)) continue;  // removed while another item was read
        item->ReleaseBinds();
        // The old entry must go before GetBind, so that HasFailed below sees only a failure
        // recorded during this attempt.
        Remove(*item);
        item->GetBind(Str());
        if (!HasFailed(*item)) found.insert(item->GetGuid());
    }
    return found;
}
