// The element "paletteGrid": clicks, drags, scrolling with its buttons, and the larger copy that it opens.

#include "controls/grids/PaletteGrid.h"
#include "core/DragDrop.h"
#include "xplatform/grids/tests/swatches.h"

namespace {

// Shows three palettes with the same swatches in one window: `grid` with several lines, `strip`
// with one line and scroll buttons, and `withMenu` with one line and a menu button. A test that
// needs other data from the start sets it before Show.
class PaletteTest : public SwatchesTest {
protected:
    void Show() {
        // A swatch takes 17 pixels, and one more closes the last line. Four lines need 4 * 17 + 1
        // = 69 and one line needs 18, as in rowDefs. The width of 200 holds (200 - 1) / 17 = 11
        // columns.
        Load(
            L"<items><controlResources><toolbar locked='0' hidden='0'/><menu locked='0' hidden='0'/>"
            "</controlResources>"
            "<itemData guid='grid' type='paletteGrid' " SWATCHES
            "/><itemData guid='strip' type='paletteGrid' maxRows='1' " SWATCHES
            "/><itemData guid='withMenu' type='paletteGrid' maxRows='1' wrap='0' menuFlyoutBarRef='more' "
            "onEyeDrop=" BIND_SWATCHES_NOW("OnEyeDrop") SWATCHES
            "/><itemData guid='entry' type='button' caption='Entry'/></items><commandBars>"
            "<commandBarData guid='more' type='menu'><menu><item guidRef='entry'/></menu></commandBarData>"
            "</commandBars><dialogs>"
            "<dialog guid='window' modeless='true'><container guid='content'>"
            "<gridContainer guid='cells' dock='fill' colDefs='200' rowDefs='69,18,18'>"
            "<item guidRef='grid' dock='fill' Grid.Column='0' Grid.Row='0'/>"
            "<item guidRef='strip' dock='fill' Grid.Column='0' Grid.Row='1'/>"
            "<item guidRef='withMenu' dock='fill' Grid.Column='0' Grid.Row='2'/>"
            "</gridContainer></container></dialog></dialogs>");
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
    }
    // Returns null if the item does not exist, for example after its window was closed. Place then
    // gives an empty rectangle.
    static WPaletteGrid* Grid(const wchar_t* item = L"grid", const wchar_t* container = L"window") {
        return dynamic_cast<WPaletteGrid*>(Framework::Internal::WUIDriver().GetItemInstance(container, item));
    }
    static CRect Place(WPaletteGrid* grid) {
        CRect rect;
        if (grid) grid->GetWindowRect(&rect);
        return rect;
    }
    // Gives the center of a cell in screen coordinates: column 1 covers 17 to 34, and its center
    // is 9 + 17 = 26.
    static CPoint Cell(int column, int row) {
        return Place(Grid()).TopLeft() + CSize(9 + column * 17, 9 + row * 17);
    }
};

}  // namespace

TEST_F(PaletteTest, EveryClickIsReportedWithItsButtonAndItsSwatch) {
    Show();
    EXPECT_EQ(Place(Grid()).Size(), CSize(200, 69));
    Click(Cell(10, 1));
    // The wait lets the second entry of a single click arrive. After a double click, another entry
    // comes in its place, as the check for a0 shows.
    Run(2000);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"a21:1100 a21:2100 ") << "the palette has eleven columns";
    display.Click(Cell(2, 3), 2);
    Run(2000);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"b2:1200 b2:2200 ");
    display.DoubleClick(Cell(0, 0));
    Run(2000);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"a0:1100 a0:4100 ");
    display.MovePointer(Cell(1, 0));
    display.PressButton();
    // Holding the button this long gives one entry of its own, and the release then adds no click.
    Run(2000);
    display.ReleaseButton();
    Run();
    EXPECT_EQ(SwatchesDS::TakeLog(), L"a1:8100 ");
    Click(Cell(5, 2));
    EXPECT_EQ(SwatchesDS::TakeLog(), L"") << "there is no swatch";
    Click(Cell(1, 0));
    Run(2000);
    SwatchesDS::TakeLog();
    display.MovePointer(Place(Grid()).BottomRight() + CSize(5, 30));
    display.PressButton();
    MoveTo(Cell(1, 0));
    display.ReleaseButton();
    Run(2000);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"") << "the button was pressed outside the palette";
}

TEST_F(PaletteTest, SelectedNeighborsShareOneOutline) {
    SwatchesDS::Select(L"<container><itemData guid='a12'/><itemData guid='a13'/></container>");
    Show();
    const CPoint between = Cell(1, 1) + CSize(9, 0), above = Cell(1, 1) - CSize(0, 9);
    EXPECT_EQ(display.GetPixel(above), SK_ColorWHITE);
    EXPECT_EQ(display.GetPixel(above + CSize(0, 1)), SK_ColorBLACK);
    EXPECT_NE(display.GetPixel(between), SK_ColorWHITE);
    SwatchesDS::Select(L"<container/>");
    Run();
    EXPECT_NE(display.GetPixel(above), SK_ColorWHITE);
}

TEST_F(PaletteTest, DisabledSwatchesAreGray) {
    Show();
    // Red and blue are equal in a gray pixel, so their difference shows how colored it is. The
    // first check makes sure that the swatch has a color to lose.
    const auto tint = [&] {
        const SkColor pixel = display.GetPixel(Cell(0, 0));
        return std::abs(static_cast<int>(SkColorGetR(pixel)) - static_cast<int>(SkColorGetB(pixel)));
    };
    EXPECT_GT(tint(), 50);
    Grid()->EnableItem(0);
    Run();
    EXPECT_LT(tint(), 10);
}

TEST_F(PaletteTest, ABarMarksTheDropPosition) {
    Show();
    const SkColor marker = Glazier::SchemeColorAt(Glazier::Color_DropMarker).ToSkColor();
    const CPoint left = Cell(1, 0) - CSize(6, 0);
    // The handler runs during the drag and does not return before the drop. The steps are
    // therefore queued first, and they run while DoDragDrop is waiting.
    SwatchesDS::onDrag = [&] {
        display.QueueStep([&] { display.MovePointer(left); });
        display.QueueStep([&] { EXPECT_EQ(display.GetPixel(left - CSize(2, 0)), marker); });
        // Five pixels right of the center is in the right half of a2, so the drop is reported as
        // "a2 right".
        display.QueueStep([&] { display.MovePointer(Cell(2, 0) + CSize(5, 0)); });
        display.QueueStep([&] { display.ReleaseButton(); });
        Framework::DoDragDrop(TmsClip::MimeDataView({{L"test", {1}}}), false);
    };
    display.MovePointer(Cell(0, 0));
    display.PressButton();
    Run();
    MoveTo(Cell(0, 0) + CSize(6, 0));
    const std::wstring log = SwatchesDS::TakeLog();
    // Only the start and the end are compared, because the number of reports in between depends on
    // the moves.
    EXPECT_TRUE(log.starts_with(L"drag a0 over a1 left"));
    EXPECT_TRUE(log.ends_with(L"drop a2 right "));
    EXPECT_NE(display.GetPixel(left - CSize(2, 0)), marker);
    Click(Cell(3, 0));
    EXPECT_EQ(SwatchesDS::TakeLog(), L"a3:1100 ") << "the next press is a click again";
}

TEST_F(PaletteTest, ADragTakesThePressedSwatch) {
    Show();
    display.MovePointer(Cell(0, 3));
    display.PressButton();
    SwatchesDS::Fill({3, 8});  // moves b0 two lines up
    Run();
    // b0 is no longer under the pointer here. The drag must name the swatch that was pressed, not
    // look it up again.
    MoveTo(Cell(1, 3));
    EXPECT_EQ(SwatchesDS::TakeLog(), L"drag b0 ");
    display.ReleaseButton();
}

TEST_F(PaletteTest, AStripScrollsWithItsButtonsAndOpensFourLines) {
    Show();
    const CRect strip = Place(Grid(L"strip"));
    const auto at = [&](int x) { return CPoint(strip.left + x, strip.top + 9); };
    // Clicks the first visible swatch, just right of the scroll button, and returns the start of
    // its entry, such as "a0:". The wait keeps the next click from joining this one to a double
    // click.
    const auto first = [&] {
        Click(at(17 + 9));
        Run(2000);
        return SwatchesDS::TakeLog().substr(0, 3);
    };
    EXPECT_EQ(first(), L"a0:");
    Click(at(200 - 17 - 9));
    EXPECT_EQ(first(), L"a8:") << "(200 - 3 * 17 - 1) / 17 = 8 in a line";
    Click(at(9));
    EXPECT_EQ(first(), L"a0:");

    const auto copy = [] { return Grid(L"strip_popup_horizontal", L"strip_popup_horizontal_dialog"); };
    // The second round checks that the copy can be opened again after the same button has closed
    // it.
    for (int round = 0; round < 2; ++round) {
        Click(at(200 - 9));
        ASSERT_TRUE(copy());
        EXPECT_EQ(Place(copy()).Size(), CSize(200, 69));
        Click(at(200 - 9));
        EXPECT_FALSE(copy());
    }
}

TEST_F(PaletteTest, ADoubleClickHitsTheSameSwatch) {
    Show();
    // The swatches start at 18 + 17 = 35, so a7 covers 154 to 171 and the point at 160 hits it.
    const CPoint halfVisible = Place(Grid(L"withMenu")).TopLeft() + CSize(160, 9);
    Click(halfVisible);
    // The new selection could make the palette scroll between the two clicks. The second click
    // must still reach a7.
    SwatchesDS::Select(L"<container><itemData guid='a7'/></container>");
    Run();
    Click(halfVisible);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"a7:1100 a7:4100 ");
    Click(Cell(0, 0));
    // Without swatches in a, b0 takes the first cell. The second press then counts as a new click
    // on b0, and the click on a0 is completed first.
    SwatchesDS::Fill({0, 8});
    Run();
    Click(Cell(0, 0));
    EXPECT_EQ(SwatchesDS::TakeLog(), L"a0:1100 a0:2100 b0:1100 ") << "another swatch has moved there";
}

TEST_F(PaletteTest, ItsPreferredWidthIsSmallerThanItsWindow) {
    Show();
    EXPECT_LT(Grid()->GetLayoutProperties(CMNUI_DOCK_NONE).preferred.cx, 200);
}

TEST_F(PaletteTest, BadSizesDrawNothing) {
    // Set before Show, so the palette is laid out with these sizes from the start. The click must
    // find no swatch.
    SwatchesDS::cellSize = {-1, -1};
    Show();
    Click(Cell(0, 0));
    EXPECT_EQ(SwatchesDS::TakeLog(), L"");
}

TEST_F(PaletteTest, SwatchesHaveTooltips) {
    Show();
    // The data is changed after the palette is shown, so the tooltip has to be read when the
    // pointer moves. The third case checks that it disappears again on the next swatch.
    SwatchesDS::items.GetNode(L"container/itemData[@guid='a1']").Attribute(L"@tooltip").SetString(L"Sky");
    const struct {
        int column;
        const wchar_t* tip;
    } cases[] = {{0, L""}, {1, PaletteHelpers::swatchTip}, {2, L""}};
    for (const auto& [column, tip] : cases) {
        MoveTo(Cell(column, 0));
        Str shown;
        Grid()->GetToolTipGuid(shown);
        EXPECT_EQ(shown, tip);
    }
}

TEST_F(PaletteTest, PalettesMayBeDestroyedByTheirEvents) {
    Show();
    // For each of these events, the window is closed while the palette is still handling it. The
    // lambda tells whether the palette still exists.
    CloseInEvents(
        {L"click", L"drag", L"over", L"drop"}, [] { return Grid() != nullptr; }, Cell);
}

TEST_F(PaletteTest, OpensItsMenuAndReportsAnEyedropper) {
    Show();
    WPaletteGrid* const grid = Grid(L"withMenu");
    Click(Place(grid).TopLeft() + CSize(9, 9));
    CRect entry;
    EXPECT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"more", L"entry", entry));
    EXPECT_NEAR(entry.left, Place(grid).left, 10) << "the menu opens below its button";
    // A second click on the same button closes the menu.
    Click(Place(grid).TopLeft() + CSize(9, 9));
    EXPECT_FALSE(Framework::Internal::WUIDriver().GetItemInstance(L"more", L"entry"));

    constexpr UINT eyedropperDrop = 0x8202;
    auto data = std::make_shared<Framework::DropData>(TmsClip::DataPtr(), WXmlNode(), L"", 0);
    // The two buttons in front take 18 + 17 pixels, and the center of a2 lies 9 + 2 * 17 further,
    // at 78. These are client coordinates.
    const CPoint third(18 + 17 + 9 + 2 * 17, 9);
    EXPECT_EQ(
        grid->SendMessage(eyedropperDrop, reinterpret_cast<WPARAM>(&data), MAKELPARAM(third.x, third.y)), 1);
    EXPECT_EQ(SwatchesDS::TakeLog(), L"eye a2 ");
    EXPECT_EQ(data->effect, DWORD(DROPEFFECT_COPY));
}
