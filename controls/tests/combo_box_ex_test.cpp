// The element "comboBoxEx": selecting rows in its list, and typing in its field.

#include "binding/IDataContext.h"
#include "controls/ComboBoxEx.h"
#include "controls/ListBox.h"
#include "items/WindowMover.h"
#include "platform/bindery/provider.h"
#include "platform/comctl/combo-box.h"
#include "platform/comctl/list-view.h"
#include "platform/kernel/text.h"
#include "platform/mfc/values.h"
#include "platform/windows/input.h"
#include "tests/support/window.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Source shared by the combos and the list box. Its setters notify listeners, so a selection made
// in one control also reaches the others, and a test can change a setting while the window is
// open.
class RowsTestDS : public DataSource<RowsTestDS> {
public:
    // Node paths count from one and list rows from zero: itemData[3] and Row(2) are both Blue. The
    // GUIDs reappear as the best match of typed text.
    RowsTestDS() {
        document.LoadFromString(
            L"<container><itemData guid='r' text='Red'/><itemData guid='g' text='Green'/>"
            L"<itemData guid='b' text='Blue'/></container>");
    }
    void FillDataSourceMap() {
        RegisterProperty<&RowsTestDS::GetItems>(L"Items");
        RegisterReadWriteProperty<&RowsTestDS::GetCurrent, &RowsTestDS::SetCurrent>(L"Current");
        RegisterReadWriteProperty<&RowsTestDS::GetEditable, &RowsTestDS::SetEditable>(L"Editable");
        RegisterReadWriteProperty<&RowsTestDS::GetMode, &RowsTestDS::SetMode>(L"Mode");
        RegisterReadWriteProperty<&RowsTestDS::GetUsable, &RowsTestDS::SetUsable>(L"Usable");
        RegisterMethod<&RowsTestDS::OnCommit>(L"OnCommit");
        RegisterMethod<&RowsTestDS::OnEvent>(L"OnEvent");
    }
    WXmlNode GetItems() { return document.GetRootNode(); }
    WXmlNode GetCurrent() { return current; }
    // Calls from the tests are counted like those from the controls, so a test that sets the value
    // itself has to compare differences.
    void SetCurrent(const WXmlNode& node) {
        current = node;
        ++writes;
        UpdateListeners(L"Current");
    }
    int GetEditable() { return editable; }
    void SetEditable(int value) {
        editable = value;
        UpdateListeners(L"Editable");
    }
    Str GetMode() { return mode; }
    void SetMode(const Str& value) {
        mode = value;
        UpdateListeners(L"Mode");
    }
    int GetUsable() { return usable; }
    void SetUsable(int value) {
        usable = value;
        UpdateListeners(L"Usable");
    }
    void OnCommit() { ++commits; }
    // Runs the handler once. It is taken out of the member before the call, so an event raised by
    // the handler itself cannot start it again.
    void OnEvent() {
        if (onEvent) std::exchange(onEvent, nullptr)();
    }
    // The text of the selected row, or the typed text with the GUID of the best match: "gr~g"
    std::wstring Current() {
        // "-" stands for no selection, which keeps it apart from a row with an empty text.
        const Str text = current.IsValid() ? current.Attribute(L"@text").GetString() : Str(L"-");
        if (!current.IsValid() || current.Attribute(L"@type").GetString() != L"statusText")
            return text.c_str();
        // Without a matching row the part after the tilde is empty, as in "grx~".
        return (text + L"~" + current.Attribute(L"@bestMatch").GetString()).c_str();
    }

    WXmlDoc document;
    WXmlNode current;
    Str mode = L"default";
    int editable = 0, usable = 1, writes = 0, commits = 0;
    std::function<void()> onEvent;
};
DataSourceFactory<RowsTestDS> rowsFactory(L"frame");

// "combo" has its settings bound so that tests can switch them. Usable disables "combo" but hides
// "face". "own" drops down the list box "rows" from these resources, "astray" names a drop-down
// that does not exist, and "low" and "high" differ only in comboHeight.
constexpr const wchar_t* rowCombos =
    LR"xml(
<itemData guid="combo" type="comboBoxEx" length="120" items="*Bind(DataSource=RowsTestDS;Path=Items)"
  editable="*Bind(DataSource=RowsTestDS;Path=Editable)" searchMode="*Bind(DataSource=RowsTestDS;Path=Mode)" cueText="Color"
  enable="*Bind(DataSource=RowsTestDS;Path=Usable)"
  currentItem="*Bind(DataSource=RowsTestDS;Path=Current;BindType=TwoWay;UpdateType=Immediate)"
  onCommit="*Bind(DataSource=RowsTestDS;Path=OnCommit;UpdateType=Immediate)"
  onDroppedDown="*Bind(DataSource=RowsTestDS;Path=OnEvent;UpdateType=Immediate)"/>
<itemData guid="face" type="comboBoxEx" comboSubType="image" autoHide="1" visible="*Bind(DataSource=RowsTestDS;Path=Usable)" items="*Bind(DataSource=RowsTestDS;Path=Items)"
  currentItem="*Bind(DataSource=RowsTestDS;Path=Current;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="arrow" type="comboBoxEx" comboSubType="buttonOnly"/>
<itemData guid="labelled" type="comboBoxEx" comboSubType="buttonOnly" leftLabelText="Color:"/>
<itemData guid="low" type="comboBoxEx" leftLabelText="Color of the line:" rightLabelText="%"/>
<itemData guid="high" type="comboBoxEx" comboHeight="stretchy" leftLabelText="Color of the line:" rightLabelText="%"/>
<itemData guid="rows" type="listBox" items="*Bind(DataSource=RowsTestDS;Path=Items)"
  currentSelection="*Bind(DataSource=RowsTestDS;Path=Current;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="own" type="comboBoxEx" editable="1" autoHide="1" dropDown="rows" length="80" items="*Bind(DataSource=RowsTestDS;Path=Items)"
  currentItem="*Bind(DataSource=RowsTestDS;Path=Current;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="astray" type="comboBoxEx" dropDown="nothing" length="60"/>)xml";

// "rows" is left out, because it appears only as the drop-down of "own".
constexpr const wchar_t* rowComboBar =
    LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar>
  <item guidRef="combo"/><item guidRef="face"/><item guidRef="arrow"/><item guidRef="labelled"/>
  <item guidRef="astray"/><item guidRef="low"/><item guidRef="high"/><item guidRef="own"/></toolbar></commandBarData>)xml";

class RowComboTest : public WindowTest {
protected:
    RowComboTest() : WindowTest(rowCombos, rowComboBar) {}

    static WCmnUI_ComboBoxEx& Box(const wchar_t* item = L"combo") { return *Get<WCmnUI_ComboBoxEx>(item); }
    static CRect Place(const wchar_t* item = L"combo") {
        CRect rect;
        Box(item).GetWindowRect(&rect);
        return rect;
    }
    // A point on the arrow, 6 pixels from the right edge. In an editable combo, a click in the
    // middle would go to the text field instead.
    static CPoint Button(const wchar_t* item = L"combo") {
        return {Place(item).right - 6, Place(item).CenterPoint().y};
    }
    // Finds the list by the names derived from the combo: for "combo" it is the item
    // "combo_listbox" in the frame "combo_listbox_dialog". The tests take null as a closed list.
    static WListBox* List(const wchar_t* combo = L"combo") {
        const Str list = Str(combo) + L"_listbox";
        return Get<WListBox>(list.c_str(), (list + L"_dialog").c_str());
    }
    // Center of a row in screen coordinates. If the list is closed, this records a failure and
    // goes on instead of using a null pointer.
    static CPoint Row(int row, const wchar_t* combo = L"combo") {
        CRect rect;
        EXPECT_TRUE(List(combo) && List(combo)->GetItemRect(row, &rect, LVIR_BOUNDS));
        if (List(combo)) List(combo)->ClientToScreen(&rect);
        return rect.CenterPoint();
    }
    // Makes the combo editable and lets the binding take effect before clicking near the left
    // edge, where the text is. Ctrl+A selects what is there, so the next letter replaces it.
    void StartTyping() {
        source.SetEditable(1);
        Run();
        Click({Place().left + 8, Place().CenterPoint().y});
        display.Key('A', {VK_CONTROL});
    }
    // The text of the field. The selected part is in brackets: "Gr[een]".
    static std::wstring Shown() {
        std::wstring text = Box().GetWindowText();
        // The message returns the start of the selection in the low word and its end in the high
        // word. For "Green" with 2 and 5 the result is "Gr[een]"; equal values mean a bare caret,
        // which gets no brackets.
        const auto range = static_cast<DWORD>(Box().SendMessage(CB_GETEDITSEL));
        if (LOWORD(range) == HIWORD(range)) return text;
        return text.substr(0, LOWORD(range)) + L"[" +
               text.substr(LOWORD(range), static_cast<size_t>(HIWORD(range) - LOWORD(range))) + L"]" +
               text.substr(HIWORD(range));
    }

    RowsTestDS& source =
        dynamic_cast<RowsTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"RowsTestDS"));
};

}  // namespace

TEST_F(RowComboTest, ASelectionInAListOfTheDocumentReplacesTypedText) {
    Click({Place(L"own").left + 8, Place(L"own").CenterPoint().y});
    display.Type(L"gr");
    Key(VK_DOWN);
    // A list from the resources opens in a frame named after its own GUID, not after the combo, so
    // List cannot find it.
    auto* const list = Get<WListBox>(L"rows", L"rows_dialog");
    ASSERT_TRUE(list);
    CRect blue;
    list->GetItemRect(2, &blue, LVIR_BOUNDS);
    list->ClientToScreen(&blue);
    Click(blue.CenterPoint());
    EXPECT_EQ(source.Current(), L"Blue");
    EXPECT_STREQ(Box(L"own").GetWindowText().c_str(), L"Blue");
}

TEST_F(RowComboTest, AClickOpensTheListAndASecondOneSelectsARow) {
    for (const wchar_t* const combo : {L"combo", L"face"}) {
        SCOPED_TRACE(TmsPlatform::ToUtf8(combo));
        // Both combos share the current row, so the selection of the first round would make the
        // second one pass without a click.
        source.SetCurrent({});
        Run();
        Click(Place(combo).CenterPoint());
        ASSERT_TRUE(List(combo));
        EXPECT_TRUE(Box(combo).SendMessage(CB_GETDROPPEDSTATE));
        CRect list;
        // The list is a child of its pop-up, so the position of the top-level window is what must
        // line up with the combo.
        GetWindowRect(GetAncestor(List(combo)->m_hWnd, GA_ROOT), &list);
        EXPECT_EQ(list.left, Place(combo).left);
        EXPECT_GE(list.Width(), Place(combo).Width());
        // The pause keeps the next click from being taken as the second half of a double click,
        // which is tested separately below.
        Run(1000);
        Click(Place(combo).CenterPoint());
        EXPECT_FALSE(List(combo)) << "a second click closes the list";
        Run(1000);
        Click(Place(combo).CenterPoint());
        Click(Place(combo).CenterPoint());
        EXPECT_FALSE(List(combo)) << "a double click opens and closes it";

        Run(1000);
        Click(Place(combo).CenterPoint());
        Click(Row(1, combo));
        EXPECT_EQ(source.Current(), L"Green");
        EXPECT_EQ(Box(combo).GetWindowText(), L"Green");
        EXPECT_FALSE(List(combo));
        EXPECT_FALSE(Box(combo).SendMessage(CB_GETDROPPEDSTATE));
    }
    Run(1000);
    Click(Place(L"face").CenterPoint());
    EXPECT_TRUE(List(L"face"));
    // The row is set through the source and not by a click, so the list must react to the changed
    // value itself.
    source.SetCurrent(source.GetItems().GetNode(L"itemData[3]"));
    Run();
    EXPECT_FALSE(List(L"face")) << "`autoHide` closes the list after a selection";
}

TEST_F(RowComboTest, KeysOpenTheListAndSelectARow) {
    for (const int opening : {VK_SPACE, VK_DOWN}) {
        SCOPED_TRACE(opening);
        source.SetCurrent({});
        Run();
        // Sets the focus without a click, because a click would already open the list.
        Box().SetFocus();
        Key(opening);
        ASSERT_TRUE(List());
        Key(VK_ESCAPE);
        EXPECT_FALSE(List());
        ASSERT_TRUE(uiMgr.IsFrameOpen(L"window", manager.GetDataContext()))
            << "Escape must only close the list";
        Key(opening);
        ASSERT_TRUE(List());
        // Return without a marked row closes the list and must leave the value empty; only after
        // Down has marked a row does it select one.
        Key(VK_RETURN);
        EXPECT_FALSE(List()) << "no row was marked";
        EXPECT_FALSE(source.current.IsValid());
        Key(opening);
        ASSERT_TRUE(List());
        Key(VK_DOWN);
        Key(VK_RETURN);
        EXPECT_FALSE(List());
        EXPECT_TRUE(source.current.IsValid());
    }
}

TEST_F(RowComboTest, TypingFindsRows) {
    StartTyping();
    Key(VK_RETURN);
    EXPECT_EQ(source.writes, 0) << "nothing was typed";
    // The typed letters are completed from the row and take over its capital, so "gr" is shown as
    // "Gr[een]" and the row itself becomes the value.
    Type(L"gr");
    EXPECT_EQ(Shown(), L"Gr[een]");
    EXPECT_EQ(source.Current(), L"Green");
    Key(VK_BACK);
    EXPECT_EQ(Shown(), L"gr") << "Backspace restores the typed letters";
    // Now the value is no longer the row but the typed text, with Green only as its best match.
    EXPECT_EQ(source.Current(), L"gr~g");
    Type(L"x");
    EXPECT_EQ(source.Current(), L"grx~");
    Key(VK_UP);
    EXPECT_EQ(Shown(), L"grx") << "no row matches the text";
    display.Key('A', {VK_CONTROL});
    Type(L"grx");
    EXPECT_EQ(source.Current(), L"grx~") << "the text keeps the typed letters";

    source.SetMode(L"contains");
    Run();
    display.Key('A', {VK_CONTROL});
    // Red is the first row that contains "e", and the part after the match is selected. The second
    // "e" makes the search text "ee", which is only in Green, so four letters stay unselected.
    Type(L"e");
    EXPECT_EQ(Shown(), L"Re[d]");
    Type(L"e");
    EXPECT_EQ(Shown(), L"Gree[n]");

    // Typing may already have been reported, so only the difference caused by Tab counts.
    const int commits = source.commits;
    Key(VK_TAB);
    EXPECT_EQ(source.commits, commits + 1) << "Tab and the loss of the focus are reported once";
    EXPECT_EQ(source.Current(), L"Green");
}

TEST_F(RowComboTest, HoveringOverRowsDoesNotChangeTheField) {
    StartTyping();
    Type(L"Gr");
    Click(Button());
    ASSERT_TRUE(List());
    // Opening the list selects the whole text, so the letter typed below replaces it and finds
    // Red.
    EXPECT_EQ(Shown(), L"[Green]");
    const int writes = source.writes;
    MoveTo(Row(0), 500);
    MoveTo(Row(2), 500);
    EXPECT_EQ(source.writes, writes);
    Type(L"r");
    EXPECT_EQ(Shown(), L"R[ed]");
    // Typing "r" has written a value too, so the count is taken again: the click may add exactly
    // one.
    const int before = source.writes;
    Click(Row(2));
    EXPECT_EQ(source.Current(), L"Blue");
    EXPECT_EQ(source.writes, before + 1);
    EXPECT_EQ(Shown(), L"[Blue]") << "the whole text is selected";
    EXPECT_FALSE(List());

    // Takes the pointer away from where the list opens, so that only the keys mark a row. The "x"
    // matches nothing, so no row is marked beforehand.
    MoveTo({});
    Type(L"x");
    Key(VK_DOWN);
    Key(VK_DOWN);
    Key(VK_RETURN);
    EXPECT_EQ(source.Current(), L"Red")
        << "the first Down opens the list, the second one marks the first row";
}

TEST_F(RowComboTest, TypingTheCompleteTextSelectsTheRow) {
    // Red becomes Greenish and comes before Green. A search by the first letters would stop there,
    // so only a comparison of the complete text finds the right row.
    source.GetItems().GetNode(L"itemData[1]").Attribute(L"@text").SetString(L"Greenish");
    source.SetMode(L"off");
    StartTyping();
    Type(L"Green");
    Key(VK_TAB);
    EXPECT_EQ(source.Current(), L"Green") << "not the earlier row Greenish";
}

TEST_F(RowComboTest, TheCueTextDisappearsWithTheFirstLetter) {
    WXmlDoc document;
    // The attribute marks a text that stands for no particular row and gives way to typing.
    document.LoadFromString(L"<itemData text='Several' discardOnEdit='true'/>");
    StartTyping();
    source.SetCurrent(document.GetRootNode());
    Run();
    // End also removes the selection made by Ctrl+A. The "z" therefore replaces the text because
    // of the attribute and not because it was selected.
    Key(VK_END);
    EXPECT_EQ(Shown(), L"Several") << "moving the caret does not replace the text";
    Type(L"z");
    EXPECT_EQ(Shown(), L"z");
    // Only the first letter discards the text; the second is appended.
    Type(L"z");
    EXPECT_EQ(source.Current(), L"zz~");
}

TEST_F(RowComboTest, CanBecomeEditableAgain) {
    StartTyping();
    // The field loses its editable state while it has the focus, which must then pass to the combo
    // itself.
    source.SetEditable(0);
    Run();
    EXPECT_EQ(GetFocus(), Box().m_hWnd) << "the next key is for another control";
    source.SetEditable(1);
    Run();
    source.SetCurrent(source.GetItems().GetNode(L"itemData[3]"));
    Run();
    // Clicks well outside the combo before the focus is set again. Getting it back must select the
    // whole text in the field, as it would for a combo that was editable from the start.
    Click({Place().right + 300, Place().bottom + 60});
    Box().SetFocus();
    Run();
    EXPECT_EQ(Shown(), L"[Blue]");
}

TEST_F(RowComboTest, ADropDownMayBeMissingAndAComboMayBeDestroyed) {
    Click(Place(L"astray").CenterPoint());
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"nothing_dialog", manager.GetDataContext()));
    Click(Place().CenterPoint());
    ASSERT_TRUE(List()) << "the combo with a missing drop-down must not block this one";
    // The window goes away while the list is open, and the list must go with it.
    uiMgr.DestroyFrame(L"window", manager.GetDataContext());
    Run();
    EXPECT_FALSE(List());
}

TEST_F(RowComboTest, RowsMayBeLoadedWhenTheListOpens) {
    const auto fill = [this](const wchar_t* rows) {
        source.document.LoadFromString(rows);
        source.UpdateListeners(L"Items");
    };
    fill(L"<container/>");
    Run();
    // The handler runs from onDroppedDown, when the list has no rows yet. The rows loaded there
    // must be in the list that opens, so that Row(1) is Two.
    source.onEvent = [&] { fill(L"<container><itemData text='One'/><itemData text='Two'/></container>"); };
    Click(Button());
    Click(Row(1));
    EXPECT_EQ(source.Current(), L"Two");
}

TEST_F(RowComboTest, TheListClosesWhenItsComboIsDisabledOrHidden) {
    for (const wchar_t* const combo : {L"combo", L"face"}) {
        Click(Place(combo).CenterPoint());
        ASSERT_TRUE(List(combo));
        // One property covers both rounds, since it is bound to enable in "combo" and to visible
        // in "face".
        source.SetUsable(0);
        Run();
        EXPECT_FALSE(List(combo)) << (combo == Str(L"face") ? "hidden" : "disabled");
        source.SetUsable(1);
        Run(1000);
    }
}

TEST_F(RowComboTest, LabelsAreShortenedForAHighComboToo) {
    for (const wchar_t* const combo : {L"low", L"high"}) {
        Framework::WWindowMover mover;
        // 100 pixels are too few for both labels and the field, so the labels must give way. The
        // two kinds of combo must end up equally wide, with at least 48 pixels left.
        Get(combo)->LayoutInRect(CRect(0, 0, 100, 30), mover);
    }
    EXPECT_EQ(Place(L"high").Width(), Place(L"low").Width());
    EXPECT_GE(Place(L"high").Width(), 48);
}

TEST_F(RowComboTest, CanBeAsNarrowAsItsArrow) {
    EXPECT_LE(Place(L"arrow").Width(), 24);
    EXPECT_GE(Place(L"arrow").Width(), 20);
    // A combo that is only a button has no room for a label, so leftLabelText must not change its
    // size.
    EXPECT_EQ(Place(L"labelled").Size(), Place(L"arrow").Size());
}
