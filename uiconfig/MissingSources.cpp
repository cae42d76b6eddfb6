/*
 * Remembers, for the whole process, which items lack data sources and which of them failed to
 * create their binds. Retry looks for the missing names in the active view only, lets the affected
 * items create their binds again and returns the GUIDs of those that did not fail. Forget has to
 * be called before an item is destroyed, because the map holds plain addresses.
 */
#include "uiconfig/MissingSources.h"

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
std::map<const WCmnUI_GlobalItemProperties*, Missing>& ItemsThatMiss() {
    static auto& items = *new std::map<const WCmnUI_GlobalItemProperties*, Missing>;  // asked until the end
    return items;
}

}  // namespace

void MissingSources::Note(WCmnUI_GlobalItemProperties& item, std::set<Str> names, bool failed) {
    // Replaces an earlier entry of the same item, so names from a former reading do not
    // accumulate.
    if (!names.empty() || failed) ItemsThatMiss()[&item] = {std::move(names), failed};
}
void MissingSources::Forget(WCmnUI_GlobalItemProperties& item) { ItemsThatMiss().erase(&item); }
bool MissingSources::HasFailed(const WCmnUI_GlobalItemProperties& item) {
    const auto found = ItemsThatMiss().find(&item);
    return found != ItemsThatMiss().end() && found->second.failed;
}

std::set<Str> MissingSources::Retry(IDataContext& activeView) {
    std::vector<WCmnUI_GlobalItemProperties*> ready;
    for (const auto& [item, missing] : ItemsThatMiss())
        if (std::ranges::any_of(missing.names,
                                [&](const Str& name) { return activeView.GetDataSource(name) != nullptr; }))
            ready.push_back(const_cast<WCmnUI_GlobalItemProperties*>(item));
    std::set<Str> found;
    for (WCmnUI_GlobalItemProperties* const item : ready) {
        if (!ItemsThatMiss().contains(item)) continue;  // gone with another
        item->ReleaseBinds();
        Forget(*item);
        // Called only to create the binds again; the returned bind is not used.
        item->GetBind(Str());
        if (!HasFailed(*item)) found.insert(item->GetGuid());
    }
    return found;
}
