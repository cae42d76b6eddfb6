#include "core/DataboundApp.h"

#include "buttons/KeyEventByMsg.h"
#include "commandbars/ShortCutKeyMgr.h"
#include "core/AppEventBroadcaster.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"
#include "core/WarningManager.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/mfc.h"
#include "platform/resources.h"
#include "platform/utils/files.h"
#include "platform/utils/hooks.h"
#include "platform/utils/services.h"

DataboundApp::Session::Session() { TmsUtl::DelayInitRegistrar::RunStartup(); }
DataboundApp::Session::~Session() { TmsUtl::DelayInitRegistrar::RunShutdown(); }

DataboundApp::DataboundApp(const Str& name, bool startsMaximized)
    : name(name),
      workspaces(
          name,
          {.onSwitched =
               [] { IAppEventBroadcaster::GetInstance().NotifyListeners(L"WorkspaceChanged", false, true); },
           .startsMaximized = startsMaximized}) {
    TmsComponent::SetAppInterface(this);
    const Str resources = SystemIO::Path::Combine(INIGetAppDir(), L"Resources/" + name, L"xml");
    if (SystemIO::File::Exists(resources)) Framework::Resources::AddList(name.c_str(), resources);
}

DataboundApp::~DataboundApp() { TmsComponent::SetAppInterface(nullptr); }

int DataboundApp::Run() {
    DATABOUNDAPP_INITDATA data;
    data.instance = AfxGetInstanceHandle();
    data.host = this;
    data.applicationName = name;
    data.closeQuery = TmsUtils::MakeDelegate<&DataboundApp::MayClose>(this);
    data.preTranslate = TmsUtils::MakeDelegate<&DataboundApp::TranslateShortcut>(this);
    data.afterLoop = {nullptr,
                      [](void*) { IAppEventBroadcaster::GetInstance().NotifyListeners(L"AppShuttingDown"); }};
    data.workspaceManager = &workspaces;
    return IAppFramework::GetInstance().RunDataboundApp(data);
}

// A document takes every key, even Escape, so the shortcuts have to come first there.
bool DataboundApp::TranslateShortcut(MSG* message) {
    const bool isKey = message->message == WM_KEYDOWN || message->message == WM_KEYUP;
    if (!isKey || ::SendMessageW(message->hwnd, WM_GETDLGCODE, VK_ESCAPE, 0) != DLGC_WANTALLKEYS)
        return false;
    ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
    auto* keys = InterfaceOf<ICmnUI_ShortCutKeyMgr>(manager);
    auto* userInterface = InterfaceOf<IUserInterfaceMgr>(manager);
    return keys && userInterface && !manager->IsCustomizeModeOn() &&
           keys->TranslateKey(CreateKeyEventByMsg(message), userInterface->GetActiveViewDataContext());
}

TmsStringT<wchar_t> DataboundApp::ShowView(const wchar_t* viewTemplate, IDataContext* context) {
    return GetFrameworkManager()->GetInterface<IUserInterfaceMgr>()->ShowView(
        WCmnUI_Guid(viewTemplate), context ? context : GetDataContext(), Str(), 0, nullptr,
        WFrameWindow::NoHolder());
}

int DataboundApp::GetShowCommand() { return SW_SHOWNORMAL; }
void DataboundApp::AttachWinApp(CWinApp*) { Framework::WarningManager::OnInitInstance(); }
void DataboundApp::OnApplicationExit() { Framework::WarningManager::OnExitInstance(); }
void DataboundApp::ShowText(const wchar_t* text) { OutputDebugStringW((Str(text) + L"\n").c_str()); }
void DataboundApp::Done() {
    ShowText(L"Started");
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
