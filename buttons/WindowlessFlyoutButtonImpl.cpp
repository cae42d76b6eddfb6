#include "buttons/WindowlessFlyoutButtonImpl.h"

void WWindowlessFlyoutButtonImpl::OnClick() {
    const WCmnUI_Guid bar = GetFlyoutBar();
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    if (bar.IsEmpty() || !uiMgr || !GetItemContainer()) return;
    CRect rect = GetLayoutRect();
    GetItemContainer()->ClientToScreen(&rect);
    uiMgr->ShowFlyoutMenu(bar, CPoint(rect.left, rect.bottom), GetDataContext(), CRect());
}

void WWindowlessFlyoutButtonImpl::ShowFlyout() {
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    if (!HasPopupDialog() || !uiMgr) return WCmnUI_UIItem_FlyoutButton::ShowFlyout();
    if (IsPopupOpen()) return uiMgr->HideOrDestroyFrame(popupName, PopupGetDataContext());
    ShowPopupDialog(Button().PopupRefBinding());
}

// Forgets the dialog. Otherwise this button could look pressed when another button opens the same dialog.
void WWindowlessFlyoutButtonImpl::PopupOnDestroy() {
    if (HasPopupDialog()) popupName = {};
    InvalidateItem(false);
}

// In piano mode, a dialog does not open when the pointer slides onto its button.
int WWindowlessFlyoutButtonImpl::OnItemPianoModeMouseEnter(unsigned flags, CPoint point) {
    return HasPopupDialog() ? WCmnUI_UIItem_Button::OnItemPianoModeMouseEnter(flags, point)
                            : WCmnUI_UIItem_FlyoutButton::OnItemPianoModeMouseEnter(flags, point);
}
int WWindowlessFlyoutButtonImpl::OnItemSetFocus() {
    return HasPopupDialog() ? WCmnUI_UIItem_NonWnd::OnItemSetFocus()
                            : WCmnUI_UIItem_FlyoutButton::OnItemSetFocus();
}

bool WWindowlessFlyoutButtonImpl::HasPopupDialog() const {
    return Button().FlyoutBarRefBinding()->IsEmpty() && !Button().PopupRefBinding()->IsEmpty();
}
