#include "core/WinApplication.h"

#include <algorithm>

#include "binding/IDataContext.h"
#include "containers/DocumentTabSwitcher.h"
#include "core/AppEventBroadcaster.h"
#include "core/DataboundAppHost.h"
#include "core/IFrameWrkMgr.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/OleClipboardInterface.h"
#include "platform/display.h"
#include "platform/host.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/exceptions.h"

namespace Framework::UI {
namespace {

// Frequent messages after which no idle pass is needed.
bool NeedsNoIdlePass(const MSG& message) {
    static constexpr UINT quiet[] = {WM_TIMER, 0x8002, 0xB434, 0xB450, 0xB451, 0xB452};
    return std::find(std::begin(quiet), std::end(quiet), message.message) != std::end(quiet);
}

// A script gets a turn after this many idle passes in a row. Otherwise the script would never continue while
// a host requests idle passes all the time, for instance to render continuously.
constexpr LONG longIdleWork = 100;

// Lets a headless display run the next command of a script, which it does only while the program waits.
void LetScriptRun() {
    IDisplay& display = IDisplay::Get();
    if (display.IsHeadless() && display.IsAttended()) display.WaitForEvent(std::nullopt);
}

}  // namespace

WinApplication::WinApplication(const DATABOUNDAPP_INITDATA& data, const EventHandlers& events)
    : data(data), onIdle(events.onIdle), clipboard(std::make_unique<Internal::OleClipboardInterface>()) {
    TmsClip::SetClipboardInterface(clipboard.get());
}

WinApplication::~WinApplication() { TmsClip::SetClipboardInterface(nullptr); }

bool WinApplication::Initialize(int& exitCode) {
    exitCode = 0;
    IDataboundAppHost& host = *data.host;
    const int show = host.GetShowCommand();
    const wchar_t* const commandLine = host.GetCommandLine();
    if (!AfxWinInit(data.instance, host.GetPrevInstance(), commandLine, show) || !InitApplication()) {
        exitCode = 1;
        return false;
    }
    if (InitInstance()) return true;
    exitCode = ExitInstance();
    return false;
}

void WinApplication::AttachHost() { data.host->AttachWinApp(this); }

void WinApplication::SetMainFrame(IVisual* frame) { m_pMainWnd = frame ? frame->GetWindow() : nullptr; }

int WinApplication::Run() {
    IAppEventBroadcaster::Announce(L"OnBeginMessageLoop");
    if (data.beforeLoop) data.beforeLoop();
    RunMessageLoop(true);
    WToolTipController::Instance().CancelToolTips();
    // Closes menus first: they may use the data contexts of documents, which the program destroys next.
    IDataContext* root = GetFrameworkManager() ? GetFrameworkManager()->GetDataContext() : nullptr;
    if (auto* manager = UIMgrOf(root)) {
        manager->CloseAllPopups();
        manager->FlushClosedFrames();
    }
    if (data.afterLoop) TmsPlatform::CallProgram(L"afterLoop", [this] { data.afterLoop(); });
    return ExitInstance();
}

bool WinApplication::RunMessageLoop(bool argument) {
    bool isIdleDue = true;
    LONG idleCount = 0;
    MSG& current = AfxGetThreadState()->m_msgCur;
    for (;;) {
        bool continues = true;
        if (data.loopPredicate)
            TmsPlatform::CallProgram(L"loopPredicate", [&] { continues = data.loopPredicate(argument); });
        if (!continues) return false;
        if (PeekMessageW(&current, nullptr, 0, 0, PM_NOREMOVE)) {
            if (!PumpMessage()) return true;
            if (!NeedsNoIdlePass(current) && IsIdleMessage(&current)) {
                isIdleDue = true;
                idleCount = 0;
            }
        } else if (isIdleDue) {
            isIdleDue = OnIdle(idleCount++) != 0;
            if (isIdleDue && idleCount % longIdleWork == 0) LetScriptRun();
        } else {
            if (data.beforeWait) TmsPlatform::CallProgram(L"beforeWait", [this] { data.beforeWait(); });
            MSG next;
            if (!PeekMessageW(&next, nullptr, 0, 0, PM_NOREMOVE)) WaitMessage();
        }
    }
}

void WinApplication::PostClose() {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    CWnd* const named = app ? app->GetMainWnd() : nullptr;
    if (CWnd* const window = named ? named : m_pMainWnd) window->PostMessage(WM_CLOSE, 0, 0);
}

BOOL WinApplication::InitInstance() {
    TmsComponent::SetWinApp(this);
    WTamsoWinApp::InitInstance();
    return TRUE;
}

int WinApplication::ExitInstance() {
    TmsPlatform::CallProgram(L"OnApplicationExit", [this] { data.host->OnApplicationExit(); });
    TmsComponent::SetWinApp(nullptr);
    return WTamsoWinApp::ExitInstance();
}

BOOL WinApplication::PreTranslateMessage(MSG* message) {
    if (DocumentTabSwitcher::Instance().HandleKey(*message)) return TRUE;
    bool isHandled = false;
    if (data.preTranslate)
        TmsPlatform::CallProgram(L"preTranslate", [&] { isHandled = data.preTranslate(message); });
    return isHandled || WTamsoWinApp::PreTranslateMessage(message);
}

BOOL WinApplication::OnIdle(LONG count) {
    bool hostWantsMore = false;
    if (onIdle) TmsPlatform::CallProgram(L"The idle pass", onIdle);
    if (data.onIdle) TmsPlatform::CallProgram(L"onIdle", [&] { hostWantsMore = data.onIdle(count); });
    return WTamsoWinApp::OnIdle(count) || hostWantsMore;
}

BOOL WinApplication::IsIdleMessage(MSG* message) {
    return !NeedsNoIdlePass(*message) && WTamsoWinApp::IsIdleMessage(message);
}

BOOL WinApplication::OnDDECommand(const wchar_t* text) {
    return data.onDdeCommand && data.onDdeCommand(text);
}

}  // namespace Framework::UI
