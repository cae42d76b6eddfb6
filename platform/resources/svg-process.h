#pragma once
// Draws SVG files with librsvg. A damaged file may crash librsvg or keep it busy forever. So librsvg runs in
// a separate process, which is started when it is first needed.

#include "include/core/SkBitmap.h"

#include <string>

namespace TmsResources {

// Draws the SVG file `source` as large as `picture`, which must be transparent. Returns an empty text, or the
// reason why the file cannot be drawn; the picture is still transparent then. The user interface waits
// meanwhile, so the time is limited: each drawing gets a quarter of a second, and all slow drawings share 5
// extra seconds.
const wchar_t* DrawSvg(const std::string& source, const SkBitmap& picture);

}  // namespace TmsResources
