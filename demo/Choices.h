#pragma once

#include "binding/List.h"
#include "platform/xml.h"

// Creates the rows of the color palettes and combo boxes, and reads the selected row.
namespace Choices {

using Str = TmsStringT<wchar_t>;

// Colors are named "#RRGGBB" or "none".
WXmlNode GetSwatches(const wchar_t* use);  // `use`: id of the text that begins each tooltip
WXmlNode GetZooms(int current);            // zoom factors in percent, including `current` unless it is 0
const WCmnUI_List& GetOutlineStyles();     // pictures; the data string of each is the name of its style

WXmlNode ToRow(const Str& name);  // the value that selects the row `name` in a control
Str ToName(const WXmlNode& row);  // empty if no row is selected
Str ToText(const WXmlNode& row);  // the text in a combo box, selected from the list or typed

}  // namespace Choices
