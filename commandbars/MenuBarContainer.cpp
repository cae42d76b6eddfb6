#include "commandbars/MenuBarContainer.h"

#include <optional>
#include <set>

#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "frames/FrameVisual.h"
#include "frames/MFCFrameVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "items/AfterUse.h"
#include "items/ElementFactory.h"
#include "platform/tmsctl/tooltips.h"

namespace {

ElementRegistration<ElementFactory<WMenuBarContainer>> menubar_factoryfactory(L"menubar");

// Alt or F10, but not with Shift: Shift+F10 opens a context menu, and Shift+Alt may change the layout of the
// keyboard.
bool IsMenuKey(const MSG& message) {
    return (message.wParam == VK_MENU || message.wParam == VK_F10) && GetKeyState(VK_SHIFT) >= 0;
}

CRect PlaceOfActiveWindow() {
    CRect place;
    ::GetWindowRect(::GetActiveWindow(), &place);
    return place;
}

bool IsOtherInput(const MSG& message) {
    const UINT id = message.message;
    return (id >= WM_MOUSEMOVE && id <= WM_MOUSEWHEEL) || id == WM_MOUSELEAVE || id == WM_KEYDOWN ||
           id == WM_KEYUP || id == WM_CHAR || id == WM_DEADCHAR || id == WM_SYSCHAR || id == WM_SYSDEADCHAR ||
           id == WM_UNICHAR ||
           ((id == WM_SYSKEYDOWN || id == WM_SYSKEYUP) && !IsMenuKey(message));  // such as Alt+F5
}

}  // namespace

WMenuBarContainer::~WMenuBarContainer() {
    if (IFrameVisual* const frame = GetMainFrameVisual()) frame->RemoveMessageFilter(this);
}

void WMenuBarContainer::GetWindowClassName(Str& name) { name = Str(L"Menubar-") + GetGUID().GetString(); }

const AFX_MSGMAP* WMenuBarContainer::GetMessageMap() const {
    static const AFX_MSGMAP map(WToolbarContainer::GetMessageMap(),
                                {
                                    On<WM_CREATE, &WMenuBarContainer::OnCreate>(),
                                    On<WM_DESTROY, &WMenuBarContainer::OnDestroy>(),
                                    On<WM_KILLFOCUS, &WMenuBarContainer::OnKillFocus>(),
                                    On<WM_TAMSOTOOLTIP, &WMenuBarContainer::OnToolTipQuery>(),
                                });
    return &map;
}

IFrameVisual* WMenuBarContainer::GetMainFrameVisual() {
    WUserInterfaceMgr* const manager = GetUIManager();
    WFrameWindow* const frame = manager ? manager->GetMainFrame() : nullptr;
    return frame ? dynamic_cast<IFrameVisual*>(frame->GetVisual()) : nullptr;
}

int WMenuBarContainer::OnCreate(CREATESTRUCT* create) {
    if (IFrameVisual* const frame = GetMainFrameVisual()) frame->AddMessageFilter(this);
    return WToolbarContainer::OnCreate(create);
}

void WMenuBarContainer::OnDestroy() {
    if (IFrameVisual* const frame = GetMainFrameVisual()) frame->RemoveMessageFilter(this);
    WToolbarContainer::OnDestroy();
}

// When the user switches to another program, the focus returns from the menu bar to the document, or to the
// control that had it before.
void WMenuBarContainer::OnKillFocus(CWnd*) {
    const Alive alive(this);
    Default();
    if (!alive || ::GetActiveWindow()) return;
    ReturnFocusAfterUse(GetFrameWrkMgr());
    ReturnFocusToFormerControl();
}

LRESULT WMenuBarContainer::OnToolTipQuery(WPARAM request, LPARAM query) {
    _ICmnUI_UIItem* const item = GetToolTipItem(request, query);
    if (item && HasTextFace(*item)) return RefuseToolTip(query);
    return WToolbarContainer::OnToolTipQuery(request, query);
}

bool WMenuBarContainer::IsNavigationKey(unsigned key) {
    return key == VK_TAB || key == VK_LEFT || key == VK_RIGHT;
}

Glazier::Font WMenuBarContainer::ContainerGetItemFont() {
    return ContainerIsHorizontal() ? static_cast<Glazier::Font>(Glazier::Font_MenuBar)
                                   : WToolbarContainer::ContainerGetItemFont();
}

bool WMenuBarContainer::GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) {
    if (!WToolbarContainer::GetItemDrawInfo(kind, info)) return false;
    info.faceFlags |= ItemFace_Compact;
    if (!(info.faceFlags & (ItemFace_Text | ItemFace_Image)))
        info.faceFlags |= ItemFace_OnMenu | ItemFace_Image | ItemFace_Text;
    if (mnemonicsShown) info.faceFlags |= ItemFace_PlainMarkup;
    info.kind = Arrow_None;
    return true;
}

void WMenuBarContainer::GetDefaultItemDrawInfo(CMNUI_ITEM_APPEARANCE& info) {
    WToolbarContainer::GetDefaultItemDrawInfo(info);
    info.faceFlags = ItemFace_Compact | ItemFace_OnMenu | ItemFace_Text;
}

WMenuBarContainer::Str WMenuBarContainer::ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context,
                                                         IPopupDialogOwner& owner) {
    const Str dialog =
        OpenFlyoutBar(bar, context, owner,
                      {.opening = lastInputMouse ? FlyoutBarOptions::ByMouse : FlyoutBarOptions::ByKey});
    flyoutDialogGuid = dialog;
    return dialog;
}

void WMenuBarContainer::PaintBackground(const Framework::DCXCDC& dc) {
    using Glazier::WGlazier;
    CRect client;
    GetClientRect(&client);
    WGlazier painter(GetMetrics());
    const auto color = Glazier::SchemeColorAt(Glazier::Color_MenuBar);
    painter.FillSolidRect(dc, client, color);
    if (color == Glazier::SchemeColorAt(Glazier::Color_Base))
        painter.DrawToolbarBackground(dc, client, WGlazier::Top | WGlazier::Bottom);
}

bool WMenuBarContainer::HandleKeyMessage(MSG* message) {
    if (WToolbarContainer::HandleKeyMessage(message)) return true;
    if (const std::optional<bool> left = ReturnFocusByMenuKey(*message)) return *left;
    if (!ContainerIsCustomizeModeOn() && message->message) HandleMnemonicKey(message);
    return AllowWrapAround(true, static_cast<unsigned>(message->wParam));
}

void WMenuBarContainer::ActivateDocument() {
    WToolbarContainer::ActivateDocument();
    ReturnFocusToFormerControl();
}

// Gives the focus back to the control that had it before a key moved the focus to the menu bar.
void WMenuBarContainer::ReturnFocusToFormerControl() {
    const HWND from = std::exchange(focusBeforeMenu, nullptr);
    // A field for renaming is destroyed when it loses the focus. Then the control around it gets the focus.
    const HWND control = !from || ::IsWindow(from) ? from : controlAroundFocus;
    if (control && ::IsWindowVisible(control) && ::IsWindowEnabled(control)) ::SetFocus(control);
}

// Whether this bar handles the keys of a window. In single-document mode, the frame of each document may have
// a menu bar, and all of these bars see the main frame's messages.
bool WMenuBarContainer::HandlesKeysOf(HWND window) {
    const auto frameOf = [](CWnd* bar) { return ::GetAncestor(bar->GetSafeHwnd(), GA_ROOT); };
    std::set<HWND> frames;
    if (WCmnUI_BarDataMgr* const bars = BarDataMgrOf(GetFrameWrkMgr()))
        for (Framework::Internal::IBarInstance* bar : bars->GetBarInstances(GetGUID()))
            if (bar->IsVisible()) frames.insert(frameOf(bar->AsItemContainer()->GetContainerWnd()));
    if (frames.size() < 2) return true;  // a single menu bar handles all keys, even if it floats
    while (window && !frames.contains(window)) window = ::GetParent(window);
    if (window) return window == frameOf(this);
    IFrameVisual* const main = GetMainFrameVisual();
    return main && main->GetWindow()->GetSafeHwnd() == frameOf(this);
}

int WMenuBarContainer::FilterFrameMessage(MSG* message) {
    if (!IsVisible()) return 0;
    // WM_MOUSEMOVE is also sent when something changes under a resting pointer.
    const bool isAtRest =
        message->message == WM_MOUSEMOVE && std::exchange(lastPointerPosition, message->pt) == message->pt;
    if (IsOtherInput(*message) && !isAtRest) altPending = false;
    const UINT id = message->message;
    if (id == WM_LBUTTONDOWN) focusBeforeMenu = nullptr;
    if ((id != WM_SYSKEYDOWN && id != WM_SYSKEYUP && id != WM_KEYUP) || !HandlesKeysOf(message->hwnd))
        return 0;

    // Handles a press of Alt or F10. Ignores the messages that are repeated while the key is held down: they
    // have the bit `isRepeat`. Also ignores a press during a drag, because Alt is only a modifier then.
    constexpr LPARAM isRepeat = 1 << 30;
    if (message->message == WM_SYSKEYDOWN && IsMenuKey(*message) && !(message->lParam & isRepeat) &&
        !::GetCapture()) {
        altPending = true;
        altFocus = ::GetFocus();
        if (altFocus != m_hWnd && !::IsChild(m_hWnd, altFocus)) {
            focusBeforeMenu = altFocus;
            const HWND around = ::GetParent(altFocus);
            const bool isControl = around && ::SendMessageW(around, WM_GETDLGCODE, 0, 0) & DLGC_WANTCHARS;
            controlAroundFocus = isControl ? around : nullptr;
        }
        altPlace = PlaceOfActiveWindow();
        if (auto* const conductor = GetFlyoutConductor()) conductor->CloseAll(false);
        ShowMnemonics(true);
    }
    // While Ctrl is held, the release of Alt comes as a plain WM_KEYUP.
    if (message->message == WM_SYSKEYUP || (message->message == WM_KEYUP && IsMenuKey(*message))) {
        // Moves the focus only if Alt was not used to move the window, or to switch to another one.
        if (IsMenuKey(*message) && std::exchange(altPending, false) && altFocus == ::GetFocus() &&
            altPlace == PlaceOfActiveWindow())
            ToggleFocus();
        ShowMnemonics(GetFocusItem() || IsPianoMode());  // piano mode: menus open under the pointer
    }
    if (message->message != WM_SYSKEYDOWN || ContainerIsCustomizeModeOn()) return false;
    lastInputMouse = false;
    return HandleMnemonicKey(message);
}

void WMenuBarContainer::ShowMnemonics(bool show) {
    if (std::exchange(mnemonicsShown, show) != show && m_hWnd) Invalidate();
}

// Shows the mnemonics again when an arrow key opens the next menu: closing the former menu has hidden them.
_ICmnUI_UIItem* WMenuBarContainer::SetFocusItem(_ICmnUI_UIItem* item, NavigateBy how) {
    const Alive alive(this);
    _ICmnUI_UIItem* const former = WToolbarContainer::SetFocusItem(item, how);
    if (!alive || (how != NavigateBy_Next && how != NavigateBy_Previous)) return former;
    ShowMnemonics(true);
    ShowFocusRects();
    return former;
}

void WMenuBarContainer::KillItemFocus() {
    WToolbarContainer::KillItemFocus();
    ShowMnemonics(false);
}

void WMenuBarContainer::FocusWithoutActivating() { SetFocus(); }

void WMenuBarContainer::ToggleFocus() {
    if (GetFocusItem()) {
        OnItemKillFocus();
        return;
    }
    ShowFocusRects();
    OnItemSetFocus();
    if (!GetFocusItem()) SetFocusItem(nullptr, NavigateBy_NativeFocus);
}
