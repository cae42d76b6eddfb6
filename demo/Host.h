#pragma once

#include <memory>

#include "core/DataboundAppHost.h"
#include "demo/Documents.h"
#include "platform/host.h"
#include "platform/host/workspaces.h"
#include "platform/mfc.h"

// The program as the framework sees it.
class Host : public IDataboundAppHost, public IDataboundAppInfo, public IStartupNotice, public ITamsoCmn_App {
public:
    using Str = TmsStringT<wchar_t>;

    Host();
    ~Host() override;
    int Run();
    Documents& GetDocuments() { return documents; }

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
    ITamsoCmn_View* GetActiveView() override;
    ITamsoCmn_View* GetViewOfDataContext(IDataContext* context) override;
    TmsPref::GenericPrefs* GetPreferences() override;
    Str GetMessageBoxCaption() override { return L"Demo"; }

private:
    bool TranslateShortcut(MSG* message);

    WorkspaceManager workspaces;
    Documents documents;
};
