// Runs a program once for each of its callbacks, and lets only that callback throw exceptions.

#include "containers/IViewHost.h"
#include "include/HostServices.h"
#include "include/UIItems.h"
#include "include/tests/paint.h"

namespace {

// In its first three calls, the chosen callback throws a text, a standard exception and a number.
struct Trouble {
    // Compares names and counts only the calls of the chosen callback; the calls of others leave
    // the count as it is. With "caption" chosen, its calls 1 to 3 throw and raise the count to 3,
    // and its fourth returns normally. The count is raised before the throw, so a value above zero
    // proves that the callback was reached.
    static void ThrowIfChosen(std::string_view callback) {
        if (callback != failingCallback) return;
        switch (calls++) {
            case 0:
                throw Str(L"out of paper");
            case 1:
                throw std::runtime_error("out of ink");
            case 2:
                // A number is no object of an exception class, so a handler for std::exception
                // does not catch it.
                throw 5;
            default:
                return;
        }
    }
    // A view, not a copy: the text it points to must outlive the run. The test assigns string
    // literals, which last as long as the process.
    static inline std::string_view failingCallback;
    // Must return to zero whenever another callback is chosen. A leftover count of 3 or more would
    // let the new callback return at once without a single exception.
    static inline int calls = 0;
};
// The caller builds the answer before the check, so the answer exists even if the call throws.
// Result is deduced from it, which is why CountRows passes 2ull for its unsigned long long.
template <class Result>
Result ThrowOrReturn(std::string_view callback, Result answer) {
    Trouble::ThrowIfChosen(callback);
    return answer;
}

// Lives at namespace scope and so outlasts each TroubledProgram. The name box writes it through
// SetName in one run, and the next run compares it with the text typed before.
CAppPrefObject<Str> savedName(L"Trouble", L"Name", L"");

class TroubleDS : public DataSource<TroubleDS> {
public:
    // The names here must equal the Path values in troubleDocument, since the bindings there refer
    // to these members only by text.
    void FillDataSourceMap() {
        RegisterStringProperty<&TroubleDS::GetName, &TroubleDS::SetName>(L"Name");
        RegisterStringProperty<&TroubleDS::GetCaption>(L"Caption");
        RegisterIntProperty<&TroubleDS::GetVisible>(L"Visible");
        RegisterIntProperty<&TroubleDS::GetEnabled>(L"Enabled");
        RegisterProperty<&TroubleDS::GetItems>(L"Items");
        RegisterProperty<&TroubleDS::GetCreate>(L"Create");
        RegisterProperty<&TroubleDS::GetSwatches>(L"Swatches");
        RegisterProperty<&TroubleDS::GetRowCount>(L"RowCount");
        RegisterProperty<&TroubleDS::GetRowAt>(L"RowAt");
        RegisterMethod<&TroubleDS::OnDragOver>(L"OnDragOver");
        RegisterMethod<&TroubleDS::OnDrop>(L"OnDrop");
        RegisterReadWriteProperty<&TroubleDS::GetMark, &TroubleDS::SetMark>(L"Mark");
        RegisterMethod<&TroubleDS::Hear>(L"Hear");
    }

    Str GetName() { return savedName; }
    void SetName(const Str& name) { savedName = name; }
    Str GetCaption() { return ThrowOrReturn("caption", Str(L"Run")); }
    int GetVisible() { return ThrowOrReturn("visible", 1); }
    int GetEnabled() { return ThrowOrReturn("enable", 1); }
    int GetMark() { return mark; }
    // Throws before it stores, so a failed call leaves the mark unchanged and the test can tell
    // from a nonzero mark that a call got through.
    void SetMark(int newMark) {
        Trouble::ThrowIfChosen("a setter");
        mark = newMark;
    }
    // Loads the document anew at each successful call. If it throws, the document keeps its former
    // content.
    WXmlNode GetItems() {
        Trouble::ThrowIfChosen("items");
        document.LoadFromString(L"<container><itemData guid='red' text='Red'/></container>");
        return document.GetRootNode();
    }
    // The exception comes from the getter, before there is a delegate. Create itself does not
    // throw by choice; it runs only when the receiver calls the delegate, which is bound to this
    // object and needs it alive.
    TmsUtils::Any GetCreate() {
        Trouble::ThrowIfChosen("createDelegate");
        return TmsUtils::MakeDelegate<&TroubleDS::Create>(this);
    }
    // A CWnd object can be attached to one window at a time, so the member must be free when this
    // runs. The handle returned refers to a window whose CWnd belongs to this data source.
    Framework::PEHandle Create(Framework::PEHandle& parent) {
        window.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 10, 10),
                      CWnd::FromHandle(parent.GetWindow()), 0);
        return Framework::PEHandle(window.m_hWnd);
    }
    WCmnUI_List GetSwatches() {
        WCmnUI_ListItem swatch;
        // The exception comes from the paint callback and not from GetSwatches, so the list
        // arrives intact and the failure happens only when the item is painted. The lambda
        // captures nothing and thus does not depend on the local swatch.
        swatch.SetPaintItemCallback([](const WCmnUI_ListItem&) { Trouble::ThrowIfChosen("a swatch"); });
        WCmnUI_List swatches;
        swatches.AddItem(swatch);
        return swatches;
    }
    // Neither this getter nor GetRowAt throws by choice. They hand out delegates to CountRows and
    // MakeRow, where the chosen exception is thrown when the list asks for its size or a row.
    TmsUtils::Any GetRowCount() { return TmsUtils::MakeDelegate<&TroubleDS::CountRows>(this); }
    TmsUtils::Any GetRowAt() { return TmsUtils::MakeDelegate<&TroubleDS::MakeRow>(this); }
    unsigned long long CountRows() { return ThrowOrReturn("virtualSize", 2ull); }
    // Ignores the index, so both of the two rows that CountRows promises show the same node. That
    // node comes from the document that GetItems loads.
    WXmlNode MakeRow(unsigned long long) {
        Trouble::ThrowIfChosen("virtualIndexToItem");
        return document.GetRootNode().GetNode(L"itemData");
    }
    void OnDragOver(Framework::DropDataPtr data) {
        Trouble::ThrowIfChosen("onDragOver");
        // Reached only if nothing was thrown; otherwise the effect stays as the caller passed it.
        data->effect = DROPEFFECT_COPY;
    }
    void OnDrop(Framework::DropDataPtr data) {
        Trouble::ThrowIfChosen("onDrop");
        data->effect = DROPEFFECT_COPY;
        // Counts only drops that got this far. After three failing drops the count is still 0, and
        // the fourth makes it 1, which ends the repetition in Use.
        ++heard["onDrop"];
    }
    // Serves all events written with CALL. The text after "Hear:" in the binding arrives as the
    // argument and is used twice: to compare with the chosen callback and as the key of the count.
    // A call that throws is not counted.
    void Hear(const Str& event) {
        const std::string name = TmsPlatform::ToUtf8(event.AsView());
        Trouble::ThrowIfChosen(name);
        ++heard[name];
    }

    std::map<std::string, int> heard;
    int mark = 0;

    struct Window : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            // Throws ahead of the base class, so CWnd does not handle that paint message at all.
            // Other messages pass through unchanged.
            if (message == WM_PAINT) Trouble::ThrowIfChosen("a window");
            return CWnd::WindowProc(message, wParam, lParam);
        }
    } window;

private:
    // Shared by GetItems, which fills it, and MakeRow, which reads it. As a member it outlasts the
    // calls that return its nodes.
    WXmlDoc document;
};
const DataSourceFactory<TroubleDS> troubleFactory(L"frame");

class Meter : public WItemControl<Meter, WCmnUI_UIItem_NonWnd> {
public:
    using WItemControl::WItemControl;

    // The function-local static is built at the first call and lasts until the process ends, so
    // the returned map does not rest on a temporary.
    static BindingMap GetBindingMap() {
        static const BindingMapDestructor map{};
        return map;
    }
    int CreateItem(_ICmnUI_UIItemContainer& container) override { return CreateBoundItem(container); }
    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_NONE; }
    void UpdateItem() override { Trouble::ThrowIfChosen("UpdateItem"); }

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION) override {
        Trouble::ThrowIfChosen("CalculateLayoutProperties");
        Framework::LayoutProperties size;
        // Gives the item an area of its own, which Use relies on at its end when it requires a
        // rectangle that is not empty. If the line above throws, the caller gets no size from this
        // call.
        size.SetFixed(CSize(20, 16));
        return size;
    }
    // A throw skips the base class, so that pass places nothing through this method.
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override {
        Trouble::ThrowIfChosen("PerformLayoutInRect");
        WItemControl::PerformLayoutInRect(rect, mover);
    }
    void DrawUIItem(const Framework::DCXCDC&) override { Trouble::ThrowIfChosen("DrawUIItem"); }
};
// The name must equal the type attribute of the meter item in troubleDocument.
const ElementRegistration<ElementFactory<Meter>> meterRegistration(L"meter");

// The owner of a pop-up that the program opens.
struct Launcher : WBasePopupDialogOwner {
    CRect PopupGetLaunchSiteRect() override {
        return ThrowOrReturn("PopupGetLaunchSiteRect", CRect(500, 400, 560, 420));
    }
    void PopupOnCancel() override { Trouble::ThrowIfChosen("PopupOnCancel"); }
    void PopupOnDestroy() override {
        Trouble::ThrowIfChosen("PopupOnDestroy");
        // Counts only completed calls: with this callback chosen, three closings leave 0 and the
        // fourth makes 1.
        ++closed;
    }
    int closed = 0;
};

// Works only with a string literal, because it relies on the compiler joining adjacent literals.
// CALL("onInvoke") becomes an attribute onInvoke bound to Hear:onInvoke. The space at the end
// separates it from the next attribute when several calls follow each other.
#define CALL(event) event "='*Bind(DataSource=TroubleDS;Path=Hear:" event ";UpdateType=Immediate)' "

// Raw literals and CALL pieces alternate and are joined into one text at compile time. The guids
// are what Use passes to Click, ShowView, ShowDialog and ShowPopupDialog, and each guidRef must
// name a guid defined here, so a renamed item has to change in all these places.
constexpr char troubleDocument[] = R"xml(
<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
  <itemData guid="meter" type="meter"/>
  <itemData guid="name" type="editBox" text="*Bind(DataSource=TroubleDS;Path=Name;BindType=TwoWay)"/>
  <itemData guid="mark" type="checkButton" caption="Mark" check="*Bind(DataSource=TroubleDS;Path=Mark;BindType=TwoWay;UpdateType=Immediate)"/>
  <itemData guid="run" type="button" appearance="dialog" caption="*Bind(DataSource=TroubleDS;Path=Caption)" visible="*Bind(DataSource=TroubleDS;Path=Visible)"
    enable="*Bind(DataSource=TroubleDS;Path=Enabled)" )xml" CALL("onInvoke") R"xml(/>
  <itemData guid="list" type="paletteGrid" items="*Bind(DataSource=TroubleDS;Path=Items)"
    onDragOver="*Bind(DataSource=TroubleDS;Path=OnDragOver;UpdateType=Immediate)" onDrop="*Bind(DataSource=TroubleDS;Path=OnDrop;UpdateType=Immediate)"/>
  <itemData guid="swatches" type="gridPicker" gridSize="(1,1)" items="*Bind(DataSource=TroubleDS;Path=Swatches)"/>
  <itemData guid="rows" type="listBox" virtualSize="*Bind(DataSource=TroubleDS;Path=RowCount)" virtualIndexToItem="*Bind(DataSource=TroubleDS;Path=RowAt)"/>
  <itemData guid="own" type="customControlHost" createDelegate="*Bind(DataSource=TroubleDS;Path=Create)"/>
  <itemData guid="b635516e-1a0d-4ca2-adaf-7d5873cebf3e" type="button" appearance="dialog" userCaption="OK"/>
</items>
<commandBars><commandBarData guid="bar" type="toolbar"><toolbar><item guidRef="mark"/></toolbar></commandBarData></commandBars>
<views><viewTemplate guid="page" category="document" )xml" CALL("onClose") CALL("onSetFocus") CALL(
    "onKillFocus") CALL("queryPreventClose") R"xml(><item guidRef="mark" dock="top"/></viewTemplate></views>
<dialogs><dialog guid="options" popUp="true"><container guid="options-content"><item guidRef="swatches"/></container></dialog>
  <dialog guid="question" )xml" CALL("onShow") CALL("onHide")
    CALL(
        "onOK") R"xml(><container guid="answers"><item guidRef="b635516e-1a0d-4ca2-adaf-7d5873cebf3e" dock="top"/></container></dialog></dialogs>
<frame )xml" CALL("onStartUp") CALL("onPreShutDown")
        CALL("onShutDown") R"xml(><container guid="Framework_MainFrame-layout" saveLayout="true">
  <toolbar guidRef="bar" dock="top"/>
  <container guid="fields" dock="top"><item guidRef="meter" dock="top"/><item guidRef="name" dock="top"/><item guidRef="run" dock="top"/></container>
  <container guid="lists" dock="left"><item guidRef="list" dock="top"/><item guidRef="swatches" dock="top"/><item guidRef="rows" dock="top"/><item guidRef="own" dock="top"/></container>
  <dockHost guid="documents" orientation="horizontal" categories="host+view+document" dock="fill">
    <viewHost guid="views" category="view+document" tabString="1" dock="fill"/></dockHost></container></frame>)xml";

// A program with many callbacks. The chosen one throws exceptions.
class TroubledProgram : public Program {
public:
    TroubledProgram() : Program(programInfo + std::string(troubleDocument)) {
        // The lambdas here capture nothing and get a null object, so they can reach only static
        // state. This is why Trouble keeps its choice and count in static members.
        data.onIdle = {nullptr, [](void*, long) { return ThrowOrReturn("onIdle", false); }};
        data.loopPredicate = {nullptr, [](void*, bool) { return ThrowOrReturn("loopPredicate", true); }};
        data.beforeWait = {nullptr, [](void*) { Trouble::ThrowIfChosen("beforeWait"); }};
        data.preTranslate = {nullptr, [](void*, MSG*) { return ThrowOrReturn("preTranslate", false); }};
        data.closeQuery = {nullptr, [](void*, bool) { return ThrowOrReturn("closeQuery", true); }};
        for (const wchar_t* const event : events) broadcaster.AddListener(event, Listener(event));
        hook = broadcaster.RegisterEventHook({nullptr, [](void*, Str, const std::vector<TmsUtils::Any>&) {
                                                  Trouble::ThrowIfChosen("an event hook");
                                              }});
        TmsFrmWk::WelcomeScreenDependency welcome;
        welcome.isWelcomeView = [](const WCmnUI_Guid&) { return ThrowOrReturn("isWelcomeView", false); };
        TmsFrmWk::InjectDependency(welcome);
    }
    // Undoes what the constructor registered. The broadcaster is held only by reference and the
    // welcome dependency is handed over outside this object, so neither ends with it, and the test
    // builds a new program in each pass.
    ~TroubledProgram() {
        for (const wchar_t* const event : events) broadcaster.RemoveListener(event, Listener(event));
        broadcaster.UnregisterEventHook(hook);
        TmsFrmWk::InjectDependency(TmsFrmWk::WelcomeScreenDependency());
    }
    void OnApplicationExit() override {
        // The base class goes first, so its work at exit is complete before an exception can leave
        // this method.
        Program::OnApplicationExit();
        Trouble::ThrowIfChosen("OnApplicationExit");
    }

private:
    // The same names, as narrow text, stand in the test's list of callbacks. The pointers are
    // static, so the constructor and destructor pass identical ones to Listener.
    static constexpr const wchar_t* events[] = {L"OnAppStartupFinished", L"OnBeginMessageLoop",
                                                L"FrameworkManagerListChanged", L"ToolbarListChanged",
                                                L"AppIdle"};
    // A delegate without parameters cannot receive the event's name, so the name travels as the
    // object pointer. The const_cast only makes it fit; the lambda casts it back to const and just
    // reads it. Calling this again with the same pointer gives an equal delegate, as removal
    // needs.
    static TmsUtils::Delegate<void()> Listener(const wchar_t* event) {
        return {const_cast<wchar_t*>(event), [](void* name) {
                    Trouble::ThrowIfChosen(TmsPlatform::ToUtf8(static_cast<const wchar_t*>(name)));
                }};
    }

    IAppEventBroadcaster& broadcaster = IAppEventBroadcaster::GetInstance();
    int hook = 0;
};

class TroubleTest : public testing::Test {
protected:
    // Runs even if the test ends early, so the shared display is not left with this test's state.
    ~TroubleTest() override { display.Reset(); }

    // ASSERT_TRUE leaves only this method. If the item is not found, the test is marked as failed,
    // nothing is clicked, and the caller goes on.
    void Click(const wchar_t* item) {
        CRect place;
        ASSERT_TRUE(WUIDriver().GetItemScreenRect(L"", item, place)) << TmsPlatform::ToUtf8(item);
        display.Click(place.CenterPoint());
        display.Run(1000);
    }
    // Repeats `act` until `works` returns true, at most four times: the chosen callback throws in its first
    // three calls.
    template <class F>
    void Try(const char* what, const F& works, const std::function<void()>& act) {
        // The check comes before each act, so nothing is done if the goal is already reached. For
        // "onInvoke", presses 1 to 3 throw, press 4 is counted, and the check after the loop
        // succeeds.
        for (int i = 0; i < 4 && !works(); ++i) act();
        EXPECT_TRUE(works()) << what;
    }
    void Use(const std::wstring& name);

    HeadlessDisplay& display = HeadlessDisplay::Get();
};

}  // namespace

// Presses Return until the dialog has closed.
static void Answer() {
    // Static, so that the lambdas below can use it without a capture.
    static HeadlessDisplay& display = HeadlessDisplay::Get();
    IDataContext* const context = GetFrameworkManager() ? GetFrameworkManager()->GetDataContext() : nullptr;
    // Ends the chain of presses. This also holds if the step runs before the dialog is open: then
    // no further press is queued.
    if (!context || !context->GetUIMgr()->IsFrameOpen(L"question", context)) return;
    display.Key(VK_RETURN);
    display.QueueStep([] {
        display.AdvanceTime(500);  // a pause before the next press
        display.QueueStep(Answer);
    });
}

// Runs inside the started program and performs the actions that lead to the callbacks: tasks, a
// page, clicks and typing, a dialog, a pop-up, a drag and closing the page. Each Try demands that
// its action succeeds in the end despite the exceptions. The last line only queues the exit.
void TroubleTest::Use(const std::wstring& name) {
    IDataContext* const context = GetFrameworkManager()->GetDataContext();
    IUserInterfaceMgr& windows = *context->GetUIMgr();
    TroubleDS& trouble = *Framework::FindDataSource<TroubleDS>(context);
    // The event is captured by copy because the parameter is gone once hasHeard returns. The data
    // source can be captured by reference, as it is not a local of hasHeard.
    const auto hasHeard = [&](const char* event) { return [&, event] { return trouble.heard[event] > 0; }; };

    std::vector<IUserInterfaceMgr::Task> tasks;
    // Four tasks, since three may throw and the fourth then runs through.
    for (int i = 0; i < 4; ++i)
        tasks.push_back(windows.QueueUITask([] { Trouble::ThrowIfChosen("a task"); }));
    const Str page = windows.ShowView(L"page", context, L"", 0, nullptr, WFrameWindow::NoHolder());
    display.Run(1000);
    Click(L"mark");
    Click(L"name");
    // Selects the old text, which is the name from the former run, so that typing replaces it
    // instead of adding to it.
    display.Key('A', {VK_CONTROL});
    display.Type(name);
    Try("a press", hasHeard("onInvoke"), [&] { Click(L"run"); });
    Try(
        "a tick", [&] { return trouble.mark != 0; }, [&] { Click(L"mark"); });
    // Must be queued before ShowDialog: the next check expects that onOK has been heard when that
    // call returns, so the answers have to come while it runs.
    display.QueueStep(Answer);
    windows.ShowDialog(L"question", context);
    EXPECT_TRUE(hasHeard("onOK")());
    // The pop-up gets the address of this local, so it must be gone before Use returns. The
    // condition below therefore asks for both a completed PopupOnDestroy and a closed frame.
    Launcher launcher;
    launcher.uiManager = &dynamic_cast<WUserInterfaceMgr&>(windows);
    Try(
        "a pop-up", [&] { return launcher.closed > 0 && !windows.IsFrameOpen(L"options", context); },
        [&] {
            tasks.push_back(
                windows.QueueUITask([&] { windows.ShowPopupDialog(L"options", &launcher, true, false); }));
            display.Run(100);
            display.Key(VK_ESCAPE);
            display.Run(1000);
        });
    {
        PaintWindow source;
        // Everything the drag needs is queued first, because DoDragDrop runs inside the press and
        // takes its input from these steps. The moves go from near the press at (700, 500) to the
        // middle of the list and one pixel further, and then the button is released.
        source.onPress = [&] {
            CRect list;
            WUIDriver().GetItemScreenRect(L"", L"list", list);
            for (const CPoint point :
                 {CPoint(720, 520), list.CenterPoint(), list.CenterPoint() + CSize(1, 0)})
                display.QueueStep([&, point] { display.MovePointer(point); });
            display.QueueStep([&] { display.ReleaseButton(); });
            Framework::DoDragDrop(TmsClip::MimeDataView({{L"Color", {'r', 'e', 'd'}}}), false);
        };
        Try("a drop", hasHeard("onDrop"), [&] {
            display.MovePointer({700, 500});
            display.PressButton();
            display.Run(100);
        });
    }
    const auto closePage = [&] {
        for (auto* const host : dynamic_cast<WUserInterfaceMgr&>(windows).GetViewHosts())
            if (host->FindViewContainer(page)) return void(host->CloseView(page, true, true));
    };
    Try(
        "a closed page", [&] { return !windows.IsFrameOpen(page, context); },
        [&] {
            tasks.push_back(windows.QueueUITask(closePage));
            display.Run(1000);
        });
    // Items whose callbacks failed while they were filled, measured or painted must still have a
    // place on the screen. The rectangle is examined only if the lookup succeeded.
    for (const wchar_t* const item : {L"meter", L"list", L"swatches", L"rows", L"own"}) {
        CRect place;
        EXPECT_TRUE(WUIDriver().GetItemScreenRect(L"", item, place) && !place.IsRectEmpty())
            << TmsPlatform::ToUtf8(item);
    }
    EXPECT_TRUE(trouble.window.m_hWnd) << "the program's own window";
    // The steps run after Use has returned. If an exception cuts one request short, the next step
    // asks again while one is left.
    for (int i = 0; i < 3; ++i) display.QueueStep([] { IAppFramework::GetInstance().ExitApp(); });
}

TEST_F(TroubleTest, FailingCallbacksNeitherEndTheProgramNorLoseInput) {
    // Each text must equal a name given to ThrowIfChosen, directly or through an event. A
    // misspelled one matches nothing, so the count stays 0 and the check after the run fails.
    const char* const callbacks[] = {"onIdle",
                                     "loopPredicate",
                                     "beforeWait",
                                     "preTranslate",
                                     "closeQuery",
                                     "OnApplicationExit",
                                     "OnAppStartupFinished",
                                     "OnBeginMessageLoop",
                                     "FrameworkManagerListChanged",
                                     "ToolbarListChanged",
                                     "AppIdle",
                                     "an event hook",
                                     "isWelcomeView",
                                     "a task",
                                     "a setter",
                                     "caption",
                                     "visible",
                                     "enable",
                                     "items",
                                     "createDelegate",
                                     "a swatch",
                                     "virtualSize",
                                     "virtualIndexToItem",
                                     "onDragOver",
                                     "onDrop",
                                     "PopupGetLaunchSiteRect",
                                     "PopupOnCancel",
                                     "PopupOnDestroy",
                                     "a window",
                                     "UpdateItem",
                                     "CalculateLayoutProperties",
                                     "PerformLayoutInRect",
                                     "DrawUIItem",
                                     "onInvoke",
                                     "onShow",
                                     "onHide",
                                     "onOK",
                                     "onSetFocus",
                                     "onKillFocus",
                                     "onClose",
                                     "queryPreventClose",
                                     "onStartUp",
                                     "onPreShutDown",
                                     "onShutDown",
                                     ""};
    const TestFolder folder;
    // Set once, ahead of the loop, so that all runs share the same stored state and each can check
    // what the former one left.
    TmsKernel::SetRegistryFile(folder.Wide("registry"));
    setenv("TMS_PROFILE_DIR", folder.Path("profile").c_str(), 1);
    std::wstring name;
    CRect place;
    const char* former = "";
    for (const char* const callback : callbacks) {
        // Names the former callback too, because the checks at the start of a run concern what the
        // run before it saved.
        SCOPED_TRACE(std::string(callback) + " fails, before it " + former);
        // Chosen before the program is constructed, so that callbacks during construction and
        // start already count.
        Trouble::failingCallback = callback;
        Trouble::calls = 0;
        TroubledProgram program;
        const int exitCode = program.Run([&] {
            const HWND frame = GetFrameworkManager()->GetFrameWnd()->m_hWnd;
            CRect now;
            GetWindowRect(frame, &now);
            // The first run has no predecessor, so there is nothing to compare.
            if (!name.empty()) {
                EXPECT_EQ(now.TopLeft(), place.TopLeft())
                    << now.left << " " << now.top << " " << place.left << " " << place.top;
                EXPECT_EQ(Str(savedName), name);
            }
            // Contains the callback's name, so it differs from the text of the former run and a
            // lost change would show. The digit comes from the length of the old name: "Name
            // 0onIdle" has 12 characters, so 0 follows, and "Name 0loopPredicate" has 19, so 1
            // follows.
            name = L"Name " + std::to_wstring(name.size() % 2) +
                   std::wstring(callback, callback + std::strlen(callback));
            // Moves the frame without resizing it and keeps it from drifting away over the many
            // runs. From a left edge of 80 it goes to 110, then back to 80.
            place = now + (now.left < 100 ? CSize(30, 10) : CSize(-30, -10));
            SetWindowPos(frame, nullptr, place.left, place.top, place.Width(), place.Height(), SWP_NOZORDER);
            display.Run(100);
            Use(name);
        });
        EXPECT_EQ(exitCode, 0);
        // The count must be above zero exactly if the name has any text. Without this check, a
        // callback that was never called would pass as harmless.
        EXPECT_EQ(Trouble::calls > 0, *callback != 0) << "whether the callback was called";
        display.Reset();
        former = callback;
    }
    // Detaches the registry from the file while the folder object still exists.
    TmsKernel::SetRegistryFile({});
}
