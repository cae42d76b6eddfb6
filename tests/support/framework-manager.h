/*
 * Answers the calls of the framework manager interface with fixed neutral values, except for a few
 * objects that a test can plug in through public pointers. Lookups by type lead either to the item
 * factory, which the manager owns, or to the plugged-in user interface manager. Startup counts as
 * finished from the beginning, and nothing is loaded or saved. On destruction the manager reports
 * itself to the registrar of control types.
 */
#pragma once
// A framework manager without documents, for tests of classes that need one.

#include "core/AppFramework.h"
#include "core/ControlTypeRegistrar.h"
#include "core/IFrameWrkMgr.h"
#include "core/UIItemFactory.h"

class FakeFrameworkManager : public _ICmnUI_FrameWrkMgr {
public:
    using Str = TmsStringT<wchar_t>;

    // The registrar is a singleton and outlives this object, so it must hear of the end. The body
    // runs before the members are destroyed, so `itemFactory` still exists during the call.
    ~FakeFrameworkManager() override {
        WControlTypeRegistrar::GetInstance().OnFrameworkManagerDestroyed(
            *this, AppFramework().GetFrameworkManager());
    }

    // The test sets these four pointers and keeps ownership: the destructor deletes none of them.
    // Each may stay null, and the matching getter then returns null.
    IDataContext* context = nullptr;
    ICmnUI_Unknown* userInterfaceMgr = nullptr;
    WCmnUI_BarDataMgr* bars = nullptr;
    CWnd* frame = nullptr;

    CWnd* GetFrameWnd() override { return frame; }
    ITamsoCmn_Frame* GetFrame() override { return nullptr; }
    int InitializeFrmWk(const CMNUI_FRMWK_INITDATA&) override { return 1; }
    // The item factory is the one interface of this kind that exists here; other types give null,
    // so callers must cope with that.
    ICmnUI_Unknown* GetInterface(CMNUI_INTERFACE_TYPE type) override {
        return type == CMNUI_UIITEM_FACTORY ? &itemFactory : nullptr;
    }
    // Returns null for the user interface manager too, until a test sets `userInterfaceMgr`.
    ICmnUI_Unknown* GetInterface(CMNUI_FRAMEWRK_TYPE type) const override {
        return type == CMNUI_USER_INTERFACE_MGR ? userInterfaceMgr : nullptr;
    }
    ICmnUI_Unknown* GetInterface(CMNUI_FRAMEWRK_TYPE type) override {
        // `std::as_const` selects the const overload above. Without it, this function would call
        // itself without end.
        return std::as_const(*this).GetInterface(type);
    }
    using ICmnUI_FrameWrkMgr::GetInterface;
    int SaveUserConfig() override { return 0; }
    int SetAvailableFeatures(CMNUI_FRAMEWRK_TYPE) override { return 0; }
    CMNUI_FRAMEWRK_TYPE GetAvailableFeatures() override { return {}; }
    int IsCustomizeModeOn() override { return 0; }
    // Constant, so code that waits for the end of the startup proceeds at once; StartupFinished()
    // changes nothing.
    int IsStartupFinished() override { return 1; }
    void SetOnStartupEventSuccessful(int) override {}
    int IsOnStartupEventSuccessful() override { return 1; }
    int WorkSpaceChanging(int, int) override { return 0; }
    int WorkSpaceChanged(int, int) override { return 0; }
    int IsWorkspaceChanging() override { return 0; }
    bool HasFullWorkspaceManager() override { return false; }
    bool HasAnyWorkspaceManager() override { return false; }
    IRadialCtlMgr* GetRadialControlMgr() override { return nullptr; }
    int IsPopupWindow(CWnd*) override { return 0; }
    void PausePopupMouseHook(bool) override {}
    bool IsPopupMouseHookPaused() override { return false; }
    int LoadStringW(const wchar_t*, const wchar_t*, Str&) override { return 0; }
    IDataContext* GetDataContext() override { return context; }
    WLogicalDrawingMgr* GetDrawingMgr() override { return nullptr; }
    Str GetIniFile() override { return {}; }
    IRecentFilesList* GetRecentFileList() override { return nullptr; }

    WCmnUI_BarDataMgr* GetBarDataMgr() override { return bars; }
    WCmnUI_FrameWorkMgrPriv* GetFrameWorkMgrPriv() override { return nullptr; }
    IExtensionXsltApplier* GetExtensionXsltApplier() override { return nullptr; }
    void StartupFinished() override {}
    int AddComponent(const wchar_t*) override { return 0; }
    int RemoveComponent(const wchar_t*) override { return 0; }
    int PreShutDown(CMNUI_FRAMEWRK_TYPE) override { return 0; }
    int ShutDown(CMNUI_FRAMEWRK_TYPE) override { return 0; }
    int FrmwkPreTranslateMsg(MSG*) override { return 0; }
    void RecordChangesAsUserChanges(int) override {}
    int IsRecordUserChangesOn() override { return 0; }
    // Returns a reference, so it needs a string that lives as long as the manager. The other
    // getters that return a reference share this same empty `text`.
    const Str& GetConfigDir() override { return text; }
    const Str& GetAppName() override { return text; }
    const Str& GetConfigFilePrefix() override { return text; }
    const Str& GetFrameWrkName() override { return text; }
    Str GetFrameWrkInstanceName() override { return {}; }
    const Str& GetFrameWrkVersion() override { return text; }
    void ShowCommandPrompt(int) override {}
    bool ImportWorkSpace(const Str&) override { return false; }
    IDataSource* GetUserUIConfigDS() override { return nullptr; }
    IWorkspaceManagerCore* GetWorkspaceManagerCore() override { return nullptr; }
    IWorkspaceManager* GetWorkspaceManager() override { return nullptr; }
    bool ModifyWorkspace(std::span<const TmsUtils::NamedStream>, std::span<const TmsUtils::NamedStream>,
                         bool) override {
        return false;
    }
    void NewWorkSpace(CWnd*) override {}
    int VerifyTMWSAppInfo(const WorkspaceFileExportSettings&) override { return 0; }
    int InitXmlUI(int) override { return 0; }
    void SetMenuKeyWatching(int) override {}

private:
    // Receives the pointer while the manager is still under construction. As a member, it ends
    // together with the manager and needs no deletion.
    WCmnUI_UIItemFactory itemFactory{this};
    Str text;
};
