// Items over a document: a dialog of 100 bound controls opens, is laid out and painted in under 15 ms, and an
// idle pass over 300 items that have nothing new takes under 0.1 ms.

#include "binding/IDataContext.h"
#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/bindery.h"
#include "platform/display.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

#include <benchmark/benchmark.h>

#include <stdlib.h>

namespace {

using Str = TmsStringT<wchar_t>;

class BenchDS : public DataSource<BenchDS> {
public:
    void FillDataSourceMap() {
        RegisterProperty<&BenchDS::IsOn>(L"On");
        RegisterProperty<&BenchDS::IsEnabled>(L"Enabled");
    }

private:
    int IsOn() const { return 0; }
    int IsEnabled() const { return 1; }
};
DataSourceFactory<BenchDS> sourceFactory(L"frame");

// Rows of ten bound controls.
class Program {
public:
    explicit Program(int controls) {
        Str items, rows;
        for (int i = 0; i < controls; ++i) {
            items += Str::Format(
                L"<itemData guid='i%d' type='%s' userCaption='Control %d' "
                L"check='*Bind(DataSource=BenchDS;Path=On)' "
                L"enable='*Bind(DataSource=BenchDS;Path=Enabled)'/>",
                i, i % 2 ? L"button" : L"checkButton", i);
            if (i % 10 == 0)
                rows += Str::Format(L"%s<container guid='r%d' dock='top'>", i ? L"</container>" : L"", i);
            rows += Str::Format(L"<item guidRef='i%d' dock='left'/>", i);
        }
        auto& priv = *manager.GetFrameWorkMgrPriv();
        priv.GetAppUIConfig().GetDoc().LoadFromString(
            Str::Format(L"<uiConfig><items>%s</items><dialogs><dialog guid='window' "
                        L"modeless='true'><container guid='content'>%s"
                        L"</container></container></dialog></dialogs></uiConfig>",
                        items, rows));
        priv.GetUserUIConfig().GetDoc().LoadFromString(L"<uiConfig/>");
        manager.StartupFinished();
    }
    ~Program() {
        uiMgr.CloseAllFrames();
        HeadlessDisplay::Get().Reset();
    }

    void Open() {
        uiMgr.ShowDialog(L"window", manager.GetDataContext());
        HeadlessDisplay::Get().Run();
    }
    void Close() {
        uiMgr.CloseAllFrames();
        HeadlessDisplay::Get().Run();
    }
    void Idle() { uiMgr.OnIdleUpdate(); }

private:
    WAppFrameWrkMgr manager{nullptr};
    WUserInterfaceMgr& uiMgr = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
};

void OpenDialogOf100Controls(benchmark::State& state) {
    Program program(100);
    for (auto _ : state) {
        program.Open();
        state.PauseTiming();
        program.Close();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenDialogOf100Controls)->Unit(benchmark::kMillisecond);

void IdleOver300Items(benchmark::State& state) {
    Program program(300);
    program.Open();
    for (int i = 0; i < 3; ++i) program.Idle();
    for (auto _ : state) program.Idle();
}
BENCHMARK(IdleOver300Items)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    char profile[] = "/tmp/tamso-bench.XXXXXX";
    if (!mkdtemp(profile)) return 1;
    setenv("TMS_PROFILE_DIR", profile, 1);
    setenv("TMS_HEADLESS", "1", 1);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
