#pragma once

#include <cstdint>
#include <optional>

#include "include/core/SkBitmap.h"
#include "include/core/SkRegion.h"
#include "platform/mfc/values.h"

namespace TmsDisplay {

// Which part of a window there is: the server knows nothing else that lets the ground be seen.
struct WindowShape {
    std::optional<SkRegion> area;
    std::optional<uint32_t> colorKey;  // this colour lets everything through
    SkBitmap picture;                  // the last one, where there is such a colour
    bool isOutline = false;            // only the frame shows

    SkBitmap MakeMask(CSize window) const;
};

}  // namespace TmsDisplay
