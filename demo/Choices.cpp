/*
 * Builds the choices that the demo's controls offer and converts between a selected row and its
 * name. Swatches and zooms are made as XML rows, outline styles as a list of pictures. A name
 * serves both as the value of a choice and as part of the identifier of its icon and tooltip, so
 * changing one in the tables affects all three. ToRow and ToName are inverses: "dashed" becomes an
 * itemData row and is read back as "dashed".
 */
#include "demo/Choices.h"

#include <set>

#include "demo/Texts.h"

namespace Choices {
namespace {

constexpr const wchar_t* colors[] = {L"none",    L"#FFFFFF", L"#C8CDD2", L"#20303F", L"#D9534F", L"#F0A03C",
                                     L"#F6D55C", L"#7CB95B", L"#3DAEA0", L"#8FC7F0", L"#3B78C2", L"#8A64B8"};
constexpr const wchar_t* outlineStyles[] = {L"solid", L"dashed", L"dotted"};
constexpr int zooms[] = {10, 25, 50, 75, 100, 150, 200, 400, 800};

WXmlNode Parse(const Str& xml) {
    WXmlDoc document;
    document.LoadFromString(xml);
    return document.GetRootNode();
}

}  // namespace

WXmlNode GetSwatches(const wchar_t* use) {
    // `list` is a node inside `rows`, so the children added to it are part of what is returned.
    const WXmlNode rows = Parse(L"<items><container/></items>"), list = rows.GetNode(L"container");
    for (const wchar_t* const name : colors) {
        // Drops the "#": "#D9534F" gives "demo-color-D9534F", while "none" gives
        // "demo-color-none".
        const Str icon = Str(L"demo-color-") + (*name == L'#' ? name + 1 : name);
        const WXmlNode row = list.CreateChild(L"itemData");
        row.Attribute(L"@guid").SetString(name);
        row.Attribute(L"@icon").SetString(L"guid://" + icon);
        row.Attribute(L"@image").SetString(L"guid://" + icon);
        row.Attribute(L"@tooltip").SetString(L"/TH=" + Translated(use) + L": " + Translated(icon.c_str()));
    }
    return rows;
}

WXmlNode GetZooms(int current) {
    // The set sorts the factors and drops duplicates: 33 appears between 25 and 50, and 100 adds
    // nothing.
    std::set<int> offered(std::begin(zooms), std::end(zooms));
    if (current > 0) offered.insert(current);
    Str rows;
    for (const int percent : offered)
        rows += Str::Format(L"<itemData guid='%d%%' text='%d%%'/>", percent, percent);
    return Parse(L"<items>" + rows + L"</items>");
}

const WCmnUI_List& GetOutlineStyles() {
    // Built on the first call and then shared, so the tooltips are translated only once.
    static const WCmnUI_List styles = [] {
        WCmnUI_List list;
        for (const wchar_t* const name : outlineStyles) {
            WCmnUI_ListItem item;
            item.SetSize({56, 16});
            const Str icon = Str(L"demo-outline-") + name;
            item.SetIcon(L"guid://" + icon, Framework::IImage::Icon);  // drawn light in dark color schemes
            item.SetTooltipString(Translated(icon.c_str()));
            item.SetDataString(name);
            list.AddItem(item);
        }
        return list;
    }();
    return styles;
}

WXmlNode ToRow(const Str& name) {
    return Parse(name.IsEmpty() ? Str(L"<container/>")
                                : Str::Format(L"<itemData guid='%s' text='%s'/>", name, name));
}
// Finds the itemData whether it is the row itself, as ToRow makes it, or lies inside another
// element.
Str ToName(const WXmlNode& row) {
    return row.GetNode(L"descendant-or-self::itemData").Attribute(L"@guid").GetString();
}
Str ToText(const WXmlNode& row) { return row.Attribute(L"@text").GetString(); }

}  // namespace Choices
