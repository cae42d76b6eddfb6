#pragma once

#include <vector>

#include "platform/utils/string.h"

class ICmnUI_FrameWrkMgr;
class IDataContext;
class WCmnUI_GlobalItemProperties;
class WXmlNode;
class _ICmnUI_FrameWrkMgr;

namespace Framework {

// The children and attributes that an element of a document may have. For items and containers, their
// controls define further attributes. "?" after a name stands for true or false, "#" for a number.
struct DocumentElement {
    const wchar_t *name, *children, *attributes;
};
std::vector<DocumentElement> ListDocumentElements();  // for docs/elements.md

// Logs parts of the application's document that have no effect, such as duplicate definitions. To be called
// early in the start, because other faults often follow from these.
void CheckDefinitions(_ICmnUI_FrameWrkMgr& manager);

// Logs faults of the application's document that would go unnoticed otherwise. To be called at the end of the
// start, when items that are made in code exist, too.
void CheckApplicationDocument(_ICmnUI_FrameWrkMgr& manager);

// Returns why an element of this name cannot be part of a layout. Null: it can.
const wchar_t* WhyNotInLayouts(_ICmnUI_FrameWrkMgr& manager, const TmsStringT<wchar_t>& name);

// Logs why a placed item is not shown: its "guidRef" names no item, or that item has no type. `found`: the
// properties of that item, or null.
void LogInvalidPlacedItem(const WXmlNode& placedItem, const WCmnUI_GlobalItemProperties* found);

// Logs the data sources that a view uses and that are still missing when it is shown.
void CheckShownView(ICmnUI_FrameWrkMgr* manager, const TmsStringT<wchar_t>& viewTemplate,
                    IDataContext* context);

// Whether views of the application's document use the data source. If so, it is no fault that the data source
// is missing while these views are closed.
bool IsUsedByViews(ICmnUI_FrameWrkMgr* manager, const TmsStringT<wchar_t>& dataSourceName);

}  // namespace Framework
