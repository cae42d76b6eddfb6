#include "items/LayoutItem.h"

#include <algorithm>

#include "platform/utils/exceptions.h"
#include "platform/windows/queue.h"

namespace Framework {
namespace {

// Returns false if the item throws. The exception is logged, so that the other items are still laid out.
template <class F>
bool CallItem(const ILayoutItem& item, F&& call) {
    return TmsPlatform::CallProgram(
        [&] { return L"The layout of " + TmsPlatform::DescribeType(typeid(item)); }, call);
}

}  // namespace

LayoutProperties WLayoutItem::GetLayoutProperties(CMNUI_DOCK_POSITION dock) {
    if (propertiesValid && cachedDock.side == dock.side) return cachedProperties;
    propertiesValid = CallItem(*this, [&] { cachedProperties = CalculateLayoutProperties(dock); });
    cachedDock = dock;
    return cachedProperties;
}

void WLayoutItem::LayoutInRect(CRect rect, IWindowMover& mover) {
    if (layoutRectValid && layoutRect == rect) return;
    const CRect former = std::exchange(layoutRect, rect);
    layoutRectValid = true;
    if (!CallItem(*this, [&] { PerformLayoutInRect(rect, mover); })) layoutRectValid = false;

    // The size that was reported to the parent is only valid for the former width or height.
    const bool outdated = (cachedProperties.heightDependsOnWidth && rect.Width() != former.Width()) ||
                          (cachedProperties.widthDependsOnHeight && rect.Height() != former.Height());
    if (!outdated) return;
    InvalidateCachedLayout();
    if (ILayoutItem* parent = GetParentLayoutItem()) parent->InvalidateLayout();
}

void WLayoutItem::InvalidateLayout() {
    TmsWindows::RecordActivity();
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

int HeightForWidth(ILayoutItem& item, int width, bool minimum) {
    int height = 0;
    CallItem(item, [&] { height = item.GetHeightForSpecificWidth(width, minimum); });
    return height;
}
int WidthForHeight(ILayoutItem& item, int height, bool minimum) {
    int width = 0;
    CallItem(item, [&] { width = item.GetWidthForSpecificHeight(height, minimum); });
    return width;
}

LayoutProperties MeasureForWidth(ILayoutItem& item, int width) {
    LayoutProperties measured = item.GetLayoutProperties(CMNUI_DOCK_NONE);
    if (!measured.heightDependsOnWidth) return measured;
    measured.minimum.cy = HeightForWidth(item, width, true);
    measured.preferred.cy = std::max<LONG>(HeightForWidth(item, width, false), measured.minimum.cy);
    measured.maximum.cy = std::max(measured.maximum.cy, measured.preferred.cy);
    return measured;
}

}  // namespace Framework
