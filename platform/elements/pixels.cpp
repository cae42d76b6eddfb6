/*
 * Paints parts of elements into reusable memory and copies the result to a device context or
 * canvas. A ScratchPixels object takes the shared buffer when it is constructed, wraps it in a
 * Skia surface, and offers it back when destroyed. The buffer is a plain static without a lock, so
 * these objects must not be created or destroyed on several threads at once.
 */
#include "platform/elements/pixels.h"

#include "include/core/SkCanvas.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/skia-version.h"
#include "platform/drawing/tms2d.h"

#include <algorithm>

namespace Framework::UI::Elements {
namespace {

std::vector<uint32_t>& SharedMemory() {
    static std::vector<uint32_t> memory;
    return memory;
}

}  // namespace

// If surfaces are nested, the inner one finds no shared memory and allocates its own.
ScratchPixels::ScratchPixels(const CRect& part) : part(part), memory(std::move(SharedMemory())) {
    // Skia makes no surface of empty size, and GetCanvas needs one, so an empty part still gets
    // one pixel each way.
    const int width = std::max(part.Width(), 1), height = std::max(part.Height(), 1);
    const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
    // The buffer is not cleared and may hold pixels of an earlier surface, so painting has to
    // cover the whole part.
    if (memory.size() < count) memory.resize(count);
    surface = SkSurfaces::WrapPixels(SkImageInfo::MakeN32(width, height, kOpaque_SkAlphaType), memory.data(),
                                     static_cast<size_t>(width) * sizeof(uint32_t));
    // For a part whose top left corner is (200, 100), a point drawn there lands on pixel (0, 0).
    GetCanvas()->translate(static_cast<SkScalar>(-part.left), static_cast<SkScalar>(-part.top));
}

ScratchPixels::~ScratchPixels() {
    // The surface points into `memory`, so it has to go before the buffer is handed on to another
    // object.
    surface.reset();
    constexpr size_t maxKeptSize = size_t{4} * 1024 * 1024;
    // The larger buffer is kept, up to 4194304 pixels or 16 MiB; a bigger one is freed with this
    // object.
    if (memory.size() > SharedMemory().size() && memory.size() <= maxKeptSize)
        SharedMemory() = std::move(memory);
}

void ScratchPixels::Show(HDC dc) const {
    ShowPixels(*surface, dc, CRect(0, 0, part.Width(), part.Height()), part.TopLeft());
}

void ScratchPixels::DrawTo(SkCanvas& canvas, CPoint corner) const {
    SkPixmap pixels;
    if (part.IsRectEmpty() || !surface->peekPixels(&pixels)) return;
    canvas.drawImage(SkImages::RasterFromPixmap(pixels, nullptr, nullptr),
                     static_cast<SkScalar>(corner.x + part.left), static_cast<SkScalar>(corner.y + part.top));
}

void ShowPixels(SkSurface& surface, HDC dc, const CRect& rect, CPoint corner) {
    SkCanvas* const target = TmsDrawing::GetCanvas(dc);
    SkPixmap pixels, part;
    if (!target || !surface.peekPixels(&pixels)) return;
    const SkMatrix& matrix = target->getTotalMatrix();
    const auto x = static_cast<int>(matrix.getTranslateX()), y = static_cast<int>(matrix.getTranslateY());
    if (target->isClipRect() && matrix == SkMatrix::Translate(static_cast<float>(x), static_cast<float>(y))) {
        // writePixels ignores the matrix and the clip, so both are applied by hand. With
        // translation (30, 0) and corner (10, 5), the offset is (40, 5); a clip starting at x = 50
        // then cuts the source at x = 10.
        const int dx = x + corner.x, dy = y + corner.y;
        // Copying the pixels takes half the time of drawing them as a picture.
        SkIRect shown = SkiaUtility::CRectToSkIRect(rect);
        if (shown.intersect(target->getDeviceClipBounds().makeOffset(-dx, -dy)) &&
            pixels.extractSubset(&part, shown))
            target->writePixels(part.info(), part.addr(), part.rowBytes(), std::max(shown.left(), 0) + dx,
                                std::max(shown.top(), 0) + dy);
        return;
    }
    if (!pixels.extractSubset(&part, SkiaUtility::CRectToSkIRect(rect))) return;
    SkPaint paint;
    // Replaces the target's pixels instead of blending with them, to match the direct copy above.
    paint.setBlendMode(SkBlendMode::kSrc);
    target->drawImage(SkImages::RasterFromPixmap(part, nullptr, nullptr),
                      static_cast<SkScalar>(corner.x + rect.left), static_cast<SkScalar>(corner.y + rect.top),
                      SkSamplingOptions(), &paint);
}

}  // namespace Framework::UI::Elements
