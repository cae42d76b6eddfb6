/*
 * Implements pixel access, PNG output and the drawing of lines, arcs, rectangles and images with
 * Skia. A Graphics draws on a device context or, through a canvas of its own, straight into the
 * pixels of a Bitmap. Each drawing method asks GetCanvas for the target and returns
 * InvalidParameter if there is none. MakePaint turns the pen settings into a Skia paint. Pixels
 * are stored premultiplied, while the ARGB values that callers pass and receive are not.
 */
#include "platform/drawing/gdiplus.h"

#include <cwctype>

#include "include/core/SkImage.h"
#include "include/core/SkPath.h"
#include "include/core/SkPathEffect.h"
#include "include/core/SkStream.h"
#include "include/effects/SkDashPathEffect.h"
#include "include/encode/SkPngEncoder.h"
#include "platform/drawing/objects.h"

namespace Gdiplus {

// The result has no pixels if a side is not positive or memory runs out; callers detect this with
// drawsNothing.
static SkBitmap MakePixels(int width, int height) {
    SkBitmap pixels;
    if (width > 0 && height > 0 && pixels.tryAllocN32Pixels(width, height))
        pixels.eraseColor(SK_ColorTRANSPARENT);
    return pixels;
}

Bitmap::Bitmap(int width, int height) : pixels(MakePixels(width, height)) {}

Bitmap::Bitmap(HBITMAP source, void*) {
    if (const auto* object = TmsDrawing::Find<TmsDrawing::BitmapObject>(source)) {
        // GetTopDown may share memory with the source, so the rows are copied. Later drawing on
        // one bitmap does not change the other.
        const SkBitmap rows = object->GetTopDown();
        pixels = MakePixels(rows.width(), rows.height());
        if (!pixels.drawsNothing()) rows.readPixels(pixels.pixmap());
    }
}

ARGB Bitmap::GetPixel(int x, int y) const {
    return x < 0 || y < 0 || x >= GetWidth() || y >= GetHeight() ? 0 : pixels.getColor(x, y);
}

void Bitmap::SetPixel(int x, int y, ARGB color) {
    // Half transparent white, 0x80FFFFFF, is stored as 0x80808080. With alpha 0 the color is lost,
    // and GetPixel then returns 0.
    if (x >= 0 && y >= 0 && x < GetWidth() && y < GetHeight())
        *pixels.getAddr32(x, y) = SkPreMultiplyColor(color);
}

Status Bitmap::GetHBITMAP(ARGB, HBITMAP* result) const {
    if (!result || pixels.drawsNothing()) return InvalidParameter;
    SkBitmap copy = MakePixels(GetWidth(), GetHeight());
    if (copy.drawsNothing()) return OutOfMemory;
    pixels.readPixels(copy.pixmap());
    *result = TmsDrawing::MakeBitmap(copy);
    return Ok;
}

Status Bitmap::Save(TmsUtils::Stream stream, const wchar_t* mimeType) const {
    std::wstring type(mimeType ? mimeType : L"");
    for (auto& letter : type) letter = static_cast<wchar_t>(std::towlower(static_cast<wint_t>(letter)));
    if (type != L"image/png" || pixels.drawsNothing()) return InvalidParameter;
    // Encodes in memory first, so a failed encoding writes nothing to the stream. A short write
    // counts as an error too.
    SkDynamicMemoryWStream encoded;
    if (!SkPngEncoder::Encode(&encoded, pixels.pixmap(), {})) return GenericError;
    const sk_sp<SkData> data = encoded.detachAsData();
    return stream.Write(data->data(), data->size()) == data->size() ? Ok : GenericError;
}

Graphics::Graphics(HDC dc) : dc(dc) {}

// The canvas writes into the memory of `bitmap`, which must therefore keep its pixels while this
// object draws.
Graphics::Graphics(Bitmap* bitmap) {
    if (bitmap && !bitmap->GetPixels().drawsNothing())
        ownCanvas = std::make_unique<SkCanvas>(bitmap->GetPixels());
}

// Must be called for each drawing operation, because another context may have drawn on the surface meanwhile.
SkCanvas* Graphics::GetCanvas() { return ownCanvas ? ownCanvas.get() : TmsDrawing::GetCanvas(dc); }

static SkPaint MakePaint(const Pen& pen, bool smooth) {
    SkPaint paint;
    paint.setColor(pen.color);
    paint.setStyle(SkPaint::kStroke_Style);
    paint.setStrokeWidth(pen.width);
    paint.setAntiAlias(smooth);
    std::vector<float> dashes;
    switch (pen.style) {
        case DashStyleSolid:
            break;
        case DashStyleDash:
            dashes = {3, 1};
            break;
        case DashStyleDot:
            dashes = {1, 1};
            break;
        case DashStyleDashDot:
            dashes = {3, 1, 1, 1};
            break;
        case DashStyleCustom:
            dashes = pen.pattern;
            break;
    }
    // Skia needs an even number of intervals, so an odd pattern is repeated: {3, 1, 2} becomes {3,
    // 1, 2, 3, 1, 2}.
    if (dashes.size() % 2) {
        const auto once = dashes;
        dashes.insert(dashes.end(), once.begin(), once.end());
    }
    // {3, 1} gives 6 and 2 for a pen of width 2, but stays 3 and 1 for width 0.5.
    for (float& dash : dashes) dash *= std::max(1.0f, pen.width);
    if (!dashes.empty())
        paint.setPathEffect(SkDashPathEffect::Make(dashes.data(), static_cast<int>(dashes.size()), 0));
    return paint;
}

Status Graphics::Clear(ARGB color) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas) return InvalidParameter;
    // kSrc replaces the pixels, alpha included. Blending a transparent color would leave them as
    // they are.
    canvas->drawColor(color, SkBlendMode::kSrc);
    return Ok;
}

Status Graphics::DrawRectangle(const Pen& pen, const CRect& rect) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas) return InvalidParameter;
    // With an inset pen of width 2, the sides 10 and 20 move to 11 and 19, so the line covers 10
    // to 12 and 18 to 20.
    SkRect shape = SkRect::Make(TmsDrawing::ToSk(rect));
    // With PenAlignmentInset, the line is inside the rectangle. Otherwise it runs through the centers of
    // pixels, so that a thin line is sharp.
    if (pen.alignment == PenAlignmentInset)
        shape.inset(pen.width / 2, pen.width / 2);
    else
        shape.offset(0.5f, 0.5f);
    canvas->drawRect(shape, MakePaint(pen, smooth));
    return Ok;
}

Status Graphics::DrawLine(const Pen& pen, float x1, float y1, float x2, float y2) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas) return InvalidParameter;
    canvas->drawLine(x1 + 0.5f, y1 + 0.5f, x2 + 0.5f, y2 + 0.5f, MakePaint(pen, smooth));
    return Ok;
}

Status Graphics::DrawArc(const Pen& pen, float x, float y, float width, float height, float start,
                         float sweep) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas || width <= 0 || height <= 0) return InvalidParameter;
    const SkRect oval = SkRect::MakeXYWH(x + 0.5f, y + 0.5f, width, height);
    SkPath path;
    // Draws the arc in two halves, because `arcTo` takes angles modulo 360 and would leave out a whole turn.
    const float turn = std::clamp(sweep, -360.0f, 360.0f);
    path.arcTo(oval, start, turn / 2, true);
    // `false` continues the same contour, so that dashes run on across the joint. A sweep of 360
    // from 0 is drawn as 0 to 180 and 180 to 360.
    path.arcTo(oval, start + turn / 2, turn / 2, false);
    canvas->drawPath(path, MakePaint(pen, smooth));
    return Ok;
}

Status Graphics::DrawImage(const Bitmap& source, float x, float y, float width, float height) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas || source.GetPixels().drawsNothing()) return InvalidParameter;
    const sk_sp<SkImage> image = source.GetPixels().asImage();
    canvas->drawImageRect(image, SkRect::MakeXYWH(x, y, width, height),
                          SkSamplingOptions(SkCubicResampler::CatmullRom()));
    return Ok;
}

}  // namespace Gdiplus
