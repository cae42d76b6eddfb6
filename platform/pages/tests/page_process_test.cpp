// The processes of pages with scripts, and which requests these pages may send.
#include "platform/pages/tests/engine.h"
#include "platform/utils/services.h"

#include <arpa/inet.h>
#include <sys/socket.h>

#include <signal.h>
#include <unistd.h>

#include <set>
#include <thread>

namespace {

std::set<int> FindPageProcesses() {
    std::set<int> found;
    for (const auto& process : std::filesystem::directory_iterator("/proc")) {
        std::string name, state;
        int number = 0, parent = 0;
        std::ifstream(process.path() / "stat") >> number >> name >> state >> parent;
        if (parent == getpid() && name == "(WPEWebProcess)" && state != "Z") found.insert(number);
    }
    return found;
}

TEST_F(EngineTest, CrashedPageReloadsOnClickAndDoesNotAffectOthers) {
    Show("<body style='background:#102030'></body>");
    ScriptView other;
    other.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(200, 0, 400, 300), &parent, 1);
    view.MoveWindow(0, 0, 200, 300);
    std::ofstream(folder / "other.htm") << "<body style='background:#405060'></body>";
    other.Navigate2((folder / "other.htm").wstring().c_str());
    display.Run();
    const CPoint here = At(100, 200), there = At(300, 200);
    EXPECT_EQ(display.GetPixel(there), SkColorSetRGB(0x40, 0x50, 0x60));

    // Processes of earlier tests may still be running, so it is unknown which process belongs to `view`. This
    // loop kills the processes of pages one by one until `view` turns white. It begins with the oldest,
    // because the process of `other` is newer and must survive.
    const auto isDead = [&] { return display.GetPixel(here) == SK_ColorWHITE; };
    for (const int process : FindPageProcesses()) {
        if (isDead()) break;
        kill(process, SIGKILL);
        for (int i = 0; i < 5000 && !isDead(); ++i) display.Run(), usleep(1000);
    }
    ASSERT_TRUE(isDead());
    EXPECT_EQ(display.GetPixel(there), SkColorSetRGB(0x40, 0x50, 0x60));
    display.Click(here), display.Run();
    EXPECT_EQ(display.GetPixel(here), SkColorSetRGB(0x10, 0x20, 0x30)) << "a click loads it again";
}

// The engine reports a process as unresponsive after three seconds, even if it is still starting.
TEST_F(EngineTest, KeepsProcessThatStartsSlowly) {
    RunUntil([] { return FindPageProcesses().empty(); });  // the processes of earlier tests
    int process = 0;
    std::thread busyMachine([&] {
        while (!process)
            for (const int found : FindPageProcesses()) process = found;
        kill(process, SIGSTOP), sleep(4), kill(process, SIGCONT);
    });
    Show("<body title=here></body>");
    busyMachine.join();
    EXPECT_EQ(GetBodyTitle(), "here");
    EXPECT_TRUE(FindPageProcesses().contains(process));
}

// The second page uses a process that was started in advance.
TEST_F(EngineTest, PreparedProcessPaintsPageCorrectly) {
    Show("<body></body>");
    RunUntil([] { return FindPageProcesses().size() > 1; });
    ScriptView other;
    other.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &parent, 1);
    view.ShowWindow(SW_HIDE);
    other.styles = L"body { background: #102030 }";
    other.Navigate2((folder / "page.htm").wstring().c_str());
    RunUntil([&] { return display.GetPixel(At(300, 200)) == SkColorSetRGB(0x10, 0x20, 0x30); });
    EXPECT_EQ(display.GetPixel(At(300, 200)), SkColorSetRGB(0x10, 0x20, 0x30));
}

// Each page has a process of its own, so an imported workspace with many pages could start too many.
TEST_F(EngineTest, ForeignPagesBeyondLimitWaitForClick) {
    struct ForeignView : ScriptView {
        bool IsForeign() const override { return true; }
    };
    constexpr size_t most = 8;
    view.ShowWindow(SW_HIDE);
    std::vector<ForeignView> views(most + 4);
    int left = 0;
    for (ForeignView& each : views) {
        each.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(left, 0, left + 20, 20), &parent, 1);
        each.Navigate2(L"about:blank");
        left += 20;
    }
    display.Run();
    EXPECT_LE(FindPageProcesses().size(), most + 1) << "and one that was started in advance";
    EXPECT_TRUE(views.back().log.empty());
    display.Click(At(left - 10, 10)), display.Run();
    EXPECT_FALSE(views.back().log.empty()) << "a click shows the page";
    for (ForeignView& each : views) each.DestroyWindow();
    RunUntil([] { return FindPageProcesses().size() <= 1; });
}

// A server that sends no response. It only finds out whether a page has connected.
class Server {
public:
    Server() {
        sockaddr_in place{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof place;
        EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&place), size), 0);
        EXPECT_EQ(listen(listener, 5), 0);
        getsockname(listener, reinterpret_cast<sockaddr*>(&place), &size);
        address = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/";
    }
    ~Server() { close(listener); }
    bool WasCalled() {
        const int client = accept(listener, nullptr, nullptr);
        if (client >= 0) close(client);
        return client >= 0;
    }

    std::string address;

private:
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
};

TEST_F(EngineTest, NothingIsFetchedWithoutPermission) {
    Server server;
    for (const bool isAllowed : {false, true}) {
        TmsUtl::SetUserAllowedToUseInternet(isAllowed);
        Show(
            "<body><script>onload = () => setTimeout(() => { const picture = new Image();"
            "picture.onerror = () => document.body.textContent = 'refused';"
            "picture.src = '" +
            server.address + "' })</script></body>");
        bool wasCalled = false;
        while (!wasCalled && GetBodyHtml() != "<body>refused</body>") {
            display.Run();
            wasCalled = server.WasCalled();
        }
        EXPECT_EQ(wasCalled, isAllowed);
    }
    TmsUtl::SetUserAllowedToUseInternet(false);
}

TEST_F(EngineTest, AsksOwnerBeforeAnythingIsSent) {
    Server server;
    TmsUtl::SetUserAllowedToUseInternet(true);
    view.refused = "secret";
    for (const std::string way :
         {"location = to", "location.replace(to)", "f.action = to, f.submit()",
          "document.head.innerHTML = '<meta http-equiv=refresh content=\"0;url=' + to + '\">'"}) {
        view.log.clear();
        Show("<body><form id=f method=post></form><script>const to = '" + server.address +
             "secret'; setTimeout(() => { " + way + " })</script></body>");
        while (std::ranges::find(view.log, "go secret") == view.log.end()) display.Run(), usleep(1000);
        display.Run();
        EXPECT_FALSE(server.WasCalled()) << way;
        EXPECT_NE(GetBodyHtml().find("<form"), std::string::npos) << "the page is still shown: " << way;
    }
    TmsUtl::SetUserAllowedToUseInternet(false);
}

// The desktop waits until a changed page is painted. It must not wait for a hidden page, which is never
// painted.
TEST_F(EngineTest, DoesNotWaitForPageThatIsHiddenDuringChange) {
    Show("<body>Text");
    const auto serve = [] {
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) DispatchMessageW(&message);
    };
    for (const int width : {300, 350}) {
        view.SetWindowPos(nullptr, 0, 0, width, 300, SWP_NOMOVE | SWP_NOZORDER);
        serve();
    }
    view.ShowWindow(SW_HIDE);
    const auto begin = std::chrono::steady_clock::now();
    display.Run();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(15));
}

}  // namespace
