#pragma once

#include "platform/utils/string.h"

namespace TmsXml {

// Returns why the file cannot be loaded, for the file's author, such as "line 12: ...".
TmsStringT<wchar_t> DescribeLoadError(const TmsStringT<wchar_t>& path);

}  // namespace TmsXml
