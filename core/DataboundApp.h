#pragma once

#include "core/DataboundAppHost.h"
#include "platform/host.h"
#include "platform/host/workspaces.h"

// A whole program, with the usual answers to what the framework asks of it. Derive from it, show the
// documents in OnStarted, and let `main` run it.
class DataboundApp : public IDataboundAppHost,
                     public IDataboundAppInfo,
                     public IStartupNotice,
                     public ITamsoCmn_App {
public:
    using Str = TmsStringT<wchar_t>;

    // The name is that of its document, UIConfig/NAMEUI.xml, and of the user's settings.
    explicit DataboundApp(const Str& name, bool startsMaximized = false);
    ~DataboundApp() override;

    // Until its frame has closed; the exit code. With TMS_SCRIPT, a file or "-" for the standard input, it is
    // worked by commands and needs no screen.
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
    void ShowText(const wchar_t*) override {}  // it starts too quickly to be read
    void Done() override;

    // ITamsoCmn_App
    CWnd* GetMainWnd() override;
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override;
    IDataContext* GetDataContext() override;
    TmsPref::GenericPrefs* GetPreferences() override;
    Str GetMessageBoxCaption() override { return name; }

protected:
    virtual void OnStarted() {}  // the frame stands: now views can be shown
    // In front, with the data sources of this context, or of the frame. Answers its id, empty when there is
    // none.
    Str ShowView(const wchar_t* viewTemplate, IDataContext* context = nullptr);

private:
    struct Session {  // around everything else
        Session();
        ~Session();
    };

    bool TranslateShortcut(MSG* message);

    Session session;
    Str name;
    WorkspaceManager workspaces;

protected:
    DATABOUNDAPP_INITDATA data;  // for further wishes, before it runs
};
