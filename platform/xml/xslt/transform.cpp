// Applies style sheets. An optional part of the library, which few programs need.

#include <libxml/xpathInternals.h>
#include <libxslt/extensions.h>
#include <libxslt/functions.h>
#include <libxslt/imports.h>
#include <libxslt/pattern.h>
#include <libxslt/security.h>
#include <libxslt/templates.h>
#include <libxslt/transform.h>
#include <libxslt/xslt.h>
#include <libxslt/xsltInternals.h>
#include <libxslt/xsltutils.h>

#include <algorithm>
#include <atomic>
#include <cstdarg>
#include <cstring>
#include <mutex>
#include <optional>
#include <unordered_set>

#include "platform/utils/any.h"
#include "platform/xml/tree.h"
#include "platform/xml/xslt/marks.h"

using namespace TmsXml::Detail;

namespace {

// Collects the messages of libxml2 and libxslt on this thread; null: they are dropped.
thread_local std::string* messages = nullptr;

void CollectMessage(void*, const char* format, ...) {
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
        xmlSetGenericErrorFunc(nullptr, CollectMessage);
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

// A sheet of a few lines can double its result again and again, or search long texts for ever. Beyond these
// numbers the transformation stops. Even large documents of users stay far below them.
constexpr size_t kMaxNodes = 500'000;
constexpr unsigned long kMaxInstructions = 2'000'000, kMaxPathSteps = 50'000'000;
// For this limit, each byte that libxml2 allocates counts as one character, and so does each comparison that
// the XPath function translate() may need.
constexpr size_t kMaxCharacters = 512 * 1024 * 1024;

// As long as this object exists, the transformation on this thread is stopped if it exceeds the limits above.
class Budget {
public:
    explicit Budget(xsltTransformContextPtr newContext) {
        context = newContext;
        made = used = 0;
        context->opLimit = kMaxInstructions;
        context->xpathCtxt->opLimit = kMaxPathSteps;
        xmlXPathRegisterFuncLookup(context->xpathCtxt, FindFunction, context->xpathCtxt);
        formerCallback = Register(&CountNode);
    }
    ~Budget() {
        Register(formerCallback);
        context = nullptr;
    }
    Budget(const Budget&) = delete;
    Budget& operator=(const Budget&) = delete;

    static void Spend(size_t characters) {
        if (!context) return;
        used += characters;
        if (used > kMaxCharacters) Stop();
    }

private:
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"  // deprecated in newer versions of libxml2
    static xmlRegisterNodeFunc Register(xmlRegisterNodeFunc callback) {
        return xmlRegisterNodeDefault(callback);
    }
#pragma GCC diagnostic pop
    static void CountNode(xmlNodePtr) {
        if (++made > kMaxNodes) Stop();
    }
    static void Stop() {
        if (!context || context->state == XSLT_STATE_STOPPED) return;
        CollectMessage(nullptr, "The style sheet takes too long, or its result is too large.");
        context->state = XSLT_STATE_STOPPED;
        context->xpathCtxt->opCount = kMaxPathSteps;  // also stops an XPath that is being evaluated
    }

    // Replaces XPath functions of libxml2 that take very long for long texts. The new translate() counts its
    // comparisons, so that a transformation with too many of them is stopped. The other new functions are
    // faster.
    static xmlXPathFunction FindFunction(void* paths, const xmlChar* name, const xmlChar* space) {
        static constexpr std::pair<std::string_view, xmlXPathFunction> ours[] = {
            {"contains", Search<Part::Any>},
            {"substring-before", Search<Part::Before>},
            {"substring-after", Search<Part::After>},
            {"translate", Translate}};
        for (const auto& [known, function] : ours)
            if (!space && View(name) == known) return function;
        return xsltXPathFunctionLookup(paths, name, space);
    }
    struct FreeText {
        void operator()(xmlChar* text) const { xmlFree(text); }
    };
    using Text = std::unique_ptr<xmlChar, FreeText>;

    enum class Part { Any, Before, After };
    template <Part part>
    static void Search(xmlXPathParserContextPtr path, int count) {
        if (count != 2) return xmlXPathErr(path, XPATH_INVALID_ARITY);
        const Text wanted(xmlXPathPopString(path)), text(xmlXPathPopString(path));
        if (!wanted || !text) return;
        const std::string_view all = View(text.get()), sought = View(wanted.get());
        const void* const found = memmem(all.data(), all.size(), sought.data(), sought.size());
        if (part == Part::Any) return void(valuePush(path, xmlXPathNewBoolean(found != nullptr)));
        const size_t start = found ? static_cast<size_t>(static_cast<const char*>(found) - all.data()) : 0;
        const std::string_view result = !found                 ? std::string_view("")
                                        : part == Part::Before ? all.substr(0, start)
                                                               : all.substr(start + sought.size());
        valuePush(path, xmlXPathWrapString(xmlStrndup(Xml(result.data()), static_cast<int>(result.size()))));
    }
    static void Translate(xmlXPathParserContextPtr path, int count) {
        if (count != 3) return xmlXPathErr(path, XPATH_INVALID_ARITY);
        Text to(xmlXPathPopString(path)), from(xmlXPathPopString(path)), text(xmlXPathPopString(path));
        if (!to || !from || !text) return;
        Spend(View(text.get()).size() * View(from.get()).size());
        if (context->state == XSLT_STATE_STOPPED) return void(valuePush(path, xmlXPathNewCString("")));
        for (Text* const argument : {&text, &from, &to})
            valuePush(path, xmlXPathWrapString(argument->release()));
        xmlXPathTranslateFunction(path, count);
    }

    static thread_local xsltTransformContextPtr context;
    static thread_local size_t made, used;
    xmlRegisterNodeFunc formerCallback;
};
thread_local xsltTransformContextPtr Budget::context = nullptr;
thread_local size_t Budget::made = 0;
thread_local size_t Budget::used = 0;

// Counts the memory that libxml2 allocates during a transformation, so that Budget can stop it if texts grow
// too large. The memory still comes from the functions that the program has set.
class MemoryWatch {
public:
    MemoryWatch() {
        const std::lock_guard lock(mutex);
        if (watches++) return;
        xmlMallocFunc any = nullptr, atomic = nullptr;
        xmlReallocFunc again = nullptr;
        xmlStrdupFunc copy = nullptr;
        xmlGcMemGet(&release, &any, &atomic, &again, &copy);
        allocate = any;
        allocateAtomic = atomic;
        reallocate = again;
        duplicate = copy;
        xmlGcMemSetup(release, Allocate, AllocateAtomic, Reallocate, Duplicate);
    }
    ~MemoryWatch() {
        const std::lock_guard lock(mutex);
        if (!--watches) xmlGcMemSetup(release, allocate, allocateAtomic, reallocate, duplicate);
    }
    MemoryWatch(const MemoryWatch&) = delete;
    MemoryWatch& operator=(const MemoryWatch&) = delete;

private:
    static void* Allocate(size_t size) { return Budget::Spend(size), allocate.load()(size); }
    static void* AllocateAtomic(size_t size) { return Budget::Spend(size), allocateAtomic.load()(size); }
    static void* Reallocate(void* block, size_t size) {
        return Budget::Spend(size), reallocate.load()(block, size);
    }
    static char* Duplicate(const char* text) {
        return Budget::Spend(std::strlen(text)), duplicate.load()(text);
    }

    static inline std::mutex mutex;
    static inline int watches = 0;
    static inline xmlFreeFunc release = nullptr;
    // Atomic, because a constructor may set these pointers while another thread reads them in one of the
    // functions above.
    static inline std::atomic<void*(*)(size_t)> allocate, allocateAtomic;
    static inline std::atomic<void* (*)(void*, size_t)> reallocate;
    static inline std::atomic<char* (*)(const char*)> duplicate;
};

// Many sheets come from add-ons, so none may use files or the network.
xsltSecurityPrefsPtr PrepareProcessor() {
    static const xsltSecurityPrefsPtr rights = [] {
        xsltInit();
        const xsltSecurityPrefsPtr forbidden = xsltNewSecurityPrefs();
        for (const xsltSecurityOption right :
             {XSLT_SECPREF_READ_FILE, XSLT_SECPREF_WRITE_FILE, XSLT_SECPREF_CREATE_DIRECTORY,
              XSLT_SECPREF_READ_NETWORK, XSLT_SECPREF_WRITE_NETWORK})
            xsltSetSecurityPrefs(forbidden, right, xsltSecurityForbid);
        // Makes these rights the default, too: <xsl:include> and <xsl:import> check only the default.
        xsltSetDefaultSecurityPrefs(forbidden);
        xsltSetGenericErrorFunc(nullptr, CollectMessage);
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

// Whether the document has exactly one element at the top, and no text beside it except blanks. Anything else
// could be written, but not read again.
bool HasSingleRoot(const xmlDoc* doc) {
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

// Elements that a style sheet adds also get the sheet's namespace declarations, which would accumulate in the
// document.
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

// Most sheets copy the document and change a few places. To save time, nodes that such a sheet only copies
// are not transformed: the result contains marks in their place, see KeptNodes.
class MarkingSheet {
public:
    explicit MarkingSheet(std::vector<KeptNodes>& kept) : kept(kept) {}
    ~MarkingSheet() {
        for (const xsltCompMatchPtr pattern : changingPatterns) xsltFreeCompMatchList(pattern);
    }
    MarkingSheet(const MarkingSheet&) = delete;
    MarkingSheet& operator=(const MarkingSheet&) = delete;

    void Prepare(xmlNodePtr sheet) {
        bool copiesNodes = false, copiesAttributes = false;
        for (xmlNodePtr part = sheet->children; part; part = part->next) {
            const std::string pattern = IsXsl(part, "template") ? WithoutBlanks(part, "match") : "";
            if (pattern.empty() || FindPlainAttribute(part, "mode")) continue;
            if (!IsCopying(part)) {
                changingTemplates.push_back(part);
                changesAttributes |= IsForAttributes(pattern);
                continue;
            }
            const auto isFor = [&](const std::string& kind) {
                return pattern == kind || pattern.starts_with(kind + '|') || pattern.ends_with('|' + kind);
            };
            copiesNodes |= isFor("node()");
            copiesAttributes |= isFor("@*");
        }
        if (copiesNodes && copiesAttributes) WrapInstructions(sheet);
    }

    void Register(xsltStylesheetPtr sheet, xsltTransformContextPtr context) {
        context->_private = this;
        for (const xmlNodePtr part : changingTemplates)
            changingPatterns.push_back(
                xsltCompilePattern(Xml(AttributeOf(part, "match")), sheet->doc, part, sheet, context));
        xsltRegisterExtElement(context, Xml("content"), Xml(kSpace), &ApplyTemplatesToContent);
    }

private:
    static constexpr char kSpace[] = "kept nodes";

    static bool IsXsl(const xmlNode* node, std::string_view name) {
        return node && IsElement(node) && node->ns && View(node->name) == name &&
               View(node->ns->href) == "http://www.w3.org/1999/XSL/Transform";
    }
    static std::string WithoutBlanks(const xmlNode* element, const char* attribute) {
        std::string text = AttributeOf(element, attribute);
        std::erase_if(text, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
        return text;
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
    // Whether the pattern may match attributes. Those in a condition "[...]" do not count.
    static bool IsForAttributes(const std::string& pattern) {
        int depth = 0;
        for (const char c : pattern) {
            depth += (c == '[') - (c == ']');
            if (c == '@' && !depth) return true;
        }
        return depth || pattern.find("::") != pattern.npos;
    }
    static bool SelectsAll(const xmlNode* instruction) {
        const std::string select = WithoutBlanks(instruction, "select");
        return select == "@*|node()" || select == "node()|@*";
    }
    static bool IsCopying(xmlNodePtr part) {
        const xmlNodePtr body = OnlyElement(part);
        if (IsXsl(body, "copy-of")) return AttributeOf(body, "select") == ".";
        const xmlNodePtr inner = IsXsl(body, "copy") && !body->properties ? OnlyElement(body) : nullptr;
        return IsXsl(inner, "apply-templates") && SelectsAll(inner) && !FindPlainAttribute(inner, "mode") &&
               !inner->children;
    }

    // Lets ApplyTemplatesToContent execute each <xsl:apply-templates> that selects all children of an
    // element. Skips those with a mode, parameters or an order.
    static void WrapInstructions(xmlNodePtr sheet) {
        constexpr char prefixes[] = "extension-element-prefixes";
        xmlSetProp(sheet, Xml(prefixes), Xml(AttributeOf(sheet, prefixes) + " kept-nodes"));
        const xmlNsPtr ours = xmlNewNs(sheet, Xml(kSpace), Xml("kept-nodes"));
        for (xmlNodePtr node = sheet; node; node = NextInSubtree(node, sheet)) {
            if (!IsXsl(node, "apply-templates") || node->children || FindPlainAttribute(node, "mode"))
                continue;
            const std::string select = WithoutBlanks(node, "select");
            if (!select.empty() && select != "node()" && !SelectsAll(node)) continue;
            const xmlNodePtr wrapper = xmlNewDocNode(sheet->doc, ours, Xml("content"), nullptr);
            xmlReplaceNode(node, wrapper);
            xmlAddChild(wrapper, node);
        }
    }

    static void ApplyTemplatesToContent(xsltTransformContextPtr context, xmlNodePtr element,
                                        xmlNodePtr wrapper, xsltElemPreCompPtr) {
        const xmlNodePtr instruction = wrapper->children;
        const bool isForVariable = XSLT_IS_RES_TREE_FRAG(context->output);
        // The result must have an element at the top, not a mark.
        const bool isForTop = IsDocument(context->insert);
        if (isForVariable || isForTop || !IsElement(element) || element->doc != context->initialContextDoc ||
            context->mode)
            return xsltApplyOneTemplate(context, element, instruction, nullptr, nullptr);
        std::vector<xmlNodePtr> nodes;
        if (SelectsAll(instruction))
            for (xmlAttrPtr attribute = element->properties; attribute; attribute = attribute->next)
                nodes.push_back(reinterpret_cast<xmlNodePtr>(attribute));
        for (xmlNodePtr child = element->children; child; child = child->next) nodes.push_back(child);
        static_cast<MarkingSheet*>(context->_private)->ApplyTemplates(context, nodes);
    }
    void ApplyTemplates(xsltTransformContextPtr context, const std::vector<xmlNodePtr>& nodes) {
        if (changed.empty()) FindChanged(context);
        int &size = context->xpathCtxt->contextSize, &position = context->xpathCtxt->proximityPosition;
        const int formerSize = std::exchange(size, static_cast<int>(nodes.size())), formerPosition = position;
        const xmlNodePtr formerNode = context->node;
        bool isInMark = false;
        for (int i = 0; i < size; ++i) {
            const xmlNodePtr node = nodes[static_cast<size_t>(i)];
            const bool isKept = !IsAttribute(node) && !changed.contains(node);
            if (!isKept) {
                position = i + 1;
                xsltProcessOneNode(context, node, nullptr);
            } else if (isInMark) {
                kept.back().last = node;
            } else {
                const std::string number = std::to_string(kept.size());
                xmlAddChild(context->insert, xmlNewDocPI(context->output, Xml(kMark), Xml(number)));
                kept.push_back({node, node});
            }
            isInMark = isKept;
        }
        size = formerSize;
        position = formerPosition;
        context->node = formerNode;
    }
    void FindChanged(xsltTransformContextPtr context) {
        const auto recordIfChanged = [&](xmlNodePtr node) {
            const bool isToChange = std::ranges::any_of(changingPatterns, [&](xsltCompMatchPtr pattern) {
                return xsltTestCompMatchList(context, node, pattern) == 1;
            });
            while (isToChange && node && changed.insert(node).second) node = node->parent;
        };
        const xmlNodePtr top = reinterpret_cast<xmlNodePtr>(context->initialContextDoc);
        for (xmlNodePtr node = top; node; node = NextInSubtree(node, top)) {
            recordIfChanged(node);
            if (!changesAttributes || !IsElement(node)) continue;
            for (xmlAttrPtr attribute = node->properties; attribute; attribute = attribute->next)
                recordIfChanged(reinterpret_cast<xmlNodePtr>(attribute));
        }
        changed.insert(top);
    }

    std::vector<KeptNodes>& kept;
    std::vector<xmlNodePtr> changingTemplates;
    std::vector<xsltCompMatchPtr> changingPatterns;  // the patterns of changingTemplates
    bool changesAttributes = false;
    // The nodes that match one of the `changingPatterns`, their ancestors, and the document node.
    std::unordered_set<const xmlNode*> changed;
};

}  // namespace

extern "C" xmlDocPtr TransformDocument(xmlDocPtr source, xmlDocPtr sheetCopy, std::vector<KeptNodes>* kept) {
    Owned<xmlDoc> document(sheetCopy);
    const xsltSecurityPrefsPtr rights = PrepareProcessor();
    const MessageScope scope;
    // Removes the address of the sheet. Otherwise document('') would try to read the sheet again from there,
    // which is forbidden.
    if (document->URL) xmlFree(const_cast<xmlChar*>(std::exchange(document->URL, nullptr)));
    std::optional<MarkingSheet> marking;
    if (kept) marking.emplace(*kept).Prepare(xmlDocGetRootElement(document.get()));
    const Owned<xsltStylesheet> sheet(xsltParseStylesheetDoc(document.get()));
    if (!sheet) scope.Throw("The style sheet does not compile.");
    document.release();  // now owned by the compiled sheet
    if (sheet->errors) scope.Throw("The style sheet does not compile.");
    // Ignores <xsl:strip-space>, because it would remove blank texts from the source document itself.
    xmlHashFree(std::exchange(sheet->stripSpaces, nullptr), nullptr);

    const Owned<xsltTransformContext> context(xsltNewTransformContext(sheet.get(), source));
    xsltSetCtxtSecurityPrefs(rights, context.get());
    xsltSetTransformErrorFunc(context.get(), nullptr, CollectMessage);
    if (marking) marking->Register(sheet.get(), context.get());
    const MemoryWatch watch;
    const Budget budget(context.get());
    const Owned<xmlDoc> result(
        xsltApplyStylesheetUser(sheet.get(), source, nullptr, nullptr, nullptr, context.get()));
    if (!result || context->state != XSLT_STATE_OK) scope.Throw("The transformation failed.");
    if (!HasSingleRoot(result.get())) scope.Throw("The transformation does not give one element.");
    // Copies the result without the table of names that it shares with the transformation.
    Owned<xmlDoc> copy(xmlCopyDoc(result.get(), 1));
    RemoveUnusedNamespaces(copy.get());
    return copy.release();
}
