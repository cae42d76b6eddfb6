#pragma once

#include <vector>

#include "platform/utils/string.h"

class ICmnUI_FrameWrkMgr;
class IDataContext;
class WCmnUI_GlobalItemProperties;
class WXmlNode;
class _ICmnUI_FrameWrkMgr;

namespace Framework {

// What may stand in an element, and its attributes beside those that its control binds: "?" behind a name
// means true or false, "#" a number.
struct DocumentElement {
    const wchar_t *name, *children, *attributes;
};
std::vector<DocumentElement> ListDocumentElements();  // for docs/elements.md

// Names in the log what doesn't count of the application's document. For the begin of the start, before what
// follows from it.
void CheckDefinitions(_ICmnUI_FrameWrkMgr& manager);

// Names in the log what the application's document has wrong and nobody would notice: the program shows what
// it understands. For the end of the start, when the items that the program makes are there too.
void CheckApplicationDocument(_ICmnUI_FrameWrkMgr& manager);

// Why no element of this name stands in a layout; null when it does.
const wchar_t* WhyNotInLayouts(_ICmnUI_FrameWrkMgr& manager, const TmsStringT<wchar_t>& name);

// Why a placed item is not shown: what it refers to is not there, or cannot be made.
void LogUselessItem(const WXmlNode& placedItem, const WCmnUI_GlobalItemProperties* found);

// Names in the log what the view binds to and cannot find, now that it is shown.
void CheckShownView(ICmnUI_FrameWrkMgr* manager, const TmsStringT<wchar_t>& viewTemplate,
                    IDataContext* context);

// Whether views of the application's document use the data source: it is not missing while none is open.
bool ComesWithView(ICmnUI_FrameWrkMgr* manager, const TmsStringT<wchar_t>& dataSourceName);

}  // namespace Framework
