#pragma once

#include "platform/utils/string.h"

namespace TmsBindery {

// Returns, for the log, why a data source is not found: there is none, or its factory creates it only for
// other contexts.
TmsStringT<wchar_t> DescribeMissingSource(const TmsStringT<wchar_t>& name);

}  // namespace TmsBindery
