// Determines which windows have to paint, and which parts of them. Their pixels are in surfaces.cpp.
#include "platform/drawing/dc.h"
#include "platform/drawing/gdi.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/queue-internal.h"
#include "platform/windows/reset.h"

#include <algorithm>

namespace TmsWindows {
namespace {

HWND lockedWindow = nullptr;  // set by LockWindowUpdate

// Returns the outermost window with WS_EX_COMPOSITED among `w` and its parents, or null. All its children are
// painted as one picture, from bottom to top.
Window* CompositedRoot(const Window& w) {
    // The loop goes on to the top after a match, so the last match, the outermost window, wins.
    Window* root = nullptr;
    for (const Window* n = &w; n; n = n->parent)
        if (n->HasEx(WS_EX_COMPOSITED)) root = const_cast<Window*>(n);
    return root;
}

SkRegion Translated(const SkRegion& region, int dx, int dy) {
    SkRegion moved;
    region.translate(dx, dy, &moved);
    return moved;
}

// Removes from the region what the window covers. `origin`: the zero point of the region, in client
// coordinates of the parent of `w`.
void Subtract(SkRegion& region, const Window& w, bool composited, POINT origin) {
    // In a composited picture, a transparent window covers nothing: what is below it shows through.
    if (!w.Has(WS_VISIBLE) || (composited && w.HasEx(WS_EX_TRANSPARENT))) return;
    // `w.rect` is relative to the client area of the parent. Subtracting `origin` brings it into
    // the coordinates of the region.
    const SkIRect rect = ToSk(w.rect).makeOffset(-origin.x, -origin.y);
    if (!SkIRect::Intersects(region.getBounds(), rect)) return;
    if (!w.extras || !w.extras->shape) {
        region.op(rect, SkRegion::kDifference_Op);
        return;
    }
    // The shape is relative to the corner of the window. Only the shape covers what is below, not
    // the whole rectangle.
    region.op(Translated(*w.extras->shape, rect.left(), rect.top()), SkRegion::kDifference_Op);
}

// Keeps the rule that above a marked window all parents are marked too. That is why the loop may
// stop at the first marked one, and why searches may skip an unmarked window with everything in
// it. Code that clears a mark must not leave a marked window below it.
void MarkMayNeedPaint(Window& w) {
    for (Window* n = &w; n && !n->mayNeedPaint; n = n->parent) n->mayNeedPaint = true;
}

void AddClipped(SkRegion& update, const SkRegion& region, const SkIRect& within) {
    // A single rectangle is the simple case. If the update region already contains it, the union
    // is saved.
    if (region.isRect()) {
        SkIRect r = region.getBounds();
        if (r.intersect(within) && !update.contains(r)) update.op(r, SkRegion::kUnion_Op);
        return;
    }
    SkRegion clipped;
    if (clipped.op(region, within, SkRegion::kIntersect_Op)) update.op(clipped, SkRegion::kUnion_Op);
}

// The region is in client coordinates, where the window starts at a negative point: with a client
// area at (4, 24), the corner is (-4, -24). Only the bounds are tested, so a region of several
// parts may count as touching the frame although none of its parts does.
bool TouchesFrame(const Window& w, const SkRegion& region) {
    SkIRect touched = region.getBounds();
    return touched.intersect(SkIRect::MakeXYWH(-w.client.left, -w.client.top, w.Width(), w.Height())) &&
           !ClientArea(w).contains(touched);
}

void MarkInvalid(Window& w, const SkRegion& region, UINT flags);

// Goes down the tree together with MarkInvalid, each calling the other. Children that are hidden
// or have their redrawing off are left out with all that is in them.
void MarkChildrenInvalid(Window& w, const SkRegion& region, UINT flags) {
    for (Window* child = w.top; child; child = child->below) {
        if (!child->Has(WS_VISIBLE) || child->redrawOff) continue;
        if (!Touches(region.getBounds(), child->rect)) continue;
        // The bounds of a complex region can touch a child that lies in one of its gaps.
        if (region.isComplex() && !region.intersects(ToSk(child->rect))) continue;
        MarkInvalid(
            *child,
            Translated(region, -child->rect.left - child->client.left, -child->rect.top - child->client.top),
            flags);
    }
}

void MarkInvalid(Window& w, const SkRegion& region, UINT flags) {
    const SkIRect client = ClientArea(w);
    if (SkIRect::Intersects(region.getBounds(), client)) {
        AddClipped(w.update, region, client);
        // The added part may be covered by other windows, so the earlier clipping no longer holds.
        w.clippedAt = 0;
        w.needsErase |= (flags & RDW_ERASE) != 0;
        MarkMayNeedPaint(w);
    }
    if (flags & RDW_FRAME && TouchesFrame(w, region)) {
        w.needsFramePaint = true;
        MarkMayNeedPaint(w);
    }
    // Without WS_CLIPCHILDREN the window paints over its children, frames included, so they have to paint
    // anew.
    const bool paintsOver = !w.Has(WS_CLIPCHILDREN);
    // RDW_NOCHILDREN takes precedence over all else. Otherwise the children are included if the
    // window paints over them or if RDW_ALLCHILDREN asks for it.
    if (flags & RDW_NOCHILDREN || (!paintsOver && !(flags & RDW_ALLCHILDREN))) return;
    MarkChildrenInvalid(w, region, paintsOver ? flags | RDW_ERASE | RDW_FRAME : flags);
}

void ClearUpdateRegions(Window& w) {
    w.update.setEmpty();
    w.needsErase = w.needsFramePaint = false;
    // No mark here means none below, so there is nothing to clear in the children.
    if (!w.mayNeedPaint) return;
    w.mayNeedPaint = false;
    for (Window* child = w.top; child; child = child->below) ClearUpdateRegions(*child);
}

// Whether the window still has to paint. Drops covered parts from its update region: they are invalidated
// again when they are uncovered.
bool StillNeedsPaint(Window& w) {
    // A pending frame decides at once, without clipping the update region.
    if (w.needsFramePaint) return true;
    if (w.update.isEmpty()) return false;
    // Since the last clipping neither the arrangement of the windows nor the update region has
    // changed, so the costly part can be skipped.
    if (w.clippedAt == arrangementVersion) return true;
    const POINT origin = ClientInTop(w);
    // VisiblePart takes a region relative to the window corner and returns it relative to the
    // top-level window, hence the two shifts. With the client area at (4, 24) and the corner at
    // (50, 30), the point (0, 0) goes to (4, 24), then to (54, 54), and back to (0, 0).
    w.update.translate(w.client.left, w.client.top);
    w.update = VisiblePart(w, w.update, w.Has(WS_CLIPCHILDREN));
    w.update.translate(-origin.x, -origin.y);
    w.clippedAt = arrangementVersion;
    if (w.update.isEmpty()) w.needsErase = false;
    return !w.update.isEmpty();
}

// Lists parents before their children and siblings from bottom to top, so that upper windows paint
// last. It keeps handles, because painting one window may destroy another.
void CollectWindowsToPaint(Window& w, std::vector<HWND>& toPaint) {
    if (!w.mayNeedPaint || !w.Has(WS_VISIBLE) || w.redrawOff || w.handle == lockedWindow) return;
    if (StillNeedsPaint(w)) toPaint.push_back(w.handle);
    for (Window* child = w.bottom; child; child = child->above) CollectWindowsToPaint(*child, toPaint);
}

// Returns the first window that needs to paint, or null. Skips windows that are locked or have their
// redrawing off. If only such windows may still need to paint, sets `hasBlocked`.
HWND SearchWindowToPaint(Window& w, bool& hasBlocked) {
    if (!w.mayNeedPaint) return nullptr;
    // A hidden window has nothing to paint, so its regions and those inside it are dropped.
    if (!w.Has(WS_VISIBLE)) {
        ClearUpdateRegions(w);
        return nullptr;
    }
    // The marks stay, so that the window is found once it is unlocked or its redrawing is on
    // again.
    if (w.redrawOff || w.handle == lockedWindow) {
        hasBlocked = true;
        return nullptr;
    }
    if (StillNeedsPaint(w)) return w.handle;
    // Counted separately from `hasBlocked`, which may already be true because of a sibling and
    // must not keep the mark of this window alive.
    bool hasBlockedBelow = false;
    for (Window* child = w.bottom; child; child = child->above)
        if (const HWND found = SearchWindowToPaint(*child, hasBlockedBelow)) return found;
    // Nothing below can paint now. The mark goes unless something blocked still waits there, and
    // later searches skip this part of the tree.
    w.mayNeedPaint = hasBlockedBelow;
    hasBlocked |= hasBlockedBelow;
    return nullptr;
}

}  // namespace

POINT CornerInTop(const Window& w) {
    POINT p;
    // Ends at the top-level window, whose parent is the desktop, the one window without a parent.
    // For a top-level window the result is therefore (0, 0).
    for (const Window* n = &w; n->parent && n->parent->parent; n = n->parent) {
        p.x += n->rect.left + n->parent->client.left;
        p.y += n->rect.top + n->parent->client.top;
    }
    return p;
}

POINT ClientInTop(const Window& w) {
    const POINT corner = CornerInTop(w);
    return {corner.x + w.client.left, corner.y + w.client.top};
}

SkRegion VisiblePart(const Window& w, SkRegion region, bool clipChildren) {
    const bool composited = CompositedRoot(w);
    if (clipChildren)
        for (const Window* child = w.top; child; child = child->below)
            Subtract(region, *child, composited, {-w.client.left, -w.client.top});
    // The loop below goes from `w` up through its parents. `origin` is the corner of `w`, relative to the
    // corner of the window that the loop has reached.
    POINT origin;
    for (const Window* n = &w;; n = n->parent) {
        // Shapes of the parents cut the region as well, not just the one of `w`.
        if (n->extras && n->extras->shape)
            region.op(Translated(*n->extras->shape, -origin.x, -origin.y), SkRegion::kIntersect_Op);
        if (!n->parent || !n->parent->parent || region.isEmpty()) break;
        origin.x += n->rect.left;
        origin.y += n->rect.top;
        // `above` leads to siblings nearer to the viewer, and only those can cover the window. The
        // loop ends before the siblings of the top-level window are reached.
        for (const Window* sibling = n->above; sibling; sibling = sibling->above)
            Subtract(region, *sibling, composited, origin);
        // A child shows only inside the client area of its parent. The test with the bounds saves
        // the intersection if nothing sticks out.
        const SkIRect area = ClientArea(*n->parent).makeOffset(-origin.x, -origin.y);
        if (!area.contains(region.getBounds())) region.op(area, SkRegion::kIntersect_Op);
        origin.x += n->parent->client.left;
        origin.y += n->parent->client.top;
    }
    // `origin` is now the corner of `w` in the top-level window. If the loop ended early, the
    // region is empty and the shift has no effect.
    region.translate(origin.x, origin.y);
    return region;
}

SkRegion VisibleRegion(const Window& w, bool frame, bool clipChildren) {
    return VisiblePart(w, SkRegion(frame ? SkIRect::MakeWH(w.Width(), w.Height()) : ToSk(w.client)),
                       clipChildren);
}

bool IsPaintable(const Window& w) {
    for (const Window* n = &w; n; n = n->parent)
        if (!n->Has(WS_VISIBLE) || n->redrawOff) return false;
    return true;
}

void Invalidate(Window& w, const SkRegion& region, UINT flags) {
    // A request for a window that cannot paint now is dropped and not kept for later.
    // MarkFrameForPainting exists for frames that must not be lost this way.
    if (region.isEmpty() || !w.parent || !IsPaintable(w)) return;
    Window* root = CompositedRoot(w);
    if (!root) return MarkInvalid(w, region, flags);
    // In a composited picture the root has to paint everything in the area anew, so the region
    // moves to the root's client coordinates and the flags of the caller give way to the full set.
    const POINT from = ClientInTop(w), to = ClientInTop(*root);
    SkRegion area = Translated(region, from.x - to.x, from.y - to.y);
    if (flags & RDW_NOCHILDREN) {
        // The root invalidates everything in the area it is given. To spare the children, the
        // parts they cover are cut out beforehand.
        area = VisiblePart(w, Translated(region, w.client.left, w.client.top), true);
        area.translate(-to.x, -to.y);
    }
    MarkInvalid(*root, area, RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

void InvalidateAll(Window& w) {
    const SkIRect all = SkIRect::MakeXYWH(-w.client.left, -w.client.top, w.Width(), w.Height());
    Invalidate(w, SkRegion(all), RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

void InvalidatePaintedOver(Window& w, const SkRegion& region) {
    if (!w.Has(WS_CLIPCHILDREN) && w.top && !region.isEmpty())
        MarkChildrenInvalid(w, region, RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

void MarkFrameForPainting(Window& w) {
    const SkIRect client = ClientArea(w);
    // If the client area is as large as the window, there is no frame to paint.
    if (!IsShown(w) || !w.parent || (client.width() == w.Width() && client.height() == w.Height())) return;
    w.needsFramePaint = true;
    MarkMayNeedPaint(w);
}

void InvalidateFrame(Window& w) {
    if (!IsPaintable(w)) return MarkFrameForPainting(w);  // the window paints its frame as soon as it can
    const SkIRect client = ClientArea(w);
    // In a composited picture, what lies below the frame has to be painted too. Invalidate
    // therefore gets the ring around the client area and passes it to the root.
    if (CompositedRoot(w) && !IsTopLevel(w)) {
        SkRegion frame(SkIRect::MakeXYWH(-w.client.left, -w.client.top, w.Width(), w.Height()));
        frame.op(client, SkRegion::kDifference_Op);
        return Invalidate(w, frame, RDW_FRAME);
    }
    MarkFrameForPainting(w);
}

// If only the frame has to be painted, paints it without a WM_PAINT. False: the client area has to be
// painted.
static bool PaintFrameAlone(HWND window) {
    // The caller must have just found that the window exists and needs painting. An empty update
    // region then means that the frame is what is left.
    Window* w = Find(window);
    if (!w->update.isEmpty()) return false;
    // Cleared before the message is sent, so that a frame invalidated by the handler is not
    // forgotten.
    w->needsFramePaint = false;
    SendMessageW(window, WM_NCPAINT, 1);
    if ((w = Find(window))) ShowPixels(TopLevel(*w));
    return true;
}

HWND FindWindowToPaint(Window& w) {
    bool hasBlocked = false;
    return SearchWindowToPaint(w, hasBlocked);
}

bool TakePaint(MSG* message, const Filter& filter) {
    if (!filter.TakesMessage(WM_PAINT)) return false;
    HWND window = nullptr;
    // Each window that needs just its frame is painted on the spot. The search then starts anew,
    // even with the lookup of the filter's window, because the handler may have changed the tree.
    for (;;) {
        Window* within = filter.window ? Find(filter.window) : &Desktop();
        window = within ? FindWindowToPaint(*within) : nullptr;
        if (!window) return false;
        if (!PaintFrameAlone(window)) break;
    }
    *message = {.hwnd = window, .message = WM_PAINT, .time = static_cast<DWORD>(Now()), .pt = PointerPoint()};
    // The update region is left as it is, so WM_PAINT comes again until something validates the
    // window.
    return true;
}

void PaintNow(HWND window) {
    Window* w = Find(window);
    if (!w || !w->parent || !IsPaintable(*w)) return;
    Window* root = CompositedRoot(*w);  // the root's children are painted as one picture
    std::vector<HWND> toPaint;
    CollectWindowsToPaint(root ? *root : *w, toPaint);
    // Every handler may destroy, hide or validate windows further down the list, so each one is
    // checked again right before its turn.
    for (HWND each : toPaint) {
        Window* n = Find(each);
        if (n && IsPaintable(*n) && StillNeedsPaint(*n) && !PaintFrameAlone(each))
            SendMessageW(each, WM_PAINT);
    }
}

void ResetPainting() { lockedWindow = nullptr; }

bool IsLocked(const Window& w) { return lockedWindow && IsSameOrBelow(&w, Find(lockedWindow)); }
Window* LockedWindow() { return Find(lockedWindow); }
bool IsComposited(const Window& w) { return CompositedRoot(w); }

}  // namespace TmsWindows

using namespace TmsWindows;

BOOL RedrawWindow(HWND window, const RECT* rect, HRGN regionHandle, UINT flags) {
    Window* w = window ? Find(window) : &Desktop();
    if (!w) return FALSE;
    if (!w->parent) {
        // Without a window, or for the desktop, the request goes to all top-level windows in full:
        // a given rectangle or region is not passed on.
        for (HWND each : TopLevelWindows()) RedrawWindow(each, nullptr, nullptr, flags | RDW_ALLCHILDREN);
        return TRUE;
    }
    SkRegion region(rect ? ToSk(*rect) : ClientArea(*w));
    // A region takes precedence over a rectangle. With neither, the client area is meant.
    if (const SkRegion* given = TmsDrawing::GetRegion(regionHandle)) region = *given;
    if (flags & RDW_INVALIDATE) {
        Invalidate(*w, region, flags);
        // The client area alone does not reach the frame, so a request for the whole window has to
        // add it.
        if (flags & RDW_FRAME && !rect && !regionHandle) InvalidateFrame(*w);
    }
    if (flags & RDW_VALIDATE) {
        w->update.op(region, SkRegion::kDifference_Op);
        if (flags & RDW_NOFRAME) w->needsFramePaint = false;
        if (w->update.isEmpty()) w->needsErase = false;
        if (flags & RDW_ALLCHILDREN && !rect && !regionHandle) ClearUpdateRegions(*w);
        // An update region may have held back finished pixels. Once it is gone they can be shown.
        ShowPixels(TopLevel(*w));
    }
    if (flags & RDW_NOERASE) w->needsErase = false;
    // Comes last, so that the painting sees the result of the other flags.
    if (flags & (RDW_UPDATENOW | RDW_ERASENOW)) PaintNow(window);
    return TRUE;
}

BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase) {
    return RedrawWindow(window, rect, nullptr, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}
BOOL InvalidateRgn(HWND window, HRGN region, BOOL erase) {
    return RedrawWindow(window, nullptr, region, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}
BOOL ValidateRect(HWND window, const RECT* rect) {
    // Unlike InvalidateRect, this refuses a null window instead of applying to all of them.
    return IsWindow(window) && RedrawWindow(window, rect, nullptr, RDW_VALIDATE | RDW_NOCHILDREN);
}
BOOL UpdateWindow(HWND window) {
    return IsWindow(window) && RedrawWindow(window, nullptr, nullptr, RDW_UPDATENOW);
}

BOOL GetUpdateRect(HWND window, RECT* rect, BOOL) {
    Window* w = Find(window);
    // StillNeedsPaint is also true if only the frame is due, so the update region is tested
    // separately. The call also clips that region, and the caller gets visible parts only.
    const bool needsPaint = w && w->parent && IsPaintable(*w) && StillNeedsPaint(*w) && !w->update.isEmpty();
    if (rect) *rect = needsPaint ? FromSk(w->update.getBounds()) : RECT{};
    return needsPaint;
}

int GetUpdateRgn(HWND window, HRGN region, BOOL erase) {
    const bool needsPaint = GetUpdateRect(window, nullptr, erase);
    SkRegion* result = TmsDrawing::GetRegion(region);
    if (!result) return ERRORREGION;
    *result = needsPaint ? Find(window)->update : SkRegion();
    return result->isEmpty() ? NULLREGION : result->isRect() ? SIMPLEREGION : COMPLEXREGION;
}

BOOL LockWindowUpdate(HWND window) {
    if (!window) {
        const HWND former = std::exchange(lockedWindow, nullptr);
        return former != nullptr;
    }
    // There is one lock for all windows: a second one fails until a call with null has released
    // the first.
    if (lockedWindow || !IsWindow(window)) return FALSE;
    lockedWindow = window;
    return TRUE;
}
