/*
 * Arranges swatches in lines of cells, turns presses and arrow steps into a new selection, and
 * paints the cells in view. The selection is an XML tree with clones of the selected items, and
 * its order matters: the last item is the anchor for ranges and arrow keys. Changes of metrics or
 * items lead to RebuildLayout, which passes the sizes on to `cells` and to the scroll support; hit
 * testing, scrolling and painting rely on them.
 */
#include "xplatform/grids/ColorGrid.h"

#include <algorithm>
#include <utility>

#include "core/DpiScale.h"
#include "include/core/SkCanvas.h"
#include "platform/windows/desktop.h"

namespace Framework::UI::Experimental {
namespace {

constexpr auto controlKey = static_cast<uint32_t>(ControlModifier::Other);
// Matches both forms of a selection: a container around items and a single item by itself.
constexpr const wchar_t* anyItem = L"descendant-or-self::itemData";

TmsStringT<wchar_t> GuidOf(const WXmlNode& node) { return node.Attribute(L"@guid").GetString(); }

// Looks only below `selection`, so this must be a container; a bare item would not be found in
// itself.
WXmlNode FindIn(const WXmlNode& selection, const TmsStringT<wchar_t>& guid) {
    return selection.GetNode(WXPath::Format(L"descendant::itemData[@guid='%s']", guid));
}

void ClearSelection(const WXmlNode& selection) { selection.DeleteNodes(L"*"); }

// Moves an item to the end of the selection, so that it counts as selected last.
void SelectLast(const WXmlNode& selection, const WXmlNode& item) {
    // Removes the old entry first, because ToggleItem deletes one entry per guid and a duplicate
    // would stay selected.
    FindIn(selection, GuidOf(item)).Prune();
    selection.Graft(item.Clone(true));
}

}  // namespace

// Layout

void WColorGrid::InvalidateLayoutMetrics() {
    WItemBase::InvalidateLayoutMetrics();
    InvalidateCellMetrics();
}

void WColorGrid::InvalidateCellMetrics() {
    InvalidateParentLayout();
    RebuildLayout();
}

void WColorGrid::RebuildLayout() {
    CRect view;
    GetViewRect(view);
    const CSize marginsSize = GetMarginsSize();
    UpdateLayout({view.Width() - marginsSize.cx, view.Height() - marginsSize.cy});
    InvalidateGrid(true);
}

void WColorGrid::ReadItems() {
    // Keeps the old cells, because the marks are carried over by guid: if a swatch moves from
    // index 4 to index 2, its mark has to follow.
    const PaletteCells former = cells;
    cells.SetItems(GetItems());
    marks.MapToNewRows(0, former.GetSwatchCount(),
                       [&](int index) { return cells.GetIndex(GuidOf(former.GetSwatch(index))); });
    // The same column and row may hold another swatch now.
    hoverCell = {};
    RebuildLayout();
}

CSize WColorGrid::GetScaledCellSize() {
    const CSize size = GetCellSize();
    return DpiScale::ScaleSize(GetLayoutMetrics(), size.cx, size.cy);
}

CSize WColorGrid::GetPitch() {
    const CSize size = GetScaledCellSize(), gap = GetCellGap();
    return {size.cx + gap.cx, size.cy + gap.cy};
}

void WColorGrid::UpdateLayout(CSize available) {
    const CSize size = GetScaledCellSize(), gap = GetCellGap(), pitch = GetPitch();
    cells.SetGeometry(size, gap);
    SetScrollUnit(pitch);
    // Leaves the former arrangement and content size in place if the cells have no size or the
    // space is too narrow.
    if (!cells.HasSize() || available.cx < GetCellSize().cx) return;
    cells.Arrange(CountAlong(Along(available)), RunsAcross());
    // Each pitch includes one gap, and one more is added at the end: 8 columns with a pitch of 20
    // and a gap of 4 need 164 pixels.
    CSize content(cells.GetColumns() * pitch.cx + gap.cx, cells.GetRows() * pitch.cy + gap.cy);
    // With "wrap", the lines are fitted to the view, so there is nothing to scroll along them.
    if (GetWrap()) (RunsAcross() ? content.cx : content.cy) = 0;
    SetContentSize(content);
}

int WColorGrid::CountAlong(int extent) {
    if (!GetWrap()) return cells.GetLongestContainer();
    // An extent of 100 with a gap of 4 and a pitch of 20 gives 96 / 20 = 4 cells. The lower limits
    // of 1 prevent a division by zero and a line without cells.
    const int gap = Along(GetCellGap()), pitch = std::max(Along(GetPitch()), 1);
    return std::max((extent - gap) / pitch, 1);
}

int WColorGrid::MeasureAcross(int extent, bool singleLine) {
    if (!cells.HasSize()) return 0;
    const int lines = singleLine ? 1 : cells.CountLines(CountAlong(extent));
    return lines * Across(GetPitch()) + Across(GetCellGap());
}

// Reverses the shift made in GetCellRect: with a scroll position of 40 and a top margin of 1, y =
// 10 in the element is y = 49 in the content.
CPoint WColorGrid::ToContent(CPoint point) {
    return point + GetScrollPosition() - CSize(margins.left, margins.top);
}

CRect WColorGrid::GetCellRect(PaletteCell cell) {
    return cells.GetRect(cell) - GetScrollPosition() + CPoint(margins.left, margins.top);
}

bool WColorGrid::IsNoneOnly() const {
    return cells.GetCount() == 1 && GuidOf(cells.GetNode({0, 0})) == L"__none__";
}

// Selection

WXmlNode WColorGrid::LastSelectedItem() {
    const WXmlNodeList items = GetSelectedItems().GetNodes(anyItem);
    return items.Count() ? items[items.Count() - 1] : WXmlNode();
}

void WColorGrid::MarkSelected() { marks.SetCurrent(cells.GetIndex(GuidOf(LastSelectedItem()))); }

WXmlNode WColorGrid::CopySelection() { return PaletteHelpers::CopySelection(GetSelectedItems(), GetItems()); }

void WColorGrid::ToggleItem(const WXmlNode& selection, const WXmlNode& item) {
    if (const WXmlNode selected = FindIn(selection, GuidOf(item)); selected.IsValid())
        selected.Prune();
    else
        selection.Graft(item.Clone(true));
}

void WColorGrid::OnButtonDown(const MouseEvent& event) {
    if (event.button != leftButton) return;
    const PaletteCell cell = HitTest(ToContent({event.x, event.y}));
    if (!cells.IsInside(cell)) return;
    collapsingCell = {};  // may be left from a press that ended outside the grid
    const WXmlNode item = cells.GetNode(cell);
    // A swatch without a guid or an icon cannot be selected; pressing it empties the selection.
    if (GuidOf(item).IsEmpty() || item.Attribute(L"@icon").GetString().IsEmpty())
        return SetSelectedItems(GetItems().GetOwnerDocument().CreateNode(L"container"));
    const WXmlNode selection = CopySelection();
    const WXmlNode anchor = LastSelectedItem();
    // A guid can occur in several cells; the first one serves as the anchor.
    const std::vector<PaletteCell> anchorCells = cells.Find(GuidOf(anchor));
    const int container = cells.GetContainerOf(cell);
    const int anchorContainer = anchorCells.empty() ? -1 : cells.GetContainerOf(anchorCells.front());
    // The modifiers are compared for equality, so a press with both keys held acts like a plain
    // press.
    if (GetMultiSelect() && event.modifiers == controlKey) {
        // Swatches of the first container are not selected together with those of other containers.
        if (anchorContainer >= 0 && (anchorContainer == 0) != (container == 0)) ClearSelection(selection);
        // If the anchor is in container 0 and the press in container 2, the selection was just
        // cleared and the item is added alone. With containers 1 and 2, both swatches stay
        // selected.
        ToggleItem(selection, item);
    } else if (GetMultiSelect() && event.modifiers == kShiftModifier && anchorContainer >= 0) {
        // A range cannot extend over two containers, so the selection stays as it was.
        if (anchorContainer != container) return SetSelectedItems(selection);
        const WXmlNode anchorCopy = anchor.Clone(true);
        ClearSelection(selection);
        for (const WXmlNode& swatch : cells.GetRange(anchorCells.front(), cell))
            if (!GuidOf(swatch).IsEmpty()) selection.Graft(swatch.Clone(true));
        // Keeps the anchor last, so that the next press with Shift extends from the same swatch:
        // after a range from 2 to 5, a press on 0 selects 0 to 2.
        SelectLast(selection, anchorCopy);
    } else if (FindIn(selection, GuidOf(item)).IsValid()) {
        // The other swatches stay selected for now, because a drag may follow. OnButtonUp
        // deselects them if the button is released on this cell.
        collapsingCell = cell;
        SelectLast(selection, item);
    } else {
        ClearSelection(selection);
        selection.Graft(item.Clone(true));
    }
    SetSelectedItems(selection);
}

void WColorGrid::OnButtonUp(const MouseEvent& event) {
    const PaletteCell cell = HitTest(ToContent({event.x, event.y}));
    if (event.button != leftButton || !cells.IsInside(cell)) return;
    // Clears the cell in any case, so that one press can collapse the selection only once.
    if (std::exchange(collapsingCell, {}) != cell) return;
    if (GetSelectedItems().GetNodes(anyItem).Count() < 2) return;
    // The press moved its swatch to the end of the selection, so the last item is the one to keep.
    const WXmlNode anchor = LastSelectedItem().Clone(true), selection = CopySelection();
    ClearSelection(selection);
    selection.Graft(anchor);
    SetSelectedItems(selection);
}

void WColorGrid::SelectNeighbor(CSize step) {
    const std::vector<PaletteCell> selected = cells.Find(GuidOf(LastSelectedItem()));
    const int direction = step.cx + step.cy, last = cells.GetSwatchCount() - 1;
    // Without a selected cell, starts from the marks. The result is limited to existing indexes: 9
    // + 1 becomes 9 if `last` is 9. The inner maximum keeps the limits in order when there are no
    // swatches and `last` is -1.
    const WXmlNode item =
        selected.empty()
            ? cells.GetSwatch(std::clamp(marks.Start(direction < 0) + direction, 0, std::max(last, 0)))
            : cells.GetNode({selected.front().column + step.cx, selected.front().row + step.cy});
    if (!item.IsValid()) return;
    const WXmlNode selection = item.GetOwnerDocument().CreateNode(L"container");
    selection.Graft(item.Clone(true));
    // Setting the selection can run handlers that destroy the grid.
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    SetSelectedItems(selection);
    if (alive) ScrollSelectionIntoView();
}

void WColorGrid::ScrollSelectionIntoView() {
    MarkSelected();
    InvalidateGrid(true);
    std::vector<CRect> rects;
    // Considers all cells that show the first selected item, since one visible copy is enough.
    for (const PaletteCell cell : cells.Find(GuidOf(GetSelectedItems().GetNode(anyItem)))) {
        CRect rect = GetCellRect(cell);
        // Includes the gap and margin before the cell, so that they scroll into view with it.
        rect.left -= GetCellGap().cx + margins.left;
        rect.top -= GetCellGap().cy + margins.top;
        rects.push_back(rect);
    }
    // At most half of the cell may lie beyond each edge: with a height of 24, a top of -10 passes
    // and a top of -13 does not.
    const auto isHalfVisible = [this](const CRect& rect) {
        const int halfWidth = rect.Width() / 2, halfHeight = rect.Height() / 2;
        return -rect.top <= halfHeight && rect.bottom - viewportSize.cy <= halfHeight &&
               -rect.left <= halfWidth && rect.right - viewportSize.cx <= halfWidth;
    };
    if (!rects.empty() && std::ranges::none_of(rects, isHalfVisible)) EnsureRectVisible(rects.front());
}

// Pointer

void WColorGrid::SetHoverCell(PaletteCell cell) {
    if (cell == hoverCell) return;
    // Both the cell left and the cell entered must be repainted, because hovering changes how they
    // look.
    InvalidateCell(std::exchange(hoverCell, cell));
    InvalidateCell(cell);
}

void WColorGrid::InvalidateCell(PaletteCell cell) {
    IPlatformElement* const element = GetPlatformElement();
    if (element && cells.IsInside(cell)) element->Invalidate(GetCellRect(cell), false);
}

void WColorGrid::OnPointerLeave() { SetHoverCell({}); }

void WColorGrid::OnPointerMove(const MouseEvent& event) {
    const CPoint point = ToContent({event.x, event.y});
    ShowCellTooltip(point);
    const PaletteCell cell = IsButtonHot() || IsNoneOnly() ? PaletteCell() : HitTest(point);
    // All positions outside the cells become the same empty cell, so moving between them repaints
    // nothing.
    SetHoverCell(cells.IsInside(cell) ? cell : PaletteCell());
}

// Painting

struct WColorGrid::PaintState {
    Glazier::WGlazier painter;
    ImageList images;
    bool isInPopup;
};

void WColorGrid::PaintGrid(const DCXCDC& dc) {
    if (!cells.GetCount() || !cells.HasSize()) return;
    PaintState state{Glazier::WGlazier(GetLayoutMetrics()), GetImageList(),
                     PaletteHelpers::GetFrameKind(*this) == Glazier::FrameType::Popup};
    const std::unordered_set<Str> selected = PaletteHelpers::GetSelectedGuids(GetSelectedItems());
    const CPoint at = GetScrollPosition();
    // Goes one cell beyond the view, but not past the last: position 40, view 100 and step 20 give
    // 8, or 5 if there are only 6 cells.
    const auto lastOf = [](int position, int view, int step, int count) {
        return std::min((position + view) / step + 1, count - 1);
    };
    const int lastColumn = lastOf(at.x, viewportSize.cx, unit.cx, cells.GetColumns());
    const int lastRow = lastOf(at.y, viewportSize.cy, unit.cy, cells.GetRows());
    SkCanvas* const canvas = dc.getSkCanvas();
    std::vector<PaletteCell> marked;  // selected or under the pointer
    for (int row = std::max<int>(at.y / unit.cy - 1, 0); row <= lastRow; ++row)
        for (int column = std::max<int>(at.x / unit.cx - 1, 0); column <= lastColumn; ++column) {
            const PaletteCell cell{column, row};
            if (canvas && canvas->quickReject(SkiaUtility::CRectToSkRect(GetCellRect(cell)))) continue;
            if (cell == hoverCell || (!selected.empty() && selected.contains(GuidOf(cells.GetNode(cell)))))
                marked.push_back(cell);
            else
                PaintCell(dc, cell, state, false);
        }
    // Marked cells come last, so that no neighbor is painted over their highlight.
    for (const PaletteCell cell : marked) PaintCell(dc, cell, state, true);

    if (dropMarker.IsRectEmpty()) return;
    const Theme::ARGB color = Glazier::SchemeColorAt(Glazier::Color_DropMarker);
    CRect inside = dropMarker;
    inside.DeflateRect(1, 1);
    state.painter.FillSolidRect(dc, inside, color);
    state.painter.FrameRectangle(dc, dropMarker, 1, color);
}

void WColorGrid::PaintCell(const DCXCDC& dc, PaletteCell cell, PaintState& state, bool isMarked) {
    const WXmlNode node = cells.GetNode(cell);
    // A line can end before the last column, which leaves cells without a swatch.
    if (!node.IsValid() || GuidOf(node) == L"CLR_TYPE_INVALID") return;
    const auto image = PaletteHelpers::FindImage(AsControl(), state.images, node);
    if (!image) return;

    const Theme::ARGB field = Glazier::SchemeColorAt(Glazier::Color_SwatchField);
    IImage::DrawParams params;
    params.bounds = GetCellRect(cell);
    params.metrics = &GetLayoutMetrics();
    params.placement = IImage::Fill;
    params.effect = IImage::Picture;
    if (isMarked) params.effect = params.effect | IImage::Hot;
    if (!IsItemEnabled()) params.effect = params.effect | IImage::Disabled;
    // In a pop-up, a marked swatch gets a ring in addition to the effect `Hot`.
    if (isMarked && state.isInPopup) {
        // The ring takes up the outermost line, so the picture has to shrink by the same amount.
        const int line = GetLayoutMetrics().ScaleH(1);
        state.painter.FrameRectangle(dc, params.bounds, line, field);
        params.bounds.DeflateRect(line, line);
    }
    const std::array<int, 4> radii = GetCornerRadii(cell);
    std::ranges::copy(radii, params.radii);
    // Draws no background if disabled, because it would show through the translucent picture.
    if (IsItemEnabled())
        state.painter.DrawRoundedRectangle(dc, params.bounds, radii[0], radii[1], radii[2], radii[3], field);
    image->Draw(dc, params);
}

// The corners of the grid are round if it does not wrap, or if its only swatch is the one for "no color".
std::array<int, 4> WColorGrid::GetCornerRadii(PaletteCell cell) {
    if (GetWrap() && !IsNoneOnly()) return {};
    // The order is top left, top right, bottom left, bottom right. In a row of 5 with radius 3,
    // the first cell gets 3, 0, 3, 0 and the last 0, 3, 0, 3; a single swatch gets 3 everywhere.
    const int radius = std::max(GetLayoutMetrics().ScaleH(3), 1), last = cells.GetCount() - 1;
    const int at = RunsAcross() ? cell.column : cell.row;
    const int first = at == 0 ? radius : 0, end = at == last ? radius : 0;
    return RunsAcross() ? std::array{first, end, first, end} : std::array{first, first, end, end};
}

void WColorGrid::SetDropMarker(const CRect& marker) {
    if (std::exchange(dropMarker, marker) != marker) InvalidateGrid(true);
}

}  // namespace Framework::UI::Experimental
