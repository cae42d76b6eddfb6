// Toolbars beside the documents, docked and floating.

#include "containers/DockHost.h"
#include "core/IUIItemFactory.h"
#include "frames/tests/main_frame.h"

using ToolbarsTest = MainFrameTest;

// The hiding flag serves here as a plain boolean source: the binding passes it on without
// negation, so the bar is visible exactly while HideDockers is true.
TEST_F(ToolbarsTest, ABoundBarIsShownAndHiddenByItsDataSource) {
    Load(
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="tool" type="button" userCaption="Tool"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar">
          <toolbar visible="*Bind(DataSource=UIMgr;Path=HideDockers)"><item guidRef="tool"/></toolbar></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout"><toolbar guidRef="bar" dock="top"/></container></frame>)xml");
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    // Both values come twice, so the bar must also return after it was hidden, and not only appear
    // once.
    for (const bool isShown : {false, true, false, true}) {
        uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Dockers, isShown);
        Run();
        EXPECT_EQ(main->FindElement(L"bar", true, false) != nullptr, isShown);
    }
}

TEST_F(ToolbarsTest, ShowingAClosedBarShowsNoOther) {
    Start(L"");
    // Both bars are closed first. Otherwise a bar that was open from the start could not be told
    // from one that the call opened by mistake.
    for (const wchar_t* bar : {L"left", L"right"}) Close(bar);
    uiMgr.ShowToolbar(L"right", {}, manager.GetDataContext(), nullptr);
    Run();
    EXPECT_TRUE(IsOpen(L"right"));
    EXPECT_FALSE(IsOpen(L"left"));
}

TEST_F(ToolbarsTest, ToolbarsFloatAndDockAgain) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    const auto open = [&](const wchar_t* guid) {
        const Str id = uiMgr.ShowToolbar(WCmnUI_Guid(guid), WCmnUI_Guid(), manager.GetDataContext(), nullptr);
        Run();
        return id;
    };
    // The second argument names the instance: the bar palette opens under the id second, and that
    // id is returned.
    EXPECT_EQ(uiMgr.ShowToolbar(L"palette", L"second", manager.GetDataContext(), nullptr), L"second");
    // Now second is passed as the bar itself and the same id must come back. The count of frames
    // below shows that the open instance was used and no further frame was made.
    EXPECT_EQ(open(L"second"), L"second");
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    // The last check expects this width of the other bar once it floats, so the test holds only as
    // long as both bars come out equally wide.
    const int ownLength = ScreenRect(Find(L"second")).Width();
    EXPECT_GT(ownLength, 0);
    Close(L"second");
    Run();
    EXPECT_FALSE(IsOpen(L"second"));

    // The former parent is kept as a plain pointer and searched after the move, so it has to
    // outlive the floating of its bar.
    IElement* const former = Find(L"bar")->GetParent()->GetElement();
    const CRect rect = ScreenRect(Find(L"bar"));
    EXPECT_TRUE(
        main->FloatItem(DockItemOf(Find(L"bar")), rect.TopLeft(), rect.TopLeft() + CSize(100, 200), nullptr));
    Run();
    Run();
    EXPECT_NE(Find(L"bar")->GetParent()->GetElement(), former);
    EXPECT_FALSE(former->FindElement(L"bar", false, false)) << "the bar is in two places";
    EXPECT_EQ(ScreenRect(Find(L"bar")).Width(), ownLength) << "not as long as a row, and without a gripper";
}

// A palette is stretched to fill its row only while it is docked.
TEST_F(ToolbarsTest, AFloatingPaletteHasItsPreferredSize) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    uiMgr.ShowToolbar(L"palette", {}, manager.GetDataContext(), nullptr);
    Run();
    // This is the size before docking. The check in the middle proves that docking changed it, so
    // the final comparison cannot succeed merely because nothing happened.
    const CSize own = ScreenRect(Find(L"palette")).Size();
    // Find yields only the element. Docking is done by the WDockHost, which is the composite item
    // of the container with that guid.
    auto* const row = dynamic_cast<WDockHost*>(dynamic_cast<WContainer*>(Find(L"row"))->GetCompositeItem());
    ASSERT_TRUE(row->DockItem(-1, L"left", DockItemOf(Find(L"palette")), 0));
    Run();
    EXPECT_NE(ScreenRect(Find(L"palette")).Size(), own);
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"palette")), {300, 200}, {400, 300}, nullptr));
    Run();
    EXPECT_EQ(ScreenRect(Find(L"palette")).Size(), own);
}

TEST_F(ToolbarsTest, AFloatingBarIsHiddenWhileItShowsNoItem) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    const CPoint corner(300, 300);
    uiMgr.ShowToolbar(L"sometimes", {}, manager.GetDataContext(), &corner);
    // The bar has a visible item only while the text is "long". The texts alternate, so the frame
    // has to hide again and return again.
    for (const wchar_t* const text : {L"5", L"long", L"5", L"long"}) {
        ValueTestDS::SetText(text);
        Run();
        // The frame must stay in the list even while its window is invisible: it is hidden, not
        // closed, and so can come back with its item.
        ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
        const HWND frame = main->GetFloatingFrames().front()->GetNativeHandle().GetWindow();
        EXPECT_EQ(IsWindowVisible(frame) != 0, ValueTestDS::text == L"long");
    }
    // The text is static and outlives this test, so it is set back for the tests that run later.
    ValueTestDS::SetText(L"5");
}

// Neither bar has an item to show, but the reasons differ. The bar without any item elements stays
// visible, while the one whose element refers to an item that is not there stays hidden.
TEST_F(ToolbarsTest, AFloatingBarIsVisibleIfItWasEmptiedButNotIfItsItemsAreMissing) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    const CPoint corner(300, 300);
    for (const bool isAbsent : {false, true}) {
        WXmlDoc bar;
        bar.LoadFromString(
            Str::Format(L"<commandBarData guid='%s' type='toolbar'><toolbar>%s</toolbar></commandBarData>",
                        isAbsent ? L"waits" : L"emptied", isAbsent ? L"<item guidRef='absent'/>" : L""));
        manager.GetInterface<_ICmnUI_UIItemFactory>()->AddCommandBar(bar.GetRootNode());
        uiMgr.ShowToolbar(isAbsent ? L"waits" : L"emptied", {}, manager.GetDataContext(), &corner);
        Run();
        // The frame of the first pass is still open in the second, so the newest frame is taken
        // from the end of the list.
        const HWND frame = main->GetFloatingFrames().back()->GetNativeHandle().GetWindow();
        EXPECT_EQ(IsWindowVisible(frame) != 0, !isAbsent);
    }
}

TEST_F(ToolbarsTest, AFloatingBarThatGrewAtTheScreenEdgeReturnsWhenItShrinks) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    const CRect screen = display.GetMonitors().front().bounds;
    const CPoint corner(300, 300);
    uiMgr.ShowToolbar(L"growing", {}, manager.GetDataContext(), &corner);
    Run();
    const HWND frame = main->GetFloatingFrames().front()->GetNativeHandle().GetWindow();
    // The rectangle is read from the window on each call, because the frame moves and resizes
    // between the checks. The handle is captured once, so the window itself must stay the same.
    const auto rectOf = [frame] {
        CRect rect;
        ::GetWindowRect(frame, &rect);
        return rect;
    };
    ::SetWindowPos(frame, nullptr, screen.right - rectOf().Width(), 300, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    // The frame now touches the right edge of the screen. With an edge at 1920 and a width of 100
    // its left side is at 1820, and growing to 160 must push it to 1760 or further left.
    const CRect before = rectOf();
    ValueTestDS::SetText(L"long");
    Run();
    EXPECT_TRUE(rectOf().left < before.left && rectOf().right <= screen.right);
    ValueTestDS::SetText(L"5");
    Run();
    // The position counts as well as the size. In the example, a frame that shrank where it stood
    // would stay at 1760 instead of returning to 1820.
    EXPECT_TRUE(rectOf() == before);
}

TEST_F(ToolbarsTest, ABarDroppedAtTheEdgeOfAnotherGetsARowOfItsOwn) {
    for (const bool isAbove : {true, false}) {
        Load(
            LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
              <itemData guid="tool" type="button" userCaption="Tool with a name"/></items>
            <commandBars><commandBarData guid="first" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/></toolbar></commandBarData>
              <commandBarData guid="dragged" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/></toolbar></commandBarData></commandBars>
            <frame><container guid="Framework_MainFrame-layout">
              <dockHost guid="bars" orientation="vertical" categories="toolbar,toolbar+palette" dock="fill">
                <dockHost guid="row" orientation="horizontal" categories="toolbar" dock="top"><toolbar guidRef="first" dock="left"/></dockHost>
                <dockHost guid="next" orientation="horizontal" categories="toolbar" dock="top"><toolbar guidRef="dragged" dock="left"/></dockHost>
              </dockHost></container></frame>)xml");
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        Run();
        // Both rectangles are measured before the drag. The pointer's targets come from them, and
        // not from positions that may change while the bar is being moved.
        const CRect first = ScreenRect(Find(L"first")), dragged = ScreenRect(Find(L"dragged"));
        display.MovePointer({dragged.left + 5, dragged.CenterPoint().y});
        display.PressButton();
        Run();
        // The pointer stops 60 pixels below its target and then moves onto it, 3 pixels inside the
        // edge of the other bar. If that bar reaches from 100 to 124, the stops are 163 and 103
        // for a drop above, and 181 and 121 for one below.
        for (const int distance : {60, 0}) {
            display.MovePointer(
                {first.CenterPoint().x, isAbove ? first.top + 3 + distance : first.bottom - 3 + distance});
            Run();
        }
        display.ReleaseButton();
        Run();
        const CRect stays = ScreenRect(Find(L"first")), dropped = ScreenRect(Find(L"dragged"));
        EXPECT_EQ(stays.Size(), first.Size()) << "the other bar is still horizontal";
        EXPECT_TRUE(isAbove ? dropped.bottom <= stays.top : dropped.top >= stays.bottom);
        // An unchanged height shows that the dropped bar is still horizontal too.
        EXPECT_EQ(dropped.Height(), dragged.Height());
        uiMgr.CloseAllFrames();
    }
}

TEST_F(ToolbarsTest, PressesOnToolbarsThatInvokeNothingKeepTheFocusInTheDocument) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    uiMgr.ShowToolbar(L"second", WCmnUI_Guid(), manager.GetDataContext(), nullptr);
    ShowDrawing();
    Run();
    const HWND document = GetFocus();
    ASSERT_TRUE(document);
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    const CRect bar = ScreenRect(Find(L"bar")), floating = RectOf(main->GetFloatingFrames()[0]);
    // The button is released 100 pixels below the bar, away from whatever was pressed, so that the
    // press invokes no command.
    const CPoint outside(bar.CenterPoint().x, bar.bottom + 100);
    for (const CPoint press :
         {CPoint(bar.left + 12, bar.CenterPoint().y), CPoint(bar.right - 5, bar.top + 2)}) {
        display.MovePointer(press);
        display.PressButton();
        Run();
        display.MovePointer(outside);
        display.ReleaseButton();
        Run();
        EXPECT_EQ(GetFocus(), document) << press.x << " " << press.y;
    }
    // A press this close to the left end starts a drag, during which the focus does leave the
    // document. The check before Escape makes sure of that, as otherwise there would be nothing to
    // restore.
    display.MovePointer({bar.left + 2, bar.CenterPoint().y});
    display.PressButton();
    display.MovePointer(outside);
    Run();
    EXPECT_NE(GetFocus(), document);
    display.Key(VK_ESCAPE);
    Run();
    EXPECT_EQ(GetFocus(), document) << "after a cancelled drag";
    // Escape ended the drag, but the button is still down and has to go up before the next click.
    display.ReleaseButton();
    Click(floating.TopLeft() + CSize(20, 10));
    EXPECT_EQ(GetFocus(), document) << "after a click on the title";
    display.PressKey(VK_MENU);
    Click({bar.left + 12, bar.CenterPoint().y});
    display.ReleaseKey(VK_MENU);
    Run();
    EXPECT_EQ(GetFocus(), document) << "after a click with Alt, which could move the item";
}
