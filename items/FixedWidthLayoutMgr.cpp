/*
 * Arranges the items of a container in rows that share one width, and turns separators between
 * rows into lines. Measuring, height queries and the real arrangement all run through Layout; the
 * Pass tells whether items stretch, whether minimum sizes count, and whether items are moved at
 * all (no mover means a trial run). LayoutRows repeatedly asks FitRow for the next row, then lets
 * PlaceRow and PlaceLine position it. Sizes and heights are cached until ResetMeasure.
 */
#include "items/FixedWidthLayoutMgr.h"

#include <algorithm>

#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"

namespace {
constexpr int endless = 65535;
constexpr int openBottom = 32767;
}  // namespace

// `next` can advance further than `placed` suggests: rejected separators and the separator that
// ends the group are skipped, but not placed.
struct WCmnUI_FixedWidthLayoutMgr::Row {
    std::vector<size_t> placed;  // indexes of the entries
    size_t next = 0;             // index of the first entry after the row
    bool endsGroup = false;      // the entry before `next` is a separator that becomes a line below the row
    int used = 0;                // length of the items and the gaps between them
    int stretching = 0;          // number of items that share the remaining width
    CRect rect;
};

WCmnUI_FixedWidthLayoutMgr::WCmnUI_FixedWidthLayoutMgr(_ICmnUI_UIItemContainer& container)
    : WCmnUI_ItemLayoutMgr(container, 4, 0) {}

void WCmnUI_FixedWidthLayoutMgr::Measure(Framework::LayoutProperties& properties) {
    if (measureNeeded) {
        const auto measure = [&](int width, int height, bool minimum) {
            CRect rect(0, 0, width, height);
            Layout(rect, {.stretch = false, .minimum = minimum, .mover = nullptr});
            return rect.Size();
        };
        // Width 0 yields the narrowest layout, because LayoutRows widens the rectangle to the
        // widest single item. An endless width puts as much as possible on one row.
        const CSize narrow = measure(0, endless, true), wide = measure(endless, 0, true);
        measured = {};
        measured.minimum = {std::min(narrow.cx, wide.cx), std::min(narrow.cy, wide.cy)};
        // The stretch counts are valid only after the trial layouts above, since Layout counts
        // while `measureNeeded` is set. The flag must therefore not be cleared before them.
        measured.maximum = {horizontalStretchCount ? endless : std::max(narrow.cx, wide.cx),
                            verticalStretchCount ? endless : std::max(narrow.cy, wide.cy)};
        measured.preferred = measure(endless, 0, false);
        measured.heightDependsOnWidth = verticalStretchCount == 0;
        measured.stretchFlags = Framework::Stretch_Both;
        measureNeeded = false;
    }
    properties = measured;
}

int WCmnUI_FixedWidthLayoutMgr::GetHeightForWidth(int width, bool) {
    // The key is the requested width, even if the layout turns out wider or narrower.
    const auto [entry, isNew] = heights.try_emplace(static_cast<unsigned>(width));
    if (isNew) {
        CRect rect(0, 0, width, endless);
        Layout(rect, {.stretch = true, .minimum = false, .mover = nullptr});
        entry->second = static_cast<unsigned>(rect.Height());
    }
    return static_cast<int>(entry->second);
}

// The heights must go together with the measures, because they were computed from the same item
// sizes.
void WCmnUI_FixedWidthLayoutMgr::ResetMeasure() {
    measureNeeded = true;
    horizontalStretchCount = verticalStretchCount = 0;
    heights.clear();
}

bool WCmnUI_FixedWidthLayoutMgr::Arrange(CRect& rect, Framework::IWindowMover* mover) {
    Layout(rect, {.stretch = true, .minimum = false, .mover = mover});
    if (mover) ShowVisibleItems(*mover);
    return true;
}

void WCmnUI_FixedWidthLayoutMgr::Layout(CRect& rect, const Pass& pass) {
    container.SetOrientationOverride(1);
    const std::vector<Entry> entries = MeasureItems(MeasureDock());
    if (measureNeeded) CountStretchingItems(entries);
    // A column count overrides the caller's width: 3 columns with an icon size of 32 make the
    // rectangle 96 wide.
    if (const unsigned columns = container.GetColumnCount())
        rect.right = rect.left + static_cast<int>(columns) * GetIconSize();

    LayoutRows(rect, pass, entries);
    const int screenWidth = GetVirtualScreenRect().Width();
    // LayoutRows may have widened the rectangle beyond all monitors together. The second run
    // breaks the rows at the screen width instead, and its positions replace those of the first.
    if (rect.Width() <= screenWidth) return;
    rect.right = rect.left + screenWidth;
    LayoutRows(rect, pass, entries);
}

void WCmnUI_FixedWidthLayoutMgr::LayoutRows(CRect& rect, const Pass& pass, const std::vector<Entry>& all) {
    const size_t shown = CountWithoutTrailingSeparators(all);
    // A separator at the end has nothing to divide. Leaving it out of `entries` also keeps FitRow
    // from ending a group there.
    if (pass.mover)
        for (size_t i = shown; i < all.size(); ++i) SetRejected(*all[i].item, true);
    const std::vector<Entry> entries(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(shown));

    std::vector<CRect> rows;
    int widest = 0;
    // An item wider than the rectangle makes its row too wide. In a width of 100, an item of 140
    // causes another pass in which all rows are broken at 140. `widest` is kept between passes, so
    // the width cannot shrink again.
    do {
        rect.right = rect.left + std::max(rect.Width(), widest);
        rows.clear();
        int y = rect.top;
        bool startsGroup = true;  // at the top, or below a separator line
        for (size_t next = 0; next < entries.size();) {
            const Row row =
                FitRow(entries, next, startsGroup,
                       {rect.left, y, rect.right, verticalStretchCount ? rect.bottom : openBottom}, pass);
            // A row is empty if a split group has only its separator left. This happens when a
            // group of 98 fits into 100, but its separator of 6 does not. Only the line is placed
            // then.
            if (!row.rect.IsRectEmpty()) {
                if (pass.mover) PlaceRow(entries, row, pass);
                rows.push_back(row.rect);
                widest = std::max(widest, row.rect.Width());
                y = row.rect.bottom + rowGap;
            }
            if (row.endsGroup) {
                const int height =
                    PlaceLine(*entries[row.next - 1].item, {rect.left, y, rect.right, y}, pass);
                rows.emplace_back(rect.left, y, rect.left, y + height);
                y += height + rowGap;
            }
            startsGroup = row.endsGroup;
            next = row.next;
        }
    } while (widest > rect.Width());  // starts again if a row needs more width

    // Without any row, the container still takes up the square of one icon.
    if (rows.empty()) {
        const int side = container.GetMetrics().IconSize(0);
        rows.emplace_back(rect.left, rect.top, rect.left + side, rect.top + side);
        widest = side;
    }
    rect.right = rect.left + widest;
    rect.bottom = rows.back().bottom;
    container.ClearItemRects();
    for (size_t i = 0; i < rows.size(); ++i) {
        // Lines were added with no width, and rows may be shorter than the widest one; all get the
        // same right edge here.
        rows[i].right = rect.right;
        container.SetItemRect(static_cast<unsigned>(i), rows[i]);
    }
}

CSize WCmnUI_FixedWidthLayoutMgr::GetSize(const Entry& entry, const Pass& pass, int rowHeight) const {
    CSize size = pass.minimum ? entry.properties.minimum : entry.properties.preferred;
    // An item may prefer an unlimited width. Counts only its minimum then: PlaceRow gives it a share of the
    // width that is left.
    if (pass.stretch && entry.StretchesHorizontally() && size.cx >= endless)
        size.cx = entry.properties.minimum.cx;
    // `rowHeight` is the height of the free room while FitRow chooses the items, and the row's
    // final height in PlaceRow.
    if (pass.stretch && !entry.isSeparator && entry.StretchesVertically())
        size.cy = std::max(entry.properties.minimum.cy, rowHeight);
    return size;
}

// Fills a row with whole groups of items; separators divide the groups. Splits only a group that is too long
// for one row. The group after it then begins on a new row.
WCmnUI_FixedWidthLayoutMgr::Row WCmnUI_FixedWidthLayoutMgr::FitRow(const std::vector<Entry>& entries,
                                                                   size_t start, bool startsGroup,
                                                                   const CRect& room,
                                                                   const Pass& pass) const {
    // The state of the row just before a separator, with `next` already behind it. Returning to it
    // removes the separator and everything placed after it.
    struct Break {
        size_t next, placed;
        int used, stretching;
    };
    std::optional<Break> lastBreak;
    Row row;
    int height = 0;
    bool afterSeparator = startsGroup;
    const auto endAt = [&](const Break& end) {
        row.next = end.next;
        row.placed.resize(end.placed);
        row.used = end.used;
        row.stretching = end.stretching;
        row.endsGroup = true;
    };

    for (row.next = start; row.next < entries.size(); ++row.next) {
        const Entry& entry = entries[row.next];
        // Drops a separator that follows another one, or that would begin a group at the top or
        // below a line.
        if (entry.isSeparator && afterSeparator) {
            if (pass.mover) SetRejected(*entry.item, true);
            continue;
        }
        const CSize size = GetSize(entry, pass, room.Height());
        // The first item is accepted however wide it is. Otherwise `next` would not advance, and
        // LayoutRows would never finish.
        if (!row.placed.empty() && row.used + size.cx > room.Width()) {
            // Undoes a group that fits only partly. In a width of 100, ignoring gaps, take an item
            // of 40, a separator of 6, and a group of 40 and 30: the last item would reach 116, so
            // the row keeps only the first item, and the whole group moves below the line.
            if (lastBreak) endAt(*lastBreak);
            break;
        }
        afterSeparator = entry.isSeparator;
        const Break before{row.next + 1, row.placed.size(), row.used, row.stretching};
        row.placed.push_back(row.next);
        row.stretching += !entry.isSeparator && entry.StretchesHorizontally();
        row.used += (row.used ? itemGap : 0) + size.cx;
        height = std::max(height, size.cy);
        if (!entry.isSeparator) continue;
        lastBreak = before;
        // A row that begins with the rest of a split group does not go on to the next group, but
        // ends at the first separator.
        if (startsGroup) continue;
        endAt(before);
        break;
    }

    const int width =
        pass.stretch && horizontalStretchCount > 0 ? std::max(room.Width(), row.used) : row.used;
    row.rect = CRect(room.TopLeft(), CSize(width, row.used ? height : 0));
    return row;
}

void WCmnUI_FixedWidthLayoutMgr::PlaceRow(const std::vector<Entry>& entries, const Row& row,
                                          const Pass& pass) const {
    int used = 0;
    for (const size_t index : row.placed) {
        const Entry& entry = entries[index];
        CSize size = GetSize(entry, pass, row.rect.Height());
        if (entry.isSeparator) {
            entry.item->ForceVerticalItemOrientation(0);
            SetRejected(*entry.item, false);
            size.cy = std::max(size.cy, row.rect.Height());
        } else if (entry.StretchesHorizontally() && row.stretching > 0) {
            // With a row width of 300, 240 used and two stretching items, each gets 30 more. The
            // division drops any remainder, which stays empty at the right.
            size.cx += (row.rect.Width() - row.used) / row.stretching;
        }
        if (used) used += itemGap;
        // Centers the item vertically: a height of 24 in a row of 40 starts 8 below the top.
        const CPoint corner(row.rect.left + used, row.rect.top + row.rect.Height() / 2 - size.cy / 2);
        entry.item->LayoutInRect(CRect(corner, size), *pass.mover);
        used += size.cx;
    }
}

int WCmnUI_FixedWidthLayoutMgr::PlaceLine(_ICmnUI_UIItem& separator, const CRect& room,
                                          const Pass& pass) const {
    // The orientation must be set before measuring, and in trial runs too, since the returned
    // height counts towards the layout. `room` has no height of its own; only its corner and width
    // matter.
    separator.ForceVerticalItemOrientation(1);
    const CSize size = MeasureSeparator(separator, IsVertical() ? CMNUI_DOCK_TOP : CMNUI_DOCK_LEFT).preferred;
    if (pass.mover) {
        SetRejected(separator, false);
        separator.LayoutInRect(
            {room.left, room.top, room.left + std::max(size.cx, room.Width()), room.top + size.cy},
            *pass.mover);
    }
    return size.cy;
}
