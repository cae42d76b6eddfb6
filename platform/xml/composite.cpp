/*
 * Presents an application's document and a user's document as one composite node. The shared
 * Layers find the node of each document, and searches merge the results of both. Counterparts
 * decides which of the application's elements the user's document replaces, so that only one of
 * the two is returned. Changes are made in the user's document. The functions that look up nodes
 * hold the lock throughout, because they work with bare node pointers.
 */
#include "platform/xml/edit.h"

#include <unordered_map>
#include <unordered_set>

using namespace TmsXml::Detail;

namespace {

// Finds the counterparts of the application's elements in the user's document. Elements are counterparts if
// they have the same name and identity, and their parents are counterparts, too. Reads the children of each
// parent only once.
class Counterparts {
public:
    Counterparts(xmlNodePtr application, xmlNodePtr user) {
        // These two pairs are where the climb in Find ends. If the application's node is itself
        // the root, `emplace` changes nothing and the pair given here stays.
        known[application] = user;
        known.emplace(xmlDocGetRootElement(application->doc), xmlDocGetRootElement(user->doc));
    }

    // Returns the user's element that replaces `element` of the application's document. Null: there is none,
    // or `element` has no identity, see IdentityOf.
    xmlNodePtr FindReplacement(xmlNodePtr element) {
        // Only the element itself needs an identity. Its parents are matched by whatever
        // IdentityOf returns for them.
        bool hasIdentity = false;
        IdentityOf(element, &hasIdentity);
        return hasIdentity ? Find(element) : nullptr;
    }

private:
    xmlNodePtr Find(xmlNodePtr element) {
        // Ends the climb above the root, where the parent is the document and not an element.
        if (!element || !IsElement(element)) return nullptr;
        if (const auto found = known.find(element); found != known.end()) return found->second;
        // Climbs until it meets a known pair, then matches one level of children after the other
        // on the way back.
        const xmlNodePtr parent = Find(element->parent);
        xmlNodePtr result = nullptr;
        if (parent) {
            const auto& siblings = ChildrenOf(parent);
            if (const auto found = siblings.find(IdentityOf(element)); found != siblings.end())
                result = found->second;
        }
        // Null is remembered as well, so an element without a counterpart, and everything below
        // it, is not looked up again.
        return known[element] = result;
    }

    using Children = std::unordered_map<std::string, xmlNodePtr>;
    const Children& ChildrenOf(xmlNodePtr parent) {
        // The entry is made even for a parent without child elements, so that its children are not
        // read again. If siblings have the same identity, the first one counts.
        const auto [entry, isNew] = children.try_emplace(parent);
        for (xmlNodePtr child = isNew ? parent->children : nullptr; child; child = child->next)
            if (IsElement(child)) entry->second.emplace(IdentityOf(child), child);
        return entry->second;
    }

    // Leads from the application's elements to the user's, with null for those that have no
    // counterpart.
    std::unordered_map<xmlNodePtr, xmlNodePtr> known;
    // The child elements of the user's parents by identity.
    std::unordered_map<xmlNodePtr, Children> children;
};

std::vector<xmlNodePtr> SearchLayers(Layers& layers, std::string_view path, bool isInApplicationOrder) {
    const xmlNodePtr application = layers.FindApplicationNode(), user = layers.FindUserNode();
    // One search is enough if only the user's node exists or both layers lead to the same node.
    if (!application || application == user) return user ? Search(user, path) : std::vector<xmlNodePtr>();
    std::vector<xmlNodePtr> applicationNodes = Search(application, path);
    if (!user) return applicationNodes;
    const std::vector<xmlNodePtr> userNodes = Search(user, path);

    Counterparts counterparts(application, user);
    const std::unordered_set<xmlNodePtr> isUserNode(userNodes.begin(), userNodes.end());
    std::unordered_set<xmlNodePtr> isPlaced;
    std::vector<xmlNodePtr> result;
    // If the application has A and B and the user has B and C, the result is A, B, C in
    // application order, and B, C, A otherwise. In both cases B is the user's element.
    if (!isInApplicationOrder) {
        result = userNodes;
        isPlaced = isUserNode;
    }
    for (const xmlNodePtr node : applicationNodes) {
        // Nodes other than elements, such as attributes, are never replaced. An element whose
        // replacement does not match the path is left out altogether: the user's version counts,
        // and it was not found. Testing `isUserNode` first keeps such a replacement out of
        // `isPlaced`.
        const xmlNodePtr replacement = IsElement(node) ? counterparts.FindReplacement(node) : nullptr;
        if (!replacement) {
            result.push_back(node);
        } else if (isUserNode.contains(replacement) && isPlaced.insert(replacement).second) {
            result.push_back(replacement);
        }
    }
    // Adds the user's nodes that replace nothing found in the application. In the other order all
    // of them are placed already.
    for (const xmlNodePtr node : userNodes)
        if (isPlaced.insert(node).second) result.push_back(node);
    return result;
}

}  // namespace

WXmlCompositeNode::WXmlCompositeNode(const WXmlDoc& application, const WXmlDoc& user, const WXPath& path,
                                     const WXPath& fallbackPath)
    : layers(std::make_shared<Layers>()) {
    layers->application = application;
    layers->user = user;
    layers->path = SimplifyPath(Utf8(path.GetText()));
    layers->fallbackPath = Utf8(fallbackPath.GetText());
}

// The new node uses the same documents and extends both paths. An empty fallback path stays empty,
// as the extension alone would otherwise become a path of its own. Without layers in `base`, the
// result has none either.
WXmlCompositeNode::WXmlCompositeNode(const WXmlCompositeNode& base, const WXPath& extension) {
    if (!base.layers) return;
    const std::string added = Utf8(extension.GetText());
    layers = std::make_shared<Layers>();
    layers->application = base.layers->application;
    layers->user = base.layers->user;
    layers->path = SimplifyPath(base.layers->path + added);
    if (!base.layers->fallbackPath.empty()) layers->fallbackPath = base.layers->fallbackPath + added;
}

bool WXmlCompositeNode::Validate() const {
    const Lock lock;
    return layers && (layers->FindUserNode() || layers->FindApplicationNode());
}

WXmlNode WXmlCompositeNode::GetReadOnlyNode() const {
    const Lock lock;
    return Access::Wrap(layers ? layers->FindApplicationNode() : nullptr);
}

WXmlNode WXmlCompositeNode::GetReadWriteNode() const {
    const Lock lock;
    return Access::Wrap(layers ? layers->FindUserNode() : nullptr);
}

WXmlValueAccessor WXmlCompositeNode::ReadableAttribute(const wchar_t* name, bool) const {
    // The accessor receives the layers instead of a node and asks them for their nodes each time
    // it is used.
    return Access::MakeAccessor({}, Utf8Path(name), layers, true);
}

WXmlValueAccessor WXmlCompositeNode::WriteableAttribute(const wchar_t* name) const {
    // Reads the user's value only, so the application's value does not show through.
    return Access::MakeAccessor({}, Utf8Path(name), layers, false);
}

bool WXmlCompositeNode::CreateReadWriteNode(bool copy, bool) {
    const Lock lock;
    return layers && layers->CreateUserNode(copy);
}

WXmlNode WXmlCompositeNode::GetNode(const WXPath& path, bool applicationOrder) const {
    if (!layers) return {};
    const std::string text = Utf8(path.GetText());
    const Lock lock;
    // Unless `applicationOrder` is set, the user's nodes come first: if one is found, the application's
    // document need not be searched.
    const xmlNodePtr user = applicationOrder ? nullptr : layers->FindUserNode();
    if (const xmlNodePtr node = user ? SearchFirst(user, text) : nullptr) return Access::Wrap(node);
    // Application order needs the merged list even for one node, because the application's first
    // match may be replaced or left out.
    const std::vector<xmlNodePtr> nodes = SearchLayers(*layers, text, applicationOrder);
    return Access::Wrap(nodes.empty() ? nullptr : nodes.front());
}

WXmlNodeList WXmlCompositeNode::GetNodes(const WXPath& path, bool applicationOrder) const {
    if (!layers) return {};
    const std::string text = Utf8(path.GetText());
    const Lock lock;
    return Access::Wrap(SearchLayers(*layers, text, applicationOrder));
}
