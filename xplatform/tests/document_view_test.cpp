// The document view on the headless display: when it is painted, and the mouse input that its host gets.
#include "xplatform/DocumentView.h"

#include "include/core/SkCanvas.h"
#include "platform/display.h"
#include "platform/drawing/tms2d.h"
#include "platform/mfc/window.h"
#include "platform/windows/desktop.h"
#include "xplatform/SimpleNativeElement.h"

#include <gtest/gtest.h>

namespace {

using namespace Framework;
using namespace Framework::UI;
using Experimental::WDocumentView;

class DocumentViewTest : public testing::Test {
protected:
    // The frame has no border and lies at (100, 100), so a point (x, y) in the view is at (100 +
    // x, 100 + y) on the screen. The final Run paints the view red, and each test starts from
    // there.
    DocumentViewTest() {
        display.Reset();
        frame.CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
                       CRect(100, 100, 500, 400), nullptr, 0);
        frame.SetForegroundWindow();
        view.onPaint = [this](const DCXCDC& dc) {
            SkCanvas& canvas = *dc.getSkCanvas();
            // Records the clip and not the size of the view, so tests see how much was to be
            // painted.
            painted.push_back(SkiaUtility::SkIRectToCRect(canvas.getDeviceClipBounds()));
            // Taken out before it is called, so the action may set the next one. The color is
            // drawn afterwards, so the canvas must stay usable even if the action resized or
            // destroyed the view.
            if (const auto act = std::exchange(whilePainting, nullptr)) act();
            canvas.drawColor(color);
        };
        view.messageHandlers.onMouseMove = [this](UINT keys, CPoint point) {
            moves.push_back({keys, point});
        };
        // The view does not capture the mouse by itself here: the handlers do it on press and
        // release, as a host would.
        view.messageHandlers.onLButtonDown = [this](UINT, CPoint) { view.SetCapture(); };
        view.messageHandlers.onLButtonUp = [this](UINT, CPoint) { view.ReleaseMouseCapture(); };
        view.messageHandlers.onCaptureChanged = [this](CWnd*) { hasLostPress = true; };
        // Needed only while the view is created; it merely carries the window handle of the frame.
        SimpleNativeElement place;
        place.handle = PEHandle(frame.m_hWnd);
        EXPECT_TRUE(view.CreatePlatformElement(place, nullptr));
        view.GetPlatformElement()->SetRect({0, 0, 300, 200});
        view.GetPlatformElement()->SetVisible(true);
        display.Run();
    }
    ~DocumentViewTest() override {
        // The view goes before the frame that is its parent. A test may have destroyed it already,
        // so a second call must do no harm.
        view.DestroyPlatformElement();
        frame.DestroyWindow();
        display.Reset();
    }

    HeadlessDisplay& display = HeadlessDisplay::Get();
    CWnd frame;
    SkColor color = SK_ColorRED;
    std::function<void()> whilePainting;  // called once
    std::vector<CRect> painted;
    std::vector<std::pair<UINT, CPoint>> moves;
    bool hasLostPress = false;
    // Declared last and so destroyed first, while the fields that its handlers write to still
    // exist.
    WDocumentView view;
};

TEST_F(DocumentViewTest, IsPaintedWhenItIsShownOrResized) {
    display.Run();
    ASSERT_FALSE(painted.empty());
    EXPECT_EQ(painted.back(), CRect(0, 0, 300, 200));
    view.GetPlatformElement()->SetRect(CRect(0, 0, 350, 250));
    display.Run();
    EXPECT_EQ(painted.back(), CRect(0, 0, 350, 250));
}

TEST_F(DocumentViewTest, PaintsOnlyWhatChanged) {
    ASSERT_FALSE(painted.empty());
    EXPECT_EQ(painted.back(), CRect(0, 0, 300, 200));
    painted.clear();
    // The new color marks the pixels that are painted from now on; the others stay red.
    color = SK_ColorBLUE;
    // The second area lies to the right of the view, which is 300 wide, so it must not cause any
    // painting.
    const CRect changed(10, 20, 40, 50), outside(400, 0, 500, 100);
    view.InvalidateRect(&changed, 0);
    display.Run();
    EXPECT_EQ(painted, std::vector{changed});
    // The view position (10, 20), the first changed pixel. Its left neighbor at 109 is outside the
    // area and stays red.
    EXPECT_EQ(display.GetPixel({110, 120}), SK_ColorBLUE);
    EXPECT_EQ(display.GetPixel({109, 120}), SK_ColorRED);
    view.InvalidateRect(&outside, 0);
    display.Run();
    EXPECT_EQ(painted.size(), 1u);

    // An area that was covered is restored without painting it again.
    CWnd cover;
    // Covers both pixels that are checked below.
    cover.CreateEx(0, AfxRegisterWndClass(0), L"", WS_CHILD | WS_VISIBLE, CRect(0, 0, 100, 100), &frame, 0);
    cover.BringWindowToTop();
    display.Run();
    cover.DestroyWindow();
    display.Run();
    // The view would paint both pixels blue now, so the red one shows that its kept pixels were
    // used.
    EXPECT_EQ(display.GetPixel({110, 120}), SK_ColorBLUE);
    EXPECT_EQ(display.GetPixel({109, 120}), SK_ColorRED);
}

TEST_F(DocumentViewTest, ScrollingPaintsOnlyTheNewlyVisibleArea) {
    const CRect changed(10, 60, 20, 80);
    color = SK_ColorBLUE;
    const struct {
        int dy;
        bool hasChanged;
        // Moving down by 50 uncovers the top 50 rows, moving up by 30 the bottom 30. In the last
        // case the invalid area moves along, from 60-80 to 110-130, and the single paint covers
        // the rectangle around it and the top strip, which ends at 130.
        CRect painted;
    } cases[] = {
        {50, false, {0, 0, 300, 50}}, {-30, false, {0, 170, 300, 200}}, {50, true, {0, 0, 300, 130}}};
    for (const auto& [dy, hasChanged, expected] : cases) {
        painted.clear();
        // Invalidated before scrolling, because the case is about a pending area that has to move
        // with the content.
        if (hasChanged) view.InvalidateRect(&changed, 0);
        view.ScrollWindow(0, dy, nullptr, nullptr);
        display.Run();
        EXPECT_EQ(painted, std::vector{expected}) << dy;
    }
    view.ScrollWindow(0, 0, nullptr, nullptr);
    display.Run();
    EXPECT_EQ(painted.size(), 1u) << "nothing has moved";
}

TEST_F(DocumentViewTest, MayBeResizedOrDestroyedWhileItIsPainted) {
    color = SK_ColorBLUE;
    // For the new size, the view replaces the memory that is being painted on.
    whilePainting = [this] { view.GetPlatformElement()->SetRect({0, 0, 900, 700}); };
    view.Invalidate(0);
    display.Run();
    // This is (350, 250) in the view, outside its first size of 300 by 200. It is blue only if the
    // new size was painted too.
    EXPECT_EQ(display.GetPixel({450, 350}), SK_ColorBLUE);
    // The handler still draws after this, so the memory behind the canvas must last until the
    // painting is over.
    whilePainting = [this] { view.DestroyPlatformElement(); };
    view.Invalidate(0);
    display.Run();
    EXPECT_EQ(view.GetPlatformElement(), nullptr);
}

TEST_F(DocumentViewTest, AnimationsInvalidateTheNextFrameWhileTheyPaintOne) {
    painted.clear();
    const CRect moving(10, 10, 20, 20);
    // Each paint is recorded before the action runs. The first three paints therefore ask for
    // another one, and the fourth sees a size of 4 and stops, which lets Run return. That makes
    // one full paint and three of the moving area.
    std::function<void()> next = [&] {
        if (painted.size() < 4) view.InvalidateRect(&moving, 0), whilePainting = next;
    };
    whilePainting = next;
    view.Invalidate(0);
    display.Run();
    EXPECT_EQ(painted, (std::vector<CRect>{{0, 0, 300, 200}, moving, moving, moving}));
}

TEST_F(DocumentViewTest, IsPaintedAfterItWasCreatedAgain) {
    CWnd panel;
    // The panel starts without any area, so nothing of the view can be seen until the panel is
    // enlarged.
    panel.CreateEx(0, AfxRegisterWndClass(0), L"", WS_CHILD | WS_VISIBLE, CRect(), &frame, 0);
    SimpleNativeElement place;
    place.handle = PEHandle(panel.m_hWnd);
    // The view still has its first element here; creating it again moves it to the panel.
    EXPECT_TRUE(view.CreatePlatformElement(place, nullptr));
    display.Run();
    // Only painting that happens after the panel and the view got their sizes is of interest.
    painted.clear();
    panel.MoveWindow(0, 0, 400, 300);
    view.GetPlatformElement()->SetRect({0, 0, 300, 200});
    display.Run();
    ASSERT_FALSE(painted.empty());
    EXPECT_EQ(painted.back(), CRect(0, 0, 300, 200));
    view.DestroyPlatformElement();
    panel.DestroyWindow();
}

// A hidden view, such as one behind another tab, loses its pixels when another view is painted.
TEST_F(DocumentViewTest, IsPaintedCompletelyWhenItIsShownAgain) {
    SimpleNativeElement place;
    place.handle = PEHandle(frame.m_hWnd);
    WDocumentView other;
    EXPECT_TRUE(other.CreatePlatformElement(place, nullptr));
    view.GetPlatformElement()->SetVisible(false);
    other.GetPlatformElement()->SetRect({0, 0, 300, 200});
    other.GetPlatformElement()->SetVisible(true);
    display.Run();
    // The other view has no paint handler, so from here on the list shows paints of the first view
    // alone.
    painted.clear();
    color = SK_ColorBLUE;
    other.GetPlatformElement()->SetVisible(false);
    view.GetPlatformElement()->SetVisible(true);
    display.Run();
    EXPECT_EQ(painted, (std::vector{CRect(0, 0, 300, 200)}));
    EXPECT_EQ(display.GetPixel({110, 120}), SK_ColorBLUE);
    // Must happen here, since the fixture destroys the frame only after this local view is gone.
    other.DestroyPlatformElement();
}

TEST_F(DocumentViewTest, TheViewGetsThePointerWhileAButtonIsHeld) {
    display.MovePointer({110, 110}), display.Run();
    EXPECT_EQ(moves.back(), (std::pair<UINT, CPoint>(0, {10, 10})));
    display.PressButton(), display.Run();
    EXPECT_TRUE(view.HasMouseCapture());
    display.MovePointer({450, 350}), display.Run();
    // The point is outside the view and is reported only because of the capture, relative to the
    // view and with the button held.
    EXPECT_EQ(moves.back(), (std::pair<UINT, CPoint>(MK_LBUTTON, {350, 250})));
    display.ReleaseButton(), display.Run();
    EXPECT_FALSE(view.HasMouseCapture());
    // After the release, a move outside the view must not add an entry.
    const size_t reported = moves.size();
    display.MovePointer({460, 350}), display.Run();
    EXPECT_EQ(moves.size(), reported);
}

TEST_F(DocumentViewTest, APressEndsWhenTheViewIsHidden) {
    display.MovePointer({110, 110}), display.PressButton(), display.Run();
    // Cleared after the press, so that only hiding the frame can set it. The checks follow without
    // a Run, so the capture has to end during ShowWindow itself.
    hasLostPress = false;
    frame.ShowWindow(SW_HIDE);
    EXPECT_TRUE(hasLostPress);
    EXPECT_FALSE(view.HasMouseCapture());
    // The button is still down on the shared display and is released before the test ends.
    display.ReleaseButton(), display.Run();
}

}  // namespace
