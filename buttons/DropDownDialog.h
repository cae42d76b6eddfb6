#pragma once

#include "items/Guid.h"
#include "platform/xml.h"

class WCmnUI_GlobalItemProperties;

// Returns the id of the dialog that a button opens. `reference` names this dialog, or an item to be shown in
// a dialog of its own. The dialog for an item is created here from the template; without a template, it is
// created when it opens.
TmsStringT<wchar_t> PrepareDropDownDialog(WCmnUI_GlobalItemProperties& button, const WCmnUI_Guid& reference,
                                          const WCmnUI_Guid& dialogTemplate);

// Creates a dialog from the template, puts the item into it, and adds the dialog to `dialogs`. Returns an
// invalid node if there is no such template.
WXmlNode AddDialogForItem(const WXmlNode& dialogs, const WCmnUI_Guid& dialogTemplate,
                          const TmsStringT<wchar_t>& item);
