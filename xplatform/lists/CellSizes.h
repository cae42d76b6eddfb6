#pragma once

#include "binding/List.h"
#include "platform/glazier/metrics.h"

// What both kinds of cell combo know of the grid that they drop down.

// Its columns and rows, at most those of `largest`.
CSize GetDroppedGridSize(long long cellCount, CSize largest);

struct CellComboState {
    CSize cellSize;  // 96 units an inch; (0,0): what the items need
    CSize gridSize;  // the largest
    int droppedColumns = 1;
    CSize comboSize;              // in pixels
    bool stretchesCells = false;  // to the width of the combo
};
struct CellMeasures {
    CSize cell;     // 96 units an inch; (0,0): nobody knows
    CSize picture;  // in pixels, for a combo as large as what it shows; (0,0): it shows texts
};
CellMeasures MeasureCells(const WCmnUI_List& items, const Glazier::IMetrics& metrics,
                          const CellComboState& combo);
