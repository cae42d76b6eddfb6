#pragma once
// Draws any SVG file with librsvg. That runs in a process of its own, which starts with the first drawing,
// because a damaged file may crash librsvg or keep it busy forever.

#include "include/core/SkBitmap.h"

#include <string>

namespace TmsResources {

// Draws the SVG file `source` as large as `picture`, which must be transparent. Returns an empty text, or the
// reason why the file cannot be drawn; the picture is still transparent then. The user interface waits, so
// each drawing may take only a quarter of a second, and all drawings together 5 seconds more.
const wchar_t* DrawSvg(const std::string& source, const SkBitmap& picture);

}  // namespace TmsResources
