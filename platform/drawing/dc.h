#pragma once
// Device contexts for surfaces and canvases, and the Skia objects behind handles.

#include <functional>
#include <memory>

#include "include/core/SkBitmap.h"
#include "include/core/SkCanvas.h"
#include "include/core/SkRegion.h"
#include "include/core/SkSurface.h"
#include "platform/kernel/types.h"

namespace TmsDrawing {

// The part of a surface that a device context draws on.
struct SurfacePart {
    sk_sp<SkSurface> surface;
    SkIPoint origin = {0, 0};  // the context's upper left corner on the surface
    SkRegion clip;             // in surface coordinates
    // Called by FreeDC with the part of the surface that may have changed.
    std::function<void(const SkRegion& drawnArea)> onRelease;
};
HDC MakeDC(SurfacePart part);
void FreeDC(HDC dc);

// Returns the canvas with the context's clip and origin. They apply only until another context draws on the
// same surface. The canvas of a MakeCanvasDC context is returned as it is. Null: there is nothing to draw on,
// for example because no bitmap is selected.
SkCanvas* GetCanvas(HDC dc);
// Creates a context that draws on this canvas, whose own clip and matrix stay in effect. The canvas must
// outlive the context.
HDC MakeCanvasDC(SkCanvas* canvas);

SkRegion* GetRegion(HRGN region);  // null: no such region
HRGN MakeRegion(const SkRegion& region);
SkBitmap* GetBitmap(HBITMAP bitmap);
HBITMAP MakeBitmap(const SkBitmap& bitmap);  // shares the pixels
SkBitmap* GetIconBitmap(HICON icon);
HICON MakeIcon(const SkBitmap& bitmap, SkIPoint hotSpot = {0, 0});

void SetSysColors(std::function<COLORREF(int)> colors);

}  // namespace TmsDrawing
