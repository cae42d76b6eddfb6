#pragma once
// Off-screen surfaces on which elements are painted.

#include <vector>

#include "include/core/SkSurface.h"
#include "platform/kernel/types.h"
#include "platform/mfc/values.h"

namespace Framework::UI::Elements {

// A surface for painting a part of an element or picture, because the whole may be too large. The canvas uses
// the coordinates of the whole element or picture. Destroy the surface after painting, so that the next one
// can reuse its memory.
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

// Copies the part `rect` of the surface to the context. `corner`: where the surface's top left corner is in
// the context. Does not use makeImageSnapshot, which may copy the whole surface first.
void ShowPixels(SkSurface& surface, HDC dc, const CRect& rect, CPoint corner = CPoint());

}  // namespace Framework::UI::Elements
