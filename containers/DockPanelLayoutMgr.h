#pragma once

#include <array>
#include <optional>
#include <utility>

#include "items/DockPosition.h"
#include "items/ItemLayoutMgr.h"
#include "items/LayoutMgr.h"

class WCmnUI_ItemIterator;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainer;
class _ICmnUI_UIItemContainerData;

// Stacks items from the edges inwards: top and bottom first, then left and right; the first fill item gets
// the remaining room.
class WCmnUI_DockPanelLayoutMgr : public WCmnUI_ItemLayoutMgr, public Framework::ILayoutMgr {
public:
    explicit WCmnUI_DockPanelLayoutMgr(_ICmnUI_UIItemContainer& container)
        : WCmnUI_ItemLayoutMgr(container) {}

    void Measure(Framework::LayoutProperties& properties) override;
    int GetHeightForWidth(int width, bool minimum) override;
    int GetWidthForHeight(int height, bool minimum) override;
    void ResetMeasure() override;
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

protected:
    Framework::ILayoutMgr& AsLayoutMgr() override { return *this; }

private:
    enum Group { Top, Bottom, Left, Right, Fill, GroupCount };
    using Groups = std::array<Framework::LayoutProperties, GroupCount>;
    using Sizes = std::array<CSize, GroupCount>;
    struct Pass;

    // Null if the container has no data, or if its items are divided into modes and none is current.
    _ICmnUI_UIItemContainerData* GetData() const;
    CRect GetContainerMargins() const;
    static Sizes Select(const Groups& groups, CSize Framework::LayoutProperties::*which);
    static CSize Sum(const Sizes& sizes);
    static CSize Combine(const Pass& pass, Sizes sizes, bool minimum);
    static Groups RunPasses(const Pass& pass, CRect room);
    CSize ExtentAt(CSize given, bool minimum) const;

    // The length that was given to the last GetHeightForWidth (`heights`) or GetWidthForHeight (`widths`),
    // and the result.
    using Cache = std::pair<int, int>;
    Cache heights[2], widths[2];  // preferred, minimum
};
