#pragma once

class CWnd;
struct MSG;

class WheelRouting {
public:
    // Sends a wheel message to the window under the pointer that scrolls, instead of the focused one. True:
    // it was handled.
    static bool ForwardToWindowUnderCursor(const MSG* message, const CWnd* caller);
};
