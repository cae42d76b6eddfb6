#pragma once

#include <optional>

#include "platform/display.h"

namespace TmsDisplay {

// The place of a window. The program requests one, but the window manager decides. OnAnswer and OnMoved
// return the event that the program must receive.
class Placement {
public:
    // Call it when the window manager has placed the window after a request. nullopt: as requested.
    std::optional<DisplayEvent> OnAnswer(const CRect& requested, const CRect& actual);
    // Call it when the window was moved without a request, by the window manager or the user.
    DisplayEvent OnMoved(const CRect& place, bool isFullScreen) const;

    // Call it when the window was shown, maybe on another monitor than requested.
    void OnShown(const CRect& requested, const CRect& actual, const std::vector<DisplayMonitor>& screens);
    // Returns the place for a panel of this window. If the window was shown on another monitor than
    // requested, its panels follow. `now`: where the window is.
    CRect PlacePanelOnSameMonitor(const CRect& panel, const CRect& now) const;

private:
    // The work areas of the requested monitor and of the monitor on which the window was shown.
    CRect requestedWorkArea, actualWorkArea;
    // True if the window manager has refused a requested size. The program must then request no other sizes,
    // otherwise requests and refusals might never end.
    bool isTiled = false;
};

}  // namespace TmsDisplay
