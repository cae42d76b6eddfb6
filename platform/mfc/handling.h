#pragma once
// Which windows have functions on the stack.

#include "platform/windows/window.h"

#include <functional>

// Stands while a function of this window runs; `isMessage`: while a loop handles a message.
class AfxHandling {
public:
    explicit AfxHandling(HWND window, bool isMessage = false)
        : window(window), isMessage(isMessage), outer(innermost) {
        innermost = this;
    }
    ~AfxHandling() { innermost = outer; }
    AfxHandling(const AfxHandling&) = delete;
    AfxHandling& operator=(const AfxHandling&) = delete;

    // A function of this window or of one that would go with it. `besides`: what runs for the
    // present message does not count, only what waits for an inner loop.
    static bool IsUnderWay(HWND window, bool besides = false);

private:
    static inline AfxHandling* innermost = nullptr;

    HWND window;
    bool isMessage;
    AfxHandling* outer;
};

// Whether `window` goes with `around`: it is that, lies in it or belongs to it.
bool AfxGoesWith(HWND window, HWND around);

// Once, as soon as the message that is handled now is done, and before the next one.
void AfxCallAfterMessage(std::function<void()> call);
