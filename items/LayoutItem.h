#pragma once

#include "items/ILayoutItem.h"

namespace Framework {

// Caches the last measurement and the last rectangle, so that a layout pass skips items that have not
// changed.
class WLayoutItem : public ILayoutItem {
public:
    ILayoutItem* GetParentLayoutItem() override { return nullptr; }
    LayoutProperties GetLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void LayoutInRect(CRect rect, IWindowMover& mover) override;
    void InvalidateLayout() override;
    void InvalidateLayoutMetrics() override;
    bool IsLayoutCacheValid() const override { return layoutRectValid; }
    CRect GetLayoutRect() const override { return layoutRect; }
    int GetHeightForSpecificWidth(int width, bool minimum) override;
    int GetWidthForSpecificHeight(int height, bool minimum) override;
    bool CaptionChangedAffectsLayout() const override { return true; }
    bool ItemSetFocusInvalidatesItem() const override { return true; }
    void InvalidateCachedLayout() override;

protected:
    CRect GetPadding() override { return CRect(); }
    const LayoutProperties& GetMeasuredProperties() const { return cachedProperties; }

private:
    LayoutProperties cachedProperties;
    CMNUI_DOCK_POSITION cachedDock;  // only `side` is compared
    bool propertiesValid = false;
    CRect layoutRect;
    bool layoutRectValid = false;
};

// Like `WidthForHeight`, returns 0 if the item throws, so that the other items are still laid out.
int HeightForWidth(ILayoutItem& item, int width, bool minimum);
int WidthForHeight(ILayoutItem& item, int height, bool minimum);

// Measures an item for the width that it will get. If its height depends on this width, the container usually
// has to set `heightDependsOnWidth`, too.
LayoutProperties MeasureForWidth(ILayoutItem& item, int width);

}  // namespace Framework
