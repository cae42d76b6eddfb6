// Each document in a frame of its own, with panels and bars of its own.

#include "binding/ActiveViewDataContextDS.h"
#include "binding/CreateBind.h"
#include "binding/IDataContext.h"
#include "containers/ViewHost.h"
#include "core/AppFramework.h"
#include "core/GenericPrefs.h"
#include "frames/MainFrame.h"
#include "frames/SDIFrameDS.h"
#include "frames/tests/framework.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr const wchar_t* layout = LR"xml(
<items><itemData guid="tool" type="button" userCaption="Tool"/></items>
<views><viewTemplate guid="drawing" category="document" caption="Drawing" maxItemWidth="4000" maxItemHeight="4000"><item guidRef="tool" dock="fill"/></viewTemplate></views>
<dockers>
  <dockerData guid="colors" caption="Colors"><item guidRef="tool" dock="top"/></dockerData>
  <dockerData guid="texts" caption="Texts"><item guidRef="tool" dock="top"/></dockerData>
</dockers>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/></toolbar></commandBarData>
  <commandBarData guid="second" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/></toolbar></commandBarData>
</commandBars>
<containers><container guid="document-layout" saveLayout="true">
  <dockHost guid="bars" orientation="vertical" categories="toolbar,toolbar+palette" contentNode="true" dock="fill">
    <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
      <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill"/>
    </dockHost>
  </dockHost>
</container></containers>
<frame caption="Writer">
  <templates>
    <frame category="view+sdi" caption="Writer"><container guidRef="document-layout"/></frame>
    <frame category="view+docker"><container guid="float-layout"><dockHost guid="float-host" contentNode="true"
      orientation="horizontal" categories="host+view+docker" dock="fill"/></container></frame>
  </templates>
  <container guid="Framework_MainFrame-layout" saveLayout="true"><toolbar guidRef="bar" dock="top"/></container>
</frame>)xml";

// Read when the manager is made.
struct SingleDocumentMode {
    SingleDocumentMode() { WCmnUI_AppFramework::SetSingleDocumentMode(true); }
    ~SingleDocumentMode() { WCmnUI_AppFramework::SetSingleDocumentMode(false); }
};

class SingleDocumentTest : public SingleDocumentMode, public FramesTest {
protected:
    SingleDocumentTest() {
        manager.GetDataContext()->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
        Start(L"");
    }
    ~SingleDocumentTest() override {
        uiMgr.CloseAllFrames();
        manager.GetDataContext()->RemoveDataSource(CAppPrefManager::GetInstance().GetDataSource());
    }
    void Start(const Str& saved) {
        Load(layout);
        if (!saved.IsEmpty()) User().LoadFromString(saved);
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"), manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        Run();
    }

    struct Document {
        IDataContext* context;
        Str view;
    };
    Document Open(const wchar_t* name) {
        IDataContext* const context = manager.GetDataContext()->CreateChildDataContext(name, L"view,sdiView");
        const Str view = uiMgr.ShowView(L"drawing", context, L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
        return {context, view};
    }
    bool IsOpen(const wchar_t* id, const Document& in) { return uiMgr.IsFrameOpen(id, in.context); }
    bool IsOpen(const Document& document) { return uiMgr.IsFrameOpen(document.view, document.context); }
    WFrameWindow* FrameOf(const Document& document) {
        IElement* const view = uiMgr.FindFrame(document.view, document.context);
        return view ? dynamic_cast<WFrameWindow*>(view->GetFrame()) : nullptr;
    }
    IDataContext* ActiveContext() {
        return Framework::FindDataSource<ActiveViewDataContextDS>(manager.GetDataContext())->GetActiveViewDataContext();
    }
    void Activate(const Document& document) {
        FrameOf(document)->GetVisual()->GetWindow()->SetForegroundWindow();
        Run();
    }
    void Close(const Document& document) {
        FrameOf(document)->GetVisual()->GetWindow()->PostMessage(WM_CLOSE);
        Run();
        EXPECT_FALSE(IsOpen(document));
        IDataContext::Destroy(document.context);
        Run();
    }
    WMainFrame* main = nullptr;
};

}  // namespace


TEST_F(SingleDocumentTest, EachDocumentHasAFrame) {
    EXPECT_EQ(ActiveContext()->GetContextName(), L"NoView");
    const Document first = Open(L"First"), second = Open(L"Second");
    ASSERT_TRUE(FrameOf(first) && FrameOf(second));
    EXPECT_NE(FrameOf(first), FrameOf(second));
    EXPECT_EQ(uiMgr.FindActiveViewFrame(), FrameOf(second));
    EXPECT_EQ(ActiveContext(), second.context);
    display.SavePng("/tmp/sdi1.png");

    Activate(first);
    EXPECT_EQ(uiMgr.FindActiveViewFrame(), FrameOf(first));
    EXPECT_EQ(ActiveContext(), first.context);

    Close(first);
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_EQ(ActiveContext(), second.context);
    Close(second);
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    EXPECT_EQ(ActiveContext()->GetContextName(), L"NoView");
    EXPECT_TRUE(uiMgr.FindFrame(MainFrameId, manager.GetDataContext()));
}

TEST_F(SingleDocumentTest, PanelsAndBarsBelongToADocument) {
    const Document first = Open(L"First"), second = Open(L"Second");
    const auto show = [&](const Document& in) {
        const Str id = uiMgr.ShowDocker(L"colors", in.context, false, nullptr);
        Run();
        return id;
    };
    EXPECT_EQ(show(first), L"colors");
    EXPECT_TRUE(IsOpen(L"colors", first));
    EXPECT_FALSE(IsOpen(L"colors", second));
    EXPECT_EQ(uiMgr.FindFrame(L"colors", first.context)->GetFrame(), FrameOf(first));
    EXPECT_EQ(show(second), L"colors");
    EXPECT_EQ(uiMgr.FindFrame(L"colors", second.context)->GetFrame(), FrameOf(second));
    EXPECT_FALSE(uiMgr.FindFrame(L"colors", nullptr)) << "which of the two?";

    EXPECT_EQ(uiMgr.ShowToolbar(L"second", L"second", first.context, nullptr), L"second");
    Run();

    EXPECT_TRUE(IsOpen(L"second", first));
    EXPECT_FALSE(IsOpen(L"second", second));
    display.SavePng("/tmp/sdi2.png");

    uiMgr.CloseDialog(L"colors", IUserInterfaceMgr::CloseAtOnce, first.context);
    Run();
    EXPECT_FALSE(IsOpen(L"colors", first));
    EXPECT_TRUE(IsOpen(L"colors", second));
    display.SavePng("/tmp/sdi3.png");

    // Menu entries: whatever is active
    const auto menu = [&](IDataContext* context, const wchar_t* name) {
        return std::unique_ptr<Framework::IDataBind<int>>(Framework::CreateDataBind<int>(context, Str::Format(L"*Bind(DataSource=SDIFrameDS;Path=%s;BindType=TwoWay;UpdateType=Immediate)", name)));
    };
    const auto bind = menu(manager.GetDataContext(), L"docker:texts");
    ASSERT_TRUE(bind);
    bind->Write(1);
    Run();
    EXPECT_TRUE(IsOpen(L"texts", second));
    EXPECT_FALSE(IsOpen(L"texts", first));
    int value = 0;
    bind->Read(value);
    EXPECT_EQ(value, 1);
    Activate(first);
    bind->Read(value);
    EXPECT_EQ(value, 0);

    Close(first);
    Close(second);
    display.SavePng("/tmp/sdi4.png");
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    bind->Write(1);
    Run();
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u) << "without a document it floats";
    EXPECT_TRUE(uiMgr.IsFrameOpen(L"texts", manager.GetDataContext()));
    EXPECT_TRUE(uiMgr.FindFrame(MainFrameId, manager.GetDataContext()));
    bind->Read(value);
    EXPECT_EQ(value, 1);
    display.SavePng("/tmp/sdi5.png");
}

TEST_F(SingleDocumentTest, ArrangementSurvivesTheProgram) {
    Document document = Open(L"First");
    uiMgr.ShowDocker(L"colors", document.context, false, nullptr);
    uiMgr.ShowDocker(L"texts", manager.GetDataContext(), true, nullptr);
    Run();
    Run();
    fprintf(stderr, "frames %zu\n", main->GetFloatingFrames().size());
    main->Walk([](IElement* element) { return element->SaveUserState(), true; });
    uiMgr.CloseAllFrames();
    IDataContext::Destroy(document.context);
    const Str saved = User().GetRootNode().GetXml();
    fprintf(stderr, "%ls\n", saved.c_str());
    Start(saved);
    EXPECT_TRUE(uiMgr.IsFrameOpen(L"texts", manager.GetDataContext()));
    fprintf(stderr, "frames %zu\n", main->GetFloatingFrames().size());
    display.SavePng("/tmp/r1.png");
    document = Open(L"Second");
    EXPECT_TRUE(IsOpen(L"colors", document));
    fprintf(stderr, "frames %zu\n", main->GetFloatingFrames().size());
    display.SavePng("/tmp/r2.png");
}
