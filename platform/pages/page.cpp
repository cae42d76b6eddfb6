/*
 * Turns HTML into a tree with libxml2 and the tree into a flat list of boxes in page coordinates,
 * which painting, hit tests and page breaks then read. `Layout` has to run before these give
 * results, and again when the width, zoom, colors or host styles change. It starts `LayoutBlock`
 * on the body; that makes a `Flow` for the block's lines and hands it to `LayoutChildren`, which
 * fills it and calls `LayoutBlock` or `LayoutRow` for nested blocks. They all pass on one running
 * `y` by reference and append to the shared `boxes` and `tops`. The boxes point into the tree and
 * hold handles from the font cache, so they depend on both.
 */
#include "platform/pages/page.h"

#include "include/core/SkImage.h"
#include "platform/drawing/shaped-text.h"
#include "platform/drawing/text-breaks.h"
#include "platform/kernel/text.h"
#include "platform/pages/page-view.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"

#include <libxml/HTMLparser.h>
#include <libxml/HTMLtree.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace TmsBrowser {
namespace {

// The view borrows from the node, so it must not outlive the tree. Null content gives an empty
// view.
std::string_view TextOf(const xmlNode* node) {
    return node->content ? reinterpret_cast<const char*>(node->content) : std::string_view();
}
std::wstring Wide(std::string_view text) { return TmsPlatform::FromUtf8(text).ToStdString(); }

// Searches the node, its descendants and its later siblings in document order; null is allowed and
// finds nothing. A test that returns false for every element turns the search into a walk over the
// whole tree, which `Layout` uses to collect style sheets.
xmlNode* FindIn(xmlNode* node, const std::function<bool(xmlNode*)>& test) {
    for (; node; node = node->next) {
        if (node->type == XML_ELEMENT_NODE && test(node)) return node;
        if (xmlNode* const found = FindIn(node->children, test)) return found;
    }
    return nullptr;
}

// `xmlNodeGetContent` joins the text of all descendants in a new buffer that the caller owns,
// hence the copy before `xmlFree`.
std::string WholeText(const xmlNode* element) {
    xmlChar* const content = xmlNodeGetContent(element);
    const std::string text = content ? reinterpret_cast<const char*>(content) : "";
    xmlFree(content);
    return text;
}

// The style of elements before any rule is applied.
struct Standard {
    // `declarations` has the syntax of a `style` attribute, because `StyleOf` passes it to the
    // same `ApplyDeclarations`.
    std::string_view element, declarations;
    PageStyle::Display display;
};
// `StyleOf` searches this by name and takes the first match. An element that is not listed keeps
// what `Inherited` gives it. `br` and `img` need no entry for their special treatment, since
// `LayoutChildren` recognizes them by name.
constexpr Standard standards[] = {
    {"head", "", PageStyle::None},
    {"script", "", PageStyle::None},
    {"style", "", PageStyle::None},
    {"title", "", PageStyle::None},
    {"noscript", "", PageStyle::Block},
    {"html", "", PageStyle::Block},
    {"body", "margin: 8px", PageStyle::Block},
    {"div", "", PageStyle::Block},
    {"section", "", PageStyle::Block},
    {"center", "text-align: center", PageStyle::Block},
    {"p", "margin: 8px 0", PageStyle::Block},
    {"blockquote", "margin: 8px 0 8px 30px", PageStyle::Block},
    {"h1", "font-size: 2em; font-weight: bold; margin: 10px 0", PageStyle::Block},
    {"h2", "font-size: 1.5em; font-weight: bold; margin: 10px 0", PageStyle::Block},
    {"h3", "font-size: 1.17em; font-weight: bold; margin: 9px 0", PageStyle::Block},
    {"h4", "font-weight: bold; margin: 8px 0", PageStyle::Block},
    {"ul", "margin: 8px 0 8px 24px", PageStyle::Block},
    {"ol", "margin: 8px 0 8px 24px", PageStyle::Block},
    {"li", "", PageStyle::ListItem},
    {"pre", "white-space: pre; margin: 8px 0", PageStyle::Block},
    {"hr", "margin: 8px 0", PageStyle::Block},
    {"table", "margin: 4px 0", PageStyle::Block},
    {"tbody", "", PageStyle::Block},
    {"thead", "font-weight: bold", PageStyle::Block},
    {"tr", "", PageStyle::Row},
    {"td", "padding: 2px", PageStyle::Cell},
    {"th", "padding: 2px; font-weight: bold", PageStyle::Cell},
    {"b", "font-weight: bold", PageStyle::Inline},
    {"strong", "font-weight: bold", PageStyle::Inline},
    {"i", "font-style: italic", PageStyle::Inline},
    {"em", "font-style: italic", PageStyle::Inline},
    {"u", "text-decoration: underline", PageStyle::Inline},
    {"small", "font-size: 0.83em", PageStyle::Inline},
    {"big", "font-size: 1.2em", PageStyle::Inline},
};

// Resolves a reference without a scheme: "//host/path", "/path", "?query" or "path".
std::wstring ResolveOnWeb(const std::wstring& page, std::wstring target) {
    // Backslashes count as slashes only in front of the query, so "?x=\" keeps its backslash.
    for (wchar_t& c : target) {
        if (c == L'?') break;
        if (c == L'\\') c = L'/';
    }
    const size_t host = page.find(L':') + 1;
    // This test has to precede the one for a single slash, which would match too. Only the scheme
    // of the page is kept.
    if (target.starts_with(L"//")) return page.substr(0, host) + target;
    const size_t path = std::min(page.find_first_of(L"/?", host + 2), page.size()),
                 query = std::min(page.find(L'?'), page.size());
    // Reading the first character relies on `Resolve`, which returns early for an empty reference.
    if (target[0] == L'/') return page.substr(0, path) + target;
    if (target[0] == L'?') return page.substr(0, query) + target;
    const std::wstring folder = page.substr(0, std::max(page.rfind(L'/', query) + 1, path));
    return folder + (folder.size() == path ? L"/" : L"") + target;
}

}  // namespace

// Arranges words and pictures in lines of one width.
class Page::Flow {
public:
    // `y` refers to the caller's running coordinate, so finishing a line also moves the caller on.
    // A width below 1, as padding in a narrow cell can cause, is raised to 1.
    Flow(Page& page, int left, int width, int& y, PageStyle::Align align)
        : page(page), left(left), width(std::max(width, 1)), y(y), align(align) {}

    // Call this for consecutive pieces of text, even from different elements; they continue on the
    // same line. Words stay in `line` until `Break` moves them to the page.
    void AddText(std::string_view text, const PageStyle& style, xmlNode* element) {
        const HFONT font = page.FontOf(style);
        const std::wstring wide = Wide(text);
        for (size_t i = 0; i < wide.size();) {
            const bool isSpace = std::wstring_view(L" \t\r\n").find(wide[i]) != std::wstring_view::npos;
            // Preserved text is taken a line at a time and never wrapped. For "a\nb" this adds
            // "a", breaks, goes on at index 2 and adds "b" without a break, as no newline follows.
            if (style.keepsSpaces) {
                const size_t end = std::min(wide.find(L'\n', i), wide.size());
                AddWord(ExpandTabs(std::wstring_view(wide).substr(i, end - i)), font, style, element);
                // The height matters only for an empty line, which would otherwise vanish.
                if (end < wide.size()) Break(TmsDrawing::GetFontMetrics(font).GetHeight());
                i = end + 1;
            } else if (isSpace) {
                // Blanks are only noted here and placed by the next word. So a run of them counts
                // as one, even across elements, and those at the start or end of a line take no
                // room.
                wantsSpace = x > 0;
                // If only blanks remain, this is `npos`, which ends the loop.
                i = wide.find_first_not_of(L" \t\r\n", i);
            } else {
                const size_t end = std::min(wide.find_first_of(L" \t\r\n", i), wide.size());
                const std::wstring_view part = std::wstring_view(wide).substr(i, end - i);
                // `AddWord` can start a new line before each piece it gets, so the pieces from
                // `LineWords` determine where a long part may wrap. Their positions are relative
                // to `part`.
                for (TmsDrawing::LineWords words(part); words.Next();)
                    AddWord(std::wstring(part.substr(words.begin, words.end - words.begin)), font, style,
                            element);
                i = end;
            }
        }
    }
    void AddPicture(const SkBitmap& picture, CSize size, xmlNode* element) {
        // The test of `x` lets a picture that is wider than the line stay on an empty line instead
        // of breaking again.
        if (x > 0 && x + size.cx > width) Break(0);
        Box box;
        box.rect = CRect(CPoint(left + x, 0), size);
        box.element = element;
        box.picture = picture;
        x += size.cx;
        // The whole height counts as above the baseline, so the picture stands on it. Its top
        // remains 0 until `Break` knows where the line lies.
        line.push_back({std::move(box), static_cast<int>(size.cy)});
    }
    // Call this where an inline element begins. `Break` then stores the top of the line as the top of the
    // element. Otherwise `GetTop` could not find empty elements, such as <a name="here"></a>.
    void RecordStart(const xmlNode* element) { startingElements.push_back(element); }
    // Ends the line; an empty one is at least as high as `minHeight`.
    void Break(int minHeight) {
        // This must come before `y` moves on, as it stores the top of the line.
        for (const xmlNode* const element : std::exchange(startingElements, {})) page.tops[element] = y;
        // The highest part above the baseline and the deepest part below it may come from
        // different boxes. A word with 12 pixels above and 3 below, next to a picture 40 high,
        // gives 40 and 3: the line is 43 high and the word moves down by 28.
        int ascent = 0, descent = 0;
        for (const auto& [box, above] : line) {
            ascent = std::max(ascent, above);
            descent = std::max(descent, box.rect.Height() - above);
        }
        // Reordering places the boxes anew from `left`, so it has to precede the shift for the
        // alignment.
        ReorderLine();
        // With a width of 100 and 60 used, centered text moves by 20 and right-aligned text by 40.
        // A word wider than the line makes `rest` negative; the `max` below then keeps it at the
        // left edge.
        const int rest = width - x;
        const int indent = align == PageStyle::Center ? rest / 2 : align == PageStyle::Right ? rest : 0;
        for (auto& [box, above] : line) {
            box.rect.OffsetRect(std::max(indent, 0), y + ascent - above);
            page.boxes.push_back(std::move(box));
        }
        // `Break(0)` on an empty line leaves `y` alone, so callers can use it before and after
        // blocks without creating gaps.
        y += std::max(ascent + descent, line.empty() ? minHeight : 0);
        line.clear();
        x = 0;
        wantsSpace = false;
    }

    // `LayoutChildren` reads these to place nested blocks and adds margins and block heights
    // directly to `y`.
    Page& page;
    const int left, width;
    int& y;

private:
    // Replaces tabs by blanks up to the next column that is a multiple of eight.
    std::wstring ExpandTabs(std::wstring_view text) const {
        // Counts the characters already on the line, so that tab stops continue across elements.
        // With "ab" at the start of a line, a tab becomes 8 - 2 = 6 blanks; at column 8 it becomes
        // 8 blanks.
        size_t column = 0;
        for (const auto& [box, above] : line) column += box.text.size();
        std::wstring expanded;
        for (const wchar_t c : text)
            if (c == L'\t')
                expanded.append(8 - (column + expanded.size()) % 8, L' ');
            else
                expanded += c;
        return expanded;
    }
    void AddWord(std::wstring word, HFONT font, const PageStyle& style, xmlNode* element) {
        // An empty line of preserved text ends here; the following `Break` gives it its height.
        if (word.empty()) return;
        // The first word for which a direction is found decides for this line and the later lines
        // of the block, since `Break` does not reset it.
        if (reading == TmsDrawing::Reading::Automatic) reading = TmsDrawing::FindReading(word);
        // A space between two elements belongs to neither, so that a link does not include it.
        if (wantsSpace && !line.empty() && line.back().first.element != element) {
            // Only `x` advances. `ReorderLine` recognizes the gap later by the distance between
            // two boxes.
            x += TmsDrawing::MeasureText(font, L" ");
            wantsSpace = false;
        }
        // Within one element the blank becomes part of the word's box, so underlines and clickable
        // areas have no holes between words.
        if (wantsSpace) word.insert(0, 1, L' ');
        int size = TmsDrawing::MeasureText(font, word);
        // At width 100 with 80 used, a word of 25 starts a new line. It loses its leading blank
        // there and must be measured again. The test of `x` keeps a word that is too long for any
        // line from breaking an empty one.
        if (x > 0 && x + size > width && !style.keepsSpaces) {
            if (wantsSpace) word.erase(0, 1);
            Break(0);
            size = TmsDrawing::MeasureText(font, word);
        }
        wantsSpace = false;
        const TmsDrawing::FontMetrics& metrics = TmsDrawing::GetFontMetrics(font);
        Box box;
        box.rect = CRect(CPoint(left + x, 0), CSize(size, metrics.GetHeight()));
        box.element = element;
        box.text = std::move(word);
        box.font = font;
        box.color = style.color;
        box.isUnderlined = style.isUnderlined;
        x += size;
        line.push_back({std::move(box), metrics.ascent});
    }

    // Reorders the boxes of the line for display, as right-to-left text requires.
    void ReorderLine() {
        // A piece is a box or a gap. `pieces` and `texts` must stay parallel, as the ordered parts
        // refer to both by one index. The pointers lead into `line`, which therefore must not
        // change before the end of the method.
        struct Piece {
            const std::pair<Box, int>* placed;  // null: a gap
            int width;
        };
        std::vector<Piece> pieces;
        std::vector<std::wstring_view> texts;
        int end = left;
        for (const std::pair<Box, int>& placed : line) {
            const Box& box = placed.first;
            if (box.rect.left > end) {
                pieces.push_back({nullptr, box.rect.left - end});
                // The gap joins the ordering as a blank, so it moves along with the words around
                // it.
                texts.push_back(L" ");
            }
            pieces.push_back({&placed, box.rect.Width()});
            // A picture has no text; U+FFFC, the object replacement character, represents it in
            // the ordering.
            texts.push_back(box.text.empty() ? std::wstring_view(L"\uFFFC") : std::wstring_view(box.text));
            end = box.rect.right;
        }
        std::vector<std::pair<Box, int>> ordered;
        int place = left;
        for (const TmsDrawing::OrderedPart& part : TmsDrawing::OrderOnLine(texts, reading)) {
            auto [placed, size] = pieces[part.piece];
            if (placed) {
                // This copies the box, because one word can come back in several parts. Each then
                // gets its share of the text, its own direction and a newly measured width.
                auto& [box, above] = ordered.emplace_back(*placed);
                if (!box.text.empty()) {
                    box.text = box.text.substr(part.begin, part.end - part.begin);
                    box.reading = part.reading;
                    size = TmsDrawing::MeasureText(box.font, box.text);
                }
                box.rect.left = place;
                box.rect.right = place + size;
            }
            place += size;
        }
        // Without any parts the line stays as it was.
        if (!ordered.empty()) line = std::move(ordered);
    }

    const PageStyle::Align align;
    // The direction of the whole block; `Automatic` until a word decides it.
    TmsDrawing::Reading reading = TmsDrawing::Reading::Automatic;
    // The width used so far on the line, relative to `left`.
    int x = 0;
    // A blank was read after the last word but is not placed yet.
    bool wantsSpace = false;
    std::vector<std::pair<Box, int>> line;         // the boxes, each with its height above the baseline
    std::vector<const xmlNode*> startingElements;  // the inline elements that begin on this line
};

// In the body, `address` means the parameter, which has been moved from, and not the member.
Page::Page(std::wstring address, std::string_view html) : address(std::move(address)) {
    // An empty page still gets a body, so that `GetBody` has something to return.
    const std::string_view content = html.empty() ? "<html><body></body></html>" : html;
    const bool hasByteOrderMark = content.starts_with("\xEF\xBB\xBF");
    // If "charset" occurs in the first 1024 bytes, libxml2 gets no encoding and looks for the
    // declaration itself. Otherwise, or with a UTF-8 byte order mark, UTF-8 is imposed.
    const bool namesEncoding = content.substr(0, 1024).find("charset") != std::string_view::npos;
    document =
        htmlReadMemory(content.data(), static_cast<int>(content.size()), nullptr,
                       namesEncoding && !hasByteOrderMark ? nullptr : "UTF-8",
                       HTML_PARSE_RECOVER | HTML_PARSE_NOERROR | HTML_PARSE_NOWARNING | HTML_PARSE_NONET);
}

// The tree owns the nodes that `GetBody`, `FindElement` and `HitTest` return, so they become
// invalid here.
Page::~Page() {
    if (document) xmlFreeDoc(document);
}

xmlNode* Page::GetBody() const {
    if (!document) return nullptr;
    return FindIn(xmlDocGetRootElement(document), [](xmlNode* node) { return IsElement(node, "body"); });
}

// This is written anew from the tree and can differ from the source, for example in the quotes
// around attributes. Null gives an empty string.
std::string Page::GetOuterHtml(const xmlNode* element) const {
    if (!element) return {};
    xmlBuffer* const buffer = xmlBufferCreate();
    htmlNodeDump(buffer, document, const_cast<xmlNode*>(element));
    const std::string html(reinterpret_cast<const char*>(xmlBufferContent(buffer)));
    xmlBufferFree(buffer);
    return html;
}

// An empty reference stays empty, and a fragment keeps the page's path and query. The rest depends
// on whether the page comes from the web or is a file.
std::wstring Page::Resolve(const std::string& reference) const {
    const std::wstring target = Wide(reference), page = WithoutFragment(address);
    if (target.empty()) return target;
    if (target[0] == L'#') return page + target;
    if (IsWeb(page)) return SchemeOf(target).empty() ? ResolveOnWeb(page, target) : target;
    const size_t colon = target.find(L':');
    // A colon counts only before the first slash, question mark or hash, so "a/b:c" is relative
    // while "mailto:x" and "c:\x" are returned unchanged.
    const bool hasScheme = colon != std::wstring::npos && colon < target.find_first_of(L"/\\?#");
    if (hasScheme || target[0] == L'/' || target[0] == L'\\') return target;
    // "C:\docs\a.htm" and "b.htm" give "C:\docs\b.htm". Without a folder in the page's address the
    // reference stays as it is.
    const size_t folder = page.find_last_of(L"/\\");
    return folder == std::wstring::npos ? target : page.substr(0, folder + 1) + target;
}

// Searches the whole tree for an `id` first, so a later `id` wins over an earlier `<a name>`.
xmlNode* Page::FindElement(std::string_view fragment) const {
    if (!document || fragment.empty()) return nullptr;
    xmlNode* const top = xmlDocGetRootElement(document);
    if (xmlNode* const found =
            FindIn(top, [&](xmlNode* node) { return GetAttribute(node, "id") == fragment; }))
        return found;
    return FindIn(
        top, [&](xmlNode* node) { return IsElement(node, "a") && GetAttribute(node, "name") == fragment; });
}

// Layout

PageStyle Page::StyleOf(xmlNode* element, const PageStyle& parent) const {
    // Later steps override earlier ones: inherited values, the standard table, fixed font and link
    // color, the style sheets, and finally the element's own `style` attribute.
    PageStyle style = parent.Inherited();
    const auto name = reinterpret_cast<const char*>(element->name);
    const auto standard = std::ranges::find(standards, std::string_view(name), &Standard::element);
    if (standard != std::end(standards)) {
        style.display = standard->display;
        PageStyleSheet::ApplyDeclarations(standard->declarations, style);
    }
    if (IsElement(element, "code") || IsElement(element, "pre") || IsElement(element, "tt"))
        style.isFixed = true;
    // An `a` that only marks a place has no `href` and looks like ordinary text.
    if (IsElement(element, "a") && xmlHasProp(element, reinterpret_cast<const xmlChar*>("href"))) {
        style.color = linkColor;
        style.isUnderlined = true;
    }
    sheet.Apply(element, style);
    PageStyleSheet::ApplyDeclarations(GetAttribute(element, "style"), style);
    return style;
}

// Fonts are shared by pixel size, weight, slant and pitch. The handles stay valid until the next
// `Layout` clears the cache. At least one pixel is requested, because a height of 0 makes Windows
// choose a default size.
HFONT Page::FontOf(const PageStyle& style) {
    const int size = std::max(Pixels(std::clamp(style.fontSize, 0.0, 1000.0)), 1);
    std::unique_ptr<CFont>& font = fonts[{size, style.isBold, style.isItalic, style.isFixed}];
    if (!font) {
        font = std::make_unique<CFont>();
        // A negative height asks for the size of the characters rather than of the line.
        font->CreateFont(-size, 0, 0, 0, style.isBold ? 700 : 400, style.isItalic, 0, 0, 0, 0, 0, 0, 0,
                         style.isFixed ? L"DejaVu Sans Mono" : L"MS Shell Dlg");
    }
    return *font;
}

void Page::Layout(int width, double newZoom, SkColor text, SkColor link, const std::string& hostStyles) {
    // Boxes hold raw handles from `fonts`, so both have to be cleared together.
    boxes.clear();
    tops.clear();
    fonts.clear();
    background.reset();
    height = 0;
    // `Pixels` uses the zoom, so it must be set before anything is measured.
    zoom = newZoom;
    linkColor = link;
    sheet = {};
    // Host rules go in before those of the page; the order decides between equally specific rules.
    sheet.Add(hostStyles);
    xmlNode* const top = document ? xmlDocGetRootElement(document) : nullptr;
    FindIn(top, [&](xmlNode* node) {
        if (IsElement(node, "style")) sheet.Add(WholeText(node));
        return false;
    });
    xmlNode* const body = GetBody();
    // Without a body the page stays empty and its height 0.
    if (!body) return;
    PageStyle root;
    root.color = text;
    sheet.Apply(top, root);
    const PageStyle style = StyleOf(body, root);
    // As a fallback, a background set on the `html` element serves the whole page.
    background = style.background ? style.background : root.background;
    // The left margin is used on both sides: at zoom 1, a width of 400 and a margin of 8 leave
    // 384.
    const int margin = Pixels(style.marginLeft);
    int y = Pixels(style.marginTop);
    LayoutBlock(body, style, margin, width - 2 * margin, y);
    height = y + Pixels(style.marginBottom);
}

// Moves `y` past the block including its padding. Margins are the caller's task.
void Page::LayoutBlock(xmlNode* element, const PageStyle& style, int left, int width, int& y) {
    const int padding = Pixels(style.padding);
    // The background is added before the content so that it is painted below it. Its rectangle is
    // known only at the end; an index is kept because `boxes` may reallocate meanwhile. The body
    // gets no such box, as `Layout` stores its color in `background`.
    const size_t fill = boxes.size();
    const int top = y;
    const bool isBody = IsElement(element, "body");
    if (style.background && !isBody) {
        Box box;
        box.isFill = true;
        box.color = *style.background;
        boxes.push_back(std::move(box));
    }
    // A given width can narrow the block but not widen it beyond the available room.
    if (style.width) width = std::min(width, Pixels(*style.width));
    y += padding;
    Flow flow(*this, left + padding, width - 2 * padding, y, style.align);
    LayoutChildren(element, style, flow);
    // Puts out the last line, whose words would otherwise never reach `boxes`.
    flow.Break(0);
    y += padding;
    // The height is a minimum: with a top of 10 and a height of 50, `y` ends at 60 or below longer
    // content.
    if (style.height) y = std::max(y, top + Pixels(*style.height));
    if (style.background && !isBody) boxes[fill].rect = {left, top, left + width, y};
}

// Inline children recurse with the same `Flow`, so their text continues on the line. Other
// children end the line and are laid out on their own, after which the text resumes below them.
void Page::LayoutChildren(xmlNode* element, const PageStyle& style, Flow& flow) {
    int number = 0;
    for (xmlNode* node = element->children; node; node = node->next) {
        // The box refers to the element around the text, which is what `HitTest` later returns.
        if (node->type == XML_TEXT_NODE) flow.AddText(TextOf(node), style, element);
        if (node->type != XML_ELEMENT_NODE) continue;
        const PageStyle child = StyleOf(node, style);
        if (child.display == PageStyle::None) continue;
        const int lineHeight = TmsDrawing::GetFontMetrics(FontOf(child)).GetHeight();
        if (IsElement(node, "br")) {
            // After text this just ends the line. On an empty line it adds a line's height, so two
            // in a row leave a blank line.
            flow.Break(lineHeight);
        } else if (IsElement(node, "img")) {
            const std::string wide = GetAttribute(node, "width"), high = GetAttribute(node, "height");
            // The attribute goes before the style; 0 means that the picture's own width applies.
            const double asked = !wide.empty() ? std::atof(wide.c_str()) : child.width.value_or(0);
            const std::wstring source = Resolve(GetAttribute(node, "src"));
            if (!IsFile(source) || IsWeb(address)) continue;  // a page from the web reads no files
            const auto picture = Framework::Resources::LoadPicture(PathOfAddress(source), Pixels(asked));
            if (!picture || picture->width() <= 0) continue;
            // A missing height follows from the proportions: a picture of 200 by 100 with a width
            // of 50 at zoom 2 becomes 100 by 50. The check above excludes a division by zero.
            const double ratio = static_cast<double>(picture->height()) / picture->width();
            const int width = asked > 0 ? Pixels(asked) : Pixels(picture->width());
            const double askedHeight = !high.empty() ? std::atof(high.c_str()) : child.height.value_or(0);
            const int tall =
                askedHeight > 0 ? Pixels(askedHeight) : static_cast<int>(std::lround(width * ratio));
            flow.AddPicture(*picture, {width, tall}, node);
        } else if (child.display == PageStyle::Inline) {
            flow.RecordStart(node);
            LayoutChildren(node, child, flow);
        } else {
            flow.Break(0);
            // Margins of neighbors add up: two paragraphs with 8 each are 16 apart. `tops` is set
            // after the margin, at the visible edge.
            flow.y += Pixels(child.marginTop);
            tops[node] = flow.y;
            const int indent = Pixels(child.marginLeft);
            if (IsElement(node, "hr")) {
                Box box;
                box.isFill = true;
                box.color = SkColorSetA(child.color, 96);
                // The line stays at least one pixel thick, even at a zoom where `Pixels(1)` is 0.
                box.rect = {flow.left, flow.y, flow.left + flow.width, flow.y + std::max(Pixels(1), 1)};
                boxes.push_back(std::move(box));
                flow.y += Pixels(1);
            } else if (child.display == PageStyle::Row) {
                LayoutRow(node, child, flow.left, flow.width, flow.y);
            } else {
                // Hidden items were skipped above, so they leave no gap in the numbering.
                ++number;
                if (child.display == PageStyle::ListItem && child.hasMarker) {
                    Box box;
                    box.text = IsElement(element, "ol") ? std::to_wstring(number) + L"." : L"\u2022";
                    box.font = FontOf(child);
                    box.color = child.color;
                    const int size = TmsDrawing::MeasureText(box.font, box.text);
                    // The marker hangs in the margin to the left of the item: with the item at 32
                    // and a bullet 5 wide, it starts at 21 at zoom 1. It has no element, so
                    // `HitTest` ignores it.
                    box.rect = CRect(CPoint(flow.left - size - Pixels(6), flow.y), CSize(size, lineHeight));
                    boxes.push_back(std::move(box));
                }
                LayoutBlock(node, child, flow.left + indent, flow.width - indent, flow.y);
            }
            flow.y += Pixels(child.marginBottom);
        }
    }
}

// Cells without a width of their own share the rest of the row.
void Page::LayoutRow(xmlNode* row, const PageStyle& style, int left, int width, int& y) {
    std::vector<std::pair<xmlNode*, PageStyle>> cells;
    int fixed = 0, open = 0;
    for (xmlNode* node = row->children; node; node = node->next) {
        if (node->type != XML_ELEMENT_NODE) continue;
        PageStyle cell = StyleOf(node, style);
        // A width in percent is ignored here; such a cell keeps the width of its style, if any, or
        // shares the rest.
        if (const std::string given = GetAttribute(node, "width"); !given.empty() && !given.ends_with('%'))
            cell.width = std::atof(given.c_str());
        if (cell.display == PageStyle::None) continue;
        cell.width ? fixed += Pixels(*cell.width) : ++open;
        cells.emplace_back(node, cell);
    }
    // In a row of 300 with one cell of 100, two open cells get 100 each. If the fixed cells use up
    // the row, open ones still get 1 pixel.
    const int share = open ? std::max((width - fixed) / open, 1) : 0;
    int bottom = y, x = left;
    for (const auto& [node, cell] : cells) {
        const int size = cell.width ? Pixels(*cell.width) : share;
        // Each cell starts at the top of the row with its own copy of `y`; the lowest end becomes
        // the end of the row.
        int end = y;
        LayoutBlock(node, cell, x, size, end);
        bottom = std::max(bottom, end);
        x += size;
    }
    y = bottom;
}

// Painting and hits

void Page::Paint(SkCanvas& canvas, int scroll, int visibleHeight) const {
    // Boxes come in painting order, so backgrounds precede their content. Those entirely outside
    // the visible part are skipped.
    for (const Box& box : boxes) {
        if (box.rect.bottom <= scroll || box.rect.top >= scroll + visibleHeight) continue;
        const CRect rect = box.rect - CPoint(0, scroll);
        const SkRect place =
            SkRect::MakeLTRB(static_cast<float>(rect.left), static_cast<float>(rect.top),
                             static_cast<float>(rect.right), static_cast<float>(rect.bottom));
        SkPaint paint;
        paint.setColor(box.color);
        if (box.isFill) {
            canvas.drawRect(place, paint);
        } else if (!box.picture.empty()) {
            canvas.drawImageRect(box.picture.asImage(), place, SkSamplingOptions(SkFilterMode::kLinear));
        } else {
            const TmsDrawing::FontMetrics& metrics = TmsDrawing::GetFontMetrics(box.font);
            // The underline below is one pixel thick and starts two pixels under this baseline.
            const float baseline = place.top() + static_cast<float>(metrics.ascent);
            TmsDrawing::DrawTextRun(&canvas, box.font, box.text, place.left(), baseline, box.color,
                                    box.reading);
            if (box.isUnderlined)
                canvas.drawRect(SkRect::MakeLTRB(place.left(), baseline + 2, place.right(), baseline + 3),
                                paint);
        }
    }
}

// Takes page coordinates, so the caller adds the scroll position. Going backwards finds what was
// painted last, and boxes without an element are passed over.
xmlNode* Page::HitTest(CPoint point) const {
    for (auto box = boxes.rbegin(); box != boxes.rend(); ++box)
        if (box->element && box->rect.PtInRect(point)) return box->element;
    return nullptr;
}

// The element itself counts as well. An `a` without a target is passed over in favor of links
// further out.
xmlNode* Page::LinkOf(xmlNode* element) {
    while (element && !(IsElement(element, "a") && !GetAttribute(element, "href").empty()))
        element = element->parent;
    return element;
}

int Page::FindPageBreak(int top, int pageHeight) const {
    int cut = top + pageHeight;
    // Moving the cut up can make it run through another box, so this repeats until nothing
    // changes. With a page height of 100, a box from 90 to 110 moves the cut to 90; one from 80 to
    // 95 then moves it to 80. Boxes that begin at `top` are ignored, so one higher than the page
    // is cut and the result still lies below `top`.
    for (int last = 0; last != cut;) {
        last = cut;
        for (const Box& box : boxes)
            if (!box.isFill && box.rect.top > top && box.rect.top < cut && box.rect.bottom > cut)
                cut = box.rect.top;
    }
    return cut;
}

// The first box inside the element decides, found by climbing from each box to its ancestors.
// `tops` helps only if there is none.
int Page::GetTop(const xmlNode* element) const {
    for (const Box& box : boxes)
        for (const xmlNode* node = box.element; node; node = node->parent)
            if (node == element) return box.rect.top;
    const auto place = tops.find(element);
    return place == tops.end() ? -1 : place->second;
}

}  // namespace TmsBrowser
