#pragma once

class CWnd;
struct MSG;

class WheelRouting {
public:
    // Sends a wheel message to the scrollable window under the pointer instead of the focused window. False:
    // the focused window should get the message.
    static bool ForwardToWindowUnderCursor(const MSG* message, const CWnd* caller);
};
