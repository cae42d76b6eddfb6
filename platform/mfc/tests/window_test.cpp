/*
 * Tests how window objects and window handles stay connected, and how messages reach their
 * handlers. Most tests create a TestWnd and put a lambda in `onMessage`; returning false there
 * lets the default handling follow. The first group covers temporary and attached objects,
 * creation and destruction, including objects that replace their window or delete themselves
 * during a message. The second covers window classes, message maps, default handling, exceptions
 * and scroll bars. The fixture resets the headless display after each test.
 */
#include "platform/mfc/tests/support.h"

#include "platform/kernel/process.h"
#include "platform/mfc/buttons.h"
#include "platform/utils/string.h"

class ObjectsAndHandles : public DesktopTest {};

TEST_F(ObjectsAndHandles, FromHandleReturnsTheObjectOrATemporaryOne) {
    TestWnd window;
    EXPECT_EQ(window.GetSafeHwnd(), nullptr);
    ASSERT_TRUE(window.CreateTop());
    EXPECT_EQ(CWnd::FromHandle(window), &window);
    EXPECT_EQ(CWnd::FromHandle(nullptr), nullptr);

    // Created directly through the API, so no permanent object belongs to this handle and
    // FromHandle has to supply a temporary one.
    const HWND foreign = CreateWindowExW(0, AfxRegisterWndClass(0), nullptr, WS_CHILD, 0, 0, 9, 9, window,
                                         nullptr, nullptr, nullptr);
    CWnd* const plain = CWnd::FromHandle(foreign);
    ASSERT_NE(plain, nullptr);
    EXPECT_EQ(plain->m_hWnd, foreign);
    EXPECT_EQ(dynamic_cast<TestWnd*>(plain), nullptr);
    EXPECT_EQ(CWnd::FromHandle(foreign), plain);
    EXPECT_EQ(CWnd::FromHandlePermanent(foreign), nullptr);
    // `plain` must not be used after this call, because the object it points to is gone.
    AfxDeleteTemporaries();
    EXPECT_TRUE(IsWindow(foreign)) << "a temporary object does not own its window";

    // A temporary object obtained while a message is being handled must outlive a cleanup within
    // the same handler. Otherwise `held` would dangle after any call that runs an inner message
    // loop.
    window.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        if (message != WM_USER) return false;
        const CWnd* const held = CWnd::FromHandle(foreign);
        AfxDeleteTemporaries();  // an inner loop does this when it is idle
        EXPECT_EQ(held->m_hWnd, foreign);
        return true;
    };
    window.SendMessage(WM_USER);
}

TEST_F(ObjectsAndHandles, ObjectsCanAttachToExistingWindows) {
    TestWnd parent, window;
    ASSERT_TRUE(parent.CreateTop());
    const auto make = [&] {
        return CreateWindowExW(0, AfxRegisterWndClass(0), nullptr, WS_CHILD, 0, 0, 9, 9, parent, nullptr,
                               nullptr, nullptr);
    };
    const HWND first = make();
    ASSERT_TRUE(window.Attach(first));
    // Destroying the window from outside must also clear the handle in the attached object.
    DestroyWindow(first);
    EXPECT_EQ(window.m_hWnd, nullptr);

    const HWND second = make();
    int received = 0;
    window.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        // Counts WM_USER and then yields false through the comma operator, so default handling
        // still takes place.
        return received += message == WM_USER, false;
    };
    ASSERT_TRUE(window.SubclassWindow(second));
    SendMessageW(second, WM_USER);
    // Detach gives the handle back without destroying the window. The second WM_USER no longer
    // reaches the object, so the count stays at 1.
    EXPECT_EQ(window.Detach(), second);
    SendMessageW(second, WM_USER);
    EXPECT_EQ(received, 1);
    EXPECT_TRUE(IsWindow(second));
}

TEST_F(ObjectsAndHandles, ReceivesAllMessagesFromTheFirstToTheLast) {
    TestWnd window;
    std::vector<UINT> received;
    window.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        // Checked for each message received: the object must be in the permanent map before
        // WM_NCCREATE arrives and must stay there through WM_NCDESTROY.
        EXPECT_EQ(CWnd::FromHandlePermanent(window), &window);
        received.push_back(message);
        return false;
    };
    ASSERT_TRUE(window.CreateTop());
    EXPECT_EQ(received.front(), static_cast<UINT>(WM_NCCREATE));
    EXPECT_TRUE(window.DestroyWindow());
    EXPECT_EQ(received.back(), static_cast<UINT>(WM_NCDESTROY));
    EXPECT_EQ(window.m_hWnd, nullptr);
    EXPECT_TRUE(window.CreateTop()) << "the object can create another window";
}

TEST_F(ObjectsAndHandles, FailedCreationLeavesNoWindow) {
    TestWnd window;
    window.onMessage = [](UINT message, WPARAM, LPARAM, LRESULT& result) {
        // Only WM_CREATE counts as handled, and its result of -1 makes the creation fail. For
        // other messages the function returns false, so the -1 is ignored.
        return result = -1, message == WM_CREATE;
    };
    EXPECT_FALSE(window.CreateTop());
    EXPECT_EQ(window.m_hWnd, nullptr);
    EXPECT_FALSE(window.CreateEx(0, L"no such class", nullptr, WS_POPUP, CRect(), nullptr, 0));
}

TEST_F(ObjectsAndHandles, MayCreateAnotherWindowInItsHandler) {
    TestWnd parent, window;
    ASSERT_TRUE(parent.CreateTop() && window.CreateChild(&parent));
    const HWND first = window;
    window.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        // The object survives while its window is replaced beneath it. Default handling of the
        // same WM_USER then goes on with an object that already holds the new handle.
        if (message == WM_USER) window.DestroyWindow(), window.CreateChild(&parent);
        return false;
    };
    window.SendMessage(WM_USER);
    EXPECT_NE(window.m_hWnd, first);
    EXPECT_TRUE(IsWindow(window));
    EXPECT_FALSE(IsWindow(first));
}

TEST_F(ObjectsAndHandles, MayDeleteItselfInAnyHandler) {
    TestWnd parent;
    ASSERT_TRUE(parent.CreateTop());
    // Covers an ordinary message, a size change and the two messages sent during destruction.
    for (const UINT deadly : {UINT{WM_USER}, UINT{WM_DESTROY}, UINT{WM_SIZE}, UINT{WM_NCDESTROY}}) {
        auto* window = new TestWnd;
        ASSERT_TRUE(window->CreateChild(&parent));
        const HWND handle = *window;
        // Installed after the creation, so messages sent while the window is created cannot
        // trigger the deletion. `window` is captured by value because the handler outlives no loop
        // variable but must keep its own pointer.
        window->onMessage = [&, window](UINT message, WPARAM, LPARAM, LRESULT&) {
            if (message != deadly) return false;
            // The destructor clears `onMessage` while this lambda runs. That works because
            // WindowProc calls a local copy of the function. The cleared member also keeps the
            // messages sent by the destructor from deleting the object twice.
            delete window;
            // WindowProc checks `alive` after this return and leaves without touching the deleted
            // object.
            return false;
        };
        // The destruction messages must come from a real destruction, while the others can simply
        // be sent.
        if (deadly == WM_DESTROY || deadly == WM_NCDESTROY)
            DestroyWindow(handle);
        else
            SendMessageW(handle, deadly);
        EXPECT_FALSE(IsWindow(handle)) << deadly;
    }
}

TEST_F(ObjectsAndHandles, WithoutAWindowOperationsDoNothing) {
    TestWnd none;
    // Starts with nonzero edges, to show that GetClientRect writes zeros rather than leaving the
    // rectangle alone.
    CRect rect(1, 2, 3, 4);
    none.GetClientRect(rect);
    EXPECT_TRUE(rect.IsRectNull());
    EXPECT_EQ(none.GetParent(), nullptr);
    EXPECT_EQ(none.GetDC(), nullptr);
    EXPECT_FALSE(none.PostMessage(WM_USER));
    EXPECT_FALSE(none.DestroyWindow());
    EXPECT_EQ(none.GetWindowText(), L"");
    EXPECT_EQ(AfxSafeHwnd(nullptr), nullptr);
}

class Dispatch : public DesktopTest {};

TEST_F(Dispatch, EqualArgumentsReturnTheSameWindowClass) {
    const wchar_t* const one = AfxRegisterWndClass(CS_DBLCLKS);
    // Comparing as std::wstring compares the text of the names, not their addresses.
    EXPECT_EQ(std::wstring(one), AfxRegisterWndClass(CS_DBLCLKS));
    EXPECT_NE(std::wstring(one), AfxRegisterWndClass(CS_SAVEBITS));
    TestWnd window;
    ASSERT_TRUE(window.CreateTop());
    EXPECT_TRUE(GetClassLongW(window, GCL_STYLE) & CS_DBLCLKS);
}

namespace {

// The number is assigned at run time and cannot be a constant in a message map. The entry in
// Derived therefore refers to this variable.
const UINT appeared = RegisterWindowMessageW(L"TestAppeared");

// Handles two messages with the same function. Derived replaces the entry for WM_USER but not the
// one for WM_USER + 1.
class Base : public TestWnd {
public:
    std::vector<std::wstring> received;
    const AFX_MSGMAP* GetMessageMap() const override {
        static const AFX_MSGMAP map(TestWnd::GetMessageMap(),
                                    {On<WM_USER, &Base::OnUser>(), On<WM_USER + 1, &Base::OnUser>()});
        return &map;
    }
    void OnUser() { received.push_back(L"base"); }
};

// Has no window base, so a map entry for its method must also name the window class through which
// the object is reached.
class Mixin {
public:
    LRESULT OnMixed(WPARAM w, LPARAM l) { return static_cast<LRESULT>(w) + l; }
};

class Derived : public Base, public Mixin {
public:
    const AFX_MSGMAP* GetMessageMap() const override {
        // Built once, on the first call, and linked to the map of Base. A message without an entry
        // here is looked up there next.
        static const AFX_MSGMAP map(
            Base::GetMessageMap(),
            {On<WM_USER, &Derived::OnOwn>(), On<WM_SIZE, &Derived::OnSized>(),
             On<WM_MOUSEMOVE, &Derived::OnMoved>(), On<WM_USER + 2, &Mixin::OnMixed, Derived>(),
             OnRegistered<appeared, &Derived::OnAppeared>()});
        return &map;
    }
    void OnOwn() { received.push_back(L"derived"); }
    void OnSized(UINT type, int cx, int cy) {
        received.push_back(std::to_wstring(type) + L" " + std::to_wstring(cx) + L"x" + std::to_wstring(cy));
        const MSG* const outer = GetCurrentMessage();
        // Sends a nested message that only Base handles, so "base" is recorded right after the
        // size. The current message must then be restored.
        SendMessage(WM_USER + 1);
        EXPECT_EQ(GetCurrentMessage(), outer) << "the outer message is the current one again";
    }
    void OnMoved(UINT, CPoint point) {
        received.push_back(std::to_wstring(point.x) + L"," + std::to_wstring(point.y));
    }
    LRESULT OnAppeared(WPARAM, LPARAM) { return 17; }
};

}  // namespace

TEST_F(Dispatch, MapsCallTheMostDerivedHandlerWithItsArguments) {
    Derived window;
    ASSERT_TRUE(window.CreateTop());
    // Drops what the handlers recorded during the creation, which can already include a size.
    window.received.clear();
    window.SendMessage(WM_USER);
    window.SendMessage(WM_SIZE, SIZE_MAXIMIZED, MAKELPARAM(40, 30));
    // The cast stores -3 as the word 65533, and the handler must get it back as a signed
    // coordinate.
    window.SendMessage(WM_MOUSEMOVE, 0, MAKELPARAM(static_cast<WORD>(-3), 5));
    EXPECT_EQ(window.received, (std::vector<std::wstring>{L"derived", L"2 40x30", L"base", L"-3,5"}));
    EXPECT_EQ(window.SendMessage(WM_USER + 2, 40, 2), 42);
    EXPECT_EQ(window.SendMessage(appeared), 17);
}

TEST_F(Dispatch, DefaultPassesTheCurrentMessageToTheWindowClass) {
    TestWnd window;
    ASSERT_TRUE(window.CreateTop());
    window.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT& result) {
        if (message != WM_SETTEXT) return false;
        // Because the handler returns true, nothing else would store the text. Default must pass
        // on the original arguments, although it is called without any.
        result = window.Default();
        return true;
    };
    window.SetWindowText(L"kept");
    EXPECT_EQ(window.GetWindowText(), L"kept");
}

TEST_F(Dispatch, RepeatedExceptionIsLoggedOnce) {
    // Static, so the log function can use it without a capture. It is cleared first in case the
    // test runs more than once in a process.
    static std::wstring log;
    log.clear();
    TmsKernel::SetLog([](std::wstring_view line) { log += line; });
    TestWnd window;
    ASSERT_TRUE(window.CreateTop());
    window.onMessage = [&](UINT message, WPARAM, LPARAM, LRESULT&) -> bool {
        if (message == WM_USER) throw TmsStringT<wchar_t>(L"no such source");
        return false;
    };
    // Both calls return 0 despite the exception, but the log gets a single line. WM_USER is the
    // message 1024 in that line.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(window.SendMessage(WM_USER), 0);
    EXPECT_EQ(log, L"The handler of message 1024 threw an exception: no such source\n");
    TmsKernel::SetLog(nullptr);
}

TEST_F(Dispatch, ScrollingUsesTheBarOfGetScrollBarCtrl) {
    struct Bar : CScrollBar {
        int position = 0;
        LRESULT WindowProc(UINT message, WPARAM w, LPARAM l) override {
            // Records the position and does not pass the message to the real scroll bar.
            if (message == SBM_SETSCROLLINFO) return position = reinterpret_cast<SCROLLINFO*>(l)->nPos;
            return CScrollBar::WindowProc(message, w, l);
        }
    };
    struct Scrolled : TestWnd {
        Bar bar;
        CScrollBar* GetScrollBarCtrl(int which) const override {
            // The method is const but returns a pointer to a mutable control, hence the cast.
            return which == SB_HORZ ? const_cast<Bar*>(&bar) : nullptr;
        }
    } window;
    ASSERT_TRUE(window.CreateTop());
    ASSERT_TRUE(window.bar.CreateEx(0, nullptr, nullptr, WS_CHILD, CRect(0, 0, 100, 17), &window, 59904));
    SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS, .nMin = 0, .nMax = 99, .nPage = 10, .nPos = 40};
    window.SetScrollInfo(SB_HORZ, &info);
    EXPECT_EQ(window.bar.position, 40);
    // No control is supplied for the vertical direction, and the horizontal position of 40 must
    // not show up there.
    EXPECT_EQ(window.GetScrollPos(SB_VERT), 0);
}
