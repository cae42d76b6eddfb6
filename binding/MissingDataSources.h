#pragma once

#include <set>

#include "platform/utils/string.h"

class IDataContext;

namespace Framework {

// Names of the data sources that binding texts use and that were not found, for instance because they belong
// to a view that is not active. To learn which data sources an operation misses, empty the set first.
std::set<TmsStringT<wchar_t>>& MissingDataSources();
// Adds `name` to `MissingDataSources()`. Returns whether the caller should log that the data source is
// missing. Returns false if a view in the application's UI document uses the data source: such a data source
// may exist only while the view is open.
bool RecordMissingDataSource(IDataContext* context, const TmsStringT<wchar_t>& name);

}  // namespace Framework
