#pragma once

class CWnd;
struct MSG;

class WheelRouting {
public:
    // Sends a turn of the wheel to what scrolls under the pointer instead of the focus window. True: it is
    // done with.
    static bool ForwardToWindowUnderCursor(const MSG* message, const CWnd* caller);
};
