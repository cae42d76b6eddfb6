// Keyboard handling of item containers. They see keys before these are dispatched, and manage which of their
// items has the focus.

#include <algorithm>

#include "buttons/IFlyoutConductor.h"
#include "buttons/PopupDialogOwner.h"
#include "buttons/UIItem_Button.h"
#include "containers/ItemContDS.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"
#include "frames/MFCFlyoutVisual.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/VisitableButton.h"
#include "items/AfterUse.h"
#include "items/DragMgr.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemIterator.h"
#include "items/ItemWindow.h"
#include "items/Mnemonic.h"
#include "items/UIItemContainerWnd.h"
#include "items/UIItem_Wnd.h"
#include "items/UnwrittenChange.h"
#include "platform/comctl/drop-down-watch.h"
#include "platform/ole/data.h"
#include "platform/utils/key-sequence.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr LPARAM altBit = 0x20000000;

CAppPrefObject<bool> copyGuidOnMouseClick(L"Automation", L"CopyGuidOnMouseClick", false);

bool IsArrow(unsigned key) { return key >= VK_LEFT && key <= VK_DOWN; }

_ICmnUI_UIItem* FindOwner(const std::vector<_ICmnUI_UIItem*>& items, HWND window) {
    const auto found = std::ranges::find_if(items, [window](_ICmnUI_UIItem* item) {
        const HWND own = GetWindowOf(*item);
        return own && (window == own || ::IsChild(own, window));
    });
    return found == items.end() ? nullptr : *found;
}

// Whether the part of the control at this point is disabled. The control itself may be enabled.
bool IsDisabledAt(const CWnd& control, CPoint point) {
    control.ScreenToClient(&point);
    const HWND part = ::ChildWindowFromPointEx(control.GetSafeHwnd(), point, CWP_SKIPINVISIBLE);
    return part && !::IsWindowEnabled(part);
}

// Whether the key ends the input in a field.
bool IsLeavingKey(unsigned key) { return key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE; }

}  // namespace

bool WCmnUI_UIItemContainerWnd::IsNavigationKey(unsigned key) { return key == VK_TAB || IsArrow(key); }

bool WCmnUI_UIItemContainerWnd::ContainerDoesKeyShowFlyout(unsigned key) {
    return key == VK_RETURN || key == VK_SPACE ||
           key == static_cast<unsigned>(IsHorizontalLayout() ? VK_DOWN : VK_RIGHT);
}
bool WCmnUI_UIItemContainerWnd::ContainerDoesKeyHideFlyout(unsigned key) {
    return key == VK_ESCAPE || key == static_cast<unsigned>(IsHorizontalLayout() ? VK_UP : VK_LEFT);
}
bool WCmnUI_UIItemContainerWnd::AllowWrapAround(bool, unsigned) { return true; }

void WCmnUI_UIItemContainerWnd::ShowFocusRects() {
    SendMessage(WM_UPDATEUISTATE, MAKEWPARAM(UIS_CLEAR, UISF_HIDEFOCUS));
}

// Messages on their way to this window, or to one inside it

BOOL WCmnUI_UIItemContainerWnd::PreTranslateMessage(MSG* message) {
    const Alive alive(this);
    if (mixins.PreTranslateMessage(message)) return TRUE;
    switch (message->message) {
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
        case WM_FLYOUTKEY:
            if (HandleKeyMessage(message)) return TRUE;
            break;
        case WM_SETFOCUS:
            if (OnFocusArriving(message)) return TRUE;
            break;
        case WM_KILLFOCUS:
            if (OnFocusLeaving(message)) return TRUE;
            break;
        case WM_PAINT:
            // ContainerIsCustomizeModeOn cannot be used here: it is always false outside of bars.
            if (ICmnUI_FrameWrkMgr* manager = GetFrameWrkMgr(); !manager || !manager->IsCustomizeModeOn())
                ClearCustomizeSelection();
            break;
        case WM_NCLBUTTONDOWN:
            if (message->hwnd == GetSafeHwnd()) return FALSE;
            [[fallthrough]];
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            if (PreTranslateButtonDown(message)) return TRUE;
            break;
        case WM_MOUSEWHEEL:
            RedirectWheelToPointer(*message);
            break;
        case WM_LBUTTONUP:
            if (WDragMgr* drag = DragMgrOf(GetFrameWrkMgr())) drag->StopDragTimer();
            break;
        case WM_MOUSEMOVE: {
            CPoint point = message->pt;
            ScreenToClient(&point);
            _ICmnUI_UIItem* item = ItemFromPoint(point, false);
            if (!item || dynamic_cast<_ICmnUI_UIItemContainer*>(item)) break;
            DWORD delay = 500;
            SystemParametersInfoW(SPI_GETMENUSHOWDELAY, 0, &delay, 0);
            if (ItemContDS* source = ItemContDS::Find(GetDataContext()))
                source->SetPendingTooltipItem(item->GetGUID(), delay);
            break;
        }
        default:
            break;
    }
    return alive ? CWndBase::PreTranslateMessage(message) : TRUE;
}

void WCmnUI_UIItemContainerWnd::CopyGuidIfWanted(_ICmnUI_UIItem& item) {
    if (!copyGuidOnMouseClick || dynamic_cast<_ICmnUI_UIItemContainer*>(&item)) return;
    CopyToClipboard(GetSafeHwnd(), item.GetGUID().GetString());
}

// Whether a click at this point of the item may change the object that the user is editing. If so, the typed
// text must be committed first. Returns false for an item whose window never takes the focus: the item may be
// a Cancel button, which must discard the typed text.
static bool MayChangeEditedObject(_ICmnUI_UIItem* item, CPoint point) {
    while (auto* const inner = dynamic_cast<_ICmnUI_UIItemContainer*>(item)) {
        CPoint inside = point;
        inner->ScreenToClient(&inside);
        item = inner->ItemFromPoint(inside, false);
    }
    auto* const windowed = dynamic_cast<WCmnUI_UIItem_Wnd*>(item);
    CWnd* const window = windowed ? windowed->GetItemWindow() : nullptr;
    return item && item->IsItemEnabled() && !(window && window->GetExStyle() & WS_EX_NOACTIVATE);
}

bool WCmnUI_UIItemContainerWnd::PreTranslateButtonDown(MSG* message) {
    if (message->hwnd == GetSafeHwnd() && message->message == WM_NCLBUTTONDOWN)
        return false;  // a press on a scroll bar of the container
    CPoint point = message->pt;
    ScreenToClient(&point);
    _ICmnUI_UIItem* item = ItemFromPoint(point, false);
    if (item && ContainerIsCustomizeModeOn() && item->DoesItemSupportCustomization())
        return HandleCustomizePress(*item, point);
    if (IsInFlyout() && GetCreatedFlag()) {
        // While the user customizes, a press keeps the menu open. The menu takes the focus, so that Escape
        // can close it.
        if (ContainerIsCustomizeModeOn()) return SetFocus(), true;
        ICmnUI_FrameWrkMgr* manager = GetFrameWrkMgr();
        if (CWnd* frame = manager ? manager->GetFrameWnd() : nullptr) frame->SetFocus();
        return true;
    }
    if (!item) return false;
    CopyGuidIfWanted(*item);
    // A click beside a field, on its label or between two buttons, leaves the focus where the user is typing.
    // In a dialog that a program creates itself, each control has its own container.
    const HWND around = GetContainerKind() == Standalone ? ::GetParent(m_hWnd) : m_hWnd;
    const bool isTyping = ::GetFocus() == around || ::IsChild(around, ::GetFocus());
    if (item->IsItemEnabled() && CanHostItem(item) && TakesFocusAt(message->pt, isTyping)) {
        lastInputMouse = true;
        AdoptFocusedItem();
        SetFocusItem(item, NavigateBy_Press);
    } else if (isTyping && item != FindFocused(GetItems()) && MayChangeEditedObject(item, message->pt)) {
        FinishTyping();
    }
    return false;
}

bool WCmnUI_UIItemContainerWnd::TakesFocusAt(CPoint point, bool isTyping) {
    CPoint inside = point;
    ScreenToClient(&inside);
    _ICmnUI_UIItem* const item = ItemFromPoint(inside, false);
    if (auto* const inner = dynamic_cast<WCmnUI_UIItemContainerWnd*>(item))
        return inner->TakesFocusAt(point, isTyping);
    auto* const windowed = dynamic_cast<WCmnUI_UIItem_Wnd*>(item);
    CWnd* const window = windowed ? windowed->GetItemWindow() : nullptr;
    if (window && window->GetExStyle() & WS_EX_NOACTIVATE) return false;  // never takes the focus
    if (item && (!item->IsItemEnabled() || (window && IsDisabledAt(*window, point)))) return false;
    return !isTyping || (item && CanTakeFocus(*item));
}

// If the pointer is not over the control with the focus, but in the same top-level window, the wheel scrolls
// the container instead of changing the value of the control. While a list is open or the mouse is captured,
// nothing is redirected.
void WCmnUI_UIItemContainerWnd::RedirectWheelToPointer(MSG& message) {
    HWND child = message.hwnd;
    while (child && ::GetParent(child) != GetSafeHwnd()) child = ::GetParent(child);
    CRect rect;
    const bool isListOpen =
        TmsControls::DropDownWatch::IsAnyOpen() || WMFCPopupDialogVisual::HasOpenPopup(GetSafeHwnd(), true);
    if (!child || ::GetCapture() || isListOpen || !::GetWindowRect(child, &rect)) return;
    const CPoint point(message.lParam);
    const HWND pointed = ::WindowFromPoint(point);
    const bool isBeside =
        !rect.PtInRect(point) && ::GetAncestor(pointed, GA_ROOT) == ::GetAncestor(child, GA_ROOT);
    if (isBeside) message.hwnd = GetSafeHwnd();
}

LRESULT WCmnUI_UIItemContainerWnd::OnFinishInput(WPARAM, LPARAM) {
    auto* const control = dynamic_cast<IPendingChanges*>(focusItem);
    if (control) control->WritePending();
    return control != nullptr;
}

// Keys

bool WCmnUI_UIItemContainerWnd::HandleKeyMessage(MSG* message) {
    const auto key = static_cast<unsigned>(message->wParam);
    const bool withAlt = message->lParam & altBit;
    lastInputMouse = false;
    if (message->message == WM_SYSKEYDOWN &&
        (!withAlt || key == VK_F4 || key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE || IsArrow(key)))
        return false;
    if (message->message == WM_KEYDOWN && IsDown(VK_CONTROL) && !IsDown(VK_MENU) &&
        (key == VK_ADD || key == VK_SUBTRACT || key == VK_OEM_PLUS || key == VK_OEM_MINUS ||
         key == VK_PRIOR || key == VK_NEXT))
        return false;  // these keys zoom the view, or switch pages
    if (HasShortcutBegun() && !IsLeavingKey(key)) return false;

    const Alive alive(this);
    if (focusItem && focusItem->IsItemEnabled() && focusItem->IsItemVisible() &&
        focusItem->OnItemKeyDown(key, LOWORD(message->lParam), HIWORD(message->lParam)))
        return true;
    if (!alive) return true;
    if (message->message == WM_KEYDOWN && IsUsedByItem(key)) {
        TranslateMessage(message);
        DispatchMessageW(message);
        if (alive) AdoptFocusedItem();
        return true;
    }

    if (key == VK_RETURN) {
        const bool stillExists = ForEachItem([](_ICmnUI_UIItem& item) {
            if (item.IsItemVisible()) item.Ok();
        });
        if (stillExists && returnFocusToDocument)
            focusItem ? ReturnFocusAfterUse(*focusItem, Use::Chosen)
                      : ReturnFocusAfterUse(*this, Use::Chosen);
        return true;
    }
    if (key == VK_ESCAPE) {
        // Escape cancels a dialog, but in a panel it only returns the focus to the document, and a row that
        // was selected in a list stays selected. Called before Cancel, because a slider that was being
        // dragged writes its former value again there.
        const bool isInDialog = dynamic_cast<CDialog*>(CWnd::FromHandle(::GetAncestor(m_hWnd, GA_ROOT)));
        auto* const control = isInDialog ? dynamic_cast<IPendingChanges*>(focusItem) : nullptr;
        if (control) control->DropPending();
        if (!alive || !ForEachItem([](_ICmnUI_UIItem& item) { item.Cancel(); })) return true;
    }
    const bool isUsed = IsNavigationKey(key) ? NavigateWith(key) : HandleOtherKey(message, key);
    return isUsed || !alive;  // a key that has destroyed the container counts as used, too
}

// Calls a function for each item. That may destroy other items, or the container. Returns false if it has
// destroyed the container.
bool WCmnUI_UIItemContainerWnd::ForEachItem(void (*call)(_ICmnUI_UIItem&)) {
    const Alive alive(this);
    WCmnUI_ItemIterator walk(containerData, GetCurrentModeGuid());
    walk.Start();
    _ICmnUI_UIItem* item = nullptr;
    while (alive && walk.NextItem(&item, ContainerIsHorizontal())) call(*item);
    return static_cast<bool>(alive);
}

bool WCmnUI_UIItemContainerWnd::IsUsedByItem(unsigned key) {
    if (IsKeyUsedInside(GetSafeHwnd(), key)) return true;
    _ICmnUI_UIItem* const item = IsLeavingKey(key) || GetFocus() == this ? nullptr : FindFocused(GetItems());
    return item && item->WantsKey(key);
}

bool WCmnUI_UIItemContainerWnd::DoesItemUseReturn() {
    if (IsKeyUsedInside(GetSafeHwnd(), VK_RETURN)) return true;
    if (WMFCPopupDialogVisual::HasOpenPopup(GetSafeHwnd())) return true;  // the key closes the pop-up
    return focusItem && focusItem->IsItemEnabled() &&
           (focusItem->WantReturn() || dynamic_cast<WCmnUI_UIItem_Button*>(focusItem) ||
            dynamic_cast<IVisitableButton*>(focusItem));
}

bool WCmnUI_UIItemContainerWnd::HandleOtherKey(MSG* message, unsigned key) {
    auto* conductor = GetFlyoutConductor();
    if (IsArrow(key)) return conductor && conductor->PostToFlyout(this, message->wParam, message->lParam);
    // In a flyout where no item has the focus, Space may close the flyout, as Return does.
    if (key == VK_SPACE && !focusItem && IsInFlyout()) ReturnFocusAfterUse(*this, Use::Chosen);
    if (key != VK_ESCAPE) return false;
    const HWND former = ::GetFocus();
    ActivateDocument();
    // Escape counts as used only if it has moved the focus. Otherwise a dialog or the document can still use
    // it.
    return ::GetFocus() != former;
}

bool WCmnUI_UIItemContainerWnd::NavigateWith(unsigned key) {
    const bool backwards = key == VK_TAB ? IsDown(VK_SHIFT) : key == VK_LEFT || key == VK_UP;
    bool endReached = false;
    const Alive alive(this);
    AdoptFocusedItem();
    _ICmnUI_UIItem* next = backwards ? FocusPreviousItem(endReached, key) : FocusNextItem(endReached, key);
    if (!alive) return true;  // leaving an editor has destroyed the container
    if (focusItem && !focusItem->AllowsFocusMoveTo(next)) return true;
    if (next) {
        SetFocusItem(next, backwards ? NavigateBy_Previous : NavigateBy_Next);
        if (alive) ShowFocusRects();
    } else if (!focusItem && GetFocus() == this) {
        SetFocusItem(nullptr, NavigateBy_Next);
    }
    if (!endReached) return true;
    KillItemFocus();
    if (alive) lastFocusItem = nullptr;
    return false;
}

// Moving the focus between the items of the container

bool WCmnUI_UIItemContainerWnd::CanHostItem(INavigableItem* navigable) {
    _ICmnUI_UIItem* item = navigable ? navigable->GetNavigableUIItem() : nullptr;
    if (!item) return navigable != nullptr;
    const CMNUI_ITEM_CATEGORY category = item->GetItemCategory();
    return category != CMNUI_ITEM_SEPARATOR && category != CMNUI_ITEM_INVISIBLE;
}

// Excludes items for which the layout has found no room: the user could not see them. This is not checked
// before the first layout, when no item has a place.
bool WCmnUI_UIItemContainerWnd::CanTakeFocus(_ICmnUI_UIItem& item) {
    CRect room;
    GetClientRect(&room);
    return CanHostItem(&item) && item.IsItemEnabled() && item.DoesItemAcceptFocus() &&
           (room.IsRectEmpty() || !item.GetLayoutRect().IsRectEmpty()) && !IsBesideForm(item);
}

// Returns true for the bars and panels beside the fields of a form, and for containers with nothing else. Tab
// skips them, because it could not leave them again. Access keys only lead to the fields.
bool WCmnUI_UIItemContainerWnd::IsBesideForm(_ICmnUI_UIItem& item) {
    auto* const inner = dynamic_cast<WCmnUI_UIItemContainerWnd*>(&item);
    if (!inner || !IsInForm()) return false;
    if (inner->GetContainerKind() == Menu || inner->AllowWrapAround(true, VK_TAB)) return true;
    return std::ranges::all_of(inner->GetItems(), [inner](_ICmnUI_UIItem* each) {
        return !each->DoesItemAcceptFocus() || inner->IsBesideForm(*each);
    });
}

// Returns the item with the focus. If only the container itself has the focus, returns the item that had the
// focus last. `focusItem` is not enough: it may be null although the window of an item has the focus.
_ICmnUI_UIItem* WCmnUI_UIItemContainerWnd::FindFocused(const std::vector<_ICmnUI_UIItem*>& items) {
    if (focusItem) return focusItem;
    if (GetFocus() != this) return FindOwner(items, ::GetFocus());
    return std::ranges::count(items, lastFocusItem) ? lastFocusItem : nullptr;
}

// Sets `focusItem` if a dialog or frame has given the focus to the window of an item. Otherwise the item
// would not be notified when it loses the focus.
void WCmnUI_UIItemContainerWnd::AdoptFocusedItem() {
    if (focusItem) return;
    if (_ICmnUI_UIItem* const item = FindOwner(GetItems(), ::GetFocus()))
        WCmnUI_UIItemContainerWnd::SetFocusItem(item, NavigateBy_Silent);
}

_ICmnUI_UIItem* WCmnUI_UIItemContainerWnd::FocusNextItem(bool& endReached, unsigned key) {
    const std::vector<_ICmnUI_UIItem*> items = GetItems();
    const auto canTakeFocus = [this](_ICmnUI_UIItem* item) { return CanTakeFocus(*item); };
    const auto focused = std::ranges::find(items, FindFocused(items));
    const auto from = focused == items.end() ? items.begin() : std::next(focused);
    const auto next = std::find_if(from, items.end(), canTakeFocus);
    if (next != items.end()) return *next;
    if (!AllowWrapAround(true, key)) {
        endReached = true;
        return nullptr;
    }
    const auto first = std::ranges::find_if(items, canTakeFocus);
    return first != items.end() ? *first : nullptr;
}

_ICmnUI_UIItem* WCmnUI_UIItemContainerWnd::FocusPreviousItem(bool& endReached, unsigned key) {
    std::vector<_ICmnUI_UIItem*> items = GetItems();
    const _ICmnUI_UIItem* const from = FindFocused(items);
    std::erase_if(items, [&](_ICmnUI_UIItem* item) { return item != from && !CanTakeFocus(*item); });
    const auto focused = std::ranges::find(items, from);
    if (focused == items.end() && !items.empty()) return items.front();
    if (focused != items.begin()) return *std::prev(focused);
    if (AllowWrapAround(false, key)) return items.empty() ? nullptr : items.back();
    endReached = true;
    return nullptr;
}

_ICmnUI_UIItem* WCmnUI_UIItemContainerWnd::SetFocusItem(_ICmnUI_UIItem* item, NavigateBy how) {
    const std::vector<_ICmnUI_UIItem*> items = GetItems();
    _ICmnUI_UIItem* former = focusItem;
    if (item) {
        if (std::ranges::find(items, item) == items.end()) return former;
    } else {
        const auto first =
            std::ranges::find_if(items, [this](_ICmnUI_UIItem* each) { return CanTakeFocus(*each); });
        if (first == items.end()) return former;
        item = *first;
    }
    if (item == former) {
        auto* inner = dynamic_cast<_ICmnUI_UIItemContainer*>(item);
        if (inner && !inner->GetFocusItem()) item->OnItemNavigateIn(how);
        return former;
    }
    if (!CanHostItem(item)) return former;
    const Alive alive(this);
    focusItem = nullptr;
    if (former) {
        former->OnItemKillFocus();
        // The former item may have committed its text, which may destroy items, or the container.
        if (!alive || std::ranges::count(GetItems(), item) == 0) return nullptr;
    }
    focusItem = item;
    if (how != NavigateBy_Silent) item->OnItemNavigateIn(how);
    return former;
}

void WCmnUI_UIItemContainerWnd::GetFocusItemGuid(WCmnUI_Guid& guid) {
    guid = focusItem ? focusItem->GetGUID() : WCmnUI_Guid();
}

void WCmnUI_UIItemContainerWnd::KillItemFocus() {
    if (!focusItem) return;
    lastFocusItem = std::exchange(focusItem, nullptr);
    lastFocusItem->OnItemKillFocus();
}

// Called when a window in the container gets the focus. If `focusItem` is set, but the window belongs to
// another item, that item becomes `focusItem`.
bool WCmnUI_UIItemContainerWnd::OnFocusArriving(MSG* message) {
    _ICmnUI_UIItem* const item = FindOwner(GetItems(), message->hwnd);
    if (!item || item == focusItem) return false;
    if (!focusItem)
        ResumeInput(*item);
    else if (dynamic_cast<_ICmnUI_UIItemContainer*>(item))
        // Silent, because the nested container notifies its own items.
        WCmnUI_UIItemContainerWnd::SetFocusItem(item, NavigateBy_Silent);
    else
        SetFocusItem(item, NavigateBy_NativeFocus);
    return false;
}

// Called when an item gets the focus while `focusItem` is null, for example because the user has returned
// from another program. If the item is a control, it becomes `focusItem`. Otherwise it would not write its
// value when it loses the focus. Does nothing in a flyout, because `focusItem` is the selected entry there.
void WCmnUI_UIItemContainerWnd::ResumeInput(_ICmnUI_UIItem& item) {
    auto* const control = dynamic_cast<WCmnUI_UIItem*>(&item);
    if (!control || !dynamic_cast<IPendingChanges*>(&item) || IsInFlyout()) return;
    focusItem = control;
    control->WCmnUI_UIItem::OnItemSetFocus();  // an override might select the text of the control
}

// Keeps `focusItem` if the focus stays in the container, or moves to a flyout that an item has opened. Arrow
// keys then continue from `focusItem`.
bool WCmnUI_UIItemContainerWnd::OnFocusLeaving(MSG* message) {
    if (!focusItem) return false;
    for (HWND window = reinterpret_cast<HWND>(message->wParam); window; window = ::GetParent(window)) {
        if (window == GetSafeHwnd()) return false;
        auto* const flyout =
            FlyoutKeepsItemFocus() ? dynamic_cast<WMFCFlyoutVisual*>(FromHandlePermanent(window)) : nullptr;
        IPopupDialogOwner* const owner = flyout ? flyout->LockOwner() : nullptr;
        if (owner && !(owner->PopupGetOwnerWindow() == GetUIManager()->GetMainFrameHandle())) return false;
    }
    KillItemFocus();
    return false;
}

// Mnemonics

bool WCmnUI_UIItemContainerWnd::HandleMnemonicKey(MSG* message, bool onlyFields) {
    if (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN) return false;
    std::vector<_ICmnUI_UIItem*> matches;
    FindMnemonics(message, matches);
    if (onlyFields)
        std::erase_if(matches, [](auto* item) { return item->GetItemCategory() != CMNUI_ITEM_WINDOWED; });
    if (matches.empty()) return false;
    if (matches.size() == 1 && !GetWindowOf(*matches.front())) {
        // An item without a window runs its command, but does not take the focus.
        const Alive alive(this);
        FinishTypingForButton();
        if (!alive) return true;
        matches.clear();  // the data source may have replaced the items
        FindMnemonics(message, matches);
    }
    if (matches.size() == 1) matches.front()->OnMnemonicFired();
    if (matches.size() < 2) return true;
    // If several items match, the key moves the focus from one to the next.
    const auto focused = std::ranges::find(matches, FindInnermostFocused());
    const bool isLast = focused == matches.end() || std::next(focused) == matches.end();
    _ICmnUI_UIItem* const next = isLast ? matches.front() : *std::next(focused);
    next->GetItemContainer()->SetFocusItem(next, NavigateBy_Next);
    return true;
}

// Collects all items with this mnemonic, also from nested containers: a command may only run if it is the
// only match.
void WCmnUI_UIItemContainerWnd::FindMnemonics(MSG* message, std::vector<_ICmnUI_UIItem*>& matches) {
    bool isLabeled = false;  // the item before is a text with this mnemonic
    for (_ICmnUI_UIItem* item : GetItems()) {
        if (!item->IsItemEnabled() || !item->IsItemVisible()) continue;
        const bool isField = std::exchange(isLabeled, false) && item->DoesItemAcceptFocus() &&
                             item->GetItemCategory() == CMNUI_ITEM_WINDOWED;
        if (auto* const inner = dynamic_cast<WCmnUI_UIItemContainerWnd*>(item)) {
            if (CanHostItem(item) && !IsBesideForm(*item)) inner->FindMnemonics(message, matches);
        } else if (item->IsMnemonicHandled(message) || isField) {
            matches.push_back(item);
        } else {
            Str caption;
            item->GetCaptionText(caption);
            isLabeled = IsMnemonicOf(caption, message);
        }
    }
}

_ICmnUI_UIItem* WCmnUI_UIItemContainerWnd::FindInnermostFocused() {
    _ICmnUI_UIItem* const item = FindFocused(GetItems());
    auto* const inner = dynamic_cast<WCmnUI_UIItemContainerWnd*>(item);
    return inner ? inner->FindInnermostFocused() : item;
}
