#pragma once

#include "binding/List.h"
#include "platform/glazier/metrics.h"

// Sizes of the grid that a cell combo drops down, for the elements "cellCombo" and "cellComboEx".

// Returns the columns and rows for this number of cells, at most `largest`. They are rounded, so the user may
// have to scroll to the last cells.
CSize GetDroppedGridSize(long long cellCount, CSize largest);

struct CellComboState {
    CSize cellSize;  // at 96 dpi; (0,0): computed from the items
    CSize gridSize;  // the largest number of columns and rows
    int droppedColumns = 1;
    CSize comboSize;              // in pixels
    bool stretchesCells = false;  // widens narrow cells, depending on `comboSize`
};
struct CellMeasures {
    CSize cell;     // at 96 dpi; (0,0): unknown
    CSize picture;  // in pixels, for a combo as large as its picture; (0,0): unknown
};
CellMeasures MeasureCells(const WCmnUI_List& items, const Glazier::IMetrics& metrics,
                          const CellComboState& combo);
