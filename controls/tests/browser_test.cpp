// The element "browser": links, keys, shortcuts, and what the scripts of a page can do.

#include "controls/Browser.h"

#include <filesystem>
#include <fstream>

#include "binding/IDataContext.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "core/AppEventBroadcaster.h"
#include "core/HostDependencies.h"
#include "core/RegistryIoPolicy.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/drawing/gdi.h"
#include "platform/glazier/theme.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/text.h"
#include "platform/mfc/file-dialog.h"
#include "platform/ole/counted.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "tests/support/click-events.h"
#include "tests/support/folder.h"

namespace {

// The data source to which the browser and the button are bound. A test changes a field and then
// tells the listeners itself, as writing a property does not notify anyone. The methods add words
// to `log`, which shows what has reached the program and in which order.
class PageTestDS : public DataSource<PageTestDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap() {
        Publish<Str, &PageTestDS::href>(L"Href");
        Publish<Str, &PageTestDS::source>(L"Source");
        Publish<int, &PageTestDS::refresh>(L"Refresh");
        Publish<int, &PageTestDS::back>(L"Back");
        Publish<int, &PageTestDS::canGoBack>(L"CanGoBack");
        Publish<int, &PageTestDS::wantReturn>(L"WantReturn");
        Publish<int, &PageTestDS::wantClicks>(L"WantClicks");
        Publish<int, &PageTestDS::preventHotkeys>(L"PreventHotkeys");
        RegisterMethod<&PageTestDS::OnLink>(L"OnLink");
        RegisterMethod<&PageTestDS::OnClick>(L"OnClick");
        RegisterMethod<&PageTestDS::OnButton>(L"OnButton");
        RegisterMethod<&PageTestDS::OnText>(L"OnText");
    }
    // Logs just the part after the last slash, because the folder differs from run to run: an
    // address that ends in "/two.htm" gives "link two.htm ".
    void OnLink(Str address, bool& cancel) {
        log += L"link " + address.Mid(address.ReverseFind(L'/') + 1).ToStdString() + L" ";
        // The answer is written before the handler runs, since the handler may close the dialog
        // and destroy the browser that asks.
        cancel = refuses;
        // Taking the handler out first makes it run once, and it is not replaced while it is being
        // executed.
        if (onLink) std::exchange(onLink, nullptr)();
    }
    void OnClick(IHTMLEventObj*) {
        log += L"click ";
        if (onClick) std::exchange(onClick, nullptr)();
    }
    void OnButton() { log += L"button "; }
    void OnText(const Str& text) { log += text.ToStdString() + L" "; }

    Str href, source;
    // By default clicks are reported and the shortcuts of the program do not work within the page.
    // Tests that need something else change the field and announce it.
    int refresh = 0, back = 0, canGoBack = 0, wantReturn = 0, wantClicks = 1, preventHotkeys = 1;
    bool refuses = false;
    std::function<void()> onLink, onClick;
    std::wstring log;

private:
    template <class T, T PageTestDS::*field>
    T Get() {
        return this->*field;
    }
    template <class T, T PageTestDS::*field>
    void Set(const T& written) {
        this->*field = written;
    }
    // The pointer to the field is a template argument, so each field gets accessors of its own and
    // Set needs no name or index.
    template <class T, T PageTestDS::*field>
    void Publish(const wchar_t* name) {
        RegisterReadWriteProperty<&PageTestDS::Get<T, field>, &PageTestDS::Set<T, field>>(name);
    }
};
const DataSourceFactory<PageTestDS> pageTestFactory(L"frame");

// A browser writes at once, whatever the update type: no user has to leave it first.
#define PAGE(path) "='*Bind(DataSource=PageTestDS;Path=" path ";BindType=TwoWay;UpdateType=OnCommit)' "
// For events, which are bound to methods, so nothing is written back. The parts are narrow
// literals, but they become wide when joined to the L"..." before them.
#define TELL(path) "='*Bind(DataSource=PageTestDS;Path=" path ";UpdateType=Immediate)' "

class BrowserTest : public FramesTest {
protected:
    BrowserTest() {
        Write("one.htm", "<body><a href='two.htm'>Second page, a long link that is easy to hit</a></body>");
        Write("two.htm",
              "<body><a href='external:https%3A%2F%2Flocalhost%2Fhelp'>Outside is a long link</a></body>");
        // The same kind of link with another prefix and a file as its target. It must not be
        // opened.
        Write("file.htm",
              "<body><a href='unsafe:external:file%3A%2F%2F%2Fetc'>A file is no web address</a></body>");
        // The button is the default button of the dialog and also the target of Ctrl+S. So "button
        // " in the log shows that Return, Ctrl+S or Space was handled by the dialog and not by the
        // page. Apart from the page, it is the only other stop for Tab.
        Load(L"<items><itemData guid='page' type='browser' href" PAGE("Href") "source" PAGE("Source")
             "refresh" PAGE("Refresh") "navigateBack" PAGE("Back") "canNavigateBack" PAGE("CanGoBack")
             "wantReturn" PAGE("WantReturn") "preventHotkeys" PAGE("PreventHotkeys") "wantEventHandler" PAGE("WantClicks") "IEEmulateMode='11000' "
             "onNavigate" TELL("OnLink") "onClick" TELL("OnClick") "/>"
             "<itemData guid='ok' type='button' appearance='dialog' userCaption='OK' onInvoke" TELL("OnButton") "/></items>"
             "<shortcutKeyTables><table tableID='main'><keySequence itemRef='ok'><key ctrl='true'>s</key></keySequence>"
             "</table></shortcutKeyTables>"
             "<dialogs><dialog guid='dialog' modeless='true' defaultPushButton='ok' shortCutsTable='main'><container>"
             "<container dock='top' minItemWidth='400' minItemHeight='200'><item guidRef='page' dock='fill'/></container>"
             "<item guidRef='ok' dock='top'/></container></dialog></dialogs>");
        uiMgr.ShowDialog(L"dialog", manager.GetDataContext());
        Run();
    }

    // The stream is a temporary object, so the file is written and closed before the next
    // statement lets the browser read it.
    void Write(const char* name, const char* text) { std::ofstream(folder.Path(name)) << text; }
    // The fields are assigned directly, so without this call the browser would not notice a new
    // value. Run then lets it act on the value.
    void Change(const wchar_t* property) {
        source.UpdateListeners(property);
        Run();
    }
    void Open(const char* name) {
        source.href = Str(L"file://") + folder.Wide(name).c_str();
        Change(L"Href");
    }
    // Looked up anew for each use, because the dialog may have been closed or shown again. The
    // result is null when the browser is gone.
    WBrowser* Browser() const {
        return dynamic_cast<WBrowser*>(Framework::Internal::WUIDriver().GetItemInstance(L"dialog", L"page"));
    }
    // A point in the first line of text, where the test pages have their link. Far below it the
    // pages are empty.
    CPoint Link() const {
        CRect rect;
        Browser()->GetWindowRect(&rect);
        return rect.TopLeft() + CSize(40, 18);
    }
    // The browser writes the address of the current page back to Href, so this also follows links
    // and the way back.
    std::string Shown() const { return std::filesystem::path(source.href.ToStdString()).filename().string(); }
    std::wstring TakeLog() { return std::exchange(source.log, {}); }
    // Checks that Tab moves the focus from the page to the button and back. The page must have no fields.
    void TabInAndOut() {
        // A hundred pixels below the link there is only background, so the click gives the page
        // the focus without leaving it.
        Click(Link() + CSize(0, 100));
        const HWND page = ::GetFocus();
        // Drops the "click " that this click has just logged.
        TakeLog();
        for (int round = 0; round < 2; ++round) {
            display.Key(VK_TAB);
            Run();
            // Space presses the button if it has the focus, which proves where Tab has gone. The
            // second round shows that the page can be left again after the focus has returned.
            display.Key(VK_SPACE);
            Run();
            EXPECT_EQ(TakeLog(), L"button ");
            display.Key(VK_TAB);
            Run();
            EXPECT_EQ(::GetFocus(), page);
        }
    }

    // Members are initialized before the body of the constructor, which already writes pages into
    // the folder.
    const TestFolder folder;
    PageTestDS& source =
        dynamic_cast<PageTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"PageTestDS"));
};

}  // namespace

TEST_F(BrowserTest, LinksAreFollowedUnlessTheSourceRefuses) {
    Open("one.htm");
    // Opening a page through Href is not a link, so the source is not asked.
    EXPECT_EQ(TakeLog(), L"");
    EXPECT_EQ(source.canGoBack, 0);
    source.refuses = true;
    Click(Link());
    EXPECT_EQ(Shown(), "one.htm");
    source.refuses = false;
    // Without the pause, the next click at the same place could count as a double click.
    display.AdvanceTime(1000);
    Click(Link());
    EXPECT_EQ(Shown(), "two.htm");
    // The refused attempt is logged too: a click is reported first, and then the source is asked
    // about the link.
    EXPECT_EQ(TakeLog(), L"click link two.htm click link two.htm ");
    EXPECT_EQ(source.canGoBack, 1);

    // Back and Refresh work as commands. The source sets a value, and the browser carries the
    // command out and sets it to 0 again.
    source.back = 1;
    Change(L"Back");
    EXPECT_EQ(Shown(), "one.htm");
    EXPECT_EQ(source.back, 0);
    // The file changes while the page is shown, so the new text can only come from a real reload.
    Write("one.htm", "<body>Changed</body>");
    source.refresh = 2;
    Change(L"Refresh");
    EXPECT_EQ(source.refresh, 0);
    uiMgr.CloseAllFrames();
    // Source holds the document as the browser writes it, not the bytes of the file: the file
    // contains neither a document type nor an html element.
    EXPECT_TRUE(source.source.BeginsWith(L"<!DOCTYPE HTML PUBLIC"));
    EXPECT_GE(source.source.Find(L"\n<html><body>Changed</body></html>"), 0)
        << TmsPlatform::ToUtf8(source.source.AsView());
}

TEST_F(BrowserTest, TabMovesIntoThePageAndOut) {
    Open("one.htm");
    TabInAndOut();
}

// The browser is destroyed while it is still calling its own handler, once from the question about
// the link and once from the click. It must not touch itself after such a call.
TEST_F(BrowserTest, ALinkMayCloseTheDialog) {
    for (auto* const handler : {&source.onLink, &source.onClick}) {
        // The round before has closed the dialog, so each round shows it again.
        uiMgr.ShowDialog(L"dialog", manager.GetDataContext());
        Run();
        Open("one.htm");
        *handler = [&] { uiMgr.CloseAllFrames(); };
        display.AdvanceTime(1000);
        Click(Link());
        EXPECT_FALSE(Browser());
    }
}

TEST_F(BrowserTest, OnlyWebAddressesOpenOutside) {
    // The calls are collected here, so the test can see what would be opened outside.
    std::vector<TmsKernel::ShellCall> calls;
    TmsKernel::RecordShellCalls(&calls);
    for (const char* page : {"file.htm", "two.htm"}) {
        Open(page);
        display.AdvanceTime(1000);
        Click(Link());
        // A link to the outside leaves the page where it is, whether its target was opened or
        // refused.
        EXPECT_EQ(Shown(), page);
    }
    // The recorder points to a local vector and must be removed before the vector ends.
    TmsKernel::RecordShellCalls(nullptr);
    ASSERT_EQ(calls.size(), 1u);
    // The one call comes from two.htm and has the decoded address. The link of file.htm has left
    // no call.
    EXPECT_EQ(calls[0].target, L"https://localhost/help");
}

// Goes through the four combinations, because the two settings must not influence each other: the
// result depends on WantReturn alone, whatever PreventHotkeys says.
TEST_F(BrowserTest, ReturnReachesThePageOnlyWithWantReturn) {
    Open("one.htm");
    for (const int prevents : {1, 0})
        for (const int wants : {0, 1}) {
            source.preventHotkeys = prevents;
            source.wantReturn = wants;
            // Both fields have changed, so both need an announcement. Change makes the second one
            // and then lets the browser work.
            source.UpdateListeners(L"PreventHotkeys");
            Change(L"WantReturn");
            Browser()->SetFocus();
            display.Key(VK_RETURN);
            Run();
            EXPECT_EQ(TakeLog(), wants ? L"" : L"button ") << prevents;
        }
}

TEST_F(BrowserTest, ShortcutsWorkInAPageUnlessPrevented) {
    // The shortcut manager has to be available and loaded before the first key, or Ctrl+S would
    // have no effect in either case and the check would prove nothing.
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
    Open("one.htm");
    Browser()->SetFocus();
    for (const int prevents : {0, 1}) {
        source.preventHotkeys = prevents;
        Change(L"PreventHotkeys");
        display.Key('S', {VK_CONTROL});
        Run();
        EXPECT_EQ(TakeLog(), prevents ? L"" : L"button ");
    }
}

TEST_F(BrowserTest, DestroyingTheBrowserDisconnectsItFromClicks) {
    Open("one.htm");
    // This reference keeps the document alive after the browser has gone, so its connections can
    // still be examined.
    const auto document = TmsUtils::comlike_ptr<IDispatch>::Attach(Browser()->GetHtmlDocument());
    // The handler is no longer wanted when the browser is destroyed. The connection made while it
    // was wanted must still be removed.
    source.wantClicks = 0;
    Change(L"WantClicks");
    uiMgr.CloseAllFrames();
    Run();
    const auto clicks = ClickEventsOf(document);
    ASSERT_TRUE(clicks);
    DWORD next = 0;
    clicks->Advise(document, &next);
    // Connections are numbered consecutively, so the browser had number `next - 1`. Unadvise fails if the
    // browser has disconnected.
    EXPECT_EQ(clicks->Unadvise(next - 1), E_FAIL);
    // Removes the connection that this test has made itself.
    clicks->Unadvise(next);
}

TEST_F(BrowserTest, ANavigationRestoresTheUsersSettings) {
    // The path ends with a backslash and the name is empty, so this is the default value of the
    // key: the sound that Explorer plays when a navigation starts.
    TmsPref::RegistryIoPolicy sound(
        L"HKEY_CURRENT_USER\\AppEvents\\Schemes\\Apps\\Explorer\\Navigating\\.Current\\");
    sound.Write(L"", L"click.wav");
    Open("two.htm");
    Str kept;
    sound.Read(L"", kept);
    // Whatever the browser does with the sound while it opens a page, the user's own choice must
    // be there afterwards.
    EXPECT_EQ(kept, L"click.wav");
    sound.Write(L"", L"");
}

// The user's document may come from someone else, as part of a workspace, so its pages are not trusted.
TEST_F(BrowserTest, PagesOfTheUsersDocumentCannotUseTheProgram) {
    // The item "gift" exists only in the user's document, whereas "page" is an item of the program
    // that this document tries to redefine. The two with print='1' try to print as soon as they
    // are shown.
    User().LoadFromString(
        L"<uiConfig><items><itemData guid='gift' type='browser' href" PAGE("Href") "source" PAGE("Source") "/>"
        L"<itemData guid='page' type='browser' href='https://localhost/'/>"
        L"<itemData guid='loud' type='browser' href='about:blank' print='1'/>"
        L"<itemData guid='loudEx' type='browserEx' href='about:blank' print='1'/></items>"
        L"<dialogs><dialog guid='given' modeless='true'><container><item guidRef='gift'/><item guidRef='page'/>"
        L"<item guidRef='loud'/><item guidRef='loudEx'/></container></dialog></dialogs></uiConfig>");
    // A trap for print dialogs: a file dialog opened by a page would use up this answer. The test
    // then opens one itself, and IDOK shows that the answer was still waiting.
    CFileDialog::QueueAnswer(L"unused");
    uiMgr.ShowDialog(L"given", manager.GetDataContext());
    Run();
    EXPECT_EQ(CFileDialog(FALSE).DoModal(), IDOK) << "a page has opened a print dialog";
    const auto find = [](const wchar_t* guid) {
        return dynamic_cast<WBrowser*>(Framework::Internal::WUIDriver().GetItemInstance(L"given", guid));
    };
    WBrowser *const gift = find(L"gift"), *const own = find(L"page");
    ASSERT_TRUE(gift && own);
    // Returns the markup of the body, or an empty text if there is no page or body. The body is
    // released here, and the string is freed only after its text has been copied.
    const auto read = [](const WBrowser& browser) {
        const auto page = TmsUtils::comlike_ptr<IDispatch>::Attach(browser.GetHtmlDocument());
        IHTMLElement* body = nullptr;
        BSTR text = nullptr;
        if (page) static_cast<IHTMLDocument2*>(page.get())->get_body(&body);
        if (body) body->get_outerHTML(&text), body->Release();
        const Str html = text;
        SysFreeString(text);
        return html;
    };
    // Both browsers are told about the new address. The page item still follows Href, so the
    // address in the user's document has not replaced the binding of the program.
    Open("one.htm");
    EXPECT_FALSE(read(*gift).Contains(L"Second page")) << "a page of the user's document must not read files";
    IDispatch* external = nullptr;
    EXPECT_EQ(gift->OnGetExternal(&external), E_FAIL);

    EXPECT_TRUE(read(*own).Contains(L"Second page"))
        << "an item of the program keeps its rights, even if the user's document changes it";
    EXPECT_EQ(own->OnGetExternal(&external), S_OK);
    // A successful call hands over a reference, which the caller has to release.
    external->Release();
    // Source is bound in both directions, and a browser may write the text of its page there when
    // it closes. The one from the user's document must not overwrite the value.
    source.source = L"kept";
    gift->DestroyWindow();
    EXPECT_EQ(source.source, L"kept");
}

TEST_F(BrowserTest, ScriptsReachDataSourcesThroughTheObjectOfTheHost) {
    // The dependency is shared by the whole process, so the former one is kept and put back at the
    // end. The lambdas refer to local variables and must not remain installed.
    const TmsFrmWk::FrameworkObjectModelDependency former = TmsFrmWk::ObjectModelDependency();
    Framework::Internal::IBrowser* bridge = nullptr;
    int ended = 0;
    // The replacement creates no external object. It only remembers the browser that is offered to
    // the host, so that the test can call it as the host would.
    TmsFrmWk::InjectDependency(TmsFrmWk::FrameworkObjectModelDependency{
        .onBrowserDestroyed = [&](IDispatch*) { ++ended; },
        .makeExternalObject = [&](Framework::Internal::IBrowser* browser,
                                  IDispatch*&) { bridge = browser; }});
    Open("one.htm");
    std::wstring ran;
    TmsBrowser::SetScriptHook([&](const std::wstring& code, const std::wstring&, IDispatch*) { ran = code; });
    Browser()->ExecScript(L"go()", L"JavaScript");
    // The hook writes to a local variable, so it is removed as soon as the script has been
    // recorded.
    TmsBrowser::SetScriptHook(nullptr);
    EXPECT_EQ(ran, L"go()");
    ASSERT_TRUE(bridge);
    EXPECT_EQ(bridge->GetDataBind(L"Nobody", L"Href"), nullptr);
    auto* const bind = bridge->GetDataBind(L"PageTestDS", L"Refresh");
    ASSERT_TRUE(bind);
    // A second request for the same property gives the same object and not another one.
    EXPECT_EQ(bridge->GetDataBind(L"PageTestDS", L"Refresh"), bind);

    // At shutdown the browser gives up its control before the dialog closes. The later close must
    // not report the end a second time, so the count stays at 1.
    IAppEventBroadcaster::GetInstance().NotifyListeners(L"AppShuttingDown");
    EXPECT_EQ(Browser()->GetBrowser(), nullptr);
    uiMgr.CloseAllFrames();
    Run();
    EXPECT_EQ(ended, 1);
    TmsFrmWk::InjectDependency(former);
}

namespace {

// Uses the properties and methods of an object by name, as a script does.
struct ScriptUse {
    explicit ScriptUse(IDispatch* object) : object(object) {}
    ~ScriptUse() { VariantClear(&result); }

    HRESULT operator()(const wchar_t* name, WORD flags, std::vector<VARIANT> arguments = {}) {
        // Frees the result of the call before. A caller who wants to keep an object from it needs
        // a reference of his own.
        VariantClear(&result);
        DISPID id = 0;
        const HRESULT found = object->GetIDsOfNames(&name, 1, &id);
        // IDispatch expects the arguments in reverse order: (name, function) is passed as
        // function, name.
        std::ranges::reverse(arguments);
        DISPPARAMS parameters{.rgvarg = arguments.data(), .cArgs = static_cast<UINT>(arguments.size())};
        // If the name is unknown, its error is returned and nothing is called.
        const HRESULT outcome = FAILED(found) ? found : object->Invoke(id, flags, &parameters, &result);
        // The arguments belong to this call, whether it succeeds or not. Clearing them frees the
        // strings and releases the objects made by Of.
        for (VARIANT& argument : arguments) VariantClear(&argument);
        return outcome;
    }
    static VARIANT Of(const wchar_t* text) {
        VARIANT value;
        value.vt = VT_BSTR;
        value.bstrVal = SysAllocString(text);
        return value;
    }
    static VARIANT Of(IDispatch* function) {
        VARIANT value;
        value.vt = VT_DISPATCH;
        value.pdispVal = function;
        // Balances the release when the argument is cleared, so the caller keeps his own
        // reference.
        function->AddRef();
        return value;
    }

    const TmsUtils::comlike_ptr<IDispatch> object;
    VARIANT result;
};

// Stands for a script function that listens to changes of a property.
class PageFunction : public TmsOle::Counted<IDispatch> {
public:
    // The listener is called directly, without a name, so none has to be known.
    HRESULT GetIDsOfNames(const wchar_t* const*, UINT, DISPID*) override { return DISP_E_UNKNOWNNAME; }
    HRESULT Invoke(DISPID, WORD, DISPPARAMS* parameters, VARIANT*) override {
        // The new value is the first argument. Recording it before the answer means that even a
        // call that fails leaves a trace.
        told.push_back(parameters->rgvarg->intVal);
        return answer;
    }
    std::vector<int> told;
    HRESULT answer = S_OK;
};

}  // namespace

TEST_F(BrowserTest, PagesUseDataSources) {
    IDispatch* given = nullptr;
    ASSERT_EQ(Browser()->OnGetExternal(&given), S_OK);
    ScriptUse external(TmsUtils::comlike_ptr<IDispatch>::Attach(given));
    // Names must match in case, both for data sources and for their properties.
    EXPECT_EQ(external(L"pageTestDS", DISPATCH_PROPERTYGET), DISP_E_UNKNOWNNAME);
    ASSERT_EQ(external(L"PageTestDS", DISPATCH_PROPERTYGET), S_OK);
    ScriptUse page(external.result.pdispVal);

    // Scripts may pass text for a number: "12" is converted to 12. The word "twelve" cannot be
    // converted, so the call fails and the value stays 12.
    EXPECT_EQ(page(L"WantReturn", DISPATCH_PROPERTYPUT, {ScriptUse::Of(L"12")}), S_OK);
    EXPECT_EQ(page(L"WantReturn", DISPATCH_PROPERTYGET), S_OK);
    EXPECT_EQ(page.result.intVal, 12);
    EXPECT_EQ(page(L"WantReturn", DISPATCH_PROPERTYPUT, {ScriptUse::Of(L"twelve")}), DISP_E_TYPEMISMATCH);
    EXPECT_EQ(source.wantReturn, 12);
    EXPECT_EQ(page(L"wantreturn", DISPATCH_PROPERTYGET), DISP_E_UNKNOWNNAME);

    // A method cannot be read like a property; it has to be called.
    EXPECT_EQ(page(L"OnButton", DISPATCH_PROPERTYGET), DISP_E_MEMBERNOTFOUND);
    EXPECT_EQ(page(L"OnButton", DISPATCH_METHOD), S_OK);
    EXPECT_EQ(page(L"OnText", DISPATCH_METHOD, {ScriptUse::Of(L"a.txt")}), S_OK);
    EXPECT_EQ(page(L"OnText", DISPATCH_METHOD), DISP_E_BADPARAMCOUNT);
    // OnClick expects an event object. The call without one is refused, and the log further down
    // has no "click ", so the method did not run.
    EXPECT_EQ(page(L"OnClick", DISPATCH_METHOD), E_INVALIDARG);
    Run();
    EXPECT_EQ(TakeLog(), L"button a.txt ");

    const auto function = TmsUtils::comlike_ptr<PageFunction>::Attach(new PageFunction);
    const auto listen = [&](const wchar_t* how) {
        return page(how, DISPATCH_METHOD, {ScriptUse::Of(L"WantReturn"), ScriptUse::Of(function.get())});
    };
    const auto changeTo = [&](int value) {
        source.wantReturn = value;
        Change(L"WantReturn");
    };
    // The values told are 3 and 5. The second 3 is no change, 4 comes while nobody listens, and
    // the failure at 5 removes the listener, so 6 no longer reaches it.
    EXPECT_EQ(listen(L"addEventListener"), S_OK);
    changeTo(3);
    changeTo(3);
    EXPECT_EQ(listen(L"removeEventListener"), S_OK);
    changeTo(4);
    EXPECT_EQ(listen(L"addEventListener"), S_OK);
    function->answer = E_FAIL;  // as if its page had been closed
    changeTo(5);
    changeTo(6);
    EXPECT_THAT(function->told, testing::ElementsAre(3, 5));

    uiMgr.CloseAllFrames();
    Run();
    // A script can hold the object longer than the browser lives. The object remains valid but no
    // longer knows any names.
    EXPECT_EQ(page(L"WantReturn", DISPATCH_PROPERTYGET), DISP_E_UNKNOWNNAME);
}

namespace {

// Switches from plain pages to pages whose scripts run, and back again at the end of the test.
struct RunningPages {
    RunningPages() { TmsBrowser::UsePlainPages(false); }
    ~RunningPages() { TmsBrowser::UsePlainPages(true); }
};
// The order of the bases matters: RunningPages is constructed first, before the fixture creates
// its browser, and destroyed last, after the fixture has gone.
class RunningPageTest : RunningPages, public BrowserTest {};

}  // namespace

TEST_F(RunningPageTest, ScriptsReadAndCallDataSources) {
    Write("script.htm", R"(<body><script>
        const page = external.PageTestDS;
        page.WantReturn = page.WantReturn + 5;
        page.addEventListener('WantReturn', value => page.OnText('now ' + value));
        page.OnButton();
        for (const wrong of [() => { page.Missing = 1; }, () => { page.WantReturn = 'many'; }])
            try { wrong(); } catch (error) { page.OnText(error.message); }
        </script></body>)");
    Open("script.htm");
    // The script has read 0 and written 5. It adds its listener only afterwards, so its own change
    // is not in the log.
    EXPECT_EQ(source.wantReturn, 5);
    // Both wrong assignments reach the script as exceptions with a readable message: first the
    // unknown name, then the text that is no number.
    EXPECT_EQ(TakeLog(), L"button There is no Missing WantReturn: this value does not fit ");
    source.wantReturn = 7;
    Change(L"WantReturn");
    EXPECT_EQ(TakeLog(), L"now 7 ");

    // Leaving the page ends its listener, so the change to 8 is told to nobody.
    Open("two.htm");
    source.wantReturn = 8;
    Change(L"WantReturn");
    EXPECT_EQ(TakeLog(), L"");
}

TEST_F(RunningPageTest, ARefreshDoesNotCancelTheNextPage) {
    Open("one.htm");
    source.refresh = 1;
    // There is deliberately no Run here, unlike in Change: the refresh is still pending when the
    // next address arrives, and the new page must win.
    source.UpdateListeners(L"Refresh");
    Open("two.htm");
    EXPECT_EQ(Shown(), "two.htm");
}

TEST_F(RunningPageTest, TabMovesThroughThePage) {
    // Three stops for Tab: a, the field in the frame, and b. Only a and b report input, so a Space
    // typed in the frame leaves the log empty.
    Write("fields.htm",
          "<body style='margin:0'><input id=a><iframe srcdoc='<input>'></iframe><input id=b><script>"
          "const tell = text => external.PageTestDS.OnText(text);"
          "for (const field of [a, b]) field.oninput = () => tell(field.id)</script></body>");
    Open("fields.htm");
    Browser()->SetFocus();
    Run();
    // Moves the focus with Tab and then types a Space, which makes the focused element reveal
    // itself: a field reports its id, the button is pressed.
    const auto press = [&](std::initializer_list<int> modifiers) {
        display.Key(VK_TAB, modifiers);
        Run();
        display.Key(VK_SPACE);
        Run();
        return TakeLog();
    };
    // These presses lead through the three fields, so the fourth one reaches the button.
    press({}), press({}), press({});
    EXPECT_EQ(press({}), L"button ") << "Tab in the last field moves the focus to the button";
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(press({}), L"a ");
        press({});
        EXPECT_EQ(press({}), L"b ");
        EXPECT_EQ(press({}), L"button ");
    }
    // Shift reverses the path: from the button to b, through the frame to a, and from there to the
    // button again.
    EXPECT_EQ(press({VK_SHIFT}), L"b ");
    press({VK_SHIFT});
    EXPECT_EQ(press({VK_SHIFT}), L"a ");
    EXPECT_EQ(press({VK_SHIFT}), L"button ");
}

// Even without a field the page itself is one stop for Tab, not a trap and not skipped.
TEST_F(RunningPageTest, TabMovesIntoAPageWithoutFieldsAndOut) {
    Write("text.htm", "<body>Text</body>");
    Open("text.htm");
    TabInAndOut();
}

TEST_F(RunningPageTest, ThePageKeepsItsEditingKeys) {
    manager.SetAvailableFeatures(CMNUI_SHORTCUT_KEY_MGR);
    dynamic_cast<_ICmnUI_ShortCutKeyMgr&>(*manager.GetInterface<ICmnUI_ShortCutKeyMgr>()).Load();
    // Shortcuts are allowed here, so it is the choice of keys that decides what the page receives.
    source.preventHotkeys = 0;
    Change(L"PreventHotkeys");
    Write("field.htm",
          "<body style='margin:0'><input id=a value=word><script>onkeydown = event => "
          "event.key.length === 1 && external.PageTestDS.OnText(event.key)</script></body>");
    Open("field.htm");
    // The field is at the upper edge of the page, as the body has no margin, so the point is 10
    // pixels below the edge instead of 18.
    Click(Link() - CSize(0, 8));
    TakeLog();
    for (const int key : {'A', 'C', 'X', 'V', 'S'}) {
        display.Key(key, {VK_CONTROL});
        Run();
    }
    // The page sees the four editing keys, while Ctrl+S goes to the button and is not seen as a
    // key by the page. The script ignores names longer than one character, such as that of the
    // Ctrl key itself.
    EXPECT_EQ(TakeLog(), L"a c x v button ");
}

TEST_F(BrowserTest, PagesFollowTheSchemeAndTheDensity) {
    Write("bars.htm",
          "<body><table width=300><tr><td bgcolor='#0000ff' style='background-color:#0000ff'>A blue "
          "row</td></tr></table>"
          "<p><a href='one.htm'>A link in a text that goes on for more than one line, so that it has to be "
          "broken</a></p>"
          "<div style='height:2000px'></div></body>");
    const auto setDpi = [&](int dpi) {
        std::vector<DisplayMonitor> monitors = display.GetMonitors();
        for (DisplayMonitor& monitor : monitors) monitor.dpi = dpi;
        display.SetMonitors(monitors);
        Run();
    };
    // The height of the visible part of the blue row
    const auto blueHeight = [&] {
        // Counts the blue pixels in one column, 250 pixels from the left. That is still within the
        // table, which is 300 wide, and to the right of its short text.
        CRect rect;
        Browser()->GetWindowRect(&rect);
        int count = 0;
        for (int y = rect.top; y < rect.bottom; ++y)
            count += display.GetPixel({rect.left + 250, y}) == SK_ColorBLUE;
        return count;
    };
    Open("bars.htm");
    const int height = blueHeight();
    // Makes sure that the row is visible at all; otherwise the comparisons below could succeed
    // with zeros.
    EXPECT_GT(height, 10);
    for (const int dpi : {96, 192})
        for (const bool isDark : {false, true}) {
            setDpi(dpi);
            Glazier::Schemes().Select(isDark);
            Run();
            // At 192 dpi the row must be twice as high as at 96, within 3 pixels for rounding.
            // Exactly blue pixels are counted, so the dark scheme must leave the colour of the row
            // as it is.
            EXPECT_NEAR(blueHeight(), height * dpi / 96, 3);
            CRect rect;
            Browser()->GetWindowRect(&rect);
            // A point near the lower edge, where the page shows only its background. A green part
            // below 128 counts as dark.
            const SkColor ground = display.GetPixel({rect.left + 40, rect.bottom - 10});
            EXPECT_EQ(SkColorGetG(ground) < 128, isDark);
            // Pictures are saved only if the variable names a folder for them.
            if (const char* const pictures = std::getenv("TMS_PICTURES"))
                display.SavePng(std::string(pictures) + "/browser-control" + std::to_string(dpi) +
                                (isDark ? "-dark" : "") + ".png");
        }
    // The reference height was measured with these settings, so they are restored before the row
    // is compared again.
    Glazier::Schemes().Select(false);
    setDpi(96);

    // Pairs of keys that cancel each other. The first scrolls down, so less of the blue row is
    // visible, and the second must bring back its full height.
    const struct { int key, back; } keys[] = {{VK_NEXT, VK_PRIOR}, {VK_DOWN, VK_UP}, {VK_END, VK_HOME}};
    Browser()->SetFocus();
    for (const auto& [key, back] : keys) {
        display.Key(key);
        Run();
        EXPECT_LT(blueHeight(), height) << key;
        display.Key(back);
        Run();
        EXPECT_EQ(blueHeight(), height) << back;
    }
    // The wheel acts on what is under the pointer, so the pointer has to be over the page first.
    display.MovePointer(Link());
    display.TurnWheel(-1);
    Run();
    EXPECT_LT(blueHeight(), height);

    // A missing file must not leave the former page on the screen, and its address stays in Href.
    Open("missing.htm");
    EXPECT_EQ(blueHeight(), 0);
    EXPECT_EQ(Shown(), "missing.htm");
}
