#include "platform/drawing/pixels.h"

#include <sys/mman.h>

#include <algorithm>
#include <memory>

#include "include/core/SkCanvas.h"
#include "include/encode/SkPngEncoder.h"
#include "platform/drawing/skia-version.h"
#include "platform/kernel/memory.h"

using TmsKernel::kLargePage;

namespace TmsDrawing {
namespace {

struct Mapping {
    explicit Mapping(size_t size)
        : start(mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0)),
          size(size) {}
    ~Mapping() {
        coming.reset();
        if (IsThere()) munmap(start, size);
    }
    Mapping(const Mapping&) = delete;
    Mapping& operator=(const Mapping&) = delete;
    bool IsThere() const { return start != MAP_FAILED; }

    void* const start;
    const size_t size;
    std::optional<TmsKernel::SideThread> coming;
};

// Keeps the mapping for as long as the pixels are used.
SkBitmap MakePixelsAt(const SkImageInfo& info, void* start, std::unique_ptr<Mapping> mapping) {
    SkBitmap pixels;
    pixels.installPixels(
        info, start, info.minRowBytes(), [](void*, void* mapping) { delete static_cast<Mapping*>(mapping); },
        mapping.release());
    return pixels;
}

sk_sp<SkSurface> MakeSurfaceOn(const SkBitmap& pixels) {
    return SkSurfaces::WrapPixels(
        pixels.info(), pixels.getPixels(), pixels.rowBytes(),
        [](void*, void* bitmap) { delete static_cast<SkBitmap*>(bitmap); }, new SkBitmap(pixels));
}

}  // namespace

SkBitmap MakePixels(int width, int height) {
    const SkImageInfo info = SkImageInfo::MakeN32Premul(width, height);
    const size_t bytes = info.computeMinByteSize();
    // The last one only where it is used well: each is cleared as a whole.
    const size_t large = (bytes + kLargePage * 3 / 4) / kLargePage * kLargePage,
                 size = std::max(bytes, large) + kLargePage;
    auto mapping = large ? std::make_unique<Mapping>(size) : nullptr;
    if (!mapping || !mapping->IsThere()) {
        SkBitmap pixels;
        pixels.allocPixels(info);
        pixels.eraseColor(SK_ColorTRANSPARENT);
        return pixels;
    }
    void* first = mapping->start;
    size_t space = size;
    std::align(kLargePage, std::max(bytes, large), first, space);
    madvise(first, large, MADV_HUGEPAGE);
    // The rest at once, where the system can: each of its small pages would interrupt the first paint.
    if (bytes > large) madvise(static_cast<char*>(first) + large, bytes - large, MADV_POPULATE_WRITE);
    return MakePixelsAt(info, first, std::move(mapping));
}

sk_sp<SkSurface> MakeSurface(int width, int height) { return MakeSurfaceOn(MakePixels(width, height)); }

// On small pages, which are sooner there where the host of a virtual machine has to bring them.
sk_sp<SkSurface> PrepareSurface(int width, int height) {
    const SkImageInfo info = SkImageInfo::MakeN32Premul(width, height);
    auto mapping = std::make_unique<Mapping>(info.computeMinByteSize());
    if (!mapping->IsThere()) return MakeSurface(width, height);
    void* const start = mapping->start;
    mapping->coming.emplace([start, size = mapping->size] { TmsKernel::BringMemory(start, size); });
    return MakeSurfaceOn(MakePixelsAt(info, start, std::move(mapping)));
}

// Where the canvas's own coordinates begin on the device; none where it is scaled or turned or has a clip
// that is no rectangle.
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

std::optional<SkPixmap> FindShownPixels(SkCanvas& canvas, SkIRect part) {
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
