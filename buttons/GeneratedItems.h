#pragma once

#include "items/Guid.h"
#include "platform/xml.h"

class IDataContext;

// The caption, the tooltip and further parts of a generated item's text, as Framework::TextParser splits it.
struct GeneratedEntryText {
    using Str = TmsStringT<wchar_t>;
    explicit GeneratedEntryText(const Str& text, const Str& defaultTooltip = {});

    Str caption, tooltip, tooltipGuid, newForVersion;
};

// Values that MakeGeneratedItem uses in addition to the attributes of an entry's XML element, or in place of
// missing ones.
struct GeneratedEntryDefaults {
    IDataContext* context = nullptr;
    TmsStringT<wchar_t> owner;     // the item that creates the entries
    TmsStringT<wchar_t> category;  // GUID of the item with which the generated buttons share bindings
    TmsStringT<wchar_t> tooltip;
    TmsStringT<wchar_t> newForVersion;
    const wchar_t* check = L"";
    const wchar_t* radio = L"";
    const wchar_t* enable = L"";
};

// Returns the GUID of the item for an "itemData" element:
// - the GUID that the element itself contains, if any
// - an empty GUID if the element has a "container" without entries
// - otherwise the GUID of a new item: a dynamic menu if the element has a "container", or else a dynamic
// button
// Throws a string if the new item would have no caption.
WCmnUI_Guid MakeGeneratedItem(const WXmlNode& entry, const GeneratedEntryDefaults& defaults);
