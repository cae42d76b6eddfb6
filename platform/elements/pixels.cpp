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

// A paint inside another one finds the shared memory gone and makes its own.
ScratchPixels::ScratchPixels(CSize size) : memory(std::move(SharedMemory())) {
    const int width = std::max<int>(size.cx, 1), height = std::max<int>(size.cy, 1);
    const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
    if (memory.size() < count) memory.resize(count);
    surface = SkSurfaces::WrapPixels(SkImageInfo::MakeN32(width, height, kOpaque_SkAlphaType), memory.data(),
                                     static_cast<size_t>(width) * sizeof(uint32_t));
}

ScratchPixels::~ScratchPixels() {
    surface.reset();
    constexpr size_t worthKeeping = size_t{4} * 1024 * 1024;
    if (memory.size() > SharedMemory().size() && memory.size() <= worthKeeping)
        SharedMemory() = std::move(memory);
}

void ScratchPixels::Show(HDC dc, const CRect& rect) const { ShowPixels(*surface, dc, rect); }

void ScratchPixels::DrawTo(SkCanvas& canvas, CPoint corner) const {
    SkPixmap pixels;
    if (!surface->peekPixels(&pixels)) return;
    canvas.drawImage(SkImages::RasterFromPixmap(pixels, nullptr, nullptr), static_cast<SkScalar>(corner.x),
                     static_cast<SkScalar>(corner.y));
}

void ShowPixels(SkSurface& surface, HDC dc, const CRect& rect) {
    SkCanvas* const target = TmsDrawing::GetCanvas(dc);
    SkPixmap pixels, part;
    if (!target || !surface.peekPixels(&pixels)) return;
    const SkMatrix& matrix = target->getTotalMatrix();
    const auto dx = static_cast<int>(matrix.getTranslateX()), dy = static_cast<int>(matrix.getTranslateY());
    if (target->isClipRect() &&
        matrix == SkMatrix::Translate(static_cast<float>(dx), static_cast<float>(dy))) {
        // A plain copy takes half the time of a drawn picture.
        SkIRect shown = SkiaUtility::CRectToSkIRect(rect);
        if (shown.intersect(target->getDeviceClipBounds().makeOffset(-dx, -dy)) &&
            pixels.extractSubset(&part, shown))
            target->writePixels(part.info(), part.addr(), part.rowBytes(), std::max(shown.left(), 0) + dx,
                                std::max(shown.top(), 0) + dy);
        return;
    }
    if (!pixels.extractSubset(&part, SkiaUtility::CRectToSkIRect(rect))) return;
    SkPaint paint;
    paint.setBlendMode(SkBlendMode::kSrc);
    target->drawImage(SkImages::RasterFromPixmap(part, nullptr, nullptr), static_cast<SkScalar>(rect.left),
                      static_cast<SkScalar>(rect.top), SkSamplingOptions(), &paint);
}

}  // namespace Framework::UI::Elements
