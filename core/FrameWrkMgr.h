#pragma once

#include <memory>

#include "core/IFrameWrkMgr.h"
#include "platform/host.h"
#include "platform/mfc/window.h"

class IElement;
class RecentFilesList;
class WCmnUI_EventMgr;
class WItemRemaker;
class WQuietSaver;
class WorkspaceFileExportSettings;
class WXmlNodeDataSource;

// The main object of the framework, which the host's frame talks to. Owns the bars, the managers of keys and
// commands, and the documents that describe the user interface.
class WCmnUI_FrameWrkMgr : public _ICmnUI_FrameWrkMgr, public ITamsoCmn_Frame {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WCmnUI_FrameWrkMgr(IDataContext* root);  // null: creates a root context
    ~WCmnUI_FrameWrkMgr() override;
    WCmnUI_FrameWrkMgr(const WCmnUI_FrameWrkMgr&) = delete;
    WCmnUI_FrameWrkMgr& operator=(const WCmnUI_FrameWrkMgr&) = delete;

    // ICmnUI_FrameWrkMgr
    CWnd* GetFrameWnd() override;
    ITamsoCmn_Frame* GetFrame() override { return this; }
    int InitializeFrmWk(const CMNUI_FRMWK_INITDATA& data) override;
    ICmnUI_Unknown* GetInterface(CMNUI_INTERFACE_TYPE type) override;
    ICmnUI_Unknown* GetInterface(CMNUI_FRAMEWRK_TYPE type) const override {
        return const_cast<WCmnUI_FrameWrkMgr*>(this)->GetInterface(type);
    }
    ICmnUI_Unknown* GetInterface(CMNUI_FRAMEWRK_TYPE type) override;
    using ICmnUI_FrameWrkMgr::GetInterface;
    int SaveUserConfig() override;
    int SetAvailableFeatures(CMNUI_FRAMEWRK_TYPE newFeatures) override;
    CMNUI_FRAMEWRK_TYPE GetAvailableFeatures() override { return features; }
    int IsCustomizeModeOn() override;
    int IsStartupFinished() override { return startupFinished; }
    void SetOnStartupEventSuccessful(int successful) override { startupEventSuccessful = successful; }
    int IsOnStartupEventSuccessful() override { return startupEventSuccessful; }
    int WorkSpaceChanging(int save, int) override;
    int WorkSpaceChanged(int keepsUI, int reload) override;
    int IsWorkspaceChanging() override { return workspaceChanging; }
    bool HasFullWorkspaceManager() override { return GetWorkspaceManager() != nullptr; }
    bool HasAnyWorkspaceManager() override { return GetWorkspaceManagerCore() != nullptr; }
    IRadialCtlMgr* GetRadialControlMgr() override;
    int IsPopupWindow(CWnd* window) override;
    void PausePopupMouseHook(bool pause) override { popupMouseHookPaused = pause; }
    bool IsPopupMouseHookPaused() override { return popupMouseHookPaused; }
    int LoadStringW(const wchar_t* id, const wchar_t*, Str& text) override;
    IDataContext* GetDataContext() override;
    WLogicalDrawingMgr* GetDrawingMgr() override { return drawingMgr.get(); }
    Str GetIniFile() override;
    IRecentFilesList* GetRecentFileList() override;

    // _ICmnUI_FrameWrkMgr
    WCmnUI_BarDataMgr* GetBarDataMgr() override { return barDataMgr.get(); }
    WCmnUI_FrameWorkMgrPriv* GetFrameWorkMgrPriv() override { return priv.get(); }
    IExtensionXsltApplier* GetExtensionXsltApplier() override { return xsltApplier.get(); }
    void StartupFinished() override;
    int AddComponent(const wchar_t*) override { return 1; }
    int RemoveComponent(const wchar_t* name) override;
    int PreShutDown(CMNUI_FRAMEWRK_TYPE) override { return 1; }
    int ShutDown(CMNUI_FRAMEWRK_TYPE) override;
    int FrmwkPreTranslateMsg(MSG*) override { return 0; }
    void RecordChangesAsUserChanges(int record) override { recordUserChanges = record; }
    int IsRecordUserChangesOn() override { return recordUserChanges; }
    const Str& GetConfigDir() override { return initData.configDir; }
    const Str& GetAppName() override { return initData.appName; }
    const Str& GetConfigFilePrefix() override { return initData.configFilePrefix; }
    const Str& GetFrameWrkName() override { return initData.frameworkName; }
    Str GetFrameWrkInstanceName() override;
    const Str& GetFrameWrkVersion() override { return initData.frameworkVersion; }
    void ShowCommandPrompt(int) override {}  // not pure, because it may be called during the destructor
    bool ImportWorkSpace(const Str& path) override;
    IDataSource* GetUserUIConfigDS() override;
    IWorkspaceManagerCore* GetWorkspaceManagerCore() override { return initData.workspaceManager; }
    IWorkspaceManager* GetWorkspaceManager() override { return workspaceManager; }
    bool ModifyWorkspace(std::span<const TmsUtils::NamedStream> app,
                         std::span<const TmsUtils::NamedStream> user, bool) override;
    void NewWorkSpace(CWnd*) override;
    int VerifyTMWSAppInfo(const WorkspaceFileExportSettings& settings) override;
    int InitXmlUI(int reload) override;
    void SetMenuKeyWatching(int watching) override { menuKeyWatching = watching; }

    // ITamsoCmn_Frame
    bool FindInterfaceByIID(const GUID&, void**) override { return false; }
    ITamsoCmn_Document* ActiveDocument() override;
    ITamsoCmn_View* ActiveView() override;
    const std::vector<ITamsoCmn_Document*>* GetDocumentList() override;
    CWnd* GetCWnd() override { return GetFrameWnd(); }
    CWnd* GetActiveWnd() override;
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override { return this; }
    const ICmnUI_FrameWrkMgr* GetFrameworkManager() const override { return this; }
    ICmnUI_ModifierKeyMgr* GetModifierKeyMgr() override;
    ICmnUI_ShortCutKeyMgr* GetShortCutKeyMgr() override;
    const ICmnUI_ShortCutKeyMgr* GetShortCutKeyMgr() const override;
    Str GetModifierKeyString(const WCmnUI_Guid& item) override;

    void SetFrameWnd(CWnd* window) { frameWindow = window; }
    int Load(IElement* frame);  // at the start: loads the key tables, then shows `frame`
    bool FlushAndReload();
    void SaveInBackground();
    void RememberFirstArrangement();
    static int _FrmWkHandleWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    LRESULT OnNotifyApp(WPARAM code, LPARAM);

    // The command ids of the workspaces in a native menu.
    static constexpr UINT FirstWorkspaceId = 57479, LastWorkspaceId = 57495;
    void OnUpdateWorkSpaceList(CCmdUI* ui);
    static void RegisterIconResources(IWorkspaceManagerCore* core);

    // Called by programs that use this library, never by the library itself.
    void OnHandleWorkSpaceSwitchItem(UINT id);

private:
    int Load(int reload);
    bool ReloadUI();
    void StoreArrangement();  // writes the current layout into the user's UI configuration
    void PublishUserUIConfig();
    void DestroyUserUIConfigDataSource();
    void NotifyFrameWindow();
    void DeleteManagers();
    void InitIRadialCtlMgr();
    void ReleaseIRadialCtlMgr();

    struct RadialSupport;  // searches for a dial, an input device that the user turns

    IElement* frame = nullptr;
    WXmlNodeDataSource* userConfigSource = nullptr;
    std::unique_ptr<WCmnUI_BarDataMgr> barDataMgr;
    std::unique_ptr<WItemRemaker> itemRemaker;
    std::unique_ptr<WQuietSaver> quietSaver;
    std::unique_ptr<ICmnUI_Unknown> shortCutKeyMgr;
    std::unique_ptr<ICmnUI_Unknown> modifierKeyMgr;
    std::unique_ptr<ICmnUI_Unknown> dynamicCommandsMgr;
    std::unique_ptr<WLogicalDrawingMgr> drawingMgr;
    std::unique_ptr<ICmnUI_Unknown> itemFactory;
    std::unique_ptr<ICmnUI_Unknown> eventMgr;
    std::unique_ptr<RadialSupport> radial;
    CWnd* frameWindow = nullptr;
    CMNUI_FRAMEWRK_TYPE features{};
    int recordUserChanges = 0;
    int startupFinished = 0;
    int startupEventSuccessful = 1;
    int workspaceChanging = 0;
    bool isSavedForChange = false;            // whether the change of workspaces began with a successful save
    std::shared_ptr<void> reloadAfterImport;  // a queued task, which runs only while it is kept here
    CMNUI_FRMWK_INITDATA initData;
    // Null: the host has none, or only an IWorkspaceManagerCore.
    IWorkspaceManager* workspaceManager = nullptr;
    int menuKeyWatching = 0;
    std::unique_ptr<RecentFilesList> recentFiles;
    std::unique_ptr<IExtensionXsltApplier> xsltApplier;
    std::unique_ptr<WCmnUI_FrameWorkMgrPriv> priv;
    bool popupMouseHookPaused = false;
    bool isShutDown = false;
};

// Returns null if the manager is null or of another class.
inline WCmnUI_FrameWrkMgr* FrameWrkMgrOf(ICmnUI_FrameWrkMgr* manager) {
    return dynamic_cast<WCmnUI_FrameWrkMgr*>(manager);
}

// Returns the name of the application from the user's UI configuration, or the framework manager's
// GetAppName() if the configuration has no name.
TmsStringT<wchar_t> GetAppNameFromXMLConfig();
