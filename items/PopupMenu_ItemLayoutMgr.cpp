#include "items/PopupMenu_ItemLayoutMgr.h"

#include <algorithm>

#include "items/IUIItem.h"
#include "items/UIItemContainer.h"

void WCmnUI_PopupMenu_ItemLayoutMgr::Measure(Framework::LayoutProperties& properties) {
    CRect rect;
    Arrange(rect, nullptr);
    if (rect.IsRectEmpty()) {
        const int side = GetItems().empty() ? container.GetMetrics().ButtonExtent(0) : GetIconSize();
        rect = CRect(0, 0, side, side);
    }
    properties = {};
    properties.SetFixed(rect.Size());
}

bool WCmnUI_PopupMenu_ItemLayoutMgr::Arrange(CRect& rect, Framework::IWindowMover* mover) {
    const std::vector<Entry> entries = MeasureItems(CMNUI_DOCK_NONE);
    const size_t shown = CountWithoutTrailingSeparators(entries);
    std::vector<CRect> rows(entries.empty() ? 0 : entries.back().index + 1);
    int y = rect.top, widest = 0;
    bool afterSeparator = true;  // none at the top, never two in a row
    for (size_t i = 0; i < entries.size(); ++i) {
        const auto& [item, index, isSeparator, properties] = entries[i];
        const bool rejected = i >= shown || (isSeparator && afterSeparator);
        if (isSeparator && mover) SetRejected(*item, rejected);
        if (rejected) continue;
        afterSeparator = isSeparator;

        const CRect row(rect.left, y, rect.right, y + properties.preferred.cy);
        if (mover) item->LayoutInRect(row, *mover);
        rows[index] = row;
        y = row.bottom;
        widest = std::max(widest, properties.preferred.cx);
    }
    if (mover) ShowVisibleItems(*mover);
    rect.right = rect.left + widest;
    rect.bottom = y;

    container.ClearItemRects();
    for (size_t i = 0; i < rows.size(); ++i) {
        if (rows[i].bottom > rows[i].top) rows[i].right = rect.right;
        container.SetItemRect(static_cast<unsigned>(i), rows[i]);
    }
    return true;
}
