#pragma once

#include "platform/utils/string.h"

namespace TmsBindery {

// Why nobody finds this data source, for the log: its factory may serve other contexts.
TmsStringT<wchar_t> DescribeMissingSource(const TmsStringT<wchar_t>& name);

}  // namespace TmsBindery
