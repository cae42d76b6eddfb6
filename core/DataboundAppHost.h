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

// The host's side of starting and ending.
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

// Everything the framework wants to know of its host. Kept by reference while the application runs; empty
// delegates are never called.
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
    TmsUtils::Delegate<bool(bool)> closeQuery;  // true: the session ends
    void* unread[2] = {};
    IWorkspaceManagerCore* workspaceManager = nullptr;
};
