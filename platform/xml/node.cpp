/*
 * Implements the node handle's operations on top of the libxml2 tree. Nearly every method goes
 * through WithNode, which checks the handle, takes the lock and passes the raw node to a lambda.
 * Paths are converted to UTF-8 and given to the search and edit functions, and the nodes found are
 * wrapped in handles again. Methods that move nodes share the rules in CanHold and MoveTo, so that
 * a tree can get neither a cycle nor a second root.
 */
#include "platform/xml/edit.h"

#include "platform/kernel/text.h"

#include <algorithm>

using namespace TmsXml::Detail;

namespace {

// Calls the function with the handle's node, under the lock. For an invalid handle, returns a default value.
template <class F>
auto WithNode(const WXmlNode& handle, F function) -> decltype(function(xmlNodePtr())) {
    // The default is whatever the function's return type gives: false, 0, an empty text or list,
    // or an invalid handle.
    if (!handle.IsValid()) return decltype(function(xmlNodePtr()))();
    const Lock lock;
    return function(Access::Unwrap(handle));
}

// A node counts as inside itself.
bool IsInside(const xmlNode* node, const xmlNode* top) {
    while (node && node != top) node = node->parent;
    return node;
}

bool CanHold(const xmlNode* parent, const xmlNode* child) {
    // Without the second test, a node could be moved into its own descendant, which would cut both
    // off as a ring.
    if (IsDocument(child) || IsInside(parent, child)) return false;
    // A document accepts one root element and no text or attributes.
    if (IsDocument(parent)) return IsElement(child) && !xmlDocGetRootElement(parent->doc);
    return IsElement(parent);
}

// Moves a node to `parent`, in front of `before` or to the end if that is null. Returns an invalid
// handle, and changes nothing, if the parent cannot hold the node. Needs the lock.
WXmlNode MoveTo(xmlNodePtr parent, const WXmlNode& moved, xmlNodePtr before) {
    const xmlNodePtr node = Access::Unwrap(moved);
    if (!CanHold(parent, node)) return {};
    // The node is already in front of its own successor, and it cannot serve as its own reference
    // point.
    if (before == node) return moved;
    if (IsAttribute(node)) {
        // An element cannot have two attributes with the same name and namespace, so the moved one
        // replaces the old one. If both are the same node, removing it would destroy what is to be
        // moved.
        const xmlAttrPtr old = xmlHasNsProp(parent, node->name, node->ns ? node->ns->href : nullptr);
        if (reinterpret_cast<xmlNodePtr>(old) == node) return moved;
        if (old) Remove(reinterpret_cast<xmlNodePtr>(old));
        // `before` is a child node, while attributes are in a separate list.
        before = nullptr;
    }
    Insert(node, parent, before);
    return moved;
}

// Returns the value of a digit, or -1. In base64, "A" to "Z" are 0 to 25, "a" to "z" 26 to 51, and
// "0" to "9" 52 to 61.
int ValueOfDigit(char c, bool isHex) {
    if (c >= '0' && c <= '9') return c - '0' + (isHex ? 0 : 52);
    if (isHex) return c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
    if (c >= 'A' && c <= 'Z') return c - 'A';
    if (c >= 'a' && c <= 'z') return c - 'a' + 26;
    return c == '+' ? 62 : c == '/' ? 63 : -1;
}

// The text is hexadecimal if it only consists of pairs of hexadecimal digits, else base64.
std::string DecodeBytes(std::string text) {
    std::erase_if(text, [](char c) { return TmsKernel::IsBlank(c); });
    // Text that would be valid in both notations is read as hexadecimal: "beef" gives the two
    // bytes BE and EF.
    const bool isHex = text.size() % 2 == 0 && std::all_of(text.begin(), text.end(),
                                                           [](char c) { return ValueOfDigit(c, true) >= 0; });
    const int digitBits = isHex ? 4 : 6;
    std::string bytes;
    unsigned bits = 0;
    int count = 0;
    for (const char c : text) {
        const int digit = ValueOfDigit(c, isHex);
        if (digit < 0) break;  // the "=" at the end of base64, or an invalid character
        // Older bits are shifted out at the top, which does no harm, as only the lowest `count`
        // bits are still needed.
        bits = (bits << digitBits) | static_cast<unsigned>(digit);
        count += digitBits;
        if (count < 8) continue;
        count -= 8;
        // For base64 "TW", the digits 19 and 22 make 1238 with 12 bits. Shifted right by 4, this
        // is 77, the letter "M", and 4 bits wait for the next digit. The cast drops bits of
        // earlier bytes, and bits left over at the end are ignored.
        bytes += static_cast<char>(bits >> count);
    }
    return bytes;
}

}  // namespace

TmsStringT<wchar_t> WXmlNode::GetName() const {
    return WithNode(*this, [](xmlNodePtr node) {
        if (!IsElement(node) && !IsAttribute(node)) return TmsStringT<wchar_t>();
        if (!node->ns || !node->ns->prefix) return Wide(View(node->name));
        return Wide(std::string(View(node->ns->prefix)).append(":").append(View(node->name)));
    });
}

std::vector<TmsStringT<wchar_t>> WXmlNode::GetAttributeNames() const {
    return WithNode(*this, [](xmlNodePtr node) {
        std::vector<TmsStringT<wchar_t>> names;
        // Lists only attributes without a namespace. Nodes that are not elements give an empty
        // list.
        for (xmlAttrPtr each = IsElement(node) ? node->properties : nullptr; each; each = each->next)
            if (!each->ns) names.push_back(Wide(View(each->name)));
        return names;
    });
}

WXmlNode WXmlNode::GetParent() const {
    return WithNode(*this, [](xmlNodePtr node) { return Access::Wrap(node->parent); });
}

WXmlDoc WXmlNode::GetOwnerDocument() const {
    return WithNode(*this, [](xmlNodePtr node) {
        Tree& tree = Tree::Of(node);
        // If the tree already has a document object, the handle shares it and needs a reference of
        // its own.
        if (tree.document) {
            AddRef(tree.document);
            return Access::Wrap(tree.document);
        }
        // A tree without a document object, such as that of a clone, gets one on demand, with the
        // namespaces that the tree already uses.
        auto* const document = new Document;
        document->namespaces = tree.namespaces;
        document->SetTree(&tree);
        return Access::Wrap(document);
    });
}

TmsStringT<wchar_t> WXmlNode::GetValue() const {
    return WithNode(*this, [](xmlNodePtr node) { return TextOf(node); });
}

void WXmlNode::SetValue(const TmsStringT<wchar_t>& text) const {
    WithNode(*this, [&](xmlNodePtr node) {
        // Setting the text of a document would replace its root element, so this is ignored.
        if (!IsDocument(node)) SetText(node, Utf8(text));
    });
}

size_t WXmlNode::GetBytes(void* buffer, size_t size) const {
    // The lock is held only while the text is read, not while it is decoded.
    const std::string bytes = DecodeBytes(WithNode(*this, [](xmlNodePtr node) { return ValueOf(node); }));
    // Copies at most `size` bytes and returns how many were copied. A longer value is cut off,
    // without notice.
    return bytes.copy(static_cast<char*>(buffer), size);
}

WXmlNode WXmlNode::GetNode(const WXPath& path) const {
    return WithNode(*this,
                    [&](xmlNodePtr node) { return Access::Wrap(SearchFirst(node, Utf8(path.GetText()))); });
}

bool WXmlNode::DoesNodeExist(const WXPath& path) const {
    return WithNode(*this,
                    [&](xmlNodePtr node) { return SearchFirst(node, Utf8(path.GetText())) != nullptr; });
}

WXmlNodeList WXmlNode::GetNodes(const WXPath& path) const {
    return WithNode(*this, [&](xmlNodePtr node) { return Access::Wrap(Search(node, Utf8(path.GetText()))); });
}

void WXmlNode::GetNodes(const WXPath& path, WXmlNodeList& nodes) const { nodes = GetNodes(path); }

WXmlNode WXmlNode::EnsureDescendantExists(const WXPath& path) const {
    return WithNode(*this,
                    [&](xmlNodePtr node) { return Access::Wrap(EnsurePath(node, Utf8(path.GetText()))); });
}

WXmlValueAccessor WXmlNode::Attribute(const wchar_t* path) const {
    return Access::MakeAccessor(*this, Utf8Path(path));
}

void WXmlNode::CopyAttributeFrom(const WXmlNode& source, const wchar_t* name) const {
    Attribute(name).SetString(source.Attribute(name).GetString());
}

WXmlNode WXmlNode::CreateChild(const wchar_t* name) const {
    return WithNode(*this, [&](xmlNodePtr node) {
        // The same limit as in CanHold: a document that has a root gets no second one.
        const bool canHold = IsElement(node) || (IsDocument(node) && !xmlDocGetRootElement(node->doc));
        return canHold ? Access::Wrap(NewElement(node, TmsKernel::ToUtf8(name ? name : L""))) : WXmlNode();
    });
}

WXmlNode WXmlNode::Clone(bool deep) const {
    return WithNode(*this, [&](xmlNodePtr node) {
        if (IsDocument(node)) return WXmlNode();
        // The copy lives in a new tree of its own, so it is independent of the original from the
        // start.
        const HeldTree tree(NewTree(nullptr, Tree::Of(node).namespaces));
        const xmlNodePtr copy = CopyInto(*tree, node, deep);
        if (IsAttribute(copy)) {
            // An attribute cannot be a child of the tree's top node, so the tree keeps it in a
            // separate field.
            tree->loneAttribute = reinterpret_cast<xmlAttrPtr>(copy);
        } else {
            Insert(copy, tree.Top(), nullptr);
        }
        return Access::Wrap(copy);
    });
}

WXmlNode WXmlNode::Graft(WXmlNode node, int position) const {
    return WithNode(*this, [&](xmlNodePtr parent) {
        if (!node.IsValid()) return WXmlNode();
        xmlNodePtr before = position < 0 ? nullptr : parent->children;
        // Counts element children only and leaves out the node being moved, so that `position` is
        // its final index. With children a, b, c, moving a to 1 counts b as 0, stops at c and
        // gives b, a, c. A negative or too large position appends.
        for (; before; before = before->next)
            if (IsElement(before) && before != Access::Unwrap(node) && position-- == 0) break;
        return MoveTo(parent, node, before);
    });
}

WXmlNode WXmlNode::Graft(WXmlNode node, const WXmlNode& before) const {
    return WithNode(*this, [&](xmlNodePtr parent) {
        const xmlNodePtr next = Access::Unwrap(before);
        // A reference node that is not a child of this parent is ignored, and the node is
        // appended.
        const bool isChild = next && next->parent == parent && !IsAttribute(next);
        return node.IsValid() ? MoveTo(parent, node, isChild ? next : nullptr) : WXmlNode();
    });
}

void WXmlNode::Prune() const {
    WithNode(*this, [](xmlNodePtr node) {
        const Tree& tree = Tree::Of(node);
        // A node that is already the top of a tree without a document object has nothing to be
        // detached from. The root element of a real document does.
        const bool isTop = !node->parent || (IsDocument(node->parent) && !tree.document);
        if (!isTop) Detach(node);
    });
}

size_t WXmlNode::DeleteNodes(const WXPath& path) const {
    return WithNode(*this, [&](xmlNodePtr context) {
        std::vector<xmlNodePtr> nodes = Search(context, Utf8(path.GetText()));
        // A path such as "/" finds the document itself, which cannot be removed and is not counted
        // in the result.
        std::erase_if(nodes, [](xmlNodePtr node) { return IsDocument(node); });
        // Begins with the last node, so that each node is removed before the one that contains it.
        std::for_each(nodes.rbegin(), nodes.rend(), Remove);
        return nodes.size();
    });
}

TmsStringT<wchar_t> WXmlNode::GetXml() const {
    return Wide(WithNode(*this, [](xmlNodePtr node) { return Serialize(node); }));
}
