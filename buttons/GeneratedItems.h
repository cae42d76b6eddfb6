#pragma once

#include "items/Guid.h"
#include "platform/xml.h"

class IDataContext;

// The parts of the text of an entry. Without a caption of its own the whole text is the caption.
struct GeneratedEntryText {
    using Str = TmsStringT<wchar_t>;
    explicit GeneratedEntryText(const Str& text, const Str& defaultTooltip = {});

    Str caption, tooltip, tooltipGuid, newForVersion;
};

// What an entry gets when its element doesn't say.
struct GeneratedEntryDefaults {
    IDataContext* context = nullptr;
    TmsStringT<wchar_t> owner;     // the item that generates
    TmsStringT<wchar_t> category;  // the item whose commands the entry shares
    TmsStringT<wchar_t> tooltip;
    TmsStringT<wchar_t> newForVersion;
    const wchar_t* check = L"";
    const wchar_t* radio = L"";
    const wchar_t* enable = L"";
};

// The item for an "itemData" element: the existing one that it names, a dynamic button, or a dynamic menu
// when it has entries of its own. Empty: it has a container without entries. Throws a text when there is no
// caption.
WCmnUI_Guid MakeGeneratedItem(const WXmlNode& entry, const GeneratedEntryDefaults& defaults);
