#pragma once

#include <deque>
#include <functional>
#include <optional>

#include "platform/display.h"

namespace TmsDisplay {

// The keyboard's way between our windows and other programs.
class KeyboardFocus {
public:
    void OnPress(CPoint pointer) { pressedAt = pointer; }  // of a button or key
    // A window gets it. `waiting`: events that nobody has read yet; this one joins them.
    void OnGained(uint64_t surface, std::deque<DisplayEvent>& waiting, uint64_t time);
    void OnLost(uint64_t surface);
    void OnBroughtToFront() { isElsewhere = false; }  // by another program, on the person's behalf

    struct Surroundings {
        bool isOurs = false;  // one of our windows has it
        bool isPressedElsewhere = false;
        bool hasPopup = false;
        std::function<std::optional<CPoint>()> findPointer;  // none: it is over one of ours
    };
    // Once all events that were there are known: on its way between two of our windows, the keyboard leaves
    // the one before it enters the other. Answers what the program hears, without a window.
    std::optional<DisplayEvent::Type> Settle(const Surroundings& now, std::deque<DisplayEvent>& waiting);

    bool IsElsewhere() const { return isElsewhere; }
    // Whether a window that appears leaves it where it is. `comesBack`: it was shown before.
    bool LeavesAlone(const DisplaySurfaceOptions& window, bool comesBack) const;
    // One that is not shown yet shall have it then: not every window manager sees to that.
    void Await(uint64_t surface) { awaited = surface; }
    bool TakeAwaited(uint64_t surface);

private:
    bool isLost = false;       // since the events were last read
    bool isElsewhere = false;  // in another program
    bool isPassingBy = false;  // there, but a menu waits for the pointer to come back
    uint64_t left = 0;         // the window that had it last
    uint64_t awaited = 0;
    CPoint pressedAt;
};

}  // namespace TmsDisplay
