// The element "gridPicker": selecting and scrolling, and the sizes and colors of its cells.

#include <cstdlib>

#include "binding/IDataContext.h"
#include "controls/GridPicker.h"
#include "platform/bindery/provider.h"
#include "platform/tmsctl/grid-picker.h"
#include "tests/support/window.h"

namespace {

// The data source behind the pickers of this test. What an element writes or reports ends up as
// text in `log`, so one comparison checks the events together with their order. A selection of the
// items 2 and 5 becomes "=2,5," and an empty one becomes "=".
class PatternTestDS : public DataSource<PatternTestDS> {
public:
    void FillDataSourceMap() {
        RegisterProperty<&PatternTestDS::GetPatterns>(L"Patterns");
        RegisterReadWriteProperty<&PatternTestDS::GetSelection, &PatternTestDS::SetSelection>(L"Selection");
        RegisterReadWriteProperty<&PatternTestDS::GetGrid, &PatternTestDS::SetGrid>(L"Grid");
        RegisterMethod<&PatternTestDS::OnDelete>(L"OnDelete");
        RegisterMethod<&PatternTestDS::OnDouble>(L"OnDouble");
    }
    // Replaces the list instead of adding to it, so a later call with a smaller count removes
    // items. The data of an item is its index, which lets the numbers in `log` be read as cell
    // numbers until a test removes or reorders items.
    void Fill(int count) {
        patterns = WCmnUI_List();
        for (int i = 0; i < count; ++i) {
            WCmnUI_ListItem item;
            item.SetItemData(static_cast<unsigned long long>(i));
            CDC* const dc = item.BeginPaint({15, 15}, true);
            // Gives each item its own strong color: item 5 becomes RGB(200, 60, 90), whose
            // channels differ by 140. ADisabledGridIsGray needs such a difference. With more than
            // 22 items, 12 * i would exceed 255.
            dc->FillSolidRect(CRect(0, 0, 15, 15), RGB(250 - 10 * i, 12 * i, 90));
            item.EndPaint(dc);
            patterns.AddItem(item);
        }
        UpdateListeners(L"Patterns");
    }
    WCmnUI_List GetPatterns() { return patterns; }
    WCmnUI_List GetSelection() { return selection; }
    // Called by the bound element as well as by the tests. A test that sets a selection itself
    // must empty the log before it checks what the element writes.
    void SetSelection(const WCmnUI_List& list) {
        selection = list;
        log += "=";
        for (const WCmnUI_ListItem& item : list) log += std::to_string(item.GetItemData()) + ",";
        UpdateListeners(L"Selection");
    }
    CSize GetGrid() { return grid; }
    void SetGrid(const CSize& size) {
        grid = size;
        UpdateListeners(L"Grid");
    }
    void OnDelete() { log += "delete "; }
    void OnDouble() { log += "double "; }
    std::string TakeLog() { return std::exchange(log, {}); }

    WCmnUI_List patterns, selection;
    // 15 columns and 2 rows, which the element "close" reads through its binding.
    CSize grid{15, 2};
    std::string log;
};
DataSourceFactory<PatternTestDS> patternSourceFactory(L"frame");

// `path` must be a string literal, since neighboring literals are joined here. A narrow one
// becomes wide next to the wide ones.
#define PATTERN(path) L"*Bind(DataSource=PatternTestDS;Path=" path L";BindType=TwoWay;UpdateType=Immediate)"

class GridPickerTest : public WindowTest {
protected:
    // With the 11 items from below, "grid" has 16 cells and so keeps 5 empty ones, while
    // "scrolled" with 8 cells and "column" with 3 have too few and must scroll. "shown" reports
    // double clicks but has no binding for its selection.
    GridPickerTest()
        : WindowTest(L"<itemData guid='plain' type='gridPicker'/>"
                     L"<itemData guid='grid' type='gridPicker' gridSize='(4,4)' items='" PATTERN("Patterns")
                     L"' selectedItems='" PATTERN("Selection") L"' onDeleteKey='" PATTERN("OnDelete")
                     L"' onDoubleClick='" PATTERN("OnDouble") L"'/>"
                     L"<itemData guid='scrolled' type='gridPicker' gridSize='(4,2)' isScrollable='1' items='"
                     PATTERN("Patterns") L"'/>"
                     L"<itemData guid='close' type='gridPicker' gridSize='" PATTERN("Grid") L"' hasGridBorder='0'/>"
                     L"<itemData guid='column' type='gridPicker' gridSize='(1,3)' isScrollable='1' items='"
                     PATTERN("Patterns") L"'/>"
                     L"<itemData guid='shown' type='gridPicker' gridSize='(4,4)' isItemsSelectable='0' items='"
                     PATTERN("Patterns") L"' onDoubleClick='" PATTERN("OnDouble") L"'/>",
                     L"<commandBarData guid='bar' type='toolbar'><toolbar><item guidRef='plain'/><item "
                     L"guidRef='grid'/><item guidRef='scrolled'/><item guidRef='column'/><item guidRef='close'/><item "
                     L"guidRef='shown'/></toolbar></commandBarData>") {
        // The base class has already created the manager, so `source` can be filled here, before
        // the first run of the message loop.
        source.Fill(11);
        Run();
    }

    static WCmnUI_GridPicker& Grid(const wchar_t* item = L"grid") { return *Get<WCmnUI_GridPicker>(item); }
    // The center of a cell in screen coordinates, which the mouse functions of the display expect.
    // GetCellRect answers relative to the window of the picker.
    static CPoint Cell(int cell, const wchar_t* item = L"grid") {
        CRect rect = Grid(item).GetCellRect(cell, 0);
        Grid(item).ClientToScreen(&rect);
        return rect.CenterPoint();
    }
    void ClickWith(int modifier, int cell) {
        display.Run(1000);  // otherwise the click would become a double click
        display.PutEvent({.type = DisplayEvent::KeyDown, .key = modifier});
        Click(Cell(cell));
        // Without this event the key would stay down and change the meaning of the clicks that
        // follow.
        display.PutEvent({.type = DisplayEvent::KeyUp, .key = modifier});
        Run();
    }

    // The cast to a reference throws if the source has another type, so a test cannot go on with a
    // null source.
    PatternTestDS& source =
        dynamic_cast<PatternTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"PatternTestDS"));
};

}  // namespace

TEST_F(GridPickerTest, SelectsOneOrSeveralCells) {
    Click(Cell(5));
    EXPECT_EQ(source.TakeLog(), "=5,");
    // The selection is written in the order of the cells, not of the clicks: 5 was clicked first,
    // but 2 comes first.
    ClickWith(VK_CONTROL, 2);
    EXPECT_EQ(source.TakeLog(), "=2,5,");
    // The range starts at cell 2, the last one clicked, and replaces the selection, so 5 is
    // dropped.
    ClickWith(VK_SHIFT, 4);
    EXPECT_EQ(source.TakeLog(), "=2,3,4,");
    if (const char* const folder = std::getenv("TMS_PICTURES"))
        display.SavePng(std::string(folder) + "/grid-picker.png");
    display.Run(1000);
    // The 11 items occupy the cells 0 to 10. A click behind them writes no selection and leaves
    // the current cell at 4, from where the right arrow key then reaches 5.
    Click(Cell(12));
    EXPECT_EQ(source.TakeLog(), "") << "an empty cell";
    display.Key(VK_RIGHT);
    display.Key(VK_DELETE);
    Run();
    EXPECT_EQ(source.TakeLog(), "=5,delete ");
    display.Run(1000);
    Click(Cell(0));
    // Follows without a pause and so completes a double click. The selection is written for the
    // first click only.
    Click(Cell(0));
    EXPECT_EQ(source.TakeLog(), "=0,double ");
    ClickWith(VK_CONTROL, 2);
    // The key events are sent by hand because ClickWith would first wait and so prevent the double
    // click. The second click with Ctrl takes cell 2 out of the selection again, and the double
    // click is reported after that.
    display.PutEvent({.type = DisplayEvent::KeyDown, .key = VK_CONTROL});
    Click(Cell(2));  // follows the last click so soon that it is a double click
    display.PutEvent({.type = DisplayEvent::KeyUp, .key = VK_CONTROL});
    EXPECT_EQ(source.TakeLog(), "=0,2,=0,double ");
    display.Run(1000);
    Click(Cell(3, L"shown"));
    Click(Cell(3, L"shown"));
    // The log could not reveal a selection here, since "shown" does not write one. So the element
    // itself is asked.
    EXPECT_TRUE(Grid(L"shown").GetSelectedCellIndexes().empty());
    EXPECT_EQ(source.TakeLog(), "double ");
}

TEST_F(GridPickerTest, ASelectionOfTheSourceSelectsItsFirstItem) {
    WCmnUI_List three;
    // The order matters: 7 comes first in the list although 3 is the lowest cell, so the test can
    // tell the first item from the first cell.
    for (const int cell : {7, 3, 4}) three.AddItem(source.patterns.GetAtIndex(cell));
    source.SetSelection(three);
    Run();
    EXPECT_EQ(Grid().GetSelectedCell(), 7);
    source.SetSelection({});
    Run();
    EXPECT_EQ(Grid().GetSelectedCell(), GPCELL_NONE);
    source.SetSelection(three);
    Run();
    // Discards what the calls of SetSelection above have logged.
    source.TakeLog();
    ClickWith(VK_CONTROL, 7);
    // An empty selection also proves that 3 and 4 were not selected along with 7; otherwise
    // "=3,4," would be written.
    EXPECT_EQ(source.TakeLog(), "=") << "a click with Ctrl on the selected cell";
}

TEST_F(GridPickerTest, SelectedCellsFollowTheirItems) {
    Click(Cell(5));
    ClickWith(VK_CONTROL, 2);
    // Changes the list behind the back of the element, so the listeners must be told by hand. Each
    // remaining item moves down by one cell, and the selected cells 2 and 5 must become 1 and 4.
    source.patterns.RemoveHead();
    source.UpdateListeners(L"Patterns");
    Run();
    EXPECT_EQ(Grid().GetSelectedCellIndexes(), (std::set{1, 4}));

    WCmnUI_List one;
    // Since the first item is gone, cell 7 holds the item with the number 8. The click with Shift
    // on cell 6 then selects the cells 6 and 7, which are the items 7 and 8.
    one.AddItem(source.patterns.GetAtIndex(7));
    source.SetSelection(one);
    Run();
    source.TakeLog();
    ClickWith(VK_SHIFT, 6);
    EXPECT_EQ(source.TakeLog(), "=7,8,") << "the range begins at the cell that the source has selected";
}

TEST_F(GridPickerTest, ScrollsIfThereAreMoreItemsThanCells) {
    const auto size = [](const wchar_t* item) {
        CRect rect;
        Grid(item).GetWindowRect(&rect);
        return rect.Size();
    };
    EXPECT_EQ(size(L"plain"), CSize(16, 129));
    // Each cell takes 15 pixels and a line of 1, and one more line closes the grid: 4 * 16 + 1 =
    // 65 and 2 * 16 + 1 = 33.
    EXPECT_EQ(size(L"scrolled"), CSize(65, 33));
    for (const wchar_t* const item : {L"scrolled", L"column"}) {
        const CRect before = Grid(item).GetCellRect(10, 0);
        EXPECT_GE(before.Width(), 14) << "the scroll bar does not cover the cell";
        // Brings the pointer over the picker before the wheel is turned.
        Click(Cell(0, item));
        display.TurnWheel(-1);
        Run();
        EXPECT_LT(Grid(item).GetCellRect(10, 0).top, before.top);
    }
    source.Fill(5);
    Run();
    // Five items fit into 4 * 2 cells. With four columns, cell 4 begins the second row, below a
    // line, a cell and another line: 1 + 15 + 1 = 17.
    EXPECT_EQ(Grid(L"scrolled").GetCellRect(4, 0).top, 17)
        << "without a scroll bar there are four columns again";
    source.Fill(8);
    Run();
    Click(Cell(7, L"scrolled"));
    // The loop runs after each change so that the element sees both states. Otherwise it would not
    // notice that its selected item 7 was gone for a while.
    for (const int count : {1, 2}) source.Fill(count), Run();  // removes the selected item, then adds one
    Click(Cell(1, L"scrolled"));
    EXPECT_EQ(Grid(L"scrolled").GetSelectedCell(), 1);
}

TEST_F(GridPickerTest, CellsWithoutLinesFillTheirRow) {
    // Without lines the cells touch each other: cell 14 is the last of 15 in its row and begins at
    // 14 * 15 = 210, and cell 15 begins the next row.
    EXPECT_EQ(Grid(L"close").GetCellRect(14, 0), CRect(210, 0, 225, 15));
    EXPECT_EQ(Grid(L"close").GetCellRect(15, 0), CRect(0, 15, 15, 30));
    // With 5 columns, cell 29 is in column 4 of row 5, hence at 4 * 15 = 60 and 5 * 15 = 75.
    source.SetGrid({5, 6});
    Run();
    EXPECT_EQ(Grid(L"close").GetCellRect(29, 0), CRect(60, 75, 75, 90))
        << "the grid has other dimensions now";
}

TEST_F(GridPickerTest, ItsCellsGrowWithTheScreen) {
    const std::vector<DisplayMonitor> former = display.GetMonitors();
    std::vector<DisplayMonitor> monitors = former;
    for (DisplayMonitor& monitor : monitors) monitor.dpi = 192;
    display.SetMonitors(monitors);
    Run();
    CRect rect;
    Grid(L"plain").GetWindowRect(&rect);
    // The height fits 8 rows of doubled cells with lines that stay 1 pixel thick: 8 * (30 + 1) + 1
    // = 249, compared with 8 * 16 + 1 = 129 at the normal scale.
    EXPECT_EQ(rect.Size(), CSize(31, 249));
    // Shows that clicks are assigned to cells by the new size too.
    Click(Cell(6));
    EXPECT_EQ(source.TakeLog(), "=6,");
    display.SetMonitors(former);
}

TEST_F(GridPickerTest, ADisabledGridIsGray) {
    // The distance between the strongest and the weakest color channel at the center of cell 5. It
    // is near 0 for any gray, however light or dark.
    const auto colorfulness = [this] {
        const SkColor pixel = display.GetPixel(Cell(5));
        // For a braced list, std::minmax returns values and not references, so both remain usable
        // after this statement.
        const auto [least, most] = std::minmax({SkColorGetR(pixel), SkColorGetG(pixel), SkColorGetB(pixel)});
        return most - least;
    };
    EXPECT_GT(colorfulness(), 50u);
    Grid().EnableItem(0);
    Run();
    EXPECT_LT(colorfulness(), 10u);
}
