#pragma once

#include "items/Guid.h"
#include "platform/xml.h"

class WCmnUI_GlobalItemProperties;

// Returns the id of the dialog that a button opens. `reference` is the GUID of a dialog or of an item. An
// item is shown in a dialog of its own, which this function creates as a copy of the dialog `dialogTemplate`.
// If `dialogTemplate` is empty, a plain dialog for the item is created later, when needed.
TmsStringT<wchar_t> PrepareDropDownDialog(WCmnUI_GlobalItemProperties& button, const WCmnUI_Guid& reference,
                                          const WCmnUI_Guid& dialogTemplate);

// Creates a dialog from the template, puts the item into it, and adds the dialog to `dialogs`. Returns an
// invalid node if there is no such template.
WXmlNode AddDialogForItem(const WXmlNode& dialogs, const WCmnUI_Guid& dialogTemplate,
                          const TmsStringT<wchar_t>& item);
