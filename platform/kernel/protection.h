#pragma once

#include <string_view>

namespace TmsKernel {

// It stands there, and nobody is to write it, or not this person. `ReplaceFile` leaves it as it is.
bool IsWriteProtected(std::wstring_view path);

}  // namespace TmsKernel
