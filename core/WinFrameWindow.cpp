#include "core/WinFrameWindow.h"

#include "buttons/KeyEventByMsg.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "core/AppEventBroadcaster.h"
#include "core/Customize.h"
#include "core/GlobalEventBroadcaster.h"
#include "core/IFrameWrkMgr.h"
#include "core/RadialCtlMgr.h"
#include "datasources/WheelRouting.h"
#include "frames/FrameVisual.h"
#include "frames/FrameWindow.h"
#include "frames/Visual.h"
#include "items/ILayoutItem.h"
#include "platform/resources.h"
#include "platform/utils/services.h"

namespace Framework::UI {
namespace {

using Str = TmsStringT<wchar_t>;

template <class F, class... Args>
void CallHandler(const F& handler, Args&&... arguments) {
    if (handler) handler(std::forward<Args>(arguments)...);
}

}  // namespace

WinFrameWindow::WinFrameWindow(IVisual& visual, WFrameWindow& frame, const RequestHandlers& requests,
                               const EventHandlers& events)
    : WFrameChromeMixin(static_cast<CWnd&>(*this), frame.IElement::GetId(), frame.GetChromeKind()),
      WSizingMixin(*this, visual, &frame),
      requests(requests),
      events(events) {
    mixins.Add(static_cast<WFrameChromeMixin*>(this));
    mixins.Add(static_cast<WSizingMixin*>(this));
    InitializeFrame();
    SetIncreaseOnly(true);
}

WinFrameWindow::~WinFrameWindow() { DestroyWindow(); }

CRect WinFrameWindow::GetFrameRect() const {
    CRect rect;
    GetWindowRect(&rect);
    return rect;
}
CRect WinFrameWindow::GetInnerRect() const {
    CRect rect = GetFrameRect();
    const_cast<WinFrameWindow*>(this)->WSizingMixin::AdjustWindowRectDown(rect);
    return rect;
}
CRect WinFrameWindow::GetFrameClientRect() const {
    CRect rect;
    GetClientRect(&rect);
    return rect;
}

bool WinFrameWindow::CreateFrame(const Str& className, const Str& icon, const Str& title, int showState) {
    enum State { Hidden = 0, Shown = 1, MaximizedFromSaved = 2, Maximized = 3 };
    iconName = icon;
    WNDCLASSEXW windowClass{};
    windowClass.cbSize = sizeof(windowClass);
    windowClass.lpfnWndProc = &DefWindowProcW;
    windowClass.hInstance = AfxGetInstanceHandle();
    windowClass.lpszClassName = className.c_str();
    if (!RegisterClassExW(&windowClass) && GetLastError() != ERROR_CLASS_ALREADY_EXISTS) return false;
    if (!CreateEx(WS_EX_APPWINDOW, className.c_str(), title.c_str(), WS_OVERLAPPEDWINDOW, CRect(), nullptr,
                  0))
        return false;
    if (showState == Hidden) {
        ShowWindow(SW_HIDE);
        return true;
    }
    if (showState == Shown) {
        ShowWindow(SW_SHOWDEFAULT);
    } else if (showState == Maximized) {
        ShowWindow(SW_SHOWMAXIMIZED);
    } else if (showState == MaximizedFromSaved) {
        WINDOWPLACEMENT placement;
        GetWindowPlacement(&placement);
        placement.rcNormalPosition = GetSavedRect();
        placement.showCmd = ApplicationInfo::AppStartup().startsHidden ? SW_HIDE : SW_SHOWMAXIMIZED;
        SetWindowPlacement(&placement);
    }
    SetForegroundWindow();
    return true;
}

void WinFrameWindow::ShowFrame(bool show) {
    if (m_hWnd) ShowWindow(show ? SW_SHOWNA : SW_HIDE);
}
void WinFrameWindow::SetTitle(const Str& title) {
    if (m_hWnd) SetWindowText(title.c_str());
}

void WinFrameWindow::OnScaleChanged(double scale) {
    if (!m_hWnd) return;
    icons.Show(*this, Resources::GetIcon(iconName));
    SetRedraw(FALSE);
    CallHandler(requests.changeChrome, &scale);
    SetRedraw(TRUE);
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_FRAME);
}

// Messages

bool WinFrameWindow::RelayMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) {
    auto& application = IAppEventBroadcaster::GetInstance();
    const IGlobalEventBroadcaster& global = IGlobalEventBroadcaster::GetInstance();
    result = 0;
    if (RelayFrameMessage(message, wParam, lParam)) return true;
    if (message == WM_GETFRAMEWORKMGR) {
        result = reinterpret_cast<LRESULT>(GetFrameworkManager());
    } else if (message == global.GetWindowMessageID()) {
        global.DispatchEvent(static_cast<unsigned long>(wParam), static_cast<GlobalEvents::Id>(lParam));
    } else if (message == global.GetParametrizedWindowMessageID()) {
        global.DispatchParametrizedEvent(static_cast<GlobalEvents::Id>(wParam), lParam);
    } else if (message != WM_NOTIFYAPP) {
        if (message == WM_COMMAND &&
            (wParam == ID_HELP_INDEX || wParam == ID_CONTEXT_HELP || wParam == ID_HELP))
            application.NotifyListenersOnIdle(L"OnHelp", static_cast<unsigned long long>(wParam));
        return false;
    }
    return true;
}

LRESULT WinFrameWindow::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return mixins.WindowProc(message, wParam, lParam, [&]() -> LRESULT {
        LRESULT result = 0;
        if (RelayMessage(message, wParam, lParam, result)) return result;
        result = CWnd::WindowProc(message, wParam, lParam);
        if (message == WM_FONTCHANGE) IAppEventBroadcaster::Announce(L"OnFontChange", Str());
        return result;
    });
}

const AFX_MSGMAP* WinFrameWindow::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                {
                                    On<WM_CREATE, &WinFrameWindow::OnCreate>(),
                                    On<WM_NCACTIVATE, &WinFrameWindow::OnNcActivate>(),
                                    On<WM_ACTIVATE, &WinFrameWindow::OnActivate>(),
                                    On<WM_ACTIVATEAPP, &WinFrameWindow::OnActivateApp>(),
                                    On<WM_SETFOCUS, &WinFrameWindow::OnSetFocus>(),
                                    On<WM_KILLFOCUS, &WinFrameWindow::OnKillFocus>(),
                                    On<WM_ENABLE, &WinFrameWindow::OnEnable>(),
                                    On<WM_CLOSE, &WinFrameWindow::OnClose>(),
                                    On<WM_HOLDCAPTION, &WinFrameWindow::OnHoldCaption>(),
                                    On<WM_QUERYENDSESSION, &WinFrameWindow::OnQueryEndSession>(),
                                });
    return &map;
}

int WinFrameWindow::OnCreate(CREATESTRUCTW*) {
    Str title;
    CallHandler(requests.getTitle, title);
    SetWindowText(title.c_str());
    icons.Show(*this, Resources::GetIcon(iconName));
    CallHandler(events.onCreated);
    return static_cast<int>(Default());
}

BOOL WinFrameWindow::OnNcActivate(BOOL active) {
    return !active && captionHolds ? FALSE : static_cast<BOOL>(Default());
}

void WinFrameWindow::OnActivate(UINT state, CWnd*, BOOL) {
    const Alive alive(this);
    Default();
    if (alive) CallHandler(events.onActive, state != WA_INACTIVE);
}

void WinFrameWindow::OnActivateApp(BOOL active, DWORD) {
    CallHandler(events.onApplicationActive, active != FALSE);
    Default();
    IAppEventBroadcaster::Announce(L"AppActivationChange", active != FALSE);
}

void WinFrameWindow::OnSetFocus(CWnd* former) {
    const Alive alive(this);
    CallHandler(events.onFocus, PEHandle(AfxSafeHwnd(former)));
    ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
    if (IRadialCtlMgr* radial = alive && manager ? manager->GetRadialControlMgr() : nullptr)
        radial->SetFocusWindow(m_hWnd);
}

void WinFrameWindow::OnKillFocus(CWnd*) { CallHandler(events.onFocusLost); }
void WinFrameWindow::OnEnable(BOOL enabled) { CallHandler(events.onEnabled, enabled != FALSE); }

void WinFrameWindow::OnClose() {
    if (!requests.mayClose || requests.mayClose()) Default();
}

LRESULT WinFrameWindow::OnQueryEndSession(WPARAM, LPARAM reason) {
    return reason == ENDSESSION_CLOSEAPP || !requests.mayEndSession || requests.mayEndSession();
}

BOOL WinFrameWindow::PreTranslateMessage(MSG* message) {
    if (mixins.PreTranslateMessage(message) || (requests.preTranslate && requests.preTranslate(message)))
        return TRUE;
    if (message->message == WM_MOUSEWHEEL && WheelRouting::ForwardToWindowUnderCursor(message, this))
        return TRUE;
    ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
    const UINT kind = message->message;
    const bool isKey = kind == WM_KEYDOWN || kind == WM_KEYUP || kind == WM_SYSKEYDOWN || kind == WM_SYSKEYUP;
    if (isKey && !(manager && manager->IsCustomizeModeOn()))
        if (ICmnUI_ShortCutKeyMgr* keys = Internal::Customize().GetShortCutKeyMgr())
            if (keys->TranslateKey(CreateKeyEventByMsg(message), nullptr)) return TRUE;
    return CWnd::PreTranslateMessage(message);
}

}  // namespace Framework::UI
