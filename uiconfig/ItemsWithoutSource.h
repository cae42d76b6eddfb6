#pragma once

#include <set>

#include "platform/utils/string.h"

class IDataContext;
class WCmnUI_GlobalItemProperties;

// Items that were read while a data source of their binds could not be found. It may come later, by
// itself or with the next view.
namespace ItemsWithoutSource {

// `failed`: there can be no such item without it.
void Note(WCmnUI_GlobalItemProperties& item, std::set<TmsStringT<wchar_t>> names, bool failed);
void Forget(WCmnUI_GlobalItemProperties& item);
bool HasFailed(const WCmnUI_GlobalItemProperties& item);
// Reads those again whose data source is there by now, in their own context or with this view, which may be
// null. Gives the GUIDs of the items that whoever shows them makes anew.
std::set<TmsStringT<wchar_t>> Retry(IDataContext* activeView);

}  // namespace ItemsWithoutSource
