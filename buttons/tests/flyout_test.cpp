// Flyouts, menus and pop-up dialogs of toolbar buttons, used by mouse, touch and keyboard.

#include "buttons/IFlyoutConductor.h"
#include "items/DragMgr.h"
#include "items/UIItemContainer.h"
#include "tests/support/window.h"

namespace {

class FlyoutTestDS : public DataSource<FlyoutTestDS> {
public:
    void FillDataSourceMap() {
        RegisterMethod<&FlyoutTestDS::OnRun>(L"OnRun");
        RegisterProperty<&FlyoutTestDS::GetBar>(L"Bar");
    }
    WCmnUI_Guid GetBar() { return L"two"; }
    void OnRun() {
        ++runs;
        if (afterRun) afterRun();
    }
    static inline std::function<void()> afterRun;
    static inline int runs = 0;  // calls of OnRun in all data contexts
};
DataSourceFactory<FlyoutTestDS> flyoutSource(L"frame");

constexpr const wchar_t* kFlyoutItems =
    LR"xml(
<itemData guid="run" userCaption="Run" type="button"
          onInvoke="*Bind(DataSource=FlyoutTestDS;Path=OnRun;UpdateType=Immediate)"/>
<itemData guid="flat" userCaption="Flat" type="button" depressable="0"
          onInvoke="*Bind(DataSource=FlyoutTestDS;Path=OnRun;UpdateType=Immediate)"/>
<itemData guid="dialog" userCaption="Dialog" type="dropDownDlgBtn" dropDownRef="run"/>
<itemData guid="popup" userCaption="Popup" type="button" popupRef="run"/>
<itemData guid="wrong" userCaption="Wrong" type="dropDownDlgBtn" dropDownRef="nowhere"/>
<itemData guid="bound" userCaption="Bound" type="button" flyoutBarRef="*Bind(DataSource=FlyoutTestDS;Path=Bar)"/>
<itemData guid="first" userCaption="First" type="flyout" flyoutBarRef="one"/>
<itemData guid="second" userCaption="Second" type="flyout" flyoutBarRef="two"/>
<itemData guid="inner" userCaption="Inner" type="flyout" flyoutBarRef="three"/>
<itemData guid="choice" userCaption="Choice" type="groupedRadioButton"
          onCancelPreview="*Bind(DataSource=FlyoutTestDS;Path=OnRun;UpdateType=Immediate)"/>
<itemData guid="pair" userCaption="Pair" type="buttonFlyoutPair" flyoutBarRef="two"/>)xml";
constexpr const wchar_t* kFlyoutBars =
    LR"xml(
<commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly">
  <item guidRef="run"/><item guidRef="first"/><item guidRef="second"/><item guidRef="dialog"/><item guidRef="popup"/>
  <item guidRef="bound"/><item guidRef="flat"/><item guidRef="wrong"/><item guidRef="pair"/></toolbar></commandBarData>
<commandBarData guid="one" type="menu" flyout="true"><menu>
  <item guidRef="run"/><item guidRef="inner"/><item guidRef="popup"/><item guidRef="dialog"/></menu></commandBarData>
<commandBarData guid="two" type="menu" flyout="true"><menu>
  <item guidRef="run"/><item guidRef="choice"/></menu></commandBarData>
<commandBarData guid="three" type="menu" flyout="true"><menu><item guidRef="run"/></menu></commandBarData>
<commandBarData guid="b298b2cb-c7f0-4266-aaf1-28c6b18592b1" type="menu"><menu><item guidRef="run"/></menu></commandBarData>)xml";

class FlyoutTest : public WindowTest {
protected:
    FlyoutTest() : WindowTest(kFlyoutItems, kFlyoutBars) { FlyoutTestDS::runs = 0; }
    bool IsFramed(const wchar_t* item) {
        CRect rect;
        Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", item, rect);
        return display.GetPixel(rect.TopLeft()) != display.GetPixel(rect.TopLeft() + CPoint(1, 0));
    }

    const CPoint elsewhere = Center(L"run") - CSize(0, 25);  // in the window, above the bar
};

}  // namespace

TEST_F(FlyoutTest, FirstPressOpensAndSecondCloses) {
    display.MovePointer(Center(L"first"));
    display.PressButton();
    display.Run();
    EXPECT_TRUE(IsOpen(L"first")) << "on the press, not on the release";
    display.ReleaseButton();
    display.Run();
    EXPECT_TRUE(IsOpen(L"first"));
    Click(Center(L"first"));
    EXPECT_FALSE(IsOpen(L"first"));

    for (const bool opens : {true, false}) {
        display.Touch(1, Center(L"first"));
        display.LiftFinger(1);
        Run(1000);
        EXPECT_EQ(IsOpen(L"first"), opens) << "taps work like clicks";
    }
    for (const wchar_t* button : {L"first", L"second"}) {
        display.Touch(1, Center(button));
        display.LiftFinger(1);
        Run(1000);
        EXPECT_TRUE(IsOpen(button)) << "a tap on another button opens its flyout";
    }
    Click(elsewhere);

    Click(Center(L"first"));
    EXPECT_TRUE(IsOpen(L"first")) << "also directly after the previous click";
    Click(elsewhere);
    EXPECT_FALSE(IsOpen(L"first"));
    MoveTo(Center(L"second"), 1000);
    EXPECT_FALSE(IsOpen(L"second")) << "piano mode has ended";
}

TEST_F(FlyoutTest, ButtonTogglesItsDialogOrBoundBar) {
    for (const wchar_t* button : {L"popup", L"bound"}) {
        Click(Center(button));
        EXPECT_TRUE(IsOpen(button)) << Str(button).c_str();
        Run(1000);
        Click(Center(button));
        EXPECT_FALSE(IsOpen(button)) << Str(button).c_str();
        Run(1000);
    }
}

TEST_F(FlyoutTest, OnlyTheButtonThatOpenedADialogLooksPressed) {
    const std::pair<const wchar_t*, const wchar_t*> order[] = {
        {L"popup", L"dialog"}, {L"dialog", L"popup"}, {L"popup", L"dialog"}};
    for (const auto& [button, other] : order) {
        Click(Center(button));
        EXPECT_TRUE(IsOpen(button) && !IsOpen(other)) << Str(button).c_str();
        Run(1000);
        Click(Center(button));
        EXPECT_FALSE(IsOpen(button)) << Str(button).c_str();
        Run(1000);
    }
}

TEST_F(FlyoutTest, ButtonWithAnUnknownDialogDoesNotBlockOtherButtons) {
    Click(Center(L"wrong"));
    Click(Center(L"run"));
    EXPECT_EQ(FlyoutTestDS::runs, 1);
}

TEST_F(FlyoutTest, DialogsOpenFromFlyouts) {
    Click(Center(L"first"));
    for (const wchar_t* button : {L"popup", L"dialog"}) {
        MoveTo(Center(button, L"one"), 1000);
        EXPECT_FALSE(IsOpen(button, L"one")) << "dialogs do not open by hovering";
        Click(Center(button, L"one"));
        EXPECT_TRUE(IsOpen(button, L"one")) << Str(button).c_str();
        Run(1000);
        Click(Center(button, L"one"));
        EXPECT_FALSE(IsOpen(button, L"one"));
        Run(1000);
    }
    EXPECT_TRUE(IsOpen(L"first"));
}

TEST_F(FlyoutTest, ButtonThatIsNotDepressableStillRuns) {
    const auto changesWhenPressed = [this](const wchar_t* button) {
        CRect rect;
        Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", button, rect);
        const CPoint face(rect.left + 4, rect.CenterPoint().y);
        MoveTo(rect.CenterPoint());
        const SkColor hot = display.GetPixel(face);
        display.PressButton();
        Run();
        const SkColor held = display.GetPixel(face);
        display.ReleaseButton();
        Run();
        return held != hot;
    };
    EXPECT_TRUE(changesWhenPressed(L"run"));
    EXPECT_FALSE(changesWhenPressed(L"flat"));
    EXPECT_EQ(FlyoutTestDS::runs, 2);
}

TEST_F(FlyoutTest, HidingAnItemClosesItsPopup) {
    Click(Center(L"first"));
    Click(Center(L"dialog"));
    EXPECT_TRUE(IsOpen(L"dialog")) << "closing the menu must not close it, though the menu has the same item";
    Run(1000);
    Click(Center(L"dialog"));
    for (const wchar_t* button : {L"first", L"dialog"}) {
        Click(Center(button));
        ASSERT_TRUE(IsOpen(button));
        Get<WCmnUI_UIItem>(button)->SetItemVisibility(0);
        Run();
        EXPECT_FALSE(IsOpen(button)) << Str(button).c_str();
    }
}

TEST_F(FlyoutTest, TabContinuesFromTheButtonWhosePopupClosed) {
    _ICmnUI_UIItemContainer& bar = *Get(L"first")->GetItemContainer();
    const struct { const wchar_t *button, *next; } cases[] = {{L"first", L"second"}, {L"dialog", L"popup"}};
    for (const auto& [button, next] : cases) {
        bar.SetFocusItem(Get<WCmnUI_UIItem>(button), NavigateBy_Next);
        Key(VK_RETURN);
        EXPECT_TRUE(IsOpen(button));
        Key(VK_ESCAPE);
        EXPECT_EQ(bar.GetFocusItem(), Get(button)) << "the button keeps the focus";
        Key(VK_TAB);
        EXPECT_EQ(bar.GetFocusItem(), Get(next)) << Str(button).c_str();
    }
    bar.SetFocusItem(Get<WCmnUI_UIItem>(L"second"), NavigateBy_Next);
    Key(VK_RETURN);
    Key(VK_ESCAPE);
    Get<WCmnUI_UIItem>(L"second")->EnableItem(0);
    Key(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(bar.GetFocusItem(), Get(L"first")) << "also from a button that was disabled meanwhile";
}

TEST_F(FlyoutTest, KeysWithoutASelectedRowCloseTheMenu) {
    const auto isOpen = [] { return Get(L"run", L"b298b2cb-c7f0-4266-aaf1-28c6b18592b1") != nullptr; };
    for (const int key : {VK_RETURN, VK_SPACE, VK_F10}) {
        display.Click(Center(L"run"), 2);
        Run(300);
        ASSERT_TRUE(isOpen());
        Key(key);
        EXPECT_FALSE(isOpen()) << key;
    }
}

TEST_F(FlyoutTest, KeyThatClosesTheMenuCancelsThePreview) {
    for (const bool closesMenus :
         {true, false}) {  // the handler of onCancelPreview may close all menus itself
        if (closesMenus) FlyoutTestDS::afterRun = [this] { uiMgr.FlyoutConductor().CloseAll(true); };
        for (const int key : {VK_F10, VK_ESCAPE}) {
            FlyoutTestDS::runs = 0;
            Click(Center(L"second"));
            MoveTo(Center(L"choice", L"two"), 1000);
            EXPECT_EQ(FlyoutTestDS::runs, 0);
            Key(key);
            EXPECT_FALSE(IsOpen(L"second"));
            EXPECT_EQ(FlyoutTestDS::runs, 1) << "key " << key << ", closes menus: " << closesMenus;
        }
        FlyoutTestDS::afterRun = nullptr;
    }

    FlyoutTestDS::runs = 1;
    Click(Center(L"second"));
    MoveTo(Center(L"choice", L"two"), 1000);
    Get(L"choice", L"two")->GetItemContainer()->RecreateItems();
    EXPECT_EQ(FlyoutTestDS::runs, 1) << "an event could destroy the bar while it replaces its items";
}

TEST_F(FlyoutTest, MouseWorksAfterAPopupWasOpenedByKey) {
    for (const wchar_t* button : {L"popup", L"dialog", L"first"}) {
        SCOPED_TRACE(Str(button).c_str());
        for (const bool byLetter : {true, false}) {
            Get(button)->GetItemContainer()->SetFocusItem(Get<WCmnUI_UIItem>(button), NavigateBy_Next);
            byLetter ? Get<WCmnUI_UIItem>(button)->OnMnemonicFired() : Key(VK_RETURN);
            EXPECT_TRUE(IsOpen(button));
            Key(VK_ESCAPE);
            EXPECT_FALSE(IsOpen(button));
            FlyoutTestDS::runs = 0;
            Click(Center(L"run"));
            EXPECT_EQ(FlyoutTestDS::runs, 1);
            Run(1000);
        }
    }
}

TEST_F(FlyoutTest, EachQuickClickCounts) {
    for (int i = 0; i < 4; ++i) Click(Center(L"run"));
    EXPECT_EQ(FlyoutTestDS::runs, 4);
}

TEST_F(FlyoutTest, QuickSecondClickClosesThePopup) {
    for (const wchar_t* button : {L"popup", L"dialog", L"first"}) {
        SCOPED_TRACE(Str(button).c_str());
        Click(Center(button));
        EXPECT_TRUE(IsOpen(button));
        Click(Center(button));
        EXPECT_FALSE(IsOpen(button));
        Run(1000);
    }
}

TEST_F(FlyoutTest, DisabledButtonIgnoresKeysAndClosesItsFlyout) {
    auto* const button = Get<WCmnUI_UIItem>(L"first");
    button->GetItemContainer()->SetFocusItem(button, NavigateBy_Next);
    button->EnableItem(0);
    display.Key(VK_RETURN);
    EXPECT_FALSE(IsOpen(L"first"));

    button->EnableItem(1);
    Click(Center(L"first"));
    button->EnableItem(0);
    display.Click(Center(L"first"));
    EXPECT_FALSE(IsOpen(L"first"));
}

TEST_F(FlyoutTest, HoveringAnotherButtonOpensItsFlyout) {
    Click(Center(L"first"));
    MoveTo(Center(L"second"));
    EXPECT_FALSE(IsOpen(L"first"));
    EXPECT_TRUE(IsOpen(L"second"));

    Click(Center(L"run", L"two"));
    EXPECT_EQ(FlyoutTestDS::runs, 1);
    EXPECT_FALSE(IsOpen(L"second"));
    Click(Center(L"first"));
    EXPECT_TRUE(IsOpen(L"first")) << "the next click opens the flyout at once";
}

TEST_F(FlyoutTest, SubmenusOpenAfterADelay) {
    Click(Center(L"first"));
    MoveTo(Center(L"inner", L"one"), 200);
    EXPECT_FALSE(IsOpen(L"inner", L"one"));
    MoveTo(Center(L"run", L"one"), 1000);
    EXPECT_FALSE(IsOpen(L"inner", L"one")) << "the pointer left the entry before the delay was over";
    MoveTo(Center(L"inner", L"one"), 500);
    ASSERT_TRUE(IsOpen(L"inner", L"one"));

    MoveTo(Center(L"run", L"three"), 1000);
    EXPECT_TRUE(IsOpen(L"inner", L"one") && IsOpen(L"first"));
    MoveTo(Center(L"run", L"one"), 1000);
    EXPECT_FALSE(IsOpen(L"inner", L"one"));
    EXPECT_TRUE(IsOpen(L"first"));
    EXPECT_EQ(Get<WCmnUI_UIItem_Button>(L"inner", L"one")->GetButtonState(), 1u)
        << "the entry must not look open";
}

TEST_F(FlyoutTest, ClickOpensASubmenuAtOnce) {
    Click(Center(L"first"));
    MoveTo(Center(L"inner", L"one"), 200);
    Click(Center(L"inner", L"one"));
    ASSERT_TRUE(IsOpen(L"inner", L"one"));
    const auto* entry = Get<WCmnUI_UIItem_SimpleDropDownButton>(L"inner", L"one");
    const auto name = entry->GetPopupName();
    Run(1000);
    EXPECT_EQ(entry->GetPopupName(), name) << "the submenu does not open again after the delay";
}

TEST_F(FlyoutTest, PressReleasedElsewhereDoesNothing) {
    display.MovePointer(Center(L"run"));
    display.PressButton();
    display.Run();
    MoveTo(elsewhere);
    MoveTo(Center(L"run"));
    display.ReleaseButton();
    display.Run();
    EXPECT_EQ(FlyoutTestDS::runs, 1) << "leaving the button and returning is one click";

    display.PressButton();
    display.Run();
    MoveTo(elsewhere);
    display.ReleaseButton();
    display.Run();
    MoveTo(Center(L"first"), 1000);
    EXPECT_FALSE(IsOpen(L"first"));
    EXPECT_EQ(FlyoutTestDS::runs, 1);
}

TEST_F(FlyoutTest, HoveringAPlainButtonEndsPianoMode) {
    Click(Center(L"first"));
    MoveTo(Center(L"run"), 1000);
    EXPECT_FALSE(IsOpen(L"first"));
    MoveTo(elsewhere);
    MoveTo(Center(L"second"), 1000);
    EXPECT_FALSE(IsOpen(L"second"));
}

TEST_F(FlyoutTest, ArrowKeysSwitchBetweenFlyouts) {
    const auto press = [this](int key) {
        display.Key(key);
        Run();
    };
    _ICmnUI_UIItemContainer& bar = *Get(L"first")->GetItemContainer();
    bar.SetFocusItem(Get<WCmnUI_UIItem>(L"pair"), NavigateBy_Next);
    press(VK_DOWN);
    press(VK_RIGHT);
    EXPECT_TRUE(IsOpen(L"pair"));
    EXPECT_EQ(bar.GetFocusItem(), Get(L"pair")) << "the next button has no flyout";
    press(VK_ESCAPE);

    bar.SetFocusItem(Get<WCmnUI_UIItem>(L"first"), NavigateBy_Next);
    press(VK_DOWN);
    ASSERT_TRUE(IsOpen(L"first"));
    press(VK_RIGHT);
    EXPECT_TRUE(IsOpen(L"second"));
    press(VK_LEFT);
    EXPECT_TRUE(IsOpen(L"first"));
    press(VK_LEFT);  // the flyout stays open, because the previous button has no flyout

    press(VK_DOWN);
    press(VK_RIGHT);
    ASSERT_TRUE(IsOpen(L"inner", L"one"));
    press(VK_LEFT);
    EXPECT_TRUE(IsOpen(L"first") && !IsOpen(L"inner", L"one")) << "only the submenu closes";

    MoveTo(Center(L"run", L"one"));
    MoveTo(Center(L"inner", L"one"), 1000);
    ASSERT_TRUE(IsOpen(L"inner", L"one"));
    press(VK_RIGHT);
    EXPECT_TRUE(IsOpen(L"inner", L"one")) << "the key selects an item of the submenu under the pointer";
}

TEST_F(FlyoutTest, FlyoutOpenedByKeyIgnoresARestingPointer) {
    Click(Center(L"first"));
    const CPoint entry = Center(L"inner", L"one");
    Click(elsewhere);
    MoveTo(entry);
    Get(L"first")->GetItemContainer()->SetFocusItem(Get<WCmnUI_UIItem>(L"first"), NavigateBy_Next);
    display.Key(VK_DOWN);
    Run();
    ASSERT_TRUE(IsOpen(L"first"));
    EXPECT_FALSE(Get<WCmnUI_UIItem>(L"inner", L"one")->IsMouseOverItem());
    MoveTo(entry + CSize(1, 0));
    EXPECT_TRUE(Get<WCmnUI_UIItem>(L"inner", L"one")->IsMouseOverItem());
}

TEST_F(FlyoutTest, EscapeClosesOneFlyoutAtATime) {
    const auto isShownOpen = [this](const wchar_t* item) {
        return Framework::Internal::GetFlyoutConductor(&manager)->IsFlyoutOwner(Get<WCmnUI_UIItem>(item));
    };
    Click(Center(L"first"));
    MoveTo(Center(L"inner", L"one"), 500);
    ASSERT_TRUE(IsOpen(L"inner", L"one"));
    MoveTo(Center(L"run", L"three"));
    display.Key(VK_ESCAPE);
    Run();
    EXPECT_FALSE(IsOpen(L"inner", L"one"));
    EXPECT_TRUE(IsOpen(L"first") && isShownOpen(L"first"));
    display.Key(VK_ESCAPE);
    Run();
    EXPECT_FALSE(IsOpen(L"first") || isShownOpen(L"first"));
    MoveTo(Center(L"second"), 1000);
    EXPECT_FALSE(IsOpen(L"second")) << "piano mode has ended";
}

TEST_F(FlyoutTest, ClickElsewhereClosesFlyoutsWithASecondFrameworkManager) {
    const CPoint place = Center(L"first");
    auto* const button = Get<WCmnUI_UIItem_SimpleDropDownButton>(L"first");
    for (const bool isDestroyed : {false, true}) {
        auto other = std::make_unique<WAppFrameWrkMgr>(nullptr);
        if (isDestroyed) other.reset();
        Click(place);
        ASSERT_TRUE(button->IsPopupOpen());
        Click(elsewhere);
        EXPECT_FALSE(button->IsPopupOpen()) << isDestroyed;
    }
}

TEST_F(FlyoutTest, HoverWorksAfterAContextMenu) {
    const auto isHot = [](const wchar_t* item) { return Get<WCmnUI_UIItem>(item)->IsMouseOverItem(); };
    const CPoint low = Center(L"run") + CSize(0, 5);
    MoveTo(low);
    EXPECT_TRUE(isHot(L"run"));
    display.Click(low, 2);
    Run();
    MoveTo(Center(L"flat"));
    display.Key(VK_ESCAPE);
    Run();
    EXPECT_FALSE(isHot(L"run"));
    EXPECT_TRUE(isHot(L"flat"));
}

TEST_F(FlyoutTest, FlyoutMayBeDestroyedWithoutClosing) {
    Click(Center(L"first"));
    uiMgr.DestroyFrame(Get<WCmnUI_UIItem_SimpleDropDownButton>(L"first")->GetPopupName(), nullptr);
    MoveTo(Center(L"run"));
    MoveTo(elsewhere);
    Click(Center(L"run"));
    EXPECT_EQ(FlyoutTestDS::runs, 1);
}

TEST_F(FlyoutTest, DraggedFilesDoNotOpenFlyouts) {
    const HWND focus = GetFocus();
    display.DragOver(Center(L"first"), {{"text/uri-list", "file:///picture.png"}});
    Run(1000);
    EXPECT_FALSE(IsOpen(L"first"));
    EXPECT_EQ(GetFocus(), focus);
    display.DragAway();
}

TEST_F(FlyoutTest, DisablingAPressedButtonReleasesTheMouse) {
    display.MovePointer(Center(L"dialog"));
    display.PressButton();
    Run();
    EXPECT_TRUE(IsOpen(L"dialog"));
    Get<WCmnUI_UIItem>(L"dialog")->EnableItem(0);
    Run();
    display.ReleaseButton();
    Run();
    EXPECT_EQ(GetCapture(), nullptr);
    EXPECT_EQ(Get(L"dialog")->GetItemContainer()->GetCapturedItem(), nullptr);
}

TEST_F(FlyoutTest, ItemsScaleWithTheScreen) {
    const int height = Get(L"run")->GetLayoutRect().Height();
    std::vector<DisplayMonitor> monitors = display.GetMonitors();
    monitors.front().dpi *= 2;
    display.SetMonitors(monitors);
    Run();
    EXPECT_NEAR(Get(L"run")->GetLayoutRect().Height(), 2 * height, 2);
    monitors.front().dpi /= 2;  // restores the density for the other tests
    display.SetMonitors(monitors);
}

TEST_F(FlyoutTest, CancelledDragRemovesTheSelectionFrame) {
    display.PressKey(VK_MENU);
    MoveTo(Center(L"run"));
    display.PressButton();
    bool wasFramed = false;
    display.QueueStep([&] { wasFramed = IsFramed(L"run"); });
    display.QueueStep([&] { display.MovePointer(elsewhere); });
    display.QueueStep([&] { display.Key(VK_ESCAPE); });
    Run(600);
    display.ReleaseButton();
    display.ReleaseKey(VK_MENU);
    Run();
    EXPECT_TRUE(wasFramed);
    EXPECT_FALSE(IsFramed(L"run"));
}

TEST_F(FlyoutTest, BarsAndTheirMenusAreCustomized) {
    manager.GetFrameWorkMgrPriv()->DragMgr().SetCustomizeMode(true);
    CRect item;
    ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"run", item));
    const auto isFramed = [&] { return IsFramed(L"run"); };
    EXPECT_FALSE(isFramed());
    Click(item.CenterPoint());
    EXPECT_TRUE(isFramed());
    EXPECT_EQ(FlyoutTestDS::runs, 0);
    Get(L"run")->GetItemContainer()->GetContainerWnd()->GetParent()->Invalidate();
    Run();
    EXPECT_TRUE(isFramed()) << "also after the parent window was painted";

    Click(Center(L"first"));
    ASSERT_TRUE(IsOpen(L"first"));
    EXPECT_LT(Center(L"run", L"one").y, Center(L"inner", L"one").y);
    Get<WCmnUI_UIItem>(L"run", L"one")->OnItemKeyDown(VK_RETURN, 0, 0);
    EXPECT_EQ(FlyoutTestDS::runs, 0);
    const CPoint below = Center(L"inner", L"one") + CPoint(-10, 5);
    MoveTo(Center(L"run", L"one"));
    display.PressButton();
    display.QueueStep([&] { display.MovePointer(below); });
    display.QueueStep([&] { display.ReleaseButton(); });
    Run(600);
    EXPECT_GT(Center(L"run", L"one").y, Center(L"inner", L"one").y);

    // A button cannot be dropped into its own menu, where the user could not reach it any more.
    const CPoint own = Center(L"run", L"one");
    uiMgr.CloseAllPopups();
    Run();
    MoveTo(Center(L"first"));
    display.PressButton();
    Run();
    ASSERT_TRUE(IsOpen(L"first"));
    display.QueueStep([&] { display.MovePointer(own); });
    display.QueueStep([&] { display.ReleaseButton(); });
    Run(600);
    EXPECT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"first", item));
}
