// Measures lists with many rows. Expected with a million virtual rows that have a picture and two texts: the
// list opens in at most 10 ms and scrolls at least 2,500 pages per second. The process needs at most 40 MiB.
// Expected with 100,000 rows from a document: the rows are read and shown in at most 0.4 s. Selecting all of
// them takes at most 0.1 s, and the list writes the selection only once.
//
// To measure another control, add it to `controls`.

#include "bench/own-dialog.h"
#include "core/PlatformCreators.h"
#include "platform/elements.h"
#include "platform/kernel/text.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include <stdlib.h>
#include <unistd.h>

namespace {

using Str = TmsStringT<wchar_t>;
using Number = unsigned long long;

// Registers four benchmarks for each entry of controls and runs them against one kind of data
// source, ListBenchDS. A Program puts the entry's attributes into a dialog, either with delegates
// that supply a million rows on request or with rows from an XML document. Its Open looks up the
// list's window, which the benchmarks then drive with messages and keys. main creates the profile
// folder and sets the environment first, because WriteDocument puts its rows there.
constexpr CSize size(600, 800);
constexpr int rowHeight = 20, virtualRows = 1'000'000, documentRows = 100'000;

// Both attribute texts are pasted into one itemData element that already has a guid, so they must
// be valid there. name becomes the first part of the benchmark's name, such as listBoxEx/Pages.
struct Control {
    const char* name;
    const wchar_t* item;     // attributes of the control, without those that Program adds
    const wchar_t* columns;  // attributes for the columns
};
constexpr Control controls[] = {
    {"listBoxEx",
     L"type='listBoxEx' multipleSelect='1' iconSize='20' customSize='(600,800)' headersVisible='0'",
     L"headerItems='*Bind(DataSource=ListBenchDS;Path=Columns)'"},
};
constexpr const wchar_t* virtualBinds =
    L"virtualSize='*Bind(DataSource=ListBenchDS;Path=Size)' "
    L"virtualIndexToItem='*Bind(DataSource=ListBenchDS;Path=IndexToItem)' "
    L"virtualIndexToKey='*Bind(DataSource=ListBenchDS;Path=IndexToKey)'";

class ListBenchDS : public DataSource<ListBenchDS> {
public:
    ListBenchDS() {
        // The xpath values name the attributes that MakeRow and WriteDocument fill.
        columns.LoadFromString(
            L"<container><itemData text='Name' xpath='@text' length='50%'/><itemData text='Value' "
            L"xpath='@value'/></container>");
        row.LoadFromString(L"<itemData icon='guid://StockIcon::Info' text='' value=''/>");
    }
    void FillDataSourceMap() {
        RegisterProperty<&ListBenchDS::GetColumns>(L"Columns");
        RegisterProperty<&ListBenchDS::GetItems>(L"Items");
        RegisterReadWriteProperty<&ListBenchDS::GetSelection, &ListBenchDS::SetSelection>(L"Selection");
        RegisterProperty<&ListBenchDS::GetSize>(L"Size");
        RegisterProperty<&ListBenchDS::GetIndexToItem>(L"IndexToItem");
        RegisterProperty<&ListBenchDS::GetIndexToKey>(L"IndexToKey");
    }

    WXmlDoc rows;
    WXmlNode selection;
    int writes = 0;

private:
    WXmlNode GetColumns() { return columns.GetRootNode(); }
    WXmlNode GetItems() { return rows.GetRootNode(); }
    WXmlNode GetSelection() { return selection; }
    void SetSelection(const WXmlNode& node) {
        // The node is stored before the listeners are told, so that one that reads Selection gets
        // the new value.
        selection = node;
        ++writes;
        UpdateListeners(L"Selection");
    }
    TmsUtils::Any GetSize() { return TmsUtils::MakeDelegate<&ListBenchDS::CountRows>(this); }
    TmsUtils::Any GetIndexToItem() { return TmsUtils::MakeDelegate<&ListBenchDS::MakeRow>(this); }
    TmsUtils::Any GetIndexToKey() { return TmsUtils::MakeDelegate<&ListBenchDS::MakeKey>(this); }

    Number CountRows() { return virtualRows; }
    // Returns the same node for all rows, filled with the texts of the requested row.
    WXmlNode MakeRow(Number number) {
        const WXmlNode node = row.GetRootNode();
        // %d takes an int, hence the casts; numbers below 1,000,000 fit. A caller that keeps the
        // node sees these texts change with the next request. Row 2000 gets "Row number 2000" and
        // "46 units", as 2000 - 2 * 977 = 46.
        node.Attribute(L"@text").SetString(Str::Format(L"Row number %d", static_cast<int>(number)));
        node.Attribute(L"@value").SetString(Str::Format(L"%d units", static_cast<int>(number % 977)));
        return node;
    }
    Str MakeKey(Number number) { return Str::Format(L"%d", static_cast<int>(number)); }

    WXmlDoc columns, row;
};
DataSourceFactory<ListBenchDS> sourceFactory(L"frame");

class Program : public OwnDialog {
public:
    Program(const Control& control, bool isVirtual)
        : OwnDialog(
              Str::Format(L"<itemData guid='list' %s %s items='*Bind(DataSource=ListBenchDS;Path=Items)' "
                          L"currentSelection='*Bind(DataSource=ListBenchDS;Path=Selection;BindType="
                          L"TwoWay;UpdateType=Immediate)' %s/>",
                          control.item, control.columns, isVirtual ? virtualBinds : L""),
              L"<item guidRef='list' dock='fill'/>") {
        // Makes list boxes come from CreatePlatformListBoxControl. The constructor sets this, so
        // it holds before Open is called on a Program; nothing here resets it afterwards.
        Framework::UI::Experimental::GetPlatformElementCreators().listBoxControl = [](auto&&... arguments) {
            return Framework::UI::ElementCreation::CreatePlatformListBoxControl(
                std::forward<decltype(arguments)>(arguments)...);
        };
    }

    // The handle is looked up after each opening, as a former one may belong to a closed window.
    // The list is docked to fill the dialog, so the window at the dialog's center is the list.
    // This lookup is part of the time in OpenVirtual.
    void Open() {
        OwnDialog::Open();
        CRect rect;
        GetWindowRect(uiMgr.GetFrameHandle(L"window", manager.GetDataContext()).GetWindow(), &rect);
        list = WindowFromPoint(rect.CenterPoint());
    }
    void Update() {
        Source().UpdateListeners(L"Items");
        Run();
    }
    void Scroll(int code) {
        // SendMessageW returns when the message is handled, and UpdateWindow paints without
        // waiting for the message queue.
        SendMessageW(list, WM_VSCROLL, static_cast<WPARAM>(code), 0);
        UpdateWindow(list);
    }
    int ScrollPosition() const { return GetScrollPos(list, SB_VERT); }
    ListBenchDS& Source() { return GetSource<ListBenchDS>(L"ListBenchDS"); }

    HWND list = nullptr;
};

double MemoryInMiB() {
    std::ifstream file("/proc/self/statm");
    double all = 0, resident = 0;
    file >> all >> resident;
    return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1024 * 1024);
}

void OpenVirtual(benchmark::State& state, const Control& control) {
    Program program(control, true);
    for (auto _ : state) {
        program.Open();
        state.PauseTiming();
        program.Close();
        state.ResumeTiming();
    }
}

void Pages(benchmark::State& state, const Control& control) {
    Program program(control, true);
    program.Open();
    int last = -1;
    for (auto _ : state) {
        program.Scroll(SB_PAGEDOWN);
        // exchange stores the new position and returns the former one. If both are equal, the last
        // page down did not move the list, which then goes back to the top, so that long runs keep
        // scrolling. Starting at -1 prevents a match on the first pass.
        if (program.ScrollPosition() == std::exchange(last, program.ScrollPosition())) program.Scroll(SB_TOP);
    }
    // One pass is one page, so the items per second in the output are pages per second.
    state.SetItemsProcessed(state.iterations());
    state.counters["MiB"] = MemoryInMiB();
}

// Writes a document with rows into the profile's folder.
Str WriteDocument() {
    // getenv returns null if the variable is not set, so main must set it before the benchmarks
    // run.
    const std::string path = std::string(getenv("TMS_PROFILE_DIR")) + "/rows.xml";
    std::ofstream file(path);
    file << "<container>";
    for (int i = 0; i < documentRows; ++i)
        file << "<itemData guid='row" << i << "' text='Row number " << i << "' value='" << i % 977
             << " units'/>";
    file << "</container>";
    // The stream closes when the function returns, so the file is complete when the caller loads
    // it.
    return TmsPlatform::FromUtf8(path);
}

void ReadAndShow(benchmark::State& state, const Control& control) {
    const Str path = WriteDocument();
    Program program(control, false);
    program.Open();
    for (auto _ : state) {
        program.Source().rows = WXmlDoc();
        program.Source().rows.Load(path);
        program.Update();
    }
}

void SelectAll(benchmark::State& state, const Control& control) {
    Program program(control, false);
    program.Open();
    program.Source().rows.Load(WriteDocument());
    program.Update();
    SetFocus(program.list);
    int writes = 0;
    for (auto _ : state) {
        state.PauseTiming();
        program.display.Key(VK_HOME);
        program.display.Run();
        // Home goes back to the first row and may write the selection, so the count is taken after
        // it. Shift+End then extends the selection from there to the last row.
        const int former = program.Source().writes;
        state.ResumeTiming();
        program.display.Key(VK_END, {VK_SHIFT});
        program.display.Run();
        writes = program.Source().writes - former;
    }
    state.counters["writes"] = writes;
    // Shows how many rows were really selected; a short time with fewer than 100,000 would mean
    // little.
    state.counters["rows"] = static_cast<double>(program.Source().selection.GetNodes(L"itemData").Count());
}

}  // namespace

int main(int argc, char** argv) {
    char profile[] = "/tmp/tamso-bench.XXXXXX";
    if (!mkdtemp(profile)) return 1;
    setenv("TMS_PROFILE_DIR", profile, 1);
    setenv("TMS_HEADLESS", "1", 1);
    for (const Control& control : controls) {
        const std::string name = control.name;
        const auto add = [&](const char* what, auto run) {
            benchmark::RegisterBenchmark((name + "/" + what).c_str(), run, control)
                ->Unit(benchmark::kMillisecond);
        };
        add("OpenVirtual", OpenVirtual);
        add("Pages", Pages);
        add("ReadAndShow", ReadAndShow);
        add("SelectAll", SelectAll);
    }
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    std::filesystem::remove_all(profile);
}
