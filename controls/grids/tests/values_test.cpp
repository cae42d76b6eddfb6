// Sliders, pairs of numbers and scroll bars in a dialog

#include <array>
#include <cstdlib>

#include "binding/IDataContext.h"
#include "controls/grids/PopupSlider.h"
#include "controls/grids/Scrollbar.h"
#include "controls/grids/Slider.h"
#include "controls/grids/StackedSpinCtrl.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/kernel/text.h"
#include "platform/tmsctl/application.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/units.h"
#include "tests/support/window.h"

namespace {

using Numbers = std::vector<double>;

// Holds the numbers that the controls are bound to, and records what the controls do with them.
// Writes from a control pass through Set, which notes them in `written`, while Change is the way
// for the source to set a number. Tests can thus tell an echo of their own change from a write by
// a control. Several controls share one number, so a write by one also reaches the others.
class ValuesTestDS : public DataSource<ValuesTestDS> {
public:
    // These values index `values`, `written` and `names`, so the order must be the same in all of
    // them. Count is last and gives the arrays their size.
    enum { Value, Live, Top, Bottom, Many, Unit, Count };
    static constexpr const wchar_t* names[] = {L"Value", L"Live", L"Top", L"Bottom", L"Many", L"Unit"};

    void FillDataSourceMap() {
        RegisterReadWriteProperty<&ValuesTestDS::Get<Value>, &ValuesTestDS::Set<Value>>(L"Value");
        RegisterReadWriteProperty<&ValuesTestDS::Get<Live>, &ValuesTestDS::Set<Live>>(L"Live");
        RegisterReadWriteProperty<&ValuesTestDS::Get<Top>, &ValuesTestDS::Set<Top>>(L"Top");
        RegisterReadWriteProperty<&ValuesTestDS::Get<Bottom>, &ValuesTestDS::Set<Bottom>>(L"Bottom");
        RegisterReadWriteProperty<&ValuesTestDS::Get<Many>, &ValuesTestDS::Set<Many>>(L"Many");
        RegisterReadWriteProperty<&ValuesTestDS::Get<Unit>, &ValuesTestDS::Set<Unit>>(L"Unit");
        RegisterMethod<&ValuesTestDS::OnEnter>(L"OnEnter");
        RegisterProperty<&ValuesTestDS::GetImages>(L"Images");
        RegisterProperty<&ValuesTestDS::GetTrack>(L"Track");
    }
    Framework::ImageList GetImages() { return images; }
    WXmlNode GetTrack() { return track; }
    // Paints a red bitmap, puts it in a new image list under the name "red", and makes a node that
    // asks for this name. The slider "left" is the one bound to both. It needs the list and the
    // node together, so both properties are announced after both are in place.
    void ShowTrack() {
        const auto red =
            TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewBitmap());
        SkBitmap pixels;
        pixels.allocN32Pixels(100, 10);
        pixels.eraseColor(SK_ColorRED);
        red->SetBitmap(pixels);
        auto* const list = new Framework::ImageListBase;
        list->SetItem(L"red", red.get());
        images = Framework::ImageList(list);
        track = WXmlDoc().CreateNode(L"itemData");
        track.Attribute(L"@icon").SetString(L"red");
        UpdateListeners(L"Images");
        UpdateListeners(L"Track");
    }
    template <int i>
    double Get() {
        return values[i];
    }
    template <int i>
    void Set(double value) {
        // The order matters to the tests: the write is recorded first, then the hook runs, and
        // only then is the value stored and announced. A hook can therefore act in the middle of a
        // control's write, for example by closing the window or by changing another number.
        written[i].push_back(value);
        if (onWrite) onWrite();
        Change(i, value);
    }
    void Change(int i, double value) {
        values[i] = value;
        UpdateListeners(names[i]);
    }
    // Copies both numbers at the moment of the event. A pair that reported Enter before writing
    // would leave the old numbers here.
    void OnEnter() { entered.push_back({values[Top], values[Bottom]}); }
    Numbers Written(int i) { return std::exchange(written[i], {}); }

    // The order is that of the enumeration. Value starts with a fraction on purpose: fields that
    // show 30 for 30.25 must not write the rounded number back.
    std::array<double, Count> values{30.25, 0, 5, 6, 0, TmsUnit_Plain};
    std::array<Numbers, Count> written;
    std::vector<Numbers> entered;
    std::function<void()> onWrite;
    Framework::ImageList images;
    WXmlNode track;
};
DataSourceFactory<ValuesTestDS> valuesSourceFactory(L"frame");

// Builds one attribute with a two-way binding that is written immediately. The text is narrow
// here, and the fixture converts the finished items to wide characters.
#define VALUES_BOUND(name, path) \
    name "=\"*Bind(DataSource=ValuesTestDS;Path=" path ";BindType=TwoWay;UpdateType=Immediate)\" "

// clang-format off
constexpr const char* valueItems =
    "<itemData guid='slider' type='slider' length='200' " VALUES_BOUND("value", "Value") VALUES_BOUND("trackingPos", "Live") "/>"
    "<itemData guid='left' type='slider' editLocation='LEFT' value='40' " VALUES_BOUND("imageList", "Images") VALUES_BOUND("trackImage", "Track") "/>"
    "<itemData guid='bare' type='slider' showEdit='0' " VALUES_BOUND("value", "Value") "/>"
    "<itemData guid='manySlider' type='slider' showAmbiguous='1' " VALUES_BOUND("value", "Many") "/>"
    "<itemData guid='popup' type='popupSlider' " VALUES_BOUND("value", "Value") VALUES_BOUND("trackingPos", "Live")
        "displayUnit=\"*F2I(*Bind(DataSource=ValuesTestDS;Path=Unit))\"/>"
    "<itemData guid='manyPopup' type='popupSlider' showAmbiguous='1' " VALUES_BOUND("value", "Many") "/>"
    "<itemData guid='pair' type='stackedSpinCtrl' toolTip='Size' leftLabelText='W:' lowerLeftLabelText='H:' " VALUES_BOUND("topValue", "Top")
        VALUES_BOUND("bottomValue", "Bottom") VALUES_BOUND("topTrackingPos", "Live") "/>"
    "<itemData guid='events' type='stackedSpinCtrl' " VALUES_BOUND("topValue", "Top") VALUES_BOUND("bottomValue", "Bottom")
        VALUES_BOUND("onEnter", "OnEnter") "/>"
    "<itemData guid='half' type='stackedSpinCtrl' topEnable='0' bottomShowAmbiguous='1' " VALUES_BOUND("bottomValue", "Many") "/>"
    "<itemData guid='off' type='stackedSpinCtrl' topEnable='0' bottomEnable='0'/>"
    "<itemData guid='scroll' type='scrollbar' " VALUES_BOUND("value", "Value") VALUES_BOUND("trackingPos", "Live") "/>"
    "<itemData guid='shifted' type='scrollbar' rangeMin='10' rangeMax='20' value='10' pageSize='2'/>"
    "<itemData guid='late' type='scrollbar' " VALUES_BOUND("value", "Top") VALUES_BOUND("rangeMax", "Bottom")
        VALUES_BOUND("trackingPos", "Live") "/>"
    "<itemData guid='long' type='scrollbar' rangeMax='1000000' " VALUES_BOUND("value", "Many") VALUES_BOUND("trackingPos", "Live") "/>"
    "<itemData guid='endless' type='scrollbar' rangeMin='-5000000000' rangeMax='5000000000' " VALUES_BOUND("value", "Many") "/>";
// clang-format on

class ValuesTest : public WindowTest {
protected:
    // The toolbar stays empty, since all controls live in the dialog. "off" is left out, because a
    // test asks for its enabled state without showing it.
    ValuesTest()
        : WindowTest(TmsPlatform::FromUtf8(valueItems).c_str(),
                     L"<commandBarData guid='bar' type='toolbar'><toolbar/></commandBarData>") {
        Show({L"slider", L"left", L"bare", L"manySlider", L"popup", L"manyPopup", L"pair", L"events", L"half",
              L"scroll", L"shifted", L"late", L"long", L"endless"});
    }
    ~ValuesTest() override { Glazier::Schemes().Select(false); }

    void Show(std::initializer_list<const wchar_t*> items) {
        // The dialog is modeless, so ShowDialog returns while it is open and the test can go on.
        // The wheel setting sends wheel messages to the control under the pointer, which the test
        // of the slider without focus depends on.
        Str text =
            L"<dialog guid='values' modeless='true' sendMouseWheelUnderCursor='true'><container "
            L"guid='values-content'>";
        for (const wchar_t* const item : items) text += Str::Format(L"<item guidRef='%s' dock='top'/>", item);
        WXmlDoc more;
        more.LoadFromString(text + L"</container></dialog>");
        // The dialog is added to the live configuration, where ShowDialog then finds it by its
        // GUID. It stays there after the window is closed, so it can be shown again without
        // another call of Show.
        manager.GetFrameWorkMgrPriv()
            ->GetAppUIConfig()
            .GetDoc()
            .GetRootNode()
            .GetNode(L"dialogs")
            .Graft(more.GetRootNode());
        uiMgr.ShowDialog(L"values", manager.GetDataContext());
        Run();
    }
    template <class Item>
    static Item& At(const wchar_t* item) {
        Item* const found = Get<Item>(item, L"values");
        EXPECT_TRUE(found) << TmsPlatform::ToUtf8(item);
        return *found;
    }
    static CRect Place(CWnd& window) {
        CRect rect;
        window.GetWindowRect(&rect);
        return rect;
    }
    // The number field of a slider is a window of its own, the buddy of the slider.
    static CWnd& EditOf(const wchar_t* slider) {
        return *CWnd::FromHandle(At<WCmnUI_Slider>(slider).GetBuddy()->GetBuddyWnd());
    }
    static WCmnUI_UIItem_SpinBase& Spin(const wchar_t* item, int child) {
        return *At<WCmnUI_StackedSpinCtrl>(item).GetSpin(child);
    }
    // The click lands near the left edge, away from any arrows on the right. Ctrl+A selects the
    // old text, so the typed text replaces it. Nothing is committed here: the caller decides
    // whether Return, Tab, a click elsewhere or Cancel comes next.
    void TypeInto(CWnd& field, const std::wstring& text) {
        Click(CPoint(Place(field).left + 10, Place(field).CenterPoint().y));
        display.Key('A', {VK_CONTROL});
        display.Type(text);
        Run();
    }
    void Cancel(const wchar_t* item) {  // like Escape, but never closes the dialog
        Get(item, L"values")->Cancel();
        Run();
    }

    static constexpr int top = WCmnUI_StackedSpinCtrl::TopSpin, bottom = WCmnUI_StackedSpinCtrl::BottomSpin;
    ValuesTestDS& source =
        dynamic_cast<ValuesTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"ValuesTestDS"));
};

}  // namespace

TEST_F(ValuesTest, SliderIsDraggedSteppedAndTyped) {
    SavePictures("values");
    const CRect slider = Place(At<WCmnUI_Slider>(L"slider"));
    EXPECT_EQ(Place(EditOf(L"slider")).right, slider.right);
    // The field of "left" is 50 pixels wide at normal density. SizesFollowTheDensity expects 100
    // for the same field.
    EXPECT_EQ(Place(EditOf(L"left")).Width(), 50);
    EXPECT_EQ(Place(EditOf(L"left")).left, Place(At<WCmnUI_Slider>(L"left")).left);
    EXPECT_GE(Place(At<WCmnUI_Slider>(L"left")).Width(), 50 + 100) << "the field does not shorten the track";

    display.MovePointer(CPoint(slider.left + 100, slider.CenterPoint().y));
    display.PressButton();
    Run();
    MoveTo(CPoint(slider.left + 70, slider.CenterPoint().y));
    // One live write belongs to the press, which already moves the thumb, and one to the movement.
    EXPECT_EQ(source.Written(ValuesTestDS::Live).size(), 2u);
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers())
        << "the value is written when the thumb is released";
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers{source.values[ValuesTestDS::Live]});

    // End goes to the maximum, 100, and Left goes back by one. Unlike a drag, each key writes its
    // result at once.
    Key(VK_END);
    Key(VK_LEFT);
    EXPECT_EQ(source.Written(ValuesTestDS::Value), (Numbers{100, 99}));
    display.TurnWheel(-1);
    Run();
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers{98});
    EXPECT_EQ(EditOf(L"slider").GetWindowText(), L"98");
    TypeInto(EditOf(L"slider"), L"45");
    Key(VK_RETURN);
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers{45});
    // Typing without Return leaves the number alone, so Cancel has just the text to restore: 45
    // comes back and nothing is written.
    TypeInto(EditOf(L"slider"), L"12");
    Cancel(L"slider");
    EXPECT_EQ(EditOf(L"slider").GetWindowText(), L"45");
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers());
    // "bare" is bound to the same number and must have followed the change made through "slider".
    EXPECT_EQ(At<WCmnUI_Slider>(L"bare").GetCtrlValue(), 45);
    // The focus is on "left" while the pointer is over "bare". The dialog sends the wheel to
    // "bare", which must ignore it.
    At<WCmnUI_Slider>(L"left").SetFocus();
    MoveTo(Place(At<WCmnUI_Slider>(L"bare")).CenterPoint());
    display.TurnWheel(-1);
    Run();
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers())
        << "the wheel does not change a slider without the focus";
}

TEST_F(ValuesTest, ATrackMayBeAnImage) {
    const CRect slider = Place(At<WCmnUI_Slider>(L"left"));
    // "left" has its field on the left side, so a point near the right end is on the track.
    const CPoint onTrack(slider.right - 20, slider.CenterPoint().y);
    EXPECT_NE(display.GetPixel(onTrack), SK_ColorRED);
    source.ShowTrack();
    Run();
    EXPECT_EQ(display.GetPixel(onTrack), SK_ColorRED);
    // The node still asks for "red", but the list is gone. The slider must go back to drawing its
    // own track.
    source.images = {};
    source.UpdateListeners(L"Images");
    Run();
    EXPECT_NE(display.GetPixel(onTrack), SK_ColorRED);
}

TEST_F(ValuesTest, TabThroughEverythingWritesNothing) {
    // Leaving a field is a chance to write it. The pop-up slider shows 30.25 as 30, so a field
    // that wrote its text without any typing would change the number to 30.
    Click(Place(EditOf(L"slider")).CenterPoint());
    std::vector<HWND> reached;
    for (int i = 0; i < 20; ++i) {
        Key(VK_TAB);
        reached.push_back(::GetFocus());
    }
    Key(VK_RETURN);
    for (int i = 0; i < ValuesTestDS::Count; ++i) EXPECT_EQ(source.Written(i), Numbers()) << i;
    // Two samples show that the tour went far enough and did not skip inner fields: the second
    // field of a pair and the field of a slider with an ambiguous value.
    EXPECT_TRUE(std::ranges::count(reached, Spin(L"pair", bottom).m_hWnd));
    EXPECT_TRUE(std::ranges::count(reached, EditOf(L"manySlider").m_hWnd));
}

TEST_F(ValuesTest, DifferentValuesAreEmptyUntilTheUserSetsOneForAll) {
    EXPECT_EQ(EditOf(L"manySlider").GetWindowText(), L"");
    EXPECT_EQ(At<WCmnUI_PopupSlider>(L"manyPopup").GetWindowText(), L"");
    EXPECT_EQ(Spin(L"half", bottom).GetWindowText(), L"");
    // Each field stands for several objects with different values, so it is empty. The source has the value
    // of one of these objects, 0. A typed 0 equals this value, but must still be written, because the other
    // objects have other values.
    TypeInto(EditOf(L"manySlider"), L"0");
    Key(VK_RETURN);
    EXPECT_EQ(source.Written(ValuesTestDS::Many), Numbers{0});
    TypeInto(At<WCmnUI_PopupSlider>(L"manyPopup"), L"0");
    Key(VK_TAB);
    EXPECT_EQ(source.Written(ValuesTestDS::Many), Numbers{0});
    // Cancel must bring back the empty field, not the 0 that the source holds. The 0 typed
    // afterwards counts as a choice and is written.
    TypeInto(Spin(L"half", bottom), L"7");
    Cancel(L"half");
    EXPECT_EQ(Spin(L"half", bottom).GetWindowText(), L"");
    TypeInto(Spin(L"half", bottom), L"0");
    Key(VK_RETURN);
    EXPECT_EQ(source.Written(ValuesTestDS::Many), Numbers{0});
}

TEST_F(ValuesTest, PopupSliderWritesTypedAndDraggedNumbers) {
    auto& popup = At<WCmnUI_PopupSlider>(L"popup");
    EXPECT_EQ(popup.GetWindowText(), L"30");
    TypeInto(popup, L"45");
    Key(VK_RETURN);
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers{45});
    TypeInto(popup, L"4");
    Cancel(L"popup");
    EXPECT_EQ(popup.GetWindowText(), L"45");

    // The click gives the field the focus, so that F4 reaches it and opens the slider.
    Click(CPoint(Place(popup).left + 10, Place(popup).CenterPoint().y));
    Key(VK_F4);
    const CRect field = Place(popup);
    // The slider opens directly below the field, so a point 16 pixels under the lower edge is on
    // its track.
    display.MovePointer(CPoint(field.left + 100, field.bottom + 16));
    display.PressButton();
    Run();
    MoveTo(CPoint(field.left + 130, field.bottom + 16));
    // During the drag, press and movement each write to Live. Value gets a single write when the
    // button is released.
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers());
    EXPECT_EQ(source.Written(ValuesTestDS::Live).size(), 2u);
    SavePictures("values-popup");
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.Written(ValuesTestDS::Value).size(), 1u);
    Key(VK_ESCAPE);
    ASSERT_TRUE(Get(L"popup", L"values")) << "Escape must only close the pop-up";
    // "manyPopup" is docked below "popup", so it was covered by the open slider. Finding it at
    // this point shows that the slider is really gone.
    EXPECT_EQ(::WindowFromPoint(CPoint(field.left + 130, field.bottom + 16)),
              At<WCmnUI_PopupSlider>(L"manyPopup").m_hWnd);

    // The source changes the number and its unit together.
    source.Change(ValuesTestDS::Value, 2);
    source.Change(ValuesTestDS::Unit, TmsUnit_Inch);
    Run();
    EXPECT_EQ(popup.GetWindowText(), L"2");
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers());
}

TEST_F(ValuesTest, ANewValueDoesNotReplaceTypedText) {
    // One case for each kind of field that takes typed text. The first two share Value, so every
    // round starts by setting it to 50.
    const struct {
        CWnd& field;
        int source;
    } cases[] = {{EditOf(L"slider"), ValuesTestDS::Value},
                 {At<WCmnUI_PopupSlider>(L"popup"), ValuesTestDS::Value},
                 {Spin(L"pair", top), ValuesTestDS::Top}};
    for (const auto& [field, value] : cases) {
        source.Change(value, 50);
        Run();
        TypeInto(field, L"45");
        // The source changes the number while the typed 45 is still uncommitted. The text must
        // stay, and Tab must write 45 and not 60.
        source.Change(value, 60);
        Run();
        EXPECT_EQ(field.GetWindowText(), L"45");
        Key(VK_TAB);
        EXPECT_EQ(source.Written(value), Numbers{45});
    }
    TypeInto(At<WCmnUI_PopupSlider>(L"popup"), L"46");
    Key(VK_F4);
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers{46})
        << "opening the slider writes the typed number";
}

// The press takes the focus from a field, which writes its text. If the source then shows a message box, the
// message box receives the release of the mouse button.
TEST_F(ValuesTest, APressThatEndsInAnotherWindowDoesNothing) {
    const CRect spin = Place(Spin(L"pair", bottom)), slider = Place(At<WCmnUI_Slider>(L"bare"));
    const struct {
        CPoint point;
        int source;
    } cases[] = {{CPoint(spin.right - 6, spin.CenterPoint().y), ValuesTestDS::Bottom},
                 {slider.CenterPoint(), ValuesTestDS::Value}};
    for (const auto& [point, value] : cases) {
        TypeInto(Spin(L"pair", top), L"45");
        // The press moves the focus, which makes the upper field write 45 and call this hook. The
        // button is thus released, and the release is processed, before the pressed control has
        // finished with its press.
        source.onWrite = [&] {
            source.onWrite = nullptr;
            display.ReleaseButton();
            display.Run();
        };
        display.MovePointer(point);
        display.PressButton();
        // An arrow that believes it is still held would repeat during this time, and a slider
        // would follow the movement in the next line. Either would show up as a write.
        Run(1000);
        MoveTo(point + CSize(9, 0));
        EXPECT_FALSE(source.onWrite);
        EXPECT_EQ(source.Written(value), Numbers());
        // A control that still held the capture would go on receiving the mouse input of other
        // windows.
        EXPECT_EQ(::GetCapture(), nullptr);
        // Puts the old number back, so that typing 45 is a change again in the next round and the
        // hook is called.
        source.Change(ValuesTestDS::Top, 5);
        Run();
    }
}

TEST_F(ValuesTest, EscapeUndoesADragAndAHeldArrow) {
    const CRect slider = Place(At<WCmnUI_Slider>(L"slider")), pair = Place(Spin(L"pair", bottom)),
                popup = Place(At<WCmnUI_PopupSlider>(L"popup"));
    const struct {
        // A dragged thumb and two arrows that are held down. The arrow of "popup" is the upper
        // one, 5 pixels below the top edge.
        const wchar_t* item;
        CPoint press;
        int source;
    } cases[] = {{L"slider", CPoint(slider.left + 100, slider.CenterPoint().y), ValuesTestDS::Value},
                 {L"pair", CPoint(pair.right - 6, pair.CenterPoint().y), ValuesTestDS::Bottom},
                 {L"popup", CPoint(popup.right - 6, popup.top + 5), ValuesTestDS::Value}};
    for (const auto& [item, press, value] : cases) {
        source.Written(ValuesTestDS::Live);
        display.MovePointer(press);
        display.PressButton();
        // Long enough for a held arrow to repeat, so Cancel has more than one step to undo.
        Run(1000);
        Cancel(item);
        // The button is still down here. After Cancel, neither this movement nor the time that
        // passes may resume the drag or the repetition.
        MoveTo(press + CSize(1, 0), 1000);
        display.ReleaseButton();
        Run();
        EXPECT_EQ(source.Written(value), Numbers()) << TmsPlatform::ToUtf8(item);
    }
    // The exact 30.25 must come back, not the rounded number that a field shows.
    EXPECT_EQ(At<WCmnUI_Slider>(L"slider").GetCtrlValue(), 30.25);
    EXPECT_EQ(Spin(L"pair", bottom).GetWindowText(), L"6");
    EXPECT_EQ(source.Written(ValuesTestDS::Live).back(), 30.25)
        << "the value of `trackingPos` is restored, too";

    Click(CPoint(popup.left + 10, popup.CenterPoint().y));
    Key(VK_F4);
    display.MovePointer(CPoint(popup.left + 100, popup.bottom + 16));
    display.PressButton();
    Run();
    // This time the real key is used, because the open slider takes Escape itself in the middle of
    // the drag.
    Key(VK_ESCAPE);
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers());
    EXPECT_EQ(At<WCmnUI_PopupSlider>(L"popup").GetWindowText(), L"30");
}

TEST_F(ValuesTest, PairOfNumbersIsWrittenAtOnceOrTogether) {
    // The two fields share one row of pixels, so their borders look like a single line.
    EXPECT_EQ(Place(Spin(L"pair", top)).bottom, Place(Spin(L"pair", bottom)).top + 1);
    TypeInto(Spin(L"pair", top), L"50");
    Key(VK_TAB);
    EXPECT_EQ(CWnd::GetFocus(), &Spin(L"pair", bottom));
    EXPECT_EQ(source.Written(ValuesTestDS::Top), Numbers{50});
    Key(VK_UP);
    EXPECT_EQ(source.Written(ValuesTestDS::Bottom), Numbers{7});
    Key(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(CWnd::GetFocus(), &Spin(L"pair", top));

    // "events" has a binding for onEnter, and such a pair holds its numbers back until Return. The
    // two steps therefore write nothing, and Cancel returns to 7, the number written through
    // "pair" above.
    Click(Place(Spin(L"events", bottom)).CenterPoint());
    Key(VK_UP);
    Key(VK_UP);
    EXPECT_EQ(source.Written(ValuesTestDS::Bottom), Numbers());
    Cancel(L"events");
    EXPECT_EQ(Spin(L"events", bottom).GetWindowText(), L"7");
    // The upper field gets 1 and the lower one goes from 7 to 8. Tab alone writes nothing, but
    // Return writes both, and only then is OnEnter called, which sees 1 and 8.
    TypeInto(Spin(L"events", top), L"1");
    Key(VK_TAB);
    Key(VK_UP);
    Key(VK_RETURN);
    EXPECT_EQ(source.Written(ValuesTestDS::Top), Numbers{1});
    EXPECT_EQ(source.Written(ValuesTestDS::Bottom), Numbers{8});
    EXPECT_EQ(source.entered, (std::vector<Numbers>{{1, 8}}));

    // The source keeps the proportions: a new width also changes the height.
    source.onWrite = [this] { source.Change(ValuesTestDS::Bottom, 16); };
    TypeInto(Spin(L"events", top), L"2");
    Key(VK_RETURN);
    EXPECT_EQ(source.entered.back(), (Numbers{2, 16}));
}

TEST_F(ValuesTest, APairProvidesTooltipsForBothFields) {
    WTamsoWinApp app;  // needed for tooltips
    // The long wait covers the delay before a tooltip appears.
    MoveTo(Place(Spin(L"pair", bottom)).CenterPoint(), 2000);
    EXPECT_TRUE(WToolTipController::Instance().GetTipWindow());
    Framework::Internal::WUIDriver driver;
    // A pair counts as enabled if at least one of its fields is: "half" has the lower one, "off"
    // has none.
    EXPECT_TRUE(driver.IsEnabled(L"half", manager.GetDataContext()));
    EXPECT_FALSE(driver.IsEnabled(L"off", manager.GetDataContext()));
}

TEST_F(ValuesTest, EachFieldOfAPairHasItsOwnEnableProperty) {
    auto& half = At<WCmnUI_StackedSpinCtrl>(L"half");
    const auto enabled = [&] {
        return std::pair(half.GetSpin(top)->IsWindowEnabled(), half.GetSpin(bottom)->IsWindowEnabled());
    };
    EXPECT_EQ(enabled(), std::pair(FALSE, TRUE));
    // Disabling the whole item and disabling one field are separate conditions, and a field needs
    // both to be enabled. Enabling the item again must therefore not enable the upper field, which
    // has topEnable='0'.
    half.EnableItem(0);
    EXPECT_EQ(enabled(), std::pair(FALSE, FALSE));
    half.EnableItem(1);
    EXPECT_EQ(enabled(), std::pair(FALSE, TRUE));
    Click(Place(*half.GetSpin(bottom)).CenterPoint());
    EXPECT_EQ(CWnd::GetFocus(), half.GetSpin(bottom));
}

TEST_F(ValuesTest, ScrollbarReportsTheDragAndItsEnd) {
    const CRect bar = Place(At<WCmnUI_Scrollbar>(L"scroll"));
    const int middle = bar.CenterPoint().y;
    // The bar works with whole positions: 30.25 counts as 30, and one step on the arrow gives 31.
    // The next click is on the track beside the thumb and moves by a page of 10, to 41.
    Click(CPoint(bar.right - 5, middle));
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers{31});
    Click(CPoint(bar.right - 25, middle));
    EXPECT_EQ(source.Written(ValuesTestDS::Value), Numbers{41});

    EXPECT_EQ(At<WCmnUI_Scrollbar>(L"shifted").GetScrollPos(), 10);
    // At this time the maximum is still 6, so 80 does not fit. The bar must remember the number it
    // was given and show it when the maximum rises to 100.
    source.Change(ValuesTestDS::Top, 80);
    Run();
    source.Change(ValuesTestDS::Bottom, 100);
    Run();
    EXPECT_EQ(At<WCmnUI_Scrollbar>(L"late").GetScrollPos(), 80) << "the value was set before its range";
    source.Change(ValuesTestDS::Top, 90);
    Run();

    auto& lateBar = At<WCmnUI_Scrollbar>(L"late");
    const CRect late = Place(lateBar);
    lateBar.EnableItem(0);
    // The number changes while the bar is disabled. One step after enabling gives 71, which shows
    // that it started from 70 and not from the former 90.
    source.Change(ValuesTestDS::Top, 70);
    Run();
    lateBar.EnableItem(1);
    Click(CPoint(late.right - 5, late.CenterPoint().y));
    EXPECT_EQ(source.Written(ValuesTestDS::Top), Numbers{71}) << "the disabled bar has followed the source";
    source.Change(ValuesTestDS::Top, 90);
    Run();

    // With 90 of 100, the thumb is near the right end, and this point is on it. The height within
    // the bar is carried over from the first bar.
    display.MovePointer(CPoint(late.right - 41, middle + late.top - bar.top));
    display.PressButton();
    Run();
    MoveTo(late.TopLeft() + CSize(0, 5));
    // The range doubles while the thumb is held at the left end. The drag must go on, and the
    // release must write the position at the end of the drag, 0.
    source.Change(ValuesTestDS::Bottom, 200);
    Run();
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.Written(ValuesTestDS::Top), Numbers{0}) << "a new range must not end the drag";
    source.Written(ValuesTestDS::Live);
    const CRect far = Place(At<WCmnUI_Scrollbar>(L"long"));
    // At 0 the thumb is right beside the left arrow, so 22 pixels from the edge is on it. The
    // pointer then goes 50 pixels past the end, and the position must stop at the maximum.
    display.MovePointer(CPoint(far.left + 22, far.CenterPoint().y));
    display.PressButton();
    Run();
    MoveTo(CPoint(far.right + 50, far.CenterPoint().y));
    EXPECT_EQ(source.Written(ValuesTestDS::Many), Numbers());
    // 1000000 does not fit into the 16 bits that a scroll message has for the position, so the
    // exact number shows that it is obtained another way.
    EXPECT_EQ(source.Written(ValuesTestDS::Live), Numbers{1000000});
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.Written(ValuesTestDS::Many), Numbers{1000000});

    const CRect endless = Place(At<WCmnUI_Scrollbar>(L"endless"));
    // This range exceeds 32-bit integers, yet one step must still change the number by exactly 1,
    // from 1000000 to 1000001.
    Click(CPoint(endless.right - 5, endless.CenterPoint().y));
    EXPECT_EQ(source.Written(ValuesTestDS::Many), Numbers{1000001});
    // 1000001 is only about 0.01 percent of the range away from the middle, so the thumb is at the
    // center of the bar. Dragging it past the end must give exactly the maximum.
    display.MovePointer(endless.CenterPoint());
    display.PressButton();
    Run();
    MoveTo(CPoint(endless.right + 50, endless.CenterPoint().y));
    display.ReleaseButton();
    Run();
    EXPECT_EQ(source.Written(ValuesTestDS::Many), Numbers{5e9});
}

TEST_F(ValuesTest, AWrittenValueMayCloseTheWindow) {
    // One way of writing for each kind of control. The controls are looked up when the function
    // runs, because each round destroys the dialog and the next one works on new windows.
    const std::function<void()> changes[] = {
        [&] { TypeInto(EditOf(L"slider"), L"45"), Key(VK_RETURN); },
        [&] { Click(Place(At<WCmnUI_Slider>(L"bare")).CenterPoint()); },
        [&] { TypeInto(At<WCmnUI_PopupSlider>(L"popup"), L"46"), Key(VK_TAB); },
        [&] { TypeInto(Spin(L"pair", top), L"45"), Key(VK_TAB); },
        [&] {
            const CRect bar = Place(At<WCmnUI_Scrollbar>(L"scroll"));
            Click(CPoint(bar.right - 5, bar.CenterPoint().y));
        },
    };
    for (const auto& change : changes) {
        source.onWrite = [&] {
            source.onWrite = nullptr;
            // The window disappears while the control is still inside its own write, so the
            // control must not touch its members or its window when the write returns.
            uiMgr.HideOrDestroyFrame(L"values", manager.GetDataContext());
        };
        change();
        EXPECT_FALSE(source.onWrite);
        EXPECT_FALSE(Get(L"slider", L"values"));
        // Opens the dialog again from the configuration, so the next change finds all its
        // controls.
        uiMgr.ShowDialog(L"values", manager.GetDataContext());
        Run();
    }
}

TEST_F(ValuesTest, SizesFollowTheDensity) {
    const std::vector<DisplayMonitor> former = display.GetMonitors();
    std::vector<DisplayMonitor> monitors = former;
    // 192 is twice the usual 96 dots per inch. The height of the pair may differ by 2 pixels from
    // the doubled one because of rounding, while the field must be exactly 100 wide.
    for (DisplayMonitor& monitor : monitors) monitor.dpi = 192;
    const int pair = Place(At<WCmnUI_StackedSpinCtrl>(L"pair")).Height();
    display.SetMonitors(monitors);
    Run();
    SavePictures("values-double");
    EXPECT_NEAR(Place(At<WCmnUI_StackedSpinCtrl>(L"pair")).Height(), 2 * pair, 2);
    EXPECT_EQ(Place(EditOf(L"left")).Width(), 100);
    // Puts the former density back, so it does not outlast this test.
    display.SetMonitors(former);
}
