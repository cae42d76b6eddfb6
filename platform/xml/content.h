#pragma once

#include <cstdint>
#include <string>

#include "platform/xml.h"

namespace TmsXml {

// Makes the element the root of `doc` without copying it. All other content of its former document is
// deleted.
void MoveContent(const WXmlDoc& doc, const WXmlNode& element);

uint64_t GetChange(const WXmlDoc& doc);  // a new number after each change of its content

std::string ToSavedText(const WXmlNode& element);  // UTF-8, as a saved file has it

}  // namespace TmsXml
