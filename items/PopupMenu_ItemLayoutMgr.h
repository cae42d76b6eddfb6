#pragma once

#include "items/ItemLayoutMgr.h"
#include "items/LayoutMgr.h"

// Stacks the items of a pop-up menu in one column and hides redundant separators. If the menu is higher than
// its window, shows only whole rows, between two arrows for scrolling.
class WCmnUI_PopupMenu_ItemLayoutMgr : public WCmnUI_ItemLayoutMgr, public Framework::ILayoutMgr {
public:
    explicit WCmnUI_PopupMenu_ItemLayoutMgr(_ICmnUI_UIItemContainer& container)
        : WCmnUI_ItemLayoutMgr(container) {}

    void Measure(Framework::LayoutProperties& properties) override;
    int GetHeightForWidth(int, bool) override { return 0; }
    int GetWidthForHeight(int, bool) override { return 0; }
    void ResetMeasure() override {}
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

    void SetArrowHeight(int height) { arrowHeight = height; }  // 0 (the default): the menu cannot scroll
    bool IsCut() const { return isCut; }
    ptrdiff_t CountInSight() const { return static_cast<ptrdiff_t>(end - first); }
    bool HasMore(bool below) const { return below ? end < rows.size() : first > 0; }
    // `Scroll` and `Reveal` return true if the items have to be arranged again.
    bool Scroll(int count);
    bool Reveal(const _ICmnUI_UIItem& item);

protected:
    Framework::ILayoutMgr& AsLayoutMgr() override { return *this; }

private:
    struct Row {
        const _ICmnUI_UIItem* item;  // never dereferenced
        int height;
    };
    void FitRows(int room);
    size_t FindEnd(size_t from) const;

    std::vector<Row> rows;  // the rows of the last layout
    int arrowHeight = 0;
    int band = 0;  // height between the arrows
    bool isCut = false;
    size_t first = 0, end = 0;  // range of the visible rows
};
