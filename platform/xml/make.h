#pragma once
// Creates nodes as libxml2 does, but faster. They have no namespace and no parent yet.

#include "platform/xml/tree.h"

#include <string_view>

namespace TmsXml::Detail {

xmlDocPtr MakeDocument();  // empty
xmlNodePtr MakePlainElement(xmlDocPtr doc, std::string_view name);
xmlAttrPtr MakePlainAttribute(xmlDocPtr doc, std::string_view name);
xmlNodePtr MakeText(xmlDocPtr doc, std::string_view text);

// The next two functions do not copy the name. It must come from `InternName` for the same document.
xmlNodePtr MakeNamedElement(xmlDocPtr doc, const xmlChar* name);
xmlAttrPtr MakeNamedAttribute(xmlDocPtr doc, const xmlChar* name);
// Returns the name from the document's table, or a copy if the document has no table.
const xmlChar* InternName(xmlDocPtr doc, std::string_view name);
const xmlChar* InternName(xmlDocPtr doc, const xmlChar* name);  // `name` may belong to a node of any document

// Copies a node. Null: only libxml2's own function can copy it, for instance because of a namespace.
xmlNodePtr CopyPlain(xmlDocPtr doc, xmlNodePtr node, bool deep);

template <class Node, class Last>
void Append(Node*& first, Last*& last, Node* node) {
    node->prev = last;
    (last ? last->next : first) = node;
    last = node;
}

}  // namespace TmsXml::Detail
