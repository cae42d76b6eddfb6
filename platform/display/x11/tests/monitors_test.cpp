/*
 * Checks how Monitors::Describe divides the window manager's work area among the monitors and
 * which differences between two descriptions count as a change. The results are compared in order,
 * with the primary monitor first.
 */
#include "platform/display/x11/monitors.h"

#include <gmock/gmock.h>

namespace {

using TmsDisplay::Monitors;

// The primary monitor is listed second, so the expected areas show the reordering. The heights
// differ, so an area down to 1000 must be cut to 800 on the left.
const DisplayMonitor left{.bounds = {0, 0, 1000, 800}},
    right{.bounds = {1000, 0, 3000, 1000}, .primary = true};

TEST(MonitorsTest, EachMonitorGetsItsPartOfTheWorkArea) {
    const struct {
        const char* what;
        Monitors::Report report;
        std::vector<CRect> areas;  // work areas, that of the primary monitor first
    } cases[] = {
        {"openbox, icewm and xfwm4 report one area across all monitors",
         {.monitors = {left, right}, .workArea = {0, 30, 3000, 1000}},
         {{1000, 30, 3000, 1000}, {0, 30, 1000, 800}}},
        {"i3 reports no area", {.monitors = {left}}, {{0, 0, 1000, 800}}},
        {"a monitor was just plugged in, and the window manager's area does not include it yet",
         {.monitors = {left, right}, .workArea = {0, 0, 1000, 770}},
         {{1000, 0, 3000, 1000}, {0, 0, 1000, 770}}},
    };
    // An area that misses a monitor leaves it its full bounds: one that ends at x = 1000 does not
    // reach the right monitor.
    for (const auto& [what, report, areas] : cases) {
        std::vector<CRect> found;
        for (const DisplayMonitor& monitor : Monitors::Describe(report)) found.push_back(monitor.workArea);
        EXPECT_EQ(found, areas) << what;
    }
}

TEST(MonitorsTest, ReportsChangesOfBoundsAndDpi) {
    // Has no work area, so the first case differs from it only there and must not be reported.
    const std::vector<DisplayMonitor> former = Monitors::Describe({.monitors = {left, right}});
    const struct {
        const char* what;
        Monitors::Report now;
        bool mustReport;
    } cases[] = {
        {"the desktop shows a panel", {.monitors = {left, right}, .workArea = {0, 30, 3000, 1000}}, false},
        {"a monitor is unplugged", {.monitors = {left}}, true},
        {"the user changes the dpi", {.monitors = {left, right}, .dpi = 144}, true},
    };
    for (const auto& [what, now, mustReport] : cases)
        EXPECT_EQ(Monitors::HasRelevantChange(former, Monitors::Describe(now)), mustReport) << what;
}

}  // namespace
