#pragma once
// Keeps track of the windows whose functions are on the call stack.

#include "platform/windows/window.h"

#include <functional>

// Marks `window` as busy while this object exists, see IsRunning. `isMessage`: a message loop is handling a
// message for `window`.
class AfxHandling {
public:
    explicit AfxHandling(HWND window, bool isMessage = false)
        : window(window), isMessage(isMessage), outer(innermost) {
        innermost = this;
    }
    ~AfxHandling() { innermost = outer; }
    AfxHandling(const AfxHandling&) = delete;
    AfxHandling& operator=(const AfxHandling&) = delete;

    // Whether any AfxHandling marks `window` as busy, or another window that would be destroyed together with
    // `window`. `ignoresCurrentMessage`: ignores marks made since the program took the current message from
    // the queue.
    static bool IsRunning(HWND window, bool ignoresCurrentMessage = false);

private:
    static inline AfxHandling* innermost = nullptr;

    HWND window;
    bool isMessage;
    AfxHandling* outer;
};

// Whether destroying `around` also destroys `window`: it is the same window, or a child or owned window at
// any depth.
bool AfxIsDestroyedWith(HWND window, HWND around);

// Calls `call` once, as soon as any message loop has finished handling a message: usually the current
// message.
void AfxCallAfterMessage(std::function<void()> call);
