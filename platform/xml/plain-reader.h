#pragma once

#include <libxml/tree.h>

#include <string_view>

namespace TmsXml::Detail {

// Reads what most documents are, in a third of the library's time: UTF-8 with elements, attributes, texts and
// comments, but no namespaces, no declarations, and no text beside elements. Null for everything else, and
// for what is not well-formed: the library judges that.
xmlDocPtr ReadPlainDocument(std::string_view text);

}  // namespace TmsXml::Detail
