#pragma once

#include "platform/xml.h"

namespace TmsXml {

// Appends deep copies of the elements to `parent`. Much faster for many than cloning one by one, since no
// copy needs a tree of its own.
void AppendCopies(const WXmlNode& parent, const WXmlNodeList& sources);

}  // namespace TmsXml
