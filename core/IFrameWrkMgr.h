#pragma once

#include <span>

#include "platform/host/framework.h"
#include "platform/utils/files.h"
#include "platform/utils/workspace.h"

class _ICmnUI_DynamicCommandsMgr;
class _ICmnUI_EventMgr;
class _ICmnUI_ShortCutKeyMgr;
class _ICmnUI_UIItemFactory;
class ICmnUI_DynamicCommandsMgr;
class ICmnUI_ModifierKeyMgr;
class ICmnUI_ShortCutKeyMgr;
class ICmnUI_UIItemFactory;
class IDataSource;
class IExtensionXsltApplier;
class IUserInterfaceMgr;
class IWorkspaceManager;
class WCmnUI_BarDataMgr;
class WCmnUI_FrameWorkMgrPriv;
class WUserInterfaceMgr;
struct MSG;
namespace Framework::Internal {
class IUIMgr;
}  // namespace Framework::Internal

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

// The interface of a framework manager for the framework itself.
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
    virtual void ShowCommandPrompt(int commandId) = 0;  // 0: hides the prompt
    virtual bool ImportWorkSpace(const TmsStringT<wchar_t>& path) = 0;
    virtual IDataSource* GetUserUIConfigDS() = 0;
    virtual IWorkspaceManagerCore* GetWorkspaceManagerCore() = 0;
    virtual IWorkspaceManager* GetWorkspaceManager() = 0;
    // Applies XSLT style sheets of add-ons: `app` to the application's UI document, `user` to the user's UI
    // document.
    virtual bool ModifyWorkspace(std::span<const TmsUtils::NamedStream> app,
                                 std::span<const TmsUtils::NamedStream> user, bool) = 0;
    virtual void NewWorkSpace(CWnd* owner) = 0;
    virtual int VerifyTMWSAppInfo(const class WorkspaceFileExportSettings& settings) = 0;
    virtual int InitXmlUI(int reload) = 0;
    virtual void SetMenuKeyWatching(int watching) = 0;
};

ICmnUI_FrameWrkMgr* GetFrameworkManager();  // the current manager, or null

// The functions below return null if the manager is null, or has no such object.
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

// While such an object exists, changes of items are not recorded as changes made by the user.
class UserChangesOff {
public:
    explicit UserChangesOff(ICmnUI_FrameWrkMgr* manager) : UserChangesOff(InternalMgrOf(manager)) {}
    explicit UserChangesOff(_ICmnUI_FrameWrkMgr* manager)
        : manager(manager), former(manager && manager->IsRecordUserChangesOn()) {
        if (manager) manager->RecordChangesAsUserChanges(0);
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
