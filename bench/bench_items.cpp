// Measures controls with bound properties. Expected: 15 ms for opening and painting a dialog with 100
// controls, and 0.1 ms for an idle update of 300 unchanged controls.

#include "bench/own-dialog.h"

#include <benchmark/benchmark.h>

#include <stdlib.h>

#include <filesystem>

namespace {

using Str = TmsStringT<wchar_t>;

// Every control built here binds its check and enable state to this source, whose getters return
// constants, so no idle update finds a changed value. Items supplies the commands and RowsOfTen
// the layout that refers to them by guid; OwnDialog takes both texts. The two benchmarks then time
// opening the dialog and one idle pass, and main gives them a temporary profile.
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

Str Items(int controls) {
    Str items;
    for (int i = 0; i < controls; ++i)
        items += Str::Format(
            L"<itemData guid='i%d' type='%s' userCaption='Control %d' "
            L"check='*Bind(DataSource=BenchDS;Path=On)' enable='*Bind(DataSource=BenchDS;Path=Enabled)'/>",
            i, i % 2 ? L"button" : L"checkButton", i);
    return items;
}
// For 20 controls, i = 0 opens r0, i = 10 closes r0 and opens r10, and the end closes r10. With 0
// controls the closing tag would have no opening one.
Str RowsOfTen(int controls) {
    Str rows;
    for (int i = 0; i < controls; ++i) {
        if (i % 10 == 0)
            rows += Str::Format(L"%s<container guid='r%d' dock='top'>", i ? L"</container>" : L"", i);
        rows += Str::Format(L"<item guidRef='i%d' dock='left'/>", i);
    }
    return rows + L"</container>";
}

void OpenDialogOf100Controls(benchmark::State& state) {
    OwnDialog program(Items(100), RowsOfTen(100));
    for (auto _ : state) {
        program.Open();
        state.PauseTiming();
        program.Close();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenDialogOf100Controls)->Unit(benchmark::kMillisecond);

void IdleOver300Items(benchmark::State& state) {
    OwnDialog program(Items(300), RowsOfTen(300));
    program.Open();
    // The first updates may still have work to do after opening, so they run before the measured
    // loop.
    for (int i = 0; i < 3; ++i) program.uiMgr.OnIdleUpdate();
    for (auto _ : state) program.uiMgr.OnIdleUpdate();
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
    std::filesystem::remove_all(profile);
}
