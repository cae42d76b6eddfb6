#pragma once

#include "platform/kernel/types.h"
#include "platform/utils/delegate.h"
#include "platform/utils/string.h"

class CWinApp;
class IWorkspaceManagerCore;
struct MSG;

class IStartupNotice {
public:
    virtual void ShowText(const wchar_t* text) = 0;
    virtual void Done() = 0;

protected:
    ~IStartupNotice() = default;
};
class IDataboundAppInfo {
public:
    virtual void GetAppKey(TmsStringT<wchar_t>& key) = 0;

protected:
    ~IDataboundAppInfo() = default;
};

// Implemented by the host. The library calls these functions when the application starts and ends.
class IDataboundAppHost {
public:
    virtual void AttachWinApp(CWinApp* app) = 0;
    virtual void OnApplicationExit() = 0;
    virtual IStartupNotice* GetStartupNotice() = 0;
    virtual bool IsSingleDocumentMode() = 0;
    virtual HINSTANCE GetPrevInstance() = 0;
    virtual int GetShowCommand() = 0;
    virtual const wchar_t* GetCommandLine() = 0;
    virtual IDataboundAppInfo* GetAppInfo() = 0;

protected:
    ~IDataboundAppHost() = default;
};

// What the host passes to `RunDataboundApp`. Has to exist as long as the application runs. Delegates may be
// empty.
struct DATABOUNDAPP_INITDATA {
    HINSTANCE instance = nullptr;
    IDataboundAppHost* host = nullptr;
    TmsStringT<wchar_t> applicationName;
    TmsUtils::Delegate<bool(long)> onIdle;
    TmsUtils::Delegate<bool(const TmsStringT<wchar_t>&)> onDdeCommand;
    TmsUtils::Delegate<void()> beforeLoop;
    TmsUtils::Delegate<bool(bool)> loopPredicate;
    TmsUtils::Delegate<void()> beforeWait;
    TmsUtils::Delegate<bool(MSG*)> preTranslate;
    TmsUtils::Delegate<void()> afterLoop;
    // Returns whether the program may close. The argument: whether the desktop session ends.
    TmsUtils::Delegate<bool(bool)> closeQuery;
    void* unread[2] = {};
    IWorkspaceManagerCore* workspaceManager = nullptr;
};
