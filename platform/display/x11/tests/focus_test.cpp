/*
 * Drives a KeyboardFocus with simulated focus changes and presses, and checks which events reach
 * the program and which shown windows must not take the focus. Gaining the focus may add to the
 * queue at once, whereas a loss shows only when DetermineEvent runs. That delay lets a loss
 * followed by a gain count as a move between our windows. The cases with a popup also depend on
 * where the pointer is and whether a button was pressed elsewhere.
 */
#include "platform/display/x11/focus.h"

#include <gmock/gmock.h>

namespace {

using TmsDisplay::KeyboardFocus;

// The last press in a window of ours, and a place far from it. A pointer at the second has moved
// since the press.
constexpr CPoint press(10, 10), away(500, 500);
constexpr uint64_t frame = 1, panel = 2;

// Simulates focus changes and collects the events that the program receives.
struct FocusFixture {
    void Gain(uint64_t window) { focus.OnGained(window, reported, 0), isOurs = true; }
    // OnLost does not get the queue, so a loss alone adds no event.
    void Lose(uint64_t window) { focus.OnLost(window), isOurs = false; }
    // Stands for one pass of the event loop. An event from here has surface 0, as the expected
    // lists show.
    void DetermineEvent() {
        const auto event = focus.DetermineEvent(
            {isOurs, isPressedElsewhere, hasPopup, [this] { return pointer; }}, reported);
        if (event) reported.push_back({.type = *event});
        // A press counts for one pass only, as with Tablets::TakePressElsewhere.
        isPressedElsewhere = false;
    }

    KeyboardFocus focus;
    std::deque<DisplayEvent> reported;
    bool isOurs = false, isPressedElsewhere = false, hasPopup = false;
    std::optional<CPoint> pointer = away;
};

TEST(KeyboardFocusTest, ReportsWhichWindowOrProgramHasTheFocus) {
    using Events = std::vector<std::pair<int, uint64_t>>;
    const struct {
        const char* what;
        std::function<void(FocusFixture&)> act;
        Events reported;
    } cases[] = {
        {"another program gets the focus",
         [](FocusFixture& fixture) { fixture.Lose(frame); },
         {{DisplayEvent::Deactivate, 0}}},
        {"the focus moves from one of our windows to another",
         [](FocusFixture& fixture) {
             // No pass runs between loss and gain, so no Deactivate may appear.
             fixture.Lose(frame);
             fixture.Gain(panel);
         },
         {{DisplayEvent::Activate, panel}}},
        {"openbox focuses the frame for a moment when a dialog closes",
         [](FocusFixture& fixture) {
             // The short focus of the frame must leave no event behind.
             fixture.Gain(frame);
             fixture.Lose(frame);
             fixture.Gain(panel);
         },
         {{DisplayEvent::Activate, panel}}},
        {"the focus follows the mouse, which passes over another program on its way to our menu",
         [](FocusFixture& fixture) {
             fixture.hasPopup = true;
             fixture.Lose(frame);
             // With a popup open and the pointer moved, this pass must hold the loss back. The
             // focus then returns, and nothing is reported.
             fixture.DetermineEvent();
             fixture.Gain(frame);
         },
         {}},
        {"the same, but the user presses a button over the other program",
         [](FocusFixture& fixture) {
             fixture.hasPopup = true;
             fixture.Lose(frame);
             fixture.DetermineEvent();
             // The press shows that the user really left, so the loss that was held back is now
             // reported.
             fixture.isPressedElsewhere = true;
         },
         {{DisplayEvent::Deactivate, 0}}},
        {"a menu is open, and a window of another program appears under the resting pointer",
         [](FocusFixture& fixture) {
             fixture.hasPopup = true;
             // The pointer has not moved since the press, so the focus cannot have followed it.
             // The loss is reported despite the popup.
             fixture.pointer = press;
             fixture.Lose(frame);
         },
         {{DisplayEvent::Deactivate, 0}}},
        {"a menu is open, and the user clicks on the desktop, which does not take the focus",
         [](FocusFixture& fixture) { fixture.hasPopup = fixture.isPressedElsewhere = true; },
         {{DisplayEvent::PressElsewhere, 0}}},
        {"a menu is open, and the user clicks in another program, which gets the focus a moment later",
         [](FocusFixture& fixture) {
             fixture.hasPopup = fixture.isPressedElsewhere = true;
             // Up to here this equals the case before, so the queue now holds PressElsewhere. The
             // next pass must leave only Deactivate.
             fixture.DetermineEvent();
             fixture.Lose(frame);
         },
         {{DisplayEvent::Deactivate, 0}}},
    };
    for (const auto& [what, act, expected] : cases) {
        FocusFixture fixture;
        // Each case starts with the frame focused and pressed. The events of this preparation are
        // dropped.
        fixture.Gain(frame);
        fixture.focus.OnPress(press);
        fixture.reported.clear();
        act(fixture);
        fixture.DetermineEvent();
        Events reported;
        for (const DisplayEvent& event : fixture.reported) reported.emplace_back(event.type, event.surface);
        EXPECT_EQ(reported, expected) << what;
    }
}

TEST(KeyboardFocusTest, ShownWindowsDoNotTakeTheFocusFromTheUser) {
    const struct {
        const char* what;
        DisplaySurfaceOptions window;
        bool wasShownBefore, isElsewhere, mustNotTakeFocus;
    } cases[] = {
        {"a dialog", {.owner = frame}, false, false, false},
        {"a panel", {.owner = frame, .tool = true}, false, false, true},
        {"a dialog, while another program has the focus", {.owner = frame}, false, true, true},
        {"a drawing that is shown again with its frame", {.owner = frame}, true, false, true},
        {"the frame", {}, true, false, false},
    };
    for (const auto& [what, window, wasShownBefore, isElsewhere, mustNotTakeFocus] : cases) {
        FocusFixture fixture;
        if (isElsewhere) fixture.Lose(frame);
        // Settles the loss first, so that MustNotTakeFocus sees another program as the owner of
        // the focus.
        fixture.DetermineEvent();
        EXPECT_EQ(fixture.focus.MustNotTakeFocus(window, wasShownBefore), mustNotTakeFocus) << what;
    }
}

}  // namespace
