#pragma once

#include "platform/xml.h"

namespace TmsXml {

// A deep copy of each node becomes a child of `parent`, at its end. Much faster for many than cloning one by
// one: no copy ever stands alone.
void AppendCopies(const WXmlNode& parent, const WXmlNodeList& sources);

}  // namespace TmsXml
