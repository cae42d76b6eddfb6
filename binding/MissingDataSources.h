#pragma once

#include <set>

#include "platform/utils.h"

namespace Framework {

// The data sources that binding texts named and that could not be found, since it was emptied last. They may
// come with the next view.
std::set<TmsStringT<wchar_t>>& MissingDataSources();

}  // namespace Framework
