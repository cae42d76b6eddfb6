#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/utils/string.h"

// Hashes at most ten characters of a text, spread over its length.
struct StringHash {
    size_t operator()(const TmsStringT<wchar_t>& text) const;
};
