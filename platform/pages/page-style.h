#pragma once
// Style sheets of pages without scripts. Rules can select elements by name, class, id and ancestors ("div
// .note"), and set the properties that texts need.

#include <libxml/tree.h>

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "include/core/SkColor.h"

namespace TmsBrowser {

// Lengths are in pixels at 96 dpi.
struct PageStyle {
    enum Display { Inline, Block, ListItem, Row, Cell, None };
    enum Align { Left, Center, Right };

    Display display = Inline;
    SkColor color = SK_ColorBLACK;
    std::optional<SkColor> background;  // child elements do not inherit it
    double fontSize = 14;
    bool isBold = false, isItalic = false, isUnderlined = false, isFixed = false, keepsSpaces = false;
    Align align = Left;
    double marginTop = 0, marginBottom = 0, marginLeft = 0, padding = 0;
    std::optional<double> width, height;
    bool hasMarker = true;  // whether a list item has a bullet or number

    PageStyle Inherited() const;  // the style that child elements start with
};

class PageStyleSheet {
public:
    void Add(std::string_view text);  // later rules override equally specific earlier ones
    void Apply(const xmlNode* element, PageStyle& style) const;
    static void ApplyDeclarations(std::string_view text, PageStyle& style);

private:
    struct Part {
        std::string element, id;
        std::vector<std::string> classes;
    };
    struct Rule {
        std::vector<Part> parts;  // the last part is for the element itself, the others are for its ancestors
        int weight = 0;
        std::string declarations;
    };
    static bool Matches(const Part& part, const xmlNode* element);
    static bool Matches(const Rule& rule, const xmlNode* element);

    std::vector<Rule> rules;  // sorted by weight
};

std::string GetAttribute(const xmlNode* element, const char* name);
bool IsElement(const xmlNode* node, std::string_view name);

}  // namespace TmsBrowser
