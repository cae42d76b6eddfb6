#pragma once

#include <string>
#include <string_view>

namespace TmsDrawing {

// What an ICC profile calls itself; empty when it does not say, or is damaged.
std::wstring ReadProfileName(std::string_view profile);

}  // namespace TmsDrawing
