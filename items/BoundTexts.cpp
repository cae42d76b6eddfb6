/*
 * Reads two bound texts and stores only the non-empty ones, so the properties keep their present
 * text where a bind yields nothing.
 */
#include "items/BoundTexts.h"

#include "binding/ReadBind.h"
#include "uiconfig/GlobalItemProperties.h"

void ReadBoundTexts(WCmnUI_GlobalItemProperties& item) {
    using Str = TmsStringT<wchar_t>;
    const auto read = [&](const wchar_t* name) {
        // A missing attribute or a bind of another type gives null, and the text stays empty.
        auto* const bind =
            item.HasAttribute(name) ? dynamic_cast<Framework::IDataBind<Str>*>(item.GetBind(name)) : nullptr;
        Str text;
        if (bind)
            Framework::CallAndLogFault(item.GetType() + L" " + item.GetGuid().GetString(),
                                       [&] { bind->Read(text); });
        return text;
    };
    if (const Str caption = read(L"caption"); !caption.IsEmpty()) item.SetCaption(caption);
    if (const Str toolTip = read(L"toolTip"); !toolTip.IsEmpty()) item.NormalizeTipMarkup(toolTip);
}
