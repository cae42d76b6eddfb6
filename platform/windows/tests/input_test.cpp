/*
 * Plays pointer, button, wheel and key events on a simulated display and checks which window gets
 * which messages, and in what order. The events wait in a queue until display.Run or a call such
 * as PeekMessageW takes them out, and that is when hit testing, activation, hooks and key state
 * come into play. LogMessages chooses what is recorded and starts a new log, and TakeLog returns
 * the log and empties it. A handler set with On replaces the default handling if it returns a
 * value and only observes if it returns nullopt. The hook tests near the end share global
 * variables with their hook procedures, so each sets `swallow` before it sends events.
 */
#include "platform/windows/input.h"
#include "platform/drawing/gdi.h"
#include "platform/windows/display-link.h"
#include "platform/windows/menu.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting.h"
#include "platform/windows/queue.h"
#include "platform/windows/tests/stage.h"

namespace {

using MouseTest = Stage;
using HitTest = Stage;
using KeyboardTest = Stage;
using HookTest = Stage;

TEST_F(MouseTest, PressActivatesTheWindowBeforeItArrives) {
    const HWND frame = Make("frame"), child = MakeChild("child", frame, {10, 10, 60, 60});
    Make("other");
    // Both top-level windows have the same rectangle. `other` was made last and is active; this
    // raises `frame` above it without activating it, so that the press has an activation to cause.
    SetWindowPos(frame, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    display.Run();
    LogMessages({WM_MOUSEACTIVATE, WM_ACTIVATE, WM_SETCURSOR, WM_LBUTTONDOWN});
    display.MovePointer({120, 120});
    display.PressButton();
    MSG m;
    // The messages are taken but not dispatched. Whatever is logged before a "taken" line was
    // therefore sent from inside PeekMessageW: 512 is WM_MOUSEMOVE, 513 is WM_LBUTTONDOWN, and the
    // activation falls between them.
    while (PeekMessageW(&m, nullptr, WM_MOUSEFIRST, WM_MOUSELAST, PM_REMOVE))
        AddToLog("taken " + std::to_string(m.message));
    EXPECT_THAT(TakeLog(),
                ElementsAre("child SETCURSOR", "frame SETCURSOR", "taken 512", "child MOUSEACTIVATE",
                            "frame MOUSEACTIVATE", "other ACTIVATE 0 frame", "frame ACTIVATE 2 other",
                            "child SETCURSOR", "frame SETCURSOR", "taken 513"));
    (void)child;
}

TEST_F(MouseTest, DoubleClickDependsOnClassTimeAndDistance) {
    const HWND with = Make("with", {.rect = {0, 0, 100, 100}, .windowClass = L"StageDoubleClicks"});
    const HWND without = Make("without", {.rect = {200, 0, 300, 100}});
    struct Case {
        CPoint second;
        int wait;
        const char* expected;
    };
    // Each case is the second click after one at 50,50. An offset of 2 pixels after 100 ms still
    // makes a double click; 5 pixels, 501 ms or another window do not. The expected coordinates
    // are relative to the window, so x 250 becomes 50 in `without`, which starts at 200.
    const Case cases[] = {{{50, 50}, 100, "with LDOUBLE 50,50"},
                          {{52, 48}, 100, "with LDOUBLE 52,48"},
                          {{55, 50}, 100, "with LDOWN 55,50"},
                          {{50, 50}, 501, "with LDOWN 50,50"},
                          {{250, 50}, 100, "without LDOWN 50,50"}};
    for (const Case& c : cases) {
        // Keeps the first click of this case from pairing with the last click of the case before.
        display.AdvanceTime(1000);
        display.Click({50, 50});
        display.Run(static_cast<uint64_t>(c.wait));
        // Starting the log only here leaves out the first click, which would otherwise be recorded
        // from the second case on.
        LogMessages({WM_LBUTTONDOWN, WM_LBUTTONDBLCLK});
        display.Click(c.second);
        display.Run();
        EXPECT_THAT(TakeLog(), ElementsAre(c.expected));
    }
    display.AdvanceTime(1000);
    for (int i = 0; i < 3; ++i) display.Click({250, 50});
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("without LDOWN 50,50", "without LDOWN 50,50", "without LDOWN 50,50"));
    (void)with, (void)without;
}

TEST_F(MouseTest, MouseLeaveIsSentOncePerRequest) {
    const HWND a = Make("a", {.rect = {0, 0, 100, 100}});
    Make("b", {.rect = {200, 0, 300, 100}});
    display.MovePointer({50, 50});
    display.Run();
    LogMessages({WM_MOUSELEAVE});
    TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = a};
    TrackMouseEvent(&request);
    display.MovePointer({60, 50});
    display.Run();
    EXPECT_THAT(TakeLog(), IsEmpty());
    // The pointer leaves `a`, returns and leaves again. The first departure uses up the request,
    // so the second one sends nothing.
    for (int x : {250, 50, 250}) {
        display.MovePointer({x, 50});
        display.Run();
    }
    EXPECT_THAT(TakeLog(), ElementsAre("a LEAVE"));
    TrackMouseEvent(&request);  // the pointer has already left `a`: WM_MOUSELEAVE comes at once
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("a LEAVE"));
}

// The pointer stays at 150,150 throughout, and each change of the windows yields one move in the
// coordinates of the window now under it. `b` opens at 100,100, which gives 50,50; moved to
// 140,140 it gives 10,10. `c` covers the first 20 pixels of `b` and takes over until it is
// destroyed.
TEST_F(MouseTest, RestingPointerSendsMovesWhenWindowsChange) {
    const HWND a = Make("a");
    display.MovePointer({150, 150});
    display.Run();
    LogMessages({WM_MOUSEMOVE});
    const HWND b = Make("b");
    display.Run();
    MoveWindow(b, 140, 140, 50, 50, TRUE);
    display.Run();
    // Moving `a` changes nothing at the pointer, because `b` is in front. `b` gets a mouse move all the same.
    MoveWindow(a, 0, 0, 10, 10, TRUE);
    display.Run();
    MakeChild("c", b, {0, 0, 20, 20});
    display.Run();
    DestroyWindow(GetTopWindow(b));
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("b MOVE TO 50,50", "b MOVE TO 10,10", "b MOVE TO 10,10",
                                       "c MOVE TO 10,10", "b MOVE TO 10,10"));
}

TEST_F(MouseTest, ContextMenuWheelAndHelpArePassedToTheParent) {
    const HWND frame = Make("frame"), child = MakeChild("child", frame, {0, 0, 50, 50});
    // Keys and the wheel go to the window with the focus. With the focus on `child`, `frame` can
    // get their messages only because the default handling of `child` passes them up.
    SetFocus(child);
    std::vector<std::string> received;
    for (UINT message : {WM_CONTEXTMENU, WM_MOUSEWHEEL, WM_HELP})
        On(frame, message, [&, message](HWND, UINT, WPARAM w, LPARAM l) {
            // wParam still names the window where the request began, hence "child" although
            // `frame` handles it. The click reports its screen position, x 110, whereas a request
            // from the keyboard has no position and reports -1.
            received.push_back(message == WM_CONTEXTMENU ? "menu " + NameOf(reinterpret_cast<HWND>(w)) + ' ' +
                                                               std::to_string(GET_X_LPARAM(l))
                               : message == WM_HELP ? "help"
                                                    : "wheel " + std::to_string(GET_WHEEL_DELTA_WPARAM(w)));
            return LRESULT{0};
        });
    display.Click({110, 110}, 2);
    // One notch towards the user is a delta of -120.
    display.TurnWheel(-1);
    display.Key(VK_APPS);
    display.Key(VK_F10, {VK_SHIFT});
    display.Key(VK_F1);
    display.Run();
    EXPECT_THAT(received,
                ElementsAre("menu child 110", "wheel -120", "menu child -1", "menu child -1", "help"));
}

TEST_F(HitTest, TransparentWindowsAreSkipped) {
    const HWND below = Make("below"), frame = Make("frame");
    const HWND lower = MakeChild("lower", frame, {0, 0, 100, 100}),
               upper = MakeChild("upper", frame, {0, 0, 100, 100});
    // The siblings fill the same rectangle, so only their order decides which one is hit. This
    // sets it explicitly.
    SetWindowPos(upper, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    const HWND inner = MakeChild("inner", upper, {0, 0, 100, 100});
    const auto hit = [&] { return NameOf(WindowFromPoint({110, 110})); };
    EXPECT_EQ(hit(), "inner");
    // A disabled child is passed over and the point falls to its parent, without any answer to
    // WM_NCHITTEST.
    EnableWindow(inner, FALSE);
    EXPECT_EQ(hit(), "upper");
    // The answers add up: each window made transparent stays so, and the hit moves one step
    // further back each time. The order of the pairs must therefore follow the stacking. "-"
    // stands for no window.
    for (const auto& [window, next] :
         {std::pair{upper, "lower"}, {lower, "frame"}, {frame, "below"}, {below, "-"}}) {
        Answer(window, WM_NCHITTEST, HTTRANSPARENT);
        EXPECT_EQ(hit(), next);
    }
}

TEST_F(HitTest, RespectsFlagsShapesAndHiddenFrames) {
    const HWND frame = Make("frame"), hidden = MakeChild("hidden", frame, {0, 0, 50, 50});
    const HWND glass = MakeChild("glass", frame, {0, 0, 50, 50}, WS_DISABLED, WS_EX_TRANSPARENT);
    ShowWindow(hidden, SW_HIDE);
    // Points are relative to the client area of `frame`. Both children cover 5,5 with `hidden` in
    // front, so each flag removes a candidate until `frame` itself remains. A point beside the
    // children also gives `frame`, and one outside it gives null.
    const struct {
        POINT point;
        UINT flags;
        HWND expected;
    } cases[] = {{{5, 5}, CWP_ALL, hidden},
                 {{5, 5}, CWP_SKIPINVISIBLE, glass},
                 {{5, 5}, CWP_SKIPINVISIBLE | CWP_SKIPDISABLED, frame},
                 {{5, 5}, CWP_SKIPINVISIBLE | CWP_SKIPTRANSPARENT, frame},
                 {{70, 70}, CWP_ALL, frame},
                 {{-1, 5}, CWP_ALL, nullptr}};
    for (const auto& c : cases) EXPECT_EQ(ChildWindowFromPointEx(frame, c.point, c.flags), c.expected);

    // The region is relative to the window's corner at 100,100: the screen point 110,110 becomes
    // 10,10 and lies inside, while 130,130 becomes 30,30 and lies outside. The window owns the
    // region from here on, so the test must not delete it.
    SetWindowRgn(frame, CreateRectRgn(0, 0, 20, 20), TRUE);
    EXPECT_EQ(WindowFromPoint({110, 110}), frame);
    EXPECT_EQ(WindowFromPoint({130, 130}), nullptr);
    // The desktop itself reports the window as hidden, with no call to ShowWindow. Hit testing
    // must respect that as well.
    display.PutEvent(
        {.type = DisplayEvent::Hidden, .surface = TmsWindows::SurfaceId(*TmsWindows::Find(frame))});
    display.Run();
    EXPECT_EQ(WindowFromPoint({110, 110}), nullptr) << "it is on another workspace";
}

// A desktop that does not report the positions of its windows.
struct UnknownPositions {
    struct Display : HeadlessDisplay {
        // The order of two different windows is unknown; only a window's relation to itself is
        // certain. Hit testing then has to rely on the surface named in the event.
        bool IsRelativePositionUnknown(uint64_t surface, uint64_t other) const override {
            return surface != other;
        }
    };
    UnknownPositions() { IDisplay::Set(std::make_unique<Display>()); }
    ~UnknownPositions() { IDisplay::Set(std::make_unique<HeadlessDisplay>()); }
};
// The order of the bases matters. UnknownPositions comes first, so its display is in place before
// Stage is constructed and is replaced only after Stage is destroyed.
class UnknownPositionsTest : UnknownPositions, public Stage {};

TEST_F(UnknownPositionsTest, ReportedWindowIsHitEvenIfAnotherSeemsToCoverIt) {
    const HWND first = Make("first"), second = Make("second");
    // Both windows have the same rectangle and `second` was made later, so going by position alone
    // could never give `first`. The event names the surface, and WindowFromPoint must agree with
    // it afterwards.
    for (const HWND pointed : {first, second}) {
        const uint64_t surface = TmsWindows::SurfaceId(*TmsWindows::Find(pointed));
        LogMessages({WM_MOUSEMOVE});
        display.PutEvent({.type = DisplayEvent::PointerMove, .surface = surface, .point = {110, 110}});
        display.Run();
        EXPECT_THAT(TakeLog(), ElementsAre(testing::StartsWith(NameOf(pointed))));
        EXPECT_EQ(WindowFromPoint({110, 110}), pointed);
    }
}

TEST_F(KeyboardTest, KeysSendTheirMessagesAndCharacters) {
    const HWND window = Make("w");
    SendMessageW(window, WM_NULL);
    struct Case {
        std::function<void()> type;
        std::vector<std::string> expected;
    };
    // Each case lists everything a single action causes. Letters come out in lower case because
    // Shift is up: 'A' gives 97. Ctrl+C gives the control character 3. While Alt is held the SYS
    // variants arrive, and Alt or F10 pressed alone ends with the command f100, which opens the
    // menu. Key messages that are merely posted get a character but no release.
    const Case cases[] = {
        {[&] { display.Key('A'); }, {"w KEYDOWN 65", "w CHAR 97", "w KEYUP 65"}},
        {[&] { display.Type(L"\x3b1"); }, {"w CHAR 945"}},
        {[&] { display.Key(VK_RETURN); }, {"w KEYDOWN 13", "w CHAR 13", "w KEYUP 13"}},
        {[&] { display.Key('C', {VK_CONTROL}); },
         {"w KEYDOWN 17", "w KEYDOWN 67", "w CHAR 3", "w KEYUP 67", "w KEYUP 17"}},
        {[&] { display.Key('F', {VK_MENU}); },
         {"w SYSKEYDOWN 18", "w SYSKEYDOWN 70", "w SYSCHAR 102", "w SYSKEYUP 70", "w SYSKEYUP 18"}},
        {[&] { display.Key(VK_MENU); }, {"w SYSKEYDOWN 18", "w SYSKEYUP 18", "w SYSCOMMAND f100"}},
        {[&] { display.Key(VK_F10); }, {"w SYSKEYDOWN 121", "w SYSKEYUP 121", "w SYSCOMMAND f100"}},
        {[&] { PostMessageW(nullptr, WM_KEYDOWN, 'B'); }, {"w KEYDOWN 66", "w CHAR 98"}},
        {[&] { PostMessageW(window, WM_KEYDOWN, 'B'); }, {"w KEYDOWN 66", "w CHAR 98"}},
        {[&] {
             INPUT letters[2];
             for (WORD i : {0, 1})
                 letters[i].ki = {.wScan = static_cast<WORD>(L'x' + i), .dwFlags = KEYEVENTF_UNICODE};
             EXPECT_EQ(SendInput(2, letters, sizeof(INPUT)), 2u);
         },
         {"w CHAR 120", "w CHAR 121"}},
    };
    for (const Case& c : cases) {
        LogMessages({WM_KEYDOWN, WM_KEYUP, WM_CHAR, WM_SYSKEYDOWN, WM_SYSKEYUP, WM_SYSCHAR, WM_SYSCOMMAND});
        c.type();
        display.Run();
        EXPECT_EQ(TakeLog(), c.expected);
    }
}

TEST_F(KeyboardTest, AltOpensNoMenuAfterAShortcutOrClick) {
    const HWND window = Make("w");
    On(window, WM_LBUTTONDOWN, [](HWND, UINT, WPARAM, LPARAM) { return LRESULT{0}; });
    // Each function is something done while Alt is held down. Either one must keep the release of
    // Alt from opening the menu.
    const std::function<void()> uses[] = {[&] {
                                              display.PressKey('F');
                                              MSG taken;  // handled as a shortcut, so it is not dispatched
                                              ASSERT_TRUE(PeekMessageW(&taken, nullptr, 0, 0, PM_REMOVE));
                                              display.ReleaseKey('F');
                                          },
                                          [&] {
                                              display.Click({150, 150});
                                          }};
    for (const auto& use : uses) {
        LogMessages({WM_SYSCOMMAND});
        display.PressKey(VK_MENU);
        // Alt must be processed before the action starts, so that the action falls between its
        // press and its release.
        display.Run();
        use();
        display.ReleaseKey(VK_MENU);
        display.Run();
        EXPECT_THAT(TakeLog(), ElementsAre());
    }
    // Alt was pressed in another program: the first event that arrives here is a repetition.
    display.PutEvent({.type = DisplayEvent::KeyDown, .key = VK_MENU, .repeat = true});
    display.ReleaseKey(VK_MENU);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre());
}

TEST_F(KeyboardTest, KeyReleasesReachTheLoopWithoutAFocus) {
    // A message-only window cannot hold the focus, so the release has no target. It must still
    // come out of the queue, with a null window, for loops that watch for it.
    Make("message-only", {.style = 0, .parent = HWND_MESSAGE});
    display.ReleaseKey(VK_CONTROL);
    MSG m;
    ASSERT_TRUE(PeekMessageW(&m, nullptr, 0, 0, PM_REMOVE));
    EXPECT_EQ(m.hwnd, nullptr);
    EXPECT_EQ(m.wParam, static_cast<WPARAM>(VK_CONTROL));
}

TEST_F(KeyboardTest, KeyStateIsThatOfTheCurrentMessage) {
    const HWND window = Make("w");
    std::vector<bool> shift;
    std::vector<uint32_t> words;
    // The state is read inside the handler because GetKeyState changes as messages are taken from
    // the queue, not when the keys are pressed.
    On(window, WM_KEYDOWN, [&](HWND, UINT, WPARAM, LPARAM l) {
        shift.push_back(GetKeyState(VK_SHIFT) < 0);
        // Drops bits 16 to 23, the scan code. What remains is the repeat count in the low word and
        // the flags in the top byte.
        words.push_back(static_cast<uint32_t>(l) & 0xFF00FFFF);
        return LRESULT{0};
    });
    display.PressKey('A');
    display.PressKey('A');
    display.PressKey(VK_SHIFT);
    display.PressKey(VK_RIGHT);
    // Shift has been pressed, but its message is still in the queue, so the state seen by the
    // program has not changed yet.
    EXPECT_GE(GetKeyState(VK_SHIFT), 0);
    display.Run();
    EXPECT_THAT(shift, ElementsAre(false, false, true, true));
    // The second press of 'A' comes without a release in between, so bit 30 says that the key was
    // already down. The right arrow sets bit 24, the mark of an extended key.
    EXPECT_THAT(words, ElementsAre(1u, 0x40000001u, 1u, 0x01000001u));
}

TEST_F(KeyboardTest, ShiftCtrlAndAltAreDownAsLongAsOneSideIs) {
    Make("w");
    for (const auto& [key, left] :
         {std::pair{VK_SHIFT, VK_LSHIFT}, {VK_CONTROL, VK_LCONTROL}, {VK_MENU, VK_LMENU}}) {
        // Reads the immediate state first, then processes the queue and checks that the state tied
        // to messages has caught up with it.
        const auto isDown = [&, key = key] {
            const bool now = GetAsyncKeyState(key) < 0;
            display.Run();
            EXPECT_EQ(GetKeyState(key) < 0, now) << key;
            return now;
        };
        // The code of each right-hand key directly follows that of the left one, such as 0xA0 and
        // 0xA1 for Shift.
        const int right = left + 1;
        display.PressKey(left);
        EXPECT_TRUE(isDown()) << key;
        display.PressKey(right);
        display.ReleaseKey(left);
        EXPECT_TRUE(isDown()) << key;
        display.ReleaseKey(right);
        EXPECT_FALSE(isDown()) << key;
    }
}

TEST_F(KeyboardTest, AltF4ClosesUnlessTheEntryIsGrayed) {
    const HWND frame = Make("frame", {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE}),
               child = MakeChild("child", frame, {});
    SetFocus(child);
    // The shortcut obeys the Close entry of the system menu: while that is gray, Alt+F4 leaves the
    // window open.
    EnableMenuItem(GetSystemMenu(frame, FALSE), SC_CLOSE, MF_GRAYED);
    bool bothDown = false;
    On(frame, WM_SYSCOMMAND, [&](HWND, UINT, WPARAM, LPARAM) -> std::optional<LRESULT> {
        // The keys must still count as down when the command arrives, because handlers may ask
        // which keys caused it. Returning nullopt lets the default handling go on.
        bothDown = GetKeyState(VK_MENU) < 0 && GetKeyState(VK_F4) < 0;
        return std::nullopt;
    });
    display.Key(VK_F4, {VK_MENU});
    display.Run();
    EXPECT_TRUE(bothDown);
    EXPECT_TRUE(IsWindow(frame));
    EnableMenuItem(GetSystemMenu(frame, FALSE), SC_CLOSE, MF_ENABLED);
    BYTE keys[256] = {};
    keys[VK_MENU] = 0x80;
    SetKeyboardState(keys);
    // Bit 29 of lParam says that Alt is held. The message goes straight to `child`, without a key
    // event, and still has to close the frame around it.
    SendMessageW(child, WM_SYSKEYDOWN, VK_F4, 1 << 29);
    EXPECT_TRUE(IsWindow(frame)) << "the message of the key is still being handled";
    display.Run();
    EXPECT_FALSE(IsWindow(frame));
    keys[VK_MENU] = 0;
    SetKeyboardState(keys);
}

TEST_F(KeyboardTest, AcceleratorsMatchTheirModifiersExactly) {
    const HWND window = Make("w");
    const ACCEL entries[] = {
        {FVIRTKEY | FCONTROL, 'S', 7}, {FVIRTKEY | FCONTROL | FSHIFT, 'S', 8}, {FVIRTKEY, VK_F5, 9}};
    const HACCEL table = CreateAcceleratorTableW(entries, 3);
    std::vector<WPARAM> commands;
    On(window, WM_COMMAND, [&](HWND, UINT, WPARAM w, LPARAM l) {
        EXPECT_EQ(l, 0);
        commands.push_back(w);
        return LRESULT{0};
    });
    display.Key('S', {VK_CONTROL});
    display.Key('S', {VK_CONTROL, VK_SHIFT});
    display.Key('S');
    display.Key('S', {VK_CONTROL, VK_MENU});
    display.Key(VK_F5);
    // Each message is translated right after it is taken, while the key state is still the one
    // that belongs to it. Taking all of them first would compare every entry with the final state
    // of the modifiers.
    for (MSG m; PeekMessageW(&m, nullptr, WM_KEYFIRST, WM_KEYLAST, PM_REMOVE);)
        TranslateAcceleratorW(window, table, &m);
    // The high word 1 marks a command from an accelerator and the low word is its id. 'S' alone
    // and Ctrl+Alt+S match no entry, so five key strokes give three commands.
    EXPECT_THAT(commands, ElementsAre(0x10007u, 0x10008u, 0x10009u));
    DestroyAcceleratorTable(table);
}

// Shared by the two hook procedures below and the tests that install them. `hookCalls` outlives a
// test, so a test that reads it must clear it first.
std::vector<std::string> hookCalls;
HHOOK first, second;
bool swallow = false;

LRESULT FirstHook(int code, WPARAM w, LPARAM l) {
    hookCalls.push_back("first " + std::to_string(w));
    return CallNextHookEx(first, code, w, l);
}
LRESULT SecondHook(int code, WPARAM w, LPARAM l) {
    const auto& record = *reinterpret_cast<const MOUSEHOOKSTRUCT*>(l);
    hookCalls.push_back("second " + std::to_string(record.pt.x) + ' ' + std::to_string(record.wHitTestCode));
    // Returning here neither calls the next hook nor removes this one, so it stays installed for
    // as long as `swallow` is set.
    if (swallow) return 1;
    UnhookWindowsHookEx(second);  // a hook may remove itself while it runs, and still call the next one
    return CallNextHookEx(second, code, w, l);
}

TEST_F(HookTest, MouseLeaveIsSentEvenIfAHookSwallowsTheMove) {
    const HWND bar = Make("bar", {.rect = {0, 0, 100, 100}});
    Make("other", {.rect = {200, 0, 300, 100}});
    display.MovePointer({50, 50});
    display.Run();
    TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = bar};
    TrackMouseEvent(&request);
    swallow = true;
    second = SetWindowsHookExW(WH_MOUSE, SecondHook, nullptr, GetWindowThreadProcessId(bar, nullptr));
    LogMessages({WM_MOUSEMOVE, WM_MOUSELEAVE});
    display.MovePointer({60, 50});
    display.Run();
    display.MovePointer({250, 50});
    display.Run();
    // The hook swallows both moves, so neither is logged. The departure from `bar` is still
    // noticed.
    EXPECT_THAT(TakeLog(), ElementsAre("bar LEAVE"));
    UnhookWindowsHookEx(second);
}

TEST_F(HookTest, LatestHookIsCalledFirstAndOncePerEvent) {
    const HWND window = Make("w");
    display.Run();
    hookCalls.clear();
    swallow = true;
    first = SetWindowsHookExW(WH_MOUSE, FirstHook, nullptr, GetWindowThreadProcessId(window, nullptr));
    second = SetWindowsHookExW(WH_MOUSE, SecondHook, nullptr, GetWindowThreadProcessId(window, nullptr));
    LogMessages({WM_MOUSEMOVE, WM_LBUTTONDOWN, WM_SETCURSOR});

    display.MovePointer({120, 120});
    MSG m{.message = 1};
    // Looking at the event without removing it must not run the hooks, or they would see the same
    // event again when it is really taken.
    EXPECT_TRUE(PeekMessageW(&m, nullptr, 0, 0, PM_NOREMOVE));
    EXPECT_THAT(hookCalls, IsEmpty());
    EXPECT_TRUE(GetMessageW(&m, nullptr, 0, 0));  // an empty message replaces the one that the hook swallows
    EXPECT_EQ(m.message, static_cast<UINT>(WM_NULL));
    EXPECT_THAT(std::exchange(hookCalls, {}), ElementsAre("second 120 1"));
    EXPECT_THAT(TakeLog(), IsEmpty());

    swallow = false;
    display.PressButton();
    display.ReleaseButton();
    display.Run();
    // The press reaches `second`, which was installed last, and then `first`. By then `second` has
    // removed itself, so the release reaches only `first`. The hit code 1 is HTCLIENT.
    EXPECT_THAT(hookCalls, ElementsAre("second 120 1", "first 513", "first 514"));
    EXPECT_TRUE(UnhookWindowsHookEx(first));
    EXPECT_FALSE(UnhookWindowsHookEx(second));
}

}  // namespace
