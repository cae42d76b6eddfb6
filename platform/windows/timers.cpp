/*
 * Keeps all timers in one list and makes WM_TIMER messages from those that are due. SetTimer and
 * KillTimer change the list, TakeDueTimer picks a timer and fills in its message, and
 * DispatchTimer calls the timer's function or sends the message to the window. Each window counts
 * its timers, so code that adds or removes one must also adjust that count.
 */
#include "platform/windows/immortal.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue-internal.h"
#include "platform/windows/reset.h"
#include "platform/windows/system.h"

#include <algorithm>
#include <utility>

namespace TmsWindows {
namespace {

// The window and the id together identify a timer. The due time is on the clock of Now(), in
// milliseconds.
struct Timer {
    HWND window;
    UINT_PTR id;
    TIMERPROC function;
    int64_t due;
    UINT interval;
};

constinit Immortal<std::vector<Timer>> timerStore;
constinit std::vector<Timer>& timers = *timerStore;  // in the order of their creation
UINT_PTR lastFreeId = 0;
// The timer whose message was retrieved last. If the timer is killed before the message is dispatched, the
// message is dropped.
std::pair<HWND, UINT_PTR> lastRetrieved;

auto FindTimer(HWND window, UINT_PTR id) {
    return std::ranges::find_if(timers, [&](const Timer& t) { return t.window == window && t.id == id; });
}

void CountTimer(HWND window, int change) {
    // Timers without a window are not counted.
    if (Window* w = Find(window)) w->timers += change;
}

}  // namespace

void KillTimers(Window& w) {
    if (w.timers == 0) return;
    std::erase_if(timers, [&](const Timer& t) { return t.window == w.handle; });
    w.timers = 0;
}

// Returns the earliest due time, which may have passed already, or -1 if there are no timers.
int64_t NextTimer() {
    int64_t next = -1;
    for (const Timer& t : timers)
        if (next < 0 || t.due < next) next = t.due;
    return next;
}

bool TakeDueTimer(MSG* message, const Filter& filter, bool remove) {
    if (timers.empty() || !filter.TakesMessage(WM_TIMER)) return false;
    const int64_t now = Now();
    Timer* due = nullptr;
    for (Timer& t : timers)
        if (t.due <= now && (!due || t.due < due->due) && filter.TakesWindow(t.window)) due = &t;
    if (!due) return false;
    *message = {.hwnd = due->window,
                .message = WM_TIMER,
                .wParam = due->id,
                .lParam = reinterpret_cast<LPARAM>(due->function),
                .time = static_cast<DWORD>(now)};
    if (remove) {
        SetCausedByUser(false);
        due->due = now + due->interval;  // missed ticks are not made up for
        lastRetrieved = {due->window, due->id};
    }
    return true;
}

LRESULT DispatchTimer(const MSG& message) {
    const auto timer = FindTimer(message.hwnd, message.wParam);
    // A WM_TIMER for an unknown timer that was not the last one retrieved, such as one posted by
    // the program, still reaches the window.
    const bool killed = timer == timers.end() && lastRetrieved == std::pair{message.hwnd, message.wParam};
    if (killed) return 0;
    if (!message.lParam) return SendMessageW(message.hwnd, WM_TIMER, message.wParam, 0);
    if (timer == timers.end() || reinterpret_cast<LPARAM>(timer->function) != message.lParam) return 0;
    // Copied because the function may kill its own timer, after which the iterator is invalid.
    const TIMERPROC function = timer->function;
    TmsPlatform::CallProgram(L"A timer",
                             [&] { function(message.hwnd, WM_TIMER, message.wParam, message.time); });
    return 0;
}

void ResetTimers() {
    for (const Timer& t : timers) CountTimer(t.window, -1);
    timers.clear();
    lastRetrieved = {};
}

}  // namespace TmsWindows

using namespace TmsWindows;

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC function) {
    if (!ClaimWindowThread() || (window && !IsWindow(window))) return 0;
    // Each timer without a window gets a new id, whatever the caller passed.
    if (!window) id = ++lastFreeId;
    // A known window and id restart the existing timer, which keeps its place in the list.
    auto timer = FindTimer(window, id);
    if (timer == timers.end()) {
        timer = timers.insert(timers.end(), {.window = window, .id = id});
        CountTimer(window, 1);
    }
    // With an interval of 0 the timer is due at once, but afterwards at the shortest interval: otherwise the
    // queue would never be empty again.
    const UINT interval = std::max(milliseconds, USER_TIMER_MINIMUM);
    timer->function = function;
    timer->due = Now() + (milliseconds ? interval : 0);
    timer->interval = interval;
    // A window's timer may have the id 0, but returning 0 would mean failure.
    return id ? id : 1;
}

BOOL KillTimer(HWND window, UINT_PTR id) {
    const auto timer = FindTimer(window, id);
    if (timer == timers.end()) return FALSE;
    timers.erase(timer);
    CountTimer(window, -1);
    return TRUE;
}
