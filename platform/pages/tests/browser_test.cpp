// The built-in view, which runs no scripts: navigation, styles, links and clicks.
#include "platform/display.h"
#include "platform/kernel/shell.h"
#include "platform/ole/memory.h"
#include "platform/pages.h"
#include "platform/pages/page.h"
#include "platform/utils/services.h"
#include "tests/support/click-events.h"
#include "tests/support/folder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

using Log = std::vector<std::string>;

// Answers the events of the view and records the navigation in `log`, in the order in which it
// happens.
class View : public CHtmlView {
public:
    Log log;
    // While this is set, `OnBeforeNavigate2` cancels each navigation after recording it.
    bool refuses = false;
    std::wstring styles;

    void OnBeforeNavigate2(const wchar_t* url, DWORD flags, const wchar_t*, const std::string&,
                           const wchar_t*, BOOL* cancel) override {
        Add(flags & 0x40 ? "link" : "go", url);
        *cancel = refuses;
    }
    void OnNavigateComplete2(const wchar_t* url) override { Add("navigated", url); }
    void OnDocumentComplete(const wchar_t* url) override { Add("complete", url); }
    HRESULT OnGetHostInfo(DOCHOSTUIINFO* info) override {
        // The caller takes over this memory, which by COM convention must come from
        // `CoTaskMemAlloc`. The extra character is the terminating zero.
        info->pchHostCss = static_cast<wchar_t*>(CoTaskMemAlloc((styles.size() + 1) * sizeof(wchar_t)));
        std::copy_n(styles.c_str(), styles.size() + 1, info->pchHostCss);
        return S_OK;
    }
    HRESULT OnShowContextMenu(DWORD, POINT*, IUnknown*, IDispatch*) override {
        // The callback may delete this view, so it is moved out of the member before it runs, and
        // no member is touched afterwards.
        if (onMenu) std::exchange(onMenu, nullptr)();
        return S_FALSE;
    }
    std::function<void()> onMenu;
    HRESULT OnGetExternal(IDispatch** given) override {
        if (!external) return E_FAIL;
        // The caller receives a reference of its own, hence `AddRef`.
        return *given = external, external->AddRef(), S_OK;
    }
    IDispatch* external = nullptr;

private:
    void Add(std::string what, const std::wstring& url) {
        // Only the file name with its fragment is kept, so expectations do not depend on where the
        // test folder lies.
        log.push_back(std::move(what) + " " + std::filesystem::path(url).filename().string());
    }
};

// A listener that keeps the HTML of the last clicked element.
class Sink : public IDispatch {
public:
    std::wstring html;

    HRESULT QueryInterface(const GUID&, void** result) override { return *result = this, AddRef(), S_OK; }
    ULONG AddRef() override { return ++references; }
    // Tests create the object on the stack, so it never deletes itself. The count only shows
    // whether all references were returned.
    ULONG Release() override { return --references; }
    HRESULT GetIDsOfNames(const wchar_t* const*, UINT, DISPID*) override { return E_FAIL; }
    // The event arrives as the first argument. The string and the element obtained from it belong
    // to this method, which frees both.
    HRESULT Invoke(DISPID member, WORD, DISPPARAMS* parameters, VARIANT*) override {
        EXPECT_EQ(member, DISPID_HTMLELEMENTEVENTS2_ONCLICK);
        IHTMLElement* element = nullptr;
        static_cast<IHTMLEventObj*>(parameters->rgvarg[0].pdispVal)->get_srcElement(&element);
        BSTR text = nullptr;
        element->get_outerHTML(&text);
        html = text;
        SysFreeString(text);
        element->Release();
        return S_OK;
    }
    int references = 0;
};

// The parent window is at (100, 100) on the screen and the view in its corner, so a click at {130,
// 117} hits the view at (30, 17), on the first line of the page.
class BrowserTest : public testing::Test {
protected:
    BrowserTest() {
        display.Reset();
        Write("one.htm", "<body><a href='two.htm#end'>Second page</a><p class=hidden>Hidden</p></body>");
        // The high block makes the page longer than the view, which is 300 pixels high, so
        // reaching "End" requires scrolling.
        Write("two.htm", "<body><h1>Two</h1><div style='height:2000px'></div><p id=end>End</p></body>");
        parent.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 500, 400),
                        nullptr, 0);
        parent.SetForegroundWindow();
        view.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &parent, 1);
        display.Run();
    }
    ~BrowserTest() override {
        view.DestroyWindow();
        parent.DestroyWindow();
        display.Reset();
    }
    // The temporary stream closes at the end of the statement, so the file is complete before a
    // page is opened.
    void Write(const std::string& name, const std::string& text) { std::ofstream(folder.Path(name)) << text; }
    // The events are in the log only after the display has run.
    void Open(const std::string& name) { view.Navigate2(folder.Wide(name).c_str()), display.Run(); }
    // Empties the log, so that the next check sees new events only.
    Log TakeLog() { return std::exchange(view.log, {}); }

    const TestFolder folder;
    HeadlessDisplay& display = HeadlessDisplay::Get();
    CWnd parent;
    View view;
};

TEST_F(BrowserTest, AsksOwnerBeforeNavigatingByLinkOrHistory) {
    Open("one.htm");
    EXPECT_EQ(TakeLog(), (Log{"go one.htm", "navigated one.htm", "complete one.htm"}));

    view.refuses = true;
    display.Click({130, 117}), display.Run();
    // A refused navigation leaves just the question in the log.
    EXPECT_EQ(TakeLog(), Log{"link two.htm#end"});
    view.refuses = false;
    display.Click({130, 117}), display.Run();
    EXPECT_EQ(TakeLog(), (Log{"link two.htm#end", "navigated two.htm#end", "complete two.htm#end"}));

    view.GoBack(), display.Run();
    // Going back asks the owner too, but as "go" and not as "link".
    EXPECT_EQ(TakeLog(), (Log{"go one.htm", "navigated one.htm", "complete one.htm"}));
    view.GoBack(), display.Run();
    // Nothing precedes the first page, so the owner is not even asked.
    EXPECT_EQ(TakeLog(), Log{});
    view.GoForward(), display.Run();
    EXPECT_EQ(TakeLog().back(), "complete two.htm#end");
}

// For both links the single log entry is the question to the owner. Only the mail link reaches the
// shell; the script link has no effect at all.
TEST_F(BrowserTest, OpensMailLinksOutsideAndIgnoresScriptLinks) {
    std::vector<TmsKernel::ShellCall> calls;
    TmsKernel::RecordShellCalls(&calls);
    for (const char* const link : {"mailto:help@localhost", "javascript:go()"}) {
        Write("link.htm", "<body><a href='" + std::string(link) + "'>A long link to click</a></body>");
        Open("link.htm");
        TakeLog();
        display.Click({130, 117}), display.Run(1000);
        EXPECT_EQ(TakeLog().size(), 1u) << "the owner was asked, but the page was not replaced";
    }
    // The recorder holds a pointer to the local `calls` and must be detached before that goes
    // away.
    TmsKernel::RecordShellCalls(nullptr);
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls[0].target, L"mailto:help@localhost");
}

// The hash in the folder's name must not be taken for the start of a fragment.
TEST_F(BrowserTest, FolderNamesMayContainHash) {
    std::filesystem::create_directories(folder.Path("C#"));
    Write("C#/page.htm",
          "<body><a href='#end'>Down to the end</a><div style='height:2000px'></div>"
          "<p id=end>End</p></body>");
    Open("C#/page.htm");
    TakeLog();
    display.Click({130, 117}), display.Run();
    EXPECT_EQ(TakeLog(), (Log{"link page.htm#end", "navigated page.htm#end", "complete page.htm#end"}));
}

TEST_F(BrowserTest, FragmentsLeadToElementsWithoutText) {
    // The targets show nothing themselves: an `id`, a `name`, a block, and an inline element
    // behind text whose mark contains a colon.
    const struct {
        const char *mark, *target;
    } cases[] = {{"end", "<a id=end></a>"},
                 {"end", "<a name=end></a>"},
                 {"end", "<div id=end></div>"},
                 {"fig:1", "Text <b id='fig:1'></b>"}};
    for (const auto& [mark, target] : cases) {
        const std::string down = std::string("<a href='#") + mark + "'>Down to the end</a>",
                          space = "<div style='height:1000px";
        Write("marks.htm", "<body>" + down + space + "'></div>" + target + space +
                               ";background-color:#0000ff'></div></body>");
        Open("marks.htm");
        display.Click({130, 117}), display.Run();
        // The space above each target is white and the block below it blue. The pixel lies 40
        // below the top of the view, so it is blue only if the view scrolled to the target.
        EXPECT_EQ(display.GetPixel({300, 140}), SK_ColorBLUE) << target;
    }
}

TEST_F(BrowserTest, OwnerMayDeletePageWhenAskedForMenu) {
    auto other = std::make_unique<View>();
    other->Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &parent, 2);
    // Both views cover the same area; `WindowFromPoint` must find this one.
    other->BringWindowToTop();
    // Deletes the view while it is still handling the message, so the view must not use its
    // members after asking the owner.
    other->onMenu = [&] { other.reset(); };
    SendMessageW(WindowFromPoint({130, 117}), WM_CONTEXTMENU, 0, MAKELPARAM(130, 117));
    EXPECT_FALSE(other);
}

TEST_F(BrowserTest, ListenersGetClickedElement) {
    Open("one.htm");
    Sink sink;
    const auto document = TmsUtils::comlike_ptr<IDispatch>::Attach(view.GetHtmlDocument());
    const auto clicks = ClickEventsOf(document);
    ASSERT_TRUE(clicks);
    DWORD cookie = 0;
    clicks->Advise(&sink, &cookie);
    // The click must not replace the page, since only the listener matters here.
    view.refuses = true;
    display.Click({130, 117}), display.Run();
    // The quotes differ from those in the file because the HTML is written from the tree.
    EXPECT_EQ(sink.html, L"<a href=\"two.htm#end\">Second page</a>");
    EXPECT_EQ(clicks->Unadvise(cookie), S_OK);
    // Zero shows that `Unadvise` gave up the last reference to the sink.
    EXPECT_EQ(sink.references, 0);
}

TEST_F(BrowserTest, ScriptsGetObjectOfHost) {
    Open("one.htm");
    Sink object;
    std::vector<IDispatch*> given;
    TmsBrowser::SetScriptHook(
        [&](const std::wstring&, const std::wstring&, IDispatch* external) { given.push_back(external); });
    IDispatch* const document = view.GetHtmlDocument();
    IHTMLWindow2* scripts = nullptr;
    static_cast<IHTMLDocument2*>(document)->get_parentWindow(&scripts);
    // The first pass has no host object, so `OnGetExternal` fails and the hook gets null. The
    // second passes the object on.
    for (IDispatch* const external : {static_cast<IDispatch*>(nullptr), static_cast<IDispatch*>(&object)}) {
        view.external = external;
        scripts->execScript(nullptr, nullptr, nullptr);
    }
    TmsBrowser::SetScriptHook(nullptr);
    EXPECT_EQ(given, (std::vector<IDispatch*>{nullptr, &object}));
    // The reference added by `OnGetExternal` has been released again.
    EXPECT_EQ(object.references, 0);
    scripts->Release(), document->Release();
}

TEST_F(BrowserTest, LoadsWebPagesOnlyWithPermission) {
    std::wstring asked;
    TmsBrowser::SetLoader(
        [&](const std::wstring& address) { return asked = address, "<body><b>Web</b></body>"; });
    view.Navigate2(L"http://localhost/"), display.Run();
    // The loader stores each address it is asked for, so an empty one shows that it was not
    // called.
    EXPECT_EQ(asked, L"") << "without the user's permission";
    TmsUtl::SetUserAllowedToUseInternet(true);
    view.Navigate2(L"http://localhost/page?x=1"), display.Run();
    // The permission and the loader outlast the view, so both are reset for later tests; the
    // loader also refers to the local `asked`.
    TmsUtl::SetUserAllowedToUseInternet(false);
    TmsBrowser::SetLoader(nullptr);
    EXPECT_EQ(asked, L"http://localhost/page?x=1");
    IDispatch* const document = view.GetHtmlDocument();
    IHTMLElement* body = nullptr;
    static_cast<IHTMLDocument2*>(document)->get_body(&body);
    BSTR text = nullptr;
    body->get_outerHTML(&text);
    EXPECT_STREQ(text, L"<body><b>Web</b></body>");
    SysFreeString(text);
    body->Release(), document->Release();
}

TEST_F(BrowserTest, StylesOfPageOverrideThoseOfHost) {
    // The pixel is at (200, 200) in the view, below the single line of text, where only the
    // background shows.
    const auto pixel = [&](const char* page) {
        Write("styled.htm", page);
        Open("styled.htm");
        return display.GetPixel({300, 300});
    };
    view.styles = L"body { background-color: #102030 }";
    const auto host = pixel("<body>Text</body>");
    // The `@import` and the nested braces of `@media` come first to check that the rule behind
    // them is still read.
    const auto own = pixel(
        "<style>@import 'x.css'; @media print { p { color: red } b { color: red } } "
        "body { background-color: #405060 }</style><body>Text</body>");
    EXPECT_EQ(host, SkColorSetRGB(0x10, 0x20, 0x30));
    EXPECT_EQ(own, SkColorSetRGB(0x40, 0x50, 0x60));
}

// Only the address matters for `Resolve`, so the pages are empty. The cases cover slashes and
// colons inside queries, backslashes, a host without a path and a scheme in capitals.
TEST(PageTest, ResolvesReferencesOfWebPages) {
    const struct {
        const wchar_t* page;
        const char* reference;
        const wchar_t* target;
    } cases[] = {{L"http://host/a/b.htm?c=/d#e", "next.htm", L"http://host/a/next.htm"},
                 {L"http://host/a/b.htm?c=/d#e", "/next.htm?x=a:b", L"http://host/next.htm?x=a:b"},
                 {L"http://host/a/b.htm?c=/d#e", "?x=\\", L"http://host/a/b.htm?x=\\"},
                 {L"http://host/a/b.htm?c=/d#e", "#f", L"http://host/a/b.htm?c=/d#f"},
                 {L"https://host", "next.htm", L"https://host/next.htm"},
                 {L"https://host?c=/d", "\\\\other\\next.htm", L"https://other/next.htm"},
                 {L"https://host", "c:/next.htm", L"https://host/c:/next.htm"},
                 {L"https://host", "HTTP://other/", L"HTTP://other/"}};
    for (const auto& [page, reference, target] : cases)
        EXPECT_EQ(TmsBrowser::Page(page, "").Resolve(reference), target) << reference;
}

TEST(PageTest, OrdersWordsByReadingDirection) {
    TmsBrowser::Page page(L"", "<p>one <b>\u05d0</b> <i>\u05d1 \u05d2</i> <u>two</u></p>");
    // The width of 400 keeps all words on one line, and half the page's height falls on it.
    page.Layout(400, 1, SK_ColorBLACK, SK_ColorBLUE, "");
    std::string seen;  // first letters of the element names, from left to right
    for (int x = 0; x < 400; ++x)
        if (const xmlNode* const element = page.HitTest({x, page.GetHeight() / 2}))
            if (const char name = static_cast<char>(*element->name); seen.empty() || seen.back() != name)
                seen += name;
    // The two Hebrew elements change places, so "i" appears left of "b"; in source order this
    // would be "pbiu". Gaps between elements hit nothing, and repeated letters are recorded once.
    EXPECT_EQ(seen, "pibu");
}

}  // namespace
