#include "items/AfterUse.h"

#include "binding/EventBinding.h"
#include "buttons/ControlImpl.h"
#include "buttons/IFlyoutConductor.h"
#include "containers/BasePopupDialogOwner.h"
#include "containers/CompositeItemBase.h"
#include "containers/DockTarget.h"
#include "core/IFrameWrkMgr.h"
#include "frames/FrameVisual.h"
#include "frames/Popup.h"
#include "frames/UserInterfaceMgr.h"
#include "items/Control.h"
#include "items/IUIItem.h"
#include "items/ItemWindow.h"
#include "items/UIItemContainer.h"
#include "platform/mfc/window.h"
#include "platform/utils/typing.h"
#include "platform/windows/focus.h"

namespace {

CWnd* GetTopLevel(HWND window) { return CWnd::FromHandlePermanent(GetAncestor(window, GA_ROOT)); }
bool IsInDialog(HWND window) { return dynamic_cast<CDialog*>(GetTopLevel(window)); }

// The place where an item was used, or from which a menu or pop-up was opened.
class Place {
public:
    explicit Place(_ICmnUI_UIItem& used) : Place(used.GetItemContainer()) {
        item = &used;
        CMNUI_ITEM_APPEARANCE face;
        used.GetItemAppearance(face);
        auto* const control = dynamic_cast<WCmnUI_Control*>(item);
        // If the item is only the visible part of a control, the control has the focusStyle.
        auto* const button = dynamic_cast<IControlImpl*>(item);
        const TmsStringT<wchar_t> style = control  ? control->FocusStyleBinding().GetValue()
                                          : button ? button->GetControl().FocusStyleBinding().GetValue()
                                                   : TmsStringT<wchar_t>();
        keepsFocus = face.faceFlags & ItemFace_KeepFocus || style == L"noThrow";
        throwsFocus = control && style == L"throwOnCommit";
        const HWND own = GetWindowOf(used);
        isNativeButton = own && SendMessageW(own, WM_GETDLGCODE, 0, 0) & DLGC_BUTTON;
    }
    explicit Place(_ICmnUI_UIItemContainer* container)
        : window(container ? AfxSafeHwnd(container->GetContainerWnd()) : nullptr),
          keepsFocus(container && container->GetFocusStyle() == _ICmnUI_UIItemContainer::Focus_Stays),
          isBar(container && container->GetContainerKind() == _ICmnUI_UIItemContainer::Toolbar),
          isMenu(container && container->GetContainerKind() == _ICmnUI_UIItemContainer::Menu) {}
    static Place Of(IPopupDialogOwner& owner) {
        auto* const navigable = dynamic_cast<INavigableItem*>(&owner);
        if (_ICmnUI_UIItem* const opener = navigable ? navigable->GetNavigableUIItem() : nullptr)
            return Place(*opener);
        Place place(static_cast<_ICmnUI_UIItemContainer*>(nullptr));
        const auto* const standardOwner = dynamic_cast<WBasePopupDialogOwner*>(&owner);
        // After a context menu of a control, the control keeps the focus.
        place.keepsFocus = standardOwner && IsWindow(standardOwner->returnFocusTo);
        place.window =
            place.keepsFocus ? standardOwner->returnFocusTo : owner.PopupGetOwnerWindow().GetWindow();
        return place;
    }

    IPopup* GetPopup() const { return dynamic_cast<IPopup*>(GetTopLevel(window)); }
    // A dialog or pop-up always keeps the focus. Elsewhere, the item or its container decides, but the focus
    // never stays in a menu bar, or after Escape. Does not consider `throwsFocus`.
    bool KeepsFocusAfter(Use use) const {
        return (keepsFocus && !isMenu && use != Use::Escaped) || IsInDialog(window);
    }

    void TakeFocus() const {
        if (item) item->GetItemContainer()->SetFocusItem(item, NavigateBy_Next);
        const HWND focus = GetFocus();
        if (IsWindow(window) && focus != window && !IsChild(window, focus)) SetFocus(window);
    }

    _ICmnUI_UIItem* item = nullptr;
    HWND window;
    bool keepsFocus, throwsFocus = false, isBar, isMenu;
    bool isNativeButton = false;
};

void FocusDocument(ICmnUI_FrameWrkMgr* framework) {
    if (auto* const manager = InterfaceOf<IUserInterfaceMgr>(framework))
        manager->ActivateViewHostOf(L"view+document");
}

// True only in single-document mode, if the main frame itself has the focus and the frame of the active
// document is visible. Used to keep the focus from moving to the document, whose frame would come in front of
// the main frame.
bool IsMainFrameFocused(ICmnUI_FrameWrkMgr* framework) {
    WUserInterfaceMgr* const manager = UIMgrOf(framework);
    return manager && manager->FindDocumentFrameWnd() &&
           GetFocus() == manager->GetMainFrameHandle().GetWindow();
}

// Whether the hidden control belongs to a container nested in the panel, for example to a page of a wizard.
bool WasInNestedContainer(HWND control, HWND panel) {
    // A dock host or view host contains whole panels or pages, which do not count as nested containers.
    if (dynamic_cast<Framework::IDockTarget*>(CWnd::FromHandlePermanent(panel))) return false;
    while (control && GetParent(control) != panel) control = GetParent(control);
    return dynamic_cast<_ICmnUI_UIItemContainer*>(CWnd::FromHandlePermanent(control));
}

void ClosePopupsAndMoveFocus(Place place, Use use, ICmnUI_FrameWrkMgr* framework) {
    if (!GetActiveWindow()) return;  // another program is active: keep the focus for the user's return
    if (use == Use::Missed && IsMainFrameFocused(framework)) return;
    if (place.throwsFocus) return FocusDocument(framework);
    // Outside of bars, the item keeps the focus for the next key in these cases:
    // - A slider was moved, or a cell was chosen.
    // - A key has pressed a native button that is not in a pop-up.
    const bool isPressedByKey = place.isNativeButton && TmsWindows::WasKeyPressedLast();
    const bool staysInUse = use == Use::Moved || (isPressedByKey && !place.GetPopup());
    if (staysInUse && !place.isBar) return;
    auto* const conductor = Framework::Internal::GetFlyoutConductor(framework);
    if (use == Use::Chosen && conductor && place.GetPopup()) conductor->CloseAll(false);
    bool hasClosed = false;
    while (IPopup* const popup = place.GetPopup()) {
        IPopupDialogOwner* const owner = popup->LockOwner();
        // Two kinds of pop-ups stay open for further use: the list in which the user opens and closes panels,
        // and the editor of a row after one of the editor's buttons was pressed.
        const bool stays = owner && (owner->PopupGetCloseUpCriteria() == IPopupDialogOwner::CloseWithHosts ||
                                     (place.isNativeButton && owner->PopupIsEditor()));
        if (use != Use::Chosen || place.keepsFocus || stays) break;
        popup->Close(false);
        hasClosed = true;
        if (!owner) return FocusDocument(framework);
        // Choosing from a list only sets the value of its field, so no further pop-up closes.
        if (owner->PopupIsList()) use = Use::Changed;
        place = Place::Of(*owner);
    }
    if (!place.KeepsFocusAfter(use)) return FocusDocument(framework);
    if (hasClosed) place.TakeFocus();
}

}  // namespace

void ReturnFocusAfterUse(_ICmnUI_UIItem& item, Use use) {
    ClosePopupsAndMoveFocus(Place(item), use, item.GetFrameWorkMgr());
}
void ReturnFocusAfterUse(_ICmnUI_UIItemContainer& place, Use use) {
    ClosePopupsAndMoveFocus(Place(&place), use, place.GetFrameWrkMgr());
}
void ReturnFocusAfterUse(ICmnUI_FrameWrkMgr* framework) { FocusDocument(framework); }

void ReturnFocusAfterGridUse(_ICmnUI_UIItem& grid, const IEventBinding& onDelete) {
    if (!onDelete.GetEventBind()->IsBound()) ReturnFocusAfterUse(grid, Use::Changed);
}

// The focus is now on a window around the control. If keys do nothing in that window, the focus moves on,
// except in two cases:
// - A field was disabled while the user typed. The focus stays, because the program may enable the field
// again at once, and the rest of the text must not go to the document.
// - A control in a dialog was disabled, but is still visible. The focus stays, so that Tab continues from
// this control.
void MoveFocusFromUnusableControl(HWND control, ICmnUI_FrameWrkMgr* framework) {
    if (!TmsWindows::WillGetFocusBack(control)) return;
    const HWND now = GetFocus();
    CWnd* const window = CWnd::FromHandlePermanent(now);
    auto* const around = IsWindowVisible(control) ? nullptr : dynamic_cast<WCompositeItemBase*>(window);
    const bool isInDialog = IsInDialog(now);
    const bool isUseless = dynamic_cast<_ICmnUI_UIItemContainer*>(window) || window == GetTopLevel(now) ||
                           (IsWindow(control) && !IsWindowEnabled(control));
    if (isInDialog ? !around : !isUseless || IsTextKept(control)) return;
    if (around && (isInDialog || WasInNestedContainer(control, now))) around->FocusNeighborOf(control);
    if (!isInDialog && GetFocus() == now) FocusDocument(framework);
    // FocusDocument may leave the focus where it is, for example if `control` is in the document itself. In
    // this case, a neighbor of `control` gets the focus, but only if `control` is hidden or destroyed.
    if (around && GetFocus() == now) around->FocusNeighborOf(control);
    TmsWindows::ReturnFocusLaterTo(control);
}

bool IsFocusUnclaimed(HWND popup, IPopupDialogOwner& owner, ICmnUI_FrameWrkMgr* framework) {
    const HWND focus = GetFocus(), opener = owner.PopupGetOwnerWindow().GetWindow();
    if (!focus || focus == popup || IsChild(popup, focus)) return true;
    CWnd* const window = CWnd::FromHandlePermanent(focus);
    auto* const container = dynamic_cast<_ICmnUI_UIItemContainer*>(window);
    const bool isInField = focus == opener || IsChild(opener, focus);
    if (!container && isInField && !dynamic_cast<_ICmnUI_UIItemContainer*>(CWnd::FromHandlePermanent(opener)))
        return true;
    // A container that has captured the mouse, for example for a drag, keeps the focus.
    if (container && focus == GetCapture()) return false;
    // In single-document mode, the user may have closed the pop-up by a click on the main frame, which has
    // the focus now. The focus must stay there: if a document got the focus, the document would come in front
    // of the main frame. But if the pop-up was opened from a dialog, the focus returns to the dialog.
    const Place from = Place::Of(owner);
    if ((from.GetPopup() || !from.KeepsFocusAfter(Use::Escaped)) && IsMainFrameFocused(framework))
        return false;
    // Outside of frames, for example in a dialog, the focus stays where it is.
    CWnd* const frame = GetTopLevel(focus);
    if (!dynamic_cast<IFrameVisual*>(frame)) return false;
    _ICmnUI_UIItem* const used = container ? container->GetFocusItem() : nullptr;
    // A frame does not need the focus itself. A container, such as a bar or panel, needs the focus only to
    // pass keys on to an item that has no window of its own.
    return window == frame || (container && (!used || GetWindowOf(*used)));
}

void ReturnFocusAfterPopup(IPopupDialogOwner& owner, ICmnUI_FrameWrkMgr* framework) {
    const std::weak_ptr<void> alive = owner.GetLifeTimeTracker();
    owner.PopupGiveOwnerFocus();
    // A list keeps the focus after one of its rows was edited.
    if (alive.expired() || !GetActiveWindow() || owner.PopupIsEditor()) return;
    const auto* const standardOwner = dynamic_cast<WBasePopupDialogOwner*>(&owner);
    // Some owners decide themselves where the focus goes.
    if (standardOwner ? !standardOwner->returnFocusToDocument : !dynamic_cast<INavigableItem*>(&owner))
        return;
    const Place place = Place::Of(owner);
    if (place.throwsFocus || !place.KeepsFocusAfter(Use::Changed))
        FocusDocument(framework);
    else if (standardOwner)
        place.TakeFocus();
}
