/*
 * Works out which dialog a button opens and, for an item with a template, builds that dialog in
 * the application's configuration document. The dialog id is derived from the item alone, so
 * buttons that refer to the same item share one dialog, and the template that was used first
 * determines its look.
 */
#include "buttons/DropDownDialog.h"

#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "platform/xml/attributes.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

WXmlNode AddDialogForItem(const WXmlNode& dialogs, const WCmnUI_Guid& dialogTemplate, const Str& item) {
    const WXmlNode model = dialogs.GetNode(WXPath::Format(L"dialog[@guid='%s']", dialogTemplate.GetString()));
    if (!model.IsValid()) return {};
    // The changes go into a clone, so the template stays as it is for other items.
    const WXmlNode dialog = TmsXml::SetAttributes(
        model.Clone(true), {{L"@guid", item + L"_dialog"}, {L"@initialFocus", item}, {L"@popUp", L"true"}});
    TmsXml::SetAttributes(dialog.EnsureDescendantExists(L"container").CreateChild(L"item"),
                          {{L"@guidRef", item}, {L"@dock", L"fill"}});
    dialogs.Graft(dialog);
    return dialog;
}

Str PrepareDropDownDialog(WCmnUI_GlobalItemProperties& button, const WCmnUI_Guid& reference,
                          const WCmnUI_Guid& dialogTemplate) {
    const Str item = reference.GetString();
    const WXmlNode definition = button.Node().GetReadOnlyNode();
    // Without an item of this GUID, the reference is taken for the id of a dialog and returned
    // unchanged.
    if (!definition.DoesNodeExist(WXPath::Format(L"/uiConfig/items/itemData[@guid='%s']", item))) return item;

    const Str dialogId = item + L"_dialog";
    if (dialogTemplate.IsEmpty()) return dialogId;
    const WXmlNode root =
        button.GetFrameworkManager()->GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().GetRootNode();
    const WXmlNode dialogs = root.GetNode(L"/uiConfig/dialogs");
    // This function runs again when a binding of the button changes, so without this test a second
    // dialog with the same id would be added.
    if (!dialogs.DoesNodeExist(WXPath::Format(L"dialog[@guid='%s']", dialogId)))
        AddDialogForItem(dialogs, dialogTemplate, item);
    return dialogId;
}
