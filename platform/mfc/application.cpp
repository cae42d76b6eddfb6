#include "platform/mfc/application.h"

#include "platform/mfc/handling.h"
#include "platform/mfc/temporary.h"
#include "platform/utils/exceptions.h"

namespace {

CWinThread* theThread = nullptr;    // the thread that owns all windows
CWinApp* theApplication = nullptr;  // the same object, or null if that is no CWinApp

std::vector<std::function<void()>>& CallsAfterMessage() {
    static std::vector<std::function<void()>>& list = *new std::vector<std::function<void()>>;
    return list;
}

std::vector<void (*)(int)>& Sweepers() {
    static std::vector<void (*)(int)>& list = *new std::vector<void (*)(int)>;
    return list;
}

}  // namespace

AFX_THREAD_STATE* AfxGetThreadState() {
    static thread_local AFX_THREAD_STATE state;
    return &state;
}

void AfxAddTemporaries(void (*sweep)(int)) { Sweepers().push_back(sweep); }

void AfxDeleteTemporaries() {
    // Functions that have opened an inner message loop may still use their temporary objects, so these are
    // kept.
    const AFX_THREAD_STATE& state = *AfxGetThreadState();
    const bool inner = state.m_nDispatchDepth || state.m_nModalLoops;
    for (const auto sweep : Sweepers()) sweep(inner ? state.m_nDispatchDepth + 1 : 0);
}

void AfxCallAfterMessage(std::function<void()> call) { CallsAfterMessage().push_back(std::move(call)); }

CWinThread* AfxGetThread() { return theThread; }
CWinApp* AfxGetApp() { return theApplication; }
CWnd* AfxGetMainWnd() { return theThread ? theThread->m_pMainWnd : nullptr; }
void AfxPostQuitMessage(int exitCode) { PostQuitMessage(exitCode); }

BOOL AfxPreTranslateInWindows(MSG* message) {
    const CWnd* const main = AfxGetMainWnd();
    const HWND mainWindow = AfxSafeHwnd(main);
    bool passedMain = false;
    for (HWND window = message->hwnd; window && !passedMain;) {
        // The parent is read first, because the handler may destroy the window.
        const HWND above = GetParent(window);
        passedMain = window == mainWindow;
        if (CWnd* object = CWnd::FromHandlePermanent(window); object && object->PreTranslateMessage(message))
            return TRUE;
        window = above;
    }
    if (passedMain || !mainWindow) return FALSE;
    CWnd* const last = CWnd::FromHandlePermanent(mainWindow);
    return last && last->PreTranslateMessage(message);
}

namespace {

// The mouse button whose press this message reports, if it is still down; 0: none.
int PressedButton(const MSG& message) {
    constexpr int buttons[] = {VK_LBUTTON, VK_RBUTTON, VK_MBUTTON};
    const UINT first = message.message < WM_MOUSEFIRST ? WM_NCLBUTTONDOWN : WM_LBUTTONDOWN;
    const UINT number = message.message - first;  // each button has a message for down, up and a double click
    if (number >= 3 * std::size(buttons) || number % 3 == 1) return 0;
    return GetKeyState(buttons[number / 3]) < 0 ? buttons[number / 3] : 0;
}

BOOL Pump(CWinThread* thread) {
    AFX_THREAD_STATE& state = *AfxGetThreadState();
    MSG message;
    if (!GetMessageW(&message, nullptr, 0, 0)) {
        state.m_msgCur = message;
        return FALSE;
    }
    state.m_msgCur = message;

    // While a press is handled, a dialog may open, for instance because a text field loses the focus. The
    // dialog then gets the release of the button, and the pressed window must not go on waiting for it.
    const int button = PressedButton(message);
    const auto isPressOver = [button] { return button && GetKeyState(button) >= 0; };

    // Inner loops overwrite m_msgCur, so the message is handled from a copy.
    {
        const AfxHandling handling(message.hwnd, true);  // registers the window for AfxHandling::IsRunning
        const MSG* const outer = std::exchange(state.m_pMsgPreTranslated, &message);
        BOOL handled = TRUE;
        try {
            handled = thread ? thread->PreTranslateMessage(&message) : AfxPreTranslateInWindows(&message);
        } catch (...) {
            AfxReportException(message);
        }
        state.m_pMsgPreTranslated = outer;
        const bool isOnFrame = message.message < WM_MOUSEFIRST;
        // A press on the window's frame is dropped if the button has been released in the meantime. Otherwise
        // the window would wait for this release, which has already happened.
        if (!handled && !(isOnFrame && isPressOver())) {
            TranslateMessage(&message);
            DispatchMessageW(&message);
        }
    }
    if (isPressOver() && GetCapture() == message.hwnd) ReleaseCapture();
    for (const auto& call : std::exchange(CallsAfterMessage(), {})) TmsPlatform::Guarded(call);
    return TRUE;
}

}  // namespace

BOOL AfxPumpMessage() { return theThread ? theThread->PumpMessage() : Pump(nullptr); }

CWinThread::CWinThread() {
    AfxConnectWindows();
    if (!theThread) theThread = this;
}

CWinThread::~CWinThread() {
    if (theThread == this) theThread = nullptr;
}

BOOL CWinThread::PumpMessage() { return Pump(this); }
BOOL CWinThread::PreTranslateMessage(MSG* message) { return AfxPreTranslateInWindows(message); }

int CWinThread::Run() {
    MSG waiting;
    bool idle = true;
    for (LONG count = 0;;) {
        while (idle && !PeekMessageW(&waiting, nullptr, 0, 0, PM_NOREMOVE)) idle = OnIdle(count++);
        do {
            if (!PumpMessage()) return ExitInstance();
            if (IsIdleMessage(&AfxGetThreadState()->m_msgCur)) {
                idle = true;
                count = 0;
            }
        } while (PeekMessageW(&waiting, nullptr, 0, 0, PM_NOREMOVE));
    }
}

BOOL CWinThread::OnIdle(LONG) {
    AfxDeleteTemporaries();
    return FALSE;
}

BOOL CWinThread::IsIdleMessage(MSG* message) {
    if (message->message == WM_PAINT || message->message == WM_TIMER) return FALSE;
    if (message->message != WM_MOUSEMOVE && message->message != WM_NCMOUSEMOVE) return TRUE;
    AFX_THREAD_STATE& state = *AfxGetThreadState();
    if (state.m_ptCursorLast == message->pt && state.m_nMsgLast == message->message) return FALSE;
    state.m_ptCursorLast = message->pt;
    state.m_nMsgLast = message->message;
    return TRUE;
}

int CWinThread::ExitInstance() { return static_cast<int>(AfxGetThreadState()->m_msgCur.wParam); }

CWinApp::CWinApp(const wchar_t* name, const wchar_t* helpFile)
    : m_pszAppName(name ? name : L""), m_pszHelpFilePath(helpFile ? helpFile : L"") {
    if (theThread == this) theApplication = this;
}

CWinApp::~CWinApp() {
    if (theApplication == this) theApplication = nullptr;
}

BOOL CWinApp::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) {
    return CWinThread::OnCmdMsg(id, code, extra, handlerInfo) ||
           (commandTarget && commandTarget->OnCmdMsg(id, code, extra, handlerInfo));
}

BOOL AfxWinInit(HINSTANCE instance, HINSTANCE, const wchar_t* commandLine, int show) {
    AfxConnectWindows();
    AFX_MODULE_STATE* const state = AfxGetAppModuleState();
    state->m_hCurrentInstanceHandle = instance;
    if (!state->m_hCurrentResourceHandle) state->m_hCurrentResourceHandle = instance;
    if (CWinApp* const app = AfxGetApp()) {
        app->m_hInstance = instance;
        app->m_strCmdLine = commandLine ? commandLine : L"";
        app->m_nCmdShow = show;
    }
    return TRUE;
}
