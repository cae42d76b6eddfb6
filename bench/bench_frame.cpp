// Measures a program with 8 menus, 10 toolbars with 30 buttons each, and on each side 3 panels with 20
// controls, at 1600 x 1000: the time until its window is painted, its memory, resizing the window, updating
// 300 changed commands, and switching to another workspace.

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "bench/report.h"
#include "binding/IDataContext.h"
#include "binding/List.h"
#include "core/AppFramework.h"
#include "core/DataboundApp.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/bindery/provider.h"
#include "platform/display.h"
#include "platform/mfc/application.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Clock = std::chrono::steady_clock;

// The commands have the numbers 33000 to 33299, one for each button. The message map of Commands
// spells out the 299, so it has to follow when bars or buttons change.
constexpr UINT firstCommand = 33000;
// The document relies on some of these numbers: bars must be even and controls a multiple of 4, or
// elements would stay open. The 8 * 15 menu entries reuse the first 120 of the 300 commands.
constexpr int bars = 10, buttons = 30, menus = 8, entries = 15, panels = 6, controls = 20;

double Since(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

// Holds one value of each kind, shared by all controls that are bound to it. A change made through
// one edit box therefore concerns the others too.
class BenchFrameDS : public DataSource<BenchFrameDS> {
public:
    void FillDataSourceMap() {
        RegisterMethod<&BenchFrameDS::OnStartUp>(L"OnStartUp");
        RegisterIntProperty<&BenchFrameDS::IsOn, &BenchFrameDS::SetOn>(L"On");
        RegisterStringProperty<&BenchFrameDS::GetName, &BenchFrameDS::SetName>(L"Name");
        RegisterReadWriteProperty<&BenchFrameDS::GetWidth, &BenchFrameDS::SetWidth>(L"Width");
        RegisterProperty<&BenchFrameDS::GetRows>(L"Rows");
        RegisterReadWriteProperty<&BenchFrameDS::GetRow, &BenchFrameDS::SetRow>(L"Row");
        // Also leaves the last item, "Row 9", as the current one, so the combo boxes have
        // something to show from the start.
        for (int i = 0; i < 10; ++i) row = *rows.AddItem(Str::Format(L"Row %d", i));
    }
    // Called through the onStartUp binding of the frame. The document only refers to command-0 to
    // command-299 and does not describe them; they are created here, with the number in the name
    // added to firstCommand.
    void OnStartUp() {
        ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
        auto* factory = manager->GetInterface<_ICmnUI_UIItemFactory>();
        for (int i = 0; i < bars * buttons; ++i)
            factory->CreateTemporaryCommandItem(manager->GetDataContext(),
                                                firstCommand + static_cast<UINT>(i),
                                                Str::Format(L"command-%d", i).c_str());
    }
    int IsOn() const { return isOn; }
    void SetOn(int on) { isOn = on; }
    Str GetName() const { return name; }
    void SetName(const Str& text) { name = text; }
    double GetWidth() const { return width; }
    void SetWidth(double value) { width = value; }
    WCmnUI_List GetRows() { return rows; }
    WCmnUI_ListItem GetRow() { return row; }
    void SetRow(const WCmnUI_ListItem& chosen) { row = chosen; }

private:
    int isOn = 1;
    Str name = L"Name";
    double width = 10;
    WCmnUI_List rows;
    WCmnUI_ListItem row;
};
DataSourceFactory<BenchFrameDS> sourceFactory(L"frame");

// Returns the description of a control: a label, an edit box, a check box, a combo box and a spinner in turn.
std::string Control(const std::string& id, int number) {
    const std::string text = std::to_string(number);
    // With 20 controls, a panel gets four of each kind. Number 7, for example, is a check box,
    // since 7 % 5 is 2.
    switch (number % 5) {
        case 0:
            return "<itemData guid='" + id + "' type='statusText' text='Label " + text + "'/>";
        case 1:
            return "<itemData guid='" + id +
                   "' type='editBox' length='80' "
                   "text='*Bind(DataSource=BenchFrameDS;Path=Name;BindType=TwoWay)'/>";
        case 2:
            return "<itemData guid='" + id + "' type='checkButton' appearance='dialog' userCaption='Check " +
                   text + "' check='*Bind(DataSource=BenchFrameDS;Path=On;BindType=TwoWay)'/>";
        case 3:
            return "<itemData guid='" + id +
                   "' type='comboBox' length='80' items='*Bind(DataSource=BenchFrameDS;Path=Rows)' "
                   "currentItem='*Bind(DataSource=BenchFrameDS;Path=Row;BindType=TwoWay)'/>";
        default:
            return "<itemData guid='" + id +
                   "' type='spinner' length='80' rangeMin='0' rangeMax='100' "
                   "value='*Bind(DataSource=BenchFrameDS;Path=Width;BindType=TwoWay)'/>";
    }
}

std::string Document() {
    // The parts are collected separately because one loop adds to several sections of the
    // document. They are joined at the end in the order the sections have there.
    std::string items, commandBars, dockers, rows, sides[2];
    const auto number = [](int value) { return std::to_string(value); };
    for (int i = 0; i < menus; ++i) {
        // A menu takes two entries that belong together: an item for the menubar and the bar that
        // it opens. flyoutBarRef must match the guid of that bar below.
        items += "<itemData guid='menu-" + number(i) + "' type='flyout' userCaption='Menu " + number(i) +
                 "' flyoutBarRef='entries-" + number(i) + "'/>";
        commandBars += "<commandBarData guid='entries-" + number(i) + "' type='menu' flyout='true'><menu>";
        // Numbers the entries across the menus: entry 3 of menu 2 is command-33.
        for (int k = 0; k < entries; ++k)
            commandBars += "<item guidRef='command-" + number(i * entries + k) + "'/>";
        commandBars += "</menu></commandBarData>";
    }
    commandBars += "<commandBarData guid='main' type='menubar'><menubar dock='top' itemFace='textOnly'>";
    for (int i = 0; i < menus; ++i) commandBars += "<item guidRef='menu-" + number(i) + "'/>";
    commandBars += "</menubar></commandBarData>";
    for (int i = 0; i < bars; ++i) {
        commandBars += "<commandBarData guid='bar-" + number(i) +
                       "' type='toolbar'><toolbar dock='top' itemFace='textOnly'>";
        // Each button has a command of its own, as button 5 of bar 1 is command-35. A new state
        // for the commands thus reaches the whole set of toolbars.
        for (int k = 0; k < buttons; ++k)
            commandBars += "<item guidRef='command-" + number(i * buttons + k) + "'/>";
        commandBars += "</toolbar></commandBarData>";
        // Two toolbars share a row: an even bar opens the host and the odd one after it closes it.
        // The 10 bars make 5 rows.
        if (i % 2 == 0)
            rows += "<dockHost guid='row-" + number(i) +
                    "' orientation='horizontal' categories='toolbar' dock='top'>";
        rows += "<toolbar guidRef='bar-" + number(i) + "' dock='left'/>";
        if (i % 2) rows += "</dockHost>";
    }
    for (int i = 0; i < panels; ++i) {
        dockers += "<dockerData guid='panel-" + number(i) + "' caption='Panel " + number(i) +
                   "'><container dock='fill'>";
        for (int k = 0; k < controls; ++k) {
            const std::string id = "control-" + number(i * controls + k);
            // Passes the number within the panel, not the overall one, so the panels have the same
            // mix of controls.
            items += Control(id, k);
            // Puts four controls side by side: the first opens a container and the fourth closes
            // it. A panel has 5 such rows.
            if (k % 4 == 0) dockers += "<container dock='top'>";
            dockers += "<item guidRef='" + id + "' dock='left'/>";
            if (k % 4 == 3) dockers += "</container>";
        }
        dockers += "</container></dockerData>";
        // Panels with even numbers go to the first side and the others to the second, three on
        // each.
        sides[i % 2] += "<viewHost guid='host-" + number(i) +
                        "' category='view+docker' titleBar='1' dock='fill'><dockerData guidRef='panel-" +
                        number(i) + "'/></viewHost>";
    }
    // Reads sides when it is called, so it must not be used before the loop above has filled them.
    const auto side = [&](int i, const char* dock) {
        return "<dockHost guid='side-" + number(i) +
               "' orientation='vertical' categories='host+view+docker' dock='" + dock + "'>" + sides[i] +
               "</dockHost>";
    };
    return "<uiConfig><applicationInfo name='Bench' framework='Bench' version='22'/><items>" + items +
           "</items><dockers>" + dockers + "</dockers><commandBars>" + commandBars +
           "</commandBars><frame state='frame' caption='Bench' "
           "onStartUp='*Bind(DataSource=BenchFrameDS;Path=OnStartUp)'><templates/>"
           "<container guid='Framework_MainFrame-layout' state='frame' saveLayout='true'><menubar "
           "guidRef='main' dock='top'/>"
           "<dockHost guid='bars' orientation='vertical' categories='toolbar,toolbar+palette' dock='fill'>" +
           rows +
           "<dockHost guid='middle' orientation='horizontal' categories='host+view+docker' dock='fill'>" +
           side(0, "left") +
           "<dockHost guid='documents' orientation='horizontal' categories='host+view+document' "
           "dock='fill'/>" +
           side(1, "right") + "</dockHost></dockHost></container></frame></uiConfig>";
}

// Gives every command a new state whenever `state` has been increased.
class Commands : public CCmdTarget {
public:
    int state = 0;

    const AFX_MSGMAP* GetMessageMap() const override {
        // Built once, at the first call, and shared by later ones. The two entries cover whole
        // ranges of numbers, so 300 commands need no 600 entries.
        static const AFX_MSGMAP map(CCmdTarget::GetMessageMap(),
                                    {OnCommandIds<firstCommand, firstCommand + 299, &Commands::OnCommand>(),
                                     OnUpdateIds<firstCommand, firstCommand + 299, &Commands::OnUpdate>()});
        return &map;
    }

private:
    void OnCommand(UINT) {}
    void OnUpdate(CCmdUI* ui) {
        // The lowest bit of state decides, so adding 1 flips enabling, check mark and text
        // together. No button keeps its looks from one pass to the next, and each needs to be
        // painted again.
        ui->Enable(state & 1);
        ui->SetCheck(state & 1);
        ui->SetText(state & 1 ? L"A" : L"X");
    }
};

// The application with a target for the commands of the document. MeasureUse changes the state
// through the public member.
class Program : public DataboundApp {
public:
    Program() : DataboundApp(L"Bench", true) {}
    void AttachWinApp(CWinApp* app) override {
        // The base class attaches first; afterwards the commands are directed to the member, which
        // lives as long as the program.
        DataboundApp::AttachWinApp(app);
        app->SetCommandTarget(&commands);
    }

    Commands commands;
};

// Travels through a pipe as plain bytes, so it may hold only simple values, no strings or
// pointers. Zero means not measured, which main relies on to notice a failed run.
struct Results {
    double start = 0, memory = 0, resize = 0, updates = 0, workspace = 0;
};

void MeasureStart(Clock::time_point start, Results& results) {
    results.start = Since(start);
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    // Linux gives the peak in KiB, so dividing by 1024 yields MiB. It is read right after the
    // start, before resizing and workspaces can raise it.
    results.memory = static_cast<double>(usage.ru_maxrss) / 1024;
}

void MeasureUse(Program& program, Results& results) {
    HeadlessDisplay& display = HeadlessDisplay::Get();
    CWnd* const frame = program.GetMainWnd();
    constexpr int times = 100;
    auto from = Clock::now();
    for (int i = 0; i < times; ++i) {
        // Alternates between 1400 x 900 and 1600 x 1000, so each call brings a new size and a new
        // layout. The last repetition is odd and leaves the window at 1600 x 1000.
        frame->SetWindowPos(nullptr, 0, 0, i % 2 ? 1600 : 1400, i % 2 ? 1000 : 900, SWP_NOZORDER);
        display.Run();
    }
    results.resize = Since(from) / times;

    auto* const manager = program.GetFrameworkManager()->GetInterface<IUserInterfaceMgr>();
    from = Clock::now();
    for (int i = 0; i < times; ++i) {
        // Must precede the idle update, which would otherwise find the commands unchanged and have
        // little to paint.
        ++program.commands.state;
        manager->OnIdleUpdate();
        display.Run();
    }
    // Turns 100 passes over 300 commands into changes a second. If they took 60 ms, that would be
    // 30,000 / 60 * 1000 = 500,000.
    results.updates = times * bars * buttons / Since(from) * 1000;

    auto* const workspaces = program.GetFrameworkManager()->GetInterface<IWorkspaceManager>();
    const Str names[] = {workspaces->GetCurrent(), L"Other"};
    workspaces->CreateWorkspace(names[1], names[0], {}, {});
    constexpr int changes = 20;
    from = Clock::now();
    // Starts at 1, so the first switch goes to the new workspace and not to the current one. After
    // 20 switches the program is back where it began.
    for (int i = 1; i <= changes; ++i) {
        // An abort leaves the pipe without results. Launch then returns zeros, and main reports
        // that the program did not run.
        if (workspaces->SwitchTo(names[i % 2], 1, 1) != 0) std::abort();
        display.Run();
    }
    results.workspace = Since(from) / changes;
    // Ends the program from within, so that Run returns and RunProgram can send the results.
    IAppFramework::GetInstance().ExitApp();
}

// Runs in the process that `Launch` starts, and writes the results to the pipe `end`. `start`: the time of
// the launch, on a clock shared by all processes. `isUsed` false: exits as soon as the start is measured.
int RunProgram(int end, Clock::time_point start, bool isUsed) {
    DisplayMonitor monitor;
    monitor.bounds = monitor.workArea = CRect(0, 0, 1600, 1000);
    monitor.primary = true;
    IDisplay::Set(std::make_unique<HeadlessDisplay>(std::vector{monitor}));
    Results results;
    {
        Program program;
        // Queued before Run, since nothing after that call happens until the program ends. The
        // step takes the start time first, before anything else is measured.
        HeadlessDisplay::Get().QueueStep([&] {
            MeasureStart(start, results);
            // Leaves at once, without destructors or the closing of windows, as these are of no
            // interest for a start. The exit code is 0 if the results could be written.
            if (!isUsed) _exit(write(end, &results, sizeof results) < 0);
            MeasureUse(program, results);
        });
        program.Run();
    }
    _exit(write(end, &results, sizeof results) < 0);
}

// Starts the program with a new profile in `folder`.
Results Launch(const std::filesystem::path& folder, bool isUsed) {
    constexpr char program[] = "/proc/self/exe";
    // Removes what an earlier launch saved, so each start begins without a stored layout and the
    // times can be compared.
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    // The child inherits the environment, so this has to be set before it is started.
    setenv("TMS_PROFILE_DIR", folder.c_str(), 1);
    int ends[2];
    Results results;
    // The results are still all zero here, which counts as a failed launch.
    if (pipe(ends)) return results;
    // The strings are built before vfork, because the child borrows the memory of its parent and
    // may do no more than exec or exit. The time is taken just before, so creating the process
    // counts as part of the launch.
    const std::string end = std::to_string(ends[1]),
                      start = std::to_string(Clock::now().time_since_epoch().count());
    if (const pid_t child = vfork(); child == 0) {
        // The write end of the pipe stays open across exec, so passing its number is enough for
        // the new program to find it.
        execl(program, program, end.c_str(), start.c_str(), isUsed ? "use" : "start", nullptr);
        // Reached only if execl fails. A plain exit would run the exit handlers of the parent in
        // the shared memory.
        _exit(1);
    } else {
        // The parent has to close its copy of the write end. Otherwise read would wait forever for
        // a child that ended without writing.
        close(ends[1]);
        // Anything but a full set of results is replaced by zeros, so half a set is never used.
        if (read(ends[0], &results, sizeof results) != sizeof results) results = {};
        // Waits until the child is gone, since the next launch deletes the profile folder.
        waitpid(child, nullptr, 0);
    }
    close(ends[0]);
    return results;
}

}  // namespace

int main(int count, char** arguments) {
    // Launch starts this same executable with three arguments: the pipe, the start time and the
    // mode. With the program name that makes 4, which tells a child from the first process.
    if (count == 4)
        return RunProgram(std::atoi(arguments[1]),
                          Clock::time_point(Clock::duration(std::atoll(arguments[2]))),
                          std::string_view(arguments[3]) == "use");
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("bench-frame." + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "UIConfig");
    // The temporary stream is closed at the end of the statement, so the document is complete
    // before a child reads it.
    std::ofstream(folder / "UIConfig/BenchUI.xml") << Document();
    setenv("TMS_APP_DIR", folder.c_str(), 1);
    // The first launch supplies all the results; the later ones stop after the start and can only
    // improve that time.
    Results results = Launch(folder / "profile", true);
    for (int i = 0; i < 20; ++i)  // keeps the shortest time, since other programs may delay a start
        results.start = std::min(results.start, Launch(folder / "profile", false).start);
    // The children have ended by now, as Launch waits for each, so nothing uses the folder any
    // more.
    std::filesystem::remove_all(folder);
    // A start that failed, even one of the 20 repetitions, returns 0. std::min keeps that value,
    // so it is noticed here and is not reported as a very fast launch.
    if (!results.start || !results.updates) return std::puts("the program did not run"), 1;
    Report("launch to the first painted frame", results.start, "ms", AtMost(45));
    Report("memory at the peak", results.memory, "MiB", AtMost(35));
    Report("a new size, laid out and painted", results.resize, "ms", AtMost(2.7));
    Report("commands changed and repainted", results.updates, "a second", AtLeast(450'000));
    Report("workspace saved, the other one loaded, laid out and painted", results.workspace, "ms", AtMost(8));
    return areLimitsKept ? 0 : 1;
}
