#pragma once

#include "items/Guid.h"
#include "platform/xml.h"

class WCmnUI_GlobalItemProperties;

// Returns the id of the dialog that a button opens. `reference` is this id, or the id of an item to be shown
// in a dialog made from the template. Without a template, that dialog is only made when it opens.
TmsStringT<wchar_t> PrepareDropDownDialog(WCmnUI_GlobalItemProperties& button, const WCmnUI_Guid& reference,
                                          const WCmnUI_Guid& dialogTemplate);

// Adds a copy of the template with the item in it to the dialogs of a document. Returns an invalid node if
// there is no such template.
WXmlNode AddDialogForItem(const WXmlNode& dialogs, const WCmnUI_Guid& dialogTemplate,
                          const TmsStringT<wchar_t>& item);
