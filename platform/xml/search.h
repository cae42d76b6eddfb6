#pragma once
// Finding nodes by XPath: plain paths directly, attribute values through a table, everything else by
// libxml2's engine.

#include "platform/xml/tree.h"

#include <libxml/xpath.h>

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace TmsXml::Detail {

// Knows the elements of one tree by the value of those attributes that were searched for. Every write keeps
// it up to date.
class AttributeIndex {
public:
    explicit AttributeIndex(Tree& owner) : tree(owner) {}

    // The elements that carry this value, and some more with luck; null when so many do that walking is as
    // fast.
    const std::vector<xmlNodePtr>* Find(std::string_view attribute, std::string_view value);
    bool Knows(std::string_view attribute) const;

    // An attribute, or a subtree with all its attributes.
    void Add(xmlNodePtr node);
    void Remove(xmlNodePtr node);

private:
    struct Bucket {
        std::vector<xmlNodePtr> elements;
        bool isCrowded = false;  // for good: its elements are no longer counted
    };
    struct Table {
        std::string attribute;
        std::unordered_map<size_t, Bucket> buckets;  // by hash of the value
    };
    static void Add(Table& table, xmlNodePtr element, const xmlAttr* attribute);
    static void Remove(Table& table, xmlNodePtr element, const xmlAttr* attribute);
    template <class F>
    void ForEachAttribute(xmlNodePtr node, F function);

    Tree& tree;
    std::vector<Table> tables;
};

enum class Wanted { First, All };

// In document order, each once. `context` may be any node.
std::vector<xmlNodePtr> Search(xmlNodePtr context, std::string_view path, Wanted wanted = Wanted::All);
xmlNodePtr SearchFirst(xmlNodePtr context, std::string_view path);

// The same by the engine alone, which the tests compare with.
std::vector<xmlNodePtr> SearchWithEngine(xmlNodePtr context, std::string_view path);

// The steps of a path, cut at slashes outside of predicates and texts. An empty step stands between the
// slashes of "//" and before a leading one.
std::vector<std::string_view> SplitSteps(std::string_view path);

// What a new element must carry to be found by this step: "name[@a='x'][@b='y']".
struct PlainStep {
    std::string name;  // empty: not a plain step
    std::vector<std::pair<std::string, std::string>> attributes;
};
PlainStep ParsePlainStep(std::string_view step);

}  // namespace TmsXml::Detail
