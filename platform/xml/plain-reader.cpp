/*
 * Builds a libxml2 tree in one forward pass over the text and gives up at the first construct
 * outside its subset. `at` moves through the text while `parent` holds the innermost open element,
 * or the document itself. Read takes one part after another: ReadPart picks the text, end tag,
 * comment or element reader, and these append nodes under `parent` and move it down or up. A false
 * or nullopt from a reader ends the whole pass with null, so the readers need not restore `at` or
 * remove nodes on failure.
 */
#include "platform/xml/plain-reader.h"

#include "platform/xml/make.h"

#include <array>
#include <memory>
#include <new>
#include <optional>

namespace TmsXml::Detail {
namespace {

// Flags that combine in one table entry: a letter has isText, isName and isNameStart, and a space
// has isText and isBlank.
enum Character : uint8_t { isName = 1, isNameStart = 2, isText = 4, isBlank = 8 };

// Bytes from 0x80 and the carriage return keep 0, so the fast loops stop there and SkipCharacter
// decides. Tab and newline get isBlank without isText, which makes ReadText stop at them and check
// whether they may stand there.
constexpr auto characters = [] {
    std::array<uint8_t, 256> kinds{};
    for (size_t c = ' '; c < 0x7F; ++c) kinds[c] = isText;
    for (const char c : std::string_view("<>&'\"")) kinds[static_cast<size_t>(c)] = 0;
    for (size_t c = 'a'; c <= 'z'; ++c) kinds[c] |= isName | isNameStart;
    for (size_t c = 'A'; c <= 'Z'; ++c) kinds[c] |= isName | isNameStart;
    for (size_t c = '0'; c <= '9'; ++c) kinds[c] |= isName;
    kinds['_'] |= isName | isNameStart;
    kinds['-'] |= isName;
    kinds['.'] |= isName;
    for (const char c : std::string_view(" \t\n")) kinds[static_cast<size_t>(c)] |= isBlank;
    return kinds;
}();

class PlainReader {
public:
    explicit PlainReader(std::string_view text)
        : at(text.data()), end(text.data() + text.size()), doc(MakeDocument()) {
        // libxml2's document and node structures begin with the same fields, so the document can
        // serve as the `parent` of the top-level nodes.
        parent = reinterpret_cast<xmlNodePtr>(doc.get());
    }

    xmlDocPtr Read() {
        Consume("\xEF\xBB\xBF");
        // Just these exact spellings are skipped. Another declaration, such as one with
        // `standalone`, stays in the text and fails in ReadElement, because "?" cannot start a
        // name.
        for (const char* usual : {R"(<?xml version="1.0" encoding="UTF-8"?>)", R"(<?xml version="1.0"?>)",
                                  "<?xml version='1.0'?>"})
            if (Consume(usual)) break;
        while (at < end)
            if (!ReadPart()) return nullptr;
        // If `parent` is still an element, its end tag is missing, as in "<a>". A text with
        // comments but no root element also gives null. On success the caller owns the document;
        // otherwise `doc` frees the partial tree.
        return IsDocument(parent) && xmlDocGetRootElement(doc.get()) ? doc.release() : nullptr;
    }

private:
    struct Free {
        void operator()(xmlDocPtr made) const {
            const Lock lock;
            xmlFreeDoc(made);
        }
    };

    // The cast matters where `char` is signed: a byte like 0xC3 would otherwise be a negative
    // index. The result is false at the end of the text, which also ends the loops built on it.
    bool Is(uint8_t kinds) const { return at < end && characters[static_cast<uint8_t>(*at)] & kinds; }
    bool IsNext(std::string_view token) const {
        return std::string_view(at, static_cast<size_t>(end - at)).starts_with(token);
    }
    bool Consume(std::string_view token) {
        if (!IsNext(token)) return false;
        at += token.size();
        return true;
    }
    bool Consume(char c) {
        if (at == end || *at != c) return false;
        ++at;
        return true;
    }
    void SkipBlanks() {
        while (Is(isBlank)) ++at;
    }

    // Reads a tag or comment with the blanks before it, or the text of an element.
    bool ReadPart() {
        // Kept because the blanks may turn out to belong to a text.
        const char* const start = at;
        SkipBlanks();
        if (at == end) return IsDocument(parent);
        if (*at != '<') {
            // Goes back so that the text includes its leading blanks. The element must have no
            // child yet and the end tag must follow, so both "<a><b/>x</a>" and "<a>x<b/></a>" are
            // refused.
            at = start;
            const std::optional<std::string_view> text =
                IsDocument(parent) || parent->children ? std::nullopt : ReadText('<');
            if (!text || !IsNext("</")) return false;
            AppendTo(parent, MakeText(doc.get(), *text));
            return true;
        }
        // `at` is now behind the "</", so the blanks end at `at - 2`. "<a>  </a>" gets a text of
        // two blanks, while "<a></a>" gets no child.
        if (Consume("</")) {
            // Blanks count as text only in an element without other content.
            if (at - 2 > start && !parent->children) AppendTo(parent, MakeText(doc.get(), {start, at - 2}));
            return ReadEnd();
        }
        return Consume("<!--") ? ReadComment() : ReadElement();
    }

    bool ReadEnd() {
        // The end tag must name the innermost open element, so "<a><b></a>" fails here.
        if (IsDocument(parent) || !Equals(parent->name, ReadName())) return false;
        parent = parent->parent;
        --depth;
        SkipBlanks();
        return Consume('>');
    }

    bool ReadComment() {
        const char* const start = at;
        // The first "--" has to begin the closing "-->", since XML allows no other "--" in a
        // comment. An unclosed comment ends in SkipCharacter, which is false at the end of the
        // text.
        while (!IsNext("--"))
            if (!SkipCharacter()) return false;
        // A copy, because libxml2 expects a string that ends with a zero. It must be taken before
        // Consume moves `at`.
        const std::string content(start, at);
        if (!Consume("-->")) return false;
        const xmlNodePtr comment = xmlNewDocComment(doc.get(), Xml(content));
        if (!comment) throw std::bad_alloc();
        AppendTo(parent, comment);
        return true;
    }

    bool ReadElement() {
        constexpr int deepest = 200;  // libxml2 reads deeper documents, up to a limit of its own
        ++at;
        const std::string_view name = ReadName();
        // `depth` counts the elements already open: 200 pass, 201 do not. The empty name also
        // refuses "<!DOCTYPE" and "<![CDATA[", and the last condition refuses a second root.
        if (name.empty() || depth > deepest || (IsDocument(parent) && xmlDocGetRootElement(doc.get())))
            return false;
        const xmlNodePtr element = MakeNamedElement(doc.get(), Intern(name));
        AppendTo(parent, element);
        // An element has no pointer to its last attribute, so this one spares ReadAttribute a walk
        // to the end of the list.
        xmlAttrPtr last = nullptr;
        for (;;) {
            const char* const start = at;
            SkipBlanks();
            if (Consume('>')) {
                parent = element;
                ++depth;
                return true;
            }
            // `parent` and `depth` stay as they are for "<a/>", so the next part becomes a
            // sibling.
            if (Consume('/')) return Consume('>');
            // Attributes need a blank before them. This also refuses a prefixed element: ReadName
            // stops at the colon of "a:b", and no blank follows.
            if (at == start || !ReadAttribute(element, last)) return false;
        }
    }

    bool ReadAttribute(xmlNodePtr element, xmlAttrPtr& last) {
        const std::string_view name = ReadName();
        // "xmlns" would declare a namespace. Prefixed names like "xml:lang" fail below, where a
        // colon stands instead of "=".
        if (name.empty() || name == "xmlns") return false;
        for (const xmlAttr* other = element->properties; other; other = other->next)
            if (Equals(other->name, name)) return false;
        SkipBlanks();
        if (!Consume('=')) return false;
        SkipBlanks();
        if (at == end || (*at != '"' && *at != '\'')) return false;
        const char quote = *at++;
        const std::optional<std::string_view> value = ReadText(quote);
        if (!value) return false;
        // ReadText stops on the closing quote without consuming it.
        ++at;
        const xmlAttrPtr attribute = MakeNamedAttribute(doc.get(), Intern(name));
        attribute->parent = element;
        Append(element->properties, last, attribute);
        attribute->children = attribute->last = MakeText(doc.get(), *value);
        attribute->last->parent = reinterpret_cast<xmlNodePtr>(attribute);
        return true;
    }

    std::string_view ReadName() {
        const char* const start = at;
        if (Is(isNameStart))
            while (Is(isName)) ++at;
        return {start, at};
    }

    // Reads up to `stop`, which is a quote or "<". nullopt: libxml2 has to read the document.
    std::optional<std::string_view> ReadText(char stop) {
        // Start of the piece not yet copied to `changed`. For "a&amp;b" the pieces "a", "&" and
        // "b" are appended in turn; a text without references is returned as a view of the input,
        // without a copy.
        const char* start = at;
        bool isChanged = false;
        for (;;) {
            while (Is(isText)) ++at;
            if (at == end) return std::nullopt;
            if (*at == stop) break;
            if (*at == '&') {
                if (!isChanged) changed.clear();
                isChanged = true;
                changed.append(start, at);
                if (!ReadReference()) return std::nullopt;
                start = at;
                continue;
            }
            const bool isValue = stop != '<';
            // XML forbids "<" in a value and turns tabs and newlines there into spaces, so such
            // values are left to libxml2. In element text "]>" is refused, which includes the
            // forbidden "]]>". Reading `at[-1]` stays within the text, because a start tag comes
            // before it.
            const bool isForbidden = isValue ? *at == '<' || Is(isBlank) : *at == '>' && at[-1] == ']';
            if (isForbidden || !SkipCharacter()) return std::nullopt;
        }
        if (!isChanged) return std::string_view(start, at);
        // This view points into `changed` and lasts until the next text with a reference, so
        // callers must use it before they read on.
        return changed.append(start, at);
    }

    bool ReadReference() {
        constexpr std::pair<std::string_view, char> known[] = {
            {"&amp;", '&'},   {"&lt;", '<'},   {"&gt;", '>'}, {"&quot;", '"'},
            {"&apos;", '\''}, {"&#10;", '\n'}, {"&#9;", '\t'}};
        // Other references, such as "&#65;" or entities of a document type, match nothing here and
        // are left to libxml2.
        for (const auto& [name, character] : known)
            if (Consume(name)) return changed += character, true;
        return false;
    }

    // Skips one character. False: the text has ended, or the character is left to libxml2, such as an invalid
    // one or a carriage return.
    bool SkipCharacter() {
        if (at == end) return false;
        // Gives 0 behind the end, which is no continuation byte, so a sequence that is cut off
        // fails without a read past the text.
        const auto byte = [&](int i) { return i < end - at ? static_cast<uint8_t>(at[i]) : 0u; };
        const unsigned first = byte(0);
        if (first < 0x80) {
            if (first < ' ' && !Is(isBlank)) return false;
            ++at;
            return true;
        }
        // Length 0 stands for lead bytes that are not handled: stray continuation bytes, 0xC0 and
        // 0xC1, and sequences of four bytes.
        const int length = first >= 0xC2 && first < 0xE0 ? 2 : first >= 0xE0 && first < 0xF0 ? 3 : 0;
        for (int i = 1; i < length; ++i)
            if ((byte(i) & 0xC0) != 0x80) return false;
        // Refuses three-byte forms of characters below U+0800, the surrogates from U+D800 to
        // U+DFFF, and U+FFFE and U+FFFF. E2 82 AC, the euro sign, passes.
        const bool isTooShort = first == 0xE0 && byte(1) < 0xA0, isHalf = first == 0xED && byte(1) >= 0xA0,
                   isNone = first == 0xEF && byte(1) == 0xBF && byte(2) >= 0xBE;
        at += length;
        return length && !isTooShort && !isHalf && !isNone;
    }

    static void AppendTo(xmlNodePtr above, xmlNodePtr node) {
        node->parent = above;
        Append(above->children, above->last, node);
    }

    const xmlChar* Intern(std::string_view name) {
        // Needs a name that is not empty. For "id" the place is (2 * 7 + 105 * 3 + 100) % 64 = 45.
        // A name with the same place replaces the old entry, which costs another InternName later
        // but changes no result.
        const size_t place =
            (name.size() * 7 + static_cast<uint8_t>(name.front()) * 3 + static_cast<uint8_t>(name.back())) %
            names.size();
        const xmlChar*& kept = names[place];
        if (kept && Equals(kept, name)) return kept;
        const Lock lock;
        return kept = InternName(doc.get(), name);
    }

    const char* at;
    const char* const end;
    std::unique_ptr<xmlDoc, Free> doc;
    xmlNodePtr parent;
    int depth = 0;
    std::string changed;                     // the current text with "&amp;" and the like replaced
    std::array<const xmlChar*, 64> names{};  // a cache for names of the document's table
};

}  // namespace

xmlDocPtr ReadPlainDocument(std::string_view text) { return PlainReader(text).Read(); }

}  // namespace TmsXml::Detail
