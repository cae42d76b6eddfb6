/*
 * Tests the drawing library by painting and then reading pixels or measured sizes back. Most tests
 * use a fixture whose memory context draws on a white bitmap of 100 by 60 pixels, which they
 * inspect directly instead of through the context. They cover shapes and copies, saved states,
 * regions, text layout in both reading directions, contexts borrowed from a canvas, and the
 * lifetime of handles. Text tests compare measurements with each other rather than with fixed
 * widths, so they depend little on the font's size.
 */
#include "platform/drawing/color-profile.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/gdiplus.h"
#include "platform/drawing/shaped-text.h"
#include "platform/drawing/skia-version.h"
#include "platform/drawing/text-breaks.h"
#include "platform/drawing/tms2d.h"
#include "platform/drawing/wrapped-text.h"
#include "platform/kernel/text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>
#include <thread>

namespace {

// A COLORREF has red in its lowest byte, while SkColor has blue there. This value therefore reads
// back as SK_ColorRED.
constexpr COLORREF kRed = 0x0000FF;
constexpr COLORREF kBlue = 0xFF0000;

// Draws on a memory context with a white bitmap.
class Drawing : public testing::Test {
protected:
    // The context and the bitmap already exist here, because member initializers run before this
    // body. A new bitmap has to be painted white first, since the tests count whatever is not
    // white.
    Drawing() {
        formerBitmap = SelectObject(dc, bitmap);
        Clear();
    }
    ~Drawing() override {
        // The bitmap must leave the context before it is deleted, because deleting a selected
        // object only takes effect later.
        SelectObject(dc, formerBitmap);
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
    void Clear() {
        const RECT all{0, 0, 100, 60};
        FillRect(dc, &all, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    }
    // Reads the bitmap itself, so coordinates are its pixels, whatever origin or clip the context
    // has.
    SkColor At(int x, int y) const { return TmsDrawing::GetBitmap(bitmap)->getColor(x, y); }
    // Counts pixels whose green is below 255. This includes red, blue and the faint edges of
    // letters, not just black.
    int CountDark() const {
        int count = 0;
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 100; ++x) count += SkColorGetG(At(x, y)) < 0xFF;
        return count;
    }

    HDC dc = CreateCompatibleDC(nullptr);
    // Must stay declared after dc, which it is created from.
    HBITMAP bitmap = CreateCompatibleBitmap(dc, 100, 60);
    HGDIOBJ formerBitmap;
};

TEST_F(Drawing, LinesExcludeTheirEndPoint) {
    MoveToEx(dc, 10, 10, nullptr);
    LineTo(dc, 20, 10);
    EXPECT_EQ(At(10, 10), SK_ColorBLACK);
    EXPECT_EQ(At(19, 10), SK_ColorBLACK);
    EXPECT_EQ(At(20, 10), SK_ColorWHITE);
    // The columns 10 to 19 make 10 pixels, so nothing was drawn beside the line either.
    EXPECT_EQ(CountDark(), 10);
}

TEST_F(Drawing, SecondFocusRectErasesFirst) {
    const RECT frame{5, 5, 50, 40};
    DrawFocusRect(dc, &frame);
    EXPECT_GT(CountDark(), 0);
    DrawFocusRect(dc, &frame);
    EXPECT_EQ(CountDark(), 0);
}

TEST_F(Drawing, CopiesUseOriginsOfBothContexts) {
    const HDC source = CreateCompatibleDC(dc);
    const HBITMAP part = CreateCompatibleBitmap(dc, 10, 10);
    const HGDIOBJ former = SelectObject(source, part);
    // Logical (30, 20) is now pixel (0, 0) of the small bitmap. If the copy ignored this origin,
    // it would read outside the 10 by 10 pixels and get no red.
    SetWindowOrgEx(source, 30, 20, nullptr);
    const RECT painted{30, 20, 40, 30};
    const HBRUSH red = CreateSolidBrush(kRed);
    FillRect(source, &painted, red);
    BitBlt(dc, 30, 20, 10, 10, source, 30, 20, SRCCOPY);
    EXPECT_EQ(At(30, 20), SK_ColorRED);
    EXPECT_EQ(At(39, 29), SK_ColorRED);
    // Column 40 is the first one to the right of the copy and must stay white.
    EXPECT_EQ(At(40, 29), SK_ColorWHITE);
    SelectObject(source, former);
    DeleteDC(source);
    DeleteObject(part);
    DeleteObject(red);
}

TEST_F(Drawing, RestoresSavedClipAndObjects) {
    const HPEN pen = CreatePen(PS_SOLID, 1, kBlue);
    EXPECT_EQ(SaveDC(dc), 1);
    const HGDIOBJ black = SelectObject(dc, pen);
    IntersectClipRect(dc, 0, 0, 10, 10);
    EXPECT_TRUE(DeleteObject(pen));  // still selected, so it is deleted later
    EXPECT_TRUE(RestoreDC(dc, -1));
    // SelectObject returns the object that was selected before, so this shows that RestoreDC has
    // put the black pen back. The blue pen is then no longer in use, and its handle has no type
    // any more.
    EXPECT_EQ(SelectObject(dc, black), black);
    EXPECT_EQ(GetObjectType(pen), 0u);
    RECT box;
    GetClipBox(dc, &box);
    // The full width shows that the clip of 10 by 10 is gone as well.
    EXPECT_EQ(box.right, 100);
}

TEST(ColorProfiles, ReturnTheirName) {
    constexpr size_t header = 128;
    // These strings contain zero bytes, so their lengths are given explicitly; without them they
    // would end at the first zero. A changed literal needs a new length.
    const std::string tags("\0\0\0\1desc\0\0\0\x90\0\0\0\x40", 16);
    // The second name is split into several literals because an escape such as \x0C would
    // otherwise take in the following "e" as another hexadecimal digit.
    const std::string names[] = {std::string("desc\0\0\0\0\0\0\0\5sRGB\0rest", 21),
                                 std::string("mluc\0\0\0\0\0\0\0\1\0\0\0\x0C"
                                             "enUS\0\0\0\x08\0\0\0\x1C\0s\0R\0G\0B",
                                             36)};
    for (const std::string& name : names) {
        const std::string profile = std::string(header, ' ') + tags + name;
        EXPECT_EQ(TmsDrawing::ReadProfileName(profile), L"sRGB");
        for (size_t length = 0; length < profile.size(); ++length)  // damaged profiles must not crash
            TmsDrawing::ReadProfileName(std::string_view(profile).substr(0, length));
    }
}

TEST_F(Drawing, LineIsAsWideAsItsWords) {
    const auto measure = [&](const wchar_t* text) {
        SIZE size;
        GetTextExtentPoint32W(dc, text, static_cast<int>(std::wcslen(text)), &size);
        return size.cx;
    };
    ASSERT_GT(measure(L"A"), 0);
    EXPECT_LT(measure(L"AVA"), 2 * measure(L"A") + measure(L"V"));  // narrower by kerning
    // Words are measured separately and added up, so there is no kerning across a space. The next
    // line expects the same where the reading direction changes.
    EXPECT_EQ(measure(L"AVA Today"), measure(L"AVA") + measure(L" ") + measure(L"Today"));
    EXPECT_EQ(measure(L"AVA \u05D0\u05D1"), measure(L"AVA") + measure(L" ") + measure(L"\u05D0\u05D1"));

    RECT measured{0, 0, 500, 0};
    // DT_CALCRECT only writes the size into the rectangle, which the count of dark pixels confirms
    // below. A single "&" marks a letter and takes no room, and "&&" stands for one visible "&".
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
    // Wrapping keeps the given width and only lets the rectangle grow downwards, by whole lines.
    EXPECT_EQ(rect.right, 60);
    EXPECT_GT(height, one);
    EXPECT_EQ(height % one, 0);
}

TEST_F(Drawing, WrappedTextHasHeightOfDrawTextAtAnyWidth) {
    const HFONT font = static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
    // DrawTextW uses the font selected in the context, while WrappedText gets it as an argument.
    // Both must be the same for the heights to agree.
    SelectObject(dc, font);
    for (const std::wstring_view text :
         {L"", L" ", L"word", L"some words  and gaps ", L"  led by blanks\r\nand\n\nmore lines\n", L"\r\n",
          L"\u0E20\u0E32\u0E29\u0E32\u0E44\u0E17\u0E22\u0E44\u0E21\u0E48\u0E21\u0E35\u0E0A\u0E48\u0E2D\u0E07"
          L"\u0E27\u0E48\u0E32\u0E07 "
          L"\u4E2D\u6587\u3001\u65E5\u672C\u8A9E\u3002 \u0627\u0644\u0639\u0631\u0628\u064A\u0629 "
          L"\u05D0\u05D1",
          L"averyveryveryverylongword behind which others stand & tab\tand so on"}) {
        const TmsDrawing::WrappedText wrapped(font, text);
        // Small steps from 0 to 399 pass many widths at which a line break moves, including widths
        // too narrow for a single word.
        for (int width = 0; width < 400; width += 3) {
            RECT rect{0, 0, width, 0};
            // The length is passed because a string view need not end with a zero. DT_NOPREFIX
            // makes "&" an ordinary character, as the comparison with WrappedText needs.
            DrawTextW(dc, text.data(), static_cast<int>(text.size()), &rect,
                      DT_WORDBREAK | DT_NOPREFIX | DT_CALCRECT);
            ASSERT_EQ(wrapped.GetHeight(width), rect.bottom) << std::wstring(text) << " at " << width;
        }
    }
}

// The default font contains Hebrew and Arabic letters, and combining marks.
TEST_F(Drawing, PlacesLettersInReadingDirection) {
    const HFONT font = static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
    // Gives the left edge of one letter. GetSpans returns a list, because a range of mixed
    // directions can be split on the line; one letter needs only the first entry.
    const auto leftOf = [&](std::wstring_view text, size_t letter) {
        return TmsDrawing::ShapedText(font, text).GetSpans(letter, letter + 1).at(0).left;
    };
    const std::wstring_view hebrew = L"a \u05D0\u05D1 12 (\u05D2) b", arabic = L"\u0628\u0628\u0628",
                            marks = L"xe\u0301x";
    // Position 2 is the first Hebrew letter and lies to the right of the second one. The digits at
    // 5 and 6 still run left to right, the Hebrew letter at 9 lies further left than those before
    // the number, and "b" at 12 follows on the right.
    EXPECT_GT(leftOf(hebrew, 2), leftOf(hebrew, 3));
    EXPECT_LT(leftOf(hebrew, 5), leftOf(hebrew, 6));
    EXPECT_GT(leftOf(hebrew, 3), leftOf(hebrew, 9));
    EXPECT_LT(leftOf(hebrew, 9), leftOf(hebrew, 12));
    EXPECT_EQ(leftOf(L"\u05D0\u05D1!", 2), 0);  // the text starts at the right, so "!" is at the left
    // Joined letters are narrower than single ones.
    EXPECT_LT(TmsDrawing::MeasureText(font, arabic), 3 * TmsDrawing::MeasureText(font, arabic.substr(0, 1)));

    // GetCharacter must find each character at its own position, and a mark with its letter.
    for (const std::wstring_view text : {hebrew, arabic, marks}) {
        const TmsDrawing::ShapedText shaped(font, text);
        for (size_t begin = 0, end = 0; begin < text.size(); begin = end) {
            end = TmsDrawing::NextCharacter(text, begin);
            const auto [left, right] = shaped.GetSpans(begin, end).at(0);
            // The right edge is exclusive, so right - 1 is the last pixel of the character. Both
            // edge pixels must lead back to its beginning.
            for (const int x : {left, right - 1}) EXPECT_EQ(shaped.GetCharacter(x), begin) << x;
            EXPECT_EQ(TmsDrawing::PreviousCharacter(text, end), begin);
        }
    }
    const int room = TmsDrawing::MeasureText(font, L"xe");
    // The room for "xe" also holds the mark, which adds no width, so 3 characters fit. One pixel
    // less drops the letter together with its mark, which leaves 1 and not 2.
    EXPECT_EQ(TmsDrawing::FitText(font, marks, room), 3u);
    EXPECT_EQ(TmsDrawing::FitText(font, marks, room - 1), 1u);
}

TEST_F(Drawing, ParagraphsBeginOnTheirReadingSide) {
    // Looks for paint in the 20 columns at one edge of the bitmap. The short texts reach only the
    // edge where they begin, and centered text reaches neither.
    const auto paintsAt = [&](const wchar_t* text, UINT format, bool atRight) {
        Clear();
        RECT rect{0, 0, 100, 60};
        DrawTextW(dc, text, -1, &rect, format);
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 20; ++x)
                if (At(atRight ? 99 - x : x, y) != SK_ColorWHITE) return true;
        return false;
    };
    // Digits alone have no direction and begin at the left. In the last case each of the two
    // paragraphs follows its own direction, so both edges are painted.
    const struct {
        const wchar_t* text;
        UINT format;
        bool atLeft, atRight;
    } cases[] = {{L"\u05D0\u05D1", DT_READINGSIDE, false, true},
                 {L"\u05D0\u05D1", DT_LEFT, true, false},
                 {L"\u05D0\u05D1", DT_READINGSIDE | DT_CENTER, false, false},
                 {L"ab", DT_READINGSIDE, true, false},
                 {L"12", DT_READINGSIDE, true, false},
                 {L"ab\n\u05D0\u05D1", DT_READINGSIDE, true, true}};
    for (const auto& [text, format, atLeft, atRight] : cases) {
        EXPECT_EQ(paintsAt(text, format, false), atLeft) << TmsKernel::ToUtf8(text) << format;
        EXPECT_EQ(paintsAt(text, format, true), atRight) << TmsKernel::ToUtf8(text) << format;
    }
}

TEST_F(Drawing, NeverSplitsSyllables) {
    const HFONT font = static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
    for (const std::wstring_view text :
         {L"\u0939\u093F\u0928\u094D\u0926\u0940", L"\u0928\u092E\u0938\u094D\u0924\u0947", L"cafe\u0301"}) {
        // The positions must be in ascending order for the binary search. In the last text,
        // position 4 lies between "e" and its mark, so neither function may return it.
        const std::vector<size_t> characters = TmsDrawing::FindCharacters(text);
        const TmsDrawing::ShapedText shaped(font, text);
        // Trying each pixel, including the full width, also covers places in the middle of a
        // joined syllable.
        for (int x = 0; x <= shaped.GetWidth(); ++x)
            for (const size_t position : {shaped.GetPosition(x), TmsDrawing::FitText(font, text, x)})
                EXPECT_TRUE(std::ranges::binary_search(characters, position)) << position << " at " << x;
    }
}

TEST_F(Drawing, MeasuresVeryLongWordsFast) {
    const HFONT font = static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
    const std::clock_t start = std::clock();
    // Two extreme cases: one letter that carries 100,000 marks, and 100,000 letters without any
    // space, which have to be broken inside the word.
    const std::wstring marks = L"e" + std::wstring(100'000, L'\u0301'), letters(100'000, L'\u0431');
    TmsDrawing::MeasureText(font, marks);
    // The callback gets a part of the text and the x at which it begins, and returns the x at
    // which it ends.
    const auto lines = TmsDrawing::BreakLines(font, letters, 200, true, [&](std::wstring_view part, int x) {
        return x + TmsDrawing::MeasureText(font, part);
    });
    for (const auto& [begin, end] : lines)
        EXPECT_LE(TmsDrawing::MeasureText(font, letters.substr(begin, end - begin)), 200);
    // std::clock counts processor time, so waiting for other programs does not add to it. The
    // limit also includes measuring the lines again above.
    EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
}

TEST_F(Drawing, DrawTextAppliesItsFormat) {
    // Finds the rightmost dark column. The search covers the whole bitmap and not just the 60 by
    // 20 rectangle, so text beyond the rectangle is noticed. The threshold of 0x80 skips the pale
    // edges of letters.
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
    // The right edge of a single "H" is the measure for the cases below: a visible "&" has to add
    // at least 4 pixels to it, and a tab at least 20.
    const int one = rightEdge(L"H", DT_NOPREFIX);
    // Both limits are inclusive. Column 59 is the last one within the rectangle, where clipped
    // text must end, while DT_NOCLIP has to let the long text get to 61 or further.
    const struct {
        const wchar_t* text;
        UINT format;
        int least, most;
    } cases[] = {
        // 0xAC4 contains DT_TABSTOP (0x80). The bit 0x800 then belongs to the tab width and does not mean
        // DT_NOPREFIX.
        {L"&H", 0xAC4, 0, one + 2},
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
    // The canvas draws into the fixture's own pixels, so CountDark sees its results.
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
    // The region narrows the canvas clip of 30 by 30 to 10 by 30, in the coordinates of the
    // translated canvas.
    EXPECT_EQ(box, (RECT{0, 0, 10, 30}));
    // With the translation by (20, 10) this is the entire bitmap, so only the clip limits the
    // fill.
    const RECT all{-20, -10, 80, 50};
    FillRect(borrowed, &all, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
    EXPECT_EQ(GetPixel(borrowed, 0, 0), 0u);
    DcxReturnHDC(context, borrowed);
    // 10 by 30 pixels are 300; a larger number would mean that the fill ignored a clip.
    EXPECT_EQ(CountDark(), 300);

    DcxRestoreDC(context, level);
    // A canvas starts with a save count of 1, so each save made since then has been taken back.
    EXPECT_EQ(canvas.getSaveCount(), 1);
    GetClipBox(DcxBorrowHDC(context), &box);
    EXPECT_EQ(box.right, 30);
}

TEST_F(Drawing, DibSectionsStoreTheirRowsBottomUp) {
    BITMAPINFO info;
    info.bmiHeader.biWidth = info.bmiHeader.biHeight = 4;
    void* bits = nullptr;
    const HBITMAP section = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
    const HDC source = CreateCompatibleDC(nullptr);
    const HGDIOBJ former = SelectObject(source, section);
    const RECT top{0, 0, 4, 1};
    FillRect(source, &top, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    EXPECT_EQ(static_cast<uint32_t*>(bits)[0], 0u);
    // The section has 4 by 4 pixels, so the top row begins at index 3 * 4 = 12 in memory, and
    // index 0 belongs to the bottom row.
    EXPECT_EQ(static_cast<uint32_t*>(bits)[12], 0xFFFFFFFFu);
    static_cast<uint32_t*>(bits)[0] = 0xFFFF0000;
    BitBlt(dc, 10, 10, 4, 4, source, 0, 0, SRCCOPY);
    EXPECT_EQ(At(10, 10), SK_ColorWHITE);
    // The pixel written at index 0 arrives in the lowest of the four copied rows, 10 + 3 = 13. The
    // copy therefore has to turn the rows over.
    EXPECT_EQ(At(10, 13), SK_ColorRED);
    SelectObject(source, former);
    DeleteDC(source);
    DeleteObject(section);
}

TEST_F(Drawing, SmoothBitmapsKeepTheirAlpha) {
    Gdiplus::Bitmap small(2, 2), large(20, 20);
    // Half transparent red. Enlarged tenfold, this pixel takes up about the upper left 10 by 10
    // pixels, while the other three stay transparent.
    small.SetPixel(0, 0, 0x80FF0000);
    Gdiplus::Graphics graphics(&large);
    EXPECT_EQ(graphics.DrawImage(small, 0, 0, 20, 20), Gdiplus::Ok);
    // Shifting by 24 leaves the alpha. The tolerance allows for smoothing between neighboring
    // pixels.
    EXPECT_NEAR(large.GetPixel(3, 3) >> 24, 0x80, 24);
    EXPECT_LE(large.GetPixel(19, 19) >> 24, 1u);
    HBITMAP handle = nullptr;
    ASSERT_EQ(large.GetHBITMAP(0xFF000000, &handle), Gdiplus::Ok);
    // The alpha must survive the way into a bitmap handle and back, although a background color is
    // given.
    EXPECT_EQ(Gdiplus::Bitmap(handle, nullptr).GetPixel(3, 3), large.GetPixel(3, 3));
    DeleteObject(handle);

    EXPECT_EQ(graphics.DrawImage(Gdiplus::Bitmap(0, 5), 0, 0, 5, 5), Gdiplus::InvalidParameter);
}

TEST(WindowContexts, BelongToTheirThread) {
    const auto surface = SkSurfaces::Raster(SkImageInfo::MakeN32Premul(10, 10));
    // Must outlive the context, whose release callback writes to it.
    SkIRect touched = SkIRect::MakeEmpty();
    const HDC dc =
        TmsDrawing::MakeDC({.surface = surface,
                            .origin = {2, 2},
                            .clip = SkRegion(SkIRect::MakeLTRB(2, 2, 8, 8)),
                            .onRelease = [&](const SkRegion& region) { touched = region.getBounds(); }});
    const RECT rect{-5, 0, 3, 3};
    std::thread([&] {
        // The handle is valid, but another thread may not draw with it. Joining at once keeps the
        // two fills from running at the same time.
        EXPECT_FALSE(FillRect(dc, &rect, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH))));
    }).join();
    EXPECT_TRUE(FillRect(dc, &rect, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH))));
    TmsDrawing::FreeDC(dc);
    // The origin moves the rectangle to (-3, 2, 5, 5), and the clip cuts it off at x = 2. The
    // callback gets this area when the context is freed, so the check has to come after FreeDC.
    EXPECT_EQ(touched, SkIRect::MakeLTRB(2, 2, 5, 5));
}

TEST_F(Drawing, RegionsOfOneContextReplaceEachOther) {
    const auto context = DcxAttachHDC(dc);
    // The two regions do not overlap. If the second were intersected with the first, nothing would
    // be left of it, and the count would be 100 instead of 200.
    for (const int left : {0, 50}) {
        const Tms2D::Region region(CRect(left, 0, left + 10, 10));
        DcxSelectClipRgn(context, &region);
        context.getSkCanvas()->drawColor(SK_ColorBLACK);
    }
    DcxResetClipping(context);
    EXPECT_EQ(CountDark(), 200);
    // The corner lies outside both regions, so it only changes if the clip has really been reset.
    SetPixel(dc, 99, 59, 0);
    EXPECT_EQ(CountDark(), 201);
}

TEST_F(Drawing, DeletedHandlesDoNothing) {
    const HDC deleted = CreateCompatibleDC(nullptr);
    DeleteDC(deleted);
    const RECT rect{0, 0, 10, 10};
    // The lookup of a deleted handle has to fail, so the call returns without drawing; deleting it
    // a second time fails in the same way.
    EXPECT_FALSE(FillRect(deleted, &rect, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH))));
    EXPECT_FALSE(DeleteDC(deleted));
}

}  // namespace
