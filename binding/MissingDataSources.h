#pragma once

#include <set>

#include "platform/utils/string.h"

class IDataContext;

namespace Framework {

// Names of the data sources that binding texts use and that were not found, collected until the caller
// empties the set. They may exist once another view is active.
std::set<TmsStringT<wchar_t>>& MissingDataSources();
// Adds a name. False: views of the application's document use this data source, so it is expected to be
// missing while they are closed, and need not be logged.
bool RecordMissingDataSource(IDataContext* context, const TmsStringT<wchar_t>& name);

}  // namespace Framework
