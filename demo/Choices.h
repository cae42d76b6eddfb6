#pragma once

#include "binding/List.h"
#include "platform/xml.h"

// Creates the rows of the color palettes and combo boxes, and reads the selected row.
namespace Choices {

using Str = TmsStringT<wchar_t>;

// Colors are named "#RRGGBB" or "none".
WXmlNode GetSwatches(const wchar_t* use);  // `use`: id of the text that begins each tooltip
WXmlNode GetZooms(int current);            // rows with zoom factors in percent, one of them `current`
const WCmnUI_List& GetOutlineStyles();     // pictures, identified by their data strings

WXmlNode ToRow(const Str& name);  // the value for a control in which the row `name` is selected
Str ToName(const WXmlNode& row);  // empty if no row is selected
Str ToText(const WXmlNode& row);  // the text of the row, or the text that the user has typed instead

}  // namespace Choices
