#pragma once

#include <cstdint>
#include <optional>

#include "include/core/SkBitmap.h"
#include "include/core/SkRegion.h"
#include "platform/mfc/values.h"

namespace TmsDisplay {

// The visible part of a window. The server cuts out the rest.
struct WindowShape {
    std::optional<SkRegion> area;
    std::optional<uint32_t> colorKey;  // pixels of this color are cut out
    SkBitmap picture;                  // the painted pixels, in which the color key is looked for
    bool isOutline = false;            // only the outline of the window is visible

    SkBitmap MakeMask(CSize window) const;
};

}  // namespace TmsDisplay
