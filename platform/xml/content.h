#pragma once

#include <cstdint>
#include <string>

#include "platform/xml.h"

namespace TmsXml {

// Makes the element the root of `doc` without copying it. All other content of its former document is
// deleted.
void MoveContent(const WXmlDoc& doc, const WXmlNode& element);

uint64_t GetContentVersion(const WXmlDoc& doc);  // a different number after each change

std::string ToSavedText(const WXmlNode& element);  // UTF-8, as a saved file has it

}  // namespace TmsXml
