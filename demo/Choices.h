#pragma once

#include "binding/List.h"
#include "platform/xml.h"

// The choices of palettes and combo boxes, in the form that these controls use.
namespace Choices {

using Str = TmsStringT<wchar_t>;

// Colors are named "#RRGGBB" or "none".
WXmlNode GetSwatches(const wchar_t* use);  // `use`: id of the text that begins each tooltip
WXmlNode GetZooms(int current);            // in percent; includes the current one
const WCmnUI_List& GetOutlineStyles();     // pictures, identified by their data strings

WXmlNode ToRow(const Str& name);  // the row of that name, as chosen
Str ToName(const WXmlNode& row);  // empty: none is chosen
Str ToText(const WXmlNode& row);  // also for typed text, which has no name

}  // namespace Choices
