#include "frames/MFCMainFrameVisual.h"

#include "binding/IDataContext.h"
#include "core/AppEventBroadcaster.h"
#include "core/FrameWrkMgr.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "items/AfterUse.h"
#include "platform/resources.h"
#include "platform/utils/typing.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

UINT taskbarButtonCreated = 0;
// The first of these frames handles system-wide messages for all.
std::vector<const WMFCMainFrameVisual*> mainFrames;

}  // namespace

WMFCMainFrameVisual::WMFCMainFrameVisual(WMainFrame* frame)
    : WMFCFrameVisual(frame),
      mainFrame(frame),
      tabletMode(std::make_shared<TabletModeMixin>(*this, frame->GetFrameworkManager())) {
    mainFrames.push_back(this);
    taskbarButtonCreated = RegisterWindowMessageW(L"TaskbarButtonCreated");
    ownMixins.Add(tabletMode.get());
    DcxInitialize();
    if (frame->Attribute(L"@showOptions").GetBool())
        optionsButton = MakeCaptionButton(L"guid://2d448b19-1571-7c8b-4dfc-ba0652f86eb3", L"tmsfrmwk_options",
                                          [] { IAppEventBroadcaster::Announce(L"OnOptions"); });
    if (frame->Attribute(L"@showHelp").GetBool())
        helpButton = MakeCaptionButton(L"guid://44efb368-6293-41c9-82fb-0c3ff5b08baf",
                                       L"89dc6cb2-1a69-40f4-87e5-adb9a58b9b16",
                                       [this] { SendMessage(WM_COMMAND, ID_HELP, 0); });
}

WMFCMainFrameVisual::~WMFCMainFrameVisual() {
    DestroyWindow();
    std::erase(mainFrames, this);
    DcxShutdown();
}

std::unique_ptr<WMFCMainFrameVisual::CaptionButton> WMFCMainFrameVisual::MakeCaptionButton(
    const wchar_t* glyph, const wchar_t* tip, std::function<void()> action) {
    auto button = std::make_unique<CaptionButton>(static_cast<WFrameChromeMixin*>(this), std::move(action),
                                                  false, Glazier::Style_CaptionButton, glyph);
    button->SetTooltip(Framework::Resources::GetString(tip));
    AddFrameButton(button.get());
    return button;
}

WMFCFrameVisual::Str WMFCMainFrameVisual::GetWindowClassName() {
    return Str::Format(L"%s%d", frame->GetInternalFrameworkManager()->GetAppName(), 22);
}

void WMFCMainFrameVisual::OnWindowPosChanged(const WINDOWPOS* position) {
    if (!(position->flags & SWP_NOMOVE)) IAppEventBroadcaster::Announce(L"MainWindowMoved");
}

LRESULT WMFCMainFrameVisual::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (mainFrames.front() == this) WCmnUI_FrameWrkMgr::_FrmWkHandleWndMsg(message, wParam, lParam, nullptr);
    return ownMixins.WindowProc(message, wParam, lParam,
                                [&] { return WMFCFrameVisual::WindowProc(message, wParam, lParam); });
}

BOOL WMFCMainFrameVisual::PreTranslateMessage(MSG* message) {
    return ownMixins.PreTranslateMessage(message) || WMFCFrameVisual::PreTranslateMessage(message);
}

const AFX_MSGMAP* WMFCMainFrameVisual::GetMessageMap() const {
    static const AFX_MSGMAP map(
        WMFCFrameVisual::GetMessageMap(),
        {
            On<WM_ENABLE, &WMFCMainFrameVisual::OnEnable>(),
            On<WM_CLOSE, &WMFCMainFrameVisual::OnClose>(),
            OnRegistered<taskbarButtonCreated, &WMFCMainFrameVisual::OnTaskbarButtonCreated>(),
            On<WM_ACTIVATEAPP, &WMFCMainFrameVisual::OnActivateApp>(),
            On<WM_SETFOCUS, &WMFCMainFrameVisual::OnSetFocus>(),
            On<Glazier::WM_COLORSCHEMECHANGED, &WMFCMainFrameVisual::OnSchemeMessage>(),
            On<WM_INPUTLANGCHANGE, &WMFCMainFrameVisual::OnKeyboardChange>(),
        });
    return &map;
}

void WMFCMainFrameVisual::OnEnable(BOOL enabled) {
    mainFrame->EnableFloatingFrames(enabled);
    WMFCFrameVisual::OnEnable(enabled);
}

void WMFCMainFrameVisual::OnClose() {
    WUserInterfaceMgr* uiManager = frame->GetUIManager();
    const Alive alive(this);
    FinishTyping();
    if (!alive) return;
    if (!uiManager || uiManager->QueryClose(false)) PostQuitMessage(0);
}

void WMFCMainFrameVisual::OnActivateApp(BOOL active, DWORD thread) {
    isApplicationActive = active;
    WMFCFrameVisual::OnActivateApp(active, thread);
}

void WMFCMainFrameVisual::OnSetFocus(CWnd* former) {
    const Alive alive(this);
    WMFCFrameVisual::OnSetFocus(former);
    if (!alive || former) return;
    // Leaves the focus in the application frame if the document has its own frame: ReturnFocusAfterUse would
    // bring the document's frame to the front.
    WUserInterfaceMgr* const uiManager = frame->GetUIManager();
    if (uiManager && !uiManager->FindDocumentFrameWnd()) ReturnFocusAfterUse(GetManager());
}

// Updates the texts of shortcuts: the characters in them depend on the keyboard layout.
LRESULT WMFCMainFrameVisual::OnKeyboardChange() {
    frame->GetDataContext()->GetGIPMgr()->NotifyShortcutsChanged();
    IAppEventBroadcaster::Announce(L"OnKeyboardChanged");
    return Default();
}

LRESULT WMFCMainFrameVisual::OnSchemeMessage() {
    IAppEventBroadcaster::Announce(L"OnColorSchemeChanged");
    return 0;
}
