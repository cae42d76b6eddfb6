#include "uiconfig/MergeArrangements.h"

#include <map>
#include <set>
#include <vector>

#include "platform/mfc/values.h"
#include "platform/xml.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t kSize[] = L"dockHost.size";

// The places and states of all windows in a document.
struct Arrangement {
    explicit Arrangement(const WXmlNode& states) { Collect(states, L"", false); }

    WXmlNode Find(const Str& name) const {
        const auto found = nodes.find(name);
        return found == nodes.end() ? WXmlNode() : found->second.node;
    }

    struct Entry {
        WXmlNode node;
        Str parentName;
        bool isInLayoutOrFloat;
    };
    // The key is a name that Collect makes. If a node inside a layout or float has a GUID, its name stays the
    // same when the node is moved.
    std::map<Str, Entry> nodes;
    std::vector<Str> order;  // parents before their children
    Str shape;               // describes the places of all nodes inside layouts and floats, for comparisons

private:
    void Collect(const WXmlNode& node, const Str& name, bool isInLayoutOrFloat) {
        for (const WXmlNode& child : node.GetNodes(L"*")) {
            const Str id = child.Attribute(L"@guid").GetString() + child.Attribute(L"@guidRef").GetString();
            const Str kind = child.GetName();
            const Str own = isInLayoutOrFloat && !id.IsEmpty()
                                ? kind + id
                                : name + L"/" + kind + id + child.Attribute(L"@name").GetString();
            if (isInLayoutOrFloat)
                shape += name + L">" + own + L" " + child.Attribute(L"@dock").GetString() + L";";
            if (nodes.try_emplace(own, Entry{child, name, isInLayoutOrFloat}).second) order.push_back(own);
            Collect(child, own, isInLayoutOrFloat || kind == L"layout" || kind == L"float");
        }
    }
};

// Returns the child of `parent` before which the node `name` has to be inserted, so that the order is as in
// `theirs`. Returns an invalid node if `name` belongs at the end.
WXmlNode FindNextSibling(const Arrangement& arrangement, const WXmlNode& parent, const Arrangement& theirs,
                         const Str& name) {
    const auto& own = theirs.nodes.at(name);
    bool isBehind = false;
    for (const Str& other : theirs.order) {
        if (theirs.nodes.at(other).parentName != own.parentName) continue;
        if (isBehind)
            if (const WXmlNode node = arrangement.Find(other); node.IsValid() && node.GetParent() == parent)
                return node;
        isBehind = isBehind || other == name;
    }
    return {};
}

bool HoldsWindows(const WXmlNode& node) { return node.DoesNodeExist(L"descendant-or-self::*[@guidRef]"); }

// Removes `host` and the hosts around it, as long as they contain no windows and are missing in `theirs`, the
// layout that another program has saved.
void RemoveEmptyHosts(const WXmlNode& host, const Arrangement& theirs, Arrangement& mine) {
    for (WXmlNode empty = host; empty.IsValid() && !HoldsWindows(empty);) {
        const auto found =
            std::ranges::find_if(mine.nodes, [&](const auto& entry) { return entry.second.node == empty; });
        if (found == mine.nodes.end() || !found->second.isInLayoutOrFloat ||
            theirs.Find(found->first).IsValid())
            return;
        const WXmlNode parent = empty.GetParent();
        empty.Prune();
        mine.nodes.erase(found);
        empty = parent;
    }
}

// Repeats in `mine` what the other program has done since `former`: opens windows, closes them, or moves them
// to another host. Skips windows that this program has itself opened, closed or moved.
void TakeOverPlaces(Arrangement& mine, const Arrangement& former, const Arrangement& theirs) {
    const auto placeIn = [](const Arrangement& arrangement, const Str& name) {
        const auto found = arrangement.nodes.find(name);
        return found == arrangement.nodes.end() ? Str() : found->second.parentName;
    };
    const auto isTheirs = [&](const Str& name) {
        const Str was = placeIn(former, name);
        return placeIn(mine, name) == was && placeIn(theirs, name) != was;
    };
    for (const Str& name : theirs.order) {
        const auto& entry = theirs.nodes.at(name);
        if (!entry.isInLayoutOrFloat || !isTheirs(name) || !HoldsWindows(entry.node)) continue;
        const WXmlNode parent = mine.Find(entry.parentName), existing = mine.Find(name);
        if (!parent.IsValid()) continue;
        const WXmlNode formerHost = existing.IsValid() ? existing.GetParent() : WXmlNode();
        const WXmlNode node = existing.IsValid() ? existing : entry.node.Clone(false);
        const WXmlNode next = FindNextSibling(mine, parent, theirs, name);
        if (!(next.IsValid() ? parent.Graft(node, next) : parent.Graft(node)).IsValid()) continue;
        node.CopyAttributeFrom(entry.node, L"@dock");
        mine.nodes[name] = {node, entry.parentName, true};
        if (formerHost.IsValid()) RemoveEmptyHosts(formerHost, theirs, mine);
    }
    for (const Str& name : former.order) {
        const WXmlNode node = mine.Find(name);
        const bool isClosed = node.IsValid() && former.nodes.at(name).isInLayoutOrFloat &&
                              !theirs.Find(name).IsValid() && isTheirs(name) &&
                              node.Attribute(L"@guidRef").Exists();
        if (!isClosed) continue;
        const WXmlNode host = node.GetParent();
        node.Prune();
        mine.nodes.erase(name);
        RemoveEmptyHosts(host, theirs, mine);
    }
}

}  // namespace

void MergeArrangements(const WXmlDoc& ours, const WXmlDoc& base, const WXmlDoc& theirs) {
    const WXmlNode own = ours.GetRootNode().GetNode(L"states"),
                   before = base.GetRootNode().GetNode(L"states"),
                   others = theirs.GetRootNode().GetNode(L"states");
    if (!own.IsValid() || !others.IsValid() || (before.IsValid() && others.GetXml() == before.GetXml()))
        return;

    // If windows were opened, closed or moved in `ours` since `base`, adds the changes of `theirs` to `ours`.
    // Otherwise adds the changes of `ours` to a copy of `theirs`.
    const Arrangement former(before), mine(own);
    const bool areMoved = mine.shape != former.shape;
    const WXmlNode result = areMoved ? own : ours.GetRootNode().Graft(others.Clone(true), own);
    Arrangement merged(result);
    const Arrangement secondary(areMoved ? others : own);
    const bool isImported = before.DoesNodeExist(L"state/container/layout/replaced");
    if (areMoved && before.IsValid() && !isImported) TakeOverPlaces(merged, former, secondary);
    const auto choose = [&](const auto& was, const auto& current, const auto& incoming) {
        return incoming != was && (current == was || !areMoved) ? incoming : current;
    };
    for (const auto& [name, entry] : secondary.nodes) {
        const WXmlNode node = merged.Find(name), was = former.Find(name);
        if (!node.IsValid()) {
            const WXmlNode parent = entry.parentName.IsEmpty() ? result : merged.Find(entry.parentName);
            if (!entry.isInLayoutOrFloat && !was.IsValid() && parent.IsValid())
                parent.Graft(entry.node.Clone(true));
            continue;
        }
        std::set<Str> attributes;
        for (const WXmlNode& each : {node, entry.node})
            for (const WXmlNode& attribute : each.GetNodes(L"@*")) attributes.insert(attribute.GetName());
        attributes.erase(L"dock");  // part of the window's position, which is already decided above
        for (const Str& attribute : attributes) {
            const Str path = L"@" + attribute;
            const auto read = [&](const WXmlNode& from) { return from.Attribute(path).GetString(); };
            WXmlValueAccessor target = node.Attribute(path);
            if (attribute == kSize) {
                const CSize a = was.Attribute(path).GetSize(), b = target.GetSize(),
                            c = entry.node.Attribute(path).GetSize();
                target.SetSize(CSize{choose(a.cx, b.cx, c.cx), choose(a.cy, b.cy, c.cy)});
            } else if (const Str value = choose(read(was), read(node), read(entry.node));
                       value != read(node)) {
                value.IsEmpty() ? target.Delete() : target.SetString(value);
            }
        }
    }
    if (!areMoved) own.Prune();
}
