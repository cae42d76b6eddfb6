// Tests that the program survives when an event or getter of a window closes the window itself or other
// windows.

#include "binding/IDataContext.h"
#include "core/AppEventListener.h"
#include "core/AppFramework.h"
#include "frames/MainFrame.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/kernel/text.h"
#include "platform/utils/services.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The callbacks in which the test opens or closes windows: getters, setters and events. Only "opened" is
// called by the test itself, while the window is open.
constexpr const wchar_t* callbacks[] = {
    L"Text",        L"put_Text",          L"Enable",     L"Rows",     L"onInvoke",
    L"onLostFocus", L"onKillFocus",       L"onShow",     L"onHide",   L"onOK",
    L"onCancel",    L"onClose",           L"onSetFocus", L"AppIdle",  L"SubFrameDestroyed",
    L"opened",      L"onDroppedDown",     L"onCommit",   L"onSelect", L"onEnable",
    L"Entries",     L"ToolbarListChanged"};

// Feeds the bindings of the test's windows. Getters, setters and events all end in OnCallback,
// which runs the action the test has armed when the name is the wanted one. The action and the
// wanted name are static, so it makes no difference which data context's instance is called.
class ClosingTestDS : public DataSource<ClosingTestDS> {
public:
    // Paths named here are what the XML from MakeDocument binds to. OnSelect and OnEnable are
    // registered by hand because they take an argument, which On does not.
    void FillDataSourceMap() {
        RegisterReadWriteProperty<&ClosingTestDS::GetText, &ClosingTestDS::SetText>(L"Text");
        RegisterReadWriteProperty<&ClosingTestDS::GetKept, &ClosingTestDS::SetKept>(L"Kept");
        RegisterIntProperty<&ClosingTestDS::GetEnable>(L"Enable");
        RegisterXmlNodeProperty<&ClosingTestDS::GetRows>(L"Rows");
        RegisterXmlNodeProperty<&ClosingTestDS::GetEntries>(L"Entries");
        RegisterXmlNodeProperty<&ClosingTestDS::GetContent>(L"Content");
        RegisterMethod<&ClosingTestDS::OnSelect>(L"Call_onSelect");
        RegisterMethod<&ClosingTestDS::OnEnable>(L"Call_onEnable");
        // Registers a "Call_" path for each entry of the callbacks array, so a name added there
        // needs no further line here.
        RegisterEvents(std::make_index_sequence<std::size(callbacks)>());
    }

    static void OnCallback(const Str& callback) {
        // The action is taken out of `act` before it runs. Closing a window can raise the same
        // callback again, and that nested call then finds `act` empty, so the action runs at most
        // once for each time it is armed.
        if (act && wanted == callback) std::exchange(act, nullptr)();
    }
    // Flips the answer of GetContent and notifies the listeners of "Content", so that the
    // placeholder bound to it can fetch the other container.
    void Swap() {
        isSwapped = !isSwapped;
        UpdateListeners(L"Content");
    }
    // `kept` is static so that the test can still read the typed text after the action has
    // destroyed the document context.
    static inline Str wanted, kept;
    static inline std::function<void()> act;

private:
    // The index is a template argument so that each event gets a method of its own that knows its
    // name without being passed one.
    template <size_t Index>
    void On() {
        OnCallback(callbacks[Index]);
    }
    template <size_t... Index>
    void RegisterEvents(std::index_sequence<Index...>) {
        (RegisterMethod<&ClosingTestDS::On<Index>>(Str(L"Call_") + callbacks[Index]), ...);
    }
    // The comma runs the callback first and only then makes the result. The action may destroy the
    // data context, so neither this getter nor the others that call OnCallback touch a member
    // afterwards; keep it that way.
    Str GetText() { return OnCallback(L"Text"), L"text"; }
    void SetText(const Str&) { OnCallback(L"put_Text"); }
    Str GetKept() { return kept; }
    void SetKept(const Str& text) { kept = text; }
    int GetEnable() { return OnCallback(L"Enable"), 1; }
    WXmlNode GetRows() {
        OnCallback(L"Rows");
        return Node(L"<rows><itemData guid='a' text='A'/><itemData guid='b' text='B'/></rows>");
    }
    WXmlNode GetEntries() {
        OnCallback(L"Entries");
        return Node(L"<list><itemData text='One' placeholderCommandID='11'/></list>");
    }
    // Container "one" holds the items field, press and rows; container "two" holds only "tool".
    // UseItems looks for "tool" to see that a swap has reached the window.
    WXmlNode GetContent() {
        return Node(isSwapped ? L"<uiConfigData><container guid='two'><item guidRef='tool' "
                                L"dock='top'/></container></uiConfigData>"
                              : L"<uiConfigData><container guid='one'><item guidRef='field' dock='top'/>"
                                L"<item guidRef='press' dock='top'/><item guidRef='rows' dock='top'/>"
                                L"</container></uiConfigData>");
    }
    void OnSelect(unsigned) { OnCallback(L"onSelect"); }
    void OnEnable(int) { OnCallback(L"onEnable"); }
    // Parses each distinct text once and keeps the document in a static map, so the returned
    // node's document outlives the call and the data source. Later calls with the same text return
    // the root of the same document.
    static WXmlNode Node(const wchar_t* text) {
        static std::map<Str, WXmlDoc> documents;
        WXmlDoc& document = documents[text];
        if (!document.IsLoaded()) document.LoadFromString(text);
        return document.GetRootNode();
    }

    // Belongs to one instance, unlike the static fields above, so a swap must be made on the
    // instance that the window's document uses.
    bool isSwapped = false;
};
DataSourceFactory<ClosingTestDS> closingFactory(L"closingTest");

// Passes three application events to the same OnCallback. They come from the program and not from
// an attribute of a window, so the XML cannot bind them.
class EventListener : public AppEventListener {
public:
    void InitEventMap() override {
        if (!BeginEventMap()) return;
        Listen<&EventListener::OnIdle>(L"AppIdle", this);
        Listen<&EventListener::OnFrameDestroyed>(L"SubFrameDestroyed", this);
        Listen<&EventListener::OnBarsChanged>(L"ToolbarListChanged", this);
    }
    void OnIdle() { ClosingTestDS::OnCallback(L"AppIdle"); }
    void OnBarsChanged() { ClosingTestDS::OnCallback(L"ToolbarListChanged"); }
    void OnFrameDestroyed() { ClosingTestDS::OnCallback(L"SubFrameDestroyed"); }
};

// Builds event attributes for the XML. For example, Events({L"onShow"}) gives "
// onShow='*Bind(DataSource=ClosingTestDS;Path=Call_onShow;UpdateType=Immediate)'". The leading
// space lets the result follow an element name or another attribute directly.
Str Events(std::initializer_list<const wchar_t*> names) {
    Str text;
    for (const wchar_t* const name : names)
        text += Str::Format(L" %s='*Bind(DataSource=ClosingTestDS;Path=Call_%s;UpdateType=Immediate)'", name,
                            name);
    return text;
}

constexpr const wchar_t* okItem = L"b635516e-1a0d-4ca2-adaf-7d5873cebf3e";

// Builds the whole configuration. With `hasOwnFrames` the main frame's container stays empty and
// the dock hosts come from the "view+sdi" frame template; without it the main frame holds the same
// dock hosts plus a view host for pages.
Str MakeDocument(bool hasOwnFrames) {
    // These three items carry most of the bound getters and events. The popup gets only them,
    // while dialogs, pages and the panel also get the items that open a popup or menu and the OK
    // button.
    const Str content =
        Str(L"<item guidRef='field' dock='top'/><item guidRef='press' dock='top'/>"
            L"<item guidRef='rows' dock='top'/>");
    const Str frame = Events(
        {L"onShow", L"onHide", L"onOK", L"onCancel", L"onClose", L"onSetFocus", L"onKillFocus", L"onEnable"});
    const Str page = Events({L"onShow", L"onClose", L"onSetFocus", L"onKillFocus", L"onSelect"});
    const Str all = content +
                    L"<item guidRef='opener' dock='top'/><item guidRef='menu' dock='top'/><item guidRef='" +
                    okItem + L"' dock='top'/>";
    // Leaves three dock hosts open: "bars", "panels" and "documents". `layoutEnd` closes exactly
    // these, so that a view host can be put into the innermost one. A host added here needs its
    // closing tag there.
    const Str layout =
        L"<dockHost guid='bars' orientation='vertical' categories='toolbar' contentNode='true' dock='fill'>"
        L"<dockHost guid='row' orientation='horizontal' categories='toolbar' dock='top'>"
        L"<toolbar guidRef='bar' dock='left'/></dockHost>"
        L"<dockHost guid='panels' orientation='horizontal' categories='host+view+docker' dock='fill'>"
        L"<dockHost guid='documents' orientation='horizontal' categories='host+view+document' dock='fill'>";
    const Str layoutEnd = L"</dockHost></dockHost></dockHost>";
    // The ids "dialog", "swapped", "popup", "panel" and "bar" are the ones Open stores in
    // `opened`, and the item ids are the ones UseItems clicks, so both must change together. The
    // panel "other" has no event attributes; it stands for a window the user was working in
    // before.
    return Str(L"<items><controlResources><toolbar locked='0' hidden='0'/><menu locked='0' hidden='0'/>"
               L"</controlResources><itemData guid='tool' type='button' userCaption='Tool'/>"
               L"<itemData guid='kept' type='editBox' "
               L"text='*Bind(DataSource=ClosingTestDS;Path=Kept;BindType=TwoWay)'/>"
               L"<itemData guid='") +
           okItem +
           L"' type='button' appearance='dialog' userCaption='OK'/><itemData guid='field' type='editBox' "
           L"text='*Bind(DataSource=ClosingTestDS;Path=Text;BindType=TwoWay)'" +
           Events({L"onLostFocus"}) +
           L"/><itemData guid='press' type='button' appearance='dialog' userCaption='Press' "
           L"enable='*Bind(DataSource=ClosingTestDS;Path=Enable)'" +
           Events({L"onInvoke"}) +
           L"/><itemData guid='rows' type='comboBoxExEx' editable='1' "
           L"items='*Bind(DataSource=ClosingTestDS;Path=Rows;UpdateType=Immediate)'" +
           Events({L"onKillFocus", L"onDroppedDown", L"onCommit"}) +
           L"/><itemData guid='choice' type='comboBoxExEx' editable='1'/><itemData guid='opener' "
           L"type='dropDownDlgBtn' userCaption='Open' dropDownRef='popup'/>"
           L"<itemData guid='menu' type='flyout' userCaption='Menu' flyoutBarRef='commands'/>"
           L"<itemData guid='entries' type='placeHolder' "
           L"xmlItems='*Bind(DataSource=ClosingTestDS;Path=Entries)'/>"
           L"<itemData guid='holder' type='placeHolder' "
           L"xmlItems='*Bind(DataSource=ClosingTestDS;Path=Content)'/></items>"
           L"<views><viewTemplate guid='page' category='document'" +
           page + L">" + all +
           L"</viewTemplate><viewTemplate guid='plain' category='document'><item guidRef='tool' dock='top'/>"
           L"</viewTemplate></views><dockers><dockerData guid='panel' caption='Panel'" +
           page + L">" + all +
           L"</dockerData><dockerData guid='other' caption='Other'><item guidRef='kept' dock='top'/>"
           L"<item guidRef='choice' dock='top'/>"
           L"</dockerData></dockers><dialogs><dialog guid='dialog' modeless='true'" +
           frame + L"><container guid='dialog-content'>" + all +
           L"</container></dialog><dialog guid='swapped' modeless='true'" + frame +
           L"><container guid='swapped-content'><item guidRef='holder'/></container></dialog>"
           L"<dialog guid='question'><container guid='question-content'><item guidRef='" +
           okItem + L"'/></container></dialog><dialog guid='popup' popUp='true'" + frame +
           L"><container guid='popup-content'>" + content +
           L"</container></dialog></dialogs><commandBars>"
           L"<commandBarData guid='bar' type='toolbar'><toolbar itemFace='textOnly'><item guidRef='field'/>"
           L"<item guidRef='press'/><item guidRef='rows'/><item guidRef='menu'/></toolbar></commandBarData>"
           L"<commandBarData guid='commands' type='menu' flyout='true'><menu><item guidRef='press'/>"
           L"<item guidRef='entries'/></menu></commandBarData></commandBars>"
           L"<frame" +
           Events({L"onEnable"}) + L"><templates><frame category='view+sdi'><container guid='own-layout'>" +
           layout + layoutEnd +
           L"</container></frame><frame category='toolbar'><container guid='bar-layout' dock='fill' "
           L"contentNode='true'/></frame>"
           L"<frame category='view+docker'><container guid='float-layout'><dockHost guid='float-host' "
           L"contentNode='true' orientation='horizontal' categories='host+view+docker' dock='fill'/>"
           L"</container></frame></templates>"
           L"<container guid='Framework_MainFrame-layout' saveLayout='true'>" +
           (hasOwnFrames ? Str()
                         : layout +
                               L"<viewHost guid='views' category='view+document' tabString='1' "
                               L"dock='fill'/>" +
                               layoutEnd) +
           L"</container></frame>";
}

// The parameter is the name of the callback that triggers the action. Open brings up the window
// under test, UseItems then provokes the callbacks, and `opened` tells both, and the action, which
// window is meant.
class ClosingTest : public FramesTest, public testing::WithParamInterface<const wchar_t*> {
protected:
    // The order matters: the test takes every place from OwnFrame on as needing single-document
    // mode, and Places is the loop's upper bound.
    enum Place {
        Dialog,
        PopupOfDialog,
        Widget,
        Panel,
        FloatingPanel,
        Page,
        Bar,
        Menu,
        SwappedContent,
        OwnFrame,  // this and the next two places need single-document mode
        PanelOfOwnFrame,
        BarOfOwnFrame,
        Places
    };

    // The mode is set through a static function and would otherwise carry over into the tests that
    // follow.
    ~ClosingTest() override { WCmnUI_AppFramework::SetSingleDocumentMode(false); }

    // Creates and shows the main frame from the loaded configuration. The test calls it a second
    // time, after all frames were closed, to check that the program can start again.
    void Start() {
        WMainFrame* const main = uiMgr.CreateMainFrame(
            Application().GetRootNode().GetNode(L"/uiConfig/frame"), root, nullptr, false);
        ASSERT_TRUE(main && main->Show());
        main->GetVisual()->GetWindow()->SetWindowPos(nullptr, 100, 100, 1000, 700,
                                                     SWP_NOZORDER | SWP_SHOWWINDOW);
        Run();
    }
    // The id of a page is the one ShowView returns, not the template name, so it has to be stored
    // for FindOpened.
    void ShowPage(const wchar_t* page) {
        opened = uiMgr.ShowView(page, document, L"", 0, nullptr, WFrameWindow::NoHolder());
    }
    // Sets `opened` before showing anything, because a callback may come while the window is still
    // being opened and the action looks the window up by this id. Bars need no call here, as they
    // belong to the frame layout that is already shown.
    void Open(Place place) {
        opened = place == SwappedContent                                        ? L"swapped"
                 : place == Dialog || place == PopupOfDialog || place == Widget ? L"dialog"
                 : place == Bar || place == Menu || place == BarOfOwnFrame      ? L"bar"
                                                                                : L"panel";
        switch (place) {
            case Page:
            case OwnFrame:
                ShowPage(L"page");
                break;
            case Panel:
            case FloatingPanel:
            case PanelOfOwnFrame:
                uiMgr.ShowDocker(L"panel", document, place == FloatingPanel, nullptr);
                break;
            case Dialog:
            case PopupOfDialog:
            case SwappedContent:
                uiMgr.ShowDialog(WCmnUI_Guid(opened), document);
                break;
            case Widget:
                uiMgr.ShowPopupWidget(L"dialog", uiMgr.GetMainFrame()->GetVisual()->GetWindow(),
                                      CRect(200, 200, 260, 220), false, false, false, document);
                break;
            default:
                break;
        }
        Run();
        // A popup or menu needs a second step: a click on an item in the window opened first.
        // `opened` may change only after that click, since Find searches the window it names.
        if (place != PopupOfDialog && place != Menu) return;
        Click(Find(place == Menu ? L"menu" : L"opener"));
        opened = place == Menu ? Str() : L"popup";
        Run();
    }
    // Returns the window that was opened last. `opened` is empty for a menu, whose id is new each time it
    // opens.
    IElement* FindOpened() {
        if (!opened.IsEmpty()) return uiMgr.FindFrame(opened, document);
        for (WFrameWindow* const frame : uiMgr.GetOpenFrames())
            if (frame->IsFlyout()) return frame;
        return nullptr;
    }
    // Returns the centre of the item in screen terms used by Click, or (0, 0) if the window or the
    // item is not there. The window is looked up anew each time because any earlier step may have
    // closed it.
    CPoint Find(const wchar_t* item) {
        CRect rect;
        IElement* const element = FindOpened();
        IVisual* const visual = element ? element->GetVisual() : nullptr;
        if (visual) FindIn(visual->GetNativeHandle().GetWindow(), item, rect);
        return rect.CenterPoint();
    }
    // Gives a point 9 pixels in from the bottom right corner, where the test expects no item: a
    // window ending at (600, 400) gives (591, 391). If the window is gone, the result is (-9, -9).
    CPoint GetBackgroundPoint() {
        CRect rect;
        IElement* const element = FindOpened();
        if (IVisual* const visual = element ? element->GetVisual() : nullptr)
            GetWindowRect(visual->GetNativeHandle().GetWindow(), &rect);
        return rect.BottomRight() - CSize(9, 9);
    }
    // Uses the items in the window as a user does.
    void UseItems() {
        // Returns true only if the item was there both before and after the click, so that text is
        // not typed once the window has closed.
        const auto click = [&](const wchar_t* item) {
            const CPoint place = Find(item);
            if (place == CPoint()) return false;
            Click(place);
            return Find(item) != CPoint();  // false: the click has closed the window or removed the item
        };
        if (click(L"field")) Type(L"ab");
        click(L"press");
        if (click(L"menu")) Key(VK_ESCAPE);
        // Until here the wanted name matches no callback, so the calls of the "Rows" getter made
        // while the window opens do not use up the action. From now on the next call counts, which
        // is meant to be the one for the opening list.
        if (ClosingTestDS::wanted == L"RowsOfOpeningList") ClosingTestDS::wanted = L"Rows";
        click(L"rows");
        // These keys are sent even if the click failed or closed the window: the program must also
        // cope with input arriving after the close.
        Key(VK_DOWN);
        Key(VK_RETURN);
        Key(VK_TAB);
        // The action may have destroyed the document and set the pointer to null.
        if (document)
            if (auto* const source = document->GetDataSource(L"ClosingTestDS")) source->UpdateListeners(L"*");
        Run();
        if (click(L"field")) Type(L"cd");
        // Held back in the same way: the earlier clicks already take the focus from the field, and
        // the action must wait for the focus change made by FocusItem below.
        if (ClosingTestDS::wanted == L"onLostFocusByProgram") ClosingTestDS::wanted = L"onLostFocus";
        uiMgr.FocusItem(L"choice", L"other");  // as the program does: no message is being handled
        ClosingTestDS::OnCallback(L"opened");
        Run();
        // Once the content was swapped, a window that is still open must show "tool", the only
        // item of container "two".
        EXPECT_TRUE(!isSwapped || !FindOpened() || Find(L"tool") != CPoint());
        Click(GetBackgroundPoint());
        // Some callbacks need an extra trigger. Only these parameters get it, so the other runs
        // are not disturbed by a question or an Escape.
        if (ClosingTestDS::wanted == L"onEnable") ShowQuestion();
        if (ClosingTestDS::wanted == L"onCancel") Key(VK_ESCAPE);
        click(okItem);
        // Closes whatever the steps above have left open, so that the hide and close events come
        // even if the click on the OK button closed nothing.
        if (opened == L"bar") uiMgr.HideOrDestroyFrame(opened, document);
        uiMgr.CloseDialog(WCmnUI_Guid(opened), IUserInterfaceMgr::CloseAtOnce, document);
        Run();
    }
    // Shows a dialog that is not modeless and closes it again. The closing step is queued first so
    // that it can run while the dialog is open; it handles idle work and waiting messages before
    // closing. The dialog uses `root` because the document may already be destroyed.
    void ShowQuestion() {
        display.QueueStep([&] {
            uiMgr.OnIdleUpdate();
            display.Run();
            uiMgr.CloseDialog(L"question", IUserInterfaceMgr::CloseAtOnce, root);
        });
        uiMgr.ShowDialog(L"question", root);
    }

    EventListener listener;
    IDataContext* const root = manager.GetDataContext();
    // Created anew for each combination, and null once the action has destroyed it.
    IDataContext* document = nullptr;
    Str opened;
    bool isSwapped = false;  // whether the placeholder shows the container "two"
};

}  // namespace

// Tries each place with each way of closing. A pass starts the program, arms the action, opens and
// uses the window, checks what is left and cleans up. The test mainly checks that nothing crashes;
// the expectations cover the state afterwards.
TEST_P(ClosingTest, ACallbackMayCloseAnything) {
    // The order is used in comparisons: `way <= Destroy` means the first two, and `way < Source`
    // leaves out those that destroy or add a document.
    enum Way {
        HideOrDestroy,
        Destroy,
        CloseDialog,
        Request,
        Message,
        Window,
        Popups,
        Everything,
        Question,
        Source,
        WindowAndSource,
        OtherContent,
        OtherDocument,
        Ways
    };
    root->AddDataSource(ClosingTestDS::CreateDataSourceInstance(root->GetDataSourceProvider()));
    int actions = 0;
    for (int place = 0; place < Places; ++place)
        for (int way = 0; way < Ways; ++way) {
            SCOPED_TRACE(testing::Message() << "place " << place << ", way " << way);
            const bool hasOwnFrames = place >= OwnFrame;
            // OtherContent makes sense only where the placeholder is shown. Places with their own
            // frames run only Destroy, Message, Everything, Source, WindowAndSource and
            // OtherDocument. So Panel with CloseDialog runs, while OwnFrame with CloseDialog is
            // skipped.
            const bool isTestedElsewhere =
                way == OtherContent
                    ? place != SwappedContent
                    : hasOwnFrames && way != Destroy && way != Message && way != Everything && way < Source;
            // If `way` is `Window`, the callback destroys the window at once, by DestroyWindow. This is only
            // tested in the getter of "Text".
            if (isTestedElsewhere || (way == Window && GetParam() != Str(L"Text"))) continue;
            // The mode must be set before Start creates the main frame, and must match the layout
            // that MakeDocument builds.
            WCmnUI_AppFramework::SetSingleDocumentMode(hasOwnFrames);
            Load(MakeDocument(hasOwnFrames));
            ClosingTestDS::kept = Str();
            document = root->CreateChildDataContext(L"Document", L"closingTest,view,sdiView");
            Start();
            // Opens a second window that the action does not aim at. In the normal mode text is
            // also typed there, and the check after UseItems expects that it was not lost.
            if (hasOwnFrames) {
                ShowPage(L"plain");
            } else {
                uiMgr.ShowDocker(L"other", document, false, nullptr);
                Run();
                opened = L"other";
                Click(Find(L"kept"));
                Type(L"kept");
            }
            bool hasActed = isSwapped = false;
            Str closed;
            // Armed only after the start, so that callbacks of the windows opened so far do not
            // use up the action.
            ClosingTestDS::wanted = GetParam();
            // Captures locals of this pass by reference, so `act` must be cleared before the pass
            // ends, even if the action never ran.
            ClosingTestDS::act = [&] {
                hasActed = true;
                ++actions;
                IElement* const element = FindOpened();
                // The id is saved before closing, since the element may be gone afterwards and the
                // check below still needs it.
                if (element) closed = element->GetId();
                switch (way) {
                    case HideOrDestroy:
                        return uiMgr.HideOrDestroyFrame(closed, document);
                    case Destroy:
                        return uiMgr.DestroyFrame(closed, document);
                    case CloseDialog:
                        return uiMgr.CloseDialog(WCmnUI_Guid(closed), IUserInterfaceMgr::CloseAtOnce,
                                                 document);
                    case Request:
                        return element ? element->RequestClose() : void();
                    case Message: {
                        const HWND window = uiMgr.GetFrameHandle(closed, document).GetWindow();
                        // SendMessageW returns only after the message was handled, so the window
                        // closes while the callback is still running. With own frames the message
                        // goes to the top-level window that contains the place.
                        SendMessageW(hasOwnFrames ? GetAncestor(window, GA_ROOT) : window, WM_CLOSE, 0, 0);
                        return;
                    }
                    case Window:
                        return void(DestroyWindow(uiMgr.GetFrameHandle(closed, document).GetWindow()));
                    case Popups:
                        return uiMgr.CloseAllPopups();
                    case Everything:
                        return uiMgr.CloseAllFrames();
                    case Question:
                        return ShowQuestion();
                    case OtherContent:
                        // Takes the document's own instance, not the one added to `root`, because
                        // the placeholder is bound within the document. The question then handles
                        // messages, so the content can be rebuilt before the callback returns.
                        if (auto* const source =
                                DataSource<ClosingTestDS>::GetDataSource(document->GetDataSourceProvider()))
                            isSwapped = place == SwappedContent, source->Swap();
                        return ShowQuestion();
                    case OtherDocument:
                        uiMgr.ShowView(L"plain", root->CreateChildDataContext(L"Next", L"view,sdiView"), L"",
                                       0, nullptr, WFrameWindow::NoHolder());
                        return;
                    // Closes the window first and then falls through to destroy the document as
                    // Source does.
                    case WindowAndSource:
                        uiMgr.DestroyFrame(closed, document);
                        [[fallthrough]];
                    default:
                        // The exchange sets `document` to null before Destroy runs, so code
                        // reached during the destruction, and UseItems later, see no stale
                        // pointer.
                        return IDataContext::Destroy(std::exchange(document, nullptr));
                }
            };
            Open(static_cast<Place>(place));
            UseItems();
            Run();
            EXPECT_TRUE(hasOwnFrames || ClosingTestDS::kept.BeginsWith(L"kept"));
            // CloseAllFrames takes the main frame with it. After any other action the main frame
            // must still exist and be visible.
            if (way == Everything && hasActed) {
                EXPECT_FALSE(uiMgr.GetMainFrame());
                EXPECT_TRUE(uiMgr.GetOpenFrames().empty());
            } else {
                EXPECT_TRUE(uiMgr.GetMainFrame() && IsWindowVisible(uiMgr.GetMainFrameHandle().GetWindow()));
            }
            EXPECT_FALSE(way <= Destroy && hasActed && uiMgr.IsFrameOpen(closed, document));
            ClosingTestDS::act = nullptr;
            // Starts again from the same configuration. The panel "other" was open when everything
            // closed, so it must come back; with own frames it was never shown.
            if (way == Everything && hasActed && !hasOwnFrames) {
                Start();
                EXPECT_TRUE(uiMgr.IsFrameOpen(L"other", root)) << "at the next start";
            }
            // Frames are closed before the contexts they use are destroyed. The context "Next"
            // exists only if OtherDocument ran.
            uiMgr.CloseAllFrames();
            if (document) IDataContext::Destroy(std::exchange(document, nullptr));
            if (IDataContext* const next = root->FindChildByName(L"Next")) IDataContext::Destroy(next);
            if (!hasActed) break;  // the callback was not called, so other values of `way` would test nothing
        }
    // Fails if the callback came in no place at all; otherwise a misspelt or no longer raised
    // event would pass unnoticed.
    EXPECT_GT(actions, 0);
}

// Uses the callback name as the test name, so entries must be unique and consist of letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(Callbacks, ClosingTest, testing::ValuesIn(callbacks),
                         [](const auto& info) { return TmsPlatform::ToUtf8(info.param); });
// These two names are not callbacks; UseItems replaces them with real ones at the right moment. A
// new variant needs such a replacement there, or its action never runs.
INSTANTIATE_TEST_SUITE_P(Variants, ClosingTest,
                         testing::Values(L"RowsOfOpeningList", L"onLostFocusByProgram"));
