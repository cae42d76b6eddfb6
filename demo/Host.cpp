#include "demo/Host.h"

#include <algorithm>

#include "buttons/KeyEventByMsg.h"
#include "commandbars/ShortCutKeyMgr.h"
#include "core/AppEventBroadcaster.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "core/WarningManager.h"
#include "demo/Document.h"
#include "platform/resources.h"
#include "platform/utils/files.h"
#include "platform/utils/services.h"

namespace {
constexpr wchar_t applicationKey[] = L"Demo";
constexpr wchar_t openCommand[] = L"open ";  // a path follows
}  // namespace

Host::Host(Options newOptions)
    : options(std::move(newOptions)),
      workspaces(
          L"Demo",
          {.onSwitched =
               [] { IAppEventBroadcaster::GetInstance().NotifyListeners(L"WorkspaceChanged", false, true); },
           .startsMaximized = !options.hasFrameForEachDrawing}),
      documents(options.drawings),
      handOver(applicationKey) {
    TmsComponent::SetAppInterface(this);
    Framework::Resources::AddList(L"Demo",
                                  SystemIO::Path::Combine(INIGetAppDir(), L"Resources/Demo", L"xml"));
}

Host::~Host() { TmsComponent::SetAppInterface(nullptr); }

int Host::Run() {
    DATABOUNDAPP_INITDATA data;
    data.instance = AfxGetInstanceHandle();
    data.host = this;
    data.applicationName = L"Demo";
    data.onDdeCommand = TmsUtils::MakeDelegate<&Host::OnCommandOfLaterStart>(this);
    data.closeQuery = TmsUtils::MakeDelegate<&Documents::MayCloseAll>(&documents);
    data.preTranslate = TmsUtils::MakeDelegate<&Host::TranslateShortcut>(this);
    data.afterLoop = {nullptr,
                      [](void*) { IAppEventBroadcaster::GetInstance().NotifyListeners(L"AppShuttingDown"); }};
    data.workspaceManager = &workspaces;
    return IAppFramework::GetInstance().RunDataboundApp(data);
}

// A drawing takes every key, so the shortcuts have to come first there.
bool Host::TranslateShortcut(MSG* message) {
    Document* document =
        message->message == WM_KEYDOWN || message->message == WM_KEYUP ? documents.GetActive() : nullptr;
    if (!document || message->hwnd != document->GetView().GetWindow()) return false;
    auto* keys = GetFrameworkManager()->GetInterface<ICmnUI_ShortCutKeyMgr>();
    return keys && keys->TranslateKey(CreateKeyEventByMsg(message), document->GetContext());
}

void Host::AttachWinApp(CWinApp* app) {
    app->SetCommandTarget(&documents);
    Framework::WarningManager::OnInitInstance();
    for (const Str& file : options.files) documents.Open(file);
    handOver.StartTaking();
}
void Host::ShowText(const wchar_t* text) { OutputDebugStringW((Str(text) + L"\n").c_str()); }
void Host::OnApplicationExit() {
    handOver.StopTaking();
    Framework::WarningManager::OnExitInstance();
}

void Host::OpenInRunningProgram(std::vector<Str>& files) {
    HandOver running(applicationKey);
    const auto refused = std::find_if(files.begin(), files.end(),
                                      [&](const Str& file) { return !running.Give(openCommand + file); });
    files.erase(files.begin(), refused);
}
bool Host::OnCommandOfLaterStart(const Str& command) {
    if (!command.BeginsWith(openCommand)) return false;
    documents.Open(command.Mid(Str(openCommand).GetLength()));
    return true;
}

bool Host::QueryService(const GUID& id, TmsUtils::Any& service) {
    if (id != kExtensionServiceId) return false;
    service = std::shared_ptr<TmsComponent::IExtensionManager>(extensions);
    return true;
}
ICmnUI_FrameWrkMgr* Host::GetFrameworkManager() { return ::GetFrameworkManager(); }
CWnd* Host::GetMainWnd() {
    ICmnUI_FrameWrkMgr* manager = ::GetFrameworkManager();
    return manager ? manager->GetFrameWnd() : nullptr;
}
IDataContext* Host::GetDataContext() {
    ICmnUI_FrameWrkMgr* manager = ::GetFrameworkManager();
    return manager ? manager->GetDataContext() : nullptr;
}
TmsPref::GenericPrefs* Host::GetPreferences() { return CAppPrefManager::GetInstance().GetStore(); }

ITamsoCmn_View* Host::GetActiveView() {
    Document* document = documents.GetActive();
    return document ? &document->GetView() : nullptr;
}
ITamsoCmn_View* Host::GetViewOfDataContext(IDataContext* context) {
    Document* document = documents.Find(context);
    return document ? &document->GetView() : nullptr;
}
