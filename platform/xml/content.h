#pragma once

#include <cstdint>
#include <string>

#include "platform/xml.h"

namespace TmsXml {

// Makes the element the root of `doc` without copying it. All other content of its former document is
// deleted.
void MoveContent(const WXmlDoc& doc, const WXmlNode& element);

uint64_t GetContentVersion(const WXmlDoc& doc);  // a number that every change of the document changes

std::string ToSavedText(const WXmlNode& element);  // the element as a saved file has it, in UTF-8

}  // namespace TmsXml
