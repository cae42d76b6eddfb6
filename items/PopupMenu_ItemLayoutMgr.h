#pragma once

#include "items/ItemLayoutMgr.h"
#include "items/LayoutMgr.h"

// Stacks the items of a pop-up menu in one column and hides redundant separators.
class WCmnUI_PopupMenu_ItemLayoutMgr : public WCmnUI_ItemLayoutMgr, public Framework::ILayoutMgr {
public:
    explicit WCmnUI_PopupMenu_ItemLayoutMgr(_ICmnUI_UIItemContainer& container)
        : WCmnUI_ItemLayoutMgr(container) {}

    void Measure(Framework::LayoutProperties& properties) override;
    int GetHeightForWidth(int, bool) override { return 0; }
    int GetWidthForHeight(int, bool) override { return 0; }
    void ResetMeasure() override {}
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

protected:
    Framework::ILayoutMgr& AsLayoutMgr() override { return *this; }
};
