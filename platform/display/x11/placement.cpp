#include "platform/display/x11/placement.h"

#include <algorithm>

namespace TmsDisplay {

std::optional<DisplayEvent> Placement::OnAnswer(const CRect& requested, const CRect& actual) {
    if (requested == actual) {
        isTiled = false;
        return std::nullopt;
    }
    if (requested.Size() != actual.Size()) isTiled = true;
    return DisplayEvent{.type = DisplayEvent::Moved, .rect = actual, .isSizeForced = isTiled};
}

// Reports a full-screen window with isSizeForced, so that the program does not request another size.
// Otherwise icewm would give the window the requested size, and not its former one, when the full-screen mode
// ends.
DisplayEvent Placement::OnMoved(const CRect& place, bool isFullScreen) const {
    return {.type = DisplayEvent::Moved,
            .rect = place,
            .isUnrequested = true,
            .isSizeForced = isTiled || isFullScreen};
}

void Placement::OnShown(const CRect& requested, const CRect& actual,
                        const std::vector<DisplayMonitor>& screens) {
    const auto find = [&](const CRect& window) {
        const auto screen = std::ranges::find_if(
            screens, [&](const DisplayMonitor& each) { return each.bounds.PtInRect(window.CenterPoint()); });
        return screen == screens.end() ? CRect() : screen->workArea;
    };
    requestedWorkArea = find(requested);
    actualWorkArea = find(actual);
}

CRect Placement::PlacePanelOnSameMonitor(const CRect& panel, const CRect& now) const {
    const bool isOnOtherMonitor =
        actualWorkArea != requestedWorkArea && actualWorkArea.PtInRect(now.CenterPoint());
    if (!isOnOtherMonitor || !requestedWorkArea.PtInRect(panel.CenterPoint())) return panel;
    const CPoint place =
        panel.TopLeft() - CSize(requestedWorkArea.TopLeft()) + CSize(actualWorkArea.TopLeft());
    const auto keep = [](int from, int length, int first, int last) {
        return std::max(std::min(from, last - length), first);
    };
    return CRect(CPoint(keep(place.x, panel.Width(), actualWorkArea.left, actualWorkArea.right),
                        keep(place.y, panel.Height(), actualWorkArea.top, actualWorkArea.bottom)),
                 panel.Size());
}

}  // namespace TmsDisplay
