// Dialogs: opening, closing, sizes, the focus, and what is typed.

#include "binding/DataContext.h"
#include "binding/IDataContext.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "containers/BasePopupDialogOwner.h"
#include "datasources/DialogDataContext.h"
#include "frames/CustomTooltip.h"
#include "frames/MainFrame.h"
#include "frames/PopupMenuDS.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/kernel/registry.h"
#include "platform/kernel/text.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/any.h"
#include "platform/utils/services.h"
#include "platform/windows/desktop.h"
#include "tests/support/folder.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Neither button has an onInvoke in the XML below, yet clicking them fires onOK and onCancel, so
// these guids are what gives the buttons their meaning. A raw string cannot refer to a constant,
// so `document` and some test documents repeat the values as literals; both places must change
// together.
constexpr const wchar_t* ok = L"b635516e-1a0d-4ca2-adaf-7d5873cebf3e";
constexpr const wchar_t* cancel = L"c35ecbfe-ed73-4beb-8a00-5bc01da13bc7";

std::string Narrow(const Str& text) { return TmsPlatform::ToUtf8(text.AsView()); }

// The data source that the test documents bind to. Its event handlers add a word to `log`, and its
// hooks `run` and `onRead` let a test inject code into an event or into the getter of a property.
// The log, the label, the hooks and the view are static, so a test can use them without an object.
// The drawer state and the content belong to the object, so a test must first get that from a data
// context.
class DialogTestDS : public DataSource<DialogTestDS> {
public:
    // The strings are what a binding names in its Path and what UpdateListeners announces. A
    // handler or property that is added to the class can be used in the XML after it has been
    // registered here.
    void FillDataSourceMap() {
        RegisterMethod<&DialogTestDS::OnOK>(L"OnOK");
        RegisterMethod<&DialogTestDS::OnCancel>(L"OnCancel");
        RegisterMethod<&DialogTestDS::OnClose>(L"OnClose");
        RegisterMethod<&DialogTestDS::OnShow>(L"OnShow");
        RegisterMethod<&DialogTestDS::OnHide>(L"OnHide");
        RegisterMethod<&DialogTestDS::OnRun>(L"OnRun");
        RegisterReadWriteProperty<&DialogTestDS::GetLabel, &DialogTestDS::SetLabel>(L"Label");
        RegisterXmlNodeProperty<&DialogTestDS::GetContent>(L"Content");
        RegisterIntProperty<&DialogTestDS::IsDrawerOpen>(L"DrawerOpen");
        RegisterIntProperty<&DialogTestDS::IsDrawerClosed>(L"DrawerClosed");
        RegisterProperty<&DialogTestDS::GetCreateView>(L"CreateView");
        RegisterProperty<&DialogTestDS::GetDestroyView>(L"DestroyView");
    }
    // The words of the handlers end with a space, so a sequence of events can be compared as one
    // string. A dialog that opens and is closed with OK gives "show ok hide ".
    void OnOK() { log += L"ok "; }
    void OnCancel() { log += L"cancel "; }
    void OnClose() { log += L"close "; }
    void OnShow() { log += L"show "; }
    void OnHide() { log += L"hide "; }
    // Bound to events and to buttons that most tests use without a hook. The check is needed
    // because calling an empty std::function throws.
    void OnRun() {
        if (run) run();
    }
    // Calls the hook at most once. The exchange empties `onRead` before the call, so a getter that
    // is read again while the hook runs does not start it a second time. The function itself lives
    // on in the temporary until the call has ended.
    static void OnRead() {
        if (onRead) std::exchange(onRead, nullptr)();
    }
    // The hook runs first, and the label is copied after it. This is valid even if the hook
    // destroys the data context, because `label` is static.
    Str GetLabel() { return OnRead(), label; }
    void SetLabel(const Str& text) { label = text; }
    WXmlNode GetContent() const { return content.GetRootNode(); }
    // Wraps the children in one container and puts them into a fresh document. The listeners are
    // told after loading, so what they read is the new content. The guid matters: the placeholder
    // test passes a new one to exchange the whole container, and the same one again to change the
    // children of the container that is already shown.
    void ShowContent(const wchar_t* guid, const wchar_t* children) {
        content = WXmlDoc();
        content.LoadFromString(
            Str::Format(L"<uiConfigData><container guid='%s'>%s</container></uiConfigData>", guid, children));
        UpdateListeners(L"Content");
    }

    // Calls the hook like GetLabel does, so a test can interfere while the visibility of a part is
    // determined. IsDrawerClosed does not call it.
    int IsDrawerOpen() const { return OnRead(), drawerOpen; }
    int IsDrawerClosed() const { return !drawerOpen; }
    // The two properties are opposites: after OpenDrawer(0), DrawerOpen is 0 and DrawerClosed is
    // 1. Both are announced in one call after the value has been stored, so that parts bound to
    // one or the other change places together.
    void OpenDrawer(int open) {
        drawerOpen = open;
        UpdateListeners(L"DrawerOpen,DrawerClosed");
    }

    // The framework calls these delegates to create and destroy a native control of the application.
    TmsUtils::Any GetCreateView() { return TmsUtils::MakeDelegate<&DialogTestDS::CreateView>(this); }
    TmsUtils::Any GetDestroyView() { return TmsUtils::MakeDelegate<&DialogTestDS::DestroyView>(this); }
    // The native window becomes a child of the window that the framework passes in. The framework
    // gets just the handle; the CWnd object stays in `view` until DestroyView resets it.
    Framework::PEHandle CreateView(Framework::PEHandle& parent) {
        view = std::make_unique<CWnd>();
        view->Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(), CWnd::FromHandle(parent.GetWindow()), 1);
        return Framework::PEHandle(view->m_hWnd);
    }
    // Logs the state of the window before destroying it. Windows destroys child windows together
    // with their parent, so "dead " would mean that the framework called this after the parent had
    // gone, and "living " that it called in time.
    void DestroyView(Framework::PEHandle& handle) {
        log += IsWindow(handle.GetWindow()) ? L"living " : L"dead ";
        view->DestroyWindow();
        view.reset();
    }
    static inline std::unique_ptr<CWnd> view;

    // Starts as 1, so the bound parts are visible when a dialog opens, unless a test changes the
    // value first.
    int drawerOpen = 1;
    static inline Str log, label;
    WXmlDoc content;
    static inline std::function<void()> run, onRead;
};
// An object at namespace scope, so it is constructed before a test loads a document whose bindings
// name DialogTestDS.
DataSourceFactory<DialogTestDS> sourceFactory(L"frame");

// A macro and not a constant, because the compiler joins adjacent string literals, and that is how
// the attributes get into the middle of the raw strings below. They are in single quotes, and the
// text begins and ends with a space so that it does not run into the neighbouring attributes.
#define EVENTS                                                 \
    L" onOK='*Bind(DataSource=DialogTestDS;Path=OnOK)' "       \
    L"onCancel='*Bind(DataSource=DialogTestDS;Path=OnCancel)'" \
    L" onClose='*Bind(DataSource=DialogTestDS;Path=OnClose)' " \
    L"onShow='*Bind(DataSource=DialogTestDS;Path=OnShow)'"     \
    L" onHide='*Bind(DataSource=DialogTestDS;Path=OnHide)' "

// The document that the fixture loads for its tests; some of them change its nodes before they
// open a dialog. The item "growing" takes its caption from Label, and "run" and "plain" call the
// hook `run`. "near" is the drawer of its dialog, 120 wide; "late" hides its tab and dock hosts
// through the same property. "brief" calls the hook while it is being shown, and "choice" has no
// close button. Dialogs that contain EVENTS write to the log.
constexpr const wchar_t* document = LR"xml(
<items><controlResources><toolbar locked="0" hidden="0"/><menu locked="0" hidden="0"/></controlResources>
  <itemData guid="b635516e-1a0d-4ca2-adaf-7d5873cebf3e" type="button" appearance="dialog" userCaption="OK"/>
  <itemData guid="c35ecbfe-ed73-4beb-8a00-5bc01da13bc7" type="button" appearance="dialog" userCaption="&amp;Cancel"/>
  <itemData guid="run" type="button" appearance="dialog" userCaption="Run" onInvoke="*Bind(DataSource=DialogTestDS;Path=OnRun;UpdateType=Immediate)"/>
  <itemData guid="field" type="editBox"/>
  <itemData guid="plain" type="button" userCaption="Plain" onInvoke="*Bind(DataSource=DialogTestDS;Path=OnRun;UpdateType=Immediate)"/>
  <itemData guid="growing" type="button" appearance="dialog" caption="*Bind(DataSource=DialogTestDS;Path=Label)"/>
  <itemData guid="holder" type="placeHolder" xmlItems="*Bind(DataSource=DialogTestDS;Path=Content)"/>
</items>
<containers><container guid="one"><item guidRef="run" dock="top"/></container><container guid="two"><item guidRef="plain" dock="top"/></container></containers>
<commandBars>
<commandBarData guid="bar" type="toolbar"><toolbar itemFace="textOnly"><item guidRef="plain"/><item guidRef="run"/><item guidRef="growing"/></toolbar></commandBarData>
<commandBarData guid="menu" type="menu" flyout="true"><menu><item guidRef="plain"/></menu></commandBarData>
</commandBars>
<dialogs>
  <dialog guid="modal" caption="Question" )xml" EVENTS LR"xml(>
    <container guid="modal-content"><item guidRef="growing" dock="top"/><item guidRef="run" dock="top"/>
      <container guid="buttons" dock="bottom">
        <item guidRef="b635516e-1a0d-4ca2-adaf-7d5873cebf3e" dock="left"/>
        <item guidRef="c35ecbfe-ed73-4beb-8a00-5bc01da13bc7" dock="left"/></container></container></dialog>
  <dialog guid="modeless" modeless="true" caption="Panel" )xml" EVENTS LR"xml(>
    <container guid="modeless-content"><item guidRef="growing" dock="top"/>
      <item guidRef="b635516e-1a0d-4ca2-adaf-7d5873cebf3e" dock="top"/></container></dialog>
  <dialog guid="modalbars" caption="Bars"><container guid="modalbars-content"><toolbar guidRef="bar" dock="left"/>
      <item guidRef="run" dock="top"/></container></dialog>
  <dialog guid="bars" caption="Bars" modeless="true"><container guid="bars-content"><toolbar guidRef="bar" dock="left"/>
      <item guidRef="run" dock="top"/></container></dialog>
  <dialog guid="resizable" modeless="true" resizable="true" caption="List"><container guid="resizable-content" maxItemWidth="2000"
      maxItemHeight="2000"><item guidRef="growing" dock="fill"/></container></dialog>
  <dialog guid="swapped" modeless="true"><container guid="swapped-content"><container guid="place" dock="top"><item guidRef="holder"/></container>
      <item guidRef="growing" dock="top"/></container></dialog>
  <dialog guid="grid" modeless="true"><container guid="grid-content"><gridContainer guid="cells" dock="top" colDefs="auto" rowDefs="auto,auto">
      <container guidRef="one" Grid.Row="1"/><container guidRef="two" Grid.Row="0"/></gridContainer></container></dialog>
  <dialog guid="drawer" modeless="true" resizable="true"><container guid="drawer-content" maxItemWidth="2000" maxItemHeight="2000">
      <splitContainer guid="halves" dock="fill" orientation="left" drawer="1" splitterPos="120">
        <container guid="near" visible="*Bind(DataSource=DialogTestDS;Path=DrawerOpen)" maxItemWidth="900"><item guidRef="run" dock="top"/></container>
        <container guid="far" minItemWidth="150" maxItemWidth="900"><item guidRef="run" dock="top"/></container></splitContainer></container></dialog>
  <dialog guid="late" modeless="true"><container guid="late-content">
    <viewHost guid="late-tabs" category="view+tab" dock="top" visible="*Bind(DataSource=DialogTestDS;Path=DrawerOpen)">
      <viewTemplate category="tab" caption="Page"><item guidRef="run" dock="top"/></viewTemplate></viewHost>
    <dockHost guid="late-host" categories="any" dock="top" visible="*Bind(DataSource=DialogTestDS;Path=DrawerOpen)">
      <container guid="late-part" dock="left"><item guidRef="plain" dock="top"/></container></dockHost></container></dialog>
  <dialog guid="paged" modeless="true" defaultPushButton="b635516e-1a0d-4ca2-adaf-7d5873cebf3e" )xml" EVENTS LR"xml(>
    <container guid="paged-content"><viewHost guid="paged-tabs" category="view+tab" dock="top">
      <viewTemplate category="tab" caption="Page"><item guidRef="field" dock="top"/></viewTemplate></viewHost>
      <item guidRef="b635516e-1a0d-4ca2-adaf-7d5873cebf3e" dock="top"/></container></dialog>
  <dialog guid="choice" closeButton="0" )xml" EVENTS LR"xml(><container guid="choice-content"><item guidRef="run" dock="top"/></container></dialog>
  <dialog guid="brief" modeless="true" onShow="*Bind(DataSource=DialogTestDS;Path=OnRun;UpdateType=Immediate)"><container guid="brief-content"><item guidRef="run" dock="top"/></container></dialog>
  <dialog guid="popmenu" popUp="true"><menu guidRef="menu"/></dialog>
  <dialog guid="tip"><container guid="tip-content"><item guidRef="run" dock="top"/></container></dialog>
</dialogs>)xml";

// A modal ShowDialog returns after its dialog has closed. What a test does with such a dialog must
// therefore be queued with QueueStep before the call, and then runs in the message loop of the
// dialog. A modeless ShowDialog returns at once, so the test acts after it and calls Run to
// process the messages. Tests that cover both kinds put their actions into a lambda `use` and
// either queue it or call it.
class DialogsTest : public FramesTest {
protected:
    // The statics outlive a test. Without the reset, `run` could still hold a closure that refers
    // to local variables of the test before.
    DialogsTest() {
        DialogTestDS::log = Str();
        DialogTestDS::label = L"Label";
        DialogTestDS::run = nullptr;
        Load(document);
    }
    // Empties the log as it returns it, so the next check sees just the events fired since then.
    static std::wstring TakeLog() { return std::exchange(DialogTestDS::log, Str()).ToStdString(); }
    // Finds dialogs that were opened for the root data context. Those opened for a child context
    // are looked up with FindFrame instead. The result becomes null when the dialog is destroyed,
    // which can be later than the moment when IsFrameOpen turns false.
    WDialog* Dialog(const wchar_t* guid) {
        return uiMgr.GetDialog(WCmnUI_Guid(guid), manager.GetDataContext());
    }
    // Looks the dialog up in every call, because it may have been closed or opened anew since the
    // last one. If there is no such dialog, null is passed on to ItemRect.
    CRect Item(const wchar_t* dialog, const wchar_t* guid) {
        WDialog* const shown = Dialog(dialog);
        return ItemRect(shown ? shown->FindElement(guid, true, false) : nullptr);
    }
    // Shows the modal dialog and runs `step` in its message loop. Returns the events that were fired.
    std::wstring ShowModal(std::function<void()> step) {
        // Queued first, because ShowDialog does not return before the step, or something it sets
        // off, has closed the dialog.
        display.QueueStep(std::move(step));
        const Str id = uiMgr.ShowDialog(L"modal", manager.GetDataContext());
        EXPECT_EQ(id, L"modal");
        // Closing does not have to delete the dialog at once. This lets pending work finish, so
        // that the lookup below must find nothing.
        Run();
        EXPECT_FALSE(Dialog(L"modal"));
        return TakeLog();
    }
};

}  // namespace

// The word between "show" and "hide" tells how the dialog ended: "ok" and "cancel" for the buttons
// and their keys, and "close" when code closes it with the value 2 or destroys its frame.
TEST_F(DialogsTest, AModalDialogClosesAndFiresItsEvents) {
    const struct {
        const char* name;
        std::function<void()> step;
        const wchar_t* events;
    } cases[] = {
        {"OK", [&] { display.Click(Item(L"modal", ok).CenterPoint()); }, L"show ok hide "},
        {"Cancel", [&] { display.Click(Item(L"modal", cancel).CenterPoint()); }, L"show cancel hide "},
        {"Return", [&] { display.Key(VK_RETURN); }, L"show ok hide "},
        {"Escape", [&] { display.Key(VK_ESCAPE); }, L"show cancel hide "},
        {"Alt and the letter of Cancel", [&] { display.Key('C', {VK_MENU}); }, L"show cancel hide "},
        {"Return while OK is disabled, then Escape",
         [&] {
             // With OK disabled, Return must do nothing and leave the dialog open for Escape. If
             // Return still pressed the button, the log would contain "ok" and not "cancel".
             Framework::Internal::WUIDriver().GetItemInstance(L"modal", ok)->EnableItem(0);
             display.Key(VK_RETURN);
             display.Key(VK_ESCAPE);
         },
         L"show cancel hide "},
        {"closed by code", [&] { uiMgr.CloseDialog(L"modal", 2, manager.GetDataContext()); },
         L"show close hide "},
        {"destroyed", [&] { uiMgr.DestroyFrame(L"modal", manager.GetDataContext()); }, L"show close hide "},
    };
    for (const auto& [name, step, events] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(ShowModal(step), events);
    }
}

// The field is in a tab page, inside a view host of the dialog. Return has to get from there to
// the button that the dialog names in defaultPushButton.
TEST_F(DialogsTest, ReturnInATabPressesTheDefaultButton) {
    uiMgr.ShowDialog(L"paged", manager.GetDataContext());
    Run();
    Click(Item(L"paged", L"field").CenterPoint());
    display.Key(VK_RETURN);
    Run();
    EXPECT_EQ(TakeLog(), L"show ok hide ");
}

// The menu must belong to the dialog. A menu of the application's frame, which the dialog disables, would get
// no clicks.
TEST_F(DialogsTest, MenusOpenAboveAModalDialog) {
    int runs = 0;
    ShowModal([&] {
        // The menu is opened from within the loop of the modal dialog. The Run after it lets the
        // menu appear, because the rectangle of its entry is needed for the click.
        uiMgr.ShowFlyoutMenu(L"menu", RectOf(Dialog(L"modal")).CenterPoint(), manager.GetDataContext(),
                             CRect());
        Run();
        CRect entry;
        ASSERT_TRUE(Framework::Internal::WUIDriver().GetItemScreenRect(L"menu", L"plain", entry));
        // Set just before the click, so the count covers nothing that happened earlier.
        DialogTestDS::run = [&] { ++runs; };
        Click(entry.CenterPoint());
        // The click has already ended the menu, so this Escape cancels the dialog and lets
        // ShowModal return.
        display.Key(VK_ESCAPE);
    });
    EXPECT_EQ(runs, 1);
}

// Two message loops are nested here. The outer step runs in the loop of "modal" and opens
// "modalbars"; the inner step runs in the loop of that one. The document of "modal" is destroyed
// there, while the ShowDialog call of "modal" is still further up the stack. Closing "modalbars"
// then lets both calls return, the inner one first.
TEST_F(DialogsTest, AModalDialogClosesWithItsDocument) {
    IDataContext* const document = manager.GetDataContext()->CreateChildDataContext(L"Document", L"frame");
    display.QueueStep([&] {
        display.QueueStep([&] {
            IDataContext::Destroy(document);
            uiMgr.OnIdleUpdate();  // must not delete "modal" while its message loop runs
            display.Run();
            uiMgr.CloseDialog(L"modalbars", IUserInterfaceMgr::CloseAtOnce, manager.GetDataContext());
        });
        uiMgr.ShowDialog(L"modalbars", manager.GetDataContext());
    });
    uiMgr.ShowDialog(L"modal", document);
    Run();
    // Searched without a data context, because the document that the dialog belonged to no longer
    // exists.
    EXPECT_FALSE(uiMgr.FindFrame(L"modal", nullptr));
}

// The first Run empties the queue, so a message that is found afterwards comes from opening the
// dialog.
TEST_F(DialogsTest, OpeningADialogRequestsAnIdlePass) {
    Run();
    uiMgr.ShowDialog(L"modeless", manager.GetDataContext());
    MSG request;
    // Looks for a posted WM_NULL. The upper limit is WM_CREATE, the next number, because
    // PeekMessage applies no filter when both limits are 0. PM_NOREMOVE leaves the request in the
    // queue.
    EXPECT_TRUE(PeekMessageW(&request, nullptr, WM_NULL, WM_CREATE, PM_NOREMOVE));
}

// Asking for an open modeless dialog again must not open a second one: ShowDialog returns an empty
// id, and ShowDialogOf brings the existing window to the front.
TEST_F(DialogsTest, AModelessDialogStaysOpenUntilItIsClosed) {
    uiMgr.ShowDialog(L"modeless", manager.GetDataContext());
    Run();
    EXPECT_TRUE(uiMgr.ShowDialog(L"modeless", manager.GetDataContext()).IsEmpty())
        << "the dialog is already open";
    // Takes the activation away from "modeless", so the check below can tell whether ShowDialogOf
    // gives it back.
    uiMgr.ShowDialog(L"resizable", manager.GetDataContext());
    Framework::ShowDialogOf(
        dynamic_cast<DialogTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"DialogTestDS")),
        L"modeless");
    EXPECT_EQ(CWnd::FromHandlePermanent(GetActiveWindow()), Dialog(L"modeless")->GetVisual()->GetWindow())
        << "the open dialog is not activated";
    EXPECT_TRUE(uiMgr.IsPointInDialog(RectOf(Dialog(L"modeless")).CenterPoint()));
    // One "show", although the dialog was asked for three times.
    EXPECT_EQ(TakeLog(), L"show ");
    Click(Item(L"modeless", ok).CenterPoint());
    EXPECT_EQ(TakeLog(), L"ok hide ");
    EXPECT_FALSE(Dialog(L"modeless"));

    uiMgr.ShowDialog(L"modeless", manager.GetDataContext());
    uiMgr.CloseDialog(L"modeless", 0, manager.GetDataContext());
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"modeless", manager.GetDataContext()))
        << "closed, even before it is destroyed";
    Run();
    EXPECT_FALSE(Dialog(L"modeless"));
}

// "brief" has its onShow bound to the hook with an immediate update, so the dialog is closed while
// ShowDialog is still running. The first check comes before Run: the dialog must already count as
// closed when ShowDialog returns, even if it is deleted later.
TEST_F(DialogsTest, ADialogMayCloseItselfWhileItOpens) {
    DialogTestDS::run = [&] { uiMgr.HideOrDestroyFrame(L"brief", manager.GetDataContext()); };
    uiMgr.ShowDialog(L"brief", manager.GetDataContext());
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"brief", manager.GetDataContext()));
    Run();
    EXPECT_FALSE(Dialog(L"brief"));
}

// The update must not repaint anything: the message for painting would close the dialog, too.
TEST_F(DialogsTest, ADialogThatIsClosedDuringItsUpdateNeedsNoFurtherInput) {
    uiMgr.ShowDialog(L"drawer", manager.GetDataContext());
    Run();
    // SendMessage returns after the message has been handled. The dialog is thus closed while the
    // getter of DrawerOpen is still running, and the update that asked for the value continues
    // with a closed dialog.
    DialogTestDS::onRead = [&] { Dialog(L"drawer")->GetVisual()->GetWindow()->SendMessage(WM_CLOSE); };
    manager.GetDataContext()->GetDataSource(L"DialogTestDS")->UpdateListeners(L"DrawerOpen");
    Run();
    EXPECT_FALSE(uiMgr.IsFrameOpen(L"drawer", manager.GetDataContext()));
}

// Tries five ways of closing in six events and in the getter of a property, for modeless and modal
// dialogs, which makes 2 * 7 * 5 = 70 dialogs. Each must be gone at the end, whatever was on the
// stack when it was closed.
TEST_F(DialogsTest, EventsAndPropertiesMayCloseTheirDialog) {
    IDataContext* const context = manager.GetDataContext();
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"HideOrDestroyFrame", [&] { uiMgr.HideOrDestroyFrame(L"own", context); }},
        {"DestroyFrame", [&] { uiMgr.DestroyFrame(L"own", context); }},
        {"CloseDialog", [&] { uiMgr.CloseDialog(L"own", IUserInterfaceMgr::CloseAtOnce, context); }},
        {"RequestClose",
         [&] {
             // The hook can be called for an event that is fired while the dialog is already going
             // away, so the lookup may return null.
             if (Dialog(L"own")) Dialog(L"own")->RequestClose();
         }},
        {"WM_CLOSE", [&] {
             if (Dialog(L"own")) SendMessageW(Dialog(L"own")->GetNativeHandle().GetWindow(), WM_CLOSE, 0, 0);
         }}};
    constexpr const wchar_t* items =
        LR"xml(<items><itemData guid="label" type="button" appearance="dialog" caption="*Bind(DataSource=DialogTestDS;Path=Label)"/>
            <itemData guid="b635516e-1a0d-4ca2-adaf-7d5873cebf3e" type="button" appearance="dialog" userCaption="OK"/></items>)xml";
    // "read" is not an event. In these rounds the dialog is closed by `onRead`, when the caption
    // of the label is read.
    for (const wchar_t* modeless : {L"true", L"false"})
        for (const wchar_t* event :
             {L"onShow", L"onSetFocus", L"onKillFocus", L"onOK", L"onClose", L"onHide", L"read"})
            for (const auto& [name, close] : ways) {
                SCOPED_TRACE(Narrow(Str(event) + L", modeless " + modeless) + ", " + name);
                Load(Str::Format(
                    L"%s<dialogs><dialog guid='own' modeless='%s' "
                    L"%s='*Bind(DataSource=DialogTestDS;Path=OnRun;"
                    L"UpdateType=Immediate)'><container guid='own-content'><item guidRef='label' dock='top'/>"
                    L"<item guidRef='%s' dock='top'/></container></dialog></dialogs>",
                    items, modeless, event, ok));
                DialogTestDS::run = close;
                // Goes through the occasions for closing one after the other: the dialog appears,
                // its label is read again, and OK is clicked if the dialog is still there. The
                // click serves the events that come with pressing a button or with hiding.
                const auto use = [&] {
                    Run();
                    // Set after the dialog has appeared, so the reads during opening do not use up
                    // the hook, which works once.
                    DialogTestDS::onRead = Str(event) == L"read" ? close : nullptr;
                    context->GetDataSource(L"DialogTestDS")->UpdateListeners(L"Label");
                    Run();
                    if (Dialog(L"own")) display.Click(Item(L"own", ok).CenterPoint());
                };
                const bool isModal = Str(modeless) == L"false";
                if (isModal) display.QueueStep(use);
                uiMgr.ShowDialog(L"own", context);
                if (!isModal) use();
                Run();
                Run();
                EXPECT_FALSE(Dialog(L"own"));
                // Emptied at the end of a round, so that the next Load cannot set off the hooks of
                // this one.
                DialogTestDS::onRead = DialogTestDS::run = nullptr;
            }
}

// The handler of onOK throws on the first two attempts and returns normally on the third. Until
// then the dialog must stay open, visible and unchanged, both for a click on OK and for Return,
// and the button must keep working.
TEST_F(DialogsTest, ADialogStaysOpenWithItsTextIfOnOkFails) {
    for (const wchar_t* const modeless : {L"true", L"false"})
        for (const bool byReturn : {true, false}) {
            SCOPED_TRACE(Narrow(modeless) + (byReturn ? " Return" : " click"));
            Load(Str::Format(
                LR"xml(<items><itemData guid="field" type="editBox" text="*Bind(DataSource=DialogTestDS;Path=Label;BindType=TwoWay;UpdateType=OnLostFocus)"/>
                <itemData guid="%s" type="button" appearance="dialog" userCaption="OK"/></items>
                <dialogs><dialog guid='own' modeless='%s' initialFocus='field' onOK='*Bind(DataSource=DialogTestDS;Path=OnRun;UpdateType=Immediate)'>
                <container guid='own-content'><item guidRef='field' dock='top'/><item guidRef='%s' dock='top'/></container></dialog></dialogs>)xml",
                ok, modeless, ok));
            DialogTestDS::label = L"Red";
            int calls = 0;
            DialogTestDS::run = [&] {
                // Calls 1 and 2 throw; call 3 does not, and so the dialog may close.
                if (++calls < 3) throw Str(L"out of paper");
            };
            const bool isModal = Str(modeless) == L"false";
            const auto use = [&] {
                Run();
                // Text is typed in the modeless case alone. The modal dialog therefore keeps
                // showing "Red" from the label, and the modeless one must show "Blue".
                if (!isModal) display.Type(L"Blue");
                Run();
                for (int i = 0; i < 3; ++i) {
                    Run(1000);
                    // Before attempt i, exactly i calls have been made: none before the first, two
                    // before the third. A press that called the handler twice would show up here.
                    EXPECT_EQ(calls, i);
                    ASSERT_TRUE(Dialog(L"own"));
                    EXPECT_TRUE(IsWindowVisible(Dialog(L"own")->GetNativeHandle().GetWindow()));
                    wchar_t typed[9] = {};
                    // Reads the text from the native window at the centre of the field and not
                    // from the label, so the check is about what the user sees. The buffer of 9
                    // holds up to 8 characters and the terminating zero.
                    GetWindowTextW(WindowFromPoint(Item(L"own", L"field").CenterPoint()), typed, 9);
                    EXPECT_STREQ(typed, isModal ? L"Red" : L"Blue");
                    byReturn ? display.Key(VK_RETURN) : display.Click(Item(L"own", ok).CenterPoint());
                }
            };
            if (isModal) display.QueueStep(use);
            uiMgr.ShowDialog(L"own", manager.GetDataContext());
            if (!isModal) use();
            Run(1000);
            EXPECT_EQ(calls, 3);
            EXPECT_FALSE(Dialog(L"own"));
            DialogTestDS::run = nullptr;
        }
}

TEST_F(DialogsTest, ADialogThatReopensItselfCanBeClosed) {
    const auto show = [&] { uiMgr.ShowDialog(L"again", manager.GetDataContext()); };
    Load(
        LR"xml(<items><itemData guid="label" type="button" userCaption="Label"/></items>
        <dialogs><dialog guid="again" modeless="true" onHide="*Bind(DataSource=DialogTestDS;Path=OnRun;UpdateType=Immediate)">
          <container guid="again-content"><item guidRef="label" dock="top"/></container></dialog></dialogs>)xml");
    DialogTestDS::run = [&] {
        DialogTestDS::run = nullptr;
        show();
    };
    show();
    // In the first round, closing fires onHide, whose hook shows the dialog again, so one frame is
    // open. In the second round the hook is empty by then, and nothing is left. `comesAgain` also
    // serves as the expected number of frames, because true compares equal to 1 and false to 0.
    for (const bool comesAgain : {true, false}) {
        Run();
        uiMgr.CloseDialog(L"again", IUserInterfaceMgr::CloseAtOnce, manager.GetDataContext());
        Run();
        EXPECT_EQ(uiMgr.IsFrameOpen(L"again", manager.GetDataContext()), comesAgain);
        EXPECT_EQ(uiMgr.GetOpenFrames().size(), comesAgain);
    }
}

// The clicked button belongs to the widget that its own handler closes and shows again. Two frames
// with the same guid can thus meet for a moment, and one open frame must remain.
TEST_F(DialogsTest, AWidgetOpensAgainWhileItCloses) {
    const auto show = [&] {
        uiMgr.ShowPopupWidget(L"tip", nullptr, CRect(0, 0, 1, 1), false, false, false,
                              manager.GetDataContext());
    };
    DialogTestDS::run = [&] {
        uiMgr.CloseDialog(L"tip", IUserInterfaceMgr::CloseAtOnce, manager.GetDataContext());
        show();
    };
    show();
    Run();
    Click(Item(L"tip", L"run").CenterPoint());
    EXPECT_TRUE(uiMgr.IsFrameOpen(L"tip", manager.GetDataContext()));
    EXPECT_EQ(uiMgr.GetOpenFrames().size(), 1u);
    DialogTestDS::run = nullptr;
}

// Escape fires the event, the hook closes the dialog and shows it again from inside the handler.
// The second dialog has the same guid as the first, which is still on the stack, and CloseDialog
// must reach the second.
TEST_F(DialogsTest, AModalDialogThatReopensItselfCanBeClosed) {
    const auto close = [&](IUserInterfaceMgr::CloseCode code) {
        uiMgr.CloseDialog(L"again", code, manager.GetDataContext());
    };
    for (const wchar_t* event : {L"onCancel", L"onHide"}) {
        SCOPED_TRACE(Narrow(event));
        Load(Str::Format(
            LR"xml(<dialogs><dialog guid="again" %s="*Bind(DataSource=DialogTestDS;Path=OnRun;UpdateType=Immediate)">
              <container guid="again-content"/></dialog></dialogs>)xml",
            event));
        bool hasReopened = false, isClosed = false;
        DialogTestDS::run = [&] {
            // Closing with cancel in the next line can fire the same event again. That second call
            // must return at once, or the dialogs would be opened without end.
            if (std::exchange(hasReopened, true)) return;
            close(IUserInterfaceMgr::CloseWithCancel);  // as a message box does
            display.QueueStep([&] {
                // Both dialogs are called "again", so a lookup by guid could not tell them apart.
                // The active window is the new one; it is remembered before the close and must not
                // be visible afterwards. The test for null keeps the check from passing when no
                // window was active.
                const HWND open = GetActiveWindow();
                close(IUserInterfaceMgr::CloseAtOnce);
                isClosed = open && !IsWindowVisible(open);
                display.Key(VK_ESCAPE);  // ends the test if the dialog is still open
            });
            uiMgr.ShowDialog(L"again", manager.GetDataContext());
        };
        // Runs in the loop of the first dialog and sets off the hook. The step that the hook
        // queues runs later, in the loop of the second dialog.
        display.QueueStep([&] { display.Key(VK_ESCAPE); });
        uiMgr.ShowDialog(L"again", manager.GetDataContext());
        Run();
        EXPECT_TRUE(isClosed);
    }
    DialogTestDS::run = nullptr;
}

// Closes the dialog in four ways with the control in three settings: directly in a modeless
// dialog, directly in a modal one, and on a toolbar. These dialogs have no events of their own, so
// the log holds just what DestroyView writes. One "living " means that the delegate was called
// once, while the window still existed.
TEST_F(DialogsTest, HostedControlsAreDestroyedBeforeTheirDialog) {
    const auto close = [&] { uiMgr.CloseDialog(L"own", 2, manager.GetDataContext()); };
    const std::function<void()> ways[] = {
        close, [&] { display.Key(VK_ESCAPE); }, [&] { display.Click(Item(L"own", ok).CenterPoint()); },
        [&] { PostMessageW(Dialog(L"own")->GetNativeHandle().GetWindow(), WM_CLOSE); }};
    const wchar_t *alone = L"<item guidRef='view' dock='top'/>",
                  *onBar = L"<toolbar guidRef='its-bar' dock='top'/>";
    // The third setting puts the control on a toolbar, so another part of the framework owns the
    // host window.
    for (const auto& [modeless, place] : {std::pair(L"true", alone), {L"false", alone}, {L"true", onBar}})
        for (const auto& way : ways) {
            // The ways have no names. The distance from the start of the array gives the index, 0
            // to 3, for the trace.
            SCOPED_TRACE(std::to_string(&way - ways) + Narrow(modeless) + Narrow(place));
            Load(Str::Format(
                LR"xml(<items><controlResources><toolbar locked="0" hidden="0"/></controlResources>
                      <itemData guid="view" type="customControlHost" enable="0"
                      createDelegate="*Bind(DataSource=DialogTestDS;Path=CreateView)"
                      destroyDelegate="*Bind(DataSource=DialogTestDS;Path=DestroyView)"/>
                    <itemData guid="%s" type="button" appearance="dialog" userCaption="OK"/></items>
                    <commandBars><commandBarData guid="its-bar" type="toolbar"><toolbar><item guidRef="view"/></toolbar>
                    </commandBarData></commandBars><dialogs><dialog guid='own' modeless='%s'><container guid='own-content'>
                      %s<item guidRef='%s' dock='top'/></container></dialog></dialogs>)xml",
                ok, modeless, place, ok));
            const auto use = [&] {
                Run();
                ASSERT_TRUE(DialogTestDS::view);
                // The item has enable="0". This shows in the window around the control, which is
                // why the parent is examined and not the view.
                EXPECT_FALSE(DialogTestDS::view->GetParent()->IsWindowEnabled());
                way();
            };
            const bool isModal = Str(modeless) == L"false";
            if (isModal) display.QueueStep(use);
            uiMgr.ShowDialog(L"own", manager.GetDataContext());
            if (!isModal) use();
            Run();
            Run();
            EXPECT_EQ(TakeLog(), L"living ");
        }
}

// The field is bound with UpdateType=OnLostFocus, and a click on Cancel takes the focus away from
// it, too. The text must nevertheless not reach the label unless the dialog ends with OK.
TEST_F(DialogsTest, TypedTextIsWrittenUnlessTheDialogIsCancelled) {
    const struct {
        const char* name;
        std::function<void()> step;
        bool isWritten;
    } cases[] = {
        {"OK", [&] { display.Click(Item(L"own", ok).CenterPoint()); }, true},
        {"Cancel", [&] { display.Click(Item(L"own", cancel).CenterPoint()); }, false},
        {"Escape", [&] { display.Key(VK_ESCAPE); }, false},
        {"Alt+F4", [&] { display.Key(VK_F4, {VK_MENU}); }, false},
    };
    for (const wchar_t* modeless : {L"true", L"false"})
        for (const auto& [name, step, isWritten] : cases) {
            SCOPED_TRACE(name + Narrow(modeless));
            Load(
                Str::Format(LR"xml(<items><itemData guid="entry" type="editBox"
                      text="*Bind(DataSource=DialogTestDS;Path=Label;BindType=TwoWay;UpdateType=OnLostFocus)"/>
                    <itemData guid="%s" type="button" appearance="dialog" userCaption="OK"/>
                    <itemData guid="%s" type="button" appearance="dialog" userCaption="Cancel"/></items>
                    <dialogs><dialog guid="own" modeless="%s" initialFocus="entry"><container guid="own-content">
                      <item guidRef="entry" dock="top"/><item guidRef="%s" dock="top"/><item guidRef="%s" dock="top"/>
                    </container></dialog></dialogs>)xml",
                            ok, cancel, modeless, ok, cancel));
            DialogTestDS::label = L"Before";
            const auto use = [&] {
                Run();
                display.Type(L"After");
                Run();
                step();
            };
            const bool isModal = Str(modeless) == L"false";
            if (isModal) display.QueueStep(use);
            uiMgr.ShowDialog(L"own", manager.GetDataContext());
            if (!isModal) use();
            Run();
            Run();
            EXPECT_FALSE(Dialog(L"own"));
            // Compares two truths: the label is still "Before" exactly when nothing should have
            // been written. On failure the actual text is printed.
            EXPECT_EQ(DialogTestDS::label == L"Before", !isWritten) << Narrow(DialogTestDS::label);
        }
}

TEST_F(DialogsTest, TabSkipsItemsWithoutSpace) {
    Load(
        LR"xml(<items><itemData guid="field" type="editBox"/><itemData guid="unseen" type="editBox"/><itemData guid="last" type="editBox"/></items>
        <dialogs><dialog guid="crowded" modeless="true"><container guid="crowded-content"><item guidRef="last" dock="bottom"/>
          <item guidRef="field" dock="fill"/><item guidRef="unseen" dock="fill"/></container></dialog></dialogs>)xml");
    uiMgr.ShowDialog(L"crowded", manager.GetDataContext());
    Run();
    // Makes sure of the situation that the test is about. "field" and "unseen" both want to fill
    // the dialog; the first one takes the space, and the other is left with an empty rectangle.
    ASSERT_TRUE(Item(L"crowded", L"unseen").IsRectEmpty());
    std::set<HWND> reached;
    // Six presses go round the two reachable fields three times. A set is used because the fields
    // repeat; a third window in it would mean that Tab had stopped at something else.
    for (int i = 0; i < 6; ++i) {
        display.Key(VK_TAB);
        Run();
        CRect place;
        ::GetWindowRect(::GetFocus(), &place);
        EXPECT_FALSE(place.IsRectEmpty());
        reached.insert(::GetFocus());
    }
    EXPECT_EQ(reached.size(), 2u);
}

TEST_F(DialogsTest, TheFocusIsInTheFieldThatTheUserNeedsNext) {
    // Runs the messages after the change, so that the parts are hidden or shown before the next
    // action of a case.
    const auto drawer = [&](int open) {
        dynamic_cast<DialogTestDS*>(manager.GetDataContext()->GetDataSource(L"DialogTestDS"))
            ->OpenDrawer(open);
        Run();
    };
    const auto click = [&](const wchar_t* item) { Click(Item(L"form", item).CenterPoint()); };
    // Two steps of a form below a field that stays visible. Their containers are bound to opposite
    // properties, so one of "first" and "second" is shown at a time. The field "name" is there to
    // be wrong: it comes first in the order, but the focus belongs to the current step.
    const wchar_t* const steps =
        L"<item guidRef='name' dock='top'/>"
        L"<container dock='top' visible='*Bind(DataSource=DialogTestDS;Path=DrawerOpen)'><item "
        L"guidRef='first' dock='top'/></container>"
        L"<container dock='top' visible='*Bind(DataSource=DialogTestDS;Path=DrawerClosed)'><item "
        L"guidRef='second' dock='top'/></container>";
    const struct {
        const char* name;
        const wchar_t* content;
        std::function<void()> use;
        const wchar_t* expected;
    } cases[] = {
        {"at the start", L"<item guidRef='first' dock='top'/>", [] {}, L"first"},
        {"after a click on a tab",
         L"<viewHost guid='tabs' category='view+tab' dock='top'><viewTemplate category='tab' caption='Page'>"
         L"<item guidRef='first' dock='top'/><item guidRef='second' dock='top'/></viewTemplate></viewHost>",
         [&] {
             click(L"second");
             // A point near the top left corner of the view host, where its tab is. The click
             // moves the focus out of the fields, and Tab must then lead to the first field of the
             // page, not back to the one used last.
             Click(Item(L"form", L"tabs").TopLeft() + CSize(20, 10));
             Key(VK_TAB);
         },
         L"first"},
        {"in the next step", steps, [&] { click(L"first"), drawer(0); }, L"second"},
        {"in the step before", steps, [&] { drawer(0), click(L"second"), drawer(1); }, L"first"},
        {"after its field was hidden for a moment", steps, [&] { click(L"first"), drawer(0), drawer(1); },
         L"first"},
    };
    for (const auto& [name, content, use, expected] : cases) {
        SCOPED_TRACE(name);
        Load(Str::Format(
            LR"xml(<items><itemData guid="name" type="editBox"/><itemData guid="first" type="editBox"/><itemData guid="second" type="editBox"/>
                <itemData guid="%s" type="button" appearance="dialog" userCaption="OK"/></items>
              <dialogs><dialog guid="form" modeless="true"><container guid="form-content">
                <container dock="bottom" role="commandarea"><item guidRef="%s" dock="right"/></container>%s</container></dialog></dialogs>)xml",
            ok, ok, content));
        // The case before may have ended with the drawer closed, as "in the next step" does.
        drawer(1);
        uiMgr.ShowDialog(L"form", manager.GetDataContext());
        Run();
        use();
        // Compares the centre of the focused window with the rectangle of the item. The native
        // control does not need to have the same bounds as its item.
        CRect place;
        ::GetWindowRect(::GetFocus(), &place);
        EXPECT_TRUE(Item(L"form", expected).PtInRect(place.CenterPoint()));
        uiMgr.HideOrDestroyFrame(L"form", manager.GetDataContext());
        Run();
    }
}

// The button "once" is enabled through DrawerOpen, and its own click sets this to 0. It is thus
// disabled while it has the focus, and Return must go to OK instead.
TEST_F(DialogsTest, ReturnPressesTheDefaultButtonWhenTheFocusedOneIsDisabled) {
    Load(
        Str::Format(LR"xml(<items><itemData guid="once" type="button" appearance="dialog" userCaption="Once"
              enable="*Bind(DataSource=DialogTestDS;Path=DrawerOpen)" onInvoke="*Bind(DataSource=DialogTestDS;Path=OnRun;UpdateType=Immediate)"/>
            <itemData guid="%s" type="button" appearance="dialog" userCaption="OK"/></items>
          <dialogs><dialog guid="form" modeless="true" )xml" EVENTS LR"xml(><container guid="form-content">
            <item guidRef="once" dock="top"/><item guidRef="%s" dock="top"/></container></dialog></dialogs>)xml",
                    ok, ok));
    auto* const source =
        dynamic_cast<DialogTestDS*>(manager.GetDataContext()->GetDataSource(L"DialogTestDS"));
    uiMgr.ShowDialog(L"form", manager.GetDataContext());
    Run();
    DialogTestDS::run = [&] { source->OpenDrawer(0); };
    Click(Item(L"form", L"once").CenterPoint());
    // Drops what opening the dialog has logged, so the next check starts with the key.
    TakeLog();
    Key(VK_RETURN);
    // Just the beginning is compared, because closing the dialog can add further events after "ok
    // ".
    EXPECT_TRUE(TakeLog().starts_with(L"ok "));
    DialogTestDS::run = nullptr;
}

// Covers both kinds of label: "&Name:" is part of its edit box, while "&Size:" is a separate text
// that stands before the field it describes.
TEST_F(DialogsTest, TheAccessKeyOfALabelFocusesItsField) {
    Load(
        LR"xml(<items><itemData guid="name" type="editBox" leftLabelText="&amp;Name:" text="Old"/>
          <itemData guid="size-label" type="statusText" text="&amp;Size:"/><itemData guid="size" type="editBox" text="Old"/></items>
        <dialogs><dialog guid="form" modeless="true"><container guid="form-content"><item guidRef="name" dock="top"/>
          <item guidRef="size-label" dock="top"/><item guidRef="size" dock="top"/></container></dialog></dialogs>)xml");
    uiMgr.ShowDialog(L"form", manager.GetDataContext());
    Run();
    // Size comes first, so in the second round the key has to bring the focus back to Name.
    for (const auto& [letter, field] : {std::pair('S', L"size"), {'N', L"name"}}) {
        display.Key(letter, {VK_MENU});
        Run();
        CRect place;
        ::GetWindowRect(::GetFocus(), &place);
        EXPECT_TRUE(Item(L"form", field).PtInRect(place.CenterPoint())) << letter;
        display.Type(L"New");
        Run();
        // Both fields start with "Old". Typing replaces a selection, so the text becomes "New";
        // with a mere cursor in the field, the old text would still be there.
        EXPECT_EQ(CWnd::GetFocus()->GetWindowText(), L"New") << "all text is selected, as after Tab";
    }
}

// The document contains containers that include each other, a toolbar that includes itself, items
// without a guid, references to the wrong kind of element and a caption with an unknown source.
// Opening must come to an end in spite of the circles, and the one valid item at the end must
// still get its space.
TEST_F(DialogsTest, InvalidContentIsLeftOut) {
    Load(
        LR"xml(<items><itemData guid="run" type="button" appearance="dialog" userCaption="Run"/></items>
        <containers><container guid="a"><container guidRef="b" dock="top"/></container>
            <container guid="b"><container guidRef="a" dock="top"/></container></containers>
        <commandBars><commandBarData guid="round" type="toolbar"><toolbar itemFace="textOnly">
            <toolbar guidRef="round"/><item guidRef="round"/><item/><item guidRef="run"/></toolbar></commandBarData></commandBars>
        <dialogs><dialog guid="odd" modeless="true" caption="*Xpr(Gone.Title)"><container guid="odd-content">
            <item dock="top"/><toolbar guidRef="run" dock="top"/><container guidRef="a" dock="top"/>
            <toolbar guidRef="round" dock="top"/><item guidRef="run" dock="top"/></container></dialog></dialogs>)xml");
    uiMgr.ShowDialog(L"odd", manager.GetDataContext());
    Run();
    EXPECT_FALSE(Item(L"odd", L"run").IsRectEmpty());
}

// "modeless" does not set defaultPushButton, so the OK button must become the default one by
// itself. A push button reports this state in its answer to WM_GETDLGCODE.
TEST_F(DialogsTest, TheDefaultButtonLooksLikeOne) {
    uiMgr.ShowDialog(L"modeless", manager.GetDataContext());
    Run();
    const HWND button = WindowFromPoint(Item(L"modeless", ok).CenterPoint());
    EXPECT_TRUE(SendMessageW(button, WM_GETDLGCODE) & DLGC_DEFPUSHBUTTON);
}

TEST_F(DialogsTest, ADialogReopensWhereTheUserMovedIt) {
    TestFolder folder;
    // The place of a dialog is kept in the registry. A file in the folder of the test takes its
    // place here, so the test starts without stored positions and leaves none behind.
    TmsKernel::SetRegistryFile(folder.Wide("registry"));
    ApplicationInfo::Settings().registryKey = L"Suite";
    uiMgr.ShowDialog(L"modeless", manager.GetDataContext());
    Run();
    const CRect first = RectOf(Dialog(L"modeless"));
    // A point inside the title bar, 20 to the right of the corner and 10 below it, by which the
    // window can be dragged.
    const CPoint caption(first.left + 20, first.top + 10);
    display.MovePointer(caption);
    display.PressButton();
    // While a window is dragged by its title bar, Windows runs a loop of its own until the button
    // is released. The movement and the release are therefore queued beforehand and carried out in
    // that loop.
    display.QueueStep([&] { display.MovePointer(caption + CSize(-150, 70)); });
    display.QueueStep([&] { display.ReleaseButton(); });
    Run();
    EXPECT_EQ(RectOf(Dialog(L"modeless")).TopLeft(), first.TopLeft() + CSize(-150, 70));
    uiMgr.CloseDialog(L"modeless", 0, manager.GetDataContext());
    Run();
    uiMgr.ShowDialog(L"modeless", manager.GetDataContext());
    Run();
    EXPECT_EQ(RectOf(Dialog(L"modeless")).TopLeft(), first.TopLeft() + CSize(-150, 70));
    // The key and the file are global settings. They are taken back so that later tests do not use
    // the folder of this one.
    ApplicationInfo::Settings().registryKey = {};
    TmsKernel::SetRegistryFile({});
}

TEST_F(DialogsTest, AResizableDialogReopensWithItsSize) {
    TestFolder folder;
    TmsKernel::SetRegistryFile(folder.Wide("registry"));
    ApplicationInfo::Settings().registryKey = L"Suite";
    uiMgr.ShowDialog(L"resizable", manager.GetDataContext());
    Run();
    const CRect first = RectOf(Dialog(L"resizable")), content = Item(L"resizable", L"growing");
    EXPECT_EQ(content.left - first.left, first.right - content.right)
        << "equal margins, despite the size grip at the right";
    const auto drag = [&](CSize by) {
        // The right and bottom edges of a rectangle lie just outside the window. Two pixels
        // further in, the point is on the corner that resizes the dialog.
        const CPoint corner = RectOf(Dialog(L"resizable")).BottomRight() - CSize(2, 2);
        display.MovePointer(corner);
        display.PressButton();
        display.QueueStep([=, this] { display.MovePointer(corner + by); });
        display.QueueStep([this] { display.ReleaseButton(); });
        Run();
    };
    drag({120, 80});
    EXPECT_EQ(RectOf(Dialog(L"resizable")).Size(), first.Size() + CSize(120, 80));
    uiMgr.CloseDialog(L"resizable", 0, manager.GetDataContext());
    Run();
    uiMgr.ShowDialog(L"resizable", manager.GetDataContext());
    Run();
    EXPECT_EQ(RectOf(Dialog(L"resizable")).Size(), first.Size() + CSize(120, 80));
    // Pulls the corner far beyond the opposite one, so the size is decided by the lower limit and
    // not by the pointer.
    drag({-1000, -1000});
    EXPECT_GE(RectOf(Dialog(L"resizable")).Width(), first.Width()) << "not smaller than its content";
    ApplicationInfo::Settings().registryKey = {};
    TmsKernel::SetRegistryFile({});
}

// Closing the drawer must take its width from the left side of the dialog, while the part beside
// it stays where it is on the screen. This holds whether or not the user may resize the dialog.
TEST_F(DialogsTest, ADrawerMovesTheEdgeOfItsDialog) {
    for (const wchar_t* const flag : {L"true", L"false"}) {
        // The attribute is changed in the loaded document before the dialog is created from it.
        Application()
            .GetRootNode()
            .GetNode(L"//dialog[@guid='drawer']")
            .Attribute(L"@resizable")
            .SetString(flag);
        uiMgr.ShowDialog(L"drawer", manager.GetDataContext());
        Run();
        const CRect open = RectOf(Dialog(L"drawer")), far = Item(L"drawer", L"far");
        CRect closed = open;
        // With the left edge at 300, for example, the closed dialog starts at 425. The other three
        // edges stay the same.
        closed.left += 120 + 5;  // the width of the drawer and of the splitter
        auto* source = dynamic_cast<DialogTestDS*>(manager.GetDataContext()->GetDataSource(L"DialogTestDS"));
        // Closes and opens twice, so that a small error that adds up from one change to the next
        // would be noticed.
        for (const int isOpen : {0, 1, 0, 1}) {
            source->drawerOpen = isOpen;
            source->UpdateListeners(L"DrawerOpen");
            Run();
            EXPECT_EQ(RectOf(Dialog(L"drawer")), isOpen ? open : closed);
            EXPECT_EQ(Item(L"drawer", L"far"), far);
        }
        uiMgr.HideOrDestroyFrame(L"drawer", manager.GetDataContext());
        Run();
    }
}

// The dialog must not keep an empty space, which the user could not remove. Only with "increaseOnly" it keeps
// its size.
TEST_F(DialogsTest, ADialogOfFixedSizeShrinksWhenAPartIsHidden) {
    const WXmlNode split = Application().GetRootNode().GetNode(L"//splitContainer[@guid='halves']");
    // Without this attribute the container is a plain split view, and without "resizable" the
    // dialog has a fixed size, so its size must follow the content.
    split.Attribute(L"@drawer").Delete();
    Application().GetRootNode().GetNode(L"//dialog[@guid='drawer']").Attribute(L"@resizable").Delete();
    auto* source = dynamic_cast<DialogTestDS*>(manager.GetDataContext()->GetDataSource(L"DialogTestDS"));
    const struct {
        const wchar_t *guid, *autoSizeMode;
    } cases[] = {{L"drawer", L""}, {L"late", L""}, {L"late", L"increaseOnly"}};
    for (const auto& [guid, autoSizeMode] : cases) {
        SCOPED_TRACE(Narrow(guid) + Narrow(autoSizeMode));
        Application()
            .GetRootNode()
            .GetNode(WXPath::Format(L"//dialog[@guid='%s']", guid))
            .Attribute(L"@autoSizeMode")
            .SetString(autoSizeMode);
        uiMgr.ShowDialog(guid, manager.GetDataContext());
        Run();
        const CSize open = RectOf(Dialog(guid)).Size();
        CSize closed;
        for (const int isOpen : {0, 1, 0, 1}) {
            source->drawerOpen = isOpen;
            source->UpdateListeners(L"DrawerOpen");
            Run();
            const CSize now = RectOf(Dialog(guid)).Size();
            // With "increaseOnly" the mode is not empty, and the size must stay the same even
            // while the part is hidden.
            if (isOpen || *autoSizeMode) {
                EXPECT_EQ(now, open);
                continue;
            }
            // Adds width and height, because "drawer" loses width, with its parts side by side,
            // and "late" loses height, with its parts stacked. A drop of more than 15 rules out
            // mere rounding.
            EXPECT_LT(now.cx + now.cy, open.cx + open.cy - 15);
            // On the first closing, `closed` is still 0 by 0, and the size is compared with
            // itself. On the second, it must match the size of the first.
            EXPECT_EQ(now, closed == CSize() ? now : closed);
            closed = now;
        }
        uiMgr.HideOrDestroyFrame(guid, manager.GetDataContext());
        Run();
    }
}

TEST_F(DialogsTest, PartsThatAreHiddenAtFirstAreShownLater) {
    auto& source =
        dynamic_cast<DialogTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"DialogTestDS"));
    // Set before the dialog is opened, so the two hosts are created while they are hidden.
    source.drawerOpen = 0;
    uiMgr.ShowDialog(L"late", manager.GetDataContext());
    // The first round repeats the initial state and checks that nothing is shown yet. "run" stands
    // for the tab host and "plain" for the dock host.
    for (const bool isShown : {false, true, false, true}) {
        source.drawerOpen = isShown;
        source.UpdateListeners(L"DrawerOpen");
        Run();
        Run();
        for (const wchar_t* item : {L"run", L"plain"})
            EXPECT_EQ(Item(L"late", item).Height() > 10, isShown) << Narrow(item);
    }
}

// The five rounds note Label, Run, OK, &Cancel and, after the wrap, Label again. The fifth Tab
// moves on to Run, so Shift+Tab must lead back to Label. The ampersand is in the expected text
// because GetWindowText returns the caption with its access key mark.
TEST_F(DialogsTest, TabFollowsTheOrderOfTheItems) {
    std::wstring order;
    display.QueueStep([&] {
        for (int i = 0; i < 5; ++i) {
            order += CWnd::GetFocus()->GetWindowText() + L" ";
            display.Key(VK_TAB);
            Run();
        }
        display.Key(VK_TAB, {VK_SHIFT});
        Run();
        order += L"back " + CWnd::GetFocus()->GetWindowText();
        display.Key(VK_ESCAPE);
    });
    uiMgr.ShowDialog(L"modal", manager.GetDataContext());
    EXPECT_EQ(order, L"Label Run OK &Cancel Label back Label");
}

TEST_F(DialogsTest, ADialogGrowsWithItsItems) {
    for (const wchar_t* guid : {L"modeless", L"bars"}) {
        SCOPED_TRACE(Str(guid).ToStdString());
        // The label is static, so the long text of the first round must be replaced before the
        // initial width is measured.
        DialogTestDS::label = L"Label";
        uiMgr.ShowDialog(guid, manager.GetDataContext());
        Run();
        const int width = RectOf(Dialog(guid)).Width();
        DialogTestDS::label = L"Something that takes considerably more room";
        dynamic_cast<DialogTestDS*>(manager.GetDataContext()->GetDataSource(L"DialogTestDS"))
            ->UpdateListeners(L"Label");
        Run();
        EXPECT_GT(RectOf(Dialog(guid)).Width(), width + 100);
    }
}

TEST_F(DialogsTest, ItemsBesideABrokenBarAreShown) {
    // Breaks the toolbar: without the defaults in "controlResources", it needs a data source that does not
    // exist here.
    Application().GetRootNode().GetNode(L"items/controlResources").Prune();
    uiMgr.ShowDialog(L"bars", manager.GetDataContext());
    Run();
    EXPECT_FALSE(Item(L"bars", L"run").IsRectEmpty());
}

// The placeholder of "swapped" shows what the property Content returns. The test exchanges the
// content for a different container, and then changes the children of one container by removing,
// returning, reordering and repeating them.
TEST_F(DialogsTest, ADataSourceReplacesTheContentOfAPlaceholder) {
    auto* const source = dynamic_cast<DialogTestDS*>(
        dynamic_cast<IDataSourceBase*>(manager.GetDataContext()->GetDataSource(L"DialogTestDS"))
            ->GetDataSourceBase());
    ASSERT_TRUE(source);
    source->ShowContent(L"first", L"<item guidRef='run' dock='top'/>");
    uiMgr.ShowDialog(L"swapped", manager.GetDataContext());
    Run();
    ASSERT_FALSE(Item(L"swapped", L"run").IsRectEmpty());
    Click(Item(L"swapped", L"run").CenterPoint());  // the button has the focus when it is removed

    source->ShowContent(L"second", L"<item guidRef='plain' dock='top'/>");
    Run();
    Run();
    EXPECT_TRUE(Item(L"swapped", L"run").IsRectEmpty());
    EXPECT_FALSE(Item(L"swapped", L"plain").IsRectEmpty());
    // The button that had the focus has been removed. The keys must still be handled without
    // reaching it.
    display.Key(VK_TAB);
    display.Key(VK_RETURN);
    Run();

    const auto element = [&](const wchar_t* guid) {
        return Dialog(L"swapped")->FindElement(guid, false, false);
    };
    // From here on the outer guid stays "third", so the changes concern the children of one
    // container.
    source->ShowContent(L"third",
                        L"<container guidRef='one' dock='top'/><container guidRef='two' dock='top'/>");
    Run();
    IElement* const first = element(L"one");
    ASSERT_TRUE(first && element(L"two"));
    source->ShowContent(L"third", L"<container guidRef='two' dock='top'/>");
    Run();
    EXPECT_TRUE(Item(L"swapped", L"run").IsRectEmpty());
    source->ShowContent(L"third",
                        L"<container guidRef='two' dock='top'/><container guidRef='one' dock='top'/>");
    Run();
    // Taking "one" out and putting it back must give the same element as before, which is why the
    // pointers are compared. Its new place, below "two", is checked next.
    EXPECT_EQ(element(L"one"), first) << "the container was only hidden";
    EXPECT_GT(Item(L"swapped", L"run").top, Item(L"swapped", L"plain").top);
    source->ShowContent(L"third", L"<container guidRef='one' dock='top'/><item guidRef='field' dock='top'/>");
    Run();
    EXPECT_GT(Item(L"swapped", L"field").top, Item(L"swapped", L"run").top);
    for (int i = 0; i < 2; ++i) {  // shows the same content twice
        source->ShowContent(
            L"third", L"<container guid='own' dock='top'><item guidRef='plain' dock='top'/></container>");
        Run();
        EXPECT_FALSE(Item(L"swapped", L"plain").IsRectEmpty());
    }
}

// Opening a dialog activates its own table of shortcuts, and the table "main" must be back after
// both have closed. The hard case closes "one" first: "two" was opened while "first" was active,
// but when it closes, it must not bring back the table of a dialog that is gone.
TEST_F(FramesTest, ClosingDialogsInAnyOrderRestoresTheShortcuts) {
    Load(
        L"<items><itemData guid='undo' type='button'/></items><shortcutKeyTables>"
        L"<table tableID='main'><keySequence itemRef='undo'><key>A</key></keySequence></table>"
        L"<table tableID='first'><keySequence itemRef='undo'><key>B</key></keySequence></table>"
        L"<table tableID='second'><keySequence itemRef='undo'><key>C</key></keySequence></table>"
        L"</shortcutKeyTables><dialogs>"
        L"<dialog guid='one' modeless='true' shortCutsTable='first'><container/></dialog>"
        L"<dialog guid='two' modeless='true' shortCutsTable='second'><container/></dialog></dialogs>");
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    auto& shortcuts = *manager.GetInterface<ICmnUI_ShortCutKeyMgr>();
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(shortcuts).Load();
    shortcuts.SetActiveTable(L"main");
    for (const auto& [first, then] : {std::pair(L"one", L"two"), std::pair(L"two", L"one")}) {
        uiMgr.ShowDialog(L"one", manager.GetDataContext());
        uiMgr.ShowDialog(L"two", manager.GetDataContext());
        EXPECT_EQ(shortcuts.GetActiveTableID(), L"second");
        for (const wchar_t* dialog : {first, then}) {
            uiMgr.CloseDialog(WCmnUI_Guid(dialog), IUserInterfaceMgr::CloseAtOnce, manager.GetDataContext());
            Run();
        }
        EXPECT_EQ(shortcuts.GetActiveTableID(), L"main") << "closed first: " << Narrow(first);
    }
}

// The document lists "one" first but puts it into row 1, and "two" into row 0. That "run" is below
// "plain" shows that the rows count and not the order in the document.
TEST_F(DialogsTest, SharedContainersAreInTheirGridCells) {
    uiMgr.ShowDialog(L"grid", manager.GetDataContext());
    Run();
    EXPECT_GT(Item(L"grid", L"run").top, Item(L"grid", L"plain").top);
}

// The first menu may add settings that then remain, so its result is the basis for comparison. The
// second and third must leave the user settings exactly as they were.
TEST_F(DialogsTest, ClosedMenusLeaveNoFramesOrSettings) {
    Str after;
    for (int i = 0; i < 3; ++i) {
        uiMgr.ShowFlyoutMenu(L"menu", {200, 200}, nullptr, CRect());
        Run();
        EXPECT_FALSE(uiMgr.GetOpenFrames().empty());
        uiMgr.CloseAllPopups();
        Run();
        EXPECT_TRUE(uiMgr.GetOpenFrames().empty());
        const Str now = User().GetRootNode().GetXml();
        if (i > 0) {
            EXPECT_EQ(now.ToStdString(), after.ToStdString());
        }
        after = now;
    }
}

TEST_F(DialogsTest, AMenuBesideARowDoesNotCoverIt) {
    const int bottom = GetSystemMetrics(SM_CYSCREEN);
    // A row just above the lower edge of the screen, without room for a menu below it. With a
    // height of 1080 it reaches from 1055 to 1075.
    const CRect row(100, bottom - 25, 300, bottom - 5);
    const struct {
        CPoint point;
        // A menu that is opened at the lower edge of the row must go around it. One that is opened
        // at a point within the row, as by a right click, may cover it.
        bool covers;
    } cases[] = {{{100, row.bottom}, false}, {{150, row.top + 5}, true}};
    for (const auto& each : cases) {
        const Str menu = uiMgr.ShowFlyoutMenu(L"menu", each.point, nullptr, row);
        Run();
        CRect rect, common;
        GetWindowRect(uiMgr.GetFrameHandle(menu, manager.GetDataContext()).GetWindow(), &rect);
        EXPECT_FALSE(rect.IsRectEmpty());
        EXPECT_EQ(common.IntersectRect(rect, row) != 0, each.covers);
        uiMgr.CloseAllPopups();
        Run();
    }
}

TEST_F(DialogsTest, AMenuReturnsTheFocus) {
    HWND field = nullptr;
    ShowModal([&] {
        display.Key(VK_TAB);
        // Separate steps, so that the messages of one are processed before the next begins: the
        // menu opens, Escape closes it, and then the focus is examined. Escape must close the menu
        // alone, because the last step still expects the dialog to be active.
        display.QueueStep([&] {
            // Remembered after Tab, so it is not the control that has the focus when the dialog
            // opens.
            field = GetFocus();
            uiMgr.ShowFlyoutMenu(L"menu", {200, 200}, nullptr, CRect());
        });
        display.QueueStep([&] { display.Key(VK_ESCAPE); });
        display.QueueStep([&] {
            EXPECT_EQ(GetActiveWindow(),
                      uiMgr.GetFrameHandle(L"modal", manager.GetDataContext()).GetWindow());
            EXPECT_EQ(GetFocus(), field);
            uiMgr.CloseDialog(L"modal", IUserInterfaceMgr::CloseAtOnce, manager.GetDataContext());
        });
    });
}

TEST_F(DialogsTest, CustomTooltipsAreShownAndClosed) {
    ITamsoTip* const tip = Framework::CreateTooltip(manager.GetDataContext(), L"tip");
    // Asking for the same tooltip again returns the same object with another reference. Release
    // returns the number that is left, here 1, and the second Release below lets the window go.
    EXPECT_EQ(Framework::CreateTooltip(manager.GetDataContext(), L"tip"), tip);
    EXPECT_EQ(tip->Release(), 1);
    const HWND window = tip->Show(nullptr);
    ASSERT_TRUE(window);
    EXPECT_EQ(tip->Show(nullptr), window);
    CRect rect;
    GetWindowRect(window, &rect);
    EXPECT_GT(rect.Width(), 60);
    tip->Release();
    Run();
    EXPECT_FALSE(IsWindow(window));

    const std::vector<DisplayMonitor> monitors = display.GetMonitors();
    // Adds a monitor with 192 dpi, twice the usual 96, to the right of the first one. The pointer
    // at 2500, 500 is on it, so the tooltip must be twice as wide, give or take 4 pixels for
    // rounding.
    display.SetMonitors(
        {monitors[0], {.bounds = {1920, 0, 5760, 2160}, .workArea = {1920, 0, 5760, 2160}, .dpi = 192}});
    display.MovePointer({2500, 500});
    Run();
    ITamsoTip* const onOther = Framework::CreateTooltip(manager.GetDataContext(), L"tip");
    CRect large;
    GetWindowRect(onOther->Show(nullptr), &large);
    EXPECT_NEAR(large.Width(), 2 * rect.Width(), 4) << "scaled for the monitor under the pointer";
    onOther->Release();
    display.SetMonitors(monitors);
    Run();
}

// "popmenu" holds a menu directly, without a container around it. The width shows that the menu
// has been laid out.
TEST_F(DialogsTest, AMenuMayFillAPopup) {
    WBasePopupDialogOwner launcher;
    launcher.uiManager = &uiMgr;
    EXPECT_EQ(uiMgr.ShowPopupDialog(L"popmenu", &launcher, true, false), L"popmenu");
    Run();
    EXPECT_GT(RectOf(Dialog(L"popmenu")).Width(), 20);
    // The dialog was given a pointer to `launcher`, so it is destroyed before that local object
    // is.
    uiMgr.DestroyFrame(L"popmenu", manager.GetDataContext());
}

// The first step presses Escape, which must have no effect. The second finds the dialog still
// there and closes it with OK, so the log contains no "cancel".
TEST_F(DialogsTest, EscapeKeepsADialogWithoutCloseButtonOpen) {
    display.QueueStep([&] { display.Key(VK_ESCAPE); });
    display.QueueStep([&] {
        EXPECT_TRUE(Dialog(L"choice"));
        uiMgr.CloseDialog(L"choice", IUserInterfaceMgr::CloseWithOK, manager.GetDataContext());
    });
    uiMgr.ShowDialog(L"choice", manager.GetDataContext());
    EXPECT_EQ(TakeLog(), L"show ok hide ");
}

TEST_F(DialogsTest, ADocumentMayBeDestroyedWhileItsDialogOpens) {
    IDataContext* const document = manager.GetDataContext()->CreateChildDataContext(L"Document", L"view");
    // Called by the onShow event of "brief", so the document disappears in the middle of the
    // ShowDialog call that was given it.
    DialogTestDS::run = [&] { IDataContext::Destroy(document); };
    uiMgr.ShowDialog(L"brief", document);
    Run();
    EXPECT_FALSE(uiMgr.FindFrame(L"brief", nullptr));
}

// Covers four cases. The context is created either with `new` or by its parent, and it has to be
// destroyed in the matching way. The property is read either while the dialog opens or later,
// during an update.
TEST_F(DialogsTest, APropertyMayDestroyTheDocumentOfTheDialogThatReadsIt) {
    for (const bool isOurs : {false, true})
        for (const bool isShown : {false, true}) {
            SCOPED_TRACE(testing::Message() << "made by the program " << isOurs << ", shown " << isShown);
            IDataContext* const root = manager.GetDataContext();
            DataContext* const ours = isOurs ? new DataContext(root, L"Document", L"frame") : nullptr;
            IDataContext* const document = ours ? ours : root->CreateChildDataContext(L"Document", L"frame");
            const auto end = [&] { ours ? delete ours : IDataContext::Destroy(document); };
            // Set before ShowDialog, the hook is used up by the first property that is read for
            // the new dialog. Otherwise it waits for the update below.
            if (!isShown) DialogTestDS::onRead = end;
            uiMgr.ShowDialog(L"modeless", document);
            Run();
            if (isShown) {
                DialogTestDS::onRead = end;
                document->GetDataSource(L"DialogTestDS")->UpdateListeners(L"Label");
                Run();
            }
            // OnRead empties the hook when it calls it, so an empty hook proves that the document
            // was really destroyed from within a getter.
            EXPECT_FALSE(DialogTestDS::onRead);
            EXPECT_FALSE(uiMgr.FindFrame(L"modeless", nullptr));
        }
}

// The getter of a property may close a dialog and then show a modal one. The closed dialog must disappear in
// the next idle pass, not only after the modal dialog has closed.
TEST_F(DialogsTest, IdlePassesContinueWhileAPropertyShowsAQuestion) {
    IDataContext* const context = manager.GetDataContext();
    for (const wchar_t* dialog : {L"late", L"modeless"}) uiMgr.ShowDialog(dialog, context);
    Run();
    // Starts as true, so the test also fails if the hook does not run.
    bool isOpen = true;
    DialogTestDS::onRead = [&] {
        uiMgr.CloseDialog(L"late", IUserInterfaceMgr::CloseAtOnce, context);
        // Runs in the loop of the modal dialog, while the getter is still waiting for its
        // ShowDialog to return. The idle pass must remove "late" there. Escape then closes the
        // question and lets the getter finish.
        display.QueueStep([&] {
            uiMgr.OnIdleUpdate();
            isOpen = Dialog(L"late");
            display.Key(VK_ESCAPE);
        });
        uiMgr.ShowDialog(L"modal", context);
    };
    // "modeless" shows the label and "late" does not, so it is "modeless" that sets off the hook
    // that closes the other dialog.
    context->GetDataSource(L"DialogTestDS")->UpdateListeners(L"Label");
    Run();
    EXPECT_FALSE(isOpen);
}

TEST_F(DialogsTest, PageKeysScrollADialogThatIsHigherThanTheScreen) {
    const WXmlNode text =
        Application().GetRootNode().GetNode(L"dialogs/dialog/container[@guid='modeless-content']");
    text.Attribute(L"@vertScrollable").SetBool(true);
    // A hundred buttons one below the other make the content higher than the screen.
    for (int i = 0; i < 100; ++i) text.CreateChild(L"container").Attribute(L"@guidRef").SetString(L"two");
    uiMgr.ShowDialog(L"modeless", manager.GetDataContext());
    Run();
    const int top = Item(L"modeless", L"growing").top;
    // VK_NEXT is Page Down: the content moves up, so the first item gets a smaller top. Page Up,
    // VK_PRIOR, must bring it back to exactly where it was.
    display.Key(VK_NEXT);
    Run();
    EXPECT_LT(Item(L"modeless", L"growing").top, top);
    display.Key(VK_PRIOR);
    Run();
    EXPECT_EQ(Item(L"modeless", L"growing").top, top);
}

// The caller still holds a reference to the old tooltip after its document has gone. Showing it
// must return no window, and a request for the same guid must create a new object.
TEST_F(DialogsTest, ATooltipOfAClosedDocumentIsCreatedAgain) {
    IDataContext* const document = manager.GetDataContext()->CreateChildDataContext(L"Document", L"view");
    ITamsoTip* const old = Framework::CreateTooltip(document, L"tip");
    IDataContext::Destroy(document);
    EXPECT_FALSE(old->Show(nullptr));
    ITamsoTip* const tip = Framework::CreateTooltip(manager.GetDataContext(), L"tip");
    EXPECT_NE(tip, old);
    EXPECT_TRUE(tip->Show(nullptr));
    // Releasing the old object must not make the framework forget the new one of the same name,
    // which the next line checks. The two calls of Release at the end match the two requests for
    // `tip`.
    old->Release();
    EXPECT_EQ(Framework::CreateTooltip(manager.GetDataContext(), L"tip"), tip);
    tip->Release();
    tip->Release();
    Run();
}

// InvokeOnUIThread must not return while the task runs, even if the program ends, because the task may refer
// to the stack of the calling thread.
TEST_F(DialogsTest, AThreadWaitsForItsTaskWhenTheProgramEnds) {
    struct Work {
        // Runs on the thread of the test, inside ProcessPendingTasks. It announces the end of the
        // program and then gives the waiting thread up to 100000 chances to return too early. The
        // limit is needed because in the correct case that thread does not return during the task.
        bool Run() {
            manager.MarkShuttingDown();
            for (int i = 0; i < 100000 && !hasReturned; ++i) std::this_thread::yield();
            sawReturn = hasReturned;
            return true;
        }
        WUserInterfaceMgr& manager;
        // Written by one thread while the other reads it, so it is atomic. `sawReturn` is a plain
        // bool, because it is written by the task and read by the same thread after the join.
        std::atomic<bool> hasReturned = false;
        bool sawReturn = false;
    } work{uiMgr};
    std::thread thread([&] {
        uiMgr.InvokeOnUIThread(TmsUtils::MakeDelegate<&Work::Run>(&work));
        work.hasReturned = true;
    });
    while (!work.hasReturned) uiMgr.ProcessPendingTasks();
    thread.join();
    EXPECT_FALSE(work.sawReturn);
}

// For instance, one thread shows a progress dialog, and another one closes it when the work is done.
TEST_F(DialogsTest, AThreadMayCloseADialogThatAnotherOpened) {
    struct Work {
        bool Show() { return !manager.ShowDialog(L"modal", context).IsEmpty(); }
        bool Close() {
            manager.CloseDialog(L"modal", IUserInterfaceMgr::CloseAtOnce, context);
            // Sets the flag that ends the waiting loops and returns true, in one expression.
            return isDone = true;
        }
        WUserInterfaceMgr& manager;
        IDataContext* context;
        std::atomic<bool> isDone = false;
    } work{uiMgr, manager.GetDataContext()};
    uiMgr.MarkUIReady();
    // The thread just hands over the task. Show then runs in OnIdleUpdate on the thread of the
    // test and stays there in the message loop of the dialog.
    std::thread first([&] { uiMgr.InvokeOnUIThread(TmsUtils::MakeDelegate<&Work::Show>(&work)); });
    std::thread second;
    int waits = 0;
    // A std::function and not `auto`, because the step queues itself again. It starts the second
    // thread from within the loop of the dialog, so the request to close cannot come before the
    // dialog is open. It then repeats until Close has run; after 100000 rounds Escape closes the
    // dialog, and the log no longer matches.
    const std::function<void()> wait = [&] {
        if (!second.joinable())
            second =
                std::thread([&] { uiMgr.InvokeOnUIThread(TmsUtils::MakeDelegate<&Work::Close>(&work)); });
        std::this_thread::yield();
        if (++waits == 100000)
            display.Key(VK_ESCAPE);
        else if (!work.isDone)
            display.QueueStep(wait);
    };
    display.QueueStep(wait);
    while (!work.isDone) uiMgr.OnIdleUpdate();
    first.join();
    second.join();
    EXPECT_EQ(TakeLog(), L"show close hide ");
}

TEST_F(DialogsTest, EntriesOfNativeMenusAreCopied) {
    CWnd owner;
    owner.CreateEx(0, AfxRegisterWndClass(0), nullptr, WS_POPUP | WS_VISIBLE, CRect(0, 0, 900, 600), nullptr,
                   0);
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, 41, L"First");
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING | MF_GRAYED | MF_CHECKED, 42, L"Second");
    XmlContainer items(Application().GetRootNode().CreateChild(L"placeholderData"));
    EXPECT_TRUE(CreateFromHmenuRecursive(menu, nullptr, items, L"", nullptr));
    // XPath counts from 1, and the separator has an element of its own, so the second text entry
    // is the third element.
    const WXmlNode second = items.GetNode().GetNode(L"itemData[3]");
    EXPECT_EQ(second.Attribute(L"@text").GetString(), L"Second");
    EXPECT_EQ(second.Attribute(L"@placeholderCommandID").GetInt(), 42);
    // The default of true is returned if the attribute does not exist. The result false therefore
    // shows that the grey state was written.
    EXPECT_FALSE(second.Attribute(L"@enable").GetBool(true));
    EXPECT_TRUE(second.Attribute(L"@check").GetBool());
    CMenu empty;
    empty.CreatePopupMenu();
    // A menu without entries yields nothing to copy, which the function reports with false.
    EXPECT_FALSE(CreateFromHmenuRecursive(empty, nullptr, items, L"", nullptr));
}

TEST_F(DialogsTest, ListenersMayDestroyAnOpeningDialog) {
    // The delegate takes a plain function, so the lambda captures nothing and gets the manager as
    // its argument. The variable is kept because UnRegister needs the same delegate.
    const TmsUtils::Delegate<void()> destroy(&uiMgr, [](void* manager) {
        auto& uiManager = *static_cast<WUserInterfaceMgr*>(manager);
        for (const wchar_t* guid : {L"modal", L"modeless"})
            uiManager.DestroyFrame(guid, uiManager.GetDataContext());
    });
    uiMgr.Register(destroy, L"EnableDockWindow");
    for (const wchar_t* guid : {L"modal", L"modeless"}) {
        // No step is queued that would close the modal dialog. The call returns because the
        // listener destroys the dialog while it opens.
        uiMgr.ShowDialog(guid, manager.GetDataContext());
        Run();
        EXPECT_FALSE(Dialog(guid));
    }
    uiMgr.UnRegister(destroy, L"EnableDockWindow");
}

TEST_F(DialogsTest, AllFramesMayCloseWhileAComboBoxOpens) {
    Load(
        LR"xml(<items><itemData guid="combo" type="comboBoxExEx"
            onKillFocus="*Bind(DataSource=DialogTestDS;Path=OnRun;UpdateType=Immediate)"/></items>
        <dialogs><dialog guid="own" modeless="true" initialFocus="combo"><container guid="own-content">
          <item guidRef="combo" dock="top"/></container></dialog></dialogs>
        <frame><container guid="Framework_MainFrame-layout"/></frame>)xml");
    // A main frame is created as well, so CloseAllFrames has more to close than the dialog that
    // contains the combo box.
    WMainFrame* const main = uiMgr.CreateMainFrame(Application().GetRootNode().GetNode(L"/uiConfig/frame"),
                                                   manager.GetDataContext(), nullptr, false);
    ASSERT_TRUE(main && main->Show());
    uiMgr.ShowDialog(L"own", manager.GetDataContext());
    Run();
    // Set after the dialog has appeared. F4 opens the list, the combo box loses the focus, and its
    // onKillFocus then closes the frames while the list is still being opened.
    DialogTestDS::run = [&] { uiMgr.CloseAllFrames(); };
    Key(VK_F4);
    Run();
    EXPECT_TRUE(uiMgr.GetOpenFrames().empty());
}

TEST_F(DialogsTest, ADocumentMayBeDestroyedWhileItsMenuIsUpdated) {
    // The caption of "growing" is bound to Label, so an update of the menu now has to read the
    // property whose getter runs the hook.
    Application()
        .GetRootNode()
        .GetNode(L"commandBars/commandBarData[@guid='menu']/menu/item")
        .Attribute(L"@guidRef")
        .SetString(L"growing");
    IDataContext* const document = manager.GetDataContext()->CreateChildDataContext(L"Document", L"view");
    const Str menu = uiMgr.ShowFlyoutMenu(L"menu", {200, 200}, document, CRect());
    Run();
    ASSERT_TRUE(uiMgr.IsFrameOpen(menu, document));
    bool hasEnded = false;
    DialogTestDS::onRead = [&] {
        IDataContext::Destroy(document);
        hasEnded = true;
    };
    manager.GetDataContext()->GetDataSource(L"DialogTestDS")->UpdateListeners(L"Label");
    // UpdateListeners just announces the change. The getter must be called later, in Run, so that
    // the document is destroyed during the update of the menu and not during the announcement.
    ASSERT_FALSE(hasEnded);
    Run();
    Run();
    EXPECT_TRUE(hasEnded);
    EXPECT_FALSE(uiMgr.FindFrame(menu, nullptr));
}
