#pragma once

#include "platform/utils/string.h"

namespace TmsXml {

// Tells the author of a file why it cannot be loaded, as in "line 12: ...".
TmsStringT<wchar_t> DescribeLoadError(const TmsStringT<wchar_t>& path);

}  // namespace TmsXml
