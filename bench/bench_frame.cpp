// A program with a menu bar of 8 menus, 10 toolbars of 30 buttons and 6 panels of 20 controls at 1600 x 1000:
// how soon its window stands painted, what it takes of memory, how fast it follows a new size, and 300
// commands that all change. Ends with 1 when one of the limits is broken.

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "bench/report.h"
#include "binding/IDataContext.h"
#include "core/AppFramework.h"
#include "core/DataboundAppHost.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/display.h"
#include "platform/host/workspaces.h"
#include "platform/mfc.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Clock = std::chrono::steady_clock;

constexpr UINT firstCommand = 33000;
constexpr int bars = 10, buttons = 30, menus = 8, entries = 15, panels = 6, controls = 20;

double Since(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

class BenchFrameDS : public DataSource<BenchFrameDS> {
public:
    void FillDataSourceMap() {
        RegisterMethod<&BenchFrameDS::OnStartUp>(L"OnStartUp");
        RegisterIntProperty<&BenchFrameDS::IsOn>(L"On");
    }
    void OnStartUp() {
        ICmnUI_FrameWrkMgr* manager = GetFrameworkManager();
        auto* factory = manager->GetInterface<_ICmnUI_UIItemFactory>();
        for (int i = 0; i < bars * buttons; ++i)
            factory->CreateTemporaryCommandItem(manager->GetDataContext(),
                                                firstCommand + static_cast<UINT>(i),
                                                Str::Format(L"command-%d", i).c_str());
    }
    int IsOn() const { return 1; }
};
DataSourceFactory<BenchFrameDS> sourceFactory(L"frame");

std::string Document() {
    std::string items, commandBars, dockers, rows, pages;
    const auto number = [](int value) { return std::to_string(value); };
    for (int i = 0; i < menus; ++i) {
        items += "<itemData guid='menu-" + number(i) + "' type='flyout' userCaption='Menu " + number(i) +
                 "' flyoutBarRef='entries-" + number(i) + "'/>";
        commandBars += "<commandBarData guid='entries-" + number(i) + "' type='menu' flyout='true'><menu>";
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
        for (int k = 0; k < buttons; ++k)
            commandBars += "<item guidRef='command-" + number(i * buttons + k) + "'/>";
        commandBars += "</toolbar></commandBarData>";
        rows += "<toolbar guidRef='bar-" + number(i) + "' dock='top'/>";
    }
    for (int i = 0; i < panels; ++i) {
        dockers += "<dockerData guid='panel-" + number(i) + "' caption='Panel " + number(i) +
                   "'><container guid='page-" + number(i) + "' dock='fill'>";
        for (int k = 0; k < controls; ++k) {
            const std::string id = "control-" + number(i * controls + k);
            items +=
                "<itemData guid='" + id +
                "' type='checkButton' userCaption='Control' check='*Bind(DataSource=BenchFrameDS;Path=On)'/>";
            dockers += "<item guidRef='" + id + "' dock='top'/>";
        }
        dockers += "</container></dockerData>";
        pages += "<dockerData guidRef='panel-" + number(i) + "'/>";
    }
    return "<uiConfig><applicationInfo name='Bench' framework='Bench' version='22'/><items>" + items +
           "</items><dockers>" + dockers + "</dockers><commandBars>" + commandBars +
           "</commandBars><frame state='frame' caption='Bench' "
           "onStartUp='*Bind(DataSource=BenchFrameDS;Path=OnStartUp)'><templates/>"
           "<container guid='Framework_MainFrame-layout' state='frame'><menubar guidRef='main' dock='top'/>" +
           rows +
           "<dockHost guid='panels' orientation='horizontal' categories='host+view+docker' dock='fill'>"
           "<viewHost guid='host' category='view+docker' tabString='1' titleBar='1' dock='right'>" +
           pages + "</viewHost></dockHost></container></frame></uiConfig>";
}

// Says something else about every command each time.
class Commands : public CCmdTarget {
public:
    int state = 0;

    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(CCmdTarget::GetMessageMap(),
                                    {OnCommandIds<firstCommand, firstCommand + 299, &Commands::OnCommand>(),
                                     OnUpdateIds<firstCommand, firstCommand + 299, &Commands::OnUpdate>()});
        return &map;
    }

private:
    void OnCommand(UINT) {}
    void OnUpdate(CCmdUI* ui) {
        ui->Enable(state & 1);
        ui->SetCheck(state & 1);
        ui->SetText(state & 1 ? L"Abc" : L"Xyz");
    }
};

class Program : public IDataboundAppHost,
                public IDataboundAppInfo,
                public IStartupNotice,
                public ITamsoCmn_App {
public:
    int Run() {
        TmsComponent::SetAppInterface(this);
        DATABOUNDAPP_INITDATA data;
        data.host = this;
        data.applicationName = L"Bench";
        data.workspaceManager = &workspaces;
        const int code = IAppFramework::GetInstance().RunDataboundApp(data);
        TmsComponent::SetAppInterface(nullptr);
        return code;
    }
    void AttachWinApp(CWinApp* app) override { app->SetCommandTarget(&commands); }
    void OnApplicationExit() override {}
    IStartupNotice* GetStartupNotice() override { return this; }
    bool IsSingleDocumentMode() override { return false; }
    HINSTANCE GetPrevInstance() override { return nullptr; }
    int GetShowCommand() override { return SW_SHOWNORMAL; }
    const wchar_t* GetCommandLine() override { return L""; }
    IDataboundAppInfo* GetAppInfo() override { return this; }
    void GetAppKey(Str& key) override { key = L"Bench"; }
    void ShowText(const wchar_t*) override {}
    void Done() override {}
    CWnd* GetMainWnd() override {
        return ::GetFrameworkManager() ? ::GetFrameworkManager()->GetFrameWnd() : nullptr;
    }
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override { return ::GetFrameworkManager(); }
    IDataContext* GetDataContext() override {
        return ::GetFrameworkManager() ? ::GetFrameworkManager()->GetDataContext() : nullptr;
    }
    TmsPref::GenericPrefs* GetPreferences() override { return CAppPrefManager::GetInstance().GetStore(); }
    Str GetMessageBoxCaption() override { return L"Bench"; }

    Commands commands;

private:
    WorkspaceManager workspaces{L"Bench"};
};

struct Results {
    double start = 0, memory = 0, resize = 0, updates = 0;
};

// What the child process measures while its program runs.
void Measure(Program& program, Clock::time_point start, Results& results) {
    results.start = Since(start);
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    results.memory = static_cast<double>(usage.ru_maxrss) / 1024;

    HeadlessDisplay& display = HeadlessDisplay::Get();
    CWnd* const frame = program.GetMainWnd();
    constexpr int times = 100;
    auto from = Clock::now();
    for (int i = 0; i < times; ++i) {
        frame->SetWindowPos(nullptr, 0, 0, i % 2 ? 1600 : 1400, i % 2 ? 1000 : 900, SWP_NOZORDER);
        display.Run();
    }
    results.resize = Since(from) / times;

    auto* const manager = program.GetFrameworkManager()->GetInterface<IUserInterfaceMgr>();
    from = Clock::now();
    for (int i = 0; i < times; ++i) {
        ++program.commands.state;
        manager->OnIdleUpdate();
        display.Run();
    }
    results.updates = times * bars * buttons / Since(from) * 1000;
    IAppFramework::GetInstance().ExitApp();
}

// The program itself. `start` is when it was launched, by the clock of the whole machine.
int RunProgram(int end, Clock::time_point start) {
    DisplayMonitor monitor;
    monitor.bounds = monitor.workArea = CRect(0, 0, 1600, 1000);
    monitor.primary = true;
    IDisplay::Set(std::make_unique<HeadlessDisplay>(std::vector{monitor}));
    TmsUtl::DelayInitRegistrar::RunStartup();
    Results results;
    {
        Program program;
        HeadlessDisplay::Get().Then([&] { Measure(program, start, results); });
        program.Run();
    }
    _exit(write(end, &results, sizeof results) < 0);
}

Results Launch(const char* program) {
    int ends[2];
    Results results;
    if (pipe(ends)) return results;
    const std::string end = std::to_string(ends[1]),
                      start = std::to_string(Clock::now().time_since_epoch().count());
    if (const pid_t child = vfork(); child == 0) {
        execl(program, program, end.c_str(), start.c_str(), nullptr);
        _exit(1);
    } else {
        close(ends[1]);
        if (read(ends[0], &results, sizeof results) != sizeof results) results = {};
        waitpid(child, nullptr, 0);
    }
    close(ends[0]);
    return results;
}

}  // namespace

int main(int count, char** arguments) {
    if (count == 3)
        return RunProgram(std::atoi(arguments[1]),
                          Clock::time_point(Clock::duration(std::atoll(arguments[2]))));
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("bench-frame." + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "UIConfig");
    std::ofstream(folder / "UIConfig/BenchUI.xml") << Document();
    setenv("TMS_APP_DIR", folder.c_str(), 1);
    setenv("TMS_PROFILE_DIR", folder.c_str(), 1);
    const Results results = Launch("/proc/self/exe");
    std::filesystem::remove_all(folder);
    if (!results.updates) return std::puts("the program did not run"), 1;
    Report("launch to the first painted frame", results.start, "ms", results.start <= 50);
    Report("memory at the peak", results.memory, "MiB", results.memory <= 60);
    Report("a new size, laid out and painted", results.resize, "ms", results.resize <= 6);
    Report("commands changed and repainted", results.updates, "a second", results.updates >= 300'000);
    return allKept ? 0 : 1;
}
