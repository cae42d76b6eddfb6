// Which window has the focus after a page was activated, a bar was used, or a part of a page was hidden and
// shown again.

#include "binding/IDataContext.h"
#include "containers/ICompositeItem.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "items/UIItemContainer.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/utils/any.h"
#include "platform/utils/preferences.h"
#include "platform/utils/typing.h"

using Framework::Internal::WUIDriver;

namespace {

// Creates the drawing, a custom control that takes keys. Logs the keys, and the events of its view.
class DrawingTestDS : public DataSource<DrawingTestDS> {
public:
    // These names are what the Path parts of the bindings in the program text refer to, so a
    // renamed entry has to be renamed there too.
    void FillDataSourceMap() {
        RegisterProperty<&DrawingTestDS::GetCreate>(L"Create");
        RegisterMethod<&DrawingTestDS::OnSetFocus>(L"OnSetFocus");
        RegisterMethod<&DrawingTestDS::OnKillFocus>(L"OnKillFocus");
        RegisterMethod<&DrawingTestDS::OnRun>(L"OnRun");
        RegisterIntProperty<&DrawingTestDS::HasRows>(L"HasRows");
        RegisterReadWriteProperty<&DrawingTestDS::GetWidth, &DrawingTestDS::SetWidth>(L"Width");
        RegisterReadWriteProperty<&DrawingTestDS::GetObject, &DrawingTestDS::SetObject>(L"Object");
    }
    // The control host of "sheet" reads this property through its createDelegate binding and gets
    // a delegate bound to this instance; calling that delegate makes the window.
    TmsUtils::Any GetCreate() { return TmsUtils::MakeDelegate<&DrawingTestDS::Create>(this); }
    // The new window becomes a child of the host's window. One static CWnd wraps it, so the
    // program can have one drawing window at a time.
    Framework::PEHandle Create(Framework::PEHandle& parent) {
        sheet.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 10, 10),
                     CWnd::FromHandle(parent.GetWindow()), 0);
        return Framework::PEHandle(sheet.m_hWnd);
    }
    // Serves the views "drawing" and "form". The order matters: the log is written first, so a
    // test sees "in " even when the handler then moves the focus or throws.
    void OnSetFocus() {
        log += "in ";
        if (movesFocusOn) sheet.SetFocus();
        if (fails) throw Str(L"The handler fails.");
    }
    void OnKillFocus() { log += "out "; }
    void OnRun() { log += "run "; }
    int HasRows() const { return hasRows; }
    // The getter and the setter don't share a value: SetWidth drops the text and just logs that a
    // write took place. The tests check when a field is written, not what it holds.
    Str GetWidth() { return L"5"; }
    void SetWidth(const Str&) { log += "width "; }
    double GetObject() { return 50; }
    void SetObject(const double&) { log += "object "; }
    // Belongs to the instance, unlike the state below, so a test has to fetch the data source from
    // the data context to change it. It drives the visibility of the container "inner".
    bool hasRows = true;

    struct Sheet : CWnd {
        // DLGC_WANTALLKEYS asks for Tab, Return, Escape and the arrows, which dialog navigation
        // would otherwise take. A key press is logged and still goes on to the default handling.
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            if (message == WM_GETDLGCODE) return DLGC_WANTALLKEYS;
            if (message == WM_KEYDOWN) log += "key ";
            return CWnd::WindowProc(message, wParam, lParam);
        }
    };
    // The window, the log and the flags are static so that tests reach them without an instance.
    // They outlive a test: the fixture clears the log, but a test that sets a flag has to reset
    // it.
    static inline Sheet sheet;
    static inline std::string log;
    static inline bool movesFocusOn = false;  // whether OnSetFocus moves the focus to the drawing
    // Makes OnSetFocus throw after it has logged and moved the focus.
    static inline bool fails = false;
};
DataSourceFactory<DrawingTestDS> drawingTestFactory(L"frame");

// The differences between the parts carry the tests. "drawing" reports both focus events, "form"
// reports just the gain, and "fields" none. The pages "size" and "colors" hold a text field,
// "steps" a button. In "fields" a toolbar stands between two text fields. "width" is written when
// it loses the focus, "object" at once.
constexpr const wchar_t* kKeyboardProgram =
    LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/><menu locked="0" hidden="0"/></controlResources>
  <itemData guid="sheet" type="customControlHost" createDelegate="*Bind(DataSource=DrawingTestDS;Path=Create)"/>
  <itemData guid="note" type="editBox" length="80"/><itemData guid="width" type="editBox" length="80"
    text="*Bind(DataSource=DrawingTestDS;Path=Width;BindType=TwoWay;UpdateType=OnLostFocus)"/>
  <itemData guid="object" type="scrollbar" length="80" value="*Bind(DataSource=DrawingTestDS;Path=Object;BindType=TwoWay;UpdateType=Immediate)"/>
  <itemData guid="run" type="button" userCaption="Run" onInvoke="*Bind(DataSource=DrawingTestDS;Path=OnRun;UpdateType=Immediate)"/>
  <itemData guid="rows" type="listBox" items="&lt;items&gt;&lt;item guid='a'/&gt;&lt;/items&gt;"/><itemData guid="tick" type="checkButton" userCaption="Tick"/>
  <itemData guid="pen" userCaption="Pen" type="groupedRadioButton"/><itemData guid="ink" userCaption="Ink" type="groupedRadioButton"/>
  <itemData guid="tool" userCaption="Tool" type="toolFlyout" flyoutBarRef="tools"/>
  <itemData guid="pair" userCaption="Pair" type="buttonFlyoutPair" flyoutBarRef="tools"/>
  <itemData guid="menu" userCaption="Menu" type="flyout" flyoutBarRef="tools"/></items>
<views><viewTemplate guid="drawing" category="document"
    onSetFocus="*Bind(DataSource=DrawingTestDS;Path=OnSetFocus;UpdateType=Immediate)"
    onKillFocus="*Bind(DataSource=DrawingTestDS;Path=OnKillFocus;UpdateType=Immediate)">
    <item guidRef="note" dock="top"/><item guidRef="sheet" dock="fill"/></viewTemplate>
  <viewTemplate guid="form" category="document"
    onSetFocus="*Bind(DataSource=DrawingTestDS;Path=OnSetFocus;UpdateType=Immediate)"><item guidRef="note" dock="top"/>
    <container guid="inner" dock="top" visible="*Bind(DataSource=DrawingTestDS;Path=HasRows)"><item guidRef="rows" dock="top"/><item guidRef="tick" dock="top"/></container></viewTemplate>
  <viewTemplate guid="fields" category="document"><item guidRef="note" dock="top"/><toolbar guidRef="inside" dock="top"/>
    <item guidRef="width" dock="top"/><viewHost category="view+tab" dock="top"><viewTemplate category="tab"><item guidRef="object" dock="top"/>
    </viewTemplate></viewHost></viewTemplate></views>
<dockers><dockerData guid="size" caption="Size"><item guidRef="width" dock="top"/></dockerData>
  <dockerData guid="colors" caption="Colors"><item guidRef="width" dock="top"/></dockerData>
  <dockerData guid="steps" caption="Steps"><item guidRef="run" dock="top"/></dockerData></dockers>
<commandBars>
  <commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="run"/><item guidRef="tool"/><item guidRef="pair"/>
    <item guidRef="menu"/></toolbar></commandBarData>
  <commandBarData guid="floating" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="menu"/><item guidRef="run"/></toolbar></commandBarData>
  <commandBarData guid="inside" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="run"/></toolbar></commandBarData>
  <commandBarData guid="tools" type="menu" flyout="true"><menu><item guidRef="pen"/><item guidRef="ink"/></menu></commandBarData>
</commandBars>
<frame><templates><frame category="toolbar"><container guid="bar-frame" contentNode="true"/></frame></templates>
  <container guid="Framework_MainFrame-layout"><toolbar guidRef="bar" dock="top"/>
    <dockHost guid="panels" orientation="horizontal" categories="host+view+docker" dock="fill">
      <viewHost guid="pages" category="view+docker" tabString="1" dock="right"><dockerData guidRef="size"/>
        <dockerData guidRef="colors"/><dockerData guidRef="steps"/></viewHost>
      <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">
        <viewHost guid="views" category="view+document" tabString="1" dock="fill"/></dockHost></dockHost></container></frame>)xml";

// Each test starts with the main frame, the floating toolbar and one drawing on screen, the focus
// in the drawing and an empty log.
class KeyboardTest : public FramesTest {
protected:
    KeyboardTest() {
        manager.GetDataContext()->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
        Load(kKeyboardProgram);
        main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                     manager.GetDataContext(), nullptr, false);
        main->Show();
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 900, 500,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        // The main frame spans 100 to 600 vertically (top 100, height 500), so a toolbar at 650
        // starts 50 pixels below it and neither covers the other.
        const CPoint below(100, 650);
        uiMgr.ShowToolbar(L"floating", {}, manager.GetDataContext(), &below);
        view =
            uiMgr.ShowView(L"drawing", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
        Run();
        FocusDrawing();
    }
    // The log is cleared after Run, so that events caused by this focus change don't count in the
    // test that follows.
    void FocusDrawing() {
        DrawingTestDS::sheet.SetFocus();
        Run();
        DrawingTestDS::log.clear();
    }
    // Looks at the page whose id is in view. Once a test has stored another id there, this answers
    // for that page and no longer for the drawing.
    bool IsFocusInDrawing() { return IsFocusIn(view.c_str()); }
    // Takes the id of a page, which has to exist in the main frame. IsChild covers descendants at
    // any depth but not the window itself, hence the separate comparison.
    bool IsFocusIn(const wchar_t* page) {
        auto* const container = dynamic_cast<WContainer*>(main->FindElement(page, false, false));
        const HWND window = container->GetCompositeItem()->AsItemContainer()->GetContainerWnd()->m_hWnd;
        return GetFocus() == window || IsChild(window, GetFocus());
    }
    // Returns a screen point 6 pixels inside the left edge at half height: an item from (100, 20)
    // to (160, 44) gives (106, 32). A missing item is recorded as a failure, but the test goes on,
    // since a fatal assertion needs a function that returns void.
    static CPoint PlaceOf(const wchar_t* bar, const wchar_t* item) {
        CRect rect;
        EXPECT_TRUE(WUIDriver().GetItemScreenRect(bar, item, rect)) << item;
        return {rect.left + 6, rect.CenterPoint().y};
    }
    // The search starts at the container because the same item stands in several places: "width"
    // is in "size", "colors" and "fields", and "note" is in all three views.
    CPoint PlaceIn(const wchar_t* container, const wchar_t* item) {
        return ItemRect(main->FindElement(container, false, false)->FindElement(item, false, false))
            .CenterPoint();
    }

    WMainFrame* main = nullptr;
    // The id of the document under test, at first the drawing. Several tests replace it, and
    // IsFocusInDrawing follows.
    Str view;
};

}  // namespace

TEST_F(KeyboardTest, FocusIsInTheActivatedPage) {
    Click(PlaceIn(L"size", L"width"));
    ASSERT_TRUE(IsFocusIn(L"size"));
    for (const wchar_t* const page : {L"colors", L"steps", L"size"}) {
        // Ctrl+Page Down goes to the next tab. From "size" it reaches "colors", then "steps", then
        // wraps round to "size", which is why the list ends with the page it started from.
        Key(VK_NEXT, {VK_CONTROL});
        EXPECT_TRUE(IsFocusIn(page)) << page;
        // This page has a button and no text field, so the check for an edit control, which
        // answers with DLGC_HASSETSEL, doesn't apply.
        if (page == std::wstring_view(L"steps")) continue;
        EXPECT_TRUE(SendMessageW(GetFocus(), WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL)
            << "the text field of the page";
    }
    // The loop ended on "size", so "steps" is neither the selected tab nor the focused page.
    // ActivateView has to do both.
    FocusDrawing();
    uiMgr.ActivateView(L"steps", nullptr);
    Run();
    EXPECT_TRUE(IsFocusIn(L"steps"));
}

TEST_F(KeyboardTest, FocusStaysInTheDrawingWhenAToolbarIsShown) {
    // The fixture has already shown this toolbar, so it is removed first. The focus is then set
    // anew, which also drops whatever the removal logged.
    uiMgr.DestroyFrame(L"floating", manager.GetDataContext());
    Run();
    FocusDrawing();
    uiMgr.ShowToolbar(L"floating", {}, manager.GetDataContext(), nullptr);
    Run();
    EXPECT_TRUE(IsFocusInDrawing());
    // An empty log is stricter than the check before it: it also rules out that the focus left the
    // view and came back.
    EXPECT_EQ(DrawingTestDS::log, "");
    Click(PlaceOf(L"floating", L"run"));
    EXPECT_NE(DrawingTestDS::log.find("run"), std::string::npos) << "no other window covers the toolbar";
}

TEST_F(KeyboardTest, FocusReturnsToTheDrawingFromBars) {
    const struct {
        const wchar_t *bar, *item;
    } buttons[] = {{L"bar", L"run"}, {L"bar", L"tool"}, {L"bar", L"pair"}, {L"floating", L"run"}};
    for (const auto& [bar, item] : buttons) {
        FocusDrawing();
        MoveTo(PlaceOf(bar, item));
        display.PressButton();
        Run();
        // The release happens 25 pixels above the middle of the item, outside it, so the press
        // must not count as a click. That is why "run" may not show up in the log below.
        MoveTo(PlaceOf(bar, item) - CSize(0, 25));
        display.ReleaseButton();
        Run();
        EXPECT_TRUE(IsFocusInDrawing()) << "released beside " << Str(item).c_str();
        EXPECT_EQ(DrawingTestDS::log.find("run"), std::string::npos);
    }
    for (const wchar_t* const bar : {L"bar", L"floating"})
        for (const bool hovers : {false, true}) {
            FocusDrawing();
            Click(PlaceOf(bar, L"menu"));
            const CRect menu = RectOf(uiMgr.FindFrame(L"tools_menu_flyout_dialog", nullptr));
            if (hovers) MoveTo(menu.CenterPoint());
            // Proves that the open menu took the focus. Without this, the check after Escape would
            // pass even if nothing had moved.
            EXPECT_FALSE(IsFocusInDrawing());
            Key(VK_ESCAPE);
            EXPECT_TRUE(IsFocusInDrawing()) << "Escape in a menu of " << Str(bar).c_str() << hovers;
            Run(1000);
        }
}

TEST_F(KeyboardTest, FocusReturnsToTheControlThatHadIt) {
    // Keeps the id of the drawing, as view now stands for the form. The way through another
    // document needs both.
    const Str drawing = view;
    view = uiMgr.ShowView(L"form", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    // Each way takes the focus from the form and has to end with the form active again. The
    // lambdas capture by reference and so use the current view.
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"a button of a bar", [&] { Click(PlaceOf(L"bar", L"run")); }},
        {"a menu that was closed", [&] { Click(PlaceOf(L"bar", L"menu")), Key(VK_ESCAPE), Key(VK_ESCAPE); }},
        {"a toolbar that is shown again",
         [&] {
             uiMgr.DestroyFrame(L"floating", manager.GetDataContext());
             uiMgr.ShowToolbar(L"floating", {}, manager.GetDataContext(), nullptr);
             Run();
         }},
        {"the context menu of a bar", [&] { Click(PlaceOf(L"bar", L"run"), 2), Key(VK_ESCAPE); }},
        {"another document",
         [&] {
             uiMgr.ActivateView(WCmnUI_Guid(drawing), nullptr);
             // Here view is the form, so this says that the focus has left the form for the
             // drawing.
             EXPECT_FALSE(IsFocusInDrawing());
             uiMgr.ActivateView(WCmnUI_Guid(view), nullptr);
         }},
        {"a panel that is closed and shown again",
         [&] {
             // The focus is moved into the panel before it is hidden, so the panel has it at that
             // moment. The documents are activated twice: once after the hiding and once after the
             // panel is shown again.
             Click(PlaceIn(L"size", L"width"));
             uiMgr.HideOrDestroyFrame(L"size", manager.GetDataContext());
             Run();
             uiMgr.ActivateViewHostOf(L"view+document");
             Run();
             uiMgr.ShowDocker(L"size", manager.GetDataContext(), false, nullptr);
             Run();
             uiMgr.ActivateViewHostOf(L"view+document");
         }},
    };
    // Three controls times six ways make 18 rounds. Each starts with a click, so a failed round
    // doesn't spoil the next. Comparing window handles demands the very same control, not just the
    // same page.
    for (const wchar_t* const control : {L"note", L"rows", L"tick"})
        for (const auto& [way, moveFocusAway] : ways) {
            Click(PlaceIn(view.c_str(), control));
            const HWND formerFocus = GetFocus();
            EXPECT_TRUE(IsFocusInDrawing());
            moveFocusAway();
            EXPECT_EQ(GetFocus(), formerFocus) << way << " " << Str(control).c_str();
        }
}

TEST_F(KeyboardTest, FocusReturnsWhenAHiddenPartIsShownAgain) {
    view = uiMgr.ShowView(L"form", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    auto* const source =
        dynamic_cast<DrawingTestDS*>(manager.GetDataContext()->GetDataSource(L"DrawingTestDS"));
    // The clicks collect the window handles. "rows" has to come last, because the test needs the
    // focus inside the container that is about to be hidden.
    Click(PlaceIn(view.c_str(), L"note"));
    const HWND note = GetFocus();
    Click(PlaceIn(view.c_str(), L"rows"));
    const HWND rows = GetFocus();
    // Hiding the container moves the focus from "rows" to "note", the field that stays visible.
    // Showing it brings the focus back to "rows".
    for (const auto& [hasRows, expected] : {std::pair(false, note), {true, rows}}) {
        source->hasRows = hasRows;
        // Setting the member tells nobody; this call makes the visible binding read HasRows again.
        source->UpdateListeners(L"HasRows");
        Run();
        EXPECT_EQ(GetFocus(), expected) << hasRows;
    }
}

TEST_F(KeyboardTest, TabLeavesAToolbarBetweenTheFieldsOfAPage) {
    view = uiMgr.ShowView(L"fields", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    // This click just fetches the handle of the later field. The walk starts at "note", which is
    // clicked last.
    Click(PlaceIn(view.c_str(), L"width"));
    const HWND width = GetFocus();
    Click(PlaceIn(view.c_str(), L"note"));
    const HWND note = GetFocus();
    // The toolbar counts as one stop: the first Tab goes from "note" to the toolbar, the second to
    // "width". Shift+Tab takes the same two steps back.
    Key(VK_TAB), Key(VK_TAB);
    EXPECT_EQ(GetFocus(), width);
    Key(VK_TAB, {VK_SHIFT}), Key(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(GetFocus(), note);
}

TEST_F(KeyboardTest, TextIsWrittenBeforeAScrollBarOnATabSelectsAnotherObject) {
    view = uiMgr.ShowView(L"fields", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
    Run();
    Click(PlaceIn(view.c_str(), L"width"));
    display.Type(L"7");
    Run();
    DrawingTestDS::log.clear();
    // The click lands 30 pixels right of the middle, so that the scroll bar changes its value. It
    // also takes the focus from "width", whose pending "7" must be written first; the reverse
    // order would apply the text to the newly selected object.
    Click(PlaceIn(view.c_str(), L"object") + CSize(30, 0));
    EXPECT_EQ(DrawingTestDS::log, "width object ");
}

TEST_F(KeyboardTest, CommittingAFieldDoesNotFireKillFocus) {
    // This needs the drawing view, as it is the one with an onKillFocus handler. Finishing the
    // text must leave the log empty, while closing the view must log "out " exactly once.
    Click(PlaceIn(view.c_str(), L"note"));
    DrawingTestDS::log.clear();
    FinishTyping();
    EXPECT_EQ(DrawingTestDS::log, "");
    for (auto* const host : uiMgr.GetViewHosts())
        if (host->FindViewContainer(view)) host->CloseView(view, true, true);
    Run();
    EXPECT_EQ(DrawingTestDS::log, "out ");
}

TEST_F(KeyboardTest, NextDocumentGetsTheFocusEvenIfItsHandlerFails) {
    const auto show = [&] {
        const Str id =
            uiMgr.ShowView(L"form", manager.GetDataContext(), L"", 0, nullptr, WFrameWindow::NoHolder());
        Run();
        return id;
    };
    const Str first = show(), second = show();
    DrawingTestDS::fails = true;
    // Closing the second form passes the focus to the first, whose OnSetFocus throws at that
    // moment.
    uiMgr.HideOrDestroyFrame(WCmnUI_Guid(second), manager.GetDataContext());
    Run();
    // Reset before the checks, because the flag is static and the form shown in the last check
    // must get a handler that works.
    DrawingTestDS::fails = false;
    EXPECT_TRUE(IsFocusIn(first.c_str()));
    EXPECT_TRUE(IsFocusIn(show().c_str()));
}

TEST_F(KeyboardTest, ProgramMayMoveTheFocusOn) {
    DrawingTestDS::movesFocusOn = true;
    // The first click opens the menu and the second closes it. As the focus returns, OnSetFocus
    // runs and moves it to the drawing, and that choice has to last.
    Click(PlaceOf(L"bar", L"menu"));
    Click(PlaceOf(L"bar", L"menu"));
    EXPECT_EQ(GetFocus(), DrawingTestDS::sheet.m_hWnd);
    DrawingTestDS::movesFocusOn = false;
}

TEST_F(KeyboardTest, DrawingGetsEachKeyOnce) {
    // Apart from the letter, these are keys that dialogs commonly use for themselves. An empty log
    // would mean that a key was swallowed, "key key " that it arrived twice. The cast to int gives
    // the list a single element type.
    for (const int key : {VK_RETURN, VK_TAB, VK_SPACE, VK_ESCAPE, VK_LEFT, int{'A'}}) {
        Key(key);
        EXPECT_EQ(std::exchange(DrawingTestDS::log, {}), "key ") << key;
    }
}

TEST_F(KeyboardTest, ViewEventsFireOncePerFocusChange) {
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"a click into a field", [&] { Click(PlaceIn(view.c_str(), L"note")); }},
        {"the program", [&] { uiMgr.ActivateView(WCmnUI_Guid(view), nullptr); }}};
    for (const auto& [way, focusView] : ways) {
        // Starting in the panel makes each round a real change of focus. Exact comparison catches
        // repeated events, and std::exchange empties the log between "in " and "out ".
        Click(PlaceIn(L"size", L"width"));
        DrawingTestDS::log.clear();
        focusView();
        Run();
        EXPECT_EQ(std::exchange(DrawingTestDS::log, {}), "in ") << way;
        Click(PlaceIn(L"size", L"width"));
        EXPECT_EQ(std::exchange(DrawingTestDS::log, {}), "out ") << way;
    }
}
