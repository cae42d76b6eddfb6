#include "platform/pages/webkit/loop.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <thread>
#include <utility>

namespace TmsPages {

// Makes the calling thread the permanent owner of GLib's main context. Without an owner, events from other
// threads would not be noticed.
Loop::Loop(std::function<void()> wake)
    : wake(std::move(wake)), changed(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {
    g_main_context_acquire(context);
    std::thread([this] { Watch(); }).detach();
}

void Loop::HandleEvents() {
    constexpr gint64 longest = 10'000;  // microseconds; then other messages have their turn
    const gint64 begin = g_get_monotonic_time();
    while (g_main_context_iteration(context, FALSE) && g_get_monotonic_time() - begin < longest) {
    }
    Arm();
}

bool Loop::HandleEventsUntil(const std::function<bool()>& isDone, int milliseconds) {
    bool isLate = false;
    const guint timer = g_timeout_add(
        static_cast<guint>(milliseconds),
        [](gpointer late) -> gboolean { return *static_cast<bool*>(late) = true, G_SOURCE_CONTINUE; },
        &isLate);
    while (!isDone() && !isLate) g_main_context_iteration(context, TRUE);
    g_source_remove(timer);
    OnEngineUsed();
    return !isLate;
}

void Loop::OnEngineUsed() { g_main_context_wakeup(context); }

void Loop::Arm() {
    gint priority = 0, next = -1;
    const bool isReady = g_main_context_prepare(context, &priority);
    std::vector<GPollFD> found(16);
    for (;;) {
        const gint count =
            g_main_context_query(context, G_MAXINT, &next, found.data(), static_cast<gint>(found.size()));
        const bool fits = static_cast<size_t>(count) <= found.size();
        found.resize(static_cast<size_t>(count));
        if (fits) break;
    }
    found.push_back({changed, G_IO_IN, 0});
    const std::lock_guard lock(mutex);
    files = std::move(found);
    timeout = isReady ? 0 : next;
    armed.notify_one();
    const uint64_t one = 1;
    // If Watch() is still waiting for events on the previous list of files, interrupts it, so that it uses
    // the new list.
    static_cast<void>(!write(changed, &one, sizeof one));
}

// Waits until there is an event on the files that Arm has listed, or until the timeout is over. Then calls
// `wake` and waits for the next call of Arm.
void Loop::Watch() {
    std::vector<GPollFD> watched;
    for (;;) {
        int longest = -1;
        {
            std::unique_lock lock(mutex);
            armed.wait(lock, [this] { return !files.empty(); });
            watched = std::exchange(files, {});
            longest = timeout;
        }
        for (bool isNew = false; !isNew;) {
            const int ready = g_poll(watched.data(), static_cast<guint>(watched.size()), longest);
            uint64_t count = 0;
            const bool isChanged = read(changed, &count, sizeof count) > 0;
            const std::lock_guard lock(mutex);
            isNew = !files.empty();
            if (isNew || (isChanged && ready == 1)) continue;
            wake();
            break;
        }
    }
}

}  // namespace TmsPages
