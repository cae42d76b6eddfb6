// Pages with scripts: navigation, trust, forms, questions, logins and access to files.
#include "platform/host.h"
#include "platform/kernel/shell.h"
#include "platform/mfc/file-dialog.h"
#include "platform/ole/counted.h"
#include "platform/pages/tests/engine.h"
#include "platform/utils/services.h"
#include "tests/support/click-events.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <ranges>
#include <thread>
#include <vector>

namespace {

// An object without any members that reports when it is used. It serves both as the `external` of
// a page and as a listener for clicks.
class CallbackObject : public TmsOle::Counted<IDispatch> {
public:
    // Runs at the first use and not again until it is set anew.
    std::function<void()> onUse;
    HRESULT GetIDsOfNames(const wchar_t* const*, UINT, DISPID*) override {
        // The member is emptied before the call, so a further use while the function runs does not
        // start it a second time.
        if (onUse) std::exchange(onUse, nullptr)();
        return DISP_E_UNKNOWNNAME;
    }
    // A source of events may call this directly with a known number, without asking for a name
    // first.
    HRESULT Invoke(DISPID, WORD, DISPPARAMS*, VARIANT*) override {
        if (onUse) std::exchange(onUse, nullptr)();
        return DISP_E_MEMBERNOTFOUND;
    }
};

class NavigationTest : public EngineTest {
protected:
    // Opens a page as a request of the program, in contrast to a link or a script that leads
    // there.
    void Open(ScriptView& where, const std::wstring& address) {
        where.Navigate2(address.c_str()), display.Run();
    }
    // The stream closes at the end of its statement, so the file is complete when its path is
    // returned.
    std::wstring Write(const std::string& name, const std::string& html) {
        std::ofstream(folder / name) << html;
        return (folder / name).wstring();
    }
};

TEST_F(NavigationTest, OnlyPagesThatProgramRequestedGetItsObject) {
    // Gives "object" if the page has the object of the program, otherwise "undefined".
    const std::string tell = "<script>document.body.title = typeof external</script>";
    const std::wstring first = Write("one.htm", "<body><a href='other.htm'>A link to others</a>" + tell),
                       second = Write("two.htm", "<body>" + tell),
                       other = Write("other.htm", "<body>" + tell);
    view.external = TmsUtils::comlike_ptr<IDispatch>::Attach(new CallbackObject);
    Open(view, first);
    Open(view, second);
    EXPECT_EQ(GetBodyTitle(), "object");
    // The page comes from the history this time, but the program had requested it before.
    view.GoBack(), display.Run();
    EXPECT_EQ(GetBodyTitle(), "object") << "the program had requested this page";
    display.Click(At(30, 18)), display.Run();
    EXPECT_EQ(GetBodyTitle(), "undefined");

    // A page that a link has opened stays untrusted, even if the program later requests its address in a new
    // window.
    view.DestroyWindow();
    view.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &parent, 1);
    Open(view, L"file://" + other);
    EXPECT_EQ(GetBodyTitle(), "undefined");
}

TEST_F(NavigationTest, NewWindowsDoNotReplacePage) {
    const struct {
        const char *what, *body;
        // Whether the view's log must show an entry for the click. A window that a script opens or
        // fills is not asked about.
        bool isAsked;
    } cases[] = {
        {"an empty window", "<button onclick='window.open(`about:blank`)'>A wide button</button>", false},
        {"a form for another window",
         "<form method=post action=http://127.0.0.1:8080/other.htm target=_blank><button>A wide "
         "button</button></form>",
         true},
        {"the same by a script",
         "<form id=f method=post action=http://127.0.0.1:8080/other.htm target=_blank></form><button "
         "onclick='f.submit()'>A wide "
         "button</button>",
         false},
    };
    // Makes the view refuse the target of the forms, for which the test runs no server.
    view.refused = "other.htm";
    for (const auto& [what, body, isAsked] : cases) {
        Show(std::string("<body style='margin:0' title=kept>") + body);
        // Removes what loading the page has logged, so that only the click counts.
        view.log.clear();
        display.Click(At(30, 10)), display.Run();
        while (isAsked && view.log.empty()) display.Run();
        // The title belongs to the first page, so it shows that nothing has replaced that page.
        EXPECT_EQ(GetBodyTitle(), "kept") << what;
        EXPECT_EQ(!view.log.empty(), isAsked) << what << testing::PrintToString(view.log);
    }
}

// The navigation is requested while the page waits for the program. Then the page hangs in an endless loop.
TEST_F(NavigationTest, NavigatesAwayFromPageThatHangs) {
    // The view's pointer takes over the reference. The plain pointer remains for setting `onUse`.
    auto* const external = new CallbackObject;
    view.external = TmsUtils::comlike_ptr<IDispatch>::Attach(external);
    const std::wstring next = Write("next.htm", "<body title=next>");
    external->onUse = [&] { view.Navigate2(next.c_str()); };
    // Reading `external.Use` calls the object, which requests the next page before the loop
    // begins. The timer lets the loading finish first.
    Show("<body><script>onload = () => setTimeout(() => { external.Use; for (;;); })</script>");
    display.Run();
    // This title can be read only if the endless script was given up.
    EXPECT_EQ(GetBodyTitle(), "next");
}

TEST_F(NavigationTest, OpensMailProgramOnlyForClick) {
    std::vector<TmsKernel::ShellCall> calls;
    TmsKernel::RecordShellCalls(&calls);
    // Tries to open the mail program three times. The backticks let the same text stand in the
    // attribute, which is in single quotes.
    const std::string write =
        "const a = document.createElement(`a`); a.href = `mailto:x@y`; for (let i = 0; i < 3; ++i) a.click()";
    // The script runs once on loading, without a click of the user, and again for the click.
    Show("<body style='margin:0' onclick='" + write + "'>Text<script>" + write + "</script>");
    display.Run();
    EXPECT_EQ(calls.size(), 0u);
    display.Click(At(30, 10)), display.Run();
    // The recorder holds a pointer to the local `calls`, so it is removed before the test ends.
    TmsKernel::RecordShellCalls(nullptr);
    // One click of the user allows one call, although the script makes three attempts.
    EXPECT_EQ(calls.size(), 1u);
}

TEST_F(NavigationTest, AsksOwnerForLinkAfterGoingBackToSameAddress) {
    // Without an address, `pushState` adds entries that have the same address as the page. Going
    // back therefore changes the entry but not the address.
    Show(
        "<body style='margin:0'><a href='#here'>A link within the page</a><script>"
        "history.pushState(1, ''), history.pushState(2, '')</script>");
    view.GoBack(), display.Run();
    view.log.clear();
    display.Click(At(30, 10)), display.Run();
    // The click must still be recognized as a new navigation and logged exactly once.
    EXPECT_EQ(std::ranges::count(view.log, "link page.htm#here"), 1) << testing::PrintToString(view.log);
}

TEST_F(NavigationTest, UserCanMutePageThatKeepsAsking) {
    auto& shown = TmsComponent::MessageMgr::ShownTexts();
    for (const std::string ask : {"alert", "confirm"}) {
        shown.clear();
        // Three times OK, then Cancel. The second Cancel is for `confirm`, where the first one can
        // also be a normal answer to the question.
        TmsComponent::MessageMgr::Answers() = {IDOK, IDOK, IDOK, IDCANCEL, IDCANCEL};
        Show("<body><script>setTimeout(() => { for (let i = 0; i < 9; ++i) " + ask +
             "(i); document.body.title = `done` })</script></body>");
        // The script must reach its end even though the rest of its nine questions are not shown.
        RunUntil([&] { return GetBodyTitle() == "done"; });
        // The alerts end with the first Cancel, at the fourth message. With `confirm` it takes the
        // second Cancel, at the fifth.
        EXPECT_EQ(shown.size(), ask == "alert" ? 4u : 5u);
        // The alerts leave one answer unused, which must not answer a later message.
        TmsComponent::MessageMgr::Answers().clear();
    }
    Show("<body title=next>");
    EXPECT_EQ(GetBodyTitle(), "next");
}

TEST_F(NavigationTest, ClickListenerMayReadPageDuringNavigation) {
    Show("<body style='margin:0'><a href='#here'>A link within the page</a></body>");
    auto* const sink = new CallbackObject;
    const auto held = TmsUtils::comlike_ptr<IDispatch>::Attach(sink);
    std::string read;
    // Asks the view for the page from within the listener, while the click that starts the
    // navigation is still being handled.
    sink->onUse = [&] { read = GetBodyHtml(); };
    const auto document = TmsUtils::comlike_ptr<IDispatch>::Attach(view.GetHtmlDocument());
    const auto clicks = ClickEventsOf(document);
    // Stops here without a source of events, since `clicks` is used below.
    ASSERT_TRUE(clicks);
    DWORD cookie = 0;
    clicks->Advise(held.get(), &cookie);
    display.Click(At(30, 10)), display.Run();
    EXPECT_NE(read.find("A link within"), std::string::npos);
    // Reading the page in between must neither lose the navigation nor repeat it.
    EXPECT_EQ(std::ranges::count(view.log, "link page.htm#here"), 1);
}

TEST_F(NavigationTest, FileFieldsGetChosenFile) {
    // The answer must be waiting before the click opens the dialog.
    CFileDialog::QueueAnswer(Write("list.txt", "One"));
    Show(
        "<body style='margin:0'><input id=f type=file><script>f.onchange = async () => { "
        "document.body.title = f.files[0].name + await f.files[0].text() }</script></body>");
    display.Click(At(30, 10));
    RunUntil([&] { return !GetBodyTitle().empty(); });
    EXPECT_EQ(GetBodyTitle(), "list.txtOne");
    // No answer is queued any more, so the dialog counts as cancelled and the field keeps its
    // file.
    display.Click(At(30, 10)), display.Run();
    EXPECT_EQ(GetBodyTitle(), "list.txtOne") << "the dialog was cancelled";
}

TEST_F(NavigationTest, RefreshRequestsRefusedFirstPageAgain) {
    // Refuses the very first page, so the view has nothing loaded that it could simply show again.
    view.refused = "page.htm";
    Show("<body title=here>");
    EXPECT_EQ(GetBodyTitle(), "");
    view.refused.clear();
    // The refresh has to use the requested address, not the empty page that is shown.
    view.Refresh(), display.Run();
    EXPECT_EQ(GetBodyTitle(), "here");
}

// A small web server on this computer with a thread of its own. `answer` runs on that thread, so
// what it shares with a test must be atomic or stay unchanged while requests may arrive.
class WebServer {
public:
    // Returns the response to a request: the status, further header lines, an empty line, and the page.
    using Answer = std::function<std::string(const std::string& asked)>;

    explicit WebServer(Answer answer) : answer(std::move(answer)) {
        // The port stays 0, so the system picks a free one. `getsockname` then tells which one it
        // is, for `address`.
        sockaddr_in place{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof place;
        EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&place), size), 0);
        EXPECT_EQ(listen(listener, 5), 0);
        getsockname(listener, reinterpret_cast<sockaddr*>(&place), &size);
        address = L"http://127.0.0.1:" + std::to_wstring(ntohs(place.sin_port)) + L"/";
        // The thread starts last, when the socket is already listening and the other members are
        // ready.
        thread = std::thread([this] { Serve(); });
    }
    ~WebServer() {
        // Shutting down the socket wakes the thread from `poll` and makes its `accept` fail, which
        // ends the loop. The socket is closed after the thread has ended, so its number cannot be
        // reused while the thread still waits on it.
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
    }

    std::wstring address;

private:
    // Waits for all connections at once: the engine may open one long before it sends a request there.
    void Serve() {
        // The first entry is the listener and stays so: it is never erased, and clients are added
        // behind it. The code below relies on this.
        std::vector<pollfd> files{{listener, POLLIN, 0}};
        while (poll(files.data(), files.size(), -1) > 0) {
            std::erase_if(files, [this](const pollfd& file) {
                // Keeps the listener and the connections on which nothing has happened yet.
                if (!file.revents || file.fd == listener) return false;
                Respond(file.fd);
                // A connection serves one request. It is closed and then removed from the list.
                return close(file.fd) == 0;
            });
            // `poll` may have returned because of a client alone, and then `accept` would wait for
            // a new connection.
            if (!files.front().revents) continue;
            const int client = accept(listener, nullptr, nullptr);
            if (client < 0) break;
            files.push_back({client, POLLIN, 0});
        }
        // Closes the connections that never sent a request.
        for (const pollfd& file : files | std::views::drop(1)) close(file.fd);
    }
    void Respond(int client) {
        std::string asked(4096, 0);
        // A single read is taken as the whole request. An error gives -1, which becomes 0 and so
        // an empty text.
        asked.resize(static_cast<size_t>(std::max<ssize_t>(read(client, asked.data(), asked.size()), 0)));
        // The other side closed the connection without asking for anything.
        if (asked.empty()) return;
        std::string sent = "HTTP/1.1 " + answer(asked);
        const std::string headersEnd = "\r\n\r\n";
        // Counts the bytes after the empty line. For "200\r\n\r\n<body title=in>", the text has 31
        // bytes, the headers end at 12, and 31 - 12 - 4 = 15 remain. The header lines inserted
        // below come directly after the status, in front of those from `answer`.
        const size_t length = sent.size() - sent.find(headersEnd) - headersEnd.size();
        // Without the length, the engine sometimes waits forever for the end of the page.
        sent.insert(sent.find('\r'),
                    " -\r\nContent-Type: text/html\r\nConnection: close\r\nContent-Length: " +
                        std::to_string(length));
        EXPECT_EQ(write(client, sent.data(), sent.size()), static_cast<ssize_t>(sent.size()));
    }
    const Answer answer;
    // Created before the body of the constructor runs, which binds it.
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::thread thread;
};

TEST_F(NavigationTest, ServersAskForNameAndPassword) {
    // Answers with the page only if the request contains the expected login. Otherwise, status 401
    // makes the engine ask for one.
    const WebServer gate([](const std::string& asked) {
        return asked.find("Basic bWU6cHc=") != std::string::npos
                   ? "200\r\n\r\n<body title=in>"
                   : "401\r\nWWW-Authenticate: Basic realm=\"x\"\r\n\r\n<body title=out>";
    });
    TmsUtl::SetUserAllowedToUseInternet(true);
    // Taken from the end: first the name, then the password.
    std::vector<std::wstring> answers{L"pw", L"me"};
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    // The window that was seen last. It starts as the main window, which asks nothing.
    HWND last = parent.m_hWnd;
    // A `std::function`, because the step queues itself again and needs a name for that.
    const std::function<void()> answer = [&] {  // answers each question as soon as its dialog is active
        const HWND asking = GetForegroundWindow();
        // The exchange remembers the window and tells whether it is a new one, so a dialog that
        // stays open for several steps gets one answer.
        if (asking != parent.m_hWnd && std::exchange(last, asking) != asking) {
            display.AdvanceTime(500);  // a new dialog ignores keys for a moment
            display.Type(answers.back()), display.Key(VK_RETURN);
            answers.pop_back();
        }
        // Stops when both answers are used or the time is up, so that the step does not repeat
        // forever.
        if (!answers.empty() && std::chrono::steady_clock::now() < end) display.QueueStep(answer);
    };
    // Queued before the page is opened, so it is in place when the first dialog appears.
    display.QueueStep(answer);
    Open(view, gate.address);
    RunUntil([&] { return !GetBodyTitle().empty(); });
    EXPECT_EQ(GetBodyTitle(), "in");
    // The setting is global and would otherwise remain for later tests.
    TmsUtl::SetUserAllowedToUseInternet(false);
}

TEST_F(NavigationTest, AsksOwnerBeforeFrameNavigatesWholePage) {
    std::string way;
    // Set on the thread of the server and read by the test.
    std::atomic<bool> isFetched = false, isFrameLoaded = false;
    const WebServer server([&](const std::string& asked) -> std::string {
        // The frame runs the script in `way`. Other addresses get the outer page, which contains
        // this frame.
        if (asked.starts_with("GET /part"))
            return "200\r\n\r\n<body><a id=a target=_top href=/secret></a><script>setTimeout(() => { " + way +
                   " })</script>";
        if (asked.starts_with("GET /secret")) isFetched = true;
        if (asked.starts_with("GET /next")) isFrameLoaded = true;
        return "200\r\n\r\n<body title=stays><iframe src=/part></iframe>";
    });
    TmsUtl::SetUserAllowedToUseInternet(true);
    view.refused = "secret";
    // The first two ways lead the whole page elsewhere, the last one only the frame. It must come
    // last, because `isFrameLoaded` is not reset between the rounds.
    for (const std::string each : {"top.location = '/secret'", "a.click()", "location = '/next'"}) {
        way = each;
        view.log.clear();
        Open(view, server.address);
        const auto isAsked = [&] {
            return std::ranges::any_of(view.log, [](const auto& line) { return line.ends_with(" secret"); });
        };
        RunUntil([&] { return isAsked() || isFrameLoaded; });
        display.Run();
        // Exactly one of the two happens: the view is asked, or the frame loads its own next page.
        EXPECT_EQ(isAsked(), !isFrameLoaded) << each;
        // The refusal must come before any request for the page reaches the server.
        EXPECT_FALSE(isFetched) << each;
        EXPECT_EQ(GetBodyTitle(), "stays") << each;
    }
    EXPECT_TRUE(isFrameLoaded) << "a frame may navigate itself";
    TmsUtl::SetUserAllowedToUseInternet(false);
}

// A local page may contain frames from the web. Only its own frames may print pictures from files.
TEST_F(NavigationTest, PagesFromWebPrintNoLocalFiles) {
    const std::string picture = TmsKernel::ToUtf8(
        Write("red.svg", "<svg xmlns='http://www.w3.org/2000/svg'><rect width='300' height='300'/></svg>"));
    const std::string page = "<title>Text</title><img src='file://" + picture + "'><script>print()</script>";
    // The page goes into an attribute in double quotes, so it may contain only single ones.
    const std::string frame = "<iframe srcdoc=\"" + page + "\"></iframe>";
    const WebServer server([&](const std::string& asked) {
        return "200\r\n\r\n" + (asked.starts_with("GET /frame") ? frame : page);
    });
    TmsUtl::SetUserAllowedToUseInternet(true);
    // Prints a page to a file and returns the content. The page calls `print` by itself, and the
    // queued answer names the file.
    const auto print = [&](const std::wstring& address) {
        const std::wstring file = (folder / "paper.pdf").wstring();
        // The wait below ends as soon as the file exists, so the one from the last print must go
        // first.
        DeleteFileW(file.c_str());
        CFileDialog::QueueAnswer(file);
        Open(view, address);
        RunUntil([&] { return TmsKernel::GetFileInfo(file).has_value(); });
        return TmsKernel::ReadFile(file);
    };
    // The two references for all that follows: the same page printed with the picture and without
    // it.
    const auto withPicture = print(Write("local.htm", page)), withoutPicture = print(server.address);
    // Both files must exist and differ, otherwise the comparisons below would prove nothing.
    EXPECT_TRUE(withPicture && withoutPicture && withPicture != withoutPicture);
    EXPECT_TRUE(print(Write("local.htm", frame)) == withPicture);
    // The empty part puts the web page directly into the local one. "frame" adds one more level, a
    // `srcdoc` frame inside the web page.
    for (const std::string part : {"", "frame"}) {
        const std::string address = TmsKernel::ToUtf8(server.address) + part;
        EXPECT_TRUE(print(Write("local.htm", "<iframe src='" + address + "'></iframe>")) != withPicture)
            << part;
    }
    TmsUtl::SetUserAllowedToUseInternet(false);
}

// The watcher script asks for the printer by a `prompt`. If pages could do the same, they could have any text
// printed.
TEST_F(NavigationTest, PagesAskForPrinterOnlyByPrinting) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    // Looks again with each step until a dialog is active, and answers that one dialog with
    // Return.
    const std::function<void()> answer = [&] {
        if (GetForegroundWindow() != parent.m_hWnd) {
            display.AdvanceTime(500);  // a new dialog ignores keys for a moment
            display.Key(VK_RETURN);
        } else if (std::chrono::steady_clock::now() < end) {
            display.QueueStep(answer);
        }
    };
    display.QueueStep(answer);
    Show("<body><script>setTimeout(() => { document.body.title = prompt('tms-print', 'typed') })</script>");
    RunUntil([&] { return !GetBodyTitle().empty(); });
    // Return accepts the suggested text, so the page got an ordinary question even with this
    // message.
    EXPECT_EQ(GetBodyTitle(), "typed");
}

// These tests also run without the engine. They only test the built-in view then.
class FilesTest : public NavigationTest {
protected:
    // Leaves out the preparations of the base class, so a test must call `UsePlain` before it uses
    // the view.
    void SetUp() override {}
    void UsePlain(bool isPlain) {
        TmsBrowser::UsePlainPages(isPlain);
        // The kind of view is chosen first, and then a new window is made that starts with it.
        view.DestroyWindow();
        view.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &parent, 1);
    }
    // Whether the view shows the local file that a page refers to. In these tests, all such files are red.
    bool IsFileShown() {
        display.Run();
        // The red files fill the whole view of 400 by 300 pixels, so one pixel in the middle is
        // enough.
        return display.GetPixel(At(200, 150)) == SK_ColorRED;
    }
};

TEST_F(FilesTest, OnlyLocalPagesOpenLocalFiles) {
    const std::string page = TmsKernel::ToUtf8(Write("red.htm", "<body style='background-color:#ff0000'>")),
                      picture = TmsKernel::ToUtf8(
                          Write("red.svg",
                                "<svg xmlns='http://www.w3.org/2000/svg' width='400' height='300'><rect "
                                "width='400' height='300' fill='#ff0000'/></svg>"));
    const std::string opens = "<button onclick='window.open(`file://" + page + "`)'>A wide button</button>";
    // The page of the current case. The server and the loader refer to this variable, so both
    // follow the loop below.
    std::string html;
    // Sends the button for `/frame`. For `/page` and `/picture`, and for anything while `html` is
    // empty, it redirects to the local file. Other requests get the page of the case.
    const WebServer server([&](const std::string& asked) {
        const bool isPicture = asked.starts_with("GET /picture");
        if (asked.starts_with("GET /frame")) return "200\r\n\r\n<body style='margin:0'>" + opens;
        return html.empty() || isPicture || asked.starts_with("GET /page")
                   ? "302\r\nLocation: file://" + (isPicture ? picture : page) + "\r\n\r\n"
                   : "200\r\n\r\n" + html;
    });
    // Whether a page on the disk shows another local file that the page refers to. ByEngine: only the engine
    // shows that file, the built-in view does not.
    enum Shown { Never, ByEngine, Always };
    const struct {
        std::string what, body;
        Shown fromDisk;
    } cases[] = {
        {"link", "<a href='file://" + page + "'>A long link to click</a>", Always},
        {"path", "<a href='" + page + "'>A long link to click</a>", Always},
        {"path with other separators", "<a href='\\" + page.substr(1) + "'>A long link to click</a>", Always},
        {"host", "<a href='//localhost" + page + "'>A long link to click</a>", ByEngine},
        {"capitals", "<a href='FILE:" + page + "'>A long link to click</a>", Always},
        {"link to another window", "<a target=_blank href='file://" + page + "'>A long link to click</a>",
         Always},
        {"form", "<form action='file://" + page + "'><button>A wide button</button></form>", ByEngine},
        {"form for another window",
         "<form target=_blank action='file://" + page + "'><button>A wide button</button></form>", ByEngine},
        {"picture", "<img src='file://" + picture + "'>", Always},
        {"background", "<div style='height:300px;background:url(file://" + picture + ")'></div>", ByEngine},
        {"frame", "<iframe width=400 height=300 src='file://" + page + "'></iframe>", ByEngine},
        {"refresh", "<meta http-equiv=refresh content='0;url=file://" + page + "'>", ByEngine},
        {"script", "<script>location = 'file://" + page + "'</script>", ByEngine},
        {"window", opens, ByEngine},
        {"window of a frame",
         "<iframe width=400 height=300 src=" + TmsKernel::ToUtf8(server.address) + "frame></iframe>", Never},
        {"redirected link", "<a href=/page>A long link to click</a>", Never},
        {"redirected frame", "<iframe width=400 height=300 src=/page></iframe>", Never},
        {"redirected picture", "<img src=/picture>", Never},
        {"redirection", "", Never},
    };
    TmsUtl::SetUserAllowedToUseInternet(true);
    // Supplies the page of the case when the loader is asked for the address of the server, and an
    // empty text for other addresses.
    TmsBrowser::SetLoader([&](const std::wstring& address) { return address == server.address ? html : ""; });
    // Without this library, only the built-in view is tested.
    const bool hasEngine =
        TmsKernel::GetFileInfo(TmsKernel::GetLibraryFolder() + L"libtmswebkit.so").has_value();
    for (const bool isPlain : {true, false}) {
        if (!isPlain && !hasEngine) continue;
        UsePlain(isPlain);
        for (const auto& [what, body, fromDisk] : cases) {
            // The case without a body keeps `html` empty, which makes the server redirect the page
            // itself.
            html = body.empty() ? "" : "<body style='margin:0'>" + body;
            // The same page is tested from the server and then from a file that is written here.
            for (const std::wstring& address : {server.address, Write("page.htm", html)}) {
                const bool isWeb = address == server.address;
                Open(view, address);
                // Hits the link or button of the cases that have one. The others need no click.
                display.Click(At(30, 10));
                // From the web, no local file may appear. From the disk, it depends on the view:
                // for `ByEngine`, the built-in view compares 1 >= 2 and shows nothing, while the
                // engine compares 1 >= 1 and shows the file.
                const bool isExpected = !isWeb && fromDisk >= (isPlain ? Always : ByEngine);
                // The picture of a page may arrive late.
                RunUntil([&] { return IsFileShown() == isExpected; });
                EXPECT_EQ(IsFileShown(), isExpected)
                    << what << (isWeb ? " on the web" : " on the disk") << (isPlain ? ", built-in view" : "");
            }
        }
    }
    // The loader refers to local variables, so it must be gone before they are.
    TmsBrowser::SetLoader(nullptr);
    TmsUtl::SetUserAllowedToUseInternet(false);
}

}  // namespace
