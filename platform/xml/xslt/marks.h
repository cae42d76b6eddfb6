#pragma once
// Shared by the library and libtmsxslt.so, which applies style sheets.

#include <libxml/tree.h>

#include <vector>

namespace TmsXml::Detail {

// A run of siblings of the source document that stay unchanged. In the result, a processing instruction named
// kMark stands for them. It contains the run's index in the vector that TransformFunction fills.
struct KeptNodes {
    xmlNodePtr first, last;
};
inline constexpr char kMark[] = "kept-nodes";

// Applies the style sheet and takes ownership of it. Throws a text that describes the error. If `kept` is not
// null, the result may contain marks in place of unchanged nodes, see KeptNodes.
using TransformFunction = xmlDocPtr(xmlDocPtr source, xmlDocPtr sheet, std::vector<KeptNodes>* kept);

}  // namespace TmsXml::Detail
