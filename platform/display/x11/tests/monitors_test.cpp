#include "platform/display/x11/monitors.h"

#include <gmock/gmock.h>

namespace {

using TmsDisplay::Monitors;

const DisplayMonitor left{.bounds = {0, 0, 1000, 800}},
    right{.bounds = {1000, 0, 3000, 1000}, .primary = true};

TEST(MonitorsTest, EachHasItsPartOfTheWorkArea) {
    const struct {
        const char* what;
        Monitors::Report report;
        std::vector<CRect> areas;  // of the main one first
    } cases[] = {
        {"openbox, icewm and xfwm4 tell one area for all",
         {.monitors = {left, right}, .workArea = {0, 30, 3000, 1000}},
         {{1000, 30, 3000, 1000}, {0, 30, 1000, 800}}},
        {"i3 tells none", {.monitors = {left}}, {{0, 0, 1000, 800}}},
        {"a monitor has just come, which the window manager does not know yet",
         {.monitors = {left, right}, .workArea = {0, 0, 1000, 770}},
         {{1000, 0, 3000, 1000}, {0, 0, 1000, 770}}},
    };
    for (const auto& [what, report, areas] : cases) {
        std::vector<CRect> found;
        for (const DisplayMonitor& monitor : Monitors::Describe(report)) found.push_back(monitor.workArea);
        EXPECT_EQ(found, areas) << what;
    }
}

TEST(MonitorsTest, ProgramsHearOfSizesAndDensities) {
    const std::vector<DisplayMonitor> former = Monitors::Describe({.monitors = {left, right}});
    const struct {
        const char* what;
        Monitors::Report now;
        bool isNews;
    } cases[] = {
        {"a bar of the desktop comes", {.monitors = {left, right}, .workArea = {0, 30, 3000, 1000}}, false},
        {"a monitor goes", {.monitors = {left}}, true},
        {"Xft.dpi", {.monitors = {left, right}, .dpi = 144}, true},
    };
    for (const auto& [what, now, isNews] : cases)
        EXPECT_EQ(Monitors::IsNews(former, Monitors::Describe(now)), isNews) << what;
}

}  // namespace
