#pragma once

#include <optional>

#include "platform/display.h"

namespace TmsDisplay {

// Where a window stands: the program asks for a place, but the window manager has the last word. Each of
// these answers what the program has to hear.
class Placement {
public:
    // The window manager's answer to what the program asked for; nothing to hear when that was granted.
    std::optional<DisplayEvent> OnAnswer(const CRect& asked, const CRect& given);
    // It has moved the window by itself, or the person has had it do so.
    DisplayEvent OnMoved(const CRect& place, bool isFullScreen) const;

    // It appears, maybe on another screen than it was asked for.
    void OnShown(const CRect& asked, const CRect& given, const std::vector<DisplayMonitor>& screens);
    // Where a panel of it appears, which was left on the screen that it should be on. `now`: where it stands.
    CRect TakeAlong(const CRect& panel, const CRect& now) const;

private:
    CRect askedScreen, givenScreen;  // work areas
    bool isTiled = false;            // asking for another size would go on for ever
};

}  // namespace TmsDisplay
