/*
 * Loads, creates and saves XML documents. Parse turns text into a libxml2 document, first with a
 * reader for plain documents and then with the full parser, and SetContent wraps the result in a
 * Tree and gives it to the WXmlDoc. Parsing and file access happen outside the lock, which is
 * taken to exchange, read or serialize a tree. If loading fails, the document keeps its former
 * content.
 */
#include "platform/xml/parse.h"

#include "platform/kernel/files.h"
#include "platform/kernel/log.h"
#include "platform/kernel/text.h"
#include "platform/utils/log.h"
#include "platform/xml/content.h"
#include "platform/xml/load-error.h"
#include "platform/xml/plain-reader.h"

#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <libxml/valid.h>

#include <limits>

using namespace TmsXml::Detail;

namespace {

// An entity that refers to a file or an address is declared as an empty text, so that nothing is read from
// there.
void DeclareEntity(void* context, const xmlChar* name, int type, const xmlChar* publicId,
                   const xmlChar* systemId, xmlChar* content) {
    if (type == XML_EXTERNAL_GENERAL_PARSED_ENTITY) type = XML_INTERNAL_GENERAL_ENTITY;
    if (type == XML_EXTERNAL_PARAMETER_ENTITY) type = XML_INTERNAL_PARAMETER_ENTITY;
    // Tested after the types were changed, so entities that were external lose their addresses
    // here, too.
    const bool isInternal = type == XML_INTERNAL_GENERAL_ENTITY || type == XML_INTERNAL_PARAMETER_ENTITY;
    xmlChar nothing[] = {0};
    xmlSAX2EntityDecl(context, name, type, isInternal ? nullptr : publicId, isInternal ? nullptr : systemId,
                      content ? content : nothing);
}

// Keeps only the first fatal error: the following ones rarely help.
void RememberError(void* context, xmlErrorPtr error) {
    // Parse stores the caller's string here. It is null if the caller does not want to know the
    // error.
    auto* const text = static_cast<std::string*>(static_cast<xmlParserCtxtPtr>(context)->_private);
    if (!text || !text->empty() || error->level != XML_ERR_FATAL) return;
    *text = "line " + std::to_string(error->line) + ": " + (error->message ? error->message : "");
    while (text->back() == '\n') text->pop_back();
}

// Takes over `content`. Null, the result of a failed parse, leaves the document unchanged.
bool SetContent(const WXmlDoc& doc, xmlDocPtr content) {
    if (!content) return false;
    const Lock lock;
    Access::Unwrap(doc)->SetTree(new Tree(content));
    return true;
}

// Logs the error together with the faulty line of the text. The line number alone would not help, because the
// text may not be in any file.
void LogBroken(const std::string& text, const std::string& error) {
    if (!TmsKernel::IsLogWanted()) return;
    size_t start = 0;
    for (int line = error.starts_with("line ") ? std::atoi(error.c_str() + 5) : 1; line > 1; --line)
        start = std::min(text.find('\n', start), text.size() - 1) + 1;
    constexpr size_t longest = 200;
    // The last line has no line break; the difference is then huge and the limit cuts it down.
    const std::string shown = text.substr(start, std::min(text.find('\n', start) - start, longest));
    TmsPlatform::LogOnce(Wide("Invalid XML text, " + error + ": " + shown).ToStdString());
}

}  // namespace

namespace TmsXml::Detail {

xmlDocPtr Parse(std::string_view text, bool isUtf8, std::string* error) {
    // Initialised by the first call only, even if several threads arrive together.
    static const bool isReady = (xmlInitParser(), true);
    // The parser takes the size as an `int`, so a longer text would be cut or get a negative size.
    if (text.size() > std::numeric_limits<int>::max()) return nullptr;
    // Null means only that this reader does not take the text; the full parser then decides
    // whether it is valid.
    if (const xmlDocPtr plain = ReadPlainDocument(text)) return plain;
    const xmlParserCtxtPtr parser = isReady ? xmlNewParserCtxt() : nullptr;
    if (!parser) return nullptr;
    parser->sax->entityDecl = DeclareEntity;
    parser->sax->serror = RememberError;
    parser->_private = error;
    // NONET forbids access to the network, and NOENT puts the text of entities in place of their
    // references. With `isUtf8`, the encoding named in the text is ignored, since the text was
    // converted and the declaration may no longer be true.
    const int options = XML_PARSE_NONET | XML_PARSE_NOBLANKS | XML_PARSE_NOENT | XML_PARSE_NOCDATA |
                        XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_COMPACT |
                        (isUtf8 ? XML_PARSE_IGNORE_ENC : 0);
    // Small documents get no table of names, because it would take more memory than the document.
    const int table = text.size() < 4096 ? XML_PARSE_NODICT : 0;
    // The result is null unless the text is well-formed. Errors in namespaces are tolerated.
    const xmlDocPtr doc = xmlCtxtReadMemory(parser, text.data(), static_cast<int>(text.size()), nullptr,
                                            isUtf8 ? "UTF-8" : nullptr, options | table);
    xmlFreeParserCtxt(parser);
    if (!doc) return nullptr;

    // Removes the document's table of ids. Otherwise, when a node moves to another document, its entry would
    // stay in this table.
    if (doc->ids) xmlFreeIDTable(static_cast<xmlIDTablePtr>(std::exchange(doc->ids, nullptr)));
    // The entities have been replaced by their text, so the tree can do without their
    // declarations. `xmlFreeDtd` does not detach the node, so it must be unlinked first.
    if (xmlDtdPtr dtd = xmlGetIntSubset(doc)) {
        xmlUnlinkNode(reinterpret_cast<xmlNodePtr>(dtd));
        xmlFreeDtd(dtd);
    }
    return doc;
}

}  // namespace TmsXml::Detail

TmsStringT<wchar_t> TmsXml::DescribeLoadError(const TmsStringT<wchar_t>& path) {
    const std::optional<std::string> text = TmsKernel::ReadFile(path.c_str());
    if (!text) return L"cannot be read";
    std::string error;
    // Parsed only for the error message; the document is freed at once. If the file can be loaded,
    // the message stays empty.
    if (const xmlDocPtr doc = Parse(*text, false, &error)) {
        const Lock lock;
        xmlFreeDoc(doc);
    }
    return Wide(error);
}

void TmsXml::MoveContent(const WXmlDoc& doc, const WXmlNode& element) {
    const Lock lock;
    const xmlNodePtr node = Access::Unwrap(element);
    Tree& tree = Tree::Of(node);
    // The element must be moved to the top first, because removing the old root would delete it as
    // well. It becomes the last node there, so everything before it is the rest of the former
    // content.
    Insert(node, reinterpret_cast<xmlNodePtr>(tree.doc), nullptr);
    while (node->prev) Remove(node->prev);
    Access::Unwrap(doc)->SetTree(&tree);
}

uint64_t TmsXml::GetContentVersion(const WXmlDoc& doc) {
    const Lock lock;
    const Tree* const tree = Access::Unwrap(doc)->tree;
    // Zero if the document has no content yet.
    return tree ? tree->version : 0;
}

std::string TmsXml::ToSavedText(const WXmlNode& element) {
    const Lock lock;
    // Enough for most documents, so that the text is not copied while it grows. Memory that is not used costs
    // nothing.
    constexpr size_t usualSize = size_t{4} << 20;
    return element.IsValid() ? Serialize(Access::Unwrap(element), usualSize) : std::string();
}

WXmlDoc::WXmlDoc() : document(new Document) {}
WXmlDoc::WXmlDoc(bool) : WXmlDoc() {}

bool WXmlDoc::Load(const TmsStringT<wchar_t>& path) {
    const std::optional<std::string> text = TmsKernel::ReadFile(path.c_str());
    // The encoding is left to the parser here, while LoadFromString passes text that is known to
    // be UTF-8.
    return text && SetContent(*this, Parse(*text, false));
}

bool WXmlDoc::Load(TmsUtils::Stream& stream) {
    return !stream.IsEmpty() && SetContent(*this, Parse(stream.ReadAll(), false));
}

bool WXmlDoc::LoadFromString(const TmsStringT<wchar_t>& text) {
    std::string utf8 = Utf8(text);
    // A byte order mark at the start of the wide text becomes these three bytes. It is no part of
    // the content.
    if (utf8.starts_with("\xEF\xBB\xBF")) utf8.erase(0, 3);
    std::string error;
    if (SetContent(*this, Parse(utf8, true, &error))) return true;
    LogBroken(utf8, error);
    return false;
}

bool WXmlDoc::LoadFromNode(const WXmlNode& element) {
    const Lock lock;
    const xmlNodePtr node = Access::Unwrap(element);
    if (!node || !IsElement(node)) return false;
    // The copy is built in a separate tree and replaces the old one only when complete, so
    // `element` may belong to this very document. HeldTree keeps the tree until the document takes
    // it.
    const HeldTree tree(NewTree(nullptr, document.Get()->namespaces));
    Insert(CopyInto(*tree, node, true), tree.Top(), nullptr);
    document.Get()->SetTree(&*tree);
    return true;
}

bool WXmlDoc::IsLoaded() const { return GetRootNode().IsValid(); }

WXmlNode WXmlDoc::GetRootNode() const {
    const Lock lock;
    const Tree* const tree = document.Get()->tree;
    return Access::Wrap(tree ? xmlDocGetRootElement(tree->doc) : nullptr);
}

WXmlNode WXmlDoc::CreateNode(const wchar_t* name) {
    const Lock lock;
    // The new element gets a tree of its own and is not part of this document until it is
    // inserted. It shares the document's namespaces for searches.
    const HeldTree tree(NewTree(nullptr, document.Get()->namespaces));
    return Access::Wrap(NewElement(tree.Top(), TmsKernel::ToUtf8(name ? name : L"")));
}

void WXmlDoc::SetSelectionNamespaces(
    std::vector<std::pair<TmsStringT<wchar_t>, TmsStringT<wchar_t>>> namespaces) {
    auto list = std::make_shared<Namespaces>();
    for (const auto& [prefix, name] : namespaces) list->emplace_back(Utf8(prefix), Utf8(name));
    const Lock lock;
    // The document keeps the list for trees made later, and the present tree gets it at once.
    document.Get()->namespaces = list;
    if (Tree* const tree = document.Get()->tree) tree->namespaces = list;
}

TmsStringT<wchar_t> WXmlDoc::GetXml() const {
    std::string text;
    {
        const Lock lock;
        if (const Tree* const tree = document.Get()->tree)
            text = Serialize(reinterpret_cast<xmlNodePtr>(tree->doc));
    }
    return Wide(text);
}

bool WXmlDoc::Save(const TmsStringT<wchar_t>& path) const {
    std::string text = R"(<?xml version="1.0" encoding="UTF-8"?>)";
    {
        const Lock lock;
        const Tree* const tree = document.Get()->tree;
        // Without a root element nothing is written, and an existing file stays as it is.
        if (!tree || !xmlDocGetRootElement(tree->doc)) return false;
        text += Serialize(reinterpret_cast<xmlNodePtr>(tree->doc));
    }
    // Called with the complete text and after the lock is released, so slow file access does not
    // hold up other threads.
    return TmsKernel::ReplaceFile(path.c_str(), text);
}
