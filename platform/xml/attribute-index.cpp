/*
 * Keeps tables that lead from the hash of an attribute's value to the elements that have it. The
 * first Find for an attribute name builds its table by walking the whole document; later calls of
 * Add and Remove keep all tables up to date. Both use ForEachAttribute, which pairs each matching
 * attribute in a subtree with its element. As elements are listed by hash alone, the caller must
 * still compare the values.
 */
#include "platform/xml/attribute-index.h"

#include <algorithm>

namespace TmsXml::Detail {

namespace {

constexpr size_t maxBucketSize = 64;  // if more elements share a value, searches for it walk the tree

// Hashes the content of a single child in place and lets ValueOf assemble the value otherwise.
// Both ways must give the hash of the complete value, because Find hashes the value searched for.
size_t HashOf(const xmlAttr* attribute) {
    const xmlNode* const text = attribute->children;
    if (!text || text->next)
        return std::hash<std::string_view>()(ValueOf(reinterpret_cast<const xmlNode*>(attribute)));
    return std::hash<std::string_view>()(View(text->content));
}

}  // namespace

template <class F>
void AttributeIndex::ForEachAttribute(xmlNodePtr top, F function) {
    const auto visit = [&](xmlNodePtr element, const xmlAttr* attribute) {
        // Attributes in a namespace are not listed, so a table cannot answer searches for them.
        if (attribute->ns) return;
        for (Table& table : tables)
            if (View(attribute->name) == table.attribute) function(table, element, attribute);
    };
    if (IsAttribute(top)) {
        // An attribute that is not attached has no element to list.
        if (top->parent) visit(top->parent, reinterpret_cast<const xmlAttr*>(top));
        return;
    }
    for (xmlNodePtr node = top; node; node = NextInSubtree(node, top)) {
        if (IsElement(node))
            for (const xmlAttr* attribute = node->properties; attribute; attribute = attribute->next)
                visit(node, attribute);
    }
}

void AttributeIndex::Add(Table& table, xmlNodePtr element, const xmlAttr* attribute) {
    Bucket& bucket = table.buckets[HashOf(attribute)];
    if (bucket.isCrowded) return;
    bucket.elements.push_back(element);
    if (bucket.elements.size() <= maxBucketSize) return;
    bucket.elements = {};
    // This is final for the bucket: the 65th element empties the list, and Remove cannot count
    // down what is no longer known.
    bucket.isCrowded = true;
}

void AttributeIndex::Remove(Table& table, xmlNodePtr element, const xmlAttr* attribute) {
    // Finds the bucket by the present value, so the entry must be removed before the value changes
    // and added again afterwards.
    const auto found = table.buckets.find(HashOf(attribute));
    if (found == table.buckets.end() || found->second.isCrowded) return;
    std::erase(found->second.elements, element);
    if (found->second.elements.empty()) table.buckets.erase(found);
}

void AttributeIndex::Add(xmlNodePtr node) {
    ForEachAttribute(node, [](Table& table, xmlNodePtr element, const xmlAttr* attribute) {
        Add(table, element, attribute);
    });
}

void AttributeIndex::Remove(xmlNodePtr node) {
    ForEachAttribute(node, [](Table& table, xmlNodePtr element, const xmlAttr* attribute) {
        Remove(table, element, attribute);
    });
}

bool AttributeIndex::HasTable(std::string_view attribute) const {
    return std::any_of(tables.begin(), tables.end(),
                       [&](const Table& table) { return table.attribute == attribute; });
}

const std::vector<xmlNodePtr>* AttributeIndex::Find(std::string_view attribute, std::string_view value) {
    static const std::vector<xmlNodePtr> nothing;
    auto table = std::find_if(tables.begin(), tables.end(),
                              [&](const Table& known) { return known.attribute == attribute; });
    if (table == tables.end()) {
        // The other tables are set aside while Add walks the document. Otherwise it would list
        // every element in them a second time.
        std::vector<Table> others = std::exchange(tables, {});
        tables.push_back({std::string(attribute), {}});
        Add(reinterpret_cast<xmlNodePtr>(tree.doc));
        others.push_back(std::move(tables.front()));
        tables = std::move(others);
        table = tables.end() - 1;
    }
    const auto bucket = table->buckets.find(std::hash<std::string_view>()(value));
    // An empty list says that no element has the value, while null says that the tree must be
    // searched. The list belongs to the table, so later changes of the tree can alter or free it.
    if (bucket == table->buckets.end()) return &nothing;
    return bucket->second.isCrowded ? nullptr : &bucket->second.elements;
}

}  // namespace TmsXml::Detail
