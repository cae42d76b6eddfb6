#pragma once
// Draws any SVG file with librsvg. That runs in a process of its own, which starts with the first drawing,
// because a damaged file may crash librsvg or keep it busy forever.

#include "include/core/SkBitmap.h"

#include <string>

namespace TmsResources {

// Draws the SVG file `source` as large as the picture. Returns an empty text, or the reason why it cannot be
// drawn; the picture is transparent then. Such a file is not tried again. Each drawing may take a quarter of
// a second, and all together 5 seconds more: the user interface waits for them.
const wchar_t* DrawSvg(const std::string& source, const SkBitmap& picture);

}  // namespace TmsResources
