// Posting, sending, retrieving, dispatching.
#include "platform/windows/immortal.h"
#include "platform/windows/queue-internal.h"

#include "platform/kernel/process.h"
#include "platform/windows/display-link.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/reset.h"

#include <atomic>
#include <condition_variable>
#include <mutex>

namespace TmsWindows {
namespace {

// Holds the window thread's message queue and passes messages between threads. Posted messages
// wait in a vector; other threads reach it through a locked mailbox. PeekMessageW, GetMessageW and
// WaitMessage go through Retrieve, which first answers calls sent from other threads and then asks
// the sources in order of priority. DispatchMessageW hands a retrieved message to its window
// through SendMessageW, which calls the procedure directly on the window thread and otherwise
// queues a SentCall and waits. Whether the user caused the running code is stored with each posted
// message and restored when it is removed.
struct Posted {
    HWND window = nullptr;
    UINT message = 0;
    DWORD time = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    POINT point;
    bool isCausedByUser = false;  // IsCausedByUser() when it was posted
    bool taken = false;
};

// The queue, and a mailbox that is emptied into it before each retrieval. Other threads post into the
// mailbox. So does the window thread while the mailbox has messages, to keep the order.
constinit Immortal<std::vector<Posted>> postedStore, mailboxStore;
constinit std::vector<Posted>& posted = *postedStore;
// All entries before this index are taken. Removal only marks entries and moves this index on; the
// vector is cleared once the index reaches its end, so nothing has to be shifted.
size_t firstPosted = 0;
std::mutex mailboxLock;
constinit std::vector<Posted>& mailbox = *mailboxStore;
// Lets the window thread see without locking whether the mailbox is empty. It is changed only
// while `mailboxLock` is held.
std::atomic<bool> hasMail = false;

// Whether a request for idle work is pending. If this were cleared only after the idle work, requests made
// during that work would be lost.
std::atomic<bool> idleRequested = false;

// Counts dispatched messages that have a window, except WM_PAINT, and what RecordActivity adds.
std::atomic<unsigned> activity = 0;

// A flag instead of a queue entry, so WM_QUIT can wait until posted messages and input are used
// up.
bool quitPosted = false;
int quitCode = 0;

// The last message removed from the queue, not one merely peeked at. GetMessagePos and
// GetMessageTime read it.
MSG lastMessage;
bool isCausedByUser = true;

SentMessageObserver sentObserver = nullptr;
LoopFunctions loopFunctions;

// A call from another thread, which waits for its answer.
struct SentCall {
    // Lives on the stack of the calling thread, which can't return before `done` is set.
    HWND window;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    LRESULT result = 0;
    bool done = false;
};
// Guards the list and also `result` and `done` of the calls in it.
std::mutex sentLock;
std::condition_variable sentDone;
constinit Immortal<std::vector<SentCall*>> sentCallStore;
constinit std::vector<SentCall*>& sentCalls = *sentCallStore;
std::atomic<bool> hasSentCalls = false;

// For the window thread only, because it reads the clock and the pointer's position.
Posted MakePosted(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return {window, message, static_cast<DWORD>(Now()), wParam, lParam, PointerPoint(), isCausedByUser};
}

void Enqueue(const Posted& p) {
    if (p.window != HWND_BROADCAST) {
        posted.push_back(p);
        return;
    }
    // A broadcast becomes one entry per top-level window at this moment. Windows created later
    // don't get it.
    Posted copy = p;
    for (const Window* w = Desktop().top; w; w = w->below) {
        copy.window = w->handle;
        posted.push_back(copy);
    }
}

void FetchMail() {
    if (!hasMail.load(std::memory_order_acquire)) return;
    std::vector<Posted> mail;
    {
        const std::lock_guard lock(mailboxLock);
        // Swapping keeps the lock short, so other threads hardly wait.
        mail.swap(mailbox);
        // Cleared under the lock together with the swap. Otherwise a message posted in between
        // could lose its flag and lie unnoticed in the mailbox.
        hasMail = false;
    }
    for (Posted& p : mail) {
        // Only the window thread may ask the display for the time and the pointer's position.
        p.time = static_cast<DWORD>(Now());
        p.point = PointerPoint();
        Enqueue(p);
    }
}

void ServeSentCalls() {
    if (!hasSentCalls.load(std::memory_order_acquire)) return;
    std::vector<SentCall*> calls;
    {
        const std::lock_guard lock(sentLock);
        calls.swap(sentCalls);
        hasSentCalls = false;
    }
    // Handlers called for another thread don't count as caused by the user. The next removed
    // posted message sets its own value.
    isCausedByUser = false;
    for (SentCall* call : calls) {
        // Runs without the lock, so other threads can queue further calls while the handler works.
        const LRESULT result = SendMessageW(call->window, call->message, call->wParam, call->lParam);
        const std::lock_guard lock(sentLock);
        call->result = result;
        // Once the lock is released after this, the waiting thread may return and its SentCall is
        // gone, so `call` must not be used any more.
        call->done = true;
        sentDone.notify_all();
    }
}

LRESULT SendFromOtherThread(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!IsWindow(window)) return 0;
    SentCall call{window, message, wParam, lParam};
    std::unique_lock lock(sentLock);
    // The lock is held from here until the wait releases it, so the answer can't arrive before
    // this thread is waiting for it.
    sentCalls.push_back(&call);
    hasSentCalls = true;
    WakeDisplay();
    // The condition is checked again after each wake-up, because `notify_all` wakes the callers of
    // other calls too.
    sentDone.wait(lock, [&] { return call.done; });
    return call.result;
}

// Searches the posted messages in order for the first that the filter takes. Those that don't
// match stay in place for later calls.
bool TakePosted(MSG* message, const Filter& filter, bool remove) {
    FetchMail();
    for (size_t i = firstPosted; i < posted.size(); ++i) {
        Posted& p = posted[i];
        if (!p.taken && p.window && !IsWindow(p.window))
            p.taken = true;  // drops the message, because its window was destroyed
        if (p.taken) {
            // Example: of A, B, C a filter takes B first, and the index stays 0. Taking A sets it
            // to 1, and the next search passes B and sets it to 2.
            if (i == firstPosted) ++firstPosted;
            continue;
        }
        if (!filter.TakesMessage(p.message) || !filter.TakesWindow(p.window)) continue;
        *message = {p.window, p.message, p.wParam, p.lParam, p.time, p.point};
        if (remove) {
            // Only a removal changes the cause; peeking leaves it alone, since the message isn't
            // being handled yet.
            isCausedByUser = p.isCausedByUser;
            p.taken = true;
            if (i == firstPosted) ++firstPosted;
        }
        if (firstPosted == posted.size()) {
            posted.clear();
            firstPosted = 0;
        }
        return true;
    }
    if (firstPosted == posted.size()) {
        posted.clear();
        firstPosted = 0;
    }
    return false;
}

bool TakeQuit(MSG* message, const Filter& filter, bool remove) {
    // A caller that asks for one window's messages doesn't get WM_QUIT; it stays pending for an
    // unfiltered call.
    if (!quitPosted || !filter.TakesMessage(WM_QUIT) || !filter.TakesAllWindows()) return false;
    *message = {.message = WM_QUIT,
                .wParam = static_cast<WPARAM>(quitCode),
                .time = static_cast<DWORD>(Now()),
                .pt = PointerPoint()};
    if (remove) quitPosted = false;
    return true;
}

// The order: posted messages, input, WM_QUIT, WM_PAINT, WM_TIMER. Messages that handlers post meanwhile come
// before the next input. Sets `swallowed` if an event was handled that leads to no message.
bool FindMessage(MSG* message, const Filter& filter, bool remove, bool& swallowed) {
    for (;;) {
        // Checked again after each swallowed event, whose handling may have posted something.
        if (TakePosted(message, filter, remove)) return true;
        PollDisplay();
        NotifyVisibilityChanges();
        const Taken taken = TakeInput(message, filter, remove);
        if (taken == Taken::Message) return true;
        if (taken == Taken::Nothing) break;
        swallowed = true;
    }
    // Polling and looking for input can run code that posts, so posted messages get another chance
    // before the less urgent sources.
    return TakePosted(message, filter, remove) || TakeQuit(message, filter, remove) ||
           TakePaint(message, filter) || TakeDueTimer(message, filter, remove);
}

bool Retrieve(MSG* message, const Filter& filter, bool remove, bool& swallowed) {
    ServeSentCalls();
    const bool found = FindMessage(message, filter, remove, swallowed);
    if (found && remove) lastMessage = *message;
    // WM_NULL without a window is what RequestIdlePass posts. Clearing the flag on its removal
    // lets the next request post again.
    if (found && remove && message->message == WM_NULL && !message->hwnd) idleRequested = false;
    if (!found) StartBroadcastThread();
    return found;
}

}  // namespace

// A null filter takes everything, -1 takes only messages without a window, and a window also takes
// the messages of its children.
bool Filter::TakesWindow(HWND target) const {
    if (!window || window == target) return true;
    if (window == reinterpret_cast<HWND>(static_cast<intptr_t>(-1))) return !target;
    return IsChild(window, target);
}

LRESULT CallProcedure(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    LRESULT result = 0;
    TmsPlatform::CallProgram(L"A message handler",
                             [&] { result = procedure(window, message, wParam, lParam); });
    return result;
}

void PostFromAnyThread(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    {
        const std::lock_guard lock(mailboxLock);
        // The cause is only read on the window thread, thanks to the order of the two conditions.
        // Posts from other threads count as not caused by the user.
        mailbox.push_back({.window = window,
                           .message = message,
                           .wParam = wParam,
                           .lParam = lParam,
                           .isCausedByUser = OnWindowThread() && isCausedByUser});
        hasMail = true;
    }
    WakeDisplay();
}

// Removes no message, but still answers calls from other threads and polls the display, so
// handlers may run.
bool HasMessage() {
    MSG message;
    bool swallowed = false;
    return Retrieve(&message, {}, false, swallowed);
}

bool IsQuitPosted() { return quitPosted; }
const MSG& LastMessage() { return lastMessage; }
bool IsCausedByUser() { return isCausedByUser; }
void SetCausedByUser(bool byUser) { isCausedByUser = byUser; }

void ResetQueue() {
    // Empties the mailbox into the queue first, so that mail still waiting there is discarded too.
    FetchMail();
    posted.clear();
    firstPosted = 0;
    idleRequested = false;
    quitPosted = false;
    isCausedByUser = true;
}

void RequestIdlePass() {
    // The exchange lets only the first of several requests post a message until the flag is
    // cleared.
    if (!idleRequested.exchange(true)) PostMessageW(nullptr, WM_NULL);
}

bool IsIdlePassRequested() { return idleRequested; }
unsigned GetActivity() { return activity; }
void RecordActivity() { ++activity; }
void DiscountActivity() { --activity; }
void BeginIdlePass() { idleRequested = false; }

void SetSentMessageObserver(SentMessageObserver observer) { sentObserver = observer; }
void SetLoopFunctions(const LoopFunctions& functions) { loopFunctions = functions; }
const LoopFunctions& GetLoopFunctions() { return loopFunctions; }

}  // namespace TmsWindows

using namespace TmsWindows;

LRESULT SendMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!OnWindowThread()) return SendFromOtherThread(window, message, wParam, lParam);
    if (window == HWND_BROADCAST) {
        // Iterates over a list of handles made beforehand. If a handler destroys one of the
        // windows, the call for it finds nothing and returns 0.
        for (HWND each : TopLevelWindows()) SendMessageW(each, message, wParam, lParam);
        return 1;
    }
    const Window* w = Find(window);
    if (!w) return 0;
    const bool isObserved = message == WM_SETFOCUS || message == WM_KILLFOCUS || message == WM_INITDIALOG;
    if (isObserved && sentObserver) {
        TmsPlatform::CallProgram(L"An observer of messages", [&] {
            sentObserver({window, message, wParam, lParam, lastMessage.time, lastMessage.pt});
        });
        // The observer may have destroyed the window, so the old pointer must not be used after
        // it.
        if (!(w = Find(window))) return 0;
    }
    return CallProcedure(w->procedure, window, message, wParam, lParam);
}

BOOL PostMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (window && window != HWND_BROADCAST && !IsWindow(window)) return FALSE;
    if (window == HWND_BROADCAST) PostToOtherProcesses(message, wParam, lParam);
    // With mail waiting, a direct entry would overtake messages that were posted earlier, so this
    // one joins them in the mailbox.
    if (OnWindowThread() && !hasMail.load(std::memory_order_acquire))
        Enqueue(MakePosted(window, message, wParam, lParam));
    else
        PostFromAnyThread(window, message, wParam, lParam);
    return TRUE;
}

void PostQuitMessage(int exitCode) {
    quitPosted = true;
    quitCode = exitCode;
}

// Returns at once, even if an event was swallowed and there is no message. Of the flags in
// `remove` only PM_REMOVE counts.
BOOL PeekMessageW(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    bool swallowed = false;
    return message && ClaimWindowThread() &&
           Retrieve(message, {window, first, last}, remove & PM_REMOVE, swallowed);
}

BOOL GetMessageW(MSG* message, HWND window, UINT first, UINT last) {
    // The result -1 is nonzero, so a loop that merely tests for nonzero keeps running on it.
    if (!message || !ClaimWindowThread()) return -1;
    const Filter filter{window, first, last};
    for (bool swallowed = false; !Retrieve(message, filter, true, swallowed);) {
        if (swallowed) {
            // An event was handled, but the caller gets no message for it, for instance because a hook has
            // dropped the event. The empty message lets the caller's loop do its idle work now, instead of
            // waiting for the next event.
            *message = {};
            return TRUE;
        }
        WaitForDisplay();
    }
    return message->message != WM_QUIT;
}

// Leaves the message in the queue; the caller has to retrieve it.
BOOL WaitMessage() {
    if (!ClaimWindowThread()) return FALSE;
    while (!HasMessage()) WaitForDisplay();
    return TRUE;
}

LRESULT DispatchMessageW(const MSG* message) {
    if (!message) return 0;
    // Painting is left out, so redrawing alone doesn't count as activity.
    if (message->hwnd && message->message != WM_PAINT) ++activity;
    if (message->message == WM_TIMER) return DispatchTimer(*message);
    OnInputDispatched(*message);
    HWND window = message->hwnd;
    const bool isKey = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
    // Key messages without a window go to the window that has the focus now, at dispatch, not when
    // the key was pressed.
    if (!window && isKey) window = GetFocus();
    return window ? SendMessageW(window, message->message, message->wParam, message->lParam) : 0;
}

// Packs the pointer's position at the last removed message, x in the low 16 bits and y in the high
// ones.
DWORD GetMessagePos() {
    return static_cast<DWORD>(
        MAKELONG(static_cast<UINT>(lastMessage.pt.x), static_cast<UINT>(lastMessage.pt.y)));
}
LONG GetMessageTime() { return static_cast<LONG>(lastMessage.time); }
