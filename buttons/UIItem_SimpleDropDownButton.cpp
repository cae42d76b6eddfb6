#include "buttons/UIItem_SimpleDropDownButton.h"

#include "items/AbstractItemVisitor.h"
#include "items/UIItemContainer.h"

int WCmnUI_UIItem_SimpleDropDownButton::OnDDBDropDown() {
    InvalidateItem(false);
    return 1;
}

void WCmnUI_UIItem_SimpleDropDownButton::DropDownPopup(unsigned flags, CPoint point, bool fromKeyboard) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    WCmnUI_UIItem_Button::OnItemLButtonDown(flags, point);
    if (self && DDBHitTest(point) == OnFace) {
        PressPart(FacePressed, dropDownRect);
        if (fromKeyboard)
            OnDDBDropDown();
        else
            OnDDBDelayDropDown();
    }
    if (self) InvalidateItem(false);
}

void WCmnUI_UIItem_SimpleDropDownButton::CloseUpPopup(unsigned flags, CPoint point) {
    SetButtonState(Normal);
    WSimpleDropDownButtonHelper::OnDDBLButtonUp(flags, point);
}

unsigned WCmnUI_UIItem_SimpleDropDownButton::GetButtonState() {
    return IsPopupOpen() || IsFlyoutOwner() ? Pressed : Normal;
}

int WCmnUI_UIItem_SimpleDropDownButton::OnItemLButtonDown(unsigned flags, CPoint point) {
    if (!IsItemEnabled()) return 0;
    if (IsFlyoutOwner()) {
        if (!IsInFlyout())
            CloseByPress(flags, point);
        else if (!IsPopupOpen())
            OnDDBDropDown();  // a click opens the pop-up at once, hovering perhaps after a delay
        return 1;
    }
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    ReportPress(this);
    WCmnUI_UIItem_Button::OnItemLButtonDown(flags, point);
    const int hit = self ? WSimpleDropDownButtonHelper::OnDDBLButtonDown(flags, point) : 0;
    if (self && IsInPianoMode()) GetItemContainer()->SetFocusItem(this, NavigateBy_NativeFocus);
    return hit;
}

int WCmnUI_UIItem_SimpleDropDownButton::OnItemLButtonUp(unsigned flags, CPoint point) {
    if (IsInPianoMode()) return 1;
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    WCmnUI_UIItem_Button::OnItemLButtonUp(flags, point);
    return self ? WSimpleDropDownButtonHelper::OnDDBLButtonUp(flags, point) : 0;
}

int WCmnUI_UIItem_SimpleDropDownButton::OnItemSetFocus() {
    const bool opens = IsPianoModeFocusWithoutHover();
    const bool isPlainFocus = !opens && !enteringInPianoMode && !IsPopupOpen();
    const int result =
        isPlainFocus ? WCmnUI_UIItem_NonWnd::OnItemSetFocus() : WCmnUI_UIItem::OnItemSetFocus();
    if (opens) OnItemKeyDown(VK_RETURN, 0, 0);
    return result;
}

int WCmnUI_UIItem_SimpleDropDownButton::OnItemKillFocus() {
    CloseUpPopup(0, GetTopLeft());
    return WCmnUI_UIItem_BaseDropDownButton::OnItemKillFocus();
}

void WCmnUI_UIItem_SimpleDropDownButton::OnMnemonicFired() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (!GetItemContainer()) return;
    GetItemContainer()->SetFocusItem(this, NavigateBy_NativeFocus);
    if (self) ReportPress(this);
    if (self) WCmnUI_UIItem_Button::OnItemLButtonDown(0, GetTopLeft());
    if (self && !IsPopupOpen()) WSimpleDropDownButtonHelper::OnDDBLButtonDown(0, GetTopLeft());
    if (auto* const conductor = self ? GetFlyoutConductor() : nullptr) conductor->FocusFlyout(popupName);
}

int WCmnUI_UIItem_SimpleDropDownButton::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = WCmnUI_UIItem_BaseDropDownButton::GetItemAppearance(appearance);
    if (arrowOverride != NoOverride) {
        if (GetItemContainer() && GetItemContainer()->ContainerIsHorizontal())
            appearance.kind = arrowOverride == CornerOverride ? Arrow_Corner : Arrow_Beside;
        return result;
    }
    if (!(appearance.faceFlags & ItemFace_Text)) return result;
    TmsStringT<wchar_t> caption;
    if (!GetCaptionText(caption))
        appearance.kind = Arrow_Only;
    else if (appearance.kind == Arrow_Corner)
        appearance.kind = Arrow_Beside;
    return result;
}

void WCmnUI_UIItem_SimpleDropDownButton::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitSimpleDropDownButton(*this);
}

void WCmnUI_UIItem_SimpleDropDownButton::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    DDBInitialize(GetLayoutMetrics(), rect);
    WCmnUI_UIItem_BaseDropDownButton::PerformLayoutInRect(rect, mover);
}
