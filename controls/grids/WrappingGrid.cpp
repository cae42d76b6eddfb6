// Cells, layout and painting. Input is in WrappingGridInput.cpp.

#include "controls/grids/WrappingGrid.h"

#include <algorithm>

#include "items/OwnActions.h"
#include "items/PaletteCells.h"
#include "platform/comctl/looks.h"
#include "platform/windows/desktop.h"

using Framework::IImage;
using Glazier::SchemeColorAt;
using TmsUtils::MakeDelegate;
using ARGB = Framework::Theme::ARGB;

namespace {

const ElementRegistration<ElementFactory<WrappingGrid>> wrappingGrid_factoryfactory(L"wrappingGrid");

// In physical pixels: the same at every display scale
constexpr int outerBorder = 2, innerMargin = 2;
constexpr int headerInset = 32, headerImage = 24;
// LayoutCells leaves the layout as it is when the client area is narrower than this.
constexpr int smallestWidth = 32;

constexpr ARGB gridGray{255, 128, 128, 128}, gridWhite{255, 255, 255, 255}, gridBlack{255, 0, 0, 0};
constexpr ARGB markedSection{255, 140, 140, 140}, separatorLine{255, 224, 224, 224};

}  // namespace

// Changes to the cells need a new layout. The two row counts affect nothing but the size that
// CalculateLayoutProperties asks for, so they just invalidate the layout of the parent.
WrappingGrid::WrappingGrid(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      WScrollMixin(static_cast<CWnd&>(*this)),
      cellSize(MakeDelegate<&WrappingGrid::RelayoutCells>(this)),
      items(MakeDelegate<&WrappingGrid::RelayoutCells>(this)),
      selectedItems(MakeDelegate<&WrappingGrid::OnSelectionChanged>(this)),
      paintBackground(MakeDelegate<&WrappingGrid::OnBorderChanged>(this)),
      splittingEnabled(MakeDelegate<&WrappingGrid::OnSplittingChanged>(this)),
      minRows(MakeDelegate<&WrappingGrid::InvalidateParentLayout>(this)),
      initialRows(MakeDelegate<&WrappingGrid::InvalidateParentLayout>(this)) {
    mixins.Add(static_cast<WScrollMixin*>(this));
}

static const OwnActions wrappingGrid_ownActions{L"@onResize"};

BindingMap WrappingGrid::GetBindingMap() {
    using Self = WrappingGrid;
    // Built on the first call and shared by all grids, which is why it holds pointers to members
    // and not to the bindings of one object.
    static const BindingMapDestructor map{
        Prop(L"cellSize", &Self::cellSize, CSize(16, 16)),
        Prop(L"items", &Self::items),
        Prop(L"selectedItems", &Self::selectedItems),
        Prop(L"selectionAnchor", &Self::selectionAnchor),
        Prop(L"paintBackground", &Self::paintBackground, 1),
        Event<void()>(L"onBeginDrag", &Self::onBeginDrag),
        Prop(L"onDragEnter", &Self::onDragEnter),
        PassiveEvent<void()>(L"onDragLeave", &Self::onDragLeave),
        Prop(L"onDragOver", &Self::onDragOver),
        Prop(L"onDrop", &Self::onDrop),
        Prop(L"onLeftClick", &Self::onLeftClick),
        Prop(L"onRightClick", &Self::onRightClick),
        Prop(L"onDoubleClick", &Self::onDoubleClick),
        Prop(L"onMouseOver", &Self::onMouseOver),
        PassiveEvent<void()>(L"onMouseLeave", &Self::onMouseLeave),
        Prop(L"onResize", &Self::onResize),
        Prop(L"splittingEnabled", &Self::splittingEnabled),
        Prop(L"topSectionText", &Self::topSectionText),
        Prop(L"bottomSectionText", &Self::bottomSectionText),
        Prop(L"topSectionImage", &Self::topSectionImage),
        Prop(L"bottomSectionImage", &Self::bottomSectionImage),
        Prop(L"scrollable", &Self::scrollable),
        Prop(L"minRows", &Self::minRows, 1),
        Prop(L"initialRows", &Self::initialRows, 1),
        Event<void()>(L"onDeleteItem", &Self::onDeleteItem),
    };
    return map;
}

int WrappingGrid::CreateItem(CWnd* parent) {
    SetForceRefresh(true);
    // Both values must be current before CreateEx: `scrollable` decides on the scroll bar style,
    // and `paintBackground` is read by OnNcCalcSize, which already runs while the window is being
    // created.
    scrollable.Update(true);
    paintBackground.Update(true);
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | (scrollable ? WS_VSCROLL : 0);
    if (!CreateEx(0, nullptr, L"", style, GetLayoutRect(), parent, GetCommandID())) return 0;
    window = this;
    if (!WCmnUI_UIItem_Wnd::CreateItem(parent)) return 0;
    Register(this);
    return 1;
}

void WrappingGrid::InvalidateLayoutMetrics() {
    WCmnUI_UIItem_Wnd::InvalidateLayoutMetrics();
    // The cell size is scaled by the metrics, so the number of columns may change with them.
    RelayoutCells();
}

// Geometry

CSize WrappingGrid::ScaledCellSize() const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    return {metrics.ScaleH(cellSize->cx), metrics.ScaleV(cellSize->cy)};
}

// With cells of 16 x 16 pixels and a gap of 1, the pitch is 17, and column 2, row 1 covers (37,
// 20) to (53, 36).
CRect WrappingGrid::CellRect(Position position) const {
    const CSize pitch = Pitch();
    const CPoint corner(innerMargin + Gap() + position.column * pitch.cx,
                        innerMargin + Gap() + position.row * pitch.cy);
    return {corner, ScaledCellSize()};
}

// The inverse of CellRect, for a point in content coordinates. The gap after a cell counts as part
// of that cell. The result can lie beyond the last column or row, so it has to go through CellAt
// before it is used as an index.
WrappingGrid::Position WrappingGrid::HitTest(CPoint point) const {
    // Without a pitch, the divisions below would be by zero. The default position of -1, -1 makes
    // CellAt return null.
    if (cells.empty() || !HasPitch()) return {};
    const CSize pitch = Pitch();
    return {(point.x - Gap() - innerMargin) / pitch.cx, (point.y - Gap() - innerMargin) / pitch.cy};
}

const WrappingGrid::Cell* WrappingGrid::CellAt(Position position) const {
    if (position.column < 0 || position.column >= columns || position.row < 0 || position.row >= rows)
        return nullptr;
    // Cells are stored row by row: with 5 columns, column 3 of row 2 is at index 13.
    const Cell& cell = cells[static_cast<size_t>(position.row * columns + position.column)];
    return cell.node.IsValid() ? &cell : nullptr;
}

// The pointer is good until the next LayoutCells, which clears the vector.
const WrappingGrid::Cell* WrappingGrid::FindCell(const TmsStringT<wchar_t>& guid) const {
    // The cells that fill up rows have an empty GUID, so a search for one would find such a cell.
    if (guid.IsEmpty()) return nullptr;
    const auto found = std::ranges::find(cells, guid, &Cell::guid);
    return found == cells.end() ? nullptr : &*found;
}

// The cell must be an element of `cells`, not a copy, because the index comes from its address.
// With 5 columns, index 13 gives column 3, row 2.
WrappingGrid::Position WrappingGrid::PositionOf(const Cell& cell) const {
    const auto index = static_cast<int>(&cell - cells.data());
    return {index % columns, index / columns};
}

// Layout

void WrappingGrid::FillRow() {
    while (GetNextColumn()) AddEmptyCell();
}

// If the grid is split by a separator line and has several columns, each row below the line begins with an
// empty cell, except the first row of a section.
void WrappingGrid::AddSection(const WXmlNode& section, int number) {
    int item = 0;
    for (const WXmlNode& node : section.GetNodes(L"./itemData")) {
        // With 4 columns, the first row below the line takes items 0 to 3, and the next one an
        // empty cell and items 4 to 6. In a single column, the empty cells would leave no room for
        // items beside them.
        if (splittingEnabled && number > 0 && item > 0 && columns > 1 && !GetNextColumn()) AddEmptyCell();
        // The place counts entries of the data, not cells, so it stays correct where empty cells
        // have been put in between.
        cells.push_back({node,
                         node.Attribute(L"@guid").GetString(),
                         node.Attribute(L"@image").GetString(),
                         {item++, number}});
    }
    // Completing the row lets the next section start in column 0 and keeps the number of cells a
    // multiple of `columns`.
    FillRow();
}

// Sets the scroll range last: if that shows or hides the scroll bar, OnSize calls this function again.
void WrappingGrid::LayoutCells(CSize client) {
    // Returns before anything is changed, so the former cells and columns stay in use. The pitch
    // must be positive for the division below.
    if (client.cx < smallestWidth || !cellSize->cx || !HasPitch()) return;
    const CSize pitch = Pitch();
    // A client area 200 wide with a gap of 1 and a pitch of 17 has room for 195 / 17 = 11 columns.
    // There is at least one, since other methods divide by `columns`.
    columns = std::max(1, (client.cx - Gap() - 2 * innerMargin) / pitch.cx);
    cells.clear();
    topSection = bottomSection = separator = CRect();

    int number = 0;
    for (const WXmlNode& section : items->GetNodes(L"./container")) {
        AddSection(section, number);
        // The first section takes up at least two rows, followed by a row of empty cells that
        // holds the separator. With 4 columns and 3 items, the cells grow from 4 to 8, the
        // separator lies in row 2, the cells grow to 12, and the next section starts in row 3.
        if (splittingEnabled && number == 0) {
            const auto topRows = static_cast<size_t>(2 * columns);
            if (cells.size() < topRows) cells.resize(topRows);
            // Has to be computed before the separator row is added: as long as it is missing, the
            // number of full rows is also the index of that row.
            const CRect row = CellRect({0, static_cast<int>(cells.size()) / columns});
            separator = CRect(innerMargin, row.top, client.cx - innerMargin, row.bottom);
            cells.resize(cells.size() + static_cast<size_t>(columns));
        }
        ++number;
    }
    rows = static_cast<int>(cells.size()) / columns;
    const int height = rows * pitch.cy + Gap() + 2 * innerMargin;
    if (!separator.IsRectEmpty()) {
        // The two areas meet in the middle of the separator row. If it reaches from 37 to 53, the
        // top section ends at 44 and the bottom one begins at 45. The latter extends to the end of
        // the client area if the content is shorter.
        const int half = separator.Height() / 2;
        topSection = CRect(0, 0, client.cx, separator.top + half - 1);
        bottomSection = CRect(0, separator.bottom - half, client.cx, std::max<int>(client.cy, height));
    }
    // One scroll step is one row. FirstVisible and LastVisible depend on this, because they divide
    // by the line size to get rows.
    ScrollSetSnapping(pitch);
    ScrollSetLineSize(pitch);
    InvalidateParentLayout();
    ScrollSetVirtualSize({client.cx, height});
}

void WrappingGrid::RelayoutCells() {
    if (!HasWindow()) return;
    CRect client;
    GetClientRect(&client);
    LayoutCells(client.Size());
    Repaint();
}

void WrappingGrid::OnSplittingChanged() {
    // Lays out again only if the separator does not match the setting: it is missing although
    // splitting is on, or present although it is off.
    if (separator.IsRectEmpty() == (splittingEnabled != 0)) RelayoutCells();
}

// Showing or hiding the border changes the size of the client area, so OnSize lays out the cells again.
void WrappingGrid::OnBorderChanged() {
    // `hasBorder` holds the state at the last OnNcCalcSize. SWP_FRAMECHANGED makes Windows send
    // that message again although neither size nor position changes.
    if (HasWindow() && hasBorder != (paintBackground != 0))
        SetWindowPos(nullptr, 0, 0, 0, 0,
                     SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void WrappingGrid::OnSize(UINT, int width, int height) {
    // Writing the state can run code that destroys this control, so no member may be touched
    // afterwards until `alive` has been checked.
    const Alive alive(this);
    // Reports the room left for cells, by the same margins that LayoutCells subtracts: a width of
    // 200 with a gap of 1 becomes 195.
    const int edges = 2 * innerMargin + Gap();
    onResize.WriteState(CSize(width - edges, height - edges));
    if (!alive) return;
    LayoutCells({width, height});
    Repaint();
}

Framework::LayoutProperties WrappingGrid::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    if (!IsItemVisible()) return {};
    // The outer border is included here, unlike in LayoutCells, because this size is for the whole
    // window and not for its client area.
    const int pitch = std::max<int>(Pitch().cy, 0), edges = Gap() + 2 * (outerBorder + innerMargin);
    const auto heightOf = [&](int count) {
        // Multiplies in 64 bits, so that a huge row count from the data ends at `endless` instead
        // of overflowing.
        return static_cast<int>(
            std::min<long long>(1LL * count * pitch + edges, Framework::LayoutProperties::endless));
    };
    // The binding is unsigned; a value too large for an int becomes negative in the cast and then
    // counts as 0.
    const int least = std::max(static_cast<int>(minRows.GetValue()), 0);
    // A split grid needs three rows even when empty: two for the top section and one for the
    // separator.
    const int wanted = std::max({rows, least, splittingEnabled ? 3 : 0});

    Framework::LayoutProperties properties;
    properties.preferred = CSize(200 + edges, heightOf(wanted));
    properties.StretchHorizontally();
    properties.StretchVertically();
    if (!scrollable) return properties;
    // A scrollable grid asks for `initialRows`, however many rows it has, and can shrink to
    // `minRows`. With 4 and 1 rows, a pitch of 17 and a gap of 1, the preferred height is 77 and
    // the minimum 26.
    properties.preferred.cy = heightOf(std::max(static_cast<int>(initialRows.GetValue()), least));
    properties.minimum.cy = std::min(heightOf(least), static_cast<int>(properties.preferred.cy));
    return properties;
}

void WrappingGrid::OnSelectionChanged() {
    if (!HasWindow()) return;
    Repaint();
    // Does not scroll to a cell that the user has clicked, so that the second click of a double click hits
    // the same cell.
    const TmsStringT<wchar_t> last = GetLastSelected().Attribute(L"@guid").GetString();
    if (last == lastChosen) return;
    // Forgets the clicked cell once the selection has moved elsewhere, so that a later selection
    // of the same cell by the source scrolls to it.
    lastChosen = {};
    if (const Cell* const cell = FindCell(last)) ScrollEnsureVisible(CellRect(PositionOf(*cell)));
}

// The border around the client area

void WrappingGrid::OnNcCalcSize(BOOL calculates, NCCALCSIZE_PARAMS* sizes) {
    // The base class goes first: it turns the window rectangle in rgrc[0] into the client
    // rectangle, without the scroll bar. The border is then taken from what remains.
    CWnd::OnNcCalcSize(calculates, sizes);
    hasBorder = paintBackground != 0;
    if (!hasBorder) return;
    CRect client = sizes->rgrc[0];
    client.DeflateRect(outerBorder, outerBorder);
    sizes->rgrc[0] = client;
}

void WrappingGrid::OnNcPaint() {
    CWnd::OnNcPaint();  // paints the scroll bar
    if (!paintBackground) return;
    CWindowDC dc(this);
    CRect frame;
    GetWindowRect(&frame);
    // A window DC has its origin at the top left corner of the window, whereas GetWindowRect gives
    // screen coordinates.
    frame.OffsetRect(-frame.left, -frame.top);
    WGlazier glazier(GetLayoutMetrics());
    // Two frames of one pixel, gray outside and white inside, fill the `outerBorder` of 2 pixels.
    glazier.FrameRectangle(&dc, frame, 1, gridGray);
    frame.DeflateRect(1, 1);
    glazier.FrameRectangle(&dc, frame, 1, gridWhite);
}

// Painting. Everything but the focus ring is painted in content coordinates.

void WrappingGrid::OnPaint() {
    CPaintDC dc(this);
    CRect area;
    GetClientRect(&area);
    area.OffsetRect(ScrollGetPosition());
    // From here on, content coordinates can be passed to the DC: when scrolled by 34, content at y
    // = 34 appears at the top of the window. `area` is moved by the same offset to cover the
    // visible part.
    dc.SetWindowOrg(ScrollGetPosition());
    WGlazier(GetLayoutMetrics())
        .FillSolidRect(&dc, area, paintBackground ? gridGray : SchemeColorAt(Glazier::Color_Base));
    // A marker that fills a section must not hide the cells, while one that marks a spot between
    // cells has to lie on top of them.
    if (isMarkerUnderCells) PaintDropMarker(dc);
    PaintCells(dc);
    PaintSelection(dc);
    if (!isMarkerUnderCells) PaintDropMarker(dc);
    if (splittingEnabled) PaintSections(dc);
    // The focus ring belongs to the window and must not scroll with the content, so the origin
    // goes back first.
    dc.SetWindowOrg(0, 0);
    TmsControls::PaintFocusRing(m_hWnd, dc);
}

// FirstVisible and LastVisible include one more row at each end, because the selection outline extends beyond
// the cells.
WrappingGrid::Position WrappingGrid::FirstVisible() const {
    // At scroll position 170 with a line size of 17, row 10 is the first in view and the result is
    // row 9.
    return {0, std::max<int>(0, ScrollGetPosition().y / ScrollGetLineSize().cy - 1)};
}
WrappingGrid::Position WrappingGrid::LastVisible() const {
    const int end = ScrollGetPosition().y + ScrollGetViewSize().cy;
    // If the view ends at 270 with a line size of 17, the end falls into row 15 and the result is
    // row 16, or the last row if there are fewer.
    return {columns - 1, std::min<int>(rows - 1, end / ScrollGetLineSize().cy + 1)};
}

void WrappingGrid::PaintCells(CDC& dc) {
    WGlazier glazier(GetLayoutMetrics());
    const Framework::ImageList images = GetImageList();
    const Position first = FirstVisible(), last = LastVisible();
    for (int row = first.row; row <= last.row; ++row)
        for (int column = first.column; column <= last.column; ++column) {
            const Cell* const cell = CellAt({column, row});
            if (!cell || cell->image.IsEmpty()) continue;
            CRect rect = CellRect({column, row});
            if (const auto image = images ? images->GetItem(cell->image) : nullptr)
                image->Draw(&dc, rect, GetLayoutMetrics(), IImage::Fit,
                            IsWindowEnabled() ? IImage::Picture : IImage::Picture | IImage::Disabled);
            // The frame lies one pixel outside the picture, in the gap. As the gap is one pixel
            // wide, adjoining cells share that line.
            rect.InflateRect(1, 1);
            if (paintBackground) glazier.FrameRectangle(&dc, rect, 1, gridBlack);
        }
}

// Draws a line along each side of a selected cell that has no selected neighbor there, so that adjoining
// cells share one outline.
void WrappingGrid::PaintSelection(CDC& dc) {
    if (!selectedItems->IsValid()) return;
    // Collected once per painting, because each selected cell also asks about its neighbors in
    // both passes.
    const auto selected = PaletteHelpers::GetSelectedGuids(selectedItems);
    const auto isSelected = [&](int column, int row) {
        const Cell* const cell = CellAt({column, row});
        return cell && !cell->guid.IsEmpty() && selected.contains(cell->guid);
    };
    // Without a valid anchor from the binding, the last selected entry gets the marks.
    const WXmlNode anchor = selectionAnchor->IsValid() ? selectionAnchor.GetValue() : GetLastSelected();
    const Cell* const anchorCell = FindCell(anchor.Attribute(L"@guid").GetString());

    struct Pass {
        // The outline is drawn `distance` pixels outside the cell. To meet at the corners, its lines are also
        // extended by `distance` at both ends. If the diagonal neighbor at a corner is selected, too, the
        // lines are extended there only by `corner`, or shortened if `corner` is negative.
        int distance, corner;
        ARGB color;
    };
    const int line = GetLayoutMetrics().ScaleH(1);
    constexpr int room = 2;  // greatest distance of the outline from the cell
    // On gray, a single white line is enough. On the scheme background, a black line runs around
    // the white one, so that the outline stands out from light and dark surroundings.
    const Pass onGray[] = {{room, 0, gridWhite}},
               onScheme[] = {{room - line, 0, gridWhite}, {room, -line, gridBlack}};
    const std::span<const Pass> passes = paintBackground ? std::span<const Pass>(onGray) : onScheme;

    WGlazier glazier(GetLayoutMetrics());
    const Position first = FirstVisible(), last = LastVisible();
    for (int row = first.row; row <= last.row; ++row)
        for (int column = first.column; column <= last.column; ++column) {
            if (!isSelected(column, row)) continue;
            const CRect cell = CellRect({column, row});
            for (const auto& [distance, corner, color] : passes) {
                // How far a line extends past the corner of the cell. In the black pass with a
                // line width of 1, the top line starts 2 pixels left of the cell; if the diagonal
                // neighbor is selected, it starts 1 pixel inside the cell.
                const auto reach = [&, d = distance, c = corner](int dx, int dy) {
                    return isSelected(column + dx, row + dy) ? c : d;
                };
                CRect outline = cell;
                outline.InflateRect(distance, distance);
                const auto across = [&](int dy, unsigned side) {
                    // No line runs between two selected cells, which joins them into one shape.
                    if (isSelected(column, row + dy)) return;
                    glazier.DrawLine(&dc,
                                     CRect(cell.left - reach(-1, dy), outline.top, cell.right + reach(1, dy),
                                           outline.bottom),
                                     line, color, side);
                };
                const auto down = [&](int dx, unsigned side) {
                    if (isSelected(column + dx, row)) return;
                    glazier.DrawLine(&dc,
                                     CRect(outline.left, cell.top - reach(dx, -1), outline.right,
                                           cell.bottom + reach(dx, 1)),
                                     line, color, side);
                };
                across(-1, WGlazier::Top);
                across(1, WGlazier::Bottom);
                down(-1, WGlazier::Left);
                down(1, WGlazier::Right);
            }
            // CellAt cannot return null here, because isSelected has already accepted the
            // position. Comparing places marks a single entry even if its GUID occurs twice.
            if (anchorCell && CellAt({column, row})->place == anchorCell->place) PaintAnchorMarks(dc, cell);
        }
}

void WrappingGrid::PaintAnchorMarks(CDC& dc, const CRect& cell) {
    // A ninth of the shorter side, but at least one pixel: 5 pixels for a cell of 48, 1 for a cell
    // of 16.
    const int length = std::max(1, std::min(cell.Width(), cell.Height()) / 9);
    const CPoint middle = cell.CenterPoint();
    // R2_NOT inverts the pixels below, so the marks need no color that suits the picture. Drawing
    // them a second time would remove them again.
    const int former = dc.SetROP2(R2_NOT);
    const auto line = [&](int x, int y, int toX, int toY) { dc.MoveTo(x, y), dc.LineTo(toX, toY); };
    // LineTo leaves out the end point, so this mark is exactly `length` pixels long.
    line(middle.x, cell.top, middle.x, cell.top + length);
    line(middle.x, cell.bottom - length - 1, middle.x, cell.bottom - 1);
    line(cell.left, middle.y, cell.left + length, middle.y);
    line(cell.right - length - 1, middle.y, cell.right - 1, middle.y);
    dc.SetROP2(former);
}

void WrappingGrid::PaintDropMarker(CDC& dc) {
    if (dropMarker.IsRectEmpty()) return;
    const ARGB color = isMarkerUnderCells ? markedSection
                       : paintBackground  ? gridBlack
                                          : SchemeColorAt(Glazier::Color_DropMarker);
    WGlazier(GetLayoutMetrics()).FillSolidRect(&dc, dropMarker, color);
}

void WrappingGrid::PaintSections(CDC& dc) {
    WGlazier(GetLayoutMetrics()).DrawSeparator(&dc, separator, false, separatorLine);
    // The bindings are brought up to date here, before PaintHeader gets their values.
    for (auto* const property : {&topSectionText, &bottomSectionText, &topSectionImage, &bottomSectionImage})
        property->Update(true);
    PaintHeader(dc, topSection, topSectionText, topSectionImage);
    PaintHeader(dc, bottomSection, bottomSectionText, bottomSectionImage);
}

void WrappingGrid::PaintHeader(CDC& dc, CRect section, const TmsStringT<wchar_t>& text,
                               const TmsStringT<wchar_t>& image) {
    if (text.IsEmpty() || section.IsRectEmpty()) return;
    section.DeflateRect(innerMargin + headerInset, innerMargin);
    const Framework::ImageList images = GetImageList();
    // The picture stays null without an image list or an image name, and the text is painted
    // alone.
    if (const auto picture = images && !image.IsEmpty() ? images->GetItem(image) : nullptr) {
        const CPoint corner(section.left, section.CenterPoint().y - headerImage / 2);
        picture->DrawFrom(&dc, CRect(corner, CSize(headerImage, headerImage)),
                          CRect(0, 0, headerImage, headerImage),
                          IsWindowEnabled() ? IImage::Plain : IImage::Disabled);
    }
    // Applies with or without a picture, so the texts of both sections line up, 58 pixels from the
    // left edge: 2 + 32 + 24.
    section.left += headerImage;
    WGlazier(GetLayoutMetrics())
        .DrawUIText(&dc, text, section, Glazier::Font(5),
                    paintBackground ? gridWhite : SchemeColorAt(Glazier::Color_Text), 48, 3, true);
}
