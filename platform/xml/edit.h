#pragma once
// Making elements along a path, and reading and writing the value that a path names.

#include "platform/xml/search.h"

#include <optional>
#include <string>
#include <string_view>

namespace TmsXml::Detail {

// The node at the path, made with what is missing above it; null, with nothing made, when a missing step is
// not plain.
xmlNodePtr EnsurePath(xmlNodePtr base, std::string_view path);
xmlNodePtr MakeElement(xmlNodePtr parent, const PlainStep& step);

// "@name" at once, everything else by searching.
xmlNodePtr FindValue(xmlNodePtr base, std::string_view path);

// Without "." and without steps that ".." takes back: the user's layer has the section above a table also
// while it lacks the table.
std::string SimplifyPath(std::string_view path);

inline xmlNodePtr RootOf(const WXmlDoc& doc) {
    const Document* const document = Access::Unwrap(doc);
    return document && document->tree ? xmlDocGetRootElement(document->tree->doc) : nullptr;
}

// The two documents and the place in them that a composite node stands for.
struct Layers {
    WXmlDoc application, user;
    std::string path, second;

    xmlNodePtr FindApplicationNode();
    xmlNodePtr FindUserNode();
    xmlNodePtr CreateUserNode(bool copiesApplication);

private:
    // A found node stands as long as its tree has not changed; the numbers of all trees are different.
    struct Found {
        uint64_t change = 0;
        xmlNodePtr node = nullptr;
    };
    xmlNodePtr Find(const WXmlDoc& doc, Found& last) const;
    std::optional<std::vector<PlainStep>> PlanMissing(xmlNodePtr& parent);

    Found applicationNode, userNode;
};

}  // namespace TmsXml::Detail
