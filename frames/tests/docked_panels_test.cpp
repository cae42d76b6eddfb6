// Panels docked beside the documents: opening, closing, collapsing, and the focus.

#include "binding/CreateBind.h"
#include "buttons/PopupDialogOwner.h"
#include "containers/DockHost.h"
#include "containers/ViewHost.h"
#include "containers/ViewHostDS.h"
#include "frames/tests/main_frame.h"
#include "platform/mfc/edit.h"

using DockedPanelsTest = MainFrameTest;

// Opens a panel, closes it and opens it again. The rectangle from the first opening is kept,
// because the second opening must bring the panel back to exactly that place and not just anywhere
// in the frame.
TEST_F(DockedPanelsTest, OpenBesideTheDocumentsAndCloseAgain) {
    Start(panelFrame);
    EXPECT_EQ(ShowDocker(L"colors"), L"colors");
    EXPECT_TRUE(IsOpen(L"colors"));
    const CRect place = ScreenRect(Find(L"colors"));
    EXPECT_GE(place.Width(), 291);
    // PtInRect leaves out the right and bottom edges, so the centre must lie within 100 to 899
    // across and 100 to 599 down.
    EXPECT_TRUE(CRect(100, 100, 900, 600).PtInRect(place.CenterPoint()));

    Close(L"colors");
    EXPECT_FALSE(IsOpen(L"colors"));
    EXPECT_EQ(CountPanels(), 0);
    ShowDocker(L"colors");
    EXPECT_EQ(CountPanels(), 1);
    EXPECT_EQ(ScreenRect(Find(L"colors")), place);

    ShowDocker(L"texts");
    EXPECT_EQ(Find(L"texts")->GetParent(), Find(L"colors")->GetParent()) << "tabs of the same group";
    // An id without a panel gives an empty string, while success returns the id itself.
    EXPECT_EQ(ShowDocker(L"nonsense"), L"");
}

// The lower panel is opened first, while its column is still hidden. When the column appears, the
// order must come from the layout (first above second) and not from the order of opening.
TEST_F(DockedPanelsTest, KeepTheirOrderIfOneOpensWhileTheColumnIsHidden) {
    StartWithDocument(
        LR"xml(<items><itemData guid="tool" type="button" userCaption="Tool"/></items>
        <dockers><dockerData guid="first" caption="First"><item guidRef="tool" dock="top"/></dockerData>
          <dockerData guid="second" caption="Second"><item guidRef="tool" dock="top"/></dockerData></dockers>
        <frame><container guid="Framework_MainFrame-layout">
          <dockHost guid="column" visible="*Bind(DataSource=UIMgr;Path=HideToolbars)" orientation="vertical" categories="host+view+docker" dock="fill">
            <viewHost guid="upper" category="view+docker" dock="top"><dockerData guidRef="first"/></viewHost>
            <viewHost guid="lower" category="view+docker" dock="fill"><dockerData guidRef="second"/></viewHost>
          </dockHost></container></frame>)xml");
    ShowDocker(L"second");
    // The column's visible attribute is bound to HideToolbars, so hiding the toolbars is what
    // makes the column appear.
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Toolbars, true);
    for (int passes = 0; passes < 2; ++passes) Run();
    EXPECT_LT(ScreenRect(Find(L"first")).top, ScreenRect(Find(L"second")).top);
}

// A panel that fails to show must report an empty id, stay closed and leave no floating frame on
// the screen. Both ways of opening are tried, docked and floating.
TEST_F(DockedPanelsTest, APanelThatCannotBeShownDoesNotCountAsOpen) {
    Start(panelFrame);
    for (const bool floats : {false, true}) {
        EXPECT_EQ(ShowDocker(L"tool", floats), L"");
        EXPECT_FALSE(IsOpen(L"tool"));
        Run();
        EXPECT_EQ(CountShownFloatingFrames(), 0);
    }
}

// Drives the popup's list through data bindings, as a list control would: reading gives the
// entries, and writing a set of checked entries opens those panels and closes the others.
TEST_F(DockedPanelsTest, TheListOfPanelsOpensAndClosesThem) {
    Start(panelFrame);
    ShowDocker(L"colors");
    IDataContext* const context = manager.GetDataContext();
    ViewHostDS::Find(context)->ShowAddRemovePopup(L"panel-list", L"", {}, {}, IPopupDialogOwner::BelowAtLeft);
    // Makes a new binding for each read or write, owned by the caller. It is TwoWay because the
    // same text serves both directions.
    const auto bindTo = [&](const wchar_t* list) {
        const Str text = Str::Format(L"*Bind(DataSource=ViewHostDS;Path=%s;BindType=TwoWay)", Str(list));
        return std::unique_ptr<Framework::IDataBind<WXmlNode>>(
            Framework::CreateDataBind<WXmlNode>(context, text.c_str()));
    };
    const auto read = [&](const wchar_t* list) {
        WXmlNode entries;
        bindTo(list)->Read(entries);
        return entries;
    };
    // Flattens the entries to one string, each as indent level, text and a blank. A separator has
    // no text, so at level 0 it becomes "0 ".
    const auto textOf = [](const WXmlNode& entries) {
        Str text;
        for (const WXmlNode& entry : entries.GetNodes(L"*"))
            text +=
                entry.Attribute(L"@indentLevel").GetString() + entry.Attribute(L"@text").GetString() + L" ";
        return text;
    };
    const WXmlNode all = read(L"UIItemsList");
    // Reads as Colors at level 0, a separator, then Texts at level 1. A second separator would add
    // another "0 ".
    EXPECT_EQ(textOf(all), L"0Colors 0 1Texts ") << "one separator, not two";
    EXPECT_EQ(textOf(read(L"CheckedUIItemsList")), L"0Colors ");
    main->GetVisual()->GetWindow()->SetFocus();
    // Reads back which window really got the focus. It stands in for the list, and opening panels
    // must leave the focus there.
    const HWND list = GetFocus();
    // Writes every entry as checked. Colors is open already, so only Texts has to open.
    bindTo(L"CheckedUIItemsList")->Write(all);
    Run();
    EXPECT_TRUE(IsOpen(L"colors") && IsOpen(L"texts"));
    EXPECT_EQ(GetFocus(), list) << "opening a panel takes the focus from the list";
    // Now only the last entry, Texts, is written as checked. Colors is missing from it and must
    // close, while Texts stays open.
    bindTo(L"CheckedUIItemsList")->Write(all.GetNode(L"*[last()]"));
    Run();
    EXPECT_TRUE(!IsOpen(L"colors") && IsOpen(L"texts"));
}

// A listener to NumDockers destroys the panel in the middle of the call that shows or hides it.
// Hide and ShowDocker must survive that, and afterwards the panel must be gone.
TEST_F(DockedPanelsTest, ListenersMayDestroyAPanelThatIsShownOrHidden) {
    Start(panelFrame);
    // The delegate passes the manager as a void pointer, so the lambda needs no capture and casts
    // it back itself.
    const TmsUtils::Delegate<void()> destroy(&uiMgr, [](void* manager) {
        auto& uiManager = *static_cast<WUserInterfaceMgr*>(manager);
        uiManager.DestroyFrame(L"texts", uiManager.GetDataContext());
    });
    for (const bool isHidden : {true, false}) {
        // In the first round the panel must be open before the listener is registered. Otherwise
        // showing it would already destroy it, and Find would give null for the call of Hide. In
        // the second round ShowDocker itself sets off the listener.
        if (isHidden) ShowDocker(L"texts");
        uiMgr.Register(destroy, L"NumDockers");
        if (isHidden)
            Find(L"texts")->Hide();
        else
            ShowDocker(L"texts");
        uiMgr.UnRegister(destroy, L"NumDockers");
        Run();
        EXPECT_FALSE(Find(L"texts"));
    }
    // Destroys a floating panel directly, without the listener. The frame that held it must go
    // too, and the rounds would let leftover frames add up.
    for (int i = 0; i < 3; ++i) {
        ShowDocker(L"texts", true);
        uiMgr.DestroyFrame(L"texts", manager.GetDataContext());
        for (int j = 0; j < 3; ++j) Run();
    }
    EXPECT_TRUE(main->GetFloatingFrames().empty()) << "an empty frame is left";
}

// If a column of panels is closed or collapsed, the other columns keep their width.
TEST_F(DockedPanelsTest, AClosedOrCollapsedColumnLeavesItsWidthToTheDocuments) {
    Str text = Str::Format(mainFrameDocument, panelFrame);
    // Puts a host with two columns, colors and texts, in front of the documents. The replacement
    // ends with the text it replaces, so the documents' own host follows unchanged.
    text.Replace(L"<dockHost guid=\"documents\"",
                 LR"xml(<dockHost guid="columns" orientation="horizontal" dock="right" dockHost.size="(700,0)"
        categories="host+view+docker"><viewHost guid="first" category="view+docker"><dockerData guidRef="colors"/></viewHost>
        <viewHost guid="second" category="view+docker"><dockerData guidRef="texts"/></viewHost></dockHost>
        <dockHost guid="documents")xml");
    // Lets not only single panels float, but also a host with all its panels.
    text.Replace(L"<frame category=\"", L"<frame category=\"host+view+docker,");
    StartWithDocument(text.c_str());
    main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 0, 0, 1200, 700, SWP_NOZORDER | SWP_SHOWWINDOW);
    Run();
    // The width that colors must have after every step below, whatever happens to the other
    // columns.
    const int width = ScreenRect(Find(L"colors")).Width();
    Close(L"texts");
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "closed";
    ShowDocker(L"texts");
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "open again";
    // Measures the window of the documents, which should gain the width that a collapsed column
    // gives up.
    const auto getDrawingWidth = [&] {
        CRect rect;
        GetWindowRect(WindowOf(Find(L"documents")), &rect);
        return rect.Width();
    };
    const int drawing = getDrawingWidth();
    // Saves the user's layout, closes all frames and builds the main frame anew from the same XML.
    // This replaces main, so pointers to hosts or elements from before are stale and must be
    // looked up again. The window gets the same 1200 by 700 as before, or the widths could not be
    // compared.
    const auto startAgain = [&] {
        main->SaveUserState();
        uiMgr.CloseAllFrames();
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 0, 0, 1200, 700, SWP_NOZORDER);
        Run();
    };
    for (const bool startsAgain : {false, true}) {
        // Looks up the host on each call, because startAgain may have replaced it since the last
        // one.
        const auto toggle = [&] {
            dynamic_cast<WViewHost*>(DockItemOf(Find(L"second")))->ToggleCollapsed();
            Run();
            EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "start " << startsAgain;
        };
        toggle();
        EXPECT_GT(getDrawingWidth(), drawing);
        // The column is collapsed at this point, and the saved state must keep it so. If it came
        // back expanded, the next toggle would collapse it, and the documents would be wider than
        // drawing.
        if (startsAgain) startAgain();
        toggle();
        EXPECT_EQ(getDrawingWidth(), drawing);
    }
    // Collapses second, then first, so that no column is left expanded, and then expands them in
    // the same order.
    for (const wchar_t* const host : {L"second", L"first", L"second", L"first"}) {
        dynamic_cast<WViewHost*>(DockItemOf(Find(host)))->ToggleCollapsed();
        Run();
    }
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "both were collapsed";
    // Closes one column, the other, or both, each with and without a new start in between.
    // Reopening must restore both the columns and the documents to their first widths.
    for (const std::vector<const wchar_t*>& panels :
         {std::vector{L"texts"}, std::vector{L"colors"}, std::vector{L"texts", L"colors"}})
        for (const bool startsAgain : {false, true}) {
            for (const wchar_t* const panel : panels) Close(panel);
            if (startsAgain) startAgain();
            for (const wchar_t* const panel : panels) ShowDocker(panel);
            EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << panels[0] << " start " << startsAgain;
            EXPECT_EQ(getDrawingWidth(), drawing) << panels[0] << " start " << startsAgain;
        }
    // The panel floats first, so that it has a host of its own, which is then docked among the
    // columns as a third one.
    ShowDocker(L"value", true);
    dynamic_cast<WDockHost*>(AsContainer(Find(L"columns"))->GetCompositeItem())
        ->DockItem(1, L"right", DockItemOf(Find(L"value")), 0);
    Run();
    Close(L"value");
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "a third column was added and closed";
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"second")), {}, {300, 300}, nullptr));
    Run();
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "dragged out";
}

TEST_F(DockedPanelsTest, ALongerValueWidensNeitherPanelNorFrame) {
    // Loads the configuration without showing the frame, so that the XML can still be changed
    // before ShowMainFrame uses it.
    Load(Str::Format(mainFrameDocument, panelFrame));
    // Grafts the new container as the first child of the frame's container and docks it at the
    // bottom, so that an item in the main frame itself is tested along with the panel.
    const WXmlNode content = Application().GetRootNode().GetNode(L"/uiConfig/frame/container"),
                   statusBar = content.Graft(Application().CreateNode(L"container"), 0);
    statusBar.Attribute(L"@dock").SetString(L"bottom");
    statusBar.CreateChild(L"item").Attribute(L"@guidRef").SetString(L"value-text");
    ShowMainFrame();
    ShowDocker(L"value");
    const auto getWidths = [&] {
        CRect frame;
        main->GetVisual()->GetWindow()->GetWindowRect(&frame);
        return std::pair(frame.Width(), ScreenRect(Find(L"value")).Width());
    };
    const auto widths = getWidths();
    Str value = L"A value that is by far longer than anybody who made this panel has ever thought of";
    // Each pass doubles the text, so four passes make 16 copies: 82 characters become 1312.
    for (int i = 0; i < 4; ++i) value += value;
    ValueTestDS::SetText(value);
    Run();
    EXPECT_EQ(getWidths(), widths);
    // The text is set through a static method, so the long value might otherwise remain for later
    // tests.
    ValueTestDS::SetText(L"5");
}

// The first click collapses the panel, which may move its close button under the pointer. The second click
// must not close the panel.
TEST_F(DockedPanelsTest, ADoubleClickOnTheArrowOnlyCollapses) {
    Start((Str(panelFrame) + LR"(<viewHost category="view+docker" tabString="1" titleBar="1"/>)").c_str());
    ShowDocker(L"colors");
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    auto* const panels = dynamic_cast<WContainer*>(Find(L"panels"))->GetCompositeItem()->AsDockHost();
    ASSERT_TRUE(host && panels->DockItem(0, L"left", host, 0));
    Run();
    CRect place;
    host->GetWindowRect(&place);
    int arrows = 0;
    // The position of the arrow isn't known, so the test clicks along the title from the left in
    // steps of 6 pixels until a click collapses the host.
    for (CPoint point(place.left + 3, place.top + 10); point.x < place.right; point.x += 6) {
        // A click may also hit the close button, so the window is checked before each click. The
        // comma operator clicks first and then asks whether the host is collapsed.
        const bool isArrow = host->GetSafeHwnd() && (Click(point), host->IsCollapsed());
        if (!isArrow) continue;
        // The second half of the double click, at the same point although the layout has just
        // changed.
        Click(point);
        ++arrows;
        break;
    }
    // Makes sure that the arrow was found. Without it, no double click took place and the next
    // check would prove little.
    EXPECT_EQ(arrows, 1);
    EXPECT_TRUE(Find(L"colors"));
}

// Below the documents a panel collapses in height, at their side in width. Moving it must end the
// collapsed state and give it a width of at least its former height.
TEST_F(DockedPanelsTest, ACollapsedPanelExpandsWhenItMovesFromBelowTheDocumentsToTheirSide) {
    Start(panelFrame);
    ShowDocker(L"colors");
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    auto* const panels = dynamic_cast<WContainer*>(Find(L"panels"))->GetCompositeItem()->AsDockHost();
    ASSERT_TRUE(host && panels->DockAtEdge(false, host));
    Run();
    const int height = ScreenRect(Find(L"colors")).Height();
    EXPECT_GT(height, 50);
    host->ToggleCollapsed();
    Run();
    // Without this, the check after the move would also pass for a panel that had never collapsed.
    ASSERT_TRUE(host->IsCollapsed());
    ASSERT_TRUE(panels->DockItem(0, L"left", host, 0));
    Run();
    EXPECT_FALSE(host->IsCollapsed());
    EXPECT_GE(ScreenRect(Find(L"colors")).Width(), height);
}

TEST_F(DockedPanelsTest, AFieldInACollapsedPanelGetsTheFocusAtOnce) {
    Start(panelFrame);
    ShowDocker(L"form");
    dynamic_cast<WViewHost*>(DockItemOf(Find(L"form")->GetParent()->GetElement()))->ToggleCollapsed();
    Run();
    // No Run comes between activating the view and focusing its field, so the field must accept
    // the focus immediately, although its panel was collapsed a moment ago.
    uiMgr.ActivateView(L"form", nullptr);
    EXPECT_TRUE(uiMgr.FocusItem(L"field", L"form"));
    Run();
    // FromHandlePermanent returns only objects that MFC already has for a window, not temporary
    // wrappers, so the cast proves that the focus is in a real CEdit.
    EXPECT_TRUE(dynamic_cast<CEdit*>(CWnd::FromHandlePermanent(GetFocus())));
}

// Tabs and titles are at the edge of a panel, where a dragged panel can be docked. A click must not dock
// anything, even if the pointer moves.
TEST_F(DockedPanelsTest, ADragThatEndsNearItsStartIsAClick) {
    Start((Str(panelFrame) + LR"(<viewHost category="view+docker" tabString="1" titleBar="1"/>)").c_str());
    ShowDocker(L"colors");
    ShowDocker(L"texts");
    auto* const group = Find(L"colors")->GetParent();
    ASSERT_EQ(Find(L"texts")->GetParent(), group);
    const CRect place = ScreenRect(group->GetElement()), page = ScreenRect(Find(L"texts"));
    // The tabs are in a strip to the right of the page and the title is above it. The second tab
    // is reached 70 pixels below the first.
    const CPoint tab(page.right + 10, page.top + 20), title(page.left + 40, page.top - 10);
    const struct {
        CPoint point;
        const wchar_t* active;
        int away = 0;  // how far the pointer moves before it returns
    } clicks[] = {{tab, L"colors"},
                  {title, L"colors"},
                  {tab + CSize(0, 70), L"texts"},
                  {tab, L"colors"},
                  {tab, L"colors", -400}};
    // Texts was opened last and is active at first. The clicks then activate colors, leave it
    // active on the title, switch to texts and back, and at last drag the tab far away and return.
    for (const auto& [point, active, away] : clicks) {
        display.MovePointer(point);
        display.PressButton();
        Run();
        // With away at -400 the pointer goes to -400, -200 and then 5 pixels from its start; with
        // 0 it goes to 0, 0 and 5. The button is thus released 5 pixels away in each case, which
        // must still count as a click.
        for (const int way : {away, away / 2, 5}) display.MovePointer(point + CSize(way, 0)), Run();
        display.ReleaseButton();
        Run();
        // Stops at the first floating frame, as the points of the later clicks are only right
        // while the group stays in place.
        ASSERT_TRUE(main->GetFloatingFrames().empty());
        EXPECT_EQ(Find(L"texts")->GetParent(), group);
        EXPECT_EQ(ScreenRect(group->GetElement()), place);
        EXPECT_EQ(dynamic_cast<WViewHost*>(DockItemOf(group->GetElement()))->GetActiveId(), active);
    }
}

TEST_F(DockedPanelsTest, ClosingAPanelWithoutFocusKeepsTheFocus) {
    Start(panelFrame);
    ShowDocker(L"colors");
    ShowDocker(L"texts");
    ShowDrawing();
    Run();
    const HWND document = GetFocus();
    ASSERT_TRUE(document);
    Close(L"texts");
    EXPECT_EQ(GetFocus(), document);

    // Now the panel has the focus when it closes. The focus must then go to the panel that remains
    // in the group, not to the document.
    ShowDocker(L"texts");
    EXPECT_NE(GetFocus(), document);
    Close(L"texts");
    // IsChild accepts any window below the container, so it doesn't matter which control inside
    // got the focus.
    EXPECT_TRUE(
        IsChild(DockItemOf(Find(L"colors"))->AsUIItem()->GetParentContainerWnd()->m_hWnd, GetFocus()));
}

TEST_F(DockedPanelsTest, CollapsingAPanelReturnsTheFocusToTheDocument) {
    Start(panelFrame);
    ShowDrawing();
    Run();
    const HWND document = GetFocus();
    ASSERT_TRUE(document);
    ShowDocker(L"colors");
    EXPECT_NE(GetFocus(), document);
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    ASSERT_TRUE(host);
    // Expanding the panel again must not pull the focus back into it either.
    for (int i = 0; i < 2; ++i) {  // collapses the panel, then expands it
        host->ToggleCollapsed();
        Run();
        EXPECT_EQ(GetFocus(), document);
    }
}

TEST_F(DockedPanelsTest, PanelsDoNotTakeTheFocusAtTheFirstStart) {
    StartWithDocument(
        LR"xml(<items><itemData guid="field" type="editBox" length="80"/></items>
        <dockers><dockerData guid="form" caption="Form"><item guidRef="field" dock="top"/></dockerData></dockers>
        <frame><container guid="Framework_MainFrame-layout">
          <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
            <viewHost guid="host" category="view+docker" tabString="1" dock="fill"><dockerData guidRef="form"/></viewHost>
          </dockHost></container></frame>)xml");
    EXPECT_TRUE(IsOpen(L"form"));
    EXPECT_EQ(uiMgr.GetActiveHostId(L"view+docker"), L"") << "its tabs would look focused";
}

// The panel's default button is on one of its pages. Return in a field must press it, also after the panel
// was reopened.
TEST_F(DockedPanelsTest, AReopenedPanelHasItsPagesAndDefaultButton) {
    Start(panelFrame);
    // The button toggles whether the dockers are hidden, so Return must give true in the first
    // round and false in the second. If Return did nothing after reopening, the value would still
    // be true.
    for (const bool isPressed : {true, false}) {
        ShowDocker(L"form");
        // A page that was not laid out again would leave its button without height.
        EXPECT_GT(ItemRect(Find(L"press")).Height(), 10);
        Click(ItemRect(Find(L"field")).CenterPoint());
        display.Key(VK_RETURN);
        Run();
        EXPECT_EQ(uiMgr.IsHidden(IUserInterfaceMgr::HideKind_Dockers), isPressed);
        Close(L"form");
    }
}

// While the focus is outside of the panel, Alt with the label's letter may be meant for the menu bar.
TEST_F(DockedPanelsTest, TheAccessKeyOfALabelOnlyWorksInItsPanel) {
    StartWithDocument(
        LR"xml(<items><itemData guid="outside" type="editBox" length="80"/><itemData guid="first" type="editBox" length="80"/>
          <itemData guid="second" type="editBox" length="80" leftLabelText="&amp;Order:"/></items>
        <dockers><dockerData guid="form" caption="Form"><item guidRef="first" dock="top"/><item guidRef="second" dock="top"/></dockerData></dockers>
        <frame><container guid="Framework_MainFrame-layout"><item guidRef="outside" dock="top"/>
          <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
            <viewHost guid="host" category="view+docker" tabString="1" dock="fill"><dockerData guidRef="form"/></viewHost>
          </dockHost></container></frame>)xml");
    // Returns the window that really has the focus afterwards, so that the callers can compare
    // windows instead of elements.
    const auto focus = [this](IElement* in, const wchar_t* field) {
        in->FindElement(field, false, false)->Focus();
        Run();
        return GetFocus();
    };
    const auto pressAltO = [this] {
        display.PressKey(VK_MENU);
        display.Key('O');
        display.ReleaseKey(VK_MENU);
        Run();
        return GetFocus();
    };
    // The order matters: outside is focused last, so the first Alt+O is pressed while the focus is
    // outside of the panel.
    const HWND second = focus(Find(L"form"), L"second"), outside = focus(main, L"outside");
    EXPECT_EQ(pressAltO(), outside);
    // Moves the focus into the panel but to the other field, so that the next check passes only if
    // the access key moves it to second.
    EXPECT_NE(focus(Find(L"form"), L"first"), second);
    EXPECT_EQ(pressAltO(), second);
}

TEST_F(DockedPanelsTest, SpacePressesTheButtonsOfAPanel) {
    Start(documentFrame);
    ShowDrawing();
    ShowDocker(L"form");
    Find(L"press")->Focus();
    Run();
    const HWND button = GetFocus();
    display.PressKey(VK_SPACE);
    Run();
    // Asked while Space is still down, as a button is only drawn pushed until the key is released.
    EXPECT_TRUE(SendMessageW(button, BM_GETSTATE, 0, 0) & BST_PUSHED);
    display.ReleaseKey(VK_SPACE);
    Run();
    EXPECT_EQ(GetFocus(), button) << "the focus has moved to the document";
    EXPECT_FALSE(SendMessageW(button, BM_GETSTATE, 0, 0) & BST_PUSHED);
}
