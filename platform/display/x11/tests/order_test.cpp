#include "platform/display/x11/order.h"

#include <gmock/gmock.h>

#include <set>

#include "platform/display.h"

namespace {

using TmsDisplay::WindowOrder;
using Step = WindowOrder::Step;

enum : WindowOrder::Id { frame = 1, panel, drawing, dialog, second };

// A frame with a panel, which lie as they should. A drawing was torn off; a dialog and a second panel wait.
struct Desk {
    Desk() {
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
        std::function<void(Desk&)> happens;
        std::vector<Step> told;
    } cases[] = {
        {"nothing has changed", [](Desk& desk) {}, {}},
        {"all: a torn-off drawing that is clicked would cover the panel, which has the same owner",
         [](Desk& desk) { desk.ShowDrawing(); },
         {{Step::PutAbove, panel, drawing}, {Step::KeepAbove, panel, drawing}}},
        {"all: the panel would go with the drawing above which it is kept",
         [](Desk& desk) {
             desk.ShowDrawing();
             desk.Arrange();
             desk.order.SetPutAway(drawing, true);
             desk.unseen = {drawing, panel};
         },
         {{Step::PutAbove, panel, frame}, {Step::KeepAbove, panel, frame}, {Step::BringBack, panel}}},
        {"all windows are on another workspace",
         [](Desk& desk) {
             desk.ShowDrawing();
             desk.Arrange();
             desk.order.SetPutAway(drawing, true);
             desk.unseen = {drawing, panel, frame};
         },
         {}},
        {"all: a panel that is shown from a dialog would cover it",
         [](Desk& desk) {
             desk.order.Show(dialog, true);
             desk.order.SetOrder({dialog, panel, frame});
             desk.Arrange();
             desk.order.Show(second, true);
             desk.order.SetOrder({dialog, second, panel, frame});
         },
         {{Step::PutAbove, dialog, second}}},
    };
    for (const auto& [what, happens, told] : cases) {
        Desk desk;
        happens(desk);
        EXPECT_EQ(desk.Arrange(), told) << what;
    }
}

}  // namespace
