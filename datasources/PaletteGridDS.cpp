#include "datasources/PaletteGridDS.h"

#include "platform/bindery/provider.h"
#include "platform/resources.h"

using Framework::TextParser;
using Str = TmsStringT<wchar_t>;

namespace {

DataSourceFactory<WPaletteGridDS> paletteGridDSFactory(L"frame");

Str TextOf(const WXmlNode& entry, const wchar_t* attribute) {
    return TextParser::ReplaceSlashes(entry.Attribute(attribute).GetString());
}

}  // namespace

void WResizedIcon::Draw(const Framework::DCXCDC& dc, const DrawParams& params) {
    DrawParams sane = params;
    if (!SanitizeDrawParams(dc, sane, 7) || !inner) return;
    if (sane.metrics)
        inner->Draw(dc, sane.bounds, *sane.metrics, sane.placement, sane.effect);
    else
        inner->Draw(dc, sane.bounds, sane.effect);
}

void WPaletteGridDS::FillDataSourceMap() {
    RegisterStringProperty<&WPaletteGridDS::GetHeader>(L"Header");
    RegisterStringProperty<&WPaletteGridDS::GetDescription>(L"Description");
    RegisterProperty<&WPaletteGridDS::GetIcon>(L"Icon");
}

void WPaletteGridDS::BuildItem(XmlItem item, TmsUtils::comlike_ptr<Framework::IImage> image) {
    entry = item.GetNode().Clone(true);
    UpdateListeners(L"Header");
    UpdateListeners(L"Description");
    icon = TmsUtils::comlike_ptr<Framework::IImage>::Attach(new WResizedIcon(image));
    UpdateListeners(L"Icon");
}

Str WPaletteGridDS::GetHeader() {
    for (const wchar_t* attribute : {L"@tooltip", L"@text"}) {
        const Str text = TextOf(entry, attribute);
        Str part;
        if (!text.IsEmpty() &&
            (TextParser::GetTipHeaderText(text, part) || TextParser::GetCaptionText(text, part)))
            return part;
    }
    return {};
}

Str WPaletteGridDS::GetDescription() {
    Str part;
    if (const Str tooltip = TextOf(entry, L"@tooltip");
        !tooltip.IsEmpty() && TextParser::GetTipText(tooltip, part))
        return part;
    const Str text = TextOf(entry, L"@text");
    return TextParser::GetTipText(text, part) ? part : text;
}

WCmnUI_ListItem WPaletteGridDS::GetIcon() {
    WCmnUI_ListItem item;
    item.SetImage(icon.get());
    return item;
}
