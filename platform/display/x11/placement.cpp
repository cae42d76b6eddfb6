#include "platform/display/x11/placement.h"

#include <algorithm>

namespace TmsDisplay {

std::optional<DisplayEvent> Placement::OnAnswer(const CRect& asked, const CRect& given) {
    if (asked == given) {
        isTiled = false;
        return std::nullopt;
    }
    if (asked.Size() != given.Size()) isTiled = true;
    return DisplayEvent{.type = DisplayEvent::Moved, .rect = given, .isSizeForced = isTiled};
}

// Full-screen windows are reported with isSizeForced, so that the program requests no other size: icewm would
// take that for the one to restore later.
DisplayEvent Placement::OnMoved(const CRect& place, bool isFullScreen) const {
    return {.type = DisplayEvent::Moved,
            .rect = place,
            .isUnrequested = true,
            .isSizeForced = isTiled || isFullScreen};
}

void Placement::OnShown(const CRect& asked, const CRect& given, const std::vector<DisplayMonitor>& screens) {
    const auto find = [&](const CRect& window) {
        const auto screen = std::ranges::find_if(
            screens, [&](const DisplayMonitor& each) { return each.bounds.PtInRect(window.CenterPoint()); });
        return screen == screens.end() ? CRect() : screen->workArea;
    };
    askedScreen = find(asked);
    givenScreen = find(given);
}

CRect Placement::PlacePanelOnSameMonitor(const CRect& panel, const CRect& now) const {
    const bool isOnOtherMonitor = givenScreen != askedScreen && givenScreen.PtInRect(now.CenterPoint());
    if (!isOnOtherMonitor || !askedScreen.PtInRect(panel.CenterPoint())) return panel;
    const CPoint place = panel.TopLeft() - CSize(askedScreen.TopLeft()) + CSize(givenScreen.TopLeft());
    const auto keep = [](int from, int length, int first, int last) {
        return std::max(std::min(from, last - length), first);
    };
    return CRect(CPoint(keep(place.x, panel.Width(), givenScreen.left, givenScreen.right),
                        keep(place.y, panel.Height(), givenScreen.top, givenScreen.bottom)),
                 panel.Size());
}

}  // namespace TmsDisplay
