#include "platform/display/x11/focus.h"

#include <gmock/gmock.h>

namespace {

using TmsDisplay::KeyboardFocus;

constexpr CPoint press(10, 10), away(500, 500);
constexpr uint64_t frame = 1, panel = 2;

// What the program hears of a story, each event with its window.
struct FocusDesk {
    void Gain(uint64_t window) { focus.OnGained(window, told, 0), isOurs = true; }
    void Lose(uint64_t window) { focus.OnLost(window), isOurs = false; }
    void Settle() {
        const auto event =
            focus.Settle({isOurs, isPressedElsewhere, hasPopup, [this] { return pointer; }}, told);
        if (event) told.push_back({.type = *event});
        isPressedElsewhere = false;
    }

    KeyboardFocus focus;
    std::deque<DisplayEvent> told;
    bool isOurs = false, isPressedElsewhere = false, hasPopup = false;
    std::optional<CPoint> pointer = away;
};

TEST(KeyboardFocusTest, TheProgramHearsWhereItStays) {
    using Told = std::vector<std::pair<int, uint64_t>>;
    const struct {
        const char* what;
        std::function<void(FocusDesk&)> happens;
        Told told;
    } cases[] = {
        {"another program is used",
         [](FocusDesk& desk) { desk.Lose(frame); },
         {{DisplayEvent::Deactivate, 0}}},
        {"it goes from one of our windows to the next",
         [](FocusDesk& desk) {
             desk.Lose(frame);
             desk.Gain(panel);
         },
         {{DisplayEvent::Activate, panel}}},
        {"openbox gives it to the frame of a dialog that goes, and takes it back",
         [](FocusDesk& desk) {
             desk.Gain(frame);
             desk.Lose(frame);
             desk.Gain(panel);
         },
         {{DisplayEvent::Activate, panel}}},
        {"icewm, openbox and others, set to follow the mouse: it passes over another program to a menu",
         [](FocusDesk& desk) {
             desk.hasPopup = true;
             desk.Lose(frame);
             desk.Settle();
             desk.Gain(frame);
         },
         {}},
        {"the same, but there one presses",
         [](FocusDesk& desk) {
             desk.hasPopup = true;
             desk.Lose(frame);
             desk.Settle();
             desk.isPressedElsewhere = true;
         },
         {{DisplayEvent::Deactivate, 0}}},
        {"another program appears below a pointer that rests, beside an open menu",
         [](FocusDesk& desk) {
             desk.hasPopup = true;
             desk.pointer = press;
             desk.Lose(frame);
         },
         {{DisplayEvent::Deactivate, 0}}},
        {"one presses on the desktop, which wants no keyboard, beside an open menu",
         [](FocusDesk& desk) { desk.hasPopup = desk.isPressedElsewhere = true; },
         {{DisplayEvent::PressElsewhere, 0}}},
        {"one presses in another program, which gets the keyboard a moment later, beside an open menu",
         [](FocusDesk& desk) {
             desk.hasPopup = desk.isPressedElsewhere = true;
             desk.Settle();
             desk.Lose(frame);
         },
         {{DisplayEvent::Deactivate, 0}}},
    };
    for (const auto& [what, happens, expected] : cases) {
        FocusDesk desk;
        desk.Gain(frame);
        desk.focus.OnPress(press);
        desk.told.clear();
        happens(desk);
        desk.Settle();
        Told told;
        for (const DisplayEvent& event : desk.told) told.emplace_back(event.type, event.surface);
        EXPECT_EQ(told, expected) << what;
    }
}

TEST(KeyboardFocusTest, WindowsThatAppearLeaveItToWhoeverWrites) {
    const struct {
        const char* what;
        DisplaySurfaceOptions window;
        bool comesBack, isElsewhere, leavesAlone;
    } cases[] = {
        {"a dialog", {.owner = frame}, false, false, false},
        {"a panel", {.owner = frame, .tool = true}, false, false, true},
        {"a dialog, while one writes in another program", {.owner = frame}, false, true, true},
        {"a drawing that comes back with its frame", {.owner = frame}, true, false, true},
        {"the frame", {}, true, false, false},
    };
    for (const auto& [what, window, comesBack, isElsewhere, leavesAlone] : cases) {
        FocusDesk desk;
        if (isElsewhere) desk.Lose(frame);
        desk.Settle();
        EXPECT_EQ(desk.focus.MustNotTakeFocus(window, comesBack), leavesAlone) << what;
    }
}

}  // namespace
