// Each document in a frame of its own, with panels and bars of its own.

#include "binding/ActiveViewDataContextDS.h"
#include "binding/BindingTracker.h"
#include "binding/CreateBind.h"
#include "binding/IDataContext.h"
#include "binding/TamsoBinding.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "core/AppFramework.h"
#include "datasources/MessageBoxW.h"
#include "frames/KeptContent.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/IModeData.h"
#include "items/UIDriver.h"
#include "platform/kernel/process.h"
#include "platform/mfc/application.h"
#include "platform/utils/preferences.h"
#include "platform/windows/desktop.h"
#include "platform/windows/display-link.h"
#include "tests/support/data-source.h"
#include "tests/support/folder.h"
#include "uiconfig/WorkspaceComparison.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The markup that the fixture loads. "documents" lies in "panels", which lies in "bars", and the
// "view+sdi" template refers to the container around them, so each document frame gets these hosts
// of its own. The container of the main frame holds just the toolbar "bar". The tests find
// elements by these guids and edit nodes by path, so renaming a guid or moving a node here breaks
// the lookups below.
constexpr const wchar_t* frames =
    LR"xml(
<items><itemData guid="tool" type="button" userCaption="Tool"/><itemData guid="more" type="flyout" userCaption="More" flyoutBarRef="menu"/>
  <itemData guid="for-first" type="button" userCaption="First" enable="*Bind(DataSource=PanelTestDS;Path=IsFirstActive)"
    onInvoke="*Bind(DataSource=PanelTestDS;Path=OnClose)"/></items>
<views><viewTemplate guid="drawing" category="document" caption="Drawing" maxItemWidth="4000" maxItemHeight="4000"><item guidRef="tool" dock="fill"/></viewTemplate></views>
<dialogs><dialog guid="question"><container><item guidRef="tool" dock="top"/></container></dialog>
  <dialog guid="detail"><container><item guidRef="tool" dock="top"/></container></dialog></dialogs>
<dockers>
  <dockerData guid="colors" caption="Colors"><item guidRef="tool" dock="top"/></dockerData>
  <dockerData guid="commands" caption="Commands"><item guidRef="for-first" dock="fill"/></dockerData>
  <dockerData guid="texts" caption="Texts"><item guidRef="tool" dock="top"/></dockerData>
</dockers>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/><item guidRef="more"/></toolbar></commandBarData>
  <commandBarData guid="second" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/></toolbar></commandBarData>
  <commandBarData guid="menu-bar" type="menubar"><menubar><item guidRef="tool"/></menubar></commandBarData>
  <commandBarData guid="menu" type="menu" flyout="true"><menu><item guidRef="tool"/></menu></commandBarData>
  <commandBarData guid="b298b2cb-c7f0-4266-aaf1-28c6b18592b1" type="menu" flyout="true"><menu>
    <item guidRef="tool"/></menu></commandBarData>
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
    <frame category="toolbar"><container guid="bar-layout" dock="fill" contentNode="true"/></frame>
    <frame category="view+docker"><container guid="float-layout"><dockHost guid="float-host" contentNode="true"
      orientation="horizontal" categories="host+view+docker" dock="fill"/></container></frame>
    <viewHost category="view+docker" tabString="1" titleBar="1"/>
  </templates>
  <container guid="Framework_MainFrame-layout" saveLayout="true"><toolbar guidRef="bar" dock="top"/></container>
</frame>)xml";

// Gives the markup a command and a property whose effects a test can observe. The item "for-first"
// is enabled by IsFirstActive and invokes OnClose, which runs whatever the test has put into
// `action`.
class PanelTestDS : public DataSource<PanelTestDS> {
public:
    // The registered names must equal the paths in the binding expressions, such as
    // "Path=IsFirstActive" in `frames`, because the bindings find the members by these strings.
    void FillDataSourceMap() {
        RegisterMethod<&PanelTestDS::OnClose>(L"OnClose");
        RegisterProperty<&PanelTestDS::IsFirstActive>(L"IsFirstActive");
    }
    // IsFirstActive is computed from another data source, so nothing here notices when its value
    // changes. A test has to register this method with that source for the enabled state of the
    // button to follow.
    void OnActiveChanged() { UpdateListeners(L"IsFirstActive"); }
    // Static, so that a test can set it without having the instance. It outlives the test, while
    // the lambdas stored in it refer to local variables, so it must be empty again when a test
    // ends.
    static inline std::function<void()> action;  // called and cleared by OnClose

private:
    // Looks up the active document from the data context of this source and compares its name. The
    // result is 1 only while a document opened as L"First" is active, so tests that use the button
    // depend on that exact name.
    int IsFirstActive() {
        auto* const active =
            Framework::FindDataSource<ActiveViewDataContextDS>(DataSourceImpl::GetDataContext());
        return active->GetActiveViewDataContext()->GetContextName() == L"First";
    }
    void OnClose() {
        // `action` is emptied before the call, so if the action itself closes the panel and leads
        // here again, the second call finds nothing to do. The local `once` keeps the function
        // alive while it runs.
        if (const auto once = std::exchange(action, nullptr)) once();
    }
};
DataSourceFactory<PanelTestDS> panelFactory(L"frame");

// Must exist before the framework manager, which creates its data contexts according to the mode.
struct SingleDocumentMode {
    SingleDocumentMode() { WCmnUI_AppFramework::SetSingleDocumentMode(true); }
    // The mode is a static setting, so it is reset for tests of other fixtures. As the first base
    // of the fixture, this object is destroyed last, after the framework manager has gone.
    ~SingleDocumentMode() { WCmnUI_AppFramework::SetSingleDocumentMode(false); }
};

// The order of the base classes matters: bases are constructed from left to right, so the mode is
// set before FramesTest creates the manager. Swapping them would create the manager while the mode
// is still off.
class SingleDocumentTest : public SingleDocumentMode, public FramesTest {
protected:
    // The preferences are added to the root context before any frame exists, so bindings can
    // already find them while the main frame is built. Starting with an empty string means that no
    // saved layout is loaded.
    SingleDocumentTest() {
        manager.GetDataContext()->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
        Start(L"");
    }
    // The frames are closed before the preferences are removed, so no open frame is left with
    // bindings to a source that its context no longer has.
    ~SingleDocumentTest() override {
        uiMgr.CloseAllFrames();
        manager.GetDataContext()->RemoveDataSource(CAppPrefManager::GetInstance().GetDataSource());
    }
    // Loads the markup, then the saved layout, then builds the main frame. Both must be in place
    // first, because the frame is created from them. An empty `saved` is not loaded, so User()
    // keeps what it already contains. One test uses this to restore the markup and keep the user's
    // layout.
    void Start(const Str& saved) {
        Load(frames);
        if (!saved.IsEmpty()) User().LoadFromString(saved);
        ShowMain();
    }
    // Builds the main frame from the current markup and stores it in `main`. A test that edits the
    // markup of the main frame closes all frames, makes its changes and calls this again, since
    // the constructor has already built a frame from the unedited markup.
    void ShowMain() {
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        // This assertion returns from the function on failure, which is possible only in a void
        // function. That is one reason for a separate method instead of code in the constructor.
        ASSERT_TRUE(main && main->Show());
        // Set before the first Run, so that code which asks MFC for the main window while messages
        // are processed gets the new frame and not the one of an earlier round.
        program.m_pMainWnd = main->GetVisual()->GetWindow();
        Run();
    }

    // Identifies an open document by its data context and the id that ShowView returned for its
    // view. It does not own the context: whoever opens a document destroys the context through
    // Close or IDataContext::Destroy, after which each copy of this struct holds a dangling
    // pointer.
    struct Document {
        IDataContext* context;
        Str view;
    };
    // Creates a child context that carries the name of the document and shows the "drawing" view
    // in it. The view gets a frame from the "view+sdi" template. After Run, the new frame is the
    // active one, which many tests rely on when they open a second document.
    Document Open(const wchar_t* name) {
        IDataContext* const context = manager.GetDataContext()->CreateChildDataContext(name, L"view,sdiView");
        const Str view = uiMgr.ShowView(L"drawing", context, L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
        return {context, view};
    }
    // The id alone is not enough, because each document can have a panel with the same id open.
    // The context selects the document that is meant.
    bool IsOpen(const Document& document, const Str& id = Str()) {
        return uiMgr.IsFrameOpen(id.IsEmpty() ? document.view : id, document.context);
    }
    // Returns the frame that contains the panel or bar `id` of the document. If `id` is empty, returns the
    // frame that contains the document's view.
    WFrameWindow* FrameOf(const Document& document, const Str& id = Str()) {
        // Many tests compare two results of this method: FrameOf(document, id) equals
        // FrameOf(document) while the panel is docked, and differs while it floats in a frame of
        // its own. It returns null if the element is not open, so callers that dereference the
        // result need an open document or panel.
        IElement* const element = uiMgr.FindFrame(id.IsEmpty() ? document.view : id, document.context);
        return element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    }
    // Without an open document this is not null but a context named "NoView", so callers can ask
    // for its name in either case.
    IDataContext* ActiveContext() {
        return Framework::FindDataSource<ActiveViewDataContextDS>(manager.GetDataContext())
            ->GetActiveViewDataContext();
    }
    // Brings the frame to the foreground as a click on its caption would, then lets the framework
    // react to the activation. The document must be open.
    void Activate(const Document& document) {
        FrameOf(document)->GetVisual()->GetWindow()->SetForegroundWindow();
        Run();
    }
    // Closes the frame with a posted WM_CLOSE, as a user does, and checks that this is enough to
    // close the view. The context survives the frame and is destroyed separately afterwards. The
    // caller must not use `document` again unless it assigns a new one.
    void Close(const Document& document) {
        FrameOf(document)->GetVisual()->GetWindow()->PostMessage(WM_CLOSE);
        Run();
        EXPECT_FALSE(IsOpen(document));
        IDataContext::Destroy(document.context);
        Run();
    }
    // Moves an open panel or bar of the document by a complete drag. `to` is a screen position:
    // over a dock host the item docks there, elsewhere it gets a floating frame. The drop is
    // expected to succeed, so a drag that should be refused has to call the manager directly.
    void Drag(const Document& document, const wchar_t* id, CPoint to) {
        auto* const item = dynamic_cast<WContainer*>(uiMgr.FindFrame(id, document.context));
        uiMgr.BeginDockDrag(dynamic_cast<Framework::IDockItem*>(item->GetCompositeItem()), {});
        uiMgr.DockDragOver(to);
        EXPECT_TRUE(uiMgr.DropDockDrag(to));
        Run();
    }
    // A screen position where no dock host accepts the item, so that a drop there makes it float.
    // The tests depend on this when they compare frames after a drag.
    static constexpr CPoint freePlace{900, 500};
    CWinApp program;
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

    Activate(first);
    EXPECT_EQ(uiMgr.FindActiveViewFrame(), FrameOf(first));
    EXPECT_EQ(ActiveContext(), first.context);

    Close(first);
    // Document frames count as floating frames of the main frame. With two documents and no
    // floating panels the list has two entries, and one is left after the first is closed.
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_EQ(ActiveContext(), second.context);
    Close(second);
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    EXPECT_EQ(ActiveContext()->GetContextName(), L"NoView");
    EXPECT_TRUE(uiMgr.FindFrame(MainFrameId, manager.GetDataContext()));
}

TEST_F(SingleDocumentTest, PanelsAndBarsBelongToADocument) {
    const Document first = Open(L"First"), second = Open(L"Second");
    // Both documents open the same panel id, and each must get its own instance in its own frame.
    // Closing the panel of the first one below must leave that of the second open.
    for (const Document& document : {first, second}) {
        EXPECT_EQ(uiMgr.ShowDocker(L"colors", document.context, false, nullptr), L"colors");
        Run();
        EXPECT_EQ(FrameOf(document, L"colors"), FrameOf(document));
        EXPECT_TRUE(document.context->GetDataSource(L"ViewHostDS")->GetDelegateType(L"ActiveDockerList"))
            << "each frame lists its own tabs";
    }
    EXPECT_FALSE(uiMgr.FindFrame(L"colors", nullptr)) << "ambiguous without a data context";
    uiMgr.CloseDialog(L"colors", IUserInterfaceMgr::CloseAtOnce, first.context);
    Run();
    EXPECT_FALSE(IsOpen(first, L"colors"));
    EXPECT_TRUE(IsOpen(second, L"colors"));

    EXPECT_EQ(uiMgr.ShowToolbar(L"second", L"second", first.context, nullptr), L"second");
    Run();
    EXPECT_EQ(FrameOf(first, L"second"), FrameOf(first));
    EXPECT_FALSE(IsOpen(second, L"second"));
}

TEST_F(SingleDocumentTest, ArrangingADocumentDoesNotChangeOthers) {
    const Document first = Open(L"First");
    auto* const bars = dynamic_cast<WContainer*>(FrameOf(first)->FindElement(L"bars", false, false));
    // Changes the tree of the first frame at its outer host. The second document is opened
    // afterwards and must still have a visible "documents" area, which it would lose if the change
    // reached the layout that new frames are made from.
    ASSERT_TRUE(bars && bars->GetCompositeItem()->AsDockHost()->WrapInNewDockHost());
    Run();
    const Document second = Open(L"Second");
    EXPECT_FALSE(ItemRect(FrameOf(second)->FindElement(L"documents", false, true)).IsRectEmpty());
}

TEST_F(SingleDocumentTest, DocumentsOpenInAnAreaThatIsHiddenUntilThen) {
    uiMgr.CloseAllFrames();
    // The host "panels" contains "documents". Its visibility is now bound to the number of
    // document views, which is 0 until the first one opens. The view must therefore find its place
    // while that place is hidden; otherwise the document could not open and the count would stay
    // 0.
    Application()
        .GetRootNode()
        .GetNode(L"//dockHost[@guid='panels']")
        .Attribute(L"@visible")
        .SetString(L"*Bind(DataSource=UIMgr;Path=NumDocViews)");
    ShowMain();
    EXPECT_TRUE(FrameOf(Open(L"First")));
}

// The application frame has the same section, but only shows it if all documents share this frame.
TEST_F(SingleDocumentTest, CollapsedSectionsAreSaved) {
    uiMgr.CloseAllFrames();
    const Str section =
        L"<container guid='section' headerStyle='lineCollapsible' dock='top'><item "
        L"guidRef='tool'/></container>";
    WXmlDoc hidden, shown;
    ASSERT_TRUE(hidden.LoadFromString(L"<container visible='0'>" + section + L"</container>"));
    ASSERT_TRUE(shown.LoadFromString(section));
    const WXmlNode application = Application().GetRootNode();
    // The same section now exists twice: hidden in the main frame, and shown in the layout of each
    // document. Only the copy in the document is collapsed below.
    application.GetNode(L"frame/container").Graft(hidden.GetRootNode());
    application.GetNode(L"containers/container").Graft(shown.GetRootNode());
    ShowMain();
    const Document document = Open(L"First");
    dynamic_cast<WContainer&>(*FrameOf(document)->FindElement(L"section", true, true)).SetCollapsed(true);
    // Saves the state of the elements in all frames. The hidden copy is still expanded, so the
    // saved value can be "true" only if the state of the document's copy is kept.
    main->ForAll(&IElement::SaveUserState);
    EXPECT_TRUE(User().GetRootNode().DoesNodeExist(L".//*[@guidRef='section'][@collapsed='true']"));
}

// A menu entry opens and closes a panel of the active document. Without a document, the panel floats.
TEST_F(SingleDocumentTest, MenusOpenAndClosePanels) {
    // Reads and writes whether the panel "texts" is open, as a menu entry does. The binding is
    // made in the root context and not in that of a document, so the result depends on which
    // document is active at the time.
    const std::unique_ptr<Framework::IDataBind<int>> entry(Framework::CreateDataBind<int>(
        manager.GetDataContext(),
        L"*Bind(DataSource=SDIFrameDS;Path=docker:texts;BindType=TwoWay;UpdateType=Immediate)"));
    const auto isChecked = [&] {
        int value = 0;
        entry->Read(value);
        return value != 0;
    };
    // Writes the opposite of the current state, which opens a closed panel and closes an open one.
    // Several rounds of Run give the change and its notifications time to arrive before the result
    // is checked.
    const auto choose = [&] {
        entry->Write(!isChecked());
        for (int i = 0; i < 3; ++i) Run();
    };
    // Stands for a button in the main frame. Unlike `isChecked`, it reads the value again only when it is
    // notified of a change.
    ITamsoBinding<int> button;
    button.EstablishBind(*entry);
    const auto isPressed = [&] {
        button.Update(false);
        return button != 0;
    };
    const Document first = Open(L"First"), second = Open(L"Second");
    EXPECT_FALSE(isPressed());
    choose();
    EXPECT_TRUE(isChecked() && isPressed() && IsOpen(second, L"texts"));
    Activate(first);
    EXPECT_FALSE(isChecked() || isPressed());
    // The second document becomes active again, and its panel is still open. The next choice
    // therefore closes the panel instead of opening one.
    Close(first);
    choose();
    EXPECT_FALSE(isChecked());
    Close(second);

    // No document is open now, so the single floating frame counted here is the panel itself. It
    // stays open when "Third" opens and the entry stays checked. The next choice closes this
    // floating panel, and the one after that opens a panel docked in the frame of "Third".
    choose();
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u);
    const Document third = Open(L"Third");
    EXPECT_TRUE(isChecked());
    choose();
    EXPECT_FALSE(isChecked());
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"texts", manager.GetDataContext()));
    choose();
    EXPECT_EQ(FrameOf(third, L"texts"), FrameOf(third));
    EXPECT_EQ(uiMgr.ShowDocker(L"colors", manager.GetDataContext(), false, nullptr), L"colors");
    EXPECT_TRUE(IsOpen(third, L"colors"));
}

TEST_F(SingleDocumentTest, PanelsAndBarsOfDocumentsFloatWhileNoneIsOpen) {
    uiMgr.CloseAllFrames();
    WXmlDoc hidden;
    // Gives the main frame hidden places for the bar "second" and the panel "colors". Showing one
    // of them must not put it into its invisible place, where the user would not see it, but into
    // a floating frame.
    hidden.LoadFromString(
        L"<container guid='hidden' visible='0' dock='top'><toolbar guidRef='second' dock='top'/>"
        L"<dockHost guid='of-panels' orientation='horizontal' categories='host+view+docker' dock='fill'>"
        L"<viewHost guid='panels' category='view+docker' dock='fill'><dockerData guidRef='colors'/>"
        L"</viewHost></dockHost></container>");
    Application().GetRootNode().GetNode(L"frame/container").Graft(hidden.GetRootNode());
    ShowMain();
    // The second round asks for a bar that is already open. The count must stay 1, so the bar is
    // reused and does not get another frame.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(uiMgr.ShowToolbar(L"second", L"second", manager.GetDataContext(), nullptr), L"second");
        Run();
        EXPECT_EQ(main->GetFloatingFrames().size(), 1u);
    }
    // Starts with the floating bar. "colors" raises the count to 2 and "texts" to 3, so each panel
    // gets a frame of its own.
    size_t count = 1;
    for (const wchar_t* const panel : {L"colors", L"texts"}) {  // the second panel has no place yet
        EXPECT_EQ(uiMgr.ShowDocker(panel, manager.GetDataContext(), false, nullptr), panel);
        Run();
        EXPECT_EQ(main->GetFloatingFrames().size(), ++count) << panel;
    }
}

// If the frame of a hidden document got the focus or a dialog, the desktop would show the frame again.
TEST_F(SingleDocumentTest, AHiddenDocumentGetsNeitherTheFocusNorDialogs) {
    const Document first = Open(L"First");
    ASSERT_TRUE(uiMgr.FindDocumentFrameWnd());
    const HWND mainWindow = main->GetNativeHandle().GetWindow();
    const HWND frame = FrameOf(first)->GetNativeHandle().GetWindow();
    // Simulates that the desktop hides the window of the document while the view itself stays
    // open. From then on the document must no longer be offered as the frame for dialogs.
    display.PutEvent(
        {.type = DisplayEvent::Hidden, .surface = TmsWindows::SurfaceId(*TmsWindows::Find(frame))});
    SetActiveWindow(mainWindow);
    Run();
    // Asks for the focus to go to a document. The only document is hidden, so the main window has
    // to remain active.
    uiMgr.ActivateViewHostOf(L"view+document");
    EXPECT_EQ(GetActiveWindow(), mainWindow);
    EXPECT_FALSE(uiMgr.FindDocumentFrameWnd());
}

TEST_F(SingleDocumentTest, KeysCloseAMenuWithoutASelectedEntry) {
    const Document first = Open(L"First");
    for (const int key : {VK_SPACE, VK_MENU, VK_F10, VK_ESCAPE}) {
        const Str menu = uiMgr.ShowFlyoutMenu(L"menu", {200, 200}, first.context, CRect());
        Run();
        ASSERT_TRUE(IsOpen(first, menu));
        // The click inside the menu opens a context menu on top of it. The first Escape closes
        // only that one, and the Escape sent after this block closes the menu itself.
        if (key == VK_ESCAPE) {  // the menu must stay open when its context menu closes
            display.MovePointer({210, 210});
            display.Click({210, 210}, 2);
            Run();
            display.Key(VK_ESCAPE);
            Run();
            ASSERT_TRUE(IsOpen(first, menu));
        }
        display.Key(key);
        Run();
        EXPECT_FALSE(IsOpen(first, menu)) << key;
        EXPECT_EQ(GetActiveWindow(), FrameOf(first)->GetNativeHandle().GetWindow()) << key;
    }
}

TEST_F(SingleDocumentTest, AltFocusesTheMenuBarOfTheActiveDocument) {
    // The markup may be edited while the main frame is open, because the frames of documents are
    // built from "document-layout" only when the documents open.
    const WXmlNode bar =
        Application().GetRootNode().GetNode(L"//container[@guid='document-layout']").CreateChild(L"menubar");
    bar.Attribute(L"@guidRef").SetString(L"menu-bar");
    bar.Attribute(L"@dock").SetString(L"top");
    // Both documents are opened before the first round starts, so in each round there is another
    // frame whose menu bar could wrongly get the focus.
    for (const Document& document : {Open(L"first"), Open(L"second")}) {
        Activate(document);
        const HWND former = GetFocus();
        // The first Alt moves the focus into the menu bar, so it differs from `former`. The second
        // Alt returns it to where it was. In both cases it must stay inside the frame of this
        // document.
        for (const bool isInside : {true, false}) {
            display.Key(VK_MENU);
            Run();
            EXPECT_TRUE(IsChild(FrameOf(document)->GetNativeHandle().GetWindow(), GetFocus()));
            EXPECT_EQ(GetFocus() != former, isInside);
        }
    }
}

TEST_F(SingleDocumentTest, AMenuThatReplacesAnotherKeepsTheFocus) {
    const Document first = Open(L"First");
    uiMgr.ShowToolbar(L"second", L"second", first.context, nullptr);
    Run();
    const HWND bar = WindowFromPoint(ItemRect(uiMgr.FindFrame(L"second", first.context)).CenterPoint());
    // The second message arrives while the menu of the first is still open and replaces it. The
    // position -1 is what Windows sends when a context menu is requested with the keyboard.
    for (int i = 0; i < 2; ++i) {
        SendMessageW(bar, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(bar), -1);
        Run();
    }
    const HWND frame = FrameOf(first)->GetNativeHandle().GetWindow();
    EXPECT_NE(GetActiveWindow(), frame);
    // One Escape must be enough, and the focus must return to the frame of the document. If the
    // second menu had remembered the first one as the former focus, it would return the focus to a
    // window that is already closed.
    display.Key(VK_ESCAPE);
    Run();
    EXPECT_EQ(GetActiveWindow(), frame);
}

TEST_F(SingleDocumentTest, PanelsFloatOverTheirDocument) {
    const Document first = Open(L"First"), second = Open(L"Second");
    for (const Document& document : {first, second})
        uiMgr.ShowDocker(L"colors", document.context, false, nullptr);
    Run();
    Drag(first, L"colors", freePlace);
    WFrameWindow* const panel = FrameOf(first, L"colors");
    ASSERT_TRUE(panel && panel != FrameOf(first));
    EXPECT_EQ(panel->GetDataContext(), first.context);
    // Windows keeps an owned window in front of its owner. The owner must therefore be the frame
    // of the document, not the main frame, for the panel to stay with its document.
    EXPECT_EQ(GetWindow(panel->GetNativeHandle().GetWindow(), GW_OWNER),
              FrameOf(first)->GetNativeHandle().GetWindow());
    EXPECT_EQ(FrameOf(second, L"colors"), FrameOf(second));

    CRect documents;
    FrameOf(first)->GetDockHosts(L"view+docker").front()->GetAbstractDockItem()->GetScreenRect(documents);
    // A position two pixels inside the right edge, at half the height, is at the border of the
    // host, where a drop docks the panel beside the other content. The panel returns to the frame
    // of its document.
    Drag(first, L"colors", {documents.right - 2, documents.CenterPoint().y});
    EXPECT_EQ(FrameOf(first, L"colors"), FrameOf(first));

    Drag(first, L"colors", freePlace);
    Close(first);
    // Before this, three frames are open: two documents and the floating panel of the first.
    // Closing the first document removes two of them.
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u) << "the panel closes with its document";
}

TEST_F(SingleDocumentTest, AFloatingPanelActivatesItsDocument) {
    const Document first = Open(L"First"), second = Open(L"Second");
    uiMgr.ShowDocker(L"colors", first.context, false, nullptr);
    Run();
    Drag(first, L"colors", freePlace);
    Activate(second);
    const HWND panel = FrameOf(first, L"colors")->GetNativeHandle().GetWindow();
    // Activates the panel, not the frame of its document. The active context and the active view
    // frame must change to the first document, although the active window remains the panel.
    SetForegroundWindow(panel);
    Run();
    EXPECT_EQ(ActiveContext(), first.context);
    EXPECT_EQ(uiMgr.FindActiveViewFrame(), FrameOf(first));
    EXPECT_EQ(GetActiveWindow(), panel) << "the panel keeps the focus";
}

// The panel's button is enabled only while the panel's document is active. Here another document is active,
// so a click on the button must first activate the panel's document. This enables the button in time for the
// click.
TEST_F(SingleDocumentTest, AClickIntoAnotherFrameUsesTheValuesOfItsDocument) {
    auto* const source = Framework::FindDataSource<PanelTestDS>(manager.GetDataContext());
    auto* const active = Framework::FindDataSource<ActiveViewDataContextDS>(manager.GetDataContext());
    const auto follow = TmsUtils::MakeDelegate<&PanelTestDS::OnActiveChanged>(source);
    // Connects a change of the active document to the property of PanelTestDS, so that the button
    // reads its enabled state again.
    active->Register(follow, L"ActiveViewDataContext");
    const Document first = Open(L"First"), second = Open(L"Second");
    uiMgr.ShowDocker(L"commands", first.context, false, nullptr);
    Run();
    Drag(first, L"commands", freePlace);
    Activate(second);
    bool isInvoked = false;
    PanelTestDS::action = [&] { isInvoked = true; };
    const CRect panel = ItemRect(uiMgr.FindFrame(L"commands", first.context));
    display.Click({panel.left + 12, panel.CenterPoint().y});
    Run();
    EXPECT_TRUE(isInvoked);
    // The action refers to a local variable and is static, so it is cleared even if the click did
    // not run it. The registration is removed for the same reason: `active` should not notify
    // `source` beyond this test.
    PanelTestDS::action = nullptr;
    active->UnRegister(follow, L"ActiveViewDataContext");
}

TEST_F(SingleDocumentTest, AClickBesideTheButtonsOfTheMainFrameActivatesIt) {
    const Document drawing = Open(L"First");
    // Moves the document down to y = 300 without changing its size, so that it does not cover the
    // bar of the main frame, which is clicked below.
    FrameOf(drawing)->GetVisual()->GetWindow()->SetWindowPos(nullptr, 0, 300, 0, 0,
                                                             SWP_NOSIZE | SWP_NOZORDER);
    const CRect bar = ItemRect(main->GetContent().GetChildren().front());
    for (const bool hasMenu : {false, true}) {  // whether a menu of the main frame is open
        CRect more;
        ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"bar", L"more", more));
        if (hasMenu) Click(more.CenterPoint());
        // Ten pixels from the right end of the bar there are no buttons. The click therefore
        // triggers no command and can only activate the frame, also if it first has to close a
        // menu.
        display.Click({bar.right - 10, bar.CenterPoint().y});
        Run();
        EXPECT_EQ(GetActiveWindow(), program.m_pMainWnd->m_hWnd) << hasMenu;
    }
}

TEST_F(SingleDocumentTest, ReturningFromAnotherProgramActivatesTheChosenFrame) {
    uiMgr.CloseAllFrames();
    Load(frames);
    const WXmlNode bar = Application().GetRootNode().GetNode(L"frame/container").CreateChild(L"menubar");
    bar.Attribute(L"@guidRef").SetString(L"menu-bar");
    bar.Attribute(L"@dock").SetString(L"top");
    ShowMain();
    const Document drawing = Open(L"First");
    const HWND mainWindow = main->GetNativeHandle().GetWindow();
    for (const bool isInMenuBar : {false, true}) {
        // The document has no menu bar in this layout, so Alt reaches the one of the main frame.
        // The two rounds thus leave the program with the focus in the document and in the main
        // frame.
        if (isInMenuBar) display.Key(VK_MENU), Run();
        EXPECT_EQ(IsChild(mainWindow, GetFocus()) != 0, isInMenuBar);
        display.SwitchAway();
        Run();
        // Simulates that the user returns by choosing the main window. The focus must end up there
        // in both rounds, even when it was in the document on leaving.
        display.PutEvent({.type = DisplayEvent::Activate,
                          .surface = TmsWindows::SurfaceId(*TmsWindows::Find(mainWindow))});
        Run();
        EXPECT_EQ(GetAncestor(GetFocus(), GA_ROOT), mainWindow) << isInMenuBar;
    }
}

// A click on a document, or on one of its panels, raises the document, but not above the panels of the main
// frame.
TEST_F(SingleDocumentTest, PanelsOfTheMainFrameStayInFrontOfEachDocument) {
    // `all` stands for no document: it has the root context and an empty view id, so that FrameOf
    // can also find panels that belong to the main frame.
    const Document first = Open(L"First"), second = Open(L"Second"), all{manager.GetDataContext(), {}};
    uiMgr.ShowDocker(L"colors", first.context, false, nullptr);
    Run();
    Drag(first, L"colors", freePlace);
    uiMgr.ShowDocker(L"texts", all.context, true, nullptr);
    Run();
    const auto window = [](WFrameWindow* frame) { return frame->GetNativeHandle().GetWindow(); };
    const HWND panel = window(FrameOf(all, L"texts"));
    SetForegroundWindow(window(FrameOf(first, L"colors")));
    Run();
    // GW_HWNDNEXT is the next window below in the z-order. The raised document must therefore lie
    // directly under the panel of the main frame, and not somewhere further down or above it.
    EXPECT_EQ(GetWindow(panel, GW_HWNDNEXT), window(FrameOf(first)));
    Activate(second);
    EXPECT_EQ(GetWindow(panel, GW_HWNDNEXT), window(FrameOf(second)));
    ShowWindow(window(FrameOf(second)), SW_MAXIMIZE);
    EXPECT_EQ(GetWindow(panel, GW_HWNDNEXT), window(FrameOf(second)));
}

TEST_F(SingleDocumentTest, FloatingPanelsAndBarsReturnWithTheNextDocument) {
    Document document = Open(L"First");
    uiMgr.ShowToolbar(L"second", L"second", document.context, nullptr);
    uiMgr.ShowDocker(L"colors", document.context, false, nullptr);
    uiMgr.ShowDocker(L"texts", document.context, false, nullptr);
    Run();
    Drag(document, L"second", freePlace);
    Drag(document, L"colors", freePlace);
    const CRect first = RectOf(FrameOf(document, L"colors"));
    // Drops the second panel ten pixels inside the right edge of the floating one, which docks
    // both in the same floating frame. The arrangement to restore thus includes a bar on its own
    // and a frame with two panels.
    Drag(document, L"texts", {first.right - 10, first.CenterPoint().y});
    EXPECT_EQ(FrameOf(document, L"texts"), FrameOf(document, L"colors"));
    // Returns the window rectangle only if the element floats. A closed or docked one gives an
    // empty rectangle, so comparing it with a filled one also proves that the element floats.
    const auto place = [&](const wchar_t* id) {
        CRect rect;
        WFrameWindow* const frame = FrameOf(document, id);
        if (frame && frame != FrameOf(document)) GetWindowRect(frame->GetNativeHandle().GetWindow(), &rect);
        return rect;
    };
    const CRect bar = place(L"second"), panel = place(L"colors");
    ASSERT_FALSE(bar.IsRectEmpty() || panel.IsRectEmpty());
    // Closes the open document, then opens the next one. "First" is closed by its frame, the others by a
    // command.
    for (const wchar_t* name : {L"Second", L"Third", L"Fourth", L"Fifth", L"Sixth", L"Seventh"}) {
        if (document.context->GetContextName() == L"First") {
            Close(document);
        } else {
            BindingTracker tracker;
            // The command closes the active view, but not the data context, which is destroyed
            // separately as in Close.
            Framework::InvokeBindExpression(manager.GetDataContext(),
                                            L"*Bind(DataSource=UIMgr;Path=CloseWindow)", tracker);
            Run();
            IDataContext::Destroy(document.context);
            Run();
        }
        EXPECT_TRUE(main->GetFloatingFrames().empty());
        document = Open(name);
        EXPECT_EQ(place(L"second"), bar) << name;
        EXPECT_EQ(place(L"colors"), panel) << name;
        EXPECT_EQ(GetActiveWindow(), FrameOf(document)->GetNativeHandle().GetWindow());
    }
}

// A property that is read during the update may close the document.
TEST_F(SingleDocumentTest, FloatingPanelsAreSavedIfTheirDocumentIsDestroyedDuringItsUpdate) {
    Document document = Open(L"First");
    uiMgr.ShowDocker(L"colors", document.context, false, nullptr);
    Run();
    Drag(document, L"colors", freePlace);
    {
        // Marks the frame as being in the middle of an update for this block. The context is
        // destroyed while the mark is set, so the frame cannot simply be deleted at that moment,
        // and the floating panel must still be saved when its closing is completed later.
        const IElement::Busy updating(FrameOf(document), IElement::Busy::Updating);
        IDataContext::Destroy(document.context);
    }
    Run();
    Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    document = Open(L"Second");
    ASSERT_TRUE(IsOpen(document, L"colors"));
    EXPECT_NE(FrameOf(document, L"colors"), FrameOf(document));
}

TEST_F(SingleDocumentTest, AClosedBarOpensWhereItWas) {
    const Document document = Open(L"First");
    uiMgr.ShowToolbar(L"second", L"second", document.context, nullptr);
    Run();
    Drag(document, L"second", freePlace);
    const CRect place = RectOf(FrameOf(document, L"second"));
    // Closes the floating frame of the bar as a user does. Its place must be remembered although
    // the document stays open.
    FrameOf(document, L"second")->GetVisual()->GetWindow()->PostMessage(WM_CLOSE);
    Run();
    ASSERT_FALSE(IsOpen(document, L"second"));
    // The first round opens the bar again at its former place. The second finds it open and must
    // not move it. The root context is passed, but the bar has to belong to the active document
    // and not to the main frame.
    for (int i = 0; i < 2; ++i) {
        uiMgr.ShowToolbar(L"second", L"", manager.GetDataContext(), nullptr);
        Run();
        EXPECT_FALSE(uiMgr.IsFrameOpen(L"second", manager.GetDataContext()));
        ASSERT_TRUE(IsOpen(document, L"second"));
        EXPECT_EQ(RectOf(FrameOf(document, L"second")), place);
    }
}

TEST_F(SingleDocumentTest, MenusCloseWithTheirDocument) {
    const Document first = Open(L"First");
    const Str menu = uiMgr.ShowFlyoutMenu(L"menu", {200, 200}, first.context, CRect());
    Run();
    ASSERT_TRUE(IsOpen(first, menu));
    // Destroys the context without closing the frame first. The view, its frame and the open menu
    // depend on the context and must all disappear with it.
    IDataContext::Destroy(first.context);
    Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    EXPECT_FALSE(uiMgr.FindFrame(menu, nullptr));
}

TEST_F(SingleDocumentTest, DialogsBelongToTheActiveFrame) {
    const Document first = Open(L"First"), second = Open(L"Second");
    for (const Document& document : {first, second}) {
        Activate(document);
        const HWND frame = FrameOf(document)->GetNativeHandle().GetWindow();
        HWND owner = nullptr;
        // ShowDialog returns only after the dialog has closed, so what happens meanwhile is queued
        // beforehand and runs while the dialog is open. The step has to end with Escape, or the
        // call below would not return.
        display.QueueStep([&] {
            owner = GetWindow(GetActiveWindow(), GW_OWNER);
            display.Key(VK_ESCAPE);
        });
        uiMgr.ShowDialog(L"question", manager.GetDataContext());
        EXPECT_EQ(owner, frame);
        EXPECT_EQ(GetActiveWindow(), frame) << "active again afterwards";
    }
}

TEST_F(SingleDocumentTest, ADialogGetsTheFocusBackFromTheNextOne) {
    Open(L"First");
    HWND question = nullptr, detail = nullptr, afterwards = nullptr;
    // The steps are nested like the dialogs. The first runs while "question" is open and opens
    // "detail"; the inner one runs while "detail" is open and closes it. ShowDialog then returns
    // inside the first step, where "question" must be active again, and the last step closes
    // "question".
    display.QueueStep([&] {
        question = GetActiveWindow();
        display.QueueStep([&] {
            detail = GetActiveWindow();
            display.Key(VK_ESCAPE);
        });
        uiMgr.ShowDialog(L"detail", manager.GetDataContext());
        afterwards = GetActiveWindow();
        display.QueueStep([&] { display.Key(VK_ESCAPE); });
    });
    uiMgr.ShowDialog(L"question", manager.GetDataContext());
    EXPECT_NE(detail, question);
    EXPECT_EQ(afterwards, question);
}

TEST_F(SingleDocumentTest, MessageBoxesOfDifferentDocumentsCloseIndependently) {
    constexpr const wchar_t* box = L"9da43edc-3d0e-04ab-4e25-f6bb51a28ad0";
    Application()
        .GetRootNode()
        .GetNode(L"dialogs")
        .Graft(Application().GetRootNode().GetNode(L"dialogs/dialog[@guid='question']").Clone(true));
    // The clone was appended as the last dialog, so it is renamed here. Message boxes use the
    // dialog with this guid, and without it the layout would have no dialog to show them in.
    Application().GetRootNode().GetNode(L"dialogs/dialog[last()]").Attribute(L"@guid").SetString(box);
    const Document documents[] = {Open(L"First"), Open(L"Second")};
    const auto ask = [&](const Document& document) {
        return Framework::MessageBoxW::Show(L"Save?", nullptr, 3, nullptr, nullptr, nullptr,
                                            Framework::MessageBoxW::Flags_None, document.context);
    };
    bool isStuck = false;
    // Cancels the message box of one document through its data source. The queued step runs later:
    // if the box is still open by then, it records this and closes the box by force, so that a
    // failure does not block the test.
    const auto cancel = [&](const Document& document) {
        Call(*uiMgr.FindFrame(box, document.context)->ResolveDataContext()->GetDataSource(L"MessageBoxDS"),
             L"Cancel");
        display.QueueStep([&] {
            isStuck = isStuck || IsOpen(document, box);
            uiMgr.CloseDialog(box, IUserInterfaceMgr::CloseAtOnce, document.context);
        });
    };
    // Runs while the first box is open. It asks for the second document, which waits inside the
    // call of the first. The second box is cancelled, then the first. Each call must return for
    // its own box only.
    display.QueueStep([&] {
        display.QueueStep([&] { cancel(documents[1]); });
        EXPECT_EQ(ask(documents[1]), IDCANCEL);
        cancel(documents[0]);
    });
    EXPECT_EQ(ask(documents[0]), IDCANCEL);
    // Lets steps that are still queued run while the local variables they refer to exist, and
    // before `isStuck` is read.
    Run();
    EXPECT_FALSE(isStuck);
}

TEST_F(SingleDocumentTest, ADialogClosesAnOpenMenu) {
    const Document first = Open(L"First");
    const Str menu = uiMgr.ShowFlyoutMenu(L"menu", {200, 200}, first.context, CRect());
    Run();
    ASSERT_TRUE(IsOpen(first, menu));
    bool isMenuOpen = true, hasFocus = false;
    display.QueueStep([&] {
        // The idle update gives the framework the chance to close the menu. The state is read
        // before Escape is sent, since that key could close a menu as well and hide the
        // difference.
        uiMgr.OnIdleUpdate();
        isMenuOpen = IsOpen(first, menu);
        hasFocus =
            uiMgr.FindFrame(L"question", nullptr)->GetVisual()->GetWindow()->m_hWnd == GetActiveWindow();
        display.Key(VK_ESCAPE);
    });
    uiMgr.ShowDialog(L"question", manager.GetDataContext());
    EXPECT_FALSE(isMenuOpen);
    EXPECT_TRUE(hasFocus);
}

TEST_F(SingleDocumentTest, DocumentsStayInTheirFrame) {
    const Document first = Open(L"First");
    auto* host = FrameOf(first)->FindViewHostFor(L"view+document");
    // Tries both the host of the view and the view itself, since either could be dragged. The drop
    // must be refused, so the helper Drag, which expects success, is not used.
    for (Framework::IDockItem* dragged : {host->AsDockItem(), host->GetViewContainerAt(0)->AsDockItem()}) {
        uiMgr.BeginDockDrag(dragged, {});
        uiMgr.DockDragOver({900, 900});
        EXPECT_FALSE(uiMgr.DropDockDrag({900, 900}));
    }
    EXPECT_FALSE(main->HasFloatingDocumentFrames()) << "the menu offers to dock it";
    Run();
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u);
}

TEST_F(SingleDocumentTest, DocumentsCascadeInTheirFrames) {
    const Document first = Open(L"First"), second = Open(L"Second");
    uiMgr.OnCascadeWindows();
    Run();
    EXPECT_EQ(main->GetFloatingFrames().size(), 2u);
    const CRect lower = RectOf(FrameOf(first)), upper = RectOf(FrameOf(second));
    EXPECT_EQ(lower.Size(), upper.Size());
    // Without this check, two frames at the same place would pass the next one, because both
    // distances would be 0. Together they demand a real and diagonal offset.
    EXPECT_GT(upper.left, lower.left);
    EXPECT_EQ(upper.left - lower.left, upper.top - lower.top);
}

TEST_F(SingleDocumentTest, ClosedDocumentsLeaveNoSavedStates) {
    Close(Open(L"First"));
    // Taken after one document has already been closed, because the first closing may store an
    // arrangement. The second document is unchanged, so closing it must leave the saved XML
    // identical.
    const Str before = User().GetRootNode().GetXml();
    Close(Open(L"Second"));
    EXPECT_EQ(User().GetRootNode().GetXml(), before);

    const Document third = Open(L"Third");
    uiMgr.ShowDocker(L"colors", third.context, false, nullptr);
    Run();
    Drag(third, L"colors", freePlace);
    uiMgr.FindFrame(L"colors", third.context)->RequestHide();
    Run();
    Close(third);
    const auto countStates = [&] { return User().GetRootNode().GetNodes(L"states/state/*").Count(); };
    Close(Open(L"Fourth"));
    // The fourth document sets the number to compare with, after a panel was floated and then
    // hidden in the third. If its empty floating frame left a state with each document, the fifth
    // would raise the count.
    const size_t states = countStates();
    Close(Open(L"Fifth"));
    EXPECT_EQ(countStates(), states) << "of a floating frame whose panel is closed";
}

TEST_F(SingleDocumentTest, TheNextDocumentIsArrangedLikeTheLast) {
    const Document first = Open(L"First");
    uiMgr.ShowDocker(L"colors", first.context, false, nullptr);
    Run();
    Close(first);
    EXPECT_FALSE(User().GetRootNode().DoesNodeExist(L"states/state/frame/placement"))
        << "the placement of a deleted frame";
    EXPECT_TRUE(IsOpen(Open(L"Second"), L"colors"));
}

TEST_F(SingleDocumentTest, TheArrangementIsRestoredAfterARestart) {
    Document document = Open(L"First");
    Close(Open(L"Closed"));  // afterwards, the arrangement of `document` must still be saved
    uiMgr.ShowDocker(L"colors", document.context, false, nullptr);
    uiMgr.ShowDocker(L"texts", document.context, true, nullptr);
    Run();
    // Saves the state of each element. The comma operator discards the result of the call and
    // returns true, which lets the walk continue to the next element.
    main->Walk([](IElement* element) { return element->SaveUserState(), true; });
    uiMgr.CloseAllFrames();
    IDataContext::Destroy(document.context);

    // Passes the saved layout as text, as if it had been read again after the program ended. The
    // one floating frame expected afterwards is that of "texts"; the document has no context any
    // more, so its frame must not come back.
    Start(User().GetRootNode().GetXml());
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u) << "no frame without its document";
    EXPECT_TRUE(uiMgr.IsFrameOpen(L"texts", manager.GetDataContext()));
    document = Open(L"Second");
    EXPECT_TRUE(IsOpen(document, L"colors"));
}

TEST_F(SingleDocumentTest, FloatingPanelsAreScaledWithTheMonitor) {
    const std::vector<DisplayMonitor> former = display.GetMonitors();
    std::vector<DisplayMonitor> dense = former;
    // Twice the usual 96 dpi, so a panel of 300 x 200 pixels must become 600 x 400. The second
    // round goes back to the former monitors and expects the original size, so the scaling must
    // also work downwards.
    dense.front().dpi = 192;
    Document document = Open(L"First");
    uiMgr.ShowDocker(L"colors", document.context, false, nullptr);
    Run();
    Drag(document, L"colors", freePlace);
    const CSize size = RectOf(FrameOf(document, L"colors")).Size();
    for (const auto& [monitors, scale] : {std::pair(dense, 2), std::pair(former, 1)}) {
        // The size is saved before the frames close, and the monitors change while no frame is
        // open. The new size therefore comes from the saved layout and not from a reaction of an
        // open window.
        main->ForAll(&IElement::SaveUserState);
        uiMgr.CloseAllFrames();
        IDataContext::Destroy(document.context);
        display.SetMonitors(monitors);
        Start(User().GetRootNode().GetXml());
        document = Open(L"Next");
        EXPECT_EQ(RectOf(FrameOf(document, L"colors")).Size(), CSize(size.cx * scale, size.cy * scale));
    }
}

// Documents that the user has not rearranged do not affect how new ones look, however often the layout is
// saved.
TEST_F(SingleDocumentTest, NewDocumentsLookLikeTheOneThatWasArrangedLast) {
    const auto save = [&] { main->Walk([](IElement* element) { return element->SaveUserState(), true; }); };
    // Each document contains a bar with an item that the user has added. The saved layout does not include
    // bars inside a document, so this bar must not count as a change of the layout.
    const WXmlNode view = Application().GetRootNode().GetNode(L"views/viewTemplate");
    view.CreateChild(L"toolbar").Attribute(L"@guidRef").SetString(L"second");
    manager.GetBarDataMgr()->FindAppBarData(L"second")->GetCurrentModeData()->InsertItem(L"more", 0, false);
    const Document first = Open(L"First"), second = Open(L"Second");
    uiMgr.ShowDocker(L"colors", first.context, false, nullptr);
    Run();
    Activate(second);
    const Document third = Open(L"Third");
    EXPECT_TRUE(IsOpen(third, L"colors")) << "even before the first one closes";
    // Only the first document is rearranged. The third and the second close afterwards with an
    // older arrangement, which must not replace this one, so the fourth opens with the panel
    // floating at the same place.
    Drag(first, L"colors", freePlace);
    save();
    const CRect place = RectOf(FrameOf(first, L"colors"));
    save();
    Close(third);
    Close(second);
    const Document fourth = Open(L"Fourth");
    ASSERT_TRUE(IsOpen(fourth, L"colors"));
    EXPECT_EQ(RectOf(FrameOf(fourth, L"colors")), place);

    // Now the fourth document is the one arranged last, without the panel. The first still has it
    // open and closes later, but did not change since, so the fifth must open without the panel.
    uiMgr.CloseDialog(L"colors", IUserInterfaceMgr::CloseAtOnce, fourth.context);
    Run();
    Close(fourth);
    Close(first);
    EXPECT_FALSE(IsOpen(Open(L"Fifth"), L"colors"));
}

// Docking at the edge replaces the host that the template marks as "contentNode".
TEST_F(SingleDocumentTest, DocumentsOpenAfterABarWasDockedAtTheEdge) {
    const Document first = Open(L"First");
    uiMgr.ShowToolbar(L"second", {}, first.context, nullptr);
    Run();
    const auto itemOf = [](IElement* element) { return AsContainer(element)->GetCompositeItem(); };
    auto* const bar = dynamic_cast<Framework::IDockItem*>(itemOf(uiMgr.FindFrame(L"second", first.context)));
    ASSERT_TRUE(
        itemOf(FrameOf(first)->FindElement(L"bars", false, false))->AsDockHost()->DockAtEdge(true, bar));
    // The host that is left with one child is removed in a later update, so several rounds run
    // before the check.
    for (int i = 0; i < 3; ++i) Run();
    ASSERT_FALSE(FrameOf(first)->FindElement(L"bars", false, false)) << "a host with one child is removed";
    EXPECT_TRUE(FrameOf(Open(L"Second")));
}

TEST_F(SingleDocumentTest, EachWindowIsMinimizedByItself) {
    const Document first = Open(L"First"), second = Open(L"Second");
    const auto window = [](WFrameWindow* frame) { return frame->GetNativeHandle().GetWindow(); };
    // Windows hides the owned windows of a window that is minimized. The second document must stay
    // visible although the main frame and the first document are minimized.
    ShowWindow(window(main), SW_MINIMIZE);
    ShowWindow(window(FrameOf(first)), SW_MINIMIZE);
    Run();
    EXPECT_TRUE(IsWindowVisible(window(FrameOf(second))) && !IsIconic(window(FrameOf(second))));
    EXPECT_EQ(CWnd::GetSafeOwner_(nullptr)->m_hWnd, window(FrameOf(second)))
        << "the owner of the next dialog";
}

// The saved arrangement must contain a panel only once, docked or floating.
TEST_F(SingleDocumentTest, TheArrangementIsSavedWhileADocumentIsOpen) {
    Document document = Open(L"First");
    uiMgr.ShowDocker(L"colors", document.context, false, nullptr);
    Run();
    Close(document);
    document = Open(L"Second");
    // The saved arrangement still has the panel docked, from the first document. Saving must
    // replace that place by the floating one. If both were kept, the third document would also
    // have a docked copy, which the last check excludes.
    Drag(document, L"colors", freePlace);
    main->Walk([](IElement* element) { return element->SaveUserState(), true; });
    const Str saved = User().GetRootNode().GetXml();
    uiMgr.CloseAllFrames();
    IDataContext::Destroy(document.context);

    Start(saved);
    document = Open(L"Third");
    EXPECT_TRUE(IsOpen(document, L"colors"));
    EXPECT_FALSE(FrameOf(document)->FindElement(L"colors", false, false));
}

TEST_F(SingleDocumentTest, ANewBarAppearsOnceInEachDocument) {
    // Leaves a saved arrangement that does not know the bar. The bar is added to the markup only
    // afterwards, as in a new release of the program.
    Close(Open(L"First"));
    main->Walk([](IElement* element) { return element->SaveUserState(), true; });
    uiMgr.CloseAllFrames();
    // Adds the bar both to the main frame and to the layout of the documents, next to the node
    // found by each path.
    for (const wchar_t* path : {L"frame/container/toolbar", L"containers//dockHost[@guid='panels']"}) {
        const WXmlNode next = Application().GetRootNode().GetNode(path);
        WXmlDoc bar;
        bar.LoadFromString(L"<toolbar guidRef='second' dock='top'/>");
        next.GetParent().Graft(bar.GetRootNode(), next);
    }
    ShowMain();

    Document document = Open(L"Second");
    ASSERT_TRUE(IsOpen(document, L"second"));
    Drag(document, L"second", freePlace);
    Close(document);
    document = Open(L"Third");
    ASSERT_TRUE(IsOpen(document, L"second"));
    // FindElement searches the frame of the document itself. The bar is open but not found there,
    // so it came back floating and was not also docked again as a new bar.
    EXPECT_FALSE(FrameOf(document)->FindElement(L"second", false, false)) << "it floats";

    FrameOf(document, L"second")->GetVisual()->GetWindow()->PostMessage(WM_CLOSE);
    Run();
    // Two documents follow, because the closed state must also survive a document in which the bar
    // was not open at all.
    for (const wchar_t* name : {L"Fourth", L"Fifth"}) {
        Close(document);
        document = Open(name);
        EXPECT_FALSE(IsOpen(document, L"second")) << "the user has closed it";
    }
}

TEST_F(SingleDocumentTest, ABarThatIsNoLongerShippedStaysForTheItemsThatTheUserAdded) {
    WCmnUI_BarDataMgr& bars = *manager.GetBarDataMgr();
    for (const bool isChanged : {false, true}) {
        const WXmlNode next = Application().GetRootNode().GetNode(L"containers//dockHost[@guid='panels']");
        WXmlDoc bar;
        bar.LoadFromString(L"<toolbar guidRef='second' dock='top'/>");
        next.GetParent().Graft(bar.GetRootNode(), next);
        Document document = Open(L"First");
        ASSERT_TRUE(IsOpen(document, L"second"));
        if (isChanged) bars.FindAppBarData(L"second")->GetCurrentModeData()->InsertItem(L"more", 0, false);
        Close(document);
        uiMgr.CloseAllFrames();
        // Removes the data of the bars and each mention of "second" in the markup, so the bar is
        // known only from what the user's layout contains. It may then appear only in the round in
        // which an item was added to it.
        bars.DeleteAll();
        Application().GetRootNode().DeleteNodes(L"//*[@guid='second' or @guidRef='second']");

        ShowMain();
        document = Open(L"Second");
        EXPECT_EQ(IsOpen(document, L"second"), isChanged);
        Close(document);
        uiMgr.CloseAllFrames();
        bars.DeleteAll();
        // Loads the complete markup again, because the next round needs the bar "second" that was
        // deleted above.
        Start(L"");
    }
}

TEST_F(SingleDocumentTest, AChangeOfWorkspaceRearrangesOpenDocuments) {
    const Document document = Open(L"First");
    const auto save = [&] {
        main->Walk([](IElement* element) { return element->SaveUserState(), true; });
        return User().GetRootNode().GetXml();
    };
    const Str plain = save();
    uiMgr.ShowDocker(L"colors", document.context, false, nullptr);
    uiMgr.ShowDocker(L"texts", document.context, false, nullptr);
    Run();
    Drag(document, L"texts", freePlace);
    const Str rich = save();
    EXPECT_FALSE(User().GetRootNode().DoesNodeExist(L"states/state/frame/placement"))
        << "each change of workspace would leave one";
    WXmlDoc former;
    bool wasRich = true;
    // `wasRich` starts as true because both panels are open. The steps are then: closed, created
    // anew, kept, closed. The panels survive only in the third step, in which the layouts before
    // and after both contain them.
    for (const auto& [workspace, isRich] :
         {std::pair(plain, false), {rich, true}, {rich, true}, {plain, false}}) {
        // The current state has to be saved before the next line that loads the workspace replaces
        // it. The comparison needs both.
        former.LoadFromString(save());
        // A weak pointer becomes empty when its element is deleted. After reloading, it therefore
        // tells whether the same panel is still there or a new one was created under the same id.
        const auto docked = TmsUtils::GetWeak(uiMgr.FindFrame(L"colors", document.context));
        const auto floating = TmsUtils::GetWeak(uiMgr.FindFrame(L"texts", document.context));
        User().LoadFromString(workspace);
        const WorkspaceComparison comparison(former.GetRootNode(), User().GetRootNode());
        ReloadLayouts(*main, &comparison);
        Run();
        EXPECT_TRUE(IsOpen(document));
        EXPECT_EQ(IsOpen(document, L"colors"), isRich);
        EXPECT_EQ(IsOpen(document, L"texts"), isRich);
        EXPECT_EQ(bool(docked), isRich && wasRich) << "the panel keeps its content";
        EXPECT_EQ(bool(floating), isRich && wasRich);
        wasRich = isRich;
    }
    const Document second = Open(L"Second");
    EXPECT_FALSE(IsOpen(second, L"colors")) << "the arrangement of the former workspace is still used";
    uiMgr.ShowDocker(L"colors", document.context, false, nullptr);
    Run();
    Close(document);
    EXPECT_TRUE(IsOpen(Open(L"Third"), L"colors")) << "arranged since then";
}

TEST_F(SingleDocumentTest, AClosingPanelMayCloseADocument) {
    Application()
        .GetRootNode()
        .GetNode(L"dockers/dockerData[@guid='colors']")
        .Attribute(L"@onClose")
        .SetString(L"*Bind(DataSource=PanelTestDS;Path=OnClose;UpdateType=Immediate)");
    // The panel closes its own document when it is closed by hand, then the same during a reload,
    // and finally a different document during a reload.
    for (const auto& [closed, isReload] : {std::pair(0, false), {0, true}, {1, true}}) {
        const Document documents[] = {Open(L"First"), Open(L"Second"), Open(L"Third")};
        uiMgr.ShowDocker(L"colors", documents[0].context, false, nullptr);
        Run();
        // The arrangement of the previous round may be used again, in which the panel already
        // floats. It is dragged only while it is docked.
        if (FrameOf(documents[0], L"colors") == FrameOf(documents[0]))
            Drag(documents[0], L"colors", freePlace);
        // A structured binding cannot be captured directly in C++17, hence the copy in the
        // capture. The array is captured by reference, which suffices because the action runs
        // before the round ends.
        PanelTestDS::action = [&documents, closed = closed] {
            IDataContext::Destroy(documents[closed].context);
        };
        if (isReload) {
            ReloadLayouts(*main, nullptr);
        } else {
            // Sent and not posted, so that the document is destroyed while the call that closes
            // its panel is still running.
            FrameOf(documents[0], L"colors")->GetVisual()->GetWindow()->SendMessage(WM_CLOSE);
        }
        Run();
        // OnClose empties `action`, so an empty one proves that closing the panel really ran it.
        EXPECT_FALSE(PanelTestDS::action);
        for (int i = 0; i < 3; ++i) {
            if (i == closed) continue;
            EXPECT_TRUE(IsOpen(documents[i]));
            IDataContext::Destroy(documents[i].context);
        }
        Run();
    }
}

TEST_F(SingleDocumentTest, TheNextDocumentOpensWhereTheLastOneWas) {
    TestFolder folder;
    // Keeps the stored window places in a temporary folder, so the test neither reads nor changes
    // those of the user. It is reset at the end, before the folder goes out of scope.
    TmsKernel::SetRegistryFile(folder.Wide("registry"));
    ApplicationInfo::Settings().registryKey = L"Suite";
    const Document first = Open(L"First");
    CWnd& frame = *FrameOf(first)->GetVisual()->GetWindow();
    frame.SetWindowPos(nullptr, 120, 130, 700, 500, SWP_NOZORDER);
    const CRect place = RectOf(FrameOf(first));
    Close(first);
    const Document second = Open(L"Second"), third = Open(L"Third");
    EXPECT_EQ(RectOf(FrameOf(second)), place);
    EXPECT_EQ(RectOf(FrameOf(third)).Size(), place.Size());
    EXPECT_GT(RectOf(FrameOf(third)).top, place.top) << "both captions are visible";

    CWnd& large = *FrameOf(third)->GetVisual()->GetWindow();
    // The window now reaches from (140, 150) to (1920, 1080). The next document takes this place
    // again. For the following ones there is no room further down, so they start at the left edge
    // and continue from there with an offset of 27.
    large.SetWindowPos(nullptr, 140, 150, 1780, 930, SWP_NOZORDER);
    Close(third);
    for (const int left : {140, 0, 27})
        EXPECT_EQ(RectOf(FrameOf(Open(L"Next"))).left, left) << "further down there is no room";

    WFrameWindow* const next = FrameOf(Open(L"Next"));
    // New documents take over whether the last saved window was maximized, and also when it no
    // longer is.
    for (const int state : {SW_MAXIMIZE, SW_RESTORE}) {
        next->GetVisual()->GetWindow()->ShowWindow(state);
        main->SaveUserState();
        EXPECT_EQ(FrameOf(Open(L"Next"))->GetVisual()->GetWindow()->IsZoomed(), state == SW_MAXIMIZE);
    }
    uiMgr.CloseAllFrames();
    ApplicationInfo::Settings().registryKey = {};
    TmsKernel::SetRegistryFile({});
}

TEST_F(SingleDocumentTest, TheLogReportsAMissingFrameForDocuments) {
    // Static, because the lambda below has no captures and can reach only a variable with static
    // storage.
    static std::wstring log;
    TmsKernel::SetLog([](std::wstring_view text) { log += text; });
    // Removes the template for document frames before a document opens. No frame can be created
    // for it, and the log must say why.
    Application().GetRootNode().GetNode(L"frame/templates/frame[@category='view+sdi']").Prune();
    IDataContext* const context = Open(L"First").context;
    // The log is reset before the checks, so their own output and later messages do not go into
    // the string.
    TmsKernel::SetLog(nullptr);
    EXPECT_NE(log.find(L"templates in frame: documents cannot open in frames of their own"), log.npos)
        << log.c_str();
    uiMgr.CloseAllFrames();
    IDataContext::Destroy(context);
}
