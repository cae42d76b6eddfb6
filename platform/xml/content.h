#pragma once

#include <cstdint>
#include <string>

#include "platform/xml.h"

namespace TmsXml {

// The element becomes the whole content of `doc`, without a copy: the document that it stood in loses all
// else.
void MoveContent(const WXmlDoc& doc, const WXmlNode& element);

uint64_t GetChange(const WXmlDoc& doc);  // another number after each change of its content

std::string ToSavedText(const WXmlNode& element);  // UTF-8, as a saved file has it

}  // namespace TmsXml
