// Lists of painted rows in dialogs and pop-ups, also with faulty sources.

#include "containers/BasePopupDialogOwner.h"
#include "core/DragDrop.h"
#include "core/PlatformCreators.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/things.h"
#include "platform/kernel/text.h"
#include "platform/ole/data.h"
#include "platform/utils/any.h"
#include "platform/windows/desktop.h"
#include "xplatform/lists/ContentListBox.h"
#include "xplatform/lists/NavigableListCompositeEntry.h"

using Framework::DropDataPtr;
using Framework::UI::Experimental::WContentListBox;

namespace {

using Row = unsigned long long;

// Provides `size` rows and records what the list reports.
class ContentRowsDS : public DataSource<ContentRowsDS> {
public:
    using Str = TmsStringT<wchar_t>;
    using Any = TmsUtils::Any;
    using KeyEvent = Framework::UI::IPlatformElement::KeyEvent;

    // The framework creates the source, so the tests reach it through this pointer. The source
    // created last wins.
    ContentRowsDS() { live = this; }
    // Clears the pointer only if it still refers to this object. If a newer source was created
    // before this one is destroyed, the newer one stays reachable.
    ~ContentRowsDS() { live = live == this ? nullptr : live; }
    void FillDataSourceMap() {
        RegisterProperty<&ContentRowsDS::GetItems>(L"Items");
        RegisterProperty<&ContentRowsDS::GetEditors>(L"Editors");
        RegisterProperty<&ContentRowsDS::GetSizeDelegate>(L"Size");
        RegisterProperty<&ContentRowsDS::GetItemDelegate>(L"Item");
        RegisterProperty<&ContentRowsDS::GetEventDelegate>(L"Event");
        RegisterProperty<&ContentRowsDS::GetKeyDelegate>(L"Key");
        RegisterProperty<&ContentRowsDS::GetNumberDelegate>(L"Number");
        RegisterReadWriteProperty<&ContentRowsDS::GetSelection, &ContentRowsDS::SetSelection>(L"Selection");
        RegisterReadWriteProperty<&ContentRowsDS::GetHot, &ContentRowsDS::SetHot>(L"Hot");
        RegisterReadWriteProperty<&ContentRowsDS::GetEditing, &ContentRowsDS::SetEditing>(L"Editing");
        RegisterReadWriteProperty<&ContentRowsDS::GetEdited, &ContentRowsDS::SetEdited>(L"Edited");
        RegisterReadWriteProperty<&ContentRowsDS::GetDrop, &ContentRowsDS::SetDrop>(L"Drop");
        RegisterReadWriteProperty<&ContentRowsDS::GetPlace, &ContentRowsDS::SetPlace>(L"Place");
        RegisterMethod<&ContentRowsDS::OnActivate>(L"OnActivate");
        RegisterMethod<&ContentRowsDS::OnDrag>(L"OnDrag");
        RegisterMethod<&ContentRowsDS::OnKey>(L"OnKey");
    }

    WXmlNode GetItems() { return items.GetRootNode(); }
    WXmlNode GetEditors() {
        WXmlDoc document;
        document.LoadFromString(L"<editors><editorData editor='editor'/></editors>");
        return document.GetRootNode();
    }
    Any GetSizeDelegate() { return TmsUtils::MakeDelegate<&ContentRowsDS::GetSize>(this); }
    Any GetItemDelegate() { return TmsUtils::MakeDelegate<&ContentRowsDS::GetItem>(this); }
    Any GetEventDelegate() { return TmsUtils::MakeDelegate<&ContentRowsDS::OnEvent>(this); }
    Any GetKeyDelegate() { return TmsUtils::MakeDelegate<&ContentRowsDS::GetKey>(this); }
    Any GetNumberDelegate() { return TmsUtils::MakeDelegate<&ContentRowsDS::GetNumber>(this); }
    Row GetSize() { return size; }
    // The key stays with a row when rows are inserted above it. Row 1 has the key "1" at first;
    // after one insertion it is row 2, and 2 - 1 gives "1" again. Without keys, the list gets an
    // empty string.
    Str GetKey(Row row) { return hasKeys ? Str::Format(L"%d", static_cast<int>(row) - added) : Str(); }
    // The inverse of GetKey: with one row added, the key "1" gives row 2. If ten rows were
    // removed, it gives -9, which becomes a huge number as an unsigned Row and so lies beyond the
    // size. That is how a removed row is recognized.
    Row GetNumber(const Str& key) { return static_cast<Row>(std::wcstol(key.c_str(), nullptr, 10) + added); }
    WXmlNode GetItem(Row row) {
        WXmlDoc document;
        // Row 3 gets an element that is no itemData, so that there is a row without a template
        // among valid ones. The format reads an int, hence the cast of the 64-bit row.
        document.LoadFromString(
            Str::Format(row == 3 ? L"<nothing index='%d'/>" : rowXml, static_cast<int>(row)));
        return document.GetRootNode();
    }
    void OnEvent(Row row, Framework::ListData::Event event, Framework::ListData::Item item) {
        // Writes the row, the event and the id of the part, so "1:0 1:1c " stands for event 0
        // without a part and event 1 from part "c", both in row 1.
        log += Str::Format(L"%d:%d%s ", static_cast<int>(row), static_cast<int>(event), item.id);
        Act(L"event");
    }
    WXmlNode GetSelection() { return selection; }
    void SetSelection(const WXmlNode& node) {
        selection = node;
        log += Str::Format(L"select%s ", node.Attribute(L"@index").GetString());
        // The log is written before Act, and no member is used after it, because the action may
        // close the dialog and destroy this source.
        Act(L"select");
    }
    // The hot row is only recorded by SetHot and never given back to the list.
    WXmlNode GetHot() { return {}; }
    void SetHot(const WXmlNode& node) {
        log += Str::Format(L"hot%s ", node.Attribute(L"@index").GetString());
    }
    int GetEditing() { return editing; }
    void SetEditing(const int& value) { editing = value; }
    int GetEdited() { return edited; }
    void SetEdited(const int& value) { edited = value; }
    DropDataPtr GetDrop() { return drop; }
    void SetDrop(const DropDataPtr& data) {
        drop = data;
        // Empty data is stored too, but there is nothing to accept and no action to run.
        if (!data) return;
        // Accepts the drag. DoDragDrop returns this effect at the end, which
        // DragsReportTheDropPosition checks.
        data->effect = DROPEFFECT_COPY;
        Act(L"drop");
    }
    CSize GetPlace() { return place; }
    void SetPlace(const CSize& value) {
        place = value;
        // Keeps the history of cx, since the property itself holds only the last position.
        places.push_back(value.cx);
    }
    void OnActivate() {
        log += L"activate ";
        Act(L"activate");
    }
    void OnDrag() {
        log += L"drag ";
        Act(L"drag");
    }
    void OnKey(KeyEvent event) {
        // Logs only one type of event, so that a key appears once in the log. The action runs for
        // the other types too.
        if (event.type == 1) log += Str::Format(L"key%d ", static_cast<int>(event.key));
        Act(L"key");
    }
    // The rows come from the delegates, so the new document can be empty. It only has to be
    // another node than before, to make the list ask for its rows again. Nothing waits here: until
    // the next Run, the old rows may still be on the screen, which some tests use.
    void AnnounceNewRows() {
        items = WXmlDoc();
        items.LoadFromString(L"<items/>");
        UpdateListeners(L"Items");
    }

    static void Act(const wchar_t* what) {
        // The action is taken out of act before it is called, so that events which it causes
        // cannot start it again. It stays set if the event never comes, which a test can check.
        // The function is static because the action may destroy the source.
        if (act && actAt == what) std::exchange(act, nullptr)();
    }
    static Str TakeLog() { return std::exchange(log, Str()); }

    // This state is static so that it survives the source, which may be destroyed and created
    // again with its dialog. It also survives a test, so the constructor of ContentListTest resets
    // what the tests change.
    static inline ContentRowsDS* live = nullptr;
    static inline Str log, actAt;
    static inline std::function<void()> act;  // called once, during the event `actAt`
    static inline Row size = 0;
    static inline const wchar_t* rowXml = L"";
    static inline std::vector<int> places;
    // An edited row of -1 means that no row is to be edited.
    static inline int editing = 0, edited = -1;
    static inline int added = 0;  // the number of rows inserted at the top; negative: removed there
    static inline bool hasKeys = true;
    WXmlDoc items;
    WXmlNode selection;
    DropDataPtr drop;
    CSize place;
};
const DataSourceFactory<ContentRowsDS> contentRowsFactory(L"frame");

#define ROWS(Path) "*Bind(DataSource=ContentRowsDS;Path=" Path ")"
#define ROWS_TWO_WAY(Path) \
    "*Bind(DataSource=ContentRowsDS;Path=" Path ";BindType=TwoWay;UpdateType=Immediate)"
#define ROWS_EVENT(Path) "*Bind(DataSource=ContentRowsDS;Path=" Path ";UpdateType=Immediate)"
// Leaves out onKey, so that the list "moved" shows what the arrow keys do when no source listens
// to them. LIST adds the binding.
#define MOVED_LIST \
    " type='contentListBox' navigableItemMode='composite' items='" ROWS("Items") "' virtualSize='" ROWS("Size") \
    "' virtualIndexToKey='" ROWS("Key") "' virtualKeyToIndex='" ROWS("Number") \
    "' virtualIndexToItem='" ROWS("Item") "' navigableItemEvent='" ROWS("Event") "' currentSelection='"         \
    ROWS_TWO_WAY("Selection") "' onItemActivate='" ROWS_EVENT("OnActivate") "' onBeginDrag='"                   \
    ROWS_EVENT("OnDrag") "' "
#define LIST MOVED_LIST "onKey='" ROWS_EVENT("OnKey") "' "

// The L prefix of the first literal makes the whole joined string wide, including the parts from
// the macros. Lists with an iconSize of 30 have rows 30 pixels high at the normal scale, so row n
// has its centre at y = 15 + 30 * n; most coordinates in the tests rely on this.
constexpr const wchar_t* listDocument = L"<items><controlResources><toolbar locked='0' hidden='0'/><menu locked='0' hidden='0'/></controlResources>"
    "<itemData guid='list'" LIST "iconSize='30' horizontalStretch='1' hotTrackItem='" ROWS_TWO_WAY("Hot") "' hotTrackInterval='100' "
    "onDragEnter='" ROWS_TWO_WAY("Drop") "' onDragOver='" ROWS_TWO_WAY("Drop") "' onDrop='" ROWS_TWO_WAY("Drop") "' "
    "dropPosition='" ROWS_TWO_WAY("Place") "' isEditing='" ROWS_TWO_WAY("Editing") "' itemToEdit='" ROWS_TWO_WAY("Edited")
    "' editors='" ROWS("Editors") "'/>"
    "<itemData guid='plain'" LIST "/>"
    "<itemData guid='moved'" MOVED_LIST "iconSize='30'/>"
    "<itemData guid='bare' type='contentListBox'/>"
    "<itemData guid='fitting'" LIST "iconSize='30' minHeight='0' autoHeight='1'/>"
    "<itemData guid='field' type='editBox'/>"
    "<itemData guid='opener' userCaption='Open' type='dropDownDlgBtn' dropDownRef='plain'/></items>"
    "<commandBars><commandBarData guid='bar' type='toolbar'><toolbar itemFace='textOnly'><item guidRef='opener'/>"
    "</toolbar></commandBarData></commandBars>"
    "<dialogs><dialog guid='window' modeless='true'><container guid='content'><item guidRef='list' dock='top'/>"
    "<item guidRef='field' dock='bottom'/></container></dialog>"
    "<dialog guid='editor' popUp='true' initialFocus='field'><container guid='typing'><item guidRef='field' dock='fill'/></container></dialog>"
    "<dialog guid='popup' popUp='true'><container guid='inner'><item guidRef='plain' dock='top'/></container></dialog>"
    "<dialog guid='keys' modeless='true'><container guid='moving'><item guidRef='moved' dock='top'/></container></dialog>"
    "<dialog guid='bars' modeless='true'><container guid='top'><toolbar guidRef='bar' dock='top'/></container></dialog>"
    "<dialog guid='empty' modeless='true'><container guid='nothing'><item guidRef='bare' dock='top'/><item guidRef='fitting' dock='top'/></container></dialog>"
    "</dialogs>";

// The tests aim at the parts by their x position: 10 hits the button "b", 50 the caption "c" and
// -15 the check box "k" at the right edge. The %d is filled with the row by GetItem.
constexpr const wchar_t* plainRow =
    L"<itemData index='%d'><container type='listItemComposite' borders='1'>"
    "<itemData type='button' id='b' dock='left' guid='none'/><itemData type='caption' id='c' text='A'/>"
    "<itemData type='checkButton' id='k' dock='right'/></container></itemData>";

class ContentListTest : public FramesTest {
protected:
    ContentListTest() {
        // The static state is set before the dialog opens, because the list may ask for rows as
        // soon as it exists. The last line drops what opening the dialog has logged.
        ContentRowsDS::size = 100;
        ContentRowsDS::rowXml = plainRow;
        ContentRowsDS::act = nullptr;
        ContentRowsDS::editing = 0, ContentRowsDS::edited = -1, ContentRowsDS::added = 0;
        ContentRowsDS::hasKeys = true;
        ContentRowsDS::places.clear();
        Load(listDocument);
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
        ContentRowsDS::TakeLog();
    }

    // Returns null if the dialog is closed or the item is no content list. The tests use this to
    // see whether a list still exists.
    static WContentListBox* List(const wchar_t* item = L"list", const wchar_t* dialog = L"window") {
        return dynamic_cast<WContentListBox*>(Framework::Internal::WUIDriver().GetItemInstance(dialog, item));
    }
    // Converts a point in the list to the screen. A negative x counts from the right edge of the list.
    static CPoint At(int x, int y, WContentListBox* list = List()) {
        if (!list) return {};
        const CRect rect = list->GetPlatformElement()->GetRect();
        // In a list 300 pixels wide, an x of -15 becomes 285, so the check box is hit whatever the
        // width is.
        const CPoint point(x < 0 ? rect.right + x : x, y);
        return list->GetPlatformElement()->ClientToScreen(CRect(point, CSize())).TopLeft();
    }
    void ShowRows(Row size) {
        // The size must be changed before the announcement, which makes the list ask for it.
        ContentRowsDS::size = size;
        ContentRowsDS::live->AnnounceNewRows();
        Run();
    }
    // Only prepares the action. It runs inside the next event of that name, while the list is
    // still handling its input.
    static void RunDuring(const wchar_t* event, std::function<void()> act) {
        ContentRowsDS::actAt = event;
        ContentRowsDS::act = std::move(act);
    }
    std::string Log() { return TmsPlatform::ToUtf8(ContentRowsDS::TakeLog().c_str()); }
};

}  // namespace

TEST_F(ContentListTest, APressActivatesARowAndItsPartsReportClicks) {
    ASSERT_TRUE(List());
    // The point lies in row 1, which covers y from 30 to 60. A press on the caption selects and
    // activates the row before its parts report.
    Click(At(50, 45));
    EXPECT_EQ(Log(), "select1 activate 1:0 1:1c ");
    MoveTo(At(70, 50));
    EXPECT_EQ(Log(), "") << "a move after the click reports nothing";
    Click(At(10, 15));
    EXPECT_EQ(Log(), "0:0 0:2b ") << "a press on a button does not select the row";
    for (const auto& [x, events, hasKeys] : {std::tuple(10, "1:0 1:2b ", true),
                                             {50, "select1 activate 1:0 1:1c ", true},
                                             {10, "1:0 1:2b ", false}}) {
        ContentRowsDS::hasKeys = hasKeys;
        ShowRows(100);
        display.MovePointer(At(x, 45));
        display.PressButton();
        Run();
        // The rows are replaced between press and release. The release must still count for the
        // pressed part, even if the rows have no keys by which to find them again.
        ShowRows(100);
        display.ReleaseButton();
        Run();
        EXPECT_EQ(Log(), events) << "new rows during the click do not change it";
    }
    ContentRowsDS::hasKeys = true;
    ShowRows(100);
    for (const auto& [x, events] :
         {std::pair(10, "2:0 2:2b "), std::pair(50, "select2 activate 2:0 2:1c ")}) {
        // There is no Run before the click, so the old rows are still painted. In the first pass,
        // the row at y = 45 has the key "1", which now leads to row 2. In the second pass, it has
        // the key "0", and with two added rows this leads to row 2 again.
        ++ContentRowsDS::added;
        ContentRowsDS::live->AnnounceNewRows();
        Click(At(x, 45));
        EXPECT_EQ(Log(), events) << "the click hits the row that was painted there, which has moved down";
    }
    for (const int x : {10, 50}) {
        // The row painted there has the key "-1" at first, and added falls from 2 to -8, so the
        // key leads to -9, which is no row. In the second pass, 9 - 18 gives -9 again.
        ContentRowsDS::added -= 10;
        ContentRowsDS::live->AnnounceNewRows();
        Click(At(x, 45));
        EXPECT_EQ(Log(), "") << "the row that was painted there was removed";
    }
    Click(At(-15, 75));
    EXPECT_EQ(Log(), "2:0 2:1k ");
    // The point is in row 3, from 90 to 120. It can be selected and activated, but has no parts
    // that could report a click.
    Click(At(50, 105));
    EXPECT_EQ(Log(), "select3 activate ") << "a row without a template";
    ShowRows(2);
    Click(At(50, 75));
    EXPECT_EQ(Log(), "") << "below the last row";
}

TEST_F(ContentListTest, KeysAndTheRowUnderThePointerAreReported) {
    // The wait is longer than the hotTrackInterval of 100 of this list, so the row under the
    // pointer is reported.
    MoveTo(At(50, 45), 150);
    EXPECT_EQ(Log(), "hot1 ");
    Click(At(50, 45));
    // After scrolling by one row, the same point lies on row 2.
    display.TurnWheel(-1);  // one row
    Run(1000);
    Log();
    Click(At(50, 45));
    EXPECT_EQ(Log(), "select2 activate 2:0 2:1c ");
    display.TurnWheel(200);
    Run();
    for (const int key : {VK_DOWN, int('A'), VK_DELETE}) display.Key(key);
    Run();
    // The virtual key codes of Down, A and Delete are 40, 65 and 46. Only the first 18 characters
    // are compared, so that later entries do not matter.
    EXPECT_EQ(Log().substr(0, 18), "key40 key65 key46 ");
    display.Key(VK_TAB);
    Run();
    // Tab moves the focus to the field below and is not reported as a key.
    EXPECT_EQ(Log(), "");
    EXPECT_FALSE(List()->IsKeyboardFocusOnItem()) << "Tab leaves the list";
    display.Key(VK_TAB, {VK_SHIFT});
    Run();
    EXPECT_TRUE(List()->IsKeyboardFocusOnItem());
}

TEST_F(ContentListTest, KeysContinueFromThePressedRow) {
    uiMgr.ShowDialog(L"keys", manager.GetDataContext());
    Run();
    const auto click = [&](int x, int row) { Click(At(x, 15 + 30 * row, List(L"moved", L"keys"))); };
    // A press on the button does not select its row, but Down must still continue from there:
    // after a press in row 2, it selects row 3.
    for (const auto& [x, row] : {std::pair(10, 2), std::pair(50, 0), std::pair(-15, 1)}) {
        click(x, row);  // on the button, the caption or the check box
        Log();
        display.Key(VK_DOWN);
        Run();
        EXPECT_EQ(Log(), "select" + std::to_string(row + 1) + " ");
    }
}

TEST_F(ContentListTest, ADragWithinItsRowBeginsOnce) {
    ContentRowsDS::rowXml =
        L"<itemData index='%d'><container type='listItemComposite'>"
        L"<itemData type='caption' text='A'/></container></itemData>";
    // A changed rowXml has no effect until new rows are announced.
    ShowRows(50);
    display.MovePointer(At(50, 45));
    display.PressButton();
    Run();
    // Drops the selection and activation that the press logged. The start of the drag repeats
    // both, so they appear again below.
    Log();
    for (const int x : {60, 70}) MoveTo(At(x, 45));
    EXPECT_EQ(Log(), "select1 activate drag ");
}

TEST_F(ContentListTest, ADragMayLeaveItsRowAtOnce) {
    // The pointer starts two pixels above the lower edge of row 1, at 60. The first short move
    // already enters row 2, yet the drag must belong to the pressed row.
    display.MovePointer(At(50, 58));
    display.PressButton();
    Run();
    MoveTo(At(50, 61));  // too short for a drag
    Log();
    MoveTo(At(50, 75));
    EXPECT_EQ(Log(), "select1 activate drag ");
    display.ReleaseButton();
    Run();

    display.PressButton(2);
    Run();
    Log();
    MoveTo(At(50, 15));
    EXPECT_EQ(Log(), "") << "the right button does not drag";
    display.ReleaseButton(2);
    Run();

    display.MovePointer(At(50, 58));
    display.PressButton();
    Run();
    Log();
    // The key "1" of the pressed row now leads to 1 - 10 = -9, so there is nothing left to drag.
    ContentRowsDS::added -= 10;
    ContentRowsDS::live->AnnounceNewRows();
    MoveTo(At(50, 75));
    EXPECT_EQ(Log(), "") << "the source has removed the row";
    display.ReleaseButton();
    Run();
}

TEST_F(ContentListTest, RowsStayWhileThePointerMovesOverThem) {
    // The last step, at 125, is already in row 4, which starts at 120. The click must reach the
    // button that is under the pointer by then, so moving over the rows must not spoil their
    // parts.
    for (int y = 5; y < 130; y += 5) MoveTo(At(50, y));
    Log();
    Click(At(10, 128));
    EXPECT_EQ(Log(), "4:0 4:2b ") << "the first click reaches the button";
}

TEST_F(ContentListTest, PartsShareTheWidthOfTheirRow) {
    using Entry = WNavigableListCompositeEntry<Glazier::Button<Glazier::WCrossPlatformThing>>;
    // The entry is painted into a bitmap that is large enough for the widest case, because its
    // layout can be read only after PaintEntry.
    SkBitmap pixels;
    pixels.allocN32Pixels(400, 100);
    SkCanvas canvas(pixels);
    // Compared with the single part in the third case, the first case moves the left edge from 26
    // to 72, by two parts of 22 pixels and the offset of 2. The part at the right widens the right
    // margin from 9 to 31, again by 22. At 192 dpi, the left edge doubles to 144.
    const struct {
        const wchar_t* parts;
        int dpi;
        CRect row, content;
    } cases[] = {
        {L"<itemData dock='left' leftRightOffset='2'/><itemData dock='left'/><itemData "
         L"dock='right'/><itemData/>",
         96,
         {0, 0, 200, 30},
         {72, 4, 169, 26}},
        {L"<itemData dock='left' leftRightOffset='2'/><itemData dock='left'/><itemData "
         L"dock='right'/><itemData/>",
         192,
         {0, 0, 400, 60},
         {144, 8, 337, 52}},
        {L"<itemData/>", 96, {0, 0, 100, 30}, {26, 4, 91, 26}},
        {L"<itemData dock='left' fixedHeight='0'/><itemData/>", 96, {0, 0, 100, 30}, {4, 4, 91, 26}},
        {L"<itemData dock='left' type='listItemThumbnail'/><itemData/>",
         96,
         {0, 0, 100, 30},
         {26, 4, 91, 26}},
        {L"", 96, {0, 0, 100, 30}, {}},
    };
    for (const auto& [parts, dpi, row, content] : cases) {
        WXmlDoc document;
        document.LoadFromString(Str::Format(L"<itemData><container>%s</container></itemData>", parts));
        // The entry is built directly from the XML, so the case does not depend on the rows of the
        // source; the open list only serves as its owner.
        Entry entry(0, *List(), document.GetRootNode(), {});
        entry.PaintEntry(Framework::DCXCDC(&canvas), Glazier::MetricsForDpi(dpi), row, {}, true);
        EXPECT_TRUE(entry.GetContentRect() == content)
            << entry.GetContentRect().left << " " << TmsPlatform::ToUtf8(parts) << dpi;
    }
}

TEST_F(ContentListTest, DragsReportTheDropPosition) {
    const TmsClip::MimeDataView data({{L"test", {1, 2, 3}}});
    DWORD effect = 0;
    // DoDragDrop returns only when the drag has ended, so the movements are queued before it is
    // called. They must end with a release of the button.
    RunDuring(L"drag", [&] {
        for (const int y : {94, 95, 105, 115})
            display.QueueStep([this, y] { display.MovePointer(At(50, y)); });
        display.QueueStep([this] { ShowRows(1); });  // the row under the pointer is removed during the drag
        display.QueueStep([this] { display.MovePointer(At(50, 100)); });
        // Brings the rows back, so that the last move, to y = 75, finds row 2 as the target of the
        // drop.
        display.QueueStep([this] { ShowRows(100); });
        display.QueueStep([this] { display.MovePointer(At(50, 75)); });
        display.QueueStep([this] { display.ReleaseButton(); });
        effect = Framework::DoDragDrop(data, false);
    });
    display.MovePointer(At(50, 15));
    display.PressButton();
    Run();
    MoveTo(At(50, 25));
    // The press selects and activates row 0, and the start of the drag does so once more. The log
    // was not emptied in between.
    EXPECT_EQ(Log(), "select0 activate select0 activate drag ");
    EXPECT_EQ(effect, DWORD(DROPEFFECT_COPY));
    EXPECT_EQ(ContentRowsDS::places, (std::vector<int>{3, 1, 2, 1}));
    EXPECT_EQ(ContentRowsDS::live->drop->target.Attribute(L"@index").GetInt(), 2);
    // After the drag, a normal click must work as before, with no state left over from the pressed
    // row.
    Click(At(50, 45));
    EXPECT_EQ(Log(), "select1 activate 1:0 1:1c ");
}

// In each event, the source either closes the dialog or announces new rows.
TEST_F(ContentListTest, ListsMayBeDestroyedByTheirEvents) {
    // Starts a drag directly, without the help of OnDrag, so that the action runs in SetDrop while
    // the list is a drop target.
    const auto drag = [&] {
        display.QueueStep([this] { display.MovePointer(At(50, 75)); });
        display.QueueStep([this] { display.MovePointer(At(50, 45)); });
        display.QueueStep([this] { display.ReleaseButton(); });
        display.MovePointer(At(50, 105));
        display.PressButton();
        Run();
        Framework::DoDragDrop(TmsClip::MimeDataView({{L"test", {1}}}), false);
        Run();
    };
    const struct {
        const wchar_t* event;
        std::function<void()> user;
    } cases[] = {
        {L"drop", drag},
        {L"select", [&] { Click(At(50, 45)); }},
        {L"activate", [&] { Click(At(50, 45)); }},
        {L"event", [&] { Click(At(10, 45)); }},
        {L"key", [&] { Click(At(50, 45)), display.Key('A'), Run(); }},
    };
    for (const auto& [event, user] : cases)
        for (const bool closes : {false, true}) {
            // Opens the dialog again for each case, since the case before may have closed it.
            uiMgr.ShowDialog(L"window", manager.GetDataContext());
            Run(1000);
            ASSERT_TRUE(List());
            // OnIdleUpdate makes the new rows take effect while the list is still inside its
            // event. Without it, they would be applied only after the handler had returned, which
            // is easier to survive.
            RunDuring(event, [&] {
                if (closes)
                    uiMgr.DestroyFrame(L"window", manager.GetDataContext());
                else
                    ContentRowsDS::live->AnnounceNewRows(), uiMgr.OnIdleUpdate();
            });
            user();
            // An action that is still set would mean that the event never came and the case tested
            // nothing.
            EXPECT_FALSE(ContentRowsDS::act) << TmsPlatform::ToUtf8(event);
            EXPECT_EQ(List() == nullptr, closes) << TmsPlatform::ToUtf8(event);
        }
}

TEST_F(ContentListTest, EditorsMoveWithTheirRows) {
    // Asks for an editor in the way a source does: it stores the row and announces the property
    // "Edited".
    const auto edit = [&](int row) {
        ContentRowsDS::live->SetEdited(row);
        ContentRowsDS::live->UpdateListeners(L"Edited");
        Run();
    };
    const auto editorPlace = [&] {
        CRect rect;
        GetWindowRect(uiMgr.GetFrameHandle(L"editor", manager.GetDataContext()).GetWindow(), &rect);
        return rect;
    };
    edit(1);
    ASSERT_TRUE(uiMgr.IsFrameOpen(L"editor", manager.GetDataContext()));
    EXPECT_EQ(ContentRowsDS::editing, 1);
    EXPECT_TRUE(editorPlace().PtInRect(At(50, 45)));
    edit(2);
    EXPECT_TRUE(editorPlace().PtInRect(At(50, 75)));
    EXPECT_EQ(ContentRowsDS::editing, 1);

    // Tab moves the editor from row 2 to row 3, whose centre is at y = 105.
    display.Key(VK_TAB);
    Run();
    Run();
    EXPECT_TRUE(editorPlace().PtInRect(At(50, 105))) << editorPlace().top;
    EXPECT_EQ(ContentRowsDS::editing, 1);
    ShowRows(2);
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"editor", manager.GetDataContext()))
        << "the editor closes when its row is removed";
    // With the edited row gone, Tab must neither open the editor again nor leave a row marked for
    // editing.
    display.Key(VK_TAB);
    Run();
    Run();
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"editor", manager.GetDataContext()));
    EXPECT_EQ(ContentRowsDS::editing, 0);
    EXPECT_EQ(ContentRowsDS::edited, -1);
    edit(77);
    EXPECT_EQ(ContentRowsDS::editing, 0) << "no such row";

    ShowRows(100);
    edit(60);
    // Row 60 is far below the visible part. Scrolling makes it the last visible row, with its
    // centre 15 pixels above the lower edge of the list.
    EXPECT_TRUE(editorPlace().PtInRect(At(50, List()->GetPlatformElement()->GetRect().bottom - 15)))
        << "the row was scrolled into view";
    const CRect place = editorPlace();
    display.MovePointer(place.CenterPoint());
    display.TurnWheel(20);
    Run();
    // An editor whose row is scrolled out of view shrinks to one pixel instead of closing, so it
    // can still receive the key that is pressed next.
    EXPECT_EQ(editorPlace().Size(), CSize(1, 1));
    display.Key('7');
    Run();
    EXPECT_EQ(editorPlace(), place) << "typing scrolls the edited row back into view";
    uiMgr.DestroyFrame(L"window", manager.GetDataContext());
    EXPECT_EQ(ContentRowsDS::editing, 0) << "otherwise the next list would open an editor at once";
}

TEST_F(ContentListTest, AnotherScaleKeepsTheTopRow) {
    Click(At(50, 15));
    // Twenty notches scroll by twenty rows, so row 20 is at the top.
    display.TurnWheel(-20);
    Run(1000);
    const std::vector<DisplayMonitor> before = display.GetMonitors();
    const CRect screen(0, 0, 1920, 1080);
    // 192 dpi doubles the scale, so rows are 60 pixels high and y = 30 is the centre of the top
    // row. It must still be row 20.
    display.SetMonitors({{screen, screen, 192, true, L"only"}});
    Run();
    Log();
    Click(At(100, 30));
    EXPECT_EQ(Log().substr(0, 9), "select20 ");
    // The monitors are put back for the code that runs after this test. No assertion above can
    // leave the test early.
    display.SetMonitors(before);
}

TEST_F(ContentListTest, AListIsAsHighAsItsRows) {
    ShowRows(5);
    uiMgr.ShowDialog(L"empty", manager.GetDataContext());
    Run();
    const auto height = [] { return List(L"fitting", L"empty")->GetPlatformElement()->GetRect().Height(); };
    const int before = height();
    ShowRows(3);
    // Comparing two heights leaves out any fixed margin: two rows fewer make the list 60 pixels
    // lower.
    EXPECT_EQ(before - height(), 2 * 30);
}

TEST_F(ContentListTest, TheTooltipOfAPartIsShownInsteadOfThatOfItsRow) {
    // Static, because the methods of a local class cannot use the automatic variables of the
    // function around it.
    static std::wstring described;
    struct Tip : Framework::UI::IPlatformTooltip {
        void Show(const Str& header, const Str& body, CPoint, const CRect&) override {
            described = (header + body).ToStdString();
        }
        void Hide() override {}
        bool IsShowing() const override { return false; }
    };
    auto& create = Framework::UI::Experimental::GetPlatformElementCreators().tooltip;
    // Replaces the creator of tooltips for the whole process. The former one is kept, because it
    // must be put back at the end of the test.
    const auto former = std::exchange(create, [](auto&&...) { return std::make_unique<Tip>(); });
    ContentRowsDS::rowXml =
        L"<itemData index='%d' tooltip='Row'><container type='listItemComposite'>"
        L"<itemData type='button' id='b' dock='left' guid='none' tooltip='Button'/>"
        L"<itemData type='caption' id='c' text='A'/></container></itemData>";
    ShowRows(9);
    for (const auto& [x, text] : {std::pair(10, L"Button"), std::pair(50, L"Row")}) {
        MoveTo(At(x, 15), 2000);
        EXPECT_EQ(described, text);
    }
    // The 300 dots make the caption wider than its row, so the tooltip has to show the full text.
    // The XML parser turns "&lt;" into "<", which must be escaped again because the tooltip takes
    // markup.
    const std::wstring cutOff =
        L"<itemData index='%d'><container type='listItemComposite'><itemData type='caption' id='c' "
        L"text='a&lt;b" +
        std::wstring(300, L'.') + L"'/></container></itemData>";
    ContentRowsDS::rowXml = cutOff.c_str();
    ShowRows(9);
    MoveTo(At(50, 45), 2000);
    EXPECT_TRUE(described.starts_with(L"<p style='white-space:pre'>a&lt;b...")) << "the text is escaped";
    create = former;
}

// Some data sources do not return a new node when the selection changes, but change the node that they
// returned before.
TEST_F(ContentListTest, ASelectionChangedInPlaceIsShown) {
    ContentRowsDS& source = *ContentRowsDS::live;
    // The node is put into the source without SetSelection, so the source keeps returning the same
    // node and only its guid changes.
    WXmlDoc document;
    document.LoadFromString(L"<itemData/>");
    source.selection = document.GetRootNode();
    const auto colorWhenSelected = [&](const wchar_t* row) {
        source.selection.Attribute(L"@guid").SetString(row);
        source.UpdateListeners(L"Selection");
        List()->InvalidateItem(false);
        Run();
        // The pixel lies near the top of row 1, which covers y from 30 to 60. Its colour must
        // depend on whether row 1 or row 2 is selected.
        return display.GetPixel(At(30, 35));
    };
    EXPECT_NE(colorWhenSelected(L"1"), colorWhenSelected(L"2"));
}

TEST_F(ContentListTest, AListInAPopupClosesLikeAMenu) {
    // The owner supplies the rectangle next to which the pop-up opens, in place of a button that a
    // user would have clicked.
    WBasePopupDialogOwner owner;
    owner.uiManager = &uiMgr;
    owner.launchSiteRect = CRect(400, 300, 450, 320);
    ASSERT_FALSE(uiMgr.ShowPopupDialog(L"popup", &owner, true, false).IsEmpty());
    Run();
    WContentListBox* const list = List(L"plain", L"popup");
    ASSERT_TRUE(list);
    MoveTo(At(50, 25, list));  // the second row: without "iconSize", rows are hardly higher than their text
    display.TurnWheel(-1);
    Run();
    Click(At(50, 25, list));
    // The pointer is over the second row, which is row 1; after one notch, row 2 is there. The
    // entries after the activation are left out of the comparison.
    EXPECT_EQ(Log().substr(0, 17), "select2 activate ") << "a notch of the wheel scrolls by one row";
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"popup", nullptr));
}

TEST_F(ContentListTest, AButtonOpensAList) {
    uiMgr.DestroyFrame(L"window", manager.GetDataContext());
    uiMgr.ShowDialog(L"bars", manager.GetDataContext());
    Run();
    CRect button;
    ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"opener", button));
    // The second pass shows that the button can open its list again after a choice has closed it.
    for (int time = 0; time < 2; ++time) {
        Click(button.CenterPoint());
        WContentListBox* const list = List(L"plain", L"plain_dialog");
        ASSERT_TRUE(list) << time;
        MoveTo(At(50, 40, list), 1000);
        // Comparing the pointers also notices a list that was closed and replaced by a new one in
        // the meantime.
        ASSERT_EQ(List(L"plain", L"plain_dialog"), list)
            << "the list stays open while the pointer is over it";
        Click(At(50, 25, list));
        EXPECT_EQ(Log().substr(0, 17), "select1 activate ");
        EXPECT_FALSE(List(L"plain", L"plain_dialog"));
        Run(1000);
    }
}

TEST_F(ContentListTest, IncompleteListsAndInvalidRowsDoNoHarm) {
    uiMgr.ShowDialog(L"empty", manager.GetDataContext());
    Run();
    WContentListBox* const bare = List(L"bare", L"empty");
    ASSERT_TRUE(bare);
    // This list has no items, no size and no delegates, so the click, the wheel and the key find
    // no row to work on.
    Click(At(20, 20, bare));
    display.TurnWheel(-3);
    display.Key(VK_DOWN);
    Run();
    uiMgr.DestroyFrame(L"empty", manager.GetDataContext());
    Run();
    ContentRowsDS::rowXml =
        L"<itemData index='%d' icon='no such picture'><container><itemData type='listItemImage' icon='no "
        L"such picture'/>"
        L"<itemData type='unheard of' dock='left'/><itemData type='colorButton' color='4294901760' "
        L"dock='right'/></container></itemData>";
    // The largest 64-bit number of rows. Their total height at 30 pixels each does not fit into 64
    // bits, yet the row at y = 45 must still be found as row 1. Its parts name missing pictures
    // and an unknown type.
    ShowRows(~Row(0));
    Click(At(2, 45));  // in the second row, beside its controls
    EXPECT_EQ(Log().substr(0, 17), "select1 activate ");
}
