#pragma once
// Icons that are drawings: SVG files of paths with a plain fill and a plain stroke.

#include "include/core/SkBitmap.h"

#include <optional>
#include <string>

namespace TmsResources {

// Whether a picture of the interface may have so many pixels. A small file can ask for all memory.
constexpr bool IsPictureSize(double width, double height) {
    constexpr double most = 32 * 1024 * 1024;
    return width > 0 && height > 0 && width * height <= most;
}

// So many pixels high; 0: one pixel for each unit. Lines along the axes lie on whole pixels at every size.
std::optional<SkBitmap> RenderDrawing(const std::string& source, int height, SkIPoint* hotSpot = nullptr);

}  // namespace TmsResources
