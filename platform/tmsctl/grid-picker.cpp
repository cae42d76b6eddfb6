/*
 * Draws a scrollable grid of equal cells and turns mouse and key input into hot, pressed and
 * selected cells. Pitch and ColumnCount fix the layout; GetCellRect turns a cell number into a
 * rectangle and GetCellFromPoint does the reverse, so painting, hit testing and scrolling share
 * one geometry. WindowProc hands presses and releases to PressCell and ReleaseCell, which derived
 * classes override. The grid with multiple selection keeps a set of cells beside selectedCell and
 * handles a press earlier, in its message map, which runs inside the call of CWnd::WindowProc.
 */
#include "platform/tmsctl/grid-picker.h"

#include "platform/comctl/list-rules.h"
#include "platform/comctl/looks.h"
#include "platform/comctl/row-marks.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/tracking.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/scroll-target.h"

#include <algorithm>
#include <utility>

WGridPickerCtrl::WGridPickerCtrl() = default;
WGridPickerCtrl::~WGridPickerCtrl() {
    // Destroyed here, while messages sent during the destruction still reach the WindowProc of
    // this class. Overrides in derived classes no longer run at this point.
    if (m_hWnd) DestroyWindow();
}

BOOL WGridPickerCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    // Without CS_DBLCLKS, Windows would send a second WM_LBUTTONDOWN in place of WM_LBUTTONDBLCLK,
    // and GPNDblClk would not be called.
    return CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS, LoadCursorW(nullptr, IDC_ARROW)), L"",
                    style | WS_CHILD, rect, parent, id);
}

void WGridPickerCtrl::InitializeGridPicker(DWORD newStyles) {
    styles = newStyles;
    showsScrollBar = (styles & GPS_SCROLLABLE) != 0;
    UpdateScrollBar();
}
void WGridPickerCtrl::SetAlternateLook(int on) { alternateLook = on != 0; }
void WGridPickerCtrl::SetLogicalGridCellSize(CSize size) { logicalCellSize = size, UpdateScrollBar(); }
void WGridPickerCtrl::SetItemsOverlap(int on) { itemsOverlap = on != 0, UpdateScrollBar(); }
void WGridPickerCtrl::ShowGridLines(int on) {
    if (std::exchange(hasLines, on != 0) == (on != 0)) return;
    UpdateScrollBar();
    Invalidate(FALSE);
}
void WGridPickerCtrl::ShowHilite(int on) { hilite = on != 0; }
void WGridPickerCtrl::SetFlatBorderColor(Framework::Theme::ARGB color) { flatBorderColor = color; }
void WGridPickerCtrl::ShowScrollBar(int show, int redraw) {
    showsScrollBar = show != 0;
    UpdateScrollBar();
    if (redraw) Invalidate(FALSE);
}
void WGridPickerCtrl::SetCellCount(int count) {
    cellCount = std::max(count, 0);
    // A selection beyond the new end is dropped, not moved to the last cell.
    if (selectedCell >= cellCount) selectedCell = GPCELL_NONE;
    UpdateScrollBar();
    Invalidate(FALSE);
}

void WGridPickerCtrl::SetSelectedCell(int cell, int redraw) {
    selectedCell = cell;
    // A negative cell clears the selection but leaves placeWithoutCurrent alone, so that the arrow
    // keys can resume at the cell selected last.
    if (cell >= 0) EnsureVisible(placeWithoutCurrent = cell);
    if (redraw) Invalidate(FALSE);
}

void WGridPickerCtrl::GPNCellUnderCursor(int) {}
void WGridPickerCtrl::GPNDblClk() {}
bool WGridPickerCtrl::GPNBeginDrag() { return false; }
bool WGridPickerCtrl::IsCellValid(int cell) { return cell >= 0 && cell < cellCount; }
void WGridPickerCtrl::GPPaintCell(CDC& dc, int cell, const CRect& rect, Framework::Theme::ARGB color) {
    dc.FillSolidRect(rect, color.ToColorRef());
    PaintCellFrame(dc, cell, rect, cell == selectedCell);
}

// Size and position of the cells. If hasLines is set, a grid line of one pixel separates neighboring cells.
// The cells themselves are then one pixel wider and higher than without grid lines, unless itemsOverlap or
// GPS_GRID is set.

CSize WGridPickerCtrl::Pitch() const {
    const Glazier::IMetrics& metrics = Glazier::Metrics(this);
    const CSize cell(std::max(metrics.ScaleH(logicalCellSize.cx), 1),
                     std::max(metrics.ScaleV(logicalCellSize.cy), 1));
    // With cells of 15 pixels, the pitch is 15 without lines, 16 with overlap (14 pixels of the
    // cell's own 15 are not lost, as the line takes the extra one) and 17 otherwise, where the
    // cell grows to 16.
    const int lines = !hasLines ? 0 : itemsOverlap || (styles & GPS_GRID) ? 1 : 2;
    return cell + CSize(lines, lines);
}

// The grid line to the right of the last column need not fit into the window.
int WGridPickerCtrl::ColumnCount() const {
    CRect client;
    GetClientRect(client);
    // At least one column, even in a window narrower than a cell, because GetCellRect divides by
    // this number. A width of 100 with a pitch of 17 gives 5 columns.
    return std::max<int>(client.Width() / Pitch().cx, 1);
}

CRect WGridPickerCtrl::GetCellRect(int cell, int withBorder) const {
    if (cell < 0) return {};
    CRect client;
    GetClientRect(client);
    if (styles & GPS_SINGLECELL) return client;
    const CSize pitch = Pitch();
    const int line = hasLines ? 1 : 0, columns = ColumnCount();
    // With a pitch of 17 and 5 columns, cell 7 is in column 2 of row 1, so its corner is (34, 17)
    // when not scrolled. With the border it spans x from 34 to 52, without it from 35 to 51. The
    // next cell starts at 51, so neighbors share the line between them.
    const CPoint corner(cell % columns * pitch.cx, cell / columns * pitch.cy - scrollPosition);
    CRect rect(corner, pitch);
    rect.right += line, rect.bottom += line;
    if (!withBorder) rect.DeflateRect(line, line);
    return rect;
}

int WGridPickerCtrl::GetCellFromPoint(CPoint point) const {
    CRect client;
    GetClientRect(client);
    if (!client.PtInRect(point)) return GPCELL_NONE;
    if (styles & GPS_SINGLECELL) return cellCount > 0 ? 0 : GPCELL_NONE;
    const CSize pitch = Pitch();
    const int columns = ColumnCount(), column = point.x / pitch.cx;
    // A grid line counts as part of the cell to its right or below it. With a pitch of 17 and 5
    // columns, the point (40, 20) gives cell 7. The strip to the right of the last column must be
    // excluded below, or it would yield the first cell of the next row.
    const int cell = (point.y + scrollPosition) / pitch.cy * columns + column;
    return column < columns && cell < cellCount ? cell : GPCELL_NONE;
}

// Scrolling

int WGridPickerCtrl::ContentHeight() const {
    // GetCellRect has subtracted scrollPosition, so it is added again to make the height
    // independent of scrolling.
    return cellCount > 0 ? GetCellRect(cellCount - 1, 1).bottom + scrollPosition : 1;
}

void WGridPickerCtrl::UpdateScrollBar() {
    // The setters may be called before the window exists. WM_SIZE calls this function again later.
    if (!m_hWnd) return;
    CRect client;
    GetClientRect(client);
    const int extent = ContentHeight();
    const int last = showsScrollBar ? std::max(extent - client.Height(), 0) : 0;
    // If the content has shrunk or the window has grown, the old position may lie past the end.
    // Content of 500 pixels in a window of 200 allows positions up to 300.
    scrollPosition = std::clamp(scrollPosition, 0, last);
    const SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
                          .nMax = showsScrollBar ? extent - 1 : 0,
                          .nPage = static_cast<UINT>(std::max(client.Height(), 1)),
                          .nPos = scrollPosition};
    ::SetScrollInfo(m_hWnd, SB_VERT, &info, TRUE);
}

void WGridPickerCtrl::ScrollTo(int position) {
    CRect client;
    GetClientRect(client);
    position = std::clamp(position, 0, std::max(ContentHeight() - client.Height(), 0));
    // Without a scroll bar the position stays as it is. An unchanged position causes no
    // repainting.
    if (!showsScrollBar || std::exchange(scrollPosition, position) == position) return;
    ::SetScrollPos(m_hWnd, SB_VERT, scrollPosition, TRUE);
    Invalidate(FALSE);
}

void WGridPickerCtrl::EnsureVisible(int cell) {
    CRect client;
    GetClientRect(client);
    // The rectangle is in client coordinates, so a negative top is the distance by which the cell
    // sticks out above. A bottom of 230 in a window 200 high scrolls on by 30.
    const CRect rect = GetCellRect(cell, 1);
    if (rect.top < 0)
        ScrollTo(scrollPosition + rect.top);
    else if (rect.bottom > client.bottom)
        ScrollTo(scrollPosition + rect.bottom - client.bottom);
}

void WGridPickerCtrl::OnScroll(int code) {
    CRect client;
    GetClientRect(client);
    // A page keeps one row of the former view visible: a window 200 high with rows of 17 moves by
    // 183. In a very low window it still moves by a full row.
    const int line = Pitch().cy, page = std::max(client.Height() - line, line);
    ScrollTo(GetScrollTarget(m_hWnd, SB_VERT, code, scrollPosition, line, page));
}

// Painting

void WGridPickerCtrl::PaintCellFrame(CDC& dc, int cell, const CRect& rect, bool isSelected) {
    // The selected cell gets its frame only with the focus or alwaysActive. Otherwise it is framed
    // like any other cell, that is, thinly and only while it is hot and the grid is enabled.
    const bool shows = isSelected && (alwaysActive || ::GetFocus() == m_hWnd), isEnabled = IsWindowEnabled();
    if (!hilite || (!shows && (cell != hotCell || !isEnabled))) return;
    WGlazier glazier(Glazier::Metrics(this));
    const int line = TmsControls::ScaledLength(m_hWnd, 1), width = shows ? 2 * line : line;
    if (rect.Width() <= 2 * width) return;
    const Glazier::SchemeColor color = !isEnabled ? Glazier::Color_DisabledText
                                       : shows    ? Glazier::Color_Highlight
                                                  : Glazier::Color_Text;
    glazier.FrameRectangle(&dc, rect, width, Glazier::SchemeColorAt(color));
    if (!shows) return;
    // Separates the frame from the cell by a line in the background color, because the cell may have the
    // color of the frame.
    CRect inside = rect;
    inside.DeflateRect(width, width);
    glazier.FrameRectangle(&dc, inside, line, Glazier::SchemeColorAt(Glazier::Color_Field));
}

void WGridPickerCtrl::Paint(CDC& dc, const CRect& dirty) {
    CRect client;
    GetClientRect(client);
    const bool isFlat = flatBorderColor.alpha != 0;
    // The whole client area gets the color of the lines first. The cells are painted over it
    // without their borders, and what remains between them is the grid.
    dc.FillSolidRect(client, isFlat ? flatBorderColor.ToColorRef()
                                    : TmsControls::SchemeColorRef(Glazier::Color_LightBorder));
    const Framework::Theme::ARGB field = Glazier::SchemeColorAt(Glazier::Color_Field);
    // Painting starts at the first cell of the topmost dirty row. With a pitch of 17, 5 columns, a
    // scroll position of 100 and a dirty top of 40, this is row 8 and cell 40.
    const int columns = ColumnCount(), first = (dirty.top + scrollPosition) / Pitch().cy * columns;
    for (int cell = std::max(first, 0); cell < cellCount; ++cell) {
        const CRect rect = GetCellRect(cell, 0);
        // Cell numbers grow from top to bottom, so no later cell can reach into the dirty area.
        if (rect.top >= dirty.bottom) break;
        if (!CRect(rect & dirty).IsRectEmpty()) GPPaintCell(dc, cell, rect, field);
    }
    TmsControls::PaintFocusRing(m_hWnd, dc);
}

// Input

void WGridPickerCtrl::SetHotCell(int cell) {
    if (cell == hotCell) return;
    // Both the cell that loses the hot frame and the one that gets it are repainted. The exchange
    // runs first, so GetCurrentCell already returns the new cell when GPNCellUnderCursor is
    // called.
    for (const int each : {std::exchange(hotCell, cell), cell})
        if (each >= 0) InvalidateRect(GetCellRect(each, 1), FALSE);
    GPNCellUnderCursor(cell);
}

void WGridPickerCtrl::PressCell(int cell) {
    // For an invalid cell, pressedCell keeps the GPCELL_NONE set by WM_LBUTTONDOWN, so neither a
    // capture nor a double click follows.
    if (!IsCellValid(cell)) return;
    pressedCell = cell;
    SetSelectedCell(cell, 1);
}

int WGridPickerCtrl::CellByKey(int from, UINT key) {
    const int columns = ColumnCount(), last = cellCount - 1;
    if (last < 0) return GPCELL_NONE;
    // A step out of the grid stays where it was: with 12 cells in 5 columns, Down from cell 8
    // would lead to 13 and returns 8.
    const auto to = [&](int cell) { return cell < 0 || cell > last ? from : cell; };
    // Without a selected cell, Right and Down lead to the cell that was selected last, Left and Up to the one
    // before it.
    if (from < 0 && key >= VK_LEFT && key <= VK_DOWN) {
        const bool isBackward = key == VK_LEFT || key == VK_UP;
        const int start = TmsControls::RowMarks{.placeWithoutCurrent = placeWithoutCurrent}.Start(isBackward);
        // The loop below searches backward only and stops at cell 0 without testing it, so the
        // caller must check the result with IsCellValid.
        int cell = std::clamp(start + (isBackward ? -1 : 1), 0, last);
        while (cell > 0 && !IsCellValid(cell)) --cell;
        return cell;
    }
    switch (key) {
        case VK_LEFT:
            return to(from - 1);
        case VK_RIGHT:
            return to(from + 1);
        case VK_UP:
            return to(from - columns);
        case VK_DOWN:
            return to(from + columns);
        case VK_HOME:
            return 0;
        case VK_END:
            return last;
        default:
            return GPCELL_NONE;
    }
}

LRESULT WGridPickerCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    const Alive alive(this);
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS | Keys_Arrows | Keys_Paging;
        case WM_ERASEBKGND:
            // Paint fills the whole client area itself, so erasing it before would only cause
            // flicker.
            return 1;
        case WM_PAINT: {
            CPaintDC dc(this);
            Paint(dc, dc.m_ps.rcPaint);
            return 0;
        }
        case WM_SIZE:
            // The width decides the number of columns and thereby the height of the content.
            UpdateScrollBar();
            Invalidate(FALSE);
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
        case WM_ENABLE:
            Invalidate(FALSE);
            break;
        case WM_VSCROLL:
            OnScroll(LOWORD(wParam));
            return 0;
        case WM_MOUSEWHEEL: {
            // Without a scroll bar the wheel is left to the default processing, which passes it on
            // to the parent window.
            if (!showsScrollBar) break;
            ScrollTo(scrollPosition -
                     TmsWindows::CountWheelSteps(wheelRemainder, GET_WHEEL_DELTA_WPARAM(wParam),
                                                 WheelStep(TmsControls::ListKind::Picker, Pitch().cy)));
            return 0;
        }
        case WM_LBUTTONDOWN: {
            if (::GetFocus() != m_hWnd && !(GetExStyle() & WS_EX_NOACTIVATE)) SetFocus();
            // SetFocus runs focus handlers at once, and one of them may have deleted this object.
            if (!alive) return 0;
            // Must be reset before the call of CWnd::WindowProc, because
            // WMultiSelectGrid::OnLButtonDown runs inside that call and sets pressedCell. A later
            // reset would lose its cell.
            pressedCell = GPCELL_NONE;
            pressPoint = point;
            const LRESULT result = CWnd::WindowProc(message, wParam, lParam);
            if (!alive || !m_hWnd) return result;
            PressCell(GetCellFromPoint(point));
            isPressed = pressedCell != GPCELL_NONE;
            if (isPressed) SetCapture();  // a drag must also begin if the pointer has left the window
            return result;
        }
        case WM_LBUTTONDBLCLK: {
            // Saved first, because the nested WM_LBUTTONDOWN overwrites pressedCell. Two quick
            // presses on different cells are no double click.
            const int former = pressedCell;
            // The second press of a double click is handled like any other press, because it may also toggle
            // a cell or begin a drag.
            WindowProc(WM_LBUTTONDOWN, wParam, lParam);
            if (alive && former != GPCELL_NONE && pressedCell == former) GPNDblClk();
            return 0;
        }
        case WM_LBUTTONUP:
            // The flag is cleared before ReleaseCapture, which sends WM_CAPTURECHANGED to this
            // window before it returns.
            if (std::exchange(isPressed, false)) ReleaseCapture();
            if (alive) ReleaseCell(GetCellFromPoint(point));
            return 0;
        case WM_CAPTURECHANGED:
            isPressed = false;
            break;
        case WM_MOUSEMOVE: {
            if (isPressed && (wParam & MK_LBUTTON) && (styles & GPS_REPORTDRAGS) &&
                Glazier::IsDrag(pressPoint, point)) {
                // Cleared so that a release after the drag selects nothing and the next press
                // cannot count as a double click. ReleaseCapture then resets isPressed through
                // WM_CAPTURECHANGED, so one press starts only one drag.
                pressedCell = GPCELL_NONE;
                ReleaseCapture();
                if (alive) GPNBeginDrag();
                return 0;
            }
            TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = m_hWnd};
            TrackMouseEvent(&request);
            SetHotCell(GetCellFromPoint(point));
            break;
        }
        case WM_MOUSELEAVE:
            SetHotCell(GPCELL_NONE);
            break;
        default:
            break;
    }
    return alive ? CWnd::WindowProc(message, wParam, lParam) : 0;
}

// Several cells

const AFX_MSGMAP* WMultiSelectGrid::GetMessageMap() const {
    static const AFX_MSGMAP map(WGridPickerCtrl::GetMessageMap(),
                                {On<WM_LBUTTONDOWN, &WMultiSelectGrid::OnLButtonDown>(),
                                 On<WM_KEYDOWN, &WMultiSelectGrid::OnKeyDown>()});
    return &map;
}

void WMultiSelectGrid::SetNumberOfCells(int count) {
    // Removes the cells that no longer exist without calling SelectedCellsChanged, as this is not
    // a change by the user.
    std::erase_if(selectedCells, [&](int cell) { return cell >= count; });
    SetCellCount(count);
}

void WMultiSelectGrid::RemoveMultipleSelection() {
    selectedCells.clear();
    anchorCell = GPCELL_NONE;
    Invalidate(FALSE);
}

void WMultiSelectGrid::AddSelectedCellIndex(int cell) { selectedCells.insert(cell); }
void WMultiSelectGrid::SelectedCellsChanged() {}

void WMultiSelectGrid::OnLButtonDown(UINT flags, CPoint point) {
    const int cell = GetCellFromPoint(point);
    if (!IsCellValid(cell)) return;
    pressedCell = cell;
    // If cells 2 to 4 are selected, a plain press on 3 leaves them selected for now, while a press
    // on 7 selects 7 at once.
    selectsAtRelease =
        !(flags & (MK_CONTROL | MK_SHIFT)) && selectedCells.size() > 1 && selectedCells.contains(cell);
    if (!selectsAtRelease) SelectTo(cell, (flags & MK_CONTROL) != 0, (flags & MK_SHIFT) != 0);
}

void WMultiSelectGrid::ReleaseCell(int) {
    // A drag has set pressedCell to GPCELL_NONE, and the selection then stays as it was.
    if (std::exchange(selectsAtRelease, false) && pressedCell != GPCELL_NONE)
        SelectTo(pressedCell, false, false);
}

void WMultiSelectGrid::OnKeyDown(UINT key, UINT, UINT) {
    // At an edge CellByKey returns the selected cell itself, and the key is used up without
    // effect. Only GPCELL_NONE passes it on to Default.
    const int cell = CellByKey(selectedCell, key);
    if (cell != GPCELL_NONE && cell != selectedCell && IsCellValid(cell))
        SelectTo(cell, false, GetKeyState(VK_SHIFT) < 0);
    else if (cell == GPCELL_NONE)
        Default();
}

void WMultiSelectGrid::SelectTo(int cell, bool toggles, bool extends) {
    if (!multiCell) toggles = extends = false;
    // Without an anchor, Shift extends the selection from the selected cell.
    if (anchorCell == GPCELL_NONE) anchorCell = selectedCell;
    // A cell that the program has selected is only in selectedCell.
    if (toggles && selectedCells.empty() && selectedCell >= 0) selectedCells.insert(selectedCell);
    // Copied after the insertion above. Otherwise Ctrl on a cell that only selectedCell held would
    // lead from an empty set to an empty set, and the change would not be reported.
    const std::set<int> former = selectedCells;
    if (toggles && selectedCells.contains(cell)) {
        selectedCells.erase(cell);
    } else {
        if (!toggles) selectedCells.clear();
        const int from = extends && anchorCell != GPCELL_NONE ? anchorCell : cell;
        // With the anchor at 3, Shift on cell 6 selects 3 to 6, and Shift on cell 1 after that
        // selects 1 to 3, as the anchor stays. With Ctrl as well, the range is added to the
        // selection.
        for (int each = std::min(from, cell); each <= std::max(from, cell); ++each)
            if (IsCellValid(each)) AddSelectedCellIndex(each);
    }
    if (!extends) anchorCell = cell;
    // When no cell is selected any more, selectedCell must be reset, too. Otherwise its cell would still look
    // selected, and a click with Ctrl on another cell would select both.
    SetSelectedCell(selectedCells.empty() ? GPCELL_NONE : cell, 1);
    // Comes last, so that an override finds selectedCell and selectedCells already updated.
    if (selectedCells != former) SelectedCellsChanged();
}

void WMultiSelectGrid::GPPaintCell(CDC& dc, int cell, const CRect& rect, Framework::Theme::ARGB) {
    // An empty set means that at most one cell is selected, and then selectedCell alone tells
    // which.
    const bool isSelected = selectedCells.empty() ? cell == selectedCell : selectedCells.contains(cell);
    PaintCellFrame(dc, cell, rect, isSelected);
}
