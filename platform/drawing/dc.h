#pragma once
// Inside of the drawing layer, for the window system: contexts on parts of its surfaces.

#include <functional>
#include <memory>

#include "include/core/SkBitmap.h"
#include "include/core/SkCanvas.h"
#include "include/core/SkRegion.h"
#include "include/core/SkSurface.h"
#include "platform/kernel/types.h"

namespace TmsDrawing {

// Where a context draws on somebody's surface.
struct SurfacePart {
    sk_sp<SkSurface> surface;
    SkIPoint origin = {0, 0};  // the context's corner on the surface
    SkRegion clip;             // what may be drawn, on the surface
    // Called when the context is given back, with what was drawn on the surface.
    std::function<void(const SkRegion& touched)> onRelease;
};
HDC MakeDC(SurfacePart part);
void FreeDC(HDC dc);

// The canvas with the context's clip and origin, for as long as nobody else draws on the surface. Null: no
// target.
SkCanvas* GetCanvas(HDC dc);
// A context over somebody's canvas; its clip and matrix hold. The canvas outlives it.
HDC MakeCanvasDC(SkCanvas* canvas);

SkRegion* GetRegion(HRGN region);  // null for a dead handle
HRGN MakeRegion(const SkRegion& region);
SkBitmap* GetBitmap(HBITMAP bitmap);
HBITMAP MakeBitmap(const SkBitmap& bitmap);  // takes the pixels over
SkBitmap* GetIconBitmap(HICON icon);
HICON MakeIcon(const SkBitmap& bitmap, SkIPoint hotSpot = {0, 0});

void SetSysColors(std::function<COLORREF(int)> colors);

}  // namespace TmsDrawing
