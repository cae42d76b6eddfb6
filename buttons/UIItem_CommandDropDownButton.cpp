/*
 * Decides for each press whether the click path or the pop-up path gets it. DDBHitTest assigns a
 * point to the face or the arrow; arrow presses go to WCommandDropDownButtonHelper, the others
 * start the hold timer and go to WCmnUI_UIItem_Button. GetItemAppearance supplies the arrow kind
 * on which the hit test depends. Closing flyouts, opening the pop-up and clicking can each destroy
 * the button, so the handlers check a weak reference before they touch it again.
 */
#include "buttons/UIItem_CommandDropDownButton.h"

#include "core/PrefObject.h"
#include "frames/Element.h"
#include "items/AbstractItemVisitor.h"
#include "items/AfterUse.h"
#include "items/UIItemContainer.h"
#include "platform/resources.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

CAppPrefObject<bool> touchOrientedToolFlyouts(L"Framework", L"TouchOrientedToolFlyouts", true);

// Size of the corner that opens the pop-up, as a part of the button's shorter side
constexpr double kCornerPart = 0.25;
constexpr double kTouchCornerPart = 0.45;  // corner on touch screens, as a part of the button's shorter side
constexpr int kTouchCornerLimit = 12;

}  // namespace

// Tests touch first, then the arrow kind of the current appearance. Arrow_None and
// Arrow_CornerWithoutFly give OnFace for any point, even one outside the button, while the corner
// kinds test the layout rectangle.
unsigned WCmnUI_UIItem_CommandDropDownButton::DDBHitTest(CPoint point) {
    if (UsesTouchFlyoutZone() && GetItemContainer() && GetItemContainer()->IsTouchOrPenPress(point) &&
        touchOrientedToolFlyouts)
        return OnArrow;

    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    switch (appearance.kind) {
        case Arrow_Beside:
            return WCommandDropDownButtonHelper::DDBHitTest(point);
        case Arrow_CornerWithoutFly:
        case Arrow_None:
            return OnFace;
        case 0:
        case Arrow_Corner:
        case Arrow_InFlyout:
            break;
        default:
            return Outside;
    }

    const CRect rect = GetLayoutRect();
    if (!rect.PtInRect(point)) return Outside;
    const int shorter = std::min(rect.Width(), rect.Height());
    // For a 24 by 22 button at the origin, 22 * 0.25 is cut to 5, so the arrow part starts at x =
    // 19 and y = 17. With Arrow_Corner and a touch screen, 22 * 0.45 is cut to 9, unless the
    // scaled limit is smaller.
    int side = static_cast<int>(shorter * kCornerPart);
    if (appearance.kind == Arrow_Corner && IsMultiTouchScreenDetected())
        side = std::min(static_cast<int>(shorter * kTouchCornerPart),
                        GetLayoutMetrics().ScaleH(kTouchCornerLimit));
    return point.x >= rect.right - side && point.y >= rect.bottom - side ? OnArrow : OnFace;
}

void WCmnUI_UIItem_CommandDropDownButton::DropDownPopup(unsigned, CPoint point, bool) {
    if (DDBHitTest(point) != OnFace) return;
    PressPart(FacePressed, dropDownRect);
    OnDDBDelayDropDown();
}

void WCmnUI_UIItem_CommandDropDownButton::CloseUpPopup(unsigned, CPoint point) {
    SetButtonState(Normal);
    WCommandDropDownButtonHelper::OnDDBLButtonUp(0, point);
}

int WCmnUI_UIItem_CommandDropDownButton::OnItemLButtonDown(unsigned flags, CPoint point) {
    if (!IsItemEnabled()) return 0;
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (IsFlyoutOwner()) {
        if (!IsInFlyout()) {
            // A press on an owner outside a flyout closes what is open. On the face it also starts
            // a new click, and takes the capture because the release handler of
            // WCmnUI_UIItem_Button needs it outside piano mode. On the arrow it only closes.
            if (auto* const conductor = GetFlyoutConductor()) conductor->CloseAll(false);
            if (!self) return 1;
            if (DDBHitTest(point) != OnArrow) {
                StartHoldTimer();
                GetItemContainer()->SetItemCapture(this);
                SetButtonState(Pressed);
            }
            ReturnFocusAfterUse(*this, Use::Changed);
            return 1;
        }
        if (!CanPressWhileOwner()) return 1;
    }
    if (DDBHitTest(point) == OnArrow && WCommandDropDownButtonHelper::OnDDBLButtonDown(flags, point))
        return 1;
    // The helper may have declined the press and still have destroyed the button on the way.
    if (!self) return 1;
    StartHoldTimer();
    return WCmnUI_UIItem_Button::OnItemLButtonDown(flags, point);
}

int WCmnUI_UIItem_CommandDropDownButton::OnItemLButtonUp(unsigned flags, CPoint point) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    StopHoldTimer();
    // The helper gets the release even if the face has handled it, as long as the click leaves the
    // button alive.
    WCmnUI_UIItem_Button::OnItemLButtonUp(flags, point);
    return self ? WCommandDropDownButtonHelper::OnDDBLButtonUp(flags, point) : 1;
}

int WCmnUI_UIItem_CommandDropDownButton::OnItemMouseMove(unsigned, CPoint point) {
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    if (!container || container->GetCapturedItem() != this) return 0;
    // Over the arrow the face keeps its last state; elsewhere it follows the pointer.
    if (DDBHitTest(point) != OnArrow) SetButtonState(GetLayoutRect().PtInRect(point) ? Pressed : Normal);
    return 1;
}

// Presses this item again if the pointer returns to it with the mouse button still down, unless the pop-up is
// open.
int WCmnUI_UIItem_CommandDropDownButton::OnItemPianoModeMouseEnter(unsigned flags, CPoint point) {
    if ((flags & MK_LBUTTON) && IsFlyoutOwner() && !IsPopupOpen()) {
        SetButtonState(Pressed);
        StartHoldTimer();
    }
    return WCmnUI_UIItem_BaseDropDownButton::OnItemPianoModeMouseEnter(flags, point);
}

int WCmnUI_UIItem_CommandDropDownButton::OnItemPianoModeMouseLeave(unsigned flags) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const bool isPressed = GetButtonState() == Pressed && !IsPopupOpen();
    if (!IsPopupOpen()) {
        SetButtonState(Normal);
        StopHoldTimer();
    }
    if (isPressed && IsDraggedTowardsPopup() && OpenFlyoutBar()) return 1;
    const int result = self ? WCmnUI_UIItem_BaseDropDownButton::OnItemPianoModeMouseLeave(flags) : 1;
    // The state was reset above, so the leave handler of WCmnUI_UIItem_Button can no longer see
    // the press and give the focus back itself.
    if (self && isPressed) ThrowFocusToDocumentIfRequired();
    return result;
}

// Whether the pointer was dragged off the button to the side on which the pop-up opens. In a bar at the right
// or lower edge of a window, the pop-up may open on either side of the button, so both sides count.
bool WCmnUI_UIItem_CommandDropDownButton::IsDraggedTowardsPopup() {
    if (!OpensWhenDraggedOff() || !IsDown(VK_LBUTTON)) return false;
    CPoint pointer;
    GetCursorPos(&pointer);
    // GetCursorPos gives screen coordinates, so the launch site has to use them too. For a site
    // from (10, 0) to (30, 20) with the pop-up below, (15, 25) counts and (35, 25) does not, since
    // its x is past the right edge.
    const CRect site = PopupGetLaunchSiteRect();
    const auto edge = GetOrientation().side;
    if (PopupGetLaunchDirection() == BelowAtLeft)
        return pointer.x >= site.left && pointer.x < site.right &&
               (pointer.y >= site.bottom || (edge == CMNUI_DOCK_BOTTOM && pointer.y < site.top));
    return pointer.y >= site.top && pointer.y < site.bottom &&
           (pointer.x >= site.right || (edge == CMNUI_DOCK_RIGHT && pointer.x < site.left));
}

int WCmnUI_UIItem_CommandDropDownButton::OnItemSetFocus() {
    // Only a plain focus takes the path of WCmnUI_UIItem_NonWnd; in the other cases the call goes
    // straight to WCmnUI_UIItem.
    const bool isPlainFocus = !IsPianoModeFocusWithoutHover() && !enteringInPianoMode && !IsPopupOpen();
    return isPlainFocus ? WCmnUI_UIItem_NonWnd::OnItemSetFocus() : WCmnUI_UIItem::OnItemSetFocus();
}

int WCmnUI_UIItem_CommandDropDownButton::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = WCmnUI_UIItem_BaseDropDownButton::GetItemAppearance(appearance);
    auto* const container = const_cast<_ICmnUI_UIItemContainer*>(GetItemContainer());
    // The override counts only in flyouts and horizontal containers; other bars keep the kind from
    // the base class. DDBHitTest reads the kind through this method, so the area that opens the
    // pop-up changes with it.
    if (arrowOverride == NoOverride || !container) return result;
    if (container->IsInFlyout())
        appearance.kind = Arrow_InFlyout;
    else if (container->ContainerIsHorizontal())
        appearance.kind = arrowOverride == CornerOverride ? Arrow_Corner : Arrow_Beside;
    return result;
}

void WCmnUI_UIItem_CommandDropDownButton::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitCommandDropDownButton(*this);
}

bool WCmnUI_UIItem_CommandDropDownButton::OpenFlyoutBar() {
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    if (!container) return false;
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    SetButtonState(Normal);
    RedrawItem();
    IElement* const element = container->GetElement();
    showIconsOnFlyout = element && element->GetNode().GetName() == L"toolbar";
    // This also reports failure when the bar opened but the button did not survive it, because the
    // lines below still need the button.
    if (!ShowFlyoutBar(GlobalProperties().GetFlyoutBarRef(), GetDataContext()) || !self) return false;

    ReportPress(this);
    if (IsInPianoMode())
        container->SetFocusItem(this, NavigateBy_NativeFocus);
    else
        container->SetItemCapture(this);
    return true;
}

void WCmnUI_UIItem_CommandDropDownButton::DrawUIItem(const Framework::DCXCDC& dc) {
    CMNUI_DRAWINGMGR_COMMANDDROPDOWNSTATE state(*this);
    static_cast<CMNUI_DRAWINGMGR_BUTTONSTATE&>(state) = GetDrawState();
    if (state.appearance.kind == Arrow_Beside) {
        const int arrowWidth = static_cast<int>(GetDropDownArrowWidth());
        state.dropDown = std::make_unique<CMNUI_DRAWINGMGR_BUTTONSTATE>(GetDrawState());
        state.dropDown->pressed = IsDropDownPressed();
        // The two parts overlap by one pixel: with a rectangle from 0 to 40 and an arrow width of
        // 12, the arrow starts at 27 and the face ends at 28. The face gets Arrow_None, since the
        // arrow has a state of its own.
        state.dropDown->rect.left = state.dropDown->rect.right - arrowWidth - 1;
        state.appearance.kind = Arrow_None;
        state.rect.right -= arrowWidth;
    }
    if (state.appearance.faceFlags & ItemFace_Text) GetCaptionText(state.caption);
    GetItemDrawingMgr()->DrawCommandDropDown(dc, GetButtonScheme(), state);
}

void WCmnUI_UIItem_CommandDropDownButton::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    // Hit tests for Arrow_Beside go to the helper, so it must learn each new rectangle.
    DDBInitialize(GetLayoutMetrics(), rect);
    WCmnUI_UIItem_BaseDropDownButton::PerformLayoutInRect(rect, mover);
}
