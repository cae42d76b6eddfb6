#pragma once

#include <utility>
#include <vector>

#include "platform/utils/string.h"

// The XML namespaces, each with its prefix, for XPath searches in export style sheets (see
// WExportStyleSheetBuilder).
inline std::vector<std::pair<TmsStringT<wchar_t>, TmsStringT<wchar_t>>> ExportNamespaces() {
    return {{L"xsl", L"http://www.w3.org/1999/XSL/Transform"}, {L"export", L"export"}};
}
