#include "controls/grids/UIItem_PopupSliderSpinCtrl.h"

#include "items/AbstractItemVisitor.h"

int WCmnUI_UIItem_PopupSliderSpinCtrl::CreateItem(CWnd* parent) {
    window = this;
    if (!WSpinBase::Create(WS_CHILD | WS_TABSTOP, GetLayoutRect(), parent, GetCommandID())) return 0;
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

void WCmnUI_UIItem_PopupSliderSpinCtrl::Ok() { FinishTyping(); }
void WCmnUI_UIItem_PopupSliderSpinCtrl::Cancel() { CancelChanges(); }

int WCmnUI_UIItem_PopupSliderSpinCtrl::OnItemSetFocus() {
    const Alive alive(this);
    const int result = WCmnUI_UIItem_Wnd::OnItemSetFocus();
    if (alive && HasWindow()) SetSel(0, -1);
    return result;
}

void WCmnUI_UIItem_PopupSliderSpinCtrl::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitPopupSlider(*this);
}

void WCmnUI_UIItem_PopupSliderSpinCtrl::OnSpinUp(UINT flags) {
    const Alive alive(this);
    WCmnUIPopUpSliderSpinnerCtrl::OnSpinUp(flags);
    if (alive && GetFocus() == this) ThrowFocusToDocumentIfRequired();
}
