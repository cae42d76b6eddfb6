// Notifies windows when a part of them becomes visible, and when no part is visible any more.
#include "platform/windows/visibility.h"

#include "platform/windows/immortal.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/queue-internal.h"

#include <utility>

namespace TmsWindows {
namespace {

struct Watched {
    HWND window;
    // The state last posted. A window that is hidden at its first check gets no message.
    bool isVisible = false;
};
constinit Immortal<std::vector<Watched>> watchedStore;
constinit std::vector<Watched>& watched = *watchedStore;
uint64_t checkedArrangement = 0;  // value of `arrangementVersion` at the last check
void (*arrangementObserver)() = nullptr;

bool IsPartlyVisible(Window& w) {
    return IsShown(w) && !IsHiddenByDesktop(w.handle) && !VisibleRegion(w, false, false).isEmpty();
}

}  // namespace

bool IsHiddenByDesktop(HWND window) {
    Window* const w = Find(window);
    return w && w->parent && IsHiddenByDesktop(TopLevel(*w));
}

bool IsSizeForced(HWND frame) {
    const Window* const w = Find(frame);
    return w && w->isSizeForced;
}

void WatchVisibility(HWND window) {
    watched.push_back({window});
    // Differs from any nonzero version, so the next check runs even if nothing has moved.
    checkedArrangement = 0;
}

// Forces no check: if the current arrangement was already checked, the first call waits for the
// next change.
void SetArrangementObserver(void (*observer)()) { arrangementObserver = observer; }

void NotifyVisibilityChanges() {
    if (watched.empty() && !arrangementObserver) return;
    // With 7 stored and 8 current, this stores 8 and goes on; a second call returns here.
    if (std::exchange(checkedArrangement, arrangementVersion) == arrangementVersion) return;
    // The loop dereferences Find without a test, so destroyed windows must go first.
    std::erase_if(watched, [](const Watched& each) { return !IsWindow(each.window); });
    for (Watched& each : watched)
        if (const bool isVisible = IsPartlyVisible(*Find(each.window));
            std::exchange(each.isVisible, isVisible) != isVisible)
            PostMessageW(each.window, WM_VISIBILITYCHANGED, isVisible, 0);
    // Must stay after the loop: an observer that calls WatchVisibility can reallocate the list.
    if (arrangementObserver) TmsPlatform::CallProgram(L"An observer of windows", arrangementObserver);
}

}  // namespace TmsWindows
