/*
 * Checks in which order the queue hands out messages and when timers fire, on a headless display
 * whose clock the tests move themselves. A test makes windows through the fixture, then causes
 * input, posts messages or sets timers. It either takes the results by hand with PeekMessageW, or
 * calls display.Run() so that they are dispatched and end up in the fixture's log. Tests that
 * count messages first use up those caused by creating the window.
 */
#include "platform/windows/input.h"
#include "platform/windows/menu.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue-internal.h"
#include "platform/windows/tests/stage.h"

#include <atomic>
#include <thread>

namespace {

using QueueTest = Stage;
using TimerTest = Stage;

// Empties the queue without dispatching. The limit of 20 turns a queue that never gets empty into
// a failed expectation instead of an endless loop.
std::vector<UINT> TakeNumbers() {
    std::vector<UINT> numbers;
    for (MSG m; numbers.size() < 20 && PeekMessageW(&m, nullptr, 0, 0, PM_REMOVE);) {
        numbers.push_back(m.message);
        // Retrieving WM_PAINT does not remove it. Without this call it would come back until the
        // limit is reached.
        if (m.message == WM_PAINT) ValidateRect(m.hwnd, nullptr);
    }
    return numbers;
}

TEST_F(QueueTest, PostedThenInputThenQuitThenPaintThenTimer) {
    const HWND window = Make("w");
    display.Run();
    // The kinds of messages are caused in the reverse of the expected order, so a plain first-in,
    // first-out queue would fail. Within one kind the order is kept: WM_APP + 1 was posted first
    // and comes first.
    SetTimer(window, 1, 0, nullptr);
    InvalidateRect(window, nullptr, FALSE);
    PostQuitMessage(3);
    display.PressKey('A');
    display.MovePointer({150, 150});
    PostMessageW(window, WM_APP + 1);
    PostMessageW(window, WM_APP);
    EXPECT_THAT(TakeNumbers(),
                ElementsAre(WM_APP + 1, WM_APP, WM_KEYDOWN, WM_MOUSEMOVE, WM_QUIT, WM_PAINT, WM_TIMER));
}

TEST_F(QueueTest, PostedMessagesArriveLaterUnlessTheWindowIsDestroyed) {
    const HWND window = Make("w"), other = Make("other");
    LogMessages({WM_APP, WM_APP + 1, WM_APP + 2});
    for (UINT i : {0, 1, 2}) PostMessageW(window, WM_APP + i, i);
    PostMessageW(other, WM_APP);
    EXPECT_THAT(TakeLog(), IsEmpty());

    // A program that posts pointers can remove the messages before it destroys the window.
    MSG m;
    // The range takes the messages with wParam 1 and 2. WM_APP with wParam 0 stays in the queue
    // and must vanish together with its window.
    std::vector<WPARAM> taken;
    while (PeekMessageW(&m, window, WM_APP + 1, WM_APP + 2, PM_REMOVE)) taken.push_back(m.wParam);
    EXPECT_THAT(taken, ElementsAre(1u, 2u));
    DestroyWindow(window);
    EXPECT_FALSE(PostMessageW(window, WM_APP));
    display.Run();
    // WM_APP is 0x8000 and has no name in the log, so it appears as a hexadecimal number.
    EXPECT_THAT(TakeLog(), ElementsAre("other 8000"));
}

TEST_F(QueueTest, OtherThreadsPostInOrderAndGetTheResultOfSentMessages) {
    const HWND window = Make("w");
    std::vector<WPARAM> seen;
    On(window, WM_APP, [&](HWND, UINT, WPARAM w, LPARAM) {
        seen.push_back(w);
        return LRESULT{0};
    });
    On(window, WM_APP + 1, [](HWND, UINT, WPARAM w, LPARAM) { return static_cast<LRESULT>(w * 2); });
    std::atomic<LRESULT> answer = 0;
    std::thread other([&] {
        for (WPARAM i = 0; i < 100; ++i) PostMessageW(window, WM_APP, i);
        answer = SendMessageW(window, WM_APP + 1, 21);
        PostMessageW(window, WM_APP, 100);
    });
    // Ends after the values 0 to 99 and the final 100. The thread posts 100 after SendMessageW has
    // returned, so by then this loop has also answered the sent message with 21 * 2 = 42.
    while (seen.size() < 101) {
        MSG m;
        GetMessageW(&m, nullptr, 0, 0);  // sleeps until the thread posts
        DispatchMessageW(&m);
    }
    other.join();
    EXPECT_EQ(answer, 42);
    EXPECT_TRUE(std::ranges::is_sorted(seen));
}

TEST_F(QueueTest, WaitMessageReturnsForEveryKindOfMessage) {
    const HWND window = Make("w");
    display.Run();
    const std::function<void()> causes[] = {
        [&] { PostMessageW(nullptr, WM_NULL); }, [&] { display.PressKey('A'); },
        [&] { InvalidateRect(window, nullptr, FALSE); }, [&] { SetTimer(window, 1, 0, nullptr); },
        [] { PostQuitMessage(0); }};
    for (const auto& cause : causes) {
        cause();
        EXPECT_TRUE(WaitMessage());
        // A message left over here would let the next WaitMessage return for the wrong reason.
        TakeNumbers();
    }
}

int idlePasses = 0;

TEST_F(QueueTest, EveryLoopDoesTheIdleWork) {
    const HWND window = Make("w");
    const auto former = TmsWindows::GetLoopFunctions();
    idlePasses = 0;
    // A run of idle work takes three passes: the counts 0 and 1 ask for another one, 2 does not.
    TmsWindows::SetLoopFunctions({.isIdleMessage = [](const MSG& m) { return m.message != WM_TIMER; },
                                  .idle = [](int count) { return ++idlePasses, count < 2; }});
    display.Run();
    EXPECT_EQ(std::exchange(idlePasses, 0), 3);
    PostMessageW(window, WM_APP);
    display.Run();
    EXPECT_EQ(std::exchange(idlePasses, 0), 3);

    const HMENU menu = CreatePopupMenu();
    AppendMenuW(menu, MF_STRING, 1, L"One");
    SetCapture(window);
    LogMessages({WM_CANCELMODE, WM_CAPTURECHANGED});
    // Runs while TrackPopupMenu is waiting, which shows that the menu's loop does idle work, too.
    // Quitting closes the menu without a choice, hence the result 0.
    display.QueueStep([] {
        EXPECT_GE(idlePasses, 3);
        PostQuitMessage(7);
    });
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, 0, 0, 0, window, nullptr), 0);
    EXPECT_THAT(TakeLog(), ElementsAre("w CANCELMODE", "w CAPTURECHANGED -"));
    MSG m;
    EXPECT_FALSE(GetMessageW(&m, nullptr, 0, 0));  // the outer loop gets WM_QUIT, too
    EXPECT_EQ(m.wParam, 7u);
    DestroyMenu(menu);
    // The functions outlive the test, so later tests would otherwise run with these.
    TmsWindows::SetLoopFunctions(former);
}

TEST_F(QueueTest, AnExceptionDoesNotEndTheLoop) {
    const HWND window = Make("w");
    On(window, WM_APP,
       [](HWND, UINT, WPARAM, LPARAM) -> std::optional<LRESULT> { throw std::wstring(L"any type"); });
    LogMessages({WM_APP + 1});
    PostMessageW(window, WM_APP);
    // Arrives only if the loop has survived the exception from the message before it.
    PostMessageW(window, WM_APP + 1);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w 8001"));
}

TEST_F(QueueTest, PendingMouseMovesAreMergedUpToTheNextInput) {
    Make("w");
    LogMessages({WM_MOUSEMOVE, WM_LBUTTONDOWN});
    display.MovePointer({110, 110});
    display.MovePointer({120, 120});
    // The press separates the two pairs of moves. If they were merged across it, the button would
    // seem to go down before the pointer has reached 20,20.
    display.PressButton();
    display.MovePointer({130, 130});
    display.MovePointer({140, 140});
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w MOVE TO 20,20", "w LDOWN 20,20", "w MOVE TO 40,40"));
}

TEST_F(TimerTest, FireInTheLoopAtTheirInterval) {
    const HWND window = Make("w");
    display.Run();
    LogMessages({WM_TIMER});
    SetTimer(window, 1, 0, nullptr);  // fires when the queue is empty, then every 10 ms
    SetTimer(window, 2, 25, nullptr);
    EXPECT_THAT(TakeLog(), IsEmpty());
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w TIMER 1"));
    // Timer 1 has fired at 0 and is due at 10 and 20, timer 2 at 25.
    display.Run(25);
    EXPECT_THAT(TakeLog(), ElementsAre("w TIMER 1", "w TIMER 1", "w TIMER 2"));

    SetTimer(window, 2, 30, nullptr);  // restarts the timer
    KillTimer(window, 1);
    // Ends at 25 + 29 = 54. Timer 2 is now due at 25 + 30 = 55; without the restart it would have
    // fired at 50.
    display.Run(29);
    EXPECT_THAT(TakeLog(), IsEmpty());
    display.AdvanceTime(200);  // missed ticks are not made up for
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w TIMER 2"));
}

// Global because a TIMERPROC is a plain function pointer and cannot capture anything.
std::vector<UINT_PTR> ticks;

TEST_F(TimerTest, KilledTimersNeverFire) {
    const HWND window = Make("w");
    ticks.clear();
    const TIMERPROC killsItself = [](HWND w, UINT, UINT_PTR id, DWORD) {
        ticks.push_back(id);
        KillTimer(w, id);
    };
    // Without a window the id 77 is ignored, so the second call makes another timer instead of
    // restarting the first.
    const UINT_PTR free = SetTimer(nullptr, 77, 10, killsItself),
                   next = SetTimer(nullptr, 77, 10, killsItself);
    EXPECT_NE(free, next);
    // An address as the id shows that ids keep the full width of a pointer.
    const auto address = reinterpret_cast<UINT_PTR>(this);
    SetTimer(window, address, 20, killsItself);
    display.Run(100);
    EXPECT_THAT(ticks, ElementsAre(free, next, address));

    // A timer must not fire if it is killed between retrieval and dispatch, or if its window is destroyed.
    LogMessages({WM_TIMER});
    SetTimer(window, 5, 10, nullptr);
    display.AdvanceTime(10);
    MSG m;
    ASSERT_TRUE(PeekMessageW(&m, nullptr, WM_TIMER, WM_TIMER, PM_REMOVE));
    KillTimer(window, 5);
    DispatchMessageW(&m);
    SetTimer(window, 6, 10, killsItself);
    DestroyWindow(window);
    display.Run(50);
    EXPECT_THAT(TakeLog(), IsEmpty());
    // Timer 6 has a function, so a late tick would show up here and not in the log.
    EXPECT_EQ(ticks.size(), 3u);
}

}  // namespace
