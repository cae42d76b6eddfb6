#pragma once
// Pixels that elements paint on before they are shown.

#include <vector>

#include "include/core/SkSurface.h"
#include "platform/kernel/types.h"
#include "platform/mfc/values.h"

namespace Framework::UI::Elements {

// The part of an element that is painted, in its own coordinates: all of it may be larger than any memory. For
// the length of one paint. The memory is shared by all elements, for none needs its pixels afterwards.
class ScratchPixels {
public:
    explicit ScratchPixels(const CRect& part);
    ~ScratchPixels();
    ScratchPixels(const ScratchPixels&) = delete;
    ScratchPixels& operator=(const ScratchPixels&) = delete;

    const CRect& GetPart() const { return part; }
    SkCanvas* GetCanvas() const { return surface->getCanvas(); }
    void Show(HDC dc) const;
    void DrawTo(SkCanvas& canvas, CPoint corner) const;

private:
    const CRect part;
    std::vector<uint32_t> memory;
    sk_sp<SkSurface> surface;
};

// Copies a part of the surface to the context, where the surface's corner lies at `corner`. The surface stays
// writable without a copy.
void ShowPixels(SkSurface& surface, HDC dc, const CRect& rect, CPoint corner = CPoint());

}  // namespace Framework::UI::Elements
