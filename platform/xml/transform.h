#pragma once

#include <functional>

#include "platform/xml.h"

namespace TmsXml {

bool HasStyleSheets();  // false: the library's optional part for style sheets cannot be loaded

// Like `WXmlDoc::ApplyXSLT`, but if `isAccepted` refuses the result, the changes are undone and false is
// returned. A style sheet that changes little is fast even in a large document.
bool ApplyStyleSheet(const WXmlDoc& doc, const WXmlDoc& sheet,
                     const std::function<bool(const WXmlNode& root)>& isAccepted);

}  // namespace TmsXml
