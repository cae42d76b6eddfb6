#pragma once

#include "items/Guid.h"
#include "platform/xml.h"

class WCmnUI_GlobalItemProperties;

// The dialog that a button drops down for a reference: the reference itself when it is a dialog, else one for
// the item it names. With a template the item's dialog is made here; otherwise the user-interface manager
// makes a plain one.
TmsStringT<wchar_t> PrepareDropDownDialog(WCmnUI_GlobalItemProperties& button, const WCmnUI_Guid& reference,
                                          const WCmnUI_Guid& dialogTemplate);

// Adds a copy of the template to the dialogs of a document, with the item in it; invalid without a template.
WXmlNode AddDialogForItem(const WXmlNode& dialogs, const WCmnUI_Guid& dialogTemplate,
                          const TmsStringT<wchar_t>& item);
