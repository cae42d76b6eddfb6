#pragma once
// Grids of equal cells to pick from.

#include "platform/glazier/theme.h"
#include "platform/mfc/window.h"

#include <set>

inline constexpr int GPCELL_NONE = -14;

inline constexpr DWORD GPS_SINGLECELL = 0x2;
inline constexpr DWORD GPS_REPORTDRAGS = 0x40;
inline constexpr DWORD GPS_GRID = 0x700400;
inline constexpr DWORD GPS_SCROLLABLE = 0x800;

class WGridPickerCtrl : public CWnd {
public:
    WGridPickerCtrl();
    ~WGridPickerCtrl() override;

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void InitializeGridPicker(DWORD styles);
    void SetAlternateLook(int on);
    void SetLogicalGridCellSize(CSize size);  // in pixels at 96 dpi
    void SetItemsOverlap(int on);             // on: cells have the same size with and without grid lines
    void ShowGridLines(int on);
    void ShowHilite(int on);
    void SetFlatBorderColor(Framework::Theme::ARGB color);
    void ShowScrollBar(int show, int redraw);
    void SetSelectedCell(int cell, int redraw);  // GPCELL_NONE: none
    int GetSelectedCell() const { return selectedCell; }
    int GetCurrentCell() const { return hotCell; }
    int GetCellFromPoint(CPoint point) const;           // GPCELL_NONE outside
    CRect GetCellRect(int cell, int withBorder) const;  // client coordinates

    virtual void GPNCellUnderCursor(int cell);
    virtual void GPNDblClk();
    virtual bool GPNBeginDrag();
    virtual void GPPaintCell(CDC& dc, int cell, const CRect& rect, Framework::Theme::ARGB color);
    virtual bool IsCellValid(int cell);

    int multiCell = 0;     // whether several cells can be selected
    int alwaysActive = 0;  // whether the selection is also shown without the focus

    // Called by programs that use this library, never by the library itself.
    Framework::Theme::ARGB GetFlatBorderColor() const { return flatBorderColor; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    virtual void PressCell(int cell);  // called for a press of the mouse; GPCELL_NONE: beside the cells
    virtual void ReleaseCell(int cell) {}
    int CellByKey(int from, UINT key);  // GPCELL_NONE: no cells, or a key other than arrows, Home and End
    void SetCellCount(int count);
    void SetHotCell(int cell);
    void PaintCellFrame(CDC& dc, int cell, const CRect& rect, bool isSelected);

    DWORD styles = 0;
    int cellCount = 0;
    CSize logicalCellSize{15, 15};
    int selectedCell = GPCELL_NONE, hotCell = GPCELL_NONE;
    int placeWithoutCurrent = 0;    // without a selected cell, Right and Down lead to this cell
    int pressedCell = GPCELL_NONE;  // cell of the last press, which may become a drag or a double click
    int scrollPosition = 0;
    bool alternateLook = false, itemsOverlap = false, hilite = true, hasLines = true;
    Framework::Theme::ARGB flatBorderColor{};

private:
    CSize Pitch() const;  // distance from one cell to the next
    int ColumnCount() const;
    int ContentHeight() const;
    void EnsureVisible(int cell);
    void ScrollTo(int position);
    void UpdateScrollBar();
    void OnScroll(int code);
    void Paint(CDC& dc, const CRect& dirty);

    bool showsScrollBar = false, isPressed = false;
    CPoint pressPoint;
    int wheelRemainder = 0;
};

class WMultiSelectGrid : public WGridPickerCtrl {
public:
    const AFX_MSGMAP* GetMessageMap() const override;

    void SetNumberOfCells(int count);
    void RemoveMultipleSelection();
    const std::set<int>& GetSelectedCellIndexes() const { return selectedCells; }

    void OnLButtonDown(UINT flags, CPoint point);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    // Paints only the frame of a selected or hot cell.
    void GPPaintCell(CDC& dc, int cell, const CRect& rect, Framework::Theme::ARGB color) override;

    virtual void AddSelectedCellIndex(int cell);
    virtual void SelectedCellsChanged();  // called when the user has changed the selection

protected:
    void PressCell(int) override {}  // OnLButtonDown has already handled the press
    void ReleaseCell(int cell) override;

private:
    void SelectTo(int cell, bool toggles, bool extends);

    std::set<int> selectedCells;
    int anchorCell = GPCELL_NONE;
    // One of several selected cells was pressed, perhaps to drag them all. Without a drag, only the pressed
    // cell is selected when the button is released.
    bool selectsAtRelease = false;
};

// The grid in the drop-down of a WCellComboBox.
class WDDGridPicker : public WGridPickerCtrl {
public:
    void GPPaintCell(CDC& dc, int cell, const CRect& rect, Framework::Theme::ARGB color) override;
    void GPNCellUnderCursor(int cell) override;
    bool IsCellValid(int cell) override;
    void SetCellCount(int count) { WGridPickerCtrl::SetCellCount(count); }
    bool OnComboKey(UINT key);  // moves the selection; false: the key is not used
    // Returns the selected cell if the user has selected it by a key, otherwise GPCELL_NONE.
    int GetMarkedCell() const { return isMarked ? GetSelectedCell() : GPCELL_NONE; }

    class WCellComboBox* combo = nullptr;
    int pressedItem = GPCELL_NONE;  // its cell; the combo updates it if the items change during a click

protected:
    void PressCell(int cell) override { pressedItem = cellOfPress = cell; }
    void ReleaseCell(int cell) override;

private:
    int cellOfPress = GPCELL_NONE;
    bool isMarked = false;
};
