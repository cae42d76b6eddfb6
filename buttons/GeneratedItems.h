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
    TmsStringT<wchar_t> category;  // the item whose bindings the entries share
    TmsStringT<wchar_t> tooltip;
    TmsStringT<wchar_t> newForVersion;
    const wchar_t* check = L"";
    const wchar_t* radio = L"";
    const wchar_t* enable = L"";
};

// Returns the item for an "itemData" element: the existing item whose GUID it contains, otherwise a new
// dynamic button, or a new dynamic menu if the element has a "container" with entries. Returns an empty GUID
// if the "container" is empty. Throws a string if a new item has no caption.
WCmnUI_Guid MakeGeneratedItem(const WXmlNode& entry, const GeneratedEntryDefaults& defaults);
