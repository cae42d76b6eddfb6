#pragma once
// A combo that shows one cell of a grid and drops the grid down.

#include "platform/comctl/drop-down-watch.h"
#include "platform/mfc/buttons.h"
#include "platform/tmsctl/grid-picker.h"
#include "platform/tmsctl/plug-ins.h"

#include <memory>

inline constexpr DWORD CCBS_BASE = 0x120C2;
inline constexpr DWORD CCBS_OTHERBUTTON = 0x20000;
inline constexpr DWORD CCBS_FLAT = 0x100000;
inline constexpr DWORD CCBS_EYEDROPPER = 0x800000;

inline constexpr int CCBCELL_NONE = -5;

class WCellComboBox;

class WCCBDropDown : public CWnd {
public:
    explicit WCCBDropDown(WCellComboBox& combo);
    ~WCCBDropDown() override;

    WDDGridPicker* GetGridPicker() const { return grid.get(); }  // null while closed
    int GetCellForReturn() const;  // the cell that Return selects; to be called only while the grid is open
    int GetFormerCell() const { return formerCell; }  // the cell that was selected before any preview

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    friend class WCellComboBox;

    bool Open();
    void Close();
    LRESULT OnToolTip(WPARAM request, LPARAM query);

    WCellComboBox& combo;
    std::unique_ptr<WDDGridPicker> grid;
    CButton other, eyedropper;
    TmsControls::DropDownWatch watch;
    CPoint pointerBefore;           // where the pointer was when the drop-down opened
    int formerCell = CCBCELL_NONE;  // see GetFormerCell
};

class WCellComboBox : public CWnd, public WWndPlugInClient {
public:
    WCellComboBox();
    ~WCellComboBox() override;

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void SetStyle(DWORD styles);
    void SetCornerArrowStyle(int style);
    void SetCellCount(int count);
    int GetCellCount() const { return cellCount; }
    void SetCurSel(int cell);  // CCBCELL_NONE: none
    int GetCurSel() const { return currentCell; }
    void SetDroppedWidth(int columns);
    void SetDroppedHeight(int rows);
    int GetDroppedWidth() const { return droppedColumns; }
    void SetLogicalCellSize(int cx, int cy);  // in pixels at 96 dpi
    CRect ControlRectFromCellRect(const CRect& cell) const;
    void SetOtherButtonText(const TmsStringT<wchar_t>& text);
    WCCBDropDown* GetDropDown() const { return dropDown.get(); }

    virtual void PaintCellBorder(CDC& dc, const CRect& rect);
    virtual void PaintSelection(CDC& dc, const CRect& rect);
    virtual void PaintDisabledState(CDC& dc, const CRect& rect);
    virtual void PaintAmbiguousState(CDC& dc, const CRect& rect);
    // `state`: 0 normal, 1 hot, 2 selected.
    virtual void PaintCell(CDC& dc, int cell, const CRect& rect, int state, Framework::Theme::ARGB color);
    virtual int GetHotCell();
    virtual void OnCCBNSelEndOk();
    virtual void OnOk();
    virtual void OnCancel();
    virtual void OnCCBNOtherButton();
    virtual void OnCCBNEyedropper();
    virtual void OnCCBNCloseUp();
    virtual void OnCCBNDropDown();
    virtual void OnCCBNCellHot(int cell);  // -1: no cell is hot
    virtual void OnCCBNSetFocus();
    virtual void OnCCBNKillFocus();
    virtual WDDGridPicker* InstantiateGridPicker();
    virtual bool GetCellTooltip(int cell, TmsStringT<wchar_t>& text);
    virtual int HitTest(CPoint point);

    void CloseDropDown();
    void ChooseCell(int cell);  // selects the cell that the user has chosen, and closes the drop-down

    // These functions are for programs. The library itself calls only HiliteCurrentSelection.
    virtual void PaintFixedCell(CDC& dc, int cell, const CRect& rect);
    virtual void PaintOtherCell(CDC&, const CRect&, int) {}
    virtual void HiliteCurrentSelection();
    virtual void DrawCellFocusRect(CDC& dc, const CRect& rect);
    virtual void OnCCBNCellDeleted(int) {}
    virtual TmsStringT<wchar_t> GetSelectionText() { return {}; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    DWORD styles = CCBS_BASE;
    int cornerArrowStyle = 0;
    int cellCount = 0, currentCell = CCBCELL_NONE;
    int droppedColumns = 1, droppedRows = 1;
    CSize logicalCellSize{16, 16};
    TmsStringT<wchar_t> otherButtonText;
    std::unique_ptr<WCCBDropDown> dropDown;

private:
    friend class WCCBDropDown;

    bool IsOpen() const { return dropDown->m_hWnd != nullptr; }
    void OpenDropDown();
    // Closes the drop-down, and selects the cell if it is valid and differs from GetFormerCell.
    void EndDropDown(int cell);
    CRect FaceRect() const;  // the area in which the selected cell is painted
    void Paint(CDC& dc);
    bool OnKeyDown(UINT key);

    bool isHot = false;
};
