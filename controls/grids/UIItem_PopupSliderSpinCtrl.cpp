#include "controls/grids/UIItem_PopupSliderSpinCtrl.h"

#include "items/AbstractItemVisitor.h"

int WCmnUI_UIItem_PopupSliderSpinCtrl::CreateItem(CWnd* parent) {
    window = this;
    if (!WSpinBase::Create(WS_CHILD | WS_TABSTOP, GetLayoutRect(), parent, GetCommandID())) return 0;
    CMNUI_ITEM_APPEARANCE appearance;
    auto* const look = GetPlugIn<WWndAppearancePlugIn>();
    if (GetItemAppearance(appearance) && look) look->SetWindowAppearance(appearance.windowAppearance == 1);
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

// Escape and Return close an open pop-up first; only then they are the container's.
BOOL WCmnUI_UIItem_PopupSliderSpinCtrl::PreTranslateMessage(MSG* message) {
    const WPARAM key = message->wParam;
    const bool endsPopUp = message->message == WM_KEYDOWN && (key == VK_ESCAPE || key == VK_RETURN) &&
                           SendMessage(WM_GETDLGCODE, key) & DLGC_WANTALLKEYS;
    if (endsPopUp && SendMessage(WM_KEYDOWN, key, message->lParam)) return TRUE;
    return WCmnUIPopUpSliderSpinnerCtrl::PreTranslateMessage(message);
}
