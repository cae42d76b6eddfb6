#pragma once
// Memory for the pixels of whole windows.

#include "include/core/SkBitmap.h"
#include "include/core/SkSurface.h"

namespace TmsDrawing {

// Transparent. On large memory pages where the system has them: with small ones the first paint of a window
// spends most of its time waiting for memory.
SkBitmap MakePixels(int width, int height);
sk_sp<SkSurface> MakeSurface(int width, int height);

}  // namespace TmsDrawing
