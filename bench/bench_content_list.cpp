// Measures a contentListBox with 100,000 rows of three controls each. Expected: it opens in 10 ms, scrolls by
// a page in 5 ms, and closes in 10 ms after it was scrolled from the first row to the last.

#include "bench/own-dialog.h"
#include "xplatform/lists/ContentListBox.h"

#include <benchmark/benchmark.h>

#include <stdlib.h>

namespace {

using Str = TmsStringT<wchar_t>;
using Row = unsigned long long;

// Counts the calls of MakeRow. It is global because the factory creates the data source, so the
// benchmarks have no object to ask.
int rowsAsked = 0;

class ContentBenchDS : public DataSource<ContentBenchDS> {
public:
    void FillDataSourceMap() {
        RegisterProperty<&ContentBenchDS::GetSize>(L"Size");
        RegisterProperty<&ContentBenchDS::GetItem>(L"Item");
    }

private:
    // The value of the property is itself a function: the list receives a delegate and calls it to
    // learn the number of rows. Item works the same way, with the row number as the argument.
    TmsUtils::Any GetSize() { return TmsUtils::MakeDelegate<&ContentBenchDS::CountRows>(this); }
    TmsUtils::Any GetItem() { return TmsUtils::MakeDelegate<&ContentBenchDS::MakeRow>(this); }
    Row CountRows() { return 100'000; }
    // Parses a new document for each call and keeps nothing, so a row that is asked for twice
    // costs twice and is counted twice.
    WXmlNode MakeRow(Row row) {
        ++rowsAsked;
        WXmlDoc document;
        document.LoadFromString(Str::Format(
            L"<itemData><container type='listItemComposite' borders='1'>"
            L"<itemData type='checkButton' dock='left' "
            L"uncheckedResource='2cc57a3b-b7d6-4f4e-a2ef-9a2f2cf1a3b1'/>"
            L"<itemData type='caption' text='Row number %d'/><itemData type='button' dock='right' "
            L"guid='2cc57a3b-b7d6-4f4e-a2ef-9a2f2cf1a3b1'/></container></itemData>",
            static_cast<int>(row)));
        return document.GetRootNode();
    }
};
// Constructed before main starts, so the source is registered by the time a dialog with bindings
// to it is opened.
const DataSourceFactory<ContentBenchDS> sourceFactory(L"frame");

class Program : public OwnDialog {
public:
    Program()
        : OwnDialog(
              L"<itemData guid='list' type='contentListBox' iconSize='24' minHeight='800' "
              L"navigableItemMode='composite' virtualSize='*Bind(DataSource=ContentBenchDS;Path=Size)' "
              L"virtualIndexToItem='*Bind(DataSource=ContentBenchDS;Path=Item)'/>",
              L"<item guidRef='list' dock='fill'/>") {}

    // Hides the Open of the base class and calls it first. The handle is fetched anew each time,
    // since closing the dialog ends the former window; Scroll depends on it.
    void Open() {
        OwnDialog::Open();
        using Framework::UI::Experimental::WContentListBox;
        list = GetItem<WContentListBox>(L"list").GetPlatformElement()->GetHandle().GetWindow();
    }
    bool Scroll(int code) {  // false: the list could not scroll any further
        const int former = GetScrollPos(list, SB_VERT);
        SendMessageW(list, WM_VSCROLL, static_cast<WPARAM>(code), 0);
        // Paints at once instead of leaving it to a later message, so the time of a scroll
        // includes drawing the new rows.
        UpdateWindow(list);
        return GetScrollPos(list, SB_VERT) != former;
    }

private:
    HWND list = nullptr;
};

void Open(benchmark::State& state) {
    Program program;
    for (auto _ : state) {
        program.Open();
        state.PauseTiming();
        program.Close();
        state.ResumeTiming();
    }
}

void Page(benchmark::State& state) {
    Program program;
    program.Open();
    // Forgets the rows that were made while opening, so the counter covers scrolling alone.
    rowsAsked = 0;
    // At the last row the position no longer changes, and the list jumps back to the top. The loop
    // can thus run for as many iterations as the library wants.
    for (auto _ : state)
        if (!program.Scroll(SB_PAGEDOWN)) program.Scroll(SB_TOP);
    // Divides the count by the number of iterations, which gives the rows made per page.
    state.counters["rows"] = benchmark::Counter(rowsAsked, benchmark::Counter::kAvgIterations);
}

void CloseAfterAllRows(benchmark::State& state) {
    Program program;
    for (auto _ : state) {
        state.PauseTiming();
        program.Open();
        // Visits all pages before the clock resumes, so closing has to deal with whatever the list
        // kept on the way.
        while (program.Scroll(SB_PAGEDOWN)) {
        }
        state.ResumeTiming();
        program.Close();
    }
}

}  // namespace

BENCHMARK(Open)->Unit(benchmark::kMillisecond);
BENCHMARK(Page)->Unit(benchmark::kMillisecond);
// The iterations are fixed because the library counts only the time that is not paused. Left to
// itself, it would repeat the long scroll through 100,000 rows until enough closing time had added
// up.
BENCHMARK(CloseAfterAllRows)->Unit(benchmark::kMillisecond)->Iterations(3);

int main(int argc, char** argv) {
    // Must come before a dialog is opened, hence a main function of its own.
    setenv("TMS_HEADLESS", "1", 1);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
