#pragma once

#include "platform/xml/tree.h"

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace TmsXml::Detail {

// Finds elements of one tree by the value of an attribute. Keeps a table for each attribute that was searched
// for, and every change of the tree updates it.
class AttributeIndex {
public:
    explicit AttributeIndex(Tree& owner) : tree(owner) {}

    // Returns the elements with this value, perhaps with some others, since values are compared by hash.
    // Null: the table does not list them, because there were too many of them.
    const std::vector<xmlNodePtr>* Find(std::string_view attribute, std::string_view value);
    bool HasTable(std::string_view attribute) const;

    // Add or remove the table entries of an attribute, or of all attributes in a subtree.
    void Add(xmlNodePtr node);
    void Remove(xmlNodePtr node);

private:
    struct Bucket {
        std::vector<xmlNodePtr> elements;
        bool isCrowded = false;  // there were too many elements, so `elements` is kept empty
    };
    struct Table {
        std::string attribute;
        std::unordered_map<size_t, Bucket> buckets;  // one for each hash of a value
    };
    static void Add(Table& table, xmlNodePtr element, const xmlAttr* attribute);
    static void Remove(Table& table, xmlNodePtr element, const xmlAttr* attribute);
    template <class F>
    void ForEachAttribute(xmlNodePtr node, F function);

    Tree& tree;
    std::vector<Table> tables;
};

}  // namespace TmsXml::Detail
