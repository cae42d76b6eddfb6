#include "platform/display/x11/focus.h"

#include <utility>

namespace TmsDisplay {

void KeyboardFocus::OnGained(uint64_t surface, std::deque<DisplayEvent>& waiting, uint64_t time) {
    mustStayElsewhere = false;
    // Drops earlier reports: when a dialog closes, openbox gives the focus to another window for a moment.
    std::erase_if(waiting, [](const DisplayEvent& each) { return each.type == DisplayEvent::Activate; });
    // If the pointer has only passed over another program's window on the way to our menu, neither the loss
    // of the focus nor its return is reported.
    if (!std::exchange(isPointerPassing, false) || surface != lastFocused)
        waiting.push_back({.type = DisplayEvent::Activate, .surface = surface, .time = time});
}

void KeyboardFocus::OnLost(uint64_t surface) {
    isLost = true;
    lastFocused = surface;
}

std::optional<DisplayEvent::Type> KeyboardFocus::DetermineEvent(const FocusSituation& now,
                                                                std::deque<DisplayEvent>& waiting) {
    const bool wasLost = std::exchange(isLost, false);
    if (now.isOurs) {
        isPointerPassing = false;
        return now.isPressedElsewhere && now.hasPopup ? std::optional(DisplayEvent::PressElsewhere)
                                                      : std::nullopt;
    }
    if (!wasLost && !isPointerPassing) return std::nullopt;
    // A press in another program may be reported before the loss of the focus. That press is dropped, because
    // the loss of the focus closes menus and lists anyway.
    const auto isPress = [](const DisplayEvent& each) { return each.type == DisplayEvent::PressElsewhere; };
    const bool isPressedElsewhere = std::erase_if(waiting, isPress) > 0 || now.isPressedElsewhere;
    // Some desktops focus the window below the pointer. On the way to our menu, the pointer may cross a
    // window of another program, which then has the focus for a moment. If the pointer has not moved since
    // the last click or key press, the focus was lost for another reason.
    const auto hasPointerMoved = [&] {
        const std::optional<CPoint> pointer = now.findPointer();
        return pointer && *pointer != pressedAt;
    };
    isPointerPassing = now.hasPopup && !isPressedElsewhere && (isPointerPassing || hasPointerMoved());
    if (isPointerPassing) return std::nullopt;
    mustStayElsewhere = true;
    return DisplayEvent::Deactivate;
}

// Panels, and owned windows that are shown again, do not take the focus, because the user may be working in
// another window. If they are to have the focus, the program activates them.
bool KeyboardFocus::MustNotTakeFocus(const DisplaySurfaceOptions& window, bool wasShownBefore) const {
    return window.noActivate || window.tool || (wasShownBefore && window.owner) || mustStayElsewhere;
}

bool KeyboardFocus::TakeFocusWhenShown(uint64_t surface) {
    if (focusWhenShown != surface) return false;
    focusWhenShown = 0;
    return true;
}

}  // namespace TmsDisplay
