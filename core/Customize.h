#pragma once

#include "platform/utils/string.h"

class ICmnUI_ModifierKeyMgr;
class ICmnUI_ShortCutKeyMgr;
class IDataContext;
class WCmnUI_DynamicCategory;
class WUserUIConfig;
class WXmlDoc;
class WXmlNode;
class _ICmnUI_EventMgr;

namespace Framework::Internal {

class IBarDataCollection;

// Access to the current framework manager for code that customizes the user interface, such as the host's
// dialogs. If there is no manager, results are empty or null.
class ICustomize {
public:
    using Str = TmsStringT<wchar_t>;

    virtual ~ICustomize() = default;
    virtual void ShowExportWorkspaceDialog(IDataContext* context) = 0;
    virtual void ShowImportWorkspaceDialog(IDataContext* context) = 0;
    virtual void NewWorkspace() = 0;
    virtual void GetAppConfigRoot(WXmlNode& root) = 0;
    virtual void GetUserConfigRoot(WXmlNode& root) = 0;
    virtual IBarDataCollection* GetBarDataCollection() = 0;
    virtual WXmlDoc* GetDocumentHandle(WUserUIConfig& document) = 0;
    virtual _ICmnUI_EventMgr* GetEventMgr() = 0;
    virtual ICmnUI_ShortCutKeyMgr* GetShortCutKeyMgr() = 0;
    virtual ICmnUI_ModifierKeyMgr* GetModifierKeyMgr() = 0;
    virtual WCmnUI_DynamicCategory* FindDynamicCategory(Str name) = 0;
    virtual void SetCustomizeMode(bool on) = 0;  // on: the user can drag items without holding Alt
    virtual void DragItem(Str itemGuid) = 0;
    virtual void CreateUserBar(Str& itemGuid) = 0;  // sets `itemGuid` to the item that opens the new bar
    virtual void GetIconUri(Str& uri, Str icon, Str itemGuid, Str defaultName) = 0;
    virtual bool IsReloadRequested() = 0;
    virtual void SetReloadRequested(bool requested) = 0;
    virtual bool IsCustomizing() = 0;  // whether the host's dialogs for customizing are open
    virtual void SetCustomizing(bool customizing) = 0;
};

ICustomize& Customize();
void SetCustomizeForTests(ICustomize* customize);  // null: uses the built-in object again

}  // namespace Framework::Internal
