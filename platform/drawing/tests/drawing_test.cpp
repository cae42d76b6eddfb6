#include "platform/drawing.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/wrapped-text.h"
#include "platform/kernel/text.h"

#include <gtest/gtest.h>

#include <thread>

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

TEST_F(Drawing, WrappedTextKnowsItsHeightAtAnyWidth) {
    const HFONT font = static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
    SelectObject(dc, font);
    for (const std::wstring_view text :
         {L"", L" ", L"word", L"some words  and gaps ", L"  led by blanks\r\nand\n\nmore lines\n", L"\r\n",
          L"averyveryveryverylongword behind which others stand & tab\tand so on"}) {
        const TmsDrawing::WrappedText wrapped(font, text);
        for (int width = 0; width < 400; width += 3) {
            RECT rect{0, 0, width, 0};
            DrawTextW(dc, text.data(), static_cast<int>(text.size()), &rect,
                      DT_WORDBREAK | DT_NOPREFIX | DT_CALCRECT);
            ASSERT_EQ(wrapped.GetHeight(width), rect.bottom) << std::wstring(text) << " at " << width;
        }
    }
}

TEST_F(Drawing, TextFormatsShowWhatTheyShould) {
    const auto rightEdge = [&](const wchar_t* text, UINT format) {
        Clear();
        RECT rect{0, 0, 60, 20};
        DrawTextW(dc, text, -1, &rect, format);
        int right = 0;
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 100; ++x)
                if (SkColorGetG(At(x, y)) < 0x80) right = std::max(right, x);
        return right;
    };
    const int one = rightEdge(L"H", DT_NOPREFIX);
    const struct {
        const wchar_t* text;
        UINT format;
        int least, most;
    } cases[] = {
        {L"&H", 0xAC4, 0, one + 2},  // bits 8 to 15 are a tab width here, no flags
        {L"&H", DT_NOPREFIX, one + 4, 59},
        {L"H\tH", DT_EXPANDTABS, one + 20, 59},
        {L"A much longer text", DT_END_ELLIPSIS, 40, 59},
        {L"A much longer text", DT_NOCLIP, 61, 99},
        {L"H\nH", 0, 0, one},
    };
    for (const auto& [text, format, least, most] : cases) {
        const int right = rightEdge(text, format);
        EXPECT_TRUE(least <= right && right <= most) << TmsKernel::ToUtf8(text) << " reaches " << right;
    }
}

TEST_F(Drawing, BorrowedContextsFollowTheirCanvas) {
    SkCanvas canvas(*TmsDrawing::GetBitmap(bitmap));
    canvas.translate(20, 10);
    canvas.clipRect(SkRect::MakeWH(30, 30));
    const Framework::DCXCDC context(&canvas);
    const int level = DcxSaveDC(context);
    const Tms2D::Region part(CRect(0, 0, 10, 30));
    DcxSelectClipRgn(context, &part);

    const HDC borrowed = DcxBorrowHDC(context);
    RECT box;
    GetClipBox(borrowed, &box);
    EXPECT_EQ(box, (RECT{0, 0, 10, 30}));
    const RECT all{-20, -10, 80, 50};
    FillRect(borrowed, &all, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
    EXPECT_EQ(GetPixel(borrowed, 0, 0), 0u);
    DcxReturnHDC(context, borrowed);
    EXPECT_EQ(CountDark(), 300);

    DcxRestoreDC(context, level);
    EXPECT_EQ(canvas.getSaveCount(), 1);
    GetClipBox(DcxBorrowHDC(context), &box);
    EXPECT_EQ(box.right, 30);
}

TEST_F(Drawing, SectionsShowTheirRowsFromTheBottom) {
    BITMAPINFO info;
    info.bmiHeader.biWidth = info.bmiHeader.biHeight = 4;
    void* bits = nullptr;
    const HBITMAP section = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
    const HDC source = CreateCompatibleDC(nullptr);
    const HGDIOBJ former = SelectObject(source, section);
    const RECT top{0, 0, 4, 1};
    FillRect(source, &top, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    EXPECT_EQ(static_cast<uint32_t*>(bits)[0], 0u);
    EXPECT_EQ(static_cast<uint32_t*>(bits)[12], 0xFFFFFFFFu);
    static_cast<uint32_t*>(bits)[0] = 0xFFFF0000;
    BitBlt(dc, 10, 10, 4, 4, source, 0, 0, SRCCOPY);
    EXPECT_EQ(At(10, 10), SK_ColorWHITE);
    EXPECT_EQ(At(10, 13), SK_ColorRED);
    SelectObject(source, former);
    DeleteDC(source);
    DeleteObject(section);
}

TEST_F(Drawing, SmoothBitmapsKeepTheirAlpha) {
    Gdiplus::Bitmap small(2, 2), large(20, 20);
    small.SetPixel(0, 0, 0x80FF0000);
    Gdiplus::Graphics graphics(&large);
    EXPECT_EQ(graphics.DrawImage(small, 0, 0, 20, 20), Gdiplus::Ok);
    EXPECT_NEAR(large.GetPixel(3, 3) >> 24, 0x80, 24);
    EXPECT_LE(large.GetPixel(19, 19) >> 24, 1u);
    HBITMAP handle = nullptr;
    ASSERT_EQ(large.GetHBITMAP(0xFF000000, &handle), Gdiplus::Ok);
    EXPECT_EQ(Gdiplus::Bitmap(handle, nullptr).GetPixel(3, 3), large.GetPixel(3, 3));
    DeleteObject(handle);

    EXPECT_EQ(graphics.DrawImage(Gdiplus::Bitmap(0, 5), 0, 0, 5, 5), Gdiplus::InvalidParameter);
    GpGraphics* none = nullptr;
    EXPECT_EQ(GdipCreateFromHDC(nullptr, &none), Gdiplus::InvalidParameter);
    EXPECT_EQ(none, nullptr);
}

TEST(WindowContexts, BelongToTheirThread) {
    const auto surface = SkSurface::MakeRasterN32Premul(10, 10);
    SkIRect touched = SkIRect::MakeEmpty();
    const HDC dc =
        TmsDrawing::MakeDC({.surface = surface,
                            .origin = {2, 2},
                            .clip = SkRegion(SkIRect::MakeLTRB(2, 2, 8, 8)),
                            .onRelease = [&](const SkRegion& region) { touched = region.getBounds(); }});
    const RECT rect{-5, 0, 3, 3};
    std::thread([&] {
        EXPECT_FALSE(FillRect(dc, &rect, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH))));
    }).join();
    EXPECT_TRUE(FillRect(dc, &rect, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH))));
    TmsDrawing::FreeDC(dc);
    EXPECT_EQ(touched, SkIRect::MakeLTRB(2, 2, 5, 5));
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
