/*
 * Finds the node that a path names and creates whatever is missing on the way to it. EnsurePath
 * works in one document: it follows the steps that exist, plans the others and creates elements
 * only once the whole plan is known to be usable. Layers does this for a pair of documents, where
 * the application's document serves as a model when the path alone does not tell what to create in
 * the user's. Its planning functions move a `parent` reference down to the last existing element
 * and return the elements still to be made, which CreateUserNode then adds from the top down.
 */
#include "platform/xml/edit.h"

#include <algorithm>
#include <array>

namespace TmsXml::Detail {

xmlNodePtr MakeElement(xmlNodePtr parent, const PlainStep& step) {
    // A document has one root element at most. If the root is "a", a request for "/b/c" therefore
    // ends here with null.
    if (IsDocument(parent) && xmlDocGetRootElement(parent->doc)) return nullptr;
    const xmlNodePtr element = NewElement(parent, step.name);
    for (const auto& [name, value] : step.attributes)
        if (element) SetAttribute(element, name, value);
    return element;
}

enum PathParts : unsigned char { plainPart = 0, prefixPart = 1, syntaxPart = 2 };

// Returns the PathParts that a path contains. If syntaxPart is not among them, the path is "@name" or
// "@prefix:name", and needs no search.
static unsigned PartsOf(std::string_view path) {
    // This table is computed at compile time, so that PartsOf needs one lookup per character.
    // "@id" gives 0, "@a:id" gives prefixPart, and "@id[1]" gives syntaxPart.
    static constexpr auto kinds = [] {
        std::array<unsigned char, 256> list{};
        for (const char c : std::string_view("/[|*( ")) list[static_cast<unsigned char>(c)] = syntaxPart;
        list[':'] = prefixPart;
        return list;
    }();
    // Everything that is not an attribute of the base itself needs a search, even a single element
    // name.
    if (!path.starts_with('@')) return syntaxPart;
    unsigned parts = plainPart;
    for (const char c : path) parts |= kinds[static_cast<unsigned char>(c)];
    return parts;
}
static bool IsPlainAttribute(std::string_view path) { return !(PartsOf(path) & syntaxPart); }

xmlNodePtr FindValue(xmlNodePtr base, std::string_view path) {
    const unsigned parts = PartsOf(path);
    if (parts & syntaxPart) return SearchFirst(base, path);
    const std::string_view name = path.substr(1);
    // The reinterpret_cast is possible because libxml2's xmlAttr begins with the same fields as
    // xmlNode.
    return reinterpret_cast<xmlNodePtr>(parts ? FindAttribute(base, name) : FindPlainAttribute(base, name));
}

xmlNodePtr EnsurePath(xmlNodePtr base, std::string_view path) {
    if (const xmlNodePtr existing = FindValue(base, path)) return existing;
    if (IsPlainAttribute(path)) return reinterpret_cast<xmlNodePtr>(MakeAttribute(base, path.substr(1)));
    std::vector<std::string_view> steps = SplitSteps(path);
    // An absolute path starts at the document, whatever the base is. Its first step is the empty
    // text before the slash, which has to go, as an empty step would end the walk below at once.
    if (path.starts_with('/')) {
        base = reinterpret_cast<xmlNodePtr>(base->doc);
        steps.erase(steps.begin());
    }

    // Walks down as far as the steps exist. Afterwards `next` is the index of the first missing
    // step. For "a/b/@c" with only "a" present, it is 1, "b" is planned below, and "c" is kept
    // apart as the attribute.
    size_t next = 0;
    for (; next < steps.size(); ++next) {
        const xmlNodePtr found = steps[next].empty() ? nullptr : FindValue(base, steps[next]);
        if (!found) break;
        base = found;
    }
    std::string_view attribute;
    if (!steps.empty() && steps.back().starts_with('@')) {
        attribute = steps.back().substr(1);
        // This check and the one of the element names come before the first change, so an unusable
        // path leaves the document as it was.
        if (!IsNameValid(attribute)) return nullptr;
        steps.pop_back();
    }
    std::vector<PlainStep> missing;
    for (; next < steps.size(); ++next) missing.push_back(ParsePlainStep(steps[next]));
    if (std::any_of(missing.begin(), missing.end(), [](const PlainStep& step) { return step.name.empty(); }))
        return nullptr;

    for (const PlainStep& step : missing) {
        // Each new element becomes the parent of the next one.
        base = MakeElement(base, step);
        if (!base) return nullptr;
    }
    if (attribute.empty()) return base;
    return reinterpret_cast<xmlNodePtr>(MakeAttribute(base, attribute));
}

namespace {

// Returns the name of the element and, if it has one, the attribute that identifies it, to create the same
// element in another document.
PlainStep StepFor(const xmlNode* element) {
    PlainStep step{std::string(View(element->name)), {}};
    if (const char* const identity = IdentityAttribute(element))
        step.attributes.emplace_back(identity, AttributeOf(element, identity));
    return step;
}

// Compares identities instead of positions, because the two documents may hold different numbers
// of siblings. Returns the first match.
xmlNodePtr FindChildLike(xmlNodePtr parent, const xmlNode* element) {
    const std::string identity = IdentityOf(element);
    for (xmlNodePtr child = parent->children; child; child = child->next)
        if (IsElement(child) && IdentityOf(child) == identity) return child;
    return nullptr;
}

using Missing = std::optional<std::vector<PlainStep>>;

// Plans a path whose steps are all named. Existing steps move `parent` down. nullopt: a missing
// step is more than a plain name, and the application's document has no element there to imitate.
Missing PlanSteps(const std::vector<std::string_view>& steps, xmlNodePtr applicationRoot,
                  xmlNodePtr& parent) {
    std::vector<PlainStep> missing;
    std::string walked;
    for (const std::string_view step : steps) {
        // `walked` is the path up to and including this step, so that the same place can be looked
        // up from the application's root.
        walked.append(walked.empty() ? "" : "/").append(step);
        // Once a step is missing, the later ones are not searched, since they belong inside an
        // element that does not exist yet.
        if (const xmlNodePtr found = missing.empty() ? SearchFirst(parent, step) : nullptr) {
            parent = found;
            continue;
        }
        PlainStep plain = ParsePlainStep(step);
        if (plain.name.empty()) {
            // A step like "item[2]" does not say what to create. The element that it selects in
            // the application's document supplies the name and the identifying attribute instead.
            const xmlNodePtr like = applicationRoot ? SearchFirst(applicationRoot, walked) : nullptr;
            if (!like || !IsElement(like)) return std::nullopt;
            plain = StepFor(like);
        }
        missing.push_back(std::move(plain));
    }
    return missing;
}

// Returns the elements to create in the user's document, so that it has the element `inApplication` at the
// same place as the application's document. Needed for paths like "//container", which do not say where to
// create the element.
Missing PlanSamePlace(xmlNodePtr inApplication, xmlNodePtr applicationRoot, xmlNodePtr& parent) {
    std::vector<xmlNodePtr> chain;
    // Collects the elements from the node up to the root, without the root itself. The chain stays
    // empty if the node is null or is the root, and an attribute is refused.
    for (xmlNodePtr node = inApplication; node && node != applicationRoot; node = node->parent) {
        if (!IsElement(node)) return std::nullopt;
        chain.push_back(node);
    }
    if (chain.empty()) return std::nullopt;
    std::vector<PlainStep> missing;
    // The chain was collected from the bottom up, so it is read backwards.
    for (auto node = chain.rbegin(); node != chain.rend(); ++node) {
        if (const xmlNodePtr found = missing.empty() ? FindChildLike(parent, *node) : nullptr) {
            parent = found;
        } else {
            missing.push_back(StepFor(*node));
        }
    }
    return missing;
}

}  // namespace

std::string SimplifyPath(std::string_view path) {
    // A path without such dots is returned unchanged. An empty path goes on and becomes ".".
    const bool hasDots = path.starts_with('.') || path.find("/.") != std::string_view::npos;
    if (!hasDots && !path.empty()) return std::string(path);
    std::vector<std::string_view> kept;
    for (const std::string_view step : SplitSteps(path)) {
        if (step == ".") continue;
        // A ".." only cancels a named step before it. "a/b/../c" becomes "a/c", but "../a" keeps
        // its "..", as does a path where ".." follows an empty step.
        if (step == ".." && !kept.empty() && !kept.back().empty() && kept.back() != "..") {
            kept.pop_back();
        } else {
            kept.push_back(step);
        }
    }
    std::string result;
    for (size_t i = 0; i < kept.size(); ++i) result.append(i ? "/" : "").append(kept[i]);
    return result.empty() ? "." : result;
}

xmlNodePtr Layers::Find(const WXmlDoc& doc, Found& last) const {
    const xmlNodePtr root = RootOf(doc);
    if (!root) return nullptr;
    const uint64_t version = Tree::Of(root).version;
    // A null result is kept as well, so a node that does not exist is searched once per version.
    // Only the version is compared: a change of `path` alone does not renew the result.
    if (last.version != version) last = {version, SearchFirst(root, path)};
    return last.node;
}

xmlNodePtr Layers::FindApplicationNode() { return Find(application, applicationNode); }
xmlNodePtr Layers::FindUserNode() { return Find(user, userNode); }

// Returns the elements to create in the user's document, each inside the one before. The caller sets `parent`
// to the root of this document. The function changes `parent` to the existing element in which the first new
// element belongs. nullopt: neither the path nor the application's document tells which elements to create.
std::optional<std::vector<PlainStep>> Layers::PlanMissing(xmlNodePtr& parent) {
    const std::vector<std::string_view> steps = SplitSteps(path);
    const bool isPlainPath = std::none_of(steps.begin(), steps.end(), [](std::string_view step) {
        return step.empty() || step == ".." || step.starts_with('@');
    });
    if (isPlainPath) return PlanSteps(steps, RootOf(application), parent);
    // An empty step, ".." or an attribute cannot be planned step by step. If the application's
    // document has no such node either, PlanSamePlace gets null and returns nullopt.
    return PlanSamePlace(FindApplicationNode(), RootOf(application), parent);
}

// Returns the user's node, creating it if necessary. With `copiesApplication`, the new element
// starts as a deep copy of the application's element, otherwise with its identifying attributes
// only.
xmlNodePtr Layers::CreateUserNode(bool copiesApplication) {
    if (const xmlNodePtr existing = FindUserNode()) return existing;
    xmlNodePtr node = RootOf(user);
    if (!node) return nullptr;
    const std::optional<std::vector<PlainStep>> missing = PlanMissing(node);
    if (!missing) return nullptr;

    xmlNodePtr source = copiesApplication ? FindApplicationNode() : nullptr;
    const xmlNodePtr applicationRoot = RootOf(application);
    if (copiesApplication && !source && !fallbackPath.empty() && applicationRoot)
        source = SearchFirst(applicationRoot, fallbackPath);
    // The plan can be empty, for instance if PlanSamePlace found a matching element at each level.
    // Then that existing element is returned.
    for (const PlainStep& step : *missing) {
        // Only the last element is copied with its content. Those above it get just a name and
        // attributes, so that their other children are not copied too.
        if (&step != &missing->back() || !source || !IsElement(source)) {
            node = MakeElement(node, step);
            if (!node) return nullptr;
            continue;
        }
        const xmlNodePtr copy = CopyInto(Tree::Of(node), source, true);
        Insert(copy, node, nullptr);
        // The source may come from `fallbackPath` and have another identity, so the planned
        // attributes replace its own.
        for (const auto& [name, value] : step.attributes) SetAttribute(copy, name, value);
        node = copy;
    }
    return node;
}

}  // namespace TmsXml::Detail
