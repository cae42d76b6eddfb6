#include "controls/grids/UIItem_SliderCtrl.h"

#include "items/AbstractItemVisitor.h"
#include "items/UIItemContainer.h"

int WCmnUI_UIItem_SliderCtrl::CreateItem(CWnd* parent) {
    window = this;
    SetFieldLook(GetEdit());
    if (!HasWindow() && !Create(WS_CHILD, GetLayoutRect(), parent, GetCommandID())) return 0;
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
}

// Tab moves the focus to the number field, if there is one, so that the user can type at once.
int WCmnUI_UIItem_SliderCtrl::OnItemNavigateIn(NavigateBy how) {
    const Alive alive(this);
    const int result = WCmnUI_UIItem_Wnd::OnItemNavigateIn(how);
    const bool isByKey = how == NavigateBy_Next || how == NavigateBy_Previous;
    if (alive && isByKey && HasWindow()) SetFocusToBuddy();
    return result;
}

int WCmnUI_UIItem_SliderCtrl::OnItemSetFocus() {
    const Alive alive(this);
    const int result = WCmnUI_UIItem_Wnd::OnItemSetFocus();
    if (alive && HasWindow()) SelectBuddyContent();
    return result;
}

void WCmnUI_UIItem_SliderCtrl::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitSlider(*this);
}

void WCmnUI_UIItem_SliderCtrl::OnThumbUp() {
    if (GetFocus() == this) ThrowFocusToDocumentIfRequired();
}

void WCmnUI_UIItem_SliderCtrl::FillBackground(CDC& dc, const CRect& rect) {
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    if (!container) return WCmnUISliderCtrl::FillBackground(dc, rect);
    COLORREF color = 0;
    container->GetBackgroundColor(color);
    dc.FillSolidRect(rect, color);
}
