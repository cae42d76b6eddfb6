#include "items/LayoutItem.h"

#include <algorithm>

#include "platform/windows/queue.h"

namespace Framework {

LayoutProperties WLayoutItem::GetLayoutProperties(CMNUI_DOCK_POSITION dock) {
    if (propertiesValid && cachedDock.side == dock.side) return cachedProperties;
    cachedProperties = CalculateLayoutProperties(dock);
    cachedDock = dock;
    propertiesValid = true;
    return cachedProperties;
}

void WLayoutItem::LayoutInRect(CRect rect, IWindowMover& mover) {
    if (layoutRectValid && layoutRect == rect) return;
    const CRect former = std::exchange(layoutRect, rect);
    layoutRectValid = true;
    PerformLayoutInRect(rect, mover);

    // The size that the parent was told holds for the former width or height only.
    const bool outdated = (cachedProperties.heightDependsOnWidth && rect.Width() != former.Width()) ||
                          (cachedProperties.widthDependsOnHeight && rect.Height() != former.Height());
    if (!outdated) return;
    InvalidateCachedLayout();
    if (ILayoutItem* parent = GetParentLayoutItem()) parent->InvalidateLayout();
}

void WLayoutItem::InvalidateLayout() {
    TmsWindows::NoteActivity();
    InvalidateCachedLayout();
    if (ILayoutItem* parent = GetParentLayoutItem()) parent->InvalidateLayout();
}

void WLayoutItem::InvalidateLayoutMetrics() {
    InvalidateCachedLayout();
    for (ILayoutItem* child : GetChildrenLayoutItems()) child->InvalidateLayoutMetrics();
}

int WLayoutItem::GetHeightForSpecificWidth(int, bool minimum) {
    return minimum ? cachedProperties.minimum.cy : cachedProperties.preferred.cy;
}
int WLayoutItem::GetWidthForSpecificHeight(int, bool minimum) {
    return minimum ? cachedProperties.minimum.cx : cachedProperties.preferred.cx;
}

void WLayoutItem::InvalidateCachedLayout() { propertiesValid = layoutRectValid = false; }

LayoutProperties MeasureForWidth(ILayoutItem& item, int width) {
    LayoutProperties measured = item.GetLayoutProperties(CMNUI_DOCK_NONE);
    if (!measured.heightDependsOnWidth) return measured;
    measured.minimum.cy = item.GetHeightForSpecificWidth(width, true);
    measured.preferred.cy = std::max<LONG>(item.GetHeightForSpecificWidth(width, false), measured.minimum.cy);
    measured.maximum.cy = std::max(measured.maximum.cy, measured.preferred.cy);
    return measured;
}

}  // namespace Framework
