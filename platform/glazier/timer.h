#pragma once

#include "platform/kernel/types.h"
#include "platform/utils/delegate.h"

namespace Glazier {

// Calls `tick` at regular intervals from the message loop. Works only on the thread of the windows. The tick
// may stop, restart or delete the timer.
class WTimer {
public:
    using Tick = TmsUtils::Delegate<void()>;

    WTimer() = default;
    explicit WTimer(const Tick& tick) : tick(tick) {}
    ~WTimer() { Stop(); }
    WTimer(const WTimer&) = delete;
    WTimer& operator=(const WTimer&) = delete;

    void Subscribe(const Tick& newTick) { tick = newTick; }
    void Unsubscribe() { tick = {}; }
    // Also restarts a running timer. With 0 the first tick comes as soon as the message queue is empty, the
    // next ones at the shortest interval.
    void Start(unsigned milliseconds);
    void Stop();
    bool IsRunning() const { return id != 0; }

    static void GlobalTimerStartTime();
    static void GlobalTimerShutdownTime();  // stops all timers; none starts again before GlobalTimerStartTime

private:
    static void OnTimer(HWND window, UINT message, UINT_PTR id, DWORD time);

    Tick tick;
    UINT_PTR id = 0;
};

}  // namespace Glazier
using Glazier::WTimer;
