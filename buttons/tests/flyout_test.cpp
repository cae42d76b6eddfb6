// Flyouts as a user meets them: a window with a toolbar, and the mouse.

#include <gtest/gtest.h>

#include "binding/IDataContext.h"
#include "buttons/UIItem_SimpleDropDownButton.h"
#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "frames/UserInterfaceMgr.h"
#include "items/UIDriver.h"
#include "platform/display.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

namespace {

class FlyoutTestDS : public DataSource<FlyoutTestDS> {
public:
    void FillDataSourceMap() { RegisterMethod<&FlyoutTestDS::OnRun>(L"OnRun"); }
    void OnRun() { ++runs; }
    static inline int runs = 0;  // of all contexts, which have a source each
};
DataSourceFactory<FlyoutTestDS> sourceFactory(L"frame");

constexpr const wchar_t* kDocument =
    LR"xml(<uiConfig>
<items>
  <itemData guid="run" userCaption="Run" type="button"
            onInvoke="*Bind(DataSource=FlyoutTestDS;Path=OnRun;UpdateType=Immediate)"/>
  <itemData guid="first" userCaption="First" type="flyout" flyoutBarRef="one"/>
  <itemData guid="second" userCaption="Second" type="flyout" flyoutBarRef="two"/>
  <itemData guid="inner" userCaption="Inner" type="flyout" flyoutBarRef="three"/>
</items>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar locked="0" hidden="0" itemFace="textOnly">
    <item guidRef="run"/><item guidRef="first"/><item guidRef="second"/></toolbar></commandBarData>
  <commandBarData guid="one" type="menu" flyout="true"><menu locked="0" hidden="0">
    <item guidRef="run"/><item guidRef="inner"/></menu></commandBarData>
  <commandBarData guid="two" type="menu" flyout="true"><menu locked="0" hidden="0"><item guidRef="run"/></menu></commandBarData>
  <commandBarData guid="three" type="menu" flyout="true"><menu locked="0" hidden="0"><item guidRef="run"/></menu></commandBarData>
</commandBars>
<dialogs><dialog guid="window" modeless="true"><container guid="content"><toolbar guidRef="bar" dock="top"/></container></dialog>
</dialogs></uiConfig>)xml";

class FlyoutTest : public testing::Test {
protected:
    FlyoutTest() {
        FlyoutTestDS::runs = 0;
        manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().LoadFromString(kDocument);
        manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().LoadFromString(L"<uiConfig/>");
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        display.Run();
    }
    ~FlyoutTest() override {
        uiMgr.CloseAllFrames();
        display.Reset();
    }

    CPoint Center(const wchar_t* item, const wchar_t* bar = L"bar") {
        CRect rect;
        EXPECT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(bar, item, rect));
        return rect.CenterPoint();
    }
    bool IsOpen(const wchar_t* item, const wchar_t* bar = L"bar") {
        auto* const button = dynamic_cast<WCmnUI_UIItem_SimpleDropDownButton*>(
            Framework::Internal::WUIDriver().GetItemInstance(bar, item));
        return button && button->IsPopupOpen();
    }
    void MoveTo(CPoint point, uint64_t rest = 0) {
        display.MovePointer(point);
        display.Run(rest);
    }
    void Click(CPoint point) {
        display.Click(point);
        display.Run();
    }

    HeadlessDisplay& display = HeadlessDisplay::Get();
    WAppFrameWrkMgr manager{nullptr};
    WUserInterfaceMgr& uiMgr = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
    const CPoint elsewhere{10, 10};
};

}  // namespace

TEST_F(FlyoutTest, FirstPressOpensSecondCloses) {
    display.MovePointer(Center(L"first"));
    display.PressButton();
    display.Run();
    EXPECT_TRUE(IsOpen(L"first")) << "on the press, not on the release";
    display.ReleaseButton();
    display.Run();
    EXPECT_TRUE(IsOpen(L"first"));
    Click(Center(L"first"));
    EXPECT_FALSE(IsOpen(L"first"));

    Click(Center(L"first"));
    Click(elsewhere);
    EXPECT_FALSE(IsOpen(L"first"));
    MoveTo(Center(L"second"), 1000);
    EXPECT_FALSE(IsOpen(L"second")) << "the mode is over";
}

TEST_F(FlyoutTest, PointerSlidesFromOwnerToOwner) {
    Click(Center(L"first"));
    MoveTo(Center(L"second"));
    EXPECT_FALSE(IsOpen(L"first"));
    EXPECT_TRUE(IsOpen(L"second"));

    Click(Center(L"run", L"two"));
    EXPECT_EQ(FlyoutTestDS::runs, 1);
    EXPECT_FALSE(IsOpen(L"second"));
}

TEST_F(FlyoutTest, MenusOpenTheirOwnAfterAWhile) {
    Click(Center(L"first"));
    MoveTo(Center(L"inner", L"one"), 200);
    EXPECT_FALSE(IsOpen(L"inner", L"one"));
    MoveTo(Center(L"run", L"one"), 1000);
    EXPECT_FALSE(IsOpen(L"inner", L"one")) << "the pointer went on before";
    MoveTo(Center(L"inner", L"one"), 500);
    ASSERT_TRUE(IsOpen(L"inner", L"one"));

    MoveTo(Center(L"run", L"three"), 1000);
    EXPECT_TRUE(IsOpen(L"inner", L"one") && IsOpen(L"first"));
    MoveTo(Center(L"run", L"one"), 1000);
    EXPECT_FALSE(IsOpen(L"inner", L"one"));
    EXPECT_TRUE(IsOpen(L"first"));
}

TEST_F(FlyoutTest, PressThatEndsElsewhereLeavesNoTrace) {
    display.MovePointer(Center(L"run"));
    display.PressButton();
    display.Run();
    MoveTo(elsewhere);
    MoveTo(Center(L"run"));
    display.ReleaseButton();
    display.Run();
    EXPECT_EQ(FlyoutTestDS::runs, 1) << "off and back again is one click";

    display.PressButton();
    display.Run();
    MoveTo(elsewhere);
    display.ReleaseButton();
    display.Run();
    MoveTo(Center(L"first"), 1000);
    EXPECT_FALSE(IsOpen(L"first"));
    EXPECT_EQ(FlyoutTestDS::runs, 1);
}

TEST_F(FlyoutTest, FlyoutMayGoWithoutAWord) {
    Click(Center(L"first"));
    auto* const button = dynamic_cast<WCmnUI_UIItem_SimpleDropDownButton*>(
        Framework::Internal::WUIDriver().GetItemInstance(L"bar", L"first"));
    uiMgr.DestroyFrame(button->GetPopupName(), nullptr);
    MoveTo(Center(L"run"));
    MoveTo(elsewhere);
    Click(Center(L"run"));
    EXPECT_EQ(FlyoutTestDS::runs, 1);
}
