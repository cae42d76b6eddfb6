/*
 * Runs the GLib main loop inside a program that has a loop of its own. Serve dispatches what is
 * ready, then Arm hands the files and the timeout to a second thread. That thread polls them and
 * calls wake once, and the next Serve arms it again.
 */
#include "platform/clip-browser/webkit/loop.h"

#include <thread>

namespace TmsPages {

// The thread that serves owns the engine's loop all the time: else nobody would be woken by other threads'
// events.
Loop::Loop(std::function<void()> wake) : wake(std::move(wake)) {
    // Ownership belongs to the calling thread, so the Loop must be constructed on the thread that
    // serves.
    g_main_context_acquire(context);
    std::thread([this] { Watch(); }).detach();
}

void Loop::Serve() {
    constexpr gint64 longest = 10'000;  // microseconds; then others have their turn
    const gint64 begin = g_get_monotonic_time();
    while (g_main_context_iteration(context, FALSE) && g_get_monotonic_time() - begin < longest) {
    }
    // If time ran out with work left, Arm finds it ready and sets the timeout to 0, so wake
    // follows at once.
    Arm();
}

bool Loop::ServeUntil(const std::function<bool()>& isDone, int milliseconds) {
    bool isLate = false;
    const guint timer = g_timeout_add(
        static_cast<guint>(milliseconds),
        [](gpointer late) -> gboolean { return *static_cast<bool*>(late) = true, G_SOURCE_CONTINUE; },
        &isLate);
    while (!isDone() && !isLate) g_main_context_iteration(context, TRUE);
    g_source_remove(timer);
    // Events were dispatched here without arming, so the watcher may poll outdated files. This
    // ends its poll.
    Notice();
    return !isLate;
}

void Loop::Notice() { g_main_context_wakeup(context); }

void Loop::Arm() {
    gint priority = 0, next = -1;
    const bool isReady = g_main_context_prepare(context, &priority);
    std::vector<GPollFD> found(16);
    for (;;) {
        const gint count =
            g_main_context_query(context, G_MAXINT, &next, found.data(), static_cast<gint>(found.size()));
        const bool fits = static_cast<size_t>(count) <= found.size();
        // With 20 files the first query only tells the count, and the second fills all 20. With 3
        // the list shrinks and is complete.
        found.resize(static_cast<size_t>(count));
        if (fits) break;
    }
    const std::lock_guard lock(mutex);
    files = std::move(found);
    timeout = isReady ? 0 : next;
    armed.notify_one();
}

void Loop::Watch() {
    for (;;) {
        std::vector<GPollFD> watched;
        int longest = -1;
        {
            std::unique_lock lock(mutex);
            armed.wait(lock, [this] { return !files.empty(); });
            // Leaves `files` empty, so the watcher sleeps until the next Arm instead of calling
            // wake again for the same event.
            watched.swap(files);
            longest = timeout;
        }
        g_poll(watched.data(), static_cast<guint>(watched.size()), longest);
        wake();
    }
}

}  // namespace TmsPages
