#pragma once

#include <memory>

#include "core/DataboundAppHost.h"
#include "demo/Documents.h"
#include "demo/Extensions.h"
#include "platform/host.h"
#include "platform/host/hand-over.h"
#include "platform/host/workspaces.h"
#include "platform/mfc.h"

// The program as the framework sees it.
class Host : public IDataboundAppHost, public IDataboundAppInfo, public IStartupNotice, public ITamsoCmn_App {
public:
    using Str = TmsStringT<wchar_t>;

    struct Options {
        Str commandLine;
        bool hasFrameForEachDrawing = false;
        int drawings = 1;  // to begin with
        std::vector<Str> files;
    };

    explicit Host(Options options);
    ~Host() override;
    int Run();
    // Those that it does not take stay.
    static void OpenInRunningProgram(std::vector<Str>& files);
    Documents& GetDocuments() { return documents; }
    Extensions& GetExtensions() { return *extensions; }

    // IDataboundAppHost
    void AttachWinApp(CWinApp* app) override;
    void OnApplicationExit() override;
    IStartupNotice* GetStartupNotice() override { return this; }
    bool IsSingleDocumentMode() override { return options.hasFrameForEachDrawing; }
    HINSTANCE GetPrevInstance() override { return nullptr; }
    int GetShowCommand() override { return SW_SHOWNORMAL; }
    const wchar_t* GetCommandLine() override { return options.commandLine.c_str(); }
    IDataboundAppInfo* GetAppInfo() override { return this; }
    void GetAppKey(Str& key) override { key = L"Demo"; }
    void ShowText(const wchar_t* text) override;
    void Done() override { ShowText(L"Started"); }

    // ITamsoCmn_App
    bool QueryService(const GUID& id, TmsUtils::Any& service) override;
    CWnd* GetMainWnd() override;
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override;
    IDataContext* GetDataContext() override;
    ITamsoCmn_View* GetActiveView() override;
    ITamsoCmn_View* GetViewOfDataContext(IDataContext* context) override;
    TmsPref::GenericPrefs* GetPreferences() override;
    Str GetMessageBoxCaption() override { return L"Demo"; }

private:
    bool TranslateShortcut(MSG* message);
    bool OnCommandOfLaterStart(const Str& command);

    Options options;
    WorkspaceManager workspaces;
    Documents documents;
    std::shared_ptr<Extensions> extensions = std::make_shared<Extensions>();
    HandOver handOver;
};
