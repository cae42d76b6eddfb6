#pragma once
// Smooth drawing on the same pixels, in two forms: owned objects that never raise, and flat functions.

#include <memory>
#include <vector>

#include "include/core/SkBitmap.h"
#include "include/core/SkCanvas.h"
#include "platform/kernel/types.h"
#include "platform/mfc/values.h"
#include "platform/utils/files.h"

namespace Gdiplus {

enum Status { Ok = 0, GenericError = 1, InvalidParameter = 2, OutOfMemory = 3 };
enum SmoothingMode { SmoothingModeDefault = 0, SmoothingModeAntiAlias = 4 };
enum DashStyle {
    DashStyleSolid = 0,
    DashStyleDash = 1,
    DashStyleDot = 2,
    DashStyleDashDot = 3,
    DashStyleCustom = 5
};
enum PenAlignment { PenAlignmentCenter = 0, PenAlignmentInset = 1 };
using ARGB = uint32_t;  // not premultiplied

// Starting and ending may be nested, or left out.
Status GdiplusStartup(uintptr_t* token, const void* input, void* output);
void GdiplusShutdown(uintptr_t token);

class Pen {
public:
    Pen(ARGB color, float width) : color(color), width(width) {}
    void SetAlignment(PenAlignment newAlignment) { alignment = newAlignment; }
    void SetDashStyle(DashStyle newStyle) { style = newStyle; }
    void SetDashPattern(const float* dashes, int count) {
        style = DashStyleCustom;
        pattern.assign(dashes, dashes + count);
    }

    ARGB color;
    float width;
    PenAlignment alignment = PenAlignmentCenter;
    DashStyle style = DashStyleSolid;
    std::vector<float> pattern;  // in widths of the pen
};

class SolidBrush {
public:
    explicit SolidBrush(ARGB color) : color(color) {}

    ARGB color;
};

class Bitmap {
public:
    Bitmap(int width, int height);
    Bitmap(HBITMAP source, void* palette);
    explicit Bitmap(const SkBitmap& pixels) : pixels(pixels) {}

    int GetWidth() const { return pixels.width(); }
    int GetHeight() const { return pixels.height(); }
    ARGB GetPixel(int x, int y) const;
    void SetPixel(int x, int y, ARGB color);
    Status GetHBITMAP(ARGB background, HBITMAP* result) const;            // alpha is kept
    Status Save(TmsUtils::Stream stream, const wchar_t* mimeType) const;  // "image/png"
    Status GetLastStatus() const { return status; }
    const SkBitmap& GetPixels() const { return pixels; }
    SkBitmap& GetPixels() { return pixels; }

private:
    SkBitmap pixels;
    mutable Status status = Ok;
};

class Graphics {
public:
    explicit Graphics(HDC dc);
    explicit Graphics(Bitmap* bitmap);

    void SetSmoothingMode(SmoothingMode mode) { smooth = mode == SmoothingModeAntiAlias; }
    Status Clear(ARGB color);
    Status FillRectangle(const SolidBrush& brush, const CRect& rect);
    Status DrawRectangle(const Pen& pen, const CRect& rect);
    Status DrawLine(const Pen& pen, float x1, float y1, float x2, float y2);
    // Degrees, clockwise from the right.
    Status DrawArc(const Pen& pen, float x, float y, float width, float height, float start, float sweep);
    Status DrawImage(const Bitmap& source, float x, float y, float width, float height);  // bicubic
    Status GetLastStatus() const { return status; }

private:
    SkCanvas* GetCanvas();  // null, and the status says so, without a target

    HDC dc = nullptr;
    std::unique_ptr<SkCanvas> ownCanvas;  // of a bitmap
    bool smooth = false;
    Status status = Ok;
};

}  // namespace Gdiplus

// The flat form.
using GpGraphics = Gdiplus::Graphics;
using GpPen = Gdiplus::Pen;
using GpSolidFill = Gdiplus::SolidBrush;
using GpStatus = Gdiplus::Status;
GpStatus GdipCreateFromHDC(HDC dc, GpGraphics** graphics);
GpStatus GdipDeleteGraphics(GpGraphics* graphics);
GpStatus GdipSetSmoothingMode(GpGraphics* graphics, Gdiplus::SmoothingMode mode);
GpStatus GdipCreatePen1(Gdiplus::ARGB color, float width, int unit, GpPen** pen);
GpStatus GdipSetPenDashStyle(GpPen* pen, Gdiplus::DashStyle style);
GpStatus GdipSetPenDashArray(GpPen* pen, const float* dashes, int count);
GpStatus GdipDeletePen(GpPen* pen);
GpStatus GdipCreateSolidFill(Gdiplus::ARGB color, GpSolidFill** brush);
GpStatus GdipDeleteBrush(GpSolidFill* brush);
GpStatus GdipFillRectangleI(GpGraphics* graphics, GpSolidFill* brush, int x, int y, int width, int height);
GpStatus GdipDrawLine(GpGraphics* graphics, GpPen* pen, float x1, float y1, float x2, float y2);
GpStatus GdipDrawArc(GpGraphics* graphics, GpPen* pen, float x, float y, float width, float height,
                     float start, float sweep);
