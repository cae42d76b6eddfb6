#include "demo/Choices.h"

namespace Choices {
namespace {

constexpr const wchar_t* colors[][2] = {
    {L"none", L"None"},    {L"#FFFFFF", L"White"},  {L"#C8CDD2", L"Grey"},   {L"#20303F", L"Ink"},
    {L"#D9534F", L"Red"},  {L"#F0A03C", L"Orange"}, {L"#F6D55C", L"Yellow"}, {L"#7CB95B", L"Green"},
    {L"#3DAEA0", L"Teal"}, {L"#8FC7F0", L"Sky"},    {L"#3B78C2", L"Blue"},   {L"#8A64B8", L"Violet"},
};
constexpr const wchar_t* outlineStyles[][2] = {
    {L"solid", L"Solid"}, {L"dashed", L"Dashed"}, {L"dotted", L"Dotted"}};
constexpr int zooms[] = {10, 25, 50, 75, 100, 150, 200, 400, 800};

WXmlNode Parse(const Str& xml) {
    WXmlDoc document;
    document.LoadFromString(xml);
    return document.GetRootNode();
}

}  // namespace

WXmlNode GetSwatches(const wchar_t* use) {
    Str rows;
    for (const auto& [name, caption] : colors) {
        const wchar_t* const icon = *name == L'#' ? name + 1 : name;
        rows += Str::Format(
            L"<itemData guid='%s' icon='guid://demo-color-%s' image='guid://demo-color-%s' "
            L"tooltip='/TH=%s: %s'/>",
            name, icon, icon, use, caption);
    }
    return Parse(L"<items><container>" + rows + L"</container></items>");
}

WXmlNode GetZooms() {
    Str rows;
    for (const int percent : zooms)
        rows += Str::Format(L"<itemData guid='%d%%' text='%d%%'/>", percent, percent);
    return Parse(L"<items>" + rows + L"</items>");
}

const WCmnUI_List& GetOutlineStyles() {
    static const WCmnUI_List styles = [] {
        WCmnUI_List list;
        for (const auto& [name, caption] : outlineStyles) {
            WCmnUI_ListItem item;
            item.SetSize({56, 16});
            item.SetIcon(Str(L"guid://demo-outline-") + name,
                         Framework::IImage::Icon);  // light on dark ground
            item.SetTooltipString(caption);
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
Str ToName(const WXmlNode& row) {
    return row.GetNode(L"descendant-or-self::itemData").Attribute(L"@guid").GetString();
}
Str ToText(const WXmlNode& row) { return row.Attribute(L"@text").GetString(); }

}  // namespace Choices
