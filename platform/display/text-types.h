#pragma once

#include <algorithm>
#include <string>

namespace TmsDisplay {

// The names under which programs exchange texts, the best one first.
inline constexpr const char* kTextTypes[] = {"text/plain;charset=utf-8", "text/plain", "UTF8_STRING"};

inline bool IsTextType(const std::string& type) {
    return std::find(std::begin(kTextTypes), std::end(kTextTypes), type) != std::end(kTextTypes);
}

}  // namespace TmsDisplay
