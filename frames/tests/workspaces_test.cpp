// What a change of workspace keeps.

#include "containers/ViewContainer.h"
#include "frames/KeptContent.h"
#include "frames/tests/main_frame.h"
#include "platform/kernel/text.h"
#include "uiconfig/WorkspaceComparison.h"

// They have no layout of their own yet.
TEST_F(DockersTest, NewWorkspacesAreArrangedAsShipped) {
    Start(floatingFrame);
    const Str view =
        uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    const auto place = [&] { return ScreenRect(Find(view.c_str())->GetParent()->GetElement()); };
    const CRect shipped = place();
    EXPECT_FALSE(shipped.IsRectEmpty());
    for (int i = 0; i < 3; ++i) {
        ReloadLayout();
        for (int passes = 0; passes < 3; ++passes) Run();
        EXPECT_EQ(place(), shipped) << i;
    }
}

TEST_F(DockersTest, DocumentsStayOpenWithAnotherWorkspace) {
    for (const bool hasPlace : {true, false}) {
        SCOPED_TRACE(hasPlace);
        Start(floatingFrame);
        const Str view =
            uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
        ShowDocker(L"texts", true);
        main->SaveUserState();
        if (!hasPlace) main->GetNode().GetNode(L".//dockHost[@guid='documents']").Prune();
        ReloadLayout();
        Run();
        EXPECT_TRUE(IsOpen(view.c_str()));
        EXPECT_TRUE(IsOpen(L"texts"));
        EXPECT_TRUE(IsChild(main->GetNativeHandle().GetWindow(), GetFocus())) << "a panel has the keyboard";
        uiMgr.CloseAllFrames();
    }
}

// What is in them goes on as it was. Whatever the next workspace has in another way is made anew.
TEST_F(DockersTest, PanelsAndBarsThatTwoWorkspacesShareStay) {
    constexpr const wchar_t* shown[] = {L"bar", L"left", L"colors", L"form"};
    const struct {
        const wchar_t *change, *attribute;  // of the user's document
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
    for (const auto& [change, attribute, stay] : cases) {
        SCOPED_TRACE(TmsPlatform::ToUtf8(change));
        Start(floatingFrame);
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
        const WXmlNode former = User().GetRootNode().Clone(true);
        if (*change) User().GetRootNode().EnsureDescendantExists(change).Attribute(attribute).SetString(L"1");

        const std::vector<CRect> order = WindowsBeside(Find(L"bar"));
        std::vector<TmsUtils::Weak<IElement>> elements;
        std::vector<CRect> places;
        for (const wchar_t* guid : shown) {
            elements.push_back(TmsUtils::GetWeak(Find(guid)));
            places.push_back(ScreenRect(Find(guid)));
        }
        const auto announcing = TmsUtils::GetWeak(Find(L"texts"));
        const WorkspaceComparison comparison(former, User().GetRootNode());
        ReloadLayout(&comparison);
        Run();
        for (size_t i = 0; i < std::size(shown); ++i) {
            EXPECT_EQ(bool(elements[i]), stay[i]) << TmsPlatform::ToUtf8(shown[i]);
            ASSERT_TRUE(Find(shown[i]));
            if (stay[i]) {
                EXPECT_EQ(ScreenRect(Find(shown[i])), places[i]) << TmsPlatform::ToUtf8(shown[i]);
            }
        }
        EXPECT_FALSE(announcing) << "it tells each time that it shows";
        if (!*change) {
            EXPECT_EQ(WindowsBeside(Find(L"bar")), order);
        }
        uiMgr.CloseAllFrames();
    }
}

// Whose place in the next workspace may be hidden.
TEST_F(DockersTest, AKeptPanelLetsGoOfTheHostThatEnds) {
    Start(floatingFrame);
    ShowDocker(L"colors");
    const auto panel = TmsUtils::GetWeak(
        dynamic_cast<WViewContainer*>(dynamic_cast<WContainer*>(Find(L"colors"))->GetCompositeItem()));
    main->Walk([](IElement* element) {
        element->SaveUserState();
        return true;
    });
    const WorkspaceComparison comparison(User().GetRootNode().Clone(true), User().GetRootNode());
    const std::unique_ptr<WKeptContent> kept = main->ReadNextLayout(&comparison);
    main->LeaveLayout(*kept);
    ASSERT_TRUE(panel);
    EXPECT_FALSE(panel.Lock()->GetViewHost());
    main->BuildNextLayout(*kept);
    main->EndLayoutReload();
    Run();
    EXPECT_TRUE(IsOpen(L"colors"));
}

// The second began as a copy of the first.
TEST_F(DockersTest, EachWorkspaceHasItsOwnFloatingPanels) {
    Start(floatingFrame);
    ShowDocker(L"texts", true);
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
    for (const bool isCompared : {false, true})
        for (const auto& [workspace, expected] :
             {std::pair(copied, first), {moved, second}, {copied, first}}) {
            const auto panel = TmsUtils::GetWeak(Find(L"texts"));
            former.LoadFromString(save());
            User().LoadFromString(workspace);
            const WorkspaceComparison comparison(former.GetRootNode(), User().GetRootNode());
            ReloadLayout(isCompared ? &comparison : nullptr);
            Run();
            EXPECT_EQ(place(), expected);
            EXPECT_EQ(bool(panel), isCompared) << "what was typed in it stays";
        }
}

TEST_F(DockersTest, FloatingFramesOfAnOlderWorkspaceStandWhereTheyDid) {
    Start(Str(floatingFrame).Replace(L"=\"view+docker\"", L"=\"host+view+docker,view+docker\"").c_str());
    ShowDocker(L"texts", true);
    manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetFloatingFrames() = {
        {WCmnUI_Guid(main->GetFloatingFrames()[0]->IElement::GetId()), {{300, 200}, {330, 220}}}};
    main->SaveUserState();
    const WXmlNode saved = User().GetRootNode().GetNode(L"states//float/frame");
    saved.Attribute(L"@category").SetString(L"view+docker");
    saved.Attribute(L"@userVisibility").Delete();
    saved.Attribute(L"@onShow").SetString(L"*Bind(DataSource=UIMgr;Path=OnShowHideDocker)");
    ReloadLayout();
    Run();
    EXPECT_FALSE(uiMgr.IsHidden(IUserInterfaceMgr::HideKind_Dockers)) << "a workspace runs nothing by itself";
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_EQ(RectOf(main->GetFloatingFrames()[0]), CRect(300, 200, 630, 420));
}
