// Measures bindings to a data source that changes often. Expected: 60 million updates per second for 10,000
// bindings to a number, 5 million for a text, and 3 million for expressions over three properties. A document
// with 5,000 items is loaded and checked, and all captions are read, in 50 ms.

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <deque>

#include "binding/CreateBind.h"
#include "binding/DataContext.h"
#include "binding/TamsoBinding.h"
#include "core/AppFrameWrkMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace {

using Str = TmsStringT<wchar_t>;

// One iteration makes changes * members = 1,000,000 updates. At the expected 60 million a second
// for numbers, an iteration therefore takes about 17 ms.
constexpr int members = 10'000, changes = 100;

class ModelDS : public DataSource<ModelDS> {
public:
    void FillDataSourceMap() {
        RegisterIntProperty<&ModelDS::GetNumber>(L"Number");
        RegisterIntProperty<&ModelDS::GetOn>(L"On");
        RegisterIntProperty<&ModelDS::GetVisible>(L"Visible");
        RegisterStringProperty<&ModelDS::GetText>(L"Text");
    }
    int GetNumber() const { return number; }
    int GetOn() const { return 1; }
    int GetVisible() const { return 1; }
    // The lowest bit of number picks the text, so two changes in a row never give the same one.
    // Both texts have 20 characters, which keeps the cost of each change equal.
    Str GetText() const { return texts[number & 1]; }
    // The number must grow before the listeners are notified, or a listener that reads the
    // property at once would get the former value.
    void Change(const Str& name) {
        ++number;
        UpdateListeners(name);
    }

private:
    int number = 0;
    Str texts[2] = {L"a text of twenty let", L"another one of twent"};
};

template <class T>
void Follow(benchmark::State& state, const wchar_t* bindText, const wchar_t* property) {
    DataContext context(static_cast<ICmnUI_FrameWrkMgr*>(nullptr), L"Bench", L"bench", nullptr);
    auto* const model = ModelDS::CreateDataSourceInstance(context.GetDataSourceProvider());
    // The source joins the context before a bind is created, because the bind texts refer to it by
    // the name ModelDS.
    context.AddDataSource(model);
    std::vector<std::unique_ptr<Framework::IDataBind<T>>> binds;
    // Declared after binds, so the controls are destroyed first, also on the early return below.
    std::deque<ITamsoBinding<T>> controls(members);
    for (ITamsoBinding<T>& control : controls) {
        binds.emplace_back(Framework::CreateDataBind<T>(&context, bindText));
        if (!binds.back()) return state.SkipWithError("no bind");
        control.EstablishBind(*binds.back());
        control.InitValue();
    }
    // Converted once, outside the timed loop, so that building the string is not measured.
    const Str name = property;
    for (auto _ : state)
        for (int i = 0; i < changes; ++i) {
            model->Change(name);
            for (ITamsoBinding<T>& control : controls) control.Update(false);
        }
    // Reads the value straight from a bind, past the controls, and compares it with what a control
    // holds. The last bind and the first control may be mixed here because all were created from
    // the same text.
    T last{};
    binds.back()->Read(last);
    if (!(controls.front().GetValue() == last)) state.SkipWithError("not up to date");
    state.SetItemsProcessed(state.iterations() * changes * members);
    controls.clear();
}

void Numbers(benchmark::State& state) {
    Follow<int>(state, L"*Bind(DataSource=ModelDS;Path=Number)", L"Number");
}
void Texts(benchmark::State& state) { Follow<Str>(state, L"*Bind(DataSource=ModelDS;Path=Text)", L"Text"); }
// Changes announces Number alone; On and Visible keep the value 1, so the condition has the same
// result throughout and the outcome varies with Number.
void Expressions(benchmark::State& state) {
    Follow<int>(state,
                L"*If(*And(*Bind(DataSource=ModelDS;Path=On),*Bind(DataSource=ModelDS;Path=Visible)),"
                L"*Mult(*Bind(DataSource=ModelDS;Path=Number),2),0)",
                L"Number");
}
BENCHMARK(Numbers)->Unit(benchmark::kMillisecond);
BENCHMARK(Texts)->Unit(benchmark::kMillisecond);
BENCHMARK(Expressions)->Unit(benchmark::kMillisecond);

void LoadDocument(benchmark::State& state) {
    constexpr int items = 5'000;
    Str text = L"<uiConfig><applicationInfo name='Bench' framework='Bench' version='22'/><items>";
    for (int i = 0; i < items; ++i)
        text += Str::Format(
            L"<itemData guid='item-%d' type='button' userCaption='Item number %d' "
            L"enable='*Bind(DataSource=ModelDS;Path=On)'/>",
            i, i);
    text += L"</items></uiConfig>";
    std::vector<WCmnUI_Guid> guids;
    for (int i = 0; i < items; ++i) guids.emplace_back(Str::Format(L"item-%d", i));
    // Each iteration builds a manager of its own, so no item is left over from the iteration
    // before. Destroying the manager is part of the measured time.
    for (auto _ : state) {
        WAppFrameWrkMgr manager{nullptr};
        WAppUIConfig& config = manager.GetFrameWorkMgrPriv()->GetAppUIConfig();
        config.GetDoc().LoadFromString(text);
        config.ValidateApplicationInfo();
        size_t length = 0;
        for (const WCmnUI_Guid& guid : guids)
            length += manager.GetDataContext()->GetGIPMgr()->GetItemProperties(guid).GetCaption().GetLength();
        // The shortest caption, "Item number 0", has 13 characters, so 5,000 captions have at
        // least 65,000 together. A smaller sum means that some were not loaded.
        if (length < items * 13) state.SkipWithError("captions are missing");
    }
}
BENCHMARK(LoadDocument)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    // Set before a benchmark runs; the last argument replaces a value that the environment may
    // already have.
    setenv("TMS_HEADLESS", "1", 1);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
