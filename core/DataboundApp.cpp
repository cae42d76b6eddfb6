#include "core/DataboundApp.h"

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <optional>

#include "binding/ActiveViewDataContextDS.h"
#include "buttons/KeyEventByMsg.h"
#include "commandbars/ShortCutKeyMgr.h"
#include "core/AppEventBroadcaster.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"
#include "core/Script.h"
#include "core/WarningManager.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/mfc/application.h"
#include "platform/resources/lists.h"
#include "platform/utils/files.h"
#include "platform/utils/hooks.h"
#include "platform/utils/log.h"
#include "platform/utils/preferences.h"
#include "platform/utils/services.h"

static const char* const scriptFile = std::getenv("TMS_SCRIPT");

DataboundApp::Session::Session() { TmsUtl::DelayInitRegistrar::RunStartup(); }
DataboundApp::Session::~Session() { TmsUtl::DelayInitRegistrar::RunShutdown(); }

DataboundApp::DataboundApp(const Str& name, bool startsMaximized)
    : name(name),
      workspaces(name,
                 {.onSwitched = [] { IAppEventBroadcaster::Announce(L"WorkspaceChanged", false, true); },
                  .startsMaximized = startsMaximized}) {
    TmsComponent::SetAppInterface(this);
    TmsResources::AddListLater(name, SystemIO::Path::Combine(INIGetAppDir(), L"Resources/" + name, L"xml"));
    data.instance = AfxGetInstanceHandle();
    data.host = this;
    data.applicationName = name;
    data.preTranslate = TmsUtils::MakeDelegate<&DataboundApp::TranslateShortcut>(this);
    data.afterLoop = {nullptr, [](void*) { IAppEventBroadcaster::Announce(L"AppShuttingDown"); }};
    data.workspaceManager = &workspaces;
}

DataboundApp::~DataboundApp() { TmsComponent::SetAppInterface(nullptr); }

int DataboundApp::Run() {
    std::ifstream file;
    std::optional<Framework::Script> script;
    if (scriptFile) {
        const bool isPiped = std::string_view(scriptFile) == "-";
        if (!isPiped) file.open(scriptFile);
        if (!file) {
            std::fprintf(stderr, "error: cannot read the script %s\n", scriptFile);
            return 1;
        }
        script.emplace(HeadlessDisplay::Get(), isPiped ? std::cin : file).Start();
    }
    return IAppFramework::GetInstance().RunDataboundApp(data);
}

// Checks shortcuts before a document view gets the key, because the view handles every key, even Escape.
bool DataboundApp::TranslateShortcut(MSG* message) {
    const bool isKey = message->message == WM_KEYDOWN || message->message == WM_KEYUP;
    if (!isKey || ::SendMessageW(message->hwnd, WM_GETDLGCODE, VK_ESCAPE, 0) != DLGC_WANTALLKEYS)
        return false;
    ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
    auto* keys = InterfaceOf<ICmnUI_ShortCutKeyMgr>(manager);
    const auto* active = Framework::FindDataSource<ActiveViewDataContextDS>(GetDataContext());
    return keys && !manager->IsCustomizeModeOn() &&
           keys->TranslateKey(CreateKeyEventByMsg(message),
                              active ? active->GetActiveViewDataContext() : nullptr);
}

TmsStringT<wchar_t> DataboundApp::ShowView(const wchar_t* viewTemplate, IDataContext* context) {
    auto* const windows = InterfaceOf<IUserInterfaceMgr>(GetFrameworkManager());
    if (!windows || !GetMainWnd()) {
        TmsPlatform::LogOnce(
            L"ShowView has no effect before the frame exists; call it in OnStarted or later");
        return Str();
    }
    return windows->ShowView(WCmnUI_Guid(viewTemplate), context ? context : GetDataContext(), Str(), 0,
                             nullptr, WFrameWindow::NoHolder());
}

int DataboundApp::GetShowCommand() { return SW_SHOWNORMAL; }
void DataboundApp::AttachWinApp(CWinApp*) { Framework::WarningManager::OnInitInstance(); }
void DataboundApp::OnApplicationExit() { Framework::WarningManager::OnExitInstance(); }
// Called before AttachWinApp. Until OnInitInstance, MessageBoxW::Show returns the default answer of a warning
// that the user may switch off, without showing it.
void DataboundApp::Done() {
    Framework::WarningManager::OnInitInstance();
    // Otherwise a dialog in OnStarted would not notice calls of InvokeOnUIThread until the user moves the
    // mouse.
    if (auto* const windows = InterfaceOf<IUserInterfaceMgr>(GetFrameworkManager())) windows->MarkUIReady();
    OnStarted();
}

ICmnUI_FrameWrkMgr* DataboundApp::GetFrameworkManager() { return ::GetFrameworkManager(); }
CWnd* DataboundApp::GetMainWnd() {
    ICmnUI_FrameWrkMgr* manager = ::GetFrameworkManager();
    return manager ? manager->GetFrameWnd() : nullptr;
}
IDataContext* DataboundApp::GetDataContext() {
    ICmnUI_FrameWrkMgr* manager = ::GetFrameworkManager();
    return manager ? manager->GetDataContext() : nullptr;
}
TmsPref::GenericPrefs* DataboundApp::GetPreferences() { return CAppPrefManager::GetInstance().GetStore(); }
