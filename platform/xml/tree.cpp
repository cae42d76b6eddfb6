/*
 * Keeps libxml2 trees alive while handles refer to their nodes, changes the trees, and writes them
 * as text. A node counts its own handles, while its Tree counts the nodes that have handles, the
 * Document that holds it, and moves in progress. A structural change takes nodes out of the
 * attribute index, edits the links, adds the nodes to the index again and gives the tree a new
 * version. When a subtree goes to another document, its strings, namespaces and counted references
 * go with it.
 */
#include "platform/xml/attribute-index.h"
#include "platform/xml/make.h"

#include <libxml/dict.h>

#include <algorithm>

namespace TmsXml::Detail {

// Needs no code to run at program start or end, so static objects may still use handles in their
// constructors and destructors. It is recursive because a thread that holds the lock may release a
// last handle, which locks again.
constinit std::recursive_mutex Lock::mutex;
static_assert(std::is_trivially_destructible_v<std::recursive_mutex>);

namespace {

// The number of handles of a node is stored in its field `_private`. In a document node, that field points to
// the Tree, which stores the number instead.
void*& HandlesOf(xmlNodePtr node) {
    return IsDocument(node) ? Tree::Of(node).documentHandles : node->_private;
}

// The pointer field is used as a plain integer, so null means that there are no handles.
uintptr_t CountHandles(xmlNodePtr node) {
    return reinterpret_cast<uintptr_t>(__atomic_load_n(&HandlesOf(node), __ATOMIC_ACQUIRE));
}
void SetHandles(xmlNodePtr node, uintptr_t count) {
    __atomic_store_n(&HandlesOf(node), reinterpret_cast<void*>(count), __ATOMIC_RELAXED);
}

// Not meant for document nodes: their field points to the Tree and is therefore set even without
// handles.
bool HasHandle(xmlNodePtr node) { return __atomic_load_n(&node->_private, __ATOMIC_RELAXED); }

// Sets the number of handles if it is still `count`. False: nothing was set, `count` has the present number
// now, and the caller must try again.
bool ChangeHandles(xmlNodePtr node, uintptr_t& count, uintptr_t newCount) {
    // Without other threads the number cannot have changed since the caller read it, so a plain
    // store is enough.
    if (TmsKernel::HasOneThread()) return SetHandles(node, newCount), true;
    void* expected = reinterpret_cast<void*>(count);
    // This weak exchange may fail even if the number is unchanged, so callers need a loop. On
    // success `count` keeps the former number, which Release uses to recognize the last handle.
    const bool isDone =
        __atomic_compare_exchange_n(&HandlesOf(node), &expected, reinterpret_cast<void*>(newCount), true,
                                    __ATOMIC_ACQ_REL, __ATOMIC_ACQUIRE);
    count = reinterpret_cast<uintptr_t>(expected);
    return isDone;
}

// Calls the function for every node and attribute of the subtree. If the function returns false, stops and
// returns false, too.
template <class F>
bool ForEachNode(xmlNodePtr top, F function) {
    // The next node is found from the present one, so the function must not unlink or free what it
    // is given. The texts inside attributes are not visited; callers that need them must walk them
    // on their own.
    for (xmlNodePtr node = top; node; node = IsAttribute(top) ? nullptr : NextInSubtree(node, top)) {
        if (!function(node)) return false;
        if (!IsElement(node)) continue;
        for (xmlAttrPtr attribute = node->properties; attribute; attribute = attribute->next)
            if (!function(reinterpret_cast<xmlNodePtr>(attribute))) return false;
    }
    return true;
}

bool HasHandles(xmlNodePtr top) {
    return !ForEachNode(top, [](xmlNodePtr node) { return !HasHandle(node); });
}

// Takes the subtree out of its tree but frees nothing: the caller has to insert, detach or free
// it. A lone attribute is also forgotten by the tree, since the tree's destructor would otherwise
// free it although it belongs elsewhere by then.
void Unlink(xmlNodePtr node) {
    Tree& tree = Tree::Of(node);
    if (tree.index) tree.index->Remove(node);
    tree.MarkChanged();
    if (reinterpret_cast<xmlNodePtr>(tree.loneAttribute) == node) tree.loneAttribute = nullptr;
    xmlUnlinkNode(node);
}

// Inserts the node without libxml2's function, which would join adjacent texts and free one of them.
void Link(xmlNodePtr node, xmlNodePtr parent, xmlNodePtr before) {
    // The node must be unlinked already, with no neighbours left. If `before` is null, the node
    // becomes the last child or attribute. Index and version are left to the caller.
    node->parent = parent;
    if (IsAttribute(node)) {
        auto attribute = reinterpret_cast<xmlAttrPtr>(node);
        // `end` is the address of the pointer to change, so inserting at the front of the list
        // needs no case of its own.
        xmlAttrPtr* end = &parent->properties;
        while (*end && reinterpret_cast<xmlNodePtr>(*end) != before) {
            attribute->prev = *end;
            end = &(*end)->next;
        }
        attribute->next = *end;
        if (*end) (*end)->prev = attribute;
        *end = attribute;
        return;
    }
    node->next = before;
    // Where a neighbour is missing, the first or last pointer of the parent is changed instead.
    node->prev = before ? before->prev : parent->last;
    (node->prev ? node->prev->next : parent->children) = node;
    (before ? before->prev : parent->last) = node;
}

// Makes a subtree part of its new document, after it was moved there from another one.
void Adopt(xmlNodePtr top, Tree& from, Tree& to) {
    // Names and short texts may belong to a table that is freed with the old document, so they have to be
    // copied.
    const xmlDictPtr table = from.doc->dict == to.doc->dict ? nullptr : from.doc->dict;
    // `table` is null if both documents share one table or the old one has none; then nothing has
    // to be copied.
    const auto isInTable = [&](const xmlChar* text) {
        return table && text && xmlDictOwns(table, text) == 1;
    };
    const auto adoptText = [&](xmlNodePtr text) {
        text->doc = to.doc;
        if (isInTable(text->content)) text->content = xmlStrdup(text->content);
    };
    // Handles stay with their nodes, but a tree counts its nodes that have any, so this part of
    // the count has to move too.
    int referencedNodes = 0;
    ForEachNode(top, [&](xmlNodePtr node) {
        if (HasHandle(node)) ++referencedNodes;
        // Only these kinds have names of their own; texts and comments use constant names of
        // libxml2 that belong to no document.
        if ((IsElement(node) || IsAttribute(node) || node->type == XML_PI_NODE) && isInTable(node->name))
            node->name = InternName(to.doc, node->name);
        if (IsAttribute(node))
            for (xmlNodePtr text = node->children; text; text = text->next) adoptText(text);
        if (IsElement(node) || IsAttribute(node)) {
            // Content is not touched here: libxml2's attribute structure has no such field, and
            // reading it through the node type would give another field.
            node->doc = to.doc;
        } else {
            adoptText(node);
        }
        return true;
    });
    // The old count is reduced directly, without deleting the tree at zero. InsertUnlinked holds
    // an extra reference and releases it at the end.
    to.references += referencedNodes;
    from.references -= referencedNodes;
}

// Returns a declaration of the wanted namespace that is valid for the node, and adds one if there is none.
// Null for a detached attribute.
xmlNsPtr DeclareNamespace(xmlNodePtr node, xmlNodePtr top, const xmlNs* wanted) {
    const xmlNodePtr element = IsAttribute(node) ? node->parent : node;
    if (!element) return nullptr;
    const xmlNsPtr same = xmlSearchNs(element->doc, element, wanted->prefix);
    // A declaration without a prefix is the default namespace, which does not apply to attributes,
    // so an attribute cannot use it.
    if (same && xmlStrEqual(same->href, wanted->href) && (same->prefix || !IsAttribute(node))) return same;
    // Any other prefix for the same namespace will do. The node itself is passed, not its element,
    // so that libxml2 skips default namespaces for attributes.
    if (const xmlNsPtr other = xmlSearchNsByHref(node->doc, node, wanted->href)) return other;
    // Declaring at the top lets the rest of the subtree find the same declaration. This fails if
    // the top already declares the prefix for something else, and is of no use if an element in
    // between declares it again.
    if (const xmlNsPtr made = IsElement(top) ? xmlNewNs(top, wanted->href, wanted->prefix) : nullptr)
        if (xmlSearchNs(element->doc, element, wanted->prefix) == made) return made;
    // Takes the first free prefix: if ns1 is already visible at the element, ns2 is declared.
    for (int number = 1;; ++number) {
        const std::string prefix = "ns" + std::to_string(number);
        if (!xmlSearchNs(element->doc, element, Xml(prefix)))
            return xmlNewNs(element, wanted->href, Xml(prefix));
    }
}

// A node refers to the declaration of its namespace, which may belong to an element above. A moved node needs
// a declaration at its new place.
void RepairNamespaces(xmlNodePtr top) {
    ForEachNode(top, [&](xmlNodePtr node) {
        if ((IsElement(node) || IsAttribute(node)) && node->ns)
            node->ns = DeclareNamespace(node, top, node->ns);
        return true;
    });
}

void InsertUnlinked(xmlNodePtr node, Tree& from, Tree& to, xmlNodePtr parent, xmlNodePtr before) {
    // Keeps the former tree until RepairNamespaces has run, because the moved nodes use the tree's namespaces
    // until then. The Release below deletes the tree if nothing else refers to it.
    ++from.references;
    // There is no parent when a lone attribute gets its own tree. Linking has to precede
    // RepairNamespaces, which looks for declarations in the elements above.
    if (parent) Link(node, parent, before);
    if (&from != &to) Adopt(node, from, to);
    RepairNamespaces(node);
    if (to.index) to.index->Add(node);
    to.MarkChanged();
    from.Release();
}

struct Name {
    std::string prefix, local;
};
Name SplitName(std::string_view name) {
    const size_t colon = name.find(':');
    if (colon == std::string_view::npos) return {{}, std::string(name)};
    return {std::string(name.substr(0, colon)), std::string(name.substr(colon + 1))};
}

// Looks the prefix up at the element, then among the document's namespaces for XPath. A prefix that is only
// found there is also declared at the element.
xmlNsPtr ResolvePrefix(xmlNodePtr element, const std::string& prefix) {
    if (const xmlNsPtr declared = xmlSearchNs(element->doc, element, Xml(prefix))) return declared;
    const Tree& tree = Tree::Of(element);
    if (!tree.namespaces) return nullptr;
    for (const auto& [known, name] : *tree.namespaces)
        if (known == prefix) return xmlNewNs(element, Xml(name), Xml(prefix));
    return nullptr;
}

// Returns the name of the namespace that ResolvePrefix would find, but declares nothing.
std::string_view NamespaceName(const xmlNode* element, const std::string& prefix) {
    // The view points into the declaration or into the tree's shared list, so it is valid only as
    // long as these are.
    if (const xmlNs* declared = xmlSearchNs(element->doc, const_cast<xmlNodePtr>(element), Xml(prefix)))
        return View(declared->href);
    if (const SharedNamespaces& namespaces = Tree::Of(element).namespaces)
        for (const auto& [known, name] : *namespaces)
            if (known == prefix) return name;
    return {};
}

// Makes one comparable text from the keys: a key with the text S and ctrl="true" adds the
// separator and "ctrl+S". The modifiers are taken in a fixed order, so the order of the attributes
// makes no difference. XML 1.0 does not allow the separator character in a document, so parsed
// text cannot imitate it.
std::string StrokesOf(const xmlNode* keySequence) {
    std::string strokes;
    for (const xmlNode* key = keySequence->children; key; key = key->next) {
        if (!IsElement(key)) continue;
        strokes += '\x1f';
        for (const char* modifier : {"shift", "ctrl", "alt", "cmd"})
            if (AttributeOf(key, modifier) == "true") strokes.append(modifier).append("+");
        strokes += ValueOf(key);
    }
    return strokes;
}

}  // namespace

// Takes ownership of the document and stores a pointer back to the tree in it.
Tree::Tree(xmlDocPtr content) : doc(content) {
    doc->_private = this;
    MarkChanged();
}

// A lone attribute is not linked into the document, so xmlFreeDoc would miss it. It has to go
// first, because freeing it still consults the document's string table.
Tree::~Tree() {
    index.reset();
    if (loneAttribute) xmlFreeProp(loneAttribute);
    xmlFreeDoc(doc);
}

// One counter serves all trees, so two trees do not get the same version, and a result remembered
// with a version cannot be taken for one of another tree. The counter is not atomic: callers must
// not run at the same time.
void Tree::MarkChanged() {
    static uint64_t last = 0;
    version = ++last;
}

void Document::SetTree(Tree* newTree) {
    Tree* const old = std::exchange(tree, newTree);
    if (newTree) {
        ++newTree->references;
        newTree->document = this;
        newTree->namespaces = namespaces;
    }
    if (!old) return;
    // Another Document may have taken the tree over in the meantime; its link must stay.
    if (old->document == this) old->document = nullptr;
    old->Release();
}

void AddRef(Document* document) { TmsKernel::AddReference(document->references); }
void AddRef(Record* record) {
    const auto node = reinterpret_cast<xmlNodePtr>(record);
    // A failed exchange puts the present number into `count`, so the next attempt starts from it.
    // The tree's own count is not touched here; Access::Wrap does that for the first handle.
    uintptr_t count = CountHandles(node);
    while (!ChangeHandles(node, count, count + 1)) {
    }
}

// The last reference is released under the lock, because WXmlNode::GetOwnerDocument may take a new one in
// another thread.
void Release(Document* document) {
    unsigned count = document->references.load();
    while (count > 1)
        if (document->references.compare_exchange_weak(count, count - 1)) return;
    const Lock lock;
    // The number may have risen between the loop and the lock, so it is decided again here whether
    // this was the last reference.
    if (--document->references > 0) return;
    // Gives up the tree, which lives on if there are still handles to its nodes.
    document->SetTree(nullptr);
    delete document;
}

void Release(Record* record) {
    const auto node = reinterpret_cast<xmlNodePtr>(record);
    uintptr_t count = CountHandles(node);
    while (count > 1)
        if (ChangeHandles(node, count, count - 1)) return;
    const Lock lock;
    // Read again under the lock, since a new handle may have been made while this thread waited.
    count = CountHandles(node);
    while (!ChangeHandles(node, count, count - 1)) {
    }
    // `count` is still the number before the decrease, so 1 means that the last handle is gone and
    // the node no longer keeps its tree. The node itself is not freed here; it belongs to the
    // tree.
    if (count == 1) Tree::Of(node).Release();
}

WXmlNode Access::Wrap(xmlNodePtr node) {
    WXmlNode result;
    if (!node) return result;
    auto* const record = reinterpret_cast<Record*>(node);
    // The first handle of a node makes the node count as a reference to its tree. The caller must
    // hold the lock: the last handle is released under it, so a number above zero cannot drop to
    // zero between this test and AddRef.
    if (!CountHandles(node)) ++Tree::Of(node).references;
    AddRef(record);
    result.record = Handle<Record>(record);
    return result;
}

WXmlNodeList Access::Wrap(const std::vector<xmlNodePtr>& nodes) {
    WXmlNodeList list;
    list.nodes.reserve(nodes.size());
    for (const xmlNodePtr node : nodes) list.nodes.push_back(Wrap(node));
    return list;
}

std::string Utf8Path(const wchar_t* path) {
    if (!path) return {};
    char plain[32];  // for short ASCII paths, which are the most common: this function is called very often
    size_t size = 0;
    // The cast makes negative values of a signed wchar_t large, so they are not taken for ASCII.
    while (size < sizeof plain && path[size] && static_cast<uint32_t>(path[size]) < 0x80) {
        plain[size] = static_cast<char>(path[size]);
        ++size;
    }
    // A path of 31 characters still takes the short way. With 32 the buffer is full before the end
    // was seen, so the whole path is converted by the general function.
    const bool isWhole = size < sizeof plain && !path[size];
    return isWhole ? std::string(plain, size) : TmsPlatform::ToUtf8(path);
}

// For elements, attributes and documents, joins the texts below in document order:
// <a>x<b>y</b></a> gives "xy", and comments do not count. Other nodes give their own content. The
// frequent case of a single text needs no walk.
std::string ValueOf(const xmlNode* top) {
    if (!IsElement(top) && !IsAttribute(top) && !IsDocument(top)) return std::string(View(top->content));
    const xmlNode* const first = top->children;
    if (!first) return {};
    if (!first->next && first->type == XML_TEXT_NODE) return std::string(View(first->content));
    std::string text;
    for (const xmlNode* node = top; node; node = NextInSubtree(node, top))
        if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) text += View(node->content);
    return text;
}

// Converts a single text directly, which saves the intermediate copy that ValueOf would make.
TmsStringT<wchar_t> TextOf(const xmlNode* node) {
    const xmlNode* const text = IsElement(node) || IsAttribute(node) ? node->children : nullptr;
    return text && !text->next && text->type == XML_TEXT_NODE ? Wide(View(text->content))
                                                              : Wide(ValueOf(node));
}

bool ValueEquals(const xmlAttr* attribute, std::string_view value) {
    const xmlNode* const text = attribute->children;
    if (!text) return value.empty();
    if (!text->next) return Equals(text->content, value);
    return ValueOf(reinterpret_cast<const xmlNode*>(attribute)) == value;
}

// Skips attributes that have a namespace, so "name" does not find x:name.
xmlAttrPtr FindPlainAttribute(const xmlNode* element, std::string_view name) {
    if (!IsElement(element)) return nullptr;
    xmlAttrPtr attribute = element->properties;
    while (attribute && (attribute->ns || !Equals(attribute->name, name))) attribute = attribute->next;
    return attribute;
}

xmlAttrPtr FindAttribute(const xmlNode* element, std::string_view name) {
    if (name.find(':') == std::string_view::npos) return FindPlainAttribute(element, name);
    if (!IsElement(element)) return nullptr;
    const auto [prefix, local] = SplitName(name);
    const std::string_view space = NamespaceName(element, prefix);
    // Compares the names of the namespaces, not the prefixes: if p and q stand for the same
    // namespace, "p:x" also finds q:x.
    for (xmlAttrPtr attribute = element->properties; attribute; attribute = attribute->next)
        if (attribute->ns && View(attribute->ns->href) == space && View(attribute->name) == local)
            return attribute;
    return nullptr;
}

std::string AttributeOf(const xmlNode* element, std::string_view name) {
    const xmlAttr* const attribute = FindAttribute(element, name);
    return attribute ? ValueOf(reinterpret_cast<const xmlNode*>(attribute)) : std::string();
}

// The order decides: an element with both name and guid is identified by its guid. An attribute
// counts even if its value is empty.
const char* IdentityAttribute(const xmlNode* element) {
    for (const char* name : {"guid", "tableID", "name", "guidRef"})
        if (FindPlainAttribute(element, name)) return name;
    return nullptr;
}

// Builds a text that tells elements apart: <item guid="1" name="n"/> gives "item", the separator
// and "guid=1". Without such an attribute it is just the element name, and `hasIdentity` becomes
// false. A keySequence is identified by its keys, whatever attributes it has. `hasIdentity` may be
// null.
std::string IdentityOf(const xmlNode* element, bool* hasIdentity) {
    std::string identity(View(element->name));
    const bool isKeySequence = identity == "keySequence";
    const char* const attribute = isKeySequence ? nullptr : IdentityAttribute(element);
    if (hasIdentity) *hasIdentity = isKeySequence || attribute;
    if (isKeySequence) identity += StrokesOf(element);
    if (attribute)
        identity.append("\x1f").append(attribute).append("=").append(AttributeOf(element, attribute));
    return identity;
}

bool IsNameValid(std::string_view name) {
    const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    // Names of ASCII letters alone skip the full check. xmlValidateQName returns 0 for a valid
    // name, which may contain a prefix.
    return (!name.empty() && std::ranges::all_of(name, isLetter)) ||
           xmlValidateQName(Xml(std::string(name)), 0) == 0;
}

// Appends the new element as last child. With an invalid name it returns null and changes nothing.
xmlNodePtr NewElement(xmlNodePtr parent, std::string_view name) {
    if (!IsNameValid(name)) return nullptr;
    const auto [prefix, local] = SplitName(name);
    const xmlNodePtr element = MakePlainElement(parent->doc, local);
    Link(element, parent, nullptr);
    // The element must be linked by now, since the search for the prefix goes up through its
    // parents.
    if (!prefix.empty()) element->ns = ResolvePrefix(element, prefix);
    Tree& tree = Tree::Of(parent);
    if (tree.index) tree.index->Add(element);
    tree.MarkChanged();
    return element;
}

// Moves an unlinked node into a document of its own; null gives an empty one. The caller must have
// called Unlink before.
Tree& NewTree(xmlNodePtr top, SharedNamespaces namespaces) {
    Tree& tree = *new Tree(MakeDocument());
    tree.namespaces = std::move(namespaces);
    if (!top) return tree;
    Tree& from = Tree::Of(top);
    // An attribute cannot be a child of a document, so the tree remembers it in a field and frees
    // it from there.
    if (IsAttribute(top)) tree.loneAttribute = reinterpret_cast<xmlAttrPtr>(top);
    InsertUnlinked(top, from, tree, IsAttribute(top) ? nullptr : reinterpret_cast<xmlNodePtr>(tree.doc),
                   nullptr);
    return tree;
}

// The copy is not linked anywhere yet, so the caller has to insert or free it.
xmlNodePtr CopyInto(Tree& tree, const xmlNode* node, bool deep) {
    if (IsAttribute(node)) {
        const auto source = reinterpret_cast<xmlAttrPtr>(const_cast<xmlNodePtr>(node));
        const xmlAttrPtr copy = xmlNewDocProp(tree.doc, source->name, nullptr);
        // Whatever the source attribute consists of, the copy holds its value as a single text.
        copy->children = copy->last = xmlNewDocText(tree.doc, Xml(ValueOf(node)));
        copy->children->parent = reinterpret_cast<xmlNodePtr>(copy);
        return reinterpret_cast<xmlNodePtr>(copy);
    }
    const auto source = const_cast<xmlNodePtr>(node);
    if (const xmlNodePtr copy = CopyPlain(tree.doc, source, deep)) return copy;
    // In libxml2, 1 copies the whole subtree, and 2 copies the element with its attributes and
    // namespaces but without children.
    return xmlDocCopyNode(source, tree.doc, deep ? 1 : 2);
}

// `before` must be null or a child of `parent`, and not the node itself, because the node is
// unlinked first. `parent` must not lie inside the moved subtree.
void Insert(xmlNodePtr node, xmlNodePtr parent, xmlNodePtr before) {
    Tree& from = Tree::Of(node);
    Unlink(node);
    InsertUnlinked(node, from, Tree::Of(parent), parent, before);
}

// The new tree gets the same XPath namespaces, so prefixes keep their meaning. Some node of the
// subtree must have a handle, since releasing handles is what deletes the new tree.
void Detach(xmlNodePtr node) {
    const SharedNamespaces namespaces = Tree::Of(node).namespaces;
    Unlink(node);
    NewTree(node, namespaces);
}

// Frees the subtree unless something in it has a handle; one handle deep inside is enough to keep
// all of it as a separate tree. Callers must not use the pointer afterwards unless they have a
// handle.
void Remove(xmlNodePtr node) {
    if (HasHandles(node)) return Detach(node);
    Unlink(node);
    if (IsAttribute(node)) return xmlFreeProp(reinterpret_cast<xmlAttrPtr>(node));
    xmlFreeNode(node);
}

void SetText(xmlNodePtr node, const std::string& text) {
    Tree& tree = Tree::Of(node);
    const bool isAttribute = IsAttribute(node);
    // The index must drop the attribute while it still has the old value and take it up again with
    // the new one.
    const bool isIndexed = tree.index && isAttribute && node->parent;
    if (isIndexed) tree.index->Remove(node);
    xmlNodePtr holder = node;
    if (isAttribute || IsElement(node)) {
        // A single text node is kept, because there may be handles to it.
        holder = node->children;
        if (holder && (holder->next || holder->type != XML_TEXT_NODE)) {
            while (node->children) Remove(node->children);
            holder = nullptr;
        }
        if (!holder && !text.empty()) Link(MakeText(node->doc, text), node, nullptr);
    }
    // `holder` is a text or another node with content of its own, not an element or attribute. For
    // those, xmlNodeSetContent would read "&" in the text as the start of an entity.
    if (holder) xmlNodeSetContent(holder, Xml(text));
    if (isIndexed) tree.index->Add(node);
    tree.MarkChanged();
}

xmlAttrPtr MakeAttribute(xmlNodePtr element, std::string_view name) {
    if (!IsElement(element)) return nullptr;
    // An attribute that exists is returned as it is, so its value and the handles to it survive.
    if (const xmlAttrPtr known = FindAttribute(element, name)) return known;
    if (!IsNameValid(name)) return nullptr;
    const auto [prefix, local] = SplitName(name);
    const xmlAttrPtr made = MakePlainAttribute(element->doc, local);
    if (!prefix.empty()) made->ns = ResolvePrefix(element, prefix);
    Link(reinterpret_cast<xmlNodePtr>(made), element, nullptr);
    Tree& tree = Tree::Of(element);
    if (tree.index) tree.index->Add(reinterpret_cast<xmlNodePtr>(made));
    tree.MarkChanged();
    return made;
}

// Does nothing if the node is not an element or the name is invalid.
void SetAttribute(xmlNodePtr element, std::string_view name, const std::string& text) {
    if (const xmlAttrPtr attribute = MakeAttribute(element, name))
        SetText(reinterpret_cast<xmlNodePtr>(attribute), text);
}

namespace {

// Returns what is written instead of a character; null: the character itself. Characters that XML forbids are
// left out, since the text could not be read again. Character 1 separates the parts of a text, such as
// caption and tooltip, and is written as "/" (see TextParser).
const char* GetReplacement(unsigned char c, bool isInAttribute) {
    if (c == '&') return "&amp;";
    if (c == '<') return "&lt;";
    if (c == '>') return "&gt;";
    // A parser turns a plain carriage return into a line feed, and tabs and line feeds in
    // attributes into spaces. Written as references, they survive being read again.
    if (c == '\r') return "&#13;";
    if (c == 1) return "/";
    if (c == '"') return isInAttribute ? "&quot;" : nullptr;
    if (c == '\t') return isInAttribute ? "&#9;" : nullptr;
    if (c == '\n') return isInAttribute ? "&#10;" : nullptr;
    return c < 0x20 ? "" : nullptr;
}

void AppendEscaped(std::string& out, std::string_view text, bool isInAttribute) {
    size_t plain = 0;  // start of the text that is not copied yet
    for (size_t i = 0; i < text.size(); ++i) {
        const auto c = static_cast<unsigned char>(text[i]);
        // Characters to be replaced are not above '>', except U+FFFE and U+FFFF, whose UTF-8 form
        // starts with EF. All other bytes are passed over quickly.
        if (c > '>' && c != 0xEF) continue;
        const std::string_view three = text.substr(i, 3);
        const bool isForbidden = three == "\xEF\xBF\xBE" || three == "\xEF\xBF\xBF";  // U+FFFE, U+FFFF
        const char* const replacement = isForbidden ? "" : GetReplacement(c, isInAttribute);
        if (!replacement) continue;
        // Copies the untouched part in one go: for "a<b" this appends "a" and "&lt;", and the "b"
        // follows after the loop.
        out.append(text.substr(plain, i - plain)).append(replacement);
        // The character has three bytes. Found at 5, it moves `i` to 7, so copying and searching
        // go on at 8.
        if (isForbidden) i += 2;
        plain = i + 1;
    }
    out.append(text.substr(plain));
}

void AppendName(std::string& out, const xmlNode* node) {
    if (node->ns && node->ns->prefix) out.append(View(node->ns->prefix)).append(":");
    out.append(View(node->name));
}

void AppendNamespace(std::string& out, const xmlNs& declaration) {
    out.append(declaration.prefix ? " xmlns:" : " xmlns").append(View(declaration.prefix)).append("=\"");
    AppendEscaped(out, View(declaration.href), true);
    out += '"';
}

// Appends declarations of the namespaces that the subtree uses, but that are declared in elements above
// `top`.
void AppendInheritedNamespaces(std::string& out, xmlNodePtr top) {
    std::vector<std::string_view> declared;
    for (xmlNodePtr above = top->parent; above && IsElement(above); above = above->parent) {
        for (const xmlNs* space = above->nsDef; space; space = space->next) {
            // The walk goes from the nearest element outwards, so a prefix met before hides this
            // declaration from the subtree.
            const bool isHidden =
                std::find(declared.begin(), declared.end(), View(space->prefix)) != declared.end();
            declared.push_back(View(space->prefix));
            const auto isOther = [&](xmlNodePtr node) {
                return !(IsElement(node) || IsAttribute(node)) || node->ns != space;
            };
            // ForEachNode stops with false at the first node that uses the declaration, so only
            // declarations in use are written.
            if (!isHidden && !ForEachNode(top, isOther)) AppendNamespace(out, *space);
        }
    }
}

void AppendStart(std::string& out, xmlNodePtr element, bool isTop) {
    out += '<';
    AppendName(out, element);
    for (const xmlNs* space = element->nsDef; space; space = space->next) AppendNamespace(out, *space);
    if (isTop) AppendInheritedNamespaces(out, element);
    for (const xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
        const auto* const node = reinterpret_cast<const xmlNode*>(attribute);
        out += ' ';
        AppendName(out, node);
        out += "=\"";
        const xmlNode* const text = node->children;
        AppendEscaped(out, text && !text->next ? View(text->content) : std::string_view(ValueOf(node)), true);
        out += '"';
    }
    out += element->children ? ">" : "/>";
}

void AppendEnd(std::string& out, const xmlNode* element) {
    out += "</";
    AppendName(out, element);
    out += '>';
}

void AppendNode(std::string& out, xmlNodePtr node, bool isTop) {
    // A document has no content field in libxml2, so it must not be read as one; nothing is
    // written for it but its children.
    const std::string_view content =
        IsElement(node) || IsDocument(node) ? std::string_view() : View(node->content);
    if (IsElement(node)) return AppendStart(out, node, isTop);
    // CDATA sections are written as ordinary escaped text, which has the same value when read
    // again.
    if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE)
        return AppendEscaped(out, content, false);
    if (node->type == XML_COMMENT_NODE) out.append("<!--").append(content).append("-->");
    if (node->type == XML_PI_NODE)
        out.append("<?")
            .append(View(node->name))
            .append(content.empty() ? "" : " ")
            .append(content)
            .append("?>");
}

}  // namespace

// `room` is only a guess of the length that saves reallocations. An attribute gives its bare
// value, without escaping.
std::string Serialize(xmlNodePtr top, size_t room) {
    std::string out;
    out.reserve(room);
    if (IsAttribute(top)) return ValueOf(top);
    xmlNodePtr node = top;
    // Walks without recursion, so deep trees do not exhaust the stack. For <a><b/></a> it writes
    // <a>, goes down and writes <b/>, then climbs to a and writes </a>.
    while (node) {
        AppendNode(out, node, node == top);
        if (node->children) {
            node = node->children;
            continue;
        }
        // Closes each element that it climbs out of, including the top. Elements without children
        // do not get here as parents; AppendStart has closed them already.
        while (node != top && !node->next) {
            node = node->parent;
            if (IsElement(node)) AppendEnd(out, node);
        }
        // Stops at the top, so that its own siblings are not written.
        node = node == top ? nullptr : node->next;
    }
    return out;
}

}  // namespace TmsXml::Detail
