// Tests what a restart of the program restores, with the same UI document as before or with a changed one.

#include "binding/ReadBind.h"
#include "commandbars/BarDataMgr.h"
#include "containers/DockHost.h"
#include "containers/ViewHost.h"
#include "core/IUIItemFactory.h"
#include "frames/Item.h"
#include "frames/tests/main_frame.h"

using RestartTest = MainFrameTest;

// The restart is simulated in one process: the user state is saved and copied as text, the frames
// are closed, both documents are loaded again and a second main frame is created from them.
// Positions taken before the restart must then match those taken after it, once with the floating
// frames visible and once with them hidden.
TEST_F(RestartTest, PanelsAndBarsReturnToTheirPlaces) {
    for (const bool isHidden : {false, true}) {
        SCOPED_TRACE(isHidden ? "floating frames were hidden" : "as usual");
        Start(panelFrame);
        ShowDocker(L"texts", true);
        ShowDocker(L"value", true);
        // Raises the first floating frame, so the stacking order no longer follows the order in
        // which the panels were opened. After the restart the topmost frame must contain `texts`,
        // which shows that the stacking order was restored too, not just the number of frames.
        BringWindowToTop(main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow());
        ShowDocker(L"colors");
        auto* const row =
            dynamic_cast<WDockHost*>(dynamic_cast<WContainer*>(Find(L"row"))->GetCompositeItem());
        // Gives `left` a width of 300 so that the bar after it moves as well. The rectangle of
        // `right` then depends on a size that has to come from the saved state, and a row laid out
        // from the document alone would not pass the comparison at the end.
        row->SetChildSize(L"left", {300, 0}, true);
        Run();
        const CRect place = ScreenRect(Find(L"colors")), bar = ScreenRect(Find(L"right"));
        // Set just before saving, so in the second pass the frames are hidden while their state is
        // written. They must be part of the state all the same: two floating frames are expected
        // after the restart in both passes.
        uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, isHidden);
        main->SaveUserState();
        uiMgr.CloseAllFrames();
        // The state is kept as text and parsed again below, as a new process would do with its
        // file. Nothing in the old node tree can then help the second start.
        const Str saved = User().GetRootNode().GetXml();
        // The root element `uiConfig` has to be put around the text here, because the frame is
        // looked up below as `/uiConfig/frame`.
        Application().LoadFromString(Str(L"<uiConfig>") + Str::Format(mainFrameDocument, panelFrame) +
                                     L"</uiConfig>");
        User().LoadFromString(saved);
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        Run();
        EXPECT_EQ(main->GetFloatingFrames().size(), 2u);
        EXPECT_TRUE(main->GetTopmostFloatingFrame(~0u)->FindElement(L"texts", false, false));
        // The rectangles are in screen coordinates, and the docked parts depend on the size of the
        // window. The main window must therefore have a fixed position and size, here 800 by 500
        // at (100, 100), before anything is compared.
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 800, 500,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
        EXPECT_TRUE(IsOpen(L"colors"));
        EXPECT_EQ(ScreenRect(Find(L"colors")), place);
        EXPECT_EQ(ScreenRect(Find(L"right")), bar);
        uiMgr.CloseAllFrames();
    }
}

// Covers items that are not inside a bar, at five kinds of places: before and after a bar in a
// named container, directly in the layout, in a container without a guid, and on a page made from
// a view template. Their places must be the same at the second start, although the saved state
// contains no items.
TEST_F(RestartTest, ItemsBetweenTheBarsReturnToTheirPlaces) {
    Load(
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="tool" type="button" userCaption="Tool"/><itemData guid="other" type="button" userCaption="Other"/>
          <itemData guid="loose" type="button" userCaption="Loose"/><itemData guid="unnamed" type="button" userCaption="Unnamed"/>
          <itemData guid="paged" type="button" userCaption="Paged"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar/></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout" saveLayout="true"><container guid="plain" dock="top">
          <item guidRef="tool"/><toolbar guidRef="bar"/><item guidRef="other"/></container>
          <item guidRef="loose" dock="top"/><container dock="top"><item guidRef="unnamed"/></container>
          <viewHost guid="pages" category="view+tab" dock="fill"><viewTemplate guid="page" category="tab"><item guidRef="paged" dock="top"/>
          </viewTemplate></viewHost></container></frame>)xml");
    std::vector<CRect> places[2];
    // Neither document is reloaded between the passes. The first pass starts from the document
    // alone, and the second also finds the state that the first one has saved.
    for (const int start : {0, 1}) {
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        Run();
        for (const wchar_t* item : {L"tool", L"other", L"loose", L"unnamed", L"paged"}) {
            places[start].push_back(ItemRect(Find(item)));
            // Without this check the comparison at the end could succeed for items that are empty
            // rectangles at both starts.
            EXPECT_GT(places[start].back().Height(), 10);
        }
        // The page must hold its item once. If the second start added the item from the template
        // to a page that already had it, there would be two children here.
        EXPECT_EQ(AsContainer(Find(L"paged")->GetParent()->GetElement())->GetChildren().size(), 1u);
        main->SaveUserState();
        uiMgr.CloseAllFrames();
    }
    EXPECT_EQ(places[0], places[1]);
    // The named container is saved with its bar but without the items around it. The items thus
    // come from the application's document at each start and have to be put back at the right side
    // of the bar, `tool` before it and `other` after it.
    EXPECT_TRUE(User().GetRootNode().DoesNodeExist(L"states//container[@guid='plain']/toolbar"));
    EXPECT_FALSE(User().GetRootNode().DoesNodeExist(L"states//item"));
}

// The host is visible only while `HideDockers` is true, since `visible` is bound to that property
// without inverting it. The bar in it must follow the property at the first start, and also when
// the host is restored from a saved state.
TEST_F(RestartTest, BindingsOfADockHostWorkAtEachStart) {
    Load(
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="tool" type="button" userCaption="Tool"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="tool"/></toolbar></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout" saveLayout="true">
          <dockHost guid="row" visible="*Bind(DataSource=UIMgr;Path=HideDockers)" orientation="horizontal" categories="toolbar" dock="top">
            <toolbar guidRef="bar" dock="left"/></dockHost></container></frame>)xml");
    for (int start = 0; start < 3; ++start) {
        // The value at creation differs between the starts: the first two create the frame with
        // the host invisible, the third with the host visible. The inner loop then switches the
        // property off and on again, so the third start goes from visible to invisible to visible.
        uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Dockers, start == 2);
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        for (const bool isShown : {false, true}) {
            if (isShown && start == 1) continue;  // the program ends without having shown the host
            uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Dockers, isShown);
            Run();
            // The expected result equals the value just set: with `HideDockers` false the bar must
            // not be found, with true it must. In the second start only false is tried, so its
            // state is saved while the host is invisible, and the third start must still show the
            // bar from that state.
            EXPECT_EQ(main->FindElement(L"bar", true, false) != nullptr, isShown) << start;
        }
        main->SaveUserState();
        uiMgr.CloseAllFrames();
    }
}

// Two bars float in frames of their own, and the saved reference of one is changed to a guid
// without a bar. That entry must neither stop the other bar from being restored nor leave an empty
// frame on the screen.
TEST_F(RestartTest, AFloatingBarReturnsThoughAnotherNoLongerExists) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    uiMgr.ShowToolbar(L"second", {}, manager.GetDataContext(), nullptr);
    Run();
    main->FloatItem(DockItemOf(Find(L"bar")), {300, 300}, {400, 400}, nullptr);
    Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 2u);
    main->SaveUserState();
    uiMgr.CloseAllFrames();

    // The path requires an ancestor `float`, so this is the saved floating bar and not a docked
    // one or its definition.
    const WXmlNode saved = User().GetRootNode().GetNode(L"//float//toolbar[@guidRef='second']");
    // Changes the user's document in place, as a node refers to the tree it was taken from. The
    // main frame created next therefore reads the new guid.
    saved.Attribute(L"@guidRef").SetString(L"gone");
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"frame"), manager.GetDataContext(),
                                 nullptr, false);
    ASSERT_TRUE(main && main->Show());
    // Of the two saved frames only the one with `bar` may be shown.
    EXPECT_EQ(CountShownFloatingFrames(), 1);
}

// The application's document no longer defines `left` and `right`, but the user's document still
// has data for both. Whether `left` stays depends on its one item: an item that the user has added
// keeps the bar, one that came from the application does not.
TEST_F(RestartTest, ABarThatIsNoLongerShippedStaysForTheItemsThatTheUserAdded) {
    Start(L"");
    // Each case deletes bars from the application's document, so an untouched copy is needed to
    // begin the next case.
    const Str shipped = Application().GetRootNode().GetXml();
    // `shipped` is written to the attribute `shippedItems`, a list with a bar sign around each
    // guid. With `|other|` the item `tool` is not listed, so it is the user's and the bar stays.
    // With `|tool|` it came from the application and the bar goes. The last two cases have an
    // empty list, so there the item itself decides: `macro` has a dynamic command, while `gone`
    // has nothing but a length and cannot keep a bar.
    const struct {
        const wchar_t *item, *shipped;
        bool stays;
    } cases[] = {{L"tool", L"|other|", true},
                 {L"tool", L"|tool|", false},
                 {L"tool", L"|+tool|", true},  // added by the user before the application added it
                 {L"macro", L"", true},
                 {L"gone", L"", false}};
    for (const auto& [item, shippedItems, stays] : cases) {
        uiMgr.CloseAllFrames();
        // The bar data lives in the manager and not in the frames, so closing the frames is not
        // enough. It is deleted here so that bars of the previous case do not affect this one.
        manager.GetBarDataMgr()->DeleteAll();
        Application().LoadFromString(shipped);
        Application().GetRootNode().DeleteNodes(L"commandBars/*[@guid='left' or @guid='right']");
        // `left` has no mark of its origin and is judged by its item. `right` is marked with
        // `userCreated` and must stay in each case, even though it has no items.
        User().LoadFromString(
            Str::Format(L"<uiConfig><items><itemData guid='gone' length='90'/><itemData guid='macro' "
                        L"dynamicCommand='Blur' dynamicCategory='Macros'/></items><commandBars>"
                        L"<commandBarData guid='left'><toolbar shippedItems='%s'><item guidRef='%s'/>"
                        L"</toolbar></commandBarData><commandBarData guid='right' type='toolbar' "
                        L"userCreated='true'><toolbar/></commandBarData></commandBars></uiConfig>",
                        shippedItems, item));
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        EXPECT_EQ(IsOpen(L"left"), stays) << item;
        EXPECT_TRUE(IsOpen(L"right")) << "an empty bar that the user has created";
    }
}

// The state saved with the older document is combined with one in which a panel is gone, a bar is
// new, and new hosts refer to bars and panels that existed before. What the user has closed or
// placed must win over the new document, and what is new must appear.
TEST_F(RestartTest, ANewerDocumentAddsAndRemovesBarsAndPanels) {
    Start(panelFrame);
    ShowDocker(L"colors", true);
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u);
    // With both bars closed, the row they belong to has nothing to show. The new bar `third` is
    // put into this row below and must become visible there nevertheless.
    for (const wchar_t* bar : {L"left", L"right"}) Close(bar);
    main->SaveUserState();
    uiMgr.CloseAllFrames();
    // With this attribute at 1, the entry of `colors` is dropped when the state is saved again
    // after the restart, as the last check of this test shows. An entry is otherwise kept when its
    // panel is missing for one start, see
    // PanelsAndBarsThatWereMissingForOneStartReturnToTheirPlaces.
    User()
        .GetRootNode()
        .GetNode(L"states//dockerData[@guidRef='colors']")
        .Attribute(L"@absentSince")
        .SetInt(1);

    const WXmlNode root = Application().GetRootNode();
    root.DeleteNodes(L"dockers/dockerData[@guid='colors']");
    WXmlDoc parts;
    parts.LoadFromString(
        L"<new><dockHost guid='new-row' orientation='horizontal' categories='toolbar' dock='top'>"
        L"<toolbar guidRef='right'/><toolbar guidRef='second'/></dockHost>"
        L"<viewHost guid='new-host' category='view+docker' dock='right'><dockerData "
        L"guidRef='texts'/></viewHost>"
        L"<toolbar guidRef='third' dock='top'/></new>");
    // The new bar is a deep copy of `second`, so it has content and can be measured. The copy is
    // appended at the end, which is why `last()` finds it in the next line. Until it is renamed
    // there, two bars have the same guid.
    root.GetNode(L"commandBars").Graft(root.GetNode(L"commandBars/*[@guid='second']").Clone(true));
    root.GetNode(L"commandBars/*[last()]").Attribute(L"@guid").SetString(L"third");
    const WXmlNode panels = root.GetNode(L"frame//dockHost[@guid='panels']");
    // Puts the new row beside `panels`, in the same parent. The view host goes into `panels`
    // itself, and the third part goes into the existing row of the closed bars.
    panels.GetParent().Graft(parts.GetRootNode().GetNode(L"dockHost"), panels);
    panels.Graft(parts.GetRootNode().GetNode(L"viewHost"));
    root.GetNode(L"frame//dockHost[@guid='row']").Graft(parts.GetRootNode().GetNode(L"toolbar"));
    main = uiMgr.CreateMainFrame(root.GetNode(L"frame"), manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    ASSERT_GT(ScreenRect(Find(L"second")).Height(), 10);
    // `third` belongs to the existing row and `second` to the new row, which must lie below it.
    // The height of `second` is checked first, because a bar without a size would make this
    // comparison meaningless.
    EXPECT_GE(ScreenRect(Find(L"second")).top, ScreenRect(Find(L"third")).bottom);
    EXPECT_EQ(AsContainer(Find(L"new-row"))->GetChildren().size(), 1u)
        << "the user has already placed the other bar";
    EXPECT_TRUE(IsOpen(L"third")) << "a new bar in a row of closed ones";
    EXPECT_FALSE(IsOpen(L"left"));
    EXPECT_TRUE(IsOpen(L"texts"));
    // `colors` was the only panel in its floating frame. Its definition has been deleted, so the
    // saved frame has no content left.
    EXPECT_EQ(CountShownFloatingFrames(), 0) << "an empty frame is shown";
    main->SaveUserState();
    EXPECT_FALSE(User().GetRootNode().DoesNodeExist(L"states//*[@guidRef='colors']"));
}

// Returns the usual document with a vertical column of two view hosts, `first` with `colors` and
// `second` with `value`, placed before the host of the documents. The replacement ends with the
// text that was searched for, so the element found there continues unchanged after the column.
static Str MakeLayoutWithColumn() {
    Str text = Str::Format(mainFrameDocument, panelFrame);
    text.Replace(
        L"<dockHost guid=\"documents\"",
        LR"xml(<dockHost guid="column" orientation="vertical" dock="right" categories="host+view+docker">
          <viewHost guid="first" category="view+docker" dock="top"><dockerData guidRef="colors"/></viewHost>
          <viewHost guid="second" category="view+docker" dock="fill"><dockerData guidRef="value"/></viewHost></dockHost>
        <dockHost guid="documents")xml");
    return text;
}

// Collapsing applies to a column as a whole: toggling `first` also collapses `second`. A panel
// that a newer document adds to such a column must take over this state, as it has none of its own
// in the saved data.
TEST_F(RestartTest, APanelThatIsAddedToACollapsedColumnIsCollapsed) {
    StartWithDocument(MakeLayoutWithColumn().c_str());
    // The guid must be that of a view host, as the dock item is cast to that class.
    const auto isCollapsed = [&](const wchar_t* guid) {
        return dynamic_cast<WViewHost*>(DockItemOf(Find(guid)))->IsCollapsed();
    };
    dynamic_cast<WViewHost*>(DockItemOf(Find(L"first")))->ToggleCollapsed();
    Run();
    ASSERT_TRUE(isCollapsed(L"first") && isCollapsed(L"second"));
    main->SaveUserState();
    uiMgr.CloseAllFrames();

    WXmlDoc added;
    added.LoadFromString(
        L"<viewHost guid='third' category='view+docker' dock='top'><dockerData guidRef='texts'/></viewHost>");
    const WXmlNode frame = Application().GetRootNode().GetNode(L"/uiConfig/frame");
    frame.GetNode(L".//dockHost[@guid='column']").Graft(added.GetRootNode());
    // The host around the column gets another guid, so the saved host cannot be found in the new
    // document by its guid. The collapsed state of the column inside must survive this too.
    frame.GetNode(L".//dockHost[@guid='panels']").Attribute(L"@guid").SetString(L"renamed");
    main = uiMgr.CreateMainFrame(frame, manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    for (const wchar_t* const guid : {L"first", L"second", L"third"}) EXPECT_TRUE(isCollapsed(guid)) << guid;
    // The property of the UI manager must agree with the hosts after the restart. It is read
    // through the same kind of binding that a document would use.
    EXPECT_EQ(Framework::ReadBoundValue<int>(manager.GetDataContext(),
                                             L"*Bind(DataSource=UIMgr;Path=CollapseDockers)"),
              1);
}

// In the document, `below` follows a host that disappears when the user rearranges the panels. At
// the next start the item must still be placed under the panels, although its neighbour in the
// document has no counterpart in the saved layout.
TEST_F(RestartTest, ItemsStayBelowPanelsThatTheUserHasDockedBesideEachOther) {
    Load(
        LR"xml(<items><itemData guid="tool" type="button"/><itemData guid="below" type="button"/></items>
      <dockers><dockerData guid="colors"><item guidRef="tool"/></dockerData><dockerData guid="texts"><item guidRef="tool"/></dockerData></dockers>
      <frame><container guid="Framework_MainFrame-layout" saveLayout="true">
        <dockHost guid="column" orientation="vertical" categories="host+view+docker" dock="top">
          <viewHost guid="first" category="view+docker"><dockerData guidRef="colors"/></viewHost>
          <viewHost guid="second" category="view+docker"><dockerData guidRef="texts"/></viewHost></dockHost>
        <item guidRef="below" dock="top"/></container></frame>)xml");
    ShowMainFrame();
    Run();
    // Docks `second` beside the first child instead of below it. The vertical column then has a
    // single child, a host with both panels, and is removed as superfluous.
    ASSERT_TRUE(AsContainer(Find(L"column"))
                    ->GetCompositeItem()
                    ->AsDockHost()
                    ->DockBeside(0, false, DockItemOf(Find(L"second"))));
    // The removal of the column is checked only after several runs, so that work which one run
    // leaves for the next is finished as well.
    for (int i = 0; i < 3; ++i) Run();
    ASSERT_FALSE(Find(L"column")) << "it only contains another host";
    main->SaveUserState();
    uiMgr.CloseAllFrames();
    ShowMainFrame();
    Run();
    EXPECT_GE(ItemRect(Find(L"below")).top, ScreenRect(Find(L"first")).bottom);
}

// The user's layout no longer has the column, because one of its panels floats and the other needs
// no column. The newer document wraps existing hosts in new ones and adds a panel to `first`. The
// new parts must be inserted around what the user has, without restoring the old arrangement.
TEST_F(RestartTest, PanelsAndBarsOfANewerDocumentAreAddedToTheUsersHosts) {
    Str text = MakeLayoutWithColumn();
    // Lets not only single panels float, but also a host with all its panels.
    text.Replace(L"<frame category=\"", L"<frame category=\"host+view+docker,");
    StartWithDocument(text.c_str());
    // Moves the whole view host out of the column. Only `first` is left there, so the column is
    // dissolved before the state is saved.
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"second")), {}, {300, 300}, nullptr));
    for (int i = 0; i < 3; ++i) Run();
    ASSERT_FALSE(Find(L"column")) << "a single panel needs no column";
    main->SaveUserState();
    uiMgr.CloseAllFrames();

    const WXmlNode frame = Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                   documents = frame.GetNode(L".//dockHost[@guid='documents']");
    WXmlDoc added;
    added.LoadFromString(
        L"<new><dockHost guid='outer' orientation='vertical' categories='host+view+docker,toolbar' "
        L"dock='fill'>"
        L"<toolbar guidRef='palette' dock='top'/>"
        L"<dockHost guid='around' orientation='vertical' categories='host+view+docker,toolbar' "
        L"dock='fill'><container dock='top'><item guidRef='press' dock='left'/></container>"
        L"<toolbar guidRef='growing' dock='top'/></dockHost></dockHost><dockerData "
        L"guidRef='texts'/><dockHost guid='strip' orientation='vertical' categories='host+view+docker' "
        L"dock='fill'><item guidRef='press' dock='top'/></dockHost><dockHost guid='beside' dock='bottom'>"
        L"<item guidRef='press'/></dockHost><container guid='hint' dock='bottom'><item guidRef='press'/>"
        L"</container></new>");
    const WXmlNode panels = documents.GetParent();
    // `outer` takes the place beside `documents`, and the next line moves `documents` into the
    // host `around` inside it. The result is `outer` around `around` around `documents`, with new
    // bars at both levels.
    const WXmlNode outer = panels.Graft(added.GetRootNode().GetNode(L"dockHost"), documents);
    outer.GetNode(L"dockHost").Graft(documents);
    // Grafting moves a node out of its old tree. The same path `dockHost` therefore finds `strip`
    // now that `outer` is gone, and `beside` in the loop below. The order of these calls decides
    // which host goes where.
    const WXmlNode strip = panels.GetParent().Graft(added.GetRootNode().GetNode(L"dockHost"), panels);
    strip.Graft(panels);
    for (const wchar_t* const name : {L"dockHost", L"container"})
        strip.GetParent().Graft(added.GetRootNode().GetNode(name), strip);
    // Adds `texts` to the view host that already has `colors`. The user's layout still contains
    // this host, though no longer in the column, so the panel must join its group there.
    frame.GetNode(L".//viewHost[@guid='first']").Graft(added.GetRootNode().GetNode(L"dockerData"));
    main = uiMgr.CreateMainFrame(frame, manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    EXPECT_TRUE(IsOpen(L"texts"));
    EXPECT_EQ(Find(L"texts")->GetParent(), Find(L"colors")->GetParent()) << "added to its group";
    CRect place;
    GetWindowRect(WindowOf(Find(L"documents")), &place);
    EXPECT_TRUE(IsOpen(L"growing"));
    EXPECT_TRUE(IsOpen(L"palette"));
    // The counts follow from the new document: `around` has the container without a guid, the bar
    // `growing` and `documents`, which makes 3. `strip` has its item and `panels`, which makes 2.
    // A part that was lost or added twice would change them.
    for (const auto& [host, parts] :
         {std::pair(L"around", 3u), {L"strip", 2u}, {L"beside", 1u}, {L"hint", 1u}}) {
        ASSERT_TRUE(Find(host)) << host;
        EXPECT_EQ(AsContainer(Find(host))->GetChildren().size(), parts) << host;
    }
    // `growing` is the last part before `documents` in the innermost new host, so it must touch
    // the upper edge of the documents and start at the same left edge. `palette` belongs to the
    // host further out and must not come between them.
    EXPECT_EQ(ScreenRect(Find(L"growing")).bottom, place.top);
    EXPECT_EQ(ScreenRect(Find(L"growing")).left, place.left);
}

// The frame only refers to the container `shared`, and the change is made in its definition. The
// text of the frame is the same in both documents, so comparing the frame alone would not reveal
// the new parts.
TEST_F(RestartTest, PartsThatANewerDocumentAddsToADefinitionAreShown) {
    // The first placeholder is inside the row of the definition, the second behind it. One new
    // part thus lands in a nested host and the other directly in the shared container.
    constexpr const wchar_t* document =
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="tool" type="button" userCaption="Tool"/></items>
        <commandBars><commandBarData guid="new" type="toolbar"><toolbar><item guidRef="tool"/></toolbar></commandBarData></commandBars>
        <containers><container guid="shared"><dockHost guid="row" dock="top"><item guidRef="tool"/>%s</dockHost>%s</container></containers>
        <frame><container guid="Framework_MainFrame-layout" saveLayout="true"><container guidRef="shared" dock="top"/></container></frame>)xml";
    Load(Str::Format(document, L"", L""));
    ShowMainFrame();
    main->SaveUserState();
    uiMgr.CloseAllFrames();
    // Taken before the newer document is loaded and put back afterwards, so that the old state
    // meets the new definition.
    const Str saved = User().GetRootNode().GetXml();
    Load(Str::Format(document, L"<toolbar guidRef='new'/>",
                     L"<container guid='box' dock='top'><item guidRef='tool'/></container>"));
    User().LoadFromString(saved);
    ShowMainFrame();
    EXPECT_TRUE(IsOpen(L"new"));
    EXPECT_TRUE(Find(L"box"));
}

// Supplies the guid `shared` through a binding. Some layouts below use it as `guidRef`, where the
// attribute holds the text of the binding and the guid is known only once the binding has been
// evaluated.
class BoundContainerTestDS : public DataSource<BoundContainerTestDS> {
public:
    void FillDataSourceMap() { RegisterProperty<&BoundContainerTestDS::GetId>(L"Id"); }
    WCmnUI_Guid GetId() { return Str(L"shared"); }
};
static DataSourceFactory<BoundContainerTestDS> boundContainerTestFactory(L"frame");

// Each item is shown once, at the same place as after a first start.
TEST_F(RestartTest, ANewerDocumentMayWrapPartsOfTheOlderOne) {
    // The first placeholder is the content of `changed`, the second the layout. Some guids are
    // used for several kinds of elements on purpose: `new` is an item, a bar and a container, and
    // `shared` is a container and a panel. Finding the counterpart of a saved element by its guid
    // alone would mix them up.
    constexpr const wchar_t* document =
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="tool" type="button" userCaption="Tool"/><itemData guid="new" type="button" userCaption="New"/></items>
        <commandBars><commandBarData guid="new" type="toolbar"><toolbar><item guidRef="new"/></toolbar></commandBarData></commandBars>
        <containers><container guid="shared"><item guidRef="new"/></container><container guid="changed">%s</container>
          <container guid="outer"><container guidRef="shared"/><container guid="inner"><item guidRef="new"/></container></container>
          <container guid="new"/></containers>
        <dockers><dockerData guid="shared"><item guidRef="new"/></dockerData></dockers>
        <frame><container guid="Framework_MainFrame-layout" saveLayout="true">%s</container></frame>)xml";
    constexpr const wchar_t* named = L"<container guid='named' dock='top'><item guidRef='tool'/></container>";
    constexpr const wchar_t* unnamed = L"<container dock='top'><item guidRef='tool'/></container>";
    constexpr const wchar_t* shared = L"<container guidRef='shared' dock='top'/>";
    constexpr const wchar_t* tabs =
        L"<viewHost guid='tabs' category='view+tab' dock='fill'><viewTemplate guid='page' category='tab'>"
        L"<item guidRef='tool' dock='top'/></viewTemplate></viewHost>";
    // The hosts `outer` and `inner` have the same guids as two of the containers defined above,
    // but are not references to them.
    constexpr const wchar_t* nested =
        L"<dockHost guid='outer' dock='top'><dockHost guid='inner' dock='top'><toolbar guidRef='new'/>"
        L"</dockHost></dockHost><item guidRef='tool' dock='top'/>";
    constexpr const wchar_t *changed = L"<container guidRef='changed' dock='top'/>",
                            *tool = L"<item guidRef='tool' dock='top'/>";
    // `around` is a format for the newer layout, in which `%s` stands for the older one. With
    // `shared` and `<container dock='top'>%s</container>`, the newer layout is the same reference
    // inside one more container. With just `%s` the layout stays the same and at most the
    // definition changes. Without a placeholder, `around` replaces the older layout completely.
    const struct {
        const wchar_t *older, *around, *definition = tool;  // the newer content of `changed`
    } cases[] = {
        {L"<container dock='top' itemFace='textOnly'><container guidRef='changed' dock='top'/></container>",
         L"%s"},
        {L"<container guid='named' dock='top' itemFace='textOnly'><container guidRef='changed' dock='top'/>"
         L"</container>",
         L"%s"},
        {changed, L"%s",
         L"<container guid='column' dock='top'><item guidRef='tool' dock='top'/></container>"},
        {changed, L"%s", L"<item guidRef='tool' dock='top'/><container guidRef='shared' dock='top'/>"},
        {L"<container guidRef='changed' dock='top'/><container guidRef='changed' dock='top'/>", L"%s",
         L"<item guidRef='tool' dock='top'/><container guid='column' dock='top'><item "
         L"guidRef='new'/></container>"},
        {L"<container guid='named' dock='top'><container guid='inner'><item "
         L"guidRef='new'/></container></container>",
         L"<container guidRef='outer' dock='top'/>"},
        {L"<gridContainer guid='grid' dock='top'><container guidRef='shared'/>"
         L"<container guidRef='changed' Grid.Row='1'/></gridContainer>",
         L"%s"},
        {L"<gridContainer guid='grid' dock='top'><container guid='named'><item guidRef='new'/></container>"
         L"</gridContainer>",
         L"<gridContainer guid='grid' dock='top'><container guid='first'><item guidRef='tool'/></container>"
         L"<container guid='named' Grid.Row='1'><item guidRef='new'/></container></gridContainer>"},
        {L"<gridContainer guid='grid' dock='top'><container guid='first' Grid.Column='0'><item "
         L"guidRef='tool'/>"
         L"</container><container guid='named' Grid.Row='1' Grid.Column='0'><item guidRef='new'/></container>"
         L"</gridContainer><gridContainer guid='other' dock='top'/>",
         L"<gridContainer guid='grid' dock='top'><container guid='first' Grid.Column='0'><item "
         L"guidRef='tool'/>"
         L"</container></gridContainer><gridContainer guid='other' dock='top'><container guid='named' "
         L"Grid.Column='0'><item guidRef='new'/></container></gridContainer>"},
        {L"<container guid='named' dock='top' visible='0'><item guidRef='tool'/></container>",
         L"<container guid='named' dock='top' headerStyle='flat'><item guidRef='tool'/></container>"},
        {L"<container guidRef='changed' dock='top'/>"
         L"<container dock='top'><container guidRef='changed' dock='top'/></container>",
         L"%s", L"<toolbar guidRef='new' dock='top'/><item guidRef='tool' dock='top'/>"},
        {L"<container dock='top'><container guidRef='outer' dock='top'/><item guidRef='tool' dock='top'/>"
         L"</container><container guidRef='outer' dock='top'/>",
         L"%s"},
        {named, L"<dockHost guid='row' orientation='vertical' dock='top'><item guidRef='new'/>%s</dockHost>"},
        {named,
         L"<container dock='top'><container guid='named' dock='top'><toolbar guidRef='new' dock='top'/>"
         L"<item guidRef='tool'/></container></container>"},
        {shared, L"<container dock='top'>%s</container>"},
        {shared, L"%s<dockHost guid='row' dock='top'><container guidRef='shared'/></dockHost>"},
        {shared, L"%s<container guidRef='shared' dock='top'/>"},
        {shared, L"<container guidRef='outer' dock='top'/>"},
        {L"<container guidRef='shared' dock='top'/><container guidRef='shared' dock='top'/>",
         L"<container guid='column' dock='top'>%s</container>"},
        {L"<container dock='top'><container guidRef='shared'/></container>",
         L"%s<dockHost guid='row' dock='top'><container guidRef='shared'/></dockHost>"},
        {L"<container guidRef='outer' dock='top'/><container dock='top'><container "
         L"guidRef='shared'/></container>",
         L"%s"},
        {L"<container guidRef='*Bind(DataSource=BoundContainerTestDS;Path=Id)' dock='top'/>", L"%s"},
        {L"<container guid='named' dock='top' itemFace='textOnly'>"
         L"<container guidRef='*Bind(DataSource=BoundContainerTestDS;Path=Id)' dock='top'/></container>",
         L"%s"},
        {L"<gridContainer guidRef='*Bind(DataSource=BoundContainerTestDS;Path=Id)' dock='top'/>", L"%s"},
        {L"<container guidRef='*Bind(DataSource=BoundContainerTestDS;Path=Id)' dock='top'/>"
         L"<item guidRef='tool' dock='top'/>",
         L"%s"},
        {L"<item guidRef='*Bind(DataSource=BoundContainerTestDS;Path=Id)' dock='top'/>"
         L"<container guidRef='changed' dock='top'/>",
         L"<item guidRef='*Bind(DataSource=BoundContainerTestDS;Path=Id)' dock='top'/>"
         L"<item guidRef='new' dock='top'/>"},
        {L"<dockHost guid='panels' dock='fill'><viewHost guid='host' category='view+docker' dock='left'>"
         L"<dockerData guidRef='*Bind(DataSource=BoundContainerTestDS;Path=Id)'/></viewHost></dockHost>",
         L"%s"},
        {L"<container guid='shared' dock='top'><item guidRef='tool'/></container>", L"%s"},
        {tabs, L"<dockHost guid='row' orientation='vertical' dock='fill'><item guidRef='new'/>%s</dockHost>"},
        {unnamed,
         L"<dockHost guid='row' dock='top'><item guidRef='new'/></dockHost>"
         L"<toolbar guidRef='new' dock='top'/>%s"},
        {unnamed, L"<gridContainer guid='grid' dock='top'><item guidRef='new'/></gridContainer>%s"},
        {L"<dockHost guid='documents' categories='host+view+document' dock='fill'/>",
         L"<dockHost guid='outer' dock='fill'><item guidRef='new' dock='top'/>"
         L"<dockHost guid='renamed' categories='host+view+document' dock='fill'/></dockHost>"},
        {nested, L"%s"},
        {L"<dockHost guid='outer' dock='fill'><dockHost guid='row' categories='toolbar,toolbar+palette' "
         L"dock='left'><item guidRef='tool'/></dockHost><item guidRef='new' dock='left'/></dockHost>",
         L"<dockHost guid='outer' dock='fill'><item guidRef='new' dock='left'/></dockHost>"},
        {L"<dockHost guid='row' categories='toolbar' dock='top'><dockHost guid='inner' "
         L"categories='toolbar,toolbar+palette' dock='left'><item guidRef='tool'/></dockHost></dockHost>",
         L"<dockHost guid='inner' categories='toolbar,toolbar+palette' dock='top'><item "
         L"guidRef='tool'/></dockHost>"},
        {L"<dockHost guid='row' dock='top'><item guidRef='tool'/></dockHost>",
         L"<container dock='top'>%s</container>"},
        {L"<dockHost guid='outer' dock='top'><dockHost guid='inner' dock='top'><toolbar guidRef='new'/>"
         L"<item guidRef='tool'/></dockHost></dockHost>",
         L"<dockHost guid='outer' dock='top'><container dock='top'><dockHost guid='inner' dock='top'>"
         L"<toolbar guidRef='new'/><item guidRef='tool'/></dockHost></container></dockHost>"},
        {L"<dockHost guid='middle' dock='fill'><dockHost guid='inner' dock='top'><toolbar guidRef='new'/>"
         L"</dockHost><item guidRef='tool' dock='top'/></dockHost>",
         L"<dockHost guid='outer' dock='fill'><dockHost guid='middle' dock='fill'><dockHost guid='row' "
         L"dock='top'>"
         L"<dockHost guid='inner' dock='top'><toolbar guidRef='new'/></dockHost><viewHost guid='pages' "
         L"category='view+tab' dock='top'><viewTemplate guid='page' category='tab'><item guidRef='new' "
         L"dock='top'/>"
         L"</viewTemplate></viewHost></dockHost><item guidRef='tool' dock='top'/></dockHost></dockHost>"},
    };
    // Performs one complete start and returns the rectangles of the shown items. It leaves the
    // state it has saved in the user's document, from which the caller takes it for the next
    // start.
    const auto start = [&](const Str& layout, const Str& saved, const wchar_t* definition) {
        Load(Str::Format(document, definition, layout));
        User().LoadFromString(saved);
        ShowMainFrame();
        Run();
        std::vector<CRect> places;
        // The rectangles are collected in the order of the walk. Comparing two results therefore
        // also compares the number of items: one that is shown twice makes the vector longer, and
        // a lost one makes it shorter. Returning true continues the walk.
        main->Walk([&](IElement* each) {
            if (dynamic_cast<WItem*>(each)) places.push_back(ItemRect(each));
            return true;
        });
        main->SaveUserState();
        uiMgr.CloseAllFrames();
        // The next call loads another document that defines a bar with the same guid, so the bar
        // data of this one must not remain.
        manager.GetBarDataMgr()->DeleteAll();
        return places;
    };
    for (const auto& [older, around, definition] : cases) {
        const Str newer = Str::Format(around, older);
        SCOPED_TRACE(TmsPlatform::ToUtf8(newer.AsView()));
        // The reference is a start of the newer document with an empty user state. It must contain
        // at least one item, or the comparisons below would prove nothing.
        const std::vector<CRect> first = start(newer, L"<uiConfig/>", definition);
        EXPECT_FALSE(first.empty());
        // Only the state that this start saves is of interest, so its result is ignored. The older
        // document has `tool` as the content of `changed`, whatever the case defines for the newer
        // one.
        start(older, L"<uiConfig/>", tool);
        // The first pass combines the state of the older document with the newer one. The second
        // uses the state saved by the first, so a part that is added again at each start is
        // noticed. The state is passed as text that is made before the call, thus before the
        // documents are replaced.
        for (int i = 0; i < 2; ++i) EXPECT_EQ(start(newer, User().GetRootNode().GetXml(), definition), first);
    }
}

// An add-on or a component of the program may fail to load once.
TEST_F(RestartTest, PanelsAndBarsThatWereMissingForOneStartReturnToTheirPlaces) {
    const Str templates =
        Str(panelFrame) +
        LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)";
    // `second` is taken out of the document in both cases. In a complete start it is registered
    // through the item factory, the way a component would add it at run time. In an incomplete
    // start it stays away, and the panels and the bar `left` are deleted too. The pruned node
    // remains usable, as it is passed on afterwards.
    const auto loadAddOns = [&](bool isComplete) {
        const WXmlNode root = Application().GetRootNode();
        const WXmlNode bar = root.GetNode(L"commandBars/commandBarData[@guid='second']");
        bar.Prune();
        if (!isComplete)
            return void(root.DeleteNodes(L"dockers/dockerData|commandBars/commandBarData[@guid='left']"));
        manager.GetInterface<_ICmnUI_UIItemFactory>()->AddCommandBar(bar);
    };
    Start(templates.c_str());
    loadAddOns(true);
    ShowDocker(L"colors");
    ShowDocker(L"texts", true);
    uiMgr.ShowToolbar(L"second", {}, manager.GetDataContext(), nullptr);
    auto* const row = dynamic_cast<WDockHost*>(dynamic_cast<WContainer*>(Find(L"row"))->GetCompositeItem());
    row->SetChildSize(L"left", {300, 0}, true);
    Run();
    // Covers a docked panel, a floating one, two bars of the document and the bar from the
    // factory. They are compared as one vector, so the order has to stay the same in both calls.
    const auto places = [&] {
        return std::vector{ScreenRect(Find(L"colors")), ScreenRect(Find(L"texts")), ScreenRect(Find(L"left")),
                           ScreenRect(Find(L"right")), ScreenRect(Find(L"second"))};
    };
    const std::vector<CRect> before = places();
    // Saves the state of the current frame first, so each call continues from the start before it.
    // The add-ons must be loaded after the application's document, which would replace them, and
    // before the main frame is created from it.
    const auto startAgain = [&](bool isComplete) {
        main->SaveUserState();
        uiMgr.CloseAllFrames();
        manager.GetBarDataMgr()->DeleteAll();
        const Str saved = User().GetRootNode().GetXml();
        Application().LoadFromString(Str(L"<uiConfig>") + Str::Format(mainFrameDocument, templates) +
                                     L"</uiConfig>");
        loadAddOns(isComplete);
        User().LoadFromString(saved);
        User().GetRootNode().DeleteNodes(L"commandBars");  // as if the user had not changed any bars
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 800, 500,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
        Run();
    };
    startAgain(false);
    // Nothing that is missing may leave a trace on the screen, neither an empty panel nor an empty
    // floating frame, and asking for a missing panel does not show it.
    EXPECT_EQ(CountPanels(), 0);
    EXPECT_EQ(CountShownFloatingFrames(), 0);
    EXPECT_EQ(ShowDocker(L"colors"), L"");
    // The state used here was saved by the incomplete start. It must therefore have kept the
    // entries of the parts that it could not show, including the width of `left`.
    startAgain(true);
    EXPECT_EQ(places(), before);

    // Destroying a panel or bar differs from its absence: the definitions are there at the next
    // start, yet neither may return by itself. The panel can still be opened on request, as the
    // last line checks.
    for (const wchar_t* const guid : {L"colors", L"left"}) uiMgr.DestroyFrame(guid, manager.GetDataContext());
    startAgain(true);
    EXPECT_FALSE(IsOpen(L"colors") || IsOpen(L"left")) << "the program has destroyed them";
    EXPECT_TRUE(IsOpen(L"right"));
    EXPECT_EQ(ShowDocker(L"colors"), L"colors");
}
