/*
 * Opens, closes and places the popup of a drop-down button and handles the mouse and keys that
 * control it. The show methods store the name of the opened popup in `popupName`, and closing or
 * focusing it later goes through the flyout conductor by that name. Hiding, disabling or
 * destroying the button closes its popup first. Opening and closing can destroy the button, so
 * several methods keep a weak reference and stop when it has expired.
 */
#include "buttons/UIItem_BaseDropDownButton.h"

#include "items/AbstractItemVisitor.h"
#include "items/AfterUse.h"
#include "items/UIItemContainer.h"
#include "platform/windows/desktop.h"

// Without a container the returned handle stays default-constructed.
Framework::PEHandle WCmnUI_UIItem_BaseDropDownButton::PopupGetOwnerWindow() {
    Framework::PEHandle window;
    if (GetItemContainer()) GetItemContainer()->GetPlatformWindow(window);
    return window;
}

CRect WCmnUI_UIItem_BaseDropDownButton::PopupGetLaunchSiteRect() {
    CRect rect = GetLayoutRect();
    if (GetItemContainer()) GetItemContainer()->ClientToScreen(&rect);
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    constexpr int border = 1;
    // InflateRect grows the rectangle at the top and at the bottom: with a scaled padding of 3, a
    // row from 100 to 120 becomes 96 to 124.
    if (appearance.faceFlags & ItemFace_MenuRow)  // aligns the submenu's first row with this row
        rect.InflateRect(0, GetLayoutMetrics().ScaleV(Glazier::LogicalDimensions::PopupMenuPadding) + border);
    return rect;
}

IPopupDialogOwner::LaunchDirection WCmnUI_UIItem_BaseDropDownButton::PopupGetLaunchDirection() {
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    const auto side = GetOrientation().side;
    // Below a menu row or a button in a vertical bar, the popup would cover the neighboring items,
    // so it opens to the right.
    const bool opensBeside =
        (appearance.faceFlags & ItemFace_MenuRow) || side == CMNUI_DOCK_LEFT || side == CMNUI_DOCK_RIGHT;
    return opensBeside ? RightAtTop : BelowAtLeft;
}

bool WCmnUI_UIItem_BaseDropDownButton::IsFlyoutOwner() {
    auto* const conductor = GetFlyoutConductor();
    return conductor && conductor->IsFlyoutOwner(this);
}

bool WCmnUI_UIItem_BaseDropDownButton::IsInPianoMode() {
    auto* const conductor = GetFlyoutConductor();
    return conductor && conductor->IsPianoMode(GetItemContainer());
}

bool WCmnUI_UIItem_BaseDropDownButton::IsInFlyout() {
    return GetItemContainer() && GetItemContainer()->IsInFlyout();
}

// To be called when the item gets the focus. True if its bar is in piano mode and is not a flyout, and the
// pointer has not just slid onto the item.
bool WCmnUI_UIItem_BaseDropDownButton::IsPianoModeFocusWithoutHover() {
    return !enteringInPianoMode && IsInPianoMode() && !IsInFlyout();
}

void WCmnUI_UIItem_BaseDropDownButton::ReportPress(INavigableItem* item) {
    if (auto* const conductor = GetFlyoutConductor()) conductor->OnItemPressed(GetItemContainer(), item);
}

// Does nothing unless this button has opened a popup that is still open. popupName keeps its value
// afterwards, so IsPopupOpen() is what tells the state.
void WCmnUI_UIItem_BaseDropDownButton::CloseOwnPopup(bool now) {
    if (!GetItemContainer() || popupName.IsEmpty() || !IsPopupOpen()) return;
    ReportPress(nullptr);
    if (auto* const conductor = GetFlyoutConductor()) conductor->CloseFlyout(popupName, now);
}

// CloseAll may destroy the button, and so may CloseUpPopup, hence a test before each further step.
void WCmnUI_UIItem_BaseDropDownButton::CloseByPress(unsigned flags, CPoint point) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (auto* const conductor = GetFlyoutConductor()) conductor->CloseAll(false);
    if (self) CloseUpPopup(flags, point);
    if (self) ReturnFocusAfterUse(*this, Use::Changed);
}

bool WCmnUI_UIItem_BaseDropDownButton::ShowFlyoutBar(const WCmnUI_Guid& bar, IDataContext* context) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (!GetItemContainer()) return false;
    // The name goes into a local variable first, because the button may be gone when the call
    // returns and popupName with it.
    const TmsStringT<wchar_t> name = GetItemContainer()->ShowItemDialog(bar, context, *this);
    if (!self) return false;
    popupName = name;
    // An empty name means that no bar was opened.
    return !name.IsEmpty();
}

void WCmnUI_UIItem_BaseDropDownButton::ShowPopupDialog(const WCmnUI_Guid& reference) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const TmsStringT<wchar_t> name = GetUIMgr()->ShowPopupDialog(reference, this, true, true);
    if (self) popupName = name;
}

void WCmnUI_UIItem_BaseDropDownButton::ShowItem(int show, Framework::IWindowMover& mover) {
    if (!show) CloseOwnPopup(false);
    WCmnUI_UIItem_Button::ShowItem(show, mover);
}

int WCmnUI_UIItem_BaseDropDownButton::EnableItem(int enable) {
    if (!enable) CloseOwnPopup(false);
    return WCmnUI_UIItem_Button::EnableItem(enable);
}

void WCmnUI_UIItem_BaseDropDownButton::DestroyItem() {
    // Passes true, unlike hiding and disabling, because the item that owns the popup is about to
    // go away.
    CloseOwnPopup(true);
    WCmnUI_UIItem_Button::DestroyItem();
}

int WCmnUI_UIItem_BaseDropDownButton::OnItemPianoModeMouseEnter(unsigned flags, CPoint) {
    if (IsFlyoutOwner()) return 1;
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    // Tells IsPianoModeFocusWithoutHover that a focus change during this call comes from the
    // pointer. The flag must stay set until the popup has been opened.
    enteringInPianoMode = true;
    if (IsItemEnabled() && (flags & MK_LBUTTON)) SetButtonState(Pressed);
    const int result = WCmnUI_UIItem::OnItemPianoModeMouseEnter(flags, GetTopLeft());
    // The state is tested again, since the base class call may have destroyed or disabled the
    // button or opened its popup.
    if (self && IsItemEnabled() && !IsPopupOpen()) {
        ReportPress(this);
        DropDownPopup(flags, GetTopLeft(), false);
    }
    if (self) enteringInPianoMode = false;
    return result;
}

int WCmnUI_UIItem_BaseDropDownButton::OnItemPianoModeMouseLeave(unsigned) {
    // The pointer leaves the button on its way into the flyout too, so the owner of an open flyout
    // keeps its state.
    if (IsFlyoutOwner()) return 1;
    CloseUpPopup(0, GetTopLeft());
    SetButtonState(Normal);
    if (GetItemContainer()) GetItemContainer()->KillItemFocus();
    return OnItemMouseLeave();
}

// Returns 1 for a key that opened or closed the popup and 0 for the rest. A key that shows the
// flyout is not consumed here while the popup is already open, unless it also hides it.
int WCmnUI_UIItem_BaseDropDownButton::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (DoesKeyShowFlyout(key) && !IsPopupOpen()) {
        ReportPress(this);
        DropDownPopup(0, GetTopLeft(), true);
        // popupName is set while the popup opens, so focusing must come after DropDownPopup. If
        // that destroyed the button, the conductor is not asked for.
        if (auto* const conductor = self ? GetFlyoutConductor() : nullptr) conductor->FocusFlyout(popupName);
        return 1;
    }
    if (DoesKeyHideFlyout(key) && IsPopupOpen()) {
        if (auto* const conductor = GetFlyoutConductor()) conductor->CloseFlyout(popupName, false);
        if (!self) return 1;
        // The focus goes back to the window of the bar, so that the keyboard keeps working there
        // after the flyout has closed.
        if (CWnd* const window = GetParentContainerWnd()) window->SetFocus();
        CloseUpPopup(0, GetTopLeft());
        return 1;
    }
    return 0;
}

const Glazier::ButtonColors& WCmnUI_UIItem_BaseDropDownButton::GetButtonScheme() {
    return Glazier::Schemes().Style(Glazier::Style_ToolbarButton).colors;
}

void WCmnUI_UIItem_BaseDropDownButton::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitBaseDropDownButton(*this);
}
