// A list of rows with columns and groups, or a grid of cells, over an item model.
#include "platform/comctl/drag-watch.h"
#include "platform/comctl/list-rules.h"
#include "platform/elements/element-window.h"
#include "platform/elements/list-rows.h"
#include "platform/elements/pixels.h"
#include "platform/elements/scroll-axis.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/services.h"
#include "platform/utils/keyboard.h"

#include "include/core/SkCanvas.h"

#include <algorithm>
#include <map>

namespace Framework::UI {
namespace {

using namespace Elements;
using Str = TmsStringT<wchar_t>;
using ListRecords = Records<IPlatformListBoxControl>;
using Index = ITmsItemModel::Index;

// Shows the rows of an item model in a window, either as a list with columns and collapsible
// groups or as a grid of cells, and turns pointer and key input into selection, scrolling and
// events for the owner. Geometry is computed on demand from the cell size, the column widths and
// the two scroll positions, so painting and hit testing share the same formulas. Changes to looks
// or model go through Relayout, which sets the scroll ranges. The selection is kept as item keys,
// whereas `marks` and `hotRow` are row numbers and must be adjusted whenever rows change. Handlers
// may destroy the window, so code checks an Alive object before it touches members again.
class ListWindow : public ElementWindow {
public:
    // The base class is initialized before the members, so `given` can still be dereferenced for
    // it and is moved into `records` only afterwards.
    ListWindow(std::shared_ptr<const ListRecords> given, bool isGrid)
        : ElementWindow({given, &given->requests.common, &given->events.common, &given->events.element},
                        ControlModifier::List),
          records(std::move(given)),
          isGrid(isGrid),
          rows(!isGrid) {}
    // The model is shared and may live longer than the window, and its reset handlers capture
    // `this`, so they have to be removed here.
    ~ListWindow() override { DisconnectModel(); }

    // Model and looks
    void SetModel(std::shared_ptr<ITmsItemModel> model) {
        // The former model must lose its handlers while `rows` still refers to it.
        DisconnectModel();
        if (model) {
            model->SetBeginResetHandler([this] { OnBeginReset(); });
            model->SetEndResetHandler([this] { OnEndReset(); });
        }
        // Exchanging the model is treated as a reset: selection, marks and rows of the former
        // model are dropped first, and the new rows are read and laid out after the exchange. A
        // null model takes the same path, just without handlers.
        OnBeginReset();
        rows.SetModel(std::move(model));
        OnEndReset();
    }
    // A column whose caption stays the same at its position keeps its width, including one dragged
    // by the user. After a change from "Name", "Size" to "Name", "Date", the first column keeps
    // its width and the second starts again with -1.
    void SetColumns(const std::vector<Str>& captions) {
        columns.resize(captions.size());
        for (size_t i = 0; i < captions.size(); ++i)
            if (columns[i].caption != captions[i]) columns[i] = {.caption = captions[i]};
        Relayout();
    }
    void SetColumnWidth(int column, int width) {
        if (column < 0 || column >= static_cast<int>(columns.size())) return;
        Column& fitted = columns[static_cast<size_t>(column)];
        // A width dragged by the user wins over the given one. It is scaled here, so a dragged
        // width of 100 becomes 150 pixels at 144 dpi.
        fitted.width = fitted.draggedWidth ? Metrics().ScaleH(fitted.draggedWidth) : width;
        Relayout();
    }
    void SetHeaderVisible(bool visible) { showsHeader = visible, Relayout(); }
    void SetCollapsible(bool collapsible) { groupsCollapse = collapsible, Invalidate(FALSE); }
    void SetIconSize(CSize size) { iconSize = size, Relayout(); }
    void SetItemSpacing(CSize size) { spacing = size, Relayout(); }
    void SetCueText(const Str& text) { cueText = text, Invalidate(FALSE); }
    void SetUseNativeSelection(bool use) { showsSelection = use, Invalidate(FALSE); }
    // Leaves the present selection as it is. The flag is read at the next selection.
    void SetMultiple(bool multiple) { isMultiple = multiple; }
    // Ignores the color from SetBackground. An enabled list has the background of text fields.
    SkColor GetBackground() const override {
        return Glazier::SchemeColorAt(IsWindowEnabled() ? Glazier::Color_Field : Glazier::Color_Base)
            .ToSkColor();
    }
    // During a reset only stores the state, because the rows are read when the reset ends.
    void SetGroupExpanded(const TmsItemIndex& group, bool expanded) {
        if (!rows.SetCollapsed(group, !expanded) || isResetting) return;
        const int header = rows.Find(group), former = rows.GetCount();
        // Has to be noted before the marks are adjusted, because collapsing can remove the current
        // row. FocusRow then knows that the list has been used and does not offer the first row.
        hadCurrentRow |= marks.current >= 0;
        rows.Reload();
        // Positive after expanding, negative after collapsing. If a group of 5 items at row 3 is
        // collapsed, this is -5, and 5 rows from row 4 on are reported to the marks as erased.
        const int addedRows = rows.GetCount() - former;
        addedRows > 0 ? marks.OnInserted(header + 1, addedRows) : marks.OnErased(header + 1, -addedRows);
        // The keys go on from a selected row that is visible again.
        for (int row = header + 1; marks.current < 0 && row <= header + addedRows; ++row)
            if (IsSelected(row)) SetCurrentAndAnchor(row);
        if (hotRow > header) hotRow = -1;  // another row is under the pointer now
        Relayout();
    }
    void InvalidateLeaf(int leaf) {
        if (const int row = rows.FindLeaf(leaf); row >= 0) InvalidateRect(RowRect(row), FALSE);
    }

    // Geometry
    CRect GetItemRect(const TmsItemIndex& index, int column) const {
        // Other methods work with row numbers, whereas the owner passes model indexes. An item
        // without a row, such as one in a collapsed group, yields an empty rectangle.
        const int row = rows.Find(index);
        return row < 0 ? CRect() : CellRect(row, column);
    }
    CRect GetRowsRect() const {
        CRect rect = ClientRect();
        rect.top = HeaderHeight();
        return rect;
    }
    CSize Measure(CSize preferred, int count) const {
        const CSize cell = CellSize();
        // The caller's `count` lacks the headers of groups, and includes the items of collapsed groups.
        if (rows.HasGroups()) count = rows.GetCount();
        const int bar = horizontal.GetLast() > 0 ? GetSystemMetrics(SM_CYHSCROLL) : 0;
        if (!isGrid) return {preferred.cx, HeaderHeight() + count * cell.cy + bar};
        // At least one cell per line, even if the preferred width is smaller than a cell. The line
        // count below is rounded up: 10 items with 4 per line give (10 + 3) / 4 = 3 lines.
        const int perLine = std::max<int>(preferred.cx / cell.cx, 1);
        return {preferred.cx, (count + perLine - 1) / perLine * cell.cy};
    }
    void SetSpacingIsDistance(bool isDistance) { spacingIsDistance = isDistance, Relayout(); }
    int GetExtraWidth() const { return vertical.GetLast() > 0 ? BarWidth() : 0; }
    TmsItemIndex HitTest(CPoint point) const { return IndexOf(RowAt(point)); }

    // Selection
    TmsItemIndex GetHot() const { return IndexOf(hotRow); }
    TmsItemIndex GetCurrent() const { return IndexOf(marks.current); }
    // Translates the marks from row numbers, which include group headers, to leaf numbers, which
    // do not. A mark without a row, or on a group header, becomes -1. SetMarks is the way back.
    TmsControls::RowMarks GetMarks() {
        const auto leafOf = [this](int row) {
            return row < 0 || row >= rows.GetCount() || rows.IsGroup(row) ? -1 : rows.LeafOf(rows.At(row));
        };
        // A place between rows has no leaf of its own, so it is expressed as the leaf before it
        // plus one. With no item before it, leafOf yields -1 and the place becomes 0.
        const int before = leafOf(NextRow(marks.placeWithoutCurrent, -1));
        return {leafOf(marks.current), before + 1, leafOf(marks.anchor), leafOf(marks.pressed)};
    }
    // Takes leaf numbers as GetMarks returns them. Without groups, a leaf number is also the row
    // number and only needs a check against the row count. With groups, the row has to be looked
    // up, and a leaf that has no row becomes -1.
    void SetMarks(const TmsControls::RowMarks& leaves) {
        const bool hasGroups = rows.HasGroups();
        const auto rowOf = [&](int leaf) {
            return leaf < 0 ? -1 : hasGroups ? rows.FindLeaf(leaf) : leaf < rows.GetCount() ? leaf : -1;
        };
        marks = {rowOf(leaves.current), 0, rowOf(leaves.anchor), rowOf(leaves.pressed)};
        marks.placeWithoutCurrent = hasGroups ? 0 : std::min(leaves.placeWithoutCurrent, rows.GetCount());
        // With groups, moves the place behind each item whose leaf number is below the wanted one,
        // and stops at the first that is not. With a header in row 0 and leaves 0, 1 and 2 in rows
        // 1 to 3, place 2 ends up as row 3.
        for (int row = NextRow(-1, 1);
             hasGroups && row >= 0 && rows.LeafOf(rows.At(row)) < leaves.placeWithoutCurrent;
             row = NextRow(row, 1))
            marks.placeWithoutCurrent = row + 1;
        Invalidate(FALSE);
    }
    // Returns the selected items in the order of the rows, including items of collapsed groups.
    std::vector<TmsItemIndex> GetSelected() const {
        // The selection set is sorted by pointer and row, which says nothing about the order on
        // the screen. The map sorts the items again by leaf number.
        std::map<int, TmsItemIndex> ordered;
        for (const auto& [pointer, row] : selected) {
            const auto index = std::make_shared<TmsItemIndex>(row, pointer);
            ordered.emplace(rows.LeafOf(index), *index);
        }
        std::vector<TmsItemIndex> items;
        for (const auto& [leaf, index] : ordered) items.push_back(index);
        return items;
    }
    // The current row and the anchor remain, so the keys go on from the same place. No selection
    // event is sent, as the owner itself made the change.
    void ClearSelection() { selected.clear(), Invalidate(FALSE); }
    // For the owner: sends no event, unlike SelectByUser. An item in a collapsed group is selected
    // as well, but cannot become the current row until it is visible, which SetGroupExpanded takes
    // care of.
    void Select(const TmsItemIndex& index) {
        if (!index.IsValid()) return;
        if (!isMultiple) selected.clear();
        selected.insert(KeyOf(index));
        if (const int row = rows.Find(index); row >= 0) SetCurrentAndAnchor(row);
        Invalidate(FALSE);
    }
    void SetCurrent(const TmsItemIndex& index) {
        marks.SetCurrent(rows.Find(index));
        Invalidate(FALSE);
    }
    // Scrolls vertically to the row and, if `column` is not negative, also horizontally to its
    // cell.
    void EnsureVisible(const TmsItemIndex& index, int column) {
        const int row = rows.Find(index);
        if (row < 0) return;
        EnsureRowVisible(row);
        if (column < 0) return;
        const CRect cell = CellRect(row, column);
        const int beyond = std::max<int>(cell.right - ClientRect().right, 0);
        // The limit `cell.left` keeps the start of a wide cell in view. In a client area of 300
        // pixels, a cell from 50 to 400 is moved by 50, not by 100. For a cell that begins left of
        // the view, `cell.left` is negative and the list scrolls back.
        horizontal.MoveTo(horizontal.GetPosition() + std::min<int>(beyond, cell.left));
    }
    // Group headers do not count, so the first item below a header is the first item of the list.
    // In a list without rows and without a current row, both ends are reported as reached.
    bool IsAtEnd(bool last) const {
        return marks.current == NextRow(last ? rows.GetCount() : -1, last ? -1 : 1);
    }

protected:
    void PaintElement(SkCanvas& canvas, const CRect& dirty) override {
        // Painting calls handlers of the owner. If one of them destroys the window, the members
        // below no longer exist.
        const Alive alive(this);
        // The pointer is held only while painting, and Metrics() looks the metrics up anew at
        // other times. It is set before KeepSelectedRowVisible, which already computes row
        // heights.
        metricsOfPaint = &Glazier::Metrics(m_hWnd);
        // May change the scroll position, so it has to run before the first row is placed.
        KeepSelectedRowVisible();
        PaintContents(canvas, dirty);
        if (!alive) return;
        metricsOfPaint = nullptr;
        picture.reset();
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // Stores where the pointer is when the window appears. A WM_MOUSEMOVE that follows without
        // a real movement then leaves the row under the pointer cold.
        if (message == WM_SHOWWINDOW && wParam) GetCursorPos(&lastPointer);
        return ElementWindow::WindowProc(message, wParam, lParam);
    }
    void OnSized(CSize size) override {
        const Alive alive(this);
        // The scroll ranges must fit the new size before a postponed EnsureRowVisible can move to
        // its row.
        Relayout();
        if (alive && rowToShow >= 0) EnsureRowVisible(rowToShow);
        if (alive) ElementWindow::OnSized(size);
    }
    bool TakesFocusOnPress() const override { return true; }
    bool OnPressed(const MouseEvent& event, bool isSecond) override;
    bool OnReleased(const MouseEvent& event) override;
    bool OnMoved(const MouseEvent& event) override {
        // Without a pressed button there can be no drag. This ends one whose release did not
        // arrive here.
        if (!event.buttonState) EndColumnDrag();
        // Comes before the cursor is chosen, and the cursor stays that of a drag even where the
        // pointer has left the edge.
        if (draggedColumn >= 0) DragColumnTo(event.x);
        if (draggedColumn >= 0 || HeaderEdgeAt({event.x, event.y}) >= 0)
            ::SetCursor(LoadCursorW(nullptr, IDC_SIZEWE));
        CPoint screen(event.x, event.y);
        ClientToScreen(&screen);
        if (std::exchange(lastPointer, screen) != screen) SetHot(RowAt({event.x, event.y}));
        return false;
    }
    void OnPointerLeft() override { SetHot(-1); }
    bool OnWheel(const MouseEvent& event) override {
        const Alive alive(this);
        if (ElementWindow::OnWheel(event) || !alive) return true;
        // Horizontal movement is done first and remembered, so that a wheel event with both
        // directions moves both axes. The event counts as unused only if neither axis has moved.
        const bool isScrolledHorizontally = horizontal.MoveByWheel(-event.wheelX);
        const int step = TmsControls::WheelStep(Kind(), CellSize().cy);
        if (!vertical.MoveByWheel(event.wheelY, step) && !isScrolledHorizontally) return false;
        OnRowsScrolled();
        // The rows have moved under a resting pointer. OnMoved would not notice this, because it
        // ignores messages without a movement.
        if (alive) SetHot(RowAt({event.x, event.y}));
        return true;
    }
    void OnScrolled(ScrollbarOrientation orientation, int code, int) override {
        if ((orientation == ScrollbarOrientation::Vertical ? vertical : horizontal).MoveBy(code))
            OnRowsScrolled();
    }
    void OnTooltipDue(CPoint screen) override {
        CPoint point = screen;
        ScreenToClient(&point);
        const int row = RowAt(point);
        if (row >= 0)
            CallHandler(records->events.onItemTooltip, IndexOf(row), ColumnAt(point), screen);
        else
            ElementWindow::OnTooltipDue(screen);
    }
    CPoint GetMenuPlace() const override {  // below the current row
        // Without a current row, the empty rectangle leads to the left end directly below the
        // header. A row scrolled out of view is brought to the nearest border: a row bottom of 500
        // becomes 300 in a client area 300 high.
        const CRect client = ClientRect(), row = marks.current < 0 ? CRect() : RowRect(marks.current);
        return {std::clamp<int>(row.left, 0, client.right),
                std::clamp<int>(row.bottom, HeaderHeight(), std::max<int>(client.bottom, HeaderHeight()))};
    }
    int KeysUsed() const override {
        const int moving = Keys_Arrows | Keys_Paging;
        return Kind() == TmsControls::ListKind::Picker ? moving
                                                       : Keys_OfRows | (isMultiple ? Keys_SelectAll : 0);
    }
    bool OnKey(const KeyEvent& event) override;

private:
    // A column with a width of at least 0 counts towards horizontal scrolling. One with -1 adapts
    // to the window instead.
    struct Column {
        Str caption;
        int width = -1;        // -1: all columns with -1 share the remaining width equally
        int draggedWidth = 0;  // set by the user, overrides SetColumnWidth; in pixels at 96 dpi
    };
    using Key = std::pair<void*, int>;
    // Identifies an item independently of its row on the screen, so a selected item stays selected
    // while its group is collapsed. The pointer belongs to the model, so keys are not valid beyond
    // a reset.
    static Key KeyOf(const TmsItemIndex& index) { return {index.GetInternalPointer(), index.GetRow()}; }

    // Both handlers capture this window. Without this step, the next reset of the model would call
    // into a window that is gone or shows another model.
    void DisconnectModel() {
        if (!rows.GetModel()) return;
        rows.GetModel()->SetBeginResetHandler({});
        rows.GetModel()->SetEndResetHandler({});
    }
    // Called by the model before it changes, and by SetModel. Everything that refers to rows or to
    // internal pointers of the model is dropped here, because it may mean nothing or something
    // else afterwards.
    void OnBeginReset() {
        selected.clear();
        // Must come before `marks` is emptied, otherwise the use of the list so far would be
        // forgotten.
        hadCurrentRow |= marks.current >= 0;
        marks = {};
        hotRow = -1;
        isResetting = isRearranged = true;
        rows.Clear();
    }
    void OnEndReset() {
        // Cleared before the rows are read again, so that SetGroupExpanded works on the rows at
        // once from now on.
        isResetting = false;
        rows.Reload();
        Relayout();
    }
    // Brings the scroll ranges in line with rows, columns and size, and requests painting. It does
    // nothing before the window exists, so the setters can be called earlier.
    void Relayout() {
        if (!m_hWnd) return;
        const int line = CellSize().cy;
        // Another row height moves the rows just as a reset does, so the next paint checks whether
        // the selected row must be scrolled into view again.
        isRearranged |= std::exchange(lineOfLayout, line) != line;
        vertical.SetLine(TmsControls::ScrollLine(Kind(), line));
        CRect windowRect;  // including the room of the scroll bars
        // The outer size does not depend on which scroll bars are shown at the moment. With the
        // client size, the result would change with the bars it is meant to decide on.
        GetWindowRect(windowRect);
        int width = windowRect.Width(), page = windowRect.Height() - HeaderHeight();
        // Takes off the vertical bar at most once, as the first condition holds only while the
        // width is still the full one.
        const auto reserveVerticalBar = [&] {
            if (width == windowRect.Width() && ContentHeight(width) > page) width -= BarWidth();
        };
        const int columnsWidth = ColumnsWidth();
        reserveVerticalBar();
        // The horizontal bar takes height, which may make the vertical bar necessary after all. In
        // a window of 300 by 200 without a header, content of 320 by 190 fits in height at first.
        // A bar of 17 pixels leaves 183, so the second call reserves the vertical bar, too.
        if (columnsWidth > width) page -= GetSystemMetrics(SM_CYHSCROLL), reserveVerticalBar();
        const Alive alive(this);
        // Setting a range can have effects outside this method, so the window is checked for life
        // before the next step.
        vertical.SetRange(ContentHeight(width), page);
        if (alive) horizontal.SetRange(columnsWidth, width);
        if (alive) Invalidate(FALSE);
    }
    static int BarWidth() { return GetSystemMetrics(SM_CXVSCROLL); }

    const Glazier::IMetrics& Metrics() const {
        return metricsOfPaint ? *metricsOfPaint : Glazier::Metrics(m_hWnd);
    }
    TmsControls::ListKind Kind() const {
        using TmsControls::ListKind;
        return !isGrid ? ListKind::Rows : spacingIsDistance ? ListKind::Pictures : ListKind::Picker;
    }
    int HeaderHeight() const { return !isGrid && showsHeader && !columns.empty() ? Metrics().ScaleV(24) : 0; }
    // The height of a line and, in a grid, the width of a cell, including the gap behind it. A
    // list gives 0 as width, because its rows span the window. Heights and grid widths are at
    // least 1, since other methods divide by them.
    CSize CellSize() const {
        const int text = Metrics().TextHeight(Glazier::Font_Default) + Metrics().ScaleV(4);
        // An icon height of 0 or 1 means that there is no icon, and the text decides. PaintRow
        // uses the same limit for drawing images.
        if (!isGrid) return {0, std::max<int>(iconSize.cy > 1 ? iconSize.cy : text, 1)};
        // Without spacingIsDistance, `spacing` is the size of the picture. Adds margins, and a gap of one
        // pixel between the cells.
        if (!spacingIsDistance)
            return {std::max<int>(spacing.cx + Metrics().ScaleH(6), 1) + 1,
                    std::max<int>(spacing.cy + Metrics().ScaleV(6), 1) + 1};
        const CSize standard =
            TmsControls::PictureCell(m_hWnd, iconSize, Metrics().TextHeight(Glazier::Font_Default));
        // Each direction falls back to the standard cell on its own, which is also the case for
        // the initial spacing of -1.
        return {std::max<int>(spacing.cx > 0 ? spacing.cx : standard.cx, 1),
                std::max<int>(spacing.cy > 0 ? spacing.cy : standard.cy, 1)};
    }
    int Gap() const { return isGrid && !spacingIsDistance ? 1 : 0; }
    int Edge() const { return Gap() * 3; }  // margin around all cells together
    int PerLine(int width) const {
        // The last cell of a line needs no gap behind it, so one gap is added to the room. With
        // cells of 23 pixels including the gap and a width of 120, (120 - 6 + 1) / 23 gives 5
        // cells.
        return isGrid ? std::max<int>((width - 2 * Edge() + Gap()) / CellSize().cx, 1) : 1;
    }
    int PerLine() const { return PerLine(ClientRect().Width()); }
    int ContentHeight(int width) const {
        const int perLine = PerLine(width);
        // Rounds up to whole lines, and leaves out the gap after the last one. With 12 cells, 5
        // per line and 23 pixels each, this is 3 * 23 - 1 + 6 = 74.
        return (rows.GetCount() + perLine - 1) / perLine * CellSize().cy - Gap() + 2 * Edge();
    }
    // The place of a row in client coordinates, which may lie outside the visible part. RowAt is
    // the reverse and must be changed along with it.
    CRect RowRect(int row) const {
        const CSize cell = CellSize();
        const int perLine = PerLine(),
                  top = HeaderHeight() + Edge() + row / perLine * cell.cy - vertical.GetPosition();
        const int left = -horizontal.GetPosition();
        // A row is at least as wide as the window, so that its background also fills the space to
        // the right of the columns.
        if (!isGrid)
            return {left, top, std::max<int>(ClientRect().right, left + ColumnsWidth()),
                    top + static_cast<int>(cell.cy)};
        return {CPoint(Edge() + row % perLine * cell.cx, top), CSize(cell.cx - Gap(), cell.cy - Gap())};
    }
    // Columns that share the remaining width count as 0, because they never make horizontal
    // scrolling necessary. A grid has no columns to scroll.
    int ColumnsWidth() const {  // total of the columns whose width is set
        int width = 0;
        for (const Column& each : columns) width += isGrid ? 0 : std::max(each.width, 0);
        return width;
    }
    int ColumnWidth(size_t column) const {
        if (columns[column].width >= 0) return columns[column].width;
        // `sharers` cannot be 0 at the division, since the column asked for has no width of its
        // own and counts itself. In 300 pixels, widths of 100, -1 and -1 give 100 to each of the
        // two. Fixed columns that are too wide leave 0.
        int room = ClientRect().Width(), sharers = 0;
        for (const Column& each : columns) each.width < 0 ? ++sharers : room -= each.width;
        return std::max(room, 0) / sharers;
    }
    CRect CellRect(int row, int column) const {
        CRect rect = RowRect(row);
        // A grid cell, a group header and a row with fewer than two columns are one cell, whatever
        // `column` says. A column number out of range is also tolerated below.
        if (isGrid || columns.size() < 2 || rows.IsGroup(row)) return rect;
        for (int i = 0; i < column && i < static_cast<int>(columns.size()); ++i)
            rect.left += ColumnWidth(static_cast<size_t>(i));
        if (column >= 0 && column < static_cast<int>(columns.size()))
            rect.right = rect.left + ColumnWidth(static_cast<size_t>(column));
        return rect;
    }
    // Points to the right of the last column count as that column, and a list without columns
    // reports 0. The result can therefore be passed on without a check.
    int ColumnAt(CPoint point) const {
        int right = -horizontal.GetPosition();
        for (size_t i = 0; i < columns.size(); ++i)
            if (point.x < (right += ColumnWidth(i))) return static_cast<int>(i);
        return columns.empty() ? 0 : static_cast<int>(columns.size()) - 1;
    }
    // With -1 the loop does not run and the result is the left edge of the first column, which
    // DragColumnTo relies on.
    int ColumnRight(int column) const {
        int right = -horizontal.GetPosition();
        for (int i = 0; i <= column; ++i) right += ColumnWidth(static_cast<size_t>(i));
        return right;
    }
    int HeaderEdgeAt(CPoint point) const {  // the column whose right edge is at `point`, or -1
        // Later matches replace earlier ones. If a narrow column has its edges at 100 and 108,
        // both match a pointer at 104 at 96 dpi, and the right one is taken, so the narrow column
        // can be widened again.
        int edge = -1;
        for (int i = 0;
             point.y < HeaderHeight() && columns.size() > 1 && i < static_cast<int>(columns.size()); ++i)
            if (std::abs(point.x - ColumnRight(i)) <= Metrics().ScaleH(4)) edge = i;
        return edge;
    }
    void EndColumnDrag() {
        draggedColumn = -1;
        escape.Stop();
    }
    void DragColumnTo(int x) {
        Column& column = columns[static_cast<size_t>(draggedColumn)];
        const int start = ColumnRight(draggedColumn - 1), least = Metrics().ScaleH(8);
        // The distance gripped at the press is added so that the edge does not jump to the
        // pointer. For an edge at 200 gripped at 197, the pointer at 247 puts the edge at 250. The
        // lower limit keeps the column wide enough to be gripped again.
        column.width = std::max(x + columnGrip - start, least);
        // Converts back to 96 dpi for SetColumnWidth. At 144 dpi, 150 pixels become 150 * 1000 /
        // 1500 = 100. Scaling 1000 instead of 1 keeps the factor from being rounded to a whole
        // number.
        column.draggedWidth = MulDiv(column.width, 1000, Metrics().ScaleH(1000));
        Relayout();
    }
    // Returns -1 over the header, in the margin, beside the cells of a line and after the last
    // row. The gap behind a grid cell counts as part of that cell.
    int RowAt(CPoint point) const {
        if (!ClientRect().PtInRect(point) || point.y < HeaderHeight()) return -1;
        const CSize cell = CellSize();
        const int x = point.x - Edge(), y = point.y - HeaderHeight() - Edge() + vertical.GetPosition();
        const int perLine = PerLine(), column = isGrid ? x / cell.cx : 0;
        // Negative values have to be refused explicitly, because integer division rounds towards
        // zero: -2 / 23 is 0 and would hit the first cell.
        if (x < 0 || y < 0 || column >= perLine) return -1;
        const int row = y / cell.cy * perLine + column;
        return row < rows.GetCount() ? row : -1;
    }
    // The check box takes a square of the row height at the left end. 0 stands for a list without
    // check boxes, so callers also use the result as a condition.
    int CheckWidth() const {
        return rows.GetModel() && rows.GetModel()->hasCheckBoxes && !isGrid ? CellSize().cy : 0;
    }

    // Turns a missing index into a default one, so that handlers and callers get an object in any
    // case.
    TmsItemIndex IndexOf(int row) const {
        const Index index = rows.At(row);
        return index ? *index : TmsItemIndex();
    }
    bool IsSelected(int row) const { return !selected.empty() && selected.contains(KeyOf(IndexOf(row))); }
    // The row for the Space key. Before the first use of the list, this is the first row. If the current row
    // was removed or hidden later, no row is meant.
    int FocusRow() const { return marks.current < 0 && !hadCurrentRow ? NextRow(-1, 1) : marks.current; }
    // Starting outside the list gives its ends: -1 with step 1 finds the first item, and the row
    // count with step -1 the last. Going backwards past the first row ends at -1, which is
    // returned as it is.
    int NextRow(int from, int step) const {  // the next row that is not a group; -1: none
        int row = from + step;
        while (row >= 0 && row < rows.GetCount() && rows.IsGroup(row)) row += step;
        return row < rows.GetCount() ? row : -1;
    }

    void SetHot(int row) {
        if (row == hotRow) return;
        // The former row must be painted again as well as the new one. The list in braces is
        // evaluated from left to right, so the first element is the former row.
        for (const int each : {std::exchange(hotRow, row), row})
            if (each >= 0) InvalidateRect(RowRect(each), FALSE);
        CallHandler(records->events.onHotItemChanged, IndexOf(row));
    }
    // Scrolls by the least distance that brings the row into view. If no row area exists yet, only
    // `rowToShow` is stored, and OnSized tries again.
    void EnsureRowVisible(int row) {
        const CRect rect = RowRect(row), view = GetRowsRect();
        rowToShow = view.bottom > view.top ? -1 : row;
        if (rowToShow >= 0) return;
        if (rect.top < view.top)
            vertical.MoveTo(vertical.GetPosition() + rect.top - view.top);
        else if (rect.bottom > view.bottom)
            vertical.MoveTo(vertical.GetPosition() + rect.bottom - view.bottom);
        Invalidate(FALSE);
    }
    // If the selected row was visible before the model was reset or the row height changed, scrolls to its
    // new place.
    void KeepSelectedRowVisible() {
        const bool isCurrentSelected = marks.current >= 0 && IsSelected(marks.current);
        // The exchange stands first so that the flag is cleared in each paint, whatever the other
        // conditions are. As a reset empties the selection, the scrolling happens only if a row
        // has been selected again before this paint.
        if (std::exchange(isRearranged, false) && wasSelectedRowVisible && isCurrentSelected)
            EnsureRowVisible(marks.current);
        const CRect row = isCurrentSelected ? RowRect(marks.current) : CRect();
        // Recorded for the next paint, after a possible scroll. The top of the row decides, so a
        // row cut off at the bottom still counts as visible.
        wasSelectedRowVisible =
            isCurrentSelected && row.top >= HeaderHeight() && row.top < ClientRect().bottom;
    }
    void OnRowsScrolled() {
        Invalidate(FALSE);
        // Stands last, so nothing here uses the window after the owner has been called.
        CallHandler(records->events.onScrolled);
    }
    // The anchor is the fixed end of a range selected with Shift. Moving both marks starts a new
    // range at this row.
    void SetCurrentAndAnchor(int row) { marks.SetCurrent(marks.anchor = row); }
    // Selects rows for a click or a key, and reports the selection if it has changed.
    void SelectByUser(int row, bool toggles, bool extends);
    void SelectAll();
    static bool IsSelectAll(UINT key) { return key == 'A' && IsDown(VK_CONTROL) && !IsDown(VK_MENU); }
    void ToggleCheck(int row);

    void PaintContents(SkCanvas& canvas, const CRect& dirty);
    void PaintHeader(const DCXCDC& dc);
    void PaintGroup(const DCXCDC& dc, int row, const CRect& rect);
    void PaintRow(SkCanvas& canvas, const DCXCDC& dc, int row, const CRect& rect);
    CRect PaintImage(SkCanvas& canvas, int row, CPoint corner, uint32_t ground);

    const Glazier::IMetrics* metricsOfPaint = nullptr;  // looked up once for all rows
    std::unique_ptr<ScratchPixels> picture;             // reused for the picture of each row
    std::shared_ptr<const ListRecords> records;
    const bool isGrid;
    ListRows rows;
    ScrollAxis vertical{*this, ScrollbarOrientation::Vertical},
        horizontal{*this, ScrollbarOrientation::Horizontal};
    std::vector<Column> columns;
    // Negative spacing lets CellSize choose the standard cell.
    CSize iconSize, spacing{-1, -1};
    Str cueText;
    bool showsHeader = false, groupsCollapse = false, showsSelection = true, isMultiple = false;
    bool spacingIsDistance = true;

    // Holds items, not rows, so expanding and collapsing do not affect it.
    std::set<Key> selected;
    // Row numbers, with group headers counted. They have to be adjusted or emptied whenever rows
    // come or go.
    TmsControls::RowMarks marks;
    bool hadCurrentRow = false;  // before the rows changed
    int hotRow = -1;
    // The last position of the pointer on the screen. A WM_MOUSEMOVE without a movement does not change the
    // hot row.
    CPoint lastPointer;
    int draggedColumn = -1, columnGrip = 0;  // columnGrip: distance from the pointer to the dragged edge
    TmsControls::DragWatch escape;
    // Empty if the press hit no row, which OnReleased uses to tell a click on the free area.
    CRect pressedPlace;  // where the pressed row was at the press
    int rowToShow = -1;  // the row to scroll to once the list is high enough to show rows; -1: none
    int lineOfLayout = 0;
    // `isRearranged`: the model was reset or the row height has changed since the last paint.
    // `wasSelectedRowVisible`: the last paint showed the selected row.
    bool isRearranged = false, wasSelectedRowVisible = false;
    // Between the two reset handlers, `rows` is empty and must not be used for finding items.
    bool isResetting = false;
    // Recorded by OnPressed for OnReleased, because the press itself already changes the current
    // row.
    bool wasCurrent = false, isClick = false, isSecondClick = false;
    // A press on one of several selected rows may begin a drag of all of them, so the others are deselected
    // only when the button is released.
    bool selectsOneAtRelease = false;
};

// Input

void ListWindow::SelectByUser(int row, bool toggles, bool extends) {
    // The copy allows a comparison at the end, so that a click on the only selected row does not
    // send an event.
    const std::set<Key> former = selected;
    const int formerRow = marks.current;
    // With single selection, Ctrl and Shift have no effect, and the row replaces the selected one.
    if (!isMultiple) toggles = extends = false;
    if (!toggles) selected.clear();
    // A range runs from the anchor to the row in either direction. With the anchor at 5, Shift and
    // row 2 select rows 2 to 5. The anchor stays at 5, so a next Shift click on 4 selects 4 and 5
    // only.
    const int from = extends ? marks.GetAnchor(row) : row;
    for (int each = std::min(from, row); each <= std::max(from, row); ++each) {
        if (rows.IsGroup(each)) continue;
        const Key key = KeyOf(IndexOf(each));
        // Ctrl alone reverses a row. Ctrl with Shift adds the range to the selection and removes
        // nothing.
        if (toggles && !extends && selected.contains(key))
            selected.erase(key);
        else
            selected.insert(key);
    }
    marks.anchor = from;
    marks.SetCurrent(row);
    // If only the current row has changed, the list is painted again, but no event is sent. All
    // state is updated before the handler runs, because it may ask for it or destroy the window.
    if (selected == former && marks.current == formerRow) return;
    Invalidate(FALSE);
    if (selected != former) CallHandler(records->events.onSelectionChanged);
}

void ListWindow::SelectAll() {
    // The loop below only adds keys, so an equal size proves that nothing has changed.
    const size_t former = selected.size();
    // Goes through the rows on the screen, so items of collapsed groups are not added. The current
    // row and the anchor stay where they are.
    for (int row = 0; row < rows.GetCount(); ++row)
        if (!rows.IsGroup(row)) selected.insert(KeyOf(IndexOf(row)));
    if (selected.size() == former) return;
    Invalidate(FALSE);
    CallHandler(records->events.onSelectionChanged);
}

void ListWindow::ToggleCheck(int row) {
    const Index index = rows.At(row);
    const TmsUtils::Any data = rows.GetModel()->GetData(index, 0, ITmsItemModel::CheckState);
    const auto* const state = data.TryGet<ItemCheckState>();
    // A partially checked item and one without a state count as not checked, so toggling checks
    // them.
    const bool isChecked = state && *state == ItemCheckState::Checked;
    // The place is computed before the model is changed, since the model may react with a reset,
    // after which the row number could be out of date.
    InvalidateRect(RowRect(row), FALSE);
    rows.GetModel()->SetData(index, isChecked ? ItemCheckState::Unchecked : ItemCheckState::Checked,
                             ITmsItemModel::CheckState);
}

bool ListWindow::OnPressed(const MouseEvent& event, bool isSecond) {
    const CPoint point(event.x, event.y);
    // A press on a column edge starts a drag and nothing else: the edge lies in the header, where
    // RowAt finds no row, and `isClick` stays false.
    draggedColumn = event.button == 1 ? HeaderEdgeAt(point) : -1;
    if (draggedColumn >= 0) {
        columnGrip = ColumnRight(draggedColumn) - point.x;
        // Keeps a copy of the column so that a cancelled drag restores both its width and its
        // dragged width. The number is checked against the size, as the columns may have been
        // replaced during the drag.
        escape.Start([this, former = columns[static_cast<size_t>(draggedColumn)]] {
            const auto column = static_cast<size_t>(std::exchange(draggedColumn, -1));
            if (column < columns.size()) columns[column] = former;
            Relayout();
        });
    }
    // The row of the previous press is needed to tell whether two quick presses hit the same row.
    const int formerRow = std::exchange(marks.pressed, RowAt(point));
    pressedPlace = marks.pressed < 0 ? CRect() : RowRect(marks.pressed);
    isClick = event.button == 1 && draggedColumn < 0;
    isSecondClick = TmsControls::IsDoubleClick(isSecond, formerRow, marks.pressed);
    // Has to be read before the selection below makes the pressed row the current one.
    wasCurrent = marks.pressed >= 0 && marks.pressed == marks.current;
    selectsOneAtRelease = false;
    // A press beside the rows does not change the selection here. OnReleased reports it with
    // onClicked.
    if (marks.pressed < 0) return false;
    const Alive alive(this);
    if (rows.IsGroup(marks.pressed)) {
        // The release over a group header is not reported as a click on an item.
        isClick = false;
        if (event.button == 1 && groupsCollapse) {
            // A copy of the index is taken, because expanding or collapsing reloads the rows.
            const TmsItemIndex group = IndexOf(marks.pressed);
            SetGroupExpanded(group, rows.IsCollapsed(group));
            CallHandler(records->events.onGroupToggled);
        }
    } else if (event.button == 1 && point.x + horizontal.GetPosition() < CheckWidth()) {
        wasCurrent = isSecondClick = false;  // two clicks on a check box do not activate the row
        // A check box changes only the check state and the current row, not the selection.
        SetCurrentAndAnchor(marks.pressed);
        Invalidate(FALSE);
        ToggleCheck(marks.pressed);
    } else if (const bool toggles = IsControlDown(event.modifiers),
               extends = (event.modifiers & kShiftModifier) && marks.anchor >= 0;
               event.button == 1) {
        // Without this delay, pressing one of three selected rows would deselect the other two
        // before a drag could start.
        selectsOneAtRelease = !toggles && !extends && selected.size() > 1 && IsSelected(marks.pressed);
        if (selectsOneAtRelease)
            SetCurrentAndAnchor(marks.pressed);
        else
            SelectByUser(marks.pressed, toggles, extends);
    } else if (!IsSelected(marks.pressed)) {
        // Another button selects only a row that is not yet selected. A menu opened on one of
        // several selected rows can thus apply to all of them.
        SelectByUser(marks.pressed, false, false);
    }
    return !alive;
}

bool ListWindow::OnReleased(const MouseEvent& event) {
    EndColumnDrag();
    const Alive alive(this);
    const CPoint point(event.x, event.y);
    // Must be read before the owner gets the release, because its handler may change the capture.
    const bool wasDragged = ::GetCapture() != m_hWnd;  // a drag has captured the pointer
    // The owner gets the release before the click.
    if (handlers.events) SendEvent(handlers.events->onButtonUp, event);
    if (!alive || event.button != 1 || !std::exchange(isClick, false) || !ClientRect().PtInRect(point))
        return true;
    // The press hit no row. It counts as a click on the free area only if the release hits no row
    // either.
    if (pressedPlace.IsRectEmpty()) {
        if (RowAt(point) < 0) CallHandler(records->events.onClicked);
        return true;
    }
    // If the row has moved since the press, a release at its old place counts, too.
    const bool isOnRow = RowAt(point) == marks.pressed || pressedPlace.PtInRect(point);
    // The exchange stands first, so the delayed selection is used up even if the release happens
    // elsewhere. After a drag of the selected rows, all of them stay selected.
    if (std::exchange(selectsOneAtRelease, false) && isOnRow && marks.pressed >= 0 && !wasDragged)
        SelectByUser(marks.pressed, false, false);
    // Tested again, because the selection handler may have destroyed the window or reset the
    // model, which empties `marks`.
    if (!alive || !isOnRow || marks.pressed < 0) return true;
    using Click = IPlatformListBoxControl::Click;
    // A double click activates the row when the button is released for the second time, after onItemClicked.
    const Click click = isSecondClick ? Click::Second : wasCurrent ? Click::OnCurrent : Click::Plain;
    const int column = ColumnAt(point);
    CallHandler(records->events.onItemClicked, IndexOf(marks.pressed), column, point, click);
    // The click handler may have reset the model, too, so the pressed row is checked once more
    // before it is activated.
    if (alive && click == Click::Second && marks.pressed >= 0)
        CallHandler(records->events.onItemActivated, IndexOf(marks.pressed), column);
    return true;
}

bool ListWindow::OnKey(const KeyEvent& event) {
    const Alive alive(this);
    // The owner and the base class see the key first, and may destroy the window in doing so.
    const bool isHandled = ElementWindow::OnKey(event);
    if (!alive) return true;
    // The list also uses keys that the owner has handled, unless the owner has moved the focus.
    if (event.type != 1 || !rows.GetCount() || !HasFocusInside()) return isHandled;
    // One line less than fits, so that a line of the former page stays in view. With 200 pixels
    // for rows 20 high, this is 10 - 1 = 9 lines, in a grid multiplied by the cells per line.
    const int page =
        std::max((ClientRect().Height() - HeaderHeight()) / static_cast<int>(CellSize().cy) - 1, 1) *
        PerLine();
    const int last = NextRow(rows.GetCount(), -1);
    const bool isBackward = event.key == VK_UP || event.key == VK_LEFT || event.key == VK_PRIOR;
    // Without a current row, the start depends on the direction, and Up and Down move by one cell
    // instead of a whole line.
    const int from = marks.Start(isBackward), line = marks.current >= 0 ? PerLine() : 1;
    int to = -1;
    switch (event.key) {
        case VK_UP:
            to = isGrid ? from - line : NextRow(from, -1);
            break;
        case VK_DOWN:
            to = isGrid ? from + line : NextRow(from, 1);
            break;
        case VK_LEFT:
        case VK_RIGHT:
            if (!isGrid) {
                // A list without cells side by side uses Left and Right for horizontal scrolling,
                // by the same path as a click on the scroll bar.
                OnScrolled(ScrollbarOrientation::Horizontal,
                           event.key == VK_LEFT ? SB_LINELEFT : SB_LINERIGHT, 0);
                return true;
            }
            to = from + (event.key == VK_LEFT ? -1 : 1);
            break;
        case VK_PRIOR:
            to = std::max(from - page, NextRow(-1, 1));
            break;
        case VK_NEXT:
            to = std::min(from + page, last);
            break;
        case VK_HOME:
            to = NextRow(-1, 1);
            break;
        case VK_END:
            to = last;
            break;
        case VK_SPACE:
            // No row is meant if there are only group headers or the current row has disappeared.
            // The key is used up all the same.
            if (FocusRow() < 0) return true;
            if (CheckWidth())
                ToggleCheck(FocusRow());
            else
                SelectByUser(FocusRow(), IsControlDown(event.modifiers), false);
            return true;
        case 'A':
            if (isMultiple && IsSelectAll('A')) SelectAll();
            return isHandled;
        default:
            return isHandled;
    }
    // If no row is current, a key that would lead out of the list leads to the first or last row instead.
    if ((to < 0 || to > last) && marks.current < 0) to = isBackward ? NextRow(-1, 1) : last;
    // At the end of the list, the key still deselects all other rows.
    if (to < 0 || to >= rows.GetCount()) to = marks.current;
    if (to < 0) return true;
    // An item follows in any case, because `to` is not beyond the last item.
    if (rows.IsGroup(to)) to = NextRow(to, 1);  // Page Up or Page Down may lead to a group's header
    // Comes before the selection, whose handler may destroy the window or replace the rows.
    EnsureRowVisible(to);
    const bool extends = (event.modifiers & kShiftModifier) != 0;
    if (IsControlDown(event.modifiers) && !extends)
        marks.SetCurrent(to);  // without selecting the row
    else
        SelectByUser(to, false, extends);
    return true;
}

// Painting

void ListWindow::PaintContents(SkCanvas& canvas, const CRect& dirty) {
    const DCXCDC dc(&canvas);
    WGlazier glazier(Metrics());
    if (!rows.GetCount()) {
        if (!cueText.IsEmpty())
            glazier.DrawUIText(dc, cueText, ClientRect(), Glazier::Font_Cue,
                               Glazier::SchemeColorAt(Glazier::Color_Cue), 48, 3);
        PaintHeader(dc);
        return MarkFocus(canvas);
    }
    const CSize cell = CellSize();
    // Starts with the first cell of the line at the top of the dirty area, so that rows above it
    // cost nothing. With a scroll position of 45 and rows of 20, painting from the top of the rows
    // starts at row 2. The limit 0 applies when the dirty area begins in the header.
    const int first =
        std::max((dirty.top - HeaderHeight() - Edge() + vertical.GetPosition()) / static_cast<int>(cell.cy),
                 0) *
        PerLine();
    const int focusRow = FocusRow();
    const Alive alive(this);
    for (int row = first; row < rows.GetCount(); ++row) {
        const CRect rect = RowRect(row);
        // The tops do not decrease from row to row, so no later row can be in the dirty area. The
        // next test skips cells of a grid that lie beside it.
        if (rect.top >= dirty.bottom) break;
        if (CRect(rect & dirty).IsRectEmpty()) continue;
        if (rows.IsGroup(row))
            PaintGroup(dc, row, {0, rect.top, ClientRect().right, rect.bottom});
        else
            PaintRow(canvas, dc, row, rect);
        if (!alive) return;
        if (row == focusRow) MarkFocus(canvas, rect);
    }
    // If no row can show the focus, the list as a whole does.
    if (focusRow < 0) MarkFocus(canvas);
    // Painted last, so that it covers the part of a row that is scrolled under it.
    PaintHeader(dc);
}

void ListWindow::PaintHeader(const DCXCDC& dc) {
    if (!HeaderHeight()) return;
    WGlazier glazier(Metrics());
    // Starts at the scrolled position, so the header moves sideways together with the cells below
    // it.
    CRect cell(-horizontal.GetPosition(), 0, 0, HeaderHeight());
    for (size_t column = 0; column < columns.size(); ++column) {
        cell.right = cell.left + ColumnWidth(column);
        glazier.DrawListHeaderCell(dc, cell, columns[column].caption,
                                   IsWindowEnabled() ? 0u : Glazier::State_Disabled);
        cell.left = cell.right;
    }
    // The cell that fills the rest of the header extends beyond the edge, so that its right border is hidden.
    cell.right = ClientRect().right + Metrics().ScaleH(1);
    if (cell.left < ClientRect().right) glazier.DrawListHeaderCell(dc, cell, {}, 0);
}

// The rectangle given by PaintContents spans the window, so the header of a group does not take
// part in horizontal scrolling.
void ListWindow::PaintGroup(const DCXCDC& dc, int row, const CRect& rect) {
    const Index index = rows.At(row);
    Glazier::ItemPaintState header, button;
    header.text = rows.GetText(index, 0);
    button.state = row == hotRow ? Glazier::State_Hot : 0u;
    WGlazier(Metrics()).DrawListGroupHeader(dc, rect, header, button, groupsCollapse,
                                            rows.IsCollapsed(*index));
}

CRect ListWindow::PaintImage(SkCanvas& canvas, int row, CPoint corner, uint32_t ground) {
    const CRect visible = SkiaUtility::SkIRectToCRect(canvas.getLocalClipBounds().roundOut());
    // The visible part in coordinates of the image. For an image of 32 by 32 at (40, 10) and a
    // clip that ends at 50 on the right, it is 10 pixels wide, and only these are held in memory.
    const CRect part = CRect(CPoint(), iconSize) & (visible - corner);
    // The pixels are moved to a local variable, so they survive if the handler destroys the window
    // while it draws. They return to the member only if the window is alive.
    auto pixels = std::exchange(picture, nullptr);
    if (!pixels || pixels->GetPart() != part) pixels = std::make_unique<ScratchPixels>(part);
    // The pixels may still hold the image of another row, and the image may be transparent in
    // places, so the row's background goes in first.
    pixels->GetCanvas()->clear(ground);
    const Alive alive(this);
    const CRect used =
        CallHandler(records->requests.paintItemImage, pixels->GetCanvas(), rows.LeafOf(rows.At(row)));
    pixels->DrawTo(canvas, corner);
    if (alive) picture = std::move(pixels);
    return used;
}

void ListWindow::PaintRow(SkCanvas& canvas, const DCXCDC& dc, int row, const CRect& rect) {
    const Index index = rows.At(row);
    if (!index) return;
    WGlazier glazier(Metrics());
    const bool isFocused = HasFocusInside(), isSelected = showsSelection && IsSelected(row);
    const bool isGrayed = !IsWindowEnabled() || rows.GetFlag(index, ITmsItemModel::Grayed);
    const Glazier::RowColors colors = Glazier::GetRowColors(
        (isSelected ? Glazier::State_Pressed : 0u) | (row == hotRow ? Glazier::State_Hot : 0u) |
        (isFocused ? Glazier::State_Focused : 0u) | (isGrayed ? Glazier::State_Disabled : 0u));
    glazier.FillSolidRect(dc, rect, colors.ground);
    // If the row has no background color of its own, the image is put on the background of the
    // list.
    const uint32_t groundColor = colors.ground.alpha ? colors.ground.ToSkColor() : GetBackground();
    const Framework::Theme::ARGB textColor = colors.text;
    const bool hasImage = iconSize.cx > 1 && iconSize.cy > 1 && rows.GetFlag(index, ITmsItemModel::HasImage);
    const Alive alive(this);
    if (isGrid) {
        CRect label = rect;
        if (hasImage) {
            // Centered horizontally. Vertically it is at most 4 scaled pixels below the top, which
            // leaves the rest of a high cell to the label: in a cell 100 high, an image of 48
            // starts at 4, not at 26.
            const CPoint corner(
                rect.left + (rect.Width() - iconSize.cx) / 2,
                std::min<int>(rect.top + (rect.Height() - iconSize.cy) / 2, rect.top + Metrics().ScaleV(4)));
            PaintImage(canvas, row, corner, groundColor);
            label.top = corner.y + iconSize.cy;
        }
        // A cell that is filled by its image has no room for a line of text, so the label is
        // omitted.
        if (!alive || label.Height() < Metrics().TextHeight(Glazier::Font_Default)) return;
        glazier.DrawUIText(dc, rows.GetText(index, 0), label, Glazier::Font_Default, textColor, 48, 3);
        return;
    }

    // A list without columns still shows the text of column 0, and CellRect gives it the whole
    // row.
    const int count = std::max(static_cast<int>(columns.size()), 1);
    for (int column = 0; column < count; ++column) {
        CRect cell = CellRect(row, column);
        if (column == 0) {
            // The box and the image move the left edge of the first cell, so its text begins after
            // them.
            if (const int width = CheckWidth()) {
                const TmsUtils::Any data = rows.GetModel()->GetData(index, 0, ITmsItemModel::CheckState);
                const auto* const state = data.TryGet<ItemCheckState>();
                // The box is never larger than its square, even in very low rows.
                const int side = std::min(Metrics().ScaleH(14), width);
                const CRect box(CPoint(cell.left + (width - side) / 2, cell.top + (cell.Height() - side) / 2),
                                CSize(side, side));
                glazier.DrawCheckbox(dc, box, isGrayed ? Glazier::State_Disabled : 0u,
                                     state && *state == ItemCheckState::Checked,
                                     state && *state == ItemCheckState::PartiallyChecked);
                cell.left += width;
            }
            if (hasImage && iconSize.cx <= cell.Width()) {  // otherwise it would cover the next column
                PaintImage(canvas, row,
                           {cell.left, cell.top + (cell.Height() - static_cast<int>(iconSize.cy)) / 2},
                           groundColor);
                // The image came from a handler of the owner, so the window may be gone.
                if (!alive) return;
                cell.left += iconSize.cx;
            }
        }
        cell.DeflateRect(Metrics().ScaleH(4), 0);
        glazier.DrawUIText(dc, rows.GetText(index, column), cell, Glazier::Font_Default, textColor, 4, 3);
    }
}

// Passes the calls of the control interface on to a ListWindow, where the state and the behavior
// are.
class ListBox : public WindowedKind<IPlatformListBoxControl, ListWindow> {
public:
    using WindowedKind::WindowedKind;
    bool CreateIn(PEHandle parent) { return window.CreateIn(parent, WS_TABSTOP); }
    void TakeFocus() override { window.TakeFocus(0); }
    bool IsActiveList() const override { return window.HasFocusInside(); }
    void GetItemRect(CRect& rect, const TmsItemIndex& index, int column) const override {
        rect = window.GetItemRect(index, column);
    }
    CRect GetRowsRect() const override { return window.GetRowsRect(); }
    void Update() override { window.Invalidate(FALSE); }
    // The number counts items without group headers, so it is looked up as a leaf.
    void InvalidateRow(int row) override { window.InvalidateLeaf(row); }
    void SetHasGroups(bool) override { window.Invalidate(FALSE); }  // the groups are read from the model
    void SetModel(std::shared_ptr<ITmsItemModel> model) override { window.SetModel(std::move(model)); }
    void SetColumns(const std::vector<Str>& captions) override { window.SetColumns(captions); }
    void SetHeaderVisible(bool visible) override { window.SetHeaderVisible(visible); }
    void SetColumnWidth(int column, int width) override { window.SetColumnWidth(column, width); }
    void SetIconSize(CSize size) override { window.SetIconSize(size); }
    void SetItemSpacing(CSize size) override { window.SetItemSpacing(size); }
    void MeasureRows(CSize& size, CSize preferred, int count) const override {
        size = window.Measure(preferred, count);
    }
    void GetHotItem(TmsItemIndex& index) const override { index = window.GetHot(); }
    void HitTest(TmsItemIndex& index, CPoint point) const override { index = window.HitTest(point); }
    // The number passed along is not used, because the whole selection is returned.
    void GetSelectedItems(std::vector<TmsItemIndex>& items, int) const override {
        items = window.GetSelected();
    }
    void GetCurrentItem(TmsItemIndex& index) const override { index = window.GetCurrent(); }
    TmsControls::RowMarks GetMarks() override { return window.GetMarks(); }
    void SetMarks(const TmsControls::RowMarks& marks) override { window.SetMarks(marks); }
    void ClearSelection() override { window.ClearSelection(); }
    void SelectItem(const TmsItemIndex& index) override { window.Select(index); }
    void EnsureVisible(const TmsItemIndex& index, int column) override {
        window.EnsureVisible(index, column);
    }
    void SetCurrentItem(const TmsItemIndex& index) override { window.SetCurrent(index); }
    void CollapseGroup(const TmsItemIndex& index) override { window.SetGroupExpanded(index, false); }
    void ExpandGroup(const TmsItemIndex& index) override { window.SetGroupExpanded(index, true); }
    void SetCollapsibleGroups(bool collapsible, const std::shared_ptr<ITmsItemModel>&) override {
        window.SetCollapsible(collapsible);
    }
    bool IsAtFirstItem() const override { return window.IsAtEnd(false); }
    bool IsAtLastItem() const override { return window.IsAtEnd(true); }
    void SetSpacingIsDistance(bool isDistance) override { window.SetSpacingIsDistance(isDistance); }
    void SetCueText(const Str& text) override { window.SetCueText(text); }
    void SetUseNativeSelection(bool use) override { window.SetUseNativeSelection(use); }
    void SetMultipleSelect(bool multiple) override { window.SetMultiple(multiple); }
    int GetExtraWidth() const override { return window.GetExtraWidth(); }
    // Ignores the colors: painting reads the current scheme.
    void SetScheme(const std::vector<uint32_t>&) override { window.Invalidate(FALSE); }
};

}  // namespace

namespace ElementCreation {
Created<IPlatformListBoxControl> CreatePlatformListBoxControl(
    PEHandle parent, int viewClass, bool /*notVirtual*/,
    IPlatformListBoxControl::RequestHandlers const& requests,
    IPlatformListBoxControl::EventHandlers const& events) {
    // The handlers are copied into records shared with the window. A `viewClass` of 2 makes a
    // grid, and other values make a list of rows.
    return Make<ListBox>(parent, Copy<IPlatformListBoxControl>(requests, events), viewClass == 2);
}
}  // namespace ElementCreation

}  // namespace Framework::UI
