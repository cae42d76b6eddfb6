#pragma once
// Parses XML text to a libxml2 document.

#include "platform/xml/tree.h"

#include <string_view>

namespace TmsXml::Detail {

// Returns a new document. Null: the text cannot be parsed, and `error` usually names the line. Needs no lock.
// `isUtf8`: ignores the encoding that the text declares, since texts are often converted after they were
// written.
xmlDocPtr Parse(std::string_view text, bool isUtf8, std::string* error = nullptr);

}  // namespace TmsXml::Detail
