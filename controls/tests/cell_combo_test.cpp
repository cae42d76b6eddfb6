// The element "cellCombo", with color swatches and with texts

#include <cstdlib>

#include "binding/IDataContext.h"
#include "controls/CellCombo.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/CellSizes.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/tmsctl/cell-combo.h"
#include "tests/support/window.h"

namespace {

// Bound source that writes down what the combo does. Each call appends a token with a trailing
// space: "=3 " for a selection, "?3 " for a preview, and "apply ", "end " or "other " for the
// three commands. The tests compare the whole string, so the order of the calls is checked too.
class SwatchTestDS : public DataSource<SwatchTestDS> {
public:
    void FillDataSourceMap() {
        RegisterProperty<&SwatchTestDS::GetSwatches>(L"Swatches");
        RegisterProperty<&SwatchTestDS::GetNames>(L"Names");
        RegisterReadWriteProperty<&SwatchTestDS::GetCurrent, &SwatchTestDS::SetCurrent>(L"Current");
        RegisterReadWriteProperty<&SwatchTestDS::GetPreview, &SwatchTestDS::SetPreview>(L"Preview");
        RegisterMethod<&SwatchTestDS::OnApply>(L"OnApply");
        RegisterMethod<&SwatchTestDS::OnCancel>(L"OnCancel");
        RegisterMethod<&SwatchTestDS::OnOther>(L"OnOther");
    }
    // Replaces both lists and leaves current alone, so an item that is no longer in the list can
    // still be the current one. The item data equals the index, which is why numbers in the log
    // can be compared with cell numbers. Listeners are told only after both lists are complete.
    void Fill(int count) {
        swatches = names = WCmnUI_List();
        for (int i = 0; i < count; ++i) {
            WCmnUI_ListItem item;
            item.SetItemData(static_cast<unsigned long long>(i));
            // Item 1 says that it has no preview although one is painted below. The hovering test
            // still expects "?1 " for it.
            item.SetPreviewAvail(i != 1);
            // Item 3 gets RGB(220, 36, 90). The components stay within a byte up to i = 21, where
            // green is 252, so a longer list would repeat colors.
            const COLORREF color = RGB(250 - 10 * i, 12 * i, 90);
            CDC* dc = item.BeginPaint({24, 16}, true);
            dc->FillSolidRect(CRect(0, 0, 24, 16), color);
            item.EndPaint(dc);
            dc = item.BeginPaintPreview({90, 60});
            dc->FillSolidRect(CRect(0, 0, 90, 60), color);
            item.EndPaintPreview(dc);
            swatches.AddItem(item);
            names.AddItem(TmsStringT<wchar_t>::Format(L"Color %d", i));
        }
        UpdateListeners(L"Swatches");
        UpdateListeners(L"Names");
    }
    WCmnUI_List GetSwatches() { return swatches; }
    WCmnUI_List GetNames() { return names; }
    WCmnUI_ListItem GetCurrent() { return current; }
    // Does not notify listeners. The entry is added when the value arrives, so a log of "=1 apply
    // " proves that the value was written before the command ran.
    void SetCurrent(const WCmnUI_ListItem& item) {
        current = item;
        log += "=" + std::to_string(item.GetItemData()) + " ";
    }
    // The binding is two-way and needs a getter, but previews only matter as writes, so reading
    // gives an empty item.
    WCmnUI_ListItem GetPreview() { return {}; }
    void SetPreview(const WCmnUI_ListItem& item) { log += "?" + std::to_string(item.GetItemData()) + " "; }
    void OnApply() { log += "apply "; }
    void OnCancel() { log += "end "; }
    void OnOther() { log += "other "; }
    // Empties the log as it returns it, so each expectation covers only what happened since the
    // previous call.
    std::string TakeLog() { return std::exchange(log, {}); }

    WCmnUI_List swatches, names;
    WCmnUI_ListItem current;
    std::string log;
};
DataSourceFactory<SwatchTestDS> swatchSourceFactory(L"frame");

// Adjacent literals are joined, so the path must be a plain string literal. SWATCH("Names")
// becomes "*Bind(DataSource=SwatchTestDS;Path=Names;BindType=TwoWay;UpdateType=Immediate)". The
// same form serves properties and methods.
#define SWATCH(path) L"*Bind(DataSource=SwatchTestDS;Path=" path L";BindType=TwoWay;UpdateType=Immediate)"

// Shows four combos over one source: "combo" has the previews and commands, "texts" lists names,
// "whole" takes its size from a cell, and "off" is disabled but shares the current item.
class CellComboTest : public WindowTest {
protected:
    CellComboTest()
        : WindowTest(L"<itemData guid='combo' type='cellCombo' length='60' showPreview='1' otherBtnText='More' "
                     L"items='" SWATCH("Swatches") L"' currentItem='" SWATCH("Current") L"' currentPreview='"
                     SWATCH("Preview") L"' onApply='" SWATCH("OnApply") L"' onCancelPreview='"
                     SWATCH("OnCancel") L"' onInvokeOtherBtn='" SWATCH("OnOther") L"'/>"
                     L"<itemData guid='texts' type='comboBoxOrCellComboBox' items='" SWATCH("Names") L"'/>"
                     L"<itemData guid='whole' type='cellCombo' autoSizeToDisplayFullBitmap='1' cellSize='(70,20)' "
                     L"items='" SWATCH("Swatches") L"'/>"
                     L"<itemData guid='off' type='cellCombo' enable='0' items='" SWATCH("Swatches")
                     L"' currentItem='" SWATCH("Current") L"'/>",
                     L"<commandBarData guid='bar' type='toolbar'><toolbar><item guidRef='combo'/><item "
                     L"guidRef='texts'/><item guidRef='whole'/><item guidRef='off'/></toolbar></commandBarData>") {
        // The list must be filled before item 3 can be taken from it. Assigning the field directly
        // instead of calling SetCurrent keeps the log empty for the tests, which is why the
        // listeners have to be told by hand.
        source.Fill(20);
        source.current = source.swatches.GetAtIndex(3);
        source.UpdateListeners(L"Current");
        Run();
    }

    static WCmnUI_CellCombo& Combo(const wchar_t* item = L"combo") { return *Get<WCmnUI_CellCombo>(item); }
    // The tests take a null result as a closed drop-down.
    static WDDGridPicker* Grid(const wchar_t* item = L"combo") {
        return Combo(item).GetDropDown()->GetGridPicker();
    }
    // Center of a cell in screen coordinates, as the pointer functions need it. It uses the grid
    // without a check, so the drop-down must be open.
    static CPoint Cell(int cell, const wchar_t* item = L"combo") {
        CRect rect = Grid(item)->GetCellRect(cell, 0);
        Grid(item)->ClientToScreen(&rect);
        return rect.CenterPoint();
    }
    // Writes a picture only if the environment variable names a folder; otherwise nothing happens.
    // The inner parentheses make a std::string first, since two character pointers cannot be
    // added.
    void Save(const std::string& name) {
        if (const char* const folder = std::getenv("TMS_PICTURES"))
            display.SavePng(folder + ("/" + name) + ".png");
    }

    // Initialized after the base class, which provides the manager, and before the constructor
    // body, which uses the source.
    SwatchTestDS& source =
        dynamic_cast<SwatchTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"SwatchTestDS"));
};

}  // namespace

TEST_F(CellComboTest, HoveringPreviewsACellAndAClickSelectsIt) {
    EXPECT_EQ(Combo().GetCurSel(), 3);
    Click(Center(L"combo"));
    ASSERT_TRUE(Grid());
    EXPECT_EQ(Combo().GetDroppedWidth(), 1);
    MoveTo(Cell(2));
    EXPECT_EQ(source.TakeLog(), "") << "previews appear after a delay";
    // The pointer leaves cell 2 before its delay is over, so the log must have "?4 " and no "?2 ".
    MoveTo(Cell(4), 30);
    Run(100);
    EXPECT_EQ(source.TakeLog(), "?4 ");
    Save("cell-combo-preview");
    MoveTo(Cell(1), 100);
    EXPECT_EQ(source.TakeLog(), "?1 ");
    MoveTo(Center(L"combo"), 100);
    EXPECT_EQ(source.TakeLog(), "end ") << "no cell is under the pointer";
    // Closing the grid reports the end once more, although leaving the cells has already done so.
    // A handler has to accept the repeated call.
    Key(VK_ESCAPE);
    EXPECT_EQ(source.TakeLog(), "end ");
    EXPECT_FALSE(Grid());

    Click(Center(L"combo"));
    MoveTo(Cell(1), 100);
    EXPECT_EQ(source.TakeLog(), "?1 ") << "the preview was cancelled before, so it is written again";
    Click(Cell(1));
    // The value comes first, then the command to apply it, then the end of the preview.
    EXPECT_EQ(source.TakeLog(), "=1 apply end ");
    EXPECT_EQ(Combo().GetCurSel(), 1);
}

TEST_F(CellComboTest, KeysOpenTheGridAndSelectACell) {
    // Opening and closing once gives the combo the focus, so that F4 reaches it. The log is then
    // emptied of what this caused.
    Click(Center(L"combo"));
    Key(VK_ESCAPE);
    source.TakeLog();
    Key(VK_F4);
    ASSERT_TRUE(Grid());
    // The selection starts at cell 3, so two steps down lead to cell 5. The log below has no "?"
    // entry for the cells passed on the way.
    Key(VK_DOWN);
    Key(VK_DOWN);
    Save("cell-combo-keys");
    Key(VK_RETURN);
    EXPECT_EQ(source.TakeLog(), "=5 apply end ");
    Key(VK_RETURN);
    EXPECT_EQ(source.TakeLog(), "") << "the grid is closed";
    Key(VK_F4);
    Key(VK_UP);
    // Tab selects the marked cell just as Return does: one step up from 5 gives 4.
    Key(VK_TAB);
    EXPECT_EQ(source.TakeLog(), "=4 apply end ");
    EXPECT_FALSE(Grid());
    Click(Center(L"off"));
    EXPECT_FALSE(Grid(L"off"));
}

TEST_F(CellComboTest, TheListMayShrinkWhileItIsOpen) {
    Click(Center(L"combo"));
    MoveTo(Cell(6));
    // Cell 6 disappears while its preview is still waiting. When the delay has passed in Run(200),
    // no "?6 " may be written for an index outside the new list of two.
    source.Fill(2);
    Run();
    Run(200);
    EXPECT_EQ(source.TakeLog(), "end ") << "no cell is under the pointer";
    EXPECT_EQ(Combo().GetCurSel(), CCBCELL_NONE) << "the selected item was removed";
    source.Fill(0);
    Run();
    // With an empty list Return has nothing to select, so neither "=" nor "apply " may appear.
    Key(VK_RETURN);
    EXPECT_EQ(source.TakeLog(), "end ");
}

TEST_F(CellComboTest, GrowsWithTheScreen) {
    const std::vector<DisplayMonitor> former = display.GetMonitors();
    std::vector<DisplayMonitor> monitors = former;
    // 192 dpi is twice the usual 96, so the swatches of 24 by 16 are expected as cells of 48 by
    // 32.
    for (DisplayMonitor& monitor : monitors) monitor.dpi = 192;
    display.SetMonitors(monitors);
    Glazier::Schemes().Select(true);
    Run();
    Click(Center(L"combo"));
    MoveTo(Cell(4), 100);
    EXPECT_EQ(Grid()->GetCellRect(0, 0).Size(), CSize(48, 32));
    Save("cell-combo-dark");
    Key(VK_ESCAPE);
    Click(Center(L"texts"));
    MoveTo(Cell(4, L"texts"), 100);
    Save("cell-combo-texts-dark");
    // The scheme and the monitors are put back for the tests that run later. An ASSERT added above
    // would return early and skip this.
    Glazier::Schemes().Select(false);
    display.SetMonitors(former);
}

TEST_F(CellComboTest, ReportsTheOtherButtonAndScrollsTexts) {
    Click(Center(L"combo"));
    CRect place;
    Combo().GetDropDown()->GetWindowRect(&place);
    // The button lies along the lower edge of the drop-down, so the click goes 12 pixels above the
    // bottom. The preview must end before the button is reported, and nothing is selected.
    Click({place.CenterPoint().x, place.bottom - 12});
    EXPECT_EQ(source.TakeLog(), "end other ");
    Click(Center(L"texts"));
    const int top = Grid(L"texts")->GetCellRect(9, 0).top;
    display.TurnWheel(-1);
    MoveTo(Cell(2, L"texts"));
    // Scrolling down moves the cells up, so the top of cell 9 must become smaller.
    EXPECT_LT(Grid(L"texts")->GetCellRect(9, 0).top, top);
    Save("cell-combo-texts");
    Combo(L"whole").GetWindowRect(&place);
    // The expected size comes from the control's own conversion of a 70 by 20 cell, so the test
    // need not know the width of borders and arrow.
    EXPECT_EQ(place.Size(), Combo(L"whole").ControlRectFromCellRect(CRect(0, 0, 70, 20)).Size());
}

// The document needs a control that can have the focus, so it contains a grid.
TEST_F(FramesTest, SelectingACellReturnsTheFocusToTheDocument) {
    Load(L"<items><controlResources><toolbar locked='0' hidden='0'/></controlResources>"
         L"<itemData guid='combo' type='cellCombo' items='" SWATCH("Swatches") L"'/>"
         L"<itemData guid='page' type='gridPicker'/></items>"
         L"<views><viewTemplate guid='drawing' category='document' maxItemWidth='4000' maxItemHeight='4000'>"
         L"<item guidRef='page' dock='fill'/></viewTemplate></views>"
         L"<commandBars><commandBarData guid='bar' type='toolbar'><toolbar><item guidRef='combo'/></toolbar>"
         L"</commandBarData></commandBars>"
         L"<frame><container guid='Framework_MainFrame-layout'><toolbar guidRef='bar' dock='top'/>"
         L"<dockHost guid='documents' orientation='horizontal' categories='host+view+document' dock='fill'/>"
         L"</container></frame>");
    IElement* const main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && dynamic_cast<WFrameWindow*>(main)->Show());
    uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    auto* const combo =
        dynamic_cast<WCmnUI_CellCombo*>(Framework::Internal::WUIDriver().GetItemInstance(L"bar", L"combo"));
    ASSERT_TRUE(combo);
    // Filled only after the frame is shown, so the items must reach the combo through its
    // listeners.
    dynamic_cast<SwatchTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"SwatchTestDS")).Fill(4);
    Run();
    CRect place;
    combo->GetWindowRect(&place);
    Click(place.CenterPoint());
    EXPECT_EQ(::GetFocus(), combo->m_hWnd);
    // Nothing is selected yet, so the first Down marks cell 0 and Return selects it.
    for (const int key : {VK_DOWN, VK_RETURN}) display.Key(key);
    Run();
    EXPECT_EQ(combo->GetCurSel(), 0);
    EXPECT_NE(::GetFocus(), combo->m_hWnd);
    // Without this check, a focus lost to no window at all would also pass the line above.
    EXPECT_TRUE(::GetFocus());
}

// Six cells in at most 4 by 4 give 3 by 2, and five give 4 by 1, so no expected grid has empty
// places. Only an empty list does, as it still gets 1 by 1.
TEST(CellSizes, TheGridIsNoLargerThanItsCellsNeed) {
    const struct {
        int cells;
        CSize largest, grid;
    } cases[] = {{20, {1, 8}, {1, 8}}, {5, {1, 8}, {1, 5}}, {0, {1, 8}, {1, 1}},
                 {5, {4, 4}, {4, 1}},  {6, {4, 4}, {3, 2}}, {16, {4, 4}, {4, 4}}};
    // The width in the message tells the two cases with five cells apart.
    for (const auto& [cells, largest, grid] : cases)
        EXPECT_EQ(GetDroppedGridSize(cells, largest), grid) << cells << " in " << largest.cx;
}
