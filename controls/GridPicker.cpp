#include "controls/GridPicker.h"

#include "core/DpiScale.h"
#include "items/AfterUse.h"
#include "platform/comctl/row-marks.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/desktop.h"

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_GridPicker>> gridPicker_factoryfactory(L"gridPicker");

Framework::Theme::ARGB MeanColor(Framework::Theme::ARGB a, Framework::Theme::ARGB b) {
    const auto mean = [](int x, int y) { return static_cast<uint8_t>((x + y) / 2); };
    return {mean(a.alpha, b.alpha), mean(a.red, b.red), mean(a.green, b.green), mean(a.blue, b.blue)};
}

}  // namespace

WCmnUI_GridPicker::WCmnUI_GridPicker(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      items(MakeDelegate<&WCmnUI_GridPicker::OnItemsChanged>(this)),
      selectedItems(MakeDelegate<&WCmnUI_GridPicker::ShowBoundSelection>(this)),
      cellSize(MakeDelegate<&WCmnUI_GridPicker::OnGridChanged>(this)),
      gridSize(MakeDelegate<&WCmnUI_GridPicker::OnGridChanged>(this)) {}

BindingMap WCmnUI_GridPicker::GetBindingMap() {
    using Self = WCmnUI_GridPicker;
    static const BindingMapDestructor map{
        Prop(L"items", &Self::items),
        Prop(L"selectedItems", &Self::selectedItems),
        Prop(L"cellSize", &Self::cellSize, CSize(15, 15)),
        Prop(L"gridSize", &Self::gridSize, CSize(1, 8)),
        Prop(L"isItemsSelectable", &Self::isItemsSelectable, 1),
        Prop(L"isScrollable", &Self::isScrollable),
        Prop(L"hasGridBorder", &Self::hasGridBorder, 1),
        Event<void()>(L"onDoubleClick", &Self::onDoubleClick),
        Event<void()>(L"onDrag", &Self::onDrag),
        Event<void()>(L"onDeleteKey", &Self::onDeleteKey),
    };
    return map;
}

int WCmnUI_GridPicker::CreateItem(CWnd* parent) try {
    cellSize.InitValue();
    gridSize.InitValue();
    window = this;
    OnItemCreated();
    cellSize.Update(true);
    gridSize.Update(true);
    if (!WGridPickerCtrl::Create(WS_TABSTOP, CRect(), parent, GetCommandID())) return 0;

    alwaysActive = 1;
    SetAlternateLook(1);
    isScrollable.Update(true);
    ApplyGrid();
    SetItemsOverlap(1);
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
} catch (...) {
    TmsPlatform::LogCaught();
    return 0;
}

void WCmnUI_GridPicker::ApplyGrid() {
    shownGrid = gridSize;
    const bool hasSeveralCells = GetGridCells() > 1;
    multiCell = hasSeveralCells;
    SetLogicalGridCellSize(cellSize);
    SetNumberOfCells(GetGridCells());
    ShowHilite(hasSeveralCells);
    SetFlatBorderColor(hasSeveralCells ? Framework::Theme::ARGB{}
                                       : MeanColor(Glazier::SchemeColorAt(0), Glazier::SchemeColorAt(7)));
    DWORD look = !hasSeveralCells ? GPS_SINGLECELL : GPS_GRID | (isScrollable ? GPS_SCROLLABLE : 0);
    if (onDrag.GetEventBind()->IsBound()) look |= GPS_REPORTDRAGS;
    InitializeGridPicker(look);
}

void WCmnUI_GridPicker::OnGridChanged() {
    if (!HasWindow() || (logicalCellSize == cellSize.GetValue() && shownGrid == gridSize.GetValue())) return;
    ApplyGrid();
    OnItemsChanged();
    InvalidateParentLayout();
}

// The list

void WCmnUI_GridPicker::OnItemsChanged() {
    TmsControls::RowMarks marks{
        .current = selectedCell, .placeWithoutCurrent = placeWithoutCurrent, .pressed = pressedCell};
    marks.MapToNewRows(std::exchange(shownItems, items), items.GetValue());
    placeWithoutCurrent = marks.placeWithoutCurrent;
    pressedCell = marks.pressed < 0 ? GPCELL_NONE : marks.pressed;
    const bool isSelectedByUser = !GetSelectedCellIndexes().empty();
    if (isScrollable) {
        const int place = scrollPosition;
        ShowScrollBar(0, 0);
        int cells = GetGridCells();
        if (const int count = static_cast<int>(items->GetCount()); count > cells) {
            const int columns = std::max<int>(gridSize->cx - 1, 1);  // the scroll bar covers one column
            cells = (count + columns - 1) / columns * columns;
        }
        SetNumberOfCells(cells);
        scrollPosition = place;
        ShowScrollBar(1, 1);
        if (!isItemsSelectable) {
            RemoveMultipleSelection();
            SetSelectedCell(GPCELL_NONE, 1);
        }
    }
    if (isItemsSelectable || !isScrollable) SelectItemsAgain(isSelectedByUser);
    if (hasRoomForScrollBar != NeedsRoomForScrollBar()) InvalidateParentLayout();
    Invalidate(FALSE);
}

// Selects the cell of the first item in selectedItems, and no other.
void WCmnUI_GridPicker::ShowBoundSelection() {
    RemoveMultipleSelection();
    const long long cell = selectedItems->GetCount() ? items->GetIndexOf(selectedItems->GetAtIndex(0)) : -1;
    SetSelectedCell(cell < 0 ? GPCELL_NONE : static_cast<int>(cell), 1);
    Invalidate();
}

// Selects the cells of selectedItems again after the list has changed. If the source has made the selection,
// only the cell of the first item is selected, as in ShowBoundSelection.
void WCmnUI_GridPicker::SelectItemsAgain(bool selectedByUser) {
    if (!selectedItems->GetCount() || GetMarkedItems() == selectedItems.GetValue()) return;
    ShowBoundSelection();
    if (!selectedByUser) return;
    for (const WCmnUI_ListItem& item : selectedItems.GetValue())
        if (const long long cell = items->GetIndexOf(item); cell >= 0)
            AddSelectedCellIndex(static_cast<int>(cell));
}

WCmnUI_List WCmnUI_GridPicker::GetMarkedItems() {
    std::set<int> cells = GetSelectedCellIndexes();
    if (cells.empty()) cells = {GetSelectedCell()};
    WCmnUI_List marked;
    for (const int cell : cells)
        if (IsCellValid(cell)) marked.AddItem(items->GetAtIndex(cell));
    return marked;
}

void WCmnUI_GridPicker::SelectedCellsChanged() { selectedItems = GetMarkedItems(); }

void WCmnUI_GridPicker::GPPaintCell(CDC& dc, int cell, const CRect& rect, Framework::Theme::ARGB color) {
    if (!IsCellValid(cell)) return;  // a cell without an item shows only the background
    items->GetAtIndex(cell).Paint(&dc, rect, GetLayoutMetrics(), false, false, true,
                                  IsItemEnabled() ? Framework::IImage::Plain : Framework::IImage::Disabled);
    WMultiSelectGrid::GPPaintCell(dc, cell, rect, color);
}

// Input

const AFX_MSGMAP* WCmnUI_GridPicker::GetMessageMap() const {
    static const AFX_MSGMAP map(WMultiSelectGrid::GetMessageMap(),
                                {On<WM_LBUTTONDOWN, &WCmnUI_GridPicker::OnLButtonDown>(),
                                 On<WM_KEYDOWN, &WCmnUI_GridPicker::OnKeyDown>()});
    return &map;
}

void WCmnUI_GridPicker::OnLButtonDown(UINT flags, CPoint point) {
    const int cell = GetCellFromPoint(point);
    if (!IsCellValid(cell)) return;
    if (isItemsSelectable)
        WMultiSelectGrid::OnLButtonDown(flags, point);
    else
        pressedCell = cell;  // needed for drags and double clicks, even if cells cannot be selected
}

void WCmnUI_GridPicker::ReleaseCell(int cell) {
    const Alive alive(this);
    WMultiSelectGrid::ReleaseCell(cell);
    if (alive) ReturnFocusAfterGridUse(*this, onDeleteKey);
}

// The same as DeselectHiddenRows in SelectedRows.h.
bool WCmnUI_GridPicker::DeselectHiddenItems() {
    WCmnUI_List shown;
    for (const WCmnUI_ListItem& item : selectedItems.GetValue())
        if (items->GetIndexOf(item) >= 0) shown.AddItem(item);
    if (!selectedItems.IsWritable() || shown.GetCount() == selectedItems->GetCount()) return true;
    if (!shown.GetCount()) return false;
    const Alive alive(this);
    selectedItems.WriteAtOnce(shown);
    return static_cast<bool>(alive);
}

void WCmnUI_GridPicker::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    const Alive alive(this);
    if (key == VK_DELETE && DeselectHiddenItems()) onDeleteKey.Fire();
    if (!alive) return;
    if (isItemsSelectable)
        WMultiSelectGrid::OnKeyDown(key, repeat, flags);
    else
        Default();
}

bool WCmnUI_GridPicker::GPNBeginDrag() {
    const Alive alive(this);
    onDrag.Fire();
    if (alive) ReturnFocusAfterGridUse(*this, onDeleteKey);
    return true;
}

// Layout

// The scroll bar covers the last column. If there is only one column, the control is made wider instead.
bool WCmnUI_GridPicker::NeedsRoomForScrollBar() const {
    return isScrollable && gridSize->cx == 1 && items->GetCount() > GetGridCells();
}

CSize WCmnUI_GridPicker::Measure(const Glazier::IMetrics& metrics) const {
    const CSize cell = DpiScale::ScaleSize(metrics, cellSize->cx, cellSize->cy);
    const int columns = gridSize->cx, rows = gridSize->cy;
    CSize size(cell.cx * columns, cell.cy * rows);
    if (hasGridBorder) size += CSize(columns == 1 ? 1 : columns + 1, rows == 1 ? 1 : rows + 1);
    if (NeedsRoomForScrollBar()) size.cx += GetSystemMetrics(SM_CXVSCROLL);
    return size;
}

Framework::LayoutProperties WCmnUI_GridPicker::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    if (!IsItemVisible()) return {};
    // This call also sets leftLabelSize and rightLabelSize, which are used below.
    Framework::LayoutProperties properties = WCmnUI_UIItem_Wnd::CalculateLayoutProperties(dock);
    if (!GetItemContainer()) return properties;
    const CRect padding = GetPadding();
    hasRoomForScrollBar = NeedsRoomForScrollBar();
    ShowGridLines(hasGridBorder);
    properties = {};
    properties.SetFixed(Measure(GetLayoutMetrics()) +
                        CSize(padding.left + padding.right + leftLabelSize.cx + rightLabelSize.cx,
                              padding.top + padding.bottom));
    return properties;
}
