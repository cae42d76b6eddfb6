// The element "listBox": selecting, editing, dragging and dropping rows, view modes, groups and check boxes.

#include "binding/IDataContext.h"
#include "controls/ListBox.h"
#include "platform/bindery/provider.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/theme.h"
#include "platform/kernel/text.h"
#include "platform/mfc/list-ctrl.h"
#include "platform/ole/data.h"
#include "platform/utils/any.h"
#include "platform/windows/desktop.h"
#include "tests/support/outside-data.h"
#include "tests/support/window.h"

#include <cstdlib>

using Str = TmsStringT<wchar_t>;

namespace {

// A row with this GUID is a separator, which the keys pass over.
constexpr const wchar_t* listSeparator = L"266435b4-6e53-460f-9fa7-f45be187d400";

// The data source behind the lists. The properties that hold XML share the array `nodes`, and
// `writes` counts how often elements have set each of them. What a test loads itself is not
// counted, so a test can tell whether a list has written something and how often.
class ListTestDS : public DataSource<ListTestDS> {
public:
    using Row = unsigned long long;

    void FillDataSourceMap() {
        RegisterReadWriteProperty<&ListTestDS::Get<0>, &ListTestDS::Set<0>>(L"Items");
        RegisterReadWriteProperty<&ListTestDS::Get<1>, &ListTestDS::Set<1>>(L"Selection");
        RegisterReadWriteProperty<&ListTestDS::Get<2>, &ListTestDS::Set<2>>(L"Header");
        RegisterReadWriteProperty<&ListTestDS::Get<3>, &ListTestDS::Set<3>>(L"Editors");
        RegisterReadWriteProperty<&ListTestDS::Get<4>, &ListTestDS::Set<4>>(L"Checked");
        RegisterReadWriteProperty<&ListTestDS::Get<5>, &ListTestDS::Set<5>>(L"Hot");
        RegisterReadWriteProperty<&ListTestDS::Get<6>, &ListTestDS::Set<6>>(L"Groups");
        RegisterReadWriteProperty<&ListTestDS::GetMode, &ListTestDS::SetMode>(L"Mode");
        RegisterReadWriteProperty<&ListTestDS::GetEditing, &ListTestDS::SetEditing>(L"Editing");
        RegisterReadWriteProperty<&ListTestDS::GetColumn, &ListTestDS::SetColumn>(L"Column");
        RegisterReadWriteProperty<&ListTestDS::GetName, &ListTestDS::SetName>(L"Name");
        RegisterReadWriteProperty<&ListTestDS::GetWheel, &ListTestDS::SetWheel>(L"Wheel");
        RegisterReadWriteProperty<&ListTestDS::GetDrop, &ListTestDS::SetDrop>(L"Drop");
        RegisterProperty<&ListTestDS::GetCount>(L"Count");
        RegisterProperty<&ListTestDS::GetItem>(L"Item");
        RegisterProperty<&ListTestDS::GetSearch>(L"Search");
        RegisterProperty<&ListTestDS::GetKey>(L"Key");
        RegisterMethod<&ListTestDS::OnActivate>(L"OnActivate");
        RegisterMethod<&ListTestDS::OnClick>(L"OnClick");
        RegisterMethod<&ListTestDS::OnCopy>(L"OnCopy");
        RegisterMethod<&ListTestDS::OnDelete>(L"OnDelete");
    }

    // The numbers of Get and Set in FillDataSourceMap and the order of `names` must agree with
    // this order. `NodeCount` must stay last, since it is the size of the arrays.
    enum { Items, Selection, Header, Editors, Checked, Hot, Groups, NodeCount };
    static constexpr const wchar_t* names[] = {L"Items",   L"Selection", L"Header", L"Editors",
                                               L"Checked", L"Hot",       L"Groups"};
    template <int i>
    WXmlNode Get() {
        return nodes[i];
    }
    template <int i>
    void Set(const WXmlNode& node) {
        nodes[i] = node;
        ++writes[i];
        // The callback runs after the node is stored but before the listeners hear of it. It may
        // replace other properties or close windows, as some tests do.
        if (onWrite) onWrite(i);
        UpdateListeners(names[i]);
    }
    // Sets a property from the side of the test: neither `writes` nor `onWrite` takes notice, so a
    // test may call this from within `onWrite`. The document stays in `docs` for as long as the
    // source exists.
    void Load(int i, const Str& xml) {
        docs.emplace_back().LoadFromString(xml);
        nodes[i] = docs.back().GetRootNode();
        UpdateListeners(names[i]);
    }
    Str GetMode() { return mode; }
    void SetMode(const Str& newMode) {
        mode = newMode;
        UpdateListeners(L"Mode");
    }
    int GetEditing() { return editing; }
    void SetEditing(int value) {
        editing = value;
        UpdateListeners(L"Editing");
    }
    int GetColumn() { return column; }
    // Only records which column is edited; no listener is told.
    void SetColumn(int value) { column = value; }
    Str GetName() { return name; }
    void SetName(const Str& newName) {
        name = newName;
        // Lets a test react while an editor is still delivering its text. Unlike Report, this
        // keeps the callback, and `onEvent` must be set before this name arrives.
        if (name == L"close") onEvent();
    }
    int GetWheel() { return 0; }
    // The rotation is not stored, only logged, so two equal turns leave two entries.
    void SetWheel(int value) { log += L"wheel" + std::to_wstring(value) + L" "; }
    Framework::DropDataPtr GetDrop() { return drop; }
    void SetDrop(const Framework::DropDataPtr& record) {
        drop = record;
        // The source answers through the record itself: the effect set here is what the drag
        // reports for the position. The record may be null.
        if (drop) drop->effect = DROPEFFECT_COPY;
    }

    // A million virtual rows
    TmsUtils::Any GetCount() { return TmsUtils::Delegate<Row()>(this, &CountRows); }
    // The delegates combine a static function with `this`, so the source must outlive the lists
    // that use them.
    TmsUtils::Any GetItem() { return TmsUtils::Delegate<WXmlNode(Row)>(this, &MakeRow); }
    TmsUtils::Any GetSearch() { return TmsUtils::Any(42); }  // a value of the wrong type; it must be ignored
    TmsUtils::Any GetKey() { return TmsUtils::Delegate<Str(Row)>(this, &MakeKey); }
    // The key of a row is its number in decimal digits. Such keys appear as GUIDs in the
    // selection.
    static Str MakeKey(void* self, Row row) {
        ++static_cast<ListTestDS*>(self)->asked;
        return Str::Format(L"%d", static_cast<int>(row));
    }
    static Row CountRows(void*) { return 1'000'000; }
    static WXmlNode MakeRow(void* self, Row row) {
        // Each request is counted and answered with a new node, so `asked` shows how many rows a
        // list really looks at.
        ++static_cast<ListTestDS*>(self)->asked;
        const WXmlNode node = static_cast<ListTestDS*>(self)->scratch.CreateNode(L"itemData");
        node.Attribute(L"@text").SetString(Str::Format(L"Row %d", static_cast<int>(row)));
        return node;
    }

    void OnActivate() { Report(L"activate "); }
    void OnClick() { Report(L"click "); }
    void OnCopy() { Report(L"copy "); }
    void OnDelete() { Report(L"delete "); }
    void Report(const wchar_t* event) {
        log += event;
        // The callback is taken out before it is called, so it runs for one event only. In a
        // double click, which reports "click " and then "activate ", it sees the click. It can
        // also set a successor without being overwritten.
        if (onEvent) std::exchange(onEvent, nullptr)();
    }
    std::wstring TakeLog() { return std::exchange(log, {}); }
    // The number of writes since the last call. Tests also call it without using the result, just
    // to start counting anew.
    int Written(int i) { return std::exchange(writes[i], 0); }
    // The texts of the rows in property `i`, such as `Selection` or `Checked`
    std::wstring Texts(int i) {
        std::wstring texts;
        // A property holds either one itemData as its root or a container with several, and the
        // path finds the rows in both cases. A property that was never set gives an empty text.
        if (nodes[i].IsValid())
            for (const WXmlNode& node : nodes[i].GetNodes(L"descendant-or-self::itemData"))
                texts += node.Attribute(L"@text").GetString().ToStdString() + L" ";
        return texts;
    }

    Str mode = L"report", name;
    std::vector<WXmlDoc> docs;
    WXmlDoc scratch;
    WXmlNode nodes[NodeCount];
    int writes[NodeCount] = {};
    // `column` starts at -1 so that a written column 0 can be told from none.
    int editing = 0, column = -1, asked = 0;
    Framework::DropDataPtr drop;
    std::wstring log;
    std::function<void(int)> onWrite;
    std::function<void()> onEvent;
};
DataSourceFactory<ListTestDS> listSourceFactory(L"frame");

// As the strings are joined by the compiler, both arguments must be literals. The result is a
// complete attribute with a space behind it.
#define BOUND(name, path) \
    name L"=\"*Bind(DataSource=ListTestDS;Path=" path L";BindType=TwoWay;UpdateType=Immediate)\" "

// clang-format off
constexpr const wchar_t* listItems =
    L"<itemData guid='list' type='listBox' customSize='402,204' multipleSelect='1' "
    BOUND(L"items", L"Items") BOUND(L"currentSelection", L"Selection") BOUND(L"headerItems", L"Header")
    BOUND(L"viewMode", L"Mode") BOUND(L"hotTrackItem", L"Hot") BOUND(L"editors", L"Editors")
    BOUND(L"isEditing", L"Editing") BOUND(L"subItem", L"Column") BOUND(L"mouseWheelRotation", L"Wheel")
    BOUND(L"onDragEnter", L"Drop") BOUND(L"onDragOver", L"Drop") BOUND(L"onDrop", L"Drop") BOUND(L"onItemActivate", L"OnActivate")
    BOUND(L"onItemClick", L"OnClick") BOUND(L"onCopyItem", L"OnCopy") BOUND(L"onDeleteItem", L"OnDelete")
    L"contextMenu='menu' cueText='Nothing here'/>"
    L"<itemData guid='checks' type='listBox' showCheckBoxes='1' customSize='200,100' "
    BOUND(L"items", L"Items") BOUND(L"checkedItems", L"Checked") BOUND(L"viewMode", L"Mode")
    BOUND(L"onItemClick", L"OnClick") BOUND(L"onItemActivate", L"OnActivate") L"/>"
    L"<itemData guid='groups' type='listBox' collapsibleGroups='1' customSize='200,204' "
    BOUND(L"items", L"Items") BOUND(L"groupState", L"Groups") BOUND(L"onItemClick", L"OnClick") L"/>"
    L"<itemData guid='many' type='listBox' customSize='200,204' multipleSelect='1' "
    BOUND(L"virtualSize", L"Count") BOUND(L"virtualIndexToItem", L"Item")
    BOUND(L"virtualSearchToIndex", L"Search") BOUND(L"virtualIndexToKey", L"Key") BOUND(L"currentSelection", L"Selection") L"/>"
    L"<itemData guid='next' type='listBox' customSize='100,100' siblingNavigation='1' " BOUND(L"items", L"Items") L"/>"
    L"<itemData guid='hidden' type='listBox' visible='0' customSize='100,100' siblingNavigation='1' " BOUND(L"items", L"Items") L"/>"
    L"<itemData guid='last' type='listBox' customSize='100,100' siblingNavigation='1' " BOUND(L"items", L"Items") L"/>"
    L"<itemData guid='choices' type='listBox' viewMode='droplist' autoHeight='true' minHeight='0' iconSize='' "
    BOUND(L"items", L"Items") BOUND(L"currentSelection", L"Selection") BOUND(L"onItemActivate", L"OnActivate") L"/>"
    L"<itemData guid='inflyout' type='listBox' navigableItemMode='on' customSize='100,100' "
    BOUND(L"items", L"Items") BOUND(L"viewMode", L"Mode") L"/><itemData guid='open' type='flyout' flyoutBarRef='rows'/>"
    L"<itemData guid='beside' type='flyout' flyoutBarRef='menu'/>"
    L"<itemData guid='cells' type='listBox' viewMode='iconOwnerDraw' fitCaptionMaxWidth='120' gridSize='(4,3)' "
    L"iconSize='24' " BOUND(L"items", L"Items") L"/>"
    L"<itemData guid='cell' type='editBox' text='*Bind(DataSource=ListTestDS;Path=Name;BindType=TwoWay;UpdateType=OnLostFocus)'/>"
    L"<itemData guid='command' type='button' userCaption='Command'/>";
// The placeholder takes the GUID of the element to test. A text that closes the attribute and
// opens another item, such as "next'/><item guidRef='last", puts several elements on the toolbar.
constexpr const wchar_t* listBars =
    L"<commandBarData guid='bar' type='toolbar'><toolbar><item guidRef='%s'/></toolbar></commandBarData>"
    L"<commandBarData guid='rows' type='menu' flyout='true'><menu><item guidRef='inflyout'/></menu></commandBarData>"
    L"<commandBarData guid='menu' type='menu'><menu><item guidRef='command'/></menu></commandBarData>";
// clang-format on

class ListBoxTest : public WindowTest {
protected:
    // `item` is also the name by which List finds its element. A class that passes more than one
    // GUID must set it afterwards or do without List and At.
    explicit ListBoxTest(const wchar_t* item = L"list")
        : WindowTest(listItems, Str::Format(listBars, item).c_str()), item(item) {}
    ~ListBoxTest() override { Glazier::Schemes().Select(false); }

    WListBox& List() { return *Get<WListBox>(item); }
    // Replaces the rows and lets the list take them in. Selection, check marks and view mode stay
    // as they were.
    void Fill(const Str& rows) {
        source.Load(ListTestDS::Items, L"<items>" + rows + L"</items>");
        Run();
    }
    // Row i has the GUID "r" with its number and a letter that repeats after 26 rows, so row 26 is
    // an A again. A shorter result is the beginning of a longer one. Tests use this to cut out
    // rows: Rows(5).Mid(Rows(3).GetLength()) leaves the rows 3 and 4.
    static Str Rows(int count) {
        Str rows;
        for (int i = 0; i < count; ++i)
            rows += Str::Format(L"<itemData guid='r%d' text='%c' size='%d'/>", i, L'A' + i % 26, i);
        return rows;
    }
    // A point in screen coordinates at half the height of a row, `x` pixels from its left edge.
    // The default of 40 is to the right of a check box, while 8 hits it in the report mode.
    CPoint At(int row, int x = 40) {
        CRect rect;
        EXPECT_TRUE(List().GetItemRect(row, &rect, LVIR_BOUNDS)) << row;
        CPoint point(rect.left + x, rect.CenterPoint().y);
        List().ClientToScreen(&point);
        return point;
    }

    const wchar_t* item;
    ListTestDS& source =
        dynamic_cast<ListTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"ListTestDS"));
};

TEST_F(ListBoxTest, ClicksAndKeysSelectAndActivate) {
    SavePictures("listbox-empty");
    Fill(Rows(30));
    List().SetFocus();
    Key(VK_RETURN);
    EXPECT_EQ(source.TakeLog(), L"") << "no row is selected";
    Click(At(1));
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"B ");
    EXPECT_EQ(source.Written(ListTestDS::Selection), 1);
    EXPECT_EQ(source.TakeLog(), L"click ");
    display.PressKey(VK_CONTROL);
    Click(At(3));
    display.ReleaseKey(VK_CONTROL);
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"B D ");
    SavePictures("listbox");
    // Lets the time for a double click pass, so that the next click begins a new one. The log is
    // then emptied of the clicks so far.
    Run(1000);
    source.TakeLog();
    display.DoubleClick(At(2));
    Run();
    // A double click reports one click, not two, and then the activation.
    EXPECT_EQ(source.TakeLog(), L"click activate ");
    Key(VK_RETURN);
    EXPECT_EQ(source.TakeLog(), L"activate ");
    Key('C', {VK_CONTROL});
    Key(VK_DELETE);
    EXPECT_EQ(source.TakeLog(), L"copy delete ");
    // Typing a letter moves the selection to the row whose text begins with it.
    display.Type(L"h");
    Run();
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"H ");

    Key(VK_F10, {VK_SHIFT});
    EXPECT_TRUE(Get(L"command", L"menu")) << "Shift+F10 opens the menu of the focused row";
    Key(VK_ESCAPE);
    source.Written(ListTestDS::Selection);
    // This click opens the menu of the row and also selects the row, with a single write.
    display.Click(At(4), 2);
    Run();
    EXPECT_TRUE(Get(L"command", L"menu"));
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"E ");
    EXPECT_EQ(source.Written(ListTestDS::Selection), 1);
    Key(VK_ESCAPE);
    source.TakeLog();
    // While Alt is down, each turn of the wheel goes to the source as a rotation of 120.
    display.PressKey(VK_MENU);
    display.TurnWheel(1), display.TurnWheel(1);
    display.ReleaseKey(VK_MENU);
    Run();
    EXPECT_EQ(source.TakeLog(), L"wheel120 wheel120 ");
}

TEST_F(ListBoxTest, ShiftExtendsTheSelectionWhileTheSourceReloadsItsRows) {
    Fill(Rows(30));
    Click(At(1));
    source.Load(ListTestDS::Selection, L"<itemData guid='r5'/>");
    Run();
    // Each write of the selection replaces all rows, even between two key strokes. The start of
    // the range and the focused row must survive this.
    source.onWrite = [&](int node) {
        if (node == ListTestDS::Selection)
            source.Load(ListTestDS::Items, L"<items>" + Rows(30) + L"</items>");
    };
    for (int i = 0; i < 3; ++i) Key(VK_DOWN, {VK_SHIFT});
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"F G H I ");
    Key(VK_UP, {VK_SHIFT});
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"F G H ");
    source.onWrite = nullptr;
}

TEST_F(ListBoxTest, KeysContinueFromTheSelectedRowOrTheGap) {
    Fill(L"<itemData text='A' guid='a'/><itemData text='None' guid=''/><itemData text='B' guid='b'/>");
    // The row was selected by the source and not by a click, but the keys must continue from it
    // all the same: the next row is B.
    source.Load(ListTestDS::Selection, L"<itemData guid=''/>");
    Run();
    List().SetFocus();
    Key(VK_DOWN);
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"B ");

    Fill(Rows(5));
    Click(At(0));
    Run(1000);
    ClickWith(VK_CONTROL, At(2));
    // Leaves A, B, D and E. The focused row C had the index 2, where D is now, so the down arrow
    // key must select D and not step past it to E.
    Fill(Rows(2) + Rows(5).Mid(Rows(3).GetLength()));
    Key(VK_DOWN);
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"D ") << "the focused row C was removed";
}

TEST_F(ListBoxTest, ManyRowsAreWrittenOnce) {
    Fill(Rows(10000));
    Click(At(1));
    source.Written(ListTestDS::Selection);
    // Selecting 10000 rows must cause one write with the whole selection, not one for each row.
    Key('A', {VK_CONTROL});
    EXPECT_EQ(source.Written(ListTestDS::Selection), 1);
    EXPECT_EQ(source.nodes[ListTestDS::Selection].GetNodes(L"itemData").Count(), 10000u);
}

TEST_F(ListBoxTest, KeysSkipSeparators) {
    const Str separator = Str(L"<itemData guid='") + listSeparator + L"'/>";
    // The separators have the indexes 1 and 3, so B is at 2 and the list ends with a separator.
    Fill(L"<itemData guid='a' text='A'/>" + separator + L"<itemData guid='b' text='B'/>" + separator);
    Click(At(0));
    source.Written(ListTestDS::Selection);
    const struct {
        int key;
        std::wstring selected;
        int writes;
    } steps[] = {
        {VK_DOWN, L"B ", 1}, {VK_DOWN, L"B ", 0}, {VK_END, L"B ", 0}, {VK_UP, L"A ", 1}, {VK_END, L"B ", 1}};
    for (const auto& [key, selected, writes] : steps) {
        Key(key);
        EXPECT_EQ(source.Texts(ListTestDS::Selection), selected);
        EXPECT_EQ(source.Written(ListTestDS::Selection), writes);
    }
    // B is still selected, so this click adds A. The next two take B out and put it back, which
    // leaves the focus on the last row that can be selected.
    ClickWith(VK_CONTROL, At(0));
    ClickWith(VK_CONTROL, At(2));
    ClickWith(VK_CONTROL, At(2));
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"A B ");
    // There is no row to move to, and yet the key must reduce the selection from two rows to the
    // focused one.
    Key(VK_DOWN);
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"B ") << "Down selects only the last row";
}

TEST_F(ListBoxTest, AClickIsReportedAfterItsSelection) {
    source.SetMode(L"ownerDraw");
    Fill(Rows(5));
    Click(At(0));
    ClickWith(VK_CONTROL, At(2));
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"A C ");
    source.TakeLog();
    std::wstring seen;
    // Reads the selection at the moment of the event. A check after the click could not show which
    // of the two came first. Two rows are selected before, so the click has something to change.
    source.onEvent = [&] { seen = source.Texts(ListTestDS::Selection); };
    Click(At(0));
    EXPECT_EQ(seen, L"A ");
}

TEST_F(ListBoxTest, ColumnsShareTheWidth) {
    source.Load(ListTestDS::Header,
                L"<header><itemData text='Name' xpath='@text' length='100'/>"
                L"<itemData text='Size' xpath='@size' length='30%' alignment='right'/>"
                L"<itemData text='Else'/></header>");
    Fill(Rows(5));
    CRect client;
    List().GetClientRect(&client);
    List().SetWindowPos(nullptr, 0, 0, 402, client.Height(), SWP_NOMOVE | SWP_NOZORDER);
    Run();
    const auto width = [&](int column) {
        return List().SendMessage(LVM_GETCOLUMNWIDTH, static_cast<WPARAM>(column));
    };
    // The widths add up to 400, which is the window width of 402 less 2 pixels. The second column
    // gets 30 % of that, 120, and the column without a length gets the rest: 400 - 100 - 120 =
    // 180.
    EXPECT_EQ(width(0), 100);
    EXPECT_EQ(width(1), 120);
    EXPECT_EQ(width(2), 180);
    CRect header;
    ::GetWindowRect(List().GetHeaderCtrl()->m_hWnd, &header);
    EXPECT_EQ(header.Height(), 24);
    SavePictures("listbox-columns");

    // The border between the first two columns. Dragging it by 60 pixels widens the first one from
    // 100 to 160.
    const CPoint edge(header.left + 100, header.CenterPoint().y);
    MoveTo(edge);
    display.PressButton();
    MoveTo(edge + CPoint(60, 0));
    display.ReleaseButton();
    EXPECT_EQ(width(0), 160);

    // A length with a plus sign is a minimum: a short text leaves the column at 20, and a longer
    // one widens it.
    source.Load(ListTestDS::Header, L"<header><itemData xpath='@text' length='20+'/><itemData/></header>");
    Fill(L"<itemData text='A'/>");
    EXPECT_EQ(width(0), 20);
    Fill(L"<itemData text='Much wider than that'/>");
    EXPECT_GT(width(0), 80);
}

TEST_F(ListBoxTest, AMenuOfRowsSelectsUnderThePointer) {
    source.SetMode(L"droplist");
    Fill(Rows(8));
    MoveTo(At(2));
    EXPECT_EQ(List().GetNextItem(-1, LVNI_SELECTED), 2);
    SavePictures("listbox-menu");
    // The row under the pointer is selected in the control only. The source hears of it as the hot
    // row after a short rest, and as the selection after a click.
    EXPECT_EQ(source.Written(ListTestDS::Selection), 0);
    Run(300);
    EXPECT_EQ(source.Texts(ListTestDS::Hot), L"C ");
    Click(At(4));
    EXPECT_EQ(source.TakeLog(), L"activate ");
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"E ");

    Fill(Rows(100));
    // The pointer rests on the list while End scrolls it, so another row comes to lie under the
    // pointer. The selection must still go to row 99.
    MoveTo(At(3));
    Key(VK_END);
    EXPECT_EQ(List().GetNextItem(-1, LVNI_SELECTED), 99)
        << "rows that scroll under a resting pointer are not selected";
}

// The list in a pop-up is as high as its rows. A click selects and activates a row, and the data source then
// closes the pop-up.
TEST_F(ListBoxTest, ADropDownIsAsHighAsItsRows) {
    Fill(Rows(5));
    WBasePopupDialogOwner owner;
    owner.uiManager = &uiMgr;
    owner.ownerWindow = Framework::PEHandle(List().GetTopLevelParent()->m_hWnd);
    // The pointer waits 10 pixels below this rectangle, where the pop-up is expected to open.
    owner.launchSiteRect = CRect(900, 400, 1100, 420);
    MoveTo({950, 430});  // the list opens under the pointer, but must not select the row there
    const Str name = uiMgr.ShowPopupDialog(L"choices", &owner, true, false);
    ASSERT_FALSE(name.IsEmpty());
    Run();
    // Finds the list by its place on the screen, which also proves that it opened under the
    // pointer.
    CWnd* const popup = CWnd::WindowFromPoint(CPoint(950, 430));
    auto* const list = dynamic_cast<WListBox*>(popup);
    ASSERT_TRUE(list);
    EXPECT_EQ(list->GetNextItem(-1, LVNI_SELECTED), -1);
    SavePictures("listbox-dropdown");
    CRect client, row;
    list->GetClientRect(&client);
    list->GetItemRect(4, &row, LVIR_BOUNDS);
    // The bottom of the last row is the bottom of the list, so no row is cut off and no space is
    // left over.
    EXPECT_EQ(client.Height(), row.bottom);
    EXPECT_EQ(client.Width(), row.Width()) << "there is no scroll bar";
    source.onEvent = [&] { uiMgr.CloseDialog(L"choices_dialog", 0, manager.GetDataContext()); };
    list->GetItemRect(3, &row, LVIR_BOUNDS);
    CPoint point = row.CenterPoint();
    list->ClientToScreen(&point);
    MoveTo(point);
    // The activation closes the pop-up from within the event, so `list` must not be used after
    // this.
    Click(point);
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"D ");
    EXPECT_FALSE(uiMgr.IsFrameOpen(name, nullptr));
}

TEST_F(ListBoxTest, AnotherScaleKeepsTheTopRow) {
    Fill(Rows(100));
    source.Load(ListTestDS::Selection, L"<itemData guid='R60'/>");
    Run();
    const std::vector<DisplayMonitor> former = display.GetMonitors();
    const auto top = [&] { return static_cast<int>(List().SendMessage(LVM_GETTOPINDEX)); };
    for (const int row : {0, 58, 90}) {
        // Scrolls to the end first. A row further up that is then made visible comes in at the top
        // edge and so becomes the top row.
        List().EnsureVisible(99, FALSE);
        List().EnsureVisible(row, FALSE);
        Run();
        const int expected = top(), place = List().GetScrollPos(SB_VERT);
        // The scale goes up and down and includes 120, which is not a multiple of 96, so that
        // rounding errors would add up and move the top row.
        for (const int dpi : {192, 96, 120, 96, 288}) {
            std::vector<DisplayMonitor> monitors = former;
            for (DisplayMonitor& monitor : monitors) monitor.dpi = dpi;
            display.SetMonitors(monitors);
            Run();
            EXPECT_EQ(top(), expected) << dpi;
        }
        display.SetMonitors(former);
        Run();
        EXPECT_NEAR(List().GetScrollPos(SB_VERT), place, 2) << "at the end of the list, lengths are rounded";
    }
}

TEST_F(ListBoxTest, AVisibleSelectedRowStaysVisible) {
    // True only if the row is visible over its whole height.
    const auto isRowVisible = [&](int row) {
        CRect client, rect;
        List().GetClientRect(&client);
        return List().GetItemRect(row, &rect, LVIR_BOUNDS) && rect.top >= 0 && rect.bottom <= client.bottom;
    };
    // Leaves the rows 60 to 99, so the first row of the list has the GUID "r60". When all rows are
    // back, the selection must move from index 0 to 60, and the list must scroll there.
    Fill(Rows(100).Mid(Rows(60).GetLength()));  // only some rows, as during a search
    Click(At(0, 5));
    Fill(Rows(100));
    EXPECT_EQ(List().GetNextItem(-1, LVNI_SELECTED), 60);
    EXPECT_TRUE(isRowVisible(60)) << "after the search has ended";

    display.Key(VK_END);
    Run();
    const std::vector<DisplayMonitor> former = display.GetMonitors();
    std::vector<DisplayMonitor> monitors = former;
    // Twice the usual scale makes the rows higher, so fewer of them fit, and the last one would
    // leave the window if the list did not scroll.
    for (DisplayMonitor& monitor : monitors) monitor.dpi = 192;
    display.SetMonitors(monitors);
    Run();
    EXPECT_EQ(List().GetNextItem(-1, LVNI_SELECTED), 99);
    EXPECT_TRUE(isRowVisible(99)) << "at another scale";
    display.SetMonitors(former);
    Run();
}

TEST_F(ListBoxTest, NewRowsKeepTheScrollPosition) {
    Fill(Rows(100));
    source.Load(ListTestDS::Selection, L"<itemData guid='R60'/>");
    Run();
    EXPECT_EQ(List().GetNextItem(-1, LVNI_SELECTED), 60) << "GUIDs are compared without regard to case";
    const CPoint place = At(60);
    // Scrolls by 40 pixels without changing the selection. The new rows must leave the list there
    // and not bring it back to the selected row.
    List().SendMessage(LVM_SCROLL, 0, 40);
    Fill(Rows(99));
    EXPECT_EQ(At(60).y, place.y - 40);
    EXPECT_EQ(List().GetNextItem(-1, LVNI_SELECTED), 60);
    // A selection that matches no row, followed by an empty list, must be accepted too.
    source.Load(ListTestDS::Selection, L"<itemData guid='unknown'/>");
    source.Load(ListTestDS::Items, L"<items/>");
    Run();
    EXPECT_EQ(List().CListCtrl::GetItemCount(), 0);
}

TEST_F(ListBoxTest, EveryViewModeShowsRows) {
    // Adds a row without any attributes and one whose images do not exist. No view mode may
    // stumble over them.
    Fill(Rows(40) + L"<itemData/><itemData icon='missing' thumbnail='missing' text='Z'/>");
    for (const wchar_t* const mode :
         {L"icon", L"iconOwnerDraw", L"report", L"droplist", L"droplistOwnerDraw", L"ownerDraw", L"linklist",
          L"static", L"staticScrollable", L"customDraw", L"unheard of"}) {
        source.SetMode(mode);
        Run();
        Click(At(1, 5));
        // No area may be waiting to be painted. A list that invalidated itself while painting
        // would fail here, as it would never come to rest.
        EXPECT_FALSE(::GetUpdateRect(List().m_hWnd, nullptr, FALSE)) << mode;
        SavePictures(("listbox-" + TmsPlatform::ToUtf8(mode)).c_str());
    }
}

TEST_F(ListBoxTest, EditorsOpenOverTheirCells) {
    // No element has this name, so no editor can appear, but the list must still go through the
    // steps of editing.
    source.Load(ListTestDS::Editors, L"<editors><editorData editor='unknown'/></editors>");
    Fill(Rows(5));
    Click(At(1));
    Run(1000);
    EXPECT_EQ(source.editing, 0) << "the first click only selects";
    Click(At(1));
    EXPECT_EQ(source.editing, 0) << "the click may become a double click";
    Run(1000);
    // The column was -1 before, so the list has begun to edit once the time for a double click was
    // over.
    EXPECT_EQ(source.column, 0);
    Fill(L"");
    Run(1000);
    EXPECT_EQ(source.editing, 0) << "the row was removed";
    // There is no row left to edit; the key must simply do nothing.
    Key(VK_F2);
}

TEST_F(ListBoxTest, TabEditsTheNextCell) {
    source.Load(ListTestDS::Header, L"<header><itemData xpath='@text'/><itemData xpath='@size'/></header>");
    source.Load(ListTestDS::Editors,
                L"<editors><editorData editor='cell'/><editorData editor='cell'/></editors>");
    Fill(Rows(3));
    Click(At(1));
    Key(VK_F2);
    // The editor has the keyboard focus while it is open, so the focused window shows where it is.
    const auto editorLeft = [] {
        CRect rect;
        ::GetWindowRect(::GetFocus(), &rect);
        return rect.left;
    };
    const int first = editorLeft();
    const struct {
        const wchar_t* typed;
        int key;
        const wchar_t* written;
        // Row B is edited first. Tab writes "one" and goes to the column 1, then writes "two" and
        // goes on to the column 0 of the next row, C. Escape discards "three", so the name remains
        // "two".
        int column;
    } steps[] = {{L"one", VK_TAB, L"one", 1}, {L"two", VK_TAB, L"two", 0}, {L"three", VK_ESCAPE, L"two", 0}};
    for (const auto& [typed, key, written, column] : steps) {
        display.Type(typed);
        Key(key);
        EXPECT_EQ(source.name, written);
        EXPECT_EQ(source.column, column);
        EXPECT_EQ(editorLeft() > first, column == 1) << typed;
    }
    EXPECT_EQ(source.editing, 0);
    EXPECT_EQ(::GetFocus(), List().m_hWnd);
    EXPECT_EQ(source.Texts(ListTestDS::Selection), L"C ");
    Key(VK_F2);
    // The source can end the editing too, and the focus must then return to the list.
    source.SetEditing(0);
    Run();
    EXPECT_EQ(::GetFocus(), List().m_hWnd);

    Click(At(0));
    Key(VK_F2);
    // The edited row has the GUID "r0" and moves from index 0 to 2.
    Fill(L"<itemData guid='r1' text='B'/><itemData guid='r2' text='C'/><itemData guid='r0' text='Renamed'/>");
    CRect editor;
    ::GetWindowRect(::GetFocus(), &editor);
    EXPECT_TRUE(editor.PtInRect(At(2))) << "the editor follows its row";

    // Two columns of 300 pixels do not fit into a list of 402. Going back twice leads through the
    // second column of the row above to its first one, so the list must scroll right and then
    // left.
    source.Load(
        ListTestDS::Header,
        L"<header><itemData xpath='@text' length='300'/><itemData xpath='@size' length='300'/></header>");
    Run();
    CRect list;
    List().GetWindowRect(&list);
    for (const int key : {VK_TAB, VK_TAB}) {
        Key(key, {VK_SHIFT});
        ::GetWindowRect(::GetFocus(), &editor);
        // The intersection equals the editor only if the editor lies entirely within the list.
        EXPECT_EQ(editor & list, editor) << "scrolls to the edited cell";
    }
}

TEST_F(ListBoxTest, EditingACellMayCloseTheWindow) {
    for (const int key : {VK_TAB, VK_RETURN}) {
        // Clears the text "close" that the round before has left.
        source.name = {};
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        source.Load(ListTestDS::Editors, L"<editors><editorData editor='cell'/></editors>");
        Fill(Rows(3));
        Click(At(1));
        Key(VK_F2);
        // SetName calls this when the editor delivers "close", so the window disappears while the
        // list is still handling the key.
        source.onEvent = [&] { uiMgr.DestroyFrame(L"window", manager.GetDataContext()); };
        display.Type(L"close");
        Key(key);
        EXPECT_FALSE(Get(L"list"));
    }
}

TEST_F(ListBoxTest, ADropReportsItsRow) {
    Fill(Rows(3));
    IDataObject* const data = MakeDataObject({}, L"text");
    {
        // The session has a block of its own so that it ends before the data object is released.
        TmsOle::DragSession session(data, DROPEFFECT_COPY | DROPEFFECT_MOVE);
        // The session allows copying and moving; the source chooses copying in SetDrop.
        EXPECT_EQ(session.Move(At(1), MK_LBUTTON), DROPEFFECT_COPY);
        ASSERT_TRUE(source.drop);
        EXPECT_EQ(source.drop->target.Attribute(L"@text").GetString(), L"B");
        // Determined in advance, since At needs a row that still exists.
        const CPoint beside = At(0);
        Fill(L"");  // the source removes all rows during the drag
        session.Move(beside, MK_LBUTTON);
        EXPECT_FALSE(source.drop->target.IsValid());
    }
    data->Release();
}

TEST_F(ListBoxTest, EventsMayDestroyTheList) {
    for (const wchar_t* const mode : {L"report", L"droplist"}) {
        source.SetMode(mode);
        Fill(Rows(3));
        // Closes the window from within the click. The list must not touch its own members after
        // such an event.
        source.onEvent = [&] { uiMgr.CloseAllFrames(); };
        Click(At(1));
        EXPECT_FALSE(Get(L"list"));
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
        // The same for a write of the selection: the first half of the double click destroys the
        // list, and the second half arrives when it is gone.
        source.onWrite = [&](int node) {
            if (node != ListTestDS::Selection) return;
            source.onWrite = nullptr;
            uiMgr.CloseAllFrames();
        };
        display.DoubleClick(At(2));
        Run();
        EXPECT_FALSE(Get(L"list"));
        source.onWrite = nullptr;
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
    }
}

class CheckListTest : public ListBoxTest {
protected:
    CheckListTest() : ListBoxTest(L"checks") {}
};

TEST_F(CheckListTest, AClickOnACheckBoxChecksItsRow) {
    // The last row has the same GUID as the second. Only the first of them may get the check mark.
    Fill(Rows(4) + L"<itemData guid='r1' text='again'/>");
    source.Load(ListTestDS::Checked, L"<itemData guid='R1'/>");
    Run();
    // The state image 2 (0x2000) is a checked box and the image 1 (0x1000) an empty one.
    EXPECT_EQ(List().GetItemState(1, LVIS_STATEIMAGEMASK), 0x2000u);
    EXPECT_EQ(List().GetItemState(4, LVIS_STATEIMAGEMASK), 0x1000u);
    // Check marks that come from the source must not be written back to it.
    EXPECT_EQ(source.Written(ListTestDS::Checked), 0);
    Click(At(2, 8));
    EXPECT_EQ(source.Texts(ListTestDS::Checked), L"B C ");
    Key(VK_SPACE);
    EXPECT_EQ(source.Texts(ListTestDS::Checked), L"B ");
    EXPECT_EQ(source.Written(ListTestDS::Checked), 2);
    Key('A');
    Key(VK_SPACE);
    EXPECT_EQ(source.Written(ListTestDS::Checked), 0) << "the space continues the search for a row";
    // Ends the search by typing, so that the next keys and clicks start afresh.
    Run(2000);
    display.DoubleClick(At(2, 8));
    Run();
    EXPECT_EQ(source.Texts(ListTestDS::Checked), L"B ") << "a double click toggles the check box twice";
    SavePictures("listbox-checks");

    // In icon mode, the check box is next to the image and must be visible.
    source.SetMode(L"icon");
    Run();
    const CPoint corner = At(1, 0);
    CRect cell;
    List().GetItemRect(1, &cell, LVIR_BOUNDS);
    // At gives the left edge at half the height. Going up by half the height and down by 10 leads
    // to a point 10 pixels inside the top left corner of the cell, on the check box.
    const CPoint mark = corner + CPoint(10, 10 - cell.Height() / 2);
    const SkColor ticked = display.GetPixel(mark);
    source.Written(ListTestDS::Checked);
    Click(mark);
    // Takes the pointer away so that the pixel is compared without the highlight of the row under
    // the pointer.
    MoveTo({});
    EXPECT_EQ(source.Texts(ListTestDS::Checked), L"");
    EXPECT_NE(display.GetPixel(mark), ticked);
    // This point is beside the check box, so the count stays at the one write of the click before.
    Click(At(1, 40));
    EXPECT_EQ(source.Written(ListTestDS::Checked), 1);
}

TEST_F(CheckListTest, ACheckMarkIsWrittenBeforeItsEvents) {
    for (const wchar_t* const mode : {L"report", L"droplist"}) {
        source.SetMode(mode);
        Fill(Rows(4));
        // Removes the check mark of the round before. Otherwise the click would uncheck row C in
        // the second mode.
        source.Load(ListTestDS::Checked, L"<container/>");
        Run(2000);  // otherwise the next click would be a double click
        std::wstring seen;
        source.onEvent = [&] { seen = source.Texts(ListTestDS::Checked); };
        Click(At(2, 8));
        EXPECT_EQ(seen, L"C ") << TmsPlatform::ToUtf8(mode);
    }
}

class CellListTest : public ListBoxTest {
protected:
    CellListTest() : ListBoxTest(L"cells") {}
};

TEST_F(CellListTest, ShowsAsManyCellsAsGridSize) {
    // The grid has 4 * 3 = 12 cells. With 12 rows it is exactly full; with 14 it must scroll, and
    // still the twelfth cell has to end in the corner of the visible area.
    for (const int count : {12, 14}) {
        Fill(Rows(count));
        CRect client, last;
        List().GetClientRect(&client);
        List().GetItemRect(11, &last, LVIR_BOUNDS);
        EXPECT_EQ(last.BottomRight(), client.BottomRight()) << count;
    }
}

class GroupListTest : public ListBoxTest {
protected:
    GroupListTest() : ListBoxTest(L"groups") {}
    // Compares each pixel with the one at the top left, which must therefore belong to the
    // background.
    bool HasText(CRect area) {  // `area`: in screen coordinates
        const SkColor ground = display.GetPixel(area.TopLeft());
        for (int y = area.top; y < area.bottom; ++y)
            for (int x = area.left; x < area.right; ++x)
                if (display.GetPixel({x, y}) != ground) return true;
        return false;
    }
};

TEST_F(GroupListTest, ACollapsedGroupKeepsItsHeader) {
    Fill(L"<itemData guid='one' text='One'><container>" + Rows(3) +
         L"</container></itemData><itemData guid='two' text='Two'><container>" + Rows(2) +
         L"</container></itemData>");
    SavePictures("listbox-groups");
    CRect before, after;
    // Group One has the rows 0 to 2, so row 3 is the first of group Two.
    List().GetItemRect(3, &before, LVIR_BOUNDS);
    // The message reads from `top` which part of the group is wanted and then overwrites the
    // rectangle with it.
    RECT headerRect{.top = LVGGR_HEADER};
    ASSERT_TRUE(List().SendMessage(LVM_GETGROUPRECT, 0, reinterpret_cast<LPARAM>(&headerRect)));
    CRect header = headerRect;
    EXPECT_EQ(header.Height(), 23);
    List().ClientToScreen(&header);
    Click({header.right - 10, header.CenterPoint().y});
    List().GetItemRect(3, &after, LVIR_BOUNDS);
    // Collapsing hides three rows, so the next group moves up by their height, while the header
    // stays.
    EXPECT_EQ(before.top - after.top, 3 * after.Height());
    EXPECT_TRUE(HasText({header.left + 4, header.top + 4, header.left + 40, header.bottom - 4}));
    CRect row = after;
    List().ClientToScreen(&row);
    EXPECT_TRUE(HasText({row.left + 2, row.top + 2, row.left + 20, row.bottom - 2}));
    const WXmlNode& state = source.nodes[ListTestDS::Groups];
    ASSERT_TRUE(state.IsValid());
    EXPECT_TRUE(state.GetNode(L"container[@guid='one']").Attribute(L"@collapsed").GetBool());
    EXPECT_FALSE(state.GetNode(L"container[@guid='two']").Attribute(L"@collapsed").GetBool());

    const CPoint button(header.right - 10, header.CenterPoint().y);
    // Presses the button below the last row and releases it over the button of the group, which
    // must not count as a click there.
    MoveTo(At(4) + CPoint(0, 40));
    display.PressButton();
    MoveTo(button);
    display.ReleaseButton();
    Run();
    EXPECT_FALSE(::GetCapture());
    EXPECT_TRUE(List().SendMessage(LVM_GETGROUPSTATE, 0, LVGS_COLLAPSED))
        << "the mouse was not pressed on the button";
    EXPECT_EQ(source.TakeLog(), L"") << "no row was clicked";
    // Opens the group, puts the focus on its last row and closes it again. The focused row 2 is
    // now hidden, and the down arrow key must go on to row 3.
    Click(button);
    Click(At(2));
    Click(button);
    Key(VK_DOWN);
    EXPECT_EQ(List().GetNextItem(-1, LVNI_FOCUSED), 3) << "the next visible row";
}

class FlyoutListTest : public ListBoxTest {
protected:
    // Puts two flyout buttons next to each other on the toolbar. `item` names no single element
    // here, so the tests look for the list in the open flyout instead of calling List.
    FlyoutListTest() : ListBoxTest(L"open'/><item guidRef='beside") {}
};

TEST_F(FlyoutListTest, RightOpensTheNextFlyout) {
    Fill(Rows(3));
    Click(Center(L"open"));
    auto* const list = Get<WListBox>(L"inflyout", L"rows");
    ASSERT_TRUE(list);
    list->SetFocus();
    EXPECT_EQ(list->GetNextItem(-1, LVNI_SELECTED), 0);
    // The row has no menu of its own, so the key closes this flyout and opens its neighbor.
    Key(VK_RIGHT);
    EXPECT_TRUE(IsOpen(L"beside"));
    EXPECT_FALSE(IsOpen(L"open"));
}

TEST_F(FlyoutListTest, TheMenuOfARowIsASubmenu) {
    source.SetMode(L"droplistOwnerDraw");
    Fill(Rows(2) + L"<itemData guid='more' text='More' flyoutBarRef='menu'/>");
    const auto command = [] {
        CRect rect;
        // As long as the menu is closed, the rectangle of its command is expected to be empty.
        Framework::Internal::WUIDriver().GetItemScreenRect(L"menu", L"command", rect);
        return rect;
    };
    for (const bool byMouse : {true, false}) {
        Click(Center(L"open"));
        auto* const list = Get<WListBox>(L"inflyout", L"rows");
        ASSERT_TRUE(list);
        CRect row;
        list->GetItemRect(2, &row, LVIR_BOUNDS);
        list->ClientToScreen(&row);
        if (byMouse) {
            MoveTo(row.CenterPoint(), 1000);
            ASSERT_FALSE(command().IsRectEmpty());
            // Moves sideways in small steps, as a hand would, until the pointer is 10 pixels
            // inside the menu. The menu must not close on the way or during the wait afterwards.
            for (int x = row.CenterPoint().x; x < command().left + 10; x += 4)
                MoveTo({x, row.CenterPoint().y});
            Run(1000);
        } else {
            list->SetFocus();
            Key(VK_END);
            // Unlike in the test above, the selected row has a menu, so the key opens that instead
            // of moving to the next flyout.
            Key(VK_RIGHT);
            EXPECT_FALSE(IsOpen(L"beside"));
        }
        EXPECT_FALSE(command().IsRectEmpty()) << byMouse;
        EXPECT_TRUE(IsOpen(L"open")) << byMouse;
        // Starts the second round with a new window and no open menu.
        uiMgr.CloseAllFrames();
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
    }
}

class SiblingListTest : public ListBoxTest {
protected:
    // The base class receives three elements in one text, so `item` must be set to the first list
    // for List and At to work.
    SiblingListTest() : ListBoxTest(L"next'/><item guidRef='hidden'/><item guidRef='last") { item = L"next"; }
};

TEST_F(SiblingListTest, ArrowKeysMoveFromListToList) {
    Fill(Rows(3));
    Click(At(2));
    // Row 2 is the last one, so the focus moves on to another list. The one in between is
    // invisible and must be passed over. The way back with Up leads to the last row of the first
    // list.
    Key(VK_DOWN);
    auto& last = *Get<WListBox>(L"last");
    EXPECT_EQ(::GetFocus(), last.m_hWnd);
    EXPECT_EQ(last.GetNextItem(-1, LVNI_SELECTED), 0);
    Key(VK_UP);
    EXPECT_EQ(::GetFocus(), List().m_hWnd);
    EXPECT_EQ(List().GetNextItem(-1, LVNI_SELECTED), 2);
}

class ManyRowsTest : public ListBoxTest {
protected:
    ManyRowsTest() : ListBoxTest(L"many") {}
};

TEST_F(ManyRowsTest, OnlyVisibleRowsAreRequested) {
    EXPECT_EQ(List().CListCtrl::GetItemCount(), 1'000'000);
    source.asked = 0;
    // Jumps to the end. The list may ask for the rows it shows there, but not for the ones it has
    // skipped.
    List().EnsureVisible(999'999, FALSE);
    Run();
    EXPECT_LT(source.asked, 100);
    Click(At(999'999));
    // A single selected row is written as the node itself, with its key as the GUID.
    EXPECT_EQ(source.nodes[ListTestDS::Selection].Attribute(L"@guid").GetString(), L"999999");

    Str chosen;
    for (int row = 0; row < 50; ++row) chosen += Str::Format(L"<itemData guid='%d'/>", row);
    source.asked = 0;
    source.Load(ListTestDS::Selection, L"<container>" + chosen + L"</container>");
    Run();
    EXPECT_EQ(List().SendMessage(LVM_GETSELECTEDCOUNT), 50);
    // The 50 rows must be found from their keys with few requests, not by a search through the
    // million rows.
    EXPECT_LT(source.asked, 200);
}

}  // namespace
