#pragma once

#include <memory>

#include "core/DataboundAppHost.h"
#include "platform/host.h"
#include "platform/host/workspaces.h"
#include "platform/mfc.h"

// How the program was called.
struct Options {
    std::wstring uiFolder;  // empty: the program's own
    std::wstring profile;
    std::string script;  // "-": standard input; empty: for a person
    CSize size{1280, 800};
    int dpi = 96;
};

// The program as the framework sees it.
class Host : public IDataboundAppHost, public IDataboundAppInfo, public IStartupNotice, public ITamsoCmn_App {
public:
    using Str = TmsStringT<wchar_t>;

    Host();
    ~Host() override;
    int Run();
    void SetCommands(CCmdTarget& target) { commands = &target; }
    void SetLoop(TmsUtils::Delegate<bool(bool)> predicate) { loopPredicate = predicate; }
    void SetCloseQuery(TmsUtils::Delegate<bool(bool)> query) { closeQuery = query; }

    // IDataboundAppHost
    void AttachWinApp(CWinApp* app) override;
    void OnApplicationExit() override;
    IStartupNotice* GetStartupNotice() override { return this; }
    bool IsSingleDocumentMode() override { return false; }
    HINSTANCE GetPrevInstance() override { return nullptr; }
    int GetShowCommand() override { return SW_SHOWNORMAL; }
    const wchar_t* GetCommandLine() override { return L""; }
    IDataboundAppInfo* GetAppInfo() override { return this; }
    void GetAppKey(Str& key) override { key = L"Demo"; }
    void ShowText(const wchar_t*) override {}
    void Done() override {}

    // ITamsoCmn_App
    CWnd* GetMainWnd() override;
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override;
    IDataContext* GetDataContext() override;
    TmsPref::GenericPrefs* GetPreferences() override;
    Str GetMessageBoxCaption() override { return L"Demo"; }

private:
    WorkspaceManager workspaces;
    CCmdTarget* commands = nullptr;
    TmsUtils::Delegate<bool(bool)> loopPredicate;
    TmsUtils::Delegate<bool(bool)> closeQuery;
};
