#pragma once
// Keeps track of the windows whose functions are on the call stack.

#include "platform/windows/window.h"

#include <functional>

// Exists on the stack while a function of `window` runs, so that IsRunning finds the window. `isMessage`: set
// by a message loop while it handles a message for the window.
class AfxHandling {
public:
    explicit AfxHandling(HWND window, bool isMessage = false)
        : window(window), isMessage(isMessage), outer(innermost) {
        innermost = this;
    }
    ~AfxHandling() { innermost = outer; }
    AfxHandling(const AfxHandling&) = delete;
    AfxHandling& operator=(const AfxHandling&) = delete;

    // Whether a function of this window, or of one that would be destroyed with it, is running.
    // `ignoresCurrentMessage`: does not count functions that the innermost message loop has called.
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

// Calls the function once, as soon as a message loop has handled a message, and before it takes the next one.
void AfxCallAfterMessage(std::function<void()> call);
