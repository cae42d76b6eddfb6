// Measures the demo program with many drawings: the memory of 50 drawings in tabs, the speed of a pencil
// stroke while 50 drawings have frames of their own with 20 toolbars each, and the memory that is not freed
// when a drawing is closed.

#include "bench/own-interface.h"
#include "bench/report.h"
#include "bench/running-demo.h"

#include <stdlib.h>

namespace {

// Runs the demo program with scripts of pointer and key commands and reads its memory. MemoryOf is
// called for one tab and for 50, MeasureStroke times moves of the pencil with an enlarged
// interface, and MeasureClosing looks for memory that grows with each closed drawing. The results
// go to Report with their limits, and main returns 1 if areLimitsKept is false.
constexpr int drawings = 50, toolbars = 20, commands = 12, moves = 200;
constexpr double memoryLimit = 60, leftLimit = 1, moveLimit = 1;  // MiB, KiB per drawing, milliseconds

// Returns the demo program's UI document with many toolbars in the frame of each drawing.
std::string WithManyToolbars() {
    std::string text = ReadShippedInterface(), items, bars, rows;
    for (int bar = 0; bar < toolbars; ++bar) {
        const std::string name = "many-" + std::to_string(bar);
        bars += "<commandBarData guid='" + name + "' type='toolbar' nonLocalizableName='" + name +
                "'><toolbar dock='top'>";
        for (int i = 0; i < commands; ++i) {
            const std::string item = name + "-" + std::to_string(i);
            items += "<itemData guid='" + item +
                     "' type='button' icon='guid://demo-tool-line' "
                     "enable='*Bind(DataSource=DemoDS;Path=HasSelection)'/>";
            bars += "<item guidRef='" + item + "'/>";
        }
        bars += "</toolbar></commandBarData>";
        // An even bar opens a row and the odd one after it closes it, so 20 toolbars give 10 rows
        // of two. With an odd number of toolbars the last dockHost would stay open.
        if (bar % 2 == 0)
            rows +=
                "<dockHost guid='row-" + name + "' orientation='horizontal' categories='toolbar' dock='top'>";
        rows += "<toolbar guidRef='" + name + "' dock='left'/>";
        if (bar % 2 == 1) rows += "</dockHost>";
    }
    InsertBefore(text, "<dockHost guid=\"demo-drawing-standard-row\"", rows);
    InsertBefore(text, "<itemData guid=\"demo-tool-line\"", items);
    InsertBefore(text, "<commandBarData guid=\"demo-standard\" type=\"toolbar\"", bars);
    return text;
}

double MemoryOf(const std::string& profile, int count) {
    RunningDemo demo({"--profile", profile, "--size", "3840x2160", "--open", std::to_string(count)});
    std::string tour = "wait 500\n";
    // Switches tabs once for each drawing, so that the memory includes what they need once shown.
    for (int i = 0; i < count; ++i) tour += "key Ctrl+Tab\nwait 20\n";
    demo.Time(tour);
    return demo.GetMemory("smaps_rollup", "Pss:");
}

void MeasureStroke(const std::string& profile, const std::string& ui) {
    RunningDemo demo({"--profile", profile, "--ui", ui, "--sdi", "--open", std::to_string(drawings)});
    // The pencil is chosen and pressed here, so that the timed script consists of moves alone.
    demo.Time("wait 500\npoint demo-tool-pencil\nclick\nwait 300\npoint demo-canvas 20 20\npress\n");
    std::string stroke;
    // The periods 150 and 99 differ, so each move goes to a new point: move 99 to (399, 580), move
    // 150 to (300, 631).
    for (int i = 0; i < moves; ++i)
        stroke += "move " + std::to_string(300 + i % 150) + " " + std::to_string(580 + i % 99) + "\n";
    const double each = demo.Time(stroke) / moves;
    Report("a move of the pencil with 50 drawings in frames of their own", each, "ms", AtMost(moveLimit));
    demo.Time("release\n");
    // Moves that draw nothing could be fast, so exactly one shape is required.
    if (demo.AskForShapes() != 1) Fail("no stroke was drawn");
    demo.Send("answer no\n");
}

void MeasureClosing(const std::string& profile) {
    RunningDemo demo({"--profile", profile, "--sdi"});
    constexpr int times = 200;
    const auto openAndClose = [&] {
        std::string all;
        for (int i = 0; i < times; ++i) all += "key Ctrl+N\nwait 20\nkey Alt+F4\nwait 20\n";
        demo.Time(all);
        return demo.GetMemory("smaps_rollup", "Private_Dirty:");
    };
    // The first round is a warm-up whose value is dropped. The second gives the starting point and
    // the third the growth: 0.1 MiB more after 200 drawings is 0.1 * 1024 / 200 = 0.512 KiB for
    // each.
    openAndClose();
    const double before = openAndClose(), left = (openAndClose() - before) * 1024 / times;
    Report("memory not freed for each drawing that was closed", left, "KiB", AtMost(leftLimit));
}

}  // namespace

int main() {
    char folder[] = "/tmp/bench-many.XXXXXX";
    if (!mkdtemp(folder)) return 1;
    const std::string profile = std::string(folder) + "/profile";
    const std::string ui = std::string(folder) + "/ui";
    MakeInterface(ui, WithManyToolbars());
    // Subtracting one removes the program itself and the first drawing. That leaves 49 drawings,
    // or about 1.2 MiB for each within the limit.
    const double one = MemoryOf(profile, 1), more = MemoryOf(profile, drawings) - one;
    if (one <= 0) Fail("the memory of the demo program cannot be read");
    Report("50 drawings in tabs at 3840 x 2160, beyond one", more, "MiB", AtMost(memoryLimit));
    MeasureStroke(profile, ui);
    MeasureClosing(profile);
    std::filesystem::remove_all(folder);
    return !areLimitsKept;
}
