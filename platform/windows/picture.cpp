// What moving, sizing, showing, hiding and restacking do to the pixels.
#include "platform/windows/painting-internal.h"

#include <algorithm>

namespace TmsWindows {
namespace {

// Invalidates an uncovered region in the client area of `parent`. The region is in coordinates of the
// top-level window.
void Expose(Window& parent, SkRegion region) {
    // `region` arrives relative to the top-level window, but Invalidate gets it relative to the
    // client area of `parent`, hence the shift. RDW_ALLCHILDREN includes siblings that the window
    // had covered.
    if (region.isEmpty() || !parent.parent) return;
    const POINT origin = ClientInTop(parent);
    region.translate(-origin.x, -origin.y);
    Invalidate(parent, region, RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

}  // namespace

// Records the window before a change; Update then compares this record with the window after it.
// `shown` stays false if the window had no pixels to keep or uncover, and the other fields then
// keep their defaults.
Picture::Picture(const Window& w, UINT flags) : flags(flags) {
    if (flags & SWP_NOREDRAW || !w.parent || w.parent == &MessageRoot() || !IsPaintable(w)) return;
    shown = true;
    // Kept as a handle, because Update has to look the former parent up again and skips it if it
    // is not found.
    parent = w.parent->handle;
    topLevel = TopLevel(const_cast<Window&>(w)).handle;
    corner = CornerInTop(w);
    rect = w.rect;
    client = w.client;
    // Stays empty for a top-level window, so Update exposes nothing behind one that gets hidden or
    // becomes a child.
    if (!IsTopLevel(w)) visible = VisibleRegion(w, true, false);
}

void Picture::Update(Window& w) const {
    if (flags & SWP_NOREDRAW) return;
    const bool showsNow = w.parent != &MessageRoot() && IsPaintable(w);
    if (!shown && showsNow) return InvalidateAll(w);
    if (!shown) return MarkFrameForPainting(w);
    if (showsNow && IsTopLevel(w) && topLevel == w.handle) return UpdateTopLevel(w);

    // A hidden window has an empty region now, so its whole former area counts as uncovered. After
    // a change of parent nothing is kept: the old area is exposed in the old parent and the new
    // one is painted afresh.
    const SkRegion visibleNow = showsNow ? VisibleRegion(w, true, false) : SkRegion();
    const bool staysInside = showsNow && TopLevel(w).handle == topLevel && w.parent->handle == parent;
    const SkRegion kept = staysInside ? MoveKeptPixels(w, visibleNow) : SkRegion();
    // For example, an unobstructed child spanning x 10 to 30 moves to 20 to 40. Its pixels are all
    // kept, 10 to 20 is uncovered, and `appeared` is empty.
    SkRegion uncovered = visible, appeared = visibleNow;
    if (staysInside) uncovered.op(visibleNow, SkRegion::kDifference_Op);
    appeared.op(kept, SkRegion::kDifference_Op);
    if (Window* p = Find(parent)) Expose(*p, uncovered);
    if (appeared.isEmpty()) return;
    const POINT origin = ClientInTop(w);
    appeared.translate(-origin.x, -origin.y);
    Invalidate(w, appeared, RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

// Moves the pixels along with the window. Returns the part that need not be painted again.
SkRegion Picture::MoveKeptPixels(const Window& w, const SkRegion& visibleNow) const {
    const POINT now = CornerInTop(w);
    const int dx = now.x - corner.x, dy = now.y - corner.y;
    const bool sameSize = w.Width() == rect.right - rect.left && w.Height() == rect.bottom - rect.top;
    const bool moved = dx || dy;
    // Only the stacking or the surroundings changed, so the pixels are already in place. This is
    // tested before SWP_NOCOPYBITS, which therefore doesn't force a repaint here.
    if (sameSize && w.client == client && !moved) {
        SkRegion kept = visible;
        kept.op(visibleNow, SkRegion::kIntersect_Op);
        return kept;
    }
    if (flags & SWP_NOCOPYBITS || IsComposited(w)) return {};
    SkRegion kept = visible;
    if (!sameSize || w.client != client) {
        const UINT style = w.windowClass->style;
        const int width = w.client.right - w.client.left, height = w.client.bottom - w.client.top;
        const int oldWidth = client.right - client.left, oldHeight = client.bottom - client.top;
        if ((style & CS_HREDRAW && width != oldWidth) || (style & CS_VREDRAW && height != oldHeight))
            return {};
        // The old client pixels would no longer line up with the frame.
        if (w.client.left != client.left || w.client.top != client.top) return {};
        // Keeps only the client area common to both sizes, at its old place; the frame is painted
        // again. From 100x50 to 80x70, 80x50 remains.
        kept.op(SkIRect::MakeXYWH(corner.x + client.left, corner.y + client.top, std::min(width, oldWidth),
                                  std::min(height, oldHeight)),
                SkRegion::kIntersect_Op);
    }
    kept.translate(dx, dy);
    // Clipping after the shift keeps the copy off windows that now lie above. MovePixels thus gets
    // the destination region, not the source.
    kept.op(visibleNow, SkRegion::kIntersect_Op);
    if (moved) MovePixels(TopLevel(const_cast<Window&>(w)), kept, dx, dy);
    return kept;
}

// Repaints what has changed in the top-level window `w`. The windows behind it need no repainting, because
// each top-level window has its own surface.
void Picture::UpdateTopLevel(Window& w) const {
    // A mere move needs no painting.
    if (w.Width() == rect.right - rect.left && w.Height() == rect.bottom - rect.top && w.client == client)
        return;
    const int width = w.client.right - w.client.left, height = w.client.bottom - w.client.top;
    const int oldWidth = client.right - client.left, oldHeight = client.bottom - client.top;
    const UINT style = w.windowClass->style;
    const bool repaintAll = flags & SWP_NOCOPYBITS || w.client.left != client.left ||
                            w.client.top != client.top || (style & CS_HREDRAW && width != oldWidth) ||
                            (style & CS_VREDRAW && height != oldHeight) || IsComposited(w);
    if (repaintAll) return InvalidateAll(w);
    // In client coordinates the window begins at a negative offset, so subtracting the common
    // client area leaves the frame and any newly gained strips.
    SkRegion appeared(SkIRect::MakeXYWH(-w.client.left, -w.client.top, w.Width(), w.Height()));
    appeared.op(SkIRect::MakeWH(std::min(width, oldWidth), std::min(height, oldHeight)),
                SkRegion::kDifference_Op);
    Invalidate(w, appeared, RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

}  // namespace TmsWindows
