#pragma once

#include <libxml/tree.h>

#include <string_view>

namespace TmsXml::Detail {

// A parser for the most common documents, much faster than libxml2. It reads UTF-8 with elements, attributes,
// texts and comments, but without namespaces, document types, or text beside elements. Returns null for all
// other texts: libxml2 has to read them, or to find that they are not well-formed.
xmlDocPtr ReadPlainDocument(std::string_view text);

}  // namespace TmsXml::Detail
