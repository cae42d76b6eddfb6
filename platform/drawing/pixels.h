#pragma once
// Direct access to pixels: allocates the pixels of whole windows, and writes pixels without Skia's drawing
// functions.

#include <optional>

#include "include/core/SkBitmap.h"
#include "include/core/SkColorPriv.h"
#include "include/core/SkStream.h"
#include "include/core/SkSurface.h"

namespace TmsDrawing {

SkBitmap MakePixels(int width, int height);  // transparent
// A transparent surface for a whole window.
sk_sp<SkSurface> MakeSurface(int width, int height);

// Returns a part of the canvas as pixels that can be read and written directly. nullopt: not possible, for
// instance because the canvas is scaled or its clip does not contain the whole part.
std::optional<SkPixmap> FindPixels(SkCanvas& canvas, const SkIRect& part);
// Like FindPixels, but returns only what is inside the clip of the canvas. That may be empty.
std::optional<SkPixmap> FindVisiblePixels(SkCanvas& canvas, SkIRect part);

// Compresses a little less than possible, but much faster.
bool WritePng(SkWStream& file, const SkBitmap& picture);

// Blends an opaque color over a pixel. `coverage`: 0 to 255.
inline void Cover(SkPMColor& pixel, SkPMColor color, unsigned coverage) {
    const unsigned share = coverage + (coverage >> 7), rest = 256 - share;
    constexpr SkPMColor even = 0x00FF00FF;
    const SkPMColor low = ((color & even) * share + (pixel & even) * rest) >> 8 & even;
    const SkPMColor high = ((color >> 8 & even) * share + (pixel >> 8 & even) * rest) & ~even;
    pixel = low | high;
}

}  // namespace TmsDrawing
