#pragma once

#include <unordered_map>
#include <vector>

#include "items/ItemLayoutMgr.h"
#include "items/LayoutMgr.h"

// Arranges the items of a bar in rows that wrap at the given width. A bar with a fixed number of columns
// wraps at the width of that many icons instead.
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
    struct Pass {
        bool stretch;
        bool minimum;  // true: minimum sizes; false: preferred ones
        Framework::IWindowMover* mover;
    };
    struct Row;

    void Layout(CRect& rect, const Pass& pass);
    void LayoutRows(CRect& rect, const Pass& pass, const std::vector<Entry>& entries);
    CSize GetSize(const Entry& entry, const Pass& pass, int rowHeight) const;
    Row FitRow(const std::vector<Entry>& entries, size_t start, bool startsGroup, const CRect& room,
               const Pass& pass) const;
    void PlaceRow(const std::vector<Entry>& entries, const Row& row, const Pass& pass) const;
    // Returns the height of the separator line.
    int PlaceLine(_ICmnUI_UIItem& separator, const CRect& room, const Pass& pass) const;

    std::unordered_map<unsigned, unsigned> heights;  // by width
};
