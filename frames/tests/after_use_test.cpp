// What closes, and where the focus is, after the user has used an item. Tests the gestures of the table below
// in toolbars, panels and dialogs. To test a single gesture:
//
//     TMS_GESTURE='a command in a menu' test_frames --gtest_filter='Places/*'

#include "binding/IDataContext.h"
#include "binding/List.h"
#include "buttons/IFlyoutConductor.h"
#include "containers/DockItem.h"
#include "containers/ICompositeItem.h"
#include "core/AppFramework.h"
#include "core/DragDrop.h"
#include "core/FrameWorkMgrPriv.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/DragMgr.h"
#include "items/UIItemContainerWnd.h"
#include "platform/bindery/provider.h"
#include "platform/mfc/application.h"
#include "platform/utils/preferences.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Supplies the data and handlers that usedDocument binds to. The bindings and
// AfterUseTest::ShowStep name this class as text (DataSource=AfterUseDS), so a new class name has
// to be changed in those places too. Words fills the combos, lists and cell grids, Swatches fills
// the palettes, and Step shows or hides the part of the panel that holds the item "first".
class AfterUseDS : public DataSource<AfterUseDS> {
public:
    AfterUseDS() {
        for (const wchar_t* const word : {L"pear", L"apple", L"cherry"}) words.AddItem(word);
        Str cells;
        // Builds 60 cells, numbered 0 to 59, that use one number for guid, icon and image. For i =
        // 7 the text is <itemData guid='7' icon='7' image='7'/>.
        for (int i = 0; i < 60; ++i)
            cells += Str::Format(L"<itemData guid='%d' icon='%d' image='%d'/>", i, i, i);
        swatches.LoadFromString(L"<items><container>" + cells + L"</container></items>");
    }
    // The strings registered here are the Path parts of the bindings in usedDocument, so both must
    // change together. Step is registered as an integer, which is why IsAtStep returns int: 0
    // hides the bound part, 1 shows it.
    void FillDataSourceMap() {
        RegisterProperty<&AfterUseDS::GetWords>(L"Words");
        RegisterIntProperty<&AfterUseDS::IsAtStep>(L"Step");
        RegisterProperty<&AfterUseDS::GetSwatches>(L"Swatches");
        RegisterMethod<&AfterUseDS::DoNothing>(L"DoNothing");
        RegisterMethod<&AfterUseDS::DragCell>(L"DragCell");
        RegisterMethod<&AfterUseDS::DragSwatch>(L"DragSwatch");
    }
    void ShowStep(bool show) {
        // The value is stored before the listeners are told, so that a listener that reads Step in
        // response gets the new value.
        isAtStep = show;
        UpdateListeners(L"Step");
    }

private:
    WCmnUI_List GetWords() { return words; }
    int IsAtStep() const { return isAtStep; }
    WXmlNode GetSwatches() { return swatches.GetRootNode(); }
    void DoNothing() {}
    // Handler of a drag that ends by itself. The release has to be queued before DoDragDrop is
    // called, because a line after the call could not end a drag that is still running.
    // AfterUseTest::DragOut depends on this release, since it only presses the button and moves
    // the pointer.
    void DragCell() {
        // Releases the mouse button during the drag.
        HeadlessDisplay::Get().QueueStep([] { HeadlessDisplay::Get().ReleaseButton(); });
        Framework::DoDragDrop(TmsClip::MimeDataView({{L"test", {1}}}), false);
    }
    // The two palettes, "swatches" and "swatches-ex", bind onBeginDrag to this method, which takes
    // a node and ignores it. The cell grid and the wrapping grid bind to DragCell, which has no
    // parameter.
    void DragSwatch(WXmlNode) { DragCell(); }
    WCmnUI_List words;
    WXmlDoc swatches;
    bool isAtStep = false;
};
const DataSourceFactory<AfterUseDS> afterUseFactory(L"frame");

// The test inserts the same items into the toolbar, the panel or the dialog, whichever it tests. Ids that
// begin with "p-" belong to items of the pop-up, those with "m-" to items of the menu.
constexpr const wchar_t* usedDocument =
    LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/><menu locked="0" hidden="0"/></controlResources>
  <itemData guid="drawing" type="editBox"/>
  <itemData guid="run" type="button" userCaption="Run"/><itemData guid="tick" type="checkButton" userCaption="Tick"/>
  <itemData guid="still" type="button" userCaption="Still" focusStyle="noThrow"/>
  <itemData guid="menu" type="flyout" userCaption="Menu" flyoutBarRef="commands"/>
  <itemData guid="kept-menu" type="flyout" userCaption="Menu" flyoutBarRef="commands"/>
  <itemData guid="drop" type="dropDownDlgBtn" userCaption="Drop" dropDownRef="pop-up"/>
  <itemData guid="list" type="dropDownDlgBtn" userCaption="List" dropDownRef="menu-pop-up"/>
  <itemData guid="refers" type="button" userCaption="Refers" popupRef="pop-up"/>
  <itemData guid="pair" type="buttonFlyoutPair" userCaption="Pair" dropDownRef="pop-up"/>
  <itemData guid="combo" type="comboBox" length="80" items="*Bind(DataSource=AfterUseDS;Path=Words)"/>
  <itemData guid="throws" type="comboBox" length="80" focusStyle="throwOnCommit" items="*Bind(DataSource=AfterUseDS;Path=Words)"/>
  <itemData guid="spin" type="spinner" length="80"/><itemData guid="field" type="editBox" length="80"/>
  <itemData guid="text" type="statusText" text="Text"/>
  <itemData guid="rows" type="comboBoxExEx" length="80" items="*Bind(DataSource=AfterUseDS;Path=Words)"/>
  <itemData guid="press" type="button" appearance="dialog" userCaption="Press"/>
  <itemData guid="mark" type="checkButton" appearance="dialog" userCaption="Mar&amp;k"/>
  <itemData guid="link" type="statusText" text="Link" onClick="*Bind(DataSource=AfterUseDS;Path=DoNothing)"/>
  <itemData guid="one" type="groupedRadioButton" appearance="dialog" userCaption="One"/>
  <itemData guid="two" type="groupedRadioButton" appearance="dialog" userCaption="Two"/>
  <itemData guid="cells" type="gridPicker" gridSize="(3,1)" items="*Bind(DataSource=AfterUseDS;Path=Words)" onDrag="*Bind(DataSource=AfterUseDS;Path=DragCell)"/>
  <itemData guid="kept-cells" type="gridPicker" gridSize="(3,1)" items="*Bind(DataSource=AfterUseDS;Path=Words)" onDeleteKey="*Bind(DataSource=AfterUseDS;Path=DoNothing)"/>
  <itemData guid="swatches" type="paletteGrid" maxRows="1" wrap="0" items="*Bind(DataSource=AfterUseDS;Path=Swatches)" menuFlyoutBarRef="commands" onBeginDrag="*Bind(DataSource=AfterUseDS;Path=DragSwatch)"/>
  <itemData guid="swatches-ex" type="paletteGridEx" wrap="0" items="*Bind(DataSource=AfterUseDS;Path=Swatches)" onBeginDrag="*Bind(DataSource=AfterUseDS;Path=DragSwatch)"/>
  <itemData guid="wrapping" type="wrappingGrid" items="*Bind(DataSource=AfterUseDS;Path=Swatches)" selectedItems="*Bind(DataSource=AfterUseDS;Path=Swatches;BindType=OneWay)" onBeginDrag="*Bind(DataSource=AfterUseDS;Path=DragCell)"/>
  <itemData guid="in-section" type="statusText" text="Inside"/><itemData guid="p-in-section" type="statusText" text="Inside"/>
  <itemData guid="p-press" type="button" appearance="dialog" userCaption="Press"/>
  <itemData guid="p-mark" type="checkButton" appearance="dialog" userCaption="Mark"/>
  <itemData guid="p-hold" type="button" appearance="dialog" userCaption="Hold" focusStyle="noThrow"/>
  <itemData guid="p-link" type="statusText" text="Link" onClick="*Bind(DataSource=AfterUseDS;Path=DoNothing)"/>
  <itemData guid="m-still" type="button" userCaption="Still" focusStyle="noThrow"/><itemData guid="o-run" type="button" userCaption="Run"/>
  <itemData guid="first" type="editBox"/><itemData guid="kept" type="editBox"/>
  <itemData guid="m-run" type="button" userCaption="Run"/><itemData guid="m-tick" type="checkButton" userCaption="Tick"/>
  <itemData guid="m-menu" type="flyout" userCaption="More" flyoutBarRef="more"/>
  <itemData guid="s-run" type="button" userCaption="Run"/>
  <itemData guid="p-run" type="button" userCaption="Run"/><itemData guid="p-tick" type="checkButton" userCaption="Tick"/>
  <itemData guid="p-still" type="button" userCaption="Still" focusStyle="noThrow"/>
  <itemData guid="p-spin" type="spinner" length="80"/>
  <itemData guid="p-rows" type="comboBoxExEx" length="80" items="*Bind(DataSource=AfterUseDS;Path=Words)"/>
  <itemData guid="p-combo" type="comboBoxEx" length="80" items="*Bind(DataSource=AfterUseDS;Path=Words)"/>
  <itemData guid="p-menu" type="flyout" userCaption="Menu" flyoutBarRef="commands"/>
</items>
<views><viewTemplate guid="view" category="document"><item guidRef="drawing" dock="top"/></viewTemplate></views>
<dialogs><dialog guid="dialog" modeless="true"><container itemFace="textOnly">%s</container></dialog>
  <dialog guid="pop-up" popUp="true"><container itemFace="textOnly" minItemWidth="120"><item guidRef="p-run" dock="top"/>
    <item guidRef="p-tick" dock="top"/><item guidRef="p-still" dock="top"/><item guidRef="p-spin" dock="top"/>
    <item guidRef="p-rows" dock="top"/><item guidRef="p-combo" dock="top"/><item guidRef="p-menu" dock="top"/>
    <item guidRef="p-press" dock="top"/><item guidRef="p-hold" dock="top"/><item guidRef="p-mark" dock="top"/><item guidRef="p-link" dock="top"/>
    <container dock="top" headerStyle="lineCollapsible" caption="Section"><item guidRef="p-in-section" dock="top"/></container></container></dialog>
  <dialog guid="menu-pop-up" popUp="true"><menu guidRef="commands"/></dialog>
  <dialog guid="tmsfrmwk_overflowbar_horizontal" popUp="true"><container itemFace="textOnly"><item guidRef="o-run"/></container></dialog></dialogs>
<dockers><dockerData guid="panel"><container itemFace="textOnly">
  <container dock="top" visible="*Bind(DataSource=AfterUseDS;Path=Step)"><item guidRef="first" dock="top"/></container>
  <container dock="top" focusStyle="noThrow"><item guidRef="kept" dock="top"/><menubar guidRef="kept-bar" dock="top"/></container>%s
  <container dock="top" headerStyle="lineCollapsible" caption="Section"><item guidRef="in-section" dock="top"/></container>
  <item guidRef="one" dock="top"/><item guidRef="two" dock="top"/><item guidRef="cells" dock="top"/><item guidRef="kept-cells" dock="top"/><item guidRef="swatches" dock="top"/>
  <item guidRef="swatches-ex" dock="top"/><item guidRef="wrapping" dock="top"/></container></dockerData></dockers>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly">%s</toolbar></commandBarData>
  <commandBarData guid="kept-bar" type="menubar"><menubar><item guidRef="kept-menu"/></menubar></commandBarData>
  <commandBarData guid="commands" type="menu" flyout="true"><menu><item guidRef="m-run"/><item guidRef="m-tick"/>
    <item guidRef="m-menu"/><item guidRef="m-still"/></menu></commandBarData>
  <commandBarData guid="more" type="menu" flyout="true"><menu><item guidRef="s-run"/></menu></commandBarData>
</commandBars>
<containers><container guid="layout">
  <dockHost guid="bars" orientation="vertical" categories="toolbar,toolbar+palette" contentNode="true" dock="fill">
    <dockHost guid="row" orientation="horizontal" categories="toolbar" dock="top"><toolbar guidRef="bar" dock="left"/></dockHost>
    <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
      <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">%s</dockHost>
    </dockHost>
  </dockHost></container></containers>
<frame caption="Writer"><templates>
    <frame category="view+sdi" caption="Writer"><container guidRef="layout"/></frame>
    <frame category="toolbar"><container guid="bar-layout" dock="fill" contentNode="true"/></frame>
    <viewHost category="view+docker" tabString="1" titleBar="1"/></templates>
  <container guid="Framework_MainFrame-layout">%s</container>
</frame>)xml";

// These three constants serve both as guids in usedDocument and as the kind of a place. Kinds are
// compared by pointer, not by text, in contentOf, in the fixture and in the test. UsedPlace::kind
// and Gesture::onlyIn must therefore be set from these constants; another string with the same
// characters need not compare equal.
constexpr const wchar_t* bar = L"bar";
constexpr const wchar_t* panel = L"panel";
constexpr const wchar_t* dialog = L"dialog";

// One set-up of the user interface in which the gestures are tried. The instantiation at the end
// fills the fields by position: {"floating bar", bar, true, true} has a document and floats. With
// hasOwnFrame the document gets a frame of its own, separate from the main frame, and the layout
// with the bars and panels goes into that frame.
struct UsedPlace {
    const char* name;
    const wchar_t* kind;
    bool hasDocument = true, floats = false, hasOwnFrame = false;
};
// GoogleTest finds this function by the type of its argument and prints the name of the place as
// the parameter of the test, instead of the bytes of the struct.
void PrintTo(const UsedPlace& place, std::ostream* out) { *out << place.name; }

// Switches the single document mode for the lifetime of one test. It is the first base class of
// AfterUseTest, so the mode is set before FramesTest is constructed, and reset only after
// FramesTest has been destroyed. Another order of the base classes would change that.
struct FrameMode {
    explicit FrameMode(bool isSingle) { WCmnUI_AppFramework::SetSingleDocumentMode(isSingle); }
    ~FrameMode() { WCmnUI_AppFramework::SetSingleDocumentMode(false); }
};

// Builds the whole user interface for one place in its constructor and offers the actions from
// which the gestures are composed. One object goes through all gestures that apply to its place,
// so an action may leave menus, sizes or focus changed only as far as PrepareForGesture restores
// them.
class AfterUseTest : public FrameMode, public FramesTest, public testing::WithParamInterface<UsedPlace> {
public:
    AfterUseTest() : FrameMode(GetParam().hasOwnFrame) {
        // The destructor removes this data source again, but only after it has closed the frames.
        // Keep the two calls paired, since the source comes from GetInstance and is not owned by
        // the fixture.
        manager.GetDataContext()->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
        const UsedPlace& place = GetParam();
        // Returns the tested items for the kind of this place, and an empty text for the other two
        // kinds. So each item stands in one of the three containers only, and Find has one place
        // to look for. In a toolbar an entry is <item guidRef='run'/>; in a panel or dialog it is
        // <item guidRef='run' dock='top'/>, which stacks the items.
        const auto contentOf = [&](const wchar_t* kind) {
            Str items;
            if (place.kind != kind) return items;
            for (const wchar_t* const each :
                 {L"run", L"tick", L"still", L"menu", L"drop", L"refers", L"pair", L"combo", L"throws",
                  L"spin", L"field", L"text", L"rows", L"press", L"mark", L"link", L"list"})
                items += Str::Format(L"<item guidRef='%s'%s/>", each, kind == bar ? L"" : L" dock='top'");
            return items;
        };
        const wchar_t* const hosts = L"<viewHost guid='views' category='view+document' dock='fill'/>";
        // The arguments follow the order of the five %s in usedDocument: dialog, panel, toolbar,
        // the host of the documents, and the content of the main frame. If the document has its
        // own frame, the last two are empty, and the layout appears only through the frame
        // template "view+sdi".
        Load(Str::Format(usedDocument, contentOf(dialog), contentOf(panel), contentOf(bar),
                         place.hasOwnFrame ? L"" : hosts,
                         place.hasOwnFrame ? L"" : L"<container guidRef='layout' dock='fill'/>"));
        WMainFrame* const main =
            uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                  manager.GetDataContext(), nullptr, false);
        main->Show();
        program.m_pMainWnd = main->GetVisual()->GetWindow();
        program.m_pMainWnd->SetWindowPos(nullptr, 0, 0, 1200, 800, SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
        context = manager.GetDataContext();
        // From here on, context belongs to the frame that is tested. In single document mode that
        // is a child context for the document, so the calls below that show the view, the panel or
        // the dialog receive the child instead of the context of the manager.
        if (place.hasOwnFrame) context = context->CreateChildDataContext(L"Drawing", L"view,sdiView");
        if (place.hasDocument) uiMgr.ShowView(L"view", context, L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
        // Whichever window is active after the view has been shown becomes the tested frame, and
        // the window with the focus becomes the document. This must come after Run, which lets the
        // pending messages take effect, and before a panel or dialog is shown, which could take
        // the activation or the focus.
        frame = GetActiveWindow();
        if (place.hasDocument) document = GetFocus();
        ::SetWindowPos(frame, nullptr, 0, 0, 1200, 800, SWP_NOZORDER);
        // Makes the toolbar float by running a docking drag directly through the manager, without
        // the mouse: begin, move over (200, 400), drop there. The gesture for the close button
        // depends on this, because it looks for the button in the top-level window of the toolbar.
        if (place.floats) {
            auto* const item = dynamic_cast<WContainer*>(uiMgr.FindFrame(bar, context));
            uiMgr.BeginDockDrag(dynamic_cast<Framework::IDockItem*>(item->GetCompositeItem()), {});
            uiMgr.DockDragOver({200, 400});
            uiMgr.DropDockDrag({200, 400});
        }
        // A toolbar needs no call here, because it is already part of the layout. The panel and
        // the dialog are opened last, after frame and document have been recorded.
        if (place.kind == panel) uiMgr.ShowDocker(WCmnUI_Guid(panel), context, false, nullptr);
        if (place.kind == dialog) uiMgr.ShowDialog(dialog, context);
        Run();
    }
    ~AfterUseTest() override {
        // The frames are closed while the data source added by the constructor is still
        // registered, so that nothing on screen outlives the data it may be bound to.
        uiMgr.CloseAllFrames();
        manager.GetDataContext()->RemoveDataSource(CAppPrefManager::GetInstance().GetDataSource());
    }

    using FramesTest::Click;
    using FramesTest::Key;

    // Returns the screen rectangle of an item in the topmost window that shows the item.
    CRect Find(const wchar_t* guid) {
        CRect rect;
        // Goes through the top-level windows from the front to the back and stops at the first one
        // in which FindIn fills the rectangle. If no window shows the item, the expectation below
        // reports the guid, but the test goes on with an empty rectangle.
        for (HWND top = GetTopWindow(nullptr); top && rect.IsRectEmpty(); top = ::GetWindow(top, GW_HWNDNEXT))
            if (IsWindowVisible(top)) FindIn(top, guid, rect);
        EXPECT_FALSE(rect.IsRectEmpty()) << TmsPlatform::ToUtf8(guid);
        return rect;
    }
    void ClickItem(const wchar_t* guid) { Click(Find(guid).CenterPoint()); }
    // Aims 6 pixels left of and 8 above the bottom right corner, where drop-down arrows and the
    // arrows of a number are. For an item from (100, 40) to (180, 62) the click is at (174, 54).
    void ClickArrow(const wchar_t* guid) { Click(Find(guid).BottomRight() - CSize(6, 8)); }
    void PressAndDragOff(const wchar_t* guid) { PressAndDragOffFrom(Find(guid).CenterPoint()); }
    // Releases the button at (1000, 700), so the pressed item must not reach that point. Run
    // between the press and the move lets the item handle the press first; otherwise it might
    // never be in the pressed state that the gesture is about.
    void PressAndDragOffFrom(CPoint place) {
        MoveTo(place);
        display.PressButton();
        Run();
        MoveTo({1000, 700});
        display.ReleaseButton();
        Run();
    }
    void PressAndDragOffCloseButton() {
        // Only a floating toolbar has a window of its own with a close button. For docked toolbars
        // the gesture does nothing, and the test then merely checks that the focus is still where
        // PrepareForGesture put it.
        if (!GetParam().floats) return;
        CRect place;
        ::GetWindowRect(GetAncestor(WindowFromPoint(Find(L"run").CenterPoint()), GA_ROOT), &place);
        // The button is taken to be 12 pixels left of the right edge and 10 below the top of the
        // floating window. A window with its right edge at 500 and its top at 380 is pressed at
        // (488, 390).
        PressAndDragOffFrom({place.right - 12, place.top + 10});
    }
    // Queues the move and the release instead of performing them directly, so that they can happen
    // while the code that handles the press is still running a loop of its own. The first step
    // refers to the parameter "to", so Run(600) must last until the queue has been worked off;
    // after the return the reference would be invalid.
    void Drag(CPoint from, CPoint to) {
        MoveTo(from);
        display.PressButton();
        display.QueueStep([&] { display.MovePointer(to); });
        display.QueueStep([&] { display.ReleaseButton(); });
        Run(600);
    }
    // Alt must stay down from before the press until the drag is over. The drag starts 2 pixels
    // inside the right edge: with the edge at 300 it goes from 298 to 318. The check of the width
    // proves that the field was really resized, as the focus alone would also be right if nothing
    // had happened.
    void WidenField() {
        const CRect item = Find(L"combo");
        const CPoint edge(item.right - 2, item.CenterPoint().y);
        display.PressKey(VK_MENU);
        Drag(edge, edge + CSize(20, 0));
        display.ReleaseKey(VK_MENU);
        EXPECT_GT(Find(L"combo").Width(), item.Width());
    }
    // Drags an entry of the open menu in customize mode, which is on only during the drag. The
    // drop point is 2 pixels below the top of "m-run", so that "m-tick" lands before it. The final
    // check proves the move. Later steps find entries by guid, so the new order does not matter to
    // them.
    void MoveEntry() {
        WDragMgr& customizing = manager.GetFrameWorkMgrPriv()->DragMgr();
        customizing.SetCustomizeMode(true);
        Drag(Find(L"m-tick").CenterPoint(), Find(L"m-run").TopLeft() + CSize(9, 2));
        customizing.SetCustomizeMode(false);
        EXPECT_LT(Find(L"m-tick").top, Find(L"m-run").top);
    }
    void Wait() { Run(1000); }
    // The point is halfway along the title of a frame that lies at (0, 0) and is 1200 wide. The
    // constructor and PrepareForGesture set up that size, and ClickMainTitle puts the frame back
    // after it has moved it.
    void ClickTitle() { Click({600, 8}); }
    // If the document has its own frame, that frame covers the main frame, as both are placed at
    // (0, 0). It is moved down by 100 first, so that the click at y = 8 reaches the title of the
    // main frame, which the expectation confirms. Then the frame gets its old position and is
    // activated again, because the focus is expected to return to the document in it.
    void ClickMainTitle() {
        CRect place;
        ::GetWindowRect(frame, &place);
        if (GetParam().hasOwnFrame) ::SetWindowPos(frame, nullptr, 0, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        ClickTitle();
        EXPECT_EQ(GetActiveWindow(), program.m_pMainWnd->m_hWnd);
        ::SetWindowPos(frame, nullptr, place.left, place.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        SetForegroundWindow(frame);
    }
    // The title bar lies above the content that Find returns, hence the negative offset. For
    // content that starts at (900, 120) the click is at (920, 112).
    void ClickPanelTitle() { Click(Find(panel).TopLeft() + CSize(20, -8)); }
    // Finds the data source by its class name and then runs the message loop, so that the bound
    // part of the panel has appeared or vanished before the next step looks for an item in it.
    // BeginStep and EndStep exist because a Step can pass an item name to an action, but not a
    // bool.
    void ShowStep(bool show) {
        dynamic_cast<AfterUseDS*>(manager.GetDataContext()->GetDataSource(L"AfterUseDS"))->ShowStep(show);
        Run();
    }
    void BeginStep() { ShowStep(true); }
    void EndStep() { ShowStep(false); }
    // Narrows the frame from 1200 to 500 pixels, too little for the 17 items of the toolbar, and
    // clicks 12 pixels inside the right end of the toolbar, where the overflow button then is.
    // "o-run" belongs to the pop-up that this button opens. A floating toolbar is left out, as the
    // width of the frame does not limit it. PrepareForGesture restores the size before the next
    // gesture.
    void ChooseFromOverflow() {
        if (GetParam().floats) return;
        ::SetWindowPos(frame, nullptr, 0, 0, 500, 800, SWP_NOMOVE | SWP_NOZORDER);
        Run(500);
        CRect bar;
        ::GetWindowRect(WindowFromPoint(Find(L"run").CenterPoint()), &bar);
        Click({bar.right - 12, bar.CenterPoint().y});
        Run(500);
        ClickItem(L"o-run");
    }
    // Takes the guid of the first item inside the section, since the header has no guid of its
    // own, and clicks 10 pixels above that item. The section must be open, or Find would not find
    // the item.
    void ClickHeader(const wchar_t* inside) { Click(Find(inside).TopLeft() + CSize(20, -10)); }
    // ClickEnd and ClickStart click at half height, 6 pixels inside the right or left edge. An
    // item from (900, 200) to (1100, 230) is clicked at (1094, 215) or (906, 215). On "swatches"
    // the end opens the larger copy and the start opens the menu.
    void ClickEnd(const wchar_t* guid) { Click({Find(guid).right - 6, Find(guid).CenterPoint().y}); }
    void ClickStart(const wchar_t* guid) { Click({Find(guid).left + 6, Find(guid).CenterPoint().y}); }
    // Moves the pointer 30 pixels with the button held, enough to start a drag, and does not
    // release it. The release comes from AfterUseDS::DragCell, so use this only on items whose
    // drag handler leads there.
    void DragOut(const wchar_t* guid) {
        const CPoint cell = Find(guid).CenterPoint();
        MoveTo(cell);
        display.PressButton();
        Run();
        MoveTo(cell + CSize(30, 0));
        Run();
    }
    // Checks in the middle of a gesture that the pop-up is open. Without this, a gesture that ends
    // with closing the pop-up would also succeed if it had never opened.
    void ExpectPopup() { EXPECT_EQ(DescribeFocus(), "pop-up, 1 open"); }
    // Does not move the focus; it only notes where HasExpectedItemFocus must find it at the end.
    // The pointer is kept, not the text, so pass a literal. The value stays until another step
    // replaces it, hence each gesture with InExpectedItem has to name its item.
    void ExpectFocusIn(const wchar_t* item) { expectedItem = item; }
    // Gives an item the focus without a click, which would also use the item. The container is
    // found through the window under the item. The item also becomes the expected one, so a
    // gesture that then moves the focus on, such as the arrow among radio buttons, must call
    // ExpectFocusIn afterwards.
    void FocusItem(const wchar_t* item) {  // like the Tab key
        CPoint place = Find(item).CenterPoint();
        auto* const bar = dynamic_cast<_ICmnUI_UIItemContainer*>(FindContainer(WindowFromPoint(place)));
        bar->SetFocusItem(bar->FindItem(WCmnUI_Guid(item))->GetItem(1, false), NavigateBy_Next);
        Run();
        expectedItem = item;
    }
    void FocusRadio() { FocusItem(L"one"); }
    // Alt+K is the access key of "mark", whose caption is "Mar&k".
    void PressAccessKey() { Key('K', {VK_MENU}); }
    void CtrlSpace() { Key(VK_SPACE, {VK_CONTROL}); }
    // Activates the frame, then closes the pop-up. A second click on the overflow button of a toolbar does
    // the same.
    void ClosePopupFromFrame() {
        SetForegroundWindow(frame);
        ::SetFocus(frame);
        uiMgr.CloseDialog(L"pop-up", IUserInterfaceMgr::CloseWithCancel, context);
    }
    // Clicks an empty place of the frame, but not in the panel, which would take the focus.
    void ClickBackground() { Click(GetParam().kind == panel ? CPoint(300, 600) : CPoint(1190, 790)); }

    // Closes the menus and pop-ups of the last gesture, and restores the focus and the size of the frame.
    void PrepareForGesture() {
        // Menus and pop-ups are closed first, so that they neither cover the field nor swallow the
        // click on it below.
        uiMgr.FlyoutConductor().CloseAll(true);
        uiMgr.CloseAllPopups();
        ::SetWindowPos(frame, nullptr, 0, 0, 1200, 800, SWP_NOMOVE | SWP_NOZORDER);
        if (GetParam().kind == dialog) SetForegroundWindow(uiMgr.GetFrameHandle(dialog, context).GetWindow());
        Run(1000);  // otherwise the next click would be a double click
        // The click serves two purposes: it gives the focus a known place, and it reveals the
        // window of the field, which DescribeFocus later compares with the focus. The handle is
        // read anew for each gesture.
        ClickItem(L"field");
        field = GetFocus();
        // Outside a dialog, the gesture starts with the focus in the document. In a dialog the
        // focus stays in the field, which is why the test accepts "field" as well as "dialog"
        // there.
        if (GetParam().kind != dialog) uiMgr.ActivateViewHostOf(L"view+document");
        Run();
    }

    // Compares positions, not windows, since the window with the focus may be a part of the item.
    // Only its center has to lie in the item: for an item from (100, 40) to (180, 62), a window
    // from (98, 38) to (184, 64) has the center (141, 51) and counts.
    bool HasExpectedItemFocus() {
        CRect place;
        ::GetWindowRect(GetFocus(), &place);
        return Find(expectedItem).PtInRect(place.CenterPoint());
    }
    // Returns the owner of the focus, followed by the number of visible pop-ups if there are any,
    // such as "document" or "pop-up, 1 open". A comparison with plain "document" therefore also
    // demands that every pop-up is closed.
    std::string DescribeFocus() {
        int count = 0;
        for (HWND top = GetTopWindow(nullptr); top; top = ::GetWindow(top, GW_HWNDNEXT))
            count += IsWindowVisible(top) && dynamic_cast<IPopup*>(CWnd::FromHandlePermanent(top));
        const HWND window = GetFocus(), root = GetAncestor(window, GA_ROOT);
        CWnd* const top = CWnd::FromHandlePermanent(root);
        std::string owner = "nobody";
        // The order of these checks matters. A pop-up comes first, whatever inside it has the
        // focus. The field comes before the dialog, because in a dialog both would match. For the
        // document, the focus may be in a window inside it or around it. What remains is "frame"
        // if the frame itself has the focus, and "place" for another window, such as one in a
        // toolbar or panel.
        if (dynamic_cast<IPopup*>(top))
            owner = "pop-up";
        else if (window == field)
            owner = "field";
        else if (dynamic_cast<CDialog*>(top))
            owner = "dialog";
        else if (document && (window == document || IsChild(document, window) || IsChild(window, document)))
            owner = "document";
        else if (window)
            owner = root == frame && window == frame ? "frame" : "place";
        return owner + (count ? ", " + std::to_string(count) + " open" : "");
    }

private:
    // Climbs from the window to its parents until one is an item container. FromHandlePermanent
    // yields only objects that the program itself attached to a window, never temporary wrappers,
    // so the cast sees the real class.
    static CWnd* FindContainer(HWND window) {
        while (window && !dynamic_cast<_ICmnUI_UIItemContainer*>(CWnd::FromHandlePermanent(window)))
            window = GetParent(window);
        return CWnd::FromHandlePermanent(window);
    }

    CWinApp program;
    IDataContext* context = nullptr;
    const wchar_t* expectedItem = nullptr;
    // The document stays null if the place has none, and DescribeFocus then never answers
    // "document". The frame is the main frame, or the document's own frame in single document
    // mode.
    HWND frame = nullptr, document = nullptr, field = nullptr;
};

// Where the focus must be after a gesture. ReturnsFocus: in the dialog if the gesture was made there, else in
// the document, if one is open. AlwaysReturnsFocus: in the document, even after a gesture in a dialog.
// InExpectedItem: in the item that ExpectFocusIn or FocusItem has named.
enum FocusAfter { ReturnsFocus, AlwaysReturnsFocus, InField, InPopup, InExpectedItem };

// One step of a gesture: a click on an item, a key, or something else.
struct Step {
    // The constructors are implicit on purpose of the table below: a literal becomes a click on
    // that item, a number becomes a key, and a member function, alone or in braces with an item,
    // becomes a call. The lambdas copy their arguments, because the steps are run long after the
    // constructor has returned.
    Step(const wchar_t* item) : run([=](AfterUseTest& user) { user.ClickItem(item); }) {}
    Step(int key) : run([=](AfterUseTest& user) { user.Key(key); }) {}
    Step(void (AfterUseTest::*other)()) : run(other) {}
    Step(void (AfterUseTest::*other)(const wchar_t* item), const wchar_t* item)
        : run([=](AfterUseTest& user) { (user.*other)(item); }) {}
    std::function<void(AfterUseTest&)> run;
};

using User = AfterUseTest;
// A row gives the name, the expected focus, the steps in order, and optionally the only kind of
// place where the gesture applies; null means everywhere. The name is printed on failure and
// selects the gesture in TMS_GESTURE. For example, "a command in a submenu" clicks "menu",
// "m-menu" and "s-run" in turn, and then expects the focus back with nothing left open.
const struct Gesture {
    const char* name;
    FocusAfter after;
    std::vector<Step> steps;
    const wchar_t* onlyIn = nullptr;
} gestures[] = {
    {"a command", ReturnsFocus, {L"run"}},
    {"a check button", ReturnsFocus, {L"tick"}},
    {"a press that is dragged off", ReturnsFocus, {{&User::PressAndDragOff, L"run"}}},
    {"a press that is dragged off a pair", ReturnsFocus, {{&User::PressAndDragOff, L"pair"}}},
    {"a press that is dragged off the close button of a toolbar",
     ReturnsFocus,
     {&User::PressAndDragOffCloseButton},
     bar},
    {"a click on a text", ReturnsFocus, {L"text"}, bar},
    {"arrows of a number", ReturnsFocus, {{&User::ClickArrow, L"spin"}}},
    {"a row of a list", ReturnsFocus, {{&User::ClickArrow, L"combo"}, VK_DOWN, VK_RETURN}},
    {"a row of a list that always returns the focus",
     AlwaysReturnsFocus,
     {{&User::ClickArrow, L"throws"}, VK_DOWN, VK_RETURN}},
    {"Return in a field", ReturnsFocus, {L"field", VK_RETURN}},
    {"a command in a menu", ReturnsFocus, {L"menu", L"m-run"}},
    {"a check button in a menu", ReturnsFocus, {L"menu", L"m-tick"}},
    {"a command in a menu, by keys", ReturnsFocus, {L"menu", VK_DOWN, VK_RETURN}},
    {"a command in a submenu", ReturnsFocus, {L"menu", L"m-menu", L"s-run"}},
    {"a menu opened twice", ReturnsFocus, {L"menu", L"menu"}},
    {"Escape in a menu", ReturnsFocus, {L"menu", VK_ESCAPE}},
    {"Escape in a submenu", InPopup, {L"menu", L"m-menu", VK_ESCAPE}},
    {"a menu closed by a click on the title", ReturnsFocus, {L"menu", &User::ClickTitle}},
    {"a menu closed by a click on the title of the main frame",
     ReturnsFocus,
     {L"menu", &User::ClickMainTitle},
     bar},
    {"a menu closed by a click on the background", ReturnsFocus, {L"menu", &User::ClickBackground}},
    {"a menu closed by a click into a field", InField, {L"menu", L"field"}},
    {"a list closed by a click into a field", InField, {{&User::ClickArrow, L"rows"}, L"field"}},
    {"a field made wider with Alt", ReturnsFocus, {&User::WidenField}, bar},
    {"an entry moved within a menu", InPopup, {L"menu", &User::MoveEntry}, bar},
    {"a click into a field beside a pop-up with a list",
     InField,
     {L"drop", {&User::ClickArrow, L"p-rows"}, L"field"},
     bar},
    {"a click on the background beside a pop-up with a list",
     ReturnsFocus,
     {L"drop", {&User::ClickArrow, L"p-combo"}, &User::ClickBackground}},
    {"a click on the title of a panel", ReturnsFocus, {&User::ClickPanelTitle}, panel},
    {"Escape in a part that keeps the focus", ReturnsFocus, {L"kept", VK_ESCAPE}, panel},
    {"a menu bar in a part that keeps the focus", ReturnsFocus, {L"kept-menu", L"m-run"}, panel},
    {"a step of a panel that ends",
     InExpectedItem,
     {&User::BeginStep, L"first", {&User::ExpectFocusIn, L"kept"}, &User::EndStep},
     panel},
    {"a command in a pop-up", ReturnsFocus, {L"drop", L"p-run"}},
    {"a command in a pop-up of a pair", ReturnsFocus, {{&User::ClickArrow, L"pair"}, L"p-run"}},
    {"a pop-up of a pair opened twice",
     ReturnsFocus,
     {{&User::ClickArrow, L"pair"}, &User::Wait, {&User::ClickArrow, L"pair"}}},
    {"a check button in a pop-up that a button refers to", ReturnsFocus, {L"refers", L"p-tick"}},
    {"a button that keeps the focus, in a pop-up", InPopup, {L"drop", L"p-still"}},
    {"a number in a pop-up", InPopup, {L"drop", {&User::ClickArrow, L"p-spin"}}},
    {"a command in the menu of a pop-up", ReturnsFocus, {L"drop", L"p-menu", L"m-run"}},
    {"Escape in the menu of a pop-up", InPopup, {L"drop", L"p-menu", VK_ESCAPE}},
    {"Escape in a pop-up", ReturnsFocus, {L"drop", VK_ESCAPE}},
    {"a pop-up that is closed from the frame", ReturnsFocus, {L"drop", &User::ClosePopupFromFrame}},
    {"a pop-up closed by a click on the background", ReturnsFocus, {L"drop", &User::ClickBackground}},
    {"a pop-up opened twice", ReturnsFocus, {L"drop", &User::Wait, L"drop"}},
    {"a pop-up that a button refers to, opened twice", ReturnsFocus, {L"refers", &User::Wait, L"refers"}},
    {"a push button", ReturnsFocus, {L"press"}},
    {"a check box", ReturnsFocus, {L"mark"}},
    {"a radio button", ReturnsFocus, {L"one"}, panel},
    {"an arrow among radio buttons",
     InExpectedItem,
     {&User::FocusRadio, VK_DOWN, {&User::ExpectFocusIn, L"two"}},
     panel},
    {"Space on a push button", InExpectedItem, {{&User::FocusItem, L"press"}, VK_SPACE}, panel},
    {"Return on a push button", InExpectedItem, {{&User::FocusItem, L"press"}, VK_RETURN}, panel},
    {"Return on a check box", InExpectedItem, {{&User::FocusItem, L"mark"}, VK_RETURN}, panel},
    {"the access key of a check box",
     InExpectedItem,
     {L"field", &User::PressAccessKey, {&User::ExpectFocusIn, L"mark"}},
     panel},
    {"Escape on a check box", ReturnsFocus, {{&User::FocusItem, L"mark"}, VK_ESCAPE}, panel},
    {"Space on a push button of a bar", ReturnsFocus, {{&User::FocusItem, L"press"}, VK_SPACE}, bar},
    {"a text with a click handler", ReturnsFocus, {L"link"}},
    {"a push button in a pop-up", ReturnsFocus, {L"drop", L"p-press"}},
    {"a push button in a pop-up, by keys", ReturnsFocus, {L"drop", {&User::FocusItem, L"p-press"}, VK_SPACE}},
    {"a push button that keeps the focus, in a pop-up", InPopup, {L"drop", L"p-hold"}},
    {"a check box in a pop-up", ReturnsFocus, {L"drop", L"p-mark"}},
    {"a text with a click handler, in a pop-up", ReturnsFocus, {L"drop", L"p-link"}},
    {"the header of a section", ReturnsFocus, {{&User::ClickHeader, L"in-section"}}, panel},
    {"the header of a section in a pop-up", InPopup, {L"drop", {&User::ClickHeader, L"p-in-section"}}},
    {"a cell", ReturnsFocus, {L"cells"}, panel},
    {"a cell that Delete removes",
     InExpectedItem,
     {L"kept-cells", {&User::ExpectFocusIn, L"kept-cells"}},
     panel},
    {"a cell that is dragged", ReturnsFocus, {{&User::DragOut, L"cells"}}, panel},
    {"a swatch", ReturnsFocus, {L"swatches"}, panel},
    {"a swatch that is dragged", ReturnsFocus, {{&User::DragOut, L"swatches"}}, panel},
    {"a swatch of the other palette, dragged", ReturnsFocus, {{&User::DragOut, L"swatches-ex"}}, panel},
    {"a swatch of a wrapping grid, dragged", ReturnsFocus, {{&User::DragOut, L"wrapping"}}, panel},
    {"an item that did not fit on a bar", ReturnsFocus, {&User::ChooseFromOverflow}, bar},
    {"a button that keeps the focus, in a menu", ReturnsFocus, {L"menu", L"m-still"}},
    {"F10 in a menu", ReturnsFocus, {L"menu", VK_F10}},
    {"F10 in a menu that fills a pop-up", ReturnsFocus, {L"list", &User::ExpectPopup, VK_F10}},
    {"F10 in the menu of a pop-up", InPopup, {L"drop", L"p-menu", VK_F10}},
    {"Ctrl+Space in a field", InExpectedItem, {L"field", {&User::ExpectFocusIn, L"field"}, &User::CtrlSpace}},
    {"Ctrl+Space in a number", InExpectedItem, {L"spin", {&User::ExpectFocusIn, L"spin"}, &User::CtrlSpace}},
    {"Ctrl+Space in a combo", InExpectedItem, {{&User::FocusItem, L"combo"}, &User::CtrlSpace}},
    {"Ctrl+Space in a combo without a window",
     InExpectedItem,
     {{&User::FocusItem, L"rows"}, &User::CtrlSpace}},
    {"Space in cells", InExpectedItem, {{&User::FocusItem, L"cells"}, VK_SPACE}, panel},
    {"Ctrl+Space in cells", InExpectedItem, {{&User::FocusItem, L"cells"}, &User::CtrlSpace}, panel},
    {"the larger copy of swatches, closed by Escape",
     ReturnsFocus,
     {{&User::ClickEnd, L"swatches"}, &User::ExpectPopup, VK_ESCAPE},
     panel},
    {"the larger copy of the other palette, closed by a click on the background",
     ReturnsFocus,
     {{&User::ClickArrow, L"swatches-ex"}, &User::ExpectPopup, &User::ClickBackground},
     panel},
    {"the menu of swatches, closed by Escape",
     ReturnsFocus,
     {{&User::ClickStart, L"swatches"}, &User::ExpectPopup, VK_ESCAPE},
     panel},
};

}  // namespace

// Runs each gesture that applies to the place, from the same starting state, and compares the
// description of the focus with the expectation. The checks do not end the test, so one run
// reports every gesture that fails.
TEST_P(AfterUseTest, EachGestureLeavesTheFocusInTheRightPlace) {
    const char* const only = getenv("TMS_GESTURE");
    for (const Gesture& gesture : gestures) {
        // The whole name has to match, not a part of it. Without the variable, getenv returns null
        // and all gestures run.
        if (only && std::string_view(only) != gesture.name) continue;
        if (gesture.onlyIn && gesture.onlyIn != GetParam().kind) continue;
        PrepareForGesture();
        for (const Step& step : gesture.steps) step.run(*this);
        // Gives closings and focus changes that happen with a delay the time to finish before the
        // focus is read.
        Run(500);
        const std::string now = DescribeFocus();
        const bool isDialog = GetParam().kind == dialog;
        if (gesture.after == InPopup) {
            EXPECT_EQ(now, "pop-up, 1 open") << gesture.name;
        } else if (gesture.after == InExpectedItem) {
            EXPECT_TRUE(HasExpectedItemFocus()) << gesture.name << ": " << now;
        } else if (gesture.after == InField) {
            // The remaining cases are those in which the focus returns. AlwaysReturnsFocus skips
            // the dialog's branch and is held to the document even there, so a dialog place needs
            // a document.
            EXPECT_EQ(now, "field") << gesture.name;
        } else if (isDialog && gesture.after != AlwaysReturnsFocus) {
            EXPECT_TRUE(now == "dialog" || now == "field") << gesture.name << ": " << now;
        } else if (GetParam().hasDocument) {
            EXPECT_EQ(now, "document") << gesture.name;
        } else {
            // Without a document there is no single right owner, so the frame, the field or
            // another window of the place will do. A pop-up that is still open fails the check,
            // because its count would be added to the text.
            EXPECT_TRUE(now == "place" || now == "field" || now == "frame") << gesture.name << ": " << now;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(
    Places, AfterUseTest,
    testing::Values(UsedPlace{"bar", bar}, UsedPlace{"bar without document", bar, false},
                    UsedPlace{"floating bar", bar, true, true}, UsedPlace{"panel", panel},
                    UsedPlace{"panel without document", panel, false}, UsedPlace{"dialog", dialog},
                    UsedPlace{"bar of a document's frame", bar, true, false, true},
                    UsedPlace{"panel of a document's frame", panel, true, false, true},
                    UsedPlace{"dialog of a document's frame", dialog, true, false, true}));
