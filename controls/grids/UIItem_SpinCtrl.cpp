#include "controls/grids/UIItem_SpinCtrl.h"

#include "items/AbstractItemVisitor.h"

int WCmnUI_UIItem_SpinCtrl::CreateItem(CWnd* parent) {
    window = this;
    if (!WSpinBase::Create(GetStyles() | WS_CHILD | WS_TABSTOP, GetLayoutRect(), parent, GetCommandID()))
        return 0;
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

void WCmnUI_UIItem_SpinCtrl::Ok() {
    if (GetModify() && !AcceptChanges()) CancelChanges();
}
void WCmnUI_UIItem_SpinCtrl::Cancel() { CancelChanges(); }

int WCmnUI_UIItem_SpinCtrl::OnItemSetFocus() {
    const Alive alive(this);
    const int result = WCmnUI_UIItem_Wnd::OnItemSetFocus();
    if (alive && HasWindow()) SetSel(0, -1);
    return result;
}

void WCmnUI_UIItem_SpinCtrl::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) { visitor.VisitSpin(*this); }
