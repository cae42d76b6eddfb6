#pragma once
// Finding nodes by XPath: plain paths directly, attribute values in large documents through a table,
// everything else by libxml2's engine.

#include "platform/xml/plan.h"
#include "platform/xml/tree.h"

#include <libxml/xpath.h>

#include <string_view>
#include <vector>

namespace TmsXml::Detail {

enum class Wanted { First, All };

// Returns the nodes in document order, each once. `context` may be any node.
std::vector<xmlNodePtr> Search(xmlNodePtr context, std::string_view path, Wanted wanted = Wanted::All);
xmlNodePtr SearchFirst(xmlNodePtr context, std::string_view path);

// Searches with the XPath engine alone, for tests to compare with.
std::vector<xmlNodePtr> SearchWithEngine(xmlNodePtr context, std::string_view path);

}  // namespace TmsXml::Detail
