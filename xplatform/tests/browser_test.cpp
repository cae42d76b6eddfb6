// Pages in a dialog: links, keys, refused web addresses, and colors.

#include "xplatform/Browser.h"

#include <fstream>

#include "binding/IDataContext.h"
#include "core/AppEventBroadcaster.h"
#include "frames/tests/framework.h"
#include "items/UIDriver.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/theme.h"
#include "platform/host.h"
#include "platform/pages.h"
#include "tests/support/folder.h"

namespace {

using Framework::UI::Experimental::WBrowser;

// Tests read and write the fields directly. The browser does not notice such a write until
// UpdateListeners is called for the property, which Change does.
class PageExTestDS : public DataSource<PageExTestDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap() {
        Publish<Str, &PageExTestDS::href>(L"Href");
        Publish<Str, &PageExTestDS::source>(L"Source");
        Publish<int, &PageExTestDS::back>(L"Back");
        Publish<int, &PageExTestDS::canGoBack>(L"CanGoBack");
        Publish<int, &PageExTestDS::wantReturn>(L"WantReturn");
        RegisterMethod<&PageExTestDS::OnNavigate>(L"OnNavigate");
        RegisterMethod<&PageExTestDS::OnButton>(L"OnButton");
    }
    // Counts refused navigations too. The callback is taken out before it is called, so it runs
    // once and may set another one.
    void OnNavigate(Str, bool& cancel) {
        ++navigations;
        cancel = refuses;
        if (onLink) std::exchange(onLink, nullptr)();
    }
    void OnButton() { ++buttons; }

    Str href, source;
    int back = 0, canGoBack = 0, wantReturn = 0, navigations = 0, buttons = 0;
    bool refuses = false;
    std::function<void()> onLink;

private:
    // Taking the field as a template argument lets one pair of accessors serve all properties. Set
    // only stores the value and notifies nobody.
    template <class T, T PageExTestDS::*field>
    T Get() {
        return this->*field;
    }
    template <class T, T PageExTestDS::*field>
    void Set(const T& written) {
        this->*field = written;
    }
    template <class T, T PageExTestDS::*field>
    void Publish(const wchar_t* name) {
        RegisterReadWriteProperty<&PageExTestDS::Get<T, field>, &PageExTestDS::Set<T, field>>(name);
    }
};
const DataSourceFactory<PageExTestDS> pageExTestFactory(L"frame");

// A browser writes at once, whatever the update type: no user has to leave it first.
#define PAGE(path) "='*Bind(DataSource=PageExTestDS;Path=" path ";BindType=TwoWay;UpdateType=OnCommit)' "
// Both macros begin with the equals sign and end with a space. Joined to the literals around them,
// they form whole attributes, as in onInvoke='*Bind(...)'.
#define PAGE_EVENT(path) "='*Bind(DataSource=PageExTestDS;Path=" path ";UpdateType=Immediate)' "

class BrowserExTest : public FramesTest {
protected:
    BrowserExTest() {
        Write("one.htm", "<body><a href='two.htm'>Second page, a long link that is easy to hit</a></body>");
        Write("two.htm", "<body><p>Two</p></body>");
        // The page fills a container of at least 400 by 200. OK is the default push button, so
        // Return presses it unless the page takes the key.
        Load(L"<items><itemData guid='page' type='browserEx' href" PAGE("Href") "source" PAGE("Source")
             "navigateBack" PAGE("Back") "canNavigateBack" PAGE("CanGoBack") "wantReturn" PAGE("WantReturn")
             "onNavigate" PAGE_EVENT("OnNavigate") "/>"
             "<itemData guid='ok' type='button' appearance='dialog' userCaption='OK' onInvoke" PAGE_EVENT("OnButton") "/></items>"
             "<dialogs><dialog guid='dialog' modeless='true' defaultPushButton='ok'><container>"
             "<container dock='top' minItemWidth='400' minItemHeight='200'><item guidRef='page' dock='fill'/></container>"
             "<item guidRef='ok' dock='top'/></container></dialog></dialogs>");
        uiMgr.ShowDialog(L"dialog", manager.GetDataContext());
        Run();
        // Navigations asked for while the dialog opened do not count, so tests start from zero.
        source.navigations = 0;
    }

    // The temporary stream is closed at the end of the statement, so the file is complete before a
    // page is loaded from it.
    void Write(const char* name, const char* text) { std::ofstream(folder.Path(name)) << text; }
    // Expects the field to be written already. Run then lets the browser finish its work before
    // the test goes on.
    void Change(const wchar_t* property) {
        source.UpdateListeners(property);
        Run();
    }
    void Open(const Str& address) {
        source.href = address;
        Change(L"Href");
    }
    Str File(const char* name) const { return Str(L"file://") + folder.Wide(name).c_str(); }
    // Null when the dialog or its item is gone, which one test relies on.
    WBrowser* Browser() const {
        return dynamic_cast<WBrowser*>(Framework::Internal::WUIDriver().GetItemInstance(L"dialog", L"page"));
    }
    // A screen position 40 to the right of and 18 below the corner of the page, on the link of
    // one.htm. Adding 100 to y gives an empty place on the page. The platform element must exist.
    CPoint Link() const {
        auto* const element = Browser()->GetPlatformElement();
        return element->ClientToScreen(element->GetRect()).TopLeft() + CSize(40, 18);
    }

    const TestFolder folder;
    // Bound before the constructor body runs, which already uses it. The cast to a reference
    // throws if the data source has another type.
    PageExTestDS& source =
        dynamic_cast<PageExTestDS&>(manager.GetDataContext()->GetDataSourceReference(L"PageExTestDS"));
};

}  // namespace

TEST_F(BrowserExTest, TheSourceControlsLinksAndHistory) {
    Open(File("one.htm"));
    // The click asks OnNavigate, which cancels, so href keeps the old address.
    source.refuses = true;
    EXPECT_EQ(source.canGoBack, 0);
    Click(Link());
    EXPECT_EQ(source.href, File("one.htm"));
    source.refuses = false;
    // Without this pause, two clicks at the same point could be taken for a double click.
    display.AdvanceTime(1000);
    Click(Link());
    EXPECT_EQ(source.href, File("two.htm"));
    EXPECT_EQ(source.canGoBack, 1);
    EXPECT_GE(source.source.Find(L"Two"), 0);
    // Acts as a command: the browser goes back once and then writes 0 into the property.
    source.back = 1;
    Change(L"Back");
    EXPECT_EQ(source.href, File("one.htm"));
    EXPECT_EQ(source.back, 0);
    // Opening the first page, the refused click, the accepted click and going back make four.
    EXPECT_EQ(source.navigations, 4);
}

TEST_F(BrowserExTest, TabMovesIntoThePageAndOut) {
    Open(File("one.htm"));
    // Clicking beside the link gives the page the focus without leaving it.
    Click(Link() + CSize(0, 100));
    const HWND page = ::GetFocus();

    // Tab moves from the page to OK, Space presses it, and the next Tab returns to the page. The
    // second round shows that Tab also leaves a page that was entered by Tab. The link is no stop
    // on the way.
    for (int round = 0; round < 2; ++round) {
        display.Key(VK_TAB);
        Run();
        display.Key(VK_SPACE);
        Run();
        EXPECT_EQ(std::exchange(source.buttons, 0), 1);
        display.Key(VK_TAB);
        Run();
        EXPECT_EQ(::GetFocus(), page);
    }
}

namespace {

// The setting is static and would affect later tests, so the destructor turns plain pages on
// again.
struct RunningPagesEx {
    RunningPagesEx() { TmsBrowser::UsePlainPages(false); }
    ~RunningPagesEx() { TmsBrowser::UsePlainPages(true); }
};
// The order of the bases matters: running pages must be on before BrowserExTest creates its
// browser, and stay on until that fixture is destroyed.
class RunningPageExTest : RunningPagesEx, public BrowserExTest {};

}  // namespace

TEST_F(RunningPageExTest, TabMovesIntoThePageAndOut) {
    Open(File("two.htm"));
    Click(Link() + CSize(0, 100));
    const HWND page = ::GetFocus();
    // Goes round once with Tab and once with Shift+Tab. The page and OK are the only two stops, so
    // both directions lead to the same places.
    for (const std::initializer_list<int> modifiers : {std::initializer_list<int>{}, {VK_SHIFT}}) {
        display.Key(VK_TAB, modifiers);
        Run();
        display.Key(VK_SPACE);
        Run();
        EXPECT_EQ(std::exchange(source.buttons, 0), 1);
        display.Key(VK_TAB, modifiers);
        Run();
        EXPECT_EQ(::GetFocus(), page);
    }
}

TEST_F(BrowserExTest, ALinkMayCloseTheDialog) {
    Open(File("one.htm"));
    // Set after the first page was opened, so only the click triggers it. The browser is closed in
    // the middle of its own call to OnNavigate.
    source.onLink = [&] { uiMgr.CloseAllFrames(); };
    Click(Link());
    EXPECT_FALSE(Browser());
}

TEST_F(BrowserExTest, WebPagesAreRefusedWithoutPermission) {
    // The list of texts is shared, so entries of earlier tests are removed first.
    auto& texts = TmsComponent::MessageMgr::ShownTexts();
    texts.clear();
    Open(File("one.htm"));
    int fetched = 0;
    // Only counts the requests and returns an empty page. It refers to a local variable, so it has
    // to be removed before the test ends.
    TmsBrowser::SetLoader([&](const std::wstring&) { return ++fetched, std::string(); });
    // The second address shows that the case of the scheme makes no difference.
    for (const wchar_t* address : {L"http://localhost/", L"HTTPS://localhost/"}) {
        TmsComponent::MessageMgr::Answers() = {IDOK};
        Open(address);
    }
    TmsBrowser::SetLoader(nullptr);
    EXPECT_EQ(texts.size(), 2u);
    EXPECT_EQ(fetched, 0);
    // Only one.htm is counted: the web addresses are refused before OnNavigate is asked.
    EXPECT_EQ(source.navigations, 1);
}

TEST_F(BrowserExTest, ReturnReachesThePageOnlyWithWantReturn) {
    Open(File("one.htm"));
    for (const int wants : {0, 1}) {
        source.wantReturn = wants;
        source.buttons = 0;
        Change(L"WantReturn");
        Click(Link() + CSize(0, 100));
        display.Key(VK_RETURN);
        Run();
        // With wantReturn 0 the key presses the default button, giving 1. With 1 the page keeps
        // the key and the count stays 0.
        EXPECT_EQ(source.buttons, 1 - wants);
    }
}

TEST_F(BrowserExTest, PagesFollowTheSchemeUntilTheApplicationEnds) {
    Write("two.htm", "<body><table><tr><td style='background-color:#0000ff'>Blue</td></tr></table></body>");
    Open(File("two.htm"));
    // Counts the blue pixels in one column, 200 to the right of the corner of the page. It looks
    // at 100 rows only, so the doubled height below must fit into them.
    const auto blueHeight = [&] {
        const CPoint corner = Link() - CSize(40, 18);
        int count = 0;
        for (int y = 0; y < 100; ++y) count += display.GetPixel(corner + CSize(200, y)) == SK_ColorBLUE;
        return count;
    };
    const int height = blueHeight();
    EXPECT_GT(height, 10);
    // At 192 dpi the cell is twice as high, and back at 96 it has the first height again. The
    // tolerance of 3 allows for rounding.
    for (const int dpi : {192, 96}) {
        std::vector<DisplayMonitor> monitors = display.GetMonitors();
        for (DisplayMonitor& monitor : monitors) monitor.dpi = dpi;
        display.SetMonitors(monitors);
        Run();
        EXPECT_NEAR(blueHeight(), height * dpi / 96, 3);
    }
    // A place below the table, which shows the background of the page: bright in the first scheme,
    // dark in the second.
    const CPoint ground = Link() + CSize(0, 100);
    EXPECT_GT(SkColorGetG(display.GetPixel(ground)), 200u);
    Glazier::Schemes().Select(true);
    IAppEventBroadcaster::GetInstance().NotifyListeners(L"OnColorSchemeChanged");
    Run();
    EXPECT_LT(SkColorGetG(display.GetPixel(ground)), 100u);
    // The scheme is shared by all tests, so it is reset before the shutdown is announced.
    Glazier::Schemes().Select(false);
    // The shutdown takes away the platform element, while the browser itself remains. It must
    // still answer the Back command below by writing 0.
    IAppEventBroadcaster::GetInstance().NotifyListeners(L"AppShuttingDown");
    EXPECT_EQ(Browser()->GetPlatformElement(), nullptr);
    source.back = 1;
    Change(L"Back");
    EXPECT_EQ(source.back, 0);
}
