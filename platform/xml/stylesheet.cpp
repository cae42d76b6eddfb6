#include "platform/xml/edit.h"

#include "platform/kernel/modules.h"
#include "platform/kernel/text.h"
#include "platform/xml/transform.h"
#include "platform/xml/xslt/marks.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <unordered_map>

using namespace TmsXml::Detail;

namespace {

struct Free {
    void operator()(xmlDocPtr doc) const { xmlFreeDoc(doc); }
};
using OwnedDocument = std::unique_ptr<xmlDoc, Free>;

OwnedDocument CopyOf(const WXmlDoc& doc) {
    const Lock lock;
    const Tree* const tree = Access::Unwrap(doc)->tree;
    return OwnedDocument(tree && xmlDocGetRootElement(tree->doc) ? xmlCopyDoc(tree->doc, 1) : nullptr);
}

// The key by which children are matched: name and identity of an element, the type of any other node.
std::string KeyOf(const xmlNode* child) {
    if (!IsElement(child)) return std::string(1, static_cast<char>(child->type));
    return child->ns ? std::string(View(child->ns->href)) + '\x1f' + IdentityOf(child) : IdentityOf(child);
}

// Changes a document and remembers how, so that everything can be undone if the result is refused.
class Changes {
public:
    // The node may come from another document, or from another place in this one.
    void Insert(xmlNodePtr node, xmlNodePtr parent, xmlNodePtr before) {
        const bool isMoved = node->doc == parent->doc;
        steps.push_back({Access::Wrap(node), isMoved ? GetPosition(node) : Position(), {}});
        TmsXml::Detail::Insert(node, parent, before);
    }
    void Remove(xmlNodePtr node) {
        steps.push_back({Access::Wrap(node), GetPosition(node), {}});
        Detach(node);
    }
    void SetText(xmlNodePtr node, const std::string& text) {
        steps.push_back({Access::Wrap(node), {}, ValueOf(node)});
        TmsXml::Detail::SetText(node, text);
    }
    void Undo() {
        for (; !steps.empty(); steps.pop_back()) {
            const Step& step = steps.back();
            const xmlNodePtr node = Access::Unwrap(step.node);
            if (step.text) {
                TmsXml::Detail::SetText(node, *step.text);
            } else if (step.former.parent.IsValid()) {
                TmsXml::Detail::Insert(node, Access::Unwrap(step.former.parent),
                                       Access::Unwrap(step.former.next));
            } else {
                Detach(node);
            }
        }
    }

private:
    struct Position {
        WXmlNode parent, next;
    };
    struct Step {
        WXmlNode node;
        Position former;  // the place from which the node was moved or removed; empty for other changes
        std::optional<std::string> text;
    };
    static Position GetPosition(xmlNodePtr node) {
        return {Access::Wrap(node->parent), Access::Wrap(node->next)};
    }

    std::vector<Step> steps;
};

void OverlayAttributes(xmlNodePtr old, xmlNodePtr fresh, Changes& changes) {
    const auto find = [](xmlNodePtr element, const xmlAttr* like) {
        return xmlHasNsProp(element, like->name, like->ns ? like->ns->href : nullptr);
    };
    for (xmlAttrPtr attribute = old->properties; attribute;) {
        const xmlAttrPtr next = attribute->next;
        if (!find(fresh, attribute)) changes.Remove(reinterpret_cast<xmlNodePtr>(attribute));
        attribute = next;
    }
    for (xmlAttrPtr attribute = fresh->properties; attribute;) {
        const xmlAttrPtr next = attribute->next;
        const auto node = reinterpret_cast<xmlNodePtr>(attribute);
        if (const xmlAttrPtr same = find(old, attribute)) {
            const std::string value = ValueOf(node);
            if (!ValueEquals(same, value)) changes.SetText(reinterpret_cast<xmlNodePtr>(same), value);
        } else {
            changes.Insert(node, old, nullptr);
        }
        attribute = next;
    }
}

// Returns the unchanged nodes that the mark stands for, see marks.h. Null: the given node is no mark, or its
// nodes were already used.
KeptNodes* FindKeptNodes(const xmlNode* mark, std::vector<KeptNodes>& kept) {
    if (mark->type != XML_PI_NODE || View(mark->name) != kMark) return nullptr;
    const std::string_view text = View(mark->content);
    size_t number = kept.size();
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number < kept.size() && kept[number].first ? &kept[number] : nullptr;
}

struct ChildPair {
    xmlNodePtr fresh, old;  // `old` null: `fresh` is inserted as it is; `fresh` null: `old` stays as it is
};

// Matches the new children with the old ones and returns them in the new order. Removes old children without
// a match. Sets `first` to null in each entry of `kept` that it uses.
std::vector<ChildPair> MatchChildren(xmlNodePtr old, xmlNodePtr fresh, std::vector<KeptNodes>& kept,
                                     Changes& changes) {
    std::vector<ChildPair> pairs;
    // Maps the last node of each run of unchanged siblings to the first node of the run.
    std::unordered_map<const xmlNode*, xmlNodePtr> firstByLast;
    for (xmlNodePtr child = fresh->children; child; child = child->next) {
        KeptNodes* const same = FindKeptNodes(child, kept);
        if (!same || same->first->parent != old || !firstByLast.emplace(same->last, same->first).second) {
            pairs.push_back({child, nullptr});
            continue;
        }
        const xmlNode* const end = same->last->next;
        for (xmlNodePtr node = std::exchange(same->first, nullptr); node != end; node = node->next)
            pairs.push_back({nullptr, node});
    }

    std::unordered_map<std::string, std::vector<xmlNodePtr>> unmatched;  // by KeyOf; the last child first
    for (xmlNodePtr child = old->last; child; child = child->prev) {
        if (const auto same = firstByLast.find(child); same != firstByLast.end()) {
            child = same->second;
        } else {
            unmatched[KeyOf(child)].push_back(child);
        }
    }
    for (ChildPair& pair : pairs) {
        if (pair.old) continue;
        std::vector<xmlNodePtr>& candidates = unmatched[KeyOf(pair.fresh)];
        if (candidates.empty()) continue;
        pair.old = candidates.back();
        candidates.pop_back();
    }
    for (const auto& [key, nodes] : unmatched)
        for (const xmlNodePtr node : nodes) changes.Remove(node);
    return pairs;
}

// Gives the old element or document the content of the fresh one. Elements that are in both keep their nodes,
// because bars on the screen and data sources go on using them.
void Overlay(xmlNodePtr old, xmlNodePtr fresh, std::vector<KeptNodes>& kept, Changes& changes) {
    const std::vector<ChildPair> pairs = MatchChildren(old, fresh, kept, changes);
    xmlNodePtr place = old->children;
    for (const auto& [child, match] : pairs) {
        if (match && match == place) {
            place = place->next;
        } else {
            changes.Insert(match ? match : child, old, place);
        }
        if (!match || !child) continue;
        if (IsElement(match)) {
            OverlayAttributes(match, child, changes);
            Overlay(match, child, kept, changes);
        } else if (View(match->content) != View(child->content)) {
            changes.SetText(match, ValueOf(child));
        }
    }
}

// Removes the numbers that the processor gives to elements: they would be wrong after the next change.
struct ProcessorNumbers {
    ~ProcessorNumbers() {
        for (xmlNodePtr node = top; node; node = NextInSubtree(node, top))
            if (IsElement(node)) node->content = nullptr;
    }
    xmlNodePtr top;
};

// Transforms the document in place. False: the result is not complete, because some nodes that were to be
// kept are missing, or below another parent.
bool Apply(TransformFunction* transform, xmlDocPtr doc, const WXmlDoc& sheet, bool withMarks,
           Changes& changes) {
    std::vector<KeptNodes> kept;
    OwnedDocument result;
    {
        const ProcessorNumbers numbers{xmlDocGetRootElement(doc)};
        result.reset(transform(doc, CopyOf(sheet).release(), withMarks ? &kept : nullptr));
    }
    const HeldTree fresh(*new Tree(result.release()));
    Overlay(reinterpret_cast<xmlNodePtr>(doc), fresh.Top(), kept, changes);
    return std::ranges::none_of(kept, &KeptNodes::first);
}

TransformFunction* FindTransform() {
    static auto* const transform =
        reinterpret_cast<TransformFunction*>(TmsKernel::LoadPart("libtmsxslt.so", "TransformDocument"));
    return transform;
}

}  // namespace

bool TmsXml::HasStyleSheets() { return FindTransform(); }

bool TmsXml::ApplyStyleSheet(const WXmlDoc& doc, const WXmlDoc& sheet,
                             const std::function<bool(const WXmlNode& root)>& isAccepted) {
    if (!doc.IsLoaded() || !sheet.IsLoaded()) return false;
    TransformFunction* const transform = FindTransform();
    if (!transform)
        throw Wide("style sheets cannot be applied, because the library is installed without libtmsxslt.so");
    Changes changes;
    {
        const Lock lock;
        const xmlDocPtr content = Access::Unwrap(doc)->tree->doc;
        if (!Apply(transform, content, sheet, true, changes)) {
            changes.Undo();
            Apply(transform, content, sheet, false, changes);
        }
    }
    if (!isAccepted || isAccepted(doc.GetRootNode())) return true;
    changes.Undo();
    return false;
}

bool WXmlDoc::ApplyXSLT(const WXmlDoc& sheet) { return TmsXml::ApplyStyleSheet(*this, sheet, nullptr); }
