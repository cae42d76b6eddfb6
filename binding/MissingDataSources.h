#pragma once

#include <set>

#include "platform/utils/string.h"

class IDataContext;

namespace Framework {

// Names of the data sources that binding texts use and that were not found, for instance because they belong
// to a view that is not active. To learn which data sources an operation misses, empty the set first.
std::set<TmsStringT<wchar_t>>& MissingDataSources();
// Adds a name. False: a view in the application's UI document uses this data source. Then it is expected to
// be missing while the view is closed, and the caller need not log it.
bool RecordMissingDataSource(IDataContext* context, const TmsStringT<wchar_t>& name);

}  // namespace Framework
