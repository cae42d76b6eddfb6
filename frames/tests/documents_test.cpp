// Documents in tabs, in tiles and in floating frames.

#include "binding/ActiveViewDataContextDS.h"
#include "binding/BindingTracker.h"
#include "binding/CreateBind.h"
#include "binding/IDataContext.h"
#include "binding/ReadBind.h"
#include "binding/TamsoBinding.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "containers/DocumentTabSwitcher.h"
#include "containers/ViewHost.h"
#include "core/GenericPrefs.h"
#include "frames/SDIFrameDS.h"
#include "frames/tests/main_frame.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "platform/utils/preferences.h"

using DocumentsTest = MainFrameTest;

TEST_F(DocumentsTest, TheFirstOneOpensInAnAreaThatIsHiddenUntilThen) {
    Load(Str::Format(mainFrameDocument, panelFrame));
    Application()
        .GetRootNode()
        .GetNode(L"//dockHost[@guid='panels']")
        .Attribute(L"@visible")
        .SetString(L"*Bind(DataSource=UIMgr;Path=NumDocViews)");
    ShowMainFrame();
    const Str view = ShowDrawing();
    for (int passes = 0; passes < 3; ++passes) Run();
    EXPECT_TRUE(main->FindElement(view, true, false));
    EXPECT_TRUE(IsWindowVisible(WindowOf(Find(view.c_str()))));
}

namespace {

// Exists in each data context of the category "viewTest".
class ViewTestDS : public DataSource<ViewTestDS> {
public:
    void FillDataSourceMap() {
        RegisterStringProperty<&ViewTestDS::GetName>(L"Name");
        RegisterMethod<&ViewTestDS::OnQueryClose>(L"OnQueryClose");
        RegisterMethod<&ViewTestDS::OnShow>(L"OnShow");
    }
    Str GetName() const { return L"A drawing with a name"; }
    void OnQueryClose(bool&) { ask(); }
    void OnShow() { ++timesShown; }
    static inline std::function<void()> ask;
    static inline int timesShown = 0;
};
DataSourceFactory<ViewTestDS> viewTestFactory(L"viewTest");

}  // namespace

TEST_F(DocumentsTest, DocumentsAreTiledAndCombined) {
    Start(panelFrame);
    const Str inUse = ShowDrawing();
    for (int i = 1; i < 5; ++i) ShowDrawing();
    Run();
    const auto counts = [&] {
        Run();
        Run();
        Str text;
        for (auto* host : main->GetViewHosts(L"view+document"))
            if (host->ViewCount()) text += Str::Format(L"%d ", host->ViewCount());
        return text.ToStdString();
    };
    EXPECT_EQ(counts(), L"5 ");
    uiMgr.ActivateView(WCmnUI_Guid(inUse), nullptr);
    const auto isInFront = [&] {
        return std::ranges::any_of(main->GetViewHosts(L"view+document"), [&](auto* host) {
            return dynamic_cast<WViewHost*>(host)->GetActiveId() == inUse;
        });
    };
    uiMgr.OnTileHorizontally();
    EXPECT_EQ(counts(), L"2 2 1 ");
    EXPECT_TRUE(isInFront());
    uiMgr.OnCombineWindows();
    EXPECT_EQ(counts(), L"5 ");
    EXPECT_TRUE(isInFront());
    const size_t states = User().GetRootNode().GetNodes(L"states/state/*").Count();
    uiMgr.OnTileVertically();
    EXPECT_EQ(counts(), L"2 2 1 ");
    uiMgr.OnCombineWindows();
    EXPECT_EQ(counts(), L"5 ");
    EXPECT_EQ(User().GetRootNode().GetNodes(L"states/state/*").Count(), states)
        << "deleted hosts are still saved";

    TmsPref::GenericPrefs preferences;
    CAppPrefManager::GetInstance().OnInitInstance(preferences);
    preferences.Set(L"Framework/TileLimitHorz", 0);
    uiMgr.OnTileHorizontally();
    CAppPrefManager::GetInstance().OnExitInstance();
    EXPECT_EQ(counts(), L"5 ") << "there is always one column";
}

TEST_F(DocumentsTest, AFloatingDocumentStaysActiveWhenDocumentsAreArranged) {
    Start(documentFrame);
    Application()
        .GetRootNode()
        .GetNode(L"views/viewTemplate/item")
        .Attribute(L"@guidRef")
        .SetString(L"field");
    IDataContext* const root = manager.GetDataContext();
    const auto& active = *Framework::FindDataSource<ActiveViewDataContextDS>(root);
    const auto update = [&] {
        for (int passes = 0; passes < 3; ++passes) Run();
    };
    IDataContext* contexts[3];
    Str last;
    for (IDataContext*& context : contexts) {
        context = root->CreateChildDataContext(L"Document", L"view,sdiView");
        last = uiMgr.ShowView(L"drawing", context, L"", 0, nullptr, WFrameWindow::NoHolder());
    }
    main->FloatItem(DockItemOf(Find(last.c_str())), {200, 200}, {300, 300}, nullptr);
    update();
    for (const auto arrange : {&IUserInterfaceMgr::OnTileVertically, &IUserInterfaceMgr::OnCombineWindows}) {
        (uiMgr.*arrange)();
        update();
        EXPECT_EQ(active.GetActiveViewDataContext(), contexts[2]);
    }
    SetFocus(GetWindow(WindowOf(main->FindElement(last, true, true)), GW_CHILD));
    uiMgr.OnDockWindow();
    EXPECT_EQ(GetActiveWindow(), main->GetNativeHandle().GetWindow())
        << "the document would lose the focus when its empty frame closes";
    for (IDataContext* const context : contexts) IDataContext::Destroy(context);
}

TEST_F(DocumentsTest, AFrameThatGetsTheFocusKeepsItsActiveDocument) {
    Start(documentFrame);
    Str views[2];
    for (Str& view : views) view = ShowDrawing();
    main->FloatItem(DockItemOf(Find(views[0].c_str())), {200, 200}, {300, 300}, nullptr);
    WFrameWindow* const frame = main->GetFloatingFrames()[0];
    frame->FindViewHostFor(L"view+document")->AttachView(-1, DockItemOf(Find(views[1].c_str())));
    frame->Tile(L"view+document", true);
    for (const Str& view : views) {
        uiMgr.ActivateView(WCmnUI_Guid(view), nullptr);
        Run();
        SetFocus(frame->GetNativeHandle().GetWindow());  // as after a dialog
        EXPECT_EQ(frame->GetActiveViewId(), view);
    }
}

TEST_F(DocumentsTest, DocumentsCascadeAndDockAgain) {
    Start(documentFrame);
    Str views[3];
    for (Str& view : views) view = ShowDrawing();
    Run();
    uiMgr.OnCascadeWindows();
    Run();
    Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 3u);
    const CRect first = RectOf(main->GetFloatingFrames()[0]), second = RectOf(main->GetFloatingFrames()[1]);
    EXPECT_GT(second.left, first.left);
    EXPECT_EQ(second.left - first.left, second.top - first.top);
    const CPoint overlap(second.left + 5, first.bottom - 10);
    EXPECT_EQ(GetAncestor(WindowFromPoint(overlap), GA_ROOT),
              main->GetFloatingFrames()[1]->GetNativeHandle().GetWindow())
        << "each frame covers the one before";
    for (int i = 0; i < 3; ++i) {
        uiMgr.OnDockWindow();
        for (int j = 0; j < 4; ++j) Run();
        EXPECT_TRUE(uiMgr.FindViewInHost(uiMgr.GetActiveHostId(L"view+document"),
                                         WCmnUI_Guid(main->GetActiveViewId())))
            << "the title names another document than the active one";
    }
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    for (const Str& view : views) EXPECT_TRUE(IsOpen(view.c_str()));
}

TEST_F(DocumentsTest, TheWindowMenuClosesDocuments) {
    Start(panelFrame);
    const auto invoke = [&](const wchar_t* method) {
        BindingTracker tracker;
        Framework::InvokeBindExpression(manager.GetDataContext(),
                                        Str::Format(L"*Bind(DataSource=UIMgr;Path=%s)", method), tracker);
        for (int i = 0; i < 3; ++i) Run();
    };
    const auto expectMenu = [&](bool isEnabled) {
        for (const wchar_t* menuEntry : {L"CanCloseWindow", L"CanCloseAllWindows", L"EnableTileWindows"})
            EXPECT_EQ(
                Framework::ReadBoundValue<int>(manager.GetDataContext(),
                                               Str::Format(L"*Bind(DataSource=UIMgr;Path=%s)", menuEntry)),
                isEnabled)
                << menuEntry;
    };
    expectMenu(false);
    int changes = 0;
    const TmsUtils::Delegate<void()> count(&changes, [](void* number) { ++*static_cast<int*>(number); });
    uiMgr.Register(count, L"EnableTileWindows");
    const Str views[] = {ShowDrawing(), ShowDrawing(), ShowDrawing()};
    EXPECT_GE(changes, 3) << "a visible button is not updated";
    uiMgr.UnRegister(count, L"EnableTileWindows");
    Run();
    expectMenu(true);
    invoke(L"CloseWindow");
    EXPECT_FALSE(IsOpen(views[2].c_str()));
    EXPECT_TRUE(IsOpen(views[1].c_str()));
    invoke(L"CloseWindow");
    EXPECT_FALSE(IsOpen(views[1].c_str())) << "the next document has become active";
    ShowDrawing();
    invoke(L"CloseAllWindows");
    for (const Str& view : views) EXPECT_FALSE(IsOpen(view.c_str()));
    expectMenu(false);
    const Str last = ShowDrawing();
    Run();
    EXPECT_TRUE(IsOpen(last.c_str())) << "a host for documents is left";
}

// The program asks whether a document may close. Meanwhile, an empty host in the same frame is deleted.
TEST_F(DocumentsTest, AnEmptyHostMayBeDeletedWhileItsFrameCloses) {
    Start(panelFrame);
    Application()
        .GetRootNode()
        .GetNode(L"views/viewTemplate[@guid='drawing']")
        .Attribute(L"@queryPreventClose")
        .SetString(L"*Bind(DataSource=ViewTestDS;Path=OnQueryClose;UpdateType=Immediate)");
    IDataContext* const context = manager.GetDataContext()->CreateChildDataContext(L"Document", L"viewTest");
    Str views[2];
    for (Str& view : views)
        view = uiMgr.ShowView(L"drawing", context, L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    uiMgr.OnTileHorizontally();
    Run();
    uiMgr.CloseDialog(WCmnUI_Guid(views[1]), 0, context);
    uiMgr.OnIdleUpdate();
    EXPECT_EQ(main->GetViewHosts(L"view+document").size(), 2u);
    size_t left = 0;
    ViewTestDS::ask = [&] {
        for (int i = 0; i < 3; ++i) Run();
        left = main->GetViewHosts(L"view+document").size();
    };
    EXPECT_TRUE(uiMgr.QueryCloseViewHostsOfFrame(main, true));
    EXPECT_EQ(left, 1u);
    IDataContext::Destroy(context);
}

// The host of a closed document may be deleted a moment later. A document that opens meanwhile must not be
// lost with the host.
TEST_F(DocumentsTest, ADocumentOpenedRightAfterAnotherClosedStaysOpen) {
    Start(panelFrame);
    ShowDrawing();
    const Str last = ShowDrawing();
    Run();
    uiMgr.OnTileHorizontally();
    Run();
    uiMgr.CloseDialog(WCmnUI_Guid(last), 0, manager.GetDataContext());
    uiMgr.OnIdleUpdate();
    const Str next = ShowDrawing();
    Run();
    Run();
    EXPECT_TRUE(IsOpen(next.c_str()));
}

TEST_F(DocumentsTest, ViewsCloseWithTheDataContextOfTheirDocument) {
    Start(panelFrame);
    IDataContext* const document = manager.GetDataContext()->CreateChildDataContext(L"Document", L"view");
    const Str view = uiMgr.ShowView(L"drawing", document, L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    IDataContext::Destroy(document);
    Run();
    EXPECT_FALSE(uiMgr.FindFrame(view, nullptr));
}

TEST_F(DocumentsTest, ButtonsInDocumentsShowWhetherAPanelIsOpen) {
    Start(panelFrame);
    IDataContext* const root = manager.GetDataContext();
    const std::unique_ptr<IDataContext, void (*)(IDataContext*)> document(
        root->CreateChildDataContext(L"Document", L"view"), &IDataContext::Destroy);
    const std::unique_ptr<Framework::IDataBind<int>> check(
        Framework::CreateDataBind<int>(document.get(), L"*Docker('colors')"));
    ITamsoBinding<int> button;
    button.EstablishBind(*check);
    for (const bool opens : {false, true, false}) {
        if (opens)
            uiMgr.ShowDocker(L"colors", root, false, nullptr);
        else
            uiMgr.CloseDialog(L"colors", IUserInterfaceMgr::CloseAtOnce, root);
        Run();
        button.Update(false);
        EXPECT_EQ(button != 0, opens);
    }
}

TEST_F(DocumentsTest, OpeningAPanelCanCloseADocument) {
    Start(panelFrame);
    IDataContext* const root = manager.GetDataContext();
    IDataContext* const document = root->CreateChildDataContext(L"Document", L"view");
    FindSDIFrameDS(document)->Register(
        {document, [](void* context) { IDataContext::Destroy(static_cast<IDataContext*>(context)); }},
        L"docker:colors");
    ShowDocker(L"colors");
    EXPECT_FALSE(root->FindChildByName(L"Document"));
}

TEST_F(DocumentsTest, AViewWithoutCaptionTakesItFromTheResources) {
    Start(panelFrame);
    const Str view = uiMgr.ShowView(L"c35ecbfe-ed73-4beb-8a00-5bc01da13bc7", manager.GetDataContext(), L"", 0,
                                    nullptr, WFrameWindow::NoHolder());
    ASSERT_TRUE(Find(view));
    EXPECT_STREQ(Find(view)->GetCaption(), L"Cancel");
}

TEST_F(DocumentsTest, ControlsShowTheValuesOfAViewThatOpensLater) {
    Load(
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="name" type="statusText" text="*Bind(DataSource=ViewTestDS;Path=Name)"/>
          <itemData guid="title" type="statusText" text="*Xpr(ViewTestDS.Name)"/>
          <itemData guid="bar-name" type="statusText" text="*Bind(DataSource=ViewTestDS;Path=Name)"/>
          <itemData guid="empty" type="button" userCaption="No name"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="bar-name"/></toolbar></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout"><toolbar guidRef="bar" dock="top"/>
          <container guid="plain" caption="*Bind(DataSource=ViewTestDS;Path=Name)" dock="top">
            <item guidRef="name" dock="left"/><item guidRef="title" dock="left"/></container>
          <container guid="unnamed" visible="*IsEmpty(*Bind(DataSource=ViewTestDS;Path=Name))" dock="top">
            <item guidRef="empty" dock="left"/></container></container></frame>)xml");
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    const auto widthOnBar = [&] {
        const auto& bars = manager.GetBarDataMgr()->GetBarInstances(L"bar");
        _ICmnUI_ItemBundle* bundle = nullptr;
        if (!bars.empty())
            (*bars.begin())
                ->AsItemContainer()
                ->GetContainerData()
                ->GetCurrentModeData()
                ->GetBundleAt(0, &bundle);
        _ICmnUI_UIItem* const item = bundle ? bundle->GetItem(1, false) : nullptr;
        return item ? item->GetLayoutRect().Width() : 0;
    };
    Run();
    EXPECT_LT(ItemRect(Find(L"name")).Width(), 30);
    EXPECT_LT(widthOnBar(), 30);
    const auto isUnnamedShown = [&] {
        return IsWindowVisible(Find(L"unnamed")->GetVisual()->GetNativeHandle().GetWindow());
    };
    EXPECT_TRUE(isUnnamedShown());

    IDataContext* const view = manager.GetDataContext()->CreateChildDataContext(L"View", L"viewTest");
    auto& active = *Framework::FindDataSource<ActiveViewDataContextDS>(manager.GetDataContext());
    active.put_ActiveViewDataContext(view);
    Run();
    Run();
    EXPECT_GT(ItemRect(Find(L"name")).Width(), 60);
    EXPECT_GT(ItemRect(Find(L"title")).Width(), 60);
    EXPECT_GT(widthOnBar(), 60);
    EXPECT_FALSE(isUnnamedShown());
    Str caption;
    dynamic_cast<_ICmnUI_ItemBundle&>(*Find(L"plain")->GetVisual())
        .GetItem(1, false)
        ->GetCaptionText(caption);
    EXPECT_STREQ(caption, L"A drawing with a name");
    active.put_ActiveViewDataContext(nullptr);
    IDataContext::Destroy(view);
}

TEST_F(DocumentsTest, APanelBehindAnotherStaysThereWhenAViewOpens) {
    Start(panelFrame);
    Application()
        .GetRootNode()
        .GetNode(L"dockers/dockerData[@guid='colors']")
        .Attribute(L"@onShow")
        .SetString(L"*Bind(DataSource=ViewTestDS;Path=OnShow)");
    ShowDocker(L"colors");
    ShowDocker(L"texts");
    IDataContext* const view = manager.GetDataContext()->CreateChildDataContext(L"View", L"viewTest");
    auto& active = *Framework::FindDataSource<ActiveViewDataContextDS>(manager.GetDataContext());
    active.put_ActiveViewDataContext(view);
    Run();
    Run();
    EXPECT_EQ(ViewTestDS::timesShown, 0);
    uiMgr.ActivateView(WCmnUI_Guid(L"colors"), nullptr);
    Run();
    EXPECT_EQ(ViewTestDS::timesShown, 1);
    active.put_ActiveViewDataContext(nullptr);
    IDataContext::Destroy(view);
}

TEST_F(DocumentsTest, TheActiveDocumentProvidesTheDataContext) {
    Start(documentFrame);
    IDataContext* const root = manager.GetDataContext();
    auto& active = *Framework::FindDataSource<ActiveViewDataContextDS>(root);
    std::vector<std::pair<IDataContext*, Str>> documents;
    for (const wchar_t* name : {L"First", L"Second"}) {
        IDataContext* const context = root->CreateChildDataContext(name, L"view,sdiView");
        documents.emplace_back(
            context, uiMgr.ShowView(L"drawing", context, L"", 0, nullptr, WFrameWindow::NoHolder()));
    }
    Run();
    uiMgr.OnTileHorizontally();
    Run();
    for (const auto& [context, id] : documents) {
        display.Click(ScreenRect(Find(id.c_str())).CenterPoint());
        Run();
        EXPECT_EQ(active.GetActiveViewDataContext(), context);
        EXPECT_EQ(DocumentTabSwitcher::Instance().GetOrder().back(), id)
            << "Ctrl+Tab starts from another document";
    }

    const auto& [second, id] = documents.back();
    main->FloatItem(DockItemOf(Find(id.c_str())), {200, 200}, {300, 300}, nullptr);
    Run();
    const HWND frame =
        dynamic_cast<WFrameWindow*>(uiMgr.FindFrame(id, nullptr)->GetFrame())->GetNativeHandle().GetWindow();
    ASSERT_NE(frame, uiMgr.GetMainFrameHandle().GetWindow());
    ShowWindow(frame, SW_MINIMIZE);
    Run();
    EXPECT_EQ(active.GetActiveViewDataContext(), documents.front().first)
        << "the other document is minimized";
    uiMgr.ActivateView(WCmnUI_Guid(id), nullptr);
    EXPECT_FALSE(IsIconic(frame));
    EXPECT_EQ(active.GetActiveViewDataContext(), second);
    for (const auto& [context, id] : documents) IDataContext::Destroy(context);
}

TEST_F(DocumentsTest, ActivatingADocumentKeepsTheFocusInAnOpenDialog) {
    Start(panelFrame);
    const Str first = ShowDrawing();
    ShowDrawing();
    HWND asked = nullptr, afterwards = nullptr;
    display.QueueStep([&] {
        asked = GetFocus();
        uiMgr.ActivateView(WCmnUI_Guid(first), nullptr);
        afterwards = GetFocus();
        display.Key(VK_ESCAPE);
    });
    uiMgr.ShowDialog(L"question", manager.GetDataContext());
    EXPECT_TRUE(asked);
    EXPECT_EQ(afterwards, asked);
}

TEST_F(DocumentsTest, ADocumentKeepsTheFocusWhenItIsDraggedOutAndBack) {
    Start(documentFrame);
    ShowDrawing();
    Run();
    main->Drop({}, DockItemOf(Find(L"views")), {}, {400, 300});
    for (int i = 0; i < 3; ++i) Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_TRUE(IsChild(main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow(), GetFocus()));
    display.MovePointer(RectOf(main->GetFloatingFrames()[0]).TopLeft() + CSize(40, 10));
    display.PressButton();
    CRect documents;
    dynamic_cast<WContainer*>(Find(L"documents"))->GetCompositeItem()->GetScreenRect(documents);
    display.QueueStep([&] { display.MovePointer({documents.left + 5, documents.CenterPoint().y}); });
    display.QueueStep([&] { display.ReleaseButton(); });
    for (int i = 0; i < 4; ++i) Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    EXPECT_TRUE(IsChild(main->GetNativeHandle().GetWindow(), GetFocus()));
}

// The floating frame also has a toolbar, which must not keep the frame open.
TEST_F(DocumentsTest, AFloatingFrameIsDeletedWithItsLastDocument) {
    Start(
        LR"xml(<frame category="host+view+document,view+document"><container guid="document-frame">
      <toolbar guidRef="second" dock="top"/>
      <dockHost guid="document-host" contentNode="true" orientation="horizontal" categories="host+view+document" dock="fill"/>
    </container></frame>)xml");
    const Str view = ShowDrawing();
    Run();
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(view.c_str())), {0, 0}, {300, 200}, nullptr));
    Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    const HWND frame = main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow();
    for (const HWND used : {frame, main->GetNativeHandle().GetWindow()}) {
        SetForegroundWindow(used);
        Run();
        HWND owner = nullptr;
        display.QueueStep([&] {
            owner = GetWindow(GetActiveWindow(), GW_OWNER);
            display.Key(VK_ESCAPE);
        });
        uiMgr.ShowDialog(L"question", manager.GetDataContext());
        EXPECT_EQ(owner, used) << "a dialog belongs to the active frame";
    }
    main->SaveUserState();
    EXPECT_FALSE(User().GetRootNode().DoesNodeExist(L"states/state/frame/float/frame"))
        << "the empty frame is saved";
    uiMgr.CloseDialog(WCmnUI_Guid(view), IUserInterfaceMgr::CloseAtOnce, nullptr);
    for (int i = 0; i < 3; ++i) Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());
}

TEST_F(DocumentsTest, AltKeepsADocumentInItsOwnFrameActive) {
    Load(
        Str::Format(LR"xml(<items><controlResources><menubar locked="0" hidden="0"/></controlResources>
          <itemData guid="tool" type="button" userCaption="Tool"/></items>
        <views><viewTemplate guid="drawing" category="document"><item guidRef="tool" dock="top"/></viewTemplate></views>
        <commandBars><commandBarData guid="menu-bar" type="menubar"><menubar><item guidRef="tool"/></menubar></commandBarData></commandBars>
        <frame><templates>%s</templates><container guid="Framework_MainFrame-layout">
          <menubar guidRef="menu-bar" dock="top"/>
          <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">
            <viewHost guid="views" category="view+document" tabString="1" dock="fill"/></dockHost></container></frame>)xml",
                    documentFrame));
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Str view;
    for (int i = 0; i < 2; ++i) {
        view = ShowDrawing();
        Run();
    }
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(view.c_str())), {0, 0}, {300, 200}, nullptr));
    uiMgr.ActivateView(WCmnUI_Guid(view), nullptr);
    Run();
    const HWND frame = GetActiveWindow();
    const Str host = uiMgr.GetActiveHostId(L"view+document");
    display.Key(VK_MENU);
    Run();
    EXPECT_NE(GetActiveWindow(), frame) << "the focus is in the menu bar";
    EXPECT_EQ(uiMgr.GetActiveHostId(L"view+document"), host)
        << "the menu bar's commands apply to another document";
    display.Key(VK_MENU);
    Run();
    EXPECT_EQ(GetActiveWindow(), frame);
}
