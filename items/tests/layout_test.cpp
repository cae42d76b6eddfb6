// Arrangement of items in bars, palettes and menus.

#include <gtest/gtest.h>

#include "items/FixedWidthLayoutMgr.h"
#include "items/PopupMenu_ItemLayoutMgr.h"
#include "items/UIItem_Spacer.h"
#include "items/WindowMover.h"
#include "items/tests/fakes.h"

namespace {

// Its size is set by the test and doesn't depend on a caption or a font, so expected positions can
// be worked out by hand.
class Block : public PlainItem {
public:
    CSize size{16, 16};

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION) override {
        Framework::LayoutProperties properties;
        // A hidden block returns properties without a size and so takes no room.
        if (IsItemVisible()) properties.SetFixed(size);
        return properties;
    }
};

template <class Manager>
class WithItems : public Manager {
public:
    using Manager::Manager;
    // The order here is the order of the layout. The manager doesn't own the items.
    std::vector<_ICmnUI_UIItem*> items;

protected:
    std::vector<_ICmnUI_UIItem*> GetItems() const override { return items; }
};

// Items are written as text: "a" is an item, "W" a wide item, "-" a separator, "." a hidden item.
class LayoutTest : public testing::Test {
protected:
    // The manager gets plain pointers, so each item is allocated on its own and stays in place
    // when the vectors grow. The fixture keeps the items until the test ends, which is longer than
    // the managers live.
    template <class Manager>
    void Fill(Manager& manager, const std::string& what) {
        for (const char kind : what) {
            if (kind == '-') {
                separators.push_back(std::make_unique<Placed<WCmnUI_UIItem_Spacer>>(&container));
                manager.items.push_back(&separators.back()->item);
                continue;
            }
            blocks.push_back(std::make_unique<Placed<Block>>(&container));
            Block& block = blocks.back()->item;
            if (kind == 'W') block.size.cx = 100;
            if (kind == '.') block.SetItemVisibility(0);
            manager.items.push_back(&block);
        }
    }
    // The arranged items as text: "a" is an item, "|" and "_" are separators, "x" is a hidden item or
    // separator. Rows are divided by a space.
    template <class Manager>
    std::string Describe(const Manager& manager) {
        std::string text;
        // The lowest edge so far. An item that starts at or below it opens a new row, and the
        // first item has no row above it to compare with.
        int bottom = 0;
        for (_ICmnUI_UIItem* item : manager.items) {
            if (!item->IsItemVisible()) {
                text += 'x';
                continue;
            }
            const CRect rect = item->GetLayoutRect();
            if (bottom > 0 && rect.top >= bottom) text += ' ';
            bottom = std::max<int>(bottom, rect.bottom);
            // The direction of a separator is read from its shape: one that divides rows is wider
            // than it is high.
            text += item->GetItemCategory() != CMNUI_ITEM_SEPARATOR ? 'a'
                    : rect.Width() > rect.Height()                  ? '_'
                                                                    : '|';
        }
        return text;
    }

    FakeContainer container;
    Framework::WWindowMover mover;
    std::vector<std::unique_ptr<Placed<Block>>> blocks;
    std::vector<std::unique_ptr<Placed<WCmnUI_UIItem_Spacer>>> separators;
};

}  // namespace

TEST_F(LayoutTest, BarsWrapBetweenGroups) {
    // Blocks are 16 wide, separators 5, and neighbours in a row are 4 apart. For "aaaa" in 64
    // three blocks need 3 * 16 + 2 * 4 = 56, and a fourth would need 76, so it wraps. "aa-aa"
    // needs 4 * 16 + 5 + 4 * 4 = 85. In 60 its separator gets a row of its own, and the height is
    // 16 + 5 + 16 = 37. A wide item is not cut but makes the result wider than the space given.
    // Without visible items the size is 24 by 24.
    const struct {
        std::string items;
        int width;
        std::string shown;
        CSize size;
    } cases[] = {
        {"aaaa", 64, "aaa a", {56, 32}},           {"aa-aa", 200, "aa|aa", {85, 16}},
        {"-aa--a.-.", 200, "xaa|xaxxx", {65, 16}}, {".-a", 200, "xxa", {16, 16}},
        {"aa-aa", 60, "aa _ aa", {36, 37}},        {"aaaa-a", 60, "aaa a _ a", {56, 53}},
        {"aWa", 60, "a a a", {100, 48}},           {"-.-", 60, "xxx", {24, 24}},
    };
    for (const auto& [items, width, shown, size] : cases) {
        WithItems<WCmnUI_FixedWidthLayoutMgr> manager(container);
        Fill(manager, items);
        // The rectangle goes in as the available space and comes back as the space used.
        CRect rect(0, 0, width, 100);
        manager.LayoutWithFrameStateCleared(rect, &mover);
        manager.Arrange(rect, &mover);
        EXPECT_EQ(Describe(manager), shown) << items;
        EXPECT_EQ(rect.Size(), size) << items;
        // The height that is computed without arranging has to agree with the arranged one.
        EXPECT_EQ(manager.GetHeightForWidth(width, false), size.cy) << items;
    }
}

TEST_F(LayoutTest, PalettesHaveAFixedNumberOfColumns) {
    WithItems<WCmnUI_FixedWidthLayoutMgr> manager(container);
    Fill(manager, "aaa-a");
    container.columns = 2;  // each as wide as an icon
    CRect rect(10, 10, 500, 100);
    manager.Arrange(rect, &mover);
    // These are rows, not single items: two blocks, one block, the separator, one block. Each is 2
    // * 16 + 4 = 36 wide.
    EXPECT_EQ(container.itemRects,
              (std::vector<CRect>{{10, 10, 46, 26}, {10, 26, 46, 42}, {10, 42, 46, 47}, {10, 47, 46, 63}}));

    Framework::LayoutProperties measured;
    // With no fixed number of columns all items fit one row at best, and a single block is the
    // narrowest layout.
    container.columns = 0;
    manager.Measure(measured);
    EXPECT_EQ(measured.preferred, CSize(85, 16));
    EXPECT_EQ(measured.minimum, CSize(16, 16));
    EXPECT_TRUE(measured.heightDependsOnWidth);

    manager.ResetRejectedSeparators();
    EXPECT_EQ(container.orientationOverride, 0);
}

TEST_F(LayoutTest, MenusStackTheirItems) {
    WithItems<WCmnUI_PopupMenu_ItemLayoutMgr> manager(container);
    container.appearance.orientation = 2;
    container.appearance.faceFlags = ItemFace_Text | ItemFace_MenuRow;
    Fill(manager, "-aW--a-");
    Framework::LayoutProperties measured;
    manager.Measure(measured);
    // The widest item sets the width of the menu. Three rows of 16 and one separator of 7 give a
    // height of 55.
    EXPECT_EQ(measured.preferred, CSize(100, 16 * 3 + 7));
    CRect rect(5, 5, 105, 500);
    manager.Arrange(rect, &mover);
    // Separators at the start and the end are hidden, as is the second of two in a row.
    EXPECT_EQ(Describe(manager), "xa a _x ax");
    EXPECT_EQ(rect, CRect(5, 5, 105, 60));
    EXPECT_EQ(container.itemRects[1], CRect(5, 5, 105, 21));

    WithItems<WCmnUI_PopupMenu_ItemLayoutMgr> empty(container);
    Fill(empty, "--");
    empty.Measure(measured);
    // A menu with nothing to show still gets a size, as an empty bar does.
    EXPECT_EQ(measured.preferred, CSize(24, 24));
}
