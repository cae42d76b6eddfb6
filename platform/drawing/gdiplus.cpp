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

Status GdiplusStartup(uintptr_t* token, const void*, void*) {
    if (token) *token = 1;
    return Ok;
}
void GdiplusShutdown(uintptr_t) {}

static SkBitmap MakePixels(int width, int height) {
    SkBitmap pixels;
    if (width > 0 && height > 0 && pixels.tryAllocN32Pixels(width, height))
        pixels.eraseColor(SK_ColorTRANSPARENT);
    return pixels;
}

Bitmap::Bitmap(int width, int height) : pixels(MakePixels(width, height)) {
    if (pixels.drawsNothing()) status = InvalidParameter;
}

Bitmap::Bitmap(HBITMAP source, void*) {
    if (const auto* object = TmsDrawing::Find<TmsDrawing::BitmapObject>(source)) {
        const SkBitmap rows = object->GetTopDown();
        pixels = MakePixels(rows.width(), rows.height());
        if (!pixels.drawsNothing()) rows.readPixels(pixels.pixmap());
    }
    if (pixels.drawsNothing()) status = InvalidParameter;
}

ARGB Bitmap::GetPixel(int x, int y) const {
    if (x < 0 || y < 0 || x >= GetWidth() || y >= GetHeight()) {
        status = InvalidParameter;
        return 0;
    }
    return pixels.getColor(x, y);
}

void Bitmap::SetPixel(int x, int y, ARGB color) {
    if (x < 0 || y < 0 || x >= GetWidth() || y >= GetHeight())
        status = InvalidParameter;
    else
        *pixels.getAddr32(x, y) = SkPreMultiplyColor(color);
}

Status Bitmap::GetHBITMAP(ARGB, HBITMAP* result) const {
    if (!result || pixels.drawsNothing()) return status = InvalidParameter;
    SkBitmap copy = MakePixels(GetWidth(), GetHeight());
    if (copy.drawsNothing()) return status = OutOfMemory;
    pixels.readPixels(copy.pixmap());
    *result = TmsDrawing::MakeBitmap(copy);
    return status = Ok;
}

Status Bitmap::Save(TmsUtils::Stream stream, const wchar_t* mimeType) const {
    std::wstring type(mimeType ? mimeType : L"");
    for (auto& letter : type) letter = static_cast<wchar_t>(std::towlower(static_cast<wint_t>(letter)));
    if (type != L"image/png" || pixels.drawsNothing()) return status = InvalidParameter;
    SkDynamicMemoryWStream encoded;
    if (!SkPngEncoder::Encode(&encoded, pixels.pixmap(), {})) return status = GenericError;
    const sk_sp<SkData> data = encoded.detachAsData();
    return status = stream.Write(data->data(), data->size()) == data->size() ? Ok : GenericError;
}

Graphics::Graphics(HDC dc) : dc(dc) { GetCanvas(); }

Graphics::Graphics(Bitmap* bitmap) {
    if (!bitmap || bitmap->GetPixels().drawsNothing())
        status = InvalidParameter;
    else
        ownCanvas = std::make_unique<SkCanvas>(bitmap->GetPixels());
}

// Asked for at each call: others may have drawn on the context's surface meanwhile.
SkCanvas* Graphics::GetCanvas() {
    SkCanvas* const canvas = ownCanvas ? ownCanvas.get() : TmsDrawing::GetCanvas(dc);
    status = canvas ? Ok : InvalidParameter;
    return canvas;
}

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
    if (dashes.size() % 2) {
        const auto once = dashes;
        dashes.insert(dashes.end(), once.begin(), once.end());
    }
    for (float& dash : dashes) dash *= std::max(1.0f, pen.width);
    if (!dashes.empty())
        paint.setPathEffect(SkDashPathEffect::Make(dashes.data(), static_cast<int>(dashes.size()), 0));
    return paint;
}

Status Graphics::Clear(ARGB color) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas) return status;
    canvas->drawColor(color, SkBlendMode::kSrc);
    return status = Ok;
}

Status Graphics::FillRectangle(const SolidBrush& brush, const CRect& rect) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas) return status;
    SkPaint paint;
    paint.setColor(brush.color);
    canvas->drawRect(SkRect::Make(TmsDrawing::ToSk(rect)), paint);
    return status = Ok;
}

Status Graphics::DrawRectangle(const Pen& pen, const CRect& rect) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas) return status;
    SkRect shape = SkRect::Make(TmsDrawing::ToSk(rect));
    // Inside, or around the middles of the outermost pixels.
    if (pen.alignment == PenAlignmentInset)
        shape.inset(pen.width / 2, pen.width / 2);
    else
        shape.offset(0.5f, 0.5f);
    canvas->drawRect(shape, MakePaint(pen, smooth));
    return status = Ok;
}

Status Graphics::DrawLine(const Pen& pen, float x1, float y1, float x2, float y2) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas) return status;
    canvas->drawLine(x1 + 0.5f, y1 + 0.5f, x2 + 0.5f, y2 + 0.5f, MakePaint(pen, smooth));
    return status = Ok;
}

Status Graphics::DrawArc(const Pen& pen, float x, float y, float width, float height, float start,
                         float sweep) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas || width <= 0 || height <= 0) return status = InvalidParameter;
    const SkRect oval = SkRect::MakeXYWH(x + 0.5f, y + 0.5f, width, height);
    SkPath path;
    // A whole turn in two halves: as one, Skia draws an oval that begins at the right.
    const float turn = std::clamp(sweep, -360.0f, 360.0f);
    path.arcTo(oval, start, turn / 2, true);
    path.arcTo(oval, start + turn / 2, turn / 2, false);
    canvas->drawPath(path, MakePaint(pen, smooth));
    return status = Ok;
}

Status Graphics::DrawImage(const Bitmap& source, float x, float y, float width, float height) {
    SkCanvas* const canvas = GetCanvas();
    if (!canvas || source.GetPixels().drawsNothing()) return status = InvalidParameter;
    const sk_sp<SkImage> image = source.GetPixels().asImage();
    canvas->drawImageRect(image, SkRect::MakeXYWH(x, y, width, height),
                          SkSamplingOptions(SkCubicResampler::CatmullRom()));
    return status = Ok;
}

}  // namespace Gdiplus

using namespace Gdiplus;

GpStatus GdipCreateFromHDC(HDC dc, GpGraphics** graphics) {
    if (!graphics) return InvalidParameter;
    auto made = std::make_unique<Graphics>(dc);
    const Status status = made->GetLastStatus();
    *graphics = status == Ok ? made.release() : nullptr;
    return status;
}
GpStatus GdipDeleteGraphics(GpGraphics* graphics) {
    delete graphics;
    return graphics ? Ok : InvalidParameter;
}
GpStatus GdipSetSmoothingMode(GpGraphics* graphics, SmoothingMode mode) {
    if (!graphics) return InvalidParameter;
    graphics->SetSmoothingMode(mode);
    return Ok;
}
GpStatus GdipCreatePen1(ARGB color, float width, int, GpPen** pen) {
    if (!pen) return InvalidParameter;
    *pen = new Pen(color, width);
    return Ok;
}
GpStatus GdipSetPenDashStyle(GpPen* pen, DashStyle style) {
    if (!pen) return InvalidParameter;
    pen->SetDashStyle(style);
    return Ok;
}
GpStatus GdipSetPenDashArray(GpPen* pen, const float* dashes, int count) {
    if (!pen || !dashes || count <= 0) return InvalidParameter;
    pen->SetDashPattern(dashes, count);
    return Ok;
}
GpStatus GdipDeletePen(GpPen* pen) {
    delete pen;
    return pen ? Ok : InvalidParameter;
}
GpStatus GdipCreateSolidFill(ARGB color, GpSolidFill** brush) {
    if (!brush) return InvalidParameter;
    *brush = new SolidBrush(color);
    return Ok;
}
GpStatus GdipDeleteBrush(GpSolidFill* brush) {
    delete brush;
    return brush ? Ok : InvalidParameter;
}
GpStatus GdipFillRectangleI(GpGraphics* graphics, GpSolidFill* brush, int x, int y, int width, int height) {
    return graphics && brush ? graphics->FillRectangle(*brush, CRect(x, y, x + width, y + height))
                             : InvalidParameter;
}
GpStatus GdipDrawLine(GpGraphics* graphics, GpPen* pen, float x1, float y1, float x2, float y2) {
    return graphics && pen ? graphics->DrawLine(*pen, x1, y1, x2, y2) : InvalidParameter;
}
GpStatus GdipDrawArc(GpGraphics* graphics, GpPen* pen, float x, float y, float width, float height,
                     float start, float sweep) {
    return graphics && pen ? graphics->DrawArc(*pen, x, y, width, height, start, sweep) : InvalidParameter;
}
