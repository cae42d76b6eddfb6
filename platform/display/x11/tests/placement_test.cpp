/*
 * Checks what Placement concludes from the rectangles that a window manager chooses. OnAnswer gets
 * the wanted and the actual rectangle, OnMoved a later one, and the resulting event tells whether
 * the size was forced on the window. The second test shows a frame on one of two monitors and
 * checks where its panels are placed.
 */
#include "platform/display/x11/placement.h"

#include <gmock/gmock.h>

namespace {

using TmsDisplay::Placement;

constexpr bool fullScreen = true;

TEST(PlacementTest, ReportsSizesThatTheWindowManagerForces) {
    const CRect own(100, 100, 900, 700), tile(0, 0, 1280, 800), otherTile(0, 0, 640, 800);
    const struct {
        const char* what;
        std::function<std::optional<DisplayEvent>(Placement&)> act;
        // Depends on the size and not on the position: `tile + CPoint(5, 5)` and `tile` are both
        // 1280 by 800, so that case reports an event but expects false.
        bool isSizeForced;
    } cases[] = {
        {"the user resizes a window", [&](Placement& window) { return window.OnMoved(own, false); }, false},
        {"i3 refuses a size", [&](Placement& window) { return window.OnAnswer(own, tile); }, true},
        {"i3 shrinks the window to make room for another one",
         [&](Placement& window) {
             window.OnAnswer(own, tile);
             return window.OnMoved(otherTile, false);
         },
         true},
        {"i3 lets the window float, and the user resizes it",
         [&](Placement& window) {
             window.OnAnswer(own, tile);
             // An answer that equals the request ends the forced state that the previous answer
             // began, so the following move counts as the user's.
             window.OnAnswer(own, own);
             return window.OnMoved(own, false);
         },
         false},
        {"icewm does not move a window that is as wide as the screen",
         [&](Placement& window) { return window.OnAnswer(tile + CPoint(5, 5), tile); }, false},
        {"icewm shows the window in full-screen mode",
         [&](Placement& window) { return window.OnMoved(tile, fullScreen); }, true},
        {"icewm ends the full-screen mode",
         [&](Placement& window) {
             window.OnMoved(tile, fullScreen);
             return window.OnMoved(own, false);
         },
         false},
    };
    for (const auto& [what, act, isSizeForced] : cases) {
        Placement window;
        const std::optional<DisplayEvent> reported = act(window);
        // The next line dereferences the event, so a missing one has to end the test here.
        ASSERT_TRUE(reported) << what;
        EXPECT_EQ(reported->isSizeForced, isSizeForced) << what;
    }
    Placement window;
    EXPECT_FALSE(window.OnAnswer(own, own)) << "the window is where the program wanted it";
}

TEST(PlacementTest, PanelsFollowTheirFrameToAnotherMonitor) {
    const CRect left(0, 0, 1920, 1080), right(1920, 0, 3200, 800);
    const std::vector<DisplayMonitor> screens{{.bounds = left, .workArea = left},
                                              {.bounds = right, .workArea = right}};
    const CRect panel(100, 200, 400, 500), nearCorner(1600, 700, 1900, 1000),
        onOtherMonitor(2000, 100, 2300, 400);
    const struct {
        const char* what;
        // `given` is where the frame was shown, `now` is where it is when the panel is placed. In
        // the case of the smaller monitor, moving the panel by 1920 gives (3520, 700, 3820, 1000).
        // It is then pushed back by 620 and 200 to fit into the work area, and keeps its size of
        // 300 by 300.
        CRect given, now, panel, found;
    } cases[] = {{"the frame is on the requested monitor", left, left, panel, panel},
                 {"i3 shows the frame on the other monitor", right, right, panel, panel + CPoint(1920, 0)},
                 {"the other monitor is smaller", right, right, nearCorner, {2900, 500, 3200, 800}},
                 {"the panel was on the other monitor already", right, right, onOtherMonitor, onOtherMonitor},
                 {"the user has moved the frame back since", right, left, panel, panel}};
    for (const auto& [what, given, now, place, found] : cases) {
        Placement frame;
        // The requested monitor is the left one in all cases. The panel is expected to move only
        // if the frame was shown elsewhere and is still there.
        frame.OnShown(left, given, screens);
        EXPECT_EQ(frame.PlacePanelOnSameMonitor(place, now), found) << what;
    }
}

}  // namespace
