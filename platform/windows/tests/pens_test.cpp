/*
 * These tests feed pen and finger input to a simulated display and check which messages the
 * windows get. Windows are offered the pen or touch message first; if they do not take it, the
 * input is turned into mouse messages, and most tests compare the log of these. Several handlers
 * run a message loop of their own, as a dialog would, so that later input is handled before the
 * handler for the earlier input has returned. Presses and releases must still come in pairs then.
 */
#include "platform/windows/pens.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"
#include "platform/windows/tests/stage.h"

namespace {

// Plays the message loop of a dialog inside a handler. It returns as soon as the queue is empty
// instead of waiting, so the input it should handle must be queued before the call.
void ServeQueue() {
    MSG message;
    while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) DispatchMessageW(&message);
}

// Supplies events of one pen, device 1, and a handler that logs what the pen reports.
class PenTest : public Stage {
protected:
    // Pressure 0 means that the pen hovers. Any pressure above that also sets `buttons` to 1, so
    // the tip counts as pressed.
    void Pen(double x, double y, double pressure = 0) {
        display.MovePen({.device = 1, .x = x, .y = y, .pressure = pressure, .buttons = pressure > 0});
    }
    void LeaveRange() { display.MovePen({.device = 1, .isInRange = false}); }
    void Listen(HWND window, bool wantsMouse) {
        On(window, WM_PENMESSAGE, [this, wantsMouse](HWND, UINT, WPARAM id, LPARAM) {
            // There may be no state for the id, in which case "nothing" is logged instead of
            // reading through a null pointer.
            const PenState* const pen = FindPen(id);
            char text[64] = "nothing";
            if (pen) std::snprintf(text, sizeof text, "pen %g,%g %g", pen->x, pen->y, pen->pressure);
            AddToLog(text);
            // A result other than 0 means that the window has handled the pen, and no mouse
            // messages are made from it.
            return !wantsMouse;
        });
    }
};

TEST_F(PenTest, WindowGetsEveryMoveAndMouseMessagesOnlyIfItWantsThem) {
    const HWND canvas = Make("canvas", {.rect = {0, 0, 100, 100}});
    // Hovers, presses, draws with fractions of a pixel, and lifts. All six events are queued
    // before the loop runs, so the first log also proves that pen moves are not merged.
    const auto draw = [this] {
        Pen(10, 10);
        Pen(10.25, 10, 0.25);
        Pen(20, 10.5, 0.5);
        Pen(30, 10.5, 0.75);
        Pen(130, 10, 0.75);  // still sent to the canvas, on which the pen was put down
        Pen(130, 10);
        display.Run();
    };
    Listen(canvas, false);
    LogMessages({WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_LBUTTONUP});
    draw();
    EXPECT_THAT(TakeLog(), ElementsAre("pen 10,10 0", "pen 10.25,10 0.25", "pen 20,10.5 0.5",
                                       "pen 30,10.5 0.75", "pen 130,10 0.75", "pen 130,10 0"));
    // The pen has not left its range, but its state can no longer be found once its messages have
    // been handled.
    EXPECT_FALSE(FindPen(1));

    // An empty result passes the message on to the default handling, which makes mouse messages.
    On(canvas, WM_PENMESSAGE, [](HWND, UINT, WPARAM, LPARAM) { return std::nullopt; });
    // With the capture, the canvas gets the mouse messages at 130 although it is only 100 wide.
    // Unlike pen moves, mouse moves are merged: the places 20 and 30 do not show up in the log.
    SetCapture(canvas);
    draw();
    EXPECT_THAT(TakeLog(), ElementsAre("canvas MOVE TO 10,10", "canvas LDOWN 10,10", "canvas MOVE TO 130,10",
                                       "canvas LUP 130,10"));
}

TEST_F(PenTest, PenThatLeavesItsRangeIsLiftedFirst) {
    const HWND frame = Make("frame", {.rect = {0, 0, 100, 100}}),
               child = MakeChild("child", frame, {0, 0, 50, 50});
    LogMessages({WM_LBUTTONDOWN, WM_LBUTTONUP, WM_PENMESSAGE, WM_PENPROXIMITY, WM_PENCHANGE});
    // The pen presses without hovering first and then leaves without being lifted. The missing
    // steps must be filled in, so that the child gets LUP at the last place of the pen and no
    // button stays down.
    Pen(10, 10, 1);
    LeaveRange();
    display.Run();
    // Pen messages that the child does not handle are passed to its frame.
    EXPECT_THAT(TakeLog(), ElementsAre("child 7ff7", "frame 7ff7", "child 7ff5", "frame 7ff5", "child 7ff0",
                                       "frame 7ff0", "child LDOWN 10,10", "child 7ff0", "frame 7ff0",
                                       "child 7ff5", "frame 7ff5", "child LUP 10,10"));
    (void)child;
}

// A press of the pen normally also presses the mouse button, after the handler of WM_PENMESSAGE has returned.
// Here, the handler runs the message loop of a dialog, which already handles the release of the pen. If the
// mouse button were pressed after that, it would stay down.
TEST_F(PenTest, DialogDuringAPressLeavesNoButtonDown) {
    const HWND canvas = Make("canvas", {.rect = {0, 0, 100, 100}});
    On(canvas, WM_PENMESSAGE, [&](HWND, UINT, WPARAM id, LPARAM) {
        // Only the press opens the "dialog". When the inner loop calls this handler again for the
        // release, `buttons` is 0 and the call returns here, which ends the recursion.
        if (!FindPen(id)->buttons) return LRESULT(0);
        // Queues the release, which ServeQueue then handles while the call for the press is still
        // running.
        Pen(10, 10);
        ServeQueue();
        return LRESULT(0);
    });
    Pen(10, 10, 1);
    display.Run();
    // A negative value means that the key is down. The first call gives the state as of the
    // messages handled so far, the second the current state, and both must agree that the button
    // is up.
    EXPECT_GE(GetKeyState(VK_LBUTTON), 0);
    EXPECT_GE(GetAsyncKeyState(VK_LBUTTON), 0);
}

// While a handler shows a dialog, the dialog's message loop calls the handler again for the next moves of the
// pen.
TEST_F(PenTest, DialogSuppressesNoMousePressOrRelease) {
    const HWND canvas = Make("canvas", {.rect = {0, 0, 100, 100}});
    // The dialog opens either at the press or at the release.
    for (const bool asksAtPress : {true, false}) {
        bool hasAsked = false;
        On(canvas, WM_PENMESSAGE, [&](HWND, UINT, WPARAM id, LPARAM) {
            const PenState pen = *FindPen(id);
            // `std::exchange` comes last, so `hasAsked` is set only by an event that passes the
            // other two tests. After that, calls from the inner loop return at once.
            if (!!pen.buttons != asksAtPress || pen.x < 20 || std::exchange(hasAsked, true))
                return LRESULT(0);
            // The next move is 10 further with the same pressure. If the dialog opens at the press
            // at 20, the inner loop handles the move to 30 first, and the button goes down there,
            // once. If it opens at the release at 40, the button goes up at 50.
            Pen(pen.x + 10, 10, pen.pressure);
            ServeQueue();
            return LRESULT(0);
        });
        LogMessages({WM_LBUTTONDOWN, WM_LBUTTONUP});
        Pen(20, 10, 1);
        display.Run();
        Pen(40, 10);
        display.Run();
        EXPECT_THAT(TakeLog(), asksAtPress ? ElementsAre("canvas LDOWN 30,10", "canvas LUP 40,10")
                                           : ElementsAre("canvas LDOWN 20,10", "canvas LUP 50,10"));
    }
}

TEST_F(PenTest, FingersAndMouseDoNotDisturbAStroke) {
    Make("canvas", {.rect = {0, 0, 100, 100}});
    const HWND button = Make("button", {.rect = {100, 0, 200, 100}});
    // The button takes the capture, so a pen that begins later has to take the mouse away from it.
    On(button, WM_LBUTTONDOWN, [](HWND window, UINT, WPARAM, LPARAM) { return SetCapture(window), 0; });
    LogMessages({WM_LBUTTONDOWN, WM_LBUTTONUP, WM_CANCELMODE});
    const auto drawBeside = [&](const std::function<void()>& other) {
        Pen(10, 10, 1);
        // The mouse or finger comes in the middle of the stroke, above another window. The log
        // must not show a message to the button, nor an early end of the stroke.
        other();
        Pen(20, 10, 1);
        Pen(20, 10);
        LeaveRange();
        display.Run();
        EXPECT_THAT(TakeLog(), ElementsAre("canvas LDOWN 10,10", "canvas LUP 20,10"));
        EXPECT_GE(GetKeyState(VK_LBUTTON), 0);
        display.AdvanceTime(1000);  // no double clicks
    };
    drawBeside([this] { display.Click({110, 10}); });
    drawBeside([this] { display.Touch(1, {110, 10}); });
    // This finger touched the screen during the stroke and was ignored, so lifting it must not add
    // anything to the next log either.
    display.LiftFinger(1);

    // The reverse order: the finger is first and holds the button window. The pen takes over, the
    // button is told to cancel, and lifting the finger later must not send it a release.
    display.Touch(1, {110, 10});
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("button LDOWN 10,10"));
    Pen(10, 10, 1);
    display.LiftFinger(1);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("button CANCELMODE", "canvas LDOWN 10,10"));
    // The pen leaves while it is pressed, and the canvas must still get its release.
    LeaveRange();
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("canvas LUP 10,10"));
    EXPECT_GE(GetAsyncKeyState(VK_LBUTTON), 0);
}

// Sets up windows with different answers to touches and gestures. A finger keeps its number from
// the first `Touch` until `LiftFinger`.
class FingerTest : public Stage {
protected:
    // Logs gestures, and sets the results of WM_TOUCH and WM_GESTURE.
    void Listen(HWND window, LRESULT touch, bool takesGestures) {
        Answer(window, WM_TOUCH, touch);
        On(window, WM_GESTURE, [this, takesGestures](HWND, UINT, WPARAM, LPARAM) {
            const GestureStep& step = GetGesture();
            char text[64];
            std::snprintf(text, sizeof text, "%s %d %d,%d", step.isZoom ? "zoom" : "pan",
                          static_cast<int>(step.phase), step.point.x, step.point.y);
            AddToLog(text);
            // False refuses the gesture, which gives the fingers back to the mouse.
            return takesGestures;
        });
        LogMessages({WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_LBUTTONUP});
    }
};

TEST_F(FingerTest, FingersActAsTheMouseUnlessTheWindowHandlesThem) {
    const HWND canvas = Make("canvas", {.rect = {0, 0, 100, 100}});
    const auto tap = [this] {
        display.Touch(1, {10, 10});
        display.Run();
        display.LiftFinger(1);
        display.Run();
    };
    // The gesture point is the middle between the two fingers: (40 + 60) / 2 = 50 at first, and
    // (40 + 80) / 2 = 60 after the second finger has moved.
    const auto spread = [this] {
        display.Touch(1, {40, 50});
        display.Touch(2, {60, 50});
        display.Touch(2, {80, 50});
        display.LiftFinger(2);
        display.LiftFinger(1);
        display.Run();
    };
    using List = std::vector<std::string>;
    const List click = {"canvas MOVE TO 10,10", "canvas LDOWN 10,10", "canvas LUP 10,10"};
    // When two fingers act as the mouse, only the first one counts. It stays at 40,50 while the
    // second moves, so the result is a plain click there.
    const List press = {"canvas MOVE TO 40,50", "canvas LDOWN 40,50", "canvas LUP 40,50"};
    // A window that takes the touch gets neither mouse messages nor gestures. One that wants
    // gestures still gets a tap as a click. If it refuses the first steps of the gesture, the
    // fingers fall back to the mouse, and the press that was held back is delivered after all.
    const struct {
        LRESULT touch;
        bool takesGestures;
        List tapped, spread;
    } cases[] = {
        {0, false, click, press},
        {TOUCH_TAKEN, true, {}, {}},
        {TOUCH_WANTSGESTURE,
         true,
         click,
         {"pan 0 50,50", "zoom 0 50,50", "pan 1 60,50", "zoom 1 60,50", "pan 2 60,50", "zoom 2 60,50"}},
        {TOUCH_WANTSGESTURE,
         false,
         click,
         {"pan 0 50,50", "zoom 0 50,50", "canvas MOVE TO 40,50", "canvas LDOWN 40,50", "canvas LUP 40,50"}},
    };
    for (const auto& each : cases) {
        Listen(canvas, each.touch, each.takesGestures);
        tap();
        EXPECT_EQ(TakeLog(), each.tapped) << each.touch << each.takesGestures;
        spread();
        EXPECT_EQ(TakeLog(), each.spread) << each.touch << each.takesGestures;
    }

    Listen(canvas, TOUCH_WANTSGESTURE, true);
    display.Touch(1, {10, 10});
    display.Run(50);
    EXPECT_THAT(TakeLog(), IsEmpty());  // a second finger may still follow
    // After the second wait the finger counts as a press. The press is therefore reported at
    // 10,10, where the finger was put down, and not at 12,10, where it moves next.
    display.Run(50);
    display.Touch(1, {12, 10});
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("canvas MOVE TO 10,10", "canvas LDOWN 10,10", "canvas MOVE TO 12,10"));
}

// The window changes its size when the finger is lifted. It must get no mouse move from that, because the
// pointer has left with the finger.
TEST_F(FingerTest, PointerLeavesWhenTheFingerIsLifted) {
    const HWND button = Make("button", {.rect = {0, 0, 100, 100}});
    On(button, WM_MOUSEMOVE, [](HWND window, UINT, WPARAM, LPARAM) {
        // Without this request there would be no WM_MOUSELEAVE to log.
        TRACKMOUSEEVENT request{.cbSize = sizeof request, .dwFlags = TME_LEAVE, .hwndTrack = window};
        return TrackMouseEvent(&request), 0;
    });
    On(button, WM_LBUTTONUP, [](HWND window, UINT, WPARAM, LPARAM) {
        // Shrinking the window under the former place of the finger is the kind of change that
        // could produce a mouse move if the pointer were still there.
        return SetWindowPos(window, nullptr, 0, 0, 90, 90, SWP_NOZORDER), 0;
    });
    LogMessages({WM_MOUSEMOVE, WM_MOUSELEAVE});
    display.Touch(1, {10, 10});
    display.LiftFinger(1);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("button MOVE TO 10,10", "button LEAVE"));
}

TEST_F(FingerTest, DialogOpenedByALiftedFingerCanBeTapped) {
    const HWND canvas = Make("canvas", {.rect = {0, 0, 100, 100}}),
               question = Make("question", {.rect = {100, 0, 200, 100}});
    On(canvas, WM_LBUTTONDOWN, [](HWND window, UINT, WPARAM, LPARAM) { return SetCapture(window), 0; });
    On(canvas, WM_LBUTTONUP, [](HWND, UINT, WPARAM, LPARAM) { return ReleaseCapture(), 0; });
    On(canvas, WM_TOUCH, [&](HWND, UINT, WPARAM, LPARAM) {
        // Acts only when the first finger is lifted. The second finger then taps the other window
        // from within this handler.
        if (GetTouches().at(0).phase != PointerPhase::End) return LRESULT(0);
        display.Touch(2, {110, 10});
        display.LiftFinger(2);
        // The canvas holds the capture until it gets its LUP. The inner loop must deliver that
        // before the tap of the second finger, or the tap would go to the canvas instead of the
        // question.
        ServeQueue();
        return LRESULT(0);
    });
    LogMessages({WM_LBUTTONDOWN, WM_LBUTTONUP});
    // The second round shows that the first has left no capture, finger or button behind.
    for (int i = 0; i < 2; ++i) {
        display.Touch(1, {10, 10});
        display.LiftFinger(1);
        display.Run();
        EXPECT_THAT(TakeLog(), ElementsAre("canvas LDOWN 10,10", "canvas LUP 10,10", "question LDOWN 10,10",
                                           "question LUP 10,10"));
    }
    (void)question;
}

}  // namespace
