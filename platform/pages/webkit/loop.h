#pragma once
// Handles the engine's events inside the message loop of the windows.

#include <condition_variable>
#include <functional>
#include <mutex>
#include <vector>

#include <glib.h>

namespace TmsPages {

class Loop {
public:
    // `wake` is called on another thread when there are events to handle.
    explicit Loop(std::function<void()> wake);

    void HandleEvents();  // handles pending events without waiting for more
    // Handles events, and waits for more, until `isDone`. False: the time is over.
    bool HandleEventsUntil(const std::function<bool()>& isDone, int milliseconds);
    // Must be called when the engine is used outside of `HandleEvents`. Otherwise events that this causes may
    // not be noticed.
    void OnEngineUsed();

private:
    void Arm();
    void Watch();

    GMainContext* const context = g_main_context_default();
    const std::function<void()> wake;
    const int changed;  // eventfd that interrupts the watching thread
    std::mutex mutex;
    std::condition_variable armed;
    std::vector<GPollFD> files;  // to be watched for events; empty: the watching thread has taken them
    int timeout = -1;
};

}  // namespace TmsPages
