// The elements "editBox" and "progress"

#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "containers/DockItem.h"
#include "controls/EditBox.h"
#include "controls/ProgressCtrl.h"
#include "platform/bindery/provider.h"
#include "platform/comctl/edit.h"
#include "platform/glazier/metrics.h"
#include "platform/mfc/window.h"
#include "tests/support/window.h"

using Str = TmsStringT<wchar_t>;

namespace {

class EditTestDS : public DataSource<EditTestDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&EditTestDS::GetName, &EditTestDS::SetName>(L"Name");
        RegisterReadWriteProperty<&EditTestDS::GetKey, &EditTestDS::SetKey>(L"Key");
        RegisterReadWriteProperty<&EditTestDS::GetFlag, &EditTestDS::SetFlag>(L"Flag");
        RegisterReadWriteProperty<&EditTestDS::GetDone, &EditTestDS::SetDone>(L"Done");
        RegisterReadWriteProperty<&EditTestDS::GetWhole, &EditTestDS::SetWhole>(L"Whole");
        RegisterMethod<&EditTestDS::OnEnter>(L"OnEnter");
        RegisterMethod<&EditTestDS::OnEscape>(L"OnEscape");
        RegisterMethod<&EditTestDS::OnLeave>(L"OnLeave");
    }
    Str GetName() { return name; }
    void SetName(const Str& value) {
        name = value;
        name.Replace(L"*", L"-").Replace(L"~", L"").Replace(L"$", L"-m");
        UpdateListeners(L"Name");
        if (name == L"close") closeWindow();
    }
    unsigned GetKey() { return 0; }
    void SetKey(const unsigned& value) { keys.push_back(value); }
    int GetFlag() { return flag; }
    void SetFlag(int value) {
        flag = value;
        UpdateListeners(L"Flag");
    }
    double GetDone() { return done; }
    void SetDone(double value) {
        done = value;
        UpdateListeners(L"Done");
    }
    double GetWhole() { return whole; }
    void SetWhole(double value) {
        whole = value;
        UpdateListeners(L"Whole");
    }
    void OnEnter() { log += L"enter "; }
    void OnEscape() { log += L"escape "; }
    void OnLeave() { log += L"leave "; }

    Str name = L"first", log;
    std::function<void()> closeWindow;
    int flag = 0;
    double done = 0.5, whole = 1;
    std::vector<unsigned> keys;
};
DataSourceFactory<EditTestDS> editSource(L"frame");

constexpr const wchar_t* kEditItems =
    LR"xml(
<itemData guid="live" type="editBox" leftLabelText="*XPR('&amp;Name:')" text="*Bind(DataSource=EditTestDS;Path=Name;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="late" type="editBox" text="*Bind(DataSource=EditTestDS;Path=Name;BindType=TwoWay;UpdateType=OnLostFocus)"
  onEnter="*Bind(DataSource=EditTestDS;Path=OnEnter;UpdateType=Immediate)" onEscape="*Bind(DataSource=EditTestDS;Path=OnEscape;UpdateType=Immediate)"
  onLostFocus="*Bind(DataSource=EditTestDS;Path=OnLeave;UpdateType=Immediate)"/>
<itemData guid="titled" type="editBox" leftLabelText="*Bind(DataSource=EditTestDS;Path=Name)"/>
<itemData guid="many" type="editBox" showAmbiguous="1" text="*Bind(DataSource=EditTestDS;Path=Name;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="digits" type="editBox" includedEditableChars="0123456789" excludedEditableChars="9" maxNumChars="4" cueText="Digits"/>
<itemData guid="label" type="editBox" readOnlySelectableLabel="1" text="A label" readOnly="*Bind(DataSource=EditTestDS;Path=Flag)"/>
<itemData guid="lines" type="editBox" multiLine="1" numLines="3" shiftEnterIsNewline="1" text="Several"/>
<itemData guid="key" type="editBox" wantVirtualKey="1" virtualKey="*Bind(DataSource=EditTestDS;Path=Key;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="wrong" type="editBox" contentValid="error" text="Wrong" modalFocusOnShow="1"/>
<itemData guid="doubtful" type="editBox" contentValid="warning" text="Doubtful"/>
<itemData guid="off" type="editBox" enable="0" text="Disabled"/>
<itemData guid="progress" type="progress" position="*Bind(DataSource=EditTestDS;Path=Done)" max="*Bind(DataSource=EditTestDS;Path=Whole)"/>)xml";

constexpr const wchar_t* kEditBars =
    LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar>
  <item guidRef="live"/><item guidRef="late"/><item guidRef="many"/><item guidRef="digits"/><item guidRef="label"/><item guidRef="lines"/>
  <item guidRef="wrong"/><item guidRef="doubtful"/><item guidRef="off"/><item guidRef="progress"/><item guidRef="key"/>
  <item guidRef="titled"/></toolbar></commandBarData>)xml";

class EditBoxTest : public WindowTest {
protected:
    EditBoxTest() : WindowTest(kEditItems, kEditBars) {}

    static WCmnUI_EditBox& Box(const wchar_t* item) { return *Get<WCmnUI_EditBox>(item); }
    static std::wstring TextOf(const wchar_t* item) { return Box(item).GetWindowText(); }
    void Go(const wchar_t* item) { Click(Center(item)); }
    // Replaces the text of a field.
    void Type(const wchar_t* item, const std::wstring& text) {
        Go(item);
        Box(item).SetSel(0, -1);
        display.Type(text);
        Run();
    }

    EditTestDS& source =
        dynamic_cast<EditTestDS&>(Get(L"live")->GetDataContext()->GetDataSourceReference(L"EditTestDS"));
};

class ModesTest : public WindowTest {
protected:
    ModesTest()
        : WindowTest(kEditItems,
                     LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar>
  <modeData guid="write"><item guidRef="late"/></modeData><modeData guid="read"><item guidRef="off"/></modeData></toolbar></commandBarData>)xml") {
        source.closeWindow = [this] { uiMgr.DestroyFrame(L"window", manager.GetDataContext()); };
    }

    EditTestDS& source =
        dynamic_cast<EditTestDS&>(Get(L"late")->GetDataContext()->GetDataSourceReference(L"EditTestDS"));
};

}  // namespace

TEST_F(EditBoxTest, TheTextAndItsSourceUpdateEachOther) {
    EXPECT_EQ(TextOf(L"live"), L"first");
    Type(L"live", L"second");
    EXPECT_EQ(source.name, L"second") << "each key writes the text";
    EXPECT_EQ(TextOf(L"late"), L"second");
    for (const wchar_t* typed : {L"*", L"a"}) {
        display.Type(typed);
        Run();
    }
    EXPECT_EQ(TextOf(L"live"), L"second-a")
        << "the source has corrected the text, and the caret stays at the same letter";
    for (const wchar_t* undone : {L"second-", L"first"}) {
        Key('Z', {VK_CONTROL});
        EXPECT_EQ(TextOf(L"live"), undone) << "the undo history remains after a correction";
    }
    display.Type(L"!");
    Run();
    const std::wstring typed = TextOf(L"live");
    source.SetName(L"third");
    Run();
    EXPECT_EQ(TextOf(L"live"), typed) << "a new value does not replace typed text";
    Go(L"digits");
    EXPECT_EQ(TextOf(L"live"), L"third");
    EXPECT_EQ(source.name, L"third");

    Type(L"live", L"ends");
    Key(VK_LEFT);
    for (const wchar_t* added : {L"~", L"x"}) {
        display.Type(added);
        Run();
    }
    EXPECT_EQ(TextOf(L"live"), L"endxs") << "the caret stays when the source removes a character";
    Type(L"live", L"$");
    display.Type(L"5");
    Run();
    EXPECT_EQ(TextOf(L"live"), L"-5m") << "the caret stays when the source adds a unit";
}

TEST_F(EditBoxTest, AnEmptyLabelTakesNoSpace) {
    const auto roomForLabel = [this](const wchar_t* text) {
        source.SetName(text);
        Run();
        CRect box;
        Box(L"titled").GetWindowRect(&box);
        CRect item;
        Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"titled", item);
        return box.left - item.left;
    };
    EXPECT_GT(roomForLabel(L"Radius:"), 30);
    EXPECT_LT(roomForLabel(L""), 5);
}

TEST_F(EditBoxTest, TheMnemonicOfItsLabelFocusesTheField) {
    MSG key{.message = WM_SYSKEYDOWN, .wParam = 'N'};
    EXPECT_TRUE(Get(L"live")->IsMnemonicHandled(&key));
    key.wParam = 'A';
    EXPECT_FALSE(Get(L"live")->IsMnemonicHandled(&key));
}

TEST_F(EditBoxTest, ReturnAndLosingTheFocusWriteTheText) {
    Type(L"late", L"typed");
    EXPECT_EQ(source.name, L"first");
    Key(VK_RETURN);
    EXPECT_EQ(source.name, L"typed");
    EXPECT_EQ(source.log, L"enter ");

    Type(L"late", L"again");
    Key(VK_ESCAPE);
    EXPECT_EQ(source.name, L"typed");
    Go(L"digits");
    EXPECT_EQ(source.name, L"again");
    EXPECT_EQ(source.log, L"enter escape leave ");
}

TEST_F(EditBoxTest, LosingTheFocusWritesOnlyEditedText) {
    Go(L"many");
    EXPECT_EQ(TextOf(L"many"), L"") << "the field is empty, because the objects have different texts";
    Go(L"live");
    EXPECT_EQ(source.name, L"first");

    source.name = L"of another object";  // the field does not show this text yet
    source.UpdateListeners(L"Name");
    Box(L"live").Ok();
    EXPECT_EQ(source.name, L"of another object");

    Type(L"many", L"for all");
    EXPECT_EQ(source.name, L"for all");
}

TEST_F(EditBoxTest, AWindowMayOpenWithItsTextSelected) {
    EXPECT_EQ(CWnd::GetFocus(), &Box(L"wrong"));
    display.Type(L"right");
    Run();
    EXPECT_EQ(TextOf(L"wrong"), L"right");
}

TEST_F(EditBoxTest, ErrorsAndWarningsHaveAColoredFrame) {
    const auto frameOf = [&](const wchar_t* item) {
        CRect rect;
        Box(item).GetWindowRect(&rect);
        return display.GetPixel({rect.CenterPoint().x, rect.top});
    };
    EXPECT_EQ(frameOf(L"wrong"), SkColorSetRGB(255, 122, 122));
    EXPECT_EQ(frameOf(L"doubtful"), SkColorSetRGB(255, 153, 51));
    EXPECT_EQ(frameOf(L"late"), frameOf(L"digits"));
}

// The field selects its text when it gets the focus. This must not scroll the text before the click is
// handled.
TEST_F(EditBoxTest, AClickSetsTheCaretAtThePointer) {
    std::wstring text = L"one";
    for (int i = 0; i < 60; ++i) text += L" more";
    for (const wchar_t* const box : {L"late", L"lines"}) {
        Box(box).SetWindowText(text.c_str());
        CRect place;
        Box(box).GetWindowRect(&place);
        display.DoubleClick(place.TopLeft() + CPoint(14, 12));
        Run();
        Key('2');
        EXPECT_EQ(TextOf(box), L"2" + text.substr(3)) << box;
    }
}

TEST_F(EditBoxTest, OnlySomeCharactersCanBeTyped) {
    Type(L"digits", L"1a2 9-3");
    EXPECT_EQ(TextOf(L"digits"), L"123");
    Box(L"digits").SetWindowText(L"12ab");
    Box(L"digits").SetSel(2, 4);
    display.Type(L"x3");
    Run();
    EXPECT_EQ(TextOf(L"digits"), L"123");
    display.Type(L"4567");
    Key(VK_BACK);
    EXPECT_EQ(TextOf(L"digits"), L"123");
}

// AltGr is reported as Ctrl+Alt.
TEST_F(EditBoxTest, CharactersAreTypedWithAltGr) {
    Type(L"lines", L"text");
    for (const int modifier : {VK_CONTROL, VK_MENU}) display.PressKey(modifier);
    display.PutEvent(
        {.type = DisplayEvent::KeyDown, .key = 'A', .text = L"\u0105"});  // as on a Polish keyboard
    for (const int modifier : {VK_MENU, VK_CONTROL}) display.ReleaseKey(modifier);
    Run();
    EXPECT_EQ(TextOf(L"lines"), L"text\u0105");
}

TEST_F(EditBoxTest, SelectableLabelsStayReadOnly) {
    for (const int flag : {1, 0}) {
        source.SetFlag(flag);
        Run();
        Type(L"label", L"x");
        EXPECT_EQ(TextOf(L"label"), L"A label");
    }
}

TEST_F(EditBoxTest, ShiftReturnBreaksTheLine) {
    EXPECT_GE(Box(L"lines").GetLayoutRect().Height(),
              3 * Glazier::MetricsPrimaryDisplay().TextHeight(Glazier::Font_Default) + 8);
    Type(L"lines", L"a");
    Key(VK_RETURN, {VK_SHIFT});
    display.Type(L"b");
    Run();
    EXPECT_EQ(TextOf(L"lines"), L"a\r\nb");
    Key(VK_RETURN);
    EXPECT_EQ(TextOf(L"lines"), L"a\r\nb");
    Key(VK_RETURN, {VK_SHIFT});
    EXPECT_GE(static_cast<short>(HIWORD(Box(L"lines").SendMessage(EM_POSFROMCHAR, 0))), 0)
        << "three lines are visible";
    Box(L"lines").Cancel();
    EXPECT_EQ(TextOf(L"lines"), L"Several");
    Go(L"lines");
    Key('Z', {VK_CONTROL});
    EXPECT_EQ(TextOf(L"lines"), L"a\r\nb\r\n") << "undo restores the text that Escape has discarded";
}

TEST_F(EditBoxTest, KeysAreCaptured) {
    Go(L"key");
    Key(VK_F5);
    Key(VK_F5);
    Key('A');
    EXPECT_EQ(source.keys, (std::vector<unsigned>{VK_F5, 0, VK_F5, 0, 'A'}));
    EXPECT_EQ(TextOf(L"key"), L"");
}

TEST_F(EditBoxTest, ProgressShowsTheFractionOfAnyRange) {
    auto& progress = *Get<WCmnUI_ProgressCtrl>(L"progress");
    EXPECT_EQ(progress.GetLayoutRect().Height(), 14);
    const struct {
        double done, whole;
        int steps;
    } cases[] = {{0.5, 1, 5000}, {-0.004, 1, 0}, {1, 0.5, 10000}, {1, 2, 5000}, {250, 1000, 2500}};
    for (const auto& [done, whole, steps] : cases) {
        source.SetWhole(whole);
        source.SetDone(done);
        Run();
        EXPECT_EQ(progress.GetPos(), steps);
    }
}

TEST_F(ModesTest, TypedTextIsWrittenWhenItsFieldIsDestroyed) {
    WCmnUI_BarDataMgr& bars = *manager.GetBarDataMgr();
    const std::function<void()> ways[] = {
        [&] { bars.SetBarMode(L"bar", L"read"); }, [&] { bars.RebuildBarInstances(L"bar"); },
        [&] { bars.ResetBar(L"bar", false); },
        [&] {
            auto* const bar = Get(L"late")->GetParentContainerWnd();
            dynamic_cast<Framework::IDockItem*>(bar)->SetDockPosition(DockPosition_Left);
        },
        [&] { uiMgr.DestroyFrame(L"bar", manager.GetDataContext()); }};
    for (const auto& destroyField : ways)
        for (const wchar_t* text : {L"typed", L"close"}) {  // writing "close" closes the window
            uiMgr.CloseAllFrames();
            uiMgr.ShowDialog(L"window", manager.GetDataContext());
            bars.SetBarMode(L"bar", L"write");
            Run();
            Click(Center(L"late"));
            display.Key('A', {VK_CONTROL});
            display.Type(text);
            Run();
            EXPECT_NE(source.name, text);
            destroyField();
            Run();
            EXPECT_EQ(source.name, text);
        }
}
