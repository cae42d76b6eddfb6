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
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const TmsStringT<wchar_t> name = uiMgr->ShowPopupDialog(Button().PopupRefBinding(), this, true, true);
    if (self) popupName = name;
}

bool WWindowlessFlyoutButtonImpl::HasPopupDialog() const {
    return Button().FlyoutBarRefBinding()->IsEmpty() && !Button().PopupRefBinding()->IsEmpty();
}
