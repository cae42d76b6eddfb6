// The element "wrappingGrid": selecting, dragging and dropping its cells, and what is reported to the source.

#include <cstdlib>

#include "binding/IDataContext.h"
#include "controls/grids/WrappingGrid.h"
#include "core/DragDrop.h"
#include "platform/bindery/provider.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/ole/data.h"
#include "platform/tmsctl/application.h"
#include "platform/tmsctl/tooltips.h"
#include "tests/support/window.h"

namespace {

// The program's side of the bindings. Values are kept in `nodes` under the indices of the enum,
// and most writes and method calls also add a word to `log`, so that a test can compare a whole
// series of events, with its order, to one string.
class GridTestDS : public DataSource<GridTestDS> {
public:
    // The indices are shared by `nodes` and `names`, so the two lists must keep the same order.
    // Count is no property; it gives the size of `nodes`.
    enum { Items, Selection, Click, Double, Right, Over, Count };
    static constexpr const wchar_t* names[] = {L"Items",  L"Selection", L"Click",
                                               L"Double", L"Right",     L"Over"};

    GridTestDS() {
        auto* const list = new Framework::ImageListBase;
        for (const auto& [name, color] : {std::pair(L"red", SK_ColorRED), {L"blue", SK_ColorBLUE}}) {
            const auto bitmap = TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(
                Framework::ImageListBase::CreateNewBitmap());
            SkBitmap pixels;
            pixels.allocN32Pixels(24, 24);
            pixels.eraseColor(color);
            bitmap->SetBitmap(pixels);
            list->SetItem(name, bitmap.get());
        }
        images = Framework::ImageList(list);
    }
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&GridTestDS::Get<Items>, &GridTestDS::Set<Items>>(L"Items");
        RegisterReadWriteProperty<&GridTestDS::Get<Selection>, &GridTestDS::Set<Selection>>(L"Selection");
        RegisterReadWriteProperty<&GridTestDS::Get<Click>, &GridTestDS::Set<Click>>(L"Click");
        RegisterReadWriteProperty<&GridTestDS::Get<Double>, &GridTestDS::Set<Double>>(L"Double");
        RegisterReadWriteProperty<&GridTestDS::Get<Right>, &GridTestDS::Set<Right>>(L"Right");
        RegisterReadWriteProperty<&GridTestDS::Get<Over>, &GridTestDS::Set<Over>>(L"Over");
        // DropOver and Drop share a getter that yields nothing, because here the grid is the one
        // who writes: one setter answers whether a drop is welcome, the other records the drop
        // itself.
        RegisterReadWriteProperty<&GridTestDS::GetDrop, &GridTestDS::SetOver>(L"DropOver");
        RegisterReadWriteProperty<&GridTestDS::GetDrop, &GridTestDS::SetDrop>(L"Drop");
        RegisterProperty<&GridTestDS::GetImages>(L"Images");
        RegisterProperty<&GridTestDS::GetSplit>(L"Split");
        RegisterMethod<&GridTestDS::OnDrag>(L"OnDrag");
        RegisterMethod<&GridTestDS::OnDelete>(L"OnDelete");
    }
    template <int i>
    WXmlNode Get() {
        return nodes[i];
    }
    // Stores the node before anything else happens, so that `onSelect` and the listeners already
    // find the new value.
    template <int i>
    void Set(const WXmlNode& node) {
        nodes[i] = node;
        // Selection and Over stay out of the log; tests read them from `nodes`. A click on the
        // cell a adds "Click:a ".
        if (i != Selection && i != Over) log += names[i] + (L":" + GuidsIn(node)) + L" ";
        // The handler is taken out before it is called, so it runs once even if it causes another
        // selection.
        if (i == Selection && onSelect) std::exchange(onSelect, nullptr)();
        UpdateListeners(names[i]);
    }
    Framework::ImageList GetImages() { return images; }
    int GetSplit() { return isSplit; }
    Framework::DropDataPtr GetDrop() { return {}; }
    // The answer goes back through the object that was passed in: the effect set here is what
    // OnDataOver returns to the caller. The object is kept so that a test can look at the target
    // and the position.
    void SetOver(const Framework::DropDataPtr& drop) { drop->effect = DROPEFFECT_COPY, over = drop; }
    void SetDrop(const Framework::DropDataPtr& drop) {
        log += L"drop:" + GuidsIn(drop->target) + L"," + drop->position.ToStdString() + L" ";
    }
    void OnDrag() {
        // The word is written before the handler runs, because a handler may carry out the whole
        // drag. This way "drag" comes before "drop" in the log.
        log += L"drag ";
        if (onDrag) onDrag();
    }
    void OnDelete() { log += L"delete "; }

    void Load(const Str& xml) {
        // Earlier documents stay in the vector, so a node taken from one of them, such as the
        // selection, still has its document after the next Load.
        docs.emplace_back().LoadFromString(xml);
        // This bypasses Set, so loading leaves no "Items:" in the log, but the listeners must then
        // be told separately.
        nodes[Items] = docs.back().GetRootNode();
        UpdateListeners(L"Items");
    }
    std::wstring Selected() { return GuidsIn(nodes[Selection]); }
    // Empties the log as well, so the next check sees only what has happened since.
    std::wstring TakeLog() { return std::exchange(log, {}); }

    std::vector<WXmlDoc> docs;
    WXmlNode nodes[Count];
    Framework::ImageList images;
    Framework::DropDataPtr over;
    std::wstring log;
    std::function<void()> onDrag, onSelect;
    int isSplit = 1;
};
DataSourceFactory<GridTestDS> gridSourceFactory(L"frame");

// GRID_BOUND(L"items", L"Items") gives the attribute
// items="*Bind(DataSource=GridTestDS;Path=Items;...)". The space in front separates it from the
// attribute before it.
#define GRID_BOUND(name, path) \
    L" " name L"=\"*Bind(DataSource=GridTestDS;Path=" path L";BindType=TwoWay;UpdateType=Immediate)\""

// clang-format off
constexpr const wchar_t* gridItem = L"<itemData guid='grid' type='wrappingGrid' %s"
    GRID_BOUND(L"items", L"Items") GRID_BOUND(L"selectedItems", L"Selection") GRID_BOUND(L"onLeftClick", L"Click")
    GRID_BOUND(L"onDoubleClick", L"Double") GRID_BOUND(L"onRightClick", L"Right") GRID_BOUND(L"onMouseOver", L"Over")
    GRID_BOUND(L"onDragOver", L"DropOver") GRID_BOUND(L"onDrop", L"Drop") GRID_BOUND(L"onBeginDrag", L"OnDrag")
    GRID_BOUND(L"onDeleteItem", L"OnDelete") GRID_BOUND(L"imageList", L"Images") L"/><itemData guid='field' type='editBox'/>";
// clang-format on

class WrappingGridTest : public WindowTest {
protected:
    // The attributes take the place of %s in `gridItem`, so a derived fixture can vary the grid
    // while the bindings remain the same.
    explicit WrappingGridTest(const wchar_t* attributes = L"minRows='3'")
        : WindowTest(Str::Format(gridItem, attributes).c_str(),
                     L"<commandBarData guid='bar' type='toolbar'><toolbar/></commandBarData>") {
        WXmlDoc more;
        more.LoadFromString(
            L"<dialog guid='grids' modeless='true'><container guid='grids-content'>"
            L"<item guidRef='grid' dock='top'/><item guidRef='field' dock='top'/>"
            L"</container></dialog>");
        // The dialog has to be in the configuration before ShowDialog, which receives nothing but
        // its guid.
        manager.GetFrameWorkMgrPriv()
            ->GetAppUIConfig()
            .GetDoc()
            .GetRootNode()
            .GetNode(L"dialogs")
            .Graft(more.GetRootNode());
        // Two sections of 5 and 17 cells. Without splitting, the second one begins in a new row,
        // so a is at (0, 0), f at (0, 1) and k at (5, 1).
        Fill({L"abcde", L"fghijklmnopqrstuvw"});
        uiMgr.ShowDialog(L"grids", manager.GetDataContext());
        Run();
    }
    // A test may leave another scheme selected, so the light one is restored for the next test.
    ~WrappingGridTest() override { Glazier::Schemes().Select(false); }

    // Makes one container for each string and one cell for each character, which serves as guid
    // and as part of the tooltip. The images alternate with the character code: a is 97 and gets
    // red, b is 98 and gets blue.
    void Fill(std::initializer_list<std::wstring_view> sections) {
        Str xml;
        for (const std::wstring_view section : sections) {
            xml += L"<container>";
            for (const wchar_t letter : section)
                xml += Str::Format(L"<itemData guid='%c' image='%s' tooltip='Tip %c'/>", letter,
                                   letter % 2 ? L"red" : L"blue", letter);
            xml += L"</container>";
        }
        source.Load(L"<items>" + xml + L"</items>");
        Run();
    }
    static WrappingGrid& Grid() { return *Get<WrappingGrid>(L"grid", L"grids"); }
    // A point on the screen. `x` and `y` are relative to the upper left corner of the cell.
    static CPoint At(int column, int row, int x = 5, int y = 5) {
        // Cells are 16 pixels wide with a line of one pixel between them, hence the step of 17.
        // At(1, 0) is 3 + 17 + 5 = 25 pixels from the left and 3 + 5 = 8 from the top. A split
        // grid has no lines, so this does not fit it.
        CPoint point(3 + 17 * column + x, 3 + 17 * row + y);
        // Rows are counted from the beginning of the content, not from the first visible row.
        point -= Grid().ScrollGetPosition();
        Grid().ClientToScreen(&point);
        return point;
    }

    // This initializer runs after the base class has set up the manager and before the body of the
    // constructor, which already needs the source in Fill. The cast throws if the name belongs to
    // another class.
    GridTestDS& source =
        dynamic_cast<GridTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"GridTestDS"));
};

// Both attributes depend on Split, in opposite senses, so changing this one value switches the
// grid between two parts without lines and one part with lines.
class SplitGridTest : public WrappingGridTest {
protected:
    SplitGridTest()
        : WrappingGridTest(
              L"splittingEnabled='*Bind(DataSource=GridTestDS;Path=Split)' "
              L"paintBackground='*Not(*Bind(DataSource=GridTestDS;Path=Split))' topSectionText='Top' "
              L"bottomSectionText='Bottom' topSectionImage='red'") {}
};
class ScrollingGridTest : public WrappingGridTest {
protected:
    ScrollingGridTest() : WrappingGridTest(L"scrollable='1' initialRows='2'") {}
};

}  // namespace

TEST_F(WrappingGridTest, ClicksSelect) {
    // Even a click that hits no cell writes a selection: a container without cells, not a missing
    // node.
    Click(At(8, 0));  // an empty cell
    EXPECT_EQ(source.nodes[GridTestDS::Selection].GetName(), L"container");
    Click(At(1, 0));
    Run(1000);
    EXPECT_EQ(source.Selected(), L"b");
    // With Ctrl a click toggles a cell: b becomes bd, then bdh, and the second click on b leaves
    // dh.
    ClickWith(VK_CONTROL, At(3, 0));
    ClickWith(VK_CONTROL, At(2, 1));
    ClickWith(VK_CONTROL, At(1, 0));
    EXPECT_EQ(source.Selected(), L"dh");
    // The range starts at h, the cell selected last, and goes to k. It replaces the selection, so
    // d is dropped.
    ClickWith(VK_SHIFT, At(5, 1));
    EXPECT_EQ(source.Selected(), L"ijkh")
        << "the cell where the range begins is the last one in the selection";
    ClickWith(VK_SHIFT, At(0, 0));
    EXPECT_EQ(source.Selected(), L"ijkh") << "a range cannot continue in another section";
    SavePictures("grid");
    CRect frame;
    Grid().GetWindowRect(&frame);
    EXPECT_EQ(display.GetPixel(frame.TopLeft() + CSize(1, 1)), SK_ColorWHITE);
    source.TakeLog();

    // The press and the release are separate steps here, because a press on a selected cell must
    // not yet reduce the selection. It only moves j to the end; the release then leaves j alone.
    display.MovePointer(At(4, 1));
    display.PressButton();
    Run();
    EXPECT_EQ(source.Selected(), L"ikhj") << "all cells stay selected, so that they can be dragged together";
    display.ReleaseButton();
    Run(1000);
    EXPECT_EQ(source.Selected(), L"j");
    // In a larger selection, one press and release report j twice. The single selected cell
    // further down reports one click.
    EXPECT_EQ(source.TakeLog(), L"Click:j Click:j ");
    display.DoubleClick(At(0, 0));
    display.Click(At(1, 0), 2);
    Run();
    EXPECT_EQ(source.TakeLog(), L"Click:a Double:a Right:b ");
    EXPECT_EQ(GuidsIn(source.nodes[GridTestDS::Over]), L"b");
    Run(1000);
    Click(At(0, 0));
    EXPECT_EQ(source.TakeLog(), L"Click:a ") << "a single selected cell reports only one click";
    // Ctrl stays down for both clicks on b, the first of which adds it to a. The second must
    // toggle as well, although it counts as a double click.
    display.PressKey(VK_CONTROL);
    for (const wchar_t* const selected : {L"ab", L"a"}) {
        Click(At(1, 0));  // the second click follows so soon that it is a double click
        EXPECT_EQ(source.Selected(), selected);
    }
    display.ReleaseKey(VK_CONTROL);
}

TEST_F(WrappingGridTest, DragsStartOnlyWhileTheButtonIsDown) {
    Click(At(8, 0));
    Click(At(0, 0));
    Run(1000);
    ClickWith(VK_CONTROL, At(1, 0));
    source.TakeLog();
    // DoDragDropCross returns only when the drag is over, so the moves that end it must be queued
    // beforehand. The pointer goes to x = 12 and y = 5 in d, which is right of and above the
    // middle, hence "topRight".
    source.onDrag = [&] {
        display.QueueStep([&] { display.MovePointer(At(3, 0, 12)); });
        display.QueueStep([&] { display.ReleaseButton(); });
        Framework::DoDragDropCross(TmsClip::MimeDataView({{L"Own format", {1}}}), false);
    };
    display.MovePointer(At(0, 0));
    display.PressButton();
    Run();
    MoveTo(At(2, 0));
    EXPECT_EQ(source.TakeLog(), L"Click:a drag drop:d,topRight ");
    EXPECT_EQ(source.Selected(), L"ba");
    // The queued step has already released the button within the drag. This further release must
    // not count as the end of a click, which would reduce the selection to a.
    display.ReleaseButton();
    Run(1000);
    EXPECT_EQ(source.Selected(), L"ba");

    source.onDrag = {};
    // The capture is lost while the press is still being handled. The following move must not
    // start a drag, so the log has no "drag ".
    source.onSelect = [] { ::ReleaseCapture(); };  // a message box does this, for example
    display.MovePointer(At(2, 0));
    display.PressButton();
    Run();
    MoveTo(At(4, 0));
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.TakeLog(), L"Click:c ");

    Run(1000);
    Click(At(0, 0));
    // A drag may also start from the second press, after the double click has been reported.
    display.PressButton();  // the second press of a double click
    Run();
    MoveTo(At(1, 0));
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.TakeLog(), L"Click:a Double:a drag ");
}

TEST_F(WrappingGridTest, EachCellHasItsTooltip) {
    WTamsoWinApp app;  // needed for tooltips
    // Null while no tooltip is shown.
    const auto tip = [] { return WToolTipController::Instance().GetTipWindow(); };
    Str text;
    MoveTo(At(0, 0), 2000);
    EXPECT_TRUE(tip());
    Grid().GetToolTipText(text);
    EXPECT_EQ(text, L"Tip a");
    // Entering the next cell hides the tooltip at once. After a small move within that cell and
    // another wait, it appears again with the new text.
    MoveTo(At(1, 0));
    EXPECT_FALSE(tip());
    MoveTo(At(1, 0, 7), 2000);
    EXPECT_TRUE(tip());
    Grid().GetToolTipText(text);
    EXPECT_EQ(text, L"Tip b");
    SavePictures("grid-tip");
}

TEST_F(WrappingGridTest, DeleteIsReportedWhileTheGridHasTheFocus) {
    Grid().SetFocus();
    display.Key(VK_DELETE);
    Run();
    EXPECT_EQ(source.TakeLog(), L"delete ");
    // In the edit box the key is for editing, so the source must hear nothing of it.
    Get<CWnd>(L"field", L"grids")->SetFocus();
    display.Key(VK_DELETE);
    Run();
    EXPECT_EQ(source.TakeLog(), L"");
}

// The offsets 2 and 12 lie on either side of the middle of a cell of 16 pixels. Column 5 is the
// free place directly after e and counts as the end of e, although the point is in its upper left
// quarter. Column 6 is too far away, and nothing is reported.
TEST_F(WrappingGridTest, DropsReportTheCellAndItsQuarter) {
    const struct {
        int column, row, x, y;
        std::wstring_view target, position;
    } cases[] = {{1, 0, 2, 2, L"b", L"topLeft"},
                 {1, 0, 12, 2, L"b", L"topRight"},
                 {1, 0, 2, 12, L"b", L"bottomLeft"},
                 {5, 0, 2, 2, L"e", L"bottomRight"},
                 {6, 0, 2, 2, L"", L""}};
    for (const auto& [column, row, x, y, target, position] : cases) {
        CPoint point = At(column, row, x, y);
        Grid().ScreenToClient(&point);
        // Without this, the report of the case before would be taken for one of this case.
        source.over = {};
        const DWORD effect = Grid().OnDataOver(&Grid(), TmsClip::DataPtr(), 0, point);
        EXPECT_EQ(effect, target.empty() ? 0u : DWORD(DROPEFFECT_COPY));
        if (!source.over) continue;
        EXPECT_EQ(GuidsIn(source.over->target), target);
        EXPECT_EQ(source.over->position.AsView(), position);
    }
}

// What counts is that the attribute is there: "none" names no image of the list, and yet y can be
// selected, while x cannot.
TEST_F(WrappingGridTest, OnlyCellsWithAnImageCanBeSelected) {
    source.Load(
        L"<items><container><itemData guid='x'/><itemData image='none' guid='y'/></container></items>");
    Run();
    Click(At(0, 0));
    Click(At(1, 0));
    EXPECT_EQ(source.Selected(), L"y");
    source.Load(L"<items/>");
    Run();
    Click(At(0, 0));
    EXPECT_EQ(source.Selected(), L"");
    SavePictures("grid-empty");
}

TEST_F(SplitGridTest, ASplitGridHasTwoParts) {
    // The upper part has two rows: the first contains the cells a to e, the second is empty. The third row is
    // the separator, and the lower part begins in the fourth. There are 12 columns, 16 pixels wide, without
    // lines between them.
    const auto at = [](int column, int row) {
        // The counterpart of At for cells without lines: at(1, 4) is 2 + 16 + 5 = 23 pixels from
        // the left and 2 + 64 + 5 = 71 from the top.
        CPoint point(2 + 16 * column + 5, 2 + 16 * row + 5);
        Grid().ClientToScreen(&point);
        return point;
    };
    SavePictures("grid-split");
    Click(at(8, 0));
    Click(at(0, 0));
    Run(1000);
    EXPECT_EQ(source.Selected(), L"a");
    ClickWith(VK_CONTROL, at(0, 3));
    EXPECT_EQ(source.Selected(), L"f") << "the selection cannot include cells of both parts";
    // The cells f to q fill the 12 columns of the fourth row. The fifth starts with an empty cell,
    // so r is in column 1.
    Click(at(1, 4));
    EXPECT_EQ(source.Selected(), L"r") << "each further row begins with an empty cell";
    // Where no cell is near, the report names the part without a target. The empty cell at the
    // beginning of the fifth row belongs to r and means the place before it.
    const struct {
        CPoint point;
        std::wstring_view target, position;
    } cases[] = {
        {at(8, 1), L"", L"topSection"}, {at(0, 4), L"r", L"bottomLeft"}, {at(10, 4), L"", L"bottomSection"}};
    for (const auto& [screen, target, position] : cases) {
        CPoint point = screen;
        Grid().ScreenToClient(&point);
        Grid().OnDataOver(&Grid(), TmsClip::DataPtr(), 0, point);
        ASSERT_TRUE(source.over);
        EXPECT_EQ(GuidsIn(source.over->target), target);
        EXPECT_EQ(source.over->position.AsView(), position);
        SavePictures("grid-drop");
    }

    source.isSplit = 0;
    // The field was changed directly, so the grid learns of it only through this call.
    source.UpdateListeners(L"Split");
    Run();
    Click(At(0, 1));
    EXPECT_EQ(source.Selected(), L"f") << "the grid has one part and lines again";
}

TEST_F(ScrollingGridTest, ScrollsToTheSelection) {
    CRect client;
    Grid().GetClientRect(&client);
    // Two rows of 17 pixels, the closing line, and a border of 2 pixels at the top and at the
    // bottom: 39.
    EXPECT_EQ(client.Height(), 2 * 17 + 1 + 4);
    std::wstring letters;
    // This makes 1024 cells. Characters from 0x100 on have no special meaning in XML, so they can
    // be used as guids unchanged.
    for (wchar_t letter = 0x100; letter < 0x500; ++letter) letters += letter;
    Fill({letters});
    source.Set<GridTestDS::Selection>(source.nodes[GridTestDS::Items].GetNode(L"container").Clone(true));
    Run();
    EXPECT_GT(Grid().ScrollGetPosition().y, 1000);
    SavePictures("grid-scrolled");
    display.MovePointer(At(0, 90));
    display.TurnWheel(1);
    Run();
    // After a turn of the wheel, the view begins with a whole row again.
    EXPECT_EQ(Grid().ScrollGetPosition().y % 17, 0);

    source.TakeLog();
    // A row of which only the upper two pixels are visible
    const int row = Grid().ScrollGetPosition().y / 17 + 2;
    // The point is 2 * 17 + 3 = 37 pixels below the top of a client area 39 pixels high. If the
    // first click scrolled the row into view, the second would hit another cell.
    display.DoubleClick(At(3, row, 5, 0));
    Run();
    const std::wstring log = source.TakeLog();
    ASSERT_TRUE(log.starts_with(L"Click:"));
    // The last 9 characters are "Double:", the letter and a space. From position 6, after
    // "Click:", come the letter and the space of the first click.
    EXPECT_EQ(log.substr(log.size() - 9), L"Double:" + log.substr(6, 2)) << "both clicks hit the same cell";
}
