/*
 * Works out how many cells a dropped grid shows and how large they are. A configured cell size
 * takes precedence; otherwise the items are measured. Measuring runs in pixels, and only the final
 * cell size is converted back to 96 dpi.
 */
#include "items/CellSizes.h"

#include <algorithm>

#include "core/DpiScale.h"

CSize GetDroppedGridSize(long long cellCount, CSize largest) {
    if (cellCount <= 0) return {1, 1};
    const auto count = static_cast<float>(cellCount);
    if (largest.cx <= 0 || count >= static_cast<float>(largest.cx) * static_cast<float>(largest.cy))
        return largest;
    const auto rounded = [](float quotient) { return std::max(static_cast<int>(quotient + 0.5), 1); };
    // For 10 cells and at most 4 by 5, 10 / 4 = 2.5 rounds to 3 rows, then 10 / 3 to 3 columns.
    // The grid shows 9 cells, and the tenth needs scrolling.
    CSize grid(largest.cx, rounded(count / static_cast<float>(largest.cx)));
    if (count < static_cast<float>(grid.cy) * static_cast<float>(grid.cx))
        grid.cx = rounded(count / static_cast<float>(grid.cy));
    return grid;
}

CellMeasures MeasureCells(const WCmnUI_List& items, const Glazier::IMetrics& metrics,
                          const CellComboState& combo) {
    if (combo.cellSize.cx && combo.cellSize.cy) {
        // The picture keeps the size from `cellSize`, even if the cells are widened below. Otherwise a combo
        // that adapts to its picture would grow with each layout.
        CellMeasures measures{combo.cellSize,
                              DpiScale::ScaleSize(metrics, combo.cellSize.cx, combo.cellSize.cy)};
        if (combo.stretchesCells)
            measures.cell.cx =
                std::max<int>(combo.cellSize.cx, DpiScale::UnscaleHorizontal(metrics, combo.comboSize.cx));
        return measures;
    }

    CellMeasures measures;
    CSize largest;
    bool hasText = false;
    for (const WCmnUI_ListItem& item : items) {
        const CRect needed = item.GetRect(metrics, nullptr);
        largest.cx = std::max<int>(largest.cx, metrics.ScaleH(needed.Width()));
        largest.cy = std::max<int>(largest.cy, metrics.ScaleV(needed.Height()));
        hasText = hasText || !item.GetString().IsEmpty();
    }
    const bool isEmpty = !items.GetCount();
    // One item with text is enough to leave the picture size unknown.
    if (!hasText) measures.picture = largest;
    // The lower bound of 1 prevents a division by zero when no column count is set.
    if (combo.stretchesCells)
        largest.cx = std::max<int>(largest.cx, combo.comboSize.cx / std::max<int>(combo.gridSize.cx, 1));
    if (isEmpty || (hasText && combo.droppedColumns == 1))
        largest.cx = std::max(largest.cx, combo.comboSize.cx);
    if (isEmpty) largest.cy = combo.comboSize.cy;
    // Unless both sides are positive, the cell stays (0,0), which callers must take as unknown.
    if (largest.cx > 0 && largest.cy > 0)
        measures.cell = CSize(DpiScale::UnscaleHorizontal(metrics, largest.cx),
                              DpiScale::UnscaleVertical(metrics, largest.cy));
    return measures;
}
