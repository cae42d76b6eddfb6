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
    void* start;
    size_t size;
    ~Mapping() { munmap(start, size); }
};

}  // namespace

SkBitmap MakePixels(int width, int height) {
    const SkImageInfo info = SkImageInfo::MakeN32Premul(width, height);
    const size_t bytes = info.computeMinByteSize();
    // The last one only where it is used well: each is cleared as a whole.
    const size_t large = (bytes + kLargePage * 3 / 4) / kLargePage * kLargePage,
                 size = std::max(bytes, large) + kLargePage;
    SkBitmap pixels;
    void* const start = large == 0
                            ? MAP_FAILED
                            : mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (start == MAP_FAILED) {
        pixels.allocPixels(info);
        pixels.eraseColor(SK_ColorTRANSPARENT);
        return pixels;
    }
    auto mapping = std::make_unique<Mapping>(start, size);
    void* first = start;
    size_t space = size;
    std::align(kLargePage, std::max(bytes, large), first, space);
    madvise(first, large, MADV_HUGEPAGE);
    pixels.installPixels(
        info, first, info.minRowBytes(), [](void*, void* mapping) { delete static_cast<Mapping*>(mapping); },
        mapping.release());
    return pixels;
}

sk_sp<SkSurface> MakeSurface(int width, int height) {
    const SkBitmap pixels = MakePixels(width, height);
    return SkSurfaces::WrapPixels(
        pixels.info(), pixels.getPixels(), pixels.rowBytes(),
        [](void*, void* bitmap) { delete static_cast<SkBitmap*>(bitmap); }, new SkBitmap(pixels));
}

std::optional<SkPixmap> FindPixels(SkCanvas& canvas, const SkIRect& part) {
    const SkMatrix matrix = canvas.getTotalMatrix();
    const auto left = static_cast<int>(matrix.getTranslateX()),
               top = static_cast<int>(matrix.getTranslateY());
    if (matrix != SkMatrix::Translate(static_cast<SkScalar>(left), static_cast<SkScalar>(top)) ||
        !canvas.isClipRect() || !canvas.getDeviceClipBounds().contains(part.makeOffset(left, top)))
        return std::nullopt;
    SkImageInfo info;
    size_t rowBytes = 0;
    SkIPoint origin;
    void* const pixels = canvas.accessTopLayerPixels(&info, &rowBytes, &origin);
    SkPixmap found;
    const bool isThere = pixels && info.colorType() == kN32_SkColorType &&
                         SkPixmap(info, pixels, rowBytes)
                             .extractSubset(&found, part.makeOffset(left - origin.x(), top - origin.y()));
    return isThere ? std::optional(found) : std::nullopt;
}

bool WritePng(SkWStream& file, const SkBitmap& picture) {
    SkPngEncoder::Options options;
    options.fFilterFlags = SkPngEncoder::FilterFlag::kSub;
    options.fZLibLevel = 1;
    return !picture.drawsNothing() && SkPngEncoder::Encode(&file, picture.pixmap(), options);
}

}  // namespace TmsDrawing
