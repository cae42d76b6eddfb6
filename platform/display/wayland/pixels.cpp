/*
 * Draws pictures into shared memory and hands them to the compositor. Draw takes a buffer that the
 * compositor is not reading, or adds one, and copies into it what has changed since that buffer
 * was last drawn. Attach then marks this buffer as in use until its release event arrives, so Draw
 * must come first.
 */
#include "platform/display/wayland/pixels.h"

#include <sys/mman.h>
#include <unistd.h>

namespace TmsDisplay {
namespace {

// Scales all four channels, because Wayland expects colours premultiplied by alpha: 0xFF804020 at
// alpha 128 becomes 0x80402010.
uint32_t Faded(uint32_t pixel, uint8_t alpha) {
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) result |= ((pixel >> shift & 0xFF) * alpha / 255) << shift;
    return result;
}

}  // namespace

WaylandPixels::Buffer::Buffer(wl_shm* memory, CSize size, bool isPlain) : size(size), isPlain(isPlain) {
    const int stride = size.cx * 4, length = stride * size.cy;
    const int file = memfd_create("window", MFD_CLOEXEC);
    if (file < 0 || ftruncate(file, length)) {
        if (file >= 0) close(file);
        return;
    }
    bytes = mmap(nullptr, static_cast<size_t>(length), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
    if (bytes == MAP_FAILED) bytes = nullptr;
    wl_shm_pool* const pool = wl_shm_create_pool(memory, file, length);
    handle.reset(wl_shm_pool_create_buffer(pool, 0, size.cx, size.cy, stride,
                                           isPlain ? WL_SHM_FORMAT_XRGB8888 : WL_SHM_FORMAT_ARGB8888));
    wl_shm_pool_destroy(pool);
    // The mapping and the compositor's own descriptor keep the memory alive.
    close(file);
    static constexpr wl_buffer_listener listener = {
        .release = [](void* data, wl_buffer*) { static_cast<Buffer*>(data)->isInUse = false; }};
    wl_buffer_add_listener(handle.get(), &listener, this);
    // A new buffer holds no picture yet, so its first drawing must copy everything, not just the
    // dirty part.
    stale.setRect(SkIRect::MakeWH(size.cx, size.cy));
}

WaylandPixels::Buffer::~Buffer() {
    if (bytes) munmap(bytes, static_cast<size_t>(size.cx) * static_cast<size_t>(size.cy) * 4);
}

void WaylandPixels::Draw(const WaylandDesktop& desktop, const SkBitmap& pixels, const SkRegion& dirty,
                         const Look& look, CSize size) {
    if (size == CSize()) size = CSize(pixels.width(), pixels.height());
    // The outer remainder leaves exact multiples alone: at scale 2, 101 becomes 102 and 100 stays
    // 100.
    for (int* length : {&size.cx, &size.cy})
        *length += (desktop.scale - *length % desktop.scale) % desktop.scale;
    std::erase_if(buffers, [&](const auto& b) { return b->size != size || b->isPlain != look.IsPlain(); });
    // Only one buffer is drawn now. The others collect the dirty areas and catch up when their
    // turn comes.
    for (const auto& buffer : buffers) buffer->stale.op(dirty, SkRegion::kUnion_Op);
    auto free = std::ranges::find_if(buffers, [](const auto& b) { return !b->isInUse; });
    if (free == buffers.end())
        free = buffers.insert(free, std::make_unique<Buffer>(desktop.memory, size, look.IsPlain()));
    latest = free->get();
    if (!latest->bytes) return;

    SkRegion changed = std::exchange(latest->stale, SkRegion());
    changed.op(SkIRect::MakeWH(std::min(size.cx, pixels.width()), std::min(size.cy, pixels.height())),
               SkRegion::kIntersect_Op);
    const auto row = [&](int x, int y) { return static_cast<uint32_t*>(latest->bytes) + y * size.cx + x; };
    for (SkRegion::Iterator i(changed); !i.done(); i.next()) {
        const SkIRect& r = i.rect();
        for (int y = r.top(); y < r.bottom(); ++y) {
            const uint32_t* const from = pixels.getAddr32(r.left(), y);
            // The undefined alpha of plain windows may be copied, because their XRGB format
            // ignores it.
            if (look.IsPlain() || look.isTranslucent) {
                std::copy_n(from, r.width(), row(r.left(), y));
                continue;
            }
            std::transform(from, from + r.width(), row(r.left(), y), [&](uint32_t pixel) {
                // The key is compared without the alpha byte, which is undefined here. Other
                // pixels are made opaque before they are faded.
                const bool isHole = look.colorKey && (pixel & 0xFFFFFF) == *look.colorKey;
                return isHole ? 0 : Faded(pixel | 0xFF000000, look.alpha);
            });
        }
    }
    if (!look.shape) return;
    // Leaves the redrawn areas outside the shape, which are then made transparent.
    changed.op(*look.shape, SkRegion::kDifference_Op);
    for (SkRegion::Iterator i(changed); !i.done(); i.next())
        for (int y = i.rect().top(); y < i.rect().bottom(); ++y)
            std::fill_n(row(i.rect().left(), y), i.rect().width(), 0);
}

void WaylandPixels::Attach(wl_surface* surface) {
    latest->isInUse = true;
    wl_surface_attach(surface, latest->handle.get(), 0, 0);
}

}  // namespace TmsDisplay
