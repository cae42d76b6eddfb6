/*
 * Declares a container that lays out its own children: it returns itself as their layout manager,
 * so the window and its layout share one object. One Definitions per axis holds the sizes asked
 * for, and the Placements tie child items to cells and spans. Several helpers take a flag for rows
 * or columns, so one routine can serve both axes, with the column sizes as a further input.
 */
#pragma once

#include "containers/CompositeItem.h"
#include "items/WithBindings.h"

// The element "gridContainer": children in the cells of columns and rows that are measured in pixels, by
// their content ("auto") or by shares of what is left ("2*").
class WGridContainer : public WithBindings<WGridContainer, WCompositeItem>, public Framework::ILayoutMgr {
public:
    explicit WGridContainer(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    Framework::ILayoutMgr* GetItemLayoutMgr(int) override { return this; }
    int GetItemCell(_ICmnUI_UIItem* item) override;

    // ILayoutMgr
    void Measure(Framework::LayoutProperties& properties) override;
    int GetHeightForWidth(int width, bool minimum) override;
    int GetWidthForHeight(int, bool) override { return 0; }
    void ResetMeasure() override {}
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

protected:
    // This override would hide the other CreateItem overloads of the base class; the
    // using-declaration below it keeps them callable.
    bool CreateItem(CWnd* parent, IVisual* parentVisual) override;
    using WCompositeItem::CreateItem;
    void GetWindowClassName(Str& name) override { name = L"GridContainer"; }

private:
    static constexpr int MaxEntries = 256;
    // A default entry is an "auto" one, with neither weight nor pixel size.
    struct Entry {
        int starWeight = 0;
        int size = 0;  // in pixels at 96 dpi
        bool isAuto = true;
    };
    struct Definitions {
        std::vector<Entry> entries;
        int totalStarWeight = 0;

        void Read(const Str& text);
        void Grow(int count);
    };
    // Starts in column 0 and row 0 with a span of one cell each way. The item is a plain pointer,
    // so destroying a Placement does not delete it.
    struct Placement {
        _ICmnUI_UIItem* item = nullptr;
        CMNUI_DOCK_POSITION dock;
        int column = 0, row = 0, columnSpan = 1, rowSpan = 1;
        Framework::LayoutProperties properties;
        CRect margins;
        bool visible = false;
    };
    using Sizes = std::vector<int>;

    bool PlaceChildren();  // returns whether any child is visible
    void BuildPlacements();
    int Spacing(bool rows);
    CRect GetContentMargins();
    Sizes MeasureAxis(bool rows, bool minimum, const Sizes* columnSizes);
    int ChildLength(const Placement& child, bool rows, bool minimum, const Sizes* columnSizes, int spacing);
    void ShareExcess(Sizes& sizes, const std::vector<Entry>& entries, int first, int span, int excess) const;
    void Fit(Sizes& sizes, bool rows, int room, const Sizes* columnSizes);
    static void DistributeToStars(Sizes& sizes, const Definitions& definitions, int extra);
    static int Total(const Sizes& sizes);

    ITamsoBinding<Str> colDefs;
    ITamsoBinding<Str> rowDefs;
    ITamsoBinding<Str> layoutKind;
    Definitions columns;
    Definitions rows;
    std::vector<Placement> placements;
};
