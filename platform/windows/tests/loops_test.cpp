/*
 * These tests drive windows, menus, scroll bars and session handling through a simulated display.
 * A test creates windows, queues input or desktop events on `display`, runs the message loop with
 * `display.Run()`, and then compares window state or the log of messages with what it expects.
 * Dragging a window and `TrackPopupMenu` run loops of their own, so the input for them is handed
 * to `QueueStep` beforehand and arrives while the inner loop is working. The broadcast test also
 * starts a second copy of the test program, which shares the desktop through an environment
 * variable.
 */
#include "platform/windows/desktop.h"
#include "platform/windows/display-link.h"
#include "platform/windows/input.h"
#include "platform/windows/menu.h"
#include "platform/windows/messages.h"
#include "platform/windows/tests/stage.h"

#include <sys/wait.h>
#include <unistd.h>

namespace {

using SizingTest = Stage;
using MenuTest = Stage;
using ScrollBarTest = Stage;
using SessionTest = Stage;
using DesktopTest = Stage;

// A quit request asks the windows first, and one FALSE is enough to stop it, so no WM_QUIT
// appears. When the display is lost, WM_QUIT comes without a question, so the counter stays at 1
// after both events.
TEST_F(SessionTest, WindowsMayPreventALogoutButNotTheLossOfTheDisplay) {
    const HWND frame = Make("frame");
    display.Run();
    int questions = 0;
    On(frame, WM_QUERYENDSESSION, [&](HWND, UINT, WPARAM, LPARAM) { return ++questions, LRESULT{FALSE}; });
    const auto ends = [&](DisplayEvent::Type type) {
        display.PutEvent({.type = type});
        display.Run();
        MSG message;
        // The filter picks out WM_QUIT alone, and PM_REMOVE takes it off the queue so that it
        // cannot be mistaken for the result of a later call.
        return PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE) != 0;
    };
    EXPECT_FALSE(ends(DisplayEvent::Quit));
    EXPECT_TRUE(ends(DisplayEvent::Lost));
    EXPECT_EQ(questions, 1);
}

TEST_F(SizingTest, DraggingTheCaptionRestoresAMaximizedWindow) {
    const HWND frame =
        Make("frame", {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = {100, 100, 500, 400}});
    ShowWindow(frame, SW_MAXIMIZE);
    RECT large, rect;
    GetWindowRect(frame, &large);
    // Ten pixels below the top edge is inside the caption, and halfway across keeps clear of the
    // caption buttons.
    const POINT middle{(large.left + large.right) / 2, large.top + 10};
    // The cancelled drag comes first because it leaves the window maximized, which the second
    // round needs as its starting point.
    for (const bool isCancelled : {true, false}) {
        display.MovePointer(middle);
        display.PressButton();
        // The steps are nested so that the drag loop can handle one movement before the next step
        // checks the result or goes on.
        display.QueueStep([&] {
            display.MovePointer({middle.x + 2, middle.y + 2});
            display.QueueStep([&] {
                EXPECT_TRUE(IsZoomed(frame)) << "a click moves a little, too";
                display.MovePointer({middle.x + 50, middle.y + 60});
                display.QueueStep([&] { isCancelled ? display.Key(VK_ESCAPE) : display.ReleaseButton(); });
            });
        });
        display.Run();
        // Escape ended the drag with the button still held. It has to come up before the next
        // round can press it again.
        if (isCancelled) display.ReleaseButton();
        display.Run(1'000);  // otherwise the next press would be a double click
        EXPECT_EQ(IsZoomed(frame) != 0, isCancelled);
    }
    GetWindowRect(frame, &rect);
    // The restored window is 400 by 300. The pointer was halfway across the maximized caption, so
    // it ends up halfway across the restored one, 200 from the left edge. It also keeps its grip
    // 10 below the top: the pointer is at large.top + 70, hence the top at large.top + 60.
    const LONG left = middle.x + 50 - 200, top = large.top + 60;
    EXPECT_EQ(rect, (RECT{left, top, left + 400, top + 300}));
}

TEST_F(SizingTest, DraggingMovesOrSizesTheWindowAndEscapeRestoresIt) {
    const HWND frame =
        Make("frame", {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = {100, 100, 500, 400}});
    display.Run();
    // The log proves the order: one ENTERSIZEMOVE, one MOVING for each of the two pointer moves,
    // one EXITSIZEMOVE. The correction by the desktop adds no entry.
    LogMessages({WM_ENTERSIZEMOVE, WM_MOVING, WM_EXITSIZEMOVE});
    display.MovePointer({200, 110});
    display.PressButton();
    display.QueueStep([&] {
        // The pointer has moved by 30,41 since the press, which puts the frame at 130,141 before
        // the desktop corrects it to 130,145.
        display.MovePointer({230, 151});
        display.QueueStep([&] {
            // The desktop corrects the position of the frame. That must not end the drag.
            display.PutEvent({.type = DisplayEvent::Moved,
                              .surface = TmsWindows::SurfaceId(*TmsWindows::Find(frame)),
                              .rect = {130, 145, 530, 445},
                              .isUnrequested = true});
            display.QueueStep([&] {
                // The position is counted from the start of the drag: 200,110 to 230,150 is 30,40,
                // so the frame goes from 100,100 to 130,140. Counting one pixel back from the
                // corrected top of 145 would give 144 instead.
                display.MovePointer({230, 150});
                display.ReleaseButton();
            });
        });
    });
    display.Run();
    RECT rect;
    GetWindowRect(frame, &rect);
    EXPECT_EQ(rect, (RECT{130, 140, 530, 440}));
    EXPECT_THAT(TakeLog(),
                ElementsAre("frame ENTERSIZEMOVE", "frame MOVING", "frame MOVING", "frame EXITSIZEMOVE"));
    // The drag loop captures the mouse while it runs and must give the capture back when it ends,
    // or other windows would get no mouse input.
    EXPECT_EQ(GetCapture(), nullptr);

    // The second drag takes hold of the lower right corner. By the pointer alone, the move of
    // 100,20 would give a right edge of 630 and a bottom of 460; the handler replaces the 460 with
    // 600 through the RECT in `l`.
    On(frame, WM_SIZING, [&](HWND, UINT, WPARAM edge, LPARAM l) {
        EXPECT_EQ(edge, WMSZ_BOTTOMRIGHT);
        reinterpret_cast<RECT*>(l)->bottom = 600;  // the handler may change the new size
        return LRESULT{TRUE};
    });
    display.MovePointer({528, 438});
    display.PressButton();
    display.QueueStep([&] {
        display.MovePointer({628, 458});
        display.QueueStep([&] {
            // Read in the middle of the drag, because Escape brings back the old size straight
            // afterwards.
            GetWindowRect(frame, &rect);
            EXPECT_EQ(rect, (RECT{130, 140, 630, 600}));
            display.Key(VK_ESCAPE);
        });
    });
    display.Run();
    GetWindowRect(frame, &rect);
    EXPECT_EQ(rect, (RECT{130, 140, 530, 440}));
}

TEST_F(SizingTest, CloseButtonActsOnRelease) {
    const HWND frame =
        Make("frame", {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE, .rect = {100, 100, 500, 400}});
    display.MovePointer({480, 110});
    display.PressButton();
    // Leaving the button before the release takes the press back. The click further down presses
    // and releases on the same spot, and closes the window.
    display.MovePointer({300, 300});
    display.ReleaseButton();
    display.Run();
    EXPECT_TRUE(IsWindow(frame));
    display.Click({480, 110});
    display.Run();
    EXPECT_FALSE(IsWindow(frame));
}

TEST_F(ScrollBarTest, SendsTheCodesOfArrowsAndThumb) {
    // The height of 234 leaves a track of 200 between two arrows of 17 each, and the width of 217
    // leaves 200 beside the bar.
    const HWND window = Make("w", {.style = WS_POPUP | WS_VISIBLE | WS_VSCROLL, .rect = {0, 0, 217, 234}});
    // The range -10 to 89 has 100 units, and a page of 50 is half of it. The position 200 is
    // beyond the end, so it is cut to 89 - 50 + 1 = 40.
    const SCROLLINFO info{.fMask = SIF_ALL, .nMin = -10, .nMax = 89, .nPage = 50, .nPos = 200};
    EXPECT_EQ(SetScrollInfo(window, SB_VERT, &info, TRUE), 40);  // max - page + 1
    // SetScrollPos returns the position before the call, which is 40. The new one, -50, is cut to
    // the minimum of -10, as the next check shows.
    EXPECT_EQ(SetScrollPos(window, SB_VERT, -50, TRUE), 40);
    EXPECT_EQ(GetScrollPos(window, SB_VERT), -10);
    LogMessages({WM_VSCROLL});
    // The lower arrow covers 217 to 234 in height, so 230 hits it. The test window does not react
    // to WM_VSCROLL, so the position is still -10 when the thumb is dragged below.
    display.Click({208, 230});
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w VSCROLL 1,0", "w VSCROLL 8,0"));
    // At position -10 the thumb fills 17 to 117, so the press at 60 grips it. It has 200 - 100 =
    // 100 pixels of free way for the 50 positions from -10 to 40, so moving it 100 pixels reaches
    // 40.
    display.MovePointer({208, 60});
    display.PressButton();
    display.MovePointer({208, 160});  // the track is 200 long, the thumb 100
    display.ReleaseButton();
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w VSCROLL 5,40", "w VSCROLL 4,40", "w VSCROLL 8,0"));

    // The range 0 to 9 has 10 units and the page shows all 10. With nothing left to scroll, the
    // bar is removed together with its style bit.
    const SCROLLINFO fits{.fMask = SIF_RANGE | SIF_PAGE, .nMin = 0, .nMax = 9, .nPage = 10};
    SetScrollInfo(window, SB_VERT, &fits, TRUE);
    EXPECT_FALSE(GetWindowLongPtrW(window, GWL_STYLE) & WS_VSCROLL);
}

TEST_F(MenuTest, ReportsIdsStatesAndSubMenus) {
    const HMENU menu = CreatePopupMenu(), sub = CreatePopupMenu();
    AppendMenuW(sub, MF_STRING, 5, L"Five");
    AppendMenuW(sub, MF_STRING | MF_CHECKED, 6, L"Six");
    AppendMenuW(menu, MF_STRING | MF_GRAYED, 1, L"One");
    AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
    AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(sub), L"More");
    // Inserting at position 0 pushes the others down, which gives the order Two, One, separator,
    // More.
    InsertMenuW(menu, 0, MF_BYPOSITION, 2, L"Two");
    // An entry with a submenu has no id and reports ~0u, as does position 4, which is past the
    // end. The state of a submenu entry carries the number of its entries in the second byte, here
    // 2 << 8.
    const struct {
        int position;
        UINT id, state;
    } cases[] = {
        {0, 2, 0}, {1, 1, MF_GRAYED}, {2, 0, MF_SEPARATOR}, {3, ~0u, MF_POPUP | 2 << 8}, {4, ~0u, ~0u}};
    for (const auto& c : cases) {
        EXPECT_EQ(GetMenuItemID(menu, c.position), c.id);
        EXPECT_EQ(GetMenuState(menu, static_cast<UINT>(c.position), MF_BYPOSITION), c.state);
    }
    // Id 6 is in the submenu, so a search by command has to go down into submenus.
    EXPECT_EQ(GetMenuState(menu, 6, MF_BYCOMMAND), MF_CHECKED);
    EXPECT_FALSE(DeleteMenu(menu, 99, MF_BYCOMMAND));
    EXPECT_TRUE(DestroyMenu(menu));
    // Destroying a menu destroys its submenus with it, so `sub` must not be destroyed separately.
    EXPECT_FALSE(IsMenu(sub));
    EXPECT_EQ(GetMenuItemCount(menu), -1);
}

TEST_F(MenuTest, TrackingChoosesWithMouseAndKeys) {
    const HWND owner = Make("owner");
    const HMENU menu = CreatePopupMenu(), sub = CreatePopupMenu();
    AppendMenuW(sub, MF_STRING, 5, L"&Five");
    // The Cyrillic mnemonic checks that typed characters are matched as well as virtual keys, and
    // without regard to case: В is chosen by typing в.
    AppendMenuW(sub, MF_STRING, 6, L"&Вид");
    AppendMenuW(menu, MF_STRING, 1, L"&One\tCtrl+1");
    AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
    AppendMenuW(menu, MF_STRING | MF_GRAYED, 2, L"Two");  // the arrow keys skip disabled entries
    AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(sub), L"&More");
    struct Case {
        std::function<void()> work;
        BOOL chosen;
    };
    // The menu opens at 400,400, so 420,415 hits its first entry, while 100,100 is outside and
    // cancels. With the keys, the first Down selects One and the second skips the separator and
    // Two to reach More; Right opens the submenu on Five, and Return chooses it.
    const Case cases[] = {{[&] {
                               display.Click({420, 415});
                           },
                           1},
                          {[&] {
                               display.Click({100, 100});
                           },
                           0},
                          {[&] { display.Key(VK_ESCAPE); }, 0},
                          {[&] {
                               for (int key : {VK_DOWN, VK_DOWN, VK_RIGHT, VK_RETURN}) display.Key(key);
                           },
                           5},
                          {[&] { display.Key('M'), display.Key('F'); }, 5},
                          {[&] { display.Key('M'), display.Type(L"в"); }, 6}};
    for (const Case& c : cases) {
        // The step must be queued first, since TrackPopupMenu returns only when something has been
        // chosen or the menu cancelled.
        display.QueueStep(c.work);
        EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, 400, 400, 0, owner, nullptr), c.chosen);
        // The menu captures the mouse while it is open, and must release it whether or not an
        // entry was chosen.
        EXPECT_EQ(GetCapture(), nullptr);
    }
    LogMessages({WM_COMMAND, WM_INITMENUPOPUP});
    display.QueueStep([&] { display.Key('O'); });
    // Without TPM_RETURNCMD the choice is posted to the owner as WM_COMMAND. It is therefore
    // missing from the log when the call returns, and turns up once the message loop has run.
    TrackPopupMenu(menu, 0, 400, 400, 0, owner, nullptr);
    EXPECT_THAT(TakeLog(), ElementsAre("owner INITMENUPOPUP"));
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("owner COMMAND 1"));
    DestroyMenu(menu);
}

TEST_F(MenuTest, MenusHigherThanTheScreenScroll) {
    const HWND owner = Make("owner");
    const HMENU menu = CreatePopupMenu();
    constexpr UINT count = 100;
    for (UINT id = 1; id <= count; ++id) AppendMenuW(menu, MF_STRING, id, L"Entry");
    const CRect screen = display.GetMonitors().front().workArea;
    // This point, 30 above the end of the work area, is on some entry before the menu is scrolled
    // and on the last one after it has been scrolled to the end.
    const CPoint lowest(420, screen.bottom - 30);
    const auto track = [&](const std::function<void()>& work) {
        display.QueueStep(work);
        return static_cast<UINT>(
            TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, 400, 400, 0, owner, nullptr));
    };
    EXPECT_LT(track([&] { display.Click(lowest); }), count);
    EXPECT_EQ(track([&] {
                  display.MovePointer(lowest);
                  // The turn must stop at the end of the list, so that the last entry lies under
                  // the pointer.
                  display.TurnWheel(-100);
                  display.Click(lowest);
              }),
              count);

    // The entry with MF_HILITE is selected when the menu opens. Entries without mnemonics are selected by
    // their first letter.
    AppendMenuW(menu, MF_STRING | MF_HILITE, count + 1, L"Other");
    EXPECT_EQ(track([&] { display.Key(VK_RETURN); }), count + 1);
    // Many entries begin with E, so the key only moves the selection and Return has to choose. The
    // menu opens on Other, the last entry; the first E wraps around to entry 1 and the second goes
    // on to entry 2.
    EXPECT_EQ(track([&] { display.Key('E'), display.Key('E'), display.Key(VK_RETURN); }), 2u);
    DestroyMenu(menu);
}

// Another process on the same desktop broadcasts a message that was registered by name.
TEST_F(SessionTest, MessageNamesAndBroadcastsReachOtherProcesses) {
    const HWND window = Make("w");
    // Broadcasts are meant for top-level windows. The child and the message-only window are here
    // to show that they get no copy.
    MakeChild("child", window, {});
    Make("message-only", {.style = 0, .parent = HWND_MESSAGE});
    // The two names differ only after the line break, so the registration must compare the whole
    // name and not stop at the end of a line.
    const std::wstring name = L"Listeners\n_Parametrized";
    const UINT number = RegisterWindowMessageW(name.c_str());
    EXPECT_GE(number, 0xC000u);
    EXPECT_NE(RegisterWindowMessageW(L"Listeners"), number);
    display.Run();
    const std::string own = "/proc/self/exe", filter = "--gtest_filter=SessionHelper.*";
    // The child process replaces itself with a fresh run of the same program, limited to the
    // disabled helper test below.
    const pid_t other = fork();
    if (other == 0) {
        // The helper finds the directory of this desktop under a second variable and copies it
        // back to TMS_PROFILE_DIR before it opens its display.
        setenv("TMS_TEST_DESKTOP", getenv("TMS_PROFILE_DIR"), 1);
        execl(own.c_str(), own.c_str(), filter.c_str(), "--gtest_also_run_disabled_tests", "--gtest_brief=1",
              nullptr);
        // Reached only if execl fails. `_exit` skips the exit handlers copied from the parent, and
        // the status other than 0 makes the check after waitpid fail.
        _exit(127);
    }
    MSG m;
    // Waits for the message from the other process. If the message does not come, the test cannot hang:
    // HeadlessDisplay ends the test program after a few seconds.
    ASSERT_TRUE(GetMessageW(&m, nullptr, 0, 0));
    EXPECT_EQ(m.hwnd, window);
    EXPECT_EQ(m.message, number);
    // The value needs all 64 bits and `lParam` is negative, so a loss of the upper half or of the
    // sign on the way between the processes would show.
    EXPECT_EQ(m.wParam, 0x123456789ABCDEF0u);
    EXPECT_EQ(m.lParam, -5);
    int status = 0;
    waitpid(other, &status, 0);
    EXPECT_EQ(status, 0);
    // Nothing may be left after the first message: a second one would mean that the child or the
    // message-only window was served, too.
    EXPECT_FALSE(PeekMessageW(&m, nullptr, number, number, PM_REMOVE));

    LogMessages({number});
    // A broadcast from this process must reach its own window once, and not a second time by way
    // of the shared desktop.
    PostMessageW(HWND_BROADCAST, number);
    display.Run();
    EXPECT_EQ(TakeLog().size(), 1u);
}

// The other half of the broadcast test, disabled so that normal runs skip it. The variable must be
// set before `HeadlessDisplay::Get()`. The helper registers the name itself, so the two processes
// have nothing but the name in common.
TEST(SessionHelper, DISABLED_Broadcast) {
    setenv("TMS_PROFILE_DIR", getenv("TMS_TEST_DESKTOP"), 1);
    HeadlessDisplay::Get();
    PostMessageW(HWND_BROADCAST, RegisterWindowMessageW(L"Listeners\n_Parametrized"), 0x123456789ABCDEF0, -5);
}

TEST_F(DesktopTest, MayMaximizeAWindowAndCloseTheDialogInFront) {
    const HWND frame = Make("frame", {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE});
    display.Run();
    const uint64_t surface = TmsWindows::SurfaceId(*TmsWindows::Find(frame));
    for (const bool isMaximized : {true, false}) {
        // The desktop, not the program, changes the state here, and the window has to follow in
        // both directions.
        display.PutEvent({.type = DisplayEvent::Moved, .surface = surface, .isMaximized = isMaximized});
        display.Run();
        EXPECT_EQ(IsZoomed(frame), isMaximized);
    }
    const HWND dialog = Make("dialog", {.parent = frame});
    // A disabled frame with an owned dialog in front is the usual state while a modal dialog is
    // open.
    EnableWindow(frame, FALSE);
    // A plain close request for the disabled frame leaves the dialog alone. If it may mean the
    // dialog, the dialog is closed in place of the frame. False comes first because true uses the
    // dialog up.
    for (const bool mayMeanDialog : {false, true}) {
        display.PutEvent(
            {.type = DisplayEvent::CloseRequest, .surface = surface, .mayMeanDialog = mayMeanDialog});
        display.Run();
        EXPECT_EQ(IsWindow(dialog), !mayMeanDialog);
    }
    EXPECT_TRUE(IsWindow(frame));
}

TEST_F(DesktopTest, ClosesAllWindowsUntilOneStays) {
    for (const bool stays : {false, true}) {
        const HWND asking = Make("asking"), other = Make("other");
        display.Run();
        const auto requestClose = [&](HWND window) {
            display.PutEvent({.type = DisplayEvent::CloseRequest,
                              .surface = TmsWindows::SurfaceId(*TmsWindows::Find(window))});
        };
        // Acts like a program that asks whether to save: `other` is disabled while an inner loop
        // runs. Both requests are queued before the outer loop starts, so the one for `other` can
        // arrive during the question.
        On(asking, WM_CLOSE, [&](HWND, UINT, WPARAM, LPARAM) {
            EnableWindow(other, FALSE);
            display.Run();
            EnableWindow(other, TRUE);
            if (!stays) DestroyWindow(asking);
            return LRESULT{0};
        });
        requestClose(asking);
        requestClose(other);
        display.Run();
        // The fate of `other` depends on the answer: if `asking` is destroyed, the request for
        // `other` still takes effect, and if `asking` stays, so does `other`.
        EXPECT_EQ(IsWindow(asking), stays);
        EXPECT_EQ(IsWindow(other), stays);
    }
}

TEST_F(DesktopTest, PopupsStayOnTheMonitorAndBesideTheExcludedArea) {
    // The popup is 200 by 100. In the first case it moves from 100 down to 120, below the excluded
    // area. In the second, 150 - 200 would be left of the monitor, so it starts at 0. In the last,
    // it is pushed left to 1720 to end at the edge at 1920, and goes above the excluded area, to
    // 1050 - 100 = 950.
    const struct {
        UINT flags;
        POINT anchor;
        RECT exclude, expected;
    } cases[] = {
        {0x40, {100, 100}, {100, 100, 150, 120}, {100, 120, 300, 220}},
        {0x68, {150, 50}, {100, 50, 150, 70}, {0, 70, 200, 170}},  // no room above the excluded area
        {0x68, {450, 400}, {400, 400, 450, 420}, {250, 300, 450, 400}},
        {0x00, {150, 100}, {100, 100, 150, 120}, {150, 100, 350, 200}},
        {0x08, {400, 400}, {400, 400, 450, 420}, {200, 400, 400, 500}},
        {0x40, {1900, 1060}, {1880, 1050, 1910, 1070}, {1720, 950, 1920, 1050}},
    };
    for (const auto& c : cases) {
        const SIZE size{200, 100};
        RECT position;
        // Asserted, because `position` has no value to compare if the call fails.
        ASSERT_TRUE(CalculatePopupWindowPosition(&c.anchor, &size, c.flags, &c.exclude, &position));
        EXPECT_EQ(position, c.expected)
            << std::hex << c.flags << std::dec << ' ' << position.left << ',' << position.top;
    }
    // The point is just left of the monitor: one flag reports that as no monitor, the other falls
    // back to the nearest.
    EXPECT_EQ(MonitorFromPoint({-5, 5}, MONITOR_DEFAULTTONULL), nullptr);
    EXPECT_NE(MonitorFromPoint({-5, 5}, MONITOR_DEFAULTTONEAREST), nullptr);
}

}  // namespace
