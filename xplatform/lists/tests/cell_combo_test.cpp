// Grids of cells, alone and in the pop-up of a cell combo.

#include "binding/List.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/PlatformCreators.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/kernel/text.h"
#include "xplatform/lists/CellCombo.h"
#include "xplatform/lists/GridPicker.h"

namespace {

using Framework::UI::Experimental::WCellCombo;
using Framework::UI::Experimental::WGridPicker;

// Provides the cells, and records which are selected.
class CellsDS : public DataSource<CellsDS> {
public:
    // The static helpers reach the newest instance through `live`. An older instance that is
    // destroyed later must leave the pointer alone, which is why the destructor compares first.
    CellsDS() { live = this; }
    ~CellsDS() { live = live == this ? nullptr : live; }
    // These names are the paths that the bindings in the XML of the fixture use.
    void FillDataSourceMap() {
        RegisterProperty<&CellsDS::GetItems>(L"Items");
        RegisterReadWriteProperty<&CellsDS::GetCurrent, &CellsDS::SetCurrent>(L"Current");
        RegisterProperty<&CellsDS::GetGrid>(L"Grid");
        RegisterProperty<&CellsDS::GetAmbiguous>(L"Ambiguous");
        RegisterMethod<&CellsDS::OnApply>(L"OnApply");
        RegisterMethod<&CellsDS::OnOther>(L"OnOther");
    }
    // The text of each item is its number, so the log shows which cell was picked. Item 2 gets no
    // text and serves as the cell that cannot be selected. Before a data source exists there is
    // nobody to notify.
    static void SetCount(int count) {
        items = WCmnUI_List();
        for (int i = 0; i < count; ++i)
            items.AddItem(i == 2 ? L"" : TmsStringT<wchar_t>::Format(L"%d", i).c_str());
        if (live) live->UpdateListeners(L"Items");
    }
    WCmnUI_List GetItems() { return items; }
    CSize GetGrid() { return grid; }
    int GetAmbiguous() { return ambiguous; }
    WCmnUI_ListItem GetCurrent() { return current; }
    // Logs "=" and the item's text, so every write by the binding leaves a trace, even if the item
    // is the same as before.
    void SetCurrent(const WCmnUI_ListItem& item) {
        current = item;
        log += L"=" + item.GetString();
        UpdateListeners(L"Current");
    }
    void OnApply() {
        log += L" apply";
        // The function is taken out before it is called, so it runs once only, and it may destroy
        // the frame that is just reporting the selection.
        if (onApply) std::exchange(onApply, nullptr)();
    }
    void OnOther() { log += L" other"; }
    // Also empties the log, so each check covers only what happened since the previous one. The
    // entries are joined in order: "=5 apply" means that item 5 was written first and the handler
    // called afterwards.
    static std::wstring TakeLog() { return std::exchange(log, TmsStringT<wchar_t>()).c_str(); }

    // The values are static, so tests can set them before a dialog creates the data source, and
    // they outlast it.
    static inline CellsDS* live = nullptr;
    static inline WCmnUI_List items;
    static inline WCmnUI_ListItem current;
    static inline CSize grid{4, 2};
    static inline int ambiguous = 0;
    static inline TmsStringT<wchar_t> log;
    static inline std::function<void()> onApply;
};
const DataSourceFactory<CellsDS> cellsFactory(L"frame");

// `When` is inserted inside the binding of the current item, directly after its type, so a combo
// can ask for a delayed update. The pieces have no L prefix; joined with the wide text in Load
// they become wide as well.
#define CELLS_WRITTEN(When)                                                   \
    " items='*Bind(DataSource=CellsDS;Path=Items)' "                          \
    "currentItem='*Bind(DataSource=CellsDS;Path=Current;BindType=TwoWay" When \
    ")'"                                                                      \
    " gridSize='*Bind(DataSource=CellsDS;Path=Grid)' "
#define CELLS CELLS_WRITTEN("")

// Loads one set of definitions for all tests: the dialog "window" has the grid and a bar with the
// combo, "second" has the combo alone, and "third" has the combos with delayed bindings and the
// one sized to its picture. The pop-up and the panel repeat the combo with the same GUID.
class Cells : public FramesTest {
protected:
    Cells() {
        auto& create = Framework::UI::Experimental::GetPlatformElementCreators().listBoxControl;
        if (!create) create = &Framework::UI::ElementCreation::CreatePlatformListBoxControl;
        // The static values survive from one test to the next, so those that most tests change are
        // reset here, before the definitions are loaded.
        CellsDS::grid = CSize(4, 2);
        CellsDS::current = WCmnUI_ListItem();
        CellsDS::TakeLog();
        CellsDS::SetCount(8);
        Load(
            L"<items><controlResources><toolbar locked='0' hidden='0'/><menu locked='0' "
            L"hidden='0'/></controlResources>"
            "<itemData guid='grid' type='gridPickerEx'" CELLS
            "onItemSelected='*Bind(DataSource=CellsDS;Path=OnApply)'/>"
            "<itemData guid='combo' type='cellComboEx' cellSize='(20,12)' otherBtnText='More'" CELLS
            "showAmbiguous='*Bind(DataSource=CellsDS;Path=Ambiguous)' "
            "onApply='*Bind(DataSource=CellsDS;Path=OnApply)' "
            "onInvokeOtherBtn='*Bind(DataSource=CellsDS;Path=OnOther)'/>"
            "<itemData guid='left' type='cellComboEx' cellSize='(20,12)'" CELLS_WRITTEN(
                ";UpdateType=OnLostFocus") "/>"
            "<itemData guid='committed' type='cellComboEx' cellSize='(20,12)'" CELLS_WRITTEN(
                ";UpdateType=OnCommit") "/>"
            "<itemData guid='whole' type='cellComboEx' cellSize='(16,16)' "
            "autoSizeToDisplayFullBitmap='1'" CELLS "/>"
            "</items><commandBars><commandBarData guid='bar'><toolbar><item "
            "guidRef='combo'/></toolbar></commandBarData></commandBars>"
            "<dialogs><dialog guid='window' modeless='true'><container guid='content'><toolbar guidRef='bar' "
            "dock='top'/>"
            "<item guidRef='grid' dock='left'/></container></dialog>"
            "<dialog guid='second' modeless='true'><container guid='inner'><item guidRef='combo' "
            "dock='top'/></container></dialog>"
            "<dialog guid='third' modeless='true'><container guid='rows'><item guidRef='left' dock='top'/>"
            "<item guidRef='committed' dock='top'/><item guidRef='whole' dock='top'/></container></dialog>"
            "<dialog guid='popup' popUp='true'><container guid='inside'><item guidRef='combo' "
            "dock='top'/></container></dialog></dialogs>"
            "<dockers><dockerData guid='panel' caption='Panel'><item guidRef='combo' "
            "dock='top'/></dockerData></dockers>"
            "<frame><container guid='Framework_MainFrame-layout'><dockHost guid='panels' "
            "orientation='horizontal' categories='host+view+docker' dock='fill'/></container></frame>");
    }
    void Show(const wchar_t* dialog) {
        uiMgr.ShowDialog(dialog, manager.GetDataContext());
        Run();
    }
    // Gives null if the item does not exist or has another type. Tests use this to see that a
    // pop-up has closed.
    template <class Item>
    static Item* Find(const wchar_t* container, const wchar_t* item) {
        return dynamic_cast<Item*>(Framework::Internal::WUIDriver().GetItemInstance(container, item));
    }
    // Returns the place on the screen, as clicks need it. Without an item or element the result is
    // an empty rectangle, so a missing grid fails the check of its width.
    static CRect Place(_ICmnUI_UIItem* item) {
        auto* const control = dynamic_cast<Framework::UI::Experimental::WItemBase*>(item);
        auto* const element = control ? control->GetPlatformElement() : nullptr;
        return element ? element->ClientToScreen(element->GetRect()) : CRect();
    }
    // Returns a point inside a cell. `cell`: the size of a picture, without its margins and the line between
    // cells.
    static CPoint Cell(const CRect& grid, int column, int row, CSize cell) {
        // From one cell to the next it is the picture plus 6 for the margins and 1 for the line.
        // For pictures of 20 x 12, column 1 and row 1 give left + 27 + 10 and top + 19 + 6. The
        // sizes are not scaled, so this holds for 96 DPI only.
        return {grid.left + column * (cell.cx + 7) + cell.cx / 2,
                grid.top + row * (cell.cy + 7) + cell.cy / 2};
    }

    // The names of the pop-up and its grid are the combo's GUID with a suffix. The result is null
    // while the grid is closed.
    WGridPicker* Picker() { return Find<WGridPicker>(L"combo_dialog", L"combo_gridPickerEx"); }

    HeadlessDisplay& user = HeadlessDisplay::Get();
};

}  // namespace

TEST_F(Cells, APickerSelectsCellsByClicksAndKeys) {
    Show(L"window");
    WGridPicker* const picker = Find<WGridPicker>(L"window", L"grid");
    ASSERT_TRUE(picker);
    const CRect grid = Place(picker);
    // Four columns of 16 + 6 + 1 are 92, and 6 more belong to the border.
    EXPECT_EQ(grid.Width(), 98);
    // With four columns, column 1 of row 1 is item 1 * 4 + 1 = 5.
    Click(Cell(grid, 1, 1, {16, 16}));
    EXPECT_EQ(CellsDS::TakeLog(), L"=5 apply");
    Click(Cell(grid, 2, 0, {16, 16}));
    EXPECT_EQ(CellsDS::TakeLog(), L"") << "a cell without text and picture cannot be selected";
    // The step leads to item 4 only if the mark is still on item 5, so this also shows that the
    // click on the empty cell did not move it.
    user.Key(VK_LEFT);
    user.Key(VK_RETURN);
    Run();
    EXPECT_EQ(CellsDS::TakeLog(), L"=4 apply");
}

TEST_F(Cells, AComboOpensItsGridInBarsDialogsPanelsAndPopups) {
    // The panel needs this frame, whose layout contains the dock host.
    WMainFrame* const main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                                   manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 800, 500, SWP_NOZORDER | SWP_SHOWWINDOW);
    WBasePopupDialogOwner owner;
    owner.uiManager = &uiMgr;
    owner.launchSiteRect = CRect(400, 300, 450, 320);
    const struct {
        const wchar_t* container;
        std::function<void()> show;
    } places[] = {
        {L"bar", [&] { Show(L"window"); }},
        {L"second", [&] { Show(L"second"); }},
        {L"panel", [&] { uiMgr.ShowDocker(L"panel", manager.GetDataContext(), false, nullptr); }},
        {L"popup", [&] { uiMgr.ShowPopupDialog(L"popup", &owner, true, false); }},
    };
    for (const auto& [container, show] : places) {
        SCOPED_TRACE(TmsPlatform::ToUtf8(container));
        show();
        Run();
        WCellCombo* const combo = Find<WCellCombo>(container, L"combo");
        ASSERT_TRUE(combo);
        const CRect face = Place(combo);
        // The click comes first. The keys are sent without choosing a target, so the later
        // openings work only if the combo has the focus again after its pop-up has closed.
        const std::function<void()> openings[] = {
            [&] { Click(face.CenterPoint()); }, [&] { user.Key(VK_F4), Run(); },
            [&] { user.Key(VK_DOWN), Run(); }, [&] { user.Key(VK_SPACE), Run(); }};
        for (const auto& open : openings) {
            open();
            const CRect grid = Place(Picker());
            // Four cells of 20 + 6, one line for each of the four columns, and 6 for the border.
            EXPECT_EQ(grid.Width(), 4 * 26 + 10);
            Click(Cell(grid, 1, 1, {20, 12}));
            EXPECT_EQ(CellsDS::TakeLog(), L"=5 apply");
            EXPECT_FALSE(Picker());
            // The grid opens with the mark on item 5, which was just selected, so one step to the
            // left gives item 4.
            open();
            user.Key(VK_LEFT);
            user.Key(VK_RETURN);
            Run();
            EXPECT_EQ(CellsDS::TakeLog(), L"=4 apply");
            open();
            // Escape must not write anything. A stray entry would show up in the next "=5 apply"
            // check or, after the last opening, in the check below the loop.
            user.Key(VK_ESCAPE);
            Run();
            EXPECT_FALSE(Picker());
        }
        EXPECT_EQ(CellsDS::TakeLog(), L"");
        EXPECT_TRUE(Find<WCellCombo>(container, L"combo")) << "the combo still exists";
        uiMgr.CloseAllPopups();
        Run();
    }
    // The combo was opened many times and in four containers, yet the definitions of its grid,
    // button and dialog must exist once each.
    for (const wchar_t* const path :
         {L"items/itemData[@guid='combo_gridPickerEx']", L"items/itemData[@guid='combo_button']",
          L"dialogs/dialog[@guid='combo_dialog']"})
        EXPECT_EQ(Application().GetRootNode().GetNodes(path).Count(), 1u) << TmsPlatform::ToUtf8(path);
}

TEST_F(Cells, TheGridIsAsLargeAsItsItemsNeed) {
    const std::vector<DisplayMonitor> before = user.GetMonitors();
    const CRect screen(0, 0, 1920, 1080);
    const struct {
        CSize grid;
        // `columns` and `rows` are the expected visible size. Five items in a 4 x 4 grid fill one
        // row; that row is shown, and the fifth item is reached by scrolling, as 5 > 4 * 1. An
        // empty list still takes the space of one cell.
        int count, columns, rows;
    } cases[] = {{{4, 4}, 5, 4, 1}, {{1, 8}, 3, 1, 3}, {{4, 2}, 8, 4, 2}, {{3, 3}, 0, 1, 1}};
    for (const int dpi : {96, 144, 192}) {
        user.SetMonitors({{screen, screen, dpi, true, L"only"}});
        for (const auto& [size, count, columns, rows] : cases) {
            SCOPED_TRACE(testing::Message() << dpi << " DPI, " << count << " items");
            CellsDS::grid = size;
            // Otherwise the item picked in the previous case would still be the current one.
            CellsDS::current = WCmnUI_ListItem();
            CellsDS::SetCount(count);
            Show(L"second");
            Click(Place(Find<WCellCombo>(L"second", L"combo")).CenterPoint());
            ASSERT_TRUE(Picker());
            const CRect grid = Place(Picker());
            const bool scrolls = count > columns * rows;
            // Only the cells grow with the DPI, not the lines and the border. Four columns need 4
            // * 26 + 4 + 6 = 114 pixels at 96 DPI and 4 * 39 + 4 + 6 = 166 at 144. A single column
            // has no line.
            EXPECT_EQ(grid.Width(), columns * (26 * dpi / 96) + (columns > 1 ? columns : 0) + 6);
            EXPECT_EQ(grid.Height(), rows * (18 * dpi / 96) + (rows > 1 ? rows : 0) + 6);
            const HWND list = Picker()->GetPlatformElement()->GetHandle().GetWindow();
            EXPECT_EQ((GetWindowLongPtrW(list, GWL_STYLE) & WS_VSCROLL) != 0, scrolls);
            if (count) {
                // Clicks the last column of the first row, which is item 3 or item 0 in these
                // cases and so not the empty item 2. The offsets 13 and 9 are half a cell at 96
                // DPI and still lie inside the larger cells.
                Click({grid.left + (columns - 1) * (26 * dpi / 96 + 1) + 13, grid.top + 9});
                EXPECT_EQ(CellsDS::TakeLog(), L"=" + std::to_wstring(columns - 1) + L" apply");
            }
            // The next case needs a combo and a grid that are created anew with its own size and
            // DPI.
            uiMgr.CloseAllFrames();
        }
    }
    user.SetMonitors(before);
}

TEST_F(Cells, TheGridOpensAtTheCurrentCell) {
    CellsDS::SetCount(40);
    // Item 37 is in column 1 of the last of ten rows, and only two rows are visible at a time.
    CellsDS::current = CellsDS::items.GetAtIndex(37);
    Show(L"second");
    Click(Place(Find<WCellCombo>(L"second", L"combo")).CenterPoint());
    ASSERT_TRUE(Picker());
    const CRect grid = Place(Picker());
    // Aims at the bottom visible row. If the grid had opened at its top, the same click would pick
    // item 5.
    Click({Cell(grid, 1, 1, {20, 12}).x, grid.bottom - 8});
    EXPECT_EQ(CellsDS::TakeLog(), L"=37 apply");
}

TEST_F(Cells, TheMarkStaysOnItsCellWhenOthersAreAddedOrRemoved) {
    const WCmnUI_List former = CellsDS::items;
    CellsDS::current = former.GetAtIndex(4);
    WCmnUI_List longer, shorter;
    longer.AddItem(L"new");
    for (int i = 0; i < 8; ++i) {
        // The lists reuse the former items, so an item can be recognized at its new place: one
        // further on in `longer`, three further up in `shorter`.
        longer.AddItem(former.GetAtIndex(i));
        if (i >= 3) shorter.AddItem(former.GetAtIndex(i));
    }
    Show(L"second");
    const std::pair<const WCmnUI_List&, std::wstring> cases[] = {{longer, L"=5 apply"},
                                                                 {shorter, L"=6 apply"}};
    for (const auto& [next, picked] : cases) {
        Click(Place(Find<WCellCombo>(L"second", L"combo")).CenterPoint());
        // Moves the mark from 4 to 5 in the first round and from 5 to 6 in the second. After the
        // change, place 5 of `longer` holds item 4, so a mark that kept its place instead of its
        // item would give "=4".
        user.Key(VK_RIGHT);
        Run();
        CellsDS::items = next;
        CellsDS::live->UpdateListeners(L"Items");
        Run();
        user.Key(VK_RETURN);
        Run();
        EXPECT_EQ(CellsDS::TakeLog(), picked);
    }
}

TEST_F(Cells, AComboMayBeDestroyedWhileItsGridIsOpen) {
    for (const bool fromInside : {false, true}) {
        Show(L"second");
        Click(Place(Find<WCellCombo>(L"second", L"combo")).CenterPoint());
        ASSERT_TRUE(Picker());
        // Taken while the grid exists, because in the first round the click comes after everything
        // has been destroyed.
        const CPoint cell = Cell(Place(Picker()), 1, 0, {20, 12});
        const auto destroy = [&] { uiMgr.DestroyFrame(L"second", manager.GetDataContext()); };
        // From inside, the frame is destroyed by the handler during the click, after the selection
        // was written, so both entries are in the log. Otherwise it is gone before the click,
        // which then must not reach a cell.
        if (fromInside)
            CellsDS::onApply = destroy;
        else
            destroy();
        Click(cell);
        EXPECT_EQ(CellsDS::TakeLog(), fromInside ? L"=1 apply" : L"");
        EXPECT_FALSE(Picker());
    }
}

// The pop-up closes as soon as a cell is selected. So the selection must be written to the source at once,
// even if the binding has a delay.
TEST_F(Cells, ASelectedCellIsWrittenEvenIfTheBindingHasADelay) {
    Show(L"third");
    for (const Str combo : {L"left", L"committed"}) {
        Click(Place(Find<WCellCombo>(L"third", combo.c_str())).CenterPoint());
        auto* const picker =
            Find<WGridPicker>((combo + L"_dialog").c_str(), (combo + L"_gridPickerEx").c_str());
        Click(Cell(Place(picker), 1, 1, {20, 12}));
        // These combos have no `onApply`, so the log holds the write alone. The second combo
        // starts with item 5 as the current one, but the write is still expected.
        EXPECT_EQ(CellsDS::TakeLog(), L"=5") << TmsPlatform::ToUtf8(combo.c_str());
    }
}

TEST_F(Cells, AButtonCanBeShownBelowTheGrid) {
    Show(L"second");
    Click(Place(Find<WCellCombo>(L"second", L"combo")).CenterPoint());
    CRect button;
    ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"combo_dialog", L"combo_button", button));
    Click(button.CenterPoint());
    // There is no "=" entry, as the button closes the pop-up without selecting a cell.
    EXPECT_EQ(CellsDS::TakeLog(), L" other");
    EXPECT_FALSE(Picker());
}

TEST_F(Cells, ImagesAreShownInTheCellsAndOnTheCombo) {
    // These items have a picture but no text, which is enough for a cell to be selectable.
    CellsDS::items = WCmnUI_List();
    const COLORREF colors[] = {RGB(200, 0, 0), RGB(0, 160, 0), RGB(0, 0, 200)};
    for (const COLORREF color : colors) {
        WCmnUI_ListItem item;
        CDC* const dc = item.BeginPaint(CSize(16, 16), true);
        ASSERT_TRUE(dc);
        dc->FillSolidRect(0, 0, 16, 16, color);
        item.EndPaint(dc);
        CellsDS::items.AddItem(item);
    }
    Show(L"second");
    const CRect face = Place(Find<WCellCombo>(L"second", L"combo"));
    Click(face.CenterPoint());
    const CRect grid = Place(Picker());
    // SkColor and COLORREF store red and blue in opposite order, so the pixel is converted before
    // it is compared.
    const auto colorAt = [&](CPoint point) {
        const SkColor pixel = user.GetPixel(point);
        return RGB(SkColorGetR(pixel), SkColorGetG(pixel), SkColorGetB(pixel));
    };
    for (int i = 0; i < 3; ++i) EXPECT_EQ(colorAt(Cell(grid, i, 0, {20, 12})), colors[i]) << i;
    Click(Cell(grid, 1, 0, {20, 12}));
    // The middle of the face without its rightmost 20 pixels: for a face 60 wide, this is left +
    // 20.
    const CPoint picture(face.left + (face.Width() - 20) / 2, face.CenterPoint().y);
    EXPECT_EQ(colorAt(picture), colors[1]);
    // The 0 comes last, which checks that the picture returns and also restores the static value,
    // as the fixture does not reset it.
    for (const int ambiguous : {1, 0}) {
        CellsDS::ambiguous = ambiguous;
        CellsDS::live->UpdateListeners(L"Ambiguous");
        Run();
        EXPECT_EQ(colorAt(picture) == colors[1], !ambiguous)
            << "no picture is shown if the objects have different values";
    }

    Show(L"third");
    const CRect whole = Place(Find<WCellCombo>(L"third", L"whole"));
    // Counts the pixels in the colour of the selected item. Exactly 256 means that the picture of
    // 16 x 16 is neither cut off nor enlarged.
    int shown = 0;
    for (int y = whole.top; y < whole.bottom; ++y)
        for (int x = whole.left; x < whole.right; ++x) shown += colorAt({x, y}) == colors[1];
    EXPECT_EQ(shown, 16 * 16) << "the combo is as large as its picture";
}
