#include "buttons/FlyoutConductor.h"

#include <utility>

#include "buttons/DropDownWindowLauncher.h"
#include "containers/ICompositeItem.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/Module.h"
#include "frames/MFCFlyoutVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "items/DragMgr.h"
#include "items/UIItemContainerWnd.h"
#include "items/UIItem_Wnd.h"
#include "platform/glazier/services.h"
#include "platform/kernel/process.h"
#include "platform/tmsctl/drop-down-window.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;
using ItemContainer = _ICmnUI_UIItemContainer;

namespace {

const Str& NameOf(WMFCFlyoutVisual& visual) { return visual.GetElement()->GetId(); }

CWnd* GetOwnerWindow(IPopupDialogOwner* owner) {
    return owner ? CWnd::FromHandlePermanent(owner->PopupGetOwnerWindow().GetWindow()) : nullptr;
}

ItemContainer* AsContainer(CWnd* window) { return dynamic_cast<ItemContainer*>(window); }

IElement* ElementOf(ItemContainer& container) {
    IElement* const own = container.GetElement();
    return own ? own : container.GetParentElement();
}

// Returns the name of the flyout around a bar, or of the frame if the bar is in no flyout.
Str GetParentName(ItemContainer* container) {
    if (!container || !container->AsUIItem()) return {};
    IElement* const element = ElementOf(*container);
    IElement* const frame = element ? element->GetFrame() : nullptr;
    return frame ? frame->GetId() : Str();
}

ItemContainer* GetBar(WMFCFlyoutVisual& visual) {
    auto* const frame = dynamic_cast<WFrameWindow*>(visual.GetElement());
    if (!frame) return nullptr;
    WContainer* bar = &frame->GetContent();
    for (IElement* const child : bar->GetChildren()) {
        auto* const inner = dynamic_cast<WContainer*>(child);
        if (!inner || !inner->GetCompositeItem()) continue;
        bar = inner;
        break;
    }
    return bar->GetCompositeItem() ? bar->GetCompositeItem()->AsItemContainer() : nullptr;
}

bool IsWindowOfContainer(CWnd* window, ItemContainer* container) {
    if (!container || !window) return false;
    if (window == container->GetContainerWnd()) return true;
    auto* const item = dynamic_cast<WCmnUI_UIItem_Wnd*>(window);
    return item && item->GetItemContainer() == container;
}

HWND GetBarWindow(ItemContainer* container) {
    CWnd* const window = container ? container->GetContainerWnd() : nullptr;
    return window ? window->GetSafeHwnd() : nullptr;
}

// Returns the item at a point of the screen, and converts the point to client coordinates.
_ICmnUI_UIItem* GetItemAt(ItemContainer& container, CPoint& point) {
    container.ScreenToClient(&point);
    return container.ItemFromPoint(point, false);
}

// Calls the mouse handler of the item at `point`. Delivering `message` instead could activate the flyout's
// window.
bool PressItem(ItemContainer& bar, UINT message, CPoint point) {
    _ICmnUI_UIItem* const item = GetItemAt(bar, point);
    if (!item || !item->IsItemEnabled()) return false;
    if (message == WM_LBUTTONDOWN)
        item->OnItemLButtonDown(0, point);
    else if (message == WM_RBUTTONDOWN)
        item->OnItemRButtonDown(0, point);
    return true;
}

bool IsLeftButtonDown() { return GetKeyState(VK_LBUTTON) < 0; }

}  // namespace

namespace Framework::Internal {

IFlyoutConductor* GetFlyoutConductor(ICmnUI_FrameWrkMgr* manager) {
    auto* const uiMgr = UIMgrOf(manager);
    return uiMgr ? &uiMgr->FlyoutConductor() : nullptr;
}

}  // namespace Framework::Internal

WFlyoutConductor* WFlyoutConductor::current = nullptr;

WFlyoutConductor::PressedItem::PressedItem(INavigableItem* item) : item(item) {
    if (const auto* const tracked = dynamic_cast<const TmsUtils::LifetimeTracked*>(item))
        token = tracked->GetLifetimeToken();
    else if (const auto* const owner = dynamic_cast<const IPopupDialogOwner*>(item))
        token = owner->GetLifeTimeTracker();
}

WFlyoutConductor::WFlyoutConductor(WUserInterfaceMgr& uiMgr)
    : hoverTimer(TmsUtils::MakeDelegate<&WFlyoutConductor::OnHoverTimer>(this)), uiMgr(uiMgr) {
    popupOwner.uiManager = &uiMgr;
}

WFlyoutConductor::~WFlyoutConductor() { UnhookMouse(); }

// Finding flyouts

WFlyoutConductor::Record* WFlyoutConductor::FindRecord(const Str& name) {
    const auto found = flyouts.find(name);
    return found == flyouts.end() ? nullptr : &found->second;
}

WMFCFlyoutVisual* WFlyoutConductor::FindChildFlyout(const Str& parentName) {
    const auto found = childFlyouts.find(parentName);
    return found == childFlyouts.end() ? nullptr : found->second.Lock();
}

WMFCFlyoutVisual* WFlyoutConductor::FindOpenFlyout(const Str& name) {
    const Record* const record = FindRecord(name);
    return record ? FindChildFlyout(record->parentName) : nullptr;
}

void WFlyoutConductor::RemoveDestroyedFlyouts() {
    std::erase_if(openStack, [](const Visual& visual) { return !visual; });
}

// Returns the flyout that a window belongs to. Pop-ups, drop-down windows and dialogs that were opened from a
// flyout count as part of it.
WMFCFlyoutVisual* WFlyoutConductor::FindFlyoutVisual(CWnd* window) {
    if (!window) return nullptr;
    // A flyout that is still opening has no window handle, so `window` itself is checked first.
    if (auto* const flyout = dynamic_cast<WMFCFlyoutVisual*>(window)) return flyout;
    const HWND rootHandle = GetAncestor(window->GetSafeHwnd(), GA_ROOT);
    CWnd* const root = CWnd::FromHandlePermanent(rootHandle);
    if (auto* const flyout = dynamic_cast<WMFCFlyoutVisual*>(root)) return flyout;
    if (!GetWindow(rootHandle, GW_OWNER)) return nullptr;  // a frame, not a pop-up

    CWnd* from = nullptr;
    if (auto* const popup = dynamic_cast<WMFCPopupDialogVisual*>(root)) {
        from = GetOwnerWindow(popup->LockOwner());
    } else if (auto* const dropDown = dynamic_cast<WDropDownWindowHelper*>(root)) {
        auto* const item = dynamic_cast<_ICmnUI_UIItem*>(dropDown->GetLauncher());
        from = item ? item->GetParentContainerWnd() : nullptr;
    } else if (dynamic_cast<WCmnUI_PopupDialog*>(root)) {
        from = root->GetParent();
    } else if (dynamic_cast<WCmnUI_UIItem*>(window->GetParent())) {
        from = window->GetParent();
    }
    return from == window ? nullptr : FindFlyoutVisual(from);
}

WMFCFlyoutVisual* WFlyoutConductor::GetRootFlyout() {
    if (!hasRoot) return nullptr;
    if (WMFCFlyoutVisual* const visual = root.Lock()) return visual;
    // The first flyout was destroyed without a call of CloseAll. So these lists may still contain closed
    // flyouts, and the mouse hook is still installed. CloseAll removes the hook.
    flyouts.clear();
    childFlyouts.clear();
    openStack.clear();
    hasRoot = false;
    CloseAll(false);
    return nullptr;
}

bool WFlyoutConductor::IsInFlyoutChain(CWnd* window) {
    WMFCFlyoutVisual* const flyout = FindFlyoutVisual(window);
    WMFCFlyoutVisual* const first = flyout ? GetRootFlyout() : nullptr;
    if (!first) return false;
    const Str& rootName = NameOf(*first);
    Str name = NameOf(*flyout);
    for (size_t steps = 0; steps <= flyouts.size(); ++steps) {
        if (EqualsNoCase(name, rootName)) return true;
        const Record* const record = FindRecord(name);
        if (!record) return false;
        name = record->parentName;
    }
    return false;
}

ItemContainer* WFlyoutConductor::GetLaunchContainer(const Str& name) {
    const Record* const record = FindRecord(name);
    CWnd* const window = record ? GetOwnerWindow(record->LockOwner()) : nullptr;
    if (ItemContainer* const container = AsContainer(window)) return container;
    auto* const item = dynamic_cast<INavigableItem*>(window);
    _ICmnUI_UIItem* const uiItem = item ? item->GetNavigableUIItem() : nullptr;
    return uiItem ? uiItem->GetItemContainer() : nullptr;
}

// Opening and closing

void WFlyoutConductor::OpenFlyout(WMFCFlyoutVisual* visual, const Str& name, IPopupDialogOwner* owner) {
    CWnd* const ownerWindow = GetOwnerWindow(owner);
    ItemContainer* const launchBar = AsContainer(ownerWindow);
    const Str parentName = GetParentName(launchBar);

    if (WMFCFlyoutVisual* const sibling = FindChildFlyout(parentName)) CloseChainFrom(sibling, false);
    RemoveDestroyedFlyouts();
    if (!openStack.empty() && !IsInFlyoutChain(ownerWindow)) CloseFlyouts(false);
    // Closes other pop-ups. A mouse press has closed them already, but a flyout may also be opened by key.
    if (launchBar) WMFCPopupDialogVisual::CloseBeside(ownerWindow->m_hWnd);
    BeginPianoMode(launchBar);
    openedInPianoMode = true;

    const Visual tracked = TmsUtils::GetWeak(visual);
    openStack.push_back(tracked);
    Record record{.parentName = parentName, .owner = owner};
    if (owner) record.ownerToken = owner->GetLifeTimeTracker();
    flyouts.emplace(name, std::move(record));
    Visual& child = childFlyouts[parentName];
    if (!child) child = tracked;

    if (mouseHook) {
        if (IsInFlyoutChain(visual)) return;
        UnhookMouse();
    }
    // If another user-interface manager has open flyouts, closes them: only one manager at a time can use the
    // mouse hook.
    if (current) current->CloseAll(false);
    mouseHook =
        SetWindowsHookExW(WH_MOUSE, &FlyoutMouseHookProc, TmsFrmWkGetResInstance(), GetCurrentThreadId());
    if (!mouseHook) return;  // flyouts work without it, only the mouse is not filtered
    current = this;
    UICUR_GetCursorPos(lastMovePoint);  // a pointer that does not move must not select an item
    root = tracked;
    hasRoot = true;
}

bool WFlyoutConductor::OnFlyoutClosing(const Str& name) {
    const auto record = flyouts.find(name);
    const bool isRegistered = record != flyouts.end();
    if (isRegistered) {
        // The button that opened the flyout looks pressed until it is repainted.
        auto* const owner = dynamic_cast<INavigableItem*>(record->second.LockOwner());
        _ICmnUI_UIItem* const item = owner ? owner->GetNavigableUIItem() : nullptr;
        if (item) item->InvalidateItem(false);
        childFlyouts.erase(record->second.parentName);
        flyouts.erase(record);
    }
    std::erase_if(openStack, [&](const Visual& entry) {
        WMFCFlyoutVisual* const visual = entry.Lock();
        return !visual || EqualsNoCase(NameOf(*visual), name);
    });
    return isRegistered;
}

void WFlyoutConductor::CloseChainFrom(WMFCFlyoutVisual* visual, bool now) {
    StopHoverCheck();
    const Visual last = TmsUtils::GetWeak(visual);
    const auto stack = openStack;  // a copy, because closing a flyout removes it from `openStack`
    for (auto entry = stack.rbegin(); entry != stack.rend(); ++entry) {
        WMFCFlyoutVisual* const open = entry->Lock();
        if (open == visual) break;
        if (open) open->Close(now);
    }
    if (WMFCFlyoutVisual* const alive = last.Lock()) alive->Close(now);
    RemoveDestroyedFlyouts();
    if (openStack.empty()) UnhookMouse();
}

void WFlyoutConductor::UnhookMouse() {
    if (mouseHook) {
        UnhookWindowsHookEx(std::exchange(mouseHook, nullptr));
        WMFCPopupDialogVisual::ReportPointer();
    }
    if (current == this) current = nullptr;
    root.Reset();
    hasRoot = false;
}

void WFlyoutConductor::CloseFlyouts(bool now) {
    StopHoverCheck();
    RemoveDestroyedFlyouts();
    if (!openStack.empty()) CloseChainFrom(openStack.front().Lock(), now);
}

void WFlyoutConductor::CloseAll(bool now) {
    StopHoverCheck();
    UnhookMouse();
    CloseFlyouts(now);
    pianoBar = nullptr;
    INavigableItem* const item = std::exchange(pressedOwner, PressedItem()).Lock();
    if (!item) return;
    const PressedItem tracked(item);
    item->OnItemPianoModeMouseLeave(0);
    _ICmnUI_UIItem* const uiItem = tracked.Lock() ? item->GetNavigableUIItem() : nullptr;
    ItemContainer* const bar = uiItem ? uiItem->GetItemContainer() : nullptr;
    if (bar) bar->KillItemFocus();
}

void WFlyoutConductor::CloseFlyout(const Str& name, bool now) {
    if (FindRecord(name)) {
        if (WMFCFlyoutVisual* const visual = FindOpenFlyout(name)) CloseChainFrom(visual, now);
    } else if (IElement* const frame = uiMgr.FindFrame(name, nullptr)) {
        if (auto* const popup = dynamic_cast<IPopup*>(frame->GetVisual()))
            popup->Close(now);  // the pop-up called `name` is a dialog, not a flyout
    }
    RemoveDestroyedFlyouts();
    if (openStack.empty()) CloseAll(false);
}

void WFlyoutConductor::OnFlyoutShown(WMFCFlyoutVisual* visual) {
    if (WMFCFlyoutVisual* const shown = FindOpenFlyout(NameOf(*visual))) shown->ActivateWithoutStealing();
}

void WFlyoutConductor::FocusFlyout(const Str& name) {
    WMFCFlyoutVisual* const visual = FindOpenFlyout(name);
    if (!visual) {
        if (IElement* const popup = name.IsEmpty() ? nullptr : uiMgr.FindFrame(name, nullptr)) popup->Focus();
        return;
    }
    ItemContainer* const bar = GetBar(*visual);
    if (!bar) return;
    bar->SetFocusItem(nullptr, NavigateBy_NativeFocus);
    if (!dynamic_cast<CWnd*>(bar->GetFocusItem())) bar->GetContainerWnd()->SetFocus();
}

bool WFlyoutConductor::PostToFlyout(ItemContainer* container, WPARAM wParam, LPARAM lParam) {
    if (wParam < VK_LEFT || wParam > VK_DOWN) return false;  // not an arrow key
    const Str name = GetParentName(container);
    ItemContainer* const launchBar = name.IsEmpty() ? nullptr : GetLaunchContainer(name);
    if (!launchBar) return false;
    // In a submenu that has opened under the pointer, no item is selected yet.
    if (!container->GetFocusItem() && launchBar->ContainerDoesKeyShowFlyout(static_cast<unsigned>(wParam))) {
        const CWnd::Alive alive(container->GetContainerWnd());
        FocusFlyout(name);
        if (!alive || container->GetFocusItem()) return true;
    }
    PostMessageW(GetBarWindow(launchBar), WM_FLYOUTKEY, wParam, lParam);
    return true;
}

// Piano mode: after a press on a bar, flyouts open when the pointer slides onto their buttons

void WFlyoutConductor::BeginPianoMode(ItemContainer* container) {
    if (container && IsPianoMode(container)) return;
    const HWND window = GetBarWindow(container);
    if (pianoBar) CloseAll(true);
    pianoBar = IsWindow(window) ? window : nullptr;  // CloseAll may have destroyed it
    openedInPianoMode = false;
}

bool WFlyoutConductor::IsPianoMode(ItemContainer* container) {
    const HWND window = GetBarWindow(container);
    return window && (window == pianoBar || IsInFlyoutChain(container->GetContainerWnd()));
}

void WFlyoutConductor::OnPointerCrossedBar(ItemContainer* container, bool entered) {
    if (!pianoBar || GetBarWindow(container) != pianoBar || IsLeftButtonDown()) return;
    RemoveDestroyedFlyouts();
    // In piano mode, flyouts open under the moving pointer. If the left mouse button is up, as it is here,
    // the mode ends in two cases:
    // - The pointer has left the bar, and no flyout is open.
    // - The pointer has entered the bar, and no flyout has opened since the mode began. For example, the user
    // has pressed a button in the bar, but released the mouse button outside the bar.
    if (entered ? !openedInPianoMode : openStack.empty()) CloseAll(false);
}

void WFlyoutConductor::OnItemPressed(ItemContainer* container, INavigableItem* item) {
    auto* const blocker = dynamic_cast<WCanBlockPianoMode*>(item);
    const bool blocks = blocker && blocker->CanBlockPianoMode();
    if (!container || !container->IsInFlyout()) {
        if (blocks) return CloseAll(false);
        if (!container) return;
        // BeginPianoMode may destroy the item, and may reset `pressedOwner`. So a weak reference is taken
        // before the call, and `pressedOwner` is set after it.
        const PressedItem pressed(item);
        if (item) BeginPianoMode(container);
        pressedOwner = pressed;
        return;
    }
    WMFCFlyoutVisual* const flyout = FindFlyoutVisual(container->GetContainerWnd());
    Record* const record = flyout ? FindRecord(NameOf(*flyout)) : nullptr;
    if (!record) return;
    record->pressedItem = PressedItem(blocks ? nullptr : item);
    // If the pressed item opens a dialog or a drop-down window, closes the flyout that was opened from
    // `flyout`.
    WMFCFlyoutVisual* const next = blocks ? FindChildFlyout(NameOf(*flyout)) : nullptr;
    if (next) CloseChainFrom(next, false);
}

bool WFlyoutConductor::IsFlyoutOwner(INavigableItem* item) {
    if (!item) return false;
    if (pressedOwner.Lock() == item) return true;
    for (const auto& [name, record] : flyouts)
        if (record.pressedItem.Lock() == item) return true;
    return false;
}

INavigableItem* WFlyoutConductor::GetFlyoutOwner(ItemContainer* container) {
    if (!container) return nullptr;
    if (container->IsInFlyout()) {
        WMFCFlyoutVisual* const flyout = FindFlyoutVisual(container->GetContainerWnd());
        const Record* const record = flyout ? FindRecord(NameOf(*flyout)) : nullptr;
        return record ? record->pressedItem.Lock() : nullptr;
    }
    INavigableItem* const item = pressedOwner.Lock();
    _ICmnUI_UIItem* const uiItem = item ? item->GetNavigableUIItem() : nullptr;
    return uiItem && uiItem->GetItemContainer() == container ? item : nullptr;
}

// The mouse, while flyouts are open

bool WFlyoutConductor::IsItemDragInProgress() {
    const WDragMgr* const drag = DragMgrOf(uiMgr.GetFrameWrkMgr());
    return drag && drag->IsDragging();
}

void WFlyoutConductor::StopHoverCheck() {
    hoverTimer.Stop();
    pendingFlyout.Reset();
}

void WFlyoutConductor::OnHoverTimer() {
    hoverTimer.Stop();
    WMFCFlyoutVisual* const visual = std::exchange(pendingFlyout, Visual()).Lock();
    if (!visual) return;
    CPoint point;
    UICUR_GetCursorPos(point);
    CRect rect;
    visual->GetWindowRect(&rect);
    const Record* const record = FindRecord(NameOf(*visual));
    IPopupDialogOwner* const owner = record ? record->LockOwner() : nullptr;
    const bool isOnFlyoutOrOwner =
        rect.PtInRect(point) || (owner && owner->PopupGetLaunchSiteRect().PtInRect(point));
    if (!isOnFlyoutOrOwner) CloseChainFrom(visual, false);
}

LRESULT WFlyoutConductor::FlyoutMouseHookProc(int code, WPARAM message, LPARAM info) {
    const AFX_MAINTAIN_STATE2 moduleState(TmsFrmWk::HostModuleState());
    return current ? current->OnMouseHook(code, message, info) : CallNextHookEx(nullptr, code, message, info);
}

LRESULT WFlyoutConductor::OnMouseHook(int code, WPARAM message, LPARAM info) {
    const HHOOK hook = mouseHook;
    const auto callNextHook = [&] { return CallNextHookEx(hook, code, message, info); };
    if (code != HC_ACTION) return callNextHook();

    const auto& record = *reinterpret_cast<const MOUSEHOOKSTRUCT*>(info);
    CWnd* const window = CWnd::FromHandlePermanent(record.hwnd);
    switch (message) {
        case WM_MOUSEMOVE:
        case WM_NCMOUSEMOVE:
            if (!HandleHookedMove(window, record.pt) || IsItemDragInProgress()) return callNextHook();
            SetCursor(LoadCursorW(nullptr, IDC_ARROW));
            return 1;
        case WM_NCLBUTTONDOWN:
        case WM_NCRBUTTONDOWN:
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
            return HandleHookedPress(static_cast<UINT>(message), window, record.pt) ? 1 : callNextHook();
        default:
            return callNextHook();
    }
}

bool WFlyoutConductor::HandleHookedMove(CWnd* window, CPoint point) {
    WMFCFlyoutVisual* const first = GetRootFlyout();
    rootBeforeMove = first ? NameOf(*first) : Str();
    if (point == lastMovePoint) return true;
    lastMovePoint = point;

    ItemContainer* const launchBar = first ? GetLaunchContainer(NameOf(*first)) : nullptr;
    if (!IsInFlyoutChain(window) && !IsWindowOfContainer(window, launchBar)) return true;

    WMFCFlyoutVisual* const flyout = FindFlyoutVisual(window);
    if (flyout && (openStack.empty() || openStack.back().Lock() == flyout))
        KeepOwnerPressed(*flyout);
    else if (!pendingFlyout)
        CheckHoveredItem(flyout, launchBar, window, point);
    return false;
}

// Called when the pointer moves in the flyout that was opened last. Keeps the item that opened this flyout
// pressed.
void WFlyoutConductor::KeepOwnerPressed(WMFCFlyoutVisual& flyout) {
    const Record* const record = FindRecord(NameOf(flyout));
    IPopupDialogOwner* const owner = record ? record->LockOwner() : nullptr;
    auto* const item = dynamic_cast<INavigableItem*>(owner);
    if (!item || !item->DoesItemAcceptFocus() || dynamic_cast<CWnd*>(owner)) return;
    _ICmnUI_UIItem* const uiItem = item->GetNavigableUIItem();
    ItemContainer* const container = uiItem ? uiItem->GetItemContainer() : nullptr;
    if (!container) return;
    const IElement::Busy following(ElementOf(*container));  // postpones closing the pop-up around the item
    const PressedItem tracked(item);
    if (item == static_cast<INavigableItem*>(uiItem))
        container->SetFocusItem(uiItem, NavigateBy_NativeFocus);
    else
        item->OnItemSetFocus();
    if (tracked.Lock()) OnItemPressed(container, item);
}

// When the pointer moves to another focusable item of the bar from which a flyout was opened, closes this
// flyout, at once or after the bar's delay.
void WFlyoutConductor::CheckHoveredItem(WMFCFlyoutVisual* flyout, ItemContainer* launchBar, CWnd* window,
                                        CPoint point) {
    WMFCFlyoutVisual* const child = FindChildFlyout(flyout ? NameOf(*flyout) : GetParentName(launchBar));
    if (!child) return;
    const Record* const record = FindRecord(NameOf(*child));
    IPopupDialogOwner* const owner = record ? record->LockOwner() : nullptr;
    if (owner && owner->PopupGetLaunchSiteRect().PtInRect(point)) return;

    ItemContainer* bar = AsContainer(window);
    if (!bar) bar = flyout ? GetBar(*flyout) : launchBar;
    _ICmnUI_UIItem* const item = bar ? GetItemAt(*bar, point) : nullptr;
    if (!item || !item->DoesItemAcceptFocus()) return;
    const int delay = bar->GetFlyoutDelayTime();
    if (delay <= 0) return CloseChainFrom(child, false);
    pendingFlyout = TmsUtils::GetWeak(child);
    hoverTimer.Start(static_cast<unsigned>(delay));
}

bool WFlyoutConductor::HandleHookedPress(UINT message, CWnd* window, CPoint point) {
    WDragMgr* const drag = DragMgrOf(uiMgr.GetFrameWrkMgr());
    // True in customize mode, and while Alt and the left mouse button are down.
    const bool mayDrag = drag && drag->IsDragAllowed();
    if (IsInFlyoutChain(window)) {
        auto* const bar = dynamic_cast<WCmnUI_UIItemContainerWnd*>(window);
        return bar && !mayDrag && PressItem(*bar, message, point);
    }

    WMFCFlyoutVisual* const first = GetRootFlyout();
    ItemContainer* const launchBar = first ? GetLaunchContainer(NameOf(*first)) : nullptr;
    const CPoint onScreen = point;
    _ICmnUI_UIItem* const item =
        IsWindowOfContainer(window, launchBar) ? GetItemAt(*launchBar, point) : nullptr;
    const bool isOnOwner = item && item->IsItemEnabled() && IsFlyoutOwner(item);
    if (!isOnOwner || message == WM_RBUTTONDOWN || message == WM_NCRBUTTONDOWN) {
        CloseAll(false);
        return isOnOwner;
    }
    if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK || message == WM_NCLBUTTONDOWN) {
        if (mayDrag) drag->BeginToolbarDrag(*launchBar, *item, onScreen, uiMgr.GetFrameWrkMgr());
        // Before a touch, the system simulates a move to the item. If this move has opened the flyout, the
        // press must not close it.
        const bool isOpenedByFinger =
            TmsWindows::GetLastPress().pointerType != 0 && NameOf(*first) != rootBeforeMove;
        if (!isOpenedByFinger) item->OnItemLButtonDown(0, point);
    }
    return !IsItemDragInProgress();
}
