// Notifies windows when nothing of them is visible any more, and when something is again.
#include "platform/windows/sight.h"

#include "platform/windows/immortal.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/queue-internal.h"

#include <utility>

namespace TmsWindows {
namespace {

struct Watched {
    HWND window;
    bool isSeen = false;
};
constinit Immortal<std::vector<Watched>> watchedStore;
constinit std::vector<Watched>& watched = *watchedStore;
uint64_t judged = 0;  // value of `arrangement` at the last check
void (*arrangementObserver)() = nullptr;

bool IsSeen(Window& w) {
    return IsShown(w) && !IsPutAway(w.handle) && !VisibleRegion(w, false, false).isEmpty();
}

}  // namespace

bool IsPutAway(HWND window) {
    Window* const w = Find(window);
    return w && w->parent && IsAway(TopLevel(*w));
}

bool IsSizeGiven(HWND frame) {
    const Window* const w = Find(frame);
    return w && w->isSizeForced;
}

// A window starts as not seen, so one that is visible at the first check gets a message with
// wParam 1. Resetting `judged` makes the next check run although no window has moved.
void WatchSight(HWND window) {
    watched.push_back({window});
    judged = 0;
}

void SetArrangementObserver(void (*observer)()) { arrangementObserver = observer; }

void NotifyVisibilityChanges() {
    if (watched.empty() && !arrangementObserver) return;
    // Does the costly check of regions only if the arrangement has changed since the last call.
    if (std::exchange(judged, arrangement) == arrangement) return;
    // Must come before the loop, which uses the result of Find without testing it.
    std::erase_if(watched, [](const Watched& each) { return !IsWindow(each.window); });
    // Messages are posted, not sent, so no handler can change the list during the loop. A message
    // is posted only when the state flips.
    for (Watched& each : watched)
        if (const bool isSeen = IsSeen(*Find(each.window)); std::exchange(each.isSeen, isSeen) != isSeen)
            PostMessageW(each.window, WM_SIGHTCHANGED, isSeen, 0);
    if (arrangementObserver) TmsPlatform::CallProgram(L"An observer of windows", arrangementObserver);
}

}  // namespace TmsWindows
