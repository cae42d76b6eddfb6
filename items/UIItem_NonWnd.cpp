#include "items/UIItem_NonWnd.h"

#include "items/AbstractItemVisitor.h"

int WCmnUI_UIItem_NonWnd::OnItemSetFocus() {
    const int result = WCmnUI_UIItem::OnItemSetFocus();
    // The container gets the focus, and passes keys on to the item.
    CWnd* container = GetParentContainerWnd();
    if (container && container->GetSafeHwnd() && GetAncestor(container->GetSafeHwnd(), GA_ROOT))
        container->SetFocus();
    return result;
}

void WCmnUI_UIItem_NonWnd::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) { visitor.VisitNonWnd(*this); }

CRect WCmnUI_UIItem_NonWnd::GetPadding() {
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    return appearance.faceFlags & ItemFace_MenuRow ? CRect() : CRect(1, 1, 1, 1);
}
