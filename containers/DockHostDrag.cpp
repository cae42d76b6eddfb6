// Dragging in a dock host: the user docks an item by dropping it into the host, and resizes the children by
// dragging the gaps between them.

#include <algorithm>

#include "containers/DockHost.h"
#include "containers/DockItem.h"
#include "containers/TrackerWnd.h"
#include "containers/ViewHost.h"
#include "items/IUIItemContainerData.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"

using Framework::IDockItem;
using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

// Drop zones

std::vector<DropZone> WDockHost::CollectDropZones(IDockItem* item) {
    // An empty result means that nothing can be dropped here. This applies to a null item, a host
    // that is not dockable or not visible, and a category that the host does not accept. The null
    // test comes before AcceptsCategory, because `category` is filled in only for a real item.
    std::vector<DropZone> zones;
    Str category;
    if (item) item->GetCategory(category);
    if (!item || !dockable || !IsWindowVisible() || !AcceptsCategory(category)) return zones;
    if (GetItems().empty()) {
        AddEmptyHostZones(zones);
    } else {
        AddGapZones(*item, zones);
        if (!IsToolbarRow() && IsCategoryRoot()) AddEdgeZones(zones);
        // A row of toolbars has no zones along the long sides of its bars: docking there would change the
        // orientation of the bars. The host around the row takes the dropped bar instead.
        if (!IsToolbarRow()) AddBesideZones(*item, category, zones);
        AddFreeSpaceZone(zones);
    }
    // The helpers fill in only the rectangle, in screen coordinates, and the code, so the target
    // has to be set here for all zones at once.
    for (DropZone& zone : zones) zone.target = this;
    return zones;
}

// The code of a gap zone is the plain index into layout.gaps, without flags. Drop and
// GetFeedbackRect look the gap up again by this index, so it is meaningful only for the layout
// from which it was collected.
void WDockHost::AddGapZones(IDockItem& item, std::vector<DropZone>& zones) {
    const int reach = GetMetrics().ScaleH(6), overlap = GetMetrics().ScaleH(2);
    for (size_t i = 0; i < layout.gaps.size(); ++i) {
        const DockHostLayout::Gap& gap = layout.gaps[i];
        if (gap.position == DockPosition_NotRead || !item.CanDockAt(gap.position)) continue;
        CRect rect = gap.rect;
        // `edges` refers to the sides of `rect`, so each assignment to it changes `rect` itself.
        // The same holds wherever ForSide is used below.
        const auto edges = DockSideAccessors::ForSide(*axis, rect);
        // Gaps are too thin to aim at, so the zone also covers part of the neighbors. At 96 dpi, a
        // gap from 100 to 104 that resizes both neighbors gets a zone from 100 - 8 = 92 to 104 + 8
        // = 112.
        edges.startAlong -= reach + (gap.resizeKind & DockHostLayout::Resize_Leading ? overlap : 0);
        edges.endAlong += reach + (gap.resizeKind & DockHostLayout::Resize_Trailing ? overlap : 0);
        // At the ends of the host, half of the zone may be off the screen, so the zone reaches further
        // inwards.
        if (!gap.trailing) edges.startAlong -= reach;
        if (!gap.leading) edges.endAlong += reach;
        ClientToScreen(&rect);
        zones.push_back({rect, static_cast<unsigned>(i)});
    }
}

// Adds two strips along the long sides of the host, which straddle its border. The window
// rectangle is already in screen coordinates and needs no conversion.
void WDockHost::AddEdgeZones(std::vector<DropZone>& zones) {
    const int outside = GetMetrics().ScaleH(8), inside = GetMetrics().ScaleH(4);
    CRect leading, trailing;
    GetWindowRect(&leading);
    trailing = leading;
    const auto first = DockSideAccessors::ForSide(*axis, leading),
               last = DockSideAccessors::ForSide(*axis, trailing);
    // The inner end has to be computed before the outer end moves. At 96 dpi, a host from 0 to 100
    // across its axis gets the strips -8 to 4 and 96 to 108.
    first.endAcross = first.startAcross + inside;
    first.startAcross -= outside;
    last.startAcross = last.endAcross - inside;
    last.endAcross += outside;
    zones.push_back({leading, Zone_HostEdge | Zone_Leading});
    zones.push_back({trailing, Zone_HostEdge});
}

// Adds zones at the two sides of each child that lie across the axis. If the children stand side
// by side, these are top and bottom; if they are stacked, left and right. Here the index in the
// code is that of the child, not of a gap, and Drop passes it to DockBeside.
void WDockHost::AddBesideZones(IDockItem& item, const Str& category, std::vector<DropZone>& zones) {
    const int outside = GetMetrics().ScaleH(2), depth = GetMetrics().ScaleH(12);
    const DockPosition before = IsTransposed() ? DockPosition_Left : DockPosition_Top;
    const DockPosition after = IsTransposed() ? DockPosition_Right : DockPosition_Bottom;
    // An item that can fill a host gets both zones, even if it cannot be docked at the side in
    // question.
    const bool canFill = item.CanDockAt(DockPosition_Fill);
    for (_ICmnUI_UIItem* child : GetItems()) {
        // An item cannot be docked beside itself.
        if (!child->IsItemVisible() || child == item.AsUIItem()) continue;
        if (const auto* host = dynamic_cast<WDockHost*>(child)) {
            if (host->IsToolbarRow() || host->categories.GetValue() == categories.GetValue())
                continue;  // the child host has zones of its own
        } else if (auto* dockItem = dynamic_cast<IDockItem*>(child)) {
            if (!dockItem->MatchesCategory(category) && !dockItem->MatchesCategory(L"host+" + category))
                continue;
        }
        const auto index = static_cast<unsigned>(IndexOfItem(child));
        CRect place = child->GetLayoutRect();
        ClientToScreen(&place);
        if (canFill || item.CanDockAt(before)) {
            CRect rect = place;
            const auto edges = DockSideAccessors::ForSide(*axis, rect);
            // The depth counts from the shifted start. At 96 dpi, a child from 0 to 200 across the
            // axis gets a zone from -2 to 10 here, and one from 190 to 202 at the other side.
            edges.startAcross -= outside;
            edges.endAcross = edges.startAcross + depth;
            zones.push_back({rect, Zone_BesideChild | Zone_Leading | index});
        }
        if (canFill || item.CanDockAt(after)) {
            CRect rect = place;
            const auto edges = DockSideAccessors::ForSide(*axis, rect);
            unsigned code = Zone_BesideChild | index;
            LONG start = edges.endAcross + outside - depth;
            if (auto* bar = dynamic_cast<WCompositeItemBase*>(child); bar && bar->AsBarInstance()) {
                // The zone includes the free room beside the bar. The drag feedback fills the whole zone.
                code |= Zone_ShowsOwnRect;
                // A bar with a preferred size of 30 in a row of 200 gets a zone from 30 to 202. If
                // it prefers 195, the minimum keeps the start at 190, so the zone never becomes
                // thinner than usual.
                start = std::min<LONG>(
                    start, edges.startAcross + Across(child->GetLayoutProperties(CMNUI_DOCK_NONE).preferred));
            }
            edges.startAcross = start;
            edges.endAcross += outside;
            zones.push_back({rect, code});
        }
    }
}

void WDockHost::AddFreeSpaceZone(std::vector<DropZone>& zones) {
    // The zone refers to the last gap, and without gaps the index size() - 1 would wrap around.
    if (layout.gaps.empty()) return;
    CRect rect;
    GetClientRect(&rect);
    const auto edges = DockSideAccessors::ForSide(*axis, rect);
    for (_ICmnUI_UIItem* child : GetItems()) {
        if (!child->IsItemVisible()) continue;
        CRect place = child->GetLayoutRect();
        // Moves the start behind the visible child that reaches furthest. If the client area ends
        // at 500 and the last child at 300, the zone runs from 301 to 500. If the children fill
        // the host, the rectangle becomes empty and no zone is added.
        edges.startAlong = std::max(edges.startAlong, DockSideAccessors::ForSide(*axis, place).endAlong + 1);
    }
    if (rect.IsRectEmpty()) return;
    ClientToScreen(&rect);
    zones.push_back({rect, Zone_ShowsOwnRect | static_cast<unsigned>(layout.gaps.size() - 1)});
}

void WDockHost::AddEmptyHostZones(std::vector<DropZone>& zones) {
    CRect rect;
    GetClientRect(&rect);
    if (rect.IsRectEmpty()) return;
    ClientToScreen(&rect);
    rect.DeflateRect(2, 2);
    const int dx = GetMetrics().ScaleH(50), dy = GetMetrics().ScaleV(50);
    // The strips overlap at the corners, which does no harm: they share one code, and Drop docks
    // the item as "fill" whichever of them is hit.
    for (const CRect& strip : {CRect(rect.right - dx, rect.top, rect.right, rect.bottom),
                               CRect(rect.left, rect.bottom - dy, rect.right, rect.bottom),
                               CRect(rect.left, rect.top, rect.left + dx, rect.bottom),
                               CRect(rect.left, rect.top, rect.right, rect.top + dy)})
        zones.push_back({strip, Zone_EmptyHost});
}

// Feedback

CRect WDockHost::GetFeedbackRect(const DropZone& zone, IDockItem& item) {
    // Zones are in screen coordinates, but the result is in client coordinates, like layout.gaps
    // and the layout rectangles of the children.
    CRect rect = zone.rect;
    ScreenToClient(&rect);
    CRect itemRect;
    item.GetScreenRect(itemRect);
    auto* window = dynamic_cast<WCompositeItemBase*>(item.AsUIItem());
    const bool isBar = window && window->AsBarInstance();
    // How much room the item would take. For a panel that is now docked at the top or bottom, this is its
    // height; for a panel at the left or right, its width. For any other item, it is the shorter side, or in
    // a row of toolbars the longer side.
    const int shortSide = std::min(itemRect.Width(), itemRect.Height());
    int thickness = IsToolbarRow() ? std::max(itemRect.Width(), itemRect.Height()) : shortSide;
    const CMNUI_DOCK_POSITION_TYPE itemSide = window ? window->GetDockPanelPosition().side : CMNUI_DOCK_NONE;
    if (!isBar && (itemSide == CMNUI_DOCK_TOP || itemSide == CMNUI_DOCK_BOTTOM))
        thickness = itemRect.Height();
    if (!isBar && (itemSide == CMNUI_DOCK_LEFT || itemSide == CMNUI_DOCK_RIGHT)) thickness = itemRect.Width();
    // These edges stay bound to `rect`, even when it is overwritten below by the client area or
    // the rectangle of a gap.
    const auto edges = DockSideAccessors::ForSide(*axis, rect);

    // In an empty host, the feedback starts from the whole client area and not from the strip
    // under the mouse.
    if (zone.code & Zone_EmptyHost) GetClientRect(&rect);
    if (zone.code & (Zone_EmptyHost | Zone_ShowsOwnRect)) {
        // A panel would fill the free space. A bar would fill only the first `thickness` pixels of this
        // space, unless the bar is docked beside a child.
        if (isBar && !(zone.code & Zone_BesideChild))
            edges.endAlong = std::min<LONG>(edges.endAlong, edges.startAlong + thickness);
        return rect;
    }

    if (zone.code & (Zone_BesideChild | Zone_HostEdge)) {
        LayoutProperties measured;
        item.GetLayoutProperties(measured);
        // The band takes up to half of the host, within the limits of the item. With a host of 400
        // across the axis, a minimum of 100 and a maximum of 1000, it is 200.
        int band = std::max(Across(measured.minimum),
                            std::min(Across(GetLayoutRect().Size()) / 2, Across(measured.maximum)));
        // Only a panel that is now docked as "fill" keeps this band. Other items take no more than
        // their present thickness, even if that is below the minimum: at 150, the 200 above become
        // 150.
        if (itemSide != CMNUI_DOCK_FILL || isBar) band = std::min(band, isBar ? shortSide : thickness);
        // The marker is at least as deep as the zone itself.
        band = std::max(band, edges.Across());
        // The drag feedback lies inside this host, except at an edge where the host would grow. A host at the
        // bottom, for example, grows upwards, so the feedback for its top edge lies above it.
        const WDockHost* above = zone.code & Zone_HostEdge ? GetParentHost() : nullptr;
        const CMNUI_DOCK_POSITION_TYPE side = GetDockPanelPosition().side;
        const CMNUI_DOCK_POSITION_TYPE opposite =
            zone.code & Zone_Leading ? (IsTransposed() ? CMNUI_DOCK_RIGHT : CMNUI_DOCK_BOTTOM)
                                     : (IsTransposed() ? CMNUI_DOCK_LEFT : CMNUI_DOCK_TOP);
        // The host can grow at this edge only if its parent lines up children along the other axis
        // and the host is docked at the side opposite to the edge.
        const bool isOutside = above && above->IsTransposed() != IsTransposed() && side == opposite;
        // A leading zone normally extends from its start into the host, and a trailing zone from
        // its end. If the feedback lies outside, the two cases swap, so that the band of a leading
        // zone ends where the zone ends and reaches away from the host.
        if (((zone.code & Zone_Leading) != 0) != isOutside)
            edges.endAcross = edges.startAcross + band;
        else
            edges.startAcross = edges.endAcross - band;
        return rect;
    }

    if (layout.gaps.empty()) return rect;  // a child was removed since the zones were collected
    // The index may be out of date, so it is limited to the last gap. This affects only the
    // marker; Drop rejects such an index.
    const DockHostLayout::Gap& gap =
        layout.gaps[std::min<size_t>(zone.code & Zone_Index, layout.gaps.size() - 1)];
    const auto lengthOf = [this](_ICmnUI_UIItem* child) {
        return child ? Along(child->GetLayoutRect().Size()) : 0;
    };
    const DockHostGapRule& rule =
        DockHostGapRule::Between(GetShownPosition(gap.leading), GetShownPosition(gap.trailing));
    const auto places = rule.GetPlaces();
    // Both sides of this comparison use the unconverted Left, Right or Fill. MapDockPosition must
    // not be applied before it.
    const auto place = std::ranges::find(places, gap.position, &DockHostGapRule::Place::position);
    if (place == places.end()) return rect;
    // The zone was wider than the gap, so the marker is built from the gap's own rectangle.
    rect = gap.rect;
    // In a row of toolbars, the drag feedback begins at the gap into which the bar would be dropped, and is
    // as long as the bar.
    if (IsToolbarRow()) {
        edges.endAlong = edges.startAlong + thickness;
        return rect;
    }
    using Reach = DockHostGapRule::Reach;
    // With a gap from 100 to 104 between neighbors of 200 and 300, covering half of each gives a
    // marker from 0 to 254. If the trailing side follows a dragged thickness of 150 instead, the
    // marker runs from its start to 150 pixels further on.
    if (place->leading == Reach::HalfNeighbor) edges.startAlong -= lengthOf(gap.leading) / 2;
    if (place->trailing == Reach::HalfNeighbor) edges.endAlong += lengthOf(gap.trailing) / 2;
    if (place->trailing == Reach::DraggedThickness) edges.endAlong = edges.startAlong + thickness;
    if (place->leading == Reach::DraggedThickness) edges.startAlong = edges.endAlong - thickness;
    return rect;
}

// The marker is placed once per call. DragOver does not move it, so it stays put while the mouse
// moves within the zone. The item must not be null.
void WDockHost::DragEnter(const DropZone& zone, IDockItem* item) {
    dropTracker = std::make_unique<WTrackerWnd>(this);
    dropTracker->Move(GetFeedbackRect(zone, *item));
}
void WDockHost::DragLeave(const DropZone&, IDockItem*) { dropTracker.reset(); }

bool WDockHost::AcceptsModifiers(Framework::Modifier modifiers) {
    return !HasModifier(modifiers, Framework::Modifier::Control);
}

// The flags decide what the index means: a child for Zone_BesideChild, a gap if none of the three
// flags tested below is set. Zone_Leading only selects the side.
bool WDockHost::Drop(const DropZone& zone, IDockItem* item, CPoint, CPoint) {
    dropTracker.reset();
    const auto index = static_cast<int>(zone.code & Zone_Index);
    const bool before = zone.code & Zone_Leading;
    if (zone.code & Zone_BesideChild) return DockBeside(index, before, item) != nullptr;
    if (zone.code & Zone_HostEdge) return DockAtEdge(before, item) != nullptr;
    if (zone.code & Zone_EmptyHost) return DockItem(0, L"fill", item, 0);
    // The layout may have fewer gaps than when the zones were collected.
    if (static_cast<size_t>(index) >= layout.gaps.size()) return false;
    const DockHostLayout::Gap gap = layout.gaps[static_cast<size_t>(index)];
    // The item goes directly behind the leading neighbor: behind the child with index 2, it gets
    // index 3. A gap at the start of the row gives 0.
    const int at = gap.leading ? IndexOfItem(gap.leading) + 1 : 0;
    return DockItem(at, DockPositionToString(MapDockPosition(gap.position)), item, 0);
}

// Resizing

const DockHostLayout::Gap* WDockHost::GapAt(CPoint point) const {
    // The returned pointer refers to an element of layout.gaps, so it must not be kept beyond the
    // next change of the layout.
    const auto found = std::ranges::find_if(layout.gaps, [&](const DockHostLayout::Gap& gap) {
        return !gap.rect.IsRectEmpty() && gap.rect.PtInRect(point);
    });
    return found == layout.gaps.end() ? nullptr : &*found;
}

// A collapsed neighbor has no useful length to drag, so it is opened first. For null, both casts
// fail and nothing happens.
void WDockHost::ExpandNeighbor(_ICmnUI_UIItem* neighbor) {
    if (auto* viewHost = dynamic_cast<WViewHost*>(neighbor); viewHost && viewHost->IsCollapsed())
        viewHost->ToggleCollapsed();
    else if (auto* host = dynamic_cast<WDockHost*>(neighbor); host && !host->UsesRoom(IsTransposed()))
        host->SetViewHostCollapsed(nullptr, *host->axis, false);
}

// Replaces only the length along the axis and keeps the stored size across it. `along` is in
// pixels, while the stored size is in pixels at 96 dpi. The layout is not updated, so this can be
// called on each mouse move.
void WDockHost::StoreLength(const _ICmnUI_UIItem& child, int along) {
    const Str guid = child.GetGUID().GetString();
    CSize size = GetStoredChildSize(guid);
    const DpiAxisScalers scalers(*axis, GetMetrics());
    (IsTransposed() ? size.cy : size.cx) = scalers.ToUnitsAlong(along);
    SetStoredChildSize(guid, size, false);
}

void WDockHost::OnDragStart(CPoint point) {
    const DockHostLayout::Gap* gap = GapAt(point);
    if (!gap) return;
    // The gap is copied, so the rest of the drag does not depend on layout.gaps staying unchanged.
    resize = {.gap = *gap, .leadingSize = {}, .trailingSize = {}, .start = point, .isActive = true};
    // The order matters: the stored size has to be saved for OnDragCancel before SetChildSize
    // replaces it with the shown size. The shown size is returned in pixels, as the base for all
    // later moves.
    const auto begin = [this](_ICmnUI_UIItem* child, CSize& stored) {
        ExpandNeighbor(child);
        stored = GetStoredChildSize(child->GetGUID().GetString());
        const CSize size = child->GetLayoutRect().Size();
        SetChildSize(child->GetGUID().GetString(), size, false);
        return size;
    };
    if ((gap->resizeKind & DockHostLayout::Resize_Trailing) && resize.gap.trailing)
        resize.trailingSize = begin(resize.gap.trailing, resize.trailingStored);
    if ((resize.gap.resizeKind & DockHostLayout::Resize_Leading) && resize.gap.leading)
        resize.leadingSize = begin(resize.gap.leading, resize.leadingStored);
    resizeTracker = std::make_unique<WTrackerWnd>(this, true);
    OnDragMove(point);
}

void WDockHost::OnDragMove(CPoint point) {
    if (!resize.isActive) return;
    _ICmnUI_UIItem *leading = resize.gap.leading, *trailing = resize.gap.trailing;
    // This is the whole distance since the drag began, not the step since the last call. The
    // lengths are computed from the sizes at the start, so rounding does not add up.
    const int moved = IsTransposed() ? point.y - resize.start.y : point.x - resize.start.x;
    CRect feedback;

    if (resize.gap.resizeKind == DockHostLayout::Resize_Both && leading && trailing) {
        const auto minimum = [this](_ICmnUI_UIItem* child) {
            return Along(child->GetLayoutProperties(CMNUI_DOCK_NONE).minimum);
        };
        const int start = Along(resize.leadingSize), end = Along(resize.trailingSize);
        // What one neighbor gains, the other loses, so their sum stays the same. If the leading
        // one is 300 long with a minimum of 100, moving by -250 gives max(-250, -200) = -200. If
        // it is already below its minimum, the inner limit is 0 and it stays as it is.
        const int delta = moved < 0 ? std::max(moved, std::min(0, minimum(leading) - start))
                                    : std::min(moved, std::max(0, end - minimum(trailing)));
        resize.change = delta;
        StoreLength(*leading, start + delta);
        StoreLength(*trailing, end - delta);
        feedback = leading->GetLayoutRect();
        const auto edges = DockSideAccessors::ForSide(*axis, feedback);
        // The children are not rearranged during the drag, so the old end of the leading one still
        // marks the gap. With an end of 300, a delta of 50 and a gap length of 4, the marker runs
        // from 350 to 354.
        edges.startAlong = edges.endAlong + delta;
        edges.endAlong = edges.startAlong + GetGapLength();
    } else {
        const bool isLeading = resize.gap.resizeKind & DockHostLayout::Resize_Leading;
        _ICmnUI_UIItem* child = isLeading ? leading : trailing;
        if (!child) return;
        // Dragging towards the trailing end enlarges a leading child but shrinks a trailing one,
        // hence the sign. Growth stops when the "fill" children have no more to give: a trailing
        // child of 200 that is dragged by -30 becomes 230, or 220 if fillSlack is 20.
        const int growth = std::min(isLeading ? moved : -moved, fillSlack);
        const int start = Along(isLeading ? resize.leadingSize : resize.trailingSize);
        // At least 1, because a stored length of 0 means that none is stored.
        StoreLength(*child, std::max(1, start + growth));
        const int length = Along(LoadChildSize(child, child->GetLayoutProperties(CMNUI_DOCK_NONE)).preferred);
        StoreLength(*child, length);  // within the limits of the child
        // Measured after the limits were applied. A drag that the limits block completely
        // therefore counts as no change in OnDragDrop.
        resize.change = length - start;
        feedback = child->GetLayoutRect();
        const auto edges = DockSideAccessors::ForSide(*axis, feedback);
        // The marker covers the future area of the child. The end away from the gap stays fixed.
        if (isLeading)
            edges.endAlong = edges.startAlong + length;
        else
            edges.startAlong = edges.endAlong - length;
    }
    if (resizeTracker) resizeTracker->Move(feedback);
}

// OnDragMove has already stored the new lengths, so all that is left is to decide whether they
// stay and to update the layout.
void WDockHost::OnDragDrop(CPoint) {
    if (!resize.isActive) return;
    // If the drag has changed nothing, restores the lengths that were stored before it. The drag has replaced
    // them by the shown lengths, which may be shorter in a small window.
    if (resize.change == 0) return OnDragCancel();
    // Keeps the sizes of the other "fill" children, which would otherwise divide the remaining room anew.
    if (resize.gap.resizeKind == DockHostLayout::Resize_Both) StoreShownSizes();
    EndResize();
}

void WDockHost::OnDragCancel() {
    if (!resize.isActive) return;
    // These conditions match those in OnDragStart. Without them, a neighbor whose size was never
    // saved would be given the zeros of the unset field.
    if ((resize.gap.resizeKind & DockHostLayout::Resize_Leading) && resize.gap.leading)
        SetStoredChildSize(resize.gap.leading->GetGUID().GetString(), resize.leadingStored, false);
    if ((resize.gap.resizeKind & DockHostLayout::Resize_Trailing) && resize.gap.trailing)
        SetStoredChildSize(resize.gap.trailing->GetGUID().GetString(), resize.trailingStored, false);
    EndResize();
}

// Clearing `resize` also clears isActive, so later drag calls return at once. The sizes were
// stored without a relayout, so the layout is invalidated here.
void WDockHost::EndResize() {
    resize = {};
    resizeTracker.reset();
    InvalidateLayout();
}

// Messages

void WDockHost::OnMouseMove(UINT flags, CPoint point) {
    // Yields this window itself if no visible child lies under the point, and null if the point is
    // outside. Over a child, the cursor is left alone.
    const CWnd* under = ChildWindowFromPoint(point, CWP_SKIPINVISIBLE);
    if (dockable && (!under || under == this)) {
        const wchar_t* cursor = IDC_ARROW;
        // During a drag the resize cursor stays, even if the mouse has left the gap.
        if (resize.isActive || GapAt(point)) cursor = IsTransposed() ? IDC_SIZENS : IDC_SIZEWE;
        Framework::SetCursor(cursor, GetSafeHwnd());
    }
    WCompositeItemBase::OnMouseMove(flags, point);
}

LRESULT WDockHost::OnLButtonDown(WPARAM wParam, LPARAM lParam) {
    const CPoint point(lParam);
    if (!dockable || !GapAt(point)) return WCompositeItemBase::OnLButtonDown(wParam, lParam);
    // Only prepares the drag. OnDragStart looks up the gap again from the point that it is given.
    ArmDrag(point, true);
    return 0;
}

// The point arrives in screen coordinates, while GapAt expects client coordinates. Outside the
// gaps, HTTRANSPARENT lets Windows pass the mouse on to the window below, so this host handles the
// mouse itself only over its gaps.
LRESULT WDockHost::OnNcHitTest(CPoint point) {
    CPoint inside = point;
    ScreenToClient(&inside);
    return GapAt(inside) ? WCompositeItemBase::OnNcHitTest(point) : static_cast<LRESULT>(HTTRANSPARENT);
}

BOOL WDockHost::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    // Returning TRUE ends the processing of the message, so the default handling does not replace
    // the cursor that OnMouseMove has set.
    return (hit == HTCLIENT && window == this) || WCompositeItemBase::OnSetCursor(window, hit, message);
}

const AFX_MSGMAP* WDockHost::GetMessageMap() const {
    // Built once, on the first call, and linked to the map of the base class.
    static const AFX_MSGMAP map(WCompositeItemBase::GetMessageMap(),
                                {
                                    On<WM_MOUSEMOVE, &WDockHost::OnMouseMove>(),
                                    On<WM_LBUTTONDOWN, &WDockHost::OnLButtonDown>(),
                                    On<WM_NCHITTEST, &WDockHost::OnNcHitTest>(),
                                    On<WM_SETCURSOR, &WDockHost::OnSetCursor>(),
                                });
    return &map;
}
