// Style sheets at work: a part of its own, which few programs ever need.

#include <libxslt/extensions.h>
#include <libxslt/imports.h>
#include <libxslt/pattern.h>
#include <libxslt/security.h>
#include <libxslt/templates.h>
#include <libxslt/transform.h>
#include <libxslt/xslt.h>
#include <libxslt/xsltInternals.h>
#include <libxslt/xsltutils.h>
#include <malloc.h>

#include <algorithm>
#include <cstdarg>
#include <set>
#include <unordered_set>

#include "platform/xml/transform.h"
#include "platform/xml/tree.h"

using namespace TmsXml::Detail;

namespace {

// What the processor says on this thread, while somebody listens.
thread_local std::string* messages = nullptr;

void NoteMessage(void*, const char* format, ...) {
    if (!messages) return;
    char text[1024];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    messages->append(text);
}

class MessageScope {
public:
    MessageScope() : oldHandler(xmlGenericError), oldContext(xmlGenericErrorContext) {
        messages = &text;
        xmlSetGenericErrorFunc(nullptr, NoteMessage);
    }
    ~MessageScope() {
        messages = nullptr;
        xmlSetGenericErrorFunc(oldContext, oldHandler);
    }
    MessageScope(const MessageScope&) = delete;
    MessageScope& operator=(const MessageScope&) = delete;

    [[noreturn]] void Throw(const char* otherwise) const {
        const size_t end = text.find_last_not_of(" \r\n");
        throw Wide(end == std::string::npos ? otherwise : text.substr(0, end + 1));
    }

private:
    std::string text;
    xmlGenericErrorFunc oldHandler;
    void* oldContext;
};

// A sheet of a few lines can double its result again and again. Past these numbers the transformation stops;
// the largest documents of users need a tenth.
constexpr size_t kMostNodes = 500'000;
constexpr unsigned long kMostInstructions = 2'000'000, kMostPathSteps = 50'000'000;
constexpr int64_t kMostBytes = 128 * 1024 * 1024;

// While it lives, counts the nodes that this thread makes, and the memory that it takes for them and for
// texts.
class Budget {
public:
    explicit Budget(xsltTransformContextPtr newContext) {
        context = newContext;
        made = 0;
        taken = 0;
        context->opLimit = kMostInstructions;
        context->xpathCtxt->opLimit = kMostPathSteps;
        formerCallback = Register(&CountNode);
    }
    ~Budget() {
        Register(formerCallback);
        context = nullptr;
    }
    Budget(const Budget&) = delete;
    Budget& operator=(const Budget&) = delete;

    // Whatever the library allocates; memory that it has already may be freed this way too.
    static void CountMemory() { xmlMemSetup(Free, Allocate, Reallocate, Duplicate); }

private:
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"  // newer libraries would rather do without
    static xmlRegisterNodeFunc Register(xmlRegisterNodeFunc callback) {
        return xmlRegisterNodeDefault(callback);
    }
#pragma GCC diagnostic pop
    static void CountNode(xmlNodePtr) {
        if (++made > kMostNodes) Stop();
    }
    static void Stop() {
        if (!context || context->state == XSLT_STATE_STOPPED) return;
        NoteMessage(nullptr, "The result of the style sheet is too large.");
        context->state = XSLT_STATE_STOPPED;
        context->xpathCtxt->opCount = kMostPathSteps;  // ends a path that is at work
    }

    static void* Allocate(size_t size) { return Take(std::malloc(size)); }
    static void* Reallocate(void* block, size_t size) {
        const size_t former = context ? malloc_usable_size(block) : 0;
        void* const moved = std::realloc(block, size);
        if (moved) taken -= static_cast<int64_t>(former);
        return Take(moved);
    }
    static void Free(void* block) {
        if (context) taken -= static_cast<int64_t>(malloc_usable_size(block));
        std::free(block);
    }
    static char* Duplicate(const char* text) { return static_cast<char*>(Take(strdup(text))); }
    static void* Take(void* block) {
        if (!context) return block;
        taken += static_cast<int64_t>(malloc_usable_size(block));
        if (taken > kMostBytes) Stop();
        return block;
    }

    static thread_local xsltTransformContextPtr context;
    static thread_local size_t made;
    static thread_local int64_t taken;
    xmlRegisterNodeFunc formerCallback;
};
thread_local xsltTransformContextPtr Budget::context = nullptr;
thread_local size_t Budget::made = 0;
thread_local int64_t Budget::taken = 0;

// Sheets come from add-ons and old exports: they may touch neither files nor the network.
xsltSecurityPrefsPtr PrepareProcessor() {
    static const xsltSecurityPrefsPtr rights = [] {
        Budget::CountMemory();
        xsltInit();
        const xsltSecurityPrefsPtr forbidden = xsltNewSecurityPrefs();
        for (const xsltSecurityOption right :
             {XSLT_SECPREF_READ_FILE, XSLT_SECPREF_WRITE_FILE, XSLT_SECPREF_CREATE_DIRECTORY,
              XSLT_SECPREF_READ_NETWORK, XSLT_SECPREF_WRITE_NETWORK})
            xsltSetSecurityPrefs(forbidden, right, xsltSecurityForbid);
        xsltSetDefaultSecurityPrefs(forbidden);  // the only ones that includes and imports ask
        xsltSetGenericErrorFunc(nullptr, NoteMessage);
        return forbidden;
    }();
    return rights;
}

struct Free {
    void operator()(xmlDocPtr doc) const { xmlFreeDoc(doc); }
    void operator()(xsltStylesheetPtr sheet) const { xsltFreeStylesheet(sheet); }
    void operator()(xsltTransformContextPtr context) const { xsltFreeTransformContext(context); }
};
template <class T>
using Owned = std::unique_ptr<T, Free>;

// Whatever else stands beside the one element could be written but never read again.
bool IsDocumentWhole(const xmlDoc* doc) {
    int elements = 0;
    for (const xmlNode* node = doc->children; node; node = node->next) {
        if (IsElement(node)) ++elements;
        if (node->type == XML_TEXT_NODE && !xmlIsBlankNode(node)) return false;
    }
    return elements == 1;
}

template <class F>
void ForEachElement(xmlNodePtr node, F function) {
    for (; node; node = node->next) {
        if (!IsElement(node)) continue;
        function(node);
        ForEachElement(node->children, function);
    }
}

// Copied sections bring all declarations of the sheet along, and documents would collect them.
void RemoveUnusedNamespaces(xmlDocPtr doc) {
    std::unordered_set<const xmlNs*> used;
    ForEachElement(doc->children, [&](xmlNodePtr element) {
        used.insert(element->ns);
        for (const xmlAttr* attribute = element->properties; attribute; attribute = attribute->next)
            used.insert(attribute->ns);
    });
    ForEachElement(doc->children, [&](xmlNodePtr element) {
        for (xmlNsPtr* space = &element->nsDef; *space;) {
            if (used.contains(*space)) {
                space = &(*space)->next;
                continue;
            }
            const xmlNsPtr unused = std::exchange(*space, (*space)->next);
            xmlFreeNs(unused);
        }
    });
}

// Most sheets copy the document and add something at a few places. Such a one is asked for these places
// alone: where its templates pass on what stands in an element, it leaves a mark instead.
class ChangedParts {
public:
    explicit ChangedParts(std::vector<xmlNodePtr>& changed) : changed(changed) {}

    // False: it is not known that the sheet copies all else. It has not been changed then.
    bool Prepare(xmlDocPtr sheet) {
        const xmlNodePtr top = xmlDocGetRootElement(sheet);
        if (!top || !IsXsl(top, {"stylesheet", "transform"}) || DependsOnPlace(top)) return false;
        bool copiesNodes = false, copiesAttributes = false;
        std::vector<xmlNodePtr> others;
        for (xmlNodePtr part = top->children; part; part = part->next) {
            if (!IsElement(part) || !IsXsl(part)) continue;  // data for document('')
            if (!IsXsl(part, {"template", "output", "variable", "param"})) return false;
            const std::vector<std::string> patterns = SplitPattern(AttributeOf(part, "match"));
            if (!IsXsl(part, {"template"}) || patterns.empty() || FindPlainAttribute(part, "mode")) continue;
            if (!IsCopying(part, patterns)) {
                others.push_back(part);
                if (!std::ranges::all_of(patterns, [this](const std::string& each) { return AddName(each); }))
                    return false;
                continue;
            }
            copying.insert(part);
            copiesNodes |= std::ranges::find(patterns, "node()") != patterns.end();
            copiesAttributes |= std::ranges::find(patterns, "@*") != patterns.end();
        }
        if (!copiesNodes || !copiesAttributes) return false;
        xsl = top->ns;
        ours = xmlNewNs(top, Xml(kSpace), Xml("kept-content"));
        constexpr char prefixes[] = "extension-element-prefixes";
        xmlSetProp(top, Xml(prefixes), Xml(AttributeOf(top, prefixes) + " kept-content"));
        for (const xmlNodePtr other : others) MarkContent(other);
        const xmlNodePtr start = xmlNewChild(top, xsl, Xml("template"), nullptr);
        xmlNewProp(start, Xml("match"), Xml("/"));
        xmlNewChild(start, ours, Xml("all"), nullptr);
        return true;
    }

    bool IsComplete() const { return isComplete; }  // no template gave its parent an attribute

    void Register(xsltTransformContextPtr context) {
        current = this;
        xsltRegisterExtElement(context, Xml("all"), Xml(kSpace), &TransformAll);
        xsltRegisterExtElement(context, Xml("rest"), Xml(kSpace), &KeepRest);
    }
    ~ChangedParts() { current = nullptr; }
    ChangedParts(const ChangedParts&) = delete;
    ChangedParts& operator=(const ChangedParts&) = delete;

private:
    static constexpr char kSpace[] = "kept content";

    static bool IsXsl(const xmlNode* node, std::initializer_list<std::string_view> names = {}) {
        return node->ns && View(node->ns->href) == "http://www.w3.org/1999/XSL/Transform" &&
               (!names.size() || std::ranges::find(names, View(node->name)) != names.end());
    }
    static std::string WithoutBlanks(std::string text) {
        std::erase_if(text, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
        return text;
    }
    // Templates that are run for one element alone would take it for the first and last.
    static bool DependsOnPlace(xmlNodePtr top) {
        for (xmlNodePtr node = top; node; node = NextInSubtree(node, top))
            for (const xmlAttr* attribute = IsElement(node) ? node->properties : nullptr; attribute;
                 attribute = attribute->next) {
                const std::string value = WithoutBlanks(ValueOf(reinterpret_cast<const xmlNode*>(attribute)));
                if (value.find("position(") != value.npos || value.find("last(") != value.npos) return true;
            }
        return false;
    }
    static std::vector<std::string> SplitPattern(const std::string& pattern) {
        std::vector<std::string> parts;
        int depth = 0;
        char quote = 0;
        bool isNew = true;
        for (const char c : WithoutBlanks(pattern)) {
            if (std::exchange(isNew, false)) parts.emplace_back();
            if (c == '|' && !depth && !quote) {
                isNew = true;
                continue;
            }
            parts.back() += c;
            if (quote) {
                if (c == quote) quote = 0;
            } else if (c == '\'' || c == '"') {
                quote = c;
            } else {
                depth += (c == '[') - (c == ']');
            }
        }
        return parts;
    }
    static xmlNodePtr OnlyElement(xmlNodePtr parent) {
        xmlNodePtr only = nullptr;
        for (xmlNodePtr child = parent->children; child; child = child->next) {
            if (child->type == XML_COMMENT_NODE || xmlIsBlankNode(child)) continue;
            if (only || !IsElement(child)) return nullptr;
            only = child;
        }
        return only;
    }
    static bool SelectsAll(const xmlNode* instruction) {
        const std::string select = WithoutBlanks(AttributeOf(instruction, "select"));
        return select == "@*|node()" || select == "node()|@*";
    }
    // Whether it gives what it is applied to, with what the sheet makes of the content.
    static bool IsCopying(xmlNodePtr part, const std::vector<std::string>& patterns) {
        const xmlNodePtr body = OnlyElement(part);
        if (!body || !IsXsl(body)) return false;
        if (IsXsl(body, {"copy-of"}))
            return AttributeOf(body, "select") == "." &&
                   std::ranges::all_of(patterns, [](const std::string& each) {
                       return each == "@*" || each == "text()" || each == "node()[count(*)='0']";
                   });
        const xmlNodePtr inner = IsXsl(body, {"copy"}) && !body->properties ? OnlyElement(body) : nullptr;
        return inner && IsXsl(inner, {"apply-templates"}) && SelectsAll(inner) &&
               !FindPlainAttribute(inner, "mode") && !OnlyElement(inner);
    }
    // Of the elements that a pattern is for.
    bool AddName(const std::string& pattern) {
        std::string plain;
        int depth = 0;
        for (const char c : pattern) {
            depth += c == '[';
            if (!depth) plain += c;
            depth -= c == ']';
        }
        const std::string last = plain.substr(plain.rfind('/') + 1), name = last.substr(last.find(':') + 1);
        names.insert(name);
        return depth == 0 && last.find("::") == last.npos && (name == "*" || IsNameValid(name));
    }
    void MarkContent(xmlNodePtr part) {
        std::vector<xmlNodePtr> found;
        for (xmlNodePtr node = part; node; node = NextInSubtree(node, part))
            if (IsElement(node) && IsXsl(node, {"apply-templates", "copy-of"}) && !node->children &&
                !FindPlainAttribute(node, "mode"))
                found.push_back(node);
        for (const xmlNodePtr node : found) {
            const std::string select = WithoutBlanks(AttributeOf(node, "select"));
            const bool withAttributes = SelectsAll(node);
            if (!withAttributes && select != "node()" && (!select.empty() || IsXsl(node, {"copy-of"})))
                continue;
            if (withAttributes) {
                const xmlNodePtr attributes = xmlCopyNode(node, 1);
                xmlSetProp(attributes, Xml("select"), Xml("@*"));
                xmlAddPrevSibling(node, attributes);
                xmlSetProp(node, Xml("select"), Xml("node()"));
            }
            const xmlNodePtr rest = xmlNewNode(ours, Xml("rest"));
            xmlAddPrevSibling(node, rest);
            xmlUnlinkNode(node);
            xmlAddChild(rest, node);
        }
    }

    static void TransformAll(xsltTransformContextPtr context, xmlNodePtr, xmlNodePtr, xsltElemPreCompPtr) {
        ChangedParts& self = *current;
        const xmlNodePtr document = context->insert,
                         list = xmlAddChild(document,
                                            xmlNewDocNode(context->output, nullptr, Xml("parts"), nullptr));
        const xmlNodePtr top = xmlDocGetRootElement(context->document->doc);
        for (xmlNodePtr node = top; node && context->state == XSLT_STATE_OK;) {
            const xsltTemplatePtr found =
                IsElement(node) && (self.names.contains(View(node->name)) || self.names.contains("*"))
                    ? xsltGetTemplate(context, node, nullptr)
                    : nullptr;
            bool isPassedOn = true;
            if (found && !self.copying.contains(found->elem)) {
                self.part = xmlAddChild(list, xmlNewDocNode(context->output, nullptr, Xml("part"), nullptr));
                self.node = node;
                self.isKept = self.isPassedOn = false;
                context->insert = self.part;
                xsltProcessOneNode(context, node, nullptr);
                self.changed.push_back(node);
                self.isComplete &= !self.part->properties;
                isPassedOn = self.isPassedOn;
            }
            if (isPassedOn) {
                node = NextInSubtree(node, top);
            } else {
                while (node != top && !node->next) node = node->parent;
                node = node == top ? nullptr : node->next;
            }
        }
        context->insert = document;
    }

    // Only where the element itself comes back can its content stay.
    static void KeepRest(xsltTransformContextPtr context, xmlNodePtr node, xmlNodePtr instruction,
                         xsltElemPreCompPtr) {
        ChangedParts& self = *current;
        const xmlNodePtr target = context->insert;
        const auto space = [](const xmlNode* of) { return of->ns ? View(of->ns->href) : std::string_view(); };
        if (self.isKept || node != self.node || !node->children || target->parent != self.part ||
            View(target->name) != View(node->name) || space(target) != space(node))
            return xsltApplyOneTemplate(context, node, instruction->children, nullptr, nullptr);
        xmlAddChild(target, xmlNewDocPI(context->output, Xml(TmsXml::kKeptContent), nullptr));
        self.isKept = true;
        self.isPassedOn = IsXsl(instruction->children, {"apply-templates"});
    }

    static thread_local ChangedParts* current;

    std::vector<xmlNodePtr>& changed;
    std::unordered_set<const xmlNode*> copying;  // templates
    std::set<std::string, std::less<>> names;    // of elements that others are for
    xmlNsPtr xsl = nullptr, ours = nullptr;

    // The element that is at work, what it gives, and what happens to its content.
    xmlNodePtr node = nullptr, part = nullptr;
    bool isKept = false, isPassedOn = false, isComplete = true;
};
thread_local ChangedParts* ChangedParts::current = nullptr;

Owned<xmlDoc> Transform(xmlDocPtr source, Owned<xmlDoc> sheetCopy, ChangedParts* parts) {
    const xsltSecurityPrefsPtr rights = PrepareProcessor();
    const MessageScope scope;
    // With an address, document('') would try to read the sheet from there instead of from memory.
    if (sheetCopy->URL) xmlFree(const_cast<xmlChar*>(std::exchange(sheetCopy->URL, nullptr)));
    const Owned<xsltStylesheet> sheet(xsltParseStylesheetDoc(sheetCopy.get()));
    if (!sheet) scope.Throw("The style sheet does not compile.");
    sheetCopy.release();  // the compiled sheet has it now
    if (sheet->errors) scope.Throw("The style sheet does not compile.");

    const Owned<xsltTransformContext> context(xsltNewTransformContext(sheet.get(), source));
    xsltSetCtxtSecurityPrefs(rights, context.get());
    xsltSetTransformErrorFunc(context.get(), nullptr, NoteMessage);
    if (parts) parts->Register(context.get());
    const Budget budget(context.get());
    const Owned<xmlDoc> result(
        xsltApplyStylesheetUser(sheet.get(), source, nullptr, nullptr, nullptr, context.get()));
    if (!result || context->state != XSLT_STATE_OK) scope.Throw("The transformation failed.");
    if (!IsDocumentWhole(result.get())) scope.Throw("The transformation does not give one element.");
    // The result shares its names with the sheet; a copy has its own.
    Owned<xmlDoc> copy(xmlCopyDoc(result.get(), 1));
    RemoveUnusedNamespaces(copy.get());
    return copy;
}

}  // namespace

// Takes both documents. Throws a text that says what is wrong.
extern "C" xmlDocPtr TransformDocument(xmlDocPtr source, xmlDocPtr sheet) {
    const Owned<xmlDoc> owned(source);
    return Transform(source, Owned<xmlDoc>(sheet), nullptr).release();
}

// The same for a sheet that copies all but some elements: the source stays, and these are told. The result
// has an element for each, with what comes in its place. Null: the sheet may change anything.
extern "C" xmlDocPtr TransformParts(xmlDocPtr source, xmlDocPtr sheet, std::vector<xmlNodePtr>& changed) {
    Owned<xmlDoc> owned(sheet);
    ChangedParts parts(changed);
    if (!parts.Prepare(sheet)) return nullptr;
    Owned<xmlDoc> result = Transform(source, std::move(owned), &parts);
    return parts.IsComplete() ? result.release() : nullptr;
}
