/*
 * Paints a list whose rows are drawn by the entries of `navigableList`, together with the marks of
 * a drag over it. Paint fills the background, reads the selection anew, lets PaintRow draw the
 * rows in view, and finally hides the entries of rows that were painted the last time but not now.
 * PaintRow uses the normal look unless there is a drop target; then PaintDropRow and PaintDropMark
 * take over. Sources and entries are foreign code that may destroy the control, so a weak
 * reference is checked before members are used again.
 */
#include "include/core/SkCanvas.h"
#include "platform/glazier/painter.h"
#include "platform/windows/desktop.h"
#include "xplatform/lists/ContentListBox.h"
#include "xplatform/lists/NavigableList.h"

#include <algorithm>
#include <cmath>

namespace Framework::UI::Experimental {

constexpr unsigned dropRowState = 16;

// Called for each paint, because a source may change the nodes of the selection without notifying the
// control.
std::set<WContentListBox::Index> WContentListBox::ReadSelectedRows() {
    // The set drops duplicates and sorts the rows. Paint relies on the order when it takes the
    // first element as the topmost index.
    std::set<Index> found;
    ForEachSelectedRow([&](int index, bool) {
        if (index >= 0) found.insert(static_cast<Index>(index));
    });
    return found;
}

void WContentListBox::Paint(SkCanvas* canvas) {
    const CRect visibleRect = GetVisibleRect();  // the whole view, even if only a part is repainted
    if (!canvas || visibleRect.IsRectEmpty()) return;

    const DCXCDC dc(canvas);
    WGlazier painter(GetLayoutMetrics());
    const auto background =
        Glazier::SchemeColorAt(IsItemEnabled() ? Glazier::Color_Field : Glazier::Color_Base);
    painter.FillSolidRect(dc, visibleRect, background);

    // The visible rows, and one more on each side.
    int first = 0, last = -1;
    // Without rows or a row height, the loop below does not run, and nothing is divided by zero.
    // Example: with a row height of 20, row 0 at -50 and a view from 0 to 100, `first` is 50 / 20
    // - 1 = 1 and `last` is 150 / 20 + 1 = 8, while rows 2 to 7 are in view.
    if (rowCount > 0 && rowHeight > 0) {
        const int top = GetRowRect(0).top;
        first = std::clamp((visibleRect.top - top) / rowHeight - 1, 0, rowCount - 1);
        last = std::clamp((visibleRect.bottom - top) / rowHeight + 1, 0, rowCount - 1);
    }
    // The sources that are read here may destroy the control.
    const Alive alive = GetWeakThis();
    const std::set<Index> selected = ReadSelectedRows();
    std::set<Index> painted;
    if (!alive) return;
    // The new selection is stored before SetFocusRow runs. The lowest selected index gets the
    // focus row; -1 means that nothing is selected.
    if (std::exchange(selectedRows, selected) != selected)
        SetFocusRow(selected.empty() ? -1 : IndexToRow(*selected.begin()));
    Index index = first <= last ? RowToIndex(first) : noRow;
    for (int row = first; alive && element && row <= last; ++row) {
        const CRect rect = GetRowRect(row);
        if (canvas->quickReject(SkiaUtility::CRectToSkRect(rect))) {
            // This row needs no painting, but still counts as painted. Otherwise its parts would be hidden.
            if (index != noRow && paintedRows.contains(index)) painted.insert(index);
        } else {
            const Tms2D::Region clip(rect);
            DcxSelectClipRgn(dc, &clip);
            if (index == noRow) {
                painter.FillSolidRect(dc, rect, background);
            } else if (PaintRow(dc, row, index, rect, row == last)) {
                painted.insert(index);
            }
            DcxResetClipping(dc);
        }
        // The next index follows from the current one. After a row without an index there is
        // nothing to step from, so the row number is looked up instead.
        if (alive && row < last) index = index == noRow ? RowToIndex(row + 1) : NextShownIndex(index);
    }
    if (!alive || !element) return;
    if (!IsItemEnabled()) {
        // Gray has no saturation, so this blend takes the colors out of everything painted so far
        // and keeps its brightness.
        canvas->drawColor(SK_ColorGRAY, SkBlendMode::kSaturation);
        // Covers the rows with so much of the background color that texts look like those of other disabled
        // lists.
        const auto levelOf = [](unsigned color) { return Glazier::SchemeColorAt(color).green; };
        const int text = levelOf(Glazier::Color_Text), pale = levelOf(Glazier::Color_DisabledText) - text;
        const int all = background.green - text;
        // Example: levels of 0 for text, 120 for disabled text and 240 for the background give 255
        // * 120 / 240 = 127. Half covered, the text ends up near 120. Equal levels of text and
        // background would divide by zero, so they give 0.
        const int share = all ? std::clamp(255 * pale / all, 0, 255) : 0;
        canvas->drawColor(SkColorSetA(background.ToSkColor(), static_cast<U8CPU>(share)),
                          SkBlendMode::kSrcOver);
    }
    for (const Index former : std::exchange(paintedRows, painted))
        if (navigableList && !painted.contains(former)) navigableList->HideEntry(former);
    mixinHost->PublishListenerRects();
    if (!std::exchange(isPainted, true)) EnsureVisibleStep();
}

// False: nothing was painted.
bool WContentListBox::PaintRow(const DCXCDC& dc, int row, Index index, const CRect& rect, bool isLast) {
    if (!navigableList) return false;
    const Alive alive = GetWeakThis();
    RecordPaintedRow(index);
    if (alive && navigableList) navigableList->EnsureEntry(index, *this);
    WNavigableListEntryBase* const entry = alive && navigableList ? navigableList->GetEntry(index) : nullptr;
    if (!entry) return false;
    if (dropTarget.row != -1) {
        PaintDropRow(dc, *entry, row, index, rect, isLast);
    } else {
        const bool isSelected = selectedRows.contains(index);
        const unsigned state =
            (isSelected ? Glazier::State_Pressed : 0u) |
            (isSelected && element->GetElement()->HasFocus() ? Glazier::State_Focused : 0u) |
            (index == hotRow ? Glazier::State_Hot : 0u);
        entry->PaintEntry(dc, GetLayoutMetrics(), rect, state ? std::optional(state) : std::nullopt, isLast);
    }
    const CRect content = entry->GetContentRect();
    const int needed = entry->GetContentExtent().cx + std::abs(content.left - rect.left) +
                       std::abs(content.right - rect.right);
    // Example: a row from 0 to 200 with content from 10 to 195 and an extent of 250 needs 250 + 10
    // + 5 = 265. `contentWidth` only grows here, so the same row does not ask for another Refresh
    // once its width is known.
    if (needed > contentWidth && needed > rect.Width()) {
        contentWidth = needed;
        Refresh();
    }
    return true;
}

void WContentListBox::PaintDropRow(const DCXCDC& dc, WNavigableListEntryBase& entry, int row, Index index,
                                   const CRect& rect, bool isLast) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const bool isTarget = dropTarget.row == row && dropTarget.position == DropTarget::None;
    const bool isChecked = GetItemNode(index).Attribute(L"container/@check").GetBool();
    // During a drag, neither the selection nor the hot row is shown, so that the target stands
    // out.
    entry.PaintEntry(dc, metrics, rect, isTarget || isChecked ? std::optional(dropRowState) : std::nullopt,
                     isLast);
    if (!isAutoScrolling) PaintDropMark(dc, row, rect);
}

// Each of two neighboring rows paints half of a mark between them.
void WContentListBox::PaintDropMark(const DCXCDC& dc, int row, const CRect& rect) {
    const auto isAt = [&](DropTarget::Position position, int target) {
        return dropTarget.position == position && dropTarget.row == target;
    };
    using ARGB = Theme::ARGB;
    const ARGB color = Glazier::SchemeColorAt(Glazier::Color_Highlight);
    WGlazier painter(GetLayoutMetrics());
    if (isAt(DropTarget::OnRow, row)) {
        const CRect two(2, 2, 2, 2);
        painter.DrawRectangleEx(dc, CRect(rect.left + 1, rect.top, rect.right - 1, rect.bottom), two, color,
                                ARGB(), ARGB(), two);
        return;
    }
    // Example: for a target Below row 3, row 3 paints the line at its bottom and row 4 paints it
    // at its top, which gives a line two pixels high. Above row 4 gives the same picture.
    const bool isAbove = isAt(DropTarget::Above, row) || isAt(DropTarget::Below, row - 1);
    const bool isBelow = isAt(DropTarget::Below, row) || isAt(DropTarget::Above, row + 1);
    if (!isAbove && !isBelow) return;
    const int left = rect.left + dropTarget.level * GetIndentation();
    const int top = isAbove ? rect.top : rect.bottom - 1;
    const int radius = rowHeight / 4;
    painter.FillSolidRect(dc, CRect(left, top, rect.right, top + 1), color);
    painter.DrawEllipse(dc, CRect(left - radius, top - radius / 2, left, top + radius / 2), 2, ARGB(), color);
}

}  // namespace Framework::UI::Experimental
