#include "frames/MFCFrameVisual.h"

#include "buttons/IFlyoutConductor.h"
#include "buttons/KeyEventByMsg.h"
#include "commandbars/BarInstance.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "containers/CompositeItem.h"
#include "core/AppEventBroadcaster.h"
#include "core/FrameWrkMgr.h"
#include "core/GlobalEventBroadcaster.h"
#include "core/RadialCtlMgr.h"
#include "datasources/WheelRouting.h"
#include "frames/FrameMessageFilter.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "items/AfterUse.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/services.h"
#include "platform/host.h"
#include "platform/mfc/application.h"
#include "platform/resources.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"
#include "platform/windows/focus.h"
#include "platform/windows/pens.h"

namespace {

using Str = TmsStringT<wchar_t>;

// The registered messages for events between programs. They are set when the first frame is created.
UINT globalEventMessage = 0;
UINT globalValueMessage = 0;

bool IsInBar(HWND window) {
    while (window && !dynamic_cast<Framework::Internal::IBarInstance*>(CWnd::FromHandlePermanent(window)))
        window = ::GetParent(window);
    return window;
}

const wchar_t* EventOf(UINT message) {
    switch (message) {
        case WM_PENMESSAGE:
            return L"OnPenMessage";
        case WM_PENPROXIMITY:
            return L"OnPenProximity";
        case WM_PENCHANGE:
            return L"OnPenChange";
        case WM_ENDSESSION:
            return L"OnEndSession";
        case WM_THEMECHANGED:
            return L"OnThemeChange";
        default:
            return nullptr;
    }
}

// Whether `frame` is the innermost frame around the window. Other frames, like the main frame, may get the
// same key message afterwards, but must not translate the shortcut again.
bool IsFirstFrameOf(HWND window, const WMFCFrameVisual* frame) {
    for (; window; window = GetParent(window))
        if (auto* above = dynamic_cast<WMFCFrameVisual*>(CWnd::FromHandlePermanent(window)))
            return above == frame;
    return true;
}

// Stores the place of a floating frame in the workspace.
class PlaceInWorkspace : public Glazier::IFramePlace {
public:
    explicit PlaceInWorkspace(WFrameWindow& frame) : frame(frame), former(frame.IElement::GetId()) {}

    std::optional<Glazier::RememberedPlace> Read() override {
        const std::optional<Glazier::RememberedPlace> place = frame.ReadPlace();
        return place ? place : former.Read();
    }
    void Write(const Glazier::RememberedPlace& place) override {
        // Writes nothing during a change of workspace: the place would be stored in the next workspace.
        ICmnUI_FrameWrkMgr* const manager = frame.GetFrameworkManager();
        if (!manager || !manager->IsWorkspaceChanging()) frame.WritePlace(place);
    }
    void Delete() override {
        frame.DeleteSavedState();
        former.Delete();
    }

private:
    WFrameWindow& frame;                 // outlives this object
    Glazier::PlaceInPreferences former;  // older versions saved one place for all workspaces
};

// Keeps one place for the frames of all documents. The next document opens where the user has last put a
// document, but shifted if an open document is there.
class PlaceOfDocuments : public Glazier::PlaceInPreferences {
public:
    PlaceOfDocuments(WFrameWindow& frame, WMainFrame& main)
        : PlaceInPreferences(main.IElement::GetId() + L"-document"), frame(frame), main(main) {}

    std::optional<Glazier::RememberedPlace> Read() override {
        // The place that the program asks for is only used until the user has moved or resized a document.
        const CRect& wish = frame.GetInitialRect();
        known = PlaceInPreferences::Read().value_or(
            Glazier::RememberedPlace{.rect = wish, .maximized = frame.IsMaximized()});
        known.initial = wish;
        if (known.rect.IsRectEmpty()) return {};
        const HMONITOR monitor = MonitorFromRect(&known.rect, MONITOR_DEFAULTTONEAREST);
        const int dpi = static_cast<int>(GetDpiForMonitor(monitor));
        known.rect = known.RectAt(dpi);
        known.dpi = dpi;
        AvoidOpenDocuments(known.rect);
        return known;
    }
    void Write(const Glazier::RememberedPlace& place) override {
        const CRect former = known.RectAt(place.dpi);
        // A place that was only fitted to the screen counts as unchanged.
        const bool isUnchanged =
            (place.rect == former || place.rect == Fitted(former)) && place.maximized == known.maximized;
        if (isUnchanged) return;
        known = place;
        PlaceInPreferences::Write(place);
    }
    void Delete() override {}

private:
    static CRect Fitted(CRect rect) {
        AdjustSizeableFrameForMultiScreens(rect);
        return rect;
    }

    // Moves the frame down and to the right until no other document has its top left corner there. If the
    // frame would leave the screen, the search starts again at the top left of the screen, each time one step
    // further to the right.
    void AvoidOpenDocuments(CRect& rect) const {
        CRect offset;
        Glazier::FrameChrome::AdjustChildPos(offset, Glazier::FrameType::Frame);
        const int step = offset.top;
        const CRect area = GetNearestMonitorWorkRect(rect);
        for (int start = area.left; main.HasDocumentAt(Fitted(rect).TopLeft());) {
            rect.OffsetRect(step, step);
            if (Fitted(rect) == rect) continue;
            rect.MoveToXY(start, area.top);
            start += step;
            if (Fitted(rect) != rect) return;  // gives up: even here the frame would leave the screen
        }
    }

    WFrameWindow& frame;  // `frame` and `main` outlive the window of the frame
    WMainFrame& main;
    Glazier::RememberedPlace known;  // last known place of this frame
};

Str GetPlaceId(WFrameWindow& frame) {
    // In single-document mode the application frame is only a bar, and has a saved place of its own.
    const bool isBar = frame.IsSDIMode() && frame.IsMainFrame();
    return frame.IElement::GetId() + (isBar ? L"-bar" : L"");
}

std::shared_ptr<Glazier::IFramePlace> FindPlace(WFrameWindow& frame) {
    WUserInterfaceMgr* const uiManager = frame.GetUIManager();
    if (!frame.IsSubFrame()) return std::make_shared<Glazier::PlaceInPreferences>(GetPlaceId(frame));
    auto* const main = uiManager ? dynamic_cast<WMainFrame*>(uiManager->GetMainFrame()) : nullptr;
    if (main && frame.IsSDIFrame()) return std::make_shared<PlaceOfDocuments>(frame, *main);
    return std::make_shared<PlaceInWorkspace>(frame);
}

}  // namespace

WFrameIcons::~WFrameIcons() {
    for (const HICON icon : icons)
        if (icon) DestroyIcon(icon);
}

bool WFrameIcons::Show(CWnd& window, const Framework::IconId& icon) {
    if (icon.IsEmpty()) return false;
    const bool isFile = !icon.path.IsEmpty();
    const wchar_t* name = isFile ? icon.path.c_str() : MAKEINTRESOURCEW(icon.number);
    const auto load = [&](int length) {
        const int side = Glazier::Metrics(&window).ScaleH(length);
        return static_cast<HICON>(LoadImageW(reinterpret_cast<HINSTANCE>(static_cast<intptr_t>(icon.module)),
                                             name, IMAGE_ICON, side, side, isFile ? LR_LOADFROMFILE : 0));
    };
    const std::array loaded{load(16), load(32)};
    for (const int kind : {ICON_SMALL, ICON_BIG}) {
        HICON& shown = icons[static_cast<size_t>(kind)];
        const HICON next = loaded[static_cast<size_t>(kind)];
        if (!next) continue;
        window.SetIcon(next, kind);
        if (const HICON former = std::exchange(shown, next)) DestroyIcon(former);
    }
    return icons[0] && icons[1];
}

bool RelayFrameMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const wchar_t* event = EventOf(message);
    if (event)
        IAppEventBroadcaster::Announce(event, static_cast<unsigned long long>(wParam),
                                       static_cast<long long>(lParam));
    return event != nullptr;
}

WMFCFrameVisual::WMFCFrameVisual(WFrameWindow* frame)
    : WFrameChromeMixin(static_cast<CWnd&>(*this), frame->IElement::GetId(), frame->GetChromeKind(),
                        FindPlace(*frame)),
      WSizingMixin(*this, *this, frame),
      frame(frame),
      visibility(TmsUtils::MakeDelegate<&WMFCFrameVisual::OnVisibilityChanged>(this)),
      caption(TmsUtils::MakeDelegate<&WMFCFrameVisual::OnCaptionChanged>(this)) {
    const IGlobalEventBroadcaster& events = IGlobalEventBroadcaster::GetInstance();
    globalEventMessage = events.GetWindowMessageID();
    globalValueMessage = events.GetParametrizedWindowMessageID();
    mixins.Add(static_cast<WFrameChromeMixin*>(this));
    mixins.Add(static_cast<WSizingMixin*>(this));

    Glazier::IPrivateFrameData& data = FrameData();
    data.SetFactoryPlacement(frame->GetFactorySize(), frame->IsMaximized());
    if (!WFrameWindow::IsRectZero(frame->GetInitialRect())) data.SetInitialRect(frame->GetInitialRect());
    if (frame->GetPlacementScale() > 0) data.SetScale(frame->GetPlacementScale());
    InitializeFrame();
    if (auto* bind = frame->GetVisibleBind()) visibility.EstablishBind(*bind);
    WSizingMixin::SetIncreaseOnly(true);
}

WMFCFrameVisual::~WMFCFrameVisual() {
    DestroyWindow();
    UnregisterClassW(WMFCFrameVisual::GetWindowClassName().c_str(), AfxGetInstanceHandle());
}

ICmnUI_FrameWrkMgr* WMFCFrameVisual::GetManager() const { return frame->GetFrameworkManager(); }
IElement* WMFCFrameVisual::GetElement() { return frame; }
Framework::PEHandle WMFCFrameVisual::GetNativeHandle() { return Framework::PEHandle(m_hWnd); }

Framework::ILayoutItem* WMFCFrameVisual::GetLayoutItem() {
    IVisual* content = static_cast<IElement&>(frame->GetContent()).GetVisual();
    return content ? content->GetLayoutItem() : nullptr;
}

Str WMFCFrameVisual::GetWindowClassName() {
    return Str::Format(L"%s%d-Frame-%s", frame->GetInternalFrameworkManager()->GetAppName(), 22,
                       frame->IElement::GetId());
}

bool WMFCFrameVisual::LoadIcons() {
    return icons.Show(*this, Framework::Resources::GetIcon(
                                 frame->Attribute(L"@iconRef").GetString(frame->IElement::GetId())));
}

bool WMFCFrameVisual::CreateFrameWindow(DWORD exStyle, bool acceptsKnownClass) {
    const Str className = GetWindowClassName();
    WNDCLASSEXW windowClass{};
    windowClass.cbSize = sizeof(windowClass);
    windowClass.lpfnWndProc = &DefWindowProcW;
    windowClass.hInstance = AfxGetInstanceHandle();
    windowClass.lpszClassName = className.c_str();
    if (!RegisterClassExW(&windowClass) &&
        !(acceptsKnownClass && GetLastError() == ERROR_CLASS_ALREADY_EXISTS))
        return false;
    return CreateEx(exStyle, className.c_str(), frame->GetInternalFrameworkManager()->GetAppName().c_str(),
                    WS_OVERLAPPEDWINDOW, CRect(), nullptr, 0);
}

bool WMFCFrameVisual::StartsMaximized() {
    if (FrameData().IsMaximized()) return true;
    IWorkspaceManagerCore* workspaces = frame->GetInternalFrameworkManager()->GetWorkspaceManagerCore();
    // A saved place takes precedence over the start state.
    return workspaces && workspaces->GetStartState() == 1 && frame->IsMainFrame() &&
           !Glazier::PlaceInPreferences(GetPlaceId(*frame)).Read();
}

bool WMFCFrameVisual::Create() {
    if (!CreateFrameWindow(WS_EX_APPWINDOW, true)) return false;
    // CreateFrameWindow has already read the binding, so its value is known here.
    const bool isHiddenByBind = visibility.IsEstablished() && visibility.GetValue() <= 0;
    const bool startsHidden = ApplicationInfo::AppStartup().startsHidden || isHiddenByBind;
    const int maximized = startsHidden ? SW_HIDE : SW_SHOWMAXIMIZED;
    const bool isBar = frame->IsToolbarFrame();
    if (FrameData().IsMaximized()) {
        WINDOWPLACEMENT placement;
        GetWindowPlacement(&placement);
        placement.rcNormalPosition = GetSavedRect();
        placement.showCmd = static_cast<UINT>(maximized);
        SetWindowPlacement(&placement);
    } else if (StartsMaximized()) {
        ShowWindow(maximized);
    } else {
        ShowWindow(startsHidden ? SW_HIDE : isBar ? SW_SHOWNOACTIVATE : SW_SHOWDEFAULT);
    }
    // Activates the frame, unless it is a toolbar or not visible, like a panel whose document is minimized.
    if (IsWindowVisible() && !isBar) SetForegroundWindow();
    return true;
}

void WMFCFrameVisual::Update() {
    const Alive alive(this);
    SizeToContent();
    if (alive && visibility.IsEstablished()) visibility.Update(false);
    if (alive && caption.IsEstablished()) caption.Update(false);
}

void WMFCFrameVisual::OnVisibilityChanged() {
    if (m_hWnd) ShowWindow(visibility.GetValue() > 0 ? SW_SHOWNA : SW_HIDE);
}

void WMFCFrameVisual::SetWindowCaption(const Str& text) {
    if (m_hWnd) SetWindowText(text.c_str());
    frame->LoadCaption();
}

void WMFCFrameVisual::SetGeometry(CPoint position, CSize size) {
    WFrameChromeMixin::SetGeometry(position, size);
    LayoutToSize(size);
}

void WMFCFrameVisual::OnScaleChanged(double) {
    if (!GetLayoutItem()) return;
    LoadIcons();
    AdaptToScale(FrameData(), L"FrameScaleChanged");
}

// Messages

LRESULT WMFCFrameVisual::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return mixins.WindowProc(message, wParam, lParam,
                             [&] { return CWnd::WindowProc(message, wParam, lParam); });
}

// Commands that nothing in the frame handles go to the application object, which may pass them on to its
// command target.
BOOL WMFCFrameVisual::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) {
    const Alive alive(this);
    if (CWnd::OnCmdMsg(id, code, extra, handlerInfo) || !alive) return TRUE;
    CWinApp* const application = AfxGetApp();
    return application && application->OnCmdMsg(id, code, extra, handlerInfo);
}

BOOL WMFCFrameVisual::PreTranslateMessage(MSG* message) {
    if (message->message == WM_SETFOCUS && ::IsChild(m_hWnd, message->hwnd) && !IsInBar(message->hwnd))
        lastFocus = message->hwnd;
    const Alive isAlive(this);
    if (mixins.PreTranslateMessage(message)) return TRUE;
    for (IFrameMessageFilter* filter : std::set(filters))
        if (filters.contains(filter) && (filter->FilterFrameMessage(message) || !isAlive)) return TRUE;
    if (message->message == WM_MOUSEWHEEL && WheelRouting::ForwardToWindowUnderCursor(message, this))
        return TRUE;
    ICmnUI_FrameWrkMgr* manager = GetManager();
    const UINT kind = message->message;
    const bool isKey = kind == WM_KEYDOWN || kind == WM_KEYUP || kind == WM_SYSKEYDOWN || kind == WM_SYSKEYUP;
    if (isKey && IsFirstFrameOf(message->hwnd, this) && manager && !manager->IsCustomizeModeOn())
        if (auto* shortCuts = manager->GetInterface<ICmnUI_ShortCutKeyMgr>())
            if (const Alive alive(this); shortCuts->TranslateKey(CreateKeyEventByMsg(message), nullptr)) {
                if (!alive) return TRUE;
                for (IFrameMessageFilter* filter : filters) filter->OnShortcut();
                return TRUE;
            }
    const bool isAccessKey = kind == WM_SYSKEYDOWN && ::GetAncestor(message->hwnd, GA_ROOT) == m_hWnd &&
                             manager && !manager->IsCustomizeModeOn();
    WCompositeItem* const form = isAccessKey ? FindForm() : nullptr;
    if (form && form->IsMnemonicHandled(message)) return TRUE;
    return CWnd::PreTranslateMessage(message);
}

const AFX_MSGMAP* WMFCFrameVisual::GetMessageMap() const {
    static const AFX_MSGMAP map(
        CWnd::GetMessageMap(),
        {
            On<WM_CREATE, &WMFCFrameVisual::OnCreate>(),
            On<WM_CLOSE, &WMFCFrameVisual::OnClose>(),
            On<WM_DESTROY, &WMFCFrameVisual::OnDestroy>(),
            On<WM_ENABLE, &WMFCFrameVisual::OnEnable>(),
            On<WM_FONTCHANGE, &WMFCFrameVisual::OnFontChange>(),
            On<WM_GETFRAMEWORKMGR, &WMFCFrameVisual::OnGetManager>(),
            On<WM_HOLDCAPTION, &WMFCFrameVisual::OnHoldCaption>(),
            On<WM_PENPROXIMITY, &WMFCFrameVisual::OnRelayedMessage>(),
            On<WM_PENCHANGE, &WMFCFrameVisual::OnRelayedMessage>(),
            On<WM_PENMESSAGE, &WMFCFrameVisual::OnRelayedMessage>(),
            On<WM_QUERYENDSESSION, &WMFCFrameVisual::OnQueryEndSession>(),
            On<WM_ENDSESSION, &WMFCFrameVisual::OnRelayedMessage>(),
            On<WM_THEMECHANGED, &WMFCFrameVisual::OnRelayedMessage>(),
            OnCommandId<ID_HELP, &WMFCFrameVisual::OnHelpCommand>(),
            OnCommandId<ID_HELP_INDEX, &WMFCFrameVisual::OnHelpCommand>(),
            OnCommandId<ID_CONTEXT_HELP, &WMFCFrameVisual::OnHelpCommand>(),
            On<WM_ACTIVATE, &WMFCFrameVisual::OnActivate>(),
            On<WM_NCACTIVATE, &WMFCFrameVisual::OnNcActivate>(),
            OnRegistered<globalEventMessage, &WMFCFrameVisual::OnGlobalEvent>(),
            OnRegistered<globalValueMessage, &WMFCFrameVisual::OnGlobalEventWithValue>(),
            On<WM_ACTIVATEAPP, &WMFCFrameVisual::OnActivateApp>(),
            On<WM_NOTIFYAPP, &WMFCFrameVisual::OnNotifyApp>(),
            On<WM_SETFOCUS, &WMFCFrameVisual::OnSetFocus>(),
            On<WM_KILLFOCUS, &WMFCFrameVisual::OnKillFocus>(),
            On<TmsWindows::WM_FOCUSLEFT, &WMFCFrameVisual::OnFocusLeft>(),
            On<WM_WINDOWPOSCHANGED, &WMFCFrameVisual::OnWindowPositioned>(),
        });
    return &map;
}

int WMFCFrameVisual::OnCreate(CREATESTRUCTW*) {
    SetWindowText(static_cast<IElement*>(frame)->GetCaption().c_str());
    LoadIcons();
    frame->OnVisualShown();
    const int result = static_cast<int>(Default());
    IAppEventBroadcaster::GetInstance().NotifyListenersOnIdle(L"FrameScaleChanged");
    return result;
}

void WMFCFrameVisual::OnClose() {
    if (frame->PostponeClosing(WM_CLOSE, 0)) return;
    const Alive alive(this);
    WUserInterfaceMgr* uiManager = frame->GetUIManager();
    if (uiManager && !uiManager->QueryCloseViewHostsOfFrame(frame, true)) return;
    if (!alive) return;  // the frame was destroyed while the user was asked
    // Closes the document's panels first, because their windows are destroyed with this one.
    if (auto* main = uiManager ? dynamic_cast<WMainFrame*>(uiManager->GetMainFrame()) : nullptr)
        main->ClosePanelsOf(*frame);
    WFrameWindow* const closed = frame;  // outlives its window
    Default();
    closed->Close();
}

void WMFCFrameVisual::OnDestroy() {
    frame->OnWindowDestroying();
    Default();
}

void WMFCFrameVisual::OnEnable(BOOL enabled) { frame->OnEnable(enabled); }

void WMFCFrameVisual::OnFontChange() {
    Default();
    frame->BroadcastFontChange(Str());
}

LRESULT WMFCFrameVisual::OnRelayedMessage(WPARAM wParam, LPARAM lParam) {
    return RelayFrameMessage(GetCurrentMessage()->message, wParam, lParam), 0;
}

LRESULT WMFCFrameVisual::OnQueryEndSession(WPARAM, LPARAM reason) {
    WUserInterfaceMgr* uiManager = frame->GetUIManager();
    FinishTyping();
    return reason == ENDSESSION_CLOSEAPP || !uiManager || uiManager->QueryClose(true);
}

void WMFCFrameVisual::OnHelpCommand() {
    HelpUtils::ShowHelp(15, frame->Attribute(L"@helpID").GetString(frame->IElement::GetId()));
}

// Moves the focus to the last focused control outside of bars. If no such control is visible, a form focuses
// its first field. In other frames, the frame itself takes the focus, if the focus is inside.
void WMFCFrameVisual::FocusLastControl() {
    if (::IsChild(m_hWnd, lastFocus) && ::IsWindowVisible(lastFocus)) return void(::SetFocus(lastFocus));
    // A panel that the user has dragged out of this frame keeps the focus.
    const HWND outside = ::IsChild(m_hWnd, lastFocus) ? nullptr : ::GetAncestor(lastFocus, GA_ROOT);
    if (outside && outside == ::GetAncestor(::GetFocus(), GA_ROOT)) return;
    WCompositeItem* const form = FindForm();
    if ((!form || !form->FocusFirstItem()) && ::IsChild(m_hWnd, ::GetFocus())) ::SetFocus(m_hWnd);
}

WCompositeItem* WMFCFrameVisual::FindForm() {
    bool isForm = frame->IsMainFrame() && !frame->IsSDIMode();
    frame->Walk([&](IElement* element) {
        const Str accepted =
            element->Attribute(L"@categories").GetString() + element->Attribute(L"@category").GetString();
        isForm = isForm && !accepted.Contains(L"view+document");
        return isForm;
    });
    return isForm ? dynamic_cast<WCompositeItem*>(GetWindow(GW_CHILD)) : nullptr;
}

void WMFCFrameVisual::OnActivate(UINT state, CWnd*, BOOL) {
    const Alive alive(this);
    if (state == WA_INACTIVE) WToolTipController::Instance().OnFrameDeactivated();
    Default();
    if (alive && state == WA_ACTIVE && ::GetFocus() == m_hWnd) FocusLastControl();
    if (alive) OnFrameActivated(state);
}

BOOL WMFCFrameVisual::OnNcActivate(BOOL active) {
    if (!active && captionHolds) return FALSE;
    return static_cast<BOOL>(Default());
}

LRESULT WMFCFrameVisual::OnGlobalEvent(WPARAM sender, LPARAM event) {
    IGlobalEventBroadcaster::GetInstance().DispatchEvent(static_cast<unsigned long>(sender),
                                                         static_cast<GlobalEvents::Id>(event));
    return 0;
}

LRESULT WMFCFrameVisual::OnGlobalEventWithValue(WPARAM event, LPARAM value) {
    IGlobalEventBroadcaster::GetInstance().DispatchParametrizedEvent(static_cast<GlobalEvents::Id>(event),
                                                                     value);
    return 0;
}

void WMFCFrameVisual::OnActivateApp(BOOL active, DWORD) {
    WUserInterfaceMgr* uiManager = frame->GetUIManager();
    if (!active && uiManager) uiManager->FlyoutConductor().CloseAll(false);
    if (!active) WToolTipController::Instance().OnFrameDeactivated();
    Default();
    IAppEventBroadcaster::Announce(L"AppActivationChange", active != FALSE);
}

LRESULT WMFCFrameVisual::OnNotifyApp(WPARAM wParam, LPARAM lParam) {
    auto* manager = FrameWrkMgrOf(GetManager());
    return manager ? manager->OnNotifyApp(wParam, lParam) : 0;
}

void WMFCFrameVisual::OnSetFocus(CWnd*) {
    const Alive alive(this);
    frame->OnSetFocus();
    if (!alive) return;
    ICmnUI_FrameWrkMgr* manager = GetManager();
    if (IRadialCtlMgr* radial = manager ? manager->GetRadialControlMgr() : nullptr)
        radial->SetFocusWindow(m_hWnd);
}

void WMFCFrameVisual::OnKillFocus(CWnd*) { frame->OnKillFocus(); }

LRESULT WMFCFrameVisual::OnFocusLeft(WPARAM control, LPARAM) {
    return MoveFocusFromUnusableControl(reinterpret_cast<HWND>(control), GetManager()), 0;
}

void WMFCFrameVisual::OnWindowPositioned(WINDOWPOS* position) {
    const Alive alive(this);
    const WINDOWPOS copy = *position;
    Default();
    if (alive) OnWindowPosChanged(&copy);
}
