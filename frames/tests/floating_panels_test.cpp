// Panels in frames of their own.

#include "commandbars/IShortCutKeyMgr.h"
#include "containers/DockHost.h"
#include "containers/ViewHost.h"
#include "core/AppEventBroadcaster.h"
#include "frames/Docker.h"
#include "frames/tests/main_frame.h"

using FloatingPanelsTest = MainFrameTest;

// Runs the same attempt against three sets of templates. FloatItem may succeed just where a
// template takes panels and has a dock host to put them in; otherwise the panel has to stay docked
// exactly where it was.
TEST_F(FloatingPanelsTest, PanelsOnlyFloatInAFrameThatTheDocumentDefines) {
    const struct {
        const char* name;
        const wchar_t* templates;
        // The number of floating frames to expect. It also gives the expected result of FloatItem:
        // 1 means true, 0 means false.
        size_t frames;
    } cases[] = {
        {"a frame for panels", panelFrame, 1},
        {"no frame: the panel stays docked", L"", 0},
        {"a frame without a host for panels", LR"(<frame category="view+docker"><container/></frame>)", 0},
    };
    for (const auto& [name, templates, frames] : cases) {
        SCOPED_TRACE(name);
        Start(templates);
        ShowDocker(L"colors");
        const CRect before = ScreenRect(Find(L"colors"));
        // Counted while the docked panel is already open, so the later difference comes from the
        // new frame alone.
        const size_t surfaces = uiMgr.GetOpenFrames().size();
        const bool floats = main->FloatItem(DockItemOf(Find(L"colors")), before.CenterPoint(),
                                            before.CenterPoint() + CSize(100, 100), nullptr);
        Run();
        EXPECT_EQ(floats, frames == 1);
        EXPECT_EQ(main->GetFloatingFrames().size(), frames);
        EXPECT_EQ(uiMgr.GetOpenFrames().size(), surfaces + frames);
        EXPECT_TRUE(IsOpen(L"colors"));
        if (frames == 0) {
            // A refused attempt must not move the panel or change its size.
            EXPECT_EQ(ScreenRect(Find(L"colors")), before);
        }
        // Asks for a second panel that floats from the start. Without a usable template there is
        // no place for it, and the returned id is empty.
        EXPECT_EQ(ShowDocker(L"texts", true).IsEmpty(), frames == 0);
        // The next pass loads another document and creates another main frame in the same manager,
        // so the frames of this pass have to go first.
        uiMgr.CloseAllFrames();
    }
}

// Until its first layout, a panel has no position.
TEST_F(FloatingPanelsTest, APanelWithoutAPositionFloatsAtThePointer) {
    Start(panelFrame);
    // Calls the manager directly, because the fixture's ShowDocker ends with an idle pass, and
    // that would lay out the panel and give it a position.
    uiMgr.ShowDocker(L"colors", manager.GetDataContext(), false, nullptr);
    // Checks the premise: the host around the panel still has an empty rectangle, so FloatItem
    // can't derive the frame's place from it.
    ASSERT_TRUE(ScreenRect(Find(L"colors")->GetParent()->GetElement()).IsRectEmpty());
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"colors")), {0, 0}, {300, 200}, nullptr));
    Run();
    EXPECT_TRUE(RectOf(main->GetFloatingFrames().at(0)).PtInRect({300, 200}));
}

// The size must stay the same to the eye, so its pixels are scaled by the ratio of the two
// monitors' DPI. A docked width of 400 pixels at 192 DPI becomes 400 * 96 / 192 = 200 at 96 DPI.
TEST_F(FloatingPanelsTest, APanelThatIsDraggedOutKeepsItsSize) {
    const std::vector<DisplayMonitor> before = display.GetMonitors();
    // The monitors lie side by side and meet at x = 3840. A target of x = 500 therefore stays on
    // the first, and x = 4000 is on the second.
    const CRect first(0, 0, 3840, 2160), second(3840, 0, 7680, 2160);
    const struct {
        int dpi, dpiThere;
        CPoint to;
    } cases[] = {{96, 96, {500, 500}}, {192, 96, {500, 500}}, {192, 96, {4000, 500}}, {96, 192, {4000, 500}}};
    for (const auto& [dpi, dpiThere, to] : cases) {
        SCOPED_TRACE(testing::Message() << "from " << dpi << " DPI to " << to.x << "," << to.y);
        display.SetMonitors(
            {{first, first, dpi, true, L"first"}, {second, second, dpiThere, false, L"second"}});
        Start(panelFrame);
        ShowDocker(L"colors");
        const CRect docked = ScreenRect(Find(L"colors"));
        ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"colors")), docked.TopLeft(), to, nullptr));
        Run();
        // The target point decides the scale. In the second case the monitors differ, but the
        // panel stays on the first one, so its size must not change.
        const int there = second.PtInRect(to) ? dpiThere : dpi;
        const CSize floating = ScreenRect(Find(L"colors")).Size();
        // One pixel of tolerance allows for rounding in the scaled size.
        EXPECT_NEAR(floating.cx, docked.Width() * there / dpi, 1);
        EXPECT_NEAR(floating.cy, docked.Height() * there / dpi, 1);
        uiMgr.CloseAllFrames();
    }
    display.SetMonitors(before);
}

TEST_F(FloatingPanelsTest, TheFieldsOfAFrameDoNotTakeTheFocusFromAPanelThatIsDraggedOut) {
    // This test needs a document of its own: the same field stands in the main frame and in the
    // panel, so the focus could land in the wrong one. The joined string is a temporary that lives
    // until the call returns.
    StartWithDocument(
        (Str(LR"xml(<items><itemData guid="field" type="editBox" length="80"/></items>
        <dockers><dockerData guid="notes"><item guidRef="field" dock="top"/></dockerData></dockers><frame><templates>)xml") +
         panelFrame +
         LR"xml(</templates><container guid="Framework_MainFrame-layout"><item guidRef="field" dock="top"/>
          <dockHost guid="panels" categories="host+view+docker" dock="fill"/></container></frame>)xml")
            .c_str());
    ShowDocker(L"notes");
    ::SetFocus(WindowOf(Find(L"notes")));
    Run();
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"notes")), {0, 0}, {300, 200}, nullptr));
    Run();
    // Read after the frame has opened, so the comparison below covers just the activation.
    const HWND focus = GetFocus();
    // No host in this test's document has this category. A request that finds no host must leave
    // the focus alone.
    uiMgr.ActivateViewHostOf(L"view+document");
    EXPECT_EQ(GetFocus(), focus);
}

TEST_F(FloatingPanelsTest, PanelsAndBarsFloatOnTheMonitorToWhichTheyAreDragged) {
    const CRect first(0, 0, 1920, 1080), second(1920, 0, 4480, 1440);
    // The second monitor begins at x = 1920 and has twice the DPI of the first, so both the place
    // and the scale of a dropped frame can be checked.
    display.SetMonitors({{first, first, 96, true, L"first"}, {second, second, 192, false, L"second"}});
    // Bars float in frames of their own category, so this test adds a template for toolbars to the
    // one for panels.
    Start((Str(panelFrame) +
           LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)")
              .c_str());
    ShowDocker(L"colors");
    // Moves the pointer in four equal parts and handles the messages after each, so that the drag
    // sees a path and not one jump. The last part is 4/4, which ends exactly at the target despite
    // the integer division.
    const auto drag = [&](CPoint from, CPoint to) {
        display.MovePointer(from);
        display.PressButton();
        Run();
        for (const int part : {1, 2, 3, 4}) {
            display.MovePointer(from + CSize((to.x - from.x) * part / 4, (to.y - from.y) * part / 4));
            Run();
        }
        display.ReleaseButton();
        Run();
        Run();
    };
    const CRect page = ScreenRect(Find(L"colors"));
    drag({page.right + 10, page.top + 40}, {2300, 300});  // drags the panel's tab
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    // The pointer holds the tab at the panel's right side, so a wide panel would begin left of x =
    // 1920. Its frame has to start at the monitor's edge instead.
    EXPECT_EQ(RectOf(main->GetFloatingFrames()[0]).left, 1920) << "on the monitor under the pointer";
    // The factor 2 is the ratio of 192 to 96 DPI: the panel must have grown to the scale of the
    // second monitor.
    EXPECT_GE(ScreenRect(Find(L"colors")).Width(), 2 * 291);
    EXPECT_TRUE(IsOpen(L"colors"));

    const CRect bar = ScreenRect(Find(L"bar"));
    drag({bar.left + 4, bar.CenterPoint().y}, {500, 700});  // drags the bar's gripper
    EXPECT_EQ(main->GetFloatingFrames().size(), 2u);
    // The main window spans y = 100 to 600, so a bar whose top lies below 600 has left its dock.
    EXPECT_GT(ScreenRect(Find(L"bar")).top, 600);
}

TEST_F(FloatingPanelsTest, TheMouseSizesMovesAndDocksAFloatingFrame) {
    Start((Str(panelFrame) + LR"(<viewHost category="view+docker" tabString="1" titleBar="1"/>)").c_str());
    ShowDrawing();
    ShowDocker(L"colors");
    ShowDocker(L"texts", true);
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    // This pointer is used until the frame's panel is docked. That deletes the frame, and the
    // checks after the last drag don't touch it.
    IElement* const frame = main->GetFloatingFrames()[0];
    // Performs one drag with input that is queued before Run, so that the moves and the release
    // arrive while the press is still being handled. The optional key is pressed at the target,
    // before the button is released.
    const auto drag = [&](CPoint from, CPoint to, int key = 0) {
        display.MovePointer(from);
        display.PressButton();
        display.QueueStep([&, to] { display.MovePointer(to + CSize(3, 3)); });
        display.QueueStep([&, to] { display.MovePointer(to); });
        if (key == VK_CONTROL) display.QueueStep([&] { display.Key(VK_CONTROL); });
        // With VK_RBUTTON, a right click at the target takes the place of the release. The left
        // button is then still down and is released after Run.
        display.QueueStep(
            [&, to, key] { key == VK_RBUTTON ? display.Click(to, 2) : display.ReleaseButton(); });
        Run();
        if (key == VK_RBUTTON) display.ReleaseButton();
        Run();
    };
    CRect rect = RectOf(frame);
    EXPECT_LT(ScreenRect(Find(L"texts")).top, rect.top + 35) << "one title, not two";
    // Grabs the frame 2 pixels inside its right edge. From right - 2 to right + 58 is 60 pixels,
    // which is the growth expected below.
    drag({rect.right - 2, rect.CenterPoint().y}, {rect.right + 58, rect.CenterPoint().y});
    EXPECT_EQ(RectOf(frame).Width(), rect.Width() + 60) << "by its edge";
    rect = RectOf(frame);
    drag({rect.left + 40, rect.top + 10}, {rect.left + 140, rect.top + 60});
    EXPECT_EQ(RectOf(frame).TopLeft(), rect.TopLeft() + CSize(100, 50)) << "by its caption";
    const CRect target = ScreenRect(Find(L"colors"));
    // A point near the right edge of the docked panel. A drop here makes the dragged panel a tab
    // beside it, as the last drag shows.
    const CPoint tabs(target.right - 10, target.CenterPoint().y);
    rect = RectOf(frame);
    // Ends a sizing drag over a place where a moved frame would dock, with Control pressed as
    // well. The frame has to remain.
    drag({rect.right - 2, rect.CenterPoint().y}, tabs, VK_CONTROL);
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u) << "sizing docks nothing";
    // The rectangle was read before the sizing, but its left and top still hold because the right
    // edge was dragged. The point lies in the title above the panel's content.
    const CPoint title(rect.left + 100, ScreenRect(Find(L"texts")).top - 10);
    // The pointer holds the frame 100 pixels from its left edge, so a drop at x = 20 puts that
    // edge at 20 - 100 = -80.
    drag(title, {20, title.y});
    EXPECT_EQ(RectOf(frame).TopLeft(), CPoint(-80, rect.top)) << "by its panel's title, off the screen";
    rect = RectOf(frame);
    // The left edge is at -80, so 90 pixels further right is x = 10, a part of the caption that is
    // still on the screen.
    drag({rect.left + 90, rect.top + 10}, tabs, VK_RBUTTON);
    EXPECT_EQ(RectOf(frame), rect) << "cancelled with the right button";
    drag({20, title.y}, tabs);
    // The emptied frame may be deleted some idle passes after the panel has docked, so the test
    // allows up to three.
    for (int i = 0; i < 3 && !main->GetFloatingFrames().empty(); ++i) Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    EXPECT_EQ(User().GetRootNode().GetNodes(L"//placement").Count(), 0u) << "the position of a deleted frame";
    EXPECT_EQ(Find(L"texts")->GetParent(), Find(L"colors")->GetParent())
        << "docked as a tab beside the other";

    // The former frame is gone, so a floating panel needs a new one. Nothing left over from the
    // old frame may prevent that.
    Close(L"texts");
    EXPECT_EQ(ShowDocker(L"texts", true), L"texts");
}

// A key or the program may close the dragged panel, or the panel under the pointer.
TEST_F(FloatingPanelsTest, PanelsMayCloseDuringADrag) {
    for (const wchar_t* closed : {L"colors", L"texts"}) {
        SCOPED_TRACE(Str(closed).ToStdString());
        Start(panelFrame);
        ShowDocker(L"colors");
        ShowDocker(L"texts", true);
        // Both rectangles are read before the drag, because one of the panels will no longer exist
        // when its position is needed.
        const CRect page = ScreenRect(Find(L"colors")), other = ScreenRect(Find(L"texts"));
        const CPoint target(other.right - 10, other.CenterPoint().y);
        const auto move = [&](CPoint to) {
            display.MovePointer(to);
            Run();
        };
        move({page.right + 10, page.top + 40});  // to the panel's tab
        display.PressButton();
        // Leaves the tab with the button down and stops over the other panel. The drag then has
        // both a dragged panel and a target when one of them closes.
        for (const CPoint& to : {page.CenterPoint(), target}) move(to);
        Close(closed);
        // A further move and the release arrive after the panel has closed, so the drag has to
        // cope with a panel that is gone.
        move(target + CSize(5, 5));
        display.ReleaseButton();
        Run();
        EXPECT_FALSE(IsOpen(closed));
        // Looks for a top-level window with this title. None may be left on the screen when the
        // drag has ended.
        EXPECT_EQ(FindWindowW(nullptr, L"tracker"), nullptr);
        uiMgr.CloseAllFrames();
    }
}

// Docks through the dock host of the floating frame, without the mouse: at its edge, beside its
// first item, and, in the last case, with the host that is already its sole content.
TEST_F(FloatingPanelsTest, PanelsDockAboveAndBelowAFloatingOne) {
    const struct {
        const wchar_t* dragged;
        bool atEdge;
    } cases[] = {{L"texts", true}, {L"texts", false}, {L"colors", true}};
    for (const auto& [dragged, atEdge] : cases) {
        SCOPED_TRACE(testing::Message() << dragged << (atEdge ? " to the edge" : " beside"));
        Start(panelFrame);
        ShowDocker(L"colors", true);
        ShowDocker(L"texts");
        const auto hostOf = [&](const wchar_t* panel) { return Find(panel)->GetParent()->GetElement(); };
        // One level above the panel's view host is the dock host of the floating frame, the target
        // of both docking calls.
        auto* const floating = dynamic_cast<WContainer*>(hostOf(L"colors")->GetParent()->GetElement());
        auto* const target = floating->GetCompositeItem()->AsDockHost();
        Framework::IDockItem* const item = DockItemOf(hostOf(dragged));
        // Docks the whole view host around the panel and not the panel itself. With false as the
        // direction, the test expects it below the present content.
        ASSERT_TRUE(atEdge ? target->DockAtEdge(false, item) : target->DockBeside(0, false, item));
        for (int i = 0; i < 3; ++i) Run();
        EXPECT_EQ(CountShownFloatingFrames(), 1);
        ASSERT_TRUE(IsOpen(L"colors") && IsOpen(L"texts"));
        // Compares the text, as the two pointers need not be equal. When the floating panel is
        // docked in its own frame, the other one stays in the main frame, so their order says
        // nothing.
        const bool isAlone = dragged == Str(L"colors");
        EXPECT_TRUE(isAlone || ScreenRect(Find(L"texts")).top >= ScreenRect(Find(L"colors")).bottom);
        uiMgr.CloseAllFrames();
    }
}

TEST_F(FloatingPanelsTest, ACollapsedPanelExpandsToItsFormerWidth) {
    Start(panelFrame);
    ShowDocker(L"colors", true);
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    IElement* const frame = main->GetFloatingFrames()[0];
    // Gives the frame a known width, so that the width after expanding can be compared exactly.
    frame->GetVisual()->GetWindow()->SetWindowPos(nullptr, 300, 300, 600, 300, SWP_NOZORDER);
    Run();
    host->ToggleCollapsed();
    Run();
    EXPECT_LT(RectOf(frame).Width(), 50);
    host->ToggleCollapsed();
    Run();
    EXPECT_EQ(RectOf(frame).Width(), 600);
}

TEST_F(FloatingPanelsTest, AFloatingFrameIsTitledAfterItsActivePanel) {
    // Lets the frame take whole hosts as well as single panels. The search text includes the
    // opening quote, so it matches the frame's category but not the dock host's
    // "host+view+docker".
    Start(Str(panelFrame).Replace(L"=\"view+docker\"", L"=\"host+view+docker,view+docker\"").c_str());
    ShowDocker(L"colors");
    ShowDocker(L"texts");
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    // Floats the view host with both panels as its tabs, not one panel.
    ASSERT_TRUE(main->FloatItem(host, ScreenRect(Find(L"texts")).TopLeft(), {300, 300}, nullptr));
    Run();
    const auto getTitle = [&] {
        return main->GetFloatingFrames()[0]->GetVisual()->GetWindow()->GetWindowText();
    };
    // The panel that was shown last is active. Its caption is "Texts && fonts" once the XML is
    // read, and the doubled ampersand appears as one in the title.
    EXPECT_EQ(getTitle(), L"Texts & fonts");
    host->ActivateView(WCmnUI_Guid(Find(L"colors")->GetId()), true, WViewHost::Activated_ByUser);
    Run();
    EXPECT_EQ(getTitle(), L"Colors");
}

TEST_F(FloatingPanelsTest, AKeyInAFloatingPanelInvokesItsShortcutOnce) {
    Start(panelFrame);
    WXmlDoc shortcuts;
    // Control+K begins the sequence for the texts panel, and Control+P alone toggles the colors
    // panel.
    shortcuts.LoadFromString(
        LR"(<shortcutKeyTables><table tableID="main">
        <keySequence itemRef="show-texts"><key ctrl="true">k</key><key ctrl="true">t</key></keySequence>
        <keySequence itemRef="show-colors"><key ctrl="true">p</key></keySequence></table></shortcutKeyTables>)");
    // The tables have to be in the application's document before Load reads them through the
    // shortcut manager below.
    Application().GetRootNode().Graft(shortcuts.GetRootNode());
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
    ShowDocker(L"form", true);
    SetForegroundWindow(main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow());
    Click(ItemRect(Find(L"field")).CenterPoint());  // the field does not handle these shortcuts
    const auto press = [&](int key) {
        display.PressKey(VK_CONTROL);
        display.Key(key);
        display.ReleaseKey(VK_CONTROL);
        Run();
    };
    // K starts a sequence that P doesn't continue. P must then still work as a shortcut of its
    // own, and just once: a second call would toggle the panel closed.
    press('K');
    press('P');
    EXPECT_TRUE(IsOpen(L"colors")) << "handled twice, the key closes the panel again";
    press('P');
    EXPECT_FALSE(IsOpen(L"colors"));
}

TEST_F(FloatingPanelsTest, ClosingTheLastPanelHidesItsFrame) {
    Start(panelFrame);
    EXPECT_EQ(ShowDocker(L"texts", true), L"texts");
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_TRUE(RectOf(main->GetFloatingFrames()[0]).PtInRect(ScreenRect(Find(L"texts")).CenterPoint()));
    Close(L"texts");
    Run();
    EXPECT_FALSE(IsOpen(L"texts"));
    // An empty frame may stay in the list, but then it has no visual. CountShownFloatingFrames
    // relies on the same rule.
    for (WFrameWindow* frame : main->GetFloatingFrames())
        EXPECT_FALSE(static_cast<IElement*>(frame)->GetVisual()) << "an empty frame is still shown";
    EXPECT_EQ(ShowDocker(L"texts"), L"texts");
}

TEST_F(FloatingPanelsTest, HiddenFloatingFramesAreShownAgain) {
    Start(panelFrame);
    ShowDocker(L"texts", true);
    const CRect place = RectOf(main->GetFloatingFrames()[0]);
    // A listener that throws while the frames are being hidden. Hiding has to finish all the same,
    // and the frames must come back later.
    const TmsUtils::Delegate<void()> failing(nullptr, [](void*) { throw 1; });
    IAppEventBroadcaster::GetInstance().AddListener(L"SubFrameDestroyed", failing);
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, true);
    Run();
    IAppEventBroadcaster::GetInstance().RemoveListener(L"SubFrameDestroyed", failing);
    EXPECT_FALSE(IsOpen(L"texts"));
    const HWND focus = GetFocus();
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, false);
    Run();
    // Showing the frames again must not move the focus. The first operand rules out that two null
    // handles count as equal.
    EXPECT_TRUE(focus && GetFocus() == focus);
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_TRUE(IsOpen(L"texts"));
    EXPECT_EQ(RectOf(main->GetFloatingFrames()[0]), place);

    // Hides the frames before the state is saved and the layout is reloaded, so the hidden state
    // has to carry over to the rebuilt frames.
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, true);
    main->SaveUserState();
    ReloadLayout();
    Run();
    EXPECT_EQ(CountShownFloatingFrames(), 0) << "hidden in the next workspace, too";
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, false);
    Run();
    EXPECT_TRUE(IsOpen(L"texts"));

    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, true);
    Run();
    // Opens the panel docked while its floating frame is hidden. Showing the frames again must
    // then not bring back a frame for it.
    ShowDocker(L"texts");
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, false);
    Run();
    EXPECT_EQ(CountShownFloatingFrames(), 0) << "the panel is docked now";
    EXPECT_TRUE(IsOpen(L"texts"));
}

TEST_F(FloatingPanelsTest, AFloatingFrameMayCloseAtAnyMoment) {
    Start(panelFrame);
    const auto frameId = [&] { return static_cast<IElement*>(main->GetFloatingFrames().at(0))->GetId(); };

    // First, the program closes a panel and its frame at the same time.
    ShowDocker(L"texts", true);
    // There is no idle pass between the two calls, so the frame is asked to close while the
    // closing of its panel may still be pending.
    uiMgr.CloseDialog(L"texts", 2, manager.GetDataContext());
    uiMgr.CloseDialog(WCmnUI_Guid(frameId()), 2, manager.GetDataContext());
    Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());

    // Then the program destroys a frame while the user drags that frame.
    ShowDocker(L"texts", true);
    const CRect rect = RectOf(main->GetFloatingFrames()[0]);
    display.MovePointer(rect.TopLeft() + CSize(40, 10));
    display.PressButton();
    display.QueueStep([&] { display.MovePointer(rect.TopLeft() + CSize(90, 50)); });
    // Runs in the middle of the drag, with the button still down. The id is read in this step,
    // when the frame still exists.
    display.QueueStep([&] { uiMgr.DestroyFrame(frameId(), nullptr); });
    Run();
    // A key and the release arrive when the dragged frame is gone, and they must do no harm.
    display.Key(VK_CONTROL);
    display.ReleaseButton();
    Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());
}

// Two panels share a floating frame. The user closes one panel, restarts the program, and drags the other
// panel out.
TEST_F(FloatingPanelsTest, AClosedPanelReopensInAFrameThatHasBecomeEmpty) {
    Start(panelFrame);
    ShowDocker(L"texts", true);
    ShowDocker(L"colors");
    const auto hostOf = [&](const wchar_t* panel) {
        return DockItemOf(Find(panel)->GetParent()->GetElement());
    };
    const auto aroundOf = [&](const wchar_t* panel) {
        auto* const host = dynamic_cast<CWnd*>(hostOf(panel));
        return dynamic_cast<WDockHost*>(host->GetParent());
    };
    // Docks the host of the colors panel into the dock host around the texts panel, so that both
    // share the floating frame.
    EXPECT_TRUE(aroundOf(L"texts")->DockItem(-1, L"top", hostOf(L"colors"), 0));
    Run();
    Close(L"texts");
    Run();  // hides the host of the closed panel
    // The state is saved while the frames are open, as closing them first would leave no layout to
    // save.
    main->SaveUserState();
    uiMgr.CloseAllFrames();
    const Str saved = User().GetRootNode().GetXml();
    // Imitates a restart by loading both documents anew. The fixture's Load would not do, because
    // it replaces the user's document with an empty one.
    Application().LoadFromString(Str(L"<uiConfig>") + Str::Format(mainFrameDocument, panelFrame) +
                                 L"</uiConfig>");
    User().LoadFromString(saved);
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    ASSERT_TRUE(IsOpen(L"colors"));
    // Takes the last shown panel out of the restored frame, which leaves that frame empty.
    EXPECT_TRUE(main->FloatItem(DockItemOf(Find(L"colors")), {300, 300}, {600, 400}, nullptr));
    for (int i = 0; i < 3; ++i) Run();
    EXPECT_FALSE(ShowDocker(L"texts").IsEmpty());
    for (int i = 0; i < 3; ++i) Run();
    EXPECT_TRUE(IsOpen(L"texts"));
    // One frame holds the colors panel and the other the texts panel, which returned to a floating
    // frame although the call did not ask for one.
    EXPECT_EQ(CountShownFloatingFrames(), 2);
}

// In a damaged workspace, a frame may have the id of a panel. Closing the panel would then close the frame.
TEST_F(FloatingPanelsTest, AFloatingFrameNeverHasTheIdOfAPanel) {
    Start(panelFrame);
    ShowDocker(L"colors", true);
    main->SaveUserState();
    const Str former = static_cast<IElement*>(main->GetFloatingFrames().at(0))->GetId();
    uiMgr.CloseAllFrames();
    Str saved = User().GetRootNode().GetXml();
    // Damages the saved document: the frame's id is replaced by the id of a panel that the test
    // opens later.
    saved.Replace(former.AsView(), L"texts");
    User().LoadFromString(saved);
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    ShowDocker(L"texts");
    // The id must lead to the panel. If the restored frame had kept the damaged id, the search
    // could find that frame instead.
    EXPECT_TRUE(dynamic_cast<WDocker*>(uiMgr.FindFrame(L"texts", nullptr)));
    uiMgr.CloseAllFrames();
    EXPECT_TRUE(uiMgr.GetOpenFrames().empty());
}
