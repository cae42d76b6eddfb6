#pragma once
// Icons that are drawings: SVG files of paths with a plain fill and a plain stroke.

#include "include/core/SkBitmap.h"

#include <optional>
#include <string>

namespace TmsResources {

// Whether a picture of the interface may have this size. Without a limit, a small file could use up all
// memory.
constexpr bool IsPictureSize(double width, double height) {
    constexpr double most = 32 * 1024 * 1024;
    return width > 0 && height > 0 && width * height <= most;
}

// Draws an SVG file. `height` is in pixels; 0: one pixel for each unit of the drawing. Horizontal and
// vertical lines are moved to whole pixels, so that they are sharp at every size.
std::optional<SkBitmap> RenderDrawing(const std::string& source, int height, SkIPoint* hotSpot = nullptr);

}  // namespace TmsResources
