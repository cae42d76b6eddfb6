#include <gtest/gtest.h>

#include <map>

#include "include/core/SkBitmap.h"
#include "platform/drawing.h"
#include "platform/drawing/dc.h"

namespace {

constexpr COLORREF kRed = 0x0000FF;
constexpr COLORREF kBlue = 0xFF0000;

// A memory context on white pixels.
class Drawing : public testing::Test {
protected:
    Drawing() {
        formerBitmap = SelectObject(dc, bitmap);
        Clear();
    }
    ~Drawing() override {
        SelectObject(dc, formerBitmap);
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
    void Clear() {
        const RECT all{0, 0, 100, 60};
        FillRect(dc, &all, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    }
    SkColor At(int x, int y) const { return TmsDrawing::GetBitmap(bitmap)->getColor(x, y); }
    int CountDark() const {
        int count = 0;
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 100; ++x) count += SkColorGetG(At(x, y)) < 0xFF;
        return count;
    }

    HDC dc = CreateCompatibleDC(nullptr);
    HBITMAP bitmap = CreateCompatibleBitmap(dc, 100, 60);
    HGDIOBJ formerBitmap;
};

TEST_F(Drawing, LinesLeaveTheirEndPointOut) {
    MoveToEx(dc, 10, 10, nullptr);
    LineTo(dc, 20, 10);
    EXPECT_EQ(At(10, 10), SK_ColorBLACK);
    EXPECT_EQ(At(19, 10), SK_ColorBLACK);
    EXPECT_EQ(At(20, 10), SK_ColorWHITE);
    EXPECT_EQ(CountDark(), 10);
}

TEST_F(Drawing, InvertedFocusFramesEraseThemselves) {
    const RECT frame{5, 5, 50, 40};
    DrawFocusRect(dc, &frame);
    EXPECT_GT(CountDark(), 0);
    DrawFocusRect(dc, &frame);
    EXPECT_EQ(CountDark(), 0);
}

TEST_F(Drawing, CopiesUseTheOriginsOfBothSides) {
    const HDC source = CreateCompatibleDC(dc);
    const HBITMAP part = CreateCompatibleBitmap(dc, 10, 10);
    const HGDIOBJ former = SelectObject(source, part);
    SetWindowOrgEx(source, 30, 20, nullptr);
    const RECT painted{30, 20, 40, 30};
    const HBRUSH red = CreateSolidBrush(kRed);
    FillRect(source, &painted, red);
    BitBlt(dc, 30, 20, 10, 10, source, 30, 20, SRCCOPY);
    EXPECT_EQ(At(30, 20), SK_ColorRED);
    EXPECT_EQ(At(39, 29), SK_ColorRED);
    EXPECT_EQ(At(40, 29), SK_ColorWHITE);
    SelectObject(source, former);
    DeleteDC(source);
    DeleteObject(part);
    DeleteObject(red);
}

TEST_F(Drawing, SavedStateBringsClipAndObjectsBack) {
    const HPEN pen = CreatePen(PS_SOLID, 1, kBlue);
    EXPECT_EQ(SaveDC(dc), 1);
    const HGDIOBJ black = SelectObject(dc, pen);
    IntersectClipRect(dc, 0, 0, 10, 10);
    EXPECT_TRUE(DeleteObject(pen));  // in use: goes later
    EXPECT_TRUE(RestoreDC(dc, -1));
    EXPECT_EQ(GetCurrentObject(dc, OBJ_PEN), black);
    EXPECT_EQ(GetObjectType(pen), 0u);
    RECT box;
    GetClipBox(dc, &box);
    EXPECT_EQ(box.right, 100);
}

TEST_F(Drawing, TextIsAsWideAsItsParts) {
    const auto measure = [&](const wchar_t* text) {
        SIZE size;
        GetTextExtentPoint32W(dc, text, static_cast<int>(std::wcslen(text)), &size);
        return size.cx;
    };
    ASSERT_GT(measure(L"A"), 0);
    EXPECT_EQ(measure(L"AVAToday"), measure(L"AVA") + measure(L"Today"));

    RECT measured{0, 0, 500, 0};
    DrawTextW(dc, L"&Open && close", -1, &measured, DT_CALCRECT | DT_SINGLELINE);
    EXPECT_EQ(measured.right, measure(L"Open & close"));
    EXPECT_EQ(CountDark(), 0);
    DrawTextW(dc, L"Open", -1, &measured, DT_SINGLELINE);
    EXPECT_GT(CountDark(), 20);
}

TEST_F(Drawing, WrappedTextKeepsItsWidth) {
    RECT rect{0, 0, 60, 0};
    const int height = DrawTextW(dc, L"several words to wrap", -1, &rect, DT_CALCRECT | DT_WORDBREAK);
    RECT line{0, 0, 60, 0};
    const int one = DrawTextW(dc, L"several", -1, &line, DT_CALCRECT);
    EXPECT_EQ(rect.right, 60);
    EXPECT_GT(height, one);
    EXPECT_EQ(height % one, 0);
}

TEST_F(Drawing, RegionsOfOneContextReplaceEachOther) {
    const auto context = DcxAttachHDC(dc);
    for (const int left : {0, 50}) {
        const Tms2D::Region region(CRect(left, 0, left + 10, 10));
        DcxSelectClipRgn(context, &region);
        context.getSkCanvas()->drawColor(SK_ColorBLACK);
    }
    DcxResetClipping(context);
    EXPECT_EQ(CountDark(), 200);
    SetPixel(dc, 99, 59, 0);
    EXPECT_EQ(CountDark(), 201);
}

TEST_F(Drawing, DeletedHandlesDoNothing) {
    const HDC gone = CreateCompatibleDC(nullptr);
    DeleteDC(gone);
    const RECT rect{0, 0, 10, 10};
    EXPECT_FALSE(FillRect(gone, &rect, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH))));
    EXPECT_FALSE(DeleteDC(gone));
}

}  // namespace
