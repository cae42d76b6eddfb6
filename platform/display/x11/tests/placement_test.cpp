#include "platform/display/x11/placement.h"

#include <gmock/gmock.h>

namespace {

using TmsDisplay::Placement;

constexpr bool fullScreen = true;

TEST(PlacementTest, TheSizeThatAWindowManagerInsistsOnIsNotQuestioned) {
    const CRect own(100, 100, 900, 700), tile(0, 0, 1280, 800), otherTile(0, 0, 640, 800);
    const struct {
        const char* what;
        std::function<std::optional<DisplayEvent>(Placement&)> happens;
        bool isSizeGiven;
    } cases[] = {
        {"the person resizes a window", [&](Placement& window) { return window.OnMoved(own, false); }, false},
        {"i3 refuses a size", [&](Placement& window) { return window.OnAnswer(own, tile); }, true},
        {"i3 makes room for another window",
         [&](Placement& window) {
             window.OnAnswer(own, tile);
             return window.OnMoved(otherTile, false);
         },
         true},
        {"i3 lets it float, and the person drags it by its own edge",
         [&](Placement& window) {
             window.OnAnswer(own, tile);
             window.OnAnswer(own, own);
             return window.OnMoved(own, false);
         },
         false},
        {"icewm moves no frame that is as wide as the screen",
         [&](Placement& window) { return window.OnAnswer(tile + CPoint(5, 5), tile); }, false},
        {"icewm makes it fill the screen",
         [&](Placement& window) { return window.OnMoved(tile, fullScreen); }, true},
        {"icewm, back from there",
         [&](Placement& window) {
             window.OnMoved(tile, fullScreen);
             return window.OnMoved(own, false);
         },
         false},
    };
    for (const auto& [what, happens, isSizeGiven] : cases) {
        Placement window;
        const std::optional<DisplayEvent> told = happens(window);
        ASSERT_TRUE(told) << what;
        EXPECT_EQ(told->isSizeGiven, isSizeGiven) << what;
    }
    Placement window;
    EXPECT_FALSE(window.OnAnswer(own, own)) << "what was granted is no news";
}

TEST(PlacementTest, PanelsOpenOnTheScreenWhereI3ShowsTheirFrame) {
    const CRect left(0, 0, 1920, 1080), right(1920, 0, 3200, 800);
    const std::vector<DisplayMonitor> screens{{.bounds = left, .workArea = left},
                                              {.bounds = right, .workArea = right}};
    const CRect panel(100, 200, 400, 500), atTheEdge(1600, 700, 1900, 1000), there(2000, 100, 2300, 400);
    const struct {
        const char* what;
        CRect given, now, panel, found;
    } cases[] = {{"it stands where it was", left, left, panel, panel},
                 {"it opens on the other screen", right, right, panel, panel + CPoint(1920, 0)},
                 {"which is smaller", right, right, atTheEdge, {2900, 500, 3200, 800}},
                 {"the panel was there before", right, right, there, there},
                 {"the person has taken it back since", right, left, panel, panel}};
    for (const auto& [what, given, now, place, found] : cases) {
        Placement frame;
        frame.OnShown(left, given, screens);
        EXPECT_EQ(frame.PlacePanelOnSameMonitor(place, now), found) << what;
    }
}

}  // namespace
