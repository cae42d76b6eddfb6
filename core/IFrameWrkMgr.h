#pragma once

#include <span>

#include "core/Forward.h"
#include "core/Unknown.h"
#include "platform/utils.h"

class CWnd;
class IDataSource;
class ITamsoCmn_Frame;
class IWorkspaceManager;
class IWorkspaceManagerCore;
struct MSG;

// Sub-managers; `SetAvailableFeatures` takes a mask of them.
enum CMNUI_FRAMEWRK_TYPE : int {
    CMNUI_SHORTCUT_KEY_MGR = 0x10,
    CMNUI_WORKSPACE_MGR_CORE = 0x20,
    CMNUI_DYNAMIC_COMMANDS_MGR = 0x40,
    CMNUI_MODIFIER_KEY_MGR = 0x400,
    CMNUI_USER_INTERFACE_MGR = 0x4000,
    CMNUI_WORKSPACE_MGR = 0x8000,
};
enum CMNUI_INTERFACE_TYPE : int { CMNUI_EVENT_MGR = 1, CMNUI_UIITEM_FACTORY = 2 };

struct CMNUI_FRMWK_INITDATA {
    IWorkspaceManagerCore* workspaceManager = nullptr;
    TmsStringT<wchar_t> configDir;
    TmsStringT<wchar_t> appName;
    TmsStringT<wchar_t> configFilePrefix;
    TmsStringT<wchar_t> frameworkName;
    TmsStringT<wchar_t> frameworkVersion;
};

// What a host frame talks to. There is one for each host frame; the newest is the current one.
class ICmnUI_FrameWrkMgr : public ICmnUI_Unknown {
public:
    virtual CWnd* GetFrameWnd() = 0;
    virtual ITamsoCmn_Frame* GetFrame() = 0;
    virtual int InitializeFrmWk(const CMNUI_FRMWK_INITDATA& data) = 0;
    virtual ICmnUI_Unknown* GetInterface(CMNUI_INTERFACE_TYPE type) = 0;
    virtual ICmnUI_Unknown* GetInterface(CMNUI_FRAMEWRK_TYPE type) const = 0;
    virtual ICmnUI_Unknown* GetInterface(CMNUI_FRAMEWRK_TYPE type) = 0;
    virtual int SaveUserConfig() = 0;
    virtual int SetAvailableFeatures(CMNUI_FRAMEWRK_TYPE features) = 0;
    virtual CMNUI_FRAMEWRK_TYPE GetAvailableFeatures() = 0;
    virtual int IsCustomizeModeOn() = 0;
    virtual int IsStartupFinished() = 0;
    virtual void SetOnStartupEventSuccessful(int successful) = 0;
    virtual int IsOnStartupEventSuccessful() = 0;
    virtual int WorkSpaceChanging(int, int) = 0;
    virtual int WorkSpaceChanged(int, int) = 0;
    virtual int IsWorkspaceChanging() = 0;
    virtual bool HasFullWorkspaceManager() = 0;
    virtual bool HasAnyWorkspaceManager() = 0;
    virtual IRadialCtlMgr* GetRadialControlMgr() = 0;
    virtual int IsPopupWindow(CWnd* window) = 0;
    virtual void PausePopupMouseHook(bool pause) = 0;
    virtual bool IsPopupMouseHookPaused() = 0;
    virtual int LoadStringW(const wchar_t* id, const wchar_t*, TmsStringT<wchar_t>& text) = 0;
    virtual IDataContext* GetDataContext() = 0;
    virtual WLogicalDrawingMgr* GetDrawingMgr() = 0;
    virtual TmsStringT<wchar_t> GetIniFile() = 0;
    virtual IRecentFilesList* GetRecentFileList() = 0;

    // The sub-manager of a type: GetInterface<IUserInterfaceMgr>().
    template <class T>
    T* GetInterface();
};

template <auto number>
struct InterfaceNumber {
    static constexpr auto value = number;
};
template <class T>
struct FrameworkInterfaceType;
template <>
struct FrameworkInterfaceType<ICmnUI_ShortCutKeyMgr> : InterfaceNumber<CMNUI_SHORTCUT_KEY_MGR> {};
template <>
struct FrameworkInterfaceType<ICmnUI_ModifierKeyMgr> : InterfaceNumber<CMNUI_MODIFIER_KEY_MGR> {};
template <>
struct FrameworkInterfaceType<IWorkspaceManagerCore> : InterfaceNumber<CMNUI_WORKSPACE_MGR_CORE> {};
template <>
struct FrameworkInterfaceType<IWorkspaceManager> : InterfaceNumber<CMNUI_WORKSPACE_MGR> {};
template <>
struct FrameworkInterfaceType<ICmnUI_DynamicCommandsMgr> : InterfaceNumber<CMNUI_DYNAMIC_COMMANDS_MGR> {};
template <>
struct FrameworkInterfaceType<_ICmnUI_ShortCutKeyMgr> : InterfaceNumber<CMNUI_SHORTCUT_KEY_MGR> {};
template <>
struct FrameworkInterfaceType<_ICmnUI_DynamicCommandsMgr> : InterfaceNumber<CMNUI_DYNAMIC_COMMANDS_MGR> {};
template <>
struct FrameworkInterfaceType<Framework::Internal::IUIMgr> : InterfaceNumber<CMNUI_USER_INTERFACE_MGR> {};
template <>
struct FrameworkInterfaceType<WUserInterfaceMgr> : InterfaceNumber<CMNUI_USER_INTERFACE_MGR> {};
template <>
struct FrameworkInterfaceType<IUserInterfaceMgr> : InterfaceNumber<CMNUI_USER_INTERFACE_MGR> {};
template <>
struct FrameworkInterfaceType<ICmnUI_UIItemFactory> : InterfaceNumber<CMNUI_UIITEM_FACTORY> {};
template <>
struct FrameworkInterfaceType<_ICmnUI_UIItemFactory> : InterfaceNumber<CMNUI_UIITEM_FACTORY> {};
template <>
struct FrameworkInterfaceType<_ICmnUI_EventMgr> : InterfaceNumber<CMNUI_EVENT_MGR> {};

template <class T>
T* ICmnUI_FrameWrkMgr::GetInterface() {
    return dynamic_cast<T*>(GetInterface(FrameworkInterfaceType<T>::value));
}

// The manager as the framework itself sees it.
class _ICmnUI_FrameWrkMgr : public ICmnUI_FrameWrkMgr {
public:
    virtual WCmnUI_BarDataMgr* GetBarDataMgr() = 0;
    virtual WCmnUI_FrameWorkMgrPriv* GetFrameWorkMgrPriv() = 0;
    virtual IExtensionXsltApplier* GetExtensionXsltApplier() = 0;
    virtual void StartupFinished() = 0;
    virtual int AddComponent(const wchar_t* name) = 0;
    virtual int RemoveComponent(const wchar_t* name) = 0;
    virtual int PreShutDown(CMNUI_FRAMEWRK_TYPE features) = 0;
    virtual int ShutDown(CMNUI_FRAMEWRK_TYPE features) = 0;
    virtual int FrmwkPreTranslateMsg(MSG* message) = 0;
    virtual void RecordChangesAsUserChanges(int record) = 0;
    virtual int IsRecordUserChangesOn() = 0;
    virtual const TmsStringT<wchar_t>& GetConfigDir() = 0;
    virtual const TmsStringT<wchar_t>& GetAppName() = 0;
    virtual const TmsStringT<wchar_t>& GetConfigFilePrefix() = 0;
    virtual const TmsStringT<wchar_t>& GetFrameWrkName() = 0;
    virtual TmsStringT<wchar_t> GetFrameWrkInstanceName() = 0;
    virtual const TmsStringT<wchar_t>& GetFrameWrkVersion() = 0;
    virtual void ShowCommandPrompt(int commandId) = 0;  // 0: none
    virtual bool ImportWorkSpace(const TmsStringT<wchar_t>& path) = 0;
    virtual IDataSource* GetUserUIConfigDS() = 0;
    virtual IWorkspaceManagerCore* GetWorkspaceManagerCore() = 0;
    virtual IWorkspaceManager* GetWorkspaceManager() = 0;
    virtual bool ModifyWorkspace(std::span<const TmsUtils::NamedStream> app,
                                 std::span<const TmsUtils::NamedStream> user,
                                 bool) = 0;  // fragments of add-ons
    virtual void NewWorkSpace(CWnd* owner) = 0;
    virtual int VerifyTMWSAppInfo(const class WorkspaceFileExportSettings& settings) = 0;
    virtual int InitXmlUI(int reload) = 0;
    virtual void SetMenuKeyWatching(int watching) = 0;
};

ICmnUI_FrameWrkMgr* GetFrameworkManager();  // the current one, or null

// Look-ups that anybody may ask: null where there is none, and for a manager that is null.
inline _ICmnUI_FrameWrkMgr* InternalMgrOf(ICmnUI_FrameWrkMgr* manager) {
    return dynamic_cast<_ICmnUI_FrameWrkMgr*>(manager);
}
inline WCmnUI_BarDataMgr* BarDataMgrOf(ICmnUI_FrameWrkMgr* manager) {
    _ICmnUI_FrameWrkMgr* const own = InternalMgrOf(manager);
    return own ? own->GetBarDataMgr() : nullptr;
}
inline WCmnUI_FrameWorkMgrPriv* PrivOf(ICmnUI_FrameWrkMgr* manager) {
    _ICmnUI_FrameWrkMgr* const own = InternalMgrOf(manager);
    return own ? own->GetFrameWorkMgrPriv() : nullptr;
}
template <class T>
T* InterfaceOf(ICmnUI_FrameWrkMgr* manager) {
    return manager ? manager->GetInterface<T>() : nullptr;
}

void SetFrameworkManagerForTests(_ICmnUI_FrameWrkMgr* manager);

// While one stands, changes of items are not recorded as changes of the user.
class UserChangesOff {
public:
    explicit UserChangesOff(ICmnUI_FrameWrkMgr* manager)
        : manager(InternalMgrOf(manager)), former(this->manager && this->manager->IsRecordUserChangesOn()) {
        if (this->manager) this->manager->RecordChangesAsUserChanges(0);
    }
    ~UserChangesOff() {
        if (manager) manager->RecordChangesAsUserChanges(former);
    }
    UserChangesOff(const UserChangesOff&) = delete;
    UserChangesOff& operator=(const UserChangesOff&) = delete;

private:
    _ICmnUI_FrameWrkMgr* manager;
    int former;
};
