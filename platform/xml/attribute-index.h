#pragma once

#include "platform/xml/tree.h"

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

}  // namespace TmsXml::Detail
