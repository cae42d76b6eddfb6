/*
 * Performs a three-way merge of an element and, recursively, its children. Attributes come first,
 * then children that `theirs` has removed, then new and moved ones. Children are matched by
 * generated names, so position alone does not identify them.
 */
#include "uiconfig/MergeBars.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "platform/xml.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The children of a node, each with a unique name: equal children, such as separators, are numbered.
struct Children {
    explicit Children(const WXmlNode& parent) {
        std::map<Str, int> counts;
        for (const WXmlNode& child : parent.GetNodes(L"*")) {
            const Str name = child.GetName() + child.Attribute(L"@guid").GetString() +
                             child.Attribute(L"@guidRef").GetString();
            // Two separators with the same GUID get names ending in " 0" and " 1", so the second
            // one is matched with the second one of the other version.
            names.push_back(Str::Format(L"%s %d", name, counts[name]++));
            nodes.push_back(child);
        }
    }
    WXmlNode Find(const Str& name) const {
        const auto found = std::ranges::find(names, name);
        return found == names.end() ? WXmlNode() : nodes[static_cast<size_t>(found - names.begin())];
    }

    std::vector<Str> names;
    std::vector<WXmlNode> nodes;
};

void MergeAttributes(const WXmlNode& ours, const WXmlNode& before, const WXmlNode& theirs) {
    std::set<Str> names;
    // An attribute that occurs only in `ours` is not collected, and so it stays.
    for (const WXmlNode& node : {before, theirs})
        for (const WXmlNode& attribute : node.GetNodes(L"@*")) names.insert(L"@" + attribute.GetName());
    for (const Str& name : names) {
        WXmlValueAccessor own = ours.Attribute(name.c_str());
        const WXmlValueAccessor was = before.Attribute(name.c_str()), other = theirs.Attribute(name.c_str());
        const auto areSame = [](const WXmlValueAccessor& a, const WXmlValueAccessor& b) {
            return a.Exists() == b.Exists() && a.GetString() == b.GetString();
        };
        // If the value was "a" and `theirs` has "b", an unchanged "a" in `ours` becomes "b", but a
        // "c" in `ours` stays.
        if (!areSame(own, was) || areSame(other, was)) continue;
        other.Exists() ? own.SetString(other.GetString()) : own.Delete();
    }
}

}  // namespace

void MergeBars(const WXmlNode& ours, const WXmlNode& before, const WXmlNode& theirs) {
    MergeAttributes(ours, before, theirs);
    const Children own(ours), former(before), others(theirs);
    // The order of `theirs` is adopted only if `ours` still has the same children in the same
    // order as before.
    const bool isOrderTheirs = own.names == former.names;
    for (const Str& name : former.names)
        if (const WXmlNode node = own.Find(name); node.IsValid() && !others.Find(name).IsValid())
            node.Prune();
    WXmlNode next;
    // Runs backwards so that the following sibling is already in place when a node is inserted
    // before it. If `theirs` is A, B, C and B is new, C is handled first, B goes before C, and
    // then A is handled.
    for (size_t i = others.names.size(); i-- > 0;) {
        const WXmlNode was = former.Find(others.names[i]);
        WXmlNode node = own.Find(others.names[i]);
        // A child that both sides have added has no former version, so the one in `ours` is kept
        // as it is.
        if (node.IsValid() && was.IsValid()) MergeBars(node, was, others.nodes[i]);
        if (!node.IsValid() && was.IsValid()) continue;  // an element removed from `ours` is not added again
        const bool isNew = !node.IsValid();
        if (isNew) node = others.nodes[i].Clone(true);
        if (isNew || isOrderTheirs) next.IsValid() ? ours.Graft(node, next) : ours.Graft(node);
        next = node;
    }
}
