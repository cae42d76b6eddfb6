#pragma once

#include <libxml/tree.h>

#include <string_view>

namespace TmsXml::Detail {

// A parser for the most common documents, three times as fast as libxml2: UTF-8 with elements, attributes,
// texts and comments, but without namespaces, declarations, or text beside elements. Null for everything
// else, also for what is not well-formed: libxml2 has to judge that.
xmlDocPtr ReadPlainDocument(std::string_view text);

}  // namespace TmsXml::Detail
