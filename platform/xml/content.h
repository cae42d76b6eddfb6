#pragma once

#include <cstdint>
#include <string>

#include "platform/xml.h"

namespace TmsXml {

// Makes the element the root of `doc` without copying it. All other content of its former document is
// deleted.
void MoveContent(const WXmlDoc& doc, const WXmlNode& element);

uint64_t GetContentVersion(const WXmlDoc& doc);  // another number after every change of the document

std::string ToSavedText(const WXmlNode& element);  // its XML text as in a saved file, in UTF-8

}  // namespace TmsXml
