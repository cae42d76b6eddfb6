#include "buttons/DropDownDialog.h"

#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

namespace {

void AddDialogForItem(const WXmlNode& dialogs, const WXmlNode& dialogTemplate, const Str& dialogId,
                      const Str& item) {
    const WXmlNode dialog = dialogTemplate.Clone(true);
    dialog.Attribute(L"@guid").SetString(dialogId);
    dialog.Attribute(L"@initialFocus").SetString(item);
    dialog.Attribute(L"@popUp").SetString(L"true");
    const WXmlNode content = dialog.EnsureDescendantExists(L"container").CreateChild(L"item");
    content.Attribute(L"@guidRef").SetString(item);
    content.Attribute(L"@dock").SetString(L"fill");
    dialogs.Graft(dialog);
}

}  // namespace

Str PrepareDropDownDialog(WCmnUI_GlobalItemProperties& button, const WCmnUI_Guid& reference,
                          const WCmnUI_Guid& dialogTemplate) {
    const Str item = reference.GetString();
    const WXmlNode definition = button.Node().GetReadOnlyNode();
    if (!definition.DoesNodeExist(WXPath::Format(L"/uiConfig/items/itemData[@guid='%s']", item))) return item;

    const Str dialogId = item + L"_dialog";
    if (dialogTemplate.IsEmpty()) return dialogId;
    const WXmlNode root =
        button.GetFrameworkManager()->GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().GetRootNode();
    const WXmlNode dialogs = root.GetNode(L"/uiConfig/dialogs");
    const WXmlNode found = dialogs.GetNode(WXPath::Format(L"dialog[@guid='%s']", dialogTemplate.GetString()));
    if (found.IsValid()) AddDialogForItem(dialogs, found, dialogId, item);
    return dialogId;
}
