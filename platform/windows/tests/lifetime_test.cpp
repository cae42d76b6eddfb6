/*
 * Creates, moves, reparents and destroys windows, and checks the messages this sends, the stacking
 * order and what stays visible. The window functions called here do their work before they return,
 * so the log can be read right after the call; only the events that stand for the desktop's own
 * actions need display.Run. Handlers set with On look at the state in the middle of an operation:
 * nullopt lets the default handling continue, while a value takes its place.
 */
#include "platform/windows/display-link.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting.h"
#include "platform/windows/queue.h"
#include "platform/windows/tests/stage.h"

namespace {

using CreationTest = Stage;
using DestructionTest = Stage;
using PositionTest = Stage;

TEST_F(CreationTest, SendsAllMessagesBeforeItReturns) {
    LogMessages({WM_NCCREATE, WM_NCCALCSIZE, WM_CREATE, WM_SIZE, WM_MOVE, WM_SHOWWINDOW});
    bool hiddenInside = false;
    // The handler is set for no particular window, because the handle does not exist until
    // creation is under way.
    On(nullptr, WM_CREATE, [&](HWND window, UINT, WPARAM, LPARAM) -> std::optional<LRESULT> {
        // The window has the visible style but must not count as visible yet: it is shown only
        // after WM_CREATE has succeeded.
        hiddenInside = !IsWindowVisible(window);
        return std::nullopt;
    });
    Make("w");
    EXPECT_THAT(TakeLog(), ElementsAre("w NCCREATE", "w NCCALCSIZE", "w CREATE", "w SIZE 200,100",
                                       "w MOVE 100,100", "w SHOWWINDOW 1"));
    EXPECT_TRUE(hiddenInside);
}

TEST_F(CreationTest, RefusalLeavesNoWindow) {
    HWND refused = nullptr;
    On(nullptr, WM_CREATE, [&](HWND window, UINT, WPARAM, LPARAM) {
        refused = window;
        // Returning -1 from WM_CREATE refuses the window. Creation then returns null, and the
        // handle that the handler saw is no longer valid.
        return LRESULT{-1};
    });
    EXPECT_EQ(Make("w"), nullptr);
    EXPECT_FALSE(IsWindow(refused));
    EXPECT_EQ(CreateWindowExW(0, L"No such class", L"", 0, 0, 0, 1, 1, nullptr, nullptr, nullptr, nullptr),
              nullptr);
    EXPECT_EQ(Make("child without parent", {.style = WS_CHILD}), nullptr);

    // Class names ignore case, so this one collides with the class that is already registered.
    const WNDCLASSEXW again{.lpfnWndProc = DefWindowProcW, .lpszClassName = L"STAGE"};
    EXPECT_EQ(RegisterClassExW(&again), 0);
    EXPECT_EQ(GetLastError(), ERROR_CLASS_ALREADY_EXISTS);
}

TEST_F(DestructionTest, OwnedWindowsAreDestroyedFirstAndParentsLast) {
    const HWND frame = Make("frame"), inner = MakeChild("inner", frame, {0, 0, 50, 50});
    const HWND edit = MakeChild("edit", inner, {0, 0, 10, 10});
    // `inner` is a child window and cannot own anything, so its top-level window `frame` becomes
    // the owner. That is why destroying `frame` takes the dialog along.
    Make("dialog", {.parent = inner});
    SetFocus(edit);
    SetCapture(edit);
    bool exists = false;
    On(edit, WM_KILLFOCUS, [&](HWND, UINT, WPARAM, LPARAM) -> std::optional<LRESULT> {
        // A text field may save its text when it loses the focus. So the field and its frame must still exist
        // at this moment.
        exists = IsWindow(frame) && IsWindow(edit);
        return std::nullopt;
    });
    LogMessages({WM_DESTROY, WM_NCDESTROY, WM_CAPTURECHANGED, WM_KILLFOCUS});
    DestroyWindow(frame);
    // The owned dialog goes first and completely. Capture and focus are then released while the
    // whole tree still exists. WM_DESTROY runs from the frame down to its children, and
    // WM_NCDESTROY from the innermost child back up.
    EXPECT_THAT(TakeLog(), ElementsAre("dialog DESTROY", "dialog NCDESTROY", "edit CAPTURECHANGED -",
                                       "edit KILLFOCUS -", "frame DESTROY", "inner DESTROY", "edit DESTROY",
                                       "edit NCDESTROY", "inner NCDESTROY", "frame NCDESTROY"));
    EXPECT_TRUE(exists);
    EXPECT_FALSE(IsWindow(edit));
}

TEST_F(DestructionTest, HandlersMayDestroyAnyWindow) {
    const HWND frame = Make("frame"), a = MakeChild("a", frame, {}), b = MakeChild("b", frame, {});
    // While `frame` is being destroyed, this handler destroys a sibling, destroys `frame` a second
    // time and adds a child to it. The outer call must cope with all of that and still report
    // success.
    On(a, WM_DESTROY, [&](HWND, UINT, WPARAM, LPARAM) -> std::optional<LRESULT> {
        DestroyWindow(b);
        DestroyWindow(frame);
        MakeChild("late", frame, {});
        return std::nullopt;
    });
    EXPECT_TRUE(DestroyWindow(frame));
    for (HWND window : {frame, a, b}) EXPECT_FALSE(IsWindow(window));

    const HWND next = Make("next");
    for (HWND window : {frame, a, b})
        EXPECT_NE(next, window);  // handles are not reused: programs may check old ones with IsWindow
    // Functions given a handle that is no longer valid must fail quietly, with FALSE or 0.
    EXPECT_FALSE(SetWindowPos(frame, nullptr, 0, 0, 1, 1, 0));
    EXPECT_EQ(SendMessageW(frame, WM_GETTEXTLENGTH), 0);
}

TEST_F(PositionTest, MessagesReportOnlyWhatHasChanged) {
    const HWND window = Make("w");
    struct Case {
        RECT place;  // left, top, width, height
        UINT flags;
        std::vector<std::string> messages;
    };
    const std::string quiet = " noorder noactivate";
    // The cases build on each other: the third starts from the position the second has set, so it
    // reports only a new size. Asking for the present place, or showing a window that is already
    // visible, sends nothing. The zero rectangles are ignored because of the flags.
    const Case cases[] = {
        {{100, 100, 200, 100}, 0, {}},
        {{110, 100, 200, 100}, 0, {"w POSCHANGED nosize" + quiet, "w MOVE 110,100"}},
        {{110, 100, 210, 100}, 0, {"w POSCHANGED nomove" + quiet, "w SIZE 210,100"}},
        {{0, 0, 0, 0}, SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW, {}},
        {{0, 0, 0, 0},
         SWP_NOMOVE | SWP_NOSIZE | SWP_HIDEWINDOW,
         {"w POSCHANGED nosize nomove" + quiet + " hide"}},
        {{0, 0, 0, 0},
         SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW,
         {"w POSCHANGED nosize nomove" + quiet + " show"}},
    };
    for (const Case& c : cases) {
        LogMessages({WM_WINDOWPOSCHANGED, WM_SIZE, WM_MOVE});
        SetWindowPos(window, nullptr, c.place.left, c.place.top, c.place.right, c.place.bottom,
                     c.flags | SWP_NOACTIVATE | SWP_NOZORDER);
        EXPECT_EQ(TakeLog(), c.messages);
    }
}

TEST_F(PositionTest, BatchMovesAllWindowsBeforeItNotifiesThem) {
    const HWND frame = Make("frame"), a = MakeChild("a", frame, {}), b = MakeChild("b", frame, {});
    RECT other;
    On(a, WM_WINDOWPOSCHANGED, [&](HWND, UINT, WPARAM, LPARAM) {
        // `a` is notified while the batch is finishing. Reading the size of `b` here proves that
        // `b` has been moved already, although its own notification may still be to come.
        GetClientRect(b, &other);
        return LRESULT{0};
    });
    HDWP batch = BeginDeferWindowPos(2);
    // Each call returns the handle to use for the next one, so the result has to be stored again.
    for (HWND window : {a, b}) batch = DeferWindowPos(batch, window, nullptr, 0, 0, 30, 20, SWP_NOZORDER);
    EXPECT_TRUE(EndDeferWindowPos(batch));
    EXPECT_EQ(other, (RECT{0, 0, 30, 20}));
    EXPECT_EQ(DeferWindowPos(BeginDeferWindowPos(1), nullptr, nullptr, 0, 0, 1, 1, 0), nullptr);
}

TEST_F(PositionTest, WindowMayChangeTheRequestedSize) {
    const HWND window = Make("w", {.style = WS_OVERLAPPEDWINDOW});
    On(window, WM_WINDOWPOSCHANGING, [](HWND, UINT, WPARAM, LPARAM l) {
        // The handler changes the request before it is applied: the width becomes 300 instead of
        // 500 and the height stays 400. The window therefore spans 10 to 310 and 20 to 420.
        reinterpret_cast<WINDOWPOS*>(l)->cx = 300;
        return LRESULT{0};
    });
    MoveWindow(window, 10, 20, 500, 400, TRUE);
    RECT rect, client;
    GetWindowRect(window, &rect);
    EXPECT_EQ(rect, (RECT{10, 20, 310, 420}));
    GetClientRect(window, &client);
    // The borders take 4 pixels on the left, right and bottom and 27 at the top, so 300 - 8 = 292
    // and 400 - 31 = 369.
    EXPECT_EQ(client, (RECT{0, 0, 292, 369}));
    // Treats the rectangle as two points and moves it to screen coordinates. Adding the borders
    // again must lead back to the window rectangle, which shows that both calculations agree.
    MapWindowPoints(window, nullptr, reinterpret_cast<POINT*>(&client), 2);
    AdjustWindowRectEx(&client, WS_OVERLAPPEDWINDOW, FALSE, 0);
    EXPECT_EQ(client, rect);

    ShowScrollBar(window, SB_VERT, TRUE);
    GetClientRect(window, &client);
    EXPECT_EQ(client.right, 292 - 17);
    const struct {
        DWORD style;
        RECT borders;
    } cases[] = {
        {WS_POPUP | WS_BORDER, {-1, -1, 1, 1}}, {WS_POPUP, {}}, {WS_OVERLAPPEDWINDOW, {-4, -27, 4, 4}}};
    for (const auto& [style, borders] : cases) {
        RECT empty;
        AdjustWindowRectEx(&empty, style, FALSE, 0);
        EXPECT_EQ(empty, borders) << std::hex << style;
    }
}

TEST_F(PositionTest, SetParentKeepsFocusAndVisibility) {
    const HWND frame = Make("frame"), other = Make("other", {.style = WS_POPUP});
    const HWND view = MakeChild("view", frame, {0, 0, 50, 50}),
               edit = MakeChild("edit", view, {0, 0, 10, 10});
    SetActiveWindow(frame);
    SetFocus(edit);
    LogMessages({WM_DESTROY, WM_SHOWWINDOW, WM_KILLFOCUS});
    EXPECT_EQ(SetParent(view, other), frame);
    EXPECT_EQ(GetParent(view), other);
    // The style changes from child to pop-up before the view is detached, since it is about to
    // become a top-level window.
    SetWindowLongPtrW(view, GWL_STYLE, WS_POPUP | WS_VISIBLE);
    EXPECT_EQ(SetParent(view, nullptr), other);
    EXPECT_EQ(GetAncestor(edit, GA_ROOT), view);
    EXPECT_EQ(GetFocus(), edit);
    // `other` was never shown, so `edit` was out of sight while the view was inside it. It is
    // visible again now without any WM_SHOWWINDOW.
    EXPECT_TRUE(IsWindowVisible(edit));
    EXPECT_THAT(TakeLog(), IsEmpty());
    // A window cannot be put inside its own descendant, as that would close a loop.
    EXPECT_EQ(SetParent(view, edit), nullptr);
}

BOOL Collect(HWND window, LPARAM all) {
    // Windows are added in the order they are listed, from front to back, and TRUE keeps the
    // listing going.
    reinterpret_cast<std::vector<HWND>*>(all)->push_back(window);
    return TRUE;
}

TEST_F(PositionTest, OwnedWindowsStayAboveTheirOwner) {
    const HWND frame = Make("frame"), tool = Make("tool", {.parent = frame});
    const HWND other = Make("other"), tip = Make("tip", {.exStyle = WS_EX_TOPMOST});
    const auto order = [&] {
        std::vector<HWND> all;
        EnumThreadWindows(GetWindowThreadProcessId(frame, nullptr), Collect, reinterpret_cast<LPARAM>(&all));
        std::string names;
        for (HWND w : all) names += NameOf(w) + ' ';
        return names;
    };
    EXPECT_EQ(order(), "tip other tool frame ");
    // Raising the owner takes `tool` along, so `tool` stays in front of it. `tip` is topmost and
    // remains above both.
    SetWindowPos(frame, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    EXPECT_EQ(order(), "tip tool frame other ");
    // Places `other` directly behind `tool`. A window may stand between an owned window and its
    // owner, as long as the owned one stays in front.
    SetWindowPos(other, tool, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    EXPECT_EQ(order(), "tip tool other frame ");
    EXPECT_EQ(GetParent(tool), frame);
    EXPECT_EQ(GetLastActivePopup(frame), tool);
    Make("second tool", {.parent = frame});
    for (HWND w : {other, frame})
        SetWindowPos(w, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    EXPECT_EQ(order(), "tip second tool tool frame other ") << "panels keep their order";
    const HWND outline = Make("outline", {.style = WS_POPUP, .parent = frame});
    SetWindowPos(other, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    SetWindowPos(outline, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    EXPECT_EQ(order(), "outline tip other second tool tool frame ")
        << "a topmost window does not raise its owner";

    ShowWindow(frame, SW_MINIMIZE);
    EXPECT_FALSE(IsWindowVisible(tool));
    const HWND late = Make("late tool", {.style = WS_OVERLAPPED, .parent = frame});
    // The owner is minimized, so the request is remembered but not carried out. Restoring `frame`
    // then shows `late`.
    ShowWindow(late, SW_SHOW);
    EXPECT_FALSE(IsWindowVisible(late));
    ShowWindow(frame, SW_RESTORE);
    EXPECT_TRUE(IsWindowVisible(late));
    const auto sendEvent = [&](DisplayEvent::Type what) {  // the desktop minimizes or restores the frame
        display.PutEvent(
            {.type = what, .surface = TmsWindows::SurfaceId(*TmsWindows::Find(frame)), .withPanels = true});
        display.Run();
    };
    sendEvent(DisplayEvent::Hidden);
    // Hiding and showing the panel while the desktop has hidden its owner must not bring it up
    // early. It appears with the Exposed event.
    ShowWindow(late, SW_HIDE);
    ShowWindow(late, SW_SHOW);
    EXPECT_FALSE(IsWindowVisible(late));
    sendEvent(DisplayEvent::Exposed);
    EXPECT_TRUE(IsWindowVisible(late));
    EXPECT_TRUE(IsWindowVisible(tool));
    EXPECT_TRUE(IsWindowVisible(tip));
    DestroyWindow(frame);
    EXPECT_FALSE(IsWindow(tool));
}

TEST_F(PositionTest, PlacementRemembersTheRestoredRectangle) {
    const HWND window = Make("w", {.style = WS_OVERLAPPEDWINDOW});
    std::vector<WPARAM> states;
    On(window, WM_SIZE, [&](HWND, UINT, WPARAM w, LPARAM) {
        states.push_back(w);
        return LRESULT{0};
    });
    ShowWindow(window, SW_MAXIMIZE);
    RECT rect;
    GetWindowRect(window, &rect);
    EXPECT_EQ(rect, (RECT{0, 0, 1920, 1080}));
    WINDOWPLACEMENT placement;
    GetWindowPlacement(window, &placement);
    EXPECT_EQ(placement.showCmd, static_cast<UINT>(SW_SHOWMAXIMIZED));
    // The window fills the whole 1920 by 1080 screen, but the placement still holds the rectangle
    // from before it was maximized.
    EXPECT_EQ(placement.rcNormalPosition, (RECT{100, 100, 300, 200}));
    ShowWindow(window, SW_MINIMIZE);
    EXPECT_TRUE(IsIconic(window));
    ShowWindow(window, SW_RESTORE);
    // Restoring undoes only the last step: the window was maximized before it was minimized, so it
    // becomes maximized again.
    EXPECT_TRUE(IsZoomed(window));
    EXPECT_THAT(states, ElementsAre(SIZE_MAXIMIZED, SIZE_MINIMIZED, SIZE_MAXIMIZED));
    placement.showCmd = SW_SHOWNORMAL;
    placement.rcNormalPosition = {5, 6, 205, 106};
    // SW_SHOWNORMAL ends the maximized state, and the new normal rectangle takes effect at once.
    SetWindowPlacement(window, &placement);
    GetWindowRect(window, &rect);
    EXPECT_EQ(rect, (RECT{5, 6, 205, 106}));
}

}  // namespace
