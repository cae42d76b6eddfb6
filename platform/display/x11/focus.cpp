#include "platform/display/x11/focus.h"

#include <utility>

namespace TmsDisplay {

void KeyboardFocus::OnGained(uint64_t surface, std::deque<DisplayEvent>& waiting, uint64_t time) {
    isElsewhere = false;
    // What a window manager gives and takes back at once, as openbox does when a dialog goes, is no news.
    std::erase_if(waiting, [](const DisplayEvent& each) { return each.type == DisplayEvent::Activate; });
    // A menu that has waited for the pointer still has the keys.
    if (!std::exchange(isPassingBy, false) || surface != left)
        waiting.push_back({.type = DisplayEvent::Activate, .surface = surface, .time = time});
}

void KeyboardFocus::OnLost(uint64_t surface) {
    isLost = true;
    left = surface;
}

std::optional<DisplayEvent::Type> KeyboardFocus::Settle(const Surroundings& now,
                                                        std::deque<DisplayEvent>& waiting) {
    const bool wasLost = std::exchange(isLost, false);
    if (now.isOurs) {
        isPassingBy = false;
        return now.isPressedElsewhere && now.hasPopup ? std::optional(DisplayEvent::PressElsewhere)
                                                      : std::nullopt;
    }
    if (!wasLost && !isPassingBy) return std::nullopt;
    // A press can be read before the loss. Told as well, it would have the program take the keyboard back.
    const auto isPress = [](const DisplayEvent& each) { return each.type == DisplayEvent::PressElsewhere; };
    const bool isPressedElsewhere = std::erase_if(waiting, isPress) > 0 || now.isPressedElsewhere;
    // Where the focus follows the mouse, another program has it on the way to an entry of a menu. A pointer
    // that still rests where it pressed has not gone: another window has come below it.
    const auto hasGone = [&] {
        const std::optional<CPoint> pointer = now.findPointer();
        return pointer && *pointer != pressedAt;
    };
    isPassingBy = now.hasPopup && !isPressedElsewhere && (isPassingBy || hasGone());
    if (isPassingBy) return std::nullopt;
    isElsewhere = true;
    return DisplayEvent::Deactivate;
}

// Panels appear beside the drawing in which one works. Who wants one to have the keys says so.
bool KeyboardFocus::LeavesAlone(const DisplaySurfaceOptions& window, bool comesBack) const {
    return window.noActivate || window.tool || (comesBack && window.owner) || isElsewhere;
}

bool KeyboardFocus::TakeAwaited(uint64_t surface) {
    if (awaited != surface) return false;
    awaited = 0;
    return true;
}

}  // namespace TmsDisplay
