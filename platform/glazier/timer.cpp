#include "platform/glazier/timer.h"

#include "platform/windows/queue.h"

#include <map>
#include <utility>

namespace Glazier {
namespace {

std::map<UINT_PTR, WTimer*>& Running() {
    static auto* const timers = new std::map<UINT_PTR, WTimer*>;
    return *timers;
}
bool isShutDown = false;

}  // namespace

void WTimer::Start(unsigned milliseconds) {
    Stop();
    if (isShutDown) return;
    id = SetTimer(nullptr, 0, milliseconds, OnTimer);
    if (id) Running()[id] = this;
}

void WTimer::Stop() {
    if (!id) return;
    Running().erase(id);
    KillTimer(nullptr, std::exchange(id, 0));
}

void WTimer::OnTimer(HWND, UINT, UINT_PTR id, DWORD) {
    const auto timer = Running().find(id);
    if (timer == Running().end()) return;
    // Calls a copy, because the tick may delete its timer.
    if (const Tick tick = timer->second->tick) tick();
}

void WTimer::GlobalTimerStartTime() { isShutDown = false; }

void WTimer::GlobalTimerShutdownTime() {
    isShutDown = true;
    while (!Running().empty()) Running().begin()->second->Stop();
}

}  // namespace Glazier
