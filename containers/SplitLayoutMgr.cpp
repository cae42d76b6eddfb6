/*
 * Computes sizes and places for two panes and the movable bar between them. One set of code serves
 * all four sides: a coordinate system turns "across" (from pane to pane) and "along" (parallel to
 * the bar) into x or y. Measuring and arranging first rescale the positions and look up the panes.
 * DivideRoom then settles the near pane's size and the limits that a later drag obeys. The
 * requested position is what the user or the stored state wants; the current one is what fitted in
 * the last layout. A drag only moves a tracker window, and the panes follow at the next layout.
 */
#include "containers/SplitLayoutMgr.h"

#include <algorithm>

#include "containers/SplitterItem.h"
#include "core/DpiScale.h"
#include "frames/FrameWindow.h"
#include "frames/SizingMixin.h"
#include "frames/Visual.h"
#include "items/IUIItemContainerData.h"
#include "items/LayoutAxis.h"
#include "items/LayoutItem.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"

using Framework::LayoutProperties;

namespace {

// In screen pixels. It replaces the measured minimum, so a scrollable splitter can become smaller
// than its panes ask for.
constexpr int scrollableMinimum = 32;

}  // namespace

void WSplitLayoutMgr::SetOrientation(DockPosition side, bool drawerBehavior) {
    isDrawer = drawerBehavior;
    nearFirst = side != DockPosition_Bottom && side != DockPosition_Right;
    // Selects the axes and the direction for this side. A value other than bottom, left or right
    // is treated as top.
    const int record = side == DockPosition_Bottom  ? 6
                       : side == DockPosition_Left  ? 7
                       : side == DockPosition_Right ? 1
                                                    : 0;
    system = &CoordinateSystem::Get(record);
}

void WSplitLayoutMgr::SetStoredPosition(int units) {
    // Sets the density before the positions, so that the next RescalePositions does not scale them
    // a second time.
    dpi = splitter.GetMetrics().DpiY();
    requestedPosition = currentPosition = DpiScale::Scale(units, dpi);
}

void WSplitLayoutMgr::RescalePositions() {
    const int former = std::exchange(dpi, splitter.GetMetrics().DpiY());
    if (former == dpi) return;
    // Going from 96 to 144 dpi turns 200 into 300. A requested position of 0 stays 0 and so keeps
    // its meaning, the preferred size.
    requestedPosition = MulDiv(requestedPosition, dpi, former);
    currentPosition = MulDiv(currentPosition, dpi, former);
}

// Returns an odd number, so that the bar has a middle line.
int WSplitLayoutMgr::BarThickness() const { return std::max(1, 5 * splitter.GetMetrics().DpiY() / 96) | 1; }

// Accepts null, so callers need no separate test for a missing pane.
bool WSplitLayoutMgr::IsVisible(_ICmnUI_UIItem* pane) const { return pane && pane->IsItemVisible(); }

void WSplitLayoutMgr::FindPanes() {
    // Looked up anew for each layout, since panes can come and go. Panes after the second are
    // ignored.
    const std::vector<_ICmnUI_UIItem*> panes = splitter.GetPanes();
    _ICmnUI_UIItem* const first = panes.empty() ? nullptr : panes[0];
    _ICmnUI_UIItem* const second = panes.size() < 2 ? nullptr : panes[1];
    nearPane = nearFirst ? first : second;
    farPane = nearFirst ? second : first;
}

void WSplitLayoutMgr::Measure(LayoutProperties& result) {
    result = {};
    // The qualified call bypasses virtual dispatch and asks the base class directly. A hidden
    // splitter reports an empty size and leaves the remembered pane states alone.
    if (!splitter.WCompositeItem::IsItemVisible()) return;
    RescalePositions();
    FindPanes();
    result.maximum = {Framework::LayoutProperties::endless, Framework::LayoutProperties::endless};
    result.stretchFlags = Framework::Stretch_Both;
    // `along` runs parallel to the bar, where the larger pane decides. `across` runs from pane to
    // pane, where the sizes add up.
    LayoutAxis::Axis along(result, system->IsTransposed()), across(result, !system->IsTransposed());
    int preferred = 0, minimum = 0;
    const auto add = [&](_ICmnUI_UIItem* pane, CMNUI_DOCK_POSITION_TYPE dock, int size) {
        LayoutProperties measured = pane->GetLayoutProperties(dock);
        const LayoutAxis::Axis paneAlong(measured, system->IsTransposed()),
            paneAcross(measured, !system->IsTransposed());
        result.heightDependsOnWidth |= measured.heightDependsOnWidth;
        along.AllAtLeast(paneAlong.Minimum());
        along.PreferredAtLeast(paneAlong.Preferred());
        // A requested size replaces the preferred one, but never goes below the pane's minimum.
        preferred += std::max(paneAcross.Minimum(), size ? size : paneAcross.Preferred());
        minimum += paneAcross.Minimum();
    };
    // The bar takes room only between two visible panes. With a bar of 5, a near pane of minimum
    // 50 and requested 200, and a far pane of minimum 80 and preferred 300, the preferred size is
    // 505 and the minimum 135.
    if (IsVisible(nearPane) && IsVisible(farPane)) preferred = minimum = BarThickness();
    if (IsVisible(nearPane)) add(nearPane, CMNUI_DOCK_LEFT, requestedPosition);
    if (IsVisible(farPane)) add(farPane, CMNUI_DOCK_NONE, 0);
    across.SetPreferred(std::max(preferred, minimum));
    across.SetMinimum(minimum);
    const CRect margins = GetMargins();
    result.Inflate({margins.left + margins.right, margins.top + margins.bottom});
    // Measuring is where a change of visibility is noticed. Both functions compare the panes with
    // the state kept from the former call.
    isDrawer ? ResizeFrameForDrawer() : FitFixedWindow();

    const _ICmnUI_UIItemContainerData* data = splitter.GetContainerData();
    // Comes after the margins were added, so that the small minimum is final.
    if (data && const_cast<_ICmnUI_UIItemContainerData*>(data)->IsVertScrollable()) {
        result.WidthAtLeast(scrollableMinimum);
        result.minimum.cx = scrollableMinimum;
    }
    if (data && const_cast<_ICmnUI_UIItemContainerData*>(data)->IsHorzScrollable()) {
        result.HeightAtLeast(scrollableMinimum);
        result.minimum.cy = scrollableMinimum;
    }
}

// Resizes the frame when the near pane opens or closes, so that the far pane keeps its size.
void WSplitLayoutMgr::ResizeFrameForDrawer() {
    const Drawer now = IsVisible(nearPane) ? Drawer::Open : Drawer::Closed;
    // Stores the new state before the frame is resized, so that a Measure caused by the resizing
    // finds no change. The first call only records the state.
    const Drawer before = std::exchange(drawer, now);
    if (before == now || before == Drawer::Initial) return;
    IElement* element = splitter.GetElement();
    auto* frame = element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    if (!frame) return;
    // The near pane's last size and the bar: with 200 and 5, the frame grows by 205 on opening and
    // shrinks by 205 on closing, at the near side only.
    const int amount = BarThickness() + currentPosition;
    CRect edges;
    DockSideAccessors::ForSide(*system, edges).startAcross = now == Drawer::Open ? amount : -amount;
    frame->InflateFrame(edges);
}

// If the user cannot resize the frame, fits it to its content when a pane is shown or hidden.
void WSplitLayoutMgr::FitFixedWindow() {
    // Counts the visible panes, 0 to 2. The first call finds -1 and only records the count.
    const int now = IsVisible(nearPane) + IsVisible(farPane), before = std::exchange(shownPanes, now);
    if (now == before || before < 0) return;
    IElement* const element = splitter.GetElement();
    auto* const frame = element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    auto* const sizing =
        frame && !frame->IsResizable() ? dynamic_cast<WSizingMixin*>(frame->GetVisual()) : nullptr;
    if (sizing) sizing->TakeSizeOfContent();
}

CRect WSplitLayoutMgr::GetMargins() const {
    CRect margins;
    if (splitter.GetContainerData()) splitter.GetContainerData()->GetMargins(margins, splitter.GetMetrics());
    return margins;
}

// `width`: the width of each pane, if one is above the other. Not used for panes side by side.
LayoutProperties WSplitLayoutMgr::MeasurePane(_ICmnUI_UIItem& pane, int width) const {
    return IsSideBySide() ? pane.GetLayoutProperties(CMNUI_DOCK_NONE)
                          : Framework::MeasureForWidth(pane, width);
}

// Returns the near pane's size across the bar. With fewer than two visible panes the drag limits
// keep their former values; the empty bar then stops BeginDrag before it uses them.
int WSplitLayoutMgr::DivideRoom(CSize room) {
    const int length = IsSideBySide() ? room.cx : room.cy;
    if (!IsVisible(nearPane)) return 0;
    if (!IsVisible(farPane)) return length;  // a single pane gets the whole length
    LayoutProperties nearSize = MeasurePane(*nearPane, room.cx), farSize = MeasurePane(*farPane, room.cx);
    const LayoutAxis::Axis across(nearSize, !IsSideBySide());
    const int taken = BarThickness() + LayoutAxis::Axis(farSize, !IsSideBySide()).Minimum();
    // The far pane's minimum and the bar are set aside first. In a length of 400 with a bar of 5
    // and a far minimum of 100, the near pane gets at most 295.
    maximumPosition = std::min(across.Maximum(), std::max(0, length - taken));
    // Lowered to the maximum if the room is too small, because std::clamp needs ordered limits.
    minimumPosition = std::min(across.Minimum(), maximumPosition);
    // A request of 350 yields 295 in that room. The request itself is not changed, so the pane
    // gets its 350 back once the length is 500.
    return std::clamp(requestedPosition ? requestedPosition : across.Preferred(), minimumPosition,
                      maximumPosition);
}

int WSplitLayoutMgr::GetHeightForWidth(int width, bool minimum) {
    RescalePositions();
    FindPanes();
    const CRect margins = GetMargins();
    width -= margins.left + margins.right;
    const bool hasBar = IsVisible(nearPane) && IsVisible(farPane);
    // Panes side by side divide the width first, because their heights can depend on it. The
    // limits that DivideRoom sets here are replaced when Arrange calls it with the real room.
    const int nearWidth = IsSideBySide() ? DivideRoom({width, LayoutProperties::endless}) : width;
    const int farWidth = IsSideBySide() ? width - nearWidth - (hasBar ? BarThickness() : 0) : width;
    const auto heightOf = [&](_ICmnUI_UIItem* pane, int paneWidth, int wanted) -> int {
        if (!IsVisible(pane)) return 0;
        const LayoutProperties measured = Framework::MeasureForWidth(*pane, paneWidth);
        if (minimum) return measured.minimum.cy;
        // Only a near pane above or below the bar passes a wanted height; 0 stands for the
        // preferred one.
        return wanted ? std::max<int>(measured.minimum.cy, wanted) : measured.preferred.cy;
    };
    const int nearHeight = heightOf(nearPane, nearWidth, IsSideBySide() ? 0 : requestedPosition);
    const int farHeight = heightOf(farPane, farWidth, 0);
    return margins.top + margins.bottom +
           (IsSideBySide() ? std::max(nearHeight, farHeight)
                           : nearHeight + farHeight + (hasBar ? BarThickness() : 0));
}

bool WSplitLayoutMgr::Arrange(CRect& rect, Framework::IWindowMover* mover) {
    if (!mover) return true;
    if (CWnd::GetCapture() == &splitter && !dragging) TmsReleaseCapture();
    RescalePositions();
    FindPanes();
    bar = CRect();
    CRect room = rect;
    const CRect margins = GetMargins();
    // Moves the content against the scroll positions, so that scrolling down shifts the panes up.
    room.OffsetRect(-splitter.GetScrollRecord(false)->position, -splitter.GetScrollRecord(true)->position);
    room.DeflateRect(margins.left, margins.top, margins.right, margins.bottom);
    // These accessors refer to `room` itself: when PlacePane cuts a piece off `room`,
    // edges.Across() gives what is left.
    const auto edges = DockSideAccessors::ForSide(*system, room);
    const int nearSize = DivideRoom(room.Size());
    if (IsVisible(nearPane)) {
        // A single pane fills the whole length, which must not overwrite the position of the bar.
        if (IsVisible(farPane)) currentPosition = nearSize;
        PlacePane(nearPane, nearSize, room, *mover);
    } else if (nearPane) {
        nearPane->ShowItem(false, *mover);
    }
    if (IsVisible(farPane)) {
        if (IsVisible(nearPane)) {
            // By now `room` starts where the near pane ends. With ySign 1, a length of 400, a near
            // pane of 150 and a bar of 5, the bar covers 150 to 155 and the far pane 155 to 400.
            bar = room;
            const auto barEdges = DockSideAccessors::ForSide(*system, bar);
            barEdges.endAcross = barEdges.startAcross + system->ySign * BarThickness();
            edges.startAcross = barEdges.endAcross;
        }
        PlacePane(farPane, edges.Across(), room, *mover);
    } else if (farPane) {
        farPane->ShowItem(false, *mover);
    }
    splitter.SetBarRect(bar);
    return true;
}

// Places a pane of this size at the near edge of `room`, and removes its place from `room`.
void WSplitLayoutMgr::PlacePane(_ICmnUI_UIItem* pane, int size, CRect& room, Framework::IWindowMover& mover) {
    CRect place = room;
    const auto edges = DockSideAccessors::ForSide(*system, place);
    // ySign points away from the near edge, so the same sum works for panes at any side.
    edges.endAcross = edges.startAcross + system->ySign * size;
    DockSideAccessors::ForSide(*system, room).startAcross = edges.endAcross;
    pane->LayoutInRect(place, mover);
    pane->ShowItem(true, mover);
}

// Dragging

bool WSplitLayoutMgr::BeginDrag(CPoint point) {
    // Relies on the bar, panes and limits of the last layout. An empty bar contains no point.
    if (!bar.PtInRect(point) || !nearPane || !farPane || !CanMove()) return false;
    splitter.RedrawWindow(nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
    dragging = true;
    pressPoint = point;
    delta = 0;
    tracker = std::make_unique<WTrackerWnd>(&splitter, true);
    tracker->Move(bar);
    splitter.SetCapture();
    // Must be read before the splitter takes the focus, which it needs to receive the Escape key.
    formerFocus = ::GetFocus();
    splitter.SetFocus();
    return true;
}

void WSplitLayoutMgr::Drag(CPoint point) {
    // Another window has taken the capture, so the release of the button might never arrive here.
    if (CWnd::GetCapture() != &splitter) return CancelDrag();
    CRect client;
    splitter.GetClientRect(&client);
    if (!client.PtInRect(point)) return;
    const int moved = system->IsTransposed() ? point.x - pressPoint.x : point.y - pressPoint.y;
    // Both limits are relative to the current position and always include 0. At 150, with limits
    // 50 and 295, a move of 200 is cut to 145.
    delta = std::clamp(moved * system->ySign, std::min(0, minimumPosition - currentPosition),
                       std::max(0, maximumPosition - currentPosition));
    // Starts from the bar's place before the drag, so that successive moves do not add up.
    CRect place = bar;
    if (system->IsTransposed())
        place.OffsetRect(delta * system->ySign, 0);
    else
        place.OffsetRect(0, delta * system->ySign);
    if (tracker) tracker->Move(place);
}

bool WSplitLayoutMgr::EndDrag() {
    tracker.reset();
    // Must precede the release of the capture: that sends WM_CAPTURECHANGED, whose handler calls
    // CancelDrag, which would otherwise clear `delta` before it is used.
    dragging = false;
    TmsReleaseCapture();
    ReturnFocus();
    if (!delta) return false;
    // From now on the near pane has a requested size, even if it had its preferred one before.
    requestedPosition = currentPosition += std::exchange(delta, 0);
    return true;
}

void WSplitLayoutMgr::CancelDrag() {
    // Makes repeated calls harmless, including the one that releasing the capture causes below.
    if (!std::exchange(dragging, false)) return;
    tracker.reset();
    delta = 0;
    if (CWnd::GetCapture() == &splitter) TmsReleaseCapture();
    ReturnFocus();
}

void WSplitLayoutMgr::ReturnFocus() {
    // Leaves the focus alone if it has moved on meanwhile, or if its former owner is gone or
    // hidden.
    if (CWnd::GetFocus() == &splitter && ::IsWindowVisible(formerFocus)) ::SetFocus(formerFocus);
}
