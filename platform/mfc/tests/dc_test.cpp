/*
 * Tests drawing and the handling of graphics objects on a memory device context whose pixels can
 * be read back. The fixture selects a bitmap of 60 by 40 pixels, filled with one color, so that a
 * test can compare the whole picture before and after drawing.
 */
#include "platform/mfc/tests/support.h"

class Contexts : public DesktopTest {
protected:
    Contexts() {
        dc.CreateCompatibleDC(nullptr);
        CDC* const screen = nullptr;
        bitmap.CreateCompatibleBitmap(screen, 60, 40);
        former = dc.SelectObject(&bitmap);
        dc.FillSolidRect(0, 0, 60, 40, RGB(200, 100, 50));
    }
    // The bitmap is destroyed before `dc`, so it must no longer be selected by then.
    ~Contexts() override { dc.SelectObject(former); }

    std::vector<COLORREF> Pixels() {
        // Reads from the corner of the bitmap whatever origin a test has set, and restores that
        // origin afterwards.
        const CPoint origin = dc.SetWindowOrg(0, 0);
        std::vector<COLORREF> pixels;
        for (int y = 0; y < 40; ++y)
            for (int x = 0; x < 60; ++x) pixels.push_back(dc.GetPixel(x, y));
        dc.SetWindowOrg(origin);
        return pixels;
    }

    CDC dc;
    CBitmap bitmap;
    CBitmap* former = nullptr;
};

TEST_F(Contexts, DragRectangleRemovesTheFormerOne) {
    const std::vector<COLORREF> before = Pixels();
    const CRect first(5, 5, 40, 30), second(10, 5, 50, 35);
    // With this origin, the logical point (5, 5) lies at pixel (7, 6). Drawing and removing must
    // both respect it.
    dc.SetWindowOrg(-2, -1);
    dc.DrawDragRect(first, CSize(2, 2), nullptr, CSize());
    const std::vector<COLORREF> drawn = Pixels();
    EXPECT_NE(drawn, before);
    EXPECT_EQ(dc.GetPixel(20, 15), RGB(200, 100, 50)) << "the inside does not change";
    dc.DrawDragRect(second, CSize(2, 2), first, CSize(2, 2));
    // Moving to `second` and back must leave exactly the first frame. Drawing that frame once more
    // then removes it.
    dc.DrawDragRect(first, CSize(2, 2), second, CSize(2, 2));
    EXPECT_EQ(Pixels(), drawn);
    dc.DrawDragRect(first, CSize(2, 2), nullptr, CSize());
    EXPECT_EQ(Pixels(), before);
}

TEST_F(Contexts, ObjectsCanBeFilledAgainAfterDeletion) {
    CBrush brush(RGB(1, 2, 3));
    EXPECT_FALSE(brush.CreateSolidBrush(0)) << "it has a brush already";
    EXPECT_EQ(CBrush::FromHandle(brush), &brush);
    // The brush must be deselected again before it can be deleted.
    CBrush* const old = dc.SelectObject(&brush);
    EXPECT_EQ(dc.SelectObject(old), &brush);
    EXPECT_TRUE(brush.DeleteObject());
    EXPECT_FALSE(brush.DeleteObject());
    EXPECT_TRUE(brush.CreateSolidBrush(0));
    EXPECT_EQ(CBrush::FromHandle(nullptr), nullptr);
    EXPECT_EQ(CMenu::FromHandle(nullptr), nullptr);
}

TEST_F(Contexts, TheHalftoneBrushMixesTextAndBackgroundColor) {
    dc.SetTextColor(RGB(0, 0, 0));
    dc.SetBkColor(RGB(255, 255, 255));
    dc.FillRect(CRect(0, 0, 60, 40), CDC::GetHalftoneBrush());
    // The pattern is a checkerboard: neighbors in a row differ, and diagonal neighbors are equal.
    EXPECT_NE(dc.GetPixel(10, 10), dc.GetPixel(11, 10));
    EXPECT_EQ(dc.GetPixel(10, 10), dc.GetPixel(11, 11));
}
