/*
 * Measures and paints a caption in the item's font. Painting takes the item's appearance state,
 * fills in caption and font, and leaves the drawing itself to the drawing manager.
 */
#include "controls/UIItem_StatusText.h"

#include "items/AbstractItemVisitor.h"

int WCmnUI_UIItem_StatusText::InitItem(CMNUI_ITEM_INIT_INFO* info) {
    AddItemStyle(0x60);
    return WCmnUI_UIItem_NonWnd::InitItem(info);
}

void WCmnUI_UIItem_StatusText::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitStatusText(*this);
}

int WCmnUI_UIItem_StatusText::GetTextSize(CSize& size, const TmsStringT<wchar_t>& text) {
    size = GetLayoutMetrics().TextExtent(text, GetItemFont());
    return 1;
}

void WCmnUI_UIItem_StatusText::DrawUIItem(const Framework::DCXCDC& dc) {
    WCmnUI_ItemAppearanceState state(*this);
    GetCaptionText(state.caption);
    state.font = GetItemFont();
    GetItemDrawingMgr()->DrawItemText(dc, state);
}
