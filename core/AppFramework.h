#pragma once

#include <vector>

#include "binding/BindingEngine.h"
#include "core/GenericPrefs.h"

class ICmnUI_FrameWrkMgr;
class WApplication;
struct DATABOUNDAPP_INITDATA;

class IAppFramework {
public:
    using FrameworkManagers = std::vector<ICmnUI_FrameWrkMgr*>;

    static IAppFramework& GetInstance();

    virtual const FrameworkManagers& GetFrameworkManagers() const = 0;  // oldest first
    virtual void BindingEngineDispatch(TmsUtils::Delegate<void()> call) = 0;
    virtual int RunDataboundApp(const DATABOUNDAPP_INITDATA& data) = 0;  // returns the exit code
    virtual void ExitApp() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual void ResetCloseAppFlag() = 0;

protected:
    virtual ~IAppFramework() = default;
};

// The singleton that starts, runs and ends the application.
class WCmnUI_AppFramework : public IAppFramework {
public:
    WCmnUI_AppFramework();
    ~WCmnUI_AppFramework() override;

    const FrameworkManagers& GetFrameworkManagers() const override { return managers; }
    void BindingEngineDispatch(TmsUtils::Delegate<void()> call) override;
    int RunDataboundApp(const DATABOUNDAPP_INITDATA& data) override;
    void ResetCloseAppFlag() override;
    static bool IsCloseRequested() { return closeRequested; }
    void ExitApp() override;

    WBindingEngine& BindingEngine() { return bindingEngine; }
    ICmnUI_FrameWrkMgr* GetFrameworkManager() const { return managers.empty() ? nullptr : managers.back(); }
    void PushFrameworkManager(ICmnUI_FrameWrkMgr& manager);
    void RemoveFrameworkManager(ICmnUI_FrameWrkMgr& manager);
    bool RunMessageLoop(bool argument);

    static bool IsSingleDocumentMode();
    static void SetSingleDocumentMode(bool single);

    // Called by programs that use this library, never by the library itself.
    WApplication& GetApplication() { return *application; }  // valid only while the application runs

private:
    static inline bool closeRequested = false;

    FrameworkManagers managers;
    WBindingEngine bindingEngine;
    WApplication* application = nullptr;
    TmsPref::GenericPrefs appPrefs;
    TmsPref::GenericPrefs boxPrefs;
    TmsPref::GenericPrefs localMachinePrefs;
};

WCmnUI_AppFramework& AppFramework();
