// List boxes: selection, keys, columns, editors and rows from delegates.

#include "binding/IDataContext.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/PlatformCreators.h"
#include "frames/MainFrame.h"
#include "frames/Popup.h"
#include "frames/Visual.h"
#include "platform/bindery/provider.h"
#include "platform/drawing/gdi.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/kernel/text.h"
#include "platform/utils/any.h"
#include "platform/windows/desktop.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "tests/support/window.h"
#include "xplatform/lists/ListBox.h"

namespace {

using Framework::UI::TmsItemIndex;
using XListBox = Framework::UI::Experimental::WListBox;
using TmsUtils::Any;
using TmsUtils::MakeDelegate;
using Number = unsigned long long;

// Tests use this data source as the other side of the bindings in kListItems. Rows, columns and
// selection live in public fields that a test may change directly, but then it has to call
// UpdateListeners itself; SetRows and Select do both. The lists answer through the setters and the
// On... methods, which end up in Record, so a test can compare the order of events and can act in
// the middle of one.
class ListBoxTestDS : public DataSource<ListBoxTestDS> {
public:
    using Str = TmsStringT<wchar_t>;

    ListBoxTestDS() {
        SetRows(
            L"<itemData guid='a' text='Ash'/><itemData guid='b' text='Beech'/><itemData guid='c' "
            L"text='Cedar'/>"
            L"<itemData guid='d' text='Dogwood'/>");
        columns.LoadFromString(
            L"<c><itemData text='Tree' xpath='@text' length='100'/><itemData text='Age' xpath='@age'/></c>");
        // Editors belong to columns by position. Both entries open the dialog "editor", but only
        // the second, for the Age column, has a hot spot. EditorsOpenOverTheirCells depends on the
        // first column having none.
        editors.LoadFromString(
            L"<c><editorData editor='editor' doesKillFocusCommit='1'/><editorData "
            L"editor='editor' hotSpotRight='1' hotSpotBottom='1'/></c>");
    }
    // The names must match the paths in kListItems. Whatever a list writes through a TwoWay
    // binding needs a setter here, while the rest is registered for reading or as a method.
    void FillDataSourceMap() {
        RegisterProperty<&ListBoxTestDS::GetRows>(L"Rows");
        RegisterProperty<&ListBoxTestDS::GetColumns>(L"Columns");
        RegisterProperty<&ListBoxTestDS::GetImages>(L"Images");
        RegisterProperty<&ListBoxTestDS::GetEditors>(L"Editors");
        RegisterReadWriteProperty<&ListBoxTestDS::GetSelection, &ListBoxTestDS::SetSelection>(L"Selection");
        RegisterReadWriteProperty<&ListBoxTestDS::GetChecked, &ListBoxTestDS::SetChecked>(L"Checked");
        RegisterReadWriteProperty<&ListBoxTestDS::GetEditing, &ListBoxTestDS::SetEditing>(L"Editing");
        RegisterReadWriteProperty<&ListBoxTestDS::GetColumn, &ListBoxTestDS::SetColumn>(L"Column");
        RegisterReadWriteProperty<&ListBoxTestDS::GetDrop, &ListBoxTestDS::SetDrop>(L"Drop");
        RegisterProperty<&ListBoxTestDS::GetSize>(L"Size");
        RegisterProperty<&ListBoxTestDS::GetItem>(L"Item");
        RegisterProperty<&ListBoxTestDS::GetSearch>(L"Search");
        RegisterProperty<&ListBoxTestDS::GetWrong>(L"Wrong");
        RegisterMethod<&ListBoxTestDS::OnActivate>(L"OnActivate");
        RegisterMethod<&ListBoxTestDS::OnClick>(L"OnClick");
        RegisterMethod<&ListBoxTestDS::OnDelete>(L"OnDelete");
        RegisterMethod<&ListBoxTestDS::OnCopy>(L"OnCopy");
        RegisterMethod<&ListBoxTestDS::OnDrag>(L"OnDrag");
    }

    // The items are wrapped in a container, so an empty string still gives a well-formed document
    // with a root node and no rows. Tests use this to remove all rows at once.
    void SetRows(const wchar_t* items) {
        rows = WXmlDoc();
        rows.LoadFromString(Str::Format(L"<container>%s</container>", items));
        UpdateListeners(L"Rows");
    }
    // The field is assigned without SetSelection, so neither "writes" nor onEvent notices a change
    // that comes from the source. The node has a guid and nothing else, which means that a list
    // can only find the row by its guid.
    void Select(const wchar_t* guid) {
        WXmlDoc node;
        node.LoadFromString(Str::Format(L"<itemData guid='%s'/>", guid));
        selection = node.GetRootNode();
        UpdateListeners(L"Selection");
    }
    std::wstring Selected() const { return GuidsIn(selection); }
    // Reading also empties the string, so each expectation covers just the events since the
    // previous call.
    std::string TakeEvents() { return std::exchange(events, {}); }

    WXmlNode GetRows() { return rows.GetRootNode(); }
    WXmlNode GetColumns() { return columns.GetRootNode(); }
    Framework::ImageList GetImages() { return images; }
    WXmlNode GetEditors() { return editors.GetRootNode(); }
    WXmlNode GetSelection() { return selection; }
    void SetSelection(const WXmlNode& node) {
        // A deep copy keeps the selection independent of the node that the list passes in, even if
        // the rows are replaced later.
        selection = node.Clone(true);
        ++writes;
        // The empty text leaves the event string as it is, but onEvent still runs. A written
        // selection therefore counts as an event for tests that close a dialog in the middle of
        // one. If that happens, the next line runs after the list's dialog was closed.
        Record("");
        UpdateListeners(L"Selection");
    }
    WXmlNode GetChecked() { return checked; }
    void SetChecked(const WXmlNode& node) { checked = node; }
    int GetEditing() { return editing; }
    void SetEditing(int value) { editing = value; }
    int GetColumn() { return column; }
    void SetColumn(int value) { column = value; }
    Framework::DropDataPtr GetDrop() { return drop; }
    void SetDrop(const Framework::DropDataPtr& data) {
        drop = data;
        if (drop) drop->effect = 2;
    }
    // The value is a delegate that returns the size, not the size itself. While isReady is false
    // the property is an empty Any, which is how a source says that it cannot provide its rows
    // yet.
    Any GetSize() { return isReady ? Any(MakeDelegate<&ListBoxTestDS::Count>(this)) : Any(); }
    Any GetItem() { return MakeDelegate<&ListBoxTestDS::MakeItem>(this); }
    Any GetSearch() { return MakeDelegate<&ListBoxTestDS::Search>(this); }
    // A plain number stands where the list "wrong" expects delegates, both for its size and for
    // its items. The list has to stay empty instead of calling it.
    Any GetWrong() { return 7; }

    WXmlDoc rows, columns, editors;
    Framework::ImageList images{new Framework::ImageListBase};
    WXmlNode selection, checked;
    Framework::DropDataPtr drop;
    int writes = 0, editing = 0, column = -1;
    // Counts the calls of MakeItem since the source was created and is not reset, so the limits in
    // a test apply to all of its steps together.
    Number requestedRows = 0;
    bool isReady = true;
    // Called by Record after the text was appended. It may close the dialog whose list is just
    // reporting the event, so a list must expect to be gone when a setter or method of this source
    // returns.
    std::function<void()> onEvent;

private:
    Number Count() { return 1'000'000; }
    // Builds one row on request. Row 250, for example, gets the text "Row 250" and the age 50. The
    // item has no guid, yet the tests expect the row number as the guid of the selection, such as
    // "2" after a click on row 2. The casts to int are sufficient because Count stays at a
    // million.
    WXmlNode MakeItem(Number row) {
        ++requestedRows;
        WXmlDoc item;
        item.LoadFromString(Str::Format(L"<itemData text='Row %d' age='%d'/>", int(row), int(row) % 100));
        return item.GetRootNode();
    }
    // Just the text "c7" has a match, at row 77. Everything else, including the "c" that is there
    // after the first key, gives the largest Number, which means not found. Reaching row 77 by two
    // keys thus proves that the list collects the typed characters.
    Number Search(const Str& text, Number, Number) { return text == L"c7" ? 77ull : ~0ull; }
    void OnActivate() { Record("activate "); }
    void OnClick() { Record("click "); }
    void OnDelete() { Record("delete "); }
    void OnCopy() { Record("copy "); }
    void OnDrag() { Record("drag "); }
    // The text is added first, so that onEvent already sees the event that it is called for.
    void Record(const char* event) {
        events += event;
        if (onEvent) onEvent();
    }
    std::string events;
};
DataSourceFactory<ListBoxTestDS> listBoxSource(L"frame");

// Several kinds of list over the same source. "list" reports everything at once, "drop" writes its
// selection only on a commit, "below" has no binding for its selection, and "virtual" takes its
// rows from delegates instead of "items". Lists that share the Rows or Selection property affect
// each other when they are open together, so each dialog contains only those that a test needs.
constexpr const wchar_t* kListItems =
    LR"xml(
<itemData guid="list" type="listBoxEx" items="*Bind(DataSource=ListBoxTestDS;Path=Rows)" multipleSelect="1"
  siblingNavigation="1" customSize="300,120" contextMenu="rowMenu" headerItems="*Bind(DataSource=ListBoxTestDS;Path=Columns)"
  editors="*Bind(DataSource=ListBoxTestDS;Path=Editors)"
  currentSelection="*Bind(DataSource=ListBoxTestDS;Path=Selection;BindType=TwoWay;UpdateType=Immediate)"
  isEditing="*Bind(DataSource=ListBoxTestDS;Path=Editing;BindType=TwoWay;UpdateType=Immediate)"
  subItem="*Bind(DataSource=ListBoxTestDS;Path=Column;BindType=TwoWay;UpdateType=Immediate)"
  onDrop="*Bind(DataSource=ListBoxTestDS;Path=Drop;BindType=TwoWay;UpdateType=Immediate)"
  onItemActivate="*Bind(DataSource=ListBoxTestDS;Path=OnActivate;UpdateType=Immediate)"
  onItemClick="*Bind(DataSource=ListBoxTestDS;Path=OnClick;UpdateType=Immediate)"
  onDeleteItem="*Bind(DataSource=ListBoxTestDS;Path=OnDelete;UpdateType=Immediate)"
  onCopyItem="*Bind(DataSource=ListBoxTestDS;Path=OnCopy;UpdateType=Immediate)"
  onBeginDrag="*Bind(DataSource=ListBoxTestDS;Path=OnDrag;UpdateType=Immediate)"/>
<itemData guid="below" type="listBoxEx" items="*Bind(DataSource=ListBoxTestDS;Path=Rows)" siblingNavigation="1"
  autoHeight="1" minHeight="10" collapsibleGroups="1" imageList="*Bind(DataSource=ListBoxTestDS;Path=Images)"
  showCheckBoxes="1" checkedItems="*Bind(DataSource=ListBoxTestDS;Path=Checked;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="virtual" type="listBoxEx" virtualSize="*Bind(DataSource=ListBoxTestDS;Path=Size)"
  virtualIndexToItem="*Bind(DataSource=ListBoxTestDS;Path=Item)"
  virtualSearchToIndex="*Bind(DataSource=ListBoxTestDS;Path=Search)"
  headerItems="*Bind(DataSource=ListBoxTestDS;Path=Columns)"
  currentSelection="*Bind(DataSource=ListBoxTestDS;Path=Selection;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="wrong" type="listBoxEx" virtualSize="*Bind(DataSource=ListBoxTestDS;Path=Wrong)"
  virtualIndexToItem="*Bind(DataSource=ListBoxTestDS;Path=Wrong)"/>
<itemData guid="drop" type="listBoxEx" items="*Bind(DataSource=ListBoxTestDS;Path=Rows)" viewMode="droplist"
  currentSelection="*Bind(DataSource=ListBoxTestDS;Path=Selection;BindType=TwoWay;UpdateType=OnCommit)"
  onItemActivate="*Bind(DataSource=ListBoxTestDS;Path=OnActivate;UpdateType=Immediate)"/>
<itemData guid="cells" type="listBoxEx" items="*Bind(DataSource=ListBoxTestDS;Path=Rows)" viewMode="icon"
  fitCaptionMaxWidth="0" gridSize="(2,2)" iconSize="20"/>
<itemData guid="cut" type="button" userCaption="Cut"/>
<itemData guid="field" type="editBox"/>)xml";

// Adds dialogs, a docker and a main frame to the configuration of the base class and finds lists
// and cells for the tests. A test usually prepares the source, calls Show, sends input to screen
// positions from Cell, and then compares what arrived in the source.
class ListBoxTest : public WindowTest {
protected:
    ListBoxTest()
        : WindowTest(kListItems,
                     L"<commandBarData guid='bar' type='toolbar'><toolbar/></commandBarData><commandBarData "
                     L"guid='rowMenu' type='menu'><menu><item guidRef='cut'/></menu></commandBarData>") {
        // The creator is replaced before any dialog is shown, so every list box that a test opens
        // is made by the platform's own function.
        Framework::UI::Experimental::GetPlatformElementCreators().listBoxControl = [](auto&&... arguments) {
            return Framework::UI::ElementCreation::CreatePlatformListBoxControl(arguments...);
        };
        // The base class receives items and command bars as text; the other parts are added to its
        // loaded configuration here. The item "drop" appears in a dialog, a popup and a docker, so
        // the same list can be tested in all three places.
        WXmlDoc more;
        more.LoadFromString(
            LR"(<more><dialogs><dialog guid="lists" modeless="true"><container guid="lists-content">
                  <item guidRef="list" dock="top"/><item guidRef="below" dock="top"/></container></dialog>
                <dialog guid="held" modeless="true"><container guid="held-content">
                  <item guidRef="drop" dock="top"/></container></dialog>
                <dialog guid="grid" modeless="true"><container guid="grid-content">
                  <item guidRef="cells" dock="left"/></container></dialog>
                <dialog guid="large" modeless="true"><container guid="large-content">
                  <item guidRef="virtual" dock="top"/><item guidRef="wrong" dock="top"/></container></dialog>
                <dialog guid="editor" popUp="true" initialFocus="field"><container guid="editor-content">
                  <item guidRef="field" dock="fill"/></container></dialog>
                <dialog guid="popup" popUp="true"><container guid="popup-content">
                  <item guidRef="drop" dock="fill"/></container></dialog></dialogs>
                <dockers><dockerData guid="panel" caption="Panel"><item guidRef="drop" dock="top"/></dockerData></dockers>
                <frame><container guid="Framework_MainFrame-layout"><dockHost guid="panels" orientation="horizontal"
                  categories="host+view+docker" dock="fill"/></container></frame></more>)");
        const WXmlNode root = manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().GetRootNode();
        // The dialogs are added one by one to the "dialogs" node that exists already, whereas
        // "dockers" and "frame" are added below as whole nodes under the root.
        for (const WXmlNode& dialog : more.GetRootNode().GetNodes(L"dialogs/dialog"))
            root.GetNode(L"dialogs").Graft(dialog);
        for (const wchar_t* part : {L"dockers", L"frame"}) root.Graft(more.GetRootNode().GetNode(part));
    }

    void Show(const wchar_t* dialog) {
        uiMgr.ShowDialog(dialog, manager.GetDataContext());
        Run();
    }
    void Close(const wchar_t* dialog) { uiMgr.HideOrDestroyFrame(dialog, manager.GetDataContext()); }
    bool IsOpen(const wchar_t* dialog) { return uiMgr.IsFrameOpen(dialog, manager.GetDataContext()); }
    // The dialog must be open and contain the item, because the result is dereferenced at once.
    // The reference is valid only as long as the dialog exists; tests that close it look the list
    // up again.
    static XListBox& List(const wchar_t* item, const wchar_t* dialog = L"lists") {
        return *Get<XListBox>(item, dialog);
    }
    // Returns screen coordinates, as the pointer, GetPixel and GetWindowRect use them. The row is
    // counted among the children of the root, so with groups, row 1 is the second group and not
    // the second visible line. A row that does not exist gives an empty rectangle.
    static CRect Cell(XListBox& list, int row, int column = 0) {
        const auto index = list.GetModel()->GetChildIndex(row, list.GetModel()->GetRoot());
        CRect rect;
        if (index) list.GetListElement()->GetItemRect(rect, *index, column);
        return list.GetListElement()->GetElement()->ClientToScreen(rect);
    }
    void ClickCell(XListBox& list, int row, int column = 0) { Click(Cell(list, row, column).CenterPoint()); }

    // Initialized after the base class, which provides the manager, and before the body of the
    // constructor. The cast throws if the name belongs to a source of another type. This is the
    // same object that the bindings use, so tests can read and change it directly.
    ListBoxTestDS& source =
        dynamic_cast<ListBoxTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"ListBoxTestDS"));
};

}  // namespace

TEST_F(ListBoxTest, AClickSelectsAndWritesCopies) {
    Show(L"lists");
    XListBox& list = List(L"list");
    ClickCell(list, 1);
    EXPECT_EQ(source.Selected(), L"b");
    // A single row is written as the item itself, while several rows are written inside a
    // container, as the click with the Control key shows below.
    EXPECT_EQ(source.selection.GetName(), L"itemData");
    EXPECT_EQ(source.TakeEvents(), "click ");

    display.PressKey(VK_CONTROL);
    ClickCell(list, 3);
    display.ReleaseKey(VK_CONTROL);
    EXPECT_EQ(source.Selected(), L"bd");
    EXPECT_EQ(source.selection.GetName(), L"container");

    // When the source changes the selection, the list shows it, but does not write it back. A GUID without a
    // row selects nothing.
    source.writes = 0;
    source.Select(L"c");
    Run();
    std::vector<TmsItemIndex> rows;
    list.GetListElement()->GetSelectedItems(rows, 0);
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0].GetRow(), 2);
    source.Select(L"nobody");
    Run();
    list.GetListElement()->GetSelectedItems(rows, 0);
    EXPECT_TRUE(rows.empty());
    EXPECT_EQ(source.writes, 0);
}

// Both rows have the guid "a", so the guid alone cannot tell them apart. The written selection
// comes back to the list through UpdateListeners, and this must neither move the selection to the
// other row nor select both.
TEST_F(ListBoxTest, OneOfTwoRowsWithTheSameNameStaysSelected) {
    source.SetRows(L"<itemData guid='a' text='1'/><itemData guid='a' text='2'/>");
    Show(L"lists");
    ClickCell(List(L"list"), 0);
    EXPECT_EQ(source.selection.Attribute(L"@text").GetString(), L"1");
    Run();
    std::vector<TmsItemIndex> rows;
    List(L"list").GetListElement()->GetSelectedItems(rows, 0);
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0].GetRow(), 0);
}

TEST_F(ListBoxTest, TheSelectionSurvivesNewRows) {
    Show(L"held");
    XListBox& held = List(L"drop", L"held");
    held.GetListElement()->TakeFocus();
    Key(VK_DOWN);
    Key(VK_DOWN);
    const wchar_t* const newRows = L"<itemData guid='x'/><itemData guid='a'/><itemData guid='b'/>";
    // Two presses of Down have selected "b" in row 1. In the new rows it is in row 2, so a list
    // that remembered just the row number would now commit "a".
    source.SetRows(newRows);
    Run();
    EXPECT_EQ(source.Selected(), L"") << "the selection is only written by a commit";
    Key(VK_RETURN);
    EXPECT_EQ(source.Selected(), L"b");
    EXPECT_EQ(source.TakeEvents(), "activate ");
    Key(VK_UP);
    held.GetListElement()->GetElement()->KillFocus();
    // Up has moved from "b" to "a". This commit writes the selection without an activation, unlike
    // the Return key above, which is why no event is expected.
    held.Ok();  // called by the Return key, even if the list does not have the focus
    EXPECT_EQ(source.Selected(), L"a");
    EXPECT_EQ(source.TakeEvents(), "");

    Show(L"lists");
    XListBox& unbound = List(L"below");
    // The rows are still x, a, b, so this click selects "a". The next rows contain only "a", in
    // row 0, and the ones after that put it back into row 1. Nothing runs between the two changes,
    // and without a bound selection the list has to keep track of the row by itself.
    ClickCell(unbound, 1);
    source.SetRows(L"<itemData guid='a'/>");
    source.SetRows(newRows);
    Run();
    std::vector<TmsItemIndex> rows;
    unbound.GetListElement()->GetSelectedItems(rows, 0);
    ASSERT_EQ(rows.size(), 1u);
    EXPECT_EQ(rows[0].GetRow(), 1);
}

TEST_F(ListBoxTest, AClickHitsItsRowEvenIfNewRowsArriveMeanwhile) {
    const struct {
        const wchar_t *rows, *selected;
        const char* events;
    } cases[] = {
        {L"<itemData guid='x'/><itemData guid='a'/><itemData guid='b'/>", L"b", "click "},
        {L"<itemData guid='b'/>", L"b", "click "},
        {L"<itemData guid='x'/><itemData guid='a'/>", L"b", ""},
    };
    Show(L"lists");
    XListBox& list = List(L"list");
    for (const auto& [rows, selected, events] : cases) {
        source.SetRows(L"<itemData guid='a'/><itemData guid='b'/><itemData guid='c'/>");
        // The row "b" is at the same place in every round, so without this pause the next press
        // could count as the second half of a double click.
        Run(1000);
        display.MovePointer(Cell(list, 1).CenterPoint());
        display.PressButton();
        Run();
        source.SetRows(rows);
        Run();
        display.ReleaseButton();
        Run();
        EXPECT_EQ(source.TakeEvents(), events) << TmsPlatform::ToUtf8(rows);
        EXPECT_EQ(source.Selected(), selected) << TmsPlatform::ToUtf8(rows);
    }
    source.SetRows(L"<itemData guid='a'/><itemData guid='b'/>");
    Run(1000);
    // Both clicks hit the same place within a short time, but the first one hits "a" and the
    // second one "x". A double click would have reported "activate".
    Click(Cell(list, 0).CenterPoint());
    source.SetRows(L"<itemData guid='x'/><itemData guid='a'/>");
    Run();
    Click(Cell(list, 0).CenterPoint());
    EXPECT_EQ(source.TakeEvents(), "click click ")
        << "two different rows were clicked, which is no double click";
}

TEST_F(ListBoxTest, KeysSelectReportAndMoveToTheNextList) {
    Show(L"lists");
    XListBox& list = List(L"list");
    ClickCell(list, 0);
    source.TakeEvents();
    Key(VK_DOWN);
    EXPECT_EQ(source.Selected(), L"b");
    Key(VK_DELETE);
    Key('C', {VK_CONTROL});
    // Without the Control key the letter must not copy, so the expected text contains "copy" only
    // once.
    Key('C');
    EXPECT_EQ(source.TakeEvents(), "delete copy ");
    Key(VK_RETURN);
    EXPECT_EQ(source.TakeEvents(), "activate ");

    Key(VK_END);
    EXPECT_EQ(source.Selected(), L"d");
    // Down in the last row leaves the list for the first row of "below", and the list that was
    // left writes an empty selection. Up in that first row leads back to the last row, which is
    // selected again.
    Key(VK_DOWN);
    EXPECT_FALSE(list.GetListElement()->IsActiveList());
    XListBox& below = List(L"below");
    EXPECT_TRUE(below.GetListElement()->IsActiveList());
    TmsItemIndex current;
    below.GetListElement()->GetCurrentItem(current);
    EXPECT_EQ(current.GetRow(), 0);
    EXPECT_EQ(source.Selected(), L"");
    Key(VK_UP);
    list.GetListElement()->GetCurrentItem(current);
    EXPECT_EQ(current.GetRow(), 3);
    EXPECT_EQ(source.Selected(), L"d");
    below.SetItemVisibility(0);
    Run();
    Key(VK_DOWN);
    EXPECT_EQ(source.Selected(), L"d") << "a hidden list is skipped";
}

TEST_F(ListBoxTest, ColumnsShareTheWidth) {
    const struct {
        // In the first case the widths add up to 293, somewhat less than the 300 of the list. Half
        // of that is 147, the fixed column takes 100, and 46 remain for the column without a
        // length. In the second case "10+" is a minimum, which the text exceeds. The three columns
        // of the last case need 441, more than the list has.
        const wchar_t* lengths[3];
        std::vector<int> widths;
    } cases[] = {{{L"100", L"", L"50%"}, {100, 46, 147}},
                 {{L"10+", L"20", L""}, {64, 20, 208}},
                 {{L"0", L"", L""}, {147, 147, 147}}};
    Show(L"lists");
    XListBox& list = List(L"list");
    const int all = list.GetListElement()->GetElement()->GetRect().Width();
    ASSERT_EQ(all, 300);
    for (const auto& each : cases) {
        source.columns.LoadFromString(TmsStringT<wchar_t>::Format(
            L"<c><itemData xpath='@text' length='%s'/><itemData length='%s'/><itemData length='%s'/></c>",
            each.lengths[0], each.lengths[1], each.lengths[2]));
        // The document is loaded again in place, which no list notices until the listeners are
        // told.
        source.UpdateListeners(L"Columns");
        Run();
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(Cell(list, 0, i).Width(), each.widths[static_cast<size_t>(i)], 12)
                << each.lengths[0] << ' ' << i;
    }
}

TEST_F(ListBoxTest, ChecksAreWrittenInTheOrderOfTheRows) {
    Show(L"lists");
    XListBox& list = List(L"below");
    // The rows are checked from bottom to top, but "ac" is expected, so the order of the clicks
    // does not matter.
    for (const int row : {2, 0}) {
        const CRect cell = Cell(list, row);
        // Eight pixels from the left edge is inside the check box. A click in the middle of the
        // row would hit the text.
        Click({cell.left + 8, cell.CenterPoint().y});
    }
    EXPECT_EQ(GuidsIn(source.checked), L"ac");
    EXPECT_EQ(source.checked.GetName(), L"container");
    source.checked = {};
    source.UpdateListeners(L"Checked");
    Run();
    // Clearing the source must also clear the marks in the rows themselves, in either spelling of
    // the attribute.
    EXPECT_FALSE(source.GetRows().DoesNodeExist(L"itemData[@check='1' or @check='true']"));
}

TEST_F(ListBoxTest, AnImageThatArrivesLateIsShown) {
    source.SetRows(L"<itemData guid='a' icon='late'/>");
    Show(L"lists");
    SkBitmap red;
    red.allocN32Pixels(16, 16);
    red.eraseColor(SK_ColorRED);
    const auto picture =
        TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewBitmap());
    picture->SetBitmap(red);
    // The row has referred to "late" since before the list was shown. The picture is added to the
    // image list that the source already returned, and the test itself tells no listeners, so the
    // list has to notice the change of the image list.
    source.images->SetItem(L"late", picture.get());
    Run();
    const CRect cell = Cell(List(L"below"), 0);
    // The check box comes first in this list, so the icon is further to the right, and this point
    // is inside it.
    EXPECT_EQ(display.GetPixel({cell.left + 28, cell.CenterPoint().y}), SK_ColorRED);
}

TEST_F(ListBoxTest, ItsHeightFollowsItsGroups) {
    source.SetRows(
        L"<itemData text='None'><container/></itemData><itemData text='Trees'>"
        L"<container><itemData text='Ash'/><itemData text='Beech'/></container></itemData>");
    Show(L"lists");
    XListBox& list = List(L"below");
    const auto lines = [&] {
        // The division drops the remainder, so a border that is thinner than a row does not count
        // as a line.
        return list.GetListElement()->GetElement()->GetRect().Height() / Cell(list, 0).Height();
    };
    // Two groups and the two rows of the second group make four lines. A click on that group
    // collapses it, and two lines are left.
    EXPECT_EQ(lines(), 4);
    ClickCell(list, 1);
    EXPECT_EQ(lines(), 2);
    std::vector<TmsItemIndex> rows;
    list.GetListElement()->GetSelectedItems(rows, 0);
    EXPECT_TRUE(rows.empty()) << "groups cannot be selected, not even empty ones";
}

TEST_F(ListBoxTest, AGridIsAsLargeAsItsCells) {
    Show(L"grid");
    XListBox& list = List(L"cells", L"grid");
    EXPECT_GT(Cell(list, 1).left, Cell(list, 0).left);
    // The grid has two columns, so cell 3 is below cell 1 and beside cell 2.
    EXPECT_EQ(Cell(list, 3).TopLeft(), CPoint(Cell(list, 1).left, Cell(list, 2).top));
    EXPECT_EQ(list.GetListElement()->GetExtraWidth(), 0) << "no scroll bar";
}

TEST_F(ListBoxTest, EditorsOpenOverTheirCells) {
    Show(L"lists");
    XListBox& list = List(L"list");
    // The rectangle stays empty if the editor has no window, so the same function tells where the
    // editor is and whether it is open.
    const auto editorRect = [&] {
        CRect rect;
        const HWND window = uiMgr.GetFrameHandle(L"editor", nullptr).GetWindow();
        if (window) GetWindowRect(window, &rect);
        return rect;
    };
    // The first click selects the row. The second click opens the editor, but only after a delay, because
    // this click could be the start of a double click. Only a click on a hot spot would open the editor at
    // once, and the first column has no hot spot.
    ClickCell(list, 1);
    display.Run(2 * GetDoubleClickTime());
    ClickCell(list, 1);
    EXPECT_EQ(source.editing, 0);
    Run(2 * GetDoubleClickTime());
    EXPECT_EQ(source.editing, 1);
    EXPECT_EQ(source.column, 0);
    // The intersection equals the cell, so the editor covers all of it, but may be larger.
    EXPECT_TRUE(CRect(editorRect() & Cell(list, 1)) == Cell(list, 1));

    // Tab goes to the next column, and from the last column to the first column of the next row.
    // The editor thus moves from row 1 to row 2, the row of "c", which the steps below rely on.
    Key(VK_TAB);
    EXPECT_EQ(source.column, 1);
    EXPECT_EQ(editorRect().left, Cell(list, 1, 1).left);
    Key(VK_TAB);
    EXPECT_EQ(source.column, 0);
    EXPECT_TRUE(editorRect().PtInRect(Cell(list, 2).CenterPoint()));
    Key(VK_ESCAPE);
    EXPECT_EQ(source.editing, 0);
    EXPECT_TRUE(editorRect().IsRectEmpty());
    Key(VK_F2);
    EXPECT_EQ(source.editing, 1);
    Key(VK_ESCAPE);

    // An editor moves with its row, and closes when the row is removed.
    source.editing = 1;
    source.UpdateListeners(L"Editing");
    Run();
    EXPECT_FALSE(editorRect().IsRectEmpty());
    // "c" moves from row 2 to row 3, and the open editor has to follow it.
    source.SetRows(
        L"<itemData guid='x'/><itemData guid='y'/><itemData guid='z'/><itemData guid='c' text='Cedar'/>");
    Run();
    EXPECT_TRUE(editorRect().PtInRect(Cell(list, 3).CenterPoint()));
    Key(VK_RETURN);
    EXPECT_TRUE(editorRect().IsRectEmpty()) << "Return closes the editor";
    EXPECT_TRUE(list.GetListElement()->IsActiveList());
    Key(VK_F2);
    EXPECT_FALSE(editorRect().IsRectEmpty());
    // Without a row the editor has to close, and the list must also write this to the source, or
    // the source would still claim that an editor is open.
    source.SetRows(L"");
    Run();
    EXPECT_TRUE(editorRect().IsRectEmpty());
    EXPECT_EQ(source.editing, 0);
}

TEST_F(ListBoxTest, AMillionRowsAreLoadedOnDemand) {
    Show(L"large");
    XListBox& list = List(L"virtual", L"large");
    EXPECT_LT(source.requestedRows, 100u);
    ClickCell(list, 2);
    EXPECT_EQ(source.Selected(), L"2");
    Key('C');
    Key('7');
    EXPECT_EQ(source.Selected(), L"77");
    Key(VK_END);
    EXPECT_EQ(source.Selected(), L"999999");
    // The pause separates the searches. If the earlier letters were still remembered, the text
    // could become "c7c7", which Search does not find.
    Run(3000);
    display.Type(L"c7");
    Run();
    EXPECT_EQ(source.Selected(), L"77") << "text from an input method searches, too";
    EXPECT_LT(source.requestedRows, 500u);
    // A width with "+" depends on the texts in the column. The limit below shows that the list
    // measures some of the rows and does not load the whole million.
    source.columns.LoadFromString(L"<c><itemData xpath='@text' length='10+'/><itemData xpath='@age'/></c>");
    source.UpdateListeners(L"Columns");
    Run();
    EXPECT_GT(Cell(list, 0).Width(), 40);
    EXPECT_LT(source.requestedRows, 10'000u);

    EXPECT_EQ(List(L"wrong", L"large").GetModel()->leafCount, 0);
}

TEST_F(ListBoxTest, ASourceMayProvideItsRowsLater) {
    source.isReady = false;
    Show(L"large");
    XListBox& list = List(L"virtual", L"large");
    source.isReady = true;
    source.UpdateListeners(L"Size");
    Run();
    // A direct call must not drop the rows from the delegates, although this list has no "items".
    // The click afterwards needs them.
    list.OnItemsChanged();
    ClickCell(list, 2);
    EXPECT_EQ(source.Selected(), L"2");
    EXPECT_LT(source.requestedRows, 100u);

    // If the source is not ready, "virtualSize" has no value, and the list shows the rows in "items" instead.
    // This list has no "items", so it becomes empty.
    source.isReady = false;
    source.UpdateListeners(L"Size");
    Run();
    list.OnItemsChanged();
    EXPECT_EQ(list.GetModel()->leafCount, 0);
}

TEST_F(ListBoxTest, AChoiceInAPanelOrPopupActivates) {
    // The docker needs a main frame with a dock host, which the constructor added as "panels". The
    // popup needs an owner with a rectangle to open at instead.
    WMainFrame* const main = uiMgr.CreateMainFrame(
        manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().GetRootNode().GetNode(L"frame"),
        manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 800, 500, SWP_NOZORDER | SWP_SHOWWINDOW);
    WBasePopupDialogOwner owner;
    owner.uiManager = &uiMgr;
    owner.launchSiteRect = CRect(400, 300, 450, 320);
    const std::pair<const wchar_t*, std::function<void()>> places[] = {
        {L"panel", [&] { uiMgr.ShowDocker(L"panel", manager.GetDataContext(), false, nullptr); }},
        {L"popup", [&] { uiMgr.ShowPopupDialog(L"popup", &owner, true, false); }}};
    for (const auto& [place, show] : places) {
        show();
        Run();
        // Both places click the same row. Clearing the selection makes the second choice a change
        // again, so that it is written, too.
        source.selection = {};
        ASSERT_TRUE(Get<XListBox>(L"drop", place));
        // The first event is the written selection and just sets the flag; the second is the
        // activation, which closes the frame while the list is still reporting it. "place" is
        // copied because it is a structured binding, and "isWritten" starts as false for each
        // place.
        source.onEvent = [&, place = place, isWritten = false]() mutable {
            if (std::exchange(isWritten, true)) uiMgr.HideOrDestroyFrame(place, nullptr);
        };
        ClickCell(List(L"drop", place), 2);
        source.onEvent = {};
        EXPECT_EQ(source.TakeEvents(), "activate ");
        EXPECT_FALSE(uiMgr.IsFrameOpen(place, nullptr));
    }
}

TEST_F(ListBoxTest, RowsMayBeRemovedWhileTheyAreDragged) {
    Show(L"lists");
    const CPoint start = Cell(List(L"list"), 1).CenterPoint();
    display.MovePointer(start);
    display.PressButton();
    // Fifteen pixels are enough to turn the press into a drag. No click is reported before it.
    MoveTo(start + CPoint(0, 15));
    EXPECT_EQ(source.TakeEvents(), "drag ");
    source.SetRows(L"");
    Run();
    // The button is still down, but the dragged row no longer exists. The last move and the
    // release must cope with that, and the list must simply stay empty.
    MoveTo(start + CPoint(0, 20));
    display.ReleaseButton();
    Run(1000);
    EXPECT_EQ(List(L"list").GetModel()->leafCount, 0);
}

TEST_F(ListBoxTest, TheMenuKeyOpensTheMenuBelowTheRow) {
    Show(L"lists");
    XListBox& list = List(L"list");
    // Returns the top of the open menu, or 0 if there is none. It closes all popups before it
    // returns, so the next call cannot find an old menu.
    const auto menuTop = [&] {
        CRect rect;
        for (WFrameWindow* frame : uiMgr.GetOpenFrames())
            if (dynamic_cast<IPopup*>(frame->GetVisual()))
                frame->GetVisual()->GetWindow()->GetWindowRect(&rect);
        uiMgr.CloseAllPopups();
        Run();
        return rect.top;
    };
    display.Click(Cell(list, 1).CenterPoint(), 2);
    Run();
    EXPECT_EQ(menuTop(), Cell(list, 1).CenterPoint().y + 1) << "a right click opens the menu at the pointer";
    list.GetListElement()->TakeFocus();
    Key(VK_APPS);
    // Row 1 is still the current one after the right click. The key has no pointer position, so
    // the menu opens at the lower edge of the row.
    EXPECT_EQ(menuTop(), Cell(list, 1).bottom);
}

// The source closes the dialog in the first, second, third or fourth event.
TEST_F(ListBoxTest, TheListMayBeDestroyedByItsEvents) {
    // Each step looks up its list when it is called, because every round opens a new dialog and
    // the list of the round before is gone.
    const std::function<void()> steps[] = {
        [&] { ClickCell(List(L"list"), 1); },
        [&] { display.DoubleClick(Cell(List(L"list"), 1).CenterPoint()); },
        [&] {
            List(L"list").GetListElement()->TakeFocus();
            Key(VK_DOWN);
        },
        [&] {
            List(L"list").GetListElement()->TakeFocus();
            Key(VK_DELETE);
        },
    };
    for (const auto& step : steps)
        for (int event = 1; event < 5; ++event) {
            // A step may cause fewer events than the number at which the dialog would close. Then
            // it is still open afterwards and is closed below. There are no expectations: the test
            // fails by crashing when a list uses itself after an event destroyed it.
            Show(L"lists");
            int count = 0;
            source.onEvent = [&] {
                if (++count == event) Close(L"lists");
            };
            step();
            // The function refers to "count" and "event", which end with this round, so it is
            // removed before anything else can call it. The longer run gives delayed work of the
            // destroyed list a chance to happen, and keeps clicks of two rounds apart.
            source.onEvent = {};
            Run(1000);
            if (IsOpen(L"lists")) Close(L"lists");
            source.selection = {};
            Run();
        }
}

TEST_F(ListBoxTest, RowsGrowWithTheDensityAndChangeColorWithTheScheme) {
    source.SetRows(
        L"<itemData guid='a' text='Ash' age='120' icon='guid://StockIcon::Info'/><itemData guid='b' "
        L"text='Beech' age='90'/><itemData guid='c' text='Cedar with a long name'/>"
        L"<itemData guid='d' text='Dogwood'/>");
    Show(L"lists");
    ClickCell(List(L"list"), 1);
    // Pictures are written only if the environment variable names a folder, so a normal run leaves
    // no files.
    const auto save = [&](const char* name) {
        if (const char* const folder = std::getenv("TMS_PICTURES"))
            display.SavePng(std::string(folder) + "/list-box-" + name + ".png");
    };
    save("light");
    const int height = Cell(List(L"list"), 0).Height();
    // This point is three pixels below the last row, where the list shows just its own background.
    const auto ground = [&] {
        const CRect last = Cell(List(L"list"), 3);
        return display.GetPixel({last.right - 3, last.bottom + 3});
    };
    EXPECT_EQ(ground(), Glazier::SchemeColorAt(Glazier::Color_Field).ToSkColor());
    Glazier::Schemes().Select(true);
    Run();
    EXPECT_EQ(ground(), Glazier::SchemeColorAt(Glazier::Color_Field).ToSkColor());
    save("dark");
    // The scheme is shared by the whole process, so it is set back for the tests that follow.
    Glazier::Schemes().Select(false);

    std::vector<DisplayMonitor> monitors = display.GetMonitors();
    // 192 is twice the usual 96 dots per inch, so an open list must double the height of its rows.
    // Two pixels are allowed for rounding.
    for (DisplayMonitor& monitor : monitors) monitor.dpi = 192;
    display.SetMonitors(monitors);
    Run();
    save("double");
    EXPECT_NEAR(Cell(List(L"list"), 0).Height(), 2 * height, 2);
}
