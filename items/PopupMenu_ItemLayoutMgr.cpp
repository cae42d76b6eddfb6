/*
 * Stacks the items of a pop-up menu in one column and scrolls by whole rows when they do not fit.
 * Measuring and placing share one pass, and only a pass with a window mover changes items and the
 * scroll state. Scrolling just moves the index of the first visible row, so the menu must be
 * arranged again when that reports a change.
 */
#include "items/PopupMenu_ItemLayoutMgr.h"

#include <algorithm>

#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "platform/windows/desktop.h"

void WCmnUI_PopupMenu_ItemLayoutMgr::Measure(Framework::LayoutProperties& properties) {
    CRect rect;
    Arrange(rect, nullptr);
    // Gives a menu without visible rows a small square instead of no size.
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
    std::vector<const Entry*> stack;
    int height = 0, widest = 0;
    bool afterSeparator = true;  // no separator at the top, never two in a row
    for (size_t i = 0; i < entries.size(); ++i) {
        const Entry& entry = entries[i];
        // Separator, A, separator, separator, B, separator becomes A, separator, B.
        const bool rejected = i >= shown || (entry.isSeparator && afterSeparator);
        if (entry.isSeparator && mover) SetRejected(*entry.item, rejected);
        if (rejected) continue;
        afterSeparator = entry.isSeparator;
        stack.push_back(&entry);
        height += entry.properties.preferred.cy;
        widest = std::max(widest, entry.properties.preferred.cx);
    }
    if (mover) {
        rows.clear();
        for (const Entry* entry : stack) rows.push_back({entry->item, entry->properties.preferred.cy});
        FitRows(rect.Height());
    }

    const bool scrolls = mover && isCut;
    // Indexed by item, not by row, so items without a row keep an empty rectangle.
    std::vector<CRect> itemRects(entries.empty() ? 0 : entries.back().index + 1);
    // The rows above the first visible one are placed out of view.
    int y = scrolls ? rect.top - 2 * height : rect.top;
    for (size_t i = 0; i < stack.size(); ++i) {
        if (scrolls && i == first) y = rect.top + arrowHeight;
        // Rows from `end` on go below the view, as the earlier ones go above it.
        if (scrolls && i == end) y = rect.bottom + height;
        const CRect row(rect.left, y, rect.right, y + stack[i]->properties.preferred.cy);
        if (mover) stack[i]->item->LayoutInRect(row, *mover);
        itemRects[stack[i]->index] = row;
        y = row.bottom;
    }
    if (mover) ShowVisibleItems(*mover);
    rect.right = rect.left + widest;
    // When scrolling, `y` ends far below the view, so the given height stays.
    if (!scrolls) rect.bottom = y;

    container.ClearItemRects();
    for (size_t i = 0; i < itemRects.size(); ++i) {
        if (itemRects[i].bottom > itemRects[i].top) itemRects[i].right = rect.right;
        container.SetItemRect(static_cast<unsigned>(i), itemRects[i]);
    }
    return true;
}

// Scrolling

// Returns the index after the last row that is visible if the list begins with `from`.
size_t WCmnUI_PopupMenu_ItemLayoutMgr::FindEnd(size_t from) const {
    int room = band;
    while (from < rows.size() && rows[from].height <= room) room -= rows[from++].height;
    return from;
}

// With arrows of 10, a room of 100 and five rows of 30, the band is 80 and shows two rows.
void WCmnUI_PopupMenu_ItemLayoutMgr::FitRows(int room) {
    int height = 0, highest = 0;
    for (const Row& row : rows) {
        height += row.height;
        highest = std::max(highest, row.height);
    }
    band = room - 2 * arrowHeight;
    // Each row must fit the band alone, or Reveal would step past it. This also implies that there
    // is a row, so `rows.size() - 1` cannot wrap.
    isCut = arrowHeight > 0 && height > room && highest <= band;
    if (!isCut) {
        first = 0;
        end = rows.size();
        return;
    }
    first = std::min(first, rows.size() - 1);
    // Scrolls back if there is empty space for more rows below the last one.
    while (first > 0 && FindEnd(first - 1) == rows.size()) --first;
    end = FindEnd(first);
}

// Positive counts move towards the end and stop once the last row is visible. `end` stays outdated
// until the next FitRows.
bool WCmnUI_PopupMenu_ItemLayoutMgr::Scroll(int count) {
    const size_t former = first;
    for (; isCut && count > 0 && FindEnd(first) < rows.size(); --count) ++first;
    for (; isCut && count < 0 && first > 0; ++count) --first;
    return first != former;
}

// Scrolls no further than needed. With rows of 30 and a band of 80, revealing index 3 from the top
// sets `first` to 2.
bool WCmnUI_PopupMenu_ItemLayoutMgr::Reveal(const _ICmnUI_UIItem& item) {
    const auto row = std::ranges::find(rows, &item, &Row::item);
    if (!isCut || row == rows.end()) return false;
    const auto index = static_cast<size_t>(row - rows.begin());
    const size_t former = first;
    first = std::min(first, index);
    while (FindEnd(first) <= index) ++first;
    return first != former;
}
