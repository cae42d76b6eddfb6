#pragma once
// From text to a libxml2 document that keeps to the rules of tree.h.

#include "platform/xml/tree.h"

#include <string_view>

namespace TmsXml::Detail {

// Null when the text is not well-formed. Needs no lock. UTF-8 may declare any other encoding, which is what
// happens to texts that were converted after they had been written. The error names its line.
xmlDocPtr Parse(std::string_view text, bool isUtf8, std::string* error = nullptr);

}  // namespace TmsXml::Detail
