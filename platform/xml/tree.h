#pragma once
// Internals of platform/xml: trees of libxml2 nodes. Each node counts the handles that refer to it. Trees may
// only be read and changed under the lock.

#include "platform/kernel/references.h"
#include "platform/xml.h"

#include <libxml/tree.h>

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace TmsXml::Detail {

class AttributeIndex;

// One lock for all documents, because nodes move between documents, and a pool thread reads what the windows'
// thread writes. A Lock that is created while the process has only one thread does nothing. So code under the
// lock must not start a thread: nothing would keep the new thread out of the documents.
class Lock {
public:
    Lock() : isNeeded(!TmsKernel::HasOneThread()) {
        if (isNeeded) mutex.lock();
    }
    ~Lock() {
        if (isNeeded) mutex.unlock();
    }
    Lock(const Lock&) = delete;
    Lock& operator=(const Lock&) = delete;

private:
    static std::recursive_mutex mutex;  // ready before main and never destroyed
    const bool isNeeded;
};

// Prefix and namespace name, UTF-8.
using Namespaces = std::vector<std::pair<std::string, std::string>>;
using SharedNamespaces = std::shared_ptr<const Namespaces>;

// One libxml2 document: the content of a WXmlDoc, or a separate document for a detached node, so that the
// path "/" starts at that node. A tree is deleted when no WXmlDoc uses it and no handle, such as a WXmlNode,
// refers to any of its nodes.
struct Tree {
    explicit Tree(xmlDocPtr content);
    ~Tree();
    Tree(const Tree&) = delete;
    Tree& operator=(const Tree&) = delete;

    static Tree& Of(const xmlNode* node) { return *static_cast<Tree*>(node->doc->_private); }
    void Release() {
        if (--references == 0) delete this;
    }
    void MarkChanged();  // must be called for every change

    xmlDocPtr doc;
    int references = 0;
    uint64_t version = 0;          // never the same for two states or two trees
    Document* document = nullptr;  // the document whose content is this tree, or null; not owned
    SharedNamespaces namespaces;   // for XPath
    // Number of handles of the document node, stored as a pointer. Every other node stores its number in its
    // field `_private`, which is a pointer, too. In the document node, that field points to this tree.
    void* documentHandles = nullptr;
    xmlAttrPtr loneAttribute = nullptr;  // a detached attribute, which cannot be a child of the document
    std::unique_ptr<AttributeIndex> index;
};

// Keeps a new tree alive. The destructor deletes it if no document and no node with handles refers to it.
class HeldTree {
public:
    explicit HeldTree(Tree& held) : tree(held) { ++tree.references; }
    ~HeldTree() { tree.Release(); }
    HeldTree(const HeldTree&) = delete;
    HeldTree& operator=(const HeldTree&) = delete;
    Tree* operator->() const { return &tree; }
    Tree& operator*() const { return tree; }
    xmlNodePtr Top() const { return reinterpret_cast<xmlNodePtr>(tree.doc); }

private:
    Tree& tree;
};

struct Document {
    std::atomic<unsigned> references = 1;
    Tree* tree = nullptr;  // null: no content yet
    SharedNamespaces namespaces;

    void SetTree(Tree* newTree);
};

struct Access {
    static WXmlNode Wrap(xmlNodePtr node);
    static xmlNodePtr Unwrap(const WXmlNode& node) { return reinterpret_cast<xmlNodePtr>(node.record.Get()); }
    static WXmlNodeList Wrap(const std::vector<xmlNodePtr>& nodes);
    // Takes over the caller's reference to the document.
    static WXmlDoc Wrap(Document* document) { return WXmlDoc(Handle<Document>(document)); }
    static Document* Unwrap(const WXmlDoc& doc) { return doc.document.Get(); }
    template <class... A>
    static WXmlValueAccessor MakeAccessor(const WXmlNode& node, A&&... arguments) {
        return WXmlValueAccessor(node, std::forward<A>(arguments)...);
    }
    static xmlNodePtr FindValue(const WXmlValueAccessor& accessor);  // null: there is no value
};

// Names and values.
inline std::string_view View(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }
inline bool Equals(const xmlChar* text, std::string_view wanted) {
    if (!text) return wanted.empty();
    for (const char c : wanted)
        if (*text++ != static_cast<xmlChar>(c)) return false;  // also at the terminating null of `text`
    return !*text;
}
inline const xmlChar* Xml(const char* text) { return reinterpret_cast<const xmlChar*>(text); }
inline const xmlChar* Xml(const std::string& text) { return Xml(text.c_str()); }
inline std::string Utf8(const TmsStringT<wchar_t>& text) { return TmsPlatform::ToUtf8(text.AsView()); }
std::string Utf8Path(const wchar_t* path);  // returns an empty text for null
inline TmsStringT<wchar_t> Wide(std::string_view text) { return TmsPlatform::FromUtf8(text); }

inline bool IsElement(const xmlNode* node) { return node->type == XML_ELEMENT_NODE; }
inline bool IsAttribute(const xmlNode* node) { return node->type == XML_ATTRIBUTE_NODE; }
inline bool IsDocument(const xmlNode* node) { return node->type == XML_DOCUMENT_NODE; }
// The next node of a subtree in document order, without attributes.
template <class Node>
Node* NextInSubtree(Node* node, const xmlNode* top) {
    if (node->children && node->type != XML_ENTITY_REF_NODE) return node->children;
    while (node != top && !node->next) node = node->parent;
    return node == top ? nullptr : node->next;
}

std::string ValueOf(const xmlNode* node);  // all text in the node and below it
TmsStringT<wchar_t> TextOf(const xmlNode* node);
bool ReadBool(const xmlNode* value, bool unreadable);
bool ValueEquals(const xmlAttr* attribute, std::string_view value);
// A prefix in the name is looked up at the element, then among the document's namespaces for XPath.
xmlAttrPtr FindAttribute(const xmlNode* element, std::string_view name);
xmlAttrPtr FindPlainAttribute(const xmlNode* element, std::string_view name);  // for names without a prefix
std::string AttributeOf(const xmlNode* element, std::string_view name);        // empty if it is missing

// Returns a text by which an element is recognized in other documents. The text consists of the element's
// name and one attribute: the first of @guid, @tableID, @name and @guidRef that the element has. For a key
// sequence, the text contains the strokes instead of an attribute. `hasIdentity` is set to false if the
// element has none of these attributes and is no key sequence.
std::string IdentityOf(const xmlNode* element, bool* hasIdentity = nullptr);
// The name of the attribute that identifies this element; null: there is none.
const char* IdentityAttribute(const xmlNode* element);

// Changes. These functions never free a node that has handles.

// Appends a new element. Null: the name is invalid.
xmlNodePtr NewElement(xmlNodePtr parent, std::string_view name);
Tree& NewTree(xmlNodePtr top, SharedNamespaces namespaces);  // `top` has no parent; null: the tree is empty
xmlNodePtr CopyInto(Tree& tree, const xmlNode* node, bool deep);  // the copy has no parent yet
// Moves the node from its former place. `before` null: to the end.
void Insert(xmlNodePtr node, xmlNodePtr parent, xmlNodePtr before);
void Detach(xmlNodePtr node);  // moves the node into a tree of its own
void Remove(xmlNodePtr node);  // detaches it if there are handles to it or to a node inside it, else frees it
void SetText(xmlNodePtr node, const std::string& text);
// Returns the attribute, which is created if necessary. Null: `element` is not an element, or the name is
// invalid.
xmlAttrPtr MakeAttribute(xmlNodePtr element, std::string_view name);
void SetAttribute(xmlNodePtr element, std::string_view name, const std::string& text);
bool IsNameValid(std::string_view name);

// Returns the subtree as XML text, without added white space and without characters that XML forbids; for an
// attribute, only its value. `room`: bytes to reserve for a large text.
std::string Serialize(xmlNodePtr node, size_t room = 0);

}  // namespace TmsXml::Detail
