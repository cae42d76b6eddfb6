// An idle pass asks for the state of each command item: 300 items and 300 handlers.

#include "platform/mfc.h"

#include <chrono>
#include <cstdio>
#include <utility>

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
    const AFX_MSGMAP* GetMessageMap() const override { return Map(std::make_integer_sequence<UINT, Count>()); }
};

}  // namespace

int main() {
    Target target;
    CCmdUI ui;
    double best = 1e9;
    for (int run = 0; run < 200; ++run) {
        const auto start = std::chrono::steady_clock::now();
        for (UINT i = 0; i < Count; ++i) {
            ui.m_nID = First + i * 7 % Count;
            ui.DoUpdate(&target, TRUE);
        }
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count());
    }
    std::printf("%u commands: %.4f ms (goal 0.08)\n", Count, best);
    return best > 0.08;
}
