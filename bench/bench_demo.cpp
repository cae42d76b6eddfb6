// Measures the demo program at 1600 x 1000: how fast a stroke follows the pointer, how smoothly a large
// drawing zooms, and how much memory the program needs.

#include "bench/report.h"
#include "bench/running-demo.h"
#include "demo/DrawingView.h"

#include "platform/display.h"
#include "platform/kernel/text.h"
#include "platform/mfc/window.h"
#include "platform/utils/string.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>
#include <vector>

#include <stdlib.h>
#include <unistd.h>

namespace {

constexpr int width = 1600, height = 1000, manyShapes = 5000;
// Milliseconds, pictures per second, MiB.
constexpr double moveLimit = 2, pictureLimit = 60, memoryLimit = 120;
constexpr double selectLimit = 5, selectAllLimit = 50;  // milliseconds

// Fills the page with shapes of all kinds, the same ones each time.
void Fill(Drawing& drawing) {
    // The seed is fixed and the standard prescribes the numbers of this generator. The remainder
    // is used instead of a standard distribution, whose results may differ between libraries.
    std::mt19937 random(1);
    const auto upTo = [&](int end) { return static_cast<float>(random() % static_cast<unsigned>(end)); };
    // The process number in the name keeps two runs at the same time from writing to one file.
    const std::filesystem::path file =
        std::filesystem::temp_directory_path() / ("bench-demo." + std::to_string(getpid()));
    std::ofstream out(file);
    out << "<drawing>";
    constexpr const char* kinds[] = {"rectangle", "ellipse", "line", "stroke"};
    for (int i = 0; i < manyShapes; ++i) {
        float x = upTo(1080), y = upTo(750);
        out << "<shape kind='" << kinds[i % 4] << "' fill='#FF8FC7F0' outline='#FF20303F' width='2' points='"
            << x << ' ' << y;
        // A stroke gets 20 points after its first one, the other kinds get one more, which is
        // their opposite corner or end.
        for (int point = i % 4 == 3 ? 20 : 1; point > 0; --point) {
            // A stroke moves on by 0 to 4 to the right and by -2 to 4 down per point. The second
            // point of other shapes lies 5 to 39 further in both directions, so none of them is
            // empty.
            x += i % 4 == 3 ? upTo(5) : 5 + upTo(35);
            y += i % 4 == 3 ? upTo(7) - 2 : 5 + upTo(35);
            out << ' ' << x << ' ' << y;
        }
        out << "'/>";
    }
    out << "</drawing>";
    // Writes out what is still buffered; otherwise Load could read an incomplete document.
    out.close();
    drawing.Load(TmsPlatform::FromUtf8(file.string()));
    std::filesystem::remove(file);
}

// Shows a drawing in a plain window, without the rest of the demo program.
class Program {
public:
    Program() {
        frame.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
                       CRect(0, 0, width, height), nullptr, 0);
        // Connects the drawing with the view, so that a changed area reaches the view without the
        // rest of the program.
        drawing.onChange = [this](const SkRect& changed) { view.OnDrawingChanged(changed); };
        view.Create(Framework::PEHandle(frame.m_hWnd));
        MoveWindow(view.GetWindow(), 0, 0, width, height, TRUE);
        ShowWindow(view.GetWindow(), SW_SHOW);
        // Handles the first painting now, so that it is not counted in the first measurement.
        display.Run();
    }
    ~Program() {
        // The view goes first because its window is a child of the frame.
        view.Destroy();
        frame.DestroyWindow();
    }

    // Calls `act`. Returns how many milliseconds passed until the new pixels were shown.
    template <class F>
    double Time(const F& act) {
        const auto start = std::chrono::steady_clock::now();
        act();
        // Runs the display before the clock is read, so the result covers the handling of the
        // input and the painting, not just the call.
        display.Run();
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }

    HeadlessDisplay& display = HeadlessDisplay::Get();
    CWnd frame;
    Drawing drawing;
    ToolSettings tools;
    // Initialized from drawing and tools, so it has to stay declared after them.
    DrawingView view{drawing, tools, nullptr};
};

// Takes a copy, because nth_element reorders the values. For an even count it returns the upper of
// the two middle values: with 200 times, the 101st smallest. The list must not be empty.
double Median(std::vector<double> times) {
    std::nth_element(times.begin(), times.begin() + static_cast<ptrdiff_t>(times.size() / 2), times.end());
    return times[times.size() / 2];
}

// A turn takes about 126 steps and moves outward by about 19 pixels, so the turns of a stroke lie
// apart. Step 0 is at (840, 500); at step 2,200 the radius is 370, which still fits into half the
// height of 500.
CPoint OnSpiral(int step) {
    const double angle = step * 0.05, radius = 40 + step * 0.15;
    return {static_cast<int>(width / 2 + radius * std::cos(angle)),
            static_cast<int>(height / 2 + radius * std::sin(angle))};
}

void MeasureStroke(Program& program, const char* first, const char* late) {
    constexpr int moves = 200, longStroke = 2000;
    program.view.ZoomToFit();
    program.display.Run();
    program.tools.tool = ToolSettings::Pencil;
    program.display.MovePointer(OnSpiral(0));
    // The button goes down before the first timed move, so starting the stroke is not measured.
    program.display.PressButton();
    program.display.Run();
    std::vector<double> times;
    // Each of the 2,200 moves is timed singly. The first 200 show the cost of a short stroke, the
    // last 200 the cost when more than 2,000 points are already there.
    for (int i = 1; i <= longStroke + moves; ++i)
        times.push_back(program.Time([&] { program.display.MovePointer(OnSpiral(i)); }));
    // Makes sure that the times belong to moves that were really drawn. The check comes before the
    // button is released, while the stroke is still under way.
    if (program.display.GetPixel(OnSpiral(longStroke)) != program.tools.outline)
        Fail("the stroke is not visible");
    program.display.ReleaseButton();
    program.display.Run();
    const double early = Median({times.begin(), times.begin() + moves}),
                 end = Median({times.end() - moves, times.end()});
    Report(first, early, "ms", AtMost(moveLimit));
    Report(late, end, "ms", AtMost(moveLimit));
}

void MeasureZoom(Program& program) {
    constexpr int pictures = 120;
    program.view.ZoomToFit();
    program.display.Run();
    double time = 0, longest = 0;
    for (int i = 0; i < pictures; ++i) {
        // Zooms in for 20 pictures and out for the next 20. The factor reaches about 2.65 (1.05 to
        // the power of 20) and returns to 1, so after 120 pictures the zoom is where it began.
        const double each = program.Time([&] { program.view.ZoomBy(i / 20 % 2 ? 1 / 1.05 : 1.05); });
        time += each;
        longest = std::max(longest, each);
    }
    // The sum is in milliseconds, hence the factor 1000. For example, 120 pictures in 1,500 ms are
    // 80 a second.
    const double rate = pictures * 1000 / time;
    Report("zooming 5,000 shapes", rate, "pictures/s", AtLeast(pictureLimit));
    std::printf("%-58s %8.2f ms\n", "  the slowest picture", longest);
}

// Painting the whole drawing at once, with several threads, must look the same as painting it in small parts.
void ComparePictures(Program& program) {
    program.view.ZoomToFit();
    program.display.Run();
    const SkBitmap whole = program.display.GetDesktop();
    // Covers the area in 40 strips, each 20 pixels high. The display runs after each strip, so
    // that they are painted one by one and not merged into one large area.
    for (int top = 0; top < 800; top += 20) {
        program.view.OnDrawingChanged(SkRect::MakeXYWH(0, static_cast<float>(top), 1122, 20));
        program.display.Run();
    }
    const SkBitmap pieces = program.display.GetDesktop();
    // Where two painted areas meet, smoothed edges may differ by this much in each color channel.
    constexpr int tolerance = 64;
    const auto isFar = [](SkColor a, SkColor b) {
        return std::abs(static_cast<int>(SkColorGetR(a)) - static_cast<int>(SkColorGetR(b))) > tolerance ||
               std::abs(static_cast<int>(SkColorGetG(a)) - static_cast<int>(SkColorGetG(b))) > tolerance ||
               std::abs(static_cast<int>(SkColorGetB(a)) - static_cast<int>(SkColorGetB(b))) > tolerance;
    };
    int different = 0;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) different += isFar(whole.getColor(x, y), pieces.getColor(x, y));
    Report("pixels that differ when painted in pieces", different, "", AtMost(0));
}

// Measures the complete program, with the panel that lists all shapes.
void MeasureObjects(RunningDemo& demo) {
    // An odd number, so the median is a single middle value.
    constexpr int times = 21;
    // `prepare`: commands that run before each measurement.
    const auto measure = [&](const char* what, double limit, const char* prepare, const auto& commandsAt) {
        std::vector<double> all;
        for (int i = 0; i < times; ++i) {
            // The time of the preparation is discarded. It runs before each repetition, since the
            // measured command changes the state that it started from.
            demo.Time(prepare);
            all.push_back(demo.Time(commandsAt(i)));
        }
        const double each = Median(all);
        Report(what, each, "ms", AtMost(limit));
    };
    // Wraps fixed commands in a function that ignores the number of the repetition, so that they
    // fit the same parameter as move. It keeps only the pointer, which is enough for string
    // literals.
    const auto always = [](const char* commands) { return [=](int) { return std::string(commands); }; };
    // Gives a different place for each repetition, from (400, 400) to (800, 540), so the pointer
    // really moves each time.
    const auto move = [](int i) {
        return "move " + std::to_string(400 + 20 * i) + " " + std::to_string(400 + 7 * i) + "\n";
    };
    // The last click goes to the list, because the first measurement sends nothing but a key.
    demo.Time(
        "point demo-zoom-all\nclick\nwait 1000\npoint demo-tool-select\nclick\npoint demo-objects-list 80 "
        "50\nclick\n");
    measure("selecting one of 5,000 shapes in their list", selectLimit, "", always("key Down\n"));
    measure("  in the drawing", selectLimit, "", [&](int i) { return move(i) + "click\n"; });
    measure("  all", selectAllLimit, "move 34 300\nclick\n", always("key Ctrl+A\n"));
    measure("  one after all", selectLimit, "key Ctrl+A\n", always("move 700 500\nclick\n"));
    // The preparation draws a line up to the point where the button is still down. Only the
    // release is timed, which completes the shape.
    measure("adding a shape to them", selectAllLimit,
            "point demo-tool-line\nclick\nmove 600 400\npress\nmove 700 500\n", always("release\n"));
    // Runs as often as the measurement above, so the 21 added lines are taken back one by one.
    measure("undoing that", selectAllLimit, "", always("key Ctrl+Z\n"));
    demo.Time("point demo-tool-pencil\nclick\nmove 400 400\npress\n");
    measure("a pointer move with a stroke under way", moveLimit, "", move);
    // Ends the stroke and takes it back, which leaves the drawing as it was before.
    demo.Time("release\nkey Ctrl+Z\n");
}

void MeasureMemory(Drawing& drawing, const std::string& folder) {
    const std::string file = folder + "/large.drawing";
    {
        // Saves an empty drawing as `file`, only so that the next start of the program opens `file`. Before
        // that start, `file` is overwritten with the large drawing.
        RunningDemo demo({"--profile", folder, "--size", "1600x1000"});
        demo.Send("wait 500\nfile " + file + "\nkey Ctrl+S\n");
        if (demo.AskForShapes() != 0) return Fail("the demo program does not start");
    }
    // Counted before the start, to be compared with what the program reports after opening the
    // file.
    const int shapes = static_cast<int>(drawing.GetShapes().size());
    drawing.Save(TmsPlatform::FromUtf8(file));
    RunningDemo demo({"--profile", folder, "--size", "1600x1000"});
    demo.Send(
        "wait 500\npoint demo-tool-pencil\nclick\nmove 600 400\npress\nmove 700 500\nmove 750 "
        "450\nrelease\nwait 500\n"
        "keydown Ctrl\nwheel 2\nwheel -1\nkeyup Ctrl\nwait 1000\n");
    // The commands above drew one stroke, so one shape more is expected. A match proves both that
    // the file was opened and that the input arrived.
    if (demo.AskForShapes() != shapes + 1) return Fail("the demo program did not open the drawing");
    MeasureObjects(demo);
    // VmHWM is the peak of resident memory and counts shared pages in full. Pss divides each
    // shared page among the processes that use it, so it suits the limit better; the peak is only
    // printed.
    const double most = demo.GetMemory("status", "VmHWM:"), now = demo.GetMemory("smaps_rollup", "Pss:");
    if (now <= 0) Fail("the memory of the demo program cannot be read");
    Report("memory of the program with that drawing", now, "MiB", AtMost(memoryLimit));
    std::printf("%-58s %8.2f MiB\n", "  at most, with what it shares", most);
}

}  // namespace

int main() {
    // Must be an array that can be written to, since mkdtemp replaces the X characters with the
    // name it chose.
    char folder[] = "/tmp/bench-demo.XXXXXX";
    if (!mkdtemp(folder)) return 1;
    setenv("TMS_PROFILE_DIR", folder, 1);
    DisplayMonitor monitor;
    monitor.bounds = monitor.workArea = CRect(0, 0, width, height);
    monitor.primary = true;
    // The display has to be in place before Program is constructed, which fetches it with
    // HeadlessDisplay::Get.
    IDisplay::Set(std::make_unique<HeadlessDisplay>(std::vector{monitor}));
    {
        Program program;
        MeasureStroke(program, "a pointer move with a stroke under way", "  after 2,000 points");
        Fill(program.drawing);
        program.display.Run();
        MeasureStroke(program, "a pointer move over 5,000 shapes", "  after 2,000 points");
        // Takes back the long stroke of the measurement above, so the following ones work with the
        // shapes from Fill.
        program.drawing.Undo();
        MeasureZoom(program);
        ComparePictures(program);
        MeasureMemory(program.drawing, folder);
    }
    // Comes after the block, when the windows are gone and the profile folder is no longer needed.
    std::filesystem::remove_all(folder);
    // The exit code tells a calling script whether the limits were kept.
    return areLimitsKept ? 0 : 1;
}
