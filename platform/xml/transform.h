#pragma once

#include <functional>

#include "platform/xml.h"

namespace TmsXml {

// As `WXmlDoc::ApplyXSLT`. What `isAccepted` refuses of the result leaves the document as it was; false then.
bool ApplyStyleSheet(const WXmlDoc& doc, const WXmlDoc& sheet,
                     const std::function<bool(const WXmlNode& root)>& isAccepted);

}  // namespace TmsXml
