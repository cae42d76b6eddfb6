// Hooks that swallow events or destroy windows. Also WM_WINDOWPOSCHANGING, and a timer that restarts itself.

#include "platform/windows/keys.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"
#include "platform/windows/tests/stage.h"

namespace {

// Hook procedures get no context argument, so they share state with the tests through these
// globals. Hook() empties `keys`, the fixture's destructor resets `swallows` and `victim`, and the
// timer test sets `fired` to zero itself.
std::vector<WPARAM> keys;
bool swallows = false;
HWND victim = nullptr;
int fired = 0;

LRESULT OnKey(int code, WPARAM wParam, LPARAM lParam) {
    // The key is recorded before the decision to swallow it, so `keys` counts swallowed events
    // too.
    keys.push_back(wParam);
    return swallows ? 1 : CallNextHookEx(nullptr, code, wParam, lParam);
}
LRESULT OnMouse(int code, WPARAM wParam, LPARAM lParam) {
    // `victim` becomes null before DestroyWindow runs, so a later press, or one that arrives
    // during the destruction, does not destroy the same handle twice.
    if (wParam == WM_LBUTTONDOWN && victim) DestroyWindow(std::exchange(victim, nullptr));
    return swallows ? 1 : CallNextHookEx(nullptr, code, wParam, lParam);
}
void RestartOnce(HWND window, UINT, UINT_PTR id, DWORD) {
    // Only the first call restarts the timer. It reuses the id but passes no callback, so the next
    // expiry arrives as WM_TIMER instead of calling this function again.
    if (++fired == 1) SetTimer(window, id, 50, nullptr);
}

class HooksTest : public Stage {
protected:
    ~HooksTest() override {
        if (hook) UnhookWindowsHookEx(hook);
        swallows = false;
        victim = nullptr;
    }
    // Installs the hook for the thread of `window`, which must exist. Call it at most once per
    // test: only the latest handle is kept for the destructor to remove.
    void Hook(HWND window, int kind, HOOKPROC procedure) {
        keys.clear();
        hook = SetWindowsHookExW(kind, procedure, nullptr, GetWindowThreadProcessId(window, nullptr));
    }

private:
    HHOOK hook = nullptr;
};

}  // namespace

TEST_F(HooksTest, KeyHookGetsAndMaySwallowEachKey) {
    const HWND window = Make("w");
    display.Run();
    Hook(window, WH_KEYBOARD, OnKey);
    LogMessages({WM_KEYDOWN, WM_CHAR, WM_KEYUP});
    swallows = true;
    display.Key('A');
    display.Run();
    // One entry is for the press and one for the release. WM_CHAR does not pass the keyboard hook,
    // and a swallowed press produces none.
    EXPECT_THAT(keys, ElementsAre('A', 'A'));
    EXPECT_THAT(TakeLog(), IsEmpty());
    swallows = false;
    display.Key('A');
    display.Run();
    EXPECT_EQ(TakeLog().size(), 3u);
}

TEST_F(HooksTest, KeyHooksRunWhileAWindowIsDragged) {
    const HWND frame = Make("f", {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = {100, 100, 500, 400}});
    display.Run();
    Hook(frame, WH_KEYBOARD, OnKey);
    display.MovePointer({200, 110});
    display.PressButton();
    // The pointer is on the caption, 10 pixels below the frame's top edge, so the press starts a
    // drag that lasts until the button is released. The steps must therefore be queued before Run.
    // The release is nested in a second step so that it follows the key.
    display.QueueStep([&] {
        display.Key(VK_CONTROL);
        display.QueueStep([&] { display.ReleaseButton(); });
    });
    display.Run();
    EXPECT_EQ(keys.size(), 2u);
}

TEST_F(HooksTest, SwallowedPressActivatesNoWindow) {
    const HWND window = Make("a", {.windowClass = L"StageDoubleClicks"});
    Make("b", {.rect = {400, 100, 500, 200}});
    display.MovePointer({150, 150});
    display.Run();
    Hook(window, WH_MOUSE, OnMouse);
    swallows = true;
    LogMessages({WM_MOUSEACTIVATE, WM_ACTIVATE, WM_SETCURSOR, WM_LBUTTONDOWN});
    display.PressButton();
    display.Run();
    EXPECT_THAT(TakeLog(), IsEmpty());

    swallows = false;
    // Time and pointer stand still between the two presses, and the class accepts double clicks.
    // Had the swallowed press counted, the log would show WM_LBUTTONDBLCLK.
    LogMessages({WM_LBUTTONDOWN, WM_LBUTTONDBLCLK});
    display.Click({150, 150});
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("a LDOWN 50,50"))
        << "the swallowed press does not count for a double click";
}

TEST_F(HooksTest, AHookMayDestroyTheTarget) {
    victim = Make("a");
    // The hook sets `victim` to null, so the handle is copied for the check with IsWindow.
    const HWND window = victim;
    display.Run();
    Hook(window, WH_MOUSE, OnMouse);
    LogMessages({WM_LBUTTONDOWN});
    display.Click({150, 150});
    display.Run();
    EXPECT_FALSE(IsWindow(window));
    EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(HooksTest, PressesPassADisabledWindowOnlyIfItIsTransparent) {
    Make("below");
    const HWND above = Make("above", {.style = WS_POPUP | WS_VISIBLE | WS_DISABLED});
    // Number of presses that the hook got. It must get those on a disabled window, too: pop-ups close by such
    // hooks.
    static int received = 0;
    // A lambda can serve as a hook procedure only without captures, which is why `received` is
    // static. The press on the disabled window arrives as WM_NCLBUTTONDOWN, and the comparison
    // adds 1 or 0.
    Hook(above, WH_MOUSE, [](int code, WPARAM message, LPARAM record) {
        received += message == WM_NCLBUTTONDOWN;
        return CallNextHookEx(nullptr, code, message, record);
    });
    LogMessages({WM_LBUTTONDOWN});
    display.Click({150, 150});
    display.Run();
    EXPECT_THAT(TakeLog(), IsEmpty());
    EXPECT_EQ(received, 1);
    Answer(above, WM_NCHITTEST, HTTRANSPARENT);
    display.AdvanceTime(1000);
    display.Click({150, 150});
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("below LDOWN 50,50"));
}

TEST_F(HooksTest, WindowIsAskedBeforeItMovesUnlessSuppressed) {
    const HWND window = Make("w");
    int asked = 0;
    On(window, WM_WINDOWPOSCHANGING, [&](HWND, UINT, WPARAM, LPARAM) { return ++asked, LRESULT{0}; });
    SetWindowPos(window, nullptr, 1, 1, 50, 50, SWP_NOSENDCHANGING | SWP_NOZORDER | SWP_NOACTIVATE);
    EXPECT_EQ(asked, 0);
    SetWindowPos(window, nullptr, 2, 2, 50, 50, SWP_NOZORDER | SWP_NOACTIVATE);
    EXPECT_EQ(asked, 1);
}

TEST_F(HooksTest, TimerMayRestartItselfInItsCallback) {
    const HWND window = Make("w");
    fired = 0;
    SetTimer(window, 1, 10, RestartOnce);
    LogMessages({WM_TIMER});
    // The callback runs at 10 ms and asks for 50 ms more, so the second expiry is due at 60. At 59
    // nothing has been logged; two more milliseconds pass the mark.
    display.Run(59);
    EXPECT_EQ(fired, 1);
    EXPECT_THAT(TakeLog(), IsEmpty());
    display.Run(2);
    EXPECT_THAT(TakeLog(), ElementsAre("w TIMER 1"));
}
