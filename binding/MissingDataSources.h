#pragma once

#include <set>

#include "platform/utils/string.h"

class IDataContext;

namespace Framework {

// The data sources that binding texts named and that could not be found, since it was emptied last. They may
// come with the next view.
std::set<TmsStringT<wchar_t>>& MissingDataSources();
// Adds one. False: a view of the document brings it, so that nobody need be told.
bool NoteMissingDataSource(IDataContext* context, const TmsStringT<wchar_t>& name);

}  // namespace Framework
