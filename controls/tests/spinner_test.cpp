// The element "spinner"

#include "binding/IDataContext.h"
#include "controls/grids/SpinCtrl.h"
#include "controls/grids/StackedSpinCtrl.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/theme.h"
#include "platform/kernel/text.h"
#include "platform/utils/units.h"
#include "platform/windows/keys.h"
#include "platform/windows/window.h"
#include "tests/support/window.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Clicks and types into spinner fields on a toolbar and compares the texts they show with what
// they write to a data source. Five of the fields are bound to the same Width, so a write by one
// reaches the others through UpdateListeners. SetWidth records every call, also those made by the
// tests, which is why some tests assign width directly and notify by hand when the record has to
// stay empty. Steps, tracking, Enter and cancelling arrive through bindings of their own.
class SpinnerTestDS : public DataSource<SpinnerTestDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&SpinnerTestDS::GetWidth, &SpinnerTestDS::SetWidth>(L"Width");
        RegisterReadWriteProperty<&SpinnerTestDS::GetUnit, &SpinnerTestDS::SetUnit>(L"Unit");
        RegisterProperty<&SpinnerTestDS::GetDpi>(L"Dpi");
        // Step and Live always read as 0, since their setters just collect what the fields report
        // and keep no current value.
        RegisterReadWriteProperty<&SpinnerTestDS::GetZero, &SpinnerTestDS::SetStep>(L"Step");
        RegisterReadWriteProperty<&SpinnerTestDS::GetZero, &SpinnerTestDS::SetLive>(L"Live");
        RegisterMethod<&SpinnerTestDS::OnEnded>(L"OnEnded");
        RegisterMethod<&SpinnerTestDS::OnCancelled>(L"OnCancelled");
        RegisterMethod<&SpinnerTestDS::OnEnter>(L"OnEnter");
    }
    double GetWidth() { return width; }
    void SetWidth(double value) {
        width = value;
        written.push_back(value);
        // Runs after the value is recorded and before the listeners hear of it, so a test can act
        // in the middle of a field's write.
        if (onWrite) onWrite();
        UpdateListeners(L"Width");
    }
    int GetUnit() { return unit; }
    void SetUnit(int value) {
        unit = value;
        UpdateListeners(L"Unit");
    }
    double GetDpi() { return dpi; }
    double GetZero() { return 0; }
    void SetStep(double value) { steps.push_back(value); }
    void SetLive(double value) { live.push_back(value); }
    void OnEnded() { ++ended; }
    void OnCancelled() { ++cancelled; }
    void OnEnter() { ++entered; }

    double width = 50.8, dpi = 96;
    int unit = TmsUnit_Millimeter;
    std::vector<double> written, steps, live;
    int ended = 0, cancelled = 0, entered = 0;
    std::function<void()> onWrite;
};
DataSourceFactory<SpinnerTestDS> spinnerSource(L"frame");

// The item plain has no binding, so it can take the focus from another field without a write of
// its own. Unlike width, typed writes at each keystroke, relative reports steps instead of values,
// and many shows no number for Width.
constexpr const wchar_t* kSpinnerItems =
    LR"xml(
<itemData guid="width" type="spinner" leftLabelText="Width:" value="*Bind(DataSource=SpinnerTestDS;Path=Width;BindType=TwoWay;UpdateType=Immediate)"
  internalUnit="1" displayUnit="*Bind(DataSource=SpinnerTestDS;Path=Unit)" showUnit="1" rangeMax="1000" increment="1mm; 0.1in"
  trackingPos="*Bind(DataSource=SpinnerTestDS;Path=Live;BindType=TwoWay;UpdateType=Immediate)"
  trackingEnded="*Bind(DataSource=SpinnerTestDS;Path=OnEnded;UpdateType=Immediate)"
  trackingCancelled="*Bind(DataSource=SpinnerTestDS;Path=OnCancelled;UpdateType=Immediate)"
  onEnter="*Bind(DataSource=SpinnerTestDS;Path=OnEnter;UpdateType=Immediate)"/>
<itemData guid="typed" type="spinner" rangeMax="1000" writeValueOnKeystroke="1"
  value="*Bind(DataSource=SpinnerTestDS;Path=Width;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="relative" type="spinner" relativeIncrementMode="1"
  value="*Bind(DataSource=SpinnerTestDS;Path=Width;BindType=TwoWay;UpdateType=Immediate)"
  incrementedBy="*Bind(DataSource=SpinnerTestDS;Path=Step;BindType=TwoWay;UpdateType=Immediate)"
  trackingIncrement="*Bind(DataSource=SpinnerTestDS;Path=Live;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="many" type="spinner" showAmbiguous="1" value="*Bind(DataSource=SpinnerTestDS;Path=Width;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="pixels" type="spinner" rangeMax="1000" internalUnit="7" displayUnit="7" resolution="*Bind(DataSource=SpinnerTestDS;Path=Dpi)"
  value="*Bind(DataSource=SpinnerTestDS;Path=Width;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="pair" type="stackedSpinCtrl" topRangeMax="1000" topInternalUnit="7" topDisplayUnit="7" topValue="500"
  topResolution="*Bind(DataSource=SpinnerTestDS;Path=Dpi)"/>
<itemData guid="plain" type="spinner"/>
<itemData guid="auto" type="spinner" text="Auto" internalUnit="1" displayUnit="1" increment="1"/>
<itemData guid="bare" type="spinner" showSpinner="0" showTrailingZeros="1" numDecimalPlaces="2" value="7"/>
<itemData guid="off" type="spinner" enable="0" horizontal="1" value="3"/>)xml";

constexpr const wchar_t* kSpinnerBars =
    LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar>
  <item guidRef="width"/><item guidRef="typed"/><item guidRef="relative"/><item guidRef="many"/><item guidRef="plain"/><item guidRef="pixels"/><item guidRef="pair"/><item guidRef="bare"/><item guidRef="auto"/>
  <item guidRef="off"/></toolbar></commandBarData>)xml";

using Numbers = std::vector<double>;

class SpinnerTest : public WindowTest {
protected:
    SpinnerTest() : WindowTest(kSpinnerItems, kSpinnerBars) {}

    static std::wstring TextOf(const wchar_t* item) { return Get<WCmnUI_SpinCtrl>(item)->GetWindowText(); }
    void Go(const wchar_t* item) { Click(Center(item)); }
    static CPoint Arrow(const wchar_t* item, bool up) {
        CRect rect;
        Get<WCmnUI_SpinCtrl>(item)->GetWindowRect(&rect);
        return {rect.right - 6, up ? rect.top + 5 : rect.bottom - 5};
    }
    // Replaces the number in a field.
    void Type(const wchar_t* item, const std::wstring& text) {
        Go(item);
        // Selects the old text so that the first typed character replaces it. Nothing commits the
        // new text here: the caller does so with Return, Tab or a change of focus, or drops it
        // with Cancel.
        display.Key('A', {VK_CONTROL});
        display.Type(text);
        Run();
    }

    // Members are initialised after the base class, so manager already exists here. The cast to a
    // reference throws if the source has another type.
    SpinnerTestDS& source =
        dynamic_cast<SpinnerTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"SpinnerTestDS"));
};

}  // namespace

TEST_F(SpinnerTest, ShowsTheQuantityInItsUnit) {
    EXPECT_EQ(TextOf(L"plain"), L"0");
    EXPECT_EQ(TextOf(L"bare"), L"7.00");
    EXPECT_EQ(TextOf(L"many"), L"");
    EXPECT_EQ(TextOf(L"width"), L"50.8 mm");
    // The new unit changes the text alone: 50.8 / 25.4 = 2. Text typed afterwards is converted
    // back to millimetres, so "1 in" stores 25.4.
    source.SetUnit(TmsUnit_Inch);
    Run();
    EXPECT_EQ(TextOf(L"width"), L"2 in");
    Type(L"width", L"1 in");
    Key(VK_RETURN);
    EXPECT_NEAR(source.width, 25.4, 1e-9);
    if (const char* const folder = std::getenv("TMS_PICTURES"))
        for (const bool dark : {false, true}) {
            Glazier::Schemes().Select(dark);
            Run();
            display.SavePng(std::string(folder) + "/spinner" + (dark ? "-dark" : "") + ".png");
        }
    // The last picture leaves the dark scheme selected, which later tests could otherwise inherit.
    Glazier::Schemes().Select(false);
}

TEST_F(SpinnerTest, PixelsStayWhenTheResolutionChanges) {
    // Assigned directly, so the listeners have to be told by hand. A count of 500 pixels must stay
    // untouched by this fraction, whereas "1 in" depends on it and is stored as 299.9994.
    source.dpi = 299.9994;
    source.UpdateListeners(L"Dpi");
    source.SetWidth(500);
    Run();
    EXPECT_EQ(TextOf(L"pixels"), L"500");
    EXPECT_EQ(Get<WCmnUI_StackedSpinCtrl>(L"pair")->GetSpin(1)->GetWindowText(), L"500");
    Type(L"pixels", L"1 in");
    Key(VK_RETURN);
    EXPECT_NEAR(source.width, 299.9994, 1e-9);
}

TEST_F(SpinnerTest, WritesTypedTextWhenItIsCommitted) {
    // Each case starts from the width that the former one left. 2000 is cut to rangeMax, 1000. The
    // word and the blanks are no numbers, so the text for 1000 comes back and nothing is written;
    // five cases thus give three writes.
    const struct {
        const wchar_t* typed;
        int key;
        double width;
        const wchar_t* shown;
    } cases[] = {
        {L"30", VK_RETURN, 30, L"30 mm"},       {L"1in", VK_TAB, 25.4, L"25.4 mm"},
        {L"2000", VK_RETURN, 1000, L"1000 mm"}, {L"wide", VK_RETURN, 1000, L"1000 mm"},
        {L"  ", VK_TAB, 1000, L"1000 mm"},
    };
    for (const auto& [typed, key, width, shown] : cases) {
        Type(L"width", typed);
        Key(key);
        EXPECT_NEAR(source.width, width, 1e-9) << TmsPlatform::ToUtf8(typed);
        EXPECT_EQ(TextOf(L"width"), shown) << TmsPlatform::ToUtf8(typed);
    }
    EXPECT_EQ(source.written.size(), 3u);
    Type(L"width", L"12");
    Get(L"width")->Cancel();  // Escape calls this
    EXPECT_EQ(TextOf(L"width"), L"1000 mm");
    Go(L"plain");
    EXPECT_EQ(source.written.size(), 3u);
    EXPECT_EQ(source.cancelled, 1);
    // Return was pressed for "30", "2000" and "wide", so it is reported even when the text is no
    // number.
    EXPECT_EQ(source.entered, 3);
}

TEST_F(SpinnerTest, LosingTheFocusWithoutAnEditWritesNothing) {
    // The quotient 3.3666... has more digits than the field shows, so reading the shown text back
    // would alter the value and leave an entry in written.
    source.width = 10.1 / 3;
    source.UpdateListeners(L"Width");
    Run();
    for (const wchar_t* item : {L"width", L"typed", L"relative", L"many", L"plain"}) Go(item);
    EXPECT_EQ(source.written, Numbers());
    // A value that the source sets while the field has the focus must stay when the focus leaves.
    Go(L"width");
    source.SetWidth(7);
    display.Click(Center(L"plain"));
    Run();
    // The 7 is the test's own call of SetWidth; a second entry would come from the field.
    EXPECT_EQ(source.written, Numbers{7});
    EXPECT_EQ(TextOf(L"width"), L"7 mm");
}

TEST_F(SpinnerTest, TextThatIsRestoredIsNotWritten) {
    source.width = 10.123456789;
    source.UpdateListeners(L"Width");
    Run();
    Go(L"width");
    Key(VK_END);
    // Typing 5 and deleting it leaves the text as it was, so Tab must not store the rounded number
    // that it shows.
    display.Type(L"5");
    Key(VK_BACK);
    Key(VK_TAB);
    EXPECT_EQ(source.written, Numbers());
    Type(L"typed", L"7");
    display.Key('Z', {VK_CONTROL});
    Run();
    // Undo brings back the shown text, yet the full 10.123456789 is written and not its rounded
    // form.
    EXPECT_EQ(source.written, (Numbers{7, 10.123456789})) << "this field writes each keystroke";
}

TEST_F(SpinnerTest, IsReadInTheUnitThatItWasTypedFor) {
    Type(L"width", L"10");
    source.SetUnit(TmsUnit_Inch);
    Run();
    // The typed 10 was meant as millimetres and is left alone when the unit changes. Return stores
    // 10 and then shows it as 10 / 25.4, rounded to 0.394 in.
    EXPECT_EQ(TextOf(L"width"), L"10");
    Key(VK_RETURN);
    EXPECT_EQ(source.written, Numbers{10});
    EXPECT_EQ(TextOf(L"width"), L"0.394 in");
}

TEST_F(SpinnerTest, HeldArrowsReportEachStep) {
    source.SetWidth(50);
    source.written.clear();
    Run();
    Click(Arrow(L"width", true));
    EXPECT_EQ(source.written, Numbers{51});
    EXPECT_EQ(source.ended, 1);

    display.MovePointer(Arrow(L"width", false));
    display.PressButton();
    // While the arrow is held, the steps go to trackingPos, which is bound to Live. The release
    // then writes the last of them to Width, once.
    Run(1000);
    EXPECT_EQ(source.written.size(), 1u) << "the value is written when the arrow is released";
    EXPECT_GT(source.live.size(), 2u);
    display.ReleaseButton();
    Run();
    ASSERT_EQ(source.written.size(), 2u);
    EXPECT_EQ(source.written.back(), source.live.back());
}

TEST_F(SpinnerTest, RelativeModeReportsTheSteps) {
    Click(Arrow(L"relative", true));
    Click(Arrow(L"relative", true));
    Click(Arrow(L"relative", false));
    Go(L"plain");
    EXPECT_EQ(source.steps, (Numbers{1, 1, -1}));
    EXPECT_EQ(source.written, Numbers()) << "in this mode, the source changes the value";
    display.MovePointer(Arrow(L"relative", true));
    display.PressButton();
    Run(1000);
    display.ReleaseButton();
    Run();
    EXPECT_GT(source.live.size(), 2u);
    // The parentheses build live.size() copies of 1.0, so a held arrow reports the step and not a
    // sum. Nothing clears live after the clicks, so this also shows that the downward click sent
    // no -1 there.
    EXPECT_EQ(source.live, Numbers(source.live.size(), 1.0));
    EXPECT_EQ(source.steps.size(), 3u);
}

TEST_F(SpinnerTest, KeystrokesAndMixedValuesAreWritten) {
    Type(L"typed", L"12");
    EXPECT_EQ(source.written, (Numbers{1, 12}));
    EXPECT_EQ(TextOf(L"typed"), L"12");
    // The blank leaves the number at 12 and the letter makes the text unreadable, so neither
    // keystroke adds a write.
    display.Type(L" c");
    Run();
    EXPECT_EQ(source.written, (Numbers{1, 12})) << "the text is not a number";
    Type(L"many", L"12");
    Key(VK_RETURN);
    EXPECT_EQ(source.written, (Numbers{1, 12, 12})) << "the number is written for all objects";
}

TEST_F(SpinnerTest, TypedTextSurvivesANewValue) {
    Type(L"width", L"12");
    source.SetWidth(99);
    Key(VK_RETURN);
    EXPECT_EQ(source.width, 12);
    Type(L"width", L"13");
    source.SetWidth(98);
    Run();
    Get(L"width")->Cancel();
    // Cancelling shows the newest value of the source, 98, and not the one shown when typing
    // began.
    EXPECT_EQ(TextOf(L"width"), L"98 mm");
}

TEST_F(SpinnerTest, TheFormerTextIsRestoredWhenNothingIsSet) {
    Go(L"auto");
    Key(VK_TAB);
    EXPECT_EQ(TextOf(L"auto"), L"Auto");
    // One item shows a text without a number and the other shows nothing. Both must return to that
    // after Cancel and after text that is no number.
    for (const wchar_t* item : {L"auto", L"many"}) {
        const std::wstring untouched = TextOf(item);
        Type(item, L"12");
        Get(item)->Cancel();
        EXPECT_EQ(TextOf(item), untouched);
        Type(item, L"much");
        Key(VK_TAB);
        EXPECT_EQ(TextOf(item), untouched);
    }
    EXPECT_EQ(source.written, Numbers());
    Click(Arrow(L"auto", true));
    EXPECT_EQ(TextOf(L"auto"), L"1") << "the step is in the shown unit";
}

TEST_F(SpinnerTest, OnlyTheOuterCornersOfAPairAreRound) {
    CRect stack;
    Get<CWnd>(L"pair")->GetWindowRect(&stack);
    const auto red = [&](int x, int y) { return SkColorGetR(display.GetPixel({x, y})); };
    // The middle of the left edge gives the colour of the border. A square corner would have that
    // colour too; a round one lets the lighter background through, hence the margin of 50 in red.
    const unsigned border = red(stack.left, stack.CenterPoint().y);
    for (const int y : {stack.top, stack.bottom - 1})
        for (const int x : {stack.left, stack.right - 1}) EXPECT_GT(red(x, y), border + 50) << x << ", " << y;
}

TEST_F(SpinnerTest, AChangeMayCloseTheWindow) {
    source.onWrite = [this] {
        source.onWrite = nullptr;
        uiMgr.CloseAllFrames();
    };
    // The click leads to SetWidth, which closes the windows while the field is still handling its
    // step. The field has to get through the rest without its window, and Get then finds nothing.
    Click(Arrow(L"width", true));
    EXPECT_EQ(source.written.size(), 1u);
    EXPECT_FALSE(Get(L"width"));
}
