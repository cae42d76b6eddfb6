#include "uiconfig/MergeArrangements.h"

#include <map>
#include <set>

#include "platform/mfc/values.h"
#include "platform/xml.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t kSize[] = L"dockHost.size";

// All that a document says of the places and states of windows.
struct Arrangement {
    explicit Arrangement(const WXmlNode& states) { Collect(states, L"", false); }

    WXmlNode Find(const Str& name) const {
        const auto found = nodes.find(name);
        return found == nodes.end() ? WXmlNode() : found->second.node;
    }

    struct Entry {
        WXmlNode node;
        Str above;
        bool isDocked;  // a panel or bar, or what holds them
    };
    std::map<Str, Entry> nodes;  // what is docked has the same name wherever it stands
    Str shape;                   // who stands where

private:
    void Collect(const WXmlNode& node, const Str& name, bool isDocked) {
        for (const WXmlNode& child : node.GetNodes(L"*")) {
            const Str id = child.Attribute(L"@guid").GetString() + child.Attribute(L"@guidRef").GetString();
            const Str kind = child.GetName();
            const Str own = isDocked && !id.IsEmpty()
                                ? kind + id
                                : name + L"/" + kind + id + child.Attribute(L"@name").GetString();
            if (isDocked) shape += name + L">" + own + L" " + child.Attribute(L"@dock").GetString() + L";";
            nodes.try_emplace(own, Entry{child, name, isDocked});
            Collect(child, own, isDocked || kind == L"layout" || kind == L"float");
        }
    }
};

}  // namespace

void MergeArrangements(const WXmlDoc& ours, const WXmlDoc& known, const WXmlDoc& theirs) {
    const WXmlNode own = ours.GetRootNode().GetNode(L"states"),
                   before = known.GetRootNode().GetNode(L"states"),
                   others = theirs.GetRootNode().GetNode(L"states");
    if (!own.IsValid() || !others.IsValid() || (before.IsValid() && others.GetXml() == before.GetXml()))
        return;

    // One of the two stands, and gets what the other one has changed.
    const Arrangement former(before), mine(own);
    const bool areMoved = mine.shape != former.shape;
    const WXmlNode result = areMoved ? own : ours.GetRootNode().Graft(others.Clone(true), own);
    const Arrangement standing(result), guest(areMoved ? others : own);
    const auto choose = [&](const auto& was, const auto& stands, const auto& comes) {
        return comes != was && (stands == was || !areMoved) ? comes : stands;
    };
    for (const auto& [name, entry] : guest.nodes) {
        const WXmlNode node = standing.Find(name), was = former.Find(name);
        if (!node.IsValid()) {
            const WXmlNode above = entry.above.IsEmpty() ? result : standing.Find(entry.above);
            if (!entry.isDocked && !was.IsValid() && above.IsValid()) above.Graft(entry.node.Clone(true));
            continue;
        }
        std::set<Str> attributes;
        for (const WXmlNode& one : {node, entry.node})
            for (const WXmlNode& attribute : one.GetNodes(L"@*")) attributes.insert(attribute.GetName());
        attributes.erase(L"dock");  // a part of the shape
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
