/*
 * Tests the display that works without a screen: it combines windows into one picture, saves them
 * as PNG and simulates input. Show creates a painted, visible window and SetSurfaceOrder stacks
 * the windows; the results are read back with GetPixel, from the saved file or from the event
 * queue. The fixture builds a new display for each test, so the tests share no windows, pointer
 * position or events.
 */
#include "include/codec/SkCodec.h"
#include "include/core/SkData.h"
#include "platform/display.h"
#include "platform/windows/keys.h"
#include "tests/support/folder.h"

#include <gmock/gmock.h>

namespace {

constexpr SkColor red = SK_ColorRED, blue = SK_ColorBLUE, key = SK_ColorMAGENTA;

// Two monitors. The second one is to the left of the first one and has twice its dpi.
class HeadlessDisplayTest : public testing::Test {
protected:
    uint64_t Show(const CRect& rect, SkColor color) {
        const uint64_t surface = display.CreateSurface({.rect = rect});
        Paint(surface, rect.Size(), color, SkRegion(SkIRect::MakeWH(rect.Width(), rect.Height())));
        display.ShowSurface(surface, true);
        return surface;
    }
    // The bitmap has the size of the whole surface, but only the pixels inside `dirty` are taken
    // over from it.
    void Paint(uint64_t surface, CSize size, SkColor color, const SkRegion& dirty) {
        SkBitmap pixels;
        pixels.allocN32Pixels(size.cx, size.cy);
        pixels.eraseColor(color);
        display.PresentSurface(surface, pixels, dirty);
    }
    // Empties the event queue as well, so the next check sees only events that are caused after
    // this call.
    std::vector<int> TakeTypes() {
        std::vector<int> types;
        for (DisplayEvent event; display.NextEvent(event);) types.push_back(event.type);
        return types;
    }

    // The desktop spans x from -200 to 200, so points on the second monitor have a negative x.
    HeadlessDisplay display{{{.bounds = {0, 0, 200, 100}, .workArea = {0, 0, 200, 90}, .primary = true},
                             {.bounds = {-200, 0, 0, 100}, .workArea = {-200, 0, 0, 100}, .dpi = 192}}};
};

// Programs may use the display before they create their DataboundApp, for example to look for a running
// instance.
TEST(DisplayTest, AScriptNeedsNoDesktop) {
    // Runs in the child process of EXPECT_EXIT, so neither the changed environment nor the exit
    // reaches the other tests.
    const auto open = [] {
        for (const char* variable : {"TMS_HEADLESS", "DISPLAY", "WAYLAND_DISPLAY"}) unsetenv(variable);
        setenv("TMS_SCRIPT", "-", 1);
        IDisplay::Set(nullptr);
        std::exit(IDisplay::Get().IsHeadless() ? 0 : 2);
    };
    EXPECT_EXIT(open(), testing::ExitedWithCode(0), "");
}

TEST_F(HeadlessDisplayTest, CombinesWindowsByOrderShapeAndOpacity) {
    // The windows overlap where x is 0 to 49. Left of that only `below` is visible.
    const uint64_t below = Show({-50, 10, 50, 60}, red), above = Show({0, 10, 80, 60}, blue);
    // This point is outside both windows. The background has the same color everywhere, so it can
    // be compared with other points.
    const SkColor ground = display.GetPixel({150, 50});
    // The first surface in the list is the front one: with `above` first, the overlap is blue.
    display.SetSurfaceOrder({above, below});
    EXPECT_EQ(display.GetPixel({-10, 20}), red);
    EXPECT_EQ(display.GetPixel({10, 20}), blue);
    display.SetSurfaceOrder({below, above});
    EXPECT_EQ(display.GetPixel({10, 20}), red);

    // The shape is relative to the surface. The gap at x 60 to 69 of a window that starts at -50
    // is at 10 to 19 on the desktop, so 15 shows the window behind and 25 does not.
    SkRegion hole(SkIRect::MakeWH(100, 50));
    hole.op(SkIRect::MakeXYWH(60, 0, 10, 50), SkRegion::kDifference_Op);
    display.SetSurfaceShape(below, &hole);
    EXPECT_EQ(display.GetPixel({15, 20}), blue);
    EXPECT_EQ(display.GetPixel({25, 20}), red);
    display.SetSurfaceShape(below, nullptr);

    // The repainted part ends at desktop x 10. So -10 and 5 get the key color and become
    // transparent, while 15 keeps its red although the new bitmap has the key color there too.
    Paint(below, {100, 50}, key, SkRegion(SkIRect::MakeWH(60, 50)));  // the other pixels stay red
    display.SetSurfaceOpacity(below, 255, 0xFF00FF);
    EXPECT_EQ(display.GetPixel({-10, 20}), ground);
    EXPECT_EQ(display.GetPixel({5, 20}), blue);
    EXPECT_EQ(display.GetPixel({15, 20}), red);
    // Opacity 128 of 255 leaves 128 of the red and lets 127 of the blue behind it through. The
    // tolerance of 1 allows for rounding.
    display.SetSurfaceOpacity(below, 128, std::nullopt);
    EXPECT_NEAR(SkColorGetR(display.GetPixel({15, 20})), 128, 1);
    EXPECT_NEAR(SkColorGetB(display.GetPixel({15, 20})), 127, 1);

    display.DestroySurface(above);
    display.ShowSurface(below, false);
    EXPECT_EQ(display.GetPixel({15, 20}), ground);
}

TEST_F(HeadlessDisplayTest, SavesDesktopAndWindowsAsPng) {
    const uint64_t window = Show({-50, 10, 50, 60}, red);
    display.SetSurfaceOrder({window});
    const TestFolder folder;
    // Surface 0 stands for the whole desktop. Its picture starts at x -200, so the window's left
    // edge at -50 is column 150, and {151, 11} is one pixel inside the window.
    const struct {
        uint64_t surface;
        SkISize size;
        SkIPoint inside;
    } cases[] = {{0, {400, 100}, {151, 11}}, {window, {100, 50}, {0, 0}}};
    for (const auto& [surface, size, inside] : cases) {
        ASSERT_TRUE(display.SavePng(folder.Path("picture.png"), surface));
        const auto codec =
            SkCodec::MakeFromData(SkData::MakeFromFileName(folder.Path("picture.png").c_str()));
        ASSERT_TRUE(codec);
        ASSERT_EQ(codec->dimensions(), size);
        SkBitmap picture;
        picture.allocN32Pixels(size.width(), size.height());
        ASSERT_EQ(codec->getPixels(picture.pixmap()), SkCodec::kSuccess);
        EXPECT_EQ(picture.getColor(inside.x(), inside.y()), red);
    }
    // No surface has this number, and in the next line the folder does not exist. Both must be
    // reported as failures.
    EXPECT_FALSE(display.SavePng(folder.Path("picture.png"), window + 1));
    EXPECT_FALSE(display.SavePng(folder.Path("missing/picture.png")));
}

TEST_F(HeadlessDisplayTest, ReportsSimulatedInput) {
    // The pointer is outside the first monitor until it is moved for the first time.
    EXPECT_EQ(display.GetPointerPosition(), CPoint(-1, -1));
    const uint64_t window = Show({10, 10, 50, 60}, red);
    display.SetSurfaceOrder({window});
    display.Click({20, 20}, 2);
    EXPECT_THAT(TakeTypes(), testing::ElementsAre(DisplayEvent::PointerMove, DisplayEvent::ButtonDown,
                                                  DisplayEvent::ButtonUp));

    // The right and bottom edges are exclusive. Clipping moves the pointer from 20 to 30 at once,
    // and a move to 100 ends at 39.
    const CRect clip(30, 30, 40, 40);
    display.ClipPointer(&clip);
    EXPECT_EQ(display.GetPointerPosition(), CPoint(30, 30));
    display.MovePointer({100, 35});
    EXPECT_EQ(display.GetPointerPosition(), CPoint(39, 35));
    // An empty rectangle has no last pixel inside, so the pointer is held at its top left corner.
    const CRect nothing(20, 20, 20, 20);
    display.ClipPointer(&nothing);
    display.MovePointer({100, 35});
    EXPECT_EQ(display.GetPointerPosition(), CPoint(20, 20));
    // Drops the pointer events, because the loop below counts events from an empty queue.
    TakeTypes();

    const struct {
        int key, modifier;
        const wchar_t* text;
    } cases[] = {
        {'A', VK_SHIFT, L"A"}, {'1', VK_SHIFT, L"!"}, {'A', VK_CONTROL, L""}, {VK_F1, VK_SHIFT, L""}};
    for (const auto& [key, modifier, text] : cases) {
        display.Key(key, {modifier});
        DisplayEvent event;
        // The first event is the press of the modifier; the second one is the key itself, with its
        // text.
        display.NextEvent(event);
        ASSERT_TRUE(display.NextEvent(event));
        EXPECT_EQ(event.key, key);
        EXPECT_EQ(event.text, text);
        TakeTypes();
    }
}

// A wake is remembered until the next wait and used up by it, so the second wait returns false. A
// queued step runs inside the wait, which then returns true.
TEST_F(HeadlessDisplayTest, WakeEndsTheNextWait) {
    display.Wake();
    EXPECT_TRUE(display.WaitForEvent(std::nullopt));
    EXPECT_FALSE(display.WaitForEvent(0));
    bool stepped = false;
    display.QueueStep([&] { stepped = true; });
    EXPECT_TRUE(display.WaitForEvent(std::nullopt));
    EXPECT_TRUE(stepped);
}

}  // namespace
