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

    void HandleEvents();  // handles pending events
    // Handles events, and waits for more, until `isDone`. False: the time is over.
    bool HandleEventsUntil(const std::function<bool()>& isDone, int milliseconds);
    void OnEngineUsed();  // must be called with each call to the engine outside of `HandleEvents`

private:
    void Arm();
    void Watch();

    GMainContext* const context = g_main_context_default();
    const std::function<void()> wake;
    const int changed;  // eventfd that interrupts the watching thread
    std::mutex mutex;
    std::condition_variable armed;
    std::vector<GPollFD> files;  // the watching thread waits for events on these files; empty: it pauses
    int timeout = -1;
};

}  // namespace TmsPages
