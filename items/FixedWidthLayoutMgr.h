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
    struct Pass {
        bool stretch;
        bool minimum;  // else preferred sizes
        Framework::IWindowMover* mover;
    };
    struct Row;

    void Layout(CRect& rect, const Pass& pass);
    void LayoutRows(CRect& rect, const Pass& pass, const std::vector<Entry>& entries);
    CSize GetSize(const Entry& entry, const Pass& pass, int rowHeight) const;
    Row FitRow(const std::vector<Entry>& entries, size_t start, bool atGroup, const CRect& room,
               const Pass& pass) const;
    void PlaceRow(const std::vector<Entry>& entries, const Row& row, const Pass& pass) const;
    int PlaceLine(_ICmnUI_UIItem& separator, const CRect& room, const Pass& pass) const;  // its height

    std::unordered_map<unsigned, unsigned> heights;  // by width
};
