/*
 * Passes window lists, front to back, to WindowOrder and compares the steps that Arrange returns
 * with the expected ones. Every case gets a new fixture whose first arrangement is already done,
 * changes it in a lambda and arranges again, so the comparison covers what the change has caused
 * and not the setup. A second test checks which windows count as popups.
 */
#include "platform/display/x11/order.h"

#include <gmock/gmock.h>

#include <set>

#include "platform/display.h"

namespace WindowOrderCases {

using TmsDisplay::WindowOrder;
using Step = WindowOrder::Step;

enum : WindowOrder::Id { frame = 1, panel, drawing, dialog, second };

// A frame with a panel in front of it, already arranged. The drawing, the dialog and the second panel are
// still hidden.
struct OrderFixture {
    OrderFixture() {
        order.Add(frame, {});
        order.Add(panel, {.owner = frame, .tool = true});
        order.Add(drawing, {.owner = frame});
        order.Add(dialog, {.owner = frame});
        order.Add(second, {.owner = frame, .tool = true});
        for (const auto window : {frame, panel}) order.Show(window, true);
        order.SetOrder({panel, frame});
        // Discards the steps for the initial order. Otherwise they would appear in the result of
        // the first case, which expects none.
        Arrange();
    }
    void ShowDrawing() {
        order.Show(drawing, true);
        order.SetOrder({panel, drawing, frame});
    }
    std::vector<Step> Arrange() {
        return order.Arrange([this](WindowOrder::Id id) { return !hidden.contains(id); });
    }

    WindowOrder order;
    // The callback in Arrange answers false for these windows. It looks into the set while Arrange
    // runs, so a case can fill the set beforehand.
    std::set<WindowOrder::Id> hidden;
};

TEST(WindowOrderTest, RequestsTheOrderThatWindowManagersDoNotKeep) {
    const struct {
        const char* what;
        std::function<void(OrderFixture&)> act;
        std::vector<Step> reported;
    } cases[] = {
        {"nothing has changed", [](OrderFixture& fixture) {}, {}},
        {"icewm would show a torn-off drawing in front of the panel",
         [](OrderFixture& fixture) { fixture.ShowDrawing(); },
         {{Step::PutAbove, panel, drawing}, {Step::KeepAbove, panel, drawing}}},
        {"the panel is hidden together with the drawing that it is kept above",
         [](OrderFixture& fixture) {
             fixture.ShowDrawing();
             fixture.Arrange();
             fixture.order.SetHiddenByDesktop(drawing, true);
             // The panel disappears although SetHiddenByDesktop names the drawing alone. The frame
             // stays visible, so the panel is expected above the frame and has to be shown again.
             fixture.hidden = {drawing, panel};
         },
         {{Step::PutAbove, panel, frame}, {Step::KeepAbove, panel, frame}, {Step::ShowAgain, panel}}},
        {"xfwm4 shows a restored drawing in front of its panel",
         [](OrderFixture& fixture) {
             fixture.ShowDrawing();
             fixture.Arrange();
             // The Arrange call above has already returned KeepAbove for this pair, so showing the
             // drawing again is expected to repeat PutAbove alone.
             for (const bool show : {false, true}) fixture.order.Show(drawing, show);
         },
         {{Step::PutAbove, panel, drawing}}},
        {"all windows are on another workspace",
         [](OrderFixture& fixture) {
             fixture.ShowDrawing();
             fixture.Arrange();
             fixture.order.SetHiddenByDesktop(drawing, true);
             fixture.hidden = {drawing, panel, frame};
         },
         {}},
        {"a panel that a dialog opens would cover the dialog",
         [](OrderFixture& fixture) {
             fixture.order.Show(dialog, true);
             fixture.order.SetOrder({dialog, panel, frame});
             fixture.Arrange();
             fixture.order.Show(second, true);
             fixture.order.SetOrder({dialog, second, panel, frame});
         },
         {{Step::PutAbove, dialog, second}}},
    };
    for (const auto& [what, act, reported] : cases) {
        OrderFixture fixture;
        act(fixture);
        EXPECT_EQ(fixture.Arrange(), reported) << what;
    }
}

TEST(WindowOrderTest, TooltipsAndDragImagesAreNoPopups) {
    OrderFixture fixture;
    for (const bool takesNoInput : {false, true}) {
        // Adds the same id in both rounds. The first round expects a popup and the second none, so
        // the second Add has to replace the first entry.
        fixture.order.Add(second, {.popup = true, .takesNoInput = takesNoInput});
        fixture.order.Show(second, true);
        EXPECT_EQ(fixture.order.HasPopup(), !takesNoInput);
    }
}

}  // namespace WindowOrderCases
