/*
 * Writes a UI document to a test folder, points the application directory there and runs the
 * framework with this object as host. Callbacks before and after the loop, together with the host
 * methods, append words to `story`, so a test can check their order. The environment variable and
 * the application interface are global, so only one Program should exist at a time.
 */
#pragma once
// A complete program for tests. It uses only the headers in `include/` and the platform layer.

#include <gtest/gtest.h>

#include <fstream>
#include <functional>

#include "include/EventsAndServices.h"
#include "include/FrameworkManager.h"
#include "platform/display.h"
#include "platform/host/workspaces.h"
#include "platform/mfc/application.h"
#include "tests/support/folder.h"

inline constexpr char programInfo[] = R"(<applicationInfo name="Writer" framework="Writer" version="22"/>)";

class Workspaces : public WorkspaceManager {
public:
    Workspaces() : WorkspaceManager(L"Writer") {}
    // Counts the calls and reports success: the incremented count is not zero, so it converts to
    // true.
    bool SetInteractionMode(int) override { return ++modeChanges; }
    int modeChanges = 0;
};

// A program like those that use the library: it consists of a UI document and a host.
class Program : public IDataboundAppHost,
                public IDataboundAppInfo,
                public IStartupNotice,
                public ITamsoCmn_App {
public:
    explicit Program(const std::string& content) {
        setenv("TMS_APP_DIR", folder.Path("").c_str(), 1);
        std::filesystem::create_directory(folder.Path("UIConfig"));
        // The stream is a temporary, so the file is complete and closed at the end of this
        // statement, before the framework can read it.
        std::ofstream(folder.Path("UIConfig/WriterUI.xml")) << "<uiConfig>\n" << content << "\n</uiConfig>\n";
        TmsComponent::SetAppInterface(this);
    }
    // Withdraws the global pointer before the members are destroyed, so that nobody reaches a dead
    // host through it.
    ~Program() {
        TmsComponent::SetAppInterface(nullptr);
        unsetenv("TMS_APP_DIR");
    }
    // `work` runs while the frame is open. Then the program ends. Without `work`, the test must end it.
    int Run(std::function<void()> work = {}) {
        inFrontOfFrame = std::move(work);
        data.host = this;
        data.applicationName = L"Writer";
        data.workspaceManager = &workspaces;
        // The lambda captures nothing and gets the object as `void*`. The cast back is exact
        // because `this` is passed as a Program pointer, not as one of its bases.
        data.beforeLoop = {this, [](void* self) { static_cast<Program*>(self)->OnLoop(); }};
        data.afterLoop = {this, [](void* self) { static_cast<Program*>(self)->story += "end "; }};
        return IAppFramework::GetInstance().RunDataboundApp(data);
    }

    void AttachWinApp(CWinApp*) override { story += "start "; }
    void OnApplicationExit() override { story += "exit"; }
    IStartupNotice* GetStartupNotice() override { return this; }
    bool IsSingleDocumentMode() override { return false; }
    HINSTANCE GetPrevInstance() override { return nullptr; }
    int GetShowCommand() override { return SW_SHOWNORMAL; }
    const wchar_t* GetCommandLine() override { return L""; }
    IDataboundAppInfo* GetAppInfo() override { return this; }
    void GetAppKey(TmsStringT<wchar_t>& key) override { key = L"Writer"; }
    void ShowText(const wchar_t*) override {}
    // Set `startsWell` and `startFailure` before Run to imitate a failed startup: the first is
    // reported to the manager, a text in the second is thrown.
    void Done() override {
        ::GetFrameworkManager()->SetOnStartupEventSuccessful(startsWell);
        if (!startFailure.IsEmpty()) throw startFailure;
    }
    CWnd* GetMainWnd() override {
        // The `::` reaches the global function, which the member of the same name hides. The
        // result is null while there is no framework manager.
        return ::GetFrameworkManager() ? ::GetFrameworkManager()->GetFrameWnd() : nullptr;
    }
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override { return ::GetFrameworkManager(); }
    IDataContext* GetDataContext() override { return nullptr; }
    TmsPref::GenericPrefs* GetPreferences() override { return CAppPrefManager::GetInstance().GetStore(); }
    TmsStringT<wchar_t> GetMessageBoxCaption() override { return L"Writer"; }

    TestFolder folder;
    Workspaces workspaces;
    DATABOUNDAPP_INITDATA data;
    std::string story;
    bool startsWell = true;
    TmsStringT<wchar_t> startFailure;

private:
    // The exit is queued as a step of the display rather than called here, so it follows after
    // `inFrontOfFrame` has returned. If that throws, no exit is queued.
    void OnLoop() {
        story += "loop ";
        if (!inFrontOfFrame) return;
        inFrontOfFrame();
        HeadlessDisplay::Get().QueueStep([] { IAppFramework::GetInstance().ExitApp(); });
    }

    std::function<void()> inFrontOfFrame;
};
