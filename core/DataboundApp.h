#pragma once

#include "core/DataboundAppHost.h"
#include "platform/host.h"
#include "platform/host/workspaces.h"

// Base class of a complete program, with default answers to what the framework asks of its host. Derive from
// it, show the first views in OnStarted, and call Run from `main`.
class DataboundApp : public IDataboundAppHost,
                     public IDataboundAppInfo,
                     public IStartupNotice,
                     public ITamsoCmn_App {
public:
    using Str = TmsStringT<wchar_t>;

    // `name` also names the program's document, UIConfig/NAMEUI.xml, and the user's settings.
    explicit DataboundApp(const Str& name, bool startsMaximized = false);
    ~DataboundApp() override;

    // Runs until the main frame is closed, and returns the exit code. If the environment variable TMS_SCRIPT
    // names a file, or is "-" for the standard input, commands from there control the program, and it needs
    // no screen.
    int Run();

    // IDataboundAppHost
    void AttachWinApp(CWinApp* app) override;
    void OnApplicationExit() override;
    IStartupNotice* GetStartupNotice() override { return this; }
    bool IsSingleDocumentMode() override { return false; }
    HINSTANCE GetPrevInstance() override { return nullptr; }
    int GetShowCommand() override;
    const wchar_t* GetCommandLine() override { return L""; }
    IDataboundAppInfo* GetAppInfo() override { return this; }
    void GetAppKey(Str& key) override { key = name; }
    void ShowText(const wchar_t*) override {}  // the start is too short for texts about its progress
    void Done() override;

    // ITamsoCmn_App
    CWnd* GetMainWnd() override;
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override;
    IDataContext* GetDataContext() override;
    TmsPref::GenericPrefs* GetPreferences() override;
    Str GetMessageBoxCaption() override { return name; }

protected:
    virtual void OnStarted() {}  // called when the main frame is shown: from then on, views can be shown
    // Opens a view in front of the others. It finds its data sources through `context`; null: through the
    // context of the main frame. Returns the id of the view, or an empty text if it fails.
    Str ShowView(const wchar_t* viewTemplate, IDataContext* context = nullptr);

private:
    struct Session {  // starts and ends the library, so it is the first member
        Session();
        ~Session();
    };

    bool TranslateShortcut(MSG* message);

    Session session;
    Str name;
    WorkspaceManager workspaces;

protected:
    DATABOUNDAPP_INITDATA data;  // further options, to be set before Run; `closeQuery` may also be set later
};
