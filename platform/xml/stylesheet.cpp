#include "platform/xml/edit.h"

#include "platform/kernel/modules.h"
#include "platform/kernel/text.h"
#include "platform/xml/transform.h"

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

// What a child is matched by: elements by name and identity, everything else by its kind.
std::string KeyOf(const xmlNode* child) {
    if (!IsElement(child)) return std::string(1, static_cast<char>(child->type));
    return child->ns ? std::string(View(child->ns->href)) + '\x1f' + IdentityOf(child) : IdentityOf(child);
}

void OverlayAttributes(xmlNodePtr old, xmlNodePtr fresh) {
    const auto find = [](xmlNodePtr element, const xmlAttr* like) {
        return xmlHasNsProp(element, like->name, like->ns ? like->ns->href : nullptr);
    };
    for (xmlAttrPtr attribute = old->properties; attribute;) {
        const xmlAttrPtr next = attribute->next;
        if (!find(fresh, attribute)) Remove(reinterpret_cast<xmlNodePtr>(attribute));
        attribute = next;
    }
    for (xmlAttrPtr attribute = fresh->properties; attribute;) {
        const xmlAttrPtr next = attribute->next;
        const auto node = reinterpret_cast<xmlNodePtr>(attribute);
        if (const xmlAttrPtr same = find(old, attribute)) {
            const std::string value = ValueOf(node);
            if (!ValueEquals(same, value)) SetText(reinterpret_cast<xmlNodePtr>(same), value);
        } else {
            Insert(node, old, nullptr);
        }
        attribute = next;
    }
}

// Gives the old element or document the content of the fresh one. Elements that both have stay the nodes that
// they were: bars on screen and data sources go on reading and writing them.
void Overlay(xmlNodePtr old, xmlNodePtr fresh) {
    std::unordered_map<std::string, std::vector<xmlNodePtr>> unmatched;  // the first one last
    for (xmlNodePtr child = old->last; child; child = child->prev) unmatched[KeyOf(child)].push_back(child);

    std::vector<std::pair<xmlNodePtr, xmlNodePtr>> pairs;  // the fresh child and the old one, or null
    for (xmlNodePtr child = fresh->children; child; child = child->next) {
        std::vector<xmlNodePtr>& candidates = unmatched[KeyOf(child)];
        pairs.emplace_back(child, candidates.empty() ? nullptr : candidates.back());
        if (!candidates.empty()) candidates.pop_back();
    }
    for (const auto& [key, nodes] : unmatched)
        for (const xmlNodePtr node : nodes) Remove(node);

    xmlNodePtr place = old->children;
    for (const auto& [child, match] : pairs) {
        if (!match) {
            Insert(child, old, place);
            continue;
        }
        if (match == place) {
            place = place->next;
        } else {
            Insert(match, old, place);
        }
        if (IsElement(match)) {
            OverlayAttributes(match, child);
            Overlay(match, child);
        } else if (View(match->content) != View(child->content)) {
            SetText(match, ValueOf(child));
        }
    }
}

}  // namespace

bool TmsXml::ApplyStyleSheet(const WXmlDoc& doc, const WXmlDoc& sheet,
                             const std::function<bool(const WXmlNode& root)>& isAccepted) {
    OwnedDocument sheetCopy = CopyOf(sheet), source = CopyOf(doc);
    if (!sheetCopy || !source) return false;
    static const auto transform = reinterpret_cast<xmlDocPtr (*)(xmlDocPtr, xmlDocPtr)>(
        TmsKernel::LoadPart("libtmsxslt.so", "TransformDocument"));
    if (!transform) throw Wide("The library's part for style sheets is missing.");
    OwnedDocument result(transform(source.release(), sheetCopy.release()));

    const Lock lock;
    const HeldTree fresh(*new Tree(result.release()));
    if (isAccepted && !isAccepted(Access::Wrap(xmlDocGetRootElement(fresh->doc)))) return false;
    Overlay(reinterpret_cast<xmlNodePtr>(Access::Unwrap(doc)->tree->doc), fresh.Top());
    return true;
}

bool WXmlDoc::ApplyXSLT(const WXmlDoc& sheet) { return TmsXml::ApplyStyleSheet(*this, sheet, nullptr); }
