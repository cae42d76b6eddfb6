// The element "variableItemListBox": selecting, editing, dragging and dropping its items.

#include <cstdlib>

#include "binding/IDataContext.h"
#include "controls/grids/VariableItemListBox.h"
#include "core/DragDrop.h"
#include "platform/bindery/provider.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/ole/data.h"
#include "tests/support/outside-data.h"
#include "tests/support/window.h"

namespace {

// The data source that every bound attribute of the lists reads and writes. The list changes it
// through the property setters and its events arrive through the registered methods, which add a
// word to the log; tests push their own changes with Load and SetEditing.
class VariableListTestDS : public DataSource<VariableListTestDS> {
public:
    // Each value indexes both names and nodes, so names must keep this order. Count only gives
    // nodes its size.
    enum { Items, Selection, Hot, Editor, Count };
    static constexpr const wchar_t* names[] = {L"Items", L"Selection", L"Hot", L"Editor"};

    void FillDataSourceMap() {
        using DS = VariableListTestDS;
        RegisterReadWriteProperty<&DS::Get<Items>, &DS::Set<Items>>(L"Items");
        RegisterReadWriteProperty<&DS::Get<Selection>, &DS::Set<Selection>>(L"Selection");
        RegisterReadWriteProperty<&DS::Get<Hot>, &DS::Set<Hot>>(L"Hot");
        RegisterReadWriteProperty<&DS::Get<Editor>, &DS::Set<Editor>>(L"Editor");
        RegisterReadWriteProperty<&DS::GetEditing, &DS::SetEditing>(L"Editing");
        RegisterReadWriteProperty<&DS::GetWheel, &DS::SetWheel>(L"Wheel");
        RegisterReadWriteProperty<&DS::GetWidth, &DS::SetWidth>(L"Width");
        // DropOver serves both the enter and the over attribute of the list. It shares its getter
        // with Drop, because the list only hands drop data over and reads nothing useful back.
        RegisterReadWriteProperty<&DS::GetDrop, &DS::SetOver>(L"DropOver");
        RegisterReadWriteProperty<&DS::GetDrop, &DS::SetDrop>(L"Drop");
        RegisterProperty<&DS::GetImages>(L"Images");
        RegisterMethod<&DS::OnActivate>(L"OnActivate");
        RegisterMethod<&DS::OnAdd>(L"OnAdd");
        RegisterMethod<&DS::OnDelete>(L"OnDelete");
        RegisterMethod<&DS::OnCopy>(L"OnCopy");
        RegisterMethod<&DS::OnPaste>(L"OnPaste");
        RegisterMethod<&DS::OnDrag>(L"OnDrag");
    }
    template <int i>
    WXmlNode Get() {
        return nodes[i];
    }
    template <int i>
    void Set(const WXmlNode& node) {
        nodes[i] = node;
        // The name announced here has to match the one registered in FillDataSourceMap, or the
        // bound list would not be told of the change.
        UpdateListeners(names[i]);
    }
    int GetEditing() { return editing; }
    void SetEditing(int value) {
        editing = value;
        UpdateListeners(L"Editing");
    }
    unsigned GetWidth() { return width; }
    // Unlike the other setters this one notifies nobody; the width is only recorded for the test
    // to compare.
    void SetWidth(unsigned value) { width = value; }
    int GetWheel() { return 0; }
    // Written straight to the log and not through Report, so a turn of the wheel never uses up
    // onEvent. GetWheel stays at 0 whatever was set.
    void SetWheel(int value) { log += L"wheel" + std::to_wstring(value) + L" "; }
    Framework::DropDataPtr GetDrop() { return {}; }
    // Accepts every drag as a copy. This is the effect that a DragSession gets back from Move.
    void SetOver(const Framework::DropDataPtr& drop) { drop->effect = DROPEFFECT_COPY; }
    // Logs the guids of the target along with the event, so a drop at item "c" reads "drop:c " in
    // the log.
    void SetDrop(const Framework::DropDataPtr& drop) { Report(L"drop:" + GuidsIn(drop->target)); }
    Framework::ImageList GetImages() { return images; }
    void OnActivate() { Report(L"activate"); }
    void OnAdd() { Report(L"add"); }
    void OnDelete() { Report(L"delete"); }
    void OnCopy() { Report(L"copy"); }
    void OnPaste() { Report(L"paste"); }
    void OnDrag() {
        // Logged before onDrag runs, since onDrag may carry out a whole drag and drop. That keeps
        // "drag" ahead of the "drop:" that comes from inside it.
        Report(L"drag");
        if (onDrag) onDrag();
    }

    void Load(int i, const Str& xml) {
        // Documents are added and never removed, so those of earlier loads last as long as the
        // source, even while something still holds a node from them.
        docs.emplace_back().LoadFromString(xml);
        nodes[i] = docs.back().GetRootNode();
        UpdateListeners(names[i]);
    }
    void Report(const std::wstring& event) {
        log += event + L" ";
        // The callback is taken out of onEvent before it is called. It therefore runs for one
        // event only, and an event reported while it runs does not call it again.
        if (onEvent) std::exchange(onEvent, nullptr)();
    }
    std::wstring Selected() { return GuidsIn(nodes[Selection]); }
    // Empties the log as it returns it, so each check sees only what happened since the one
    // before.
    std::wstring TakeLog() { return std::exchange(log, {}); }

    std::vector<WXmlDoc> docs;
    WXmlNode nodes[Count];
    Framework::ImageList images{new Framework::ImageListBase};
    int editing = 0;
    unsigned width = 0;
    std::wstring log;
    std::function<void()> onDrag, onEvent;
};
DataSourceFactory<VariableListTestDS> variableListSourceFactory(L"frame");

// Builds one attribute with a leading space from wide string literals, which the preprocessor's
// neighbours join: items and Items give
// items="*Bind(DataSource=VariableListTestDS;Path=Items;BindType=TwoWay;UpdateType=Immediate)".
// Both arguments must be literals, not variables.
#define BOUND_LIST(name, path) \
    L" " name L"=\"*Bind(DataSource=VariableListTestDS;" \
              L"Path=" path L";BindType=TwoWay;UpdateType=Immediate)\""

// clang-format off
constexpr const wchar_t* variableListItem = L"<itemData guid='list' type='variableItemListBox' %s"
    BOUND_LIST(L"items", L"Items") BOUND_LIST(L"currentSelection", L"Selection") BOUND_LIST(L"hotTrackItem", L"Hot")
    BOUND_LIST(L"editor", L"Editor") BOUND_LIST(L"isEditing", L"Editing") BOUND_LIST(L"mouseWheelRotation", L"Wheel") BOUND_LIST(L"width", L"Width")
    BOUND_LIST(L"onDragEnter", L"DropOver") BOUND_LIST(L"onDragOver", L"DropOver") BOUND_LIST(L"onDrop", L"Drop") BOUND_LIST(L"imageList", L"Images")
    BOUND_LIST(L"onItemActivate", L"OnActivate") BOUND_LIST(L"onAddItem", L"OnAdd") BOUND_LIST(L"onDeleteItem", L"OnDelete")
    BOUND_LIST(L"onCopyItem", L"OnCopy") BOUND_LIST(L"onPasteItem", L"OnPaste") BOUND_LIST(L"onBeginDrag", L"OnDrag")
    L"/><itemData guid='field' type='editBox'/><itemData guid='late' type='variableItemListBox'" BOUND_LIST(L"items", L"Items")
    L" currentSelection='*Bind(DataSource=VariableListTestDS;Path=Selection;BindType=TwoWay;UpdateType=OnLostFocus)'/>";
// clang-format on

class VariableListTest : public WindowTest {
protected:
    // The attributes take the place of %s in the item "list". A derived fixture that passes its
    // own string replaces the defaults altogether, so it has no close buttons, cue text or
    // multiple selection unless it asks for them.
    explicit VariableListTest(
        const wchar_t* attributes =
            L"multipleSelect='1' minHeight='200' cueText='Nothing here' showItemClose='1' "
            L"showAddRows='1' addRowsLabel='Add an item'")
        : WindowTest(Str::Format(variableListItem, attributes).c_str(),
                     L"<commandBarData guid='bar' type='toolbar'><toolbar/></commandBarData>") {
        // The dialogs have to be in the configuration before ShowDialog looks for them.
        // "itemEditor" is the one that the Editor node names in the tests, and "lateLists" holds
        // the list that writes its selection only when it loses the focus.
        for (const wchar_t* const dialog :
             {L"<dialog guid='lists' modeless='true'><container guid='lists-content'>"
              L"<item guidRef='list' dock='top'/><item guidRef='field' dock='top'/></container></dialog>",
              L"<dialog guid='itemEditor' initialFocus='field'><container guid='editor-content'><item "
              L"guidRef='field' dock='top'/>"
              L"</container></dialog>",
              L"<dialog guid='lateLists' modeless='true'><container guid='late-content'>"
              L"<item guidRef='late' dock='top'/><item guidRef='field' dock='top'/></container></dialog>"}) {
            WXmlDoc more;
            more.LoadFromString(dialog);
            manager.GetFrameWorkMgrPriv()
                ->GetAppUIConfig()
                .GetDoc()
                .GetRootNode()
                .GetNode(L"dialogs")
                .Graft(more.GetRootNode());
        }
        uiMgr.ShowDialog(L"lists", manager.GetDataContext());
        Run();
    }
    ~VariableListTest() override { Glazier::Schemes().Select(false); }

    // Looks the list up anew on each call, because a test may close the dialog and show it again.
    // The list must exist, as the result is dereferenced; a test that expects it to be gone calls
    // Get instead.
    static WVariableItemListBox& List() { return *Get<WVariableItemListBox>(L"list", L"lists"); }
    // Each letter is an item: "a" has one line, "b" two, "c" three, "d" four, "e" one again.
    void Fill(std::wstring_view letters) {
        Str xml;
        for (const wchar_t letter : letters) {
            Str text = Str::Format(L"Item %c", letter);
            // The number of extra lines repeats after four letters: "d" gets 3, "e" gets 0 again,
            // "x" gets 23 % 4 = 3 and "y" gets 0. The line break is a character reference, since
            // XML turns a plain one in an attribute into a space.
            for (int i = 0; i < (letter - L'a') % 4; ++i) text += L"&#10;more";
            xml += Str::Format(L"<itemData guid='%c' text='%s'/>", letter, text.c_str());
        }
        source.Load(VariableListTestDS::Items, L"<items>" + xml + L"</items>");
        Run();
    }
    // Gives a screen position measured from the top left corner of an item. The defaults lie in
    // its first line of text, so they hit items of any height.
    static CPoint At(int index, int x = 30, int y = 6) {
        CPoint point = List().GetItemRect(index).TopLeft() + CPoint(x, y);
        List().ClientToScreen(&point);
        return point;
    }
    // Four pixels above the lower edge of the window, near enough to make a drag scroll the list.
    static CPoint BottomEdge() {
        CRect rect;
        List().GetWindowRect(&rect);
        return {rect.left + 30, rect.bottom - 4};
    }
    // Presses on the first item and pulls it far enough to begin a drag. The button is still down
    // afterwards, so the caller has to release it.
    void PullFirst() {
        display.MovePointer(At(0));
        display.PressButton();
        Run();
        // The 60 is the x offset, not y: the pointer goes 30 pixels to the right and stays in the
        // same row, so the order does not change yet.
        MoveTo(At(0, 60));
    }
    void Resize(int width) {
        CRect rect;
        List().GetWindowRect(&rect);
        List().SetWindowPos(nullptr, 0, 0, width, rect.Height(), SWP_NOMOVE | SWP_NOZORDER);
        Run();
    }

    // Set before the body of the constructor shows the dialog. The cast to a reference throws if
    // the data context returns a source of another type.
    VariableListTestDS& source = dynamic_cast<VariableListTestDS&>(
        manager.GetDataContext()->GetDataSourceReference(L"VariableListTestDS"));
};

class PinnedRowListTest : public VariableListTest {
protected:
    PinnedRowListTest() : VariableListTest(L"showAddRows='1' addRowsLabel='Add' addRowsAlwaysOnTop='1'") {}
};
// The minimum height is smaller than usual, so that the items decide the height, and there is
// neither a row for new items nor a close button.
class AutoHeightListTest : public VariableListTest {
protected:
    AutoHeightListTest() : VariableListTest(L"autoHeight='1' minHeight='10'") {}
};

}  // namespace

TEST_F(VariableListTest, ClicksAndKeysSelect) {
    SavePictures("varlist-empty");
    Click(At(0));
    EXPECT_EQ(source.TakeLog(), L"") << "an empty list has no row for new items";
    // Lets the time for a double click pass, so that the next click at this place counts as a
    // single one. Other waits of this length between clicks do the same.
    Run(1000);
    Fill(L"abcde");
    // "d" has four lines and "a" has one. The factor is only three because an item is somewhat
    // higher than its text.
    EXPECT_GT(List().GetItemRect(3).Height(), 3 * List().GetItemRect(0).Height());
    Click(At(0));
    Run(1000);
    ClickWith(VK_SHIFT, At(2));
    EXPECT_EQ(source.Selected(), L"abc");
    SavePictures("varlist");
    ClickWith(VK_CONTROL, At(1));
    EXPECT_EQ(source.Selected(), L"ac");
    // The selection is "ac", and the key goes on from "c", its last entry, to "d". Going on from
    // "b", which was clicked last, would give "c".
    Key(VK_DOWN);
    EXPECT_EQ(source.Selected(), L"d");
    // The guids come in the order of selection, here from "d" upwards, and not in the order of the
    // list.
    Key(VK_HOME, {VK_SHIFT});
    EXPECT_EQ(source.Selected(), L"dcba");
    Key('A', {VK_CONTROL});
    EXPECT_EQ(source.Selected().size(), 5u);
    Key(VK_END);
    EXPECT_EQ(source.Selected(), L"e");

    // The guid differs from that of item "b" in case only and must still find it: the next key
    // down leads to "c".
    source.Load(VariableListTestDS::Selection, L"<itemData guid='B'/>");
    Run();
    Key(VK_DOWN);
    EXPECT_EQ(source.Selected(), L"c");
    // With an editor set, a plain double click would open it. With the control key held, both
    // clicks only toggle "b", so the selection goes from "c" to "cb" and back to "c".
    source.Load(VariableListTestDS::Editor, L"<node editor='itemEditor'/>");
    display.PressKey(VK_CONTROL);
    for (const wchar_t* const selected : {L"cb", L"c"}) {
        Click(At(1));  // the second click follows so soon that it is a double click
        EXPECT_EQ(source.Selected(), selected);
    }
    display.ReleaseKey(VK_CONTROL);
    // An editor opened by the double click would have appeared by the end of this wait.
    Run(1000);
    EXPECT_EQ(source.editing, 0);
}

TEST_F(VariableListTest, TheSelectionIsWrittenWhenTheFocusLeaves) {
    uiMgr.ShowDialog(L"lateLists", manager.GetDataContext());
    Fill(L"abc");
    auto* const late = Get<CWnd>(L"late", L"lateLists");
    CRect rect;
    late->GetWindowRect(&rect);
    // At measures only in the other list, so the position in the first item is worked out by hand.
    Click(rect.TopLeft() + CPoint(30, 8));
    EXPECT_EQ(source.Selected(), L"");
    Get<CWnd>(L"field", L"lateLists")->SetFocus();
    Run();
    EXPECT_EQ(source.Selected(), L"a");
    late->SetFocus();
    Key(VK_DOWN);
    // The item "late" has no attribute for activation, so all that shows here is that the key
    // wrote the selection while the list kept the focus.
    Key(VK_RETURN);
    EXPECT_EQ(source.Selected(), L"b") << "the selection is written before the activation";
}

TEST_F(VariableListTest, ReportsTheItemUnderThePointerAndTheWidth) {
    Fill(L"ab");
    MoveTo(At(1));
    EXPECT_EQ(GuidsIn(source.nodes[VariableListTestDS::Hot]), L"b");
    // The pointer does not move. "e" is as high as "a", so "f" now lies where "b" was and has to
    // be reported without any mouse message from the test.
    Fill(L"ef");
    EXPECT_EQ(GuidsIn(source.nodes[VariableListTestDS::Hot]), L"f");
    Fill(L"");
    EXPECT_EQ(GuidsIn(source.nodes[VariableListTestDS::Hot]), L"");

    Fill(L"abcdabcd");
    for (const int height : {1000, 100}) {  // without and with a scroll bar
        // The width changes along with the height, to 1200 and then 300, so the list has a new
        // width to report in both rounds. A scroll bar narrows the client area and thereby the
        // reported width.
        List().SetWindowPos(nullptr, 0, 0, 200 + height, height, SWP_NOMOVE | SWP_NOZORDER);
        Run();
        CRect client;
        List().GetClientRect(&client);
        EXPECT_EQ(source.width, static_cast<unsigned>(client.Width() - 4)) << height;
    }
}

TEST_F(VariableListTest, KeysAndButtonsReport) {
    Fill(L"ab");
    Click(At(0));
    source.TakeLog();
    // The source only logs these events and leaves its items alone, so "delete" and "add" do not
    // disturb the rows that follow. The same wheel step stands here twice because a repeated equal
    // value must be reported again.
    const struct {
        int key;
        std::initializer_list<int> modifiers;
        std::wstring_view heard;
    } keys[] = {{'C', {VK_CONTROL}, L"copy "},        {'V', {VK_CONTROL}, L"paste "},
                {VK_INSERT, {VK_SHIFT}, L"paste "},   {VK_INSERT, {}, L"add "},
                {VK_DELETE, {}, L"delete "},          {VK_ADD, {VK_CONTROL}, L"wheel120 "},
                {VK_ADD, {VK_CONTROL}, L"wheel120 "}, {VK_RETURN, {}, L"activate "}};
    for (const auto& [key, modifiers, heard] : keys) {
        Key(key, modifiers);
        EXPECT_EQ(source.TakeLog(), heard) << key;
    }
    const CRect item = List().GetItemRect(1);
    MoveTo(At(1));
    SavePictures("varlist-hot");
    // Eight pixels inside the right edge of the item, on its close button.
    display.DoubleClick(At(1, item.right - 8, 8));
    Run();
    EXPECT_EQ(source.TakeLog(), L"delete ") << "a double click must not delete the next item, too";
    EXPECT_EQ(source.Selected(), L"b");
    // The rectangle is in client coordinates, while the display takes screen positions.
    CPoint below = List().GetAddRowsRect().CenterPoint();
    List().ClientToScreen(&below);
    Run(1000);
    display.DoubleClick(below);
    Run();
    EXPECT_EQ(source.TakeLog(), L"add ");

    Get<CWnd>(L"field", L"lists")->SetFocus();
    Key(VK_RETURN);
    EXPECT_EQ(source.TakeLog(), L"") << "the list does not have the focus";
}

TEST_F(VariableListTest, EditorsOpenAndFollowTheirItem) {
    source.Load(VariableListTestDS::Editor, L"<node editor='itemEditor'/>");
    Fill(L"abcdabcd");
    Click(At(1));
    Run(1000);
    // Without an editor the return key reports an activation, as the test above shows; with one it
    // opens the editor just as F2 does.
    for (const int key : {VK_F2, VK_RETURN}) {
        Key(key);
        EXPECT_EQ(source.editing, 1);
        EXPECT_TRUE(uiMgr.IsFrameOpen(L"itemEditor", nullptr));
        SavePictures("varlist-editor");
        Key(VK_ESCAPE);
        EXPECT_EQ(source.editing, 0);
        EXPECT_FALSE(uiMgr.IsFrameOpen(L"itemEditor", nullptr));
        EXPECT_EQ(::GetFocus(), List().m_hWnd);
    }
    Key(VK_DOWN);
    EXPECT_EQ(source.Selected(), L"c") << "the list handles keys again after its editor was closed";
    display.DoubleClick(At(2));
    Run(1000);
    EXPECT_EQ(source.editing, 1);
    // The binding works in both directions: changing the value in the source closes and opens the
    // editor like a key in the list would.
    source.SetEditing(0);
    Run();
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"itemEditor", nullptr));
    source.SetEditing(1);
    Run();
    EXPECT_TRUE(uiMgr.IsFrameOpen(L"itemEditor", nullptr));

    // The editor belongs to "c", which moves from index 2 to index 4. The editor has to follow the
    // guid, not the index, and stand right below the item.
    Fill(L"xyabc");
    CRect editor;
    GetWindowRect(uiMgr.GetFrameHandle(L"itemEditor", nullptr).GetWindow(), &editor);
    CRect item = List().GetItemRect(4);
    List().ClientToScreen(&item);
    EXPECT_NEAR(editor.top, item.bottom, 4);
    Fill(L"xyab");
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"itemEditor", nullptr)) << "the editor closes when its item is removed";
}

TEST_F(VariableListTest, DraggedItemsOfTheListFollowThePointer) {
    Fill(L"aecd");
    // The steps are queued before the drag begins because they must run while it is under way.
    // Each one calls At when it runs, so it measures in the order that the step before has left.
    source.onDrag = [&] {
        display.QueueStep([&] { display.MovePointer(At(2, 30, 44)); });
        display.QueueStep([&] { display.MovePointer(At(2, 30, 45)); });
        display.QueueStep([&] { display.ReleaseButton(); });
        Framework::DoDragDropCross(TmsClip::MimeDataView({{L"Own format", {1}}}), false);
    };
    PullFirst();
    EXPECT_EQ(source.TakeLog(), L"drag drop:c ");
    EXPECT_EQ(source.Selected(), L"a");
    // "c" has three lines and "a" has one, so the heights tell which item is where.
    EXPECT_GT(List().GetItemRect(1).Height(), List().GetItemRect(2).Height()) << "the order is e c a d";

    Fill(L"aecd");
    // With no callback a drag would only be logged, and the empty log at the end proves that none
    // began.
    source.onDrag = {};
    display.MovePointer(At(1));
    display.PressButton();
    Run();
    ::ReleaseCapture();  // a message box does this, for example
    // The button is still down here, but without the capture this movement must not count as
    // pulling the item.
    MoveTo(At(3));
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.TakeLog(), L"");
}

TEST_F(VariableListTest, ADragScrollsAtTheEdgeAndRestoresTheOrderWhenItLeaves) {
    Fill(L"abcdefghijkl");
    // The source only logs the start of the drag, as onDrag is empty. The sessions below then play
    // the part of the drag itself.
    PullFirst();
    display.ReleaseButton();
    Run();
    const int height = List().GetItemRect(0).Height();
    IDataObject* const data = MakeDataObject({}, L"text");
    {
        // The scope matters: a session that ends without Drop leaves the list, and the checks
        // after the block look at the result of that.
        TmsOle::DragSession session(data, DROPEFFECT_COPY);
        session.Move(At(0), MK_LBUTTON);
        // A point in the lower part of "b", which has two lines, so "a" changes places with it.
        session.Move(At(1, 30, 25), MK_LBUTTON);
        EXPECT_GT(List().GetItemRect(0).Height(), height) << "the order is b a c";
        session.Move(BottomEdge(), MK_LBUTTON);
        Run(400);
        EXPECT_GT(List().GetScrollPos(SB_VERT), 20);
        SavePictures("varlist-drag");
    }
    EXPECT_EQ(List().GetItemRect(0).Height(), height);
    {
        IDataObject* const other = MakeDataObject({}, L"text");
        TmsOle::DragSession session(other, DROPEFFECT_COPY);
        // The session goes on using the object, so it keeps a reference of its own. The other
        // object, data, serves several sessions and is released at the end of the test.
        other->Release();
        session.Move(At(0), MK_LBUTTON);
        session.Move(At(1, 30, 25), MK_LBUTTON);
        EXPECT_EQ(List().GetItemRect(0).Height(), height)
            << "this is another drag, which must not move items";
    }
    {
        PullFirst();  // the pointer leaves the list before the program begins the drag
        display.ReleaseButton();
        Click({5, 5});  // the press for the next drag
        TmsOle::DragSession session(data, DROPEFFECT_COPY);
        session.Move(At(0), MK_LBUTTON);
        session.Move(At(1, 30, 25), MK_LBUTTON);
        EXPECT_EQ(List().GetItemRect(0).Height(), height) << "this drag does not belong to the list either";
    }
    const int position = List().GetScrollPos(SB_VERT);
    // Scrolling at the edge is driven by time, so the wait shows that it stopped together with the
    // drag.
    Run(400);
    EXPECT_EQ(List().GetScrollPos(SB_VERT), position);
    EXPECT_EQ(source.TakeLog(), L"drag drag ");

    // An item that the user holds at the lower edge moves towards the end while the list scrolls.
    Fill(L"abcdefghijkl");
    // The list is still scrolled down from the first part, and PullFirst needs the first item in
    // view.
    List().SendMessage(WM_VSCROLL, SB_TOP, 0);
    PullFirst();
    display.ReleaseButton();
    Run();
    {
        TmsOle::DragSession session(data, DROPEFFECT_COPY);
        // All three points are worked out before the first move, so they refer to the order at the
        // start.
        for (const CPoint point : {At(0), At(1, 30, 25), BottomEdge()}) session.Move(point, MK_LBUTTON);
        Run(2000);
        session.Drop(BottomEdge(), 0);
    }
    // "a" has travelled behind the last item, hence the target "l".
    EXPECT_EQ(source.TakeLog(), L"drag drop:l ");
    data->Release();
}

TEST_F(VariableListTest, ItemsAddedDuringADragStayInTheirOrder) {
    Fill(L"cde");
    PullFirst();
    display.ReleaseButton();
    Run();
    IDataObject* const data = MakeDataObject({}, L"text");
    {
        TmsOle::DragSession session(data, DROPEFFECT_COPY);
        for (const int row : {0, 1}) session.Move(At(row, 30, 15), MK_LBUTTON);
        // The items are replaced while the drag is still going on. When the session ends, the list
        // puts its order back, and "x" has to stay in front.
        Fill(L"xcde");
    }
    data->Release();
    List().SendMessage(WM_VSCROLL, SB_TOP, 0);
    Click(At(0));
    EXPECT_EQ(source.Selected(), L"x");
}

TEST_F(VariableListTest, ItemsGrowWhenTheirImagesArrive) {
    // Neither image exists yet, so both items are as high as their text. The first is asked for as
    // "Late" and supplied as "late", so the lookup must ignore case.
    source.Load(VariableListTestDS::Items,
                L"<items><itemData text='Late' image='Late'/><itemData text='None' "
                L"image='missing'/></items>");
    Run();
    const int height = List().GetItemRect(0).Height();
    const auto bitmap =
        TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewBitmap());
    SkBitmap pixels;
    pixels.allocN32Pixels(24, 40);
    pixels.eraseColor(SK_ColorRED);
    bitmap->SetBitmap(pixels);
    // The source announces nothing here; the list has to hear of the new picture from the image
    // list itself.
    source.images->SetItem(L"late", bitmap.get());
    Run();
    // The picture is 40 pixels high and the item adds 4. At 192 dpi, twice the usual 96, the same
    // item measures 88.
    EXPECT_EQ(List().GetItemRect(0).Height(), 44);
    EXPECT_EQ(List().GetItemRect(1).Height(), height);
    Click(At(0));
    SavePictures("varlist-pictures");

    const std::vector<DisplayMonitor> former = display.GetMonitors();
    std::vector<DisplayMonitor> monitors = former;
    for (DisplayMonitor& monitor : monitors) monitor.dpi = 192;
    display.SetMonitors(monitors);
    Run();
    EXPECT_EQ(List().GetItemRect(0).Height(), 88);
    SavePictures("varlist-200");
    display.SetMonitors(former);
}

TEST_F(VariableListTest, ADragFromOutsideOpensTheEditorOfTheItemBelowIt) {
    source.Load(VariableListTestDS::Editor, L"<node editor='itemEditor'/>");
    Fill(L"abc");
    IDataObject* const data = MakeDataObject({}, L"text");
    // The drop comes first because it leaves the editor closed, so the second round starts from
    // the same state. There the drag rests on "b" without a drop, and the wait is long enough for
    // the editor to open.
    for (const bool drops : {true, false}) {
        TmsOle::DragSession session(data, DROPEFFECT_COPY);
        EXPECT_EQ(session.Move(At(1), MK_LBUTTON), DROPEFFECT_COPY);
        if (drops) session.Drop(At(1), 0);
        Run(2000);
        EXPECT_EQ(source.editing, drops ? 0 : 1);
    }
    EXPECT_EQ(source.TakeLog(), L"drop:b ");
    data->Release();
}

TEST_F(VariableListTest, EventsMayDestroyTheList) {
    for (const int key : {VK_DELETE, VK_INSERT}) {
        Fill(L"ab");
        Click(At(0));
        // Runs inside the report of the key, so the list is destroyed while it is still handling
        // that key.
        source.onEvent = [&] { uiMgr.CloseAllFrames(); };
        Key(key);
        EXPECT_FALSE(Get(L"list", L"lists"));
        uiMgr.ShowDialog(L"lists", manager.GetDataContext());
        Run();
    }
}

TEST_F(VariableListTest, ManyItemsScrollAndWrapAgainAfterAResize) {
    Str xml;
    for (int i = 0; i < 10000; ++i) {
        Str text = Str::Format(L"Number %d", i);
        // The first item gets 10002 % 20 = 2 repeats and the last gets 3, which makes it long
        // enough to wrap and to need fewer lines once the list is wider.
        for (int word = 0; word < (10002 - i) % 20; ++word) text += L" and some more";
        xml += Str::Format(L"<itemData guid='n%d' text='%s'/>", i, text.c_str());
    }
    source.Load(VariableListTestDS::Items, L"<items>" + xml + L"</items>");
    Run();
    Click(At(0));
    Key(VK_END);
    const CRect last = List().GetItemRect(9999);
    CRect client;
    List().GetClientRect(&client);
    EXPECT_GE(last.top, 0);
    EXPECT_LE(last.bottom, client.bottom);
    // Going to the last item also brings the row for new items below it into view.
    EXPECT_LE(List().GetAddRowsRect().bottom, client.bottom);
    EXPECT_EQ(source.Selected(), L"n9999");
    SavePictures("varlist-many");
    Resize(client.Width() + 100);
    EXPECT_LT(List().GetItemRect(9999).Height(), last.Height());
    // All items above have become lower as well, so the list must correct its scroll position to
    // keep the end in view.
    EXPECT_LE(List().GetItemRect(9999).bottom, client.bottom);
}

TEST_F(PinnedRowListTest, TheRowForNewItemsStaysVisible) {
    Fill(L"abcdefghijkl");
    CRect client;
    List().GetClientRect(&client);
    // The wheel acts on the window under the pointer.
    MoveTo(At(1));
    display.TurnWheel(-1);
    Run();
    EXPECT_GT(List().GetScrollPos(SB_VERT), 0);
    EXPECT_EQ(List().GetAddRowsRect().bottom, client.bottom);
    EXPECT_EQ(List().GetAddRowsRect().Width(), client.Width());
    SavePictures("varlist-pinned");
    Fill(L"a");
    // With room to spare the row follows the last item directly instead of sitting at the lower
    // edge.
    EXPECT_EQ(List().GetAddRowsRect().top, List().GetItemRect(0).bottom);
}

TEST_F(AutoHeightListTest, IsAsHighAsItsItems) {
    // The lists have 10, 1 and 30 lines of text, so the height must both shrink and grow.
    for (const std::wstring_view letters : {L"abcd", L"a", L"abcdabcdabcd"}) {
        Fill(letters);
        CRect client;
        List().GetClientRect(&client);
        // The client area ends one pixel below the last item, and the first item at 0 shows that
        // nothing is scrolled.
        EXPECT_EQ(client.Height(), List().GetItemRect(static_cast<int>(letters.size()) - 1).bottom + 1);
        EXPECT_EQ(List().GetItemRect(0).top, 0);
    }
    Click(At(1, List().GetItemRect(1).right - 8, 8));
    EXPECT_EQ(source.TakeLog(), L"") << "there is no close button";
}
