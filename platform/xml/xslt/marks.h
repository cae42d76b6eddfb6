#pragma once
// What the part for style sheets and the library, which loads it, have in common.

#include <libxml/tree.h>

#include <vector>

namespace TmsXml::Detail {

// Siblings of the source that stay where the result has a mark: an instruction with their number in the list.
struct KeptNodes {
    xmlNodePtr first, last;
};
inline constexpr char kMark[] = "kept-nodes";

// Takes the sheet. Throws a text that says what is wrong. Without `kept`, the result is whole.
using TransformFunction = xmlDocPtr(xmlDocPtr source, xmlDocPtr sheet, std::vector<KeptNodes>* kept);

}  // namespace TmsXml::Detail
