#pragma once

#include <string>
#include <string_view>

namespace TmsDrawing {

// Returns the description in an ICC profile. Empty: it has none, or is damaged.
std::wstring ReadProfileName(std::string_view profile);

}  // namespace TmsDrawing
