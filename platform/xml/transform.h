#pragma once

#include <functional>

#include "platform/xml.h"

namespace TmsXml {

bool HasStyleSheets();  // the part of the library that applies them needs a package of its own

// As `WXmlDoc::ApplyXSLT`. What `isAccepted` refuses is taken back; false then. Few changes cost little,
// however large the document is.
bool ApplyStyleSheet(const WXmlDoc& doc, const WXmlDoc& sheet,
                     const std::function<bool(const WXmlNode& root)>& isAccepted);

}  // namespace TmsXml
