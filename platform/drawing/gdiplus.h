#pragma once
// Drawing on device contexts and bitmaps, with smooth edges if SetSmoothingMode asks for them.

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
    std::vector<float> pattern;  // lengths of dashes and gaps, in multiples of max(width, 1)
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
    Status GetHBITMAP(ARGB background, HBITMAP* result) const;            // keeps alpha, ignores `background`
    Status Save(TmsUtils::Stream stream, const wchar_t* mimeType) const;  // only "image/png"
    const SkBitmap& GetPixels() const { return pixels; }
    SkBitmap& GetPixels() { return pixels; }

private:
    SkBitmap pixels;
};

class Graphics {
public:
    explicit Graphics(HDC dc);
    explicit Graphics(Bitmap* bitmap);

    void SetSmoothingMode(SmoothingMode mode) { smooth = mode == SmoothingModeAntiAlias; }
    Status Clear(ARGB color);
    Status DrawRectangle(const Pen& pen, const CRect& rect);
    Status DrawLine(const Pen& pen, float x1, float y1, float x2, float y2);
    // Angles are in degrees, clockwise; 0 is at the right.
    Status DrawArc(const Pen& pen, float x, float y, float width, float height, float start, float sweep);
    Status DrawImage(const Bitmap& source, float x, float y, float width, float height);  // bicubic

private:
    SkCanvas* GetCanvas();  // null: there is nothing to draw on

    HDC dc = nullptr;
    std::unique_ptr<SkCanvas> ownCanvas;  // only for drawing on a bitmap
    bool smooth = false;
};

}  // namespace Gdiplus
