#pragma once

#include "platform/utils/string.h"

// The size classes of "sizeType".
namespace ControlSize {

enum Class : int { Normal = 0, ComboSize = 1, Small = 2, Mini = 3 };

// Exact names; an unknown one counts as normal.
Class FromName(const TmsStringT<wchar_t>& name);

}  // namespace ControlSize
