#pragma once

#include <deque>
#include <functional>
#include <optional>

#include "platform/display.h"

namespace TmsDisplay {

// Follows the keyboard focus between our windows and other programs.
class KeyboardFocus {
public:
    // Records where the pointer is. Call it when a key is pressed, and when a mouse button is pressed or
    // released.
    void OnPress(CPoint pointer) { pressedAt = pointer; }
    // Call it when one of our windows has got the focus. Adds Activate to `waiting`, the queue of unread
    // events.
    // Exception: on some desktops the focus follows the pointer. Another program's window then gets the focus
    // while the pointer crosses it on the way to our menu. When the focus returns to the window that had it
    // before, nothing is added.
    void OnGained(uint64_t surface, std::deque<DisplayEvent>& waiting, uint64_t time);
    void OnLost(uint64_t surface);
    // Lets our windows take the focus even if another program has it. Call it when the user has started the
    // program again, or has asked the desktop to close a window.
    void AllowTakingFocus() { mustStayElsewhere = false; }

    struct FocusSituation {
        bool isOurs = false;  // one of our windows has the focus
        bool isPressedElsewhere = false;
        bool hasPopup = false;
        // Returns the position of the pointer; nullopt: it is over one of our windows.
        std::function<std::optional<CPoint>()> findPointer;
    };
    // Call it only when all pending events have been read. Otherwise a change of focus between two of our
    // windows would look like a change to another program, because the first window loses the focus before
    // the second one gets it. Returns the event to report, nullopt: none.
    std::optional<DisplayEvent::Type> DetermineEvent(const FocusSituation& now,
                                                     std::deque<DisplayEvent>& waiting);

    bool MustStayElsewhere() const { return mustStayElsewhere; }
    // Whether the window must not take the focus when it is shown.
    bool MustNotTakeFocus(const DisplaySurfaceOptions& window, bool wasShownBefore) const;
    // Requests the focus for a hidden window. Not every window manager focuses it when it is shown. 0:
    // withdraws the request.
    void FocusWhenShown(uint64_t surface) { focusWhenShown = surface; }
    bool TakeFocusWhenShown(uint64_t surface);

private:
    bool isLost = false;             // the focus was lost since the last DetermineEvent
    bool mustStayElsewhere = false;  // another program has the focus, and our windows must not take it
    // True while another program has the focus only because the focus follows the pointer. In this case, our
    // menu stays open.
    bool isPointerPassing = false;
    uint64_t lastFocused = 0;  // our window that lost the focus last
    uint64_t focusWhenShown = 0;
    CPoint pressedAt;
};

}  // namespace TmsDisplay
