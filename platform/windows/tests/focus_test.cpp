/*
 * Checks how activation, focus, text composition and mouse capture move between windows, and which
 * messages the windows get on the way. The tests create windows on a simulated display, act on
 * them, and compare the logged messages with the expected order. Calls such as SetFocus take
 * effect at once, whereas events given to `display` wait until Run handles them. LogMessages
 * chooses the messages to record, and TakeLog returns and empties the log, so an expectation
 * covers what happened since the previous one. In the log, "-" stands for no other window.
 */
#include "platform/windows/display-link.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/tests/stage.h"

namespace {

using ActivationTest = Stage;
using FocusTest = Stage;
using CaptureTest = Stage;

const std::set<UINT> activation = {WM_NCACTIVATE, WM_ACTIVATE, WM_ACTIVATEAPP, WM_KILLFOCUS, WM_SETFOCUS};

TEST_F(ActivationTest, SendsActivationMessagesInOrder) {
    const HWND a = Make("a"), b = Make("b");
    Answer(b, WM_NCACTIVATE, FALSE);  // `b` refuses to become inactive, but cannot prevent it
    LogMessages(activation);
    SetActiveWindow(a);
    // `b` was made last and is therefore active at first. It is told completely that it becomes
    // inactive before `a` hears anything, and the focus moves only after both have been told.
    EXPECT_THAT(TakeLog(), ElementsAre("b NCACTIVATE 0", "b ACTIVATE 0 a", "a NCACTIVATE 1", "a ACTIVATE 1 b",
                                       "b KILLFOCUS a", "a SETFOCUS b"));
    // Moves `b` away from `a`, so that the click hits `b` and not whichever window lies on top at
    // the common place.
    SetWindowPos(b, nullptr, 400, 400, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE);
    display.Click({410, 410});
    display.Run();
    // The 2 is WA_CLICKACTIVE, because a click caused the change; SetActiveWindow above led to 1,
    // WA_ACTIVE.
    EXPECT_THAT(TakeLog(), ElementsAre("a NCACTIVATE 0", "a ACTIVATE 0 b", "b NCACTIVATE 1", "b ACTIVATE 2 a",
                                       "a KILLFOCUS b", "b SETFOCUS a"));
}

TEST_F(FocusTest, ComposedTextStaysInItsWindow) {
    const HWND a = Make("a"), b = Make("b");
    const auto compose = [this](const std::wstring& text) {
        display.Compose(text, 1);
        display.Run();
    };
    SetFocus(a);
    CreateCaret(a, nullptr, 1, 16);
    LogMessages({WM_CHAR, WM_KILLFOCUS, WM_IME_ENDCOMPOSITION});
    compose(L"xy");
    SetFocus(b);
    // 10e is WM_IME_ENDCOMPOSITION in hexadecimal, 120 and 121 are `x` and `y`. The unfinished
    // text must arrive before WM_KILLFOCUS, or it would be lost or end up in `b`.
    EXPECT_THAT(TakeLog(), ElementsAre("a 10e", "a CHAR 120", "a CHAR 121", "a KILLFOCUS b"));
    CreateCaret(b, nullptr, 1, 16);
    compose(L"z");
    // Unfinished text sends no WM_CHAR; the characters come when the composition ends.
    EXPECT_THAT(TakeLog(), IsEmpty());
    DestroyCaret();  // as when a tool ends its text input
    EXPECT_THAT(TakeLog(), ElementsAre("b 10e", "b CHAR 122"));

    CreateCaret(b, nullptr, 1, 16);
    compose(L"x");
    // Nothing runs between these events and SetFocus, so both still wait when the focus leaves
    // `b`. The finished `y` must reach `b` before WM_KILLFOCUS, and the unfinished `x` must not
    // arrive in addition.
    display.Compose(L"", 0);
    display.Type(L"y");  // the input method finishes the text, too
    SetFocus(a);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("b 10e", "b CHAR 121", "b KILLFOCUS a")) << "the text comes once";
}

TEST_F(ActivationTest, FocusReturnsAfterAnotherProgramWasActive) {
    const HWND a = Make("a");
    // A top-level window that was never shown still gets WM_ACTIVATEAPP, but none of the other
    // activation messages.
    Make("hidden", {.style = WS_POPUP});
    display.Run();
    LogMessages(activation);
    display.SwitchAway();
    display.Run();
    // The active window is deactivated first, then all top-level windows learn that the program is
    // inactive, and the focus goes last. On the way back WM_ACTIVATEAPP comes first.
    EXPECT_THAT(TakeLog(), ElementsAre("a NCACTIVATE 0", "a ACTIVATE 0 -", "hidden ACTIVATEAPP 0",
                                       "a ACTIVATEAPP 0", "a KILLFOCUS -"));
    EXPECT_EQ(GetActiveWindow(), nullptr);
    display.SwitchBack();
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("a ACTIVATEAPP 1", "hidden ACTIVATEAPP 1", "a NCACTIVATE 1",
                                       "a ACTIVATE 1 -", "a SETFOCUS -"));
    EXPECT_EQ(GetFocus(), a);

    const HWND field = Make("field", {.style = WS_CHILD | WS_VISIBLE, .parent = a});
    SetFocus(field);
    display.SwitchAway();
    display.Run();
    display.SwitchBack();
    display.Run();
    EXPECT_EQ(GetFocus(), field);

    const HWND next = MakeChild("next", a, {20, 0, 30, 10});
    display.SwitchAway();
    display.Run();
    // While the program is inactive, SetFocus just records where the focus shall go; see
    // RememberFocusWhileInactive.
    SetFocus(next);
    EXPECT_EQ(GetActiveWindow(), nullptr) << "the user would be interrupted in the other program";
    display.SwitchBack();
    display.Run();
    EXPECT_EQ(GetFocus(), next);

    const HWND inner = MakeChild("inner", next, {0, 0, 10, 10});
    Answer(next, WM_GETDLGCODE, DLGC_WANTCHARS);
    SetFocus(inner);
    display.SwitchAway();
    display.Run();
    // The window that had the focus no longer exists on return, so the focus goes to the control
    // around it, which FocusState keeps for this case.
    DestroyWindow(inner);  // like a text field that only exists while a name is edited
    display.SwitchBack();
    display.Run();
    EXPECT_EQ(GetFocus(), next);

    LogMessages({WM_ACTIVATEAPP});
    // A press elsewhere deactivates the program and activates it again at once, which closes open
    // menus and lists. The focus has to survive this.
    display.PutEvent({.type = DisplayEvent::PressElsewhere});
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("a ACTIVATEAPP 0", "hidden ACTIVATEAPP 0", "a ACTIVATEAPP 1",
                                       "hidden ACTIVATEAPP 1"));
    EXPECT_EQ(GetFocus(), next);
}

// The desktop may report the activation before the press that causes it.
TEST_F(ActivationTest, ActivationByTheDesktopReportsMouseOrKeys) {
    const HWND a = Make("a", {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE});
    const HWND b = Make("b", {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = {400, 400, 500, 500}});
    LogMessages({WM_ACTIVATE});
    // Makes `a` active again and discards the messages of that, then lets the desktop activate
    // `b`. The pointer or key event put before the call is still waiting and is handled in the
    // same Run.
    const auto choose = [&] {
        SetActiveWindow(a);
        TakeLog();
        display.PutEvent({.type = DisplayEvent::Activate, .surface = SurfaceId(*TmsWindows::Find(b))});
        display.Run();
    };
    display.MovePointer({450, 450});
    choose();
    EXPECT_THAT(TakeLog(), ElementsAre("a ACTIVATE 0 b", "b ACTIVATE 2 a"));
    // The pointer is still over `b`, so it is the key, as the latest input, that turns the 2 into
    // 1.
    display.PressKey(VK_MENU);
    choose();
    EXPECT_THAT(TakeLog(), ElementsAre("a ACTIVATE 0 b", "b ACTIVATE 1 a"));
}

TEST_F(ActivationTest, EarlierActivationEventDoesNotRestoreAMinimizedWindow) {
    const HWND a = Make("a", {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE});
    display.PutEvent({.type = DisplayEvent::Activate, .surface = SurfaceId(*TmsWindows::Find(a))});
    // The event from before is still in the queue when the window is minimized. It must be
    // discarded, see DiscardActivationEvents, whereas the event that comes afterwards restores the
    // window.
    ShowWindow(a, SW_MINIMIZE);
    display.Run();
    EXPECT_TRUE(IsIconic(a));
    display.PutEvent({.type = DisplayEvent::Activate, .surface = SurfaceId(*TmsWindows::Find(a))});
    display.Run();
    EXPECT_FALSE(IsIconic(a)) << "the user has chosen it in the task bar";
}

TEST_F(ActivationTest, SomeClicksActivateNoWindow) {
    const HWND frame = Make("frame");
    const HWND quiet =
        Make("quiet", {.style = WS_POPUP, .exStyle = WS_EX_NOACTIVATE, .rect = {400, 100, 500, 200}});
    const HWND answers = Make("answers", {.style = WS_POPUP, .rect = {600, 100, 700, 200}});
    const HWND eats = Make("eats", {.style = WS_POPUP, .rect = {800, 100, 900, 200}});
    const HWND disabled = Make("disabled", {.style = WS_POPUP | WS_DISABLED, .rect = {1000, 100, 1100, 200}});
    Answer(answers, WM_MOUSEACTIVATE, MA_NOACTIVATE);
    Answer(eats, WM_MOUSEACTIVATE, MA_NOACTIVATEANDEAT);
    // The four windows are created without WS_VISIBLE and shown this way so that `frame` stays
    // active before the clicks.
    for (HWND window : {quiet, answers, eats, disabled}) ShowWindow(window, SW_SHOWNOACTIVATE);
    SetWindowPos(answers, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    LogMessages({WM_ACTIVATE, WM_LBUTTONDOWN});
    for (int x : {450, 650, 850, 1050}) display.Click({x, 150});
    display.Run();
    // Each click is 50 pixels right of and below the corner of its window. `quiet` and `answers`
    // get the button message without being activated, MA_NOACTIVATEANDEAT swallows it, and a
    // disabled window gets none.
    EXPECT_THAT(TakeLog(), ElementsAre("quiet LDOWN 50,50", "answers LDOWN 50,50"));
    EXPECT_EQ(GetActiveWindow(), frame);
}

TEST_F(ActivationTest, HidingADialogActivatesItsOwnerEvenIfThatIsDisabled) {
    // Without WS_CHILD, `parent` makes `frame` the owner of the dialog, not its parent.
    const HWND frame = Make("frame"), dialog = Make("dialog", {.parent = frame});
    EnableWindow(frame, FALSE);
    LogMessages({WM_ACTIVATE, WM_KILLFOCUS, WM_SETFOCUS});
    ShowWindow(dialog, SW_HIDE);
    // The dialog loses the focus before the activation changes, so `frame` gets WM_SETFOCUS with
    // no previous window.
    EXPECT_THAT(TakeLog(), ElementsAre("dialog KILLFOCUS -", "dialog ACTIVATE 0 frame",
                                       "frame ACTIVATE 1 dialog", "frame SETFOCUS -"));
    EXPECT_EQ(GetFocus(), frame);
}

TEST_F(ActivationTest, DestroyingAWindowActivatesThePreviousOne) {
    const HWND frame = Make("frame"), other = Make("other", {.parent = frame});
    const HWND dialog = Make("dialog", {.parent = frame});
    for (HWND window : {frame, other, dialog}) SetActiveWindow(window);
    DestroyWindow(dialog);
    // `other` was active before the dialog and wins over `frame`, although `frame` owns the
    // dialog. Below, the order of activation is changed so that `frame` is next.
    EXPECT_EQ(GetActiveWindow(), other);
    SetActiveWindow(frame);
    SetActiveWindow(other);
    DestroyWindow(other);
    EXPECT_EQ(GetActiveWindow(), frame);
}

TEST_F(FocusTest, SetFocusSendsBothMessagesBeforeItReturns) {
    const HWND frame = Make("frame");
    const HWND a = MakeChild("a", frame, {0, 0, 10, 10}), b = MakeChild("b", frame, {20, 0, 30, 10});
    SetFocus(a);
    HWND during = nullptr;
    On(a, WM_KILLFOCUS, [&](HWND, UINT, WPARAM, LPARAM) {
        during = GetFocus();
        return LRESULT{0};
    });
    LogMessages({WM_KILLFOCUS, WM_SETFOCUS});
    EXPECT_EQ(SetFocus(b), a);
    // GetFocus already returns the new window while the old one handles WM_KILLFOCUS.
    EXPECT_EQ(during, b);
    // Setting the focus where it already is returns the same window and sends nothing, as the log
    // below confirms.
    EXPECT_EQ(SetFocus(b), b);
    EXPECT_THAT(TakeLog(), ElementsAre("a KILLFOCUS b", "b SETFOCUS a"));
}

// The observer below captures nothing, so it reaches the vector of the running test through this
// pointer. The observer has to be removed before that vector goes out of scope.
std::vector<std::string>* shown = nullptr;

TEST_F(FocusTest, ObserverGetsSentMessagesBeforeTheirTarget) {
    const HWND frame = Make("frame"), a = MakeChild("a", frame, {});
    std::vector<std::string> order;
    shown = &order;
    TmsWindows::SetSentMessageObserver(
        [](const MSG& m) { shown->push_back("shown " + std::to_string(m.message)); });
    for (UINT message : {WM_KILLFOCUS, WM_SETFOCUS, WM_INITDIALOG})
        On(nullptr, message, [&](HWND, UINT m, WPARAM, LPARAM) {
            order.push_back("delivered " + std::to_string(m));
            return LRESULT{0};
        });
    SetFocus(a);
    SendMessageW(frame, WM_INITDIALOG);
    SendMessageW(frame, WM_COMMAND);
    TmsWindows::SetSentMessageObserver(nullptr);
    // 8 is WM_KILLFOCUS, 7 WM_SETFOCUS and 272 WM_INITDIALOG. WM_COMMAND was sent as well but is
    // missing here, since the observer does not get every sent message.
    EXPECT_THAT(
        order, ElementsAre("shown 8", "delivered 8", "shown 7", "delivered 7", "shown 272", "delivered 272"));
}

TEST_F(FocusTest, NestedSetFocusWins) {
    const HWND frame = Make("frame"), a = MakeChild("a", frame, {}), b = MakeChild("b", frame, {}),
               c = MakeChild("c", frame, {});
    SetFocus(a);
    On(a, WM_KILLFOCUS, [&](HWND, UINT, WPARAM, LPARAM) {
        SetFocus(c);
        return LRESULT{0};
    });
    LogMessages({WM_KILLFOCUS, WM_SETFOCUS});
    SetFocus(b);
    // The focus was already at `b` when the handler moved it on to `c`, so `c` names `b` as the
    // previous window. `b` gets neither message: the outer SetFocus must notice that the focus has
    // moved on and stop.
    EXPECT_THAT(TakeLog(), ElementsAre("a KILLFOCUS b", "c SETFOCUS b"));
    EXPECT_EQ(GetFocus(), c);
}

TEST_F(FocusTest, AnotherTopLevelWindowIsActivatedFirst) {
    const HWND frame = Make("frame"), field = MakeChild("field", frame, {});
    const HWND flyout = Make("flyout");
    On(frame, WM_SETFOCUS, [&](HWND, UINT, WPARAM, LPARAM) -> std::optional<LRESULT> {
        SetFocus(frame);  // the SetFocus(field) below must still give the focus to `field` in the end
        return std::nullopt;
    });
    // The result is the window that had the focus before the activation, not `frame`, which has it
    // for a moment in between.
    EXPECT_EQ(SetFocus(field), flyout);
    EXPECT_EQ(GetActiveWindow(), frame);
    EXPECT_EQ(GetFocus(), field);
    SetParent(field, flyout);  // the focus stays in the field
    // The focus does not change here, but SetFocus must still activate the top-level window that
    // now contains the field.
    SetFocus(field);
    EXPECT_EQ(GetActiveWindow(), flyout);
    EXPECT_EQ(GetFocus(), field);
}

TEST_F(FocusTest, DependsOnDisabledParentsButNotOnVisibility) {
    const HWND frame = Make("frame"), panel = MakeChild("panel", frame, {}),
               field = MakeChild("field", panel, {});
    EnableWindow(panel, FALSE);
    EXPECT_EQ(SetFocus(field), nullptr);
    EnableWindow(panel, TRUE);

    // The fields of an active frame can get the focus even if the frame is disabled. When a dialog closes,
    // the frame behind it may become active a moment before the frame is enabled.
    EnableWindow(frame, FALSE);
    SetFocus(field);
    EXPECT_EQ(GetFocus(), field);
    const HWND dialog = Make("dialog", {.parent = frame});
    // Now the dialog is active, so the exception for an active frame no longer applies and the
    // disabled `frame` blocks its fields.
    EXPECT_EQ(SetFocus(field), nullptr);
    EXPECT_EQ(GetFocus(), dialog);

    const HWND hidden = Make("hidden", {.style = WS_POPUP}), first = MakeChild("first", hidden, {});
    SetFocus(first);
    EXPECT_EQ(GetFocus(), first);
}

TEST_F(FocusTest, MovesToTheNearestParentThatCanHaveIt) {
    const HWND frame = Make("frame"), panel = MakeChild("panel", frame, {});
    const std::function<void(HWND)> ways[] = {[](HWND w) { EnableWindow(w, FALSE); },
                                              [](HWND w) { ShowWindow(w, SW_HIDE); },
                                              [](HWND w) { DestroyWindow(w); }};
    for (const auto& makeUnusable : ways) {
        const HWND field = MakeChild("field", panel, {});
        SetFocus(field);
        makeUnusable(field);
        EXPECT_EQ(GetFocus(), panel);
    }
    const HWND field = MakeChild("field", panel, {});
    SetFocus(field);
    ShowWindow(panel, SW_HIDE);
    EXPECT_EQ(GetFocus(), frame);
    // The panel is still hidden, yet its field can take the focus. Disabling the active `frame`
    // afterwards does not take it away.
    SetFocus(field);
    EnableWindow(frame, FALSE);
    EXPECT_EQ(GetFocus(), field);
}

TEST_F(FocusTest, ReturnsToTheEnabledFieldUnlessTheUserContinuesElsewhere) {
    const HWND frame = Make("frame"), panel = MakeChild("panel", frame, {}),
               field = MakeChild("field", panel, {});
    // What happens while the field is disabled, and who has the focus after it is enabled again.
    // Disabling moves the focus to `panel`. A typed character or a call of SetFocus shows that
    // work goes on elsewhere, so the field must not take the focus back.
    const std::pair<std::function<void()>, HWND> meanwhile[] = {
        {[] {}, field},
        {[&] { EnableWindow(panel, FALSE), EnableWindow(panel, TRUE); }, field},
        {[&] { display.PressKey(VK_CONTROL); }, field},  // the beginning of a shortcut
        {[&] { display.PressKey('A'); }, panel},
        {[&] { SetFocus(frame); }, frame},
    };
    for (const auto& [act, expected] : meanwhile) {
        SetFocus(field);
        EnableWindow(field, FALSE);
        act();
        // Delivers the key presses while the field is still disabled; otherwise they could not
        // affect where the focus goes.
        display.Run();
        EnableWindow(field, TRUE);
        EXPECT_EQ(GetFocus(), expected) << &act - &meanwhile[0].first;
    }
}

TEST_F(CaptureTest, WindowIsNotifiedWhenItLosesTheCapture) {
    const HWND a = Make("a"), b = Make("b", {.rect = {400, 100, 500, 200}});
    LogMessages({WM_CAPTURECHANGED, WM_MOUSEMOVE, WM_SETCURSOR, WM_MOUSEACTIVATE});
    EXPECT_EQ(SetCapture(a), nullptr);
    EXPECT_EQ(SetCapture(a), a);
    display.MovePointer({450, 150});
    display.Run();
    // The pointer is over `b`, but the capture sends the move to `a`, in coordinates of `a`. While
    // the mouse is captured, no WM_SETCURSOR is sent.
    EXPECT_THAT(TakeLog(), ElementsAre("a MOVE TO 350,50"));
    EXPECT_EQ(SetCapture(b), a);
    ReleaseCapture();
    // A second release has nothing to give up and must not notify `b` again.
    ReleaseCapture();
    EXPECT_THAT(TakeLog(), ElementsAre("a CAPTURECHANGED b", "b CAPTURECHANGED -"));

    SetCapture(a);
    EnableWindow(a, FALSE);
    EXPECT_EQ(GetCapture(), nullptr);
}

}  // namespace
