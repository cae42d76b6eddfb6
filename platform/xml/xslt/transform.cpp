// Style sheets at work: a part of its own, which few programs ever need.

#include <libxslt/imports.h>
#include <libxslt/security.h>
#include <libxslt/transform.h>
#include <libxslt/xslt.h>
#include <libxslt/xsltInternals.h>
#include <libxslt/xsltutils.h>
#include <malloc.h>

#include <cstdarg>
#include <unordered_set>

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

// While it lives, counts the nodes that this thread makes, and the memory that it takes for them and for texts.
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

Owned<xmlDoc> Transform(Owned<xmlDoc> source, Owned<xmlDoc> sheetCopy) {
    const xsltSecurityPrefsPtr rights = PrepareProcessor();
    const MessageScope scope;
    // With an address, document('') would try to read the sheet from there instead of from memory.
    if (sheetCopy->URL) xmlFree(const_cast<xmlChar*>(std::exchange(sheetCopy->URL, nullptr)));
    const Owned<xsltStylesheet> sheet(xsltParseStylesheetDoc(sheetCopy.get()));
    if (!sheet) scope.Throw("The style sheet does not compile.");
    sheetCopy.release();  // the compiled sheet has it now
    if (sheet->errors) scope.Throw("The style sheet does not compile.");

    const Owned<xsltTransformContext> context(xsltNewTransformContext(sheet.get(), source.get()));
    xsltSetCtxtSecurityPrefs(rights, context.get());
    xsltSetTransformErrorFunc(context.get(), nullptr, NoteMessage);
    const Budget budget(context.get());
    const Owned<xmlDoc> result(
        xsltApplyStylesheetUser(sheet.get(), source.get(), nullptr, nullptr, nullptr, context.get()));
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
    return Transform(Owned<xmlDoc>(source), Owned<xmlDoc>(sheet)).release();
}
