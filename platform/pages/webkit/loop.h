#pragma once
// Lets a loop that sleeps elsewhere serve the engine's events.

#include <condition_variable>
#include <functional>
#include <mutex>
#include <vector>

#include <glib.h>

namespace TmsPages {

class Loop {
public:
    explicit Loop(std::function<void()> wake);  // called from any thread when there is something to serve

    void Serve();  // what is due
    // Also waits for it; false: the time is over.
    bool ServeUntil(const std::function<bool()>& isDone, int milliseconds);
    void Notice();  // something was begun outside of `Serve`

private:
    void Arm();
    void Watch();

    GMainContext* const context = g_main_context_default();
    const std::function<void()> wake;
    const int changed;  // an event for the watching thread
    std::mutex mutex;
    std::condition_variable armed;
    std::vector<GPollFD> files;  // that the watching thread is to wait for, none while it shall not
    int timeout = -1;
};

}  // namespace TmsPages
