// Panels beside the documents, docked and floating.

#include "binding/ActiveViewDataContextDS.h"
#include "binding/BindingTracker.h"
#include "binding/IDataContext.h"
#include "binding/ReadBind.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "containers/DockHost.h"
#include "containers/DocumentTabSwitcher.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "containers/ViewHostDS.h"
#include "core/AppEventBroadcaster.h"
#include "core/GenericPrefs.h"
#include "core/IUIItemFactory.h"
#include "frames/Docker.h"
#include "frames/KeptContent.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/frame-place.h"
#include "platform/kernel/registry.h"
#include "platform/kernel/text.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/preferences.h"
#include "platform/windows/desktop.h"
#include "tests/support/folder.h"
#include "uiconfig/WorkspaceComparison.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The %s under templates takes the frame templates that a test passes, and these decide what may
// float. The text goes through Str::Format, so another percent sign in it would be read as a
// conversion. Tests find things by these guids, change nodes by path and replace literal pieces,
// such as the opening of the dockHost named documents. A Replace whose piece is spelled
// differently here would change nothing.
constexpr const wchar_t* layout =
    LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
  <itemData guid="tool" type="button" userCaption="Tool"/><itemData guid="swatches" type="paletteGrid"/><itemData guid="field" type="editBox" length="80"/>
  <itemData guid="value-text" type="statusText" text="*Bind(DataSource=ValueTestDS;Path=Text)"/>
 <itemData guid="if-long" type="button" userCaption="Long" visible="*Bind(DataSource=ValueTestDS;Path=IsLong)"/>
  <itemData guid="press" type="button" appearance="dialog" userCaption="Press"
    onInvoke="*Bind(DataSource=UIMgr;Path=OnShowHideDocker;UpdateType=Immediate)"/>
  <itemData guid="266435b4-6e53-460f-9fa7-f45be187d400" type="separator"/>
  <itemData guid="show-colors" type="checkButton" userCaption="&amp;Colors" check="*Docker('colors')"/>
  <itemData guid="show-texts" type="checkButton" caption="Te&amp;xts" toolTip="*Bind(DataSource=BrokenTestDS;Path=Text)" check="*Docker('texts')"/>
  <itemData guid="more" type="flyout" flyoutBarRef="more-panels"/></items>
<views><viewTemplate guid="drawing" category="document"><item guidRef="tool" dock="top"/></viewTemplate>
  <viewTemplate guid="c35ecbfe-ed73-4beb-8a00-5bc01da13bc7"><item guidRef="tool" dock="top"/></viewTemplate></views>
<dialogs><dialog guid="question"><container><item guidRef="field" dock="top"/></container></dialog></dialogs>
<dockers>
  <dockerData guid="colors" caption="Colors"><item guidRef="tool" dock="top"/></dockerData>
  <dockerData guid="value" caption="Value"><item guidRef="value-text" dock="top"/></dockerData>
  <dockerData guid="texts" caption="Texts &amp;&amp; fonts"><item guidRef="tool" dock="top"/></dockerData>
  <dockerData guid="form" caption="Form" defaultPushButton="press"><item guidRef="field" dock="top"/>
    <viewHost guid="pages" category="view+tab" dock="fill"><viewTemplate category="tab"><item guidRef="press" dock="top"/></viewTemplate>
    </viewHost></dockerData>
  <dockerData guid="tool" caption="There is such an item"><item guidRef="field"/></dockerData>
</dockers>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/></toolbar></commandBarData>
  <commandBarData guid="second" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/></toolbar></commandBarData>
  <commandBarData guid="sometimes" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="if-long"/></toolbar></commandBarData>
  <commandBarData guid="growing" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/><item guidRef="if-long"/></toolbar></commandBarData>
  <commandBarData guid="palette" type="toolbar"><toolbar><item guidRef="swatches"/></toolbar></commandBarData>
  <commandBarData guid="left" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/></toolbar></commandBarData>
  <commandBarData guid="right" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="tool"/></toolbar></commandBarData>
  <commandBarData guid="panel-list" type="menu"><menu><item guidRef="show-colors"/><item guidRef="266435b4-6e53-460f-9fa7-f45be187d400"/>
    <item guidRef="266435b4-6e53-460f-9fa7-f45be187d400"/><item guidRef="tool"/><item guidRef="more"/></menu></commandBarData>
  <commandBarData guid="more-panels" type="menu"><menu><item guidRef="show-texts"/></menu></commandBarData>
</commandBars>
<frame>
  <templates>%s</templates>
  <container guid="Framework_MainFrame-layout" saveLayout="true">
    <dockHost guid="row" orientation="horizontal" categories="toolbar" dock="top">
      <toolbar guidRef="left" dock="top"/><toolbar guidRef="right" dock="top"/></dockHost>
    <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
      <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">
        <viewHost guid="views" category="view+document" tabString="1" dock="fill"/>
      </dockHost>
    </dockHost>
    <toolbar guidRef="bar" dock="top"/>
  </container>
</frame>)xml";
// Panels float when the main frame has a template of this category; with an empty string in its
// place they stay docked, as DraggedOutTheyFloat checks. The contentNode attribute marks where the
// floated content goes. Tests that float whole hosts or columns widen the category by replacing
// text, so its spelling matters to them.
constexpr const wchar_t* floatingFrame =
    LR"xml(<frame category="view+docker"><container guid="float-layout"><dockHost guid="float-host" contentNode="true"
      orientation="horizontal" categories="host+view+docker" dock="fill"/></container></frame>)xml";
// Two categories separated by a comma let this template take a single document as well as a host
// with its documents. Tests that cascade documents, tear them off or drag them back start with it
// instead of floatingFrame.
constexpr const wchar_t* documentFrame =
    LR"xml(<frame category="host+view+document,view+document"><container guid="document-frame"><dockHost guid="document-host" contentNode="true"
      orientation="horizontal" categories="host+view+document" dock="fill"/></container></frame>)xml";

// Comes with a view.
class ViewTestDS : public DataSource<ViewTestDS> {
public:
    // The names registered here are what bind expressions give after Path=, so they must agree
    // with the strings in the layouts. The compiler does not compare the two.
    void FillDataSourceMap() {
        RegisterStringProperty<&ViewTestDS::GetName>(L"Name");
        RegisterMethod<&ViewTestDS::OnQueryClose>(L"OnQueryClose");
    }
    Str GetName() const { return L"A drawing with a name"; }
    // The flag is left as the caller passed it, so this neither permits nor prevents anything; it
    // gives a test a moment in the middle of closing. The function in ask must be set before this
    // is called, as an empty std::function throws std::bad_function_call.
    void OnQueryClose(bool&) { ask(); }
    // Static, because the factory makes the data source and the tests hold no pointer to that
    // object.
    static inline std::function<void()> ask;
};
// The category is the one that tests pass to CreateChildDataContext. Bindings to ViewTestDS
// therefore find something in such a child context, while the two data sources below belong to the
// category frame.
DataSourceFactory<ViewTestDS> viewTestFactory(L"viewTest");

class BrokenTestDS : public DataSource<BrokenTestDS> {
public:
    void FillDataSourceMap() { RegisterStringProperty<&BrokenTestDS::GetText>(L"Text"); }
    // What is thrown is a Str and not a std::exception, so a handler for std::exception alone
    // would let it pass. The tooltip of the item show-texts is bound to this, which means that
    // whatever evaluates that tooltip has to cope with a failing source.
    Str GetText() { throw Str(L"there is no text"); }
};
DataSourceFactory<BrokenTestDS> brokenTestFactory(L"frame");

// One text drives a status text, through Text, and the visibility of the button if-long, through
// IsLong. Tests use it to make panels and bars want more or less room while they are on the
// screen.
class ValueTestDS : public DataSource<ValueTestDS> {
public:
    void FillDataSourceMap() {
        RegisterStringProperty<&ValueTestDS::GetText>(L"Text");
        RegisterIntProperty<&ValueTestDS::IsLong>(L"IsLong");
        // The instance that filled its map last is the one through which SetText tells listeners.
        // A frame whose context has made this data source must exist before SetText is called,
        // because latest is null until then.
        latest = this;
    }
    Str GetText() { return text; }
    // The default "5" has one character and gives 0, which hides the button; "long" has four and
    // gives 1, which shows it.
    int IsLong() const { return text.GetLength() > 1; }
    // The new text is stored before the listeners are told, so that those who read at once get the
    // new value. Both names are announced because IsLong is derived from the same text; without it
    // the button would not follow.
    static void SetText(const Str& value) {
        text = value;
        latest->UpdateListeners(L"Text,IsLong");
    }
    // Shared by the instances and kept from one test to the next, so tests that change it set it
    // back to "5" before they end.
    static inline Str text = L"5";
    static inline ValueTestDS* latest = nullptr;
};
DataSourceFactory<ValueTestDS> valueTestFactory(L"frame");

// The helpers run the message loop after what they do, so that a test can measure at once. A test
// that wants the state before the loop has run must call uiMgr directly.
class DockersTest : public FramesTest {
protected:
    // Takes a finished document and leaves the size of the window as the frame has it. Unlike
    // Start it formats nothing, so tests that edit the layout text do the formatting themselves,
    // before their replacements.
    void StartWith(const wchar_t* documents) {
        Load(documents);
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        // A failed ASSERT_TRUE returns from the function in which it stands, which is why these
        // helpers return void.
        ASSERT_TRUE(main && main->Show());
        Run();
    }
    // The usual beginning: the common layout with the given templates, shown in a window of known
    // place and size. An empty string for the templates means that nothing can float.
    void Start(const wchar_t* templates, bool hasBar = true) {
        Load(Str::Format(layout, templates));
        // This has to come between loading and showing, as the frame is built from the document in
        // its present state.
        if (!hasBar) Application().GetRootNode().GetNode(L"/uiConfig/frame//toolbar").Prune();
        ShowMainFrame();
    }
    void ShowMainFrame() {
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main);
        ASSERT_TRUE(main->Show());
        // The window covers 100,100 to 900,600 on the screen. Tests rely on these numbers, for
        // instance when they take 500,350 as its middle or compare places before and after a new
        // start.
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 800, 500,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
    }
    // Read through a binding, the way a control would get it, so the property that UIMgr publishes
    // is tested along with the count.
    int CountPanels() {
        return Framework::ReadBoundText<int>(manager.GetDataContext(),
                                             L"*Bind(DataSource=UIMgr;Path=NumDockers)");
    }
    // A floating frame may stay in the list for a while without a visual, after its content has
    // gone or while it is hidden. Counting visuals tells what is on the screen, where the size of
    // the list would not.
    int CountShownFrames() {
        return static_cast<int>(std::ranges::count_if(
            main->GetFloatingFrames(), [](IElement* frame) { return frame->GetVisual() != nullptr; }));
    }
    // Returns the id under which the panel is open, or an empty string when it could not be shown.
    // The loop runs before the return, so the panel has its place by then.
    Str ShowDocker(const wchar_t* guid, bool floating = false) {
        const Str id = uiMgr.ShowDocker(WCmnUI_Guid(guid), manager.GetDataContext(), floating, nullptr);
        Run();
        return id;
    }
    // The search starts at the main frame and reaches into its floating frames too, so a panel is
    // found wherever it is. It gives null when there is no such element. Closing, floating or
    // reloading may replace elements, so tests ask again rather than keep the pointer.
    IElement* Find(const wchar_t* guid) { return main->FindElement(guid, false, false); }
    bool IsOpen(const wchar_t* guid) { return uiMgr.IsFrameOpen(guid, manager.GetDataContext()); }
    // Docking is done by the composite item inside an element, not by the element itself, hence
    // the two casts. A null element, one that is no container and one without content give null,
    // so the result can be handed on and checked once.
    static Framework::IDockItem* DockItemOf(IElement* element) {
        auto* const container = dynamic_cast<WContainer*>(element);
        return container && container->GetCompositeItem()
                   ? dynamic_cast<Framework::IDockItem*>(container->GetCompositeItem())
                   : nullptr;
    }
    // Without a dock item the rectangle stays as it was constructed, and two such rectangles
    // compare equal. A test that compares places should therefore also make sure that the element
    // is there.
    static CRect ScreenRect(IElement* element) {
        CRect rect;
        if (Framework::IDockItem* const item = DockItemOf(element)) item->GetScreenRect(rect);
        return rect;
    }
    // Unlike DockItemOf this checks nothing on the way: the element must be a container that has
    // its content, and that content must be an item container with a window.
    static HWND WindowOf(IElement* element) {
        ICompositeItem* const content = dynamic_cast<WContainer*>(element)->GetCompositeItem();
        return content->AsItemContainer()->GetContainerWnd()->m_hWnd;
    }
    // And its own, from the front to the back.
    static std::vector<CRect> WindowsBeside(IElement* element) {
        std::vector<CRect> places;
        const HWND window = WindowOf(element);
        // GW_HWNDFIRST gives the topmost sibling and GW_HWNDNEXT the one below it. The vector thus
        // holds places in stacking order, and comparing two of them notices a window that moved as
        // well as one that was raised.
        for (HWND each = GetWindow(window, GW_HWNDFIRST); each; each = GetWindow(each, GW_HWNDNEXT))
            GetWindowRect(each, &places.emplace_back());
        return places;
    }
    void Close(const wchar_t* guid) {
        uiMgr.CloseDialog(WCmnUI_Guid(guid), 0, manager.GetDataContext());
        Run();
    }
    void ReloadLayout(const WorkspaceComparison* comparison = nullptr) { ReloadLayouts(*main, comparison); }
    // Not owned here. After uiMgr.CloseAllFrames it points to a frame that has gone, until the
    // test assigns what CreateMainFrame returns.
    WMainFrame* main = nullptr;
};

}  // namespace

// Closing and opening again must lead to the same rectangle, and a second panel must join the
// group of the first instead of taking room of its own. A guid without a panel gives an empty id.
TEST_F(DockersTest, OpenBesideTheDocumentsAndCloseAgain) {
    Start(floatingFrame);
    EXPECT_EQ(ShowDocker(L"colors"), L"colors");
    EXPECT_TRUE(IsOpen(L"colors"));
    const CRect place = ScreenRect(Find(L"colors"));
    EXPECT_GE(place.Width(), 291);
    // The rectangle is the window that ShowMainFrame sets: 100 + 800 and 100 + 500 give its right
    // and bottom edges.
    EXPECT_TRUE(CRect(100, 100, 900, 600).PtInRect(place.CenterPoint()));

    Close(L"colors");
    EXPECT_FALSE(IsOpen(L"colors"));
    EXPECT_EQ(CountPanels(), 0);
    ShowDocker(L"colors");
    EXPECT_EQ(CountPanels(), 1);
    EXPECT_EQ(ScreenRect(Find(L"colors")), place);

    ShowDocker(L"texts");
    EXPECT_EQ(Find(L"texts")->GetParent(), Find(L"colors")->GetParent()) << "one behind the other";
    EXPECT_EQ(ShowDocker(L"nonsense"), L"");
}

// The drawing has it, and not the columns that stay.
TEST_F(DockersTest, AColumnOfPanelsTakesItsRoomAlong) {
    Str text = Str::Format(layout, floatingFrame);
    // The matched opening is repeated at the end of the new text, so the documents still follow
    // it. Each of the two panels gets a host of its own in a horizontal dockHost, which puts them
    // side by side instead of one behind the other.
    text.Replace(L"<dockHost guid=\"documents\"",
                 LR"xml(<dockHost guid="columns" orientation="horizontal" dock="right" dockHost.size="(700,0)"
        categories="host+view+docker"><viewHost guid="first" category="view+docker"><dockerData guidRef="colors"/></viewHost>
        <viewHost guid="second" category="view+docker"><dockerData guidRef="texts"/></viewHost></dockHost>
        <dockHost guid="documents")xml");
    text.Replace(L"<frame category=\"", L"<frame category=\"host+view+docker,");  // whole columns float, too
    StartWith(text.c_str());
    // The columns ask for 700, so the usual 800 would leave the documents next to nothing. With
    // 1200 there is room on both sides to gain and lose.
    main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 0, 0, 1200, 700, SWP_NOZORDER | SWP_SHOWWINDOW);
    Run();
    // The measure for the rest of the test. Whatever happens to the neighbour, the room that it
    // frees or needs must come from the documents and not from this panel.
    const int width = ScreenRect(Find(L"colors")).Width();
    Close(L"texts");
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "closed";
    ShowDocker(L"texts");
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "open again";
    // Finds the element anew at each call, since main is replaced when the program starts again in
    // between.
    const auto getDrawingWidth = [&] {
        CRect rect;
        GetWindowRect(WindowOf(Find(L"documents")), &rect);
        return rect.Width();
    };
    const int drawing = getDrawingWidth();
    // Saving has to come before closing, because the state is read from the living frame. The
    // user's document stays in memory and the next frame is built with it. The lambda assigns main
    // itself, so the other lambdas work with the new frame afterwards.
    const auto startAgain = [&] {
        main->SaveUserState();
        uiMgr.CloseAllFrames();
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 0, 0, 1200, 700, SWP_NOZORDER);
        Run();
    };
    // The first pass collapses and opens in the same run. The second starts again between the two,
    // so the width to return to must come out of the saved state.
    for (const bool startsAgain : {false, true}) {
        const auto toggle = [&] {
            dynamic_cast<WViewHost*>(DockItemOf(Find(L"second")))->ToggleCollapsed();
            Run();
            EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "start " << startsAgain;
        };
        toggle();
        EXPECT_GT(getDrawingWidth(), drawing);
        if (startsAgain) startAgain();
        toggle();
        EXPECT_EQ(getDrawingWidth(), drawing);
    }
    // Collapses the second and then the first, and opens them in the same order. After two steps
    // no open panel is left from which the width of the others could be taken.
    for (const wchar_t* const host : {L"second", L"first", L"second", L"first"}) {
        dynamic_cast<WViewHost*>(DockItemOf(Find(host)))->ToggleCollapsed();
        Run();
    }
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "both were collapsed";
    // Six combinations: either panel alone or both, each time with and without a new start between
    // closing and opening. Closing both leaves the column without content, so its width must be
    // remembered apart from its panels.
    for (const std::vector<const wchar_t*>& panels :
         {std::vector{L"texts"}, std::vector{L"colors"}, std::vector{L"texts", L"colors"}})
        for (const bool startsAgain : {false, true}) {
            for (const wchar_t* const panel : panels) Close(panel);
            if (startsAgain) startAgain();
            for (const wchar_t* const panel : panels) ShowDocker(panel);
            EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << panels[0] << " start " << startsAgain;
            EXPECT_EQ(getDrawingWidth(), drawing) << panels[0] << " start " << startsAgain;
        }
    // A third panel is opened floating and then docked into the columns, which have to make room
    // for it and take that room back when it closes.
    ShowDocker(L"value", true);
    dynamic_cast<WDockHost*>(AsContainer(Find(L"columns"))->GetCompositeItem())
        ->DockItem(1, L"right", DockItemOf(Find(L"value")), 0);
    Run();
    Close(L"value");
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "a third one came and went";
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"second")), {}, {300, 300}, nullptr));
    Run();
    EXPECT_EQ(ScreenRect(Find(L"colors")).Width(), width) << "dragged out";
}

// The same value stands in a status bar and in a panel. A text that suddenly wants far more room
// must widen neither the window nor the panel, or the layout would jump whenever a value changes.
TEST_F(DockersTest, AValueThatArrivesLeavesThemAndTheFrameAsWideAsTheyAre) {
    Load(Str::Format(layout, floatingFrame));
    // The status bar is put into the document as the first child of the frame's container. This is
    // why the test loads and shows in two steps instead of calling Start.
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
    // Four doublings make 16 copies of the sentence, more than any of the widths here can hold.
    for (int i = 0; i < 4; ++i) value += value;
    ValueTestDS::SetText(value);
    Run();
    EXPECT_EQ(getWidths(), widths);
    ValueTestDS::SetText(L"5");
}

// Closing a panel may move the keyboard only if the panel had it. First the focus is in the
// document and must stay there; then it is in the panel that closes, and goes to the one that
// comes to the front in the same group.
TEST_F(DockersTest, ClosedFromElsewhereTheyLeaveTheKeyboardThere) {
    Start(floatingFrame);
    ShowDocker(L"colors");
    ShowDocker(L"texts");
    uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    const HWND document = GetFocus();
    ASSERT_TRUE(document);
    Close(L"texts");
    EXPECT_EQ(GetFocus(), document);

    ShowDocker(L"texts");
    EXPECT_NE(GetFocus(), document);
    Close(L"texts");
    // IsChild is true for descendants at any depth, so the test need not know which control of the
    // remaining panel got the focus.
    EXPECT_TRUE(
        IsChild(DockItemOf(Find(L"colors"))->AsUIItem()->GetParentContainerWnd()->m_hWnd, GetFocus()));
}

// Opening a panel takes the focus, collapsing it gives the focus back to the document, and opening
// the collapsed panel again does not take it a second time.
TEST_F(DockersTest, CollapsedTheyLeaveTheKeyboardToTheDocument) {
    Start(floatingFrame);
    uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    const HWND document = GetFocus();
    ASSERT_TRUE(document);
    ShowDocker(L"colors");
    EXPECT_NE(GetFocus(), document);
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    ASSERT_TRUE(host);
    // The first pass collapses and the second opens; the focus is expected in the document after
    // both.
    for (int i = 0; i < 2; ++i) {  // and open again
        host->ToggleCollapsed();
        Run();
        EXPECT_EQ(GetFocus(), document);
    }
}

// Another button may come to lie under the pointer.
TEST_F(DockersTest, ADoubleClickOnTheArrowOnlyCollapses) {
    // The added template gives panel hosts a title bar, and with it the buttons that this test
    // looks for. It goes into the same %s as the floating frame.
    Start((Str(floatingFrame) + LR"(<viewHost category="view+docker" tabString="1" titleBar="1"/>)").c_str());
    ShowDocker(L"colors");
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    auto* const panels = dynamic_cast<WContainer*>(Find(L"panels"))->GetCompositeItem()->AsDockHost();
    ASSERT_TRUE(host && panels->DockItem(0, L"left", host, 0));
    Run();
    CRect place;
    host->GetWindowRect(&place);
    int arrows = 0;
    // Where the arrow lies is not known here, so the test clicks its way along the title in steps
    // of 6 until a click collapses the host. The next click at the same point makes it a double
    // click.
    for (CPoint point(place.left + 3, place.top + 10); point.x < place.right; point.x += 6) {
        // The window is asked for first because an earlier click may have ended it. The comma
        // clicks and then looks at the outcome.
        const bool isArrow = host->GetSafeHwnd() && (Click(point), host->IsCollapsed());
        if (!isArrow) continue;
        Click(point);
        ++arrows;
        break;
    }
    // One hit shows that the arrow was found at all; without this the check that the panel is
    // still there could pass for nothing.
    EXPECT_EQ(arrows, 1);
    EXPECT_TRUE(Find(L"colors"));
}

TEST_F(DockersTest, FloatingOnesGoWithTheirFrame) {
    Start(floatingFrame);
    EXPECT_EQ(ShowDocker(L"texts", true), L"texts");
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_TRUE(RectOf(main->GetFloatingFrames()[0]).PtInRect(ScreenRect(Find(L"texts")).CenterPoint()));
    Close(L"texts");
    Run();
    EXPECT_FALSE(IsOpen(L"texts"));
    // Frames that have lost their content may still be listed. What counts is that none of them
    // has a visual left.
    for (WFrameWindow* frame : main->GetFloatingFrames())
        EXPECT_FALSE(static_cast<IElement*>(frame)->GetVisual()) << "an empty frame stays";
    EXPECT_EQ(ShowDocker(L"texts"), L"texts");
}

// The layout has a button and a panel with the same guid, tool, and the panel cannot be shown.
// Both ways of opening must report this with an empty id and leave neither an open entry nor an
// empty floating frame.
TEST_F(DockersTest, OneThatCannotBeShownDoesNotCountAsOpen) {
    Start(floatingFrame);
    for (const bool floats : {false, true}) {
        EXPECT_EQ(ShowDocker(L"tool", floats), L"");
        EXPECT_FALSE(IsOpen(L"tool"));
        // Frames without content go when the loop has run, so they are counted after it.
        Run();
        EXPECT_EQ(CountShownFrames(), 0);
    }
}

TEST_F(DockersTest, DraggedOutTheyFloat) {
    // The number of frames serves twice: as the expected count, and as the answer to whether
    // floating works at all. In the last case there is a template of the right category, but no
    // contentNode that could take the panel.
    const struct {
        const char* name;
        const wchar_t* templates;
        size_t frames;
    } cases[] = {
        {"with a frame for them", floatingFrame, 1},
        {"without: it stays where it is", L"", 0},
        {"a frame that has no place for anything", LR"(<frame category="view+docker"><container/></frame>)",
         0},
    };
    for (const auto& [name, templates, frames] : cases) {
        SCOPED_TRACE(name);
        Start(templates);
        ShowDocker(L"colors");
        const CRect before = ScreenRect(Find(L"colors"));
        // A floating frame is itself one of the open frames, so their number grows by one when the
        // panel floats and stays the same when it does not. The panel is counted in both cases.
        const size_t surfaces = uiMgr.GetOpenFrames().size();
        const bool floats = main->FloatItem(DockItemOf(Find(L"colors")), before.CenterPoint(),
                                            before.CenterPoint() + CSize(100, 100), nullptr);
        Run();
        EXPECT_EQ(floats, frames == 1);
        EXPECT_EQ(main->GetFloatingFrames().size(), frames);
        EXPECT_EQ(uiMgr.GetOpenFrames().size(), surfaces + frames);
        EXPECT_TRUE(IsOpen(L"colors"));
        if (frames == 0) {
            EXPECT_EQ(ScreenRect(Find(L"colors")), before);
        }
        // Opening a panel as floating is refused for the same reason as dragging it out. The
        // result is then an empty id and not a docked panel.
        EXPECT_EQ(ShowDocker(L"texts", true).IsEmpty(), frames == 0);
        uiMgr.CloseAllFrames();
    }
}

// As when it is dragged right after it was opened.
TEST_F(DockersTest, APanelWithoutAPlaceFloatsAtThePointer) {
    Start(floatingFrame);
    // Called on uiMgr directly because the helper would run the loop and so give the panel its
    // place. The next line makes sure that its host has none yet.
    uiMgr.ShowDocker(L"colors", manager.GetDataContext(), false, nullptr);
    ASSERT_TRUE(ScreenRect(Find(L"colors")->GetParent()->GetElement()).IsRectEmpty());
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"colors")), {0, 0}, {300, 200}, nullptr));
    Run();
    // With no former size and no former place to go by, the frame must still come to lie under the
    // point at which the drag ends.
    EXPECT_TRUE(RectOf(main->GetFloatingFrames().at(0)).PtInRect({300, 200}));
}

TEST_F(DockersTest, EmptyFrameShowsItsGround) {
    Start(L"", false);
    // The first point is the middle of the window, where no document or panel is open, and the
    // second lies outside it on the desktop. Different colors show that the frame paints its own
    // ground.
    EXPECT_NE(display.GetPixel({500, 350}), display.GetPixel({5, 5}));
}

// One floating frame is sized by its edge, moved by its caption and by the title of its panel,
// called off in mid drag and finally docked. The steps build on each other: each takes the
// rectangle that the one before has left.
TEST_F(DockersTest, FloatingFramesAreWorkedWithTheMouse) {
    Start((Str(floatingFrame) + LR"(<viewHost category="view+docker" tabString="1" titleBar="1"/>)").c_str());
    uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    ShowDocker(L"colors");
    ShowDocker(L"texts", true);
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    IElement* const frame = main->GetFloatingFrames()[0];
    // The moves are queued so that they arrive one after another once the button is down. The
    // pointer first goes 3 beyond the target, so the last move is a real one. With VK_CONTROL that
    // key is pressed before the release; with VK_RBUTTON a right click takes the place of the
    // release, and the left button is let go afterwards.
    const auto drag = [&](CPoint from, CPoint to, int key = 0) {
        display.MovePointer(from);
        display.PressButton();
        display.QueueStep([&, to] { display.MovePointer(to + CSize(3, 3)); });
        display.QueueStep([&, to] { display.MovePointer(to); });
        if (key == VK_CONTROL) display.QueueStep([&] { display.Key(VK_CONTROL); });
        display.QueueStep(
            [&, to, key] { key == VK_RBUTTON ? display.Click(to, 2) : display.ReleaseButton(); });
        Run();
        if (key == VK_RBUTTON) display.ReleaseButton();
        Run();
    };
    CRect rect = RectOf(frame);
    EXPECT_LT(ScreenRect(Find(L"texts")).top, rect.top + 35) << "below one title, not two";
    // From 2 inside the right edge to 58 outside it are 60, which is what the width must gain.
    drag({rect.right - 2, rect.CenterPoint().y}, {rect.right + 58, rect.CenterPoint().y});
    EXPECT_EQ(RectOf(frame).Width(), rect.Width() + 60) << "by its edge";
    rect = RectOf(frame);
    drag({rect.left + 40, rect.top + 10}, {rect.left + 140, rect.top + 60});
    EXPECT_EQ(RectOf(frame).TopLeft(), rect.TopLeft() + CSize(100, 50)) << "by its caption";
    // The point 10 inside the right edge of the docked panel, at half its height, is used as the
    // target for docking. Sizing a frame across it must not dock anything, though a drag by the
    // title does.
    const CRect target = ScreenRect(Find(L"colors"));
    const CPoint tabs(target.right - 10, target.CenterPoint().y);
    rect = RectOf(frame);
    drag({rect.right - 2, rect.CenterPoint().y}, tabs, VK_CONTROL);
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u) << "sizing docks nothing";
    const CPoint title(rect.left + 100, ScreenRect(Find(L"texts")).top - 10);
    // The title is gripped 100 from the left edge of the frame and dragged to 20, so that edge
    // ends at 20 - 100 = -80. The height of the pointer does not change, and neither does the top.
    drag(title, {20, title.y});
    EXPECT_EQ(RectOf(frame).TopLeft(), CPoint(-80, rect.top)) << "by its panel's title, off the screen";
    rect = RectOf(frame);
    // The frame now begins at -80, so 90 further right is 10, a point that is still on the screen.
    drag({rect.left + 90, rect.top + 10}, tabs, VK_RBUTTON);
    EXPECT_EQ(RectOf(frame), rect) << "called off with the right button";
    drag({20, title.y}, tabs);
    // Docking and the end of the empty frame take several turns of the loop, so the test waits for
    // up to three.
    for (int i = 0; i < 3 && !main->GetFloatingFrames().empty(); ++i) Run();  // step by step
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    EXPECT_EQ(User().GetRootNode().GetNodes(L"//placement").Count(), 0u)
        << "of a frame that never comes back";
    EXPECT_EQ(Find(L"texts")->GetParent(), Find(L"colors")->GetParent()) << "docked behind the other";

    Close(L"texts");
    // After the former frame has gone for good, a panel must still be able to float in a new one.
    EXPECT_EQ(ShowDocker(L"texts", true), L"texts");
}

// Also at the edge, where a panel could be docked.
TEST_F(DockersTest, WhatSlipsOnATabOrTitleIsAClick) {
    Start((Str(floatingFrame) + LR"(<viewHost category="view+docker" tabString="1" titleBar="1"/>)").c_str());
    ShowDocker(L"colors");
    ShowDocker(L"texts");
    auto* const group = Find(L"colors")->GetParent();
    ASSERT_EQ(Find(L"texts")->GetParent(), group);
    const CRect place = ScreenRect(group->GetElement()), page = ScreenRect(Find(L"texts"));
    // The tabs stand to the right of the page and the title above it, so both points are reckoned
    // from the rectangle of the page. Another 70 further down is the tab of the second panel.
    const CPoint tab(page.right + 10, page.top + 20), title(page.left + 40, page.top - 10);
    const struct {
        CPoint point;
        const wchar_t* active;
        int away = 0;  // until one changes one's mind
    } clicks[] = {{tab, L"colors"},
                  {title, L"colors"},
                  {tab + CSize(0, 70), L"texts"},
                  {tab, L"colors"},
                  {tab, L"colors", -400}};
    // After the press the pointer goes to away, to half of it, and to 5 beside the start. For the
    // first four that is 0, 0 and 5, a slip of the hand. The last goes 400 to the left and comes
    // back. As the button is released near the start, it counts as a click in each case, and the
    // group stays docked where it was.
    for (const auto& [point, active, away] : clicks) {
        display.MovePointer(point);
        display.PressButton();
        Run();
        for (const int way : {away, away / 2, 5}) display.MovePointer(point + CSize(way, 0)), Run();
        display.ReleaseButton();
        Run();
        ASSERT_TRUE(main->GetFloatingFrames().empty());
        EXPECT_EQ(Find(L"texts")->GetParent(), group);
        EXPECT_EQ(ScreenRect(group->GetElement()), place);
        EXPECT_EQ(dynamic_cast<WViewHost*>(DockItemOf(group->GetElement()))->GetActiveId(), active);
    }
}

TEST_F(DockersTest, TheMainFrameLooksActiveWithItsPanels) {
    Start(floatingFrame);
    ShowDocker(L"texts", true);
    const HWND own = main->GetNativeHandle().GetWindow(),
               panel = main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow();
    // The first value is the caption of the main frame and the second that of the panel. A panel
    // in use makes both look active, whereas the main frame in use does so for itself alone.
    const auto look = [&] {
        return std::pair(TmsWindows::IsCaptionActive(own), TmsWindows::IsCaptionActive(panel));
    };
    SetForegroundWindow(panel);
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
    EXPECT_EQ(tips.GetTipWindow(), nullptr) << "in front of a frame that the program shows";
    SetForegroundWindow(panel);
    showTip();
    // Going to another program must take the active look from both captions and remove the tip.
    // SwitchBack at the end undoes this for what follows on the same display.
    display.SwitchAway();
    Run();
    EXPECT_EQ(look(), std::pair(false, false));
    EXPECT_EQ(tips.GetTipWindow(), nullptr) << "in front of the other program";
    display.SwitchBack();
}

// A key pressed in a floating panel could reach the shortcuts by way of the floating frame and of
// the main frame. The item show-colors switches its panel, so a key that is handled twice would
// open the panel and close it again.
TEST_F(DockersTest, ShortcutsSeeAKeyOfAFloatingPanelOnce) {
    Start(floatingFrame);
    WXmlDoc shortcuts;
    shortcuts.LoadFromString(
        LR"(<shortcutKeyTables><table tableID="main">
        <keySequence itemRef="show-texts"><key ctrl="true">k</key><key ctrl="true">t</key></keySequence>
        <keySequence itemRef="show-colors"><key ctrl="true">p</key></keySequence></table></shortcutKeyTables>)");
    // The table has to be in the document before the manager is made available and loads it.
    Application().GetRootNode().Graft(shortcuts.GetRootNode());
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
    ShowDocker(L"form", true);
    SetForegroundWindow(main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow());
    // The focus goes to the edit field of the floating panel, so the keys come from there.
    Click(ItemRect(Find(L"field")).CenterPoint());  // which has no use for them
    const auto press = [&](int key) {
        display.PressKey(VK_CONTROL);
        display.Key(key);
        display.ReleaseKey(VK_CONTROL);
        Run();
    };
    // Ctrl+K begins the sequence Ctrl+K, Ctrl+T, and Ctrl+P does not continue it. The second key
    // must nevertheless work as the shortcut that it is by itself.
    press('K');
    press('P');
    EXPECT_TRUE(IsOpen(L"colors")) << "seen twice, the key would close it again";
    press('P');
    EXPECT_FALSE(IsOpen(L"colors"));
}

TEST_F(DockersTest, DocumentsAreTiledAndCombined) {
    Start(floatingFrame);
    const Str inUse =
        uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    for (int i = 1; i < 5; ++i)
        uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    // Gives the number of documents in each host that has some, as a text: "2 2 1 " means three
    // hosts. Hosts without documents are left out because they go a little later than their last
    // document; the two turns of the loop let the layout settle first.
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
    // Tiling spreads the documents over hosts, so the one in use must be the active one of some
    // host, whichever that is.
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
    // Tiling makes hosts and combining ends them. The number of saved states before and after
    // shows whether the hosts that went have left entries in the user's document.
    const size_t states = User().GetRootNode().GetNodes(L"states/state/*").Count();
    uiMgr.OnTileVertically();
    EXPECT_EQ(counts(), L"2 2 1 ");
    uiMgr.OnCombineWindows();
    EXPECT_EQ(counts(), L"5 ");
    EXPECT_EQ(User().GetRootNode().GetNodes(L"states/state/*").Count(), states)
        << "hosts that are gone left something";

    TmsPref::GenericPrefs preferences;
    CAppPrefManager::GetInstance().OnInitInstance(preferences);
    // With a limit of 0 the documents could go nowhere. The expected "5 " shows that the limit is
    // taken as at least one column. OnExitInstance is called before the local preferences end.
    preferences.Set(L"Framework/TileLimitHorz", 0);
    uiMgr.OnTileHorizontally();
    CAppPrefManager::GetInstance().OnExitInstance();
    EXPECT_EQ(counts(), L"5 ") << "there is always one column";
}

// Each document has a context of its own, and the bindings follow the document that is in use.
// This is tried with a click, by minimizing the frame of one document and by activating that
// document again.
TEST_F(DockersTest, ValuesAreThoseOfTheDocumentInUse) {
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
    // Tiled, both documents are visible, so a click into the middle of either reaches that
    // document and not the one lying in front of it.
    uiMgr.OnTileHorizontally();
    Run();
    for (const auto& [context, id] : documents) {
        display.Click(ScreenRect(Find(id.c_str())).CenterPoint());
        Run();
        EXPECT_EQ(active.GetActiveViewDataContext(), context);
        EXPECT_EQ(DocumentTabSwitcher::Instance().GetOrder().back(), id) << "Ctrl+Tab begins elsewhere";
    }

    const auto& [second, id] = documents.back();
    // The second document was clicked last and is the active one. It gets a frame of its own, so
    // that it can be minimized without the main frame.
    main->FloatItem(DockItemOf(Find(id.c_str())), {200, 200}, {300, 300}, nullptr);
    Run();
    const HWND frame =
        dynamic_cast<WFrameWindow*>(uiMgr.FindFrame(id, nullptr)->GetFrame())->GetNativeHandle().GetWindow();
    ASSERT_NE(frame, uiMgr.GetMainFrameHandle().GetWindow());
    ShowWindow(frame, SW_MINIMIZE);
    Run();
    EXPECT_EQ(active.GetActiveViewDataContext(), documents.front().first) << "nobody sees the other";
    uiMgr.ActivateView(WCmnUI_Guid(id), nullptr);
    EXPECT_FALSE(IsIconic(frame));
    EXPECT_EQ(active.GetActiveViewDataContext(), second);
    // The contexts were made by this test, which therefore destroys them, after the last
    // comparison with their addresses.
    for (const auto& [context, id] : documents) IDataContext::Destroy(context);
}

// The first document is behind the second, so activating it really changes what is in front. This
// happens while a dialog is open, and the dialog must keep the focus.
TEST_F(DockersTest, ADocumentInFrontLeavesTheKeyboardToAQuestion) {
    Start(floatingFrame);
    const auto show = [&] {
        return uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr,
                              WFrameWindow::NoHolder());
    };
    const Str first = show();
    show();
    HWND asked = nullptr, afterwards = nullptr;
    // Queued before the dialog is shown, because ShowDialog comes back when the dialog has closed.
    // The step runs in between, and its Escape is what ends the dialog.
    display.QueueStep([&] {
        asked = GetFocus();
        uiMgr.ActivateView(WCmnUI_Guid(first), nullptr);
        afterwards = GetFocus();
        display.Key(VK_ESCAPE);
    });
    uiMgr.ShowDialog(L"question", manager.GetDataContext());
    // Without this the comparison below would also hold if no window had the focus at either time.
    EXPECT_TRUE(asked);
    EXPECT_EQ(afterwards, asked);
}

// While the user is asked about the other document.
TEST_F(DockersTest, AnEmptyHostMayGoWhileItsFrameCloses) {
    Start(floatingFrame);
    // The query is written into the template before a view is made from it. It calls ViewTestDS,
    // which exists in the child context created below, and through it the function in ask.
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
    // Closing the second document empties its host, but the host is still there after the idle
    // update, as the count of two shows. The question is thus asked while an empty host waits to
    // be removed.
    uiMgr.CloseDialog(WCmnUI_Guid(views[1]), 0, context);
    uiMgr.OnIdleUpdate();
    EXPECT_EQ(main->GetViewHosts(L"view+document").size(), 2u);
    size_t left = 0;
    // Runs the loop from inside the query, as a message box would do. The empty host goes during
    // this, so 2 becomes 1 while QueryCloseViewHostsOfFrame is still at work on the hosts.
    ViewTestDS::ask = [&] {
        for (int i = 0; i < 3; ++i) Run();
        left = main->GetViewHosts(L"view+document").size();
    };
    EXPECT_TRUE(uiMgr.QueryCloseViewHostsOfFrame(main, true));
    EXPECT_EQ(left, 1u);
    IDataContext::Destroy(context);
}

// The host of the last document goes a moment after it.
TEST_F(DockersTest, ADocumentThatFollowsAClosedOneStays) {
    Start(floatingFrame);
    const auto show = [&] {
        return uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr,
                              WFrameWindow::NoHolder());
    };
    show();
    const Str last = show();
    Run();
    uiMgr.OnTileHorizontally();
    Run();
    // The new document is opened after the closing and the idle update, but before the loop runs.
    // The host of the closed one may still be about to go, and the new document must not go with
    // it.
    uiMgr.CloseDialog(WCmnUI_Guid(last), 0, manager.GetDataContext());
    uiMgr.OnIdleUpdate();
    const Str next = show();
    Run();
    Run();
    EXPECT_TRUE(IsOpen(next.c_str()));
}

TEST_F(DockersTest, FloatingFramesAreHiddenAndComeBack) {
    Start(floatingFrame);
    ShowDocker(L"texts", true);
    const CRect place = RectOf(main->GetFloatingFrames()[0]);
    // This listener throws an int when it is told that a frame was destroyed. Hiding has to carry
    // on regardless, and the frame must come back afterwards with its content and its place.
    const TmsUtils::Delegate<void()> failing(nullptr, [](void*) { throw 1; });
    IAppEventBroadcaster::GetInstance().AddListener(L"SubFrameDestroyed", failing);
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, true);
    Run();
    IAppEventBroadcaster::GetInstance().RemoveListener(L"SubFrameDestroyed", failing);
    EXPECT_FALSE(IsOpen(L"texts"));
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, false);
    Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_TRUE(IsOpen(L"texts"));
    EXPECT_EQ(RectOf(main->GetFloatingFrames()[0]), place);

    // Saved and reloaded while hidden: the frames of the new layout must stay out of sight as
    // well, and appear once hiding ends.
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, true);
    main->SaveUserState();
    ReloadLayout();
    Run();
    EXPECT_EQ(CountShownFrames(), 0) << "of the next workspace";
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, false);
    Run();
    EXPECT_TRUE(IsOpen(L"texts"));

    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, true);
    Run();
    // The panel of a hidden frame is opened docked. When the frames return, there must be no
    // second place for it, and no empty frame either.
    ShowDocker(L"texts");
    uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, false);
    Run();
    EXPECT_EQ(CountShownFrames(), 0) << "it is open elsewhere now";
    EXPECT_TRUE(IsOpen(L"texts"));
}

// Rebuilds by hand what an older workspace holds: the place of the frame stands in the user's
// configuration instead of with the saved frame, and the saved node has other attributes.
TEST_F(DockersTest, FloatingFramesOfAnOlderWorkspaceStandWhereTheyDid) {
    Start(Str(floatingFrame).Replace(L"=\"view+docker\"", L"=\"host+view+docker,view+docker\"").c_str());
    ShowDocker(L"texts", true);
    // The second pair is a size and not a corner: 300 + 330 and 200 + 220 give the right and
    // bottom edges 630 and 420 that are expected below.
    manager.GetFrameWorkMgrPriv()->GetUserUIConfig().GetFloatingFrames() = {
        {WCmnUI_Guid(main->GetFloatingFrames()[0]->IElement::GetId()), {{300, 200}, {330, 220}}}};
    main->SaveUserState();
    const WXmlNode saved = User().GetRootNode().GetNode(L"states//float/frame");
    saved.Attribute(L"@category").SetString(L"view+docker");
    saved.Attribute(L"@userVisibility").Delete();
    // A saved frame may carry an expression for the time when it is shown. If the reload ran this
    // one, it would switch the panels to hidden, which the check after the reload would notice.
    saved.Attribute(L"@onShow").SetString(L"*Bind(DataSource=UIMgr;Path=OnShowHideDocker)");
    ReloadLayout();
    Run();
    EXPECT_FALSE(uiMgr.IsHidden(IUserInterfaceMgr::HideKind_Dockers)) << "a workspace runs nothing by itself";
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_EQ(RectOf(main->GetFloatingFrames()[0]), CRect(300, 200, 630, 420));
}

// The next run begins with what the user's document says.
TEST_F(DockersTest, ArrangementSurvivesTheProgram) {
    for (const bool isHidden : {false, true}) {
        SCOPED_TRACE(isHidden ? "floating frames were put aside" : "as usual");
        Start(floatingFrame);
        ShowDocker(L"texts", true);
        ShowDocker(L"value", true);
        // The frame of texts was opened first and would lie below that of value. Raising it makes
        // sure that the order after the next start comes from the saved state and not from the
        // order of creation.
        BringWindowToTop(main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow());
        ShowDocker(L"colors");
        auto* const row =
            dynamic_cast<WDockHost*>(dynamic_cast<WContainer*>(Find(L"row"))->GetCompositeItem());
        // A width of 300 for the left bar moves the right one, so the place of the right bar tells
        // later whether this size was kept.
        row->SetChildSize(L"left", {300, 0}, true);
        Run();
        const CRect place = ScreenRect(Find(L"colors")), bar = ScreenRect(Find(L"right"));
        uiMgr.SetHidden(IUserInterfaceMgr::HideKind_FloatingFrames, isHidden);
        main->SaveUserState();
        uiMgr.CloseAllFrames();
        // Both documents go through their text form, as when one run writes them and the next one
        // reads them. Nothing that merely hung on to a node in memory can survive this.
        const Str saved = User().GetRootNode().GetXml();
        Application().LoadFromString(Str(L"<uiConfig>") + Str::Format(layout, floatingFrame) +
                                     L"</uiConfig>");
        User().LoadFromString(saved);
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        Run();
        EXPECT_EQ(main->GetFloatingFrames().size(), 2u);
        EXPECT_TRUE(main->GetTopmostFloatingFrame(~0u)->FindElement(L"texts", false, false));
        // The same place and size as in ShowMainFrame; the rectangles are in screen coordinates
        // and could not be compared otherwise.
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 800, 500,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
        EXPECT_TRUE(IsOpen(L"colors"));
        EXPECT_EQ(ScreenRect(Find(L"colors")), place);
        EXPECT_EQ(ScreenRect(Find(L"right")), bar);
        uiMgr.CloseAllFrames();
    }
}

// Made while no view was open.
TEST_F(DockersTest, ControlsOfAViewComeWithIt) {
    Load(
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="name" type="statusText" text="*Bind(DataSource=ViewTestDS;Path=Name)"/>
          <itemData guid="title" type="statusText" text="*Xpr(ViewTestDS.Name)"/>
          <itemData guid="bar-name" type="statusText" text="*Bind(DataSource=ViewTestDS;Path=Name)"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="bar-name"/></toolbar></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout"><toolbar guidRef="bar" dock="top"/>
          <container guid="plain" dock="top"><item guidRef="name" dock="left"/>
            <item guidRef="title" dock="left"/></container></container></frame>)xml");
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    // Measures the toolbar's item through the data of its bar instance: the first bundle of the
    // current mode, and the item at index 1 in it. While there is no instance, bundle or item the
    // width counts as 0, which also satisfies the check for an empty text.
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

    IDataContext* const view = manager.GetDataContext()->CreateChildDataContext(L"View", L"viewTest");
    auto& active = *Framework::FindDataSource<ActiveViewDataContextDS>(manager.GetDataContext());
    // Making the child context the active one is what lets the bindings at the frame find
    // ViewTestDS. No view is opened for it.
    active.put_ActiveViewDataContext(view);
    Run();
    Run();
    EXPECT_GT(ItemRect(Find(L"name")).Width(), 60);
    EXPECT_GT(ItemRect(Find(L"title")).Width(), 60);
    EXPECT_GT(widthOnBar(), 60);
    // The active context is taken back before it is destroyed, so that no binding is left with one
    // that has gone.
    active.put_ActiveViewDataContext(nullptr);
    IDataContext::Destroy(view);
}

// The user's state was saved with one set of bars and panels, and the next start has others. What
// is new must find a place, what the user has closed must stay closed, and what no longer exists
// must disappear from the state.
TEST_F(DockersTest, ANewerDocumentBringsItsBarsAndPanelsAndTakesOthers) {
    Start(floatingFrame);
    ShowDocker(L"colors", true);
    EXPECT_EQ(main->GetFloatingFrames().size(), 1u);
    for (const wchar_t* bar : {L"left", L"right"}) Close(bar);
    main->SaveUserState();
    uiMgr.CloseAllFrames();
    // The saved panel gets a mark that it is absent, and its data is taken out of the document
    // below. The last check expects that saving then drops it. Panels that are missing for one
    // start without this mark keep their place, as WhatIsAbsentForOneStartComesBackToItsPlace
    // shows.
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
    // The bar third is a copy of second. It is appended as the last child, which is how the next
    // line finds it to give it a guid of its own.
    root.GetNode(L"commandBars").Graft(root.GetNode(L"commandBars/*[@guid='second']").Clone(true));
    root.GetNode(L"commandBars/*[last()]").Attribute(L"@guid").SetString(L"third");
    const WXmlNode panels = root.GetNode(L"frame//dockHost[@guid='panels']");
    // The new row goes in front of the panels, the new host among them, and the bar third into the
    // existing row. The user closed both bars of that row, so its opening is tested as well.
    panels.GetParent().Graft(parts.GetRootNode().GetNode(L"dockHost"), panels);
    panels.Graft(parts.GetRootNode().GetNode(L"viewHost"));
    root.GetNode(L"frame//dockHost[@guid='row']").Graft(parts.GetRootNode().GetNode(L"toolbar"));
    main = uiMgr.CreateMainFrame(root.GetNode(L"frame"), manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    ASSERT_GT(ScreenRect(Find(L"second")).Height(), 10);
    EXPECT_GE(ScreenRect(Find(L"second")).top, ScreenRect(Find(L"third")).bottom);
    // The new row names right and second, but right already has a place in the saved row, although
    // it is closed. So a single child is left here.
    EXPECT_EQ(AsContainer(Find(L"new-row"))->GetChildren().size(), 1u) << "the other one has its place";
    EXPECT_TRUE(IsOpen(L"third")) << "in a row that was closed";
    EXPECT_FALSE(IsOpen(L"left"));
    EXPECT_TRUE(IsOpen(L"texts"));
    EXPECT_EQ(CountShownFrames(), 0) << "nothing would be in it";
    main->SaveUserState();
    EXPECT_FALSE(User().GetRootNode().DoesNodeExist(L"states//*[@guidRef='colors']"));
}

// A vertical column beside the documents, with colors above value, each in a host of its own. The
// tests that use it add to the hosts first, second and column by these guids.
static Str MakeLayoutWithColumn() {
    Str text = Str::Format(layout, floatingFrame);
    text.Replace(
        L"<dockHost guid=\"documents\"",
        LR"xml(<dockHost guid="column" orientation="vertical" dock="right" categories="host+view+docker">
          <viewHost guid="first" category="view+docker" dock="top"><dockerData guidRef="colors"/></viewHost>
          <viewHost guid="second" category="view+docker" dock="fill"><dockerData guidRef="value"/></viewHost></dockHost>
        <dockHost guid="documents")xml");
    return text;
}

TEST_F(DockersTest, ACollapsedColumnStaysSoWithWhatANewerDocumentAdds) {
    StartWith(MakeLayoutWithColumn().c_str());
    const auto isCollapsed = [&](const wchar_t* guid) {
        return dynamic_cast<WViewHost*>(DockItemOf(Find(guid)))->IsCollapsed();
    };
    // One switch is enough for the column: with the first host the second collapses too, which the
    // assertion makes sure of before the state is saved.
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
    // The dockHost around the column gets another guid, so the saved one and the one in the
    // document no longer match by name. The new host must be put into the saved column all the
    // same, and be collapsed like its neighbours.
    frame.GetNode(L".//dockHost[@guid='panels']").Attribute(L"@guid").SetString(L"renamed");
    main = uiMgr.CreateMainFrame(frame, manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    for (const wchar_t* const guid : {L"first", L"second", L"third"}) EXPECT_TRUE(isCollapsed(guid)) << guid;
    EXPECT_EQ(Framework::ReadBoundText<int>(manager.GetDataContext(),
                                            L"*Bind(DataSource=UIMgr;Path=CollapseDockers)"),
              1);
}

TEST_F(DockersTest, WhatANewerDocumentAddsComesToTheHostsThatTheUserHas) {
    Str text = MakeLayoutWithColumn();
    text.Replace(L"<frame category=\"", L"<frame category=\"host+view+docker,");  // whole columns float, too
    StartWith(text.c_str());
    // With the second host floated out, the column holds a single panel and goes, after a few
    // turns of the loop. What the newer document adds must then be placed without it.
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"second")), {}, {300, 300}, nullptr));
    for (int i = 0; i < 3; ++i) Run();
    ASSERT_FALSE(Find(L"column")) << "one panel needs none";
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
        L"dock='fill'><item guidRef='press' dock='top'/></dockHost></new>");
    const WXmlNode panels = documents.GetParent();
    // Puts the two nested hosts where the documents were and then moves the documents into the
    // inner one, so the new bars lie around the documents. The order matters, because documents
    // marks the place at which outer is inserted.
    const WXmlNode outer = panels.Graft(added.GetRootNode().GetNode(L"dockHost"), documents);
    outer.GetNode(L"dockHost").Graft(documents);
    // Graft moves a node instead of copying it. The first dockHost has left the added document by
    // now, so the same path gives strip here. Likewise the panels leave their old parent when they
    // are put into strip.
    const WXmlNode strip = panels.GetParent().Graft(added.GetRootNode().GetNode(L"dockHost"), panels);
    strip.Graft(panels);
    // The user still has the host first, with colors in it, so the new panel must join it as a
    // further tab.
    frame.GetNode(L".//viewHost[@guid='first']").Graft(added.GetRootNode().GetNode(L"dockerData"));
    main = uiMgr.CreateMainFrame(frame, manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    EXPECT_TRUE(IsOpen(L"texts"));
    EXPECT_EQ(Find(L"texts")->GetParent(), Find(L"colors")->GetParent()) << "in the group that it belongs to";
    CRect place;
    GetWindowRect(WindowOf(Find(L"documents")), &place);
    EXPECT_TRUE(IsOpen(L"growing"));
    EXPECT_TRUE(IsOpen(L"palette"));
    // In around these are the container with the button, the bar growing and the documents, which
    // makes 3. In strip they are the button and the panels, which makes 2.
    for (const auto& [host, parts] : {std::pair(L"around", 3u), {L"strip", 2u}}) {
        ASSERT_TRUE(Find(host)) << host;
        EXPECT_EQ(AsContainer(Find(host))->GetChildren().size(), parts) << host;
    }
    EXPECT_EQ(ScreenRect(Find(L"growing")).bottom, place.top);
    EXPECT_EQ(ScreenRect(Find(L"growing")).left, place.left);
}

TEST_F(DockersTest, EachSavingKeepsThePlaceOfTheMainFrame) {
    TestFolder folder;
    // The registry is kept in a file in the test's folder, and the key is set before the frame
    // starts, so that what is read and written belongs to this test.
    TmsKernel::SetRegistryFile(folder.Wide("registry"));
    ApplicationInfo::Settings().registryKey = L"Suite";
    Start(L"");
    // Saves twice at different places, since a first saving that worked says nothing about the one
    // that follows. SWP_NOSIZE makes the two zeros for the size count for nothing.
    for (const int left : {150, 250}) {
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, left, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        main->SaveUserState();
        const auto place = Glazier::PlaceInPreferences(main->IElement::GetId()).Read();
        EXPECT_EQ(place ? place->rect.left : 0, left);
    }
    // The frames close while the key and the file are still those of the test; both are reset
    // after that.
    uiMgr.CloseAllFrames();
    ApplicationInfo::Settings().registryKey = {};
    TmsKernel::SetRegistryFile({});
}

// As when an add-on was not found for once, or a component of the program did not load.
TEST_F(DockersTest, WhatIsAbsentForOneStartComesBackToItsPlace) {
    const Str templates =
        Str(floatingFrame) +
        LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)";
    // Imitates a start with or without its add-ons. The bar second is taken out of the document
    // each time and comes back through the factory if the start is complete. Otherwise the panels
    // and the bar left are removed as well.
    const auto bring = [&](bool isComplete) {
        const WXmlNode root = Application().GetRootNode();
        const WXmlNode bar = root.GetNode(L"commandBars/commandBarData[@guid='second']");
        bar.Prune();
        if (!isComplete)
            return void(root.DeleteNodes(L"dockers/dockerData|commandBars/commandBarData[@guid='left']"));
        manager.GetInterface<_ICmnUI_UIItemFactory>()->AddCommandBar(bar);
    };
    Start(templates.c_str());
    bring(true);
    ShowDocker(L"colors");
    ShowDocker(L"texts", true);
    uiMgr.ShowToolbar(L"second", {}, manager.GetDataContext(), nullptr);
    auto* const row = dynamic_cast<WDockHost*>(dynamic_cast<WContainer*>(Find(L"row"))->GetCompositeItem());
    row->SetChildSize(L"left", {300, 0}, true);
    Run();
    // Five places to compare: a docked and a floating panel, the two bars of a row, where left has
    // a width set by hand, and a floating bar.
    const auto places = [&] {
        return std::vector{ScreenRect(Find(L"colors")), ScreenRect(Find(L"texts")), ScreenRect(Find(L"left")),
                           ScreenRect(Find(L"right")), ScreenRect(Find(L"second"))};
    };
    const std::vector<CRect> before = places();
    // The old bars are deleted so that the new start makes them from its own documents. What is
    // missing has to be removed before the frame is created, and the user's state is put back from
    // its text.
    const auto startAgain = [&](bool isComplete) {
        main->SaveUserState();
        uiMgr.CloseAllFrames();
        manager.GetBarDataMgr()->DeleteAll();
        const Str saved = User().GetRootNode().GetXml();
        Application().LoadFromString(Str(L"<uiConfig>") + Str::Format(layout, templates) + L"</uiConfig>");
        bring(isComplete);
        User().LoadFromString(saved);
        User().GetRootNode().DeleteNodes(L"commandBars");  // they are as shipped
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 800, 500,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
        Run();
    };
    // During the incomplete start nothing of the missing parts may show, not even an empty frame.
    // Saving at its end must still keep their places, as the complete start that follows expects
    // the same five rectangles.
    startAgain(false);
    EXPECT_EQ(CountPanels(), 0);
    EXPECT_EQ(CountShownFrames(), 0);
    EXPECT_EQ(ShowDocker(L"colors"), L"");
    startAgain(true);
    EXPECT_EQ(places(), before);

    // Destroying a frame is a decision and not an absence, so these two must not return with the
    // next start. The panel can nevertheless be opened when somebody asks for it.
    for (const wchar_t* const guid : {L"colors", L"left"}) uiMgr.DestroyFrame(guid, manager.GetDataContext());
    startAgain(true);
    EXPECT_FALSE(IsOpen(L"colors") || IsOpen(L"left")) << "the program has closed them for good";
    EXPECT_TRUE(IsOpen(L"right"));
    EXPECT_EQ(ShowDocker(L"colors"), L"colors");
}

// The bar has one item, visible while the text is longer than one character. Its frame is kept in
// the list throughout and just changes between shown and hidden, so that the bar has a frame to
// come back to.
TEST_F(DockersTest, AFloatingBarIsThereWhileItShowsAnItem) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    const CPoint corner(300, 300);
    uiMgr.ShowToolbar(L"sometimes", {}, manager.GetDataContext(), &corner);
    for (const wchar_t* const text : {L"5", L"long", L"5", L"long"}) {
        ValueTestDS::SetText(text);
        Run();
        ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
        const HWND frame = main->GetFloatingFrames().front()->GetNativeHandle().GetWindow();
        EXPECT_EQ(IsWindowVisible(frame) != 0, ValueTestDS::text == L"long");
    }
    ValueTestDS::SetText(L"5");
}

TEST_F(DockersTest, AFloatingBarIsSeenWhenItWasEmptiedAndNotWhenItsAddOnIsAbsent) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    const CPoint corner(300, 300);
    // Both bars have nothing to show, for different reasons. One has no items and must be seen, or
    // nobody could put any into it. The other has an item for which there is no data, and its
    // frame stays hidden.
    for (const bool isAbsent : {false, true}) {
        WXmlDoc bar;
        bar.LoadFromString(
            Str::Format(L"<commandBarData guid='%s' type='toolbar'><toolbar>%s</toolbar></commandBarData>",
                        isAbsent ? L"waits" : L"emptied", isAbsent ? L"<item guidRef='absent'/>" : L""));
        manager.GetInterface<_ICmnUI_UIItemFactory>()->AddCommandBar(bar.GetRootNode());
        uiMgr.ShowToolbar(isAbsent ? L"waits" : L"emptied", {}, manager.GetDataContext(), &corner);
        Run();
        // Each pass adds a frame, and the newest is the last one in the list.
        const HWND frame = main->GetFloatingFrames().back()->GetNativeHandle().GetWindow();
        EXPECT_EQ(IsWindowVisible(frame) != 0, !isAbsent);
    }
}

// The bar is moved against the right edge of the screen and then gets a second button. It has to
// move left to stay on the screen, and return to exactly the former rectangle when the button
// goes.
TEST_F(DockersTest, AFloatingBarComesBackToItsPlaceWhenItHasRoomAgain) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    const CRect screen = display.GetMonitors().front().bounds;
    const CPoint corner(300, 300);
    uiMgr.ShowToolbar(L"growing", {}, manager.GetDataContext(), &corner);
    Run();
    const HWND frame = main->GetFloatingFrames().front()->GetNativeHandle().GetWindow();
    const auto rectOf = [frame] {
        CRect rect;
        ::GetWindowRect(frame, &rect);
        return rect;
    };
    ::SetWindowPos(frame, nullptr, screen.right - rectOf().Width(), 300, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    const CRect before = rectOf();
    ValueTestDS::SetText(L"long");
    Run();
    EXPECT_TRUE(rectOf().left < before.left && rectOf().right <= screen.right);
    ValueTestDS::SetText(L"5");
    Run();
    EXPECT_TRUE(rectOf() == before);
}

TEST_F(DockersTest, AChangedBarThatIsShippedNoLongerStaysForWhatTheUserHadPutThere) {
    Start(L"");
    const Str shipped = Application().GetRootNode().GetXml();
    // The attribute shippedItems lists what the bar had when it was shipped. An item that is not
    // in the list, or that has a plus sign there, is the user's and keeps the bar. So tool stays
    // against |other| and |+tool| but not against |tool|.
    const struct {
        const wchar_t *item, *shipped;
        bool stays;
    } cases[] = {{L"tool", L"|other|", true},
                 {L"tool", L"|tool|", false},
                 {L"tool", L"|+tool|", true},  // before it was shipped there
                 {L"macro", L"", true},
                 {L"gone", L"", false}};
    for (const auto& [item, shippedItems, stays] : cases) {
        uiMgr.CloseAllFrames();
        manager.GetBarDataMgr()->DeleteAll();
        Application().LoadFromString(shipped);
        // Neither bar is shipped any longer, so whatever is left of them comes from the user's
        // document below.
        Application().GetRootNode().DeleteNodes(L"commandBars/*[@guid='left' or @guid='right']");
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
        EXPECT_TRUE(IsOpen(L"right")) << "the user made it, and has yet to fill it";
    }
}

// The dragged bar is dropped 3 inside the upper or lower edge of the other one. It must get a row
// above or below, and the other bar must keep its size and not be turned upright.
TEST_F(DockersTest, ABarDroppedAtTheEdgeOfAnotherGetsARowOfItsOwn) {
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
        const CRect first = ScreenRect(Find(L"first")), dragged = ScreenRect(Find(L"dragged"));
        display.MovePointer({dragged.left + 5, dragged.CenterPoint().y});
        display.PressButton();
        Run();
        // The pointer stops 60 below the target before it goes there, so the drop is decided by
        // the last position and not by the first one after the press.
        for (const int distance : {60, 0}) {
            display.MovePointer(
                {first.CenterPoint().x, isAbove ? first.top + 3 + distance : first.bottom - 3 + distance});
            Run();
        }
        display.ReleaseButton();
        Run();
        const CRect stays = ScreenRect(Find(L"first")), dropped = ScreenRect(Find(L"dragged"));
        EXPECT_EQ(stays.Size(), first.Size()) << "it still lies";
        EXPECT_TRUE(isAbove ? dropped.bottom <= stays.top : dropped.top >= stays.bottom);
        EXPECT_EQ(dropped.Height(), dragged.Height());
        uiMgr.CloseAllFrames();
    }
}

TEST_F(DockersTest, ABarThatHasGoneLeavesTheNextFloatingOne) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    uiMgr.ShowToolbar(L"second", {}, manager.GetDataContext(), nullptr);
    Run();
    main->FloatItem(DockItemOf(Find(L"bar")), {300, 300}, {400, 400}, nullptr);
    Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 2u);
    main->SaveUserState();
    uiMgr.CloseAllFrames();

    // The saved layout now refers to a bar for which there is no data. One of the two floating
    // frames thus has nothing to show, and the other one must appear in spite of it.
    const WXmlNode saved = User().GetRootNode().GetNode(L"//float//toolbar[@guidRef='second']");
    saved.Attribute(L"@guidRef").SetString(L"gone");
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"frame"), manager.GetDataContext(),
                                 nullptr, false);
    ASSERT_TRUE(main && main->Show());
    EXPECT_EQ(CountShownFrames(), 1);
}

// Items stand beside a toolbar in a container with a guid, directly in the frame, and in a
// container without a guid. The user's state keeps the toolbar and its container; the items have
// to come from the shipped layout again, at the same places.
TEST_F(DockersTest, WhatStandsBetweenTheBarsComesBack) {
    Load(
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="tool" type="button" userCaption="Tool"/><itemData guid="other" type="button" userCaption="Other"/>
          <itemData guid="loose" type="button" userCaption="Loose"/><itemData guid="unnamed" type="button" userCaption="Unnamed"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar/></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout" saveLayout="true"><container guid="plain" dock="top">
          <item guidRef="tool"/><toolbar guidRef="bar"/><item guidRef="other"/></container>
          <item guidRef="loose" dock="top"/><container dock="top"><item guidRef="unnamed"/></container></container></frame>)xml");
    std::vector<CRect> places[2];
    // The first start has no saved state, and the second is built with what the first one saved.
    // Equal places show that the two ways of building agree.
    for (const int start : {0, 1}) {
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        Run();
        for (const wchar_t* item : {L"tool", L"other", L"loose", L"unnamed"}) {
            places[start].push_back(ItemRect(Find(item)));
            EXPECT_GT(places[start].back().Height(), 10);
        }
        main->SaveUserState();
        uiMgr.CloseAllFrames();
    }
    EXPECT_EQ(places[0], places[1]);
    EXPECT_TRUE(User().GetRootNode().DoesNodeExist(L"states//container[@guid='plain']/toolbar"));
    EXPECT_FALSE(User().GetRootNode().DoesNodeExist(L"states//item"));
}

// HideDockers serves here as a switch that a test can turn, and the bar is visible while it is on.
// The lookup passes true as its second argument and is expected to give null for a bar that is
// hidden.
TEST_F(DockersTest, BarsComeAndGoAsTheirSourceSays) {
    Load(
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="tool" type="button" userCaption="Tool"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar">
          <toolbar visible="*Bind(DataSource=UIMgr;Path=HideDockers)"><item guidRef="tool"/></toolbar></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout"><toolbar guidRef="bar" dock="top"/></container></frame>)xml");
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    for (const bool isShown : {false, true, false, true}) {
        uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Dockers, isShown);
        Run();
        EXPECT_EQ(main->FindElement(L"bar", true, false) != nullptr, isShown);
    }
}

TEST_F(DockersTest, WhatADockHostBindsWorksAtEachStart) {
    Load(
        LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
          <itemData guid="tool" type="button" userCaption="Tool"/></items>
        <commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="tool"/></toolbar></commandBarData></commandBars>
        <frame><container guid="Framework_MainFrame-layout" saveLayout="true">
          <dockHost guid="row" visible="*Bind(DataSource=UIMgr;Path=HideDockers)" orientation="horizontal" categories="toolbar" dock="top">
            <toolbar guidRef="bar" dock="left"/></dockHost></container></frame>)xml");
    // The first frame is built from the shipped layout and the later ones with the saved one. The
    // binding of the dockHost has to work again in each of them, and not be replaced by the
    // visibility at the time of saving.
    for (int start = 0; start < 3; ++start) {
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        for (const bool isShown : {false, true}) {
            uiMgr.SetHidden(IUserInterfaceMgr::HideKind_Dockers, isShown);
            Run();
            EXPECT_EQ(main->FindElement(L"bar", true, false) != nullptr, isShown) << start;
        }
        main->SaveUserState();
        uiMgr.CloseAllFrames();
    }
}

// Return in a field presses the button on one of the panel's pages, also when the panel was closed meanwhile.
TEST_F(DockersTest, PanelsComeBackWithAllTheyHold) {
    Start(floatingFrame);
    for (const bool isPressed : {true, false}) {
        ShowDocker(L"form");
        EXPECT_GT(ItemRect(Find(L"press")).Height(), 10);
        Click(ItemRect(Find(L"field")).CenterPoint());
        display.Key(VK_RETURN);
        Run();
        EXPECT_EQ(uiMgr.IsHidden(IUserInterfaceMgr::HideKind_Dockers), isPressed);
        Close(L"form");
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
        // Takes the place for documents out of the frame's own node after the state was saved, so
        // the next layout has none to offer. The open document must survive even then.
        if (!hasPlace) main->GetNode().GetNode(L".//dockHost[@guid='documents']").Prune();
        ReloadLayout();
        Run();
        EXPECT_TRUE(IsOpen(view.c_str()));
        EXPECT_TRUE(IsOpen(L"texts"));
        EXPECT_TRUE(IsChild(main->GetNativeHandle().GetWindow(), GetFocus())) << "a panel has the keyboard";
        uiMgr.CloseAllFrames();
    }
}

TEST_F(DockersTest, AltLeavesADocumentInItsOwnFrameActive) {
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
    // Two views are opened so that one stays in the main frame while the other floats. The menu
    // bar could then take the wrong one for the document in use.
    for (int i = 0; i < 2; ++i) {
        view =
            uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
    }
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(view.c_str())), {0, 0}, {300, 200}, nullptr));
    uiMgr.ActivateView(WCmnUI_Guid(view), nullptr);
    Run();
    const HWND frame = GetActiveWindow();
    const Str host = uiMgr.GetActiveHostId(L"view+document");
    // Alt activates the main frame, where the menu bar is, and a second Alt returns to the
    // document's frame. In between the active host must remain that of the floating document, or
    // commands of the menu would go to the other one.
    display.Key(VK_MENU);
    Run();
    EXPECT_NE(GetActiveWindow(), frame) << "the keyboard is in the menu bar";
    EXPECT_EQ(uiMgr.GetActiveHostId(L"view+document"), host) << "whose commands are for the same document";
    display.Key(VK_MENU);
    Run();
    EXPECT_EQ(GetActiveWindow(), frame);
}

// The panel is part of the shipped layout, and no user has opened it. It has an edit field that
// could take the focus, yet its host must not count as the active one.
TEST_F(DockersTest, PanelsOfAFirstStartLeaveTheKeyboard) {
    StartWith(
        LR"xml(<items><itemData guid="field" type="editBox" length="80"/></items>
        <dockers><dockerData guid="form" caption="Form"><item guidRef="field" dock="top"/></dockerData></dockers>
        <frame><container guid="Framework_MainFrame-layout">
          <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
            <viewHost guid="host" category="view+docker" tabString="1" dock="fill"><dockerData guidRef="form"/></viewHost>
          </dockHost></container></frame>)xml");
    EXPECT_TRUE(IsOpen(L"form"));
    EXPECT_EQ(uiMgr.GetActiveHostId(L"view+docker"), L"") << "its tabs would show that they have it";
}

// From elsewhere it is left to the menu bar.
TEST_F(DockersTest, TheLetterOfALabelWorksInItsPanel) {
    StartWith(
        LR"xml(<items><itemData guid="outside" type="editBox" length="80"/><itemData guid="first" type="editBox" length="80"/>
          <itemData guid="second" type="editBox" length="80" leftLabelText="&amp;Order:"/></items>
        <dockers><dockerData guid="form" caption="Form"><item guidRef="first" dock="top"/><item guidRef="second" dock="top"/></dockerData></dockers>
        <frame><container guid="Framework_MainFrame-layout"><item guidRef="outside" dock="top"/>
          <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
            <viewHost guid="host" category="view+docker" tabString="1" dock="fill"><dockerData guidRef="form"/></viewHost>
          </dockHost></container></frame>)xml");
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
    // The two are initialized in this order. The first call finds the window of the second field,
    // and the other leaves the focus outside, where the next check needs it.
    const HWND second = focus(Find(L"form"), L"second"), outside = focus(main, L"outside");
    EXPECT_EQ(pressAltO(), outside);
    EXPECT_NE(focus(Find(L"form"), L"first"), second);
    EXPECT_EQ(pressAltO(), second);
}

// They have no layout of their own yet.
TEST_F(DockersTest, NewWorkspacesAreArrangedAsShipped) {
    Start(floatingFrame);
    const Str view =
        uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    const auto place = [&] { return ScreenRect(Find(view.c_str())->GetParent()->GetElement()); };
    const CRect shipped = place();
    EXPECT_FALSE(shipped.IsRectEmpty());
    // Nothing is saved between the reloads, so each has to take the shipped arrangement again.
    // Three in a row would also show a place that shifts a little each time.
    for (int i = 0; i < 3; ++i) {
        ReloadLayout();
        for (int passes = 0; passes < 3; ++passes) Run();
        EXPECT_EQ(place(), shipped) << i;
    }
}

// What is in them goes on as it was. Whatever the next workspace has in another way is made anew.
TEST_F(DockersTest, PanelsAndBarsThatTwoWorkspacesShareStay) {
    // The order here is that of the flags in stay below, so a further panel or bar needs a flag in
    // each case.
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
        // The panel texts runs something each time it is shown. It must therefore be made anew in
        // every case, even when nothing has changed.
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
        // The copy is taken before the change, so that the two documents differ in exactly that
        // attribute.
        const WXmlNode former = User().GetRootNode().Clone(true);
        if (*change) User().GetRootNode().EnsureDescendantExists(change).Attribute(attribute).SetString(L"1");

        const std::vector<CRect> order = WindowsBeside(Find(L"bar"));
        std::vector<TmsUtils::Weak<IElement>> elements;
        std::vector<CRect> places;
        for (const wchar_t* guid : shown) {
            // A weak reference does not keep its element alive. After the reload it tells whether
            // the element is still the same one, which a lookup by guid could not.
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
        // With nothing changed, the windows must also lie upon each other in the same order as
        // before.
        if (!*change) {
            EXPECT_EQ(WindowsBeside(Find(L"bar")), order);
        }
        uiMgr.CloseAllFrames();
    }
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
    // Writes the state of the elements into the user's document and returns it as text, which
    // stands for a workspace. Returning true from the callback lets the walk go on.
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
    // Goes from the first workspace to the second and back, once without and once with a
    // comparison. The place must follow the workspace in both rounds. The panel itself is made
    // anew without a comparison and is kept with one.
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

// Both bars of the row are closed, so the row itself has nothing to show. Opening one has to bring
// back the row without the other bar.
TEST_F(DockersTest, OneClosedBarComesBackAlone) {
    Start(L"");
    for (const wchar_t* bar : {L"left", L"right"}) Close(bar);
    uiMgr.ShowToolbar(L"right", {}, manager.GetDataContext(), nullptr);
    Run();
    EXPECT_TRUE(IsOpen(L"right"));
    EXPECT_FALSE(IsOpen(L"left"));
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
    // The document is compared with a copy of itself. Nothing differs, and the panel is one of
    // those that are kept.
    const WorkspaceComparison comparison(User().GetRootNode().Clone(true), User().GetRootNode());
    // These are the steps of a reload, taken one by one so that the test can look between them:
    // read the next layout, leave the present one, build the next, and finish.
    const std::unique_ptr<WKeptContent> kept = main->ReadNextLayout(&comparison);
    main->LeaveLayout(*kept);
    ASSERT_TRUE(panel);
    // The old layout has been left and the new one is not built yet. The panel is alive at this
    // point, but must not refer to the host that has gone.
    EXPECT_FALSE(panel.Lock()->GetViewHost());
    main->BuildNextLayout(*kept);
    main->EndLayoutReload();
    Run();
    EXPECT_TRUE(IsOpen(L"colors"));
}

// As a damaged workspace may have it. Whoever means the panel would close the frame, and the other way round.
TEST_F(DockersTest, AFloatingFrameNeverHasTheIdOfAPanel) {
    Start(floatingFrame);
    ShowDocker(L"colors", true);
    main->SaveUserState();
    const Str former = static_cast<IElement*>(main->GetFloatingFrames().at(0))->GetId();
    uiMgr.CloseAllFrames();
    Str saved = User().GetRootNode().GetXml();
    // Gives the frame the id of a panel wherever the saved text mentions it. On loading, the frame
    // has to get another id, so that looking up texts finds the panel that is opened next.
    saved.Replace(former.AsView(), L"texts");
    User().LoadFromString(saved);
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    ShowDocker(L"texts");
    EXPECT_TRUE(dynamic_cast<WDocker*>(uiMgr.FindFrame(L"texts", nullptr)));
    uiMgr.CloseAllFrames();
    EXPECT_TRUE(uiMgr.GetOpenFrames().empty());
}

// Two share a floating frame, one above the other. One is closed, and the other leaves after the next start.
TEST_F(DockersTest, AClosedPanelOpensAgainThoughItsFrameIsEmpty) {
    Start(floatingFrame);
    ShowDocker(L"texts", true);
    ShowDocker(L"colors");
    const auto hostOf = [&](const wchar_t* panel) {
        return DockItemOf(Find(panel)->GetParent()->GetElement());
    };
    // The dock host around a panel's host is found as the parent of its window, since both are
    // windows as well as dock items.
    const auto aroundOf = [&](const wchar_t* panel) {
        auto* const host = dynamic_cast<CWnd*>(hostOf(panel));
        return dynamic_cast<WDockHost*>(host->GetParent());
    };
    // Puts the host of colors above that of texts in the same floating frame, which leaves two
    // hosts in one frame.
    EXPECT_TRUE(aroundOf(L"texts")->DockItem(-1, L"top", hostOf(L"colors"), 0));
    Run();
    Close(L"texts");
    Run();  // its host goes after it
    main->SaveUserState();
    uiMgr.CloseAllFrames();
    const Str saved = User().GetRootNode().GetXml();
    Application().LoadFromString(Str(L"<uiConfig>") + Str::Format(layout, floatingFrame) + L"</uiConfig>");
    User().LoadFromString(saved);
    main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                 manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    Run();
    ASSERT_TRUE(IsOpen(L"colors"));
    // The remaining panel leaves for a frame of its own. The old frame is then empty, but it is
    // where texts was closed, so opening that panel must bring the frame back, which makes two.
    EXPECT_TRUE(main->FloatItem(DockItemOf(Find(L"colors")), {300, 300}, {600, 400}, nullptr));
    for (int i = 0; i < 3; ++i) Run();
    EXPECT_FALSE(ShowDocker(L"texts").IsEmpty());
    for (int i = 0; i < 3; ++i) Run();
    EXPECT_TRUE(IsOpen(L"texts"));
    EXPECT_EQ(CountShownFrames(), 2);
}

TEST_F(DockersTest, ToolbarsFloatAndDockAgain) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    const auto open = [&](const wchar_t* guid) {
        const Str id = uiMgr.ShowToolbar(WCmnUI_Guid(guid), WCmnUI_Guid(), manager.GetDataContext(), nullptr);
        Run();
        return id;
    };
    EXPECT_EQ(uiMgr.ShowToolbar(L"palette", L"second", manager.GetDataContext(), nullptr), L"second");
    // Asked for by an id that is already open, the same bar is returned, and the number of
    // floating frames stays at one.
    EXPECT_EQ(open(L"second"), L"second");
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    const int ownLength = ScreenRect(Find(L"second")).Width();
    EXPECT_GT(ownLength, 0);
    Close(L"second");
    Run();
    EXPECT_FALSE(IsOpen(L"second"));

    // The container from which the bar is dragged is remembered, to make sure that the bar has
    // left it and is not found in both places.
    IElement* const former = Find(L"bar")->GetParent()->GetElement();
    const CRect rect = ScreenRect(Find(L"bar"));
    EXPECT_TRUE(
        main->FloatItem(DockItemOf(Find(L"bar")), rect.TopLeft(), rect.TopLeft() + CSize(100, 200), nullptr));
    Run();
    Run();
    EXPECT_NE(Find(L"bar")->GetParent()->GetElement(), former);
    EXPECT_FALSE(former->FindElement(L"bar", false, false)) << "it is in one place only";
    // The bars bar and second hold the same single button, so floating they must be equally long.
    EXPECT_EQ(ScreenRect(Find(L"bar")).Width(), ownLength) << "neither a whole row nor room for a gripper";
}

// Docked, it would be as long as its row.
TEST_F(DockersTest, APaletteFloatsAsLargeAsItWantsToBe) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    uiMgr.ShowToolbar(L"palette", {}, manager.GetDataContext(), nullptr);
    Run();
    // The size while floating is measured first. Docked in a row the palette must differ from it,
    // or the last comparison would prove nothing.
    const CSize own = ScreenRect(Find(L"palette")).Size();
    auto* const row = dynamic_cast<WDockHost*>(dynamic_cast<WContainer*>(Find(L"row"))->GetCompositeItem());
    ASSERT_TRUE(row->DockItem(-1, L"left", DockItemOf(Find(L"palette")), 0));
    Run();
    EXPECT_NE(ScreenRect(Find(L"palette")).Size(), own);
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"palette")), {300, 200}, {400, 300}, nullptr));
    Run();
    EXPECT_EQ(ScreenRect(Find(L"palette")).Size(), own);
}

TEST_F(DockersTest, FramesGoAtAnyMoment) {
    Start(floatingFrame);
    const auto frameId = [&] { return static_cast<IElement*>(main->GetFloatingFrames().at(0))->GetId(); };

    // Together with its panel.
    ShowDocker(L"texts", true);
    // The panel and its frame are both told to close before the loop runs, so the frame may find
    // its content gone already.
    uiMgr.CloseDialog(L"texts", 2, manager.GetDataContext());
    uiMgr.CloseDialog(WCmnUI_Guid(frameId()), 2, manager.GetDataContext());
    Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());

    // In the middle of a drag.
    ShowDocker(L"texts", true);
    const CRect rect = RectOf(main->GetFloatingFrames()[0]);
    display.MovePointer(rect.TopLeft() + CSize(40, 10));
    display.PressButton();
    // The frame is destroyed by a queued step after it has begun to move. The key and the release
    // that follow belong to a drag whose frame no longer exists.
    display.QueueStep([&] { display.MovePointer(rect.TopLeft() + CSize(90, 50)); });
    display.QueueStep([&] { uiMgr.DestroyFrame(frameId(), nullptr); });
    Run();
    display.Key(VK_CONTROL);
    display.ReleaseButton();
    Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());
}

// A key or the program may close what is dragged, and what it is dragged over.
TEST_F(DockersTest, PanelsCloseWhileTheyAreDragged) {
    // The panel colors is the one that is dragged, and texts is the one over which it is held.
    // Either may close before the button is released.
    for (const wchar_t* closed : {L"colors", L"texts"}) {
        SCOPED_TRACE(Str(closed).ToStdString());
        Start(floatingFrame);
        ShowDocker(L"colors");
        ShowDocker(L"texts", true);
        const CRect page = ScreenRect(Find(L"colors")), other = ScreenRect(Find(L"texts"));
        const CPoint target(other.right - 10, other.CenterPoint().y);
        const auto move = [&](CPoint to) {
            display.MovePointer(to);
            Run();
        };
        move({page.right + 10, page.top + 40});  // its tab
        display.PressButton();
        for (const CPoint& to : {page.CenterPoint(), target}) move(to);
        Close(closed);
        move(target + CSize(5, 5));
        display.ReleaseButton();
        Run();
        EXPECT_FALSE(IsOpen(closed));
        // The drag shows its target in a window with this title, and that window must not be left
        // behind when the drag ends early.
        EXPECT_EQ(FindWindowW(nullptr, L"tracker"), nullptr);
        uiMgr.CloseAllFrames();
    }
}

TEST_F(DockersTest, TheListOfPanelsOpensAndClosesThem) {
    Start(floatingFrame);
    ShowDocker(L"colors");
    IDataContext* const context = manager.GetDataContext();
    // The menu panel-list holds the switch for colors, two separators, a plain button, and a
    // flyout that leads to the switch for texts.
    ViewHostDS::Find(context)->ShowAddRemovePopup(L"panel-list", L"", {}, {}, IPopupDialogOwner::BelowAtLeft);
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
    // Writes each entry as its indentation and its text. In "0Colors 0 1Texts " the ampersands of
    // the captions are gone, the two separators have become one entry without text, the plain
    // button is left out, and the entry from the flyout stands one level deeper.
    const auto textOf = [](const WXmlNode& entries) {
        Str text;
        for (const WXmlNode& entry : entries.GetNodes(L"*"))
            text +=
                entry.Attribute(L"@indentLevel").GetString() + entry.Attribute(L"@text").GetString() + L" ";
        return text;
    };
    const WXmlNode all = read(L"UIItemsList");
    EXPECT_EQ(textOf(all), L"0Colors 0 1Texts ") << "with one line between them";
    EXPECT_EQ(textOf(read(L"CheckedUIItemsList")), L"0Colors ");
    main->GetVisual()->GetWindow()->SetFocus();
    const HWND list = GetFocus();
    // Writing the list of checked entries makes the open panels agree with it: the full list opens
    // texts as well. Below, a list with just the last entry closes colors.
    bindTo(L"CheckedUIItemsList")->Write(all);
    Run();
    EXPECT_TRUE(IsOpen(L"colors") && IsOpen(L"texts"));
    EXPECT_EQ(GetFocus(), list) << "the next key is for it again";
    bindTo(L"CheckedUIItemsList")->Write(all.GetNode(L"*[last()]"));
    Run();
    EXPECT_TRUE(!IsOpen(L"colors") && IsOpen(L"texts"));
}

TEST_F(DockersTest, DragsFromTheMainFrameFloat) {
    const CRect first(0, 0, 1920, 1080), second(1920, 0, 4480, 1440);
    // The second monitor has twice the DPI of the first and lies to its right, beginning at 1920.
    display.SetMonitors({{first, first, 96, true, L"first"}, {second, second, 192, false, L"second"}});
    Start((Str(floatingFrame) +
           LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)")
              .c_str());
    ShowDocker(L"colors");
    const auto drag = [&](CPoint from, CPoint to) {
        display.MovePointer(from);
        display.PressButton();
        Run();
        // The way is covered in quarters, as a hand would do it, so the drag crosses from one
        // monitor to the other while it is under way.
        for (const int part : {1, 2, 3, 4}) {
            display.MovePointer(from + CSize((to.x - from.x) * part / 4, (to.y - from.y) * part / 4));
            Run();
        }
        display.ReleaseButton();
        Run();
        Run();
    };
    const CRect page = ScreenRect(Find(L"colors"));
    drag({page.right + 10, page.top + 40}, {2300, 300});  // its tab
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_EQ(RectOf(main->GetFloatingFrames()[0]).left, 1920) << "on the monitor under the pointer";
    // The least width of a docked panel in these tests is 291 at 96 DPI. At 192 DPI it has to be
    // twice that.
    EXPECT_GE(ScreenRect(Find(L"colors")).Width(), 2 * 291);
    EXPECT_TRUE(IsOpen(L"colors"));

    const CRect bar = ScreenRect(Find(L"bar"));
    drag({bar.left + 4, bar.CenterPoint().y}, {500, 700});  // its gripper
    EXPECT_EQ(main->GetFloatingFrames().size(), 2u);
    EXPECT_GT(ScreenRect(Find(L"bar")).top, 600);
}

TEST_F(DockersTest, WhatFloatsKeepsItsSize) {
    const std::vector<DisplayMonitor> before = display.GetMonitors();
    const CRect first(0, 0, 3840, 2160), second(3840, 0, 7680, 2160);
    const struct {
        int dpi, dpiThere;
        // Besides a plain case there is one on a monitor of high DPI, and one in each direction
        // between monitors that differ. From 192 to 96 DPI the number of pixels is halved, and
        // from 96 to 192 it is doubled.
        CPoint to;
    } cases[] = {{96, 96, {500, 500}}, {192, 96, {500, 500}}, {192, 96, {4000, 500}}, {96, 192, {4000, 500}}};
    for (const auto& [dpi, dpiThere, to] : cases) {
        SCOPED_TRACE(testing::Message() << "from " << dpi << " DPI to " << to.x << "," << to.y);
        display.SetMonitors(
            {{first, first, dpi, true, L"first"}, {second, second, dpiThere, false, L"second"}});
        Start(floatingFrame);
        ShowDocker(L"colors");
        const CRect docked = ScreenRect(Find(L"colors"));
        ASSERT_TRUE(main->FloatItem(DockItemOf(Find(L"colors")), docked.TopLeft(), to, nullptr));
        Run();
        // Points left of 3840 are on the first monitor, where there equals dpi and the size must
        // not change. The tolerance of 1 below is for rounding.
        const int there = second.PtInRect(to) ? dpiThere : dpi;
        const CSize floating = ScreenRect(Find(L"colors")).Size();
        EXPECT_NEAR(floating.cx, docked.Width() * there / dpi, 1);
        EXPECT_NEAR(floating.cy, docked.Height() * there / dpi, 1);
        uiMgr.CloseAllFrames();
    }
    display.SetMonitors(before);
}

// The wider category is needed because the whole host floats here with its two panels, not one
// panel alone.
TEST_F(DockersTest, AFloatingFrameIsCalledAsThePanelInFront) {
    Start(Str(floatingFrame).Replace(L"=\"view+docker\"", L"=\"host+view+docker,view+docker\"").c_str());
    ShowDocker(L"colors");
    ShowDocker(L"texts");
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    ASSERT_TRUE(main->FloatItem(host, ScreenRect(Find(L"texts")).TopLeft(), {300, 300}, nullptr));
    Run();
    const auto getTitle = [&] {
        return main->GetFloatingFrames()[0]->GetVisual()->GetWindow()->GetWindowText();
    };
    // The caption in the layout has two ampersands, which stand for one in a label. A window title
    // shows text as it is, so one must be left.
    EXPECT_EQ(getTitle(), L"Texts & fonts");
    host->ActivateView(WCmnUI_Guid(Find(L"colors")->GetId()), true, WViewHost::Activated_ByUser);
    Run();
    EXPECT_EQ(getTitle(), L"Colors");
}

TEST_F(DockersTest, FloatingPanelsTakeOthersAboveAndBelow) {
    const struct {
        const wchar_t* dragged;
        bool atEdge;
    } cases[] = {{L"texts", true}, {L"texts", false}, {L"colors", true}};
    // In the first two cases a docked panel goes below the floating one. In the last one the
    // floating panel is docked at the edge of the frame that holds nothing else, and must not lose
    // its place by being taken out first.
    for (const auto& [dragged, atEdge] : cases) {
        SCOPED_TRACE(testing::Message() << dragged << (atEdge ? " to the edge" : " beside"));
        Start(floatingFrame);
        ShowDocker(L"colors", true);
        ShowDocker(L"texts");
        const auto hostOf = [&](const wchar_t* panel) { return Find(panel)->GetParent()->GetElement(); };
        auto* const floating = dynamic_cast<WContainer*>(hostOf(L"colors")->GetParent()->GetElement());
        auto* const target = floating->GetCompositeItem()->AsDockHost();
        Framework::IDockItem* const item = DockItemOf(hostOf(dragged));
        ASSERT_TRUE(atEdge ? target->DockAtEdge(false, item) : target->DockBeside(0, false, item));
        for (int i = 0; i < 3; ++i) Run();
        EXPECT_EQ(CountShownFrames(), 1);
        ASSERT_TRUE(IsOpen(L"colors") && IsOpen(L"texts"));
        // Compares the texts and not the pointers, because one side is a Str.
        const bool isAlone = dragged == Str(L"colors");
        EXPECT_TRUE(isAlone || ScreenRect(Find(L"texts")).top >= ScreenRect(Find(L"colors")).bottom);
        uiMgr.CloseAllFrames();
    }
}

// Collapsed, the frame shrinks to the strip of tabs, so the 600 must be remembered somewhere and
// come back when the panel opens.
TEST_F(DockersTest, AFloatingPanelOpensAsWideAsItWas) {
    Start(floatingFrame);
    ShowDocker(L"colors", true);
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    IElement* const frame = main->GetFloatingFrames()[0];
    frame->GetVisual()->GetWindow()->SetWindowPos(nullptr, 300, 300, 600, 300, SWP_NOZORDER);
    Run();
    host->ToggleCollapsed();
    Run();
    EXPECT_LT(RectOf(frame).Width(), 50);
    host->ToggleCollapsed();
    Run();
    EXPECT_EQ(RectOf(frame).Width(), 600);
}

// With their tabs below the documents they have no width to lose.
TEST_F(DockersTest, CollapsedPanelsOpenWhereTheirTabsTurn) {
    Start(floatingFrame);
    ShowDocker(L"colors");
    auto* const host = dynamic_cast<WViewHost*>(DockItemOf(Find(L"colors")->GetParent()->GetElement()));
    auto* const panels = dynamic_cast<WContainer*>(Find(L"panels"))->GetCompositeItem()->AsDockHost();
    // Docked at the lower edge the host takes the full width and collapses in height, so the size
    // it remembers is a height.
    ASSERT_TRUE(host && panels->DockAtEdge(false, host));
    Run();
    const int height = ScreenRect(Find(L"colors")).Height();
    EXPECT_GT(height, 50);
    host->ToggleCollapsed();
    Run();
    ASSERT_TRUE(host->IsCollapsed());
    // Moving the collapsed host to the side turns its tabs. It must open there, and as it has no
    // width from before, at least the former height is expected as its width.
    ASSERT_TRUE(panels->DockItem(0, L"left", host, 0));
    Run();
    EXPECT_FALSE(host->IsCollapsed());
    EXPECT_GE(ScreenRect(Find(L"colors")).Width(), height);
}

TEST_F(DockersTest, DocumentsCascadeAndDockAgain) {
    Start(documentFrame);
    Str views[3];
    for (Str& view : views)
        view =
            uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    uiMgr.OnCascadeWindows();
    Run();
    Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 3u);
    const CRect first = RectOf(main->GetFloatingFrames()[0]), second = RectOf(main->GetFloatingFrames()[1]);
    EXPECT_GT(second.left, first.left);
    EXPECT_EQ(second.left - first.left, second.top - first.top);
    // The point is 5 inside the left edge of the second frame and 10 above the lower edge of the
    // first, where the two overlap. The window found there must belong to the second.
    const CPoint overlap(second.left + 5, first.bottom - 10);
    EXPECT_EQ(GetAncestor(WindowFromPoint(overlap), GA_ROOT),
              main->GetFloatingFrames()[1]->GetNativeHandle().GetWindow())
        << "each lies on the one before";
    // Each call docks one of the three frames. After each, the document that the main frame names
    // must be found in the active host.
    for (int i = 0; i < 3; ++i) {
        uiMgr.OnDockWindow();
        for (int j = 0; j < 4; ++j) Run();
        EXPECT_TRUE(uiMgr.FindViewInHost(uiMgr.GetActiveHostId(L"view+document"),
                                         WCmnUI_Guid(main->GetActiveViewId())))
            << "the title names another document than the one in use";
    }
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    for (const Str& view : views) EXPECT_TRUE(IsOpen(view.c_str()));
}

TEST_F(DockersTest, DatesAndGroupsHaveRoomForTheirTexts) {
    StartWith(
        LR"xml(<items><itemData guid="date" type="dateTime"/><itemData guid="dateEx" type="dateTimeEx"/></items>
        <frame><container guid="Framework_MainFrame-layout">
          <container guid="styled" caption="Group" headerStyle="groupbox" dock="top"><item guidRef="date" dock="left"/></container>
          <container guid="plain" caption="Group" role="tmsfrmwkGroupBox" dock="top"><item guidRef="dateEx" dock="left"/></container>
        </container></frame>)xml");
    // The width of the longest date as the default font draws it at 96 DPI. The 20 on top leave
    // room for the arrow of the field.
    const int text = Glazier::MetricsForDpi(96).TextExtent(L"12/31/2000", Glazier::Font_Default).cx;
    const CRect first = ItemRect(Find(L"date")), second = ItemRect(Find(L"dateEx"));
    for (const CRect& date : {first, second}) EXPECT_GT(date.Width(), text + 20) << "beside the arrow";
    // One group gets its look from headerStyle and the other from its role. The field must begin
    // equally far below the top in both, which means that their headers are equally high.
    EXPECT_EQ(first.top - ItemRect(Find(L"styled")).top, second.top - ItemRect(Find(L"plain")).top);
}

// Whatever else its frame has, which is not the document's.
TEST_F(DockersTest, ATornOffDocumentLeavesNoFrameBehind) {
    // The frame for torn off documents also has a toolbar. That bar alone must not keep the frame
    // open once the document has gone.
    Start(
        LR"xml(<frame category="host+view+document,view+document"><container guid="document-frame">
      <toolbar guidRef="second" dock="top"/>
      <dockHost guid="document-host" contentNode="true" orientation="horizontal" categories="host+view+document" dock="fill"/>
    </container></frame>)xml");
    const Str view =
        uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    ASSERT_TRUE(main->FloatItem(DockItemOf(Find(view.c_str())), {0, 0}, {300, 200}, nullptr));
    Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    const HWND frame = main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow();
    // Whichever of the two frames is in front must own the dialog. The queued step reads the owner
    // while the dialog is open and then closes it with Escape.
    for (const HWND used : {frame, main->GetNativeHandle().GetWindow()}) {
        SetForegroundWindow(used);
        Run();
        HWND owner = nullptr;
        display.QueueStep([&] {
            owner = GetWindow(GetActiveWindow(), GW_OWNER);
            display.Key(VK_ESCAPE);
        });
        uiMgr.ShowDialog(L"question", manager.GetDataContext());
        EXPECT_EQ(owner, used) << "a question appears where one works";
    }
    main->SaveUserState();
    EXPECT_FALSE(User().GetRootNode().DoesNodeExist(L"states/state/frame/float/frame")) << "an empty one";
    uiMgr.CloseDialog(WCmnUI_Guid(view), IUserInterfaceMgr::CloseAtOnce, nullptr);
    for (int i = 0; i < 3; ++i) Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());
}

TEST_F(DockersTest, DocumentsKeepTheKeyboardWhereverTheyAreDragged) {
    Start(documentFrame);
    uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    // The whole host named views is dropped outside, not a single document. The keyboard has to
    // follow it into the floating frame and later back into the main frame.
    main->Drop({}, DockItemOf(Find(L"views")), {}, {400, 300});
    for (int i = 0; i < 3; ++i) Run();
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    EXPECT_TRUE(IsChild(main->GetFloatingFrames()[0]->GetNativeHandle().GetWindow(), GetFocus()));
    display.MovePointer(RectOf(main->GetFloatingFrames()[0]).TopLeft() + CSize(40, 10));
    display.PressButton();
    CRect documents;
    dynamic_cast<WContainer*>(Find(L"documents"))->GetCompositeItem()->GetScreenRect(documents);
    // Ends 5 inside the left edge of the place for documents, so the frame is docked there when
    // the button is released.
    display.QueueStep([&] { display.MovePointer({documents.left + 5, documents.CenterPoint().y}); });
    display.QueueStep([&] { display.ReleaseButton(); });
    for (int i = 0; i < 4; ++i) Run();
    EXPECT_TRUE(main->GetFloatingFrames().empty());
    EXPECT_TRUE(IsChild(main->GetNativeHandle().GetWindow(), GetFocus()));
}

TEST_F(DockersTest, PressesOnToolbarsThatRunNothingLeaveTheKeyboardInTheDocument) {
    Start(LR"(<frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame>)");
    uiMgr.ShowToolbar(L"second", WCmnUI_Guid(), manager.GetDataContext(), nullptr);
    uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    const HWND document = GetFocus();
    ASSERT_TRUE(document);
    ASSERT_EQ(main->GetFloatingFrames().size(), 1u);
    const CRect bar = ScreenRect(Find(L"bar")), floating = RectOf(main->GetFloatingFrames()[0]);
    const CPoint outside(bar.CenterPoint().x, bar.bottom + 100);
    // The first point is on the button and the second on the empty end of the bar. The release
    // comes 100 below the bar, so the button is not invoked.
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
    // At 2 from the left edge the press begins to drag the bar, which takes the keyboard until
    // Escape calls it off.
    display.MovePointer({bar.left + 2, bar.CenterPoint().y});
    display.PressButton();
    display.MovePointer(outside);
    Run();
    EXPECT_NE(GetFocus(), document);
    display.Key(VK_ESCAPE);
    Run();
    EXPECT_EQ(GetFocus(), document) << "a drag that is called off";
    display.ReleaseButton();
    Click(floating.TopLeft() + CSize(20, 10));
    EXPECT_EQ(GetFocus(), document) << "by its title";
    // With Alt held, a press on an item could be the start of moving it. A click without a move
    // must give the keyboard back all the same.
    display.PressKey(VK_MENU);
    Click({bar.left + 12, bar.CenterPoint().y});
    display.ReleaseKey(VK_MENU);
    Run();
    EXPECT_EQ(GetFocus(), document) << "an item that could be moved";
}

TEST_F(DockersTest, SpacePressesTheButtonsOfAPanel) {
    Start(documentFrame);
    uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    ShowDocker(L"form");
    Find(L"press")->Focus();
    Run();
    const HWND button = GetFocus();
    display.PressKey(VK_SPACE);
    Run();
    // BM_GETSTATE reports the pushed look while the key is down. Together with the focus this
    // shows that the space bar reached the button and was not taken by the open document.
    EXPECT_TRUE(SendMessageW(button, BM_GETSTATE, 0, 0) & BST_PUSHED);
    display.ReleaseKey(VK_SPACE);
    Run();
    EXPECT_EQ(GetFocus(), button) << "not in the document";
    EXPECT_FALSE(SendMessageW(button, BM_GETSTATE, 0, 0) & BST_PUSHED);
}

TEST_F(DockersTest, DocumentsAreClosedByTheWindowMenu) {
    Start(floatingFrame);
    const auto show = [&] {
        return uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr,
                              WFrameWindow::NoHolder());
    };
    const auto invoke = [&](const wchar_t* method) {
        BindingTracker tracker;
        Framework::InvokeBindExpression(manager.GetDataContext(),
                                        Str::Format(L"*Bind(DataSource=UIMgr;Path=%s)", method), tracker);
        for (int i = 0; i < 3; ++i) Run();
    };
    // The three entries of the menu are read as numbers, and each must agree with whether
    // documents are open.
    const auto expectMenu = [&](bool isEnabled) {
        for (const wchar_t* menuEntry : {L"CanCloseWindow", L"CanCloseAllWindows", L"EnableTileWindows"})
            EXPECT_EQ(
                Framework::ReadBoundText<int>(manager.GetDataContext(),
                                              Str::Format(L"*Bind(DataSource=UIMgr;Path=%s)", menuEntry)),
                isEnabled)
                << menuEntry;
    };
    expectMenu(false);
    int changes = 0;
    // The delegate takes a plain pointer and a function without captures, so the counter is handed
    // over by its address. It is unregistered below while that counter still exists.
    const TmsUtils::Delegate<void()> count(&changes, [](void* number) { ++*static_cast<int*>(number); });
    uiMgr.Register(count, L"EnableTileWindows");
    const Str views[] = {show(), show(), show()};
    EXPECT_GE(changes, 3) << "a button that stands there does not hear of them";
    uiMgr.UnRegister(count, L"EnableTileWindows");
    Run();
    expectMenu(true);
    // The document opened last is in front and goes first. The second call needs no click in
    // between, which shows that the next document has become the active one.
    invoke(L"CloseWindow");
    EXPECT_FALSE(IsOpen(views[2].c_str()));
    EXPECT_TRUE(IsOpen(views[1].c_str()));
    invoke(L"CloseWindow");
    EXPECT_FALSE(IsOpen(views[1].c_str())) << "the next one had come to the front";
    show();
    invoke(L"CloseAllWindows");
    for (const Str& view : views) EXPECT_FALSE(IsOpen(view.c_str()));
    expectMenu(false);
    const Str last = show();
    Run();
    EXPECT_TRUE(IsOpen(last.c_str())) << "there is still a place for documents";
}

// By whoever hears that one is shown or hidden.
TEST_F(DockersTest, TheyMayBeDestroyedAtOnce) {
    Start(floatingFrame);
    // Destroys the panel from inside the notification about the number of panels, while the code
    // that shows or hides it is still under way.
    const TmsUtils::Delegate<void()> destroy(&uiMgr, [](void* manager) {
        auto& uiManager = *static_cast<WUserInterfaceMgr*>(manager);
        uiManager.DestroyFrame(L"texts", uiManager.GetDataContext());
    });
    for (const bool isHidden : {true, false}) {
        // For the round that hides, the panel is opened before the listener is registered;
        // otherwise it would be destroyed by its own opening and there would be nothing to hide.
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
    // Showing and destroying in turn, three times, would let empty floating frames add up if one
    // of them stayed.
    for (int i = 0; i < 3; ++i) {
        ShowDocker(L"texts", true);
        uiMgr.DestroyFrame(L"texts", manager.GetDataContext());
        for (int j = 0; j < 3; ++j) Run();
    }
    EXPECT_TRUE(main->GetFloatingFrames().empty()) << "nothing is in them";
}

TEST_F(DockersTest, AViewWithoutCaptionIsCalledAsTheTextsSay) {
    Start(floatingFrame);
    const Str view = uiMgr.ShowView(L"c35ecbfe-ed73-4beb-8a00-5bc01da13bc7", manager.GetDataContext(), L"", 0,
                                    nullptr, WFrameWindow::NoHolder());
    ASSERT_TRUE(Find(view));
    EXPECT_STREQ(Find(view)->GetCaption(), L"Cancel");
}

// Destroying the context of a document while its view is open has to close the view too, since its
// bindings have nothing left to refer to.
TEST_F(DockersTest, ViewsGoWithTheirDocument) {
    Start(floatingFrame);
    IDataContext* const document = manager.GetDataContext()->CreateChildDataContext(L"Document", L"view");
    const Str view = uiMgr.ShowView(L"drawing", document, L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    IDataContext::Destroy(document);
    Run();
    EXPECT_FALSE(uiMgr.FindFrame(view, nullptr));
}
