#pragma once

#include <array>

#include "items/DockPosition.h"
#include "items/PaletteCells.h"
#include "platform/comctl/row-marks.h"
#include "xplatform/ItemBase.h"
#include "xplatform/grids/ScrollSupport.h"

namespace Framework::UI::Experimental {

// A grid of swatches: layout, selection, hover and painting. Derived classes supply the swatches and the
// platform element.
class WColorGrid : public WItemBase, public WScrollSupport {
public:
    using MouseEvent = IPlatformElement::MouseEvent;

    virtual void InvalidateCellMetrics();
    virtual void RebuildLayout();
    virtual void ScrollSelectionIntoView();
    virtual void InvalidateGrid(bool erase) = 0;
    virtual WXmlNode GetItems() = 0;
    virtual WXmlNode GetSelectedItems() = 0;
    virtual void SetSelectedItems(WXmlNode selection) = 0;
    virtual CSize GetCellSize() = 0;  // in pixels at 96 dpi
    virtual bool IsButtonHot() = 0;   // the pointer is over a button on the grid
    virtual CSize GetMarginsSize() { return {margins.left + margins.right, margins.top + margins.bottom}; }
    virtual bool GetWrap() = 0;
    virtual bool GetMultiSelect() = 0;
    virtual const WCmnUI_Control& AsControl() const = 0;
    virtual void PaintGrid(const DCXCDC& dc);
    virtual void OnButtonDown(const MouseEvent& event);
    virtual void OnButtonUp(const MouseEvent& event);
    virtual void OnPointerLeave();
    virtual void OnPointerMove(const MouseEvent& event);
    virtual CSize GetCellGap() { return {}; }
    virtual CSize GetScaledCellSize();
    virtual void ShowCellTooltip(CPoint) {}  // in content coordinates

    ImageList GetImageList() override = 0;
    void InvalidateLayoutMetrics() override;

protected:
    static constexpr uint32_t leftButton = 1;

    CRect GetPadding() override { return CRect(); }
    void UpdateLayout(CSize available);
    void ReadItems();  // call it when the result of GetItems has changed
    // The cells form lines, which are either rows or columns. The swatches are grouped in containers, and
    // each container begins a new line. Without "wrap", a line has as many cells as the largest container has
    // swatches.
    // CountAlong and Along refer to the direction of a line, MeasureAcross and Across to the direction
    // perpendicular to it. Lengths are in pixels.
    int CountAlong(int extent);  // cells per line; with "wrap", as many as fit into `extent`
    // Returns the total height of all lines of cells, or their total width if the lines are columns.
    // `extent`: the length of a line. `singleLine`: measures only one line.
    int MeasureAcross(int extent, bool singleLine);
    // True: the lines of cells run from left to right.
    bool RunsAcross() const { return !coordinateSystem.IsTransposed(); }
    int Along(CSize size) const { return RunsAcross() ? size.cx : size.cy; }
    int Across(CSize size) const { return RunsAcross() ? size.cy : size.cx; }
    CSize GetPitch();

    CPoint ToContent(CPoint point);  // from element coordinates
    PaletteCell HitTest(CPoint contentPoint) const { return cells.HitTest(contentPoint); }
    CRect GetCellRect(PaletteCell cell);  // in element coordinates
    void SetDropMarker(const CRect& marker);
    bool IsNoneOnly() const;  // the only swatch is the one for "no color"
    WXmlNode LastSelectedItem();
    void MarkSelected();  // updates `marks` after a change of the selection
    // Selects the neighbor of the selected swatch in the direction `step`. If several swatches are selected,
    // starts from the one that was selected last. If none is selected, starts at the place of the previous
    // selection.
    void SelectNeighbor(CSize step);

    CoordinateSystem coordinateSystem{0, 1, 1};  // if it is transposed, lines run from top to bottom
    PaletteCells cells;
    PaletteCell hoverCell;
    CRect dropMarker;
    PaletteCell collapsingCell;   // releasing the mouse button on this cell deselects all other swatches
    TmsControls::RowMarks marks;  // `marks.current`: index of the swatch selected last

private:
    struct PaintState;
    void PaintCell(const DCXCDC& dc, PaletteCell cell, PaintState& state, bool isMarked);
    void SetHoverCell(PaletteCell cell);
    void InvalidateCell(PaletteCell cell);
    WXmlNode CopySelection();
    void ToggleItem(const WXmlNode& selection, const WXmlNode& item);
    std::array<int, 4> GetCornerRadii(PaletteCell cell);
};

}  // namespace Framework::UI::Experimental
