#pragma once
// Pixels that elements paint on before they are shown.

#include <vector>

#include "include/core/SkSurface.h"
#include "platform/kernel/types.h"
#include "platform/mfc/values.h"

namespace Framework::UI::Elements {

// For the length of one paint. The memory is shared by all elements, for none needs its pixels afterwards.
class ScratchPixels {
public:
    explicit ScratchPixels(CSize size);
    ~ScratchPixels();
    ScratchPixels(const ScratchPixels&) = delete;
    ScratchPixels& operator=(const ScratchPixels&) = delete;

    SkCanvas* GetCanvas() const { return surface->getCanvas(); }
    void Show(HDC dc, const CRect& rect) const;
    void DrawTo(SkCanvas& canvas, CPoint corner) const;

private:
    std::vector<uint32_t> memory;
    sk_sp<SkSurface> surface;
};

// Copies a part of the surface to the same place of the context. The surface stays writable without a copy.
void ShowPixels(SkSurface& surface, HDC dc, const CRect& rect);

}  // namespace Framework::UI::Elements
