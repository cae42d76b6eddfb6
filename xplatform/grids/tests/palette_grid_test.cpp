// Palettes in a toolbar and a dialog: clicks, drags, the wheel and sizes.

#include "commandbars/IShortCutKeyMgr.h"
#include "controls/grids/PaletteGrid.h"
#include "core/DragDrop.h"
#include "platform/windows/desktop.h"
#include "xplatform/grids/CrossPlatformPaletteGrid.h"
#include "xplatform/grids/tests/swatches.h"

namespace {

using Framework::UI::Experimental::WCrossPlatformPaletteGrid;

// Adjacent string literals merge, so this narrow text becomes part of the wide literal that Show()
// begins with L. It ends right after the binding, so the next piece has to close the tag.
#define SWATCHES_EX SWATCHES "type='paletteGridEx' multiSelect=" BIND_SWATCHES("MultiSelect")

// Each test sets the static state of SwatchesDS, calls Show() and then drives the simulated
// display. Results come back through the source: Selected() for the selection and TakeLog() for
// the events since it was last called. Values that should hold from the start, such as line,
// multiSelect or cellSize, are set before Show().
class PaletteGridExTest : public SwatchesTest {
protected:
    void Show() {
        // All palettes here share one source, so a click in one changes the same selection. The
        // shortcut item is bound to the double-click handler, which makes its log entry "double"
        // differ from the grid's own "delete". Only "window" is opened here; a test that needs
        // "tall" opens it itself.
        Load(
            L"<items><controlResources><toolbar locked='0' hidden='0'/><menu locked='0' hidden='0'/>"
            "</controlResources>" SWATCH_TIP_ITEM
            "<itemData guid='grid' maxRows='2' columnsCount='10' " SWATCHES_EX
            "/>"
            "<itemData guid='upright' orientation='vertical' maxRows='2' columnsCount='10' " SWATCHES_EX
            "/>"
            "<itemData guid='strip' wrap='0' "
            "scrollPosition='*Bind(DataSource=SwatchesDS;Path=Line;BindType=TwoWay;UpdateType=Immediate)' " SWATCHES_EX
            "/><itemData guid='clear' type='button' onInvoke=" BIND_SWATCHES_NOW("OnDoubleClick") "/></items>"
            "<shortcutKeyTables><table tableID='main'><keySequence itemRef='clear'><key>VK_DELETE</key>"
            "</keySequence></table></shortcutKeyTables>"
            "<commandBars><commandBarData guid='bar'><toolbar><item "
            "guidRef='strip'/></toolbar></commandBarData>"
            "</commandBars><dialogs>" SWATCH_TIP_DIALOG
            "<dialog guid='window' modeless='true' shortCutsTable='main'><container guid='content'>"
            "<toolbar guidRef='bar' dock='top'/><item guidRef='grid' "
            "dock='left'/></container></dialog>"
            "<dialog guid='tall' modeless='true' sendMouseWheelUnderCursor='true'><container>"
            "<item guidRef='upright' dock='left'/></container></dialog></dialogs>");
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
    }
    // Looks the item up on every call instead of keeping a pointer, because events and dialogs may
    // destroy it. The result is null if the cast fails.
    static WCrossPlatformPaletteGrid* Grid(const wchar_t* container = L"window",
                                           const wchar_t* item = L"grid") {
        return dynamic_cast<WCrossPlatformPaletteGrid*>(
            Framework::Internal::WUIDriver().GetItemInstance(container, item));
    }
    // Gives screen coordinates, or an empty rectangle when there is no grid or element, so that a
    // size check fails rather than crashes.
    static CRect Place(WCrossPlatformPaletteGrid* grid) {
        auto* const element = grid ? grid->GetPlatformElement() : nullptr;
        return element ? element->ClientToScreen(element->GetRect()) : CRect();
    }
    // Swatches repeat every 17 pixels and 9 is the middle of the first, so Cell(9, 1) is 162 right
    // and 26 down from the corner. The row counts visible lines: after scrolling, the same point
    // hits another swatch.
    static CPoint Cell(int column, int row) {
        return Place(Grid()).TopLeft() + CSize(9 + column * 17, 9 + row * 17);
    }
    // The key stays down through the whole click. The long run lets the delayed click event arrive
    // and keeps the next press from counting as a double click.
    void Press(CPoint point, int key = 0) {
        if (key) display.PressKey(key);
        Click(point);
        if (key) display.ReleaseKey(key);
        Run(2000);
    }
};

}  // namespace

TEST_F(PaletteGridExTest, TenColumnsStayTenWithAScrollBar) {
    Show();
    const CRect place = Place(Grid());
    // Ten swatches of 17 pixels and one closing pixel make 171; two lines make 2 * 17 + 1 = 35.
    EXPECT_EQ(place.Width(), 171);
    EXPECT_EQ(place.Height(), 35);
    EXPECT_EQ(display.GetPixel(Cell(9, 1)), SK_ColorBLUE);
    Press(Cell(9, 1));
    // Second line, last column: 1 * 10 + 9 = 19.
    EXPECT_EQ(SwatchesDS::Selected(), L"a19 ");
    display.MovePointer(Cell(3, 0));
    display.TurnWheel(-1);
    Run();
    Press(Cell(3, 1));
    EXPECT_EQ(SwatchesDS::Selected(), L"b3 ") << "the last line";
    // Twelve swatches need two lines, which is just what maxRows allows.
    SwatchesDS::Fill({12});
    Run();
    EXPECT_EQ(Grid()->GetLayoutRect().Size(), CSize(171, 35)) << "all lines fit without a scroll bar";
}

TEST_F(PaletteGridExTest, AStripStartsAtTheScrollPositionOfItsSource) {
    SwatchesDS::line = 1;
    Show();
    EXPECT_EQ(SwatchesDS::line, 1);
    Press(Place(Grid(L"bar", L"strip")).TopLeft() + CSize(9, 9));
    EXPECT_EQ(SwatchesDS::Selected(), L"b0 ");
}

TEST_F(PaletteGridExTest, AVerticalGridScrollsHorizontally) {
    Show();
    uiMgr.ShowDialog(L"tall", manager.GetDataContext());
    Run();
    const CPoint corner = Place(Grid(L"tall", L"upright")).TopLeft();
    MoveTo(corner + CSize(9, 9));
    // The signs are opposite for the two wheels: -1 on the normal wheel and +1 on the sideways one
    // both scroll forward, from a0 to a20.
    const struct {
        int notches;
        bool isSideways;
        std::wstring_view first;
    } cases[] = {{-1, false, L"a20 "}, {1, false, L"a0 "}, {1, true, L"a20 "}, {-1, true, L"a0 "}};
    for (const auto& [notches, isSideways, first] : cases) {
        display.TurnWheel(notches, isSideways);
        Run();
        // The pointer has not moved since the wheel turned, so the highlight has to follow the
        // scrolling by itself.
        EXPECT_NE(display.GetPixel(corner + CSize(1, 1)), SK_ColorBLUE)
            << "the swatch under the pointer is highlighted";
        Press(corner + CSize(9, 9));
        EXPECT_EQ(SwatchesDS::Selected(), first);
    }
}

TEST_F(PaletteGridExTest, AClickReportsThePressedSwatch) {
    Show();
    Click(Cell(2, 0));
    EXPECT_EQ(SwatchesDS::Selected(), L"a2 ");
    const CPoint corner = Place(Grid()).TopLeft();
    // The left edge is 2 * 17 + 1 = 35. The rectangle ends at 5 + 12 = 17, the bottom of the first
    // line.
    EXPECT_EQ(SwatchesDS::clickRect, CRect(corner + CSize(35, 5), CSize(16, 12)));
    display.TurnWheel(-1);
    Run(2000);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"a2:1100 a2:2100 ")
        << "the delayed click also reports the pressed swatch, although the wheel has scrolled";
    EXPECT_EQ(SwatchesDS::Selected(), L"a2 ");
    SwatchesDS::writes = 0;
    display.DoubleClick(Cell(0, 1));
    Run(2000);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"b0:1100 b0:4100 double ");
    // The two clicks of a double click select the same swatch, which must reach the source as a
    // single write.
    EXPECT_EQ(SwatchesDS::writes, 1);
    display.Key(VK_DELETE, {VK_SHIFT});
    Run();
    EXPECT_EQ(SwatchesDS::TakeLog(), L"delete ");
    SwatchesDS::items.GetNode(L"container/itemData[@guid='b1']").Attribute(L"@icon").Delete();
    Press(Cell(1, 1));
    EXPECT_EQ(SwatchesDS::Selected(), L"") << "a swatch without an icon clears the selection";
}

TEST_F(PaletteGridExTest, ModifiersSelectSeveralSwatches) {
    SwatchesDS::multiSelect = 1;
    SwatchesDS::selection = {};  // the source has no selection yet
    Show();
    // Control toggles one swatch. Shift selects from a4, the one still selected, and not from a2,
    // which was clicked last but toggled off; from a2 the range would be just a1 and a2.
    const struct {
        CPoint cell;
        int key;
        std::wstring_view selected;
    } cases[] = {
        {{2, 0}, 0, L"a2 "},          {{4, 0}, VK_CONTROL, L"a2 a4 "},
        {{2, 0}, VK_CONTROL, L"a4 "}, {{1, 0}, VK_SHIFT, L"a1 a2 a3 a4 "},
        {{2, 0}, 0, L"a2 "},
    };
    for (const auto& [cell, key, selected] : cases) {
        Press(Cell(cell.x, cell.y), key);
        EXPECT_EQ(SwatchesDS::Selected(), selected);
    }
    // From a2 the keys go to a12, a13, a12 and a2; the last one would leave the first line and
    // changes nothing.
    for (const int key : {VK_DOWN, VK_RIGHT, VK_LEFT, VK_UP, VK_UP}) display.Key(key);
    Run();
    EXPECT_EQ(SwatchesDS::Selected(), L"a2 ")
        << "the arrow keys move between the swatches, but not out of the grid";
    // Two steps down from a2 reach the third line. With two lines visible, the first one scrolls
    // away, which is 17 pixels; two steps up bring it back.
    for (const auto& [key, line] : {std::pair(VK_DOWN, 1), std::pair(VK_UP, 0)}) {
        for (int i = 0; i < 2; ++i) display.Key(key);
        Run();
        EXPECT_EQ(Grid()->GetScrollBarPosition(), line * 17) << "the selected swatch is visible";
    }
    // A press on one of several selected swatches keeps all of them selected for a drag.
    Press(Cell(3, 0), VK_CONTROL);
    SwatchesDS::onDrag = [] { EXPECT_EQ(SwatchesDS::Selected(), L"a3 a2 "); };
    SwatchesDS::TakeLog();
    display.MovePointer(Cell(2, 0));
    display.PressButton();
    Run();
    MoveTo(Cell(5, 0));
    display.ReleaseButton();
    Run();
    // The release after a drag adds no click to the log.
    EXPECT_EQ(SwatchesDS::TakeLog(), L"drag a2 ");
    EXPECT_EQ(SwatchesDS::Selected(), L"a3 a2 ");

    // DoDragDrop takes the release of the button, so the grid does not get it. The next click must still
    // work.
    Run(2000);
    SwatchesDS::onDrag = [&] {
        // The release is queued beforehand because DoDragDrop runs its own loop and returns only
        // when the drag ends.
        display.QueueStep([&] { display.ReleaseButton(); });
        Framework::DoDragDrop(TmsClip::MimeDataView({{L"test", {1}}}), false);
    };
    display.MovePointer(Cell(2, 0));
    display.PressButton();
    Run();
    MoveTo(Cell(5, 0));
    Press(Cell(4, 0), VK_CONTROL);
    EXPECT_EQ(SwatchesDS::Selected(), L"a3 a2 a4 ");

    display.PressKey(VK_CONTROL);
    for (const wchar_t* const selected : {L"a3 a2 ", L"a3 a2 a4 "}) {
        // Click() is used instead of Press(), whose long wait would separate the two clicks. Each
        // one has to toggle a4: off, then on again.
        Click(Cell(4, 0));  // the second click is so quick that it is a double click
        EXPECT_EQ(SwatchesDS::Selected(), selected);
    }
    display.ReleaseKey(VK_CONTROL);
}

TEST_F(PaletteGridExTest, DeleteReachesTheFocusedGridBeforeAnyShortcut) {
    Show();
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
    display.Key(VK_DELETE);
    Run();
    // Nothing in the grid has been clicked yet, so the key goes to the shortcut table.
    EXPECT_EQ(SwatchesDS::TakeLog(), L"double ");
    Press(Cell(1, 0));
    SwatchesDS::TakeLog();
    display.Key(VK_DELETE);
    Run();
    EXPECT_EQ(SwatchesDS::TakeLog(), L"delete ");
}

TEST_F(PaletteGridExTest, ABarMarksTheDropPosition) {
    SwatchesDS::Fill({4});
    Show();
    const SkColor marker = Glazier::SchemeColorAt(Glazier::Color_DropMarker).ToSkColor();
    // The swatch a1 starts 18 pixels from the corner and this point is at 26 - 6 = 20, in its left
    // half. The marker is expected two pixels further left, on the first column of a1.
    const CPoint left = Cell(1, 0) - CSize(6, 0);
    SwatchesDS::onDrag = [&] {
        display.QueueStep([&] { display.MovePointer(left - CSize(1, 0)); });
        display.QueueStep([&] { display.MovePointer(left); });
        display.QueueStep([&] { EXPECT_EQ(display.GetPixel(left - CSize(2, 0)), marker); });
        // Five pixels right of the middle of a2, so the drop counts as right of it.
        display.QueueStep([&] { display.MovePointer(Cell(2, 0) + CSize(5, 0)); });
        display.QueueStep([&] { display.ReleaseButton(); });
        Framework::DoDragDrop(TmsClip::MimeDataView({{L"test", {1}}}), false);
    };
    display.MovePointer(Cell(0, 0));
    display.PressButton();
    Run();
    MoveTo(Cell(0, 0) + CSize(6, 0));
    const std::wstring log = SwatchesDS::TakeLog();
    EXPECT_NE(log.find(L"over a1 left"), log.npos);
    EXPECT_TRUE(log.ends_with(L"drop a2 right "));
    EXPECT_NE(display.GetPixel(left - CSize(2, 0)), marker);
}

TEST_F(PaletteGridExTest, NothingIsPaintedWithInvalidSizes) {
    SwatchesDS::cellSize = {-1, -1};
    Show();
    // Press() also waits for the delayed click, so the empty log covers both events.
    Press(Place(Grid()).CenterPoint());
    EXPECT_EQ(SwatchesDS::TakeLog(), L"");
    EXPECT_EQ(SwatchesDS::Selected(), L"");
}

TEST_F(PaletteGridExTest, TheEyedropperOpensALargerCopy) {
    Show();
    const CRect strip = Place(Grid(L"bar", L"strip"));
    const auto copy = [] {
        return dynamic_cast<WPaletteGrid*>(
            Framework::Internal::WUIDriver().GetItemInstance(L"strip_dialog", L"strip_paletteGrid"));
    };
    // The same spot opens and closes the copy; the second round proves that it can be opened
    // again.
    for (int round = 0; round < 2; ++round) {
        Click({strip.right - 8, strip.CenterPoint().y});
        ASSERT_TRUE(copy());
        CRect grid;
        copy()->GetWindowRect(&grid);
        EXPECT_EQ(grid.Width(), 171);
        Click(grid.TopLeft() + CSize(9 + 4 * 17, 9 + 17));
        // The copy has ten columns although the strip does not wrap, so column 4 of the second
        // line is 10 + 4 = 14.
        EXPECT_EQ(SwatchesDS::TakeLog(), L"a14:1100 ");
        Click({strip.right - 8, strip.CenterPoint().y});
        EXPECT_FALSE(copy());
        Run(2000);
        SwatchesDS::TakeLog();
    }
    SwatchesDS::Fill({90});
    Run();
    Click({strip.right - 8, strip.CenterPoint().y});
    // The copy is open while the source grows from 9 to 11 lines, so it has to resize: 11 * 17 + 1
    // = 188.
    SwatchesDS::Fill({101});
    Run();
    ASSERT_TRUE(copy());
    CRect grid;
    copy()->GetClientRect(&grid);
    EXPECT_EQ(grid.Size(), CSize(171, 188)) << "the new lines fit without a scroll bar";
    Click({strip.right - 8, strip.CenterPoint().y});

    SwatchesDS::Fill({205});  // more than fit without a scroll bar
    Run(2000);
    Click({strip.right - 8, strip.CenterPoint().y});
    ASSERT_TRUE(copy());
    copy()->GetWindowRect(&grid);
    EXPECT_EQ(grid.Width(), 171 + GetSystemMetrics(SM_CXVSCROLL)) << "there are still ten swatches in a line";
    // The copy has been opened several times by now, and its definitions must not pile up in the
    // tree.
    EXPECT_EQ(Application().GetRootNode().GetNodes(L"//itemData[@guid='strip_paletteGrid']").Count(), 1u);
    EXPECT_EQ(Application().GetRootNode().GetNodes(L"//dialog[@guid='strip_dialog']").Count(), 1u);
    EXPECT_FALSE(Application().GetRootNode().DoesNodeExist(L"//item[@guidRef='strip_eyedroper']"))
        << "this program has no such item";
}

TEST_F(PaletteGridExTest, SwatchesHaveTooltips) {
    Show();
    SwatchesDS::items.GetNode(L"container/itemData[@guid='a1']").Attribute(L"@tooltip").SetString(L"Sky");
    const struct {
        int column;
        bool hasTip;
    } cases[] = {{0, false}, {1, true}, {2, false}};
    // Column 2 comes last to show that the tip of a1 closes when the pointer moves on to a swatch
    // without one.
    for (const auto& [column, hasTip] : cases) {
        MoveTo(Cell(column, 0));
        Run(2000);
        EXPECT_EQ(uiMgr.IsFrameOpen(PaletteHelpers::swatchTip, manager.GetDataContext()), hasTip) << column;
    }
}

TEST_F(PaletteGridExTest, PalettesMayBeDestroyedByTheirEvents) {
    Show();
    // The predicate tells whether the grid still exists; Cell supplies the points to press and
    // drag.
    CloseInEvents(
        {L"select", L"click", L"drag", L"over", L"drop"}, [] { return Grid() != nullptr; }, Cell);
}
