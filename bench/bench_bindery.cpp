// Measures the notification of many listeners when a property changes often.

#include "platform/bindery/data-source.h"

#include <benchmark/benchmark.h>

namespace {

using Str = TmsStringT<wchar_t>;

constexpr int changes = 100;

class ModelDS : public DataSource<ModelDS> {
public:
    void FillDataSourceMap() { RegisterProperty<&ModelDS::GetValue>(L"Value"); }
    int GetValue() const { return 1; }
};

struct Control {
    int updates = 0;
    void OnChanged() { ++updates; }
    IBroadcaster::Listener GetListener() { return TmsUtils::MakeDelegate<&Control::OnChanged>(this); }
};

struct Scene {
    explicit Scene(size_t count) : controls(count) { model->PostConstruct(); }
    void Connect() {
        for (Control& control : controls) model->Register(control.GetListener(), name);
    }
    void Disconnect() {
        for (Control& control : controls) model->UnRegister(control.GetListener(), name);
    }

    const Str name = L"Value";
    std::unique_ptr<ModelDS> model = std::make_unique<ModelDS>();
    std::vector<Control> controls;
};

void NotifyListeners(benchmark::State& state) {
    Scene scene(static_cast<size_t>(state.range(0)));
    scene.Connect();
    for (auto _ : state)
        for (int i = 0; i < changes; ++i) scene.model->UpdateListeners(scene.name);
    state.SetItemsProcessed(state.iterations() * changes * state.range(0));
}
BENCHMARK(NotifyListeners)->Arg(1)->Arg(10'000)->Unit(benchmark::kMicrosecond);

// Registers and unregisters all listeners, as a page of controls does when it is opened and closed.
void ConnectAndDisconnect(benchmark::State& state) {
    Scene scene(static_cast<size_t>(state.range(0)));
    for (auto _ : state) {
        scene.Connect();
        scene.Disconnect();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(ConnectAndDisconnect)->Arg(8)->Arg(10'000)->Unit(benchmark::kMicrosecond);

// Removes a listener and adds it again between two changes, as when a control is replaced by another one.
void NotifyWhileListenersChange(benchmark::State& state) {
    Scene scene(10'000);
    scene.Connect();
    size_t next = 0;
    for (auto _ : state) {
        const auto listener = scene.controls[next++ % scene.controls.size()].GetListener();
        scene.model->UnRegister(listener, scene.name);
        scene.model->Register(listener, scene.name);
        scene.model->UpdateListeners(scene.name);
    }
    state.SetItemsProcessed(state.iterations() * 10'000);
}
BENCHMARK(NotifyWhileListenersChange)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
