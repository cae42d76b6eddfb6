/*
 * Gives each test a running framework manager over a small UI document in a test folder. The
 * constructor points TMS_APP_DIR at that folder, writes the document and then initializes the
 * manager with a workspace manager that counts its change calls. Tests call Load before they
 * inspect the application and user configurations, and can read the messages shown since setup
 * through a shared list.
 */
#pragma once
// A test fixture with an application, its UI document on disk, and a user's workspace.

#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "platform/host/workspaces.h"
#include "tests/support/folder.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

class WorkspaceTest : public testing::Test {
protected:
    using Str = TmsStringT<wchar_t>;

    // These three ids are repeated as literals in the document that the constructor writes, so
    // both places must change together.
    static constexpr wchar_t tools[] = L"11111111-0000-4000-8000-000000000001";
    static constexpr wchar_t button[] = L"22222222-0000-4000-8000-000000000001";
    static constexpr wchar_t statusBar[] = L"8dd1c11e-7a20-4c92-b635-4b1ef0073493";

    // Registers itself as the application interface for as long as it lives. Main window and
    // preferences are null, so code under test has to cope without them.
    class Host : public ITamsoCmn_App {
    public:
        explicit Host(ICmnUI_FrameWrkMgr* manager) : manager(manager) { TmsComponent::SetAppInterface(this); }
        ~Host() override { TmsComponent::SetAppInterface(nullptr); }
        CWnd* GetMainWnd() override { return nullptr; }
        ICmnUI_FrameWrkMgr* GetFrameworkManager() override { return manager; }
        IDataContext* GetDataContext() override { return manager->GetDataContext(); }
        TmsPref::GenericPrefs* GetPreferences() override { return nullptr; }
        Str GetMessageBoxCaption() override { return L"Demo"; }

    private:
        ICmnUI_FrameWrkMgr* manager;
    };

    class Workspaces : public WorkspaceManager {
    public:
        // Both counters rise before the base class is called, so a call that throws is counted as
        // well. Equal numbers mean that each begun change was ended.
        int begun = 0, ended = 0;
        bool throws = false;

        Workspaces() : WorkspaceManager(L"Demo") {}
        void BeginChange(int a, bool b) override { ++begun, WorkspaceManager::BeginChange(a, b); }
        void EndChange(int a, bool b) override { ++ended, WorkspaceManager::EndChange(a, b); }
        int ImportApplicationPart(const Str& file) override {
            // Throws before the base class does anything, which imitates an import that fails at
            // its start.
            if (throws) throw Str(L"broken");
            return WorkspaceManager::ImportApplicationPart(file);
        }
    };

    WorkspaceTest() {
        setenv("TMS_APP_DIR", folder.Path("app").c_str(), 1);
        WriteFile(
            "app/UIConfig/DemoUI.xml",
            "<uiConfig><applicationInfo name='Demo' framework='Frame' version='22'/><items>"
            "<itemData guid='22222222-0000-4000-8000-000000000001' type='pushButton'/></items><commandBars>"
            "<commandBarData guid='11111111-0000-4000-8000-000000000001' type='toolbar' userCaption='Tools'>"
            "<toolbar><item guidRef='22222222-0000-4000-8000-000000000001'/></toolbar></commandBarData>"
            "<commandBarData guid='8dd1c11e-7a20-4c92-b635-4b1ef0073493' type='toolbar' userCaption='Status' "
            "unlisted='true'><toolbar/></commandBarData></commandBars></uiConfig>");
        // Must exist before InitializeFrmWk, since the init data carries just a raw pointer to it.
        workspaces = std::make_unique<Workspaces>();
        CMNUI_FRMWK_INITDATA data;
        data.workspaceManager = workspaces.get();
        data.appName = data.configFilePrefix = L"Demo";
        data.frameworkName = L"Frame";
        data.frameworkVersion = L"22";
        manager.InitializeFrmWk(data);
        // Drops messages from the initialization, so that a test sees only those it causes.
        messages.clear();
    }
    ~WorkspaceTest() override {
        unsetenv("TMS_APP_DIR");
        // Workspaces are stored under the profile root and not in the test folder, so they are
        // removed here to keep them out of the next test.
        std::filesystem::remove_all(TmsPlatform::ToUtf8(TmsKernel::GetProfileRoot()) + "/Workspaces");
    }

    void WriteFile(const std::string& name, std::string_view text) {
        const std::wstring path = folder.Wide(name);
        // Cuts the path at its last slash: for "app/UIConfig/DemoUI.xml" the folders up to
        // "UIConfig" are created before the file is written.
        TmsKernel::CreateFolders(path.substr(0, path.rfind(L'/')));
        ASSERT_TRUE(TmsKernel::ReplaceFile(path, text));
    }
    WAppUIConfig& App() { return manager.GetFrameWorkMgrPriv()->GetAppUIConfig(); }
    WUserUIConfig& User() { return manager.GetFrameWorkMgrPriv()->GetUserUIConfig(); }
    WXmlNode UserRoot() { return User().GetDoc().GetRootNode(); }
    // The user configuration is loaded only if the application's loads. A failure ends just this
    // function, and the calling test goes on.
    void Load() { ASSERT_TRUE(App().Load() && User().Load()); }
    Str CurrentFile() { return workspaces->GetCurrentWorkspaceFile().GetPath(); }
    // An unreadable file gives "none", so tests can compare missing files like any other content.
    static std::string Bytes(const Str& path) { return TmsKernel::ReadFile(path.AsView()).value_or("none"); }

    const TestFolder folder;
    // Members are destroyed in reverse order: the host unregisters first, then the manager goes,
    // and only then the workspace manager it was given.
    std::unique_ptr<Workspaces> workspaces;
    WAppFrameWrkMgr manager{nullptr};
    Host host{&manager};
    std::vector<Str>& messages = TmsComponent::MessageMgr::ShownTexts();
};
