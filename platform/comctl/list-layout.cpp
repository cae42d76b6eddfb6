// The layout of lists, hit tests and scrolling.
#include "platform/comctl/list-window.h"
#include "platform/comctl/looks.h"
#include "platform/windows/scroll-target.h"

#include <algorithm>

namespace TmsControls {

// Computes where the header, rows, cells and groups lie, and finds the rows at a point or in an
// area. Relayout places the header, then the rows, then the scroll bars, and leaves the results in
// headerHeight, content, places and the group rectangles. Places are relative to the content;
// subtracting `scroll` and adding headerHeight makes them relative to the client area. Changes to
// groups or spacing set layoutIsOld, and until the next layout RowRect and RowsIn find nothing, so
// EnsureLayout has to run before geometry is read. Scrolling by bar, wheel or key ends in
// ScrollTo, which keeps the position within the content.
CSize ListWindow::ImageSize() const {
    int width = 0, height = 0;
    ImageList_GetIconSize(images[View() == LVS_ICON ? LVSIL_NORMAL : LVSIL_SMALL], &width, &height);
    return {width, height};
}

int ListWindow::RowHeight() const {
    // If there are images, their height alone decides, even if the text is taller. Only without
    // images does the font count.
    const int height = ImageSize().cy;
    return height > 0 ? height : LineHeight(Font()) + Scaled(4);
}

CSize ListWindow::CellSize() const {
    const CSize image = ImageSize();
    const bool hasLabels = !(extendedStyle & LVS_EX_HIDELABELS);
    // The additional pixel separates the rows of a column.
    if (View() == LVS_LIST) return {image.cx + (hasLabels ? Scaled(150) : 16), RowHeight() + 1};
    const CSize standard = hasLabels ? PictureCell(window, image, LineHeight(Font()))
                                     : CSize(image.cx + Scaled(16), image.cy + Scaled(8));
    // Each direction falls back to the standard size on its own if the program has set no positive
    // spacing. The minimum of 1 allows callers to divide by the cell size.
    return {std::max<int>(spacing.cx > 0 ? spacing.cx : standard.cx, 1),
            std::max<int>(spacing.cy > 0 ? spacing.cy : standard.cy, 1)};
}

int ListWindow::StateWidth() const {
    // The width is 0 without check boxes, so callers can add it in every case.
    if (!(extendedStyle & LVS_EX_CHECKBOXES)) return 0;
    int width = 0, height = 0;
    // The program's own state images take precedence over the default check boxes.
    if (ImageList_GetIconSize(images[LVSIL_STATE], &width, &height)) return width;
    return hasDefaultChecks ? Scaled(20) : 0;
}

CRect ListWindow::ViewRect() const {
    CRect rect = ClientRect();
    // In a window lower than the header, the area becomes empty instead of negative: with a height
    // of 20 and a header of 24, top is 20.
    rect.top = std::min(rect.top + headerHeight, rect.bottom);
    return rect;
}

void ListWindow::Relayout() {
    // Moving the header and changing scroll bars can send size messages to this window, which must
    // not start a second layout inside the first.
    if (isArranging || !header) return;
    isArranging = true;
    // SendCacheHint below depends on this, because RowsIn returns nothing while the layout is old.
    layoutIsOld = false;
    PlaceHeader();
    PlaceRows();
    const CRect room = ViewRect();
    UpdateScrollBars();  // if a scroll bar changes the size of the view, the rows are placed again
    // An 800 pixel wide view holds 8 icons of 100 pixels per line; a scroll bar of 17 pixels
    // leaves 783 and room for 7. The rows are placed again only once, so a bar that comes and goes
    // cannot cause an endless loop.
    if (ViewRect() != room) {
        PlaceHeader();
        PlaceRows();
        UpdateScrollBars();
    }
    isArranging = false;
    // This runs program code, so it waits until the layout is complete.
    SendCacheHint();
}

void ListWindow::PlaceHeader() {
    const HWND headerWindow = header->Window();
    const bool isShown = View() == LVS_REPORT && !HasStyle(LVS_NOCOLUMNHEADER);
    const auto style = static_cast<DWORD>(GetWindowLongPtrW(headerWindow, GWL_STYLE));
    const DWORD wanted = isShown ? style & ~HDS_HIDDEN : style | HDS_HIDDEN;
    if (wanted != style) SetWindowLongPtrW(headerWindow, GWL_STYLE, static_cast<LONG_PTR>(wanted));

    CRect room = ClientRect();
    WINDOWPOS place;
    HDLAYOUT layout{room, &place};
    // The header control fills in `place` with its position and moves the top of `room` down by
    // its height.
    SendMessageW(headerWindow, HDM_LAYOUT, 0, reinterpret_cast<LPARAM>(&layout));
    headerHeight = isShown ? room.top : 0;
    CRect former;
    GetWindowRect(headerWindow, &former);
    // GetWindowRect returns screen coordinates, but `place` is relative to the list. A rectangle
    // is converted as two points.
    MapWindowPoints(nullptr, Window(), reinterpret_cast<POINT*>(&former), 2);
    // If nothing changes, SetWindowPos is not called: it would still send a mouse move to a header under the
    // pointer, and a program that changes rows at each mouse move would never become idle.
    if (former == CRect(CPoint(place.x, place.y), CSize(place.cx, place.cy)) &&
        isShown == ((style & WS_VISIBLE) != 0))
        return;
    SetWindowPos(headerWindow, nullptr, place.x, place.y, place.cx, place.cy,
                 SWP_NOZORDER | SWP_NOACTIVATE | (isShown ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

// Computes the size of the content, and with groups the place of each row. Without groups the place of a row
// follows from its index.
void ListWindow::PlaceRows() {
    const CRect view = ViewRect();
    const bool isReport = View() == LVS_REPORT;
    const CSize cell = isReport ? CSize(0, RowHeight()) : CellSize();
    const int perLine = isReport ? 1 : std::max<int>(view.Width() / std::max<int>(cell.cx, 1), 1);
    // The left edge of a column beyond the last one is the total width of the columns.
    const int width = isReport ? header->Left(INT_MAX) : view.Width();
    // An empty `places` tells RowRect, RowsIn and RowByKey to calculate with indices instead of
    // groups.
    places.clear();
    if (View() == LVS_LIST) {
        const int perColumn = std::max<int>(view.Height() / cell.cy, 1);
        // Rounds up to whole columns: 10 rows with 4 per column need (10 + 3) / 4 = 3 columns.
        // This view returns before the groups are considered.
        content = {(Count() + perColumn - 1) / perColumn * cell.cx,
                   std::min(view.Height(), perColumn * cell.cy)};
        return;
    }
    if (!showsGroups || groups.empty()) {
        // Rounds up in the same way: 7 items with 3 per line take 3 lines.
        content = {width, (Count() + perLine - 1) / perLine * cell.cy};
        return;
    }
    std::map<int, Group*> byId;
    for (Group& group : groups) {
        group.rows.clear();
        // If two groups have the same id, the first one gets the rows. The pointers stay valid
        // because `groups` does not change size in this method.
        byId.try_emplace(group.id, &group);
    }
    for (int row = 0; row < Count(); ++row) {
        // A row whose group does not exist goes to the first group, so no row gets lost.
        const auto found = byId.find(rows[static_cast<size_t>(row)].group);
        (found == byId.end() ? groups[0] : *found->second).rows.push_back(row);
    }
    // Rows of collapsed groups keep (-1, -1). RowRect rejects them before it reads their place.
    places.assign(states.size(), CPoint(-1, -1));
    int y = 0;
    for (Group& group : groups) {
        const auto& inside = group.rows;
        const int top = y;
        if (inside.empty()) {
            // A group without rows takes no space, not even for its header, and its empty
            // rectangle contains no point.
            group.rect = {};
            continue;
        }
        if (!group.Has(LVGS_NOHEADER)) y += groupBorders.top;
        if (!group.Has(LVGS_COLLAPSED)) {
            for (size_t i = 0; i < inside.size(); ++i) {
                const int place = static_cast<int>(i);
                // With 3 per line and cells of 100 x 80, the fifth row (i = 4) is at x = 4 % 3 *
                // 100 = 100 and 4 / 3 * 80 = 80 below the header.
                places[static_cast<size_t>(inside[i])] = {place % perLine * static_cast<int>(cell.cx),
                                                          y + place / perLine * static_cast<int>(cell.cy)};
            }
            y += (static_cast<int>(inside.size()) + perLine - 1) / perLine * static_cast<int>(cell.cy);
        }
        // Collapsed groups get the lower border too.
        y += groupBorders.bottom;
        // The rectangle includes the header, because `top` was taken before it, and it is at least
        // as wide as the view.
        group.rect = {0, top, std::max(width, view.Width()), y};
    }
    content = {width, y};
}

bool ListWindow::RowRect(int row, CRect& rect) const {
    if (!IsRow(row) || layoutIsOld) return false;  // an outdated list is repainted completely anyway
    const bool isReport = View() == LVS_REPORT;
    CSize cell = isReport ? CSize(header ? header->Left(INT_MAX) : 0, RowHeight()) : CellSize();
    if (isReport && extendedStyle & LVS_EX_FULLROWSELECT)
        cell.cx = std::max<int>(cell.cx, ViewRect().Width());  // the row extends beyond the last column
    CPoint place;
    if (!places.empty()) {
        // Such a row has no place, so callers neither draw nor hit it nor scroll to it.
        if (IsInCollapsedGroup(row)) return false;
        place = places[static_cast<size_t>(row)];
    } else if (View() == LVS_LIST) {
        // The count per column, and below per line, must be calculated as in PlaceRows and
        // PerLine; otherwise rows would be drawn in one place and hit in another.
        const int perColumn = std::max<int>(ViewRect().Height() / cell.cy, 1);
        // With 4 rows per column, row 9 is in column 9 / 4 = 2 at position 9 % 4 = 1, both counted
        // from 0.
        place = {row / perColumn * static_cast<int>(cell.cx), row % perColumn * static_cast<int>(cell.cy)};
    } else {
        const int perLine = isReport ? 1 : std::max<int>(ViewRect().Width() / cell.cx, 1);
        place = {row % perLine * static_cast<int>(cell.cx), row / perLine * static_cast<int>(cell.cy)};
    }
    // The result is relative to the client area and may lie outside the view.
    rect = CRect(place + CPoint(-scroll.x, headerHeight - scroll.y), cell);
    return true;
}

bool ListWindow::PartRect(int row, int part, CRect& rect) {
    if (View() == LVS_REPORT) {
        CRect bounds;
        if (!RowRect(row, bounds)) return false;
        if (part == LVIR_BOUNDS) return rect = bounds, true;
        // In report view the icon and the label belong to the first column, which CellRect
        // measures.
        return CellRect(row, 0, part, rect);
    }
    if (!RowRect(row, rect)) return false;
    const CSize image = ImageSize();
    if (part == LVIR_BOUNDS) return true;
    if (View() == LVS_ICON) {
        const int top = rect.top + Scaled(2);
        // The image is centered: in a cell 100 pixels wide, one of 32 pixels begins at 34. The
        // label gets the rest of the cell below the image.
        if (part == LVIR_ICON)
            rect = CRect(CPoint(rect.left + (rect.Width() - image.cx) / 2, top), image);
        else
            rect.top = std::min<int>(top + image.cy, rect.bottom);
        return true;
    }
    // The right edge must come first, while rect.left is still the edge of the row. The check box,
    // the icon and the label follow each other from left to right.
    if (part == LVIR_ICON)
        rect.right = rect.left + StateWidth() + image.cx, rect.left += StateWidth();
    else
        rect.left += StateWidth() + image.cx;
    return true;
}

bool ListWindow::CellRect(int row, int column, int part, CRect& rect) {
    if (View() != LVS_REPORT || !header) return PartRect(row, part, rect);
    // A column that the header does not have yields false.
    if (!RowRect(row, rect) || column < 0 || column >= static_cast<int>(header->Items().size())) return false;
    const int left = rect.left + header->Left(column);
    rect.left = left;
    rect.right = left + header->Items()[static_cast<size_t>(column)].width;
    // Only the first column has an icon. In the others the icon part is empty, and the label fills
    // the cell.
    if (column) {
        if (part == LVIR_ICON) rect.right = rect.left;
        return true;
    }
    const int iconLeft = rect.left + StateWidth(), iconRight = iconLeft + ImageSize().cx;
    if (part == LVIR_ICON) rect.left = iconLeft, rect.right = iconRight;
    // In a column narrower than the icon the label becomes empty, not negative: with a width of 10
    // and an image of 16 it begins and ends at 10.
    if (part == LVIR_LABEL) rect.left = std::min<int>(iconRight, rect.right);
    return true;
}

int ListWindow::PerLine() const {
    // A line is a row of cells, but with LVS_LIST it is a column, because there the indices run
    // downward.
    if (View() == LVS_REPORT) return 1;
    const CRect view = ViewRect();
    const CSize cell = CellSize();
    return std::max<int>(View() == LVS_LIST ? view.Height() / cell.cy : view.Width() / cell.cx, 1);
}

// All rows have the same size, so their indices are calculated from the area, without looking at each row.
std::vector<int> ListWindow::RowsIn(const CRect& area) const {
    std::vector<int> result;
    if (layoutIsOld || !Count()) return result;
    const bool isList = View() == LVS_LIST;
    const int perLine = PerLine();
    const CSize cell = View() == LVS_REPORT ? CSize(1, RowHeight()) : CellSize();
    // The size of a line in the direction in which lines follow each other: the width with
    // LVS_LIST, otherwise the height.
    const int length = isList ? cell.cx : cell.cy;
    // Adds all rows of the lines that the range from `from` to `to` touches. With lines of 20
    // pixels, 3 per line and 10 rows, 25 to 45 gives first = 3 and last = 9, so rows 3 to 8.
    const auto add = [&](int from, int to, int begin, int count, const std::vector<int>* rowsOfGroup) {
        const int first = std::max((from - begin) / length, 0) * perLine;
        const int last = to < begin ? 0 : std::min(((to - begin) / length + 1) * perLine, count);
        for (int i = first; i < last; ++i)
            result.push_back(rowsOfGroup ? (*rowsOfGroup)[static_cast<size_t>(i)] : i);
    };
    const int from = isList ? area.left + scroll.x : area.top - headerHeight + scroll.y;
    // `to` belongs to the range. An empty area still counts as one pixel.
    const int to = from + std::max(isList ? area.Width() : area.Height(), 1) - 1;
    if (places.empty()) return add(from, to, 0, Count(), nullptr), result;
    // Each group has lines of its own, so the calculation starts again at the first row of each
    // group in the range.
    for (const Group& group : groups)
        if (!group.Has(LVGS_COLLAPSED) && group.rect.bottom > from && group.rect.top <= to)
            add(from, to, FirstRowOf(group), static_cast<int>(group.rows.size()), &group.rows);
    return result;
}

int ListWindow::RowAt(CPoint point) const {
    // Points on the column header are outside the view and hit no row.
    if (!ViewRect().PtInRect(point)) return -1;
    CRect rect;
    // RowsIn returns the whole line, including the cells beside the point, so each rectangle is
    // tested.
    for (const int row : RowsIn(CRect(point, CSize(1, 1))))
        if (RowRect(row, rect) && rect.PtInRect(point)) return row;
    return -1;
}

int ListWindow::HitTest(LVHITTESTINFO& info, bool withGroups) {
    info.flags = LVHT_NOWHERE;
    info.iItem = info.iGroup = -1, info.iSubItem = 0;
    const CPoint point = info.pt;
    if (showsGroups)
        for (size_t i = 0; i < groups.size(); ++i) {
            const CRect rect = groups[i].rect + CPoint(-scroll.x, headerHeight - scroll.y);
            if (!rect.PtInRect(point)) continue;
            info.iGroup = static_cast<int>(i);
            // Below the header strip the search goes on with the rows, and iGroup stays set.
            if (groups[i].Has(LVGS_NOHEADER) || point.y >= rect.top + groupBorders.top) break;
            info.flags = LVHT_EX_GROUP_HEADER;
            // Callers that do not ask for groups get -1, but iGroup and the flags are filled in
            // anyway.
            return withGroups ? info.iGroup : -1;
        }
    const int row = RowAt(point);
    if (row < 0) return -1;
    info.iItem = row;
    CRect bounds, icon;
    RowRect(row, bounds);
    PartRect(row, LVIR_ICON, icon);
    const int column = View() == LVS_REPORT && header ? static_cast<int>(header->Items().size()) : 0;
    // The last column that begins at or before the point wins.
    for (int i = 0; i < column; ++i)
        if (point.x >= bounds.left + header->Left(i)) info.iSubItem = i;
    // Without check boxes StateWidth is 0, so the first case does not apply to a point inside the
    // row.
    info.flags = point.x < bounds.left + StateWidth() ? LVHT_ONITEMSTATEICON
                 : icon.PtInRect(point)               ? LVHT_ONITEMICON
                                                      : LVHT_ONITEMLABEL;
    return row;
}

// Scrolling

void ListWindow::UpdateScrollBars() {
    // A function rather than a value, because showing or hiding a bar changes the view. It must be
    // called after both bars are set.
    const auto limit = [&] {
        const CRect view = ViewRect();
        return CPoint(std::max<int>(content.cx - view.Width(), 0),
                      std::max<int>(content.cy - view.Height(), 0));
    };
    if (!HasStyle(LVS_NOSCROLL)) {
        const CRect view = ViewRect();
        // A bar stops at nMax - nPage + 1. With a content of 500 and a view of 200 that is 499 -
        // 200 + 1 = 300, the same limit as in ScrollTo.
        const SCROLLINFO vertical{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
                                  .nMax = std::max<int>(content.cy - 1, 0),
                                  .nPage = static_cast<UINT>(std::max(view.Height(), 1)),
                                  .nPos = scroll.y};
        SetScrollInfo(window, SB_VERT, &vertical, TRUE);
        // Icons are arranged within the width of the view, so they never need a horizontal bar.
        const int width = View() == LVS_ICON ? std::min<int>(content.cx, ViewRect().Width()) : content.cx;
        const SCROLLINFO horizontal{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
                                    .nMax = std::max(width - 1, 0),
                                    .nPage = static_cast<UINT>(std::max(ViewRect().Width(), 1)),
                                    .nPos = scroll.x};
        SetScrollInfo(window, SB_HORZ, &horizontal, TRUE);
    }
    const CPoint last = limit();
    // If the content has shrunk, the position moves back: with a content of 300 and a view of 200,
    // 250 becomes 100.
    scroll = {std::min(scroll.x, last.x), std::min(scroll.y, last.y)};
    header->SetOffset(scroll.x);
}

void ListWindow::ScrollTo(CPoint place) {
    const CRect view = ViewRect();
    // Callers may pass any position, since it is limited here.
    place.x = std::clamp<int>(place.x, 0, std::max<int>(content.cx - view.Width(), 0));
    place.y = std::clamp<int>(place.y, 0, std::max<int>(content.cy - view.Height(), 0));
    // Without movement there is no repaint and no LVN_ENDSCROLL.
    if (place == scroll) return;
    scroll = place;
    if (!HasStyle(LVS_NOSCROLL)) {
        SetScrollPos(window, SB_VERT, scroll.y, TRUE);
        SetScrollPos(window, SB_HORZ, scroll.x, TRUE);
    }
    header->SetOffset(scroll.x);
    Invalidate();
    SendCacheHint();
    // This comes last because the handler can run any program code, and nothing is done here
    // afterwards.
    Notify(LVN_ENDSCROLL);
}

void ListWindow::OnScroll(bool isVertical, int code) {
    EnsureLayout();
    const CRect view = ViewRect();
    const int page = isVertical ? view.Height() : view.Width();
    const int line = isVertical ? ScrollLine(Kind(), LineDistance()) : Scaled(20);
    CPoint place = scroll;
    // Only the coordinate of the moved bar changes through this reference; the other one is kept.
    LONG& at = isVertical ? place.y : place.x;
    // A page is one line shorter than the view, so one line stays in sight: with 200 and 20 it is
    // 180. In a very small view it is still one line.
    at = GetScrollTarget(window, isVertical ? SB_VERT : SB_HORZ, code, at, line, std::max(page - line, line));
    ScrollTo(place);
}

void ListWindow::EnsureVisible(int row) {
    CRect rect;
    if (!RowRect(row, rect)) return;
    const CRect view = ViewRect();
    CPoint place = scroll;
    // The bottom edge is handled first and the top edge second, so a row taller than the view
    // shows its beginning. A row from 80 to 140 in a view of 100 moves the position by 40.
    if (rect.bottom > view.bottom) place.y += rect.bottom - view.bottom;
    if (rect.top - (place.y - scroll.y) < view.top) place.y = scroll.y + rect.top - view.top;
    // Only LVS_LIST has rows beside the view. In report view the horizontal position is left
    // alone.
    if (View() == LVS_LIST) {
        if (rect.right > view.right) place.x += rect.right - view.right;
        if (rect.left - (place.x - scroll.x) < view.left) place.x = scroll.x + rect.left - view.left;
    }
    ScrollTo(place);
}

std::pair<int, int> ListWindow::ShownRows() const {
    // {0, -1} stands for no rows, so a loop from first to last does nothing.
    if (!Count()) return {0, -1};
    const std::vector<int> shown = RowsIn(ViewRect());
    if (shown.empty()) return {0, -1};
    // With groups the rows are not in ascending order, so the smallest and largest numbers are
    // needed. Rows between them need not be visible.
    const auto [first, last] = std::ranges::minmax(shown);
    return {first, last};
}

// Tells the owner of the data which rows are visible, so that it can prepare them.
void ListWindow::SendCacheHint() {
    if (!IsOwnerData()) return;
    const auto shown = ShownRows();
    if (shown == hintedRows || shown.second < shown.first) return;
    // Stored before sending, so that a layout or scrolling caused by the handler does not repeat
    // the same hint.
    hintedRows = shown;
    NMLVCACHEHINT hint;
    hint.iFrom = shown.first, hint.iTo = shown.second;
    Send(LVN_ODCACHEHINT, hint);
}

// Queries and groups

LRESULT ListWindow::HandleGeometry(UINT message, WPARAM wParam, LPARAM lParam) {
    const int row = static_cast<int>(wParam);
    // The group messages are left out: several of them change the layout, and LVM_GETGROUPRECT
    // updates it itself.
    if (message != LVM_SETICONSPACING && message < LVM_INSERTGROUP) EnsureLayout();
    switch (message) {
        case LVM_GETITEMRECT: {
            auto& result = *reinterpret_cast<RECT*>(lParam);
            CRect rect;
            // On entry, `left` holds the wanted part; the result then overwrites it.
            if (!PartRect(row, result.left, rect)) return FALSE;
            result = rect;
            return TRUE;
        }
        case LVM_GETSUBITEMRECT: {
            auto& result = *reinterpret_cast<RECT*>(lParam);
            CRect rect;
            // On entry, `top` holds the column and `left` the part.
            if (!CellRect(row, result.top, result.left, rect)) return FALSE;
            result = rect;
            return TRUE;
        }
        case LVM_GETITEMPOSITION: {
            CRect rect;
            if (!PartRect(row, LVIR_ICON, rect)) return FALSE;
            *reinterpret_cast<POINT*>(lParam) = rect.TopLeft();
            return TRUE;
        }
        case LVM_HITTEST:
            // The group headers count only if wParam is -1.
            return HitTest(*reinterpret_cast<LVHITTESTINFO*>(lParam), row == -1);
        case LVM_ENSUREVISIBLE:
            if (!IsRow(row)) return FALSE;
            EnsureVisible(row);
            return TRUE;
        case LVM_SCROLL:
            ScrollTo(scroll + CPoint(row, static_cast<int>(lParam)));
            return TRUE;
        case LVM_REDRAWITEMS: {
            CRect rect, dirty;
            // Only visible rows are looked at, so a range over a huge list costs no more than one
            // page.
            for (const int each : RowsIn(ViewRect()))
                if (each >= row && each <= lParam && RowRect(each, rect)) dirty |= rect;
            if (!dirty.IsRectEmpty()) Invalidate(dirty);
            return TRUE;
        }
        case LVM_GETTOPINDEX:
            return std::max(ShownRows().first, 0);
        case LVM_GETCOUNTPERPAGE:
            return std::max(ViewRect().Height() / std::max(RowHeight(), 1), 1);
        case LVM_SETICONSPACING: {
            const CSize former = spacing.cx > 0 && spacing.cy > 0 ? spacing : CellSize();
            // The values are signed, so -1 for both restores the standard spacing, because
            // CellSize uses only positive values.
            spacing = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
            layoutIsOld = true;
            Invalidate();
            return MAKELONG(static_cast<UINT>(former.cx), static_cast<UINT>(former.cy));
        }
        case LVM_SETHOTITEM: {
            const int former = hotRow;
            SetHot(IsRow(row) ? row : -1);
            return former;
        }
        case LVM_GETHOTITEM:
            return hotRow;
        case LVM_SETHOTCURSOR:
            return reinterpret_cast<LRESULT>(std::exchange(hotCursor, reinterpret_cast<HCURSOR>(lParam)));
        case LVM_APPROXIMATEVIEWRECT: {
            // wParam is the index of the last row to measure.
            const int count = std::clamp(row + 1, 0, Count()), proposed = GET_X_LPARAM(lParam);
            const bool isReport = View() == LVS_REPORT;
            const CSize cell = isReport ? CSize(0, RowHeight()) : CellSize();
            const int width = proposed > 0 ? proposed : ViewRect().Width();
            const int perLine = isReport ? 1 : std::max<int>(width / std::max<int>(cell.cx, 1), 1);
            int height = (count + perLine - 1) / perLine * static_cast<int>(cell.cy) + headerHeight;
            // The height of headers and borders is known only for the whole content, so it is used
            // only if all rows are to be measured.
            if (!places.empty() && count == Count()) height = content.cy + headerHeight;
            // Each half of the result has 16 bits, and a larger size would spill over or be cut
            // off.
            return MAKELONG(static_cast<UINT>(std::min(width, 0xFFFF)),
                            static_cast<UINT>(std::min(height, 0xFFFF)));
        }
        default:
            return HandleGroups(message, wParam, lParam);
    }
}

ListWindow::Group* ListWindow::FindGroup(int id) {
    // The pointer leads into the vector and becomes invalid when groups are added or removed.
    const auto found = std::ranges::find(groups, id, &Group::id);
    return found == groups.end() ? nullptr : &*found;
}

void ListWindow::SetGroupState(Group& group, UINT state, UINT mask) {
    const UINT former = group.state;
    // Only bits in the mask change; the others keep their former value.
    group.state = (former & ~mask) | (state & mask);
    if (group.state == former) return;
    layoutIsOld = true;
    Invalidate();
    // Other state bits cause a new layout and a repaint, but no notification.
    if (!((group.state ^ former) & LVGS_COLLAPSED)) return;
    NMLVGROUP notification;
    notification.iGroupId = group.id, notification.uOldState = former, notification.uNewState = group.state;
    // The handler should find the rows in their new places. It may also change the groups, so
    // `group` is not used after sending.
    Relayout();
    Send(LVN_GROUPSTATECHANGED, notification);
}

LRESULT ListWindow::HandleGroups(UINT message, WPARAM wParam, LPARAM lParam) {
    // The state is not read here, because a new group takes it as it is, while an existing one
    // needs the mask and the notification of SetGroupState.
    const auto read = [](Group& group, const LVGROUP& record) {
        if (record.mask & LVGF_GROUPID) group.id = record.iGroupId;
        if ((record.mask & LVGF_HEADER) && record.pszHeader) group.header = record.pszHeader;
    };
    // For LVM_INSERTGROUP wParam is an index and not an id, so that case does not use this
    // pointer.
    Group* const group = FindGroup(static_cast<int>(wParam));
    switch (message) {
        case LVM_INSERTGROUP: {
            const auto& record = *reinterpret_cast<const LVGROUP*>(lParam);
            const auto index = static_cast<int>(wParam);
            // A negative index appends the group, and one that is too large is reduced: with 3
            // groups, 10 becomes 3.
            const size_t place = index < 0 ? groups.size() : std::min<size_t>(wParam, groups.size());
            Group added;
            read(added, record);
            if (record.mask & LVGF_STATE) added.state = record.state;
            groups.insert(groups.begin() + static_cast<ptrdiff_t>(place), std::move(added));
            layoutIsOld = true;
            Invalidate();
            return static_cast<LRESULT>(place);
        }
        case LVM_SETGROUPINFO: {
            const auto& record = *reinterpret_cast<const LVGROUP*>(lParam);
            if (!group) return -1;
            read(*group, record);
            // Copied because the handler called by SetGroupState may remove the group.
            const int id = group->id;
            if (record.mask & LVGF_STATE) SetGroupState(*group, record.state, record.stateMask);
            Invalidate();
            return id;
        }
        case LVM_GETGROUPINFO: {
            auto& record = *reinterpret_cast<LVGROUP*>(lParam);
            if (!group) return -1;
            if (record.mask & LVGF_STATE) record.state = group->state & record.stateMask;
            if (record.mask & LVGF_GROUPID) record.iGroupId = group->id;
            if ((record.mask & LVGF_HEADER) && record.pszHeader && record.cchHeader > 0) {
                // One character is kept for the terminating zero: with cchHeader = 5, "Folders"
                // becomes "Fold".
                const size_t length =
                    std::min(group->header.size(), static_cast<size_t>(record.cchHeader) - 1);
                group->header.copy(record.pszHeader, length);
                record.pszHeader[length] = 0;
            } else if (record.mask & LVGF_HEADER) {
                // Without a usable buffer the caller gets a pointer to the group's own text, which
                // is valid only until that text changes or the group goes away.
                record.pszHeader = group->header.data();
            }
            return group->id;
        }
        case LVM_GETGROUPSTATE:
            return group ? group->state & static_cast<UINT>(lParam) : 0;
        case LVM_GETGROUPCOUNT:
            return static_cast<LRESULT>(groups.size());
        case LVM_GETGROUPRECT: {
            auto& result = *reinterpret_cast<RECT*>(lParam);
            EnsureLayout();
            if (!group || !showsGroups || group->rect.IsRectEmpty()) return FALSE;
            // `top` holds the wanted part on entry, so it has to be read before the result is
            // written.
            const bool isHeader = result.top == LVGGR_HEADER;
            CRect rect = group->rect + CPoint(-scroll.x, headerHeight - scroll.y);
            if (isHeader) rect.bottom = rect.top + (group->Has(LVGS_NOHEADER) ? 0 : groupBorders.top);
            result = rect;
            return TRUE;
        }
        case LVM_SETGROUPMETRICS: {
            const auto& record = *reinterpret_cast<const LVGROUPMETRICS*>(lParam);
            if (record.mask & LVGMF_BORDERSIZE)
                groupBorders = {static_cast<int>(record.Left), static_cast<int>(record.Top),
                                static_cast<int>(record.Right), static_cast<int>(record.Bottom)};
            layoutIsOld = true;
            Invalidate();
            return 0;
        }
        case LVM_ENABLEGROUPVIEW: {
            const bool former = std::exchange(showsGroups, wParam != 0);
            // The result is 0 if nothing changes and 1 if the view was switched.
            if (former == showsGroups) return 0;
            layoutIsOld = true;
            Invalidate();
            return 1;
        }
        case LVM_ISGROUPVIEWENABLED:
            return showsGroups;
        case LVM_REMOVEALLGROUPS:
            // The rows keep their group ids, so they find their places again when groups with
            // these ids are inserted.
            groups.clear();
            layoutIsOld = true;
            Invalidate();
            return 0;
        default:
            return Default(message, wParam, lParam);
    }
}

}  // namespace TmsControls
