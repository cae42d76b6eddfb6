// Columns, the size of rows and cells, and how much room the list wants.
#include <algorithm>

#include "controls/ListBox.h"
#include "items/ColumnWidths.h"
#include "platform/windows/desktop.h"

// Moves the rectangle of the first column's icon or label to the right of the check box.
static CRect BehindCheckBox(CRect rect, int part, int width) {
    // An icon moves as a whole and keeps its width. A label keeps its right edge and only loses
    // room on the left, and the clamp keeps it from turning inside out if the check box is wider
    // than the label.
    if (part == LVIR_ICON) rect.OffsetRect(width, 0);
    if (part == LVIR_LABEL) rect.left = std::min<int>(rect.left + width, rect.right);
    return rect;
}

// Returns false and leaves `rect` alone if the native list has no rectangle for the row.
// LVM_GETITEMRECT reads the wanted part from the `left` member, so the rectangle is input and
// output at once.
bool WListBox::RowRect(int row, CRect& rect, int part) const {
    RECT found{.left = part};
    if (!AskList(LVM_GETITEMRECT, static_cast<WPARAM>(row), reinterpret_cast<LPARAM>(&found))) return false;
    rect = part == LVIR_BOUNDS ? CRect(found) : BehindCheckBox(found, part, CheckWidth(found));
    return true;
}

// As in RowRect, `left` carries the wanted part, and here `top` carries the column. Only column 0
// has a check box, so the other columns are returned as the native list reports them.
bool WListBox::CellRect(int row, int column, int part, CRect& rect) const {
    RECT found{.left = part, .top = column};
    if (!AskList(LVM_GETSUBITEMRECT, static_cast<WPARAM>(row), reinterpret_cast<LPARAM>(&found)))
        return false;
    rect = column ? CRect(found) : BehindCheckBox(found, part, CheckWidth(found));
    return true;
}

// Columns

void WListBox::OnHeaderItemsChanged() {
    if (!HasWindow()) return;
    const HWND headerWindow = reinterpret_cast<HWND>(AskList(LVM_GETHEADER));
    if (!headerWindow) return;
    // Column 0 is deleted until the header is empty, because the others move up after each
    // deletion. A failed deletion ends the loop too, otherwise it would run forever.
    while (::SendMessageW(headerWindow, HDM_GETITEMCOUNT, 0, 0) > 0 && DeleteColumn(0)) {
    }
    // Both resets are needed. The first keeps FitColumns from returning early when the width and
    // number of columns are the same as before. The second keeps it from comparing the provisional
    // widths set below with those of the former columns and taking the difference for a drag by
    // the user.
    lastColumnLayout = {-1, -1};
    fittedColumns.clear();
    headerNodes =
        headerItems->IsValid() ? headerItems->GetNodes(L"descendant-or-self::itemData") : WXmlNodeList();
    CRect client;
    GetClientRect(&client);
    const int count = static_cast<int>(headerNodes.Count());
    // There is at least one entry, so that column 0 has an attribute even without header nodes. In
    // that case a single column as wide as the window shows "@text".
    columnAttributes.assign(std::max<size_t>(headerNodes.Count(), 1), Str());
    if (!count) {
        columnAttributes[0] = L"@text";
        InsertColumn(0, L"", LVCFMT_LEFT, client.Width(), -1);
    }
    for (int i = 0; i < count; ++i) {
        const WXmlNode& node = headerNodes[static_cast<size_t>(i)];
        InsertColumn(i, GetItemNodeText(node).c_str(), LVCFMT_LEFT, client.Width() / count, -1);
        columnAttributes[static_cast<size_t>(i)] = node.Attribute(L"@xpath").GetString();
    }
    if (count && headersVisible)
        ModifyStyle(LVS_NOCOLUMNHEADER, 0);
    else
        ModifyStyle(0, LVS_NOCOLUMNHEADER);
    OnItemsChanged();
}

// Returns the widest text among the first rows, as many as CountMeasuredRows allows, plus a margin
// of 4 scaled units on both sides. Column 0 also gets the room left of its text, up to the icon's
// right edge, which includes the check box because RowRect shifts the icon. At 96 dpi, a text of
// 80 pixels and a lead of 20 give 80 + 8 + 20 = 108.
int WListBox::MeasureColumn(int column) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    int widest = 0, lead = 0;
    for (int row = 0; row < CountMeasuredRows(RowCount()); ++row) {
        widest =
            std::max<int>(widest, metrics.TextExtent(GetCellText(row, column), Glazier::Font_Default).cx);
        CRect icon, bounds;
        if (!column && !lead && RowRect(row, icon, LVIR_ICON) && RowRect(row, bounds))
            lead = icon.right - bounds.left;
    }
    return widest + 2 * metrics.ScaleH(4) + lead;
}

// The result has one entry per growing column, not per column: if columns 0 and 2 grow, entry 1
// belongs to column 2. It is empty outside the report view.
std::vector<int> WListBox::MeasureGrowingColumns() {
    std::vector<int> widths;
    for (int i = 0; IsReport() && static_cast<size_t>(i) < headerNodes.Count(); ++i)
        if (headerNodes[static_cast<size_t>(i)].Attribute(L"@length").GetString().EndsWith(L"+"))
            widths.push_back(MeasureColumn(i));
    return widths;
}

void WListBox::UpdateColumnWidths() {
    if (!HasWindow() || !IsReport()) return;
    // If the first pass makes a scroll bar appear, the client width shrinks, say from 500 to 483,
    // and the second pass fits the columns to that. The limit of two stops an endless alternation
    // between widths with and without the scroll bar.
    for (int pass = 0; pass < 2; ++pass) {  // new widths may show or hide a scroll bar
        AskList(LVM_GETTOPINDEX);           // lays the list out and updates its scroll bars
        if (!FitColumns()) return;
    }
}

bool WListBox::FitColumns() {
    const HWND headerWindow = reinterpret_cast<HWND>(AskList(LVM_GETHEADER));
    const int count = static_cast<int>(::SendMessageW(headerWindow, HDM_GETITEMCOUNT, 0, 0));
    if (count <= 0) return false;
    CRect client;
    GetClientRect(&client);
    if (count > 1) client.DeflateRect(1, 1);
    const int width = client.Width();
    // The new layout is stored even when it equals the old one, so a repeated call with the same
    // width does no measuring. Whoever needs a new fit at the same width must reset
    // lastColumnLayout first.
    if (std::exchange(lastColumnLayout, {width, count}) == std::pair(width, count)) return false;
    const auto setWidth = [&](int column, int columnWidth) {
        HDITEMW item{.mask = HDI_WIDTH, .cxy = columnWidth};
        ::SendMessageW(headerWindow, HDM_SETITEMW, static_cast<WPARAM>(column),
                       reinterpret_cast<LPARAM>(&item));
    };
    if (count == 1) {
        setWidth(0, width);
        return true;
    }

    const std::vector<int> widths = FitColumnWidths(headerNodes, width, GetLayoutMetrics(),
                                                    [this](int column) { return MeasureColumn(column); });
    // Scaling 1000 yields the display scale in thousandths, for example 1500 at 144 dpi. The
    // former scale is needed below to convert widths that the user has set.
    const int unit = GetLayoutMetrics().ScaleH(1000), formerUnit = std::exchange(fittedUnit, unit);
    const std::vector<FittedColumn> former = std::exchange(fittedColumns, {});
    for (size_t i = 0; i < static_cast<size_t>(count) && i < widths.size(); ++i) {
        HDITEMW item{.mask = HDI_WIDTH};
        ::SendMessageW(headerWindow, HDM_GETITEMW, i, reinterpret_cast<LPARAM>(&item));
        // A header width that differs from the one set here last time can only be kept by marking
        // the column as dragged. The mark is carried over from fit to fit until
        // OnHeaderItemsChanged clears the list.
        const bool isDragged = i < former.size() && (former[i].isDragged || former[i].width != item.cxy);
        // A dragged column keeps its width apart from the display scale: 120 pixels at 1000 become
        // 120 * 1500 / 1000 = 180 at 1500. The other columns take the newly fitted width.
        fittedColumns.push_back({isDragged ? MulDiv(item.cxy, unit, formerUnit) : widths[i], isDragged});
        setWidth(static_cast<int>(i), fittedColumns[i].width);
    }
    return true;
}

LRESULT WListBox::OnColumnClick(NMLISTVIEW* click) {
    // Writing a property at once can run code that destroys this control, so the second write
    // happens only if it still exists. A click on the sorted column reverses the order; another
    // column starts ascending.
    const Alive alive(this);
    const int column = click->iSubItem;
    if (column == columnSelection) {
        sortAscending.WriteAtOnce(!sortAscending);
    } else {
        columnSelection.WriteAtOnce(column);
        if (alive) sortAscending.WriteAtOnce(1);
    }
    return 1;
}

// Rows and cells

// Sets an empty image list of this size, which determines the height of the rows. For custom cells, `size` is
// that of a whole cell. An empty size removes the image list.
void WListBox::ApplyRowImageList(CSize size) {
    if (!HasWindow()) return;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const SelectionPlace former = GetSelectionPlace();
    // A cell of 100 by 80 pixels gets an image list of 84 by 79. If nothing positive remains, no
    // image list is created below.
    if (mode->hasCustomCells) size = CSize(size.cx - 16, size.cy - 1);
    // The native list has to let go of the old image list before rowImages, its owner, is replaced
    // at the end.
    for (const int kind : {LVSIL_NORMAL, LVSIL_SMALL, LVSIL_STATE}) SetImageList(nullptr, kind);
    if (fitCaptionMaxWidth >= 0 && fittedCell.cx >= 1 && fittedCell.cy >= 1)
        SetIconSpacing(metrics.ScaleH(fittedCell.cx) + metrics.ScaleH(cellMargin.cx),
                       metrics.ScaleV(fittedCell.cy) + metrics.ScaleV(cellMargin.cy));
    auto images = std::make_unique<CImageList>();
    if (size.cx > 0 && size.cy > 0 && images->Create(size.cx, size.cy, ILC_COLOR32, 0, 1)) {
        SetImageList(images.get(), LVSIL_NORMAL);
        SetImageList(images.get(), LVSIL_SMALL);
    }
    rowImages = std::move(images);
    ShowSelection(former);
}

void WListBox::OnIconSizeChanged() {
    if (!HasWindow()) return;
    if (!mode->hasCustomCells) {
        const Glazier::IMetrics& metrics = GetLayoutMetrics();
        const int side = metrics.ScaleH(std::max<int>(iconSize, -1));  // negative: removes the image list
        // With an iconSize of 0, the image list is 1 pixel wide and only gives the row the height
        // of a line of text plus a small margin. Custom cells are skipped here because
        // ApplyItemSpacing sets their size.
        ApplyRowImageList(iconSize == 0
                              ? CSize(1, metrics.TextHeight(Glazier::Font_Default) + metrics.ScaleV(4))
                              : CSize(side, side));
    }
    if (autoHeight) InvalidateParentLayout();
}

void WListBox::ApplyItemSpacing(bool keepsSelectionVisible) {
    if (!HasWindow()) return;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const SelectionPlace former = keepsSelectionVisible ? GetSelectionPlace() : SelectionPlace();
    CSize spacing(metrics.ScaleH(itemSpacing->cx), metrics.ScaleV(itemSpacing->cy));
    extraWidth = 0;
    CRect client;
    GetClientRect(&client);
    // The conditions guarantee at least one cell per line, so the divisions are valid. With a
    // width of 500 and cells of 120, 4 cells fit and 20 pixels remain; each cell gets 20 / 4 = 5
    // more and becomes 125 wide.
    if (useExcessWidth && !IsReport() && spacing.cx > 0 && client.Width() >= spacing.cx) {
        const int perLine = client.Width() / spacing.cx;
        extraWidth = client.Width() % spacing.cx / perLine;
        spacing.cx += extraWidth;
    }
    if (mode->hasCustomCells) ApplyRowImageList(spacing);
    SetIconSpacing(spacing.cx, spacing.cy);
    if (keepsSelectionVisible) ShowSelection(former);
}

// Makes all cells as wide as the widest caption or the largest "minWidth", whichever is wider, but not wider
// than fitCaptionMaxWidth (0: no limit).
void WListBox::FitCellSize() {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // Converts pixels to units at 96 dpi, for example 150 pixels at 144 dpi to 100. Positive sizes
    // stay at least 1, because ApplyRowImageList ignores a fitted cell smaller than that.
    const auto toLogical = [](int pixels, int dpi) {
        return pixels > 0 ? std::max(pixels * 96 / dpi, 1) : pixels;
    };
    int widest = -1;
    for (const WXmlNode& node : items->GetNodes(L"./itemData")) {
        const Str text = node.Attribute(L"@text").GetString();
        widest = std::max({widest, static_cast<int>(metrics.TextExtent(text, Glazier::Font_Default).cx),
                           metrics.ScaleH(node.Attribute(L"@minWidth").GetInt())});
    }
    const int limit = metrics.ScaleH(fitCaptionMaxWidth), height = metrics.ScaleV(iconSize);
    int width = widest + metrics.ScaleH(4);
    // At 96 dpi, a widest caption of 150 gives 154, which a limit of 100 cuts to 100. With the
    // margin of 8, three such cells per line then make a preferred width of 324.
    if (limit > 0) width = std::min(width, limit);
    fittedCell = {toLogical(width, metrics.DpiX()), toLogical(height, metrics.DpiY())};
    cellMargin = {8, 8};
    gridPreferred = {(cellMargin.cx + fittedCell.cx) * gridSize->cx,
                     (cellMargin.cy + fittedCell.cy) * gridSize->cy};
    // fittedCell and cellMargin must be set by now, since ApplyRowImageList derives the icon
    // spacing from them.
    ApplyRowImageList({width, height});
    InvalidateParentLayout();
}

// Keeping the selection in view

int WListBox::FirstSelectedRow() const {
    const int selected = NextRow(-1, LVNI_SELECTED);
    // Without a selected row, a list with check boxes falls back to the first row whose state
    // image is not number 1 (0x1000), by list view convention the empty box. Virtual rows are not
    // searched.
    if (selected >= 0 || UsesVirtualRows() || !showCheckBoxes) return selected;
    for (int row = 0; row < RowCount(); ++row)
        if ((RowState(row) & LVIS_STATEIMAGEMASK) != 0x1000) return row;
    return -1;
}

WListBox::SelectionPlace WListBox::GetSelectionPlace() const {
    CRect client, rect;
    GetClientRect(&client);
    // Before the first painting there is no place worth keeping, and the empty result makes
    // ShowSelection do nothing. A row counts as visible if its top left corner is in the window,
    // even if its lower part is cut off.
    const int row = isPainted ? FirstSelectedRow() : -1;
    if (row < 0 || !RowRect(row, rect)) return {};
    return {.isVisible = client.PtInRect(rect.TopLeft()) != 0, .top = static_cast<int>(rect.top)};
}

void WListBox::ShowSelection(const SelectionPlace& former) {
    // A selection that was out of view before stays there, so the list does not jump back to a row
    // the user has scrolled away from.
    if (!former.isVisible) return;
    const SelectionPlace now = GetSelectionPlace();
    if (now.isVisible && now.top == former.top) return;
    const int row = FirstSelectedRow();
    if (row < 0) return;
    // Scrolls to the end first, so that the selected row then appears as far up as possible.
    EnsureVisible(RowCount() - 1, FALSE);
    EnsureVisible(row, FALSE);
}

void WListBox::SaveScrollPosition() {
    SCROLLINFO info{.fMask = SIF_RANGE | SIF_POS};
    // An extent of 0 means that nothing is saved. An existing record is not overwritten, so
    // several changes in a row all start from the same position and do not add up rounding errors.
    // nMax is inclusive, hence the 1.
    if (!savedScroll.extent && isPainted && GetScrollInfo(SB_VERT, &info))
        savedScroll = {info.nPos, info.nMax + 1, GetSelectionPlace().isVisible};
}

void WListBox::RestoreScrollPosition() {
    if (!savedScroll.extent || !HasWindow()) return;
    AskList(LVM_GETTOPINDEX);  // lays the rows out
    SCROLLINFO info{.fMask = SIF_RANGE | SIF_POS};
    if (!GetScrollInfo(SB_VERT, &info)) return;
    // Keeps the relative position: 300 of 2000 becomes 450 of 3000. The wide type keeps the
    // product from overflowing. LVM_SCROLL expects a distance, so the present position is
    // subtracted.
    const long long place = (info.nMax + 1LL) * savedScroll.position / savedScroll.extent;
    if (place != info.nPos) AskList(LVM_SCROLL, 0, static_cast<LPARAM>(place - info.nPos));
    if (const int row = savedScroll.showsSelection ? FirstSelectedRow() : -1; row >= 0)
        EnsureVisible(row, FALSE);
}

void WListBox::OnWindowPosChanging(WINDOWPOS* place) {
    // The place has to be read here, while the rows still have their old layout.
    // OnWindowPosChanged uses the same condition and compares with it.
    if (!(place->flags & SWP_NOSIZE) || (place->flags & SWP_SHOWWINDOW))
        placeBeforeResize = GetSelectionPlace();
    CListCtrl::OnWindowPosChanging(place);
}

void WListBox::OnWindowPosChanged(WINDOWPOS* place) {
    const bool mayHaveNewSize = !(place->flags & SWP_NOSIZE) || (place->flags & SWP_SHOWWINDOW);
    const Alive alive(this);
    CListCtrl::OnWindowPosChanged(place);
    if (!alive || !mayHaveNewSize || !window) return;
    // Spacing comes first because it moves the cells, and the selection can only be brought back
    // afterwards. It gets false since placeBeforeResize already holds the place from before the
    // change.
    if (useExcessWidth) ApplyItemSpacing(false);
    ShowSelection(placeBeforeResize);
    RestoreScrollPosition();
    UpdateColumnWidths();
    if (navigableList) navigableList->OnListKillFocus();
}

// Layout

Framework::LayoutProperties WListBox::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    Framework::LayoutProperties properties;
    if (!IsItemVisible()) return properties;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    CSize size = gridPreferred;
    // Sizes are in unscaled units up to the scaling below. Without fitted captions, -1 in
    // customSize means "not set" and is replaced by a width of 100 or by minHeight.
    if (fitCaptionMaxWidth < 0)
        size = {customSize->cx == -1 ? 100 : customSize->cx,
                customSize->cy == -1 ? minHeight : customSize->cy};
    size = {metrics.ScaleH(size.cx), metrics.ScaleV(size.cy)};
    // If there are more rows than grid cells, say 13 in a grid of 3 by 4, room for the scroll bar
    // is added. It is already in pixels and therefore comes after the scaling.
    if (fitCaptionMaxWidth >= 0 && gridSize->cx > 0 && HasWindow() &&
        RowCount() > gridSize->cx * gridSize->cy)
        size.cx += GetSystemMetrics(SM_CXVSCROLL);
    properties.minimum = properties.preferred = size;
    properties.maximum = {65535, 65535};
    if (autoHeight && customSize->cy == -1 && HasWindow()) {
        const auto needed = static_cast<uintptr_t>(
            AskList(LVM_APPROXIMATEVIEWRECT, static_cast<WPARAM>(RowCount() - 1),
                    MAKELPARAM(static_cast<WORD>(size.cx), static_cast<WORD>(size.cy))));
        // Only the preferred height grows with the content; the minimum stays, so the container
        // can still make the list smaller and let it scroll.
        properties.preferred.cy = std::max<int>(HIWORD(needed), size.cy);
    }
    // The limit applies to the minimum too, which could otherwise exceed the maximum. Padding is
    // added afterwards and comes on top of the limit. A negative maxHeight means no limit.
    if (maxHeight >= 0) {
        const int most = metrics.ScaleV(maxHeight);
        for (CSize* const each : {&properties.preferred, &properties.minimum, &properties.maximum})
            each->cy = std::min<int>(each->cy, most);
    }
    const CRect padding = GetPadding();
    properties.Inflate({padding.left + padding.right, padding.top + padding.bottom});
    properties.stretchFlags = Framework::Stretch_Both;
    return properties;
}

void WListBox::OnSizeChanged() { InvalidateParentLayout(); }

void WListBox::OnCustomSizeChanged() {
    if (customSize->cx >= 1 && customSize->cy >= 1) InvalidateParentLayout();
}

void WListBox::InvalidateLayoutMetrics() {
    if (HasWindow()) {
        // The position must be saved before the calls below change the size of rows and cells, and
        // is restored once the base class is done. Resetting lastColumnLayout makes the next
        // FitColumns measure again even if the window keeps its width.
        SaveScrollPosition();
        SetGroupMetrics();
        lastColumnLayout = {-1, -1};
        ApplyItemSpacing(true);
        OnIconSizeChanged();
    }
    WCmnUI_UIItem_Wnd::InvalidateLayoutMetrics();
    RestoreScrollPosition();
}
