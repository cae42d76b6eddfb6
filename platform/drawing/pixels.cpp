#include "platform/drawing/pixels.h"

#include <sys/mman.h>

#include <algorithm>

#include "include/core/SkCanvas.h"
#include "include/encode/SkPngEncoder.h"
#include "platform/drawing/skia-version.h"

namespace TmsDrawing {

SkBitmap MakePixels(int width, int height) {
    SkBitmap pixels;
    pixels.allocPixelsFlags(SkImageInfo::MakeN32Premul(width, height), SkBitmap::kZeroPixels_AllocFlag);
    return pixels;
}

// Uses large memory pages if the system supports them: allocating many small pages takes longer than painting
// the window for the first time. Pixels that would not fill a large page use small ones.
sk_sp<SkSurface> MakeSurface(int width, int height) {
    constexpr size_t largePage = size_t{2} << 20;
    const SkImageInfo info = SkImageInfo::MakeN32Premul(width, height);
    const size_t large = info.computeMinByteSize() / largePage * largePage, size = large + largePage;
    if (!large) return SkSurfaces::Raster(info);
    void* const pixels = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (pixels == MAP_FAILED) return nullptr;
    madvise(pixels, large, MADV_HUGEPAGE);
    madvise(static_cast<char*>(pixels) + large, largePage, MADV_NOHUGEPAGE);
    return SkSurfaces::WrapPixels(
        info, pixels, info.minRowBytes(),
        [](void* pixels, void* size) { munmap(pixels, reinterpret_cast<size_t>(size)); },
        reinterpret_cast<void*>(size));
}

// The origin of the canvas's coordinates on the device. nullopt: the canvas is scaled or rotated, its origin
// is not on a whole pixel, or its clip is no rectangle.
static std::optional<SkIPoint> FindOffset(const SkCanvas& canvas) {
    const SkMatrix matrix = canvas.getTotalMatrix();
    const auto left = static_cast<int>(matrix.getTranslateX()),
               top = static_cast<int>(matrix.getTranslateY());
    const bool isPlain = matrix.isTranslate() && matrix.getTranslateX() == SkScalar(left) &&
                         matrix.getTranslateY() == SkScalar(top);
    return isPlain && canvas.isClipRect() ? std::optional(SkIPoint{left, top}) : std::nullopt;
}

static std::optional<SkPixmap> FindDevicePixels(SkCanvas& canvas, const SkIRect& part) {
    SkImageInfo info;
    size_t rowBytes = 0;
    SkIPoint origin;
    void* const pixels = canvas.accessTopLayerPixels(&info, &rowBytes, &origin);
    SkPixmap found;
    const bool isThere =
        pixels && info.colorType() == kN32_SkColorType &&
        SkPixmap(info, pixels, rowBytes).extractSubset(&found, part.makeOffset(-origin.x(), -origin.y()));
    return isThere ? std::optional(found) : std::nullopt;
}

std::optional<SkPixmap> FindPixels(SkCanvas& canvas, const SkIRect& part) {
    const std::optional<SkIPoint> offset = FindOffset(canvas);
    if (!offset || !canvas.getDeviceClipBounds().contains(part.makeOffset(*offset))) return std::nullopt;
    return FindDevicePixels(canvas, part.makeOffset(*offset));
}

std::optional<SkPixmap> FindVisiblePixels(SkCanvas& canvas, SkIRect part) {
    const std::optional<SkIPoint> offset = FindOffset(canvas);
    if (!offset) return std::nullopt;
    part.offset(*offset);
    return part.intersect(canvas.getDeviceClipBounds()) ? FindDevicePixels(canvas, part) : SkPixmap();
}

bool WritePng(SkWStream& file, const SkBitmap& picture) {
    SkPngEncoder::Options options;
    options.fFilterFlags = SkPngEncoder::FilterFlag::kSub;
    options.fZLibLevel = 1;
    return !picture.drawsNothing() && SkPngEncoder::Encode(&file, picture.pixmap(), options);
}

}  // namespace TmsDrawing
