/*
 * Builds libxml2 nodes by hand, in the layout that libxml2 itself expects, so that its functions
 * can use and free them. Names come from the document's dictionary where there is one, and nodes
 * are returned unattached for the caller to link. CopyPlain first checks that a node has only
 * features that the simple copy reproduces, then copies it recursively.
 */
#include "platform/xml/make.h"

#include <libxml/parserInternals.h>

#include <cstring>
#include <new>

namespace TmsXml::Detail {

template <class Node>
static Node* MakeNode(xmlElementType type, xmlDocPtr doc) {
    // Uses libxml2's allocator, because libxml2 later frees the node with the matching function.
    auto* const node = static_cast<Node*>(xmlMalloc(sizeof(Node)));
    if (!node) throw std::bad_alloc();
    // All links must start as null, since libxml2 follows every pointer that is not.
    std::memset(node, 0, sizeof(Node));
    node->type = type;
    node->doc = doc;
    return node;
}

// All documents that are made here share one table of names, since there are few names and nodes move between
// documents.
xmlDocPtr MakeDocument() {
    // The reference from xmlDictCreate is never released, so the table outlives each document.
    static const xmlDictPtr names = xmlDictCreate();
    const xmlDocPtr doc = xmlNewDoc(nullptr);
    if (!names || !doc) throw std::bad_alloc();
    // Each document holds its own reference, which xmlFreeDoc gives back.
    xmlDictReference(names);
    doc->dict = names;
    return doc;
}

const xmlChar* InternName(xmlDocPtr doc, std::string_view name) {
    const auto length = static_cast<int>(name.size());
    return doc->dict ? xmlDictLookup(doc->dict, Xml(name.data()), length)
                     : xmlStrndup(Xml(name.data()), length);
}
const xmlChar* InternName(xmlDocPtr doc, const xmlChar* name) {
    // A name that is already in this table is used as it is, without a lookup.
    return doc->dict && xmlDictOwns(doc->dict, name) == 1 ? name : InternName(doc, View(name));
}

xmlNodePtr MakeNamedElement(xmlDocPtr doc, const xmlChar* name) {
    const xmlNodePtr element = MakeNode<xmlNode>(XML_ELEMENT_NODE, doc);
    element->name = name;
    return element;
}
xmlAttrPtr MakeNamedAttribute(xmlDocPtr doc, const xmlChar* name) {
    const xmlAttrPtr attribute = MakeNode<xmlAttr>(XML_ATTRIBUTE_NODE, doc);
    attribute->name = name;
    return attribute;
}
xmlNodePtr MakePlainElement(xmlDocPtr doc, std::string_view name) {
    return MakeNamedElement(doc, InternName(doc, name));
}
xmlAttrPtr MakePlainAttribute(xmlDocPtr doc, std::string_view name) {
    return MakeNamedAttribute(doc, InternName(doc, name));
}

xmlNodePtr MakeText(xmlDocPtr doc, std::string_view text) {
    const xmlNodePtr node = MakeNode<xmlNode>(XML_TEXT_NODE, doc);
    // libxml2 uses this shared constant as the name of text nodes and does not free it.
    node->name = xmlStringText;
    // A short text is stored in the node itself, as libxml2 does when it parses.
    constexpr size_t room = sizeof(node->properties) + sizeof(node->nsDef);
    // The comparison is strict to leave a byte for the final zero, which is there since the node
    // was cleared. With 8-byte pointers the room is 16 bytes, so up to 15 fit.
    if (text.size() < room) {
        // A text node does not use these two fields otherwise. libxml2 recognizes content at this
        // address and does not free it separately.
        node->content = reinterpret_cast<xmlChar*>(&node->properties);
        std::memcpy(node->content, text.data(), text.size());
    } else {
        node->content = xmlStrndup(Xml(text.data()), static_cast<int>(text.size()));
    }
    return node;
}

// Accepts text and elements without namespaces. Comments, CDATA sections and attributes as the
// node itself are refused, as are attribute values that are not a single text, such as those with
// entity references.
static bool IsPlain(const xmlNode* node, bool deep) {
    if (node->type == XML_TEXT_NODE) return true;
    if (!IsElement(node) || node->ns || node->nsDef) return false;
    for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) {
        const xmlNode* const text = attribute->children;
        if (attribute->ns || (text && (text->next || text->type != XML_TEXT_NODE))) return false;
    }
    for (const xmlNode* child = deep ? node->children : nullptr; child; child = child->next)
        if (!IsPlain(child, true)) return false;
    return true;
}

static xmlNodePtr Copy(xmlDocPtr doc, const xmlNode* node, bool deep) {
    // After IsPlain, a node that is not an element can only be text.
    if (!IsElement(node)) return MakeText(doc, View(node->content));
    const xmlNodePtr copy = MakeNamedElement(doc, InternName(doc, node->name));
    xmlAttrPtr last = nullptr;
    for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next) {
        const xmlAttrPtr made = MakeNamedAttribute(doc, InternName(doc, attribute->name));
        made->parent = copy;
        Append(copy->properties, last, made);
        // An attribute without children has an empty value and needs no text node.
        if (!attribute->children) continue;
        made->children = made->last = MakeText(doc, View(attribute->children->content));
        made->last->parent = reinterpret_cast<xmlNodePtr>(made);
    }
    for (const xmlNode* child = deep ? node->children : nullptr; child; child = child->next) {
        const xmlNodePtr made = Copy(doc, child, true);
        made->parent = copy;
        Append(copy->children, copy->last, made);
    }
    return copy;
}

// The check covers all that will be copied before anything is allocated, so a refusal leaves
// nothing to free.
xmlNodePtr CopyPlain(xmlDocPtr doc, xmlNodePtr node, bool deep) {
    return IsPlain(node, deep) ? Copy(doc, node, deep) : nullptr;
}

}  // namespace TmsXml::Detail
