#include "platform/display/x11/order.h"

#include <gmock/gmock.h>

#include <set>

#include "platform/display.h"

namespace WindowOrderCases {

using TmsDisplay::WindowOrder;
using Step = WindowOrder::Step;

enum : WindowOrder::Id { frame = 1, panel, drawing, dialog, second };

// A frame with a panel, which lie as they should. A drawing was torn off; a dialog and a second panel wait.
struct OrderDesk {
    OrderDesk() {
        order.Add(frame, {});
        order.Add(panel, {.owner = frame, .tool = true});
        order.Add(drawing, {.owner = frame});
        order.Add(dialog, {.owner = frame});
        order.Add(second, {.owner = frame, .tool = true});
        for (const auto window : {frame, panel}) order.Show(window, true);
        order.SetOrder({panel, frame});
        Arrange();
    }
    void ShowDrawing() {
        order.Show(drawing, true);
        order.SetOrder({panel, drawing, frame});
    }
    std::vector<Step> Arrange() {
        return order.Arrange([this](WindowOrder::Id id) { return !unseen.contains(id); });
    }

    WindowOrder order;
    std::set<WindowOrder::Id> unseen;
};

TEST(WindowOrderTest, WindowManagersAreToldWhatTheyWouldDoOtherwise) {
    const struct {
        const char* what;
        std::function<void(OrderDesk&)> happens;
        std::vector<Step> told;
    } cases[] = {
        {"nothing has changed", [](OrderDesk& desk) {}, {}},
        {"icewm would show a drawing that is torn off in front of the panel, and leave it there",
         [](OrderDesk& desk) { desk.ShowDrawing(); },
         {{Step::PutAbove, panel, drawing}, {Step::KeepAbove, panel, drawing}}},
        {"the panel would go with the drawing above which it is kept",
         [](OrderDesk& desk) {
             desk.ShowDrawing();
             desk.Arrange();
             desk.order.SetPutAway(drawing, true);
             desk.unseen = {drawing, panel};
         },
         {{Step::PutAbove, panel, frame}, {Step::KeepAbove, panel, frame}, {Step::BringBack, panel}}},
        {"xfwm4 shows a drawing that comes back in front of its panel",
         [](OrderDesk& desk) {
             desk.ShowDrawing();
             desk.Arrange();
             for (const bool show : {false, true}) desk.order.Show(drawing, show);
         },
         {{Step::PutAbove, panel, drawing}}},
        {"all windows are on another workspace",
         [](OrderDesk& desk) {
             desk.ShowDrawing();
             desk.Arrange();
             desk.order.SetPutAway(drawing, true);
             desk.unseen = {drawing, panel, frame};
         },
         {}},
        {"a panel that is shown from a dialog would cover it",
         [](OrderDesk& desk) {
             desk.order.Show(dialog, true);
             desk.order.SetOrder({dialog, panel, frame});
             desk.Arrange();
             desk.order.Show(second, true);
             desk.order.SetOrder({dialog, second, panel, frame});
         },
         {{Step::PutAbove, dialog, second}}},
    };
    for (const auto& [what, happens, told] : cases) {
        OrderDesk desk;
        happens(desk);
        EXPECT_EQ(desk.Arrange(), told) << what;
    }
}

TEST(WindowOrderTest, TipsAndDraggedPicturesAreNoPopups) {
    OrderDesk desk;
    for (const bool onlyShows : {false, true}) {
        desk.order.Add(second, {.popup = true, .onlyShows = onlyShows});
        desk.order.Show(second, true);
        EXPECT_EQ(desk.order.HasPopup(), !onlyShows);
    }
}

}  // namespace WindowOrderCases
