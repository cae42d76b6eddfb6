#pragma once
// New nodes as the library makes them, in fewer steps: they have no namespace yet and stand nowhere.

#include "platform/xml/tree.h"

#include <string_view>

namespace TmsXml::Detail {

xmlDocPtr MakeDocument();  // empty
xmlNodePtr MakePlainElement(xmlDocPtr doc, std::string_view name);
xmlAttrPtr MakePlainAttribute(xmlDocPtr doc, std::string_view name);
xmlNodePtr MakeText(xmlDocPtr doc, std::string_view text);

// With names that the document's table has, or which are the caller's to free.
xmlNodePtr MakeNamedElement(xmlDocPtr doc, const xmlChar* name);
xmlAttrPtr MakeNamedAttribute(xmlDocPtr doc, const xmlChar* name);
const xmlChar* KeepName(xmlDocPtr doc, std::string_view name);
const xmlChar* KeepName(xmlDocPtr doc, const xmlChar* name);  // of a node of any document

// Null for what only the library copies.
xmlNodePtr CopyPlain(xmlDocPtr doc, xmlNodePtr node, bool deep);

template <class Node, class Last>
void Append(Node*& first, Last*& last, Node* node) {
    node->prev = last;
    (last ? last->next : first) = node;
    last = node;
}

}  // namespace TmsXml::Detail
