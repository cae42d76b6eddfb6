#pragma once

#include <utility>
#include <vector>

#include "platform/utils/string.h"

// The prefixes by which exports in style-sheet form are searched.
inline std::vector<std::pair<TmsStringT<wchar_t>, TmsStringT<wchar_t>>> ExportNamespaces() {
    return {{L"xsl", L"http://www.w3.org/1999/XSL/Transform"}, {L"export", L"export"}};
}
