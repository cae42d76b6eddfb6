#pragma once

#include "core/Customize.h"

namespace Framework::Internal {

class CustomizeImpl : public ICustomize {
public:
    void ShowExportWorkspaceDialog(IDataContext* context) override;
    void ShowImportWorkspaceDialog(IDataContext* context) override;
    void NewWorkspace() override;
    void GetAppConfigRoot(WXmlNode& root) override;
    void GetUserConfigRoot(WXmlNode& root) override;
    IBarDataCollection* GetBarDataCollection() override;
    WXmlDoc* GetDocumentHandle(WUserUIConfig& document) override;
    _ICmnUI_EventMgr* GetEventMgr() override;
    ICmnUI_ShortCutKeyMgr* GetShortCutKeyMgr() override;
    ICmnUI_ModifierKeyMgr* GetModifierKeyMgr() override;
    WCmnUI_DynamicCategory* FindDynamicCategory(Str name) override;
    void SetCustomizeMode(bool on) override;
    void DragItem(Str itemGuid) override;
    void CreateUserBar(Str& itemGuid) override;
    void GetIconUri(Str& uri, Str icon, Str itemGuid, Str defaultName) override;
    bool IsReloadRequested() override { return reloadRequested; }
    void SetReloadRequested(bool requested) override { reloadRequested = requested; }
    bool IsCustomizing() override { return customizing; }
    void SetCustomizing(bool newCustomizing) override;

private:
    bool reloadRequested = false;
    bool customizing = false;
};

}  // namespace Framework::Internal
