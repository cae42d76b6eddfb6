#pragma once

#include <optional>
#include <vector>

#include "platform/display/wayland/desktop.h"

namespace TmsDisplay {

// The picture of a window in memory that the compositor reads. It may still read the last one when the next
// comes, so there are several.
class WaylandPixels {
public:
    // What no compositor does for us is worked into the picture.
    struct Look {
        bool isTranslucent = false;  // by the picture's own alpha, which windows leave undefined
        uint8_t alpha = 255;
        std::optional<uint32_t> colorKey;  // 0xRRGGBB
        std::optional<SkRegion> shape;
        bool IsPlain() const { return !isTranslucent && alpha == 255 && !colorKey && !shape; }
    };

    explicit operator bool() const { return latest; }
    CSize GetSize() const { return latest ? latest->size : CSize(); }
    // `size`: of the surface when it is not the picture's own. It is rounded up to whole points.
    void Draw(const WaylandDesktop& desktop, const SkBitmap& pixels, const SkRegion& dirty, const Look& look,
              CSize size = {});
    void Attach(wl_surface* surface);

private:
    struct Buffer {
        Buffer(wl_shm* memory, CSize size, bool isPlain);
        ~Buffer();
        Buffer(const Buffer&) = delete;

        CSize size;
        bool isPlain;
        bool isRead = false;  // by the compositor
        SkRegion stale;
        void* bytes = nullptr;
        WaylandOwned<wl_buffer> handle;
    };

    std::vector<std::unique_ptr<Buffer>> buffers;
    Buffer* latest = nullptr;
};

}  // namespace TmsDisplay
