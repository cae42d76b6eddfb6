/*
 * Sets up a complete main frame for tests of panels, documents and toolbars. A test passes frame
 * templates to Start, which puts them into the shared document, loads it and shows the frame at a
 * fixed place. The helpers then open, find, measure and close panels by their ids, and those that
 * change something mostly finish with an idle pass so that the layout is up to date. Two data
 * sources feed the bindings in the document: one fails on purpose, and the other has a value that
 * tests can change.
 */
#pragma once
// A main frame with documents, panels and toolbars.

#include "binding/ReadBind.h"
#include "containers/DockItem.h"
#include "containers/ICompositeItem.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "platform/bindery/provider.h"

using Str = TmsStringT<wchar_t>;

// The content of the application's document. `%s` stands for the templates of the frame, such as
// `panelFrame`.
inline constexpr const wchar_t* mainFrameDocument =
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
// A template for floating frames that take panels. Its category matches the panels' view hosts,
// and its dock host is the content node into which a floated panel goes.
inline constexpr const wchar_t* panelFrame =
    LR"xml(<frame category="view+docker"><container guid="float-layout"><dockHost guid="float-host" contentNode="true"
      orientation="horizontal" categories="host+view+docker" dock="fill"/></container></frame>)xml";
// The counterpart for documents. Its category names both whole hosts and single views, so either
// can be moved into such a frame.
inline constexpr const wchar_t* documentFrame =
    LR"xml(<frame category="host+view+document,view+document"><container guid="document-frame"><dockHost guid="document-host" contentNode="true"
      orientation="horizontal" categories="host+view+document" dock="fill"/></container></frame>)xml";

// A data source whose property throws when it is read. The tool tip of the item "show-texts" is
// bound to it, so a menu with that item has to cope with a failing binding.
class BrokenTestDS : public DataSource<BrokenTestDS> {
public:
    void FillDataSourceMap() { RegisterStringProperty<&BrokenTestDS::GetText>(L"Text"); }
    Str GetText() { throw Str(L"there is no text"); }
};
inline DataSourceFactory<BrokenTestDS> brokenTestFactory(L"frame");

// Supplies the text of "value-text" and the visibility of "if-long". The text is static: it is
// shared by the instances and keeps its value until the next SetText, even across tests in one
// process.
class ValueTestDS : public DataSource<ValueTestDS> {
public:
    void FillDataSourceMap() {
        RegisterStringProperty<&ValueTestDS::GetText>(L"Text");
        RegisterIntProperty<&ValueTestDS::IsLong>(L"IsLong");
        // Remembers the instance that registered its properties last, since SetText is static and
        // needs an object through which to notify.
        latest = this;
    }
    Str GetText() { return text; }
    // Derived from the text: "5" has one character and gives 0, while "10" gives 1 and shows the
    // bound button.
    int IsLong() const { return text.GetLength() > 1; }
    // Needs an instance that is still in use, as `latest` is null until a binding has created one.
    static void SetText(const Str& value) {
        text = value;
        // Names both properties, because IsLong depends on the text as well. The text is stored
        // first, so that listeners read the new value.
        latest->UpdateListeners(L"Text,IsLong");
    }
    static inline Str text = L"5";
    static inline ValueTestDS* latest = nullptr;
};
inline DataSourceFactory<ValueTestDS> valueTestFactory(L"frame");

class MainFrameTest : public FramesTest {
protected:
    // For tests that bring the whole content of the document. Unlike Start, it leaves the window
    // at the place and size that the frame chooses.
    void StartWithDocument(const wchar_t* document) {
        Load(document);
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main && main->Show());
        Run();
    }
    void Start(const wchar_t* templates, bool hasBar = true) {
        Load(Str::Format(mainFrameDocument, templates));
        // Removes the toolbar after the document is loaded and before the frame is built from it;
        // later the change would come too late for the frame.
        if (!hasBar) Application().GetRootNode().GetNode(L"/uiConfig/frame//toolbar").Prune();
        ShowMainFrame();
    }
    // Separate from Start, so that a test can load and alter the document first. A failed ASSERT
    // here leaves just this method, and the calling test goes on.
    void ShowMainFrame() {
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        ASSERT_TRUE(main);
        ASSERT_TRUE(main->Show());
        // A fixed rectangle lets tests work with plain coordinates: the window covers x = 100 to
        // 900 and y = 100 to 600.
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 800, 500,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
    }
    // Reads the number through a binding to the manager's data source, the same way in which an
    // item in the document would.
    int CountPanels() {
        return Framework::ReadBoundValue<int>(manager.GetDataContext(),
                                              L"*Bind(DataSource=UIMgr;Path=NumDockers)");
    }
    int CountShownFloatingFrames() {
        // A frame without a visual is hidden or empty. It may still be in the list, so the size of
        // the list can be larger than this count.
        return static_cast<int>(std::ranges::count_if(
            main->GetFloatingFrames(), [](IElement* frame) { return frame->GetVisual() != nullptr; }));
    }
    // Runs no idle pass, unlike ShowDocker. A test that needs the layout of the document has to
    // call Run itself.
    Str ShowDrawing() {
        return uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr,
                              WFrameWindow::NoHolder());
    }
    // Returns the id of the opened panel, or an empty string if it could not be opened, such as a
    // floating panel without a matching template.
    Str ShowDocker(const wchar_t* guid, bool floating = false) {
        const Str id = uiMgr.ShowDocker(WCmnUI_Guid(guid), manager.GetDataContext(), floating, nullptr);
        Run();
        return id;
    }
    // Searches from the main frame, but also finds panels that float in frames of their own.
    IElement* Find(const wchar_t* guid) { return main->FindElement(guid, false, false); }
    bool IsOpen(const wchar_t* guid) { return uiMgr.IsFrameOpen(guid, manager.GetDataContext()); }
    // Returns null for a null element, for one that is not a container, and for a container whose
    // content can't be docked.
    static Framework::IDockItem* DockItemOf(IElement* element) {
        auto* const container = dynamic_cast<WContainer*>(element);
        return container && container->GetCompositeItem()
                   ? dynamic_cast<Framework::IDockItem*>(container->GetCompositeItem())
                   : nullptr;
    }
    // Returns an empty rectangle if the element has no dock item, so a missing panel shows up as a
    // failed comparison and not as a crash.
    static CRect ScreenRect(IElement* element) {
        CRect rect;
        if (Framework::IDockItem* const item = DockItemOf(element)) item->GetScreenRect(rect);
        return rect;
    }
    // Has no checks for null: the element must be a container whose content has a window.
    static HWND WindowOf(IElement* element) {
        ICompositeItem* const content = dynamic_cast<WContainer*>(element)->GetCompositeItem();
        return content->AsItemContainer()->GetContainerWnd()->m_hWnd;
    }
    // Returns the rectangles of the element's window and of its siblings, topmost first.
    static std::vector<CRect> GetSiblingRects(IElement* element) {
        std::vector<CRect> places;
        const HWND window = WindowOf(element);
        // Starts at the top of the z-order and goes down. The element's own window is included at
        // its place in that order.
        for (HWND each = GetWindow(window, GW_HWNDFIRST); each; each = GetWindow(each, GW_HWNDNEXT))
            GetWindowRect(each, &places.emplace_back());
        return places;
    }
    // Closes a panel by its id and runs an idle pass, because hosts and frames that become empty
    // are hidden after the call itself.
    void Close(const wchar_t* guid) {
        uiMgr.CloseDialog(WCmnUI_Guid(guid), 0, manager.GetDataContext());
        Run();
    }
    void ReloadLayout(const WorkspaceComparison* comparison = nullptr) { ReloadLayouts(*main, comparison); }
    // Set by the methods that start a frame. After uiMgr.CloseAllFrames it must be set again
    // before it is used, as the tests that imitate a restart do.
    WMainFrame* main = nullptr;
};
