#pragma once

#include <optional>
#include <vector>

#include "platform/display/wayland/desktop.h"

namespace TmsDisplay {

// The pixels of a window, a shadow or the cursor, in memory that the compositor reads. There may be several
// buffers, because the compositor may still read one when the next picture is drawn.
class WaylandPixels {
public:
    // Effects that compositors do not offer. They are drawn into the pixels.
    struct Look {
        // Uses the alpha channel of the pixels. False for the program's windows, which leave it undefined.
        bool isTranslucent = false;
        uint8_t alpha = 255;
        std::optional<uint32_t> colorKey;  // 0xRRGGBB
        std::optional<SkRegion> shape;
        bool IsPlain() const { return !isTranslucent && alpha == 255 && !colorKey && !shape; }
    };

    explicit operator bool() const { return latest; }
    CSize GetSize() const { return latest ? latest->size : CSize(); }
    // `size`: the size of the surface in pixels, by default that of `pixels`. It is rounded up to a multiple
    // of `desktop.scale`.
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
        bool isInUse = false;  // the compositor still reads it
        SkRegion stale;
        void* bytes = nullptr;
        WaylandOwned<wl_buffer> handle;
    };

    std::vector<std::unique_ptr<Buffer>> buffers;
    Buffer* latest = nullptr;
};

}  // namespace TmsDisplay
