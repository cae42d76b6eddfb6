// What changes and what stays when the user switches to another workspace.

#include "containers/ViewContainer.h"
#include "frames/KeptContent.h"
#include "frames/tests/main_frame.h"
#include "platform/kernel/text.h"
#include "uiconfig/WorkspaceComparison.h"

using WorkspacesTest = MainFrameTest;

// A new workspace has no saved layout yet.
TEST_F(WorkspacesTest, NewWorkspacesAreArrangedAsShipped) {
    Start(panelFrame);
    const Str view = ShowDrawing();
    Run();
    // The host around the view is measured, not the view itself. It is looked up on each call,
    // because a reload may replace the elements.
    const auto place = [&] { return ScreenRect(Find(view.c_str())->GetParent()->GetElement()); };
    const CRect shipped = place();
    // Two empty rectangles are equal, so without this check the comparisons below would also
    // succeed for a host that is not laid out at all.
    EXPECT_FALSE(shipped.IsRectEmpty());
    // Each reload is compared with the first layout and not with the one before, so small shifts
    // cannot add up unnoticed.
    for (int i = 0; i < 3; ++i) {
        ReloadLayout();
        for (int passes = 0; passes < 3; ++passes) Run();
        EXPECT_EQ(place(), shipped) << i;
    }
}

// Docking removes the outer host, because it only contains another one. The definition must not change.
TEST_F(WorkspacesTest, HostsThatAreDefinedElsewhereAreStillThereInTheNextWorkspace) {
    // The frame only refers to the shared container by its guid. If removing the outer host also
    // changed the definition under containers, the next layout would be built from the damaged
    // definition and the tool would be missing.
    Load(
        LR"xml(<items><itemData guid="tool" type="button" userCaption="Tool"/></items>
      <containers><container guid="shared"><dockHost guid="outer" categories="host+view+docker" dock="top">
        <dockHost guid="inner" categories="host+view+docker" dock="top"><item guidRef="tool" dock="top"/></dockHost>
      </dockHost></container></containers>
      <frame><container guid="Framework_MainFrame-layout" saveLayout="true"><container guidRef="shared" dock="top"/></container></frame>)xml");
    ShowMainFrame();
    Run();
    const CRect place = ItemRect(Find(L"tool"));
    EXPECT_FALSE(place.IsRectEmpty());
    ReloadLayout();
    Run();
    ASSERT_TRUE(Find(L"tool"));
    EXPECT_EQ(ItemRect(Find(L"tool")), place);
}

TEST_F(WorkspacesTest, DocumentsStayOpenWithAnotherWorkspace) {
    // The first pass keeps the host for documents in the next layout. The second removes it, and
    // the open document must survive even without its usual place.
    for (const bool hasPlace : {true, false}) {
        SCOPED_TRACE(hasPlace);
        Start(panelFrame);
        const Str view = ShowDrawing();
        Run();
        ShowDocker(L"texts", true);
        main->SaveUserState();
        // The host is removed only after the state was saved, so that saving cannot write it back.
        if (!hasPlace) main->GetNode().GetNode(L".//dockHost[@guid='documents']").Prune();
        ReloadLayout();
        Run();
        EXPECT_TRUE(IsOpen(view.c_str()));
        EXPECT_TRUE(IsOpen(L"texts"));
        // The panel floats in a window of its own. A focus on a child of the main window therefore
        // means that the panel did not take it.
        EXPECT_TRUE(IsChild(main->GetNativeHandle().GetWindow(), GetFocus())) << "a panel has the focus";
        uiMgr.CloseAllFrames();
    }
}

TEST_F(WorkspacesTest, DocumentsStayOpenIfTheirHostAlsoAcceptsPanels) {
    // The document is loaded without showing the frame, because the hosts have to be changed
    // before the frame is built from them.
    Load(Str::Format(mainFrameDocument, Str(panelFrame) + documentFrame));
    const WXmlNode documents = Application().GetRootNode().GetNode(L"//dockHost[@guid='documents']");
    documents.Attribute(L"@categories").SetString(L"host+view+document,host+view+docker");
    const WXmlNode beside = documents.CreateChild(L"viewHost");
    for (const auto& [name, value] :
         {std::pair(L"@guid", L"beside"), {L"@category", L"view+docker"}, {L"@dock", L"right"}})
        beside.Attribute(name).SetString(value);
    beside.CreateChild(L"dockerData").Attribute(L"@guidRef").SetString(L"colors");
    // This host disappears while dockers are hidden, which changes the space around the documents.
    // The loop below uses that to reload in a different arrangement from the one that was
    // measured.
    Application()
        .GetRootNode()
        .GetNode(L"//dockHost[@guid='panels']")
        .Attribute(L"@visible")
        .SetString(L"*Xpr(UIMgr.HideDockers == 0)");
    ShowMainFrame();
    main->GetVisual()->GetWindow()->ShowWindow(SW_SHOWMAXIMIZED);
    Str views[2];
    for (Str& view : views) view = ShowDrawing();
    // The view that was opened first is activated, so that a reload which simply activates the
    // latest one is noticed.
    uiMgr.ActivateView(WCmnUI_Guid(views[0]), nullptr);
    Run();
    const CRect place = ScreenRect(Find(views[0].c_str()));
    for (const bool isHiddenMeanwhile : {false, true}) {
        uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Dockers, isHiddenMeanwhile);
        for (int passes = 0; passes < 3; ++passes) Run();
        main->ForAll(&IElement::SaveUserState);
        ReloadLayout();
        // The place was measured with the panels visible, so they are shown again before the
        // comparison, also after the pass that saved and reloaded without them.
        uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Dockers, false);
        for (int passes = 0; passes < 3; ++passes) Run();
        EXPECT_TRUE(IsOpen(views[1].c_str()));
        EXPECT_EQ(ScreenRect(Find(views[0].c_str())), place);
        EXPECT_EQ(main->GetActiveViewId(), views[0]);
    }
    // Now the active view has a frame of its own, and after the reload that frame must be the
    // active one, not the main frame with the other view.
    main->FloatItem(DockItemOf(Find(views[0].c_str())), {200, 200}, {300, 300}, nullptr);
    for (int passes = 0; passes < 3; ++passes) Run();
    ReloadLayout();
    for (int passes = 0; passes < 3; ++passes) Run();
    EXPECT_EQ(uiMgr.FindActiveViewFrame(), Find(views[0].c_str())->GetFrame()) << "another one is active";
}

TEST_F(WorkspacesTest, ContainersThatAreHiddenDuringTheChangeShowTheirContentAfterwards) {
    Load(Str::Format(mainFrameDocument, panelFrame));
    for (const WXmlNode& host : Application().GetRootNode().GetNodes(L"frame/container/dockHost"))
        host.Attribute(L"@visible").SetString(L"*Bind(DataSource=UIMgr;Path=HideDockers)");
    // The hosts are bound to HideDockers without negation, so setting the hidden flag makes them
    // visible. The parameter is named after the effect on the hosts.
    const auto setVisible = [&](bool isVisible) {
        uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Dockers, isVisible);
        for (int passes = 0; passes < 3; ++passes) Run();
    };
    setVisible(true);
    ShowMainFrame();
    main->GetVisual()->GetWindow()->ShowWindow(SW_SHOWMAXIMIZED);
    const Str view = ShowDrawing();
    ShowDocker(L"colors");
    main->ForAll(&IElement::SaveUserState);
    // The state is compared with its own copy, so nothing differs and the content can be kept. The
    // copy is taken after saving, as both sides must have the same saved state.
    const WorkspaceComparison comparison(User().GetRootNode().Clone(true), User().GetRootNode());
    const auto getPlaces = [&] {
        return std::vector{ScreenRect(Find(view.c_str())), ScreenRect(Find(L"colors")),
                           ScreenRect(Find(L"left"))};
    };
    const std::vector<CRect> places = getPlaces();
    setVisible(false);
    ReloadLayout(&comparison);
    setVisible(true);
    EXPECT_EQ(getPlaces(), places);
}

// Panels and bars that are the same in both workspaces are not created again. The exception is a panel with
// `onShow`: it is created again, so that `onShow` fires.
TEST_F(WorkspacesTest, PanelsAndBarsThatAreTheSameInBothWorkspacesStay) {
    // The order matters: the flags in each case below stand for these four elements in the same
    // sequence.
    constexpr const wchar_t* shown[] = {L"bar", L"left", L"colors", L"form"};
    const struct {
        const wchar_t *change, *attribute;  // path of the changed element, and its changed attribute
        std::vector<bool> stay;
    } cases[] = {
        {L"", L"", {true, true, true, true}},
        {L"items/itemData[@guid='field']", L"@length", {true, true, true, false}},
        {L"items/itemData[@guid='tool']", L"@userCaption", {false, false, false, true}},
        {L"commandBars/commandBarData[@guid='left']", L"@noMoving", {true, false, true, true}},
        {L"states/state[@name='any']/container[@guidRef='colors']",
         L"@saveLayout",
         {true, true, false, true}},
    };
    // Each case changes one attribute, and only what depends on it may be created again. A change
    // to the item "field" replaces the form alone, whereas one to "tool" replaces the bar, the
    // left bar and the colors but not the form.
    for (const auto& [change, attribute, stay] : cases) {
        SCOPED_TRACE(TmsPlatform::ToUtf8(change));
        Start(panelFrame);
        Application()
            .GetRootNode()
            .GetNode(L"dockers/dockerData[@guid='texts']")
            .Attribute(L"@onShow")
            .SetString(L"*Bind(DataSource=UIMgr;Path=OnShowHideStatusBar)");
        for (const wchar_t* panel : {L"colors", L"form", L"texts"}) ShowDocker(panel);
        main->Walk([](IElement* element) {
            element->SaveUserState();
            return true;
        });
        // The copy has to be made after the state was saved and before the attribute changes. Any
        // later, and both sides of the comparison would be equal.
        const WXmlNode former = User().GetRootNode().Clone(true);
        // The user's document need not contain the element yet, so it is created on demand. The
        // value is "1" for every attribute, since only the difference matters.
        if (*change) User().GetRootNode().EnsureDescendantExists(change).Attribute(attribute).SetString(L"1");

        const std::vector<CRect> order = GetSiblingRects(Find(L"bar"));
        std::vector<TmsUtils::Weak<IElement>> elements;
        std::vector<CRect> places;
        for (const wchar_t* guid : shown) {
            // A weak reference becomes empty when its element is deleted. This tells a kept
            // element from a new one with the same guid, which Find alone could not do.
            elements.push_back(TmsUtils::GetWeak(Find(guid)));
            places.push_back(ScreenRect(Find(guid)));
        }
        const auto panelWithOnShow = TmsUtils::GetWeak(Find(L"texts"));
        const WorkspaceComparison comparison(former, User().GetRootNode());
        ReloadLayout(&comparison);
        Run();
        for (size_t i = 0; i < std::size(shown); ++i) {
            EXPECT_EQ(bool(elements[i]), stay[i]) << TmsPlatform::ToUtf8(shown[i]);
            ASSERT_TRUE(Find(shown[i]));
            // Only kept elements must have their old place, because the change itself may give a
            // new one another size.
            if (stay[i]) {
                EXPECT_EQ(ScreenRect(Find(shown[i])), places[i]) << TmsPlatform::ToUtf8(shown[i]);
            }
        }
        EXPECT_FALSE(panelWithOnShow) << "onShow must fire each time";
        if (!*change) {
            EXPECT_EQ(GetSiblingRects(Find(L"bar")), order);
        }
        uiMgr.CloseAllFrames();
    }
}

// A kept panel must not refer to its former host, which is deleted with the old layout.
TEST_F(WorkspacesTest, AKeptPanelHasNoHostUntilItIsShownAgain) {
    Start(panelFrame);
    ShowDocker(L"colors");
    // The reload is done here in its separate steps, so that the panel can be examined after the
    // old layout is gone and before the next one exists.
    const auto panel = TmsUtils::GetWeak(
        dynamic_cast<WViewContainer*>(dynamic_cast<WContainer*>(Find(L"colors"))->GetCompositeItem()));
    main->Walk([](IElement* element) {
        element->SaveUserState();
        return true;
    });
    const WorkspaceComparison comparison(User().GetRootNode().Clone(true), User().GetRootNode());
    // The returned object carries the kept panel from one layout to the next, so it must live
    // until BuildNextLayout has used it.
    const std::unique_ptr<WKeptContent> kept = main->ReadNextLayout(&comparison);
    main->DeleteFormerLayout(*kept);
    ASSERT_TRUE(panel);
    EXPECT_FALSE(panel.Lock()->GetViewHost());
    main->BuildNextLayout(*kept);
    main->EndLayoutReload();
    Run();
    EXPECT_TRUE(IsOpen(L"colors"));
}

// The two workspaces differ only in the position and size of the panel.
TEST_F(WorkspacesTest, EachWorkspaceHasItsOwnFloatingPanels) {
    Start(panelFrame);
    ShowDocker(L"texts", true);
    // The frame is looked up on each call, because a reload can replace the window.
    const auto frame = [&] { return main->GetFloatingFrames().at(0)->GetNativeHandle().GetWindow(); };
    const auto place = [&] {
        CRect rect;
        GetWindowRect(frame(), &rect);
        return rect;
    };
    const auto save = [&] {
        main->Walk([](IElement* element) { return element->SaveUserState(), true; });
        return User().GetRootNode().GetXml();
    };
    const CRect first = place();
    const Str copied = save();
    SetWindowPos(frame(), nullptr, 400, 300, first.Width() + 100, first.Height() + 50, SWP_NOZORDER);
    Run();
    const CRect second = place();
    const Str moved = save();
    WXmlDoc former;
    // The frame stands at the second place when the loop starts, so in the first round it moves
    // with each workspace: to the first place, to the second, and back.
    for (const bool isCompared : {false, true})
        for (const auto& [workspace, expected] :
             {std::pair(copied, first), {moved, second}, {copied, first}}) {
            const auto panel = TmsUtils::GetWeak(Find(L"texts"));
            // The current state is parsed into a document of its own, because the next line
            // overwrites the user's document and the comparison needs both.
            former.LoadFromString(save());
            User().LoadFromString(workspace);
            const WorkspaceComparison comparison(former.GetRootNode(), User().GetRootNode());
            ReloadLayout(isCompared ? &comparison : nullptr);
            Run();
            EXPECT_EQ(place(), expected);
            EXPECT_EQ(bool(panel), isCompared)
                << "only a comparison keeps the panel and what was typed in it";
        }
}

TEST_F(WorkspacesTest, FloatingFramesOfAnOlderWorkspaceKeepTheirPositions) {
    // The shipped frames also accept hosts here, while the saved frame below gets the narrower
    // category. The two definitions thus differ as they can with an older workspace.
    Start(Str(panelFrame).Replace(L"=\"view+docker\"", L"=\"host+view+docker,view+docker\"").c_str());
    ShowDocker(L"texts", true);
    // The position is stored for the frame's id as a corner and a size: 300 + 330 and 200 + 220
    // give the right and bottom edges 630 and 420 that the last check expects.
    manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetFloatingFrames() = {
        {WCmnUI_Guid(main->GetFloatingFrames()[0]->IElement::GetId()), {{300, 200}, {330, 220}}}};
    main->SaveUserState();
    const WXmlNode saved = User().GetRootNode().GetNode(L"states//float/frame");
    saved.Attribute(L"@category").SetString(L"view+docker");
    saved.Attribute(L"@userVisibility").Delete();
    // If this binding were called while the workspace loads, the dockers would become hidden,
    // which the check after the reload would notice.
    saved.Attribute(L"@onShow").SetString(L"*Bind(DataSource=UIMgr;Path=OnShowHideDocker)");
    ReloadLayout();
    Run();
    EXPECT_FALSE(uiMgr.IsHidden(IUserInterfaceMgr::HideKind_Dockers))
        << "a saved workspace must not call methods";
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_EQ(RectOf(main->GetFloatingFrames()[0]), CRect(300, 200, 630, 420));
}

// A menu in a floating toolbar can switch to another workspace. The toolbar's frame then closes only after
// the menu's code has run.
TEST_F(WorkspacesTest, AFrameThatClosesAfterTheChangeOfWorkspaceIsRestored) {
    Start(panelFrame);
    ShowDocker(L"texts", true);
    main->SaveUserState();
    {
        // The frame counts as busy until the end of this block, so it can close only after
        // ReloadLayout has returned. The panel must then be open in exactly one frame, neither
        // lost nor doubled.
        const IElement::Busy working(main->GetFloatingFrames()[0]);
        ReloadLayout();
    }
    Run();
    EXPECT_TRUE(IsOpen(L"texts"));
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u);
}
