#pragma once
// Finding and creating the node that a path names, in one document or in the two of a WXmlCompositeNode.

#include "platform/xml/search.h"

#include <optional>
#include <string>
#include <string_view>

namespace TmsXml::Detail {

// Returns the node at the path and creates it if necessary, with the elements above it. Null: that is not
// possible, for instance because the path contains "item[2]" and there is no second item.
xmlNodePtr EnsurePath(xmlNodePtr base, std::string_view path);
xmlNodePtr MakeElement(xmlNodePtr parent, const PlainStep& step);

// Returns the node whose text is the value at this path; null: there is none. Especially fast for paths like
// "@name".
xmlNodePtr FindValue(xmlNodePtr base, std::string_view path);

// Removes "." and steps that ".." takes back. Otherwise "table/.." would find nothing in a document without a
// "table" element.
std::string SimplifyPath(std::string_view path);

inline xmlNodePtr RootOf(const WXmlDoc& doc) {
    const Document* const document = Access::Unwrap(doc);
    return document && document->tree ? xmlDocGetRootElement(document->tree->doc) : nullptr;
}

// The two documents of a composite node, and the path of the element that it represents in both.
struct Layers {
    WXmlDoc application, user;
    // If the application's document has no node at `path`, CreateUserNode(true) copies the one at
    // `fallbackPath`.
    std::string path, fallbackPath;

    xmlNodePtr FindApplicationNode();
    xmlNodePtr FindUserNode();
    xmlNodePtr CreateUserNode(bool copiesApplication);

private:
    // The last result, which is valid for this version of the tree. No two trees have the same version.
    struct Found {
        uint64_t version = 0;
        xmlNodePtr node = nullptr;
    };
    xmlNodePtr Find(const WXmlDoc& doc, Found& last) const;
    std::optional<std::vector<PlainStep>> PlanMissing(xmlNodePtr& parent);

    Found applicationNode, userNode;
};

}  // namespace TmsXml::Detail
