// Number fields with a slider in a pop-up.

#include "binding/IDataContext.h"
#include "platform/bindery/provider.h"
#include "platform/kernel/text.h"
#include "platform/mfc/window.h"
#include "tests/support/window.h"
#include "xplatform/grids/Hash3Fields.h"
#include "xplatform/grids/PopupSlider.h"

namespace {

using Framework::UI::Experimental::WPopupSlider;

// Holds the two numbers that the sliders of the test dialog are bound to. A test changes them
// through the setters, or reads the members directly to see what a slider has written.
class OpacityTestDS : public DataSource<OpacityTestDS> {
public:
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&OpacityTestDS::GetValue, &OpacityTestDS::SetValue>(L"Value");
        RegisterReadWriteProperty<&OpacityTestDS::GetTracking, &OpacityTestDS::SetTracking>(L"Tracking");
    }
    double GetValue() { return value; }
    void SetValue(double number) {
        value = number;
        // The hook is emptied before it runs, so a write from inside it does not run it again, and
        // an empty `onWrite` afterwards shows that a write took place. It runs after the number is
        // stored and before listeners hear of it.
        if (onWrite) std::exchange(onWrite, nullptr)();
        UpdateListeners(L"Value");
    }
    double GetTracking() { return tracking; }
    void SetTracking(double number) {
        tracking = number;
        // Counts the positions that a slider reports; unlike SetValue, this setter notifies no
        // listeners.
        ++moves;
    }

    double value = 30, tracking = 0;
    int moves = 0;
    std::function<void()> onWrite;
};
DataSourceFactory<OpacityTestDS> opacityFactory(L"frame");

class PopupSliderTest : public WindowTest {
protected:
    // "opacity" writes at once and "late" when it loses the focus, but both are bound to the same
    // number. "tiny" has no binding and is only measured.
    PopupSliderTest()
        : WindowTest(
              LR"xml(<itemData guid="opacity" type="popupSliderEx" length="70"
  value="*Bind(DataSource=OpacityTestDS;Path=Value;BindType=TwoWay;UpdateType=Immediate)"
  trackingPos="*Bind(DataSource=OpacityTestDS;Path=Tracking;BindType=TwoWay;UpdateType=Immediate)"/>
<itemData guid="late" type="popupSliderEx" showAmbiguous="1" length="70"
  value="*Bind(DataSource=OpacityTestDS;Path=Value;BindType=TwoWay;UpdateType=OnLostFocus)"/>
<itemData guid="tiny" type="popupSliderEx" length="10"/>)xml",
              LR"xml(<commandBarData guid="bar" type="toolbar"><toolbar>
  <item guidRef="opacity"/><item guidRef="late"/><item guidRef="tiny"/></toolbar></commandBarData>)xml") {}

    static HWND Window(const wchar_t* item) {
        return Get<WPopupSlider>(item)->GetPlatformElement()->GetHandle().GetWindow();
    }
    static CRect Place(const wchar_t* item) {
        CRect rect;
        GetWindowRect(Window(item), &rect);
        return rect;
    }

    // The reference stays in use while a test closes and reopens the dialog, so the source has to
    // outlive the dialog. The cast throws if the name finds an object of another type.
    OpacityTestDS& source =
        dynamic_cast<OpacityTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"OpacityTestDS"));
};

}  // namespace

TEST_F(PopupSliderTest, ANumberCanBeTypedOrDragged) {
    Get<WPopupSlider>(L"opacity")->GetPlatformElement()->SetFocus(0);
    Type(L"35");
    source.SetValue(60);  // does not replace text that is being typed
    Run();
    display.Key(VK_RETURN);
    Run();
    EXPECT_EQ(source.value, 35);
    ASSERT_TRUE(Get<WPopupSlider>(L"opacity"));
    Type(L"500");
    display.Key(VK_TAB);
    Run();
    EXPECT_EQ(source.value, 100) << "the end of the range";

    EXPECT_GE(Place(L"tiny").Width(), 40);

    const CRect place = Place(L"opacity");
    Get<WPopupSlider>(L"opacity")->GetPlatformElement()->SetFocus(0);
    display.Key(VK_F4);
    Run();
    // Set to zero once the pop-up is open, so that only the drag is counted.
    source.moves = 0;
    MoveTo({place.left + 70, place.bottom + 16});
    display.PressButton();
    Run();
    MoveTo({place.left + 50, place.bottom + 16});
    EXPECT_GT(source.moves, 0);
    EXPECT_EQ(source.value, 100) << "the value is only written at the end of the drag";
    display.ReleaseButton();
    Run();
    // The value was 100 before the drag, so a number below 50 that equals the tracked position
    // shows that the release has written it.
    EXPECT_EQ(source.value, source.tracking);
    EXPECT_LT(source.value, 50);
}

TEST_F(PopupSliderTest, TypedTextIsWrittenWhenTheFocusLeaves) {
    const auto text = [] { return CWnd::FromHandle(GetWindow(Window(L"late"), GW_CHILD))->GetWindowText(); };
    EXPECT_EQ(text(), L"") << "the field is empty if the values differ";
    Get<WPopupSlider>(L"late")->GetPlatformElement()->SetFocus(0);
    Type(L"35");
    Key(VK_TAB);
    EXPECT_EQ(source.value, 35);
    for (const wchar_t* item : {L"late", L"opacity"}) {
        source.SetValue(50);
        Run();
        Get<WPopupSlider>(item)->GetPlatformElement()->SetFocus(0);
        Type(L"36");
        // Installed after SetValue(50) and the typing, so that it is the write caused by Tab that
        // closes all frames, while the control is still handling the loss of focus.
        source.onWrite = [&] { uiMgr.CloseAllFrames(); };
        Key(VK_TAB);
        EXPECT_FALSE(source.onWrite) << TmsPlatform::ToUtf8(item);
        EXPECT_FALSE(Get<WPopupSlider>(item)) << TmsPlatform::ToUtf8(item);
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        Run();
    }
}

// Equal numbers give the same hash whether they are signed or unsigned, while the order of the
// fields matters.
TEST(Hash3FieldsTest, DistinguishesKeys) {
    const Hash3Fields hash;
    EXPECT_EQ(hash(std::array{0, 0, 0}), hash(std::array{0u, 0u, 0u}));
    EXPECT_NE(hash(std::array{1, 2, 3}), hash(std::array{3, 2, 1}));
}

TEST_F(PopupSliderTest, EscapeClosesTheSliderAndThenItsDialog) {
    Get<WPopupSlider>(L"opacity")->GetPlatformElement()->SetFocus(0);
    // Messages are handled after each key, so the slider is open when the first Escape arrives.
    // That Escape has to leave the dialog alone.
    for (const int key : {VK_F4, VK_ESCAPE}) {
        display.Key(key);
        Run();
    }
    ASSERT_TRUE(Get<WPopupSlider>(L"opacity"));
    display.Key(VK_ESCAPE);
    Run();
    EXPECT_FALSE(Get<WPopupSlider>(L"opacity"));
}
