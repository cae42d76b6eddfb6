#pragma once

#include <vector>

#include "items/DockPosition.h"
#include "platform/glazier/metrics.h"

namespace Framework {

class IWindowMover;

// An object that takes part in the layout: it measures itself, and arranges itself in the rectangle that it
// gets.
class ILayoutItem {
public:
    virtual ~ILayoutItem() = default;
    virtual ILayoutItem* GetParentLayoutItem() = 0;
    virtual std::vector<ILayoutItem*> GetChildrenLayoutItems() = 0;
    virtual LayoutProperties GetLayoutProperties(CMNUI_DOCK_POSITION dock) = 0;
    virtual void LayoutInRect(CRect rect, IWindowMover& mover) = 0;
    virtual void InvalidateLayout() = 0;         // of this item and its parents, up to the root
    virtual void InvalidateLayoutMetrics() = 0;  // of this item and everything inside it
    virtual bool IsLayoutCacheValid() const = 0;
    virtual CRect GetLayoutRect() const = 0;
    virtual int GetHeightForSpecificWidth(int width, bool minimum) = 0;
    virtual int GetWidthForSpecificHeight(int height, bool minimum) = 0;
    virtual bool CaptionChangedAffectsLayout() const = 0;
    virtual bool ItemSetFocusInvalidatesItem() const = 0;

protected:
    friend class WLayoutItem;
    virtual void InvalidateCachedLayout() = 0;
    virtual LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) = 0;
    virtual void PerformLayoutInRect(CRect rect, IWindowMover& mover) = 0;
    virtual const Glazier::IMetrics& GetLayoutMetrics() const = 0;
    virtual CRect GetPadding() = 0;
};

}  // namespace Framework
