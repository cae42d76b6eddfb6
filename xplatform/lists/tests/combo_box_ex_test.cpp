// Combos with a list of rows, and date fields.

#include "binding/IDataContext.h"
#include "controls/ListBox.h"
#include "items/UIItemContainer.h"
#include "platform/bindery/provider.h"
#include "platform/comctl/date-time.h"
#include "platform/comctl/edit.h"
#include "platform/comctl/list-view.h"
#include "platform/mfc/date-time.h"
#include "platform/mfc/values.h"
#include "platform/utils/any.h"
#include "platform/windows/input.h"
#include "platform/windows/queue.h"
#include "tests/support/window.h"
#include "xplatform/lists/ComboBoxEx.h"
#include "xplatform/lists/DateTime.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::UI::Experimental::WComboBoxEx;
using Framework::UI::Experimental::WDateTime;

// Serves three font rows and the state of the bound controls. Controls write through the setters,
// and the tests then read the public fields directly. Most setters store the value first and
// announce it afterwards, so that a listener that reads the property back gets the new value.
class FontsTestDS : public DataSource<FontsTestDS> {
public:
    using Row = unsigned long long;

    // The order matters to the tests. The list counts rows from 0 and XPath counts from 1, so
    // Times New Roman is Row(1) in the list but itemData[2] in the document.
    FontsTestDS() {
        document.LoadFromString(
            L"<container><itemData guid='a' text='Arial'/><itemData guid='t' text='Times New Roman'/>"
            L"<itemData guid='s' text='Deep Sea Blue'/></container>");
    }
    // These names must match the Path parts of the binding strings in fontItems. OnCancel is not
    // bound there, but by the dialog template that AListOfTheDocumentOpensInItsTemplate creates.
    void FillDataSourceMap() {
        RegisterProperty<&FontsTestDS::GetItems>(L"Items");
        RegisterReadWriteProperty<&FontsTestDS::GetCurrent, &FontsTestDS::SetCurrent>(L"Current");
        RegisterReadWriteProperty<&FontsTestDS::GetEditable, &FontsTestDS::SetEditable>(L"Editable");
        RegisterReadWriteProperty<&FontsTestDS::GetDropped, &FontsTestDS::SetDropped>(L"Dropped");
        RegisterReadWriteProperty<&FontsTestDS::GetEntered, &FontsTestDS::SetEntered>(L"Entered");
        RegisterReadWriteProperty<&FontsTestDS::GetMode, &FontsTestDS::SetMode>(L"Mode");
        RegisterReadWriteProperty<&FontsTestDS::GetAmbiguous, &FontsTestDS::SetAmbiguous>(L"Ambiguous");
        RegisterProperty<&FontsTestDS::GetCount>(L"Count");
        RegisterProperty<&FontsTestDS::GetItem>(L"Item");
        RegisterReadWriteProperty<&FontsTestDS::GetDate, &FontsTestDS::SetDate>(L"Date");
        RegisterReadWriteProperty<&FontsTestDS::GetDays, &FontsTestDS::SetDays>(L"Days");
        RegisterMethod<&FontsTestDS::OnCommit>(L"OnCommit");
        RegisterMethod<&FontsTestDS::OnCancel>(L"OnCancel");
    }
    WXmlNode GetItems() { return document.GetRootNode(); }
    WXmlNode GetCurrent() { return current; }
    void SetCurrent(const WXmlNode& node) {
        current = node;
        // With announces off, the node is stored silently, so a control has to show its own choice
        // without being told about it.
        if (announces) UpdateListeners(L"Current");
    }
    int GetEditable() { return editable; }
    void SetEditable(int value) {
        editable = value;
        UpdateListeners(L"Editable");
    }
    int GetEntered() { return entered; }
    void SetEntered(int value) {
        entered = value;
        UpdateListeners(L"Entered");
    }
    int GetDropped() { return dropped; }
    // Announces nothing, unlike the other int setters. The tests only read this flag, to see what
    // the combo wrote when its list opened or closed.
    void SetDropped(int value) { dropped = value; }
    Str GetMode() { return mode; }
    void SetMode(const Str& value) {
        mode = value;
        UpdateListeners(L"Mode");
    }
    int GetAmbiguous() { return ambiguous; }
    void SetAmbiguous(int value) {
        ambiguous = value;
        UpdateListeners(L"Ambiguous");
    }
    TmsUtils::Any GetCount() {
        // The count is fixed and must agree with the number of itemData elements that the
        // constructor loads.
        return TmsUtils::Delegate<Row()>(this, [](void*) { return Row(3); });
    }
    TmsUtils::Any GetItem() {
        // Turns the zero-based row into a one-based XPath index: row 1 asks for itemData[2], which
        // is Times New Roman. The cast is needed because the format reads an int, while Row has 64
        // bits.
        return TmsUtils::Delegate<WXmlNode(Row)>(this, [](void* self, Row row) {
            return static_cast<FontsTestDS*>(self)->document.GetRootNode().GetNode(
                WXPath::Format(L"itemData[%d]", static_cast<int>(row) + 1));
        });
    }
    TmsUtils::Any GetDate() { return date; }
    void SetDate(const TmsUtils::Any& value) {
        date = value;
        // Counts calls from the tests as well as writes by a control, so a test that calls SetDate
        // itself must reset the counter before it looks for writes by the field.
        ++dateWrites;
        UpdateListeners(L"Date");
    }
    TmsUtils::Any GetDays() { return days; }
    void SetDays(const TmsUtils::Any& value) {
        days = value;
        UpdateListeners(L"Days");
    }
    void OnCommit() { ++commits; }
    void OnCancel() { ++cancels; }
    // Sums up the current node for comparisons: "-" without a node, the plain text for a row, and
    // the text with "~" for a node of type statusText. The combo passes such a node for text that
    // fits no row, as in "New x~".
    std::wstring Current() {
        const Str text = current.IsValid() ? current.Attribute(L"@text").GetString() : Str(L"-");
        const bool isTyped = current.IsValid() && current.Attribute(L"@type").GetString() == L"statusText";
        return (isTyped ? text + L"~" : text).c_str();
    }

    WXmlDoc document;
    WXmlNode current;
    bool announces = true;
    Str mode = L"default";
    int editable = 0, entered = 0, dropped = 0, ambiguous = 0, commits = 0, cancels = 0, dateWrites = 0;
    TmsUtils::Any date, days;
};
DataSourceFactory<FontsTestDS> fontsFactory(L"frame");

// The fields "date" and "day" share the property Date, but "date" writes at once and "day" only
// when it loses the focus. "framed" opens the list "own" in the dialog template "frame", which
// exists only after a test has created it. "own" closes its pop-up through the PopupClose binding
// when a row is activated.
constexpr const wchar_t* fontItems =
    LR"xml(
<itemData guid="combo" type="comboBoxExEx" length="160" items="*Bind(DataSource=FontsTestDS;Path=Items)"
  virtualSize="*Bind(DataSource=FontsTestDS;Path=Count)" virtualIndexToItem="*Bind(DataSource=FontsTestDS;Path=Item)"
  editable="*Bind(DataSource=FontsTestDS;Path=Editable)" searchMode="*Bind(DataSource=FontsTestDS;Path=Mode)"
  showAmbiguous="*Bind(DataSource=FontsTestDS;Path=Ambiguous)" enterToCommit="*Bind(DataSource=FontsTestDS;Path=Entered)"
  dropped="*Bind(DataSource=FontsTestDS;Path=Dropped;BindType=TwoWay;UpdateType=Immediate)"
  currentItem="*Bind(DataSource=FontsTestDS;Path=Current;BindType=TwoWay;UpdateType=Immediate)"
  onCommit="*Bind(DataSource=FontsTestDS;Path=OnCommit;UpdateType=Immediate)"/>
<itemData guid="own" type="listBox" viewMode="droplist" items="*Bind(DataSource=FontsTestDS;Path=Items)"
  onItemActivate="*Bind(DataSource=WComboBoxExDS;Path=PopupClose)"/>
<itemData guid="framed" type="comboBoxExEx" length="80" dropDown="own" dropDownTemplate="frame"/>
<itemData guid="date" type="dateTimeEx" length="140" curSel="*Bind(DataSource=FontsTestDS;Path=Date;BindType=TwoWay;UpdateType=Immediate)"
  curSelDouble="*Bind(DataSource=FontsTestDS;Path=Days;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="day" type="dateTimeEx" length="140" editable="1"
  curSel="*Bind(DataSource=FontsTestDS;Path=Date;BindType=TwoWay;UpdateType=OnLostFocus)"/>)xml";

// "own" is not placed on the bar, because it appears only as the drop-down of "framed".
constexpr const wchar_t* fontBar =
    LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar>
  <item guidRef="combo"/><item guidRef="framed"/><item guidRef="date"/><item guidRef="day"/></toolbar></commandBarData>)xml";

class FontComboTest : public WindowTest {
protected:
    FontComboTest() : WindowTest(fontItems, fontBar) {}

    // Returns screen coordinates, as the clicks need them. The rectangle stays empty if the
    // control or its platform element does not exist.
    static CRect Place(const wchar_t* item = L"combo") {
        CRect rect;
        auto* const control = Get<Framework::UI::Experimental::WItemBase>(item);
        if (control && control->GetPlatformElement())
            GetWindowRect(control->GetPlatformElement()->GetHandle().GetWindow(), &rect);
        return rect;
    }
    // The list of a combo without a dropDown attribute gets its names from the combo: "combo"
    // leads to "combo_listbox" in "combo_listbox_dialog". The result is null while the list is
    // closed, which the tests use to check just that.
    static WListBox* List(const Str& combo = L"combo") {
        return Get<WListBox>((combo + L"_listbox").c_str(), (combo + L"_listbox_dialog").c_str());
    }
    // The default argument is evaluated at every call, so Row(1) looks up the list that is open at
    // that moment. Without a list, the expectation fails and the centre of an empty rectangle is
    // returned.
    static CPoint Row(int row, WListBox* list = List()) {
        CRect rect;
        EXPECT_TRUE(list && list->GetItemRect(row, &rect, LVIR_BOUNDS));
        if (list) list->ClientToScreen(&rect);
        return rect.CenterPoint();
    }
    // The text of the field, with the selected part in brackets.
    static std::wstring Shown() {
        const HWND edit =
            GetWindow(Get<WComboBoxEx>(L"combo")->GetPlatformElement()->GetHandle().GetWindow(), GW_CHILD);
        std::wstring text(100, L'\0');
        // GetWindowTextW returns the length without the terminating null, so this cuts the buffer
        // down to the real text. At most 99 characters fit.
        text.resize(static_cast<size_t>(GetWindowTextW(edit, text.data(), 100)));
        DWORD first = 0, last = 0;
        SendMessageW(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&first), reinterpret_cast<LPARAM>(&last));
        // Equal ends mean that there is only a caret, so no brackets are added. A selection from 2
        // to 15 in "Times New Roman" gives "Ti[mes New Roman]".
        if (first == last) return text;
        return text.substr(0, first) + L"[" + text.substr(first, last - first) + L"]" + text.substr(last);
    }
    // Makes the combo editable, puts the focus into its field and selects the whole text, so that
    // the next typed letter replaces it. Run comes before the click, so that the combo has taken
    // up the change by then. The click is near the left edge because the arrow at the right would
    // open the list.
    void StartTyping() {
        source.SetEditable(1);
        Run();
        Click({Place().left + 8, Place().CenterPoint().y});
        display.Key('A', {VK_CONTROL});
    }

    // Initialized after the base class, which provides the manager. A cast to a reference throws
    // if the source has another type, so no test starts with a null source.
    FontsTestDS& source =
        dynamic_cast<FontsTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"FontsTestDS"));
};

}  // namespace

TEST_F(FontComboTest, TheListOpensBelowAndARowCanBeSelected) {
    Click(Place().CenterPoint());
    ASSERT_TRUE(List());
    EXPECT_EQ(source.dropped, 1);
    CRect list;
    // The list is a child window, so the width is taken from the top-level window around it, which
    // is the one that must be as wide as the combo.
    GetWindowRect(GetAncestor(List()->m_hWnd, GA_ROOT), &list);
    EXPECT_EQ(list.Width(), Place().Width());
    Click(Place().CenterPoint());
    EXPECT_FALSE(List()) << "a second click closes it";
    EXPECT_EQ(source.dropped, 0);

    Click(Place().CenterPoint());
    Click(Row(1));
    EXPECT_EQ(source.Current(), L"Times New Roman");
    EXPECT_FALSE(List());
    EXPECT_EQ(source.dropped, 0);

    Click(Place().CenterPoint());
    Key(VK_ESCAPE);
    EXPECT_FALSE(List());
    EXPECT_TRUE(uiMgr.IsFrameOpen(L"window", manager.GetDataContext())) << "only the list closes";
}

TEST_F(FontComboTest, TheListStaysOpenWhenACopyOfItsComboIsRemoved) {
    _ICmnUI_UIItemContainer& bar = *Get<WComboBoxEx>(L"combo")->GetItemContainer();
    Click(Place().CenterPoint());
    ASSERT_TRUE(List());
    const Str mode = bar.GetCurrentModeGuid();
    // The twin has the same guid and data context as the combo. Removing it must not be taken for
    // the removal of the combo that opened the list.
    const int twin = bar.InsertGeneratedItem(mode, L"combo", manager.GetDataContext(), 1);
    ASSERT_GT(twin, 0);
    Run();
    bar.RemoveItem(mode, twin, 1);
    Run();
    EXPECT_TRUE(List());
}

TEST_F(FontComboTest, KeysOpenTheListAndMoveIntoIt) {
    Get<WComboBoxEx>(L"combo")->GetPlatformElement()->SetFocus(0);
    Run();
    // The first Down only opens the list; the next two move within it. The test checks that some
    // row was chosen, but not which one.
    Key(VK_DOWN);
    ASSERT_TRUE(List());
    Key(VK_DOWN);
    Key(VK_DOWN);
    Key(VK_RETURN);
    EXPECT_FALSE(List());
    EXPECT_TRUE(source.current.IsValid());

    Get<WComboBoxEx>(L"combo")->GetPlatformElement()->SetFocus(0);
    display.Key(VK_DOWN, {VK_MENU});
    Run();
    EXPECT_TRUE(List());
}

TEST_F(FontComboTest, TheFieldKeepsTheFocusWhileItsListIsOpen) {
    StartTyping();
    Click({Place().left + 3, Place().CenterPoint().y});
    EXPECT_FALSE(List()) << "only the arrow opens the list";
    Type(L"ti");
    Click({Place().right - 8, Place().CenterPoint().y});
    ASSERT_TRUE(List());
    // Opening the list selects the whole text, where typing "ti" had selected only the completed
    // part, "Ti[mes New Roman]".
    EXPECT_EQ(Shown(), L"[Times New Roman]");
    display.Key(VK_DOWN, {VK_MENU});
    Run();
    EXPECT_FALSE(List());
    display.Key(VK_DOWN, {VK_MENU});
    Run();
    ASSERT_TRUE(List());
    // The pointer rests on a row while a letter is typed. The letter must still reach the field,
    // where it replaces the selected text and finds Arial.
    MoveTo(Row(2), 500);
    Type(L"a");
    EXPECT_EQ(Shown(), L"A[rial]");
    Click(Row(2));
    EXPECT_EQ(source.Current(), L"Deep Sea Blue");
    EXPECT_FALSE(List());
}

TEST_F(FontComboTest, TypingFindsRowsByAnyPart) {
    StartTyping();
    // In the default mode, the text is compared with the start of a row and case is ignored. The
    // field takes the spelling of the row and selects the part that was not typed.
    Type(L"ti");
    EXPECT_EQ(Shown(), L"Ti[mes New Roman]");
    EXPECT_EQ(source.Current(), L"Times New Roman");
    Key(VK_BACK);
    EXPECT_EQ(Shown(), L"ti") << "restores the letters as they were typed";

    source.SetMode(L"contains");
    Run();
    display.Key('A', {VK_CONTROL});
    Type(L"New");
    // The match lies inside the row, so the field also shows the text before it, and the selection
    // starts after the match.
    EXPECT_EQ(Shown(), L"Times New[ Roman]");
    Type(L" ");
    EXPECT_EQ(Shown(), L"Times New [Roman]");
    Type(L"x");
    EXPECT_EQ(Shown(), L"New x") << "no row contains the text, so only the typed text is shown";
    EXPECT_EQ(source.Current(), L"New x~");
    display.Key('A', {VK_CONTROL});
    Type(L"Sea");
    EXPECT_EQ(source.Current(), L"Deep Sea Blue");
    // The field showed "Deep Sea[ Blue]", so cutting removes " Blue". What is left would match the
    // row again, but it is kept as typed text.
    Key('X', {VK_CONTROL});
    EXPECT_EQ(source.Current(), L"Deep Sea~") << "text that was cut is not completed again";

    for (const int entered : {0, 1}) {
        source.SetEntered(entered);
        StartTyping();
        Type(L"Ari");
        Click({Place().right - 8, Place().CenterPoint().y});
        ASSERT_TRUE(List());
        // Earlier steps may have committed already. From here on, Tab must commit exactly once,
        // whether enterToCommit is on or off and although the list is open.
        source.commits = 0;
        Key(VK_TAB);
        EXPECT_EQ(source.commits, 1) << entered;
        EXPECT_FALSE(List());
        EXPECT_FALSE(Get<WComboBoxEx>(L"combo")->GetPlatformElement()->HasFocus());
    }
}

TEST_F(FontComboTest, DifferentValuesAreShownAsEmptyAndKept) {
    source.SetEditable(1);
    // The combo first shows another row, so that the later change to Arial arrives together with
    // the ambiguous state and has to be remembered while the field is empty.
    source.SetCurrent(source.GetItems().GetNode(L"itemData[2]"));
    Run();
    source.SetCurrent(source.GetItems().GetNode(L"itemData[1]"));
    source.SetAmbiguous(1);
    Run();
    EXPECT_EQ(Shown(), L"");
    StartTyping();
    // Leaving the empty field without typing must not write the empty text back, or the different
    // values would be lost.
    Key(VK_TAB);
    EXPECT_EQ(source.Current(), L"Arial");
    source.SetAmbiguous(0);
    Run();
    EXPECT_EQ(Shown(), L"Arial");
}

TEST_F(FontComboTest, DeletedTextStaysDeletedWhileTheSourceRepeatsItself) {
    source.SetCurrent(source.GetItems().GetNode(L"itemData[1]"));
    StartTyping();
    Key(VK_END);
    Key(VK_BACK);
    // A clone is another node with the same content, so a combo that only compared nodes would
    // take it for a new value and bring back the deleted letter.
    source.SetCurrent(source.current.Clone(true));
    Run();
    EXPECT_EQ(Shown(), L"Aria");
    source.SetCurrent(source.GetItems().GetNode(L"itemData[2]"));
    Run();
    EXPECT_EQ(Shown(), L"Aria") << "a new value does not replace typed text either";
    Key(VK_ESCAPE);
    EXPECT_EQ(Shown(), L"[Times New Roman]") << "selected, so that the next letter replaces it";
}

TEST_F(FontComboTest, AChoiceIsShownAlthoughItsSourceAnnouncesNothing) {
    source.SetEditable(1);
    Run();
    source.announces = false;
    Click({Place().right - 8, Place().CenterPoint().y});
    Click(Row(1));
    EXPECT_EQ(Shown(), L"[Times New Roman]");
}

TEST_F(FontComboTest, AListOfTheDocumentOpensInItsTemplate) {
    // The template is added to the loaded configuration, from which the combo makes "own_dialog"
    // when the window is created.
    const WXmlNode dialogs =
        manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().GetRootNode().GetNode(L"/uiConfig/dialogs");
    const WXmlNode frame = dialogs.CreateChild(L"dialog");
    frame.Attribute(L"@guid").SetString(L"frame");
    frame.Attribute(L"@caption").SetString(L"Fonts");
    frame.Attribute(L"@onCancel").SetString(L"*Bind(DataSource=FontsTestDS;Path=OnCancel)");
    // The window is created twice more, but the generated dialog must exist only once in the
    // configuration, as the count below shows.
    for (int i = 0; i < 2; ++i) {
        uiMgr.DestroyFrame(L"window", manager.GetDataContext());
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
    }
    EXPECT_EQ(dialogs.GetNodes(L"dialog[@guid='own_dialog' and @caption='Fonts']").Count(), 1u);
    // The order of the keys matters, because the counter is not reset: Return must leave cancels
    // at 0, and Escape then raises it to 1.
    for (const int key : {VK_RETURN, VK_ESCAPE}) {
        Click(Place(L"framed").CenterPoint());
        Key(VK_DOWN);
        Key(key);
        EXPECT_FALSE(Get<WListBox>(L"own", L"own_dialog"));
        EXPECT_EQ(source.cancels, key == VK_ESCAPE);
    }
    Click(Place(L"framed").CenterPoint());
    EXPECT_TRUE(Get<WListBox>(L"own", L"own_dialog"));
    uiMgr.DestroyFrame(L"window", manager.GetDataContext());
    Run();
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"own_dialog", manager.GetDataContext()))
        << "the list closes with its combo";
}

TEST_F(FontComboTest, AChangedDayIsWrittenWhenItsFieldLosesTheFocus) {
    const auto begin = [&] {
        Click({Place(L"day").left + 10, Place(L"day").CenterPoint().y});
        Key(VK_F2);
        Type(L"2025-03-04");
    };
    begin();
    Key(VK_ESCAPE);
    EXPECT_TRUE(uiMgr.IsFrameOpen(L"window", manager.GetDataContext()))
        << "Escape discards the typed text, but does not close the dialog";
    // Only keys that leave the day unchanged are pressed here, so even the loss of the focus
    // through Tab must not write.
    Key(VK_F4);
    Key(VK_ESCAPE);
    Key(VK_TAB);
    EXPECT_EQ(source.dateWrites, 0);
    begin();
    Key(VK_TAB);
    const auto* const date = source.date.TryGet<ATL::COleDateTime>();
    ASSERT_TRUE(date);
    // 1 January 2025 is day 45658 of COleDateTime. Adding 31 days for January, 28 for February and
    // 3 more gives 45720 for 4 March. The cast to int drops the time of day.
    EXPECT_EQ(static_cast<int>(static_cast<double>(*date)), 45720);
}

TEST_F(FontComboTest, ASelectedDayIsWrittenAsADateAndAsANumber) {
    source.SetDate(ATL::COleDateTime(45000.25));
    source.SetDays(Str(L"no number"));  // ignored
    Run();
    // The call of SetDate above was counted too, so the counter starts again before the key is
    // pressed.
    source.dateWrites = 0;
    const CRect place = Place(L"date");
    Click({place.left + 10, place.CenterPoint().y});
    Key(VK_UP);
    ASSERT_EQ(source.dateWrites, 1);
    const auto* const date = source.date.TryGet<ATL::COleDateTime>();
    const auto* const days = source.days.TryGet<double>();
    ASSERT_TRUE(date && days);
    EXPECT_DOUBLE_EQ(*days, static_cast<double>(*date));
    EXPECT_NE(*days, 45000.25);
    // The fraction of the number is the time of day: 0.25 is six o'clock in the morning. The key
    // may change only the date.
    EXPECT_NEAR(*days - static_cast<int>(*days), 0.25, 1e-6) << "the time of day is kept";

    source.SetDays(45010.5);
    Run();
    Key(VK_UP);
    // Up changes the selected part of the date, be it the day, the month or the year. The
    // tolerance of 400 days covers a step of a whole year.
    EXPECT_NEAR(source.days.Get<double>(), 45010.5, 400);
    EXPECT_NE(source.days.Get<double>(), 45010.5);

    // The field shows no date if both "curSel" and "curSelDouble" are empty.
    const HWND field = GetWindow(
        Get<Framework::UI::Experimental::WItemBase>(L"date")->GetPlatformElement()->GetHandle().GetWindow(),
        GW_CHILD);
    const auto showsDate = [&] {
        SYSTEMTIME time;
        // The control returns GDT_VALID only if it holds a date, so the returned time itself is
        // not needed.
        return SendMessageW(field, DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&time)) == GDT_VALID;
    };
    source.SetDate({});
    Run();
    EXPECT_TRUE(showsDate()) << "the other property still has a date";
    source.SetDays({});
    Run();
    EXPECT_FALSE(showsDate());
}
