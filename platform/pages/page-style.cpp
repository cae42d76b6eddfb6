/*
 * Turns CSS text into rules sorted by weight and writes the declarations of matching rules into a
 * PageStyle for a libxml2 element. Add splits a style sheet into selectors and raw declaration
 * text and may be called repeatedly, since the rules accumulate in one sorted list. Apply walks
 * that list from light to heavy, so a heavier or later rule overwrites what earlier ones set.
 * Declaration text is parsed only when applied, because relative lengths need the font size held
 * by the target style at that moment.
 */
#include "platform/pages/page-style.h"

#include <algorithm>
#include <charconv>

namespace TmsBrowser {
namespace {

std::string_view Trim(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r\n\f");
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(" \t\r\n\f") - first + 1);
}
std::string Lower(std::string_view text) {
    std::string result(text);
    for (char& c : result)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
    return result;
}

// Passes each trimmed, non-empty piece to the callback, so doubled separators and a trailing one
// yield nothing. The pieces are views into the text, which must outlive their use.
template <class F>
void ForEachPart(std::string_view text, char separator, F&& use) {
    // When no separator is left, end becomes text.size() and start then passes it, which ends the
    // loop.
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(separator, start), text.size());
        if (const std::string_view part = Trim(text.substr(start, end - start)); !part.empty()) use(part);
        start = end + 1;
    }
}

// Gives a length in pixels, or nothing if the text has no leading number or an unhandled unit. At
// 96 pixels and 72 points to the inch, "12pt" becomes 16. Percentages are taken of em, which suits
// font sizes but not box widths.
std::optional<double> ParseLength(std::string_view text, double em) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc()) return {};
    const std::string_view unit = text.substr(static_cast<size_t>(end - text.data()));
    if (unit == "pt") return number * 96 / 72;
    if (unit == "em" || unit == "rem") return number * em;
    if (unit == "%") return number * em / 100;
    return unit.empty() || unit == "px" ? std::optional(number) : std::nullopt;
}

std::optional<SkColor> ParseColor(std::string_view text) {
    constexpr std::pair<std::string_view, SkColor> names[] = {
        {"black", 0xFF000000}, {"white", 0xFFFFFFFF},  {"red", 0xFFFF0000},    {"green", 0xFF008000},
        {"blue", 0xFF0000FF},  {"gray", 0xFF808080},   {"grey", 0xFF808080},   {"silver", 0xFFC0C0C0},
        {"navy", 0xFF000080},  {"maroon", 0xFF800000}, {"orange", 0xFFFFA500}, {"yellow", 0xFFFFFF00}};
    if (text.starts_with('#')) {
        unsigned value = 0;
        std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
        if (text.size() == 7) return 0xFF000000 | value;
        if (text.size() != 4) return {};
        // Doubles each digit of the short form: "#abc" reads as 0xABC, and 0xA * 0x110000 gives
        // 0xAA0000, 0xB * 0x1100 gives 0xBB00 and 0xC * 0x11 gives 0xCC, together 0xFFAABBCC.
        return 0xFF000000 | (value >> 8) * 0x110000 | (value >> 4 & 15) * 0x1100 | (value & 15) * 0x11;
    }
    // The prefix test lets "rgba(" in as well; its fourth number is not read, so the colour stays
    // opaque.
    if (text.starts_with("rgb")) {
        unsigned parts[3] = {};
        size_t at = text.find('(');
        for (unsigned& part : parts) {
            // Without a bracket, at is npos, this search fails too and the result is empty.
            // Searching for the next digit skips commas and spaces alike.
            at = text.find_first_of("0123456789", at);
            if (at == std::string_view::npos) return {};
            const char* const end = std::from_chars(text.data() + at, text.data() + text.size(), part).ptr;
            at = static_cast<size_t>(end - text.data());
        }
        return SkColorSetRGB(std::min(parts[0], 255u), std::min(parts[1], 255u), std::min(parts[2], 255u));
    }
    const auto found = std::ranges::find(names, text, &std::pair<std::string_view, SkColor>::first);
    return found == std::end(names) ? std::nullopt : std::optional(found->second);
}

// Expands the shorthand in CSS order: top, right, bottom, left. With "1px 2px 3px" the top is 1,
// the bottom 3 and the left falls back to the right value, 2. The right margin itself is not
// stored. Words such as "auto" count as 0 so that later values keep their positions.
void ApplyMargins(std::string_view text, PageStyle& style) {
    std::vector<double> values;
    ForEachPart(text, ' ', [&](std::string_view part) {
        values.push_back(ParseLength(part, style.fontSize).value_or(0));
    });
    if (values.empty()) return;
    style.marginTop = values[0];
    style.marginBottom = values.size() > 2 ? values[2] : values[0];
    style.marginLeft = values.size() > 3 ? values[3] : values.size() > 1 ? values[1] : values[0];
}

// Expects name and value already trimmed and in lower case, as ApplyDeclarations passes them.
// Unlisted properties are ignored.
void ApplyDeclaration(std::string_view name, std::string_view value, PageStyle& style) {
    // Leaves the target as it was when the value cannot be parsed. For font-size the target is
    // also the em base, so "2em" on an inherited 16 gives 32.
    const auto length = [&](double& target) {
        if (const auto parsed = ParseLength(value, style.fontSize)) target = *parsed;
    };
    if (name == "display") {
        if (value == "none")
            style.display = PageStyle::None;
        else if (value == "inline" || value == "inline-block")
            style.display = PageStyle::Inline;
        else if (value == "block")
            style.display = PageStyle::Block;
    } else if (name == "color") {
        style.color = ParseColor(value).value_or(style.color);
    } else if (name == "background" || name == "background-color") {
        if (const auto color = ParseColor(value)) style.background = color;
    } else if (name == "font") {
        ForEachPart(value, ' ', [&](std::string_view part) {
            if (part == "bold")
                style.isBold = true;
            else if (part == "italic")
                style.isItalic = true;
            else if (const auto size = ParseLength(part.substr(0, part.find('/')), style.fontSize))
                style.fontSize = *size;
        });
    } else if (name == "font-size") {
        length(style.fontSize);
    } else if (name == "font-weight") {
        style.isBold =
            value == "bold" || value == "bolder" || (!value.empty() && value[0] >= '6' && value[0] <= '9');
    } else if (name == "font-style") {
        style.isItalic = value == "italic" || value == "oblique";
    } else if (name == "text-decoration") {
        style.isUnderlined = value.find("underline") != std::string_view::npos;
    } else if (name == "text-align") {
        style.align = value == "center"  ? PageStyle::Center
                      : value == "right" ? PageStyle::Right
                                         : PageStyle::Left;
    } else if (name == "white-space") {
        style.keepsSpaces = value.starts_with("pre");
    } else if (name == "margin") {
        ApplyMargins(value, style);
    } else if (name == "margin-top") {
        length(style.marginTop);
    } else if (name == "margin-bottom") {
        length(style.marginBottom);
    } else if (name == "margin-left") {
        length(style.marginLeft);
    } else if (name == "padding") {
        length(style.padding);
    } else if (name == "width") {
        // A percentage would be resolved against the font size here, so it is passed over and the
        // earlier width stays. Other unparsable values, such as "auto", clear the width.
        if (!value.ends_with('%')) style.width = ParseLength(value, style.fontSize);
    } else if (name == "height") {
        if (!value.ends_with('%')) style.height = ParseLength(value, style.fontSize);
    } else if (name == "list-style" || name == "list-style-type") {
        style.hasMarker = value != "none";
    }
}

}  // namespace

// Returns an empty string for a missing attribute, so callers cannot tell it from an empty one.
// xmlGetProp hands over an allocated copy, which has to be released after it is copied into the
// result.
std::string GetAttribute(const xmlNode* element, const char* name) {
    xmlChar* const value = xmlGetProp(const_cast<xmlNode*>(element), reinterpret_cast<const xmlChar*>(name));
    const std::string result = value ? reinterpret_cast<const char*>(value) : "";
    xmlFree(value);
    return result;
}

bool IsElement(const xmlNode* node, std::string_view name) {
    return node && node->type == XML_ELEMENT_NODE && name == reinterpret_cast<const char*>(node->name);
}

// Builds the starting style for a child element. Only the properties copied here pass down;
// display, background, margins, padding and size begin at their defaults.
PageStyle PageStyle::Inherited() const {
    PageStyle child;
    child.color = color;
    child.fontSize = fontSize;
    child.isBold = isBold, child.isItalic = isItalic, child.isUnderlined = isUnderlined;
    child.isFixed = isFixed, child.keepsSpaces = keepsSpaces;
    child.align = align;
    child.hasMarker = hasMarker;
    return child;
}

void PageStyleSheet::ApplyDeclarations(std::string_view text, PageStyle& style) {
    ForEachPart(text, ';', [&](std::string_view declaration) {
        // Only the first colon separates name from value, so a value may contain more of them.
        const size_t colon = declaration.find(':');
        if (colon == std::string_view::npos) return;
        std::string value = Lower(Trim(declaration.substr(colon + 1)));
        // Drops a suffix such as "!important": the value is kept, but it gains no priority over
        // other rules.
        if (const size_t mark = value.find('!'); mark != std::string::npos)
            value = Trim(std::string_view(value).substr(0, mark));
        ApplyDeclaration(Lower(Trim(declaration.substr(0, colon))), value, style);
    });
}

void PageStyleSheet::Add(std::string_view given) {
    std::string text(given);
    for (size_t start; (start = text.find("/*")) != std::string::npos;) {
        const size_t end = text.find("*/", start + 2);
        // An unclosed comment removes the rest of the text.
        text.erase(start, end == std::string::npos ? std::string::npos : end + 2 - start);
    }
    for (size_t at = 0;;) {
        at = text.find_first_not_of(" \t\r\n\f", at);
        if (at == std::string::npos) break;
        if (text[at] == '@') {  // skips at-rules, which end with a semicolon or a block in braces
            at = text.find_first_of(";{", at);
            // Depth stays 0 at a semicolon, which ends the rule at once. At an opening brace it
            // counts nested blocks, so "@media x { p { } }" is skipped up to its outer closing
            // brace.
            for (int depth = 0; at != std::string::npos; at = text.find_first_of("{}", at + 1)) {
                depth += text[at] == '{' ? 1 : text[at] == '}' ? -1 : 0;
                if (!depth) break;
            }
            // Steps past the closing character; if none was found, the rest of the sheet is
            // dropped.
            if (at++ == std::string::npos) break;
            continue;
        }
        const size_t open = text.find('{', at), close = text.find('}', open);
        if (open == std::string::npos || close == std::string::npos) break;
        const std::string_view selectors = Trim(std::string_view(text).substr(at, open - at));
        const std::string declarations(Trim(std::string_view(text).substr(open + 1, close - open - 1)));
        at = close + 1;
        // Each selector in a comma list becomes a rule of its own with its own weight, so an
        // unsupported one is dropped without affecting its neighbours.
        ForEachPart(selectors, ',', [&](std::string_view selector) {
            Rule rule;
            rule.declarations = declarations;
            bool isKnown = true;
            ForEachPart(selector, ' ', [&](std::string_view name) {
                // The child combinator is ignored, so "ul > li" matches like "ul li", at any
                // depth.
                if (name == ">") return;
                Part part;
                for (size_t i = 0; i < name.size();) {
                    // Searching from i + 1 keeps the leading mark with its piece and guarantees
                    // progress. "td.note" splits into "td" and ".note", with weight 1 + 10 = 11.
                    const size_t end = std::min(name.find_first_of(".#:[", i + 1), name.size());
                    const std::string_view piece = name.substr(i, end - i);
                    if (piece[0] == '.')
                        part.classes.emplace_back(piece.substr(1)), rule.weight += 10;
                    else if (piece[0] == '#')
                        part.id = piece.substr(1), rule.weight += 100;
                    else if (piece[0] == ':')
                        isKnown = isKnown && piece == ":link";
                    else if (piece[0] == '[')
                        isKnown = false;
                    else if (piece != "*")
                        part.element = Lower(piece), rule.weight += 1;
                    i = end;
                }
                rule.parts.push_back(std::move(part));
            });
            if (!isKnown || rule.parts.empty()) return;
            // upper_bound places the new rule after those of equal weight, so the later one in the
            // source is applied last and wins.
            const auto after = std::ranges::upper_bound(rules, rule.weight, {}, &Rule::weight);
            rules.insert(after, std::move(rule));
        });
    }
}

bool PageStyleSheet::Matches(const Part& part, const xmlNode* element) {
    if (element->type != XML_ELEMENT_NODE) return false;
    if (!part.element.empty() && !IsElement(element, part.element)) return false;
    if (!part.id.empty() && GetAttribute(element, "id") != part.id) return false;
    if (part.classes.empty()) return true;
    // The spaces around both strings make whole names match: "note" is found in "big note" but not
    // in "notes".
    const std::string own = " " + GetAttribute(element, "class") + " ";
    return std::ranges::all_of(part.classes, [&](const std::string& name) {
        return own.find(" " + name + " ") != std::string::npos;
    });
}

// Tests the last part on the element itself, then looks for the remaining parts from right to left
// among its ancestors. Needs at least one part, which Add ensures.
bool PageStyleSheet::Matches(const Rule& rule, const xmlNode* element) {
    if (!Matches(rule.parts.back(), element)) return false;
    size_t left = rule.parts.size() - 1;
    // Taking the nearest fitting ancestor each time is enough, since ancestors may be skipped and
    // a nearer match leaves the most ancestors for the remaining parts. The document node above
    // the root fails the element type test.
    for (const xmlNode* above = element->parent; left && above; above = above->parent)
        if (Matches(rule.parts[left - 1], above)) --left;
    return left == 0;
}

void PageStyleSheet::Apply(const xmlNode* element, PageStyle& style) const {
    for (const Rule& rule : rules)
        if (Matches(rule, element)) ApplyDeclarations(rule.declarations, style);
}

}  // namespace TmsBrowser
