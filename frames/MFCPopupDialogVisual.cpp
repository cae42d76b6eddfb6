#include "frames/MFCPopupDialogVisual.h"

#include <algorithm>

#include "core/IFrameWrkMgr.h"
#include "frames/Dialog.h"
#include "frames/FrameVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "items/AfterUse.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/services.h"
#include "platform/kernel/process.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"
#include "platform/windows/focus.h"
#include "platform/windows/questions.h"

namespace {

using Framework::LayoutProperties;

constexpr const wchar_t* popupMark = L"TamsoIsPopup";
const CMNUI_DOCK_POSITION notDocked(CMNUI_DOCK_NONE);

UINT AlignmentOf(IPopupDialogOwner::LaunchDirection direction) {
    // For each direction: where the pop-up opens, seen from its owner.
    static constexpr UINT flags[] = {
        TPM_VERTICAL,                                     // below, at the left edge
        TPM_RIGHTALIGN,                                   // left of the launch site, top edges aligned
        TPM_VERTICAL | TPM_BOTTOMALIGN | TPM_RIGHTALIGN,  // above, at the right edge
        TPM_BOTTOMALIGN,                                  // right of the launch site, bottom edges aligned
        TPM_VERTICAL | TPM_RIGHTALIGN,                    // below, at the right edge
        TPM_BOTTOMALIGN | TPM_RIGHTALIGN,                 // left of the launch site, bottom edges aligned
        TPM_VERTICAL | TPM_BOTTOMALIGN,                   // above, at the left edge
        0,                                                // right of the launch site, top edges aligned
    };
    return flags[direction & 7];
}

bool IsOfClass(HWND window, const wchar_t* name) {
    wchar_t className[32] = {};
    GetClassNameW(window, className, 32);
    return wcscasecmp(className, name) == 0;
}

void LimitSizes(LayoutProperties& content, const LayoutProperties& bounds, bool isResizable) {
    for (CSize* size : {&content.preferred, &content.minimum, &content.maximum}) {
        if (isResizable) {
            size->cy = std::min(size->cy, bounds.maximum.cy);
        } else {
            size->cx =
                std::clamp(size->cx, bounds.minimum.cx, std::max(bounds.minimum.cx, bounds.maximum.cx));
            size->cy =
                std::clamp(size->cy, bounds.minimum.cy, std::max(bounds.minimum.cy, bounds.maximum.cy));
        }
    }
}

// Returns false while the owner is hidden, or disabled by a modal dialog, which has the focus.
bool CanFocusOwner(IPopupDialogOwner& owner) {
    const HWND site = owner.PopupGetOwnerWindow().GetWindow();
    return !site || (IsWindowVisible(site) && IsWindowEnabled(GetAncestor(site, GA_ROOT)));
}

// Whether a control is disabled. A frame never counts as disabled, even if a modal dialog has disabled it.
bool IsControlDisabled(HWND site) {
    return site && GetAncestor(site, GA_ROOT) != site && !IsWindowEnabled(site);
}

// A click in a text field must reach it, even if the same click closes a pop-up.
bool IsTextField(HWND window) { return ::SendMessageW(window, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL; }

// If the parent windows clip `window`, clips `site` to the part of `window` that stays visible.
void ClipToVisible(HWND window, CRect& site) {
    const auto clip = [](CRect& rect, const CRect& around) {
        const auto within = [](LONG& edge, LONG from, LONG to) {
            edge = std::clamp(edge, from, std::max(from, to));
        };
        for (LONG* const edge : {&rect.left, &rect.right}) within(*edge, around.left, around.right);
        for (LONG* const edge : {&rect.top, &rect.bottom}) within(*edge, around.top, around.bottom);
    };
    CRect entire, visible;
    ::GetWindowRect(window, &entire);
    visible = entire;
    while ((window = GetAncestor(window, GA_PARENT)) && window != GetDesktopWindow()) {
        CRect around;
        ::GetClientRect(window, &around);
        ::MapWindowPoints(window, nullptr, reinterpret_cast<POINT*>(&around), 2);
        clip(visible, around);
    }
    if (visible != entire) clip(site, visible);
}

// Returns the greatest height for the pop-up's window. A pop-up that is higher than the screen and opens
// below or above its launch site is limited to the space below or above the site, whichever is larger. The
// content scrolls, if it can.
int GetHeightLimit(IPopupDialogOwner& owner, int wanted) {
    const CRect site = owner.PopupGetLaunchSiteRect(), screen = GetNearestMonitorWorkRect(site);
    if (wanted <= screen.Height()) return wanted;
    const bool keepsClear =
        !site.IsRectEmpty() && AlignmentOf(owner.PopupGetLaunchDirection()) & TPM_VERTICAL;
    return static_cast<int>(keepsClear ? std::max(screen.bottom - site.bottom, site.top - screen.top)
                                       : screen.Height());
}

}  // namespace

LRESULT FloatStatus::Handle(CWnd& window, WPARAM status, bool& syncActive) {
    constexpr UINT inPlace = SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE;
    if (status & (FS_SHOW | FS_HIDE))
        window.SetWindowPos(nullptr, 0, 0, 0, 0,
                            inPlace | (status & FS_SHOW ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    if (status & (FS_ENABLE | FS_DISABLE)) window.EnableWindow((status & FS_ENABLE) != 0);
    if (!syncActive) return 0;
    if (status & (FS_ACTIVATE | FS_DEACTIVATE)) {
        const CWnd::Alive alive(&window);
        syncActive = false;
        window.SendMessage(WM_NCACTIVATE, (status & FS_ACTIVATE) != 0, 0);
        if (alive) syncActive = true;
    }
    return static_cast<LRESULT>(status & FS_SYNCACTIVE);
}

WMFCPopupDialogVisual::WMFCPopupDialogVisual(WDialog* dialog, IPopupDialogOwner* owner, bool focusOnShow)
    : WMFCDialogVisual(dialog), owner(owner), takesFocus(focusOnShow) {
    dialog->GetContent().SetRole(WContainer::Role_PopupDialogRoot);
    if (owner) {
        ownerLife = owner->GetLifeTimeTracker();
        FrameData().SetPosition(owner->PopupGetAnchorPoint());
        FrameData().SetScale(Glazier::Metrics(owner->PopupGetOwnerWindow().GetWindow()).DpiX() / 96.0);
        SetGripperBand();
        SetInitialRect(FrameData());
        // If the height of a row is less than `minHeightForMargins`, the row's editor has neither padding nor
        // border, to leave more room for the content of the editor.
        constexpr int minHeightForMargins = 40;
        const CRect site = owner->PopupGetLaunchSiteRect();
        const int room =
            Glazier::Metrics(owner->PopupGetOwnerWindow().GetWindow()).ScaleV(minHeightForMargins);
        if (owner->PopupIsEditor() && owner->PopupUseFixedPosition() && site.Height() < room) {
            dialog->GetContent().DropPadding();
            UpdateFrameType(Glazier::FrameType::InPlace);
        }
    }
    if (!dialog->IsResizable()) SetSkipPlacement(true);
}

WMFCPopupDialogVisual::~WMFCPopupDialogVisual() {
    isClosing = true;
    DestroyWindow();
    WMFCPopupDialogVisual::RemoveMouseHook();
}

void WMFCPopupDialogVisual::CloseAll(IPopupDialogOwner::CloseUpCriteria criteria, HWND used) {
    const std::vector<WMFCPopupDialogVisual*> all = open;
    for (auto it = all.rbegin(); it != all.rend(); ++it) {
        if (std::find(open.begin(), open.end(), *it) == open.end() || !(*it)->m_hWnd) continue;
        if ((*it)->Owns(used)) continue;
        IPopupDialogOwner* popupOwner = (*it)->LockOwner();
        if (popupOwner && popupOwner->PopupGetCloseUpCriteria() & criteria) (*it)->Close(false);
    }
}

void WMFCPopupDialogVisual::CloseBeside(HWND launcher) {
    for (WMFCPopupDialogVisual* popup : open)
        if (!popup->Owns(launcher)) popup->Close(false);
}

bool WMFCPopupDialogVisual::HasOpenPopup(HWND window, bool onlyLists) {
    return std::ranges::any_of(open, [&](WMFCPopupDialogVisual* popup) {
        IPopupDialogOwner* const launcher = popup->LockOwner();
        return launcher && popup->IsWindowVisible() && (!onlyLists || launcher->PopupIsList()) &&
               ::IsChild(window, launcher->PopupGetOwnerWindow().GetWindow());
    });
}

// Showing

bool WMFCPopupDialogVisual::Create() {
    IPopupDialogOwner* alive = LockOwner();
    if (alive && !followsLaunchSite) {
        alive->PopupRegisterLaunchSiteRectListener(
            TmsUtils::MakeDelegate<&WMFCPopupDialogVisual::Place>(this));
        followsLaunchSite = true;
    }
    if (!InstallMouseHook()) return false;

    const IPopupDialogOwner::Border border =
        alive ? alive->PopupGetBorderStyle() : IPopupDialogOwner::NoBorder;
    const DWORD style = WS_POPUP | (border == IPopupDialogOwner::DialogFrame  ? WS_DLGFRAME
                                    : border == IPopupDialogOwner::ThinBorder ? WS_BORDER
                                                                              : 0);
    HWND parent = alive ? GetAncestor(alive->PopupGetOwnerWindow().GetWindow(), GA_ROOT) : nullptr;
    WUserInterfaceMgr* uiManager = dialog->GetUIManager();
    if (!parent && uiManager) parent = uiManager->GetMainFrameHandle().GetWindow();
    // If a modal dialog has disabled the parent, the pop-up belongs to that dialog: otherwise no click would
    // reach the pop-up.
    if (const HWND question = TmsWindows::GetQuestion(); question && !::IsWindowEnabled(parent))
        parent = question;
    const UINT classStyle =
        CS_SAVEBITS | CS_DBLCLKS | (alive && alive->PopupGetUseDropShadow() ? CS_DROPSHADOW : 0);
    // The pop-up is created on the monitor of its control, because its content is laid out for the density of
    // that monitor.
    const CRect place(alive ? alive->PopupGetLaunchSiteRect().TopLeft() : CPoint(), CSize());
    if (!CreateEx(0, AfxRegisterWndClass(classStyle), L"", style, place, CWnd::FromHandle(parent), 0))
        return false;
    if (uiManager) uiManager->FlyoutConductor().OnPopupDialogOpen(true);
    SetPropW(m_hWnd, popupMark, reinterpret_cast<HANDLE>(1));
    buttons.tracked = buttons.defaultButton = TmsUtils::GetWeak(FindDefaultButton());
    MarkSizingInitialized();
    dialog->OnVisualShown();
    WMFCSetDefButtonVisitor(true).VisitElement(buttons.defaultButton.Lock());
    OnAfterShow();
    Focus();
    Place();

    alive = LockOwner();
    ::SetWindowPos(m_hWnd, alive && alive->PopupGetAlwaysOnTop() ? HWND_TOPMOST : HWND_TOP, 0, 0, 0, 0,
                   SWP_NOSIZE | SWP_NOMOVE | SWP_NOREDRAW | SWP_NOACTIVATE | SWP_FRAMECHANGED |
                       SWP_SHOWWINDOW | SWP_NOCOPYBITS | SWP_NOOWNERZORDER);
    takesFocus = true;
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW | RDW_FRAME);
    if (alive)
        alive->PopupRegisterDialogSizeDelegate(
            TmsUtils::MakeDelegate<&WMFCPopupDialogVisual::GetWindowSize>(this));
    return true;
}

void WMFCPopupDialogVisual::Focus() {
    if (!takesFocus) return;
    const Alive alive(this);
    WMFCDialogVisual::Focus();
    if (!alive || HasFocusInside() || !dialog->GetInitialFocus().IsEmpty()) return;
    // Takes the focus even without "initialFocus", because keys like Escape are for the topmost pop-up.
    auto* const root = dynamic_cast<_ICmnUI_UIItem*>(HasRootItem());
    if (root) root->OnItemNavigateIn(NavigateBy_Next);
    if (alive && !HasFocusInside()) SetFocus();
}

CSize WMFCPopupDialogVisual::GetWindowSize() {
    CRect rect;
    if (m_hWnd) GetWindowRect(&rect);
    return rect.Size();
}

// Returns false if the control to which the pop-up belongs is hidden or disabled. The pop-up then closes.
bool WMFCPopupDialogVisual::IsOwnerUsable() {
    IPopupDialogOwner* const alive = LockOwner();
    const HWND site = alive ? alive->PopupGetOwnerWindow().GetWindow() : nullptr;
    return !site || (::IsWindowVisible(site) && !IsControlDisabled(site));
}

void WMFCPopupDialogVisual::Update() {
    if (!IsOwnerUsable()) return Close(false);
    IPopupDialogOwner* const launcher = LockOwner();
    const bool hasMoved = launcher && launcher->PopupIsEditor() && GetLaunchSite(*launcher) != placedSite;
    // A list may open empty and get its rows later. The pop-up then grows.
    const bool hasGrown = !dialog->IsResizable() && GetLayoutProperties(notDocked).preferred != placedContent;
    if (hasMoved || hasGrown) Place();
    WMFCDialogVisual::Update();
}

// Returns the rectangle on the screen at which the pop-up opens. For an editor without borders, this is only
// the visible part of the edited row. An editor's window may get the size of this rectangle. So the rectangle
// is never empty for an editor: the display might keep showing a window whose size becomes zero.
CRect WMFCPopupDialogVisual::GetLaunchSite(IPopupDialogOwner& launcher) const {
    CRect site = launcher.PopupGetLaunchSiteRect();
    if (!launcher.PopupIsEditor()) return site;
    if (GetFrameType() == Glazier::FrameType::InPlace)
        ClipToVisible(launcher.PopupGetOwnerWindow().GetWindow(), site);
    return site.IsRectEmpty() ? CRect(site.TopLeft(), CSize(1, 1)) : site;
}

void WMFCPopupDialogVisual::Place() {
    IPopupDialogOwner* alive = LockOwner();
    if (!alive || !m_hWnd) return;
    placedContent = GetLayoutProperties(notDocked).preferred;
    CRect launchSite = placedSite = GetLaunchSite(*alive);
    CRect place = launchSite;
    if (!alive->PopupUseFixedPosition()) {
        CSize size = dialog->IsResizable() ? GetSavedRect().Size() : CSize();
        if (size.cx <= 0 || size.cy <= 0) {
            CRect window(CPoint(), placedContent);
            WSizingMixin::AdjustWindowRectUp(window);
            size = window.Size();
        }
        if (launchSite.IsRectEmpty()) launchSite = CRect(launchSite.TopLeft(), CSize(1, 1));
        const CPoint anchor = alive->PopupGetAnchorPoint();
        // `around` is the control to which the pop-up belongs. A pop-up that opens beside the control must
        // not cover it.
        const CRect around = alive->PopupGetOwnerWindowRect();
        if (!around.IsRectEmpty() && !around.PtInRect(anchor)) launchSite = around;
        CalculatePopupWindowPosition(&anchor, &size, AlignmentOf(alive->PopupGetLaunchDirection()),
                                     &launchSite, &place);
    }
    SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(),
                 SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOCOPYBITS | SWP_NOOWNERZORDER);
}

// Scrolls the edited row into view, since the user types into its field.
void WMFCPopupDialogVisual::ShowLaunchSite() {
    IPopupDialogOwner* const launcher = LockOwner();
    if (launcher && launcher->PopupIsEditor() &&
        GetLaunchSite(*launcher).Height() < GetLayoutMetrics().TextHeight(Glazier::Font_Default))
        launcher->PopupShowLaunchSite();
}

// Closing

// Whether typed text is committed if the pop-up closes without OK or Cancel. Returns false if the pop-up's
// control is disabled or destroyed, because the text may then have no target. Returns false for a list,
// because the marked row is not chosen yet. Also returns false for the editor of a row: there,
// PopupDoesKillFocusCommit tells Close whether to commit the text.
bool WMFCPopupDialogVisual::CommitsTextOnClose() {
    IPopupDialogOwner* const launcher = LockOwner();
    const HWND site = launcher ? launcher->PopupGetOwnerWindow().GetWindow() : nullptr;
    return launcher && !IsControlDisabled(site) && !launcher->PopupIsList() && !launcher->PopupIsEditor();
}

void WMFCPopupDialogVisual::Close(bool now) {
    if (!m_hWnd || dialog->IsClosingPostponed()) return;
    if (CommitsTextOnClose()) isInputHandled = true;
    IPopupDialogOwner* alive = LockOwner();
    const WPARAM command = alive && alive->PopupDoesKillFocusCommit() ? IDOK : IDCANCEL;
    if (!now && std::exchange(isCloseQueued, true)) return;
    if (now)
        SendMessage(WM_COMMAND, command, 0);
    else
        PostMessage(WM_COMMAND, command, 0);
}

void WMFCPopupDialogVisual::StopFollowingLaunchSite() {
    IPopupDialogOwner* alive = LockOwner();
    if (std::exchange(followsLaunchSite, false) && alive)
        alive->PopupUnregisterLaunchSiteRectListener(
            TmsUtils::MakeDelegate<&WMFCPopupDialogVisual::Place>(this));
}

bool WMFCPopupDialogVisual::HasFocusInside() const {
    const HWND focus = ::GetFocus();
    return m_hWnd && focus && (focus == m_hWnd || ::IsChild(m_hWnd, focus));
}

void WMFCPopupDialogVisual::NotifyOwner(void (IPopupDialogOwner::*event)()) {
    if (IPopupDialogOwner* const alive = LockOwner())
        TmsPlatform::CallProgram(L"The owner of a pop-up", [&] { (alive->*event)(); });
}

// Hides the pop-up. Unless the focus is needed elsewhere, ReturnFocusAfterPopup moves it to the control that
// opened the pop-up, or to the document.
void WMFCPopupDialogVisual::HideAndReturnFocus() {
    isClosing = true;
    StopFollowingLaunchSite();
    RemoveMouseHook();
    IPopupDialogOwner* launcher = LockOwner();
    const bool returnsFocus = m_hWnd && launcher && IsFocusUnclaimed(m_hWnd, *launcher, GetManager());
    ShowWindow(SW_HIDE);
    launcher = LockOwner();
    if (!returnsFocus || !launcher) return;
    if (movesFocusOn) return void(::SetFocus(launcher->PopupGetOwnerWindow().GetWindow()));
    // If the list of the edited row is hidden or disabled, it can only get the focus back later.
    if (launcher->PopupIsEditor() && !IsOwnerUsable()) {
        const HWND list = launcher->PopupGetOwnerWindow().GetWindow();
        TmsWindows::ReturnFocusLaterTo(list);
        return MoveFocusFromUnusableControl(list, GetManager());
    }
    if (CanFocusOwner(*launcher)) ReturnFocusAfterPopup(*launcher, GetManager());
}

void WMFCPopupDialogVisual::DetachFromOwner() {
    HideAndReturnFocus();
    NotifyOwner(&IPopupDialogOwner::PopupOnDestroy);
    ownerLife.reset();
}

void WMFCPopupDialogVisual::Destroy() {
    HideAndReturnFocus();
    DestroyWindow();
    WMFCDialogVisual::Destroy();
}

void WMFCPopupDialogVisual::OnOK() {
    const IElement::Busy ending(dialog);
    isCloseQueued = false;
    if (IVisual* content = static_cast<IElement&>(dialog->GetContent()).GetVisual()) content->Update();
    HideAndReturnFocus();
    NotifyOwner(&IPopupDialogOwner::PopupOnOk);
    CloseWith(L"onOK");
}

void WMFCPopupDialogVisual::OnCancel() {
    const IElement::Busy ending(dialog);
    isCloseQueued = false;
    DiscardInput();  // before the focus leaves the field, which would write its text
    HideAndReturnFocus();
    NotifyOwner(&IPopupDialogOwner::PopupOnCancel);
    CloseWith(L"onCancel");
}

void WMFCPopupDialogVisual::OnReturnUnused() {
    IPopupDialogOwner* const launcher = LockOwner();
    if (launcher && launcher->PopupIsEditor()) return OK();
    // Closes the list. If a row was marked, the Return key has already chosen this row, and Cancel does not
    // undo the choice.
    if (launcher && launcher->PopupIsList()) Cancel();
}

// The editor of a row uses the shortcuts of the window around its list, except keys that edit text or move
// the cursor. The editor needs these keys, even if it is a combo box or slider.
bool WMFCPopupDialogVisual::HasShortcuts(const MSG& message) {
    if (WMFCDialogVisual::HasShortcuts(message)) return true;
    IPopupDialogOwner* const launcher = LockOwner();
    if (!launcher || !launcher->PopupIsEditor()) return false;
    if (message.message == WM_KEYDOWN &&
        UsesKey(Keys_Text | Keys_Arrows, static_cast<unsigned>(message.wParam)))
        return false;
    const HWND around = GetAncestor(launcher->PopupGetOwnerWindow().GetWindow(), GA_ROOT);
    auto* const dialogAround = dynamic_cast<WMFCDialogVisual*>(FromHandlePermanent(around));
    return !dialogAround || dialogAround->HasShortcuts(message);
}

bool WMFCPopupDialogVisual::OnNavigateLoop(bool forward) {
    IPopupDialogOwner* alive = LockOwner();
    return alive && (alive->PopupOnNavigateLoop(forward) || CloseList(true));
}

bool WMFCPopupDialogVisual::CloseList(bool leaves) {
    IPopupDialogOwner* const launcher = LockOwner();
    if (!launcher || !launcher->PopupIsList()) return false;
    movesFocusOn = leaves;
    // Sends the Return key, which chooses the marked row and closes the list. But if a button below the list
    // has the focus, Return would press this button. In this case, calls Cancel() to close the list.
    CWnd* const focus = GetFocus();
    const bool isOnButton = !focus || dynamic_cast<_ICmnUI_UIItemContainer*>(focus) ||
                            focus->SendMessage(WM_GETDLGCODE) & DLGC_BUTTON;
    isOnButton ? Cancel() : static_cast<void>(focus->PostMessage(WM_KEYDOWN, VK_RETURN, 1));
    return true;
}

BOOL WMFCPopupDialogVisual::PreTranslateMessage(MSG* message) {
    const bool isPress = message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN;
    const Alive alive(this);
    if (message->message == WM_KEYDOWN || message->message == WM_CHAR) ShowLaunchSite();
    if (!alive) return TRUE;
    const bool endsList = isPress && TogglesList(message->wParam) && CloseList(false);
    return endsList || WMFCDialogVisual::PreTranslateMessage(message);
}

// Clicks elsewhere

bool WMFCPopupDialogVisual::InstallMouseHook() {
    IPopupDialogOwner* alive = LockOwner();
    if (alive && alive->PopupDisableMouseHooks()) return true;
    if (!hook) hook = SetWindowsHookExW(WH_MOUSE, &MouseHook, AfxGetInstanceHandle(), GetCurrentThreadId());
    if (!hook) return false;
    if (std::find(open.begin(), open.end(), this) == open.end()) {
        open.push_back(this);
        isOpeningPressHeld = GetKeyState(VK_LBUTTON) < 0;
    }
    return true;
}

void WMFCPopupDialogVisual::RemoveMouseHook() {
    if (!std::erase(open, this) || !open.empty() || !hook) return;
    UnhookWindowsHookEx(std::exchange(hook, nullptr));
    ReportPointer();
}

void WMFCPopupDialogVisual::ReportPointer() {
    CPoint point;
    GetCursorPos(&point);
    const HWND window = ::WindowFromPoint(point);
    if (!window || ::GetCapture()) return;
    ::ScreenToClient(window, &point);
    // The button may still be pressed: the press that closes the pop-up may also begin a drag.
    const WPARAM buttons = GetKeyState(VK_LBUTTON) < 0 ? MK_LBUTTON : 0;
    ::PostMessageW(window, WM_MOUSEMOVE, buttons, MAKELPARAM(point.x, point.y));
}

bool WMFCPopupDialogVisual::Owns(HWND window) const {
    while (window && window != m_hWnd) {
        const HWND root = GetAncestor(window, GA_ROOT);
        window = root != window ? root : ::GetWindow(window, GW_OWNER);
    }
    return window != nullptr;
}

LRESULT WMFCPopupDialogVisual::MouseHook(int code, WPARAM message, LPARAM record) {
    const auto pass = [&] { return CallNextHookEx(hook, code, message, record); };
    if (code != HC_ACTION || open.empty()) return pass();
    WMFCPopupDialogVisual* const popup = open.back();
    const auto& mouse = *reinterpret_cast<const MOUSEHOOKSTRUCT*>(record);
    const CPoint point(mouse.pt);
    ICmnUI_FrameWrkMgr* manager = popup->GetManager();
    if (!popup->IsWindowEnabled() || (manager && manager->IsPopupMouseHookPaused())) return pass();
    CRect window;
    popup->GetWindowRect(&window);
    IPopupDialogOwner* launcher = popup->LockOwner();
    const bool isDragOver = message == WM_LBUTTONUP && std::exchange(popup->isOpeningPressHeld, false);
    if (isDragOver && launcher && launcher->PopupIsList() && popup->Owns(mouse.hwnd)) {
        CPoint place = point;
        ::ScreenToClient(mouse.hwnd, &place);
        for (const UINT each : {WM_LBUTTONDOWN, WM_LBUTTONUP})  // clicks the entry under the pointer
            ::PostMessageW(mouse.hwnd, each, each == WM_LBUTTONDOWN ? MK_LBUTTON : 0,
                           MAKELPARAM(place.x, place.y));
        return 1;
    }
    if (window.PtInRect(point) || (launcher && launcher->PopupGetLaunchSiteRect().PtInRect(point)))
        return pass();
    if (popup->Owns(mouse.hwnd) || IsOfClass(mouse.hwnd, L"ComboLBox") ||
        IsOfClass(mouse.hwnd, L"CLIPBRDWNDCLASS"))
        return pass();

    if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK || message == WM_NCLBUTTONDOWN) {
        const bool eats = launcher && launcher->PopupEatMouseClickOnClose() && !IsTextField(mouse.hwnd);
        popup->Close(!eats);
        if (eats) return 1;
        // The same click may also close the pop-up that was opened before this one.
        return open.empty() || open.back() == popup ? pass() : MouseHook(code, message, record);
    }
    // Other mouse messages outside the pop-up are blocked, as long as its owner exists.
    if (!launcher) return pass();
    if (message == WM_LBUTTONUP) return ::GetCapture() ? pass() : 1;  // a drag needs the release
    SetCursor(LoadCursorW(nullptr, IDC_ARROW));
    return 1;
}

// Layout

Framework::ILayoutItem* WMFCPopupDialogVisual::GetContentItem() const {
    return const_cast<WMFCPopupDialogVisual*>(this)->WMFCDialogVisual::GetLayoutItem();
}

std::vector<Framework::ILayoutItem*> WMFCPopupDialogVisual::GetChildrenLayoutItems() {
    Framework::ILayoutItem* content = GetContentItem();
    return content ? std::vector{content} : std::vector<Framework::ILayoutItem*>();
}
bool WMFCPopupDialogVisual::IsLayoutCacheValid() const {
    Framework::ILayoutItem* content = GetContentItem();
    return !content || content->IsLayoutCacheValid();
}
void WMFCPopupDialogVisual::InvalidateLayoutMetrics() {
    if (Framework::ILayoutItem* content = GetContentItem()) content->InvalidateLayoutMetrics();
}
int WMFCPopupDialogVisual::GetHeightForSpecificWidth(int width, bool minimum) {
    Framework::ILayoutItem* content = GetContentItem();
    return content ? content->GetHeightForSpecificWidth(width, minimum) : 0;
}
int WMFCPopupDialogVisual::GetWidthForSpecificHeight(int height, bool minimum) {
    Framework::ILayoutItem* content = GetContentItem();
    return content ? content->GetWidthForSpecificHeight(height, minimum) : 0;
}
void WMFCPopupDialogVisual::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    if (Framework::ILayoutItem* content = GetContentItem()) content->LayoutInRect(rect, mover);
}
const Glazier::IMetrics& WMFCPopupDialogVisual::GetLayoutMetrics() const {
    return Glazier::Metrics(ownerLife.expired() ? m_hWnd : owner->PopupGetOwnerWindow().GetWindow());
}

LayoutProperties WMFCPopupDialogVisual::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    LayoutProperties result;
    IPopupDialogOwner* alive = LockOwner();
    if (alive && alive->PopupUseFixedPosition()) {
        CRect window = GetLaunchSite(*alive);
        WSizingMixin::AdjustWindowRectDown(window);
        result.SetFixed(window.Size());
        return result;
    }
    Framework::ILayoutItem* content = GetContentItem();
    if (!content) return result;
    result = content->GetLayoutProperties(dock);
    const bool isResizable = dialog->IsResizable();
    const LayoutProperties bounds = alive ? alive->PopupGetLayoutProperties() : result;
    LimitSizes(result, bounds, isResizable);
    const auto include = [](int value, int& minimum, int& maximum) {
        minimum = std::min(minimum, value);
        maximum = std::max(maximum, value);
    };
    if (result.heightDependsOnWidth) {
        result.preferred.cy = GetHeightForSpecificWidth(result.preferred.cx, false);
        include(result.preferred.cy, result.minimum.cy, result.maximum.cy);
    } else if (result.widthDependsOnHeight) {
        result.preferred.cx = GetWidthForSpecificHeight(result.preferred.cy, false);
        include(result.preferred.cx, result.minimum.cx, result.maximum.cx);
    }
    if (!isResizable) LimitSizes(result, bounds, false);
    if (!alive) return result;
    CRect borders;
    WSizingMixin::AdjustWindowRectUp(borders);
    const int limit = GetHeightLimit(*alive, result.preferred.cy + borders.Height()) - borders.Height();
    if (limit >= result.preferred.cy) return result;
    for (CSize* size : {&result.preferred, &result.minimum, &result.maximum})
        size->cy = std::min<LONG>(size->cy, limit);
    return result;
}

// Messages

const AFX_MSGMAP* WMFCPopupDialogVisual::GetMessageMap() const {
    static const AFX_MSGMAP map(WMFCDialogVisual::GetMessageMap(),
                                {
                                    On<WM_DESTROY, &WMFCPopupDialogVisual::OnDestroy>(),
                                    On<WM_ACTIVATEAPP, &WMFCPopupDialogVisual::OnActivateApp>(),
                                    On<WM_DISPLAYCHANGE, &WMFCPopupDialogVisual::OnDisplayChange>(),
                                    On<WM_MOUSEWHEEL, &WMFCPopupDialogVisual::OnMouseWheel>(),
                                    On<WM_NCCREATE, &WMFCPopupDialogVisual::OnNcCreate>(),
                                    On<WM_ACTIVATE, &WMFCPopupDialogVisual::OnActivate>(),
                                    On<WM_NCACTIVATE, &WMFCPopupDialogVisual::OnNcActivate>(),
                                    On<WM_SYSCOMMAND, &WMFCPopupDialogVisual::OnSysCommand>(),
                                    On<WM_FLOATSTATUS, &WMFCPopupDialogVisual::OnFloatStatus>(),
                                });
    return &map;
}

// If the pointer is over this pop-up and the pop-up edits a row of a list, the list gets the wheel messages
// that the pop-up does not use. While a control in this pop-up has opened another pop-up, the list gets no
// wheel messages.
BOOL WMFCPopupDialogVisual::OnMouseWheel(UINT, short, CPoint point) {
    IPopupDialogOwner* const launcher = LockOwner();
    CRect rect;
    GetWindowRect(&rect);
    if (!launcher || !launcher->PopupIsEditor() || !rect.PtInRect(point) || HasOpenPopup(m_hWnd))
        return static_cast<BOOL>(Default());
    const MSG& message = *GetCurrentMessage();
    SendMessageW(launcher->PopupGetOwnerWindow().GetWindow(), message.message, message.wParam,
                 message.lParam);
    return TRUE;
}

void WMFCPopupDialogVisual::OnDestroy() {
    if (WUserInterfaceMgr* uiManager = dialog->GetUIManager())
        uiManager->FlyoutConductor().OnPopupDialogOpen(false);
    RemoveMouseHook();
    RemovePropW(m_hWnd, popupMark);
    StopFollowingLaunchSite();
    IPopupDialogOwner* const launcher = LockOwner();
    const HWND site = launcher && movesFocusOn ? launcher->PopupGetOwnerWindow().GetWindow() : nullptr;
    NotifyOwner(&IPopupDialogOwner::PopupOnDestroy);
    WMFCDialogVisual::OnDestroy();
    if (!site) return;
    ::SetFocus(site);
    ::PostMessageW(site, WM_KEYDOWN, VK_TAB, 1);
}

void WMFCPopupDialogVisual::OnInterrupted() {
    if (IsWindowEnabled()) Close(false);
}

void WMFCPopupDialogVisual::OnActivateApp(BOOL active, DWORD) {
    if (!active) OnInterrupted();
}

void WMFCPopupDialogVisual::OnDisplayChange() {
    const Alive alive(this);
    Default();
    if (alive) OnInterrupted();
}

// Searches from `window` upwards for a frame or dialog that is no pop-up, and returns the application frame
// if there is none. If `window` is null, the search begins at the owner of this pop-up.
CWnd* WMFCPopupDialogVisual::GetSyncFrame(CWnd* window) {
    HWND handle = window ? window->m_hWnd : ::GetWindow(m_hWnd, GW_OWNER);
    while (handle) {
        CWnd* candidate = CWnd::FromHandlePermanent(handle);
        const bool isTopLevel = dynamic_cast<IFrameVisual*>(candidate) ||
                                dynamic_cast<IDialogVisual*>(candidate) ||
                                (candidate && candidate->IsFrameWnd());
        if (isTopLevel && !dynamic_cast<IPopup*>(candidate)) return candidate;
        const HWND root = GetAncestor(handle, GA_ROOT);
        handle = root != handle ? root : ::GetWindow(handle, GW_OWNER);
    }
    ICmnUI_FrameWrkMgr* manager = GetManager();
    return manager ? manager->GetFrameWnd() : nullptr;
}

BOOL WMFCPopupDialogVisual::OnNcCreate(CREATESTRUCTW*) {
    if (!Default()) return FALSE;
    CWnd* frame = syncActive ? GetSyncFrame(nullptr) : nullptr;
    if (frame && frame->m_hWnd) {
        CWnd* const foreground = CWnd::GetForegroundWindow();
        CWnd* const last = frame->GetLastActivePopup();
        const bool isActive =
            foreground && (foreground == frame ||
                           (foreground == last && last->SendMessage(WM_FLOATSTATUS, FS_SYNCACTIVE, 0)));
        SendMessage(WM_FLOATSTATUS, isActive ? FS_ACTIVATE : FS_DEACTIVATE, 0);
    }
    return TRUE;
}

void WMFCPopupDialogVisual::NotifyFloatingWindows(WPARAM status) {
    CWnd* const frame = GetSyncFrame(nullptr);
    if (!frame || !frame->m_hWnd) return;
    const bool activate = status == FS_ACTIVATE && frame->IsWindowEnabled() && frame != this;
    const Alive alive(this);
    m_nFlags |= WF_KEEPACTIVE;
    frame->SendMessage(WM_NCACTIVATE, activate, 0);
    if (!alive) return;
    m_nFlags &= ~WF_KEEPACTIVE;
    struct Search {
        HWND frame;
        std::vector<HWND> found;
    } search{frame->m_hWnd, {}};
    EnumThreadWindows(
        GetCurrentThreadId(),
        [](HWND window, LPARAM parameter) -> BOOL {
            auto& wanted = *reinterpret_cast<Search*>(parameter);
            for (HWND above = ::GetWindow(window, GW_OWNER); above; above = ::GetWindow(above, GW_OWNER))
                if (above == wanted.frame) {
                    wanted.found.push_back(window);
                    break;
                }
            return TRUE;
        },
        reinterpret_cast<LPARAM>(&search));
    for (const HWND window : search.found) ::SendMessageW(window, WM_FLOATSTATUS, status, 0);
}

void WMFCPopupDialogVisual::OnActivate(UINT state, CWnd* other, BOOL) {
    const Alive alive(this);
    Default();
    if (!alive) return;
    CWnd* const frame = GetSyncFrame(nullptr);
    if (!frame) return;
    CWnd* const activated = state == WA_INACTIVE ? other : this;
    const bool keeps =
        activated && (activated == frame || (GetSyncFrame(activated) == frame &&
                                             activated->SendMessage(WM_FLOATSTATUS, FS_SYNCACTIVE, 0)));
    if (!alive) return;
    if (keeps)
        frame->m_nFlags |= WF_STAYACTIVE;
    else
        frame->m_nFlags &= ~WF_STAYACTIVE;
    NotifyFloatingWindows(keeps ? FS_ACTIVATE : FS_DEACTIVATE);
}

BOOL WMFCPopupDialogVisual::OnNcActivate(BOOL) {
    if (syncActive) return !(m_nFlags & WF_KEEPACTIVE);
    return static_cast<BOOL>(Default());
}

void WMFCPopupDialogVisual::OnSysCommand(UINT command, LPARAM lParam) {
    const bool isClose = (command & 0xFFF0) == SC_CLOSE;
    const bool isAltF4 = isClose && GetKeyState(VK_F4) < 0 && syncActive;
    if ((!isClose || isAltF4) && HandleFloatingSysCommand(command, lParam)) return;
    Default();
}

LRESULT WMFCPopupDialogVisual::OnFloatStatus(WPARAM status, LPARAM) {
    return FloatStatus::Handle(*this, status, syncActive);
}
