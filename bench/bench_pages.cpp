// Measures web pages at 1000 x 700: how much a page delays the first painting of its window, and how long the
// first page and the next one take to appear after their control is created.

#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "bench/report.h"
#include "core/DataboundApp.h"
#include "platform/display.h"
#include "platform/pages.h"

namespace {

using Clock = std::chrono::steady_clock;

// Each run is a new process, because the first painting and the first page can be seen only once
// in a process.
constexpr int runs = 15, pageRuns = 5;
constexpr double pageTimeout = 10'000;          // milliseconds; a page that takes longer has failed
constexpr auto rest = std::chrono::seconds(3);  // pause between the first page and the next one
// `open` recognizes a page by one pixel of exactly this colour, so these must match the
// backgrounds that `main` writes into first.html (#f00) and next.html (#00f).
constexpr SkColor firstColor = SK_ColorRED, nextColor = SK_ColorBLUE;

// Calls `onShown` whenever a window shows new pixels.
class Screen : public HeadlessDisplay {
public:
    using HeadlessDisplay::HeadlessDisplay;
    // The display handles the pixels first, since `onShown` may end the process and never return.
    // `onShown` is empty until somebody sets it, hence the check.
    void PresentSurface(uint64_t surface, const SkBitmap& pixels, const SkRegion& dirty) override {
        HeadlessDisplay::PresentSurface(surface, pixels, dirty);
        if (onShown) onShown(pixels);
    }
    std::function<void(const SkBitmap& pixels)> onShown;
};

// Has to run before the first window is created, so that the window appears on this screen. The
// reference is taken before the move, because `screen` is null afterwards.
Screen& MakeScreen() {
    DisplayMonitor monitor;
    monitor.bounds = monitor.workArea = CRect(0, 0, 1000, 700);
    monitor.primary = true;
    auto screen = std::make_unique<Screen>(std::vector{monitor});
    Screen& made = *screen;
    IDisplay::Set(std::move(screen));
    return made;
}

double Since(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

// Sends the results as raw doubles through the pipe and ends the process at once. `_exit` runs no
// destructors, so shutting down costs no time. `Launch` ignores the exit code and only counts the
// bytes it receives.
[[noreturn]] void Answer(int end, std::initializer_list<double> results) {
    const ssize_t size = static_cast<ssize_t>(results.size() * sizeof(double));
    _exit(write(end, results.begin(), static_cast<size_t>(size)) != size);
}

// Runs in a process started by `Launch`. `start` is the time of the launch, on a clock shared by all
// processes.
void RunProgram(int end, Clock::time_point start) {
    // The first painting ends the process inside this callback. If `Run` returns without one,
    // `main` returns 1 with nothing written, and `Launch` reports 0.
    MakeScreen().onShown = [&](const SkBitmap&) { Answer(end, {Since(start)}); };
    DataboundApp(L"Bench", true).Run();
}

// Opens both pages in one process, the first in the left half of the frame and the next in the
// right half, so the second time shows what a page costs once another has been loaded. It never
// returns, because `Answer` ends the process.
void OpenPages(int end, const std::filesystem::path& folder) {
    Screen& screen = MakeScreen();
    CWnd frame;
    frame.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
                   CRect(0, 0, 1000, 700), nullptr, 0);
    // Handles the messages of the new frame now, so that they do not count as time of the first
    // page.
    screen.Run();
    const auto open = [&](CHtmlView& view, int left, SkColor color, const char* page) {
        double time = 0;
        const auto start = Clock::now();
        // Looks at the centre of the view, (250, 350) for the first and (750, 350) for the next
        // one. Paintings in another colour, such as an empty control, do not count, and only the
        // first match sets `time`.
        screen.onShown = [&](const SkBitmap& pixels) {
            if (!time && pixels.getColor(left + 250, 350) == color) time = Since(start);
        };
        view.Create(nullptr, L"", WS_CHILD | WS_VISIBLE, CRect(left, 0, left + 500, 700), &frame, 1);
        view.Navigate2((folder / page).wstring().c_str());
        // Messages are handled on this thread, so the loop alternates between `Run` and a short
        // sleep. After `pageTimeout` it gives up and `time` stays 0, which means failure.
        for (screen.Run(); !time && Since(start) < pageTimeout; screen.Run())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        // The callback refers to local variables of this call and must not outlive it.
        screen.onShown = nullptr;
        return time;
    };
    CHtmlView first, next;
    const double firstTime = open(first, 0, firstColor, "first.html");
    // Messages are still handled during the pause; otherwise those left over from the first page
    // would be counted in the time of the next one.
    for (const auto begin = Clock::now(); Clock::now() - begin < rest; screen.Run())
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    Answer(end, {firstTime, open(next, 500, nextColor, "next.html")});
}

// Starts this program with a new profile to measure `what`. Returns the measured times in milliseconds,
// `count` of them. A time is 0 if its measurement has failed.
std::vector<double> Launch(const std::filesystem::path& folder, const char* what, size_t count) {
    constexpr char program[] = "/proc/self/exe";
    std::filesystem::remove_all(folder / "profile");
    std::filesystem::create_directories(folder / "profile");
    // Set in this process, since the child inherits the environment. Nothing may be changed
    // between `vfork` and `execl`, where the child still uses the memory of its parent.
    setenv("TMS_PROFILE_DIR", (folder / "profile").c_str(), 1);
    setenv("TMS_APP_DIR", (folder / what).c_str(), 1);
    int ends[2];
    std::vector<double> results(count);
    if (pipe(ends)) return results;
    // The strings are built before `vfork` for the same reason. The launch time is passed on as a
    // plain count of clock ticks, which `main` turns back into a time point, so starting the
    // process is part of the measurement.
    const std::string end = std::to_string(ends[1]),
                      start = std::to_string(Clock::now().time_since_epoch().count());
    const pid_t child = vfork();
    if (child == 0) {
        // With the program's name these are five arguments, by which `main` recognizes a measuring
        // process. The write end of the pipe stays open across `execl`, so its number is still
        // valid there.
        execl(program, program, what, end.c_str(), start.c_str(), folder.c_str(), nullptr);
        _exit(1);
    }
    // Must happen before the read: while this process holds a write end, a child that dies without
    // an answer would leave `read` waiting forever.
    close(ends[1]);
    const auto size = static_cast<ssize_t>(count * sizeof(double));
    if (read(ends[0], results.data(), static_cast<size_t>(size)) != size) results.assign(count, 0);
    waitpid(child, nullptr, 0);
    close(ends[0]);
    return results;
}

// Keeps the shortest time of each measurement, since other programs on the machine may delay a run.
void KeepLeast(std::vector<double>& least, const std::vector<double>& times) {
    // 0 means "failed" in `times` and "nothing yet" in `least`. The times 0, 210, 0, 195 thus
    // leave 0, 210, 210 and at last 195.
    for (size_t i = 0; i < least.size(); ++i)
        if (times[i] > 0 && (least[i] == 0 || times[i] < least[i])) least[i] = times[i];
}

// The documents differ only in `item`, whose guid must be 'content', because the container that
// fills the frame refers to it.
void WriteDocument(const std::filesystem::path& folder, const std::string& item) {
    std::filesystem::create_directories(folder / "UIConfig");
    std::ofstream(folder / "page.html") << "<body style='background:#f00'></body>";
    std::ofstream(folder / "UIConfig/BenchUI.xml")
        << "<uiConfig><applicationInfo name='Bench' framework='Bench' version='22'/><items>" << item
        << "<itemData guid='text' type='statusText' text='Text'/></items>"
           "<frame state='frame' caption='Bench'><container guid='Framework_MainFrame-layout'>"
           "<container dock='top'><item guidRef='text' dock='top'/></container><container dock='fill'>"
           "<item guidRef='content' dock='fill'/></container></container></frame></uiConfig>";
}

}  // namespace

int main(int count, char** arguments) {
    if (count == 5) {
        const int end = std::atoi(arguments[2]);
        // `OpenPages` does not return, so `RunProgram` is reached only for "plain" and "page".
        if (std::string_view(arguments[1]) == "pages") OpenPages(end, arguments[4]);
        RunProgram(end, Clock::time_point(Clock::duration(std::atoll(arguments[3]))));
        return 1;
    }
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("bench-pages." + std::to_string(getpid()));
    WriteDocument(folder / "plain", "<itemData guid='content' type='statusText' text='Content'/>");
    WriteDocument(folder / "page", "<itemData guid='content' type='browser' href='page.html'/>");
    std::ofstream(folder / "first.html") << "<body style='background:#f00'></body>";
    std::ofstream(folder / "next.html") << "<body style='background:#00f'></body>";
    std::vector<double> plain(1), page(1), pages(2);
    // Both kinds take turns, so a machine that gets slower or faster meanwhile affects them alike.
    for (int i = 0; i < runs; ++i) {
        KeepLeast(plain, Launch(folder, "plain", 1));
        KeepLeast(page, Launch(folder, "page", 1));
    }
    for (int i = 0; i < pageRuns; ++i) KeepLeast(pages, Launch(folder, "pages", 2));
    std::filesystem::remove_all(folder);
    // A least time is still 0 only if every run of that measurement has failed.
    if (!plain[0] || !page[0] || !pages[0] || !pages[1]) return std::puts("no page was seen"), 1;
    std::printf("%-58s %10.3f ms\n", "launch to the first painted window", plain[0]);
    // With 200 ms for the plain window and 203 ms with a page, this reports 3 ms.
    Report("  how much later with a page in it", page[0] - plain[0], "ms", AtMost(5));
    Report("the first page", pages[0], "ms", AtMost(500));
    Report("the next page", pages[1], "ms", AtMost(100));
    return areLimitsKept ? 0 : 1;
}
