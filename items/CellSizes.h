#pragma once

#include "binding/List.h"
#include "platform/glazier/metrics.h"

// Sizes of the grid that a cell combo drops down, for the elements "cellCombo" and "cellComboEx".

// Returns how many columns and rows the grid shows at once, at most `largest`. The user may have to scroll to
// the last cells.
CSize GetDroppedGridSize(long long cellCount, CSize largest);

struct CellComboState {
    CSize cellSize;  // at 96 dpi; (0,0): computed from the items
    CSize gridSize;  // the largest number of columns and rows
    int droppedColumns = 1;
    CSize comboSize;              // in pixels
    bool stretchesCells = false;  // in a wide combo, the cells are widened, too
};
struct CellMeasures {
    CSize cell;     // at 96 dpi; (0,0): unknown
    CSize picture;  // in pixels; used if the combo adapts to its picture; (0,0): unknown
};
CellMeasures MeasureCells(const WCmnUI_List& items, const Glazier::IMetrics& metrics,
                          const CellComboState& combo);
