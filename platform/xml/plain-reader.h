#pragma once

#include <libxml/tree.h>

#include <string_view>

namespace TmsXml::Detail {

// A parser for the most common documents, much faster than libxml2. It reads UTF-8 with elements, attributes,
// comments and texts. It does not read namespaces, document types, or elements that contain both text and
// other elements. Returns null for a document that it cannot read: then libxml2 has to read the document, or
// to find that it is not well-formed.
xmlDocPtr ReadPlainDocument(std::string_view text);

}  // namespace TmsXml::Detail
