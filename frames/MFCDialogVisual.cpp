#include "frames/MFCDialogVisual.h"

#include <algorithm>

#include "buttons/IFlyoutConductor.h"
#include "buttons/KeyEventByMsg.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "containers/CompositeItemBase.h"
#include "core/IFrameWrkMgr.h"
#include "core/RadialCtlMgr.h"
#include "frames/Dialog.h"
#include "frames/MFCFlyoutVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "items/AfterUse.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/ItemWindow.h"
#include "items/UIItemContainerWnd.h"
#include "items/UIItem_Wnd.h"
#include "items/UnwrittenChange.h"
#include "platform/comctl/edit.h"
#include "platform/host.h"
#include "platform/pages.h"
#include "platform/tmsctl/application.h"
#include "platform/windows/focus.h"

namespace {

using Str = TmsStringT<wchar_t>;

constexpr UINT wmRadialFocus = 0xBFFE;

HACCEL GetDialogKeys() {
    static const HACCEL keys = [] {
        const ACCEL entries[] = {{FVIRTKEY | FCONTROL, 'C', ID_EDIT_COPY},
                                 {FVIRTKEY | FCONTROL, VK_INSERT, ID_EDIT_COPY}};
        return CreateAcceleratorTableW(entries, 2);
    }();
    return keys;
}

bool IsKeyDown(int key) { return GetKeyState(key) < 0; }

}  // namespace

WMFCDialogVisual::WMFCDialogVisual(WDialog* dialog)
    : CDialog(!dialog->IsResizable()        ? IDD_AFX_PLAIN
              : dialog->HasMaximizeButton() ? IDD_AFX_MAXIMIZABLE
                                            : IDD_AFX_RESIZABLE),
      WFrameChromeMixin(static_cast<CWnd&>(*this), dialog->IElement::GetId(), dialog->GetChromeKind()),
      WSizingMixin(*this, *this, dialog),
      dialog(dialog),
      sendWheelUnderCursor(dialog->Attribute(L"@sendMouseWheelUnderCursor").GetBool()) {
    mixins.Add(static_cast<WFrameChromeMixin*>(this));
    mixins.Add(static_cast<WSizingMixin*>(this));
    dialog->GetContent().SetRole(WContainer::Role_DialogRoot);
    if (Glazier::IFrameData::GetAutoCenterDialogs() && !dialog->IsModeless() && !dialog->IsDialUp())
        FrameData().SetAutoCenter(true);
    InitializeFrame();
    SetGripperBand();
    if (dialog->Attribute(L"@autoSizeMode").GetString() == L"increaseOnly") SetIncreaseOnly(true);
    SetSkipPlacement(dialog->Attribute(L"@sizingSkipPlacement").GetBool());
}

WMFCDialogVisual::~WMFCDialogVisual() {
    isClosing = true;
    EndLifetime();
    DestroyWindow();
}

void WMFCDialogVisual::SetGripperBand() {
    if (!dialog->IsResizable()) return;
    const int band = std::max(WDialog::gripperBand * WFrameChromeMixin::GetFrameMetrics().DpiX() / 96, 1);
    SetBorderInsets({0, 0, band, band});
}

ICmnUI_FrameWrkMgr* WMFCDialogVisual::GetManager() const { return dialog->GetFrameworkManager(); }
IElement* WMFCDialogVisual::GetElement() { return dialog; }
IElement* WMFCDialogVisual::FindDefaultButton() const {
    return dialog->FindElement(dialog->GetDefaultPushButton(), false, false);
}
bool WMFCDialogVisual::ReturnKeyThrowsFocus() {
    return dialog->Attribute(L"@returnKeyThrowsFocus").GetBool();
}

Framework::ILayoutItem* WMFCDialogVisual::GetLayoutItem() {
    IVisual* content = static_cast<IElement&>(dialog->GetContent()).GetVisual();
    return content ? content->GetLayoutItem() : nullptr;
}

void WMFCDialogVisual::Focus() {
    const Str id = dialog->GetInitialFocus();
    if (IElement* element = id.IsEmpty() ? nullptr : dialog->FindElement(id, true, false)) element->Focus();
}

_ICmnUI_UIItemContainer* WMFCDialogVisual::HasRootItem() {
    return dynamic_cast<_ICmnUI_UIItemContainer*>(dialog->GetContent().GetCompositeItem());
}

Str WMFCDialogVisual::GetRootItemId() {
    ICompositeItem* root = dialog->GetContent().GetCompositeItem();
    auto* item = dynamic_cast<_ICmnUI_UIItem*>(root);
    return item ? Str(item->GetGUID().GetString()) : Str();
}

// Showing

bool WMFCDialogVisual::Create() {
    if (!m_pParentWnd) {
        CWnd* const owner = CWnd::GetSafeOwner_(nullptr);
        CWnd* const frameWindow = GetManager() ? GetManager()->GetFrameWnd() : nullptr;
        WUserInterfaceMgr* const uiManager = dialog->GetUIManager();
        CWnd* const workingFrame =
            uiManager && !dialog->IsModeless() ? uiManager->FindDocumentFrameWnd() : nullptr;
        if (owner && owner->m_nFlags & WF_MODALLOOP) {
            m_pParentWnd = owner;
        } else if (workingFrame && workingFrame != frameWindow) {
            m_pParentWnd = workingFrame;
        } else if (frameWindow && frameWindow->m_hWnd) {
            m_pParentWnd = frameWindow;
        }
    }
    // Closes open menus and pop-ups, unless the dialog belongs to one of them. A modeless dialog closes only
    // those pop-ups whose owner returns CloseWithOthers. A menu left open could lie unusable below the
    // dialog, or take the first click in the dialog.
    CWnd* const above = m_pParentWnd ? m_pParentWnd->GetTopLevelParent() : nullptr;
    WUserInterfaceMgr* const manager = dialog->GetUIManager();
    if (manager && !dynamic_cast<WMFCFlyoutVisual*>(above)) manager->FlyoutConductor().CloseAll(false);
    if (!dynamic_cast<WMFCPopupDialogVisual*>(above))
        WMFCPopupDialogVisual::CloseAll(dialog->IsModeless()
                                            ? IPopupDialogOwner::CloseWithOthers
                                            : static_cast<IPopupDialogOwner::CloseUpCriteria>(~0u));
    if (dialog->IsModeless()) {
        if (!Create(m_nTemplate, m_pParentWnd)) return false;
        ShowWindow(SW_SHOW);
        return true;
    }
    DoModal();
    return true;
}

BOOL WMFCDialogVisual::OnInitDialog() {
    SetGripperBand();  // the strip for the size grip depends on the monitor, which is known only now
    if (!CDialog::OnInitDialog()) return FALSE;
    SetWindowText(static_cast<IElement*>(dialog)->GetCaption().c_str());
    if (!dialog->HasCloseButton())
        if (const HMENU menu = ::GetSystemMenu(m_hWnd, FALSE))
            EnableMenuItem(menu, SC_CLOSE, MF_BYCOMMAND | MF_GRAYED);
    buttons.defaultButton = TmsUtils::GetWeak(FindDefaultButton());
    dialog->OnVisualShown();
    // Marks the default button. If the focus moves to another button, that one is marked instead.
    WMFCSetDefButtonVisitor(true).VisitElement(buttons.defaultButton.Lock());
    // The focus begins in the first window of the z-order. Puts the area with the buttons last, so that a
    // field gets the focus.
    dialog->Walk([](IElement* element) {
        WContainer* const container = element->ToContainer();
        if (!container || container->GetRole() != WContainer::Role_CommandArea) return true;
        if (IVisual* const area = container->GetVisual())
            ::SetWindowPos(area->GetNativeHandle().GetWindow(), HWND_BOTTOM, 0, 0, 0, 0,
                           SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOREDRAW);
        return false;
    });

    SendMessage(WM_CHANGEUISTATE, MAKEWPARAM(UIS_CLEAR, UISF_HIDEFOCUS | UISF_HIDEACCEL), 0);
    const LRESULT cues = SendMessage(WM_QUERYUISTATE, 0, 0);
    SendMessage(WM_CHANGEUISTATE, MAKEWPARAM(UIS_SET, cues), 0);

    const CWnd* parent = m_pParentWnd;
    const bool isParentVisible = parent && parent->m_hWnd &&
                                 (parent->IsWindowVisible() || parent->m_nFlags & WF_MODALLOOP) &&
                                 !parent->IsIconic();
    if (!isParentVisible) ::SetWindowPos(m_hWnd, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
    return TRUE;
}

// Closes the dialog before the event is fired, so that the handler finds it closed.
void WMFCDialogVisual::CloseWith(FrameEvent event) {
    const IElement::Busy ending(dialog);
    isClosing = true;
    dialog->IsModeless() ? void(DestroyWindow()) : EndDialog(IDCANCEL);
    dialog->CloseWith(event);
}

// Hides the dialog and fires "onOK". If the handler fails, the dialog is shown again with all that was
// entered.
void WMFCDialogVisual::OnOK() {
    const IElement::Busy ending(dialog);
    const HWND focus = ::GetFocus();
    isClosing = true;
    EndDialog(IDOK);  // hides the dialog: the focused field loses the focus and commits its text
    if (dialog->Accept() || !m_hWnd) return dialog->OnClosing();
    isClosing = isInputHandled = false;
    if (!dialog->IsModeless()) m_nFlags |= WF_CONTINUEMODAL;  // EndDialog has cleared this flag
    ShowWindow(SW_SHOW);
    if (::IsChild(m_hWnd, focus)) ::SetFocus(focus);
}

void WMFCDialogVisual::DiscardInput() {
    if (std::exchange(isInputHandled, true)) return;
    const HWND focus = ::GetFocus();
    _ICmnUI_UIItem* field = nullptr;
    dialog->Walk([&](IElement* element) {
        auto* const bundle = dynamic_cast<_ICmnUI_ItemBundle*>(element->GetVisual());
        _ICmnUI_UIItem* const item = bundle ? bundle->GetItem(1, false) : nullptr;
        const HWND window = item ? GetWindowOf(*item) : nullptr;
        if (window && (window == focus || ::IsChild(window, focus))) field = item;
        return true;
    });
    const auto alive = TmsUtils::GetWeak(field);
    if (auto* const control = dynamic_cast<IPendingChanges*>(field)) control->DropPending();
    if (alive) field->Cancel();
}

void WMFCDialogVisual::OnCancel() {
    DiscardInput();
    CloseWith(L"onCancel");
}

void WMFCDialogVisual::OnScaleChanged(double) {
    if (!GetLayoutItem()) return;
    SetGripperBand();
    AdaptToScale(FrameData(), L"DialogScaleChanged");
}

// Messages

LRESULT WMFCDialogVisual::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    WUserInterfaceMgr* const uiManager = message == WM_CLOSE ? dialog->GetUIManager() : nullptr;
    const bool ends =
        message == WM_CLOSE || (message == WM_COMMAND && (wParam == IDOK || wParam == IDCANCEL));
    if (ends && dialog->IsModeless() && dialog->PostponeClosing(message, wParam)) return 0;
    if (uiManager && dialog->IsUpdating()) {  // the manager closes the dialog after the update
        uiManager->CloseDialog(WCmnUI_Guid(dialog->IElement::GetId()), IUserInterfaceMgr::CloseAtOnce,
                               dialog->ResolveDataContext());
        return 0;
    }
    if (message == WM_CLOSE && dialog->IsModeless()) DiscardInput();
    return mixins.WindowProc(message, wParam, lParam,
                             [&] { return CDialog::WindowProc(message, wParam, lParam); });
}

const AFX_MSGMAP* WMFCDialogVisual::GetMessageMap() const {
    static const AFX_MSGMAP map(CDialog::GetMessageMap(),
                                {
                                    On<WM_HELP, &WMFCDialogVisual::OnHelpInfo>(),
                                    OnCommandId<IDHELP, &WMFCDialogVisual::OnHelp>(),
                                    OnCommandId<ID_EDIT_COPY, &WMFCDialogVisual::OnCopy>(),
                                    On<WM_SETFOCUS, &WMFCDialogVisual::OnSetFocus>(),
                                    On<WM_KILLFOCUS, &WMFCDialogVisual::OnKillFocus>(),
                                    On<TmsWindows::WM_FOCUSLEFT, &WMFCDialogVisual::OnFocusLeft>(),
                                    On<WM_DESTROY, &WMFCDialogVisual::OnDestroy>(),
                                    On<WM_KICKIDLE, &WMFCDialogVisual::OnKickIdle>(),
                                    On<WM_KICKDIALOGIDLE, &WMFCDialogVisual::OnProgressIdle>(),
                                    On<wmRadialFocus, &WMFCDialogVisual::OnRadialFocus>(),
                                });
    return &map;
}

void WMFCDialogVisual::OnHelp() { dialog->OnHelp(); }
BOOL WMFCDialogVisual::OnHelpInfo(HELPINFO*) {
    dialog->OnHelp();
    return TRUE;
}
void WMFCDialogVisual::OnCopy() { dialog->FireEvent(L"onCopy", true); }

void WMFCDialogVisual::OnSetFocus(CWnd*) {
    Default();
    dialog->OnSetFocus();
    if (!GetManager() || !GetManager()->GetRadialControlMgr()) return;
    isRadialFocusPending = true;
    PostMessage(wmRadialFocus, 0, 0);
}

void WMFCDialogVisual::OnKillFocus(CWnd*) { dialog->OnKillFocus(); }

LRESULT WMFCDialogVisual::OnFocusLeft(WPARAM control, LPARAM) {
    return MoveFocusFromUnusableControl(reinterpret_cast<HWND>(control), GetManager()), 0;
}

LRESULT WMFCDialogVisual::OnRadialFocus() {
    if (!std::exchange(isRadialFocusPending, false)) return 0;
    if (IRadialCtlMgr* radial = GetManager() ? GetManager()->GetRadialControlMgr() : nullptr)
        radial->SetFocusWindow(m_hWnd);
    return 0;
}

void WMFCDialogVisual::OnDestroy() {
    WDialog* const closed = dialog;
    const bool notifies = !isClosing;
    closed->OnWindowDestroying();
    Default();
    if (notifies) closed->Close();
}

LRESULT WMFCDialogVisual::OnKickIdle() {
    if (WUserInterfaceMgr* uiManager = dialog->GetUIManager()) uiManager->OnIdleUpdate();
    dialog->Update();
    TmsCtl::UIUpdate::MarkUpdated();
    return 0;
}

LRESULT WMFCDialogVisual::OnProgressIdle() {
    return dialog->Attribute(L"@progressModal").GetBool() ? OnKickIdle() : 0;
}

void WMFCDialogVisual::OnElementFocused(IElement* element) {
    buttons.OnElementFocused(element, FindDefaultButton());
}

// Keys and the wheel, before the focused window gets them

// With "sendMouseWheelUnderCursor", sends a wheel message to the window under the pointer. A modal dialog or
// pop-up only sends the message to windows inside itself. Returns true if the message was sent and the window
// has used it. `isUnhandled` becomes true if PreTranslateMessage has to process the message further.
bool WMFCDialogVisual::RouteWheel(MSG* message, bool& isUnhandled) {
    const bool redirectsFreely = dialog->IsModeless() && !dialog->Attribute(L"@popUp").GetBool();
    isUnhandled = redirectsFreely;
    if (!sendWheelUnderCursor) return false;
    const HWND target = ::WindowFromPoint(CPoint(message->lParam));
    if (!target || target == message->hwnd) return false;
    isUnhandled = false;
    if (!redirectsFreely && !::IsChild(m_hWnd, target)) return false;
    return ::SendMessageW(target, message->message, message->wParam, message->lParam) != 0;
}

bool WMFCDialogVisual::HandleReturn() {
    const HWND focus = ::GetFocus();
    wchar_t className[16] = {};
    if (focus) GetClassNameW(focus, className, 16);
    if (wcscasecmp(className, L"Edit") == 0 && ::GetWindowLongPtrW(focus, GWL_STYLE) & ES_WANTRETURN)
        return false;  // in this field, the Return key begins a new line
    if (!buttons.Fire(FindDefaultButton())) OnReturnUnused();
    return true;
}

bool WMFCDialogVisual::HandleKey(MSG* message) {
    const bool isAlt = message->lParam & (1 << 29);
    if (message->wParam == VK_RETURN && !isAlt) return HandleReturn();
    if (message->wParam == VK_ESCAPE) {
        // Escape does not close a modal dialog without a close button.
        if (!dialog->IsModeless() && !dialog->HasCloseButton()) return true;
        // The items have already received Escape, so DiscardInput has nothing left to do.
        isInputHandled = true;
        SendMessage(WM_COMMAND, IDCANCEL, 0);
        return true;
    }
    const HWND focus = ::GetFocus();
    if (message->message == WM_KEYDOWN && focus &&
        ::SendMessageW(focus, WM_GETDLGCODE, 0, 0) & (DLGC_WANTALLKEYS | DLGC_WANTCHARS))
        return false;
    auto* root = dynamic_cast<_ICmnUI_UIItem*>(GetWindow(GW_CHILD));
    return root && root->IsMnemonicHandled(message);
}

// Page Up and Page Down scroll a dialog whose content does not fit, like a long message. Fields and lists use
// these keys themselves.
bool WMFCDialogVisual::ScrollByKey(WPARAM key) {
    if (key != VK_PRIOR && key != VK_NEXT) return false;
    CWnd* const focus = GetFocus();
    if (!dynamic_cast<_ICmnUI_UIItemContainer*>(focus) &&
        !(focus && focus->SendMessage(WM_GETDLGCODE) & DLGC_BUTTON))
        return false;
    CWnd* scrolled = nullptr;
    dialog->Walk([&](IElement* element) {
        auto* const container = dynamic_cast<WContainer*>(element);
        ICompositeItem* const item = container ? container->GetCompositeItem() : nullptr;
        CWnd* const window = item ? item->AsItemContainer()->GetContainerWnd() : nullptr;
        if (window && window->IsWindowVisible() && window->GetStyle() & WS_VSCROLL) scrolled = window;
        return !scrolled;
    });
    if (!scrolled) return false;
    scrolled->SendMessage(WM_VSCROLL, key == VK_NEXT ? SB_PAGEDOWN : SB_PAGEUP);
    scrolled->SendMessage(WM_VSCROLL, SB_ENDSCROLL);
    return true;
}

bool WMFCDialogVisual::HasShortcuts(const MSG&) { return dialog->Attribute(L"@shortCutsTable").Exists(); }

BOOL WMFCDialogVisual::PreTranslateMessage(MSG* message) {
    const bool isPress = message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN;
    const bool isRelease = message->message == WM_KEYUP || message->message == WM_SYSKEYUP;
    if (message->message == WM_KEYDOWN && IsKeyDown(VK_CONTROL)) {
        if (message->wParam == VK_ADD || message->wParam == VK_OEM_PLUS) return dialog->OnDlgZoomIn(), TRUE;
        if (message->wParam == VK_SUBTRACT || message->wParam == VK_OEM_MINUS)
            return dialog->OnDlgZoomOut(), TRUE;
    }
    const Alive alive(this);
    if (mixins.PreTranslateMessage(message)) return TRUE;
    if (message->message == WM_MOUSEWHEEL) {
        bool isUnhandled = false;
        const bool isConsumed = RouteWheel(message, isUnhandled);
        if (!isUnhandled) return isConsumed;
    }
    ICmnUI_FrameWrkMgr* manager = GetManager();
    if ((isPress || isRelease) && manager && !manager->IsCustomizeModeOn() && HasShortcuts(*message))
        if (auto* shortCuts = manager->GetInterface<ICmnUI_ShortCutKeyMgr>())
            if (shortCuts->TranslateKey(CreateKeyEventByMsg(message), dialog->ResolveDataContext()))
                return TRUE;
    if (!alive) return TRUE;
    if (message->message == WM_SYSKEYDOWN && message->lParam & (1 << 29) && !mnemonicsShown) {
        mnemonicsShown = true;
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW);
    }
    if (isPress && HandleKey(message)) return TRUE;
    if (alive && isPress && ScrollByKey(message->wParam)) return TRUE;
    if (!alive || TranslateAcceleratorW(m_hWnd, GetDialogKeys(), message)) return TRUE;
    return CDialog::PreTranslateMessage(message);
}
