#include "platform/xml/search.h"

#include "platform/xml/attribute-index.h"

#include <libxml/parser.h>
#include <libxml/xpathInternals.h>

#include <algorithm>
#include <unordered_set>

namespace TmsXml::Detail {

namespace {

// After this many nodes, a search for an attribute value starts again with the AttributeIndex.
constexpr int walkBudget = 200;

class Walker {
public:
    static constexpr size_t maxPredicates = 8;  // in one step

    Walker(const Plan& path, Wanted wantedNodes, std::vector<xmlNodePtr>& result)
        : plan(path), wanted(wantedNodes), found(result) {}

    // The number of nodes after which `Walk` gives up; -1: no limit.
    int budget = -1;
    bool IsExhausted() const { return budget == 0; }

    // Follows the steps of the path from `node`, beginning with step `number`, and adds the results to
    // `found`. Returns false if the search ends early, because the budget is used up or no more nodes are
    // wanted.
    bool Walk(xmlNodePtr node, size_t number) {
        if (number == plan.steps.size()) {
            found.push_back(node);
            return wanted == Wanted::All;
        }
        const Step& step = plan.steps[number];
        if (step.axis != Step::Attribute) return WalkChildren(node, number);
        if (!IsElement(node)) return true;
        for (xmlAttrPtr attribute = node->properties; attribute; attribute = attribute->next) {
            if (step.name != "*" && (attribute->ns || !Equals(attribute->name, step.name))) continue;
            if (!Walk(reinterpret_cast<xmlNodePtr>(attribute), number + 1)) return false;
        }
        return true;
    }

    bool HasName(const xmlNode* element, const Step& step) const {
        return (!element->ns && Equals(element->name, step.name)) || step.name == "*";
    }

    // Compares the name first, since most elements have another one.
    bool Matches(const xmlNode* element, const Step& step, int* positions) const {
        return HasName(element, step) &&
               (step.firstPredicate == step.endPredicate || MatchesPredicates(element, step, positions));
    }

private:
    static bool IsOneOf(const xmlNode* element, std::string_view names) {
        for (size_t at = 0; !element->ns && at != names.npos; at = names.find(kSelf, at)) {
            at += kSelf.size();
            if (Equals(element->name, names.substr(at, names.find(' ', at) - at))) return true;
        }
        return false;
    }

    bool MatchesPredicates(const xmlNode* element, const Step& step, int* positions) const {
        for (size_t i = step.firstPredicate; i < step.endPredicate; ++i) {
            const Predicate& predicate = plan.predicates[i];
            if (predicate.kind == Predicate::Position) {
                if (++positions[i - step.firstPredicate] != predicate.position) return false;
                continue;
            }
            if (predicate.kind == Predicate::Names) {
                if (!IsOneOf(element, predicate.value)) return false;
                continue;
            }
            const xmlAttr* const attribute = FindPlainAttribute(element, predicate.attribute);
            if (!attribute ||
                (predicate.kind == Predicate::Equals && !ValueEquals(attribute, predicate.value)))
                return false;
        }
        return true;
    }

    bool WalkChildren(xmlNodePtr parent, size_t number) {
        if (!IsElement(parent) && !IsDocument(parent)) return true;
        const Step& step = plan.steps[number];
        int positions[maxPredicates] = {};
        for (xmlNodePtr child = parent->children; child; child = child->next) {
            if (!IsElement(child)) continue;
            if (budget >= 0 && --budget <= 0) return false;
            if (Matches(child, step, positions) && !Walk(child, number + 1)) return false;
            if (step.axis == Step::Descendant && child->children && !WalkChildren(child, number))
                return false;
        }
        return true;
    }

    const Plan& plan;
    const Wanted wanted;
    std::vector<xmlNodePtr>& found;
};

// Whether the first `stepCount` steps of the path lead from the context to this node.
bool IsResultOf(const Walker& walker, const Plan& plan, size_t stepCount, const xmlNode* node,
                const xmlNode* context) {
    if (stepCount == 0) return node == context;
    const Step& step = plan.steps[stepCount - 1];
    if (!IsElement(node) || !walker.Matches(node, step, nullptr)) return false;
    for (const xmlNode* parent = node->parent; parent; parent = parent->parent) {
        if (IsResultOf(walker, plan, stepCount - 1, parent, context)) return true;
        if (step.axis != Step::Descendant) return false;
    }
    return false;
}

void SortInDocumentOrder(std::vector<xmlNodePtr>& nodes) {
    if (nodes.size() < 2) return;
    if (nodes.size() <= 8) {
        std::sort(nodes.begin(), nodes.end(),
                  [](xmlNodePtr a, xmlNodePtr b) { return xmlXPathCmpNodes(a, b) > 0; });
        nodes.erase(std::unique(nodes.begin(), nodes.end()), nodes.end());
        return;
    }
    // To sort many nodes, a walk over the whole tree is faster than comparing them with each other.
    const std::unordered_set<xmlNodePtr> wanted(nodes.begin(), nodes.end());
    const xmlNodePtr top = reinterpret_cast<xmlNodePtr>(nodes.front()->doc);
    nodes.clear();
    for (xmlNodePtr node = top; node; node = NextInSubtree(node, top)) {
        if (wanted.contains(node)) nodes.push_back(node);
        if (IsElement(node))
            for (xmlAttrPtr attribute = node->properties; attribute; attribute = attribute->next)
                if (const auto same = reinterpret_cast<xmlNodePtr>(attribute); wanted.contains(same))
                    nodes.push_back(same);
    }
}

// Returns the index of the last step with a condition like [@name='value'], and sets `key` to this condition.
// -1: there is no such step.
// Stops at the first step with a position, like "item[2]": if this step or a later one were returned,
// SearchWithIndex could not check the position.
int FindIndexedStep(const Plan& plan, const Predicate*& key) {
    int result = -1;
    for (size_t i = 0; i < plan.steps.size(); ++i) {
        const Step& step = plan.steps[i];
        if (step.countsPositions || step.axis == Step::Attribute) break;
        for (size_t p = step.firstPredicate; p < step.endPredicate; ++p) {
            if (plan.predicates[p].kind != Predicate::Equals || plan.predicates[p].value.empty()) continue;
            key = &plan.predicates[p];
            result = static_cast<int>(i);
        }
    }
    return result;
}

// Searches with the table of attribute values. False: the table does not list the elements with this value,
// because there were too many of them.
bool SearchWithIndex(xmlNodePtr context, const Plan& plan, int indexedStep, const Predicate& key,
                     std::vector<xmlNodePtr>& found) {
    Tree& tree = Tree::Of(context);
    if (!tree.index) tree.index = std::make_unique<AttributeIndex>(tree);
    const std::vector<xmlNodePtr>* const candidates = tree.index->Find(key.attribute, key.value);
    if (!candidates) return false;
    Walker walker(plan, Wanted::All, found);
    const auto stepCount = static_cast<size_t>(indexedStep) + 1;
    for (const xmlNodePtr candidate : *candidates)
        if (IsResultOf(walker, plan, stepCount, candidate, context)) walker.Walk(candidate, stepCount);
    SortInDocumentOrder(found);
    return true;
}

// True for paths like "//a/b": if an <a> contains another <a>, the search finds the <b> children of the outer
// <a> first, even if they come later in the document.
bool NeedsSorting(const Plan& plan) {
    auto end = plan.steps.end();
    if (end != plan.steps.begin() && (end - 1)->axis == Step::Attribute) --end;
    if (end != plan.steps.begin()) --end;
    return std::any_of(plan.steps.begin(), end,
                       [](const Step& step) { return step.axis == Step::Descendant; });
}

void SearchDirectly(xmlNodePtr context, const Plan& plan, Wanted wanted, std::vector<xmlNodePtr>& found) {
    const Predicate* key = nullptr;
    const int indexedStep = FindIndexedStep(plan, key);
    const AttributeIndex* const index = Tree::Of(context).index.get();
    if (key && index && index->HasTable(key->attribute) &&
        SearchWithIndex(context, plan, indexedStep, *key, found))
        return;

    const bool isSorted = !NeedsSorting(plan);
    Walker walker(plan, isSorted ? wanted : Wanted::All, found);
    if (key) walker.budget = walkBudget;
    walker.Walk(context, 0);
    if (walker.IsExhausted()) {
        found.clear();
        if (SearchWithIndex(context, plan, indexedStep, *key, found)) return;
        found.clear();
        walker.budget = -1;
        walker.Walk(context, 0);
    }
    if (!isSorted) SortInDocumentOrder(found);
}

bool CanWalk(const Plan& plan) {
    const auto hasTooMany = [](const Step& step) {
        return step.endPredicate - step.firstPredicate > Walker::maxPredicates;
    };
    const auto isDescendant = [](const Step& step) { return step.axis == Step::Descendant; };
    return std::none_of(plan.steps.begin(), plan.steps.end(), hasTooMany) &&
           std::count_if(plan.steps.begin(), plan.steps.end(), isDescendant) <= 1;
}

void Ignore(void*, const char*, ...) {}

// libxml2's XPath engine with a cache of compiled paths. Never destroyed, since static objects may search
// until the very end.
class Engine {
public:
    static Engine& Get() {
        static Engine& engine = *new Engine;
        return engine;
    }

    void Search(xmlNodePtr node, std::string_view path, std::vector<xmlNodePtr>& found) {
        const xmlXPathCompExprPtr expression = Compile(path);
        if (!expression) return;
        UseNamespaces(Tree::Of(node).namespaces);
        context->doc = node->doc;
        context->node = node;
        // Also silences libxml2's general error handler: some errors are not reported to the context's
        // handler.
        const xmlGenericErrorFunc oldHandler = xmlGenericError;
        void* const oldContext = xmlGenericErrorContext;
        xmlSetGenericErrorFunc(nullptr, Ignore);
        const xmlXPathObjectPtr result = xmlXPathCompiledEval(expression, context);
        xmlSetGenericErrorFunc(oldContext, oldHandler);
        if (result && result->type == XPATH_NODESET && result->nodesetval) {
            for (int i = 0; i < result->nodesetval->nodeNr; ++i) {
                const xmlNodePtr each = result->nodesetval->nodeTab[i];
                if (each->type != XML_NAMESPACE_DECL) found.push_back(each);
            }
        }
        xmlXPathFreeObject(result);
    }

private:
    Engine() {
        xmlInitParser();
        context = xmlXPathNewContext(nullptr);
        // Ignores errors: a path that does not compile finds nothing.
        context->error = [](void*, xmlErrorPtr) {};
        xmlXPathContextSetCache(context, 1, -1, 0);
    }

    xmlXPathCompExprPtr Compile(std::string_view path) {
        constexpr size_t limit = 2000;
        if (const auto known = expressions.find(path); known != expressions.end()) return known->second;
        if (expressions.size() >= limit) {
            for (auto& [text, expression] : expressions) xmlXPathFreeCompExpr(expression);
            expressions.clear();
        }
        const std::string text(path);
        return expressions[text] = xmlXPathCtxtCompile(context, Xml(text));
    }

    void UseNamespaces(const SharedNamespaces& namespaces) {
        if (namespaces == registered) return;
        xmlXPathRegisteredNsCleanup(context);
        registered = namespaces;
        if (!registered) return;
        for (const auto& [prefix, name] : *registered) xmlXPathRegisterNs(context, Xml(prefix), Xml(name));
    }

    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    xmlXPathContextPtr context;
    std::unordered_map<std::string, xmlXPathCompExprPtr, Hash, std::equal_to<>> expressions;
    SharedNamespaces registered;
};

}  // namespace

constexpr std::string_view kAnyNode = "node()";
// Whether the path is only "*", "node()" or the name of a child. Most paths are, and need no Plan.
static bool IsChildName(std::string_view path) {
    return path == "*" || path == kAnyNode ||
           (!path.empty() && IsNameStart(path.front()) && std::ranges::all_of(path, IsNameCharacter));
}
static xmlNodePtr FirstChild(xmlNodePtr node) {
    return IsElement(node) || IsDocument(node) ? node->children : nullptr;
}
static xmlNodePtr NextChild(xmlNodePtr child, std::string_view name) {
    const auto isIt = [&] {
        return name == kAnyNode ||
               (IsElement(child) && (name == "*" || (!child->ns && Equals(child->name, name))));
    };
    while (child && !isIt()) child = child->next;
    return child;
}

std::vector<xmlNodePtr> Search(xmlNodePtr context, std::string_view path, Wanted wanted) {
    if (IsChildName(path)) {
        std::vector<xmlNodePtr> children;
        xmlNodePtr child = NextChild(FirstChild(context), path);
        for (; child; child = NextChild(child->next, path)) {
            children.push_back(child);
            if (wanted == Wanted::First) break;
        }
        return children;
    }
    // Static to reuse its memory. This is safe, because all callers hold the `Lock`, and no search starts
    // another one.
    static Plan plan;
    ReadPlan(path, plan);

    std::vector<xmlNodePtr> found;
    if (path.find_first_not_of(" \t\r\n") == path.npos) return found;
    const bool isPlain = plan.remainingPath.empty();
    const bool hasStart = !plan.steps.empty() && IsOnlySteps(plan.remainingPath);
    if ((!isPlain && !hasStart) || !CanWalk(plan)) {
        Engine::Get().Search(context, path, found);
        return found;
    }

    xmlNodePtr start = plan.isAbsolute ? reinterpret_cast<xmlNodePtr>(context->doc) : context;
    for (int i = 0; i < plan.upwards && start; ++i) start = start->parent;
    if (!start) return found;
    if (isPlain) {
        SearchDirectly(start, plan, wanted, found);
        return found;
    }

    std::vector<xmlNodePtr> starts;
    SearchDirectly(start, plan, Wanted::All, starts);
    const std::string remainingPath = "." + std::string(plan.remainingPath);
    for (const xmlNodePtr node : starts) Engine::Get().Search(node, remainingPath, found);
    if (starts.size() > 1) SortInDocumentOrder(found);
    return found;
}

xmlNodePtr SearchFirst(xmlNodePtr context, std::string_view path) {
    if (IsChildName(path)) return NextChild(FirstChild(context), path);
    const std::vector<xmlNodePtr> found = Search(context, path, Wanted::First);
    return found.empty() ? nullptr : found.front();
}

std::vector<xmlNodePtr> SearchWithEngine(xmlNodePtr context, std::string_view path) {
    std::vector<xmlNodePtr> found;
    Engine::Get().Search(context, path, found);
    return found;
}

}  // namespace TmsXml::Detail
