#include "uiconfig/ItemsWithoutSource.h"

#include <algorithm>
#include <map>
#include <vector>

#include "binding/IDataContext.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

namespace {

struct Missing {
    std::set<Str> names;
    bool failed = false;
};
std::map<const WCmnUI_GlobalItemProperties*, Missing>& WaitingItems() {
    static auto& items = *new std::map<const WCmnUI_GlobalItemProperties*, Missing>;  // asked until the end
    return items;
}

}  // namespace

void ItemsWithoutSource::Note(WCmnUI_GlobalItemProperties& item, std::set<Str> names, bool failed) {
    if (!names.empty() || failed) WaitingItems()[&item] = {std::move(names), failed};
}
void ItemsWithoutSource::Forget(WCmnUI_GlobalItemProperties& item) { WaitingItems().erase(&item); }
bool ItemsWithoutSource::HasFailed(const WCmnUI_GlobalItemProperties& item) {
    const auto found = WaitingItems().find(&item);
    return found != WaitingItems().end() && found->second.failed;
}

std::set<Str> ItemsWithoutSource::Retry(IDataContext& activeView) {
    std::vector<WCmnUI_GlobalItemProperties*> ready;
    for (const auto& [item, missing] : WaitingItems())
        if (std::ranges::any_of(missing.names,
                                [&](const Str& name) { return activeView.GetDataSource(name) != nullptr; }))
            ready.push_back(const_cast<WCmnUI_GlobalItemProperties*>(item));
    std::set<Str> found;
    for (WCmnUI_GlobalItemProperties* const item : ready) {
        if (!WaitingItems().contains(item)) continue;  // gone with another
        item->ReleaseBinds();
        Forget(*item);
        item->GetBind(Str());
        if (!HasFailed(*item)) found.insert(item->GetGuid());
    }
    return found;
}
