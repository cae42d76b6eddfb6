#pragma once

#include <set>

#include "platform/utils/string.h"

class IDataContext;
class WCmnUI_GlobalItemProperties;

// Keeps the items whose binding texts were read while one of their data sources was missing. The data source
// may be created later, or belong to a view that is not active yet.
namespace ItemsWithoutSource {

// `failed`: the bindings of the item could not be created, so the item is not available.
void Record(WCmnUI_GlobalItemProperties& item, std::set<TmsStringT<wchar_t>> names, bool failed);
void Remove(WCmnUI_GlobalItemProperties& item);
bool HasFailed(const WCmnUI_GlobalItemProperties& item);
// Reads items again if one of their missing data sources exists by now, either in the item's own context or
// in `activeView`, which may be null. Returns the GUIDs of the items that have to be recreated where they are
// shown.
std::set<TmsStringT<wchar_t>> Retry(IDataContext* activeView);

}  // namespace ItemsWithoutSource
