#pragma once

#include "binding/List.h"
#include "platform/xml.h"

// What palettes and combo boxes offer, in the form that these controls take and give.
namespace Choices {

using Str = TmsStringT<wchar_t>;

// Colors are named "#RRGGBB" or "none".
WXmlNode GetSwatches(const wchar_t* use);  // what a tip says that they are for
WXmlNode GetZooms(int current);            // in percent, from which the next ones are chosen
const WCmnUI_List& GetOutlineStyles();     // pictures that are told apart by their data strings

WXmlNode ToRow(const Str& name);  // the row of that name, as chosen
Str ToName(const WXmlNode& row);  // empty: none is chosen
Str ToText(const WXmlNode& row);  // what is typed has no name

}  // namespace Choices
