#pragma once

#include "items/ILayoutItem.h"

namespace Framework {

// Keeps the last measure and the last rectangle, so that a pass over an unchanged tree costs one comparison
// an item.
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
    const LayoutProperties& GetMeasuredProperties() const { return cachedProperties; }  // the last ones

private:
    LayoutProperties cachedProperties;
    CMNUI_DOCK_POSITION cachedDock;  // only its side counts
    bool propertiesValid = false;
    CRect layoutRect;
    bool layoutRectValid = false;
};

// What one item among others answers; 0 where it fails.
int HeightForWidth(ILayoutItem& item, int width, bool minimum);
int WidthForHeight(ILayoutItem& item, int height, bool minimum);

// What an item needs in the width that it will have. Whoever holds items whose height depends on that says so
// of itself, and answers from what they say.
LayoutProperties MeasureForWidth(ILayoutItem& item, int width);

}  // namespace Framework
