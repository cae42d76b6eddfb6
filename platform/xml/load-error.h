#pragma once

#include "platform/utils/string.h"

namespace TmsXml {

// Why a document cannot be loaded from a file, for whoever writes it: "line 12: ...".
TmsStringT<wchar_t> DescribeLoadError(const TmsStringT<wchar_t>& path);

}  // namespace TmsXml
