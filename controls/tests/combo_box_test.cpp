// The element "comboBox", with and without a text field

#include "binding/IDataContext.h"
#include "controls/ComboBox.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/theme.h"
#include "platform/kernel/text.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "tests/support/window.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Drives combo boxes with simulated mouse and keyboard input, then compares what reaches the bound
// data source with what the controls show. The source holds a list of fruits, the current item and
// a flag that turns the text field of one box on or off. Two boxes share that list and current
// item, so a value written through one also concerns the other. A test that changes the source's
// fields directly must call UpdateListeners itself, whereas the setters do so on their own. Run()
// comes before the checks, so that the controls can process the change.
class ComboTestDS : public DataSource<ComboTestDS> {
public:
    ComboTestDS() {
        fruits.AddItem(L"pear", 10);
        fruits.AddItem(L"apple", 20);
        fruits.AddItem(L"cherry", 30);
        current = fruits.GetAtIndex(0);
    }
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&ComboTestDS::GetFruits, &ComboTestDS::SetFruits>(L"Fruits");
        RegisterReadWriteProperty<&ComboTestDS::GetCurrent, &ComboTestDS::SetCurrent>(L"Current");
        RegisterReadWriteProperty<&ComboTestDS::GetEditable, &ComboTestDS::SetEditable>(L"Editable");
        RegisterMethod<&ComboTestDS::OnCommit>(L"OnCommit");
        RegisterMethod<&ComboTestDS::OnLeave>(L"OnLeave");
    }
    WCmnUI_List GetFruits() { return fruits; }
    void SetFruits(const WCmnUI_List& value) {
        fruits = value;
        UpdateListeners(L"Fruits");
    }
    WCmnUI_ListItem GetCurrent() { return current; }
    // The hook runs after the value is stored but before listeners are told, so a test can close
    // the window in the middle of a write.
    void SetCurrent(const WCmnUI_ListItem& value) {
        current = value;
        if (onWrite) onWrite();
        UpdateListeners(L"Current");
    }
    int GetEditable() { return editable; }
    void SetEditable(int value) {
        editable = value;
        UpdateListeners(L"Editable");
    }
    void OnCommit() { ++commits; }
    void OnLeave() {
        // Emptying the member before the call makes the callback run once, even if closing the
        // window makes the field lose the focus again.
        if (onLeave) std::exchange(onLeave, nullptr)();
    }
    // Joins text and number, as in "pear=10", so that one comparison also tells apart rows with
    // equal text.
    std::wstring Current() {
        return std::wstring(current.GetString()) + L"=" + std::to_wstring(current.GetItemData());
    }

    WCmnUI_List fruits;
    WCmnUI_ListItem current;
    int editable = 0, commits = 0;
    std::function<void()> onWrite, onLeave;
};
DataSourceFactory<ComboTestDS> comboSource(L"frame");

// "list" is sorted and writes at once, while "field" writes when it loses the focus. The tests of
// typed text depend on this difference.
constexpr const wchar_t* kComboItems =
    LR"xml(
<itemData guid="list" type="comboBox" leftLabelText="Fruit:" items="*Bind(DataSource=ComboTestDS;Path=Fruits)" sort="1"
  editable="*Bind(DataSource=ComboTestDS;Path=Editable)" onCommit="*Bind(DataSource=ComboTestDS;Path=OnCommit;UpdateType=Immediate)"
  currentItem="*Bind(DataSource=ComboTestDS;Path=Current;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="field" type="comboBox" editable="1" items="*Bind(DataSource=ComboTestDS;Path=Fruits)"
  onKillFocus="*Bind(DataSource=ComboTestDS;Path=OnLeave;UpdateType=Immediate)"
  currentItem="*Bind(DataSource=ComboTestDS;Path=Current;BindType=TwoWay;UpdateType=OnLostFocus)"/>
<itemData guid="digits" type="comboBox" editable="1" characterMask="0123456789"/>
<itemData guid="text" type="editBox"/><itemData guid="rows" type="comboBoxEx" length="60"/>
<itemData guid="off" type="comboBox" enable="0"/>)xml";

constexpr const wchar_t* kComboBars =
    LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar>
  <item guidRef="list"/><item guidRef="field"/><item guidRef="digits"/><item guidRef="off"/>
  <item guidRef="text"/><item guidRef="rows"/></toolbar></commandBarData>)xml";

class ComboBoxTest : public WindowTest {
protected:
    ComboBoxTest() : WindowTest(kComboItems, kComboBars) {}

    static WCmnUI_ComboBox& Box(const wchar_t* item) { return *Get<WCmnUI_ComboBox>(item); }
    static std::wstring TextOf(const wchar_t* item) { return Box(item).GetWindowText(); }
    // A point just inside the right edge, where a click opens the list.
    static CPoint Button(const wchar_t* item) {
        CRect rect;
        Box(item).GetWindowRect(&rect);
        return {rect.right - 6, rect.CenterPoint().y};
    }
    // Clicks near the left edge to focus the text, not the arrow. Ctrl+A then selects the old
    // text, so that the typed text replaces it.
    void Type(const wchar_t* item, const std::wstring& text) {
        CRect rect;
        Box(item).GetWindowRect(&rect);
        Click({rect.left + 8, rect.CenterPoint().y});
        display.Key('A', {VK_CONTROL});
        display.Type(text);
        Run();
    }

    ComboTestDS& source =
        dynamic_cast<ComboTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"ComboTestDS"));
};

}  // namespace

TEST_F(ComboBoxTest, ASelectionWritesTheItemOfTheBoundList) {
    // Row 0 is apple because this box sorts its rows. In the source, index 0 is still pear.
    EXPECT_EQ(Box(L"list").GetLBText(0), L"apple");
    EXPECT_EQ(TextOf(L"list"), L"pear");

    Click(Button(L"list"));
    EXPECT_TRUE(Box(L"list").WantReturn());
    // Pictures of the open list in both color schemes are saved only if the environment variable
    // names a folder.
    if (const char* const folder = std::getenv("TMS_PICTURES"))
        for (const bool dark : {false, true}) {
            Glazier::Schemes().Select(dark);
            Run();
            display.SavePng(std::string(folder) + "/combo" + (dark ? "-dark" : "") + ".png");
        }
    Glazier::Schemes().Select(false);
    CRect face;
    Box(L"list").GetWindowRect(&face);
    // Six pixels below the box lies the first row of the open list, which is apple.
    Click({face.left + 10, face.bottom + 6});
    EXPECT_EQ(source.Current(), L"apple=20");
    EXPECT_FALSE(Box(L"list").WantReturn());

    // The sorted rows are apple, cherry, pear, so Down moves from apple to cherry. The commit
    // counter is 1 after the mouse choice and this one together.
    Click(Button(L"list"));
    Key(VK_DOWN);
    Key(VK_RETURN);
    EXPECT_EQ(source.Current(), L"cherry=30");
    EXPECT_EQ(source.commits, 1);
    // Up marks apple, but Escape drops the mark, so cherry stays although the binding writes
    // immediately.
    Click(Button(L"list"));
    Key(VK_UP);
    Key(VK_ESCAPE);
    EXPECT_EQ(source.Current(), L"cherry=30");

    source.SetCurrent(source.fruits.GetAtIndex(0));
    Run();
    EXPECT_EQ(TextOf(L"list"), L"pear");
    source.fruits.RemoveAll();
    source.UpdateListeners(L"Fruits");
    Run();
    EXPECT_EQ(TextOf(L"list"), L"");
    EXPECT_EQ(TextOf(L"field"), L"pear") << "a text field also shows a value that is not in the list";
    // The row of pear is gone, but the source still holds pear=10. Focusing and leaving the box
    // must not overwrite it.
    Box(L"list").SetFocus();
    Key(VK_TAB);
    EXPECT_EQ(source.Current(), L"pear=10") << "passing by changes nothing";
}

TEST_F(ComboBoxTest, AnOpenListShowsNewRows) {
    const auto height = [&] {
        COMBOBOXINFO info;
        CRect list;
        GetComboBoxInfo(Box(L"list").m_hWnd, &info);
        ::GetWindowRect(info.hwndList, &list);
        return list.Height();
    };
    source.fruits.AddItem(L"apple", 40);
    source.UpdateListeners(L"Fruits");
    Run();
    Click(Button(L"list"));
    // The sorted rows are now apple=20, apple=40, cherry, pear. Two steps up from pear reach the
    // second apple.
    for (int i = 0; i < 2; ++i) display.Key(VK_UP);
    Run();
    const int before = height();
    // Both new rows sort in below the marked one. As the two apples share their text, the mark
    // cannot be restored by text alone.
    for (const wchar_t* const added : {L"banana", L"date"}) source.fruits.AddItem(added);
    source.UpdateListeners(L"Fruits");
    Run();
    EXPECT_GT(height(), before);
    display.Key(VK_RETURN);
    Run();
    EXPECT_EQ(source.Current(), L"apple=40") << "the marked row is still marked";
}

TEST_F(ComboBoxTest, TypedTextBecomesTheCurrentItem) {
    // Text without a matching row gets its leading number as item data: 42 for "42abc", 0 for
    // "plum". "apple" matches a row and takes over its 20.
    const struct {
        const wchar_t* typed;
        const wchar_t* current;
    } cases[] = {{L"42abc", L"42abc=42"}, {L"plum", L"plum=0"}, {L"apple", L"apple=20"}};
    for (const auto& [typed, current] : cases) {
        const std::wstring former = source.Current();
        Type(L"field", typed);
        EXPECT_EQ(source.Current(), former) << "the text is written when the field loses the focus";
        Key(VK_TAB);
        EXPECT_EQ(source.Current(), current);
    }
    // The mask lets only digits through, so "-1x25" arrives as "125", and Backspace leaves "12".
    Type(L"digits", L"-1x25");
    Key(VK_BACK);
    EXPECT_EQ(TextOf(L"digits"), L"12");
}

TEST_F(ComboBoxTest, OnlyTheUserChangesTheCurrentItem) {
    // A second pear at source index 3. A box that looked up its row by text could turn pear=40
    // into pear=10.
    source.fruits.AddItem(L"pear", 40);
    source.SetFruits(source.fruits);
    source.SetCurrent(source.fruits.GetAtIndex(3));
    Run();
    Box(L"list").SetFocus();
    Key(VK_TAB);
    EXPECT_EQ(source.Current(), L"pear=40") << "passing by changes nothing";
    for (const wchar_t* const item : {L"list", L"field"}) {
        Click(Button(item));
        Key(VK_RETURN);
        EXPECT_EQ(source.Current(), L"pear=40") << "Return in the open list keeps the row";
    }

    source.SetEditable(1);
    Run();
    Type(L"list", L"1");
    display.Type(L"2");
    Run();
    // The list changes while the user is typing. The text "12" and the caret must survive, so that
    // the next key makes "123".
    source.fruits.RemoveHead();
    source.SetFruits(source.fruits);
    Run();
    display.Type(L"3");
    Run();
    EXPECT_EQ(TextOf(L"list"), L"123");
    EXPECT_EQ(source.Current(), L"123=123");
    Key(VK_RETURN);
    // With the first pear removed, source index 0 is apple.
    source.SetCurrent(source.fruits.GetAtIndex(0));
    Run();
    EXPECT_EQ(TextOf(L"list"), L"apple") << "after Return, the field shows new values again";
}

TEST_F(ComboBoxTest, RowsMayDifferOnlyInTheirDataStrings) {
    source.fruits.RemoveAll();
    // Text and number are equal in all three rows, so only the data string can identify the chosen
    // one.
    for (const wchar_t* const data : {L"a", L"b", L"c"}) source.fruits.AddItem(L"pear", 0, data);
    source.SetFruits(source.fruits);
    source.SetCurrent(source.fruits.GetAtIndex(1));
    Run();
    // Starts at "b": Return alone keeps it, Down leads to "c", and Up leads back to "b". Key 0
    // stands for no arrow key.
    for (const auto& [key, chosen] : {std::pair(0, L"b"), std::pair(VK_DOWN, L"c"), std::pair(VK_UP, L"b")}) {
        Click(Button(L"list"));
        if (key) Key(key);
        Key(VK_RETURN);
        EXPECT_EQ(source.current.GetDataString(), chosen);
    }
}

TEST_F(ComboBoxTest, BecomesEditableAtTheSamePlace) {
    CRect before, after;
    Box(L"list").GetWindowRect(&before);
    source.SetEditable(1);
    Run();
    Box(L"list").GetWindowRect(&after);
    EXPECT_EQ(after, before);
    EXPECT_EQ(TextOf(L"list"), L"pear");
    EXPECT_EQ(Box(L"list").GetCount(), 3);
    Type(L"list", L"fig");
    // Written without leaving the box, because this binding is immediate.
    EXPECT_EQ(source.Current(), L"fig=0");
    source.SetEditable(0);
    Run();
    EXPECT_EQ(TextOf(L"list"), L"");
    EXPECT_FALSE(Box(L"list").comboEdit);
    // The text field that had the focus is gone, so the focus must pass to the box itself.
    EXPECT_EQ(GetFocus(), Box(L"list").m_hWnd) << "the next key is for another control";
}

TEST_F(ComboBoxTest, ASelectionMayCloseTheWindowAndClosingWritesTheText) {
    Type(L"field", L"fig");
    // The typed text is still unwritten here, so closing has to write it.
    uiMgr.CloseAllFrames();
    EXPECT_EQ(source.Current(), L"fig=0");

    uiMgr.ShowDialog(L"window", manager.GetDataContext());
    Run();
    // Closes the window from inside the write that Return triggers, so the box is destroyed while
    // its own selection is still being handled.
    source.onWrite = [this] {
        source.onWrite = nullptr;
        uiMgr.CloseAllFrames();
    };
    Click(Button(L"list"));
    // No row matches the current fig, so Down marks the first row, apple.
    Key(VK_DOWN);
    Key(VK_RETURN);
    EXPECT_EQ(source.Current(), L"apple=20");
    EXPECT_FALSE(Get(L"list"));
}

TEST_F(ComboBoxTest, LosingTheFocusMayCloseTheWindow) {
    for (const wchar_t* const next : {L"text", L"rows", L""}) {
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run(1000);
        Box(L"field").SetFocus();
        // The window disappears while the focus change is still under way, whether a click or a
        // key caused it.
        source.onLeave = [&] { uiMgr.HideOrDestroyFrame(L"window", manager.GetDataContext()); };
        if (*next)
            Click(Center(next));
        else
            Key(VK_ESCAPE);
        EXPECT_FALSE(uiMgr.IsFrameOpen(L"window", manager.GetDataContext())) << TmsPlatform::ToUtf8(next);
    }
}
