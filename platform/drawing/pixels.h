#pragma once
// Pixels themselves: memory for those of whole windows, and writing them without the detour through shapes.

#include <optional>

#include "include/core/SkBitmap.h"
#include "include/core/SkColorPriv.h"
#include "include/core/SkStream.h"
#include "include/core/SkSurface.h"

namespace TmsDrawing {

SkBitmap MakePixels(int width, int height);  // transparent
// The same to draw on, for a whole window.
sk_sp<SkSurface> MakeSurface(int width, int height);

// A part of the canvas, for what is simple enough to be written at once. None where the canvas is scaled or
// turned, or clips the part.
std::optional<SkPixmap> FindPixels(SkCanvas& canvas, const SkIRect& part);
// The same for what may be cut off: as much of the part as the clip lets through, maybe nothing.
std::optional<SkPixmap> FindShownPixels(SkCanvas& canvas, SkIRect part);

// Nearly as small as it could be, and much quicker.
bool WritePng(SkWStream& file, const SkBitmap& picture);

// Lays an opaque colour over a pixel that it covers by so many 255ths.
inline void Cover(SkPMColor& pixel, SkPMColor color, unsigned coverage) {
    const unsigned share = coverage + (coverage >> 7), rest = 256 - share;
    constexpr SkPMColor even = 0x00FF00FF;
    const SkPMColor low = ((color & even) * share + (pixel & even) * rest) >> 8 & even;
    const SkPMColor high = ((color >> 8 & even) * share + (pixel >> 8 & even) * rest) & ~even;
    pixel = low | high;
}

}  // namespace TmsDrawing
