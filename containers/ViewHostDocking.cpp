// Dragging and docking of view hosts: a host and its views can be dragged, and other views can be dropped
// between its tabs.

#include <algorithm>

#include "containers/DockHost.h"
#include "containers/TrackerWnd.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/ViewHostElement.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "items/LayoutAxis.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/services.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/windows/desktop.h"

using Framework::IDockItem;
using Str = TmsStringT<wchar_t>;

// The host as a docked item

Framework::IDockSource* WViewHost::GetDockSource() {
    // Null if the parent is no container or its item cannot release views. AttachPage refuses an
    // item without a source, so such a host cannot be docked that way.
    auto* above = dynamic_cast<WContainer*>(GetParentElement());
    return above ? dynamic_cast<Framework::IDockSource*>(above->GetCompositeItem()) : nullptr;
}

bool WViewHost::CanDockAt(DockPosition position) { return WViewContainer::CanViewDockAt(category, position); }

// An empty category stands for every host except document hosts. Otherwise, a host of category "x"
// matches both "x" and "host+x", the latter being the form for a whole host.
bool WViewHost::MatchesCategory(const Str& other) {
    if (other.IsEmpty()) return !IsDocumentHost();
    return EqualsNoCase(category.GetValue(), other) || EqualsNoCase(L"host+" + category.GetValue(), other);
}

void WViewHost::SetDockPosition(DockPosition position) {
    if (element) element->SetDock(position);
    SetDock(position);
    // Must be read before ApplyTabSide, as the comparison below needs the orientation from before
    // the tabs are turned.
    const bool wasTransposed = IsTransposed();
    ApplyTabSide();
    // A collapsed host expands when its tabs turn from vertical to horizontal, or back.
    if (collapsed && IsTransposed() != wasTransposed) ToggleCollapsed();
}

// Returns a collapsed host's rectangle as if it were expanded.
void WViewHost::GetScreenRect(CRect& rect) {
    WCompositeItemBase::GetScreenRect(rect);
    WDockHost* host = collapsed ? GetDockHost() : nullptr;
    if (!host) return;
    const CSize open = host->GetChildSize(GetGUID().GetString());
    const auto edges = DockSideAccessors::ForSide(*system, rect);
    // The accessors refer to the sides of `rect`, so this assignment changes the result. With the
    // start at 100, a `ySign` of 1, a collapsed size of 30 and a stored size of 400, the end moves
    // to 500. The maximum keeps the rectangle from shrinking.
    edges.endAcross =
        edges.startAcross + system->ySign * std::max<int>(edges.Across(), IsTransposed() ? open.cx : open.cy);
}

void WViewHost::GetLayoutProperties(Framework::LayoutProperties& properties) {
    properties = GetLayoutProperties(CMNUI_DOCK_NONE);
}

// Whether the host takes a share of the free room in its row or column. A collapsed host does so only if its
// tabs run along that row or column.
bool WViewHost::SharesFillSpace() {
    const WDockHost* host = collapsed ? GetDockHost() : nullptr;
    return !collapsed || (host && host->GetHostCoordinateSystem().IsTransposed() == IsTransposed());
}

// Releasing a view

bool WViewHost::ReleaseDockItem(IDockItem* item) {
    _ICmnUI_UIItem* page = item ? item->AsUIItem() : nullptr;
    // The id is copied before the page is detached, because it is compared with the active id
    // afterwards.
    const Str id = page ? Str(page->GetGUID().GetString()) : Str();
    const int index = DetachItem(page);
    if (index < 0) return false;
    // After the removal, `index` denotes the page that followed. If B is taken out of A, B, C
    // while active, C has moved to index 1 and becomes active.
    if (EqualsNoCase(id, activeId)) ActivatePage(index, true, Activated_ByUser);
    return true;
}

// As a drop target

std::vector<DropZone> WViewHost::CollectDropZones(IDockItem* item) {
    Str dragged;
    if (item) item->GetCategory(dragged);
    // Takes a single view or a whole host, but only of this host's own category. Unlike
    // MatchesCategory, this comparison is case-sensitive.
    if (!item || !IsWindowVisible() ||
        (dragged != category.GetValue() && dragged != L"host+" + category.GetValue()))
        return {};
    constexpr int inset = 6, depth = 50;
    CRect rect;
    GetClientRect(&rect);
    ClientToScreen(&rect);
    rect.DeflateRect(inset, inset);
    const auto edges = DockSideAccessors::ForSide(*system, rect);
    // Only a band along the side of the tabs accepts drops, not the whole page. For a client area
    // of 300 by 400 at the screen origin, with tabs at the top and no scaling, the zone is 6, 6,
    // 294, 56.
    edges.endAcross =
        edges.startAcross + system->ySign * DpiAxisScalers(*system, GetMetrics()).ToPixelsAcross(depth);
    return {{rect, 0, this}};
}

// Holding Ctrl during a drag keeps this host from accepting the item.
bool WViewHost::AcceptsModifiers(Framework::Modifier modifiers) {
    return !HasModifier(modifiers, Framework::Modifier::Control);
}

void WViewHost::ShowInsertion(int index) {
    // Stores the new index and repaints only if it differs from the old one, as DragOver runs on
    // each move. An index of -1 means that no marker is painted.
    if (std::exchange(insertionIndex, index) != index && GetSafeHwnd()) Invalidate();
}

void WViewHost::EndDragFeedback() {
    dragTracker.reset();
    dockTracker.reset();
    ShowInsertion(-1);
}

void WViewHost::DragEnter(const DropZone&, IDockItem*) {
    dockTracker = std::make_unique<WTrackerWnd>(this);
    CRect area = pageRect;
    area.DeflateRect(6, 6);
    dockTracker->Move(area);
}

bool WViewHost::DragOver(const DropZone&, IDockItem*, CPoint, CPoint current) {
    ScreenToClient(&current);
    // `current` arrives in screen coordinates, but the tab strip works in client coordinates,
    // hence the conversion above.
    const int index = tabStrip.GetDropIndex(current, draggedTab);
    if (index == insertionIndex) return false;
    ShowInsertion(index);
    return true;
}

void WViewHost::DragLeave(const DropZone&, IDockItem*) {
    ShowInsertion(-1);
    dockTracker.reset();
}

bool WViewHost::Drop(const DropZone&, IDockItem* item, CPoint, CPoint current) {
    // A host dropped on itself has nothing to move, but the drop still counts as handled.
    if (item == static_cast<IDockItem*>(this)) {
        EndDragFeedback();
        return true;
    }
    ScreenToClient(&current);
    return AttachView(IndexOfPageFromTab(tabStrip.GetDropIndex(current, draggedTab)), item);
}

// Converts a position in the tab strip to an index among the pages, since a tab need not have a
// page. With tabs X, Y, Z where Y has no page, tab 1 gives page 1, which is Z. Past the last tab,
// the result is the number of pages, which appends. A negative index is passed on unchanged.
int WViewHost::IndexOfPageFromTab(int tab) {
    if (tab < 0) return tab;
    for (; const WTabStripTab* each = tabStrip.GetTab(tab); ++tab)
        if (const int page = IndexOfPage(each->GetId()); page >= 0) return page;
    return ViewCount();
}

// Attaching views

bool WViewHost::AttachView(int index, IDockItem* item) {
    // `item` must not be null. A whole host is taken apart: its views are attached one after the
    // other through this same method.
    Str dragged;
    item->GetCategory(dragged);
    if (dragged.BeginsWith(L"host+")) {
        auto* other = dynamic_cast<WViewHost*>(item->AsUIItem());
        if (!other || other == this) return false;
        while (const int left = other->ViewCount()) {
            auto* first = dynamic_cast<WViewContainer*>(other->GetPage(0));
            // Attaching a view must take it out of the other host. If the count has not gone down,
            // the loop would never end, so it gives up.
            if (!first || !AttachView(index, first) || other->ViewCount() >= left) return false;
            // Keeps the views in order: starting at 2, they go to 2, 3, 4. A negative index stays
            // as it is, and each view is appended.
            if (index >= 0) ++index;
        }
        return true;
    }
    // A view that already belongs to this host is only moved. Releasing it first would make the
    // host activate another page in between.
    const bool isOwnChild = item->GetDockSource() == static_cast<Framework::IDockSource*>(this);
    const bool result = isOwnChild ? MovePage(index, item) : AttachPage(index, item);
    EndDragFeedback();
    InvalidateLayout();
    if (GetSafeHwnd()) Invalidate();
    return result;
}

bool WViewHost::AttachPage(int index, IDockItem* item) {
    auto* page = dynamic_cast<WCompositeItemBase*>(item->AsUIItem());
    Framework::IDockSource* source = item->GetDockSource();
    // The source must let go of the page before it can be transferred, and a refusal leaves
    // everything as it was.
    if (!page || !source || !source->ReleaseDockItem(item)) return false;
    if (index < 0 || index > ViewCount()) index = ViewCount();
    if (!TransferItem(page, this, index)) return false;
    item->SetDockTarget(this);
    ActivateView(page->GetGUID(), true, Activated_ByUser);
    return true;
}

bool WViewHost::MovePage(int index, IDockItem* item) {
    // No drop position means that the page stays where it is, which is a success.
    if (index < 0) return true;
    // The page may end up at another index than the requested one, so the returned index is the
    // one to activate.
    index = MoveItem(item->AsUIItem(), index);
    if (index < 0) return false;
    ActivatePage(index, true, Activated_ByUser);
    return true;
}

// Dragging a tab, or the whole host

void WViewHost::OnDragStart(CPoint point) {
    // Over a tab, the view of that tab is dragged, otherwise the whole host. `pressedPart`
    // remembers where the drag began, so that OnDragDrop can tell a click from a drag.
    WToolTipController::Instance().CancelToolTips();
    draggedTab = tabStrip.TabIndexAt(point);
    tabStrip.CancelPress();
    IDockItem* item = this;
    if (const WTabStripTab* tab = tabStrip.GetTab(draggedTab)) {
        item = dynamic_cast<WViewContainer*>(GetPage(IndexOfPage(tab->GetId())));
        pressedPart = dragRect = tab->GetThingRect();
        dragTracker = std::make_unique<WTrackerWnd>(this);
        dragTracker->caption = tab->GetEntry().caption;
        dragTracker->font = tabStrip.GetFont();
    } else {
        pressedPart = titleRect.PtInRect(point) ? titleRect : stripRect;
        GetClientRect(&dragRect);
        dragTracker = std::make_unique<WTrackerWnd>(this);
    }
    dragTracker->isOutline = true;
    dragTracker->Move(dragRect);
    // From here on, `dragRect` is relative to the pointer, and OnDragMove adds the current point.
    // A tab from 100 to 180 grabbed at 120 is stored as -20 to 60, and with the pointer at 300 it
    // is drawn from 280 to 360.
    dragRect.OffsetRect(-point.x, -point.y);
    Invalidate();
    WUserInterfaceMgr* manager = GetUIManager();
    // `item` is null if the page of the tab is no view container. The drag is then undone before
    // the manager hears of it.
    if (!item || !manager) {
        OnDragCancel();
        EndDrag();
        TmsReleaseCapture();
        return;
    }
    ClientToScreen(&point);
    manager->BeginDockDrag(item, point);
}

void WViewHost::OnDragMove(CPoint point) {
    hasMovedOffPart |= !pressedPart.PtInRect(point);
    CRect place = dragRect;
    place.OffsetRect(point.x, point.y);
    if (dragTracker) dragTracker->Move(place);
    ClientToScreen(&point);
    if (WUserInterfaceMgr* manager = GetUIManager()) manager->DockDragOver(point);
}

void WViewHost::OnDragDrop(CPoint point) {
    // A click or a drop can run code that destroys this host, so members may be used afterwards
    // only if `alive` still holds.
    const Alive alive(this);
    if (pressedPart.PtInRect(point) && tabStrip.TabIndexAt(point) == draggedTab) {  // counts as a click
        const WTabStripTab* const tab = tabStrip.GetTab(draggedTab);
        // The id is copied because OnDragCancel resets `draggedTab`, and the tab may not outlast
        // the calls below.
        const Str id = tab ? tab->GetId() : Str();
        OnDragCancel();
        EndDrag();
        TmsReleaseCapture();
        if (alive && !id.IsEmpty()) OnTabClicked(id);
        return;
    }
    dragTracker.reset();
    ClientToScreen(&point);
    if (WUserInterfaceMgr* manager = GetUIManager()) manager->DropDockDrag(point);
    if (!alive) return;
    EndDragFeedback();
    // Reset only after the drop, because Drop still needs the index if the tab lands in its own
    // strip.
    draggedTab = -1;
    if (GetSafeHwnd()) Invalidate();
}

// Cancels a drag, because the destroyed item may be the dragged page. For instance, a shortcut may close it.
void WViewHost::OnItemDestroyed(_ICmnUI_UIItem* item) {
    if (IsDragging()) TmsReleaseCapture();
    WCompositeItemBase::OnItemDestroyed(item);
}

// Also runs for a plain click and for a drag that could not start, so it must work when no dock
// drag has begun.
void WViewHost::OnDragCancel() {
    dragTracker.reset();
    ShowInsertion(-1);
    draggedTab = -1;
    if (WUserInterfaceMgr* manager = GetUIManager()) manager->CancelDockDrag();
}
