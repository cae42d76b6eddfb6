/*
 * Declares the abstract interface through which the program reaches the framework: its frame
 * window, its sub-managers, its configuration and the state of startup and workspace changes. A
 * caller fills a CMNUI_FRMWK_INITDATA and passes it to InitializeFrmWk, then asks GetInterface for
 * a part by an enum value or by its type. The classes named at the top appear only as pointers, so
 * code that calls into one of them must include its own header.
 */
#pragma once

#include "platform/host/unknown.h"
#include "platform/utils/string.h"

class CWnd;
class IDataContext;
class IRadialCtlMgr;
class IRecentFilesList;
class ITamsoCmn_Frame;
class IWorkspaceManagerCore;
class WLogicalDrawingMgr;

// The sub-managers of ICmnUI_FrameWrkMgr. `SetAvailableFeatures` takes a mask of them.
enum CMNUI_FRAMEWRK_TYPE : int {
    // Each value is a single bit, so several fit in one mask: 0x10 | 0x20 gives 0x30. In C++ that
    // result is an int and needs a cast back to the enum.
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

// Gives the program access to the framework. There may be several of these managers; GetFrameworkManager
// returns the newest one.
class ICmnUI_FrameWrkMgr : public ICmnUI_Unknown {
public:
    virtual CWnd* GetFrameWnd() = 0;
    virtual ITamsoCmn_Frame* GetFrame() = 0;
    virtual int InitializeFrmWk(const CMNUI_FRMWK_INITDATA& data) = 0;
    // The enum type of the argument selects the overload, so a plain int does not compile. A
    // derived class that declares only some of these overloads hides the rest, the template
    // included, from calls through that class.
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

    // Returns the manager or factory of type T, for instance GetInterface<IUserInterfaceMgr>().
    template <class T>
    T* GetInterface();
};
