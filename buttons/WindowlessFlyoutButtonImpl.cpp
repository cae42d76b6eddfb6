#include "buttons/WindowlessFlyoutButtonImpl.h"

void WWindowlessFlyoutButtonImpl::OnClick() {
    const WCmnUI_Guid bar = Button().FlyoutBarRefBinding();
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    if (bar.IsEmpty() || !uiMgr || !GetItemContainer()) return;
    CRect rect = GetLayoutRect();
    GetItemContainer()->ClientToScreen(&rect);
    uiMgr->ShowFlyoutMenu(bar, CPoint(rect.left, rect.bottom), GetDataContext(), CRect());
}
