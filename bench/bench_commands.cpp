// Measures how long an idle pass takes to update the state of 300 commands, each with its own entry in the
// message map.

#include "platform/mfc/message-map.h"

#include <benchmark/benchmark.h>

namespace {

constexpr UINT First = 24000, Count = 300;

class Target : public CCmdTarget {
public:
    int asked = 0;
    void OnUpdate(CCmdUI* ui) { ++asked, ui->Enable(TRUE); }

    template <UINT... i>
    static const AFX_MSGMAP* Map(std::integer_sequence<UINT, i...>) {
        static const AFX_MSGMAP map(nullptr, {OnUpdateId<First + i, &Target::OnUpdate>()...});
        return &map;
    }
    const AFX_MSGMAP* GetMessageMap() const override {
        return Map(std::make_integer_sequence<UINT, Count>());
    }
};

void AskForAllCommands(benchmark::State& state) {
    Target target;
    CCmdUI ui;
    for (auto _ : state) {
        for (UINT i = 0; i < Count; ++i) {
            ui.m_nID = First + i * 7 % Count;
            ui.DoUpdate(&target, TRUE);
        }
    }
}
BENCHMARK(AskForAllCommands)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
