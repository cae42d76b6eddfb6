#pragma once

#include "platform/kernel/types.h"
#include "platform/utils/delegate.h"

namespace Glazier {

// Ticks through the message loop of the thread that started it. Everything is allowed inside a tick.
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
    void Start(unsigned milliseconds);  // a running one begins anew; 0: at the next empty queue
    void Stop();
    bool IsRunning() const { return id != 0; }

    static void GlobalTimerStartTime();
    static void GlobalTimerShutdownTime();  // from then on nothing ticks

private:
    static void OnTimer(HWND window, UINT message, UINT_PTR id, DWORD time);

    Tick tick;
    UINT_PTR id = 0;
};

}  // namespace Glazier
using Glazier::WTimer;
