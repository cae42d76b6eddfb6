#pragma once
// Icons that are SVG drawings. Drawings of plain shapes are fitted to the pixels. librsvg draws all others.

#include "include/core/SkBitmap.h"
#include "platform/utils/string.h"

#include <optional>
#include <string>

namespace TmsResources {

// Whether a picture may have this size. Without a limit, a small file could use up all memory.
constexpr bool IsPictureSize(double width, double height) {
    constexpr double maxPixels = 32 * 1024 * 1024;
    return width > 0 && height > 0 && width * height <= maxPixels;
}

// Draws an SVG file `height` pixels high; 0: one pixel for each unit of the drawing. `name` is for the log.
// nullopt: the file is invalid, or the file or the picture is too large.
std::optional<SkBitmap> RenderDrawing(const std::string& source, int height, SkIPoint* hotSpot = nullptr,
                                      const TmsStringT<wchar_t>& name = {});

}  // namespace TmsResources
