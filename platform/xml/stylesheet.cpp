#include "platform/xml/edit.h"

#include "platform/kernel/modules.h"
#include "platform/kernel/text.h"
#include "platform/xml/transform.h"

#include <optional>
#include <unordered_map>

using namespace TmsXml::Detail;
using TmsXml::kKeptContent;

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

// What a child is matched by: elements by name and identity, everything else by its kind.
std::string KeyOf(const xmlNode* child) {
    if (!IsElement(child)) return std::string(1, static_cast<char>(child->type));
    return child->ns ? std::string(View(child->ns->href)) + '\x1f' + IdentityOf(child) : IdentityOf(child);
}

// What a sheet does to the document, until it is known that the result will do.
class Changes {
public:
    // From another document, or from its place in this one.
    void Insert(xmlNodePtr node, xmlNodePtr parent, xmlNodePtr before) {
        const bool isMoved = node->doc == parent->doc;
        steps.push_back({Access::Wrap(node), isMoved ? Place(node) : Position(), {}});
        TmsXml::Detail::Insert(node, parent, before);
    }
    void Remove(xmlNodePtr node) {
        steps.push_back({Access::Wrap(node), Place(node), {}});
        Detach(node);
    }
    void SetText(xmlNodePtr node, const std::string& text) {
        steps.push_back({Access::Wrap(node), {}, ValueOf(node)});
        TmsXml::Detail::SetText(node, text);
    }
    void TakeBack() {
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
        Position former;  // without a parent: it is new
        std::optional<std::string> text;
    };
    static Position Place(xmlNodePtr node) { return {Access::Wrap(node->parent), Access::Wrap(node->next)}; }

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

// Gives the old element or document the content of the fresh one. Elements that both have stay the nodes that
// they were: bars on screen and data sources go on reading and writing them.
void Overlay(xmlNodePtr old, xmlNodePtr fresh, Changes& changes) {
    std::unordered_map<std::string, std::vector<xmlNodePtr>> unmatched;  // the first one last
    for (xmlNodePtr child = old->last; child; child = child->prev) unmatched[KeyOf(child)].push_back(child);

    std::vector<std::pair<xmlNodePtr, xmlNodePtr>> pairs;  // the fresh child and the old one, or null
    for (xmlNodePtr child = fresh->children; child; child = child->next) {
        std::vector<xmlNodePtr>& candidates = unmatched[KeyOf(child)];
        pairs.emplace_back(child, candidates.empty() ? nullptr : candidates.back());
        if (!candidates.empty()) candidates.pop_back();
    }
    for (const auto& [key, nodes] : unmatched)
        for (const xmlNodePtr node : nodes) changes.Remove(node);

    xmlNodePtr place = old->children;
    for (const auto& [child, match] : pairs) {
        if (!match) {
            changes.Insert(child, old, place);
            continue;
        }
        if (match == place) {
            place = place->next;
        } else {
            changes.Insert(match, old, place);
        }
        if (IsElement(match)) {
            OverlayAttributes(match, child, changes);
            Overlay(match, child, changes);
        } else if (View(match->content) != View(child->content)) {
            changes.SetText(match, ValueOf(child));
        }
    }
}

// Where the former content goes on in what a template gave.
xmlNodePtr FindKeptContent(xmlNodePtr element) {
    xmlNodePtr child = IsElement(element) ? element->children : nullptr;
    while (child && !(child->type == XML_PI_NODE && View(child->name) == kKeptContent)) child = child->next;
    return child;
}

// Puts what the sheet gave for the element in its place. The element lives on as the one that has its content
// or is called like it.
void Replace(xmlNodePtr element, xmlNodePtr part, Changes& changes) {
    xmlNodePtr same = nullptr;
    for (xmlNodePtr child = part->children; child; child = child->next)
        if (FindKeptContent(child) || (!same && KeyOf(child) == KeyOf(element))) same = child;
    const auto insertAll = [&](xmlNodePtr from, const xmlNode* end, xmlNodePtr parent, xmlNodePtr before) {
        while (from != end) changes.Insert(std::exchange(from, from->next), parent, before);
    };
    insertAll(part->children, same, element->parent, element);
    if (!same) return changes.Remove(element);
    insertAll(same->next, nullptr, element->parent, element->next);
    OverlayAttributes(element, same, changes);
    const xmlNodePtr kept = FindKeptContent(same);
    if (!kept) return Overlay(element, same, changes);
    insertAll(same->children, kept, element, element->children);
    insertAll(kept->next, nullptr, element, nullptr);
}

bool IsOneElement(xmlNodePtr part) {
    int elements = 0;
    for (xmlNodePtr node = part->children; node; node = node->next) {
        elements += IsElement(node);
        if (node->type == XML_TEXT_NODE && !xmlIsBlankNode(node)) return false;
    }
    return elements == 1;
}

template <class Function>
Function* LoadProcessor(const char* name) {
    const auto function = reinterpret_cast<Function*>(TmsKernel::LoadPart("libtmsxslt.so", name));
    if (!function) throw Wide("The library's part for style sheets is missing.");
    return function;
}

// The processor numbers the elements, which would be wrong after the next change.
struct ProcessorNumbers {
    ~ProcessorNumbers() {
        for (xmlNodePtr node = top; node; node = NextInSubtree(node, top))
            if (IsElement(node)) node->content = nullptr;
    }
    xmlNodePtr top;
};

// False: the sheet may change anything.
bool ApplyToParts(Tree& tree, OwnedDocument sheet, Changes& changes) {
    static auto* const transform =
        LoadProcessor<xmlDocPtr(xmlDocPtr, xmlDocPtr, std::vector<xmlNodePtr>&)>("TransformParts");
    const xmlNodePtr top = xmlDocGetRootElement(tree.doc);
    std::vector<xmlNodePtr> changed;
    OwnedDocument result;
    {
        const ProcessorNumbers numbers{top};
        result.reset(transform(tree.doc, sheet.release(), changed));
    }
    if (!result) return false;
    const HeldTree fresh(*new Tree(result.release()));
    xmlNodePtr part = xmlDocGetRootElement(fresh->doc)->children;
    if (!changed.empty() && changed.front() == top && !IsOneElement(part))
        throw Wide("The transformation does not give one element.");
    for (const xmlNodePtr element : changed) Replace(element, std::exchange(part, part->next), changes);
    return true;
}

}  // namespace

bool TmsXml::ApplyStyleSheet(const WXmlDoc& doc, const WXmlDoc& sheet,
                             const std::function<bool(const WXmlNode& root)>& isAccepted) {
    if (!doc.IsLoaded() || !sheet.IsLoaded()) return false;
    static auto* const transform = LoadProcessor<xmlDocPtr(xmlDocPtr, xmlDocPtr)>("TransformDocument");
    Changes changes;
    const auto finish = [&] {
        if (!isAccepted || isAccepted(doc.GetRootNode())) return true;
        changes.TakeBack();
        return false;
    };
    {
        const Lock lock;
        if (ApplyToParts(*Access::Unwrap(doc)->tree, CopyOf(sheet), changes)) return finish();
    }
    OwnedDocument result(transform(CopyOf(doc).release(), CopyOf(sheet).release()));
    const Lock lock;
    const HeldTree fresh(*new Tree(result.release()));
    Overlay(reinterpret_cast<xmlNodePtr>(Access::Unwrap(doc)->tree->doc), fresh.Top(), changes);
    return finish();
}

bool WXmlDoc::ApplyXSLT(const WXmlDoc& sheet) { return TmsXml::ApplyStyleSheet(*this, sheet, nullptr); }
