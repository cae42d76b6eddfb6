#pragma once
// The window class "SysListView32". It handles the selection, the focused row, scrolling, groups, columns and
// keys. Subclasses of the window may paint the list themselves.
#include "platform/comctl/header-window.h"
#include "platform/comctl/list-rules.h"
#include "platform/comctl/list-view.h"
#include "platform/comctl/native-control.h"
#include "platform/comctl/row-marks.h"
#include "platform/comctl/type-ahead.h"

#include <map>
#include <optional>
#include <vector>

namespace TmsControls {

class ListWindow : public NativeControl {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;
    void OnFontChanged() override;

private:
    struct Row {
        std::vector<std::wstring> texts;  // by column
        bool asksForText = false;
        LPARAM data = 0;
        int image = 0, group = 0;
    };
    struct Group {
        int id = 0;
        std::wstring header;
        UINT state = 0;
        CRect rect;             // header and rows, in content coordinates
        std::vector<int> rows;  // rows of this group, in order
        bool Has(UINT bits) const { return (state & bits) != 0; }
    };
    struct Change {
        int row;
        UINT before, after;
    };

    // Rows, columns, groups
    LRESULT HandleRows(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleGeometry(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleGroups(UINT message, WPARAM wParam, LPARAM lParam);
    int InsertRow(const LVITEMW& item);
    BOOL SetRow(const LVITEMW& item);
    BOOL GetRow(LVITEMW& item);
    BOOL DeleteRow(int row);
    void SetCount(int count, bool keepsScroll);
    std::wstring TextOf(int row, int column);
    int InsertColumn(int index, const LVCOLUMNW& column);
    Group* FindGroup(int id);
    void SetGroupState(Group& group, UINT state, UINT mask);
    bool IsRow(int row) const { return row >= 0 && row < Count(); }
    bool IsInCollapsedGroup(int row) const {
        return !places.empty() && places[static_cast<size_t>(row)].x < 0;
    }
    int Count() const { return static_cast<int>(states.size()); }
    bool IsOwnerData() const { return HasStyle(LVS_OWNERDATA); }
    DWORD View() const { return Style() & LVS_TYPEMASK; }

    // States. All rows are changed before any change is reported, so that no handler sees a half-done
    // selection.
    void SetState(int row, UINT state, UINT mask);  // row -1: all
    void SelectOnly(int row);                       // also focuses the row
    void SelectRange(int from, int to, int focus);
    void ChangeState(std::vector<Change>& changes, int row, UINT state);
    void Report(const std::vector<Change>& changes);
    void InvalidateRows(const std::vector<Change>& changes);
    int Next(int after, UINT flags) const;

    // Geometry. The content begins at (0, 0) below the header. `scroll` is the content point in the top left
    // corner of the view.
    void Relayout();  // called after rows, columns, groups, sizes or styles changed
    void PlaceHeader();
    void PlaceRows();
    void UpdateScrollBars();
    void EnsureLayout() {
        if (layoutIsOld) Relayout();
    }
    // In client coordinates. False: there is no such row, it is in a collapsed group, or the layout is not
    // up to date.
    bool RowRect(int row, CRect& rect) const;
    bool PartRect(int row, int part, CRect& rect);
    bool CellRect(int row, int column, int part, CRect& rect);
    CSize ImageSize() const;
    int RowHeight() const;
    CSize CellSize() const;  // not for LVS_REPORT
    ListKind Kind() const { return View() == LVS_REPORT ? ListKind::Rows : ListKind::Pictures; }
    int LineDistance() const { return View() == LVS_REPORT ? RowHeight() : static_cast<int>(CellSize().cy); }
    int StateWidth() const;
    CRect ViewRect() const;  // the client area without the header
    int HitTest(LVHITTESTINFO& info, bool withGroups);
    int RowAt(CPoint point) const;
    int PerLine() const;  // icons side by side; LVS_LIST: icons in a column; LVS_REPORT: 1
    // All rows in the area, and perhaps some around it. Empty if the layout is not up to date.
    std::vector<int> RowsIn(const CRect& area) const;
    int FirstRowOf(const Group& group) const {  // y of its first row, in content coordinates
        return group.rect.top + (group.Has(LVGS_NOHEADER) ? 0 : groupBorders.top);
    }
    void EnsureVisible(int row);
    void ScrollTo(CPoint place);
    void OnScroll(bool isVertical, int code);
    void SendCacheHint();
    std::pair<int, int> ShownRows() const;

    // Input
    LRESULT HandleInput(UINT message, WPARAM wParam, LPARAM lParam);
    bool TakeFocus();  // false: a focus handler has destroyed the window
    void OnPress(CPoint point, bool isSecond);
    void OnRightPress(CPoint point);
    void OnRelease(CPoint point);
    void OnPointer(CPoint point, WPARAM keys);
    LRESULT OnKeyDown(UINT message, WPARAM key, LPARAM lParam);
    void OnChar(wchar_t character);
    int RowByKey(WPARAM key) const;  // -1: the key does not move the focus
    int RowByKeyInGroups(int from, WPARAM key) const;
    void MoveFocus(int row);
    void ToggleCheck(int row);
    void SetHot(int row);

    LRESULT Notify(UINT code, int row = -1, int column = 0, CPoint point = {},
                   const Change* change = nullptr) const;
    template <class Record>
    LRESULT Send(UINT code, Record& record) const {
        record.hdr = {window, static_cast<UINT_PTR>(GetDlgCtrlID(window)), code};
        return SendMessageW(GetParent(window), WM_NOTIFY, record.hdr.idFrom,
                            reinterpret_cast<LPARAM>(&record));
    }

    std::vector<Row> rows;         // empty with LVS_OWNERDATA
    std::vector<uint16_t> states;  // one for each row
    RowMarks marks;
    int hotRow = -1, selectedCount = 0;
    Header* header = nullptr;
    HIMAGELIST images[3] = {};
    // Draws the checkboxes of LVS_EX_CHECKBOXES although there is no state image list.
    bool hasDefaultChecks = false;
    DWORD extendedStyle = 0;
    CSize spacing{-1, -1};
    HCURSOR hotCursor = nullptr;

    std::vector<Group> groups;
    bool showsGroups = false;
    CRect groupBorders;

    bool layoutIsOld = true, isArranging = false;
    int headerHeight = 0;
    CSize content;
    CPoint scroll;
    // Top left corner of each row, in content coordinates. Empty without groups; x -1: the row is in a
    // collapsed group.
    std::vector<CPoint> places;
    std::pair<int, int> hintedRows{0, -1};

    CPoint pressPoint;
    int pressedColumn = 0;
    // Where the top left corner of the pressed row was at the press; nullopt: no row was pressed.
    std::optional<CPoint> pressedPlace;
    bool isPressed = false, isSecondPress = false, selectsAtRelease = false;
    bool isDragReported = false;  // LVN_BEGINDRAG was sent since the last press
    TypeAhead typed;
};

}  // namespace TmsControls
