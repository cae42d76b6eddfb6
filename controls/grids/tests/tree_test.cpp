// The element "treeControl": its items, selection, names, buttons, drops and check boxes.

#include "binding/IDataContext.h"
#include "controls/grids/TreeCtrl.h"
#include "platform/bindery/provider.h"
#include "platform/comctl/tree-view.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/canvas.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/ole/data.h"
#include "tests/support/window.h"

#include <array>
#include <cstdlib>

using Str = TmsStringT<wchar_t>;

namespace {

// Both ends of the bindings under test meet here. Load parses a document, stores its root node and
// announces it to the tree. What the tree does comes back through the registered setters and
// methods, which keep the value and append a word to `log` or count the write. Tests then take the
// log or the count, which also resets it, so each expectation covers just the steps since the last
// one.
class TreeTestDS : public DataSource<TreeTestDS> {
public:
    // The names registered here are the ones that the Path parts of the bindings refer to. Images
    // and Boxes have no setter, so a test changes them by assigning the field and then calling
    // UpdateListeners itself.
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&TreeTestDS::Get<0>, &TreeTestDS::Set<0>>(L"Items");
        RegisterReadWriteProperty<&TreeTestDS::Get<1>, &TreeTestDS::Set<1>>(L"Selection");
        RegisterReadWriteProperty<&TreeTestDS::Get<2>, &TreeTestDS::Set<2>>(L"Hot");
        RegisterReadWriteProperty<&TreeTestDS::Get<3>, &TreeTestDS::Set<3>>(L"Checked");
        RegisterReadWriteProperty<&TreeTestDS::Get<4>, &TreeTestDS::Set<4>>(L"Templates");
        RegisterReadWriteProperty<&TreeTestDS::GetEditing, &TreeTestDS::SetEditing>(L"Editing");
        RegisterReadWriteProperty<&TreeTestDS::GetName, &TreeTestDS::SetName>(L"Name");
        RegisterReadWriteProperty<&TreeTestDS::GetDrop, &TreeTestDS::SetDrop>(L"Drop");
        RegisterProperty<&TreeTestDS::GetImages>(L"Images");
        RegisterProperty<&TreeTestDS::HasBoxes>(L"Boxes");
        RegisterMethod<&TreeTestDS::OnActivate>(L"OnActivate");
        RegisterMethod<&TreeTestDS::OnDelete>(L"OnDelete");
        RegisterMethod<&TreeTestDS::OnDrag>(L"OnDrag");
        RegisterMethod<&TreeTestDS::OnButton>(L"OnButton");
    }

    // These values index `nodes`, `writes` and `names`, and they must also agree with the literal
    // indices 0 to 4 in FillDataSourceMap. NodeCount stays last, because it gives the arrays their
    // size.
    enum { Items, Selection, Hot, Checked, Templates, NodeCount };
    static constexpr const wchar_t* names[] = {L"Items", L"Selection", L"Hot", L"Checked", L"Templates"};
    template <int i>
    WXmlNode Get() {
        return nodes[i];
    }
    template <int i>
    void Set(const WXmlNode& node) {
        // The node is stored before the listeners are told, so a listener that reads the property
        // back gets the new value.
        nodes[i] = node;
        ++writes[i];
        // Check marks are the one kind of node that is logged, as the text and a sign. Checking A
        // with the children B and C, for example, leaves "A+ B+ C+ ". An invalid node is stored
        // and counted, but not logged.
        if (i == Checked && node.IsValid()) {
            log += node.Attribute(L"@text").GetString().ToStdString() +
                   (node.Attribute(L"@check").GetBool() ? L"+ " : L"- ");
            // Answer replaces the node just stored and makes its own announcement, so the
            // listeners hear of the answer and not of the value the tree has written.
            if (answers) return Answer();
        }
        UpdateListeners(names[i]);
    }
    // Tells the tree that B is not checked, even if the user has just checked it.
    void Answer() {
        docs.emplace_back().LoadFromString(L"<checked><itemData guid='b' check='false'/></checked>");
        nodes[Checked] = docs.back().GetRootNode();
        UpdateListeners(L"Checked");
    }
    // A change that starts at the source. It bypasses Set, so it appears neither in `writes` nor
    // in `log`, and whatever Written and TakeLog return was caused by the tree.
    void Load(int i, const Str& xml) {
        // Every document stays in `docs` as long as the source lives, so loading a new one does
        // not destroy the one that earlier nodes came from.
        docs.emplace_back().LoadFromString(xml);
        nodes[i] = docs.back().GetRootNode();
        UpdateListeners(names[i]);
    }
    Framework::ImageList GetImages() { return images; }
    int HasBoxes() { return hasBoxes; }
    int GetEditing() { return editing; }
    void SetEditing(int value) {
        editing = value;
        UpdateListeners(L"Editing");
    }
    // Names travel in one direction: the tree writes the new name, which is logged, but reading
    // the property gives an empty string. The field for renaming must therefore get its text from
    // the item.
    Str GetName() { return {}; }
    void SetName(const Str& name) { log += L"name:" + name.ToStdString() + L" "; }
    Framework::DropDataPtr GetDrop() { return drop; }
    // The source answers a drag by changing the record it was given: a valid target allows
    // copying, anything else forbids the drop. DragOver is expected to return this effect, so the
    // caller and the source must look at the same record.
    void SetDrop(const Framework::DropDataPtr& record) {
        drop = record;
        if (drop) drop->effect = drop->target.IsValid() ? DROPEFFECT_COPY : DROPEFFECT_NONE;
    }
    void OnActivate() { log += L"activate "; }
    void OnDelete() { log += L"delete "; }
    void OnDrag() { log += L"drag "; }
    void OnButton() { log += L"button "; }

    // The exchange empties the log while returning it. A test that skips an expected entry would
    // find it in front of the next one.
    std::wstring TakeLog() { return std::exchange(log, {}); }
    std::wstring Text(int i) {
        return nodes[i].IsValid() ? nodes[i].Attribute(L"@text").GetString().ToStdString() : L"";
    }
    int Written(int i) { return std::exchange(writes[i], 0); }

    Framework::ImageList images{new Framework::ImageListBase};
    std::vector<WXmlDoc> docs;
    WXmlNode nodes[NodeCount];
    int writes[NodeCount] = {};
    // `hasBoxes` starts at 1 so that the tree "checks" has its check boxes from the beginning.
    int editing = 0, hasBoxes = 1;
    bool answers = false;
    Framework::DropDataPtr drop;
    std::wstring log;
};
DataSourceFactory<TreeTestDS> treeSourceFactory(L"frame");

// Builds one attribute with a two-way binding that is written immediately. The trailing space lets
// several uses stand side by side in one element.
#define TREE_BOUND(name, path) \
    name L"=\"*Bind(DataSource=TreeTestDS;Path=" path L";BindType=TwoWay;UpdateType=Immediate)\" "

// clang-format off
#define TREE_BINDS \
    L"imageList='*Bind(DataSource=TreeTestDS;Path=Images)' " \
    TREE_BOUND(L"items", L"Items") TREE_BOUND(L"currentSelection", L"Selection") TREE_BOUND(L"currentHot", L"Hot") \
    TREE_BOUND(L"changedCheckedItems", L"Checked") TREE_BOUND(L"templates", L"Templates") \
    TREE_BOUND(L"isEditing", L"Editing") TREE_BOUND(L"renameItem", L"Name") TREE_BOUND(L"onDragOver", L"Drop") \
    TREE_BOUND(L"onDrop", L"Drop") TREE_BOUND(L"onItemActivate", L"OnActivate") \
    TREE_BOUND(L"onDeleteItem", L"OnDelete") TREE_BOUND(L"onBeginDrag", L"OnDrag")
// Three trees share one source. "tree" can be edited and has a menu, "checks" takes its check
// boxes from a binding, and "late" binds selection, check marks and names with OnLostFocus, to
// show which of them wait for the focus to leave. "command" is the sole entry of the menu, so
// finding it there proves that the menu is open.
constexpr const wchar_t* treeItems =
    L"<itemData guid='tree' type='treeControl' editable='1' itemMenu='menu' " TREE_BINDS L"/>"
    L"<itemData guid='checks' type='treeControl' showCheckBoxes='*Bind(DataSource=TreeTestDS;Path=Boxes)' " TREE_BINDS L"/>"
    L"<itemData guid='late' type='treeControl' editable='1' showCheckBoxes='1' items='*Bind(DataSource=TreeTestDS;Path=Items)' "
    L"currentSelection='*Bind(DataSource=TreeTestDS;Path=Selection;BindType=TwoWay;UpdateType=OnLostFocus)' "
    L"changedCheckedItems='*Bind(DataSource=TreeTestDS;Path=Checked;BindType=TwoWay;UpdateType=OnLostFocus)' "
    L"renameItem='*Bind(DataSource=TreeTestDS;Path=Name;BindType=TwoWay;UpdateType=OnLostFocus)'/>"
    L"<itemData guid='command' type='button' userCaption='Command'/>";
// The fixture replaces %s with the GUID of one tree, so each test has a single tree in its
// toolbar.
constexpr const wchar_t* treeBars =
    L"<commandBarData guid='bar' type='toolbar'><toolbar><item guidRef='%s'/></toolbar></commandBarData>"
    L"<commandBarData guid='menu' type='menu'><menu><item guidRef='command'/></menu></commandBarData>";
// clang-format on

class TreeControlTest : public WindowTest {
protected:
    explicit TreeControlTest(const wchar_t* item = L"tree")
        : WindowTest(treeItems, Str::Format(treeBars, item).c_str(), L"fill"), item(item) {
        // The size is fixed because tests depend on it: long names must not fit into the width,
        // and the client point (100, 190) must lie below the last row of `family`.
        Tree().GetTopLevelParent()->SetWindowPos(nullptr, 100, 100, 340, 260, SWP_NOZORDER);
        Run();
    }
    ~TreeControlTest() override { Glazier::Schemes().Select(false); }

    WCmnUI_TreeCtrl& Tree() { return *Get<WCmnUI_TreeCtrl>(item); }
    // Each call delivers a complete new document instead of an edit of the former one. The tree
    // has to find out by GUID which items are new, moved, changed or gone.
    void Fill(const Str& rows) {
        source.Load(TreeTestDS::Items, L"<items>" + rows + L"</items>");
        Run();
    }
    // Finds an item by its text, at any level.
    HTREEITEM Item(std::wstring_view text) {
        for (HTREEITEM each = Tree().GetNextItem(nullptr, TVGN_ROOT); each; each = After(each))
            if (TextOf(each) == text) return each;
        return nullptr;
    }
    // Gives the next item in document order: the first child, or else the next sibling of the
    // nearest item on the way up that has one. In `family`, the step after A2 climbs through A1
    // and A and arrives at B. Expansion plays no part, so hidden items are visited, too. The climb
    // from the last item ends at a null parent and returns null.
    HTREEITEM After(HTREEITEM each) {
        if (const HTREEITEM child = Tree().GetNextItem(each, TVGN_CHILD)) return child;
        for (; each; each = Tree().GetNextItem(each, TVGN_PARENT))
            if (const HTREEITEM next = Tree().GetNextItem(each, TVGN_NEXT)) return next;
        return nullptr;
    }
    std::wstring TextOf(HTREEITEM each) {
        // The buffer holds 99 characters and the terminator, which is enough for the long names
        // used below. A longer name would be cut here and could no longer be compared.
        wchar_t text[100] = {};
        TVITEMW record;
        record.mask = TVIF_TEXT, record.hItem = each, record.pszText = text, record.cchTextMax = 100;
        Tree().GetItem(&record);
        return text;
    }
    // The texts of all items, with "-" before those in collapsed branches.
    std::wstring Shown() {
        std::wstring all;
        for (HTREEITEM each = Tree().GetNextItem(nullptr, TVGN_ROOT); each; each = After(each)) {
            CRect rect;
            // The control gives no rectangle for an item below a collapsed parent, which is how
            // hidden items are recognized. With A1 collapsed, `family` gives "A A1 -A2 B -B1 C ".
            if (!Tree().GetItemRect(each, &rect, FALSE)) all += L'-';
            all += TextOf(each) + L' ';
        }
        return all;
    }
    unsigned StateImage(std::wstring_view text) {
        TVITEMW record;
        record.mask = TVIF_STATE, record.hItem = Item(text), record.stateMask = TVIS_STATEIMAGEMASK;
        Tree().GetItem(&record);
        // A tree view keeps the number of the state image in bits 12 to 15, so 0x3000 becomes 3.
        // With check boxes, the tests expect 1 for unchecked, 2 for checked and 3 for mixed.
        return record.state >> 12;
    }
    // A point on the screen. `x` is relative to the left end of the item's text.
    CPoint At(std::wstring_view text, int x = 6) {
        // TRUE asks for the rectangle of the text alone, so a negative `x` reaches what is drawn
        // to its left: -7 is the triangle, or -8 the check box if there is one. The item must not
        // be in a collapsed branch, or there is no rectangle.
        CRect rect;
        EXPECT_TRUE(Tree().GetItemRect(Item(text), &rect, TRUE)) << std::string(text.begin(), text.end());
        CPoint point(rect.left + x, rect.CenterPoint().y);
        Tree().ClientToScreen(&point);
        return point;
    }

    const wchar_t* item;
    // This is the instance from the data context of the window, found by the same name that the
    // bindings use, so changes made here reach the tree.
    TreeTestDS& source =
        dynamic_cast<TreeTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"TreeTestDS"));
};

// Covers the shapes a document can have: A is two levels deep, B sits in a container that must not
// show up as a level of its own, and expand='false' keeps B collapsed although it is at the top
// level.
constexpr const wchar_t* family =
    L"<i guid='a' text='A'><i guid='a1' text='A1'><i guid='a2' text='A2'/></i></i>"
    L"<container><i guid='b' text='B' expand='false'><i guid='b1' text='B1'/></i></container>"
    L"<i guid='c' text='C' bold='true'/>";

TEST_F(TreeControlTest, ShowsTheChangesOfItsDocument) {
    Fill(family);
    EXPECT_EQ(Shown(), L"A A1 -A2 B -B1 C ") << "the top level is expanded at first";
    Click(At(L"B"));
    EXPECT_EQ(source.Text(TreeTestDS::Selection), L"B");
    Click(At(L"A1", -7));  // the triangle of A1
    EXPECT_EQ(Shown(), L"A A1 A2 B -B1 C ");
    SavePictures("treecontrol");
    Click(At(L"B"));
    // Discards the writes made by the clicks, so that the count checked after the next Fill
    // contains nothing but writes caused by the new document.
    source.Written(TreeTestDS::Selection);

    // A gets a new text, B leaves its container and changes places with C, and expand='false' is
    // gone. The GUIDs are the same, so A1 must stay expanded as the user left it, and B must stay
    // collapsed.
    Fill(
        L"<i guid='a' text='New'><i guid='a1' text='A1'><i guid='a2' text='A2'/></i></i>"
        L"<i guid='c' text='C'/><i guid='b' text='B'><i guid='b1' text='B1'/></i>");
    EXPECT_EQ(Shown(), L"New A1 A2 C B -B1 ") << "expanded items stay expanded";
    EXPECT_EQ(TextOf(Tree().GetSelectedItem()), L"B") << "B is still selected after it was moved";
    EXPECT_EQ(source.Written(TreeTestDS::Selection), 0);

    Fill(
        L"<i guid='a' text='A'/><i guid='x' text='X'/><i guid='a' text='Later'><i guid='a' "
        L"text='Below'/></i>");
    EXPECT_EQ(Shown(), L"X Later ")
        << "of items with the same GUID, the later one is shown, but not inside itself";
    EXPECT_FALSE(Tree().GetSelectedItem());
    // The node comes from another document and has nothing but a GUID, so the tree must look for
    // the item by GUID, not by the identity of the node.
    source.Load(TreeTestDS::Selection, L"<i guid='x'/>");
    Run();
    EXPECT_EQ(TextOf(Tree().GetSelectedItem()), L"X");
    // An invalid node stands for a missing document and must empty the tree, not leave the former
    // items in place.
    source.nodes[TreeTestDS::Items] = {};
    source.UpdateListeners(L"Items");
    Run();
    EXPECT_EQ(Shown(), L"");
}

TEST_F(TreeControlTest, WithoutCheckBoxesNothingIsChecked) {
    Fill(family);
    // The click writes the selection to the source, but Set logs just check marks, so the log
    // stays empty for the expectation below.
    Click(At(L"A1"));
    Key(VK_SPACE);
    display.DoubleClick(At(L"A1", -7));  // the triangle of A1
    Run();
    EXPECT_EQ(source.TakeLog(), L"") << "neither checked nor activated";
    EXPECT_EQ(Shown(), L"A A1 -A2 B -B1 C ") << "the second press collapses the item again";
}

TEST_F(TreeControlTest, BranchesAreExpandedAndStaySoWhenTheyMove) {
    // Makes one top-level item with one child for each letter: "A" gives A with A1 below it.
    const auto rows = [](std::wstring_view names) {
        Str all;
        for (const wchar_t name : names)
            all +=
                Str::Format(L"<i guid='%c' text='%c'><i guid='%c1' text='%c1'/></i>", name, name, name, name);
        return all;
    };
    Fill(rows(L"ABCD"));
    // Each case starts from the result of the one before: X is inserted at the front, X and B are
    // removed, A moves to the end, and C and D change places. No expected string contains "-", so
    // neither inserting nor moving may leave a branch collapsed.
    const struct {
        const wchar_t *names, *shown;
    } cases[] = {{L"XABCD", L"X X1 A A1 B B1 C C1 D D1 "},
                 {L"ACD", L"A A1 C C1 D D1 "},
                 {L"CDA", L"C C1 D D1 A A1 "},
                 {L"DCA", L"D D1 C C1 A A1 "}};
    for (const auto& [names, shown] : cases) {
        Fill(rows(names));
        EXPECT_EQ(Shown(), shown);
    }
}

TEST_F(TreeControlTest, KeysAndClicksActivate) {
    Fill(L"<i guid='a' text='A'/><i guid='b' text='B' disableItemActivate='true'/>");
    display.DoubleClick(At(L"A"));
    Run();
    EXPECT_EQ(source.TakeLog(), L"activate ");
    Key(VK_RETURN);
    EXPECT_EQ(source.TakeLog(), L"activate ");
    Tree().GetTopLevelParent()->SetFocus();
    // Ok is called directly, because a key press would go to the window that has the focus and
    // would not show what the tree does without it.
    Tree().Ok();
    EXPECT_EQ(source.TakeLog(), L"") << "the tree does not have the focus";
    Click(At(L"A"));
    Key(VK_DELETE);
    EXPECT_EQ(source.TakeLog(), L"delete ");
    display.DoubleClick(At(L"B"));
    Run();
    EXPECT_EQ(source.TakeLog(), L"");
    // B was selected by the double click before, so this click must both move the selection to A
    // and open the menu.
    display.Click(At(L"A"), 2);
    Run();
    EXPECT_EQ(source.Text(TreeTestDS::Selection), L"A");
    EXPECT_TRUE(Get(L"command", L"menu"));
    // The menu is closed first. Otherwise the next check would find the menu of the click and
    // prove nothing about Shift+F10.
    Key(VK_ESCAPE);
    Key(VK_F10, {VK_SHIFT});
    EXPECT_TRUE(Get(L"command", L"menu")) << "Shift+F10 opens the menu, too";
    Key(VK_ESCAPE);
}

TEST_F(TreeControlTest, RenamesThroughItsSource) {
    source.Load(TreeTestDS::Templates,
                L"<t><i name='one'><container><itemData type='button'/></container></i></t>");
    const Str name = L"A name that is much too long for a tree as narrow as this one is";
    Fill(L"<i guid='a' template='one' text='" + name + L"'/>");
    Tree().UpdateWindow();
    // The item is taken by position, because its text has been shortened and a search for the full
    // name would fail.
    const HTREEITEM first = Tree().GetNextItem(nullptr, TVGN_ROOT);
    EXPECT_TRUE(TextOf(first).ends_with(L"..."));
    const CPoint label = At(TextOf(first));
    // The source selects the item, so it is already selected when the first click arrives while
    // the tree has not been clicked yet. That click must not count as the second click on a
    // selected item, which starts renaming.
    source.nodes[TreeTestDS::Selection] = source.nodes[TreeTestDS::Items].GetNode(L"*");
    source.UpdateListeners(L"Selection");
    Run();
    Click(label);
    // The long run leaves time for a delayed start of editing, so a 0 afterwards means that none
    // is pending.
    Run(1000);
    EXPECT_EQ(source.editing, 0) << "the first click only focuses the tree";
    Click(label);
    Run(1000);
    EXPECT_EQ(source.editing, 1);
    Key(VK_RETURN);
    // Return without typing gives back the full name, so the field must start with the name from
    // the document and not with the shortened text on the screen.
    EXPECT_EQ(source.TakeLog(), L"name:" + name.ToStdString() + L" ");
    EXPECT_EQ(source.editing, 0);
    Key(VK_F2);
    EXPECT_EQ(source.editing, 1);
    display.Type(L"x");
    Run();
    Key(VK_ESCAPE);
    EXPECT_EQ(source.TakeLog(), L"");
    EXPECT_EQ(source.editing, 0);
    ASSERT_TRUE(Get<WCmnUI_TreeCtrl>(item)) << "Escape must only close the field";
    EXPECT_TRUE(Tree().IsWindowVisible());
}

TEST_F(TreeControlTest, ButtonsInARowActOnItsItem) {
    // The attributes that start with @ are looked up in the item that uses the template: "@hint"
    // becomes "Does it" and "@bar" becomes "menu" for A. The third button takes up space just
    // while its item is selected.
    source.Load(
        TreeTestDS::Templates,
        L"<t><i name='one'><container>"
        L"<itemData type='button' tooltip='@hint' onInvoke='*Bind(DataSource=TreeTestDS;Path=OnButton)'/>"
        L"<itemData type='button' flyoutBarRef='@bar' icon='guid://StockIcon::Info'/>"
        L"<itemData type='button' visible='selectedOnly'/></container></i></t>");
    Fill(
        L"<i guid='a' text='A' template='one' hint='Does it' bar='menu' icon='guid://none'/>"
        L"<i guid='b' text='B' tooltip='Just B'/>");
    CRect row, client;
    Tree().GetItemRect(Item(L"A"), &row, FALSE);
    Tree().GetClientRect(&client);
    // Buttons are counted from the right edge, starting with the first of the template. Each is as
    // wide as the row is high and overlaps its neighbor by one pixel. In a row of 21 pixels,
    // button 0 has its middle 10 pixels from the edge, and button 1 is 20 pixels further left.
    const auto at = [&](int button) {
        CPoint point(client.right - row.Height() / 2 - button * (row.Height() - 1), row.CenterPoint().y);
        Tree().ClientToScreen(&point);
        return point;
    };
    MoveTo(at(0));
    Str tip;
    Tree().GetToolTipText(tip);
    EXPECT_EQ(tip, L"Does it");
    EXPECT_EQ(source.Text(TreeTestDS::Hot), L"A");
    Click(at(0));
    EXPECT_EQ(source.TakeLog(), L"button ");
    EXPECT_FALSE(Tree().GetSelectedItem()) << "a click on a button does not select its item";
    Click(At(L"A"));
    SavePictures("treecontrol-buttons");
    // The press starts on a button and ends on another row. An empty log excludes two mistakes at
    // once: invoking the button and starting a drag, which would log "drag ".
    display.MovePointer(at(0));
    display.PressButton();
    display.MovePointer(At(L"B"));
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.TakeLog(), L"") << "the mouse was released outside the button";
    MoveTo(At(L"B"));
    Tree().GetToolTipText(tip);
    EXPECT_EQ(tip, L"Just B");
    Run(1000);
    Click(at(1));
    EXPECT_TRUE(Get(L"command", L"menu"));
    // The list is replaced while the menu is open. A moves down one row and loses its `bar`
    // attribute, but the hot item must follow its GUID and not the row under the pointer.
    Fill(L"<i guid='x' text='X'/><i guid='a' text='A' template='one'/>");
    EXPECT_EQ(source.Text(TreeTestDS::Hot), L"A") << "the open menu still belongs to A";
    Key(VK_ESCAPE);
}

TEST_F(TreeControlTest, DropsReportTheirItem) {
    Fill(family);
    // An empty data object is enough, because DragOver and Drop are called directly and the effect
    // is decided by SetDrop from the target alone.
    const TmsClip::DataPtr data{TmsClip::MimeDataView()};
    const auto client = [&](CPoint point) {
        Tree().ScreenToClient(&point);
        return point;
    };
    EXPECT_EQ(Tree().DragOver(&Tree(), data, 0, client(At(L"A1", 60))), DWORD(DROPEFFECT_COPY));
    EXPECT_EQ(source.drop->position, L"item");
    EXPECT_EQ(source.drop->target.Attribute(L"@text").GetString(), L"A1");
    EXPECT_EQ(Tree().GetNextItem(nullptr, TVGN_DROPHILITE), Item(L"A1"));
    // This point is below the last row, so the record has no valid target. The highlight of the
    // former target must go away as well.
    EXPECT_EQ(Tree().DragOver(&Tree(), data, 0, CPoint(100, 190)), DWORD(DROPEFFECT_NONE));
    EXPECT_EQ(source.drop->position, L"none");
    EXPECT_FALSE(Tree().GetNextItem(nullptr, TVGN_DROPHILITE));
    EXPECT_TRUE(Tree().Drop(&Tree(), data, DROPEFFECT_MOVE, client(At(L"B"))));

    // Now the mouse starts a drag. The press on B selects B, and moving on to C must report the
    // drag without selecting C.
    display.MovePointer(At(L"B"));
    display.PressButton();
    display.MovePointer(At(L"C"));
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.TakeLog(), L"drag ");
    EXPECT_EQ(source.Text(TreeTestDS::Selection), L"B");
}

TEST_F(TreeControlTest, DisabledTrianglesAreGray) {
    Fill(family);
    const CPoint middle = At(L"A", -6);
    // Returns the greatest contrast between any pixel in a square of 10 by 10 around the triangle
    // and the background 8 pixels above its middle. Searching for the maximum avoids depending on
    // the exact shape. The start value 1 is the ratio of two equal colors.
    const auto contrast = [&] {
        Run();
        double most = 1;
        const auto ground = Framework::Theme::ARGB(display.GetPixel({middle.x, middle.y - 8}));
        for (int y = middle.y - 5; y < middle.y + 5; ++y)
            for (int x = middle.x - 5; x < middle.x + 5; ++x)
                most = std::max(
                    most, Glazier::Paint::Contrast(Framework::Theme::ARGB(display.GetPixel({x, y})), ground));
        return most;
    };
    const double enabled = contrast();
    Tree().EnableWindow(FALSE);
    // The second measurement must come after the tree is disabled, while `enabled` holds the
    // earlier one. The factor demands a clear difference, not just another shade.
    EXPECT_GT(enabled, 1.5 * contrast());
}

// All texts move to the right as soon as one item has an icon. At twice the density, all distances double.
TEST_F(TreeControlTest, IconsAreNextToTriangles) {
    Fill(family);
    CRect before, after;
    Tree().GetItemRect(Item(L"A"), &before, TRUE);
    Fill(L"<i guid='a' text='A' icon='guid://StockIcon::Info'><i guid='a1' text='A1' icon='missing'/></i>");
    Tree().GetItemRect(Item(L"A"), &after, TRUE);
    EXPECT_GE(after.left, before.left + 16);
    // The icon stands between the triangle and the text, so the triangle is now about 25 pixels to
    // the left of the text instead of about 7.
    Click(At(L"A", -25));
    EXPECT_EQ(Shown(), L"A -A1 ");
    // Without this pause, the two clicks at the same place could count as a double click. The
    // second click expands A again, so the part at double density starts from the same state.
    Run(1000);
    Click(At(L"A", -25));
    SavePictures("treecontrol-icons");

    const std::vector<DisplayMonitor> former = display.GetMonitors();
    std::vector<DisplayMonitor> monitors = former;
    // 192 is twice the usual 96 dots per inch. The distance to the triangle grows from 25 to 50
    // accordingly, and the tolerances below allow for rounding.
    for (DisplayMonitor& monitor : monitors) monitor.dpi = 192;
    display.SetMonitors(monitors);
    Run();
    CRect doubled;
    Tree().GetItemRect(Item(L"A"), &doubled, TRUE);
    EXPECT_NEAR(doubled.left, 2 * after.left, 1);
    EXPECT_NEAR(doubled.Height(), 2 * after.Height(), 2);
    Run(1000);
    Click(At(L"A", -50));
    EXPECT_EQ(Shown(), L"A -A1 ");
    Run(1000);
    Click(At(L"A", -50));
    SavePictures("treecontrol-double");
    // The former monitors are put back at the end, so the double density does not outlast this
    // test.
    display.SetMonitors(former);
}

TEST_F(TreeControlTest, ButtonsAndImagesMayArriveLater) {
    const Str name = L"A name that leaves no room for a button in a tree as narrow as this";
    // The item refers to a template and an image that do not exist yet. Both must take effect as
    // soon as the source provides them, without a new list of items.
    Fill(L"<i guid='a' template='one' icon='own' text='" + name + L"'/>");
    const HTREEITEM first = Tree().GetNextItem(nullptr, TVGN_ROOT);
    source.Load(TreeTestDS::Templates,
                L"<t><i name='one'><container><itemData type='button'/></container></i></t>");
    Run();
    EXPECT_TRUE(TextOf(first).ends_with(L"..."));
    // Without the template there is room for the whole name again. This works only if the tree has
    // kept the full name apart from the shortened text.
    source.Load(TreeTestDS::Templates, L"<t/>");
    Run();
    EXPECT_EQ(TextOf(first), name.ToStdString());

    CRect before, after;
    Tree().GetItemRect(first, &before, TRUE);
    // A new list is assigned instead of adding to the old one, and the image "own" is borrowed
    // from a stock icon. The listeners must be told explicitly, because Images has no setter.
    source.images = Framework::ImageList(new Framework::ImageListBase);
    source.images->SetItem(L"own", source.images->GetItem(L"guid://StockIcon::Info").get());
    source.UpdateListeners(L"Images");
    Run();
    Tree().GetItemRect(first, &after, TRUE);
    EXPECT_GE(after.left, before.left + 16);
}

class LateTreeTest : public TreeControlTest {
protected:
    // Selects the tree with the OnLostFocus bindings. Tree() looks up `item`, so all helpers of
    // the base class work on it.
    LateTreeTest() : TreeControlTest(L"late") {}
};

TEST_F(LateTreeTest, ASelectionByKeysIsWrittenWhenTheFocusLeaves) {
    Fill(family);
    Tree().SetFocus();  // as a dialog does when it opens or is activated
    Run();
    // The End key selects C, the last item. The source must still have no selection, because this
    // binding waits until the focus leaves.
    Key(VK_END);
    EXPECT_EQ(source.Text(TreeTestDS::Selection), L"");
    Tree().GetTopLevelParent()->SetFocus();
    Run();
    EXPECT_EQ(source.Text(TreeTestDS::Selection), L"C");
    display.DoubleClick(At(L"B"));
    Run();
    EXPECT_EQ(source.Text(TreeTestDS::Selection), L"B")
        << "the selection is written before the activation is reported";
}

TEST_F(LateTreeTest, NamesAndCheckMarksAreWrittenAtOnce) {
    Fill(family);
    Click(At(L"C"));
    Key(VK_F2);
    Type(L"New");
    Key(VK_RETURN);
    EXPECT_EQ(source.TakeLog(), L"name:New ");
    EXPECT_EQ(source.Text(TreeTestDS::Selection), L"C") << "the source knows which row the name is for";
    // A2 is in a collapsed branch and is checked along with A all the same. The marks arrive while
    // the tree still has the focus, although their binding says OnLostFocus.
    Click(At(L"A", -8));
    EXPECT_EQ(source.TakeLog(), L"A+ A1+ A2+ ");
}

class TreeChecksTest : public TreeControlTest {
protected:
    TreeChecksTest() : TreeControlTest(L"checks") {
        Fill(
            L"<itemData guid='a' text='A'><itemData guid='b' text='B'/><itemData guid='c' "
            L"text='C'/></itemData>");
    }
    CPoint Box(std::wstring_view text) { return At(text, -8); }
};

TEST_F(TreeChecksTest, ACheckBoxChecksAllItemsBelow) {
    Click(Box(L"A"));
    EXPECT_EQ(source.TakeLog(), L"A+ B+ C+ ");
    Click(Box(L"C"));
    // A mixed item is reported like a checked one, with "+". The source cannot tell the two apart
    // from this attribute, so the state image is checked as well.
    EXPECT_EQ(source.TakeLog(), L"C- A+ ") << "A is mixed, because only B is checked";
    EXPECT_EQ(StateImage(L"A"), 3u);
    SavePictures("treecontrol-checks");
    Run(1000);
    Click(Box(L"A"));
    EXPECT_EQ(source.TakeLog(), L"A+ B+ C+ ");
    Click(At(L"B"));
    // Press and release are separate so that the state in between can be seen: image 5 is a
    // checked box that is held down. The mark changes on release.
    display.PressKey(VK_SPACE);
    Run();
    EXPECT_EQ(StateImage(L"B"), 5u);
    display.ReleaseKey(VK_SPACE);
    Run();
    EXPECT_EQ(source.TakeLog(), L"B+ B- A+ ");
}

TEST_F(TreeChecksTest, ReadsCheckMarksFromItsDocument) {
    // Returns the state images of A, B and C after loading. A has no `check` attribute, so its
    // state must be derived from its children: true and false give 3 for A, 2 for B and 1 for C.
    const auto fill = [&](const wchar_t* b, const wchar_t* c) {
        Fill(Str::Format(
            L"<i guid='a' text='A'><i guid='b' text='B' check='%s'/><i guid='c' text='C' check='%s'/></i>", b,
            c));
        return std::array{StateImage(L"A"), StateImage(L"B"), StateImage(L"C")};
    };
    EXPECT_EQ(fill(L"true", L"false"), (std::array{3u, 2u, 1u}));
    EXPECT_EQ(fill(L"true", L"true"), (std::array{2u, 2u, 2u}));
    EXPECT_EQ(source.TakeLog(), L"") << "the source has these values already";
    // None of these items has a `check` attribute, so B and C must keep the marks they had. When C
    // and D are gone, B is the only child left, and A is fully checked again.
    Fill(L"<i guid='a' text='A'><i guid='b' text='B'/><i guid='c' text='C'/><i guid='d' text='D'/></i>");
    EXPECT_EQ(StateImage(L"A"), 3u) << "the new item D is not checked, so A is mixed";
    Fill(L"<i guid='a' text='A'><i guid='b' text='B'/></i>");
    EXPECT_EQ(StateImage(L"A"), 2u);
}

TEST_F(TreeChecksTest, CheckBoxesCanBeShownAndHidden) {
    Click(Box(L"B"));
    // The state image has two meanings: a check mark while boxes are shown, and otherwise the
    // triangle. The check marks must therefore survive somewhere else while the boxes are hidden.
    const auto show = [&](int boxes) {
        source.hasBoxes = boxes;
        source.UpdateListeners(L"Boxes");
        Run();
        return std::array{StateImage(L"A"), StateImage(L"B"), StateImage(L"C")};
    };
    EXPECT_EQ(show(0), (std::array{2u, 1u, 1u})) << "the triangle of A shows that it is expanded";
    EXPECT_EQ(show(1), (std::array{3u, 2u, 1u})) << "B is still checked";
}

// Whenever the tree writes a check mark, the source answers with a list in which B is unchecked. The tree
// must apply this list only once after each click. Otherwise the tree would write check marks again, the
// source would answer again, and so on without end.
TEST_F(TreeChecksTest, ARepeatedValueOfTheSourceIsIgnored) {
    source.answers = true;
    // The second answer has the same content as the first. It must still remove the mark that the
    // second click has set, so the tree may not simply skip every answer equal to the last.
    for (int time = 0; time < 2; ++time) {
        Click(Box(L"B"));
        Run(1000), Run();
        EXPECT_EQ(StateImage(L"B"), 1u) << "the source has removed the check mark";
    }
    EXPECT_EQ(StateImage(L"A"), 1u);
    // The count is cleared when everything has settled. Any write during the two runs that follow
    // would mean that tree and source are still answering each other.
    source.Written(TreeTestDS::Checked);
    Run(), Run();
    EXPECT_EQ(source.Written(TreeTestDS::Checked), 0);
}

}  // namespace
