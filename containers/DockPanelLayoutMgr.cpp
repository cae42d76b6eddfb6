/*
 * Lays out a container's items docked to its sides, in the order top, bottom, left, right, fill,
 * where a side takes its room before the next one gets the rest. Measuring and placing share one
 * route: a Pass lists the items, RunPasses calls Run for one side after the other, and Add
 * measures an item, fits it in and counts it. An all-zero room means that sizes are wanted without
 * places, and a null mover means that places are worked out but nothing moves. Measure joins the
 * side groups into one size, the two functions for a given width or height do a trial layout and
 * cache its result, and Arrange does the real one. The caches stay valid until ResetMeasure.
 */
#include "containers/DockPanelLayoutMgr.h"

#include <algorithm>

#include "core/DpiScale.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemIterator.h"
#include "items/LayoutItem.h"
#include "items/UIItemContainer.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::LayoutProperties;

namespace {

// The index in this array is also the group index used for Groups, Sizes and `reserved`, so the
// order must match Top, Bottom, Left, Right, Fill. It is also the order in which the sides take
// their room: top and bottom get the full width, left and right share the height that remains.
constexpr CMNUI_DOCK_POSITION_TYPE sides[] = {CMNUI_DOCK_TOP, CMNUI_DOCK_BOTTOM, CMNUI_DOCK_LEFT,
                                              CMNUI_DOCK_RIGHT, CMNUI_DOCK_FILL};

// Placeholders only mark the place of generated items, and need no room themselves.
bool IsPlaceholder(_ICmnUI_UIItem& item) {
    return const_cast<WCmnUI_GlobalItemProperties&>(item.GetGlobalProperties()).GetType() == L"placeHolder";
}

int Max(int a, int b, int c) { return std::max({a, b, c}); }

// Adds an item to the height of a column of items or the width of a row. `extra`: margins and gap.
void StackLength(LONG& minimum, LONG& preferred, LONG& maximum, int itemMinimum, int itemPreferred,
                 int extra) {
    // Takes the sum before `minimum` and `preferred` change. With 20, 50, 50 so far, an item of 10
    // and 30 and an extra of 5, the sum is 85, so the results are 35, 85, 85. The item's own
    // maximum plays no part in this direction: the maximum just keeps up with the preferred
    // length.
    const int sum = static_cast<int>(preferred) + itemPreferred + extra;
    minimum = itemMinimum + std::min<int>(minimum, sum) + extra;
    preferred = std::max<int>(minimum, sum);
    maximum = Max(minimum, sum, maximum);
}
// Makes a column of items wider, or a row of items higher, if an item needs more room. `item`: the item's
// minimum, preferred and maximum in this direction. `extra`: the item's margins.
void WidenAcross(LONG& minimum, LONG& preferred, LONG& maximum, const int (&item)[3], int extra) {
    // Across the stack the largest item counts, not the sum. With 40, 60, 60 so far, an item of
    // 50, 55, 200 and margins of 10, the results are 60, 65, 210. The item's minimum also enters
    // the preferred size and the maximum, which keeps the three values in ascending order.
    const auto [itemMinimum, itemPreferred, itemMaximum] = item;
    preferred = Max(preferred, itemPreferred + extra, itemMinimum + extra);
    minimum = std::max<int>(minimum, itemMinimum + extra);
    maximum = std::max(Max(maximum, itemPreferred + extra, itemMinimum + extra), itemMaximum + extra);
}

// Lets a container fill its place even if its items need less room, so that frames and backgrounds line up. A
// maximum size from the document still holds.
void StretchContainer(_ICmnUI_UIItem& item, LayoutProperties& measured) {
    auto* inner = dynamic_cast<_ICmnUI_UIItemContainer*>(&item);
    _ICmnUI_UIItemContainerData* data =
        inner && inner->IsLayoutContainer() ? inner->GetContainerData() : nullptr;
    // Simple items, and containers that do not lay out their content, keep their measured maximum.
    if (!data) return;
    // A limit of zero or less counts as no limit. Width and height are tested separately, so a
    // container can be limited in one direction and stretch in the other.
    if (data->GetMaxItemWidth() <= 0) measured.MaximumWidthAtLeast(Framework::LayoutProperties::endless);
    if (data->GetMaxItemHeight() <= 0) measured.MaximumHeightAtLeast(Framework::LayoutProperties::endless);
}

}  // namespace

// The items of a container, and the functions that measure and place them.
struct WCmnUI_DockPanelLayoutMgr::Pass {
    // Side and visibility are read once, when the Pass is built, so that the measuring and the
    // placing runs of one layout work with the same values.
    struct Entry {
        _ICmnUI_UIItem* item;
        CMNUI_DOCK_POSITION_TYPE side;
        bool isVisible;
        bool isPlaceholder;
    };

    // Requires container data that is not null; callers check GetData first.
    Pass(_ICmnUI_UIItemContainer& container, Framework::IWindowMover* mover)
        : container(container), mover(mover) {
        WCmnUI_ItemIterator walk(container.GetContainerData(), container.GetCurrentModeGuid());
        walk.Start();
        _ICmnUI_UIItem* item = nullptr;
        while (walk.NextItem(&item, container.ContainerIsHorizontal()))
            entries.push_back(
                {item, item->GetDockPanelPosition().side, item->IsItemVisible() != 0, IsPlaceholder(*item)});
        _ICmnUI_UIItemContainerData* data = container.GetContainerData();
        const Glazier::IMetrics& metrics = container.GetMetrics();
        // The fixed gaps are pixels at 96 DPI and are scaled with integer division: at 144 DPI, 15
        // becomes 22 and 5 becomes 7. The lower limit of 1 keeps a gap visible at small scales.
        // One value serves for both directions.
        if (data->GetInterItemSpacingOff())
            spacing = 0;
        else if (data->IsSingleColumnRoot())
            spacing = std::max(1, 15 * metrics.DpiY() / 96);
        else if (data->IsCommandArea())
            spacing = std::max(1, 5 * metrics.DpiY() / 96);
        else
            spacing = metrics.Spacing(Glazier::Spacing_Panel).cx;
    }

    // Returns the gap between an item and its next visible neighbor, searched in the direction in
    // which Run walks. With a top item A followed by a bottom item B, A gets the gap because it is
    // at the top, while B, which looks back at A, gets 0. So the gap between them is not counted
    // twice.
    int SpacingAfter(size_t index, bool forward) const {
        const CMNUI_DOCK_POSITION_TYPE side = entries[index].side;
        // Signed, because a backward search ends when the index reaches -1.
        const auto last = static_cast<ptrdiff_t>(entries.size());
        const ptrdiff_t step = forward ? 1 : -1;
        for (ptrdiff_t i = static_cast<ptrdiff_t>(index) + step; i >= 0 && i < last; i += step) {
            const Entry& next = entries[static_cast<size_t>(i)];
            if (!next.isVisible || next.isPlaceholder) continue;
            const bool applies = next.side == side || side == CMNUI_DOCK_FILL ||
                                 next.side == CMNUI_DOCK_FILL || side == CMNUI_DOCK_TOP ||
                                 side == CMNUI_DOCK_LEFT;
            return applies ? spacing : 0;
        }
        // There is no neighbor left, so the outermost item in this direction adds no gap at its
        // end.
        return 0;
    }

    // Measures the items of one side. If `room` is not empty, also finds places for the items in it, and
    // reduces `room` to what remains for the next side. If the member `mover` is set, moves the items to
    // these places.
    // `reserved`: the minimum width of all items that are still to be placed, on this side and the next ones.
    // Only used at the left and right.
    LayoutProperties Run(CMNUI_DOCK_POSITION_TYPE side, CRect& room, int reserved = 0) const {
        LayoutProperties group;
        // Bottom and right are filled from the outer edge inwards, so their items are taken from
        // last to first. With bottom items B1 and B2, B2 goes to the lower edge and B1 above it,
        // which keeps the order of the document on the screen.
        const bool forward = side != CMNUI_DOCK_BOTTOM && side != CMNUI_DOCK_RIGHT;
        bool isFilled = false;
        for (size_t i = 0; i < entries.size(); ++i) {
            const size_t at = forward ? i : entries.size() - 1 - i;
            const Entry& entry = entries[at];
            if (entry.side != side) continue;
            // The first "fill" item gets all the room, so the ones after it are hidden.
            if (!entry.isVisible || (isFilled && !entry.isPlaceholder)) {
                // Visibility changes only if there is a mover, so a trial layout does not hide
                // anything.
                if (mover) entry.item->ShowItem(false, *mover);
                continue;
            }
            // A visible placeholder is neither measured nor hidden, and does not count as the item
            // that fills the room.
            if (entry.isPlaceholder) continue;
            Add(*entry.item, side, SpacingAfter(at, forward), room, group, reserved);
            isFilled = side == CMNUI_DOCK_FILL;
        }
        return group;
    }

    // The order matters: FitIn may replace `measured` with sizes for the real width or height, and
    // the group must add up those. This is why a Run with a room returns other sizes than one
    // without. `reserved` is a reference to Run's own copy, and goes down from item to item.
    void Add(_ICmnUI_UIItem& item, CMNUI_DOCK_POSITION_TYPE side, int gap, CRect& room,
             LayoutProperties& group, int& reserved) const {
        const bool isStacked = side == CMNUI_DOCK_TOP || side == CMNUI_DOCK_BOTTOM;
        const bool isRow = side == CMNUI_DOCK_LEFT || side == CMNUI_DOCK_RIGHT;
        const bool isSeparator = item.GetItemCategory() == CMNUI_ITEM_SEPARATOR;
        // Done before the item is measured, so that the sizes read next already follow the new
        // orientation. It also happens in runs without a mover.
        if (isSeparator) item.ForceVerticalItemOrientation(isStacked);
        LayoutProperties measured = item.GetLayoutProperties(CMNUI_DOCK_NONE);
        const CRect margins = item.GetMargins();
        const int mx = margins.left + margins.right, my = margins.top + margins.bottom;

        CSize cell;
        // The test is for four zeros, not for an area of zero. A room that is used up but lies
        // elsewhere still counts as a room, and its items get a width or height of 0.
        if (room != CRect()) {
            // Takes the item's own share out first, so that `reserved` covers what comes after it.
            // With left items of at least 50 and 30, gaps of 5 after both and a fill item of 100,
            // it starts at 190. FitIn gets 140 for the first item: its gap, the second item with
            // its gap, and the fill item. The first gap is subtracted afterwards, which leaves
            // 135.
            if (isRow) reserved -= measured.minimum.cx + mx;
            cell = FitIn(item, {std::max(0, room.Width() - mx), std::max(0, room.Height() - my)}, reserved,
                         isStacked, isRow, measured);
            if (isRow) reserved -= gap;
        }

        if (isStacked) {
            StackLength(group.minimum.cy, group.preferred.cy, group.maximum.cy, measured.minimum.cy,
                        measured.preferred.cy, my + gap);
            // A separator counts along the stack, but its size across does not make the group
            // wider or higher.
            if (!isSeparator)
                WidenAcross(group.minimum.cx, group.preferred.cx, group.maximum.cx,
                            {static_cast<int>(measured.minimum.cx), static_cast<int>(measured.preferred.cx),
                             static_cast<int>(measured.maximum.cx)},
                            mx);
        } else if (isRow) {
            StackLength(group.minimum.cx, group.preferred.cx, group.maximum.cx, measured.minimum.cx,
                        measured.preferred.cx, mx + gap);
            if (!isSeparator)
                WidenAcross(group.minimum.cy, group.preferred.cy, group.maximum.cy,
                            {static_cast<int>(measured.minimum.cy), static_cast<int>(measured.preferred.cy),
                             static_cast<int>(measured.maximum.cy)},
                            my);
        } else {
            // Overwriting the group loses nothing, because Run lets one fill item through. The gap
            // is left out here, and Place ignores it for this side too.
            group = measured;
            group.Inflate({mx, my});
        }
        group.heightDependsOnWidth |= measured.heightDependsOnWidth;
        group.widthDependsOnHeight |= measured.widthDependsOnHeight;
        if (room != CRect()) Place(item, side, cell, margins, gap, measured, room);
    }

    // Returns the size of the item's cell without margins. Stacked items get the full width, row
    // items the full height, and a fill item gets both. The branches differ in which direction
    // must be settled first, because the other one is measured from it. If an item has both
    // dependencies, the width comes first.
    static CSize FitIn(_ICmnUI_UIItem& item, CSize available, int reserved, bool isStacked, bool isRow,
                       LayoutProperties& measured) {
        CSize cell = available;
        // Narrows the item from its preferred width towards its minimum width, as far as needed to leave the
        // remaining items their minimum widths.
        const auto takeWidth = [&] {
            // With 300 available, 140 reserved and a preferred width of 200, the item gets 160. If
            // 280 were reserved, 20 would be left, and a minimum of 50 would raise that to 50. The
            // available width is the last limit, even below the minimum.
            const LONG wanted = std::min<LONG>(measured.preferred.cx, available.cx - reserved);
            return std::min(available.cx, std::max(measured.minimum.cx, wanted));
        };
        if (measured.heightDependsOnWidth) {
            if (isRow) cell.cx = takeWidth();
            // The width must be final here, since the height in the next step comes from this new
            // measurement.
            measured = Framework::MeasureForWidth(item, cell.cx);
            if (isStacked) cell.cy = std::min(available.cy, measured.preferred.cy);
        } else if (measured.widthDependsOnHeight) {
            if (isStacked) cell.cy = std::min(available.cy, measured.preferred.cy);
            measured.minimum.cx = Framework::WidthForHeight(item, cell.cy, true);
            // The two widths are measured separately, so this and the next step restore the order
            // of minimum, preferred and maximum.
            measured.preferred.cx =
                std::max<LONG>(Framework::WidthForHeight(item, cell.cy, false), measured.minimum.cx);
            measured.maximum.cx = std::max(measured.maximum.cx, measured.preferred.cx);
            if (isRow) cell.cx = takeWidth();
        } else {
            if (isStacked) cell.cy = std::min(available.cy, measured.preferred.cy);
            if (isRow) cell.cx = takeWidth();
        }
        return cell;
    }

    // Reduces `room` with or without a mover, so a trial layout finds the same places as the real
    // one. `size` excludes the margins.
    void Place(_ICmnUI_UIItem& item, CMNUI_DOCK_POSITION_TYPE side, CSize size, const CRect& margins, int gap,
               const LayoutProperties& measured, CRect& room) const {
        CPoint corner(room.left + margins.left, room.top + margins.top);
        // Right and bottom items are placed from the far edge of the room.
        if (side == CMNUI_DOCK_RIGHT) corner.x = room.right - size.cx - margins.right;
        if (side == CMNUI_DOCK_BOTTOM) corner.y = room.bottom - size.cy - margins.bottom;
        if (mover) {
            // An item that does not fill the width is placed at the left, unless the document centers it. If
            // there is too little room, the item is cut, so that it does not cover its neighbors.
            LayoutProperties fitted = measured;
            fitted.minimum = {std::min(fitted.minimum.cx, size.cx), std::min(fitted.minimum.cy, size.cy)};
            StretchContainer(item, fitted);
            const CMNUI_DOCK_POSITION position = item.GetDockPanelPosition();
            if (position.centerHorizontally)
                fitted.stretchFlags &= ~Framework::Stretch_Horizontal;
            else if (!(fitted.stretchFlags & Framework::Stretch_Horizontal))
                fitted.stretchFlags |= Framework::Stretch_Left;
            // The height has no default like the one for the width: an item that is not centered
            // keeps the vertical flags it was measured with.
            if (position.centerVertically) fitted.stretchFlags &= ~Framework::Stretch_Vertical;
            item.LayoutInRect(fitted.LayoutInRect(CRect(corner, size)), *mover);
            item.ShowItem(true, *mover);
        }
        // Moves the edge past the item, its margins and the gap. With a height of 20, margins of 4
        // and a gap of 5, a top item moves the upper edge from 0 to 33, and a bottom item moves
        // the lower edge from 100 to 67. The edges can cross if the room is too small; Add then
        // treats the negative size as 0.
        switch (side) {
            case CMNUI_DOCK_TOP:
                room.top = corner.y + size.cy + margins.bottom + gap;
                break;
            case CMNUI_DOCK_BOTTOM:
                room.bottom = corner.y - margins.top - gap;
                break;
            case CMNUI_DOCK_LEFT:
                room.left = corner.x + size.cx + margins.right + gap;
                break;
            case CMNUI_DOCK_RIGHT:
                room.right = corner.x - margins.left - gap;
                break;
            default:
                break;
        }
    }

    _ICmnUI_UIItemContainer& container;
    // If null, items are neither moved, shown nor hidden.
    Framework::IWindowMover* mover;
    int spacing = 0;
    std::vector<Entry> entries;
};

// A container with modes but without a current mode also gives null. It then measures as empty,
// and Arrange leaves its items alone.
_ICmnUI_UIItemContainerData* WCmnUI_DockPanelLayoutMgr::GetData() const {
    _ICmnUI_UIItemContainerData* data = container.GetContainerData();
    return data && (!data->HasModes() || !container.GetCurrentModeGuid().IsEmpty()) ? data : nullptr;
}

CRect WCmnUI_DockPanelLayoutMgr::GetContainerMargins() const {
    CRect margins;
    container.GetContainerData()->GetMargins(margins, container.GetMetrics());
    return margins;
}

// Returns the sizes of the five groups. If `room` is all zeros, these are the sizes the items
// report by themselves; otherwise they are the sizes found while fitting the items into it.
WCmnUI_DockPanelLayoutMgr::Groups WCmnUI_DockPanelLayoutMgr::RunPasses(const Pass& pass, CRect room) {
    Groups groups;
    CRect none;
    // `none` stays empty, because Add does not place anything in an empty room. The minimum widths
    // found here are needed below, before the first item at the left is placed.
    for (int group = 0; group < GroupCount; ++group) groups[group] = pass.Run(sides[group], none);
    if (room == none) return groups;
    // With minimum widths of 90 at the left, 60 at the right and 100 for fill, the reserved widths
    // are 250, 160 and 100. Top and bottom items do not share their width with others, so they
    // reserve nothing.
    const int middle = groups[Fill].minimum.cx, right = groups[Right].minimum.cx + middle;
    const int reserved[] = {0, 0, groups[Left].minimum.cx + right, right, middle};
    // Keeps up to half of the height for the items at the bottom, such as the buttons of a dialog. Otherwise
    // the items at the top could take all of it.
    CRect upper = room;
    if (groups[Bottom].minimum.cy > 0) {
        // The copy reuses the list of items. Without a mover, this trial at the bottom has no
        // effect on the screen, and `lower` keeps it from using up the real room.
        Pass measuring = pass;
        measuring.mover = nullptr;
        CRect lower = room;
        const int needed = measuring.Run(sides[Bottom], lower).minimum.cy;
        // In a room 200 high, bottom items that need 140 get 100 reserved, and those that need 60
        // get 60.
        upper.bottom -= std::min<int>(needed, room.Height() / 2);
    }
    groups[Top] = pass.Run(sides[Top], upper);
    // Margins and gaps can push `upper.top` beyond `upper.bottom`. Without the limit, the top
    // items would then eat into the height kept for the bottom. `room.bottom` is unchanged, so the
    // bottom items start at the real lower edge.
    room.top = std::min(upper.top, upper.bottom);
    for (int group = Bottom; group < GroupCount; ++group)
        groups[group] = pass.Run(sides[group], room, reserved[group]);
    return groups;
}

WCmnUI_DockPanelLayoutMgr::Sizes WCmnUI_DockPanelLayoutMgr::Select(const Groups& groups,
                                                                   CSize LayoutProperties::*which) {
    Sizes sizes;
    for (int group = 0; group < GroupCount; ++group) sizes[group] = groups[group].*which;
    return sizes;
}

// Left, fill and right stand side by side between top and bottom. With left 50 x 100, fill 200 x
// 80, top 180 x 30, bottom 300 x 20 and nothing at the right, the result is 300 x 150.
CSize WCmnUI_DockPanelLayoutMgr::Sum(const Sizes& sizes) {
    return {Max(sizes[Left].cx + sizes[Fill].cx + sizes[Right].cx, sizes[Top].cx, sizes[Bottom].cx),
            sizes[Top].cy + sizes[Bottom].cy + Max(sizes[Left].cy, sizes[Right].cy, sizes[Fill].cy)};
}

// Returns the total size. Corrects it for items whose height depends on their width, or the other way round.
CSize WCmnUI_DockPanelLayoutMgr::Combine(const Pass& pass, Sizes sizes, bool minimum) {
    // The correction is a single step: the widths and heights given to the items come from this
    // first total, and the total is not updated while the groups change.
    const CSize total = Sum(sizes);
    for (const Pass::Entry& entry : pass.entries) {
        if (!entry.isVisible) continue;
        const LayoutProperties measured = entry.item->GetLayoutProperties(CMNUI_DOCK_NONE);
        const CSize base = minimum ? measured.minimum : measured.preferred;
        const auto growHeight = [&](Group group, int width) {
            // The group already contains the item's base height, so only the difference is added.
            // A text of 30 that needs 50 at the given width adds 20. The difference is negative if
            // the text needs fewer lines there.
            sizes[group].cy += Framework::HeightForWidth(*entry.item, width, minimum) - base.cy;
        };
        const auto growWidth = [&](Group group, int height) {
            sizes[group].cx += Framework::WidthForHeight(*entry.item, height, minimum) - base.cx;
        };
        // Items at the left and right are not corrected here, since their width is their own and
        // not that of the container. A fill item gets what the left and right groups leave. The
        // second branch does the same with the directions swapped.
        if (measured.heightDependsOnWidth) {
            if (entry.side == CMNUI_DOCK_TOP)
                growHeight(Top, total.cx);
            else if (entry.side == CMNUI_DOCK_BOTTOM)
                growHeight(Bottom, total.cx);
            else if (entry.side == CMNUI_DOCK_FILL)
                growHeight(Fill, total.cx - sizes[Left].cx - sizes[Right].cx);
        } else if (measured.widthDependsOnHeight) {
            if (entry.side == CMNUI_DOCK_LEFT)
                growWidth(Left, total.cy);
            else if (entry.side == CMNUI_DOCK_RIGHT)
                growWidth(Right, total.cy);
            else if (entry.side == CMNUI_DOCK_FILL)
                growWidth(Fill, total.cy - sizes[Top].cy - sizes[Bottom].cy);
        }
    }
    return Sum(sizes);
}

void WCmnUI_DockPanelLayoutMgr::Measure(LayoutProperties& result) {
    result = {};
    _ICmnUI_UIItemContainerData* data = GetData();
    if (!data) return;
    const CRect margins = GetContainerMargins();
    const CSize around(margins.left + margins.right, margins.top + margins.bottom);
    result.stretchFlags = Framework::Stretch_Both;
    // A collapsed container shrinks to its margins, but may still be stretched without limit.
    if (data->IsCollapsed()) {
        result.preferred = result.minimum = around;
        result.maximum = {Framework::LayoutProperties::endless, Framework::LayoutProperties::endless};
        return;
    }
    const Pass pass(container, nullptr);
    const Groups groups = RunPasses(pass, CRect());
    result.preferred = Combine(pass, Select(groups, &LayoutProperties::preferred), false) + around;
    const CSize minimum = Combine(pass, Select(groups, &LayoutProperties::minimum), true) + around;
    const CSize maximum = Combine(pass, Select(groups, &LayoutProperties::maximum), false) + around;
    // The three sizes are corrected separately and can cross. At its minimum width a text may need
    // a height of 80, but only 40 at its preferred width; the minimum height is then limited to
    // 40.
    result.minimum = {std::min(result.preferred.cx, minimum.cx), std::min(result.preferred.cy, minimum.cy)};
    result.maximum = {std::max(result.preferred.cx, maximum.cx), std::max(result.preferred.cy, maximum.cy)};

    // A container that scrolls horizontally may become narrower than its content: its minimum width only
    // leaves room for the scroll bars. The same applies to the minimum height of a container that scrolls
    // vertically.
    const CSize withBars =
        result.preferred + CSize(GetSystemMetrics(SM_CXVSCROLL), GetSystemMetrics(SM_CYHSCROLL));
    // The minimum width is that of two scroll bar arrows, and the bar itself adds to the minimum
    // height. Preferred and maximum sizes are raised only where they would fall below the new
    // minimum. `withBars` is computed before this, from the preferred size of the content alone.
    if (data->IsHorzScrollable()) {
        result.minimum.cx = 2 * GetSystemMetrics(SM_CXHSCROLL);
        result.preferred.cx = std::max(result.preferred.cx, result.minimum.cx);
        result.maximum.cx = std::max(result.maximum.cx, result.minimum.cx);
        result.minimum.cy += GetSystemMetrics(SM_CYHSCROLL);
        result.preferred.cy = std::max(result.preferred.cy, result.minimum.cy);
        result.maximum.cy = std::max(result.maximum.cy, result.minimum.cy);
    }
    if (data->IsVertScrollable()) {
        // Replaces the minimum height, including the bar added above if the container scrolls both
        // ways. With arrows and bars of 17, such a container ends with a minimum of 51 x 34.
        result.minimum.cy = 2 * GetSystemMetrics(SM_CYVSCROLL);
        result.preferred.cy = std::max(result.preferred.cy, result.minimum.cy);
        result.maximum.cy = std::max(result.maximum.cy, result.minimum.cy);
        result.minimum.cx += GetSystemMetrics(SM_CXVSCROLL);
        result.preferred.cx = std::max(result.preferred.cx, result.minimum.cx);
        result.maximum.cx = std::max(result.maximum.cx, result.minimum.cx);
    }
    // With two scroll bars, the maximum size has room for the whole content and the bars.
    if (data->IsHorzScrollable() && data->IsVertScrollable())
        result.maximum = {std::max(result.maximum.cx, withBars.cx), std::max(result.maximum.cy, withBars.cy)};
    // Passes the dependencies on, so that an outer container with this layout measures this one
    // again for its real width or height.
    for (const LayoutProperties& group : groups) {
        result.heightDependsOnWidth |= group.heightDependsOnWidth;
        result.widthDependsOnHeight |= group.widthDependsOnHeight;
    }
}

// Runs a whole layout in an imagined rectangle at the origin, without a mover. `given` excludes
// the container's margins, but the result includes them. Callers use the direction in which they
// gave endless room.
CSize WCmnUI_DockPanelLayoutMgr::ExtentAt(CSize given, bool minimum) const {
    const CRect margins = GetContainerMargins();
    const Groups groups = RunPasses(Pass(container, nullptr), CRect(CPoint(), given));
    return Sum(Select(groups, minimum ? &LayoutProperties::minimum : &LayoutProperties::preferred)) +
           CSize(margins.left + margins.right, margins.top + margins.bottom);
}

int WCmnUI_DockPanelLayoutMgr::GetHeightForWidth(int width, bool minimum) {
    // Index 0 holds the preferred height and 1 the minimum. Each entry remembers one width, so
    // asking for another one replaces it.
    Cache& cache = heights[minimum];
    if (cache.first == width) return cache.second;
    const _ICmnUI_UIItemContainerData* data = GetData();
    const bool scrolls = container.GetContainerData()->IsVertScrollable();
    // The items only get the width between the margins.
    const CRect around = data ? GetContainerMargins() : CRect();
    int height = 0;
    // The content can be scrolled, so the minimum does not depend on it. The value must agree with
    // the minimum height in Measure.
    if (minimum && scrolls)
        height = 2 * GetSystemMetrics(SM_CYVSCROLL);
    else if (data)
        height =
            ExtentAt({width - around.left - around.right, Framework::LayoutProperties::endless}, minimum).cy;
    cache = {width, height};
    return height;
}

int WCmnUI_DockPanelLayoutMgr::GetWidthForHeight(int height, bool minimum) {
    // Works like GetHeightForWidth with the directions swapped, and here horizontal scrolling
    // decides the minimum.
    Cache& cache = widths[minimum];
    if (cache.first == height) return cache.second;
    const _ICmnUI_UIItemContainerData* data = GetData();
    // The items only get the height between the margins.
    const CRect around = data ? GetContainerMargins() : CRect();
    int width = 0;
    if (minimum && container.GetContainerData()->IsHorzScrollable())
        width = 2 * GetSystemMetrics(SM_CXHSCROLL);
    else if (data)
        width =
            ExtentAt({Framework::LayoutProperties::endless, height - around.top - around.bottom}, minimum).cx;
    cache = {height, width};
    return width;
}

// Needed when items, their sizes or the margins change: the caches compare just the width or
// height asked for, and would return old results.
void WCmnUI_DockPanelLayoutMgr::ResetMeasure() { heights[0] = heights[1] = widths[0] = widths[1] = {}; }

bool WCmnUI_DockPanelLayoutMgr::Arrange(CRect& rect, Framework::IWindowMover* mover) {
    _ICmnUI_UIItemContainerData* data = GetData();
    if (!data) return true;
    const CRect margins = GetContainerMargins();
    CRect room = rect;
    // Scrolling moves the items against the scroll position: at a vertical position of 40, an item
    // that would start at 100 starts at 60. `room` is a copy, so the caller's `rect` does not
    // change.
    room.OffsetRect(-container.GetScrollRecord(false)->position, -container.GetScrollRecord(true)->position);
    room.DeflateRect(margins.left, margins.top, margins.right, margins.bottom);
    RunPasses(Pass(container, mover), room);
    return true;
}
