/*
 * Checks which window gets a turn of the mouse wheel. Scene fills a top-level window with child
 * windows at known places, and Turn builds a wheel message for a point on the screen and returns
 * whether WheelRouting forwarded it. The message is addressed to the top window, so a count in a
 * Pane can only come from forwarding. The tests vary the point, the focus and the type of the top
 * window.
 */
#include <gtest/gtest.h>

#include "datasources/WheelRouting.h"
#include "frames/FrameVisual.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/mfc/combo-box.h"
#include "platform/pages.h"
#include "platform/pages/page-window.h"
#include "tests/support/visual.h"

namespace {

class Pane : public CWnd {
public:
    int turns = 0;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // Returning here keeps the message from the default handling, which would pass it on to
        // the parent.
        if (message == WM_MOUSEWHEEL) return ++turns, 0;
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

class Frame : public CWnd, public FakeVisual<IFrameVisual> {
public:
    using CWnd::GetWindow;
    // This override would hide CWnd::GetWindow(UINT) without the using-declaration above.
    CWnd* GetWindow() override { return this; }
    const Glazier::IMetrics& GetFrameMetrics() override { return Glazier::MetricsOneToOne(); }
    void SetGeometry(CPoint, CSize) override {}
    void ConstrainSizingRect(unsigned, RECT*) override {}
    void AdjustWindowRectUp(CRect&) override {}
    void SetIncreaseOnly(bool) override {}
    void InflateSavedRect(const CRect&) override {}
    bool IsApplicationActive() override { return true; }
    void AddMessageFilter(IFrameMessageFilter*) override {}
    void RemoveMessageFilter(IFrameMessageFilter*) override {}
};

// A window with a pane that scrolls, one that does not, and a drop-down list.
struct Scene {
    explicit Scene(CWnd& top) : top(top) {
        const wchar_t* windowClass = AfxRegisterWndClass(0);
        // A popup without a border has its client area at (100, 100) on the screen, so children
        // are offset by 100: `scrolling` covers 100 to 199 both ways, and `still` begins at x =
        // 200.
        top.CreateEx(0, windowClass, L"", WS_POPUP | WS_VISIBLE, CRect(100, 100, 400, 400), nullptr, 0);
        scrolling.CreateEx(0, windowClass, L"", WS_CHILD | WS_VISIBLE | WS_VSCROLL, CRect(0, 0, 100, 100),
                           &top, 1);
        still.CreateEx(0, windowClass, L"", WS_CHILD | WS_VISIBLE, CRect(100, 0, 200, 100), &top, 2);
        list.Create(WS_CHILD | WS_VISIBLE | CBS_DROPDOWNLIST, CRect(0, 200, 100, 300), &top, 3);
        top.SetFocus();
    }
    // Destroys the children as well, while their C++ objects still exist. `top` must outlive the
    // scene, so tests declare it first.
    ~Scene() { top.DestroyWindow(); }
    bool Turn(int x, int y) const {
        MSG message{};
        message.hwnd = top.m_hWnd;
        message.message = WM_MOUSEWHEEL;
        message.wParam = MAKEWPARAM(0, WHEEL_DELTA);
        // Wheel messages carry screen coordinates, not client coordinates.
        message.lParam = MAKELPARAM(static_cast<unsigned>(x), static_cast<unsigned>(y));
        return WheelRouting::ForwardToWindowUnderCursor(&message, &top);
    }

    CWnd& top;
    Pane scrolling, still;
    CComboBox list;
};

}  // namespace

TEST(WheelRouting, ScrollsTheWindowUnderThePointer) {
    Frame frame;
    Scene scene(frame);
    EXPECT_TRUE(scene.Turn(150, 150));
    EXPECT_FALSE(scene.Turn(250, 150));
    // (5, 5) lies outside the top window, whereas (250, 150) above hits the pane that does not
    // scroll.
    EXPECT_FALSE(scene.Turn(5, 5));
    EXPECT_EQ(scene.scrolling.turns, 1);
    // The focus alone does not keep the wheel in a closed list.
    scene.list.SetFocus();
    EXPECT_TRUE(scene.Turn(150, 150));
    scene.list.ShowDropDown();
    EXPECT_FALSE(scene.Turn(150, 150)) << "an open list has to get the wheel";
}

TEST(WheelRouting, ScrollsPagesWithoutTheFocus) {
    Frame frame;
    Scene scene(frame);
    // The setting is off only while the page is made, and on again before its window is created.
    TmsBrowser::UsePlainPages(false);
    const auto page = TmsBrowser::PageWindow::Make({});
    TmsBrowser::UsePlainPages(true);
    page->CreateIn(frame, CRect(200, 0, 300, 100));
    EXPECT_TRUE(scene.Turn(350, 150));
}

// The point is the one that scrolls in a Frame; only the type of the top window differs.
TEST(WheelRouting, IgnoresWindowsOutsideOfFrames) {
    CWnd window;
    Scene scene(window);
    EXPECT_FALSE(scene.Turn(150, 150));
    EXPECT_EQ(scene.scrolling.turns, 0);
}
