#pragma once

#include <unordered_map>
#include <vector>

#include "items/ItemLayoutMgr.h"
#include "items/LayoutMgr.h"

// Lays the items of a bar out in rows that wrap, optionally at a width of so many icons.
class WCmnUI_FixedWidthLayoutMgr : public WCmnUI_ItemLayoutMgr, public Framework::ILayoutMgr {
public:
    explicit WCmnUI_FixedWidthLayoutMgr(_ICmnUI_UIItemContainer& container);

    void Measure(Framework::LayoutProperties& properties) override;
    int GetHeightForWidth(int width, bool minimum) override;
    int GetWidthForHeight(int, bool) override { return 0; }
    void ResetMeasure() override;
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

protected:
    Framework::ILayoutMgr& AsLayoutMgr() override { return *this; }

private:
    std::unordered_map<unsigned, unsigned> heights;  // by width
};
