// The main frame: its background, its saved position, when its caption looks active, the keys for fields in
// it, and whether dates and group captions in it have enough room.

#include "frames/tests/main_frame.h"
#include "platform/glazier/frame-place.h"
#include "platform/glazier/metrics.h"
#include "platform/kernel/registry.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/services.h"
#include "tests/support/folder.h"

// The tests start a main frame through the fixture, empty or with a given XML layout, and then act
// on it as a user or Windows would: with keys, moves of the window and changes of the foreground
// window. They judge the result by what is visible from outside, such as pixels, item rectangles,
// the focus window and the caption state. A test that changes settings of the whole program or
// display puts them back at its end, because these outlive the frame.
TEST_F(MainFrameTest, AnEmptyMainFramePaintsItsBackground) {
    Start(L"", false);
    EXPECT_NE(display.GetPixel({500, 350}), display.GetPixel({5, 5}));
}

TEST_F(MainFrameTest, DatesAndGroupsHaveRoomForTheirTexts) {
    StartWithDocument(
        LR"xml(<items><itemData guid="date" type="dateTime"/><itemData guid="dateEx" type="dateTimeEx"/></items>
        <frame><container guid="Framework_MainFrame-layout">
          <container guid="styled" caption="Group" headerStyle="groupbox" dock="top"><item guidRef="date" dock="left"/></container>
          <container guid="plain" caption="Group" role="tmsfrmwkGroupBox" dock="top"><item guidRef="dateEx" dock="left"/></container>
        </container></frame>)xml");
    // The limit is measured with the default font at 96 dpi rather than fixed, and 20 pixels are
    // added for the arrow. A text 60 pixels wide would need a field of at least 81.
    const int text = Glazier::MetricsForDpi(96).TextExtent(L"12/31/2000", Glazier::Font_Default).cx;
    const CRect first = ItemRect(Find(L"date")), second = ItemRect(Find(L"dateEx"));
    for (const CRect& date : {first, second}) EXPECT_GT(date.Width(), text + 20) << "text and arrow";
    // The two groups ask for their box in different ways, one by headerStyle and one by role.
    // Equal distances from group to date show that both leave the same height for the caption.
    EXPECT_EQ(first.top - ItemRect(Find(L"styled")).top, second.top - ItemRect(Find(L"plain")).top);
}

TEST_F(MainFrameTest, FieldsInAFrameWithoutDocumentsAreUsedByKeyboard) {
    // The toolbar button and the check button both use N as their access key, and the fields sit
    // partly in nested containers, with the toolbar between them.
    StartWithDocument(
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/><menubar locked="0" hidden="0"/></controlResources>
          <itemData guid="help" type="button" userCaption="Help"/><itemData guid="run" type="button" userCaption="&amp;Nudge"/><itemData guid="width" type="spinner" length="80"/>
          <itemData guid="nib" type="checkButton" appearance="dialog" userCaption="&amp;Nib"/><itemData guid="name" type="editBox" length="80"/></items>
        <commandBars><commandBarData guid="menus" type="menubar"><menubar><item guidRef="help"/></menubar></commandBarData>
          <commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="run"/></toolbar></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout"><container dock="top"><menubar guidRef="menus" dock="top"/></container>
          <item guidRef="width" dock="top"/><dockHost guid="row" categories="toolbar" dock="top"><toolbar guidRef="bar" dock="left"/></dockHost>
          <container dock="top"><item guidRef="nib" dock="top"/></container><item guidRef="name" dock="top"/></container></frame>)xml");
    const auto expectFocusIn = [this](const wchar_t* item) {
        // The centre of the focus window is compared, not its handle, so the focus may also be in
        // an inner window of the item.
        CRect focused;
        ::GetWindowRect(GetFocus(), &focused);
        EXPECT_TRUE(ItemRect(Find(item)).PtInRect(focused.CenterPoint())) << Str(item).c_str();
    };
    expectFocusIn(L"width");
    // The focus starts in the first field, enters the nested container, passes over the toolbar
    // button and returns from the last field to the first.
    for (const wchar_t* const next : {L"nib", L"name", L"width"}) Key(VK_TAB), expectFocusIn(next);
    Key(VK_TAB, {VK_SHIFT});
    expectFocusIn(L"name");
    // The focus is in the edit box here, so the check button must gain it through Alt+N although
    // the toolbar button has the same letter.
    Key('N', {VK_MENU});
    expectFocusIn(L"nib");
}

TEST_F(MainFrameTest, SavingRecordsThePositionOfTheMainFrame) {
    TestFolder folder;
    TmsKernel::SetRegistryFile(folder.Wide("registry"));
    ApplicationInfo::Settings().registryKey = L"Suite";
    Start(L"");
    // The second position must replace the first: a save that kept the old value would read 150
    // where 250 is expected.
    for (const int left : {150, 250}) {
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, left, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        main->SaveUserState();
        const auto place = Glazier::PlaceInPreferences(main->IElement::GetId()).Read();
        // A missing record counts as 0, which differs from both positions, so the test fails
        // without reading an empty value.
        EXPECT_EQ(place ? place->rect.left : 0, left);
    }
    // The frames close while the registry file is still set, so anything they save on closing goes
    // there too.
    uiMgr.CloseAllFrames();
    ApplicationInfo::Settings().registryKey = {};
    TmsKernel::SetRegistryFile({});
}

TEST_F(MainFrameTest, TheMainFrameLooksActiveWithItsPanels) {
    Start(panelFrame);
    ShowDocker(L"texts", true);
    const HWND own = main->GetNativeHandle().GetWindow(),
               panel = main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow();
    const auto look = [&] {
        return std::pair(TmsWindows::IsCaptionActive(own), TmsWindows::IsCaptionActive(panel));
    };
    SetForegroundWindow(panel);
    // The relation is one-sided: an active panel keeps the main frame's caption active, but an
    // active main frame does not do so for the panel.
    EXPECT_EQ(look(), std::pair(true, true));
    SetForegroundWindow(own);
    EXPECT_EQ(look(), std::pair(true, false));
    SetForegroundWindow(panel);
    WToolTipController& tips = WToolTipController::Instance();
    const auto showTip = [&] {
        tips.ShowElementTip(L"", L"Tip", CPoint(300, 300), CRect(300, 300, 400, 400));
        EXPECT_TRUE(tips.GetTipWindow());
    };
    showTip();
    SetForegroundWindow(own);
    EXPECT_EQ(tips.GetTipWindow(), nullptr) << "the tooltip covers the activated frame";
    SetForegroundWindow(panel);
    showTip();
    display.SwitchAway();
    // The frames learn of the switch through messages, which must be handled before their captions
    // are compared.
    Run();
    EXPECT_EQ(look(), std::pair(false, false));
    EXPECT_EQ(tips.GetTipWindow(), nullptr) << "the tooltip covers another program";
    display.SwitchBack();
}
