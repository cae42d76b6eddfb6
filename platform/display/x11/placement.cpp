#include "platform/display/x11/placement.h"

namespace TmsDisplay {

std::optional<DisplayEvent> Placement::OnAnswer(const CRect& asked, const CRect& given) {
    if (asked == given) {
        isTiled = false;
        return std::nullopt;
    }
    if (asked.Size() != given.Size()) isTiled = true;
    return DisplayEvent{.type = DisplayEvent::Moved, .rect = given, .isSizeGiven = isTiled};
}

// What is asked for while a window fills the screen icewm takes for the size to go back to.
DisplayEvent Placement::OnMoved(const CRect& place, bool isFullScreen) const {
    return {.type = DisplayEvent::Moved,
            .rect = place,
            .isByPerson = true,
            .isSizeGiven = isTiled || isFullScreen};
}

}  // namespace TmsDisplay
