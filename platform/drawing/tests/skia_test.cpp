/*
 * Checks that Skia fills a rectangle on a raster surface and measures UTF-32 text.
 */
#include "include/core/SkCanvas.h"
#include "include/core/SkFont.h"
#include "include/core/SkSurface.h"
#include "include/core/SkTypeface.h"

TEST(Skia, DrawsShapesAndText) {
    const auto surface = SkSurface::MakeRasterN32Premul(100, 30);
    surface->getCanvas()->clear(SK_ColorWHITE);
    surface->getCanvas()->drawRect(SkRect::MakeXYWH(1, 1, 5, 5), SkPaint(SkColors::kRed));
    SkColor pixel = 0;
    const auto info = SkImageInfo::MakeN32Premul(1, 1);
    // The rectangle covers 1 to 6 on both axes, so (3, 3) lies inside it.
    surface->readPixels(info, &pixel, 4, 3, 3);
    EXPECT_EQ(pixel, 0xFFFF0000u);
    const SkFont font(SkTypeface::MakeFromName("DejaVu Sans", {}), 12);
    // The length counts bytes: four characters of four bytes.
    EXPECT_GT(font.measureText(L"Text", 16, SkTextEncoding::kUTF32), 10);
}
