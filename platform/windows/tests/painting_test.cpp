/*
 * These tests check which windows are painted, in what order, for which rectangle, and what ends
 * up on the screen. Handlers made by `Painter` log their invalid rectangle and fill it with one
 * color; a test then invalidates, moves or scrolls windows, lets `display.Run()` or UpdateWindow
 * deliver the paint messages, and compares the log and single pixels. The windows made without a
 * rectangle lie at 100,100 and are 200 by 100, so the pixel 110,110 is the point 10,10 of such a
 * window. `TakeLog()` also empties the log, which is why it is called after the first painting to
 * drop entries of no interest.
 */
#include "platform/windows/painting.h"
#include "platform/drawing/gdi.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"
#include "platform/windows/tests/stage.h"

namespace {

using PaintingTest = Stage;

constexpr COLORREF red = RGB(255, 0, 0), green = RGB(0, 255, 0), blue = RGB(0, 0, 255);

// The brush belongs to this function and is deleted after use, so repeated painting does not pile
// up GDI objects.
void Fill(HWND window, HDC dc, RECT rect, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(dc, &rect, brush);
    DeleteObject(brush);
}

// Paints the invalid part of the window in one color, and logs the rectangle around that part.
Stage::Handler Painter(Stage& stage, COLORREF color) {
    // The handler outlives this call. It keeps a copy of the color but refers to the stage, which
    // must exist for as long as the handler can be called.
    return [&stage, color](HWND window, UINT, WPARAM, LPARAM) {
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(window, &paint);
        const RECT& r = paint.rcPaint;
        stage.AddToLog(stage.NameOf(window) + ' ' + std::to_string(r.left) + ',' + std::to_string(r.top) +
                       ' ' + std::to_string(r.right) + ',' + std::to_string(r.bottom));
        // Much larger than any window here. The context from BeginPaint clips the fill to the part
        // that needs painting, so pixels outside it keep their old color.
        Fill(window, dc, {0, 0, 5000, 5000}, color);
        EndPaint(window, &paint);
        return LRESULT{0};
    };
}

// Takes screen coordinates. SkColor and COLORREF store red and blue in opposite order, so the
// channels are taken apart and put together again.
COLORREF At(HeadlessDisplay& display, int x, int y) {
    const SkColor c = display.GetPixel({x, y});
    return RGB(SkColorGetR(c), SkColorGetG(c), SkColorGetB(c));
}

TEST_F(PaintingTest, InvalidPartsArePaintedUntilTheyAreValidated) {
    const HWND window = Make("w");
    On(window, WM_PAINT, Painter(*this, red));
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w 0,0 200,100"));
    // The two rectangles overlap and are painted in one go. The rectangle around both runs from
    // the smaller left and top, 10,10, to the larger right and bottom, 40,30.
    const RECT a{10, 10, 20, 20}, b{15, 15, 40, 30};
    InvalidateRect(window, &a, FALSE);
    InvalidateRect(window, &b, FALSE);
    EXPECT_THAT(TakeLog(), IsEmpty());
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w 10,10 40,30"));

    InvalidateRect(window, &a, FALSE);
    // UpdateWindow paints at once, without the message loop. The second call finds nothing invalid
    // and does nothing.
    UpdateWindow(window);
    EXPECT_THAT(TakeLog(), ElementsAre("w 10,10 20,20"));
    UpdateWindow(window);
    EXPECT_THAT(TakeLog(), IsEmpty());

    int asked = 0;
    // This handler calls neither BeginPaint nor, at first, ValidateRect, so the window stays
    // invalid and is asked again. The third call validates it, and that ends the loop in
    // `display.Run()`.
    On(window, WM_PAINT, [&](HWND w, UINT, WPARAM, LPARAM) {
        if (++asked == 3) ValidateRect(w, nullptr);
        return LRESULT{0};
    });
    InvalidateRect(window, nullptr, FALSE);
    display.Run();
    EXPECT_EQ(asked, 3);
}

TEST_F(PaintingTest, ChildrenAreRepaintedWithTheirParentUnlessItClipsThem) {
    for (const bool clips : {false, true}) {
        // Without WS_CLIPCHILDREN the frame paints across the child, which must then be painted
        // again to stay green. With it, the frame leaves the area of the child out, and the child
        // needs no new painting.
        const HWND frame = Make("frame", {.style = WS_POPUP | WS_VISIBLE | (clips ? WS_CLIPCHILDREN : 0)});
        const HWND child = MakeChild("child", frame, {0, 0, 50, 50});
        On(frame, WM_PAINT, Painter(*this, red));
        On(child, WM_PAINT, Painter(*this, green));
        display.Run();
        TakeLog();
        InvalidateRect(frame, nullptr, FALSE);
        display.Run();
        if (clips)
            EXPECT_THAT(TakeLog(), ElementsAre("frame 0,0 200,100"));
        else
            EXPECT_THAT(TakeLog(), ElementsAre("frame 0,0 200,100", "child 0,0 50,50"));
        EXPECT_EQ(At(display, 110, 110), green);
        // The point 60,60 of the frame, outside the child of 50 by 50.
        EXPECT_EQ(At(display, 160, 160), red);
        // Both rounds use the same place on the screen, so the first frame has to go before the
        // second is made.
        DestroyWindow(frame);
    }
}

TEST_F(PaintingTest, ChildPaintsAgainAfterItsParent) {
    const HWND frame = Make("frame"), child = MakeChild("child", frame, {0, 0, 50, 50});
    On(frame, WM_PAINT, Painter(*this, red));
    On(child, WM_PAINT, Painter(*this, green));
    display.Run();
    InvalidateRect(frame, nullptr, FALSE);
    // Only the frame was invalidated, yet the child is updated first. Whatever that call does, the
    // frame is not clipped and may paint over the child, so the child must come out on top in the
    // end.
    UpdateWindow(child);
    display.Run();
    EXPECT_EQ(At(display, 110, 110), green);
}

TEST_F(PaintingTest, WindowsDoNotPaintOverSiblingsAbove) {
    const HWND frame = Make("frame", {.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN});
    // In coordinates of the frame, the two children overlap from 20 to 50.
    const HWND upper = MakeChild("upper", frame, {0, 0, 50, 50}),
               lower = MakeChild("lower", frame, {20, 0, 70, 50});
    On(frame, WM_PAINT, Painter(*this, blue));
    On(upper, WM_PAINT, Painter(*this, red));
    On(lower, WM_PAINT, Painter(*this, green));
    display.Run();
    const HDC dc = GetDC(lower);
    // Fills all of `lower` through a context from GetDC, outside WM_PAINT. The pixel at 130 is in
    // the overlap and must stay red, because the sibling above is clipped out; 160 belongs to
    // `lower` alone.
    Fill(lower, dc, {0, 0, 50, 50}, green);
    ReleaseDC(lower, dc);
    EXPECT_EQ(At(display, 130, 110), red);
    EXPECT_EQ(At(display, 160, 110), green);

    // Hiding and moving a window repaint what it has uncovered, and nothing else.
    TakeLog();
    // Hiding `upper` uncovers 0 to 20 of the frame and 20 to 50 of `lower`, which is 0 to 30 in
    // its own coordinates.
    ShowWindow(upper, SW_HIDE);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("frame 0,0 20,50", "lower 0,0 30,50"));
    // `lower` moves from 20 to 30 and takes its pixels along, so it gets no paint message. The
    // frame has to fill the strip from 20 to 30 that it left.
    MoveWindow(lower, 30, 0, 50, 50, TRUE);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("frame 20,0 30,50"));
    EXPECT_EQ(At(display, 125, 110), blue);
    EXPECT_EQ(At(display, 175, 110), green);
}

TEST_F(PaintingTest, ShrunkWindowPaintsOnlyInsideItsNewSize) {
    const HWND frame = Make("frame", {.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN});
    const HWND child = MakeChild("child", frame, {0, 0, 150, 50});
    On(frame, WM_PAINT, Painter(*this, red));
    On(child, WM_PAINT, Painter(*this, green));
    display.Run();
    // The whole width of 150 is invalid when the child shrinks to 40. That old area must be cut
    // down to the new size, or the child would paint green over the part that now belongs to the
    // frame.
    InvalidateRect(child, nullptr, FALSE);
    SetWindowPos(child, nullptr, 0, 0, 40, 50, SWP_NOZORDER | SWP_NOMOVE);
    UpdateWindow(frame);
    display.Run();
    // The points 20 and 100 of the frame: the first is inside the new width of 40, the second was
    // covered by the child before.
    EXPECT_EQ(At(display, 120, 110), green);
    EXPECT_EQ(At(display, 200, 110), red);
}

TEST_F(PaintingTest, CompositedWindowsArePaintedAsOnePicture) {
    const HWND box = Make("box", {.exStyle = WS_EX_COMPOSITED});
    const HWND item = MakeChild("item", box, {0, 0, 50, 50});
    const HWND overlay = MakeChild("overlay", box, {0, 0, 50, 50}, 0, WS_EX_TRANSPARENT);
    // Raises the overlay above `item`, because its handler reads the pixels that `item` has
    // painted.
    SetWindowPos(overlay, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    On(box, WM_PAINT, Painter(*this, blue));
    On(item, WM_PAINT, Painter(*this, RGB(100, 0, 0)));
    On(overlay, WM_PAINT, [&](HWND window, UINT, WPARAM, LPARAM) {
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(window, &paint);
        const COLORREF under = GetPixel(dc, 5, 5);  // what `item`, the window below, has painted
        // Adds 50 to the red below it, so 100 becomes 150. If the overlay were painted on top of
        // its own earlier result, it would read 150 and write 200, which makes a second tint
        // visible.
        Fill(window, dc, {0, 0, 50, 50}, RGB(GetRValue(under) + 50, 0, 0));
        EndPaint(window, &paint);
        AddToLog("overlay");
        return LRESULT{0};
    });
    display.Run();
    EXPECT_EQ(At(display, 105, 105), RGB(150, 0, 0));
    // Whichever of the three is invalidated, all three are painted again, so that the overlay
    // starts from a fresh picture of what is below it.
    for (HWND window : {item, overlay, box}) {
        TakeLog();
        InvalidateRect(window, nullptr, FALSE);
        // UpdateWindow takes the direct way and the other two windows go through the message loop.
        // The cast makes both branches void, as the conditional operator needs here.
        window == item ? static_cast<void>(UpdateWindow(item)) : display.Run();
        EXPECT_EQ(TakeLog().size(), 3u);
        EXPECT_EQ(At(display, 105, 105), RGB(150, 0, 0)) << "tinted twice after " << NameOf(window);
    }
}

TEST_F(PaintingTest, ACompositedWindowCanBePaintedWithoutItsChildren) {
    const HWND box = Make("box", {.exStyle = WS_EX_COMPOSITED});
    const HWND panel = MakeChild("panel", box, {0, 0, 80, 80}, WS_CLIPCHILDREN);
    const HWND item = MakeChild("item", panel, {0, 0, 50, 50});
    COLORREF color = red;
    On(box, WM_PAINT, Painter(*this, blue));
    // `Painter` copies its color, so a new painter is made at each call to use the current value
    // of `color`.
    On(panel, WM_PAINT, [&](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        return Painter(*this, color)(window, message, wParam, lParam);
    });
    On(item, WM_PAINT, Painter(*this, green));
    display.Run();
    TakeLog();
    color = blue;
    // RDW_NOCHILDREN limits the request to the panel. The panel clips its children, so `item`
    // keeps its green pixels without being painted again.
    RedrawWindow(panel, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_NOCHILDREN);
    display.Run();
    for (const std::string& line : TakeLog()) EXPECT_FALSE(line.starts_with("item")) << line;
    EXPECT_EQ(At(display, 105, 105), green);
    // The point 70,70 is inside the panel of 80 but outside the item of 50, so it must show the
    // new color.
    EXPECT_EQ(At(display, 170, 170), blue);
}

TEST_F(PaintingTest, NothingIsPaintedWhileRedrawIsOff) {
    const HWND frame = Make("frame"), child = MakeChild("child", frame, {0, 0, 50, 50});
    On(child, WM_PAINT, Painter(*this, red));
    display.Run();
    TakeLog();
    SendMessageW(frame, WM_SETREDRAW, FALSE);
    // Switching redraw off twice is undone by a single TRUE below: it is a state and not a
    // counter.
    SendMessageW(frame, WM_SETREDRAW, FALSE);
    InvalidateRect(child, nullptr, FALSE);
    UpdateWindow(child);
    display.Run();
    // Redraw may be off without the window counting as hidden.
    EXPECT_TRUE(IsWindowVisible(child));
    // Switching redraw on again does not make up for the invalidation that was made while it was
    // off. The program has to ask for the painting itself, as the RedrawWindow call below does.
    SendMessageW(frame, WM_SETREDRAW, TRUE);
    display.Run();
    EXPECT_THAT(TakeLog(), IsEmpty());
    // RDW_UPDATENOW paints before the call returns, so the log is filled without running the loop.
    RedrawWindow(frame, nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW);
    EXPECT_THAT(TakeLog(), ElementsAre("child 0,0 50,50"));

    // After a layout with redraw off, programs invalidate only the contents. Borders that have changed
    // meanwhile must be painted all the same.
    const HWND bordered = MakeChild("bordered", frame, {0, 60, 50, 90}, WS_BORDER);
    display.Run();
    LogMessages({WM_NCPAINT});
    SendMessageW(frame, WM_SETREDRAW, FALSE);
    // The size stays at 50 by 30 and only the position changes, so the entry expected in the log
    // is due to the move made while redraw was off.
    MoveWindow(bordered, 60, 60, 50, 30, TRUE);
    SendMessageW(frame, WM_SETREDRAW, TRUE);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("bordered NCPAINT"));

    // A scroll bar that has changed while redraw was off must be painted, too.
    SCROLLINFO info{.fMask = SIF_ALL, .nMax = 100, .nPage = 10};
    SetScrollInfo(bordered, SB_VERT, &info, TRUE);
    display.Run();
    TakeLog();
    SendMessageW(bordered, WM_SETREDRAW, FALSE);
    // Range and page stay the same and only the thumb moves, which is enough to require a new
    // painting of the frame.
    info.nPos = 50;
    SetScrollInfo(bordered, SB_VERT, &info, TRUE);
    SendMessageW(bordered, WM_SETREDRAW, TRUE);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("bordered NCPAINT"));
}

TEST_F(PaintingTest, BeginPaintSendsPendingFrameAndEraseMessages) {
    const HWND window = Make("w", {.style = WS_POPUP | WS_BORDER | WS_VISIBLE});
    // BeginPaint sends the other two messages, so they are logged after WM_PAINT, from inside its
    // handling.
    LogMessages({WM_PAINT, WM_NCPAINT, WM_ERASEBKGND});
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w PAINT", "w NCPAINT", "w ERASE"));
    // FALSE asks for no erasing, and the border has not changed, so WM_PAINT is alone this time.
    InvalidateRect(window, nullptr, FALSE);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w PAINT"));
    InvalidateRect(window, nullptr, TRUE);
    // RDW_NOERASE takes back the erase request of the call before but leaves the area invalid, so
    // the window is still painted.
    RedrawWindow(window, nullptr, nullptr, RDW_NOERASE);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w PAINT"));
    // The strip one pixel left of the client area lies on the border. Only the frame is affected,
    // so no WM_PAINT follows.
    const RECT beside{-1, 0, 0, 10};
    RedrawWindow(window, &beside, nullptr, RDW_INVALIDATE | RDW_FRAME);
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w NCPAINT"));
}

TEST_F(PaintingTest, PixelsAreShownOnceAllWindowsHavePainted) {
    const HWND frame = Make("frame"), child = MakeChild("child", frame, {0, 0, 50, 50});
    On(frame, WM_PAINT, Painter(*this, red));
    On(child, WM_PAINT, Painter(*this, green));
    display.Run();
    On(frame, WM_PAINT, Painter(*this, blue));
    InvalidateRect(frame, nullptr, FALSE);
    MSG m;
    // Takes out and dispatches a single paint message by hand, to stop halfway between the
    // painting of the frame and that of its child.
    ASSERT_TRUE(PeekMessageW(&m, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE));
    ASSERT_EQ(m.hwnd, frame);
    DispatchMessageW(&m);
    EXPECT_EQ(At(display, 160, 160), red);  // still the old picture: the child has not painted yet
    display.Run();
    EXPECT_EQ(At(display, 160, 160), blue);
}

TEST_F(PaintingTest, ScrollingMovesPixelsAndInvalidatesTheUncoveredPart) {
    const HWND window = Make("w");
    On(window, WM_PAINT, Painter(*this, red));
    display.Run();
    // The new color tells the two cases apart: what is still red was moved by the scrolling, and
    // what is green was painted afterwards.
    On(window, WM_PAINT, Painter(*this, green));
    TakeLog();
    RECT uncovered;
    // Moving the contents up by 30 in a window 100 high uncovers the rows from 70 to 100.
    ScrollWindowEx(window, 0, -30, nullptr, nullptr, nullptr, &uncovered, SW_INVALIDATE);
    EXPECT_EQ(uncovered, (RECT{0, 70, 200, 100}));
    display.Run();
    EXPECT_THAT(TakeLog(), ElementsAre("w 0,70 200,100"));
    // Row 60 of the window shows pixels that came from row 90; row 80, checked next, is in the
    // uncovered part.
    EXPECT_EQ(At(display, 150, 160), red);
    EXPECT_EQ(At(display, 150, 180), green);
}

TEST_F(PaintingTest, TheScreenContextDrawsOverWindows) {
    const HWND window = Make("w");
    On(window, WM_PAINT, Painter(*this, RGB(10, 20, 30)));
    display.Run();
    // A context for no window covers the whole screen. Inverting turns 10,20,30 into 245,235,225,
    // and inverting again brings the old color back.
    const auto invert = [] {
        const HDC dc = GetDC(nullptr);
        const RECT r{110, 110, 120, 120};
        InvertRect(dc, &r);
        ReleaseDC(nullptr, dc);
    };
    invert();
    EXPECT_EQ(At(display, 115, 115), RGB(245, 235, 225));
    EXPECT_EQ(At(display, 125, 125), RGB(10, 20, 30));
    invert();
    EXPECT_EQ(At(display, 115, 115), RGB(10, 20, 30));

    // While the window is locked, ordinary screen contexts leave it alone, and only one requested
    // with DCX_LOCKWINDOWUPDATE can draw there. Programs use this to show drag outlines.
    LockWindowUpdate(window);
    invert();
    EXPECT_EQ(At(display, 115, 115), RGB(10, 20, 30));
    const HDC dc = GetDCEx(nullptr, nullptr, DCX_WINDOW | DCX_CACHE | DCX_LOCKWINDOWUPDATE);
    Fill(nullptr, dc, {110, 110, 120, 120}, red);
    ReleaseDC(nullptr, dc);
    EXPECT_EQ(At(display, 115, 115), red);
    // The lock is released by passing no window. Left in place, it would go on suppressing
    // drawing.
    LockWindowUpdate(nullptr);
}

TEST_F(PaintingTest, CaretBlinksAndStaysVisibleAfterPainting) {
    const HWND window = Make("w");
    On(window, WM_PAINT, Painter(*this, red));
    display.Run();
    CreateCaret(window, nullptr, 2, 10);
    SetCaretPos(5, 5);
    ShowCaret(window);
    // The caret covers 5,5 to 7,15 of the window, and the pixel is at 5,6. It inverts what is
    // below it, so red turns into cyan.
    EXPECT_EQ(At(display, 105, 106), RGB(0, 255, 255));
    InvalidateRect(window, nullptr, FALSE);
    display.Run();
    // Painting has covered the caret with red, so it must be drawn again afterwards. If it were
    // inverted at the wrong moment, the pixel would stay red.
    EXPECT_EQ(At(display, 105, 106), RGB(0, 255, 255));
    display.Run(GetCaretBlinkTime());
    EXPECT_EQ(At(display, 105, 106), red);
    // The caret is visible after every move, even if it was in its invisible phase before.
    for (const int x : {50, 60, 70}) {
        SetCaretPos(x, 5);
        EXPECT_EQ(At(display, 100 + x, 106), RGB(0, 255, 255)) << x;
        // For 60 and 70 this is the place the caret has just left, where the red must be restored.
        EXPECT_EQ(At(display, 100 + x - 10, 106), red) << x;
    }
    DestroyWindow(window);
    // The caret is destroyed together with the window that owns it, so there is none left to show.
    EXPECT_FALSE(ShowCaret(nullptr));
}

}  // namespace
