// The pixels of top-level windows, and the contexts that draw on them.
#include "platform/drawing/dc.h"
#include "platform/drawing/gdi.h"
#include "platform/drawing/pixels.h"
#include "platform/drawing/skia-version.h"
#include "platform/windows/display-link.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/queue-internal.h"
#include "platform/windows/screen.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace TmsWindows {
namespace {

// Takes a handle and looks the window up, because the context may be released long after it was
// made and its window may be gone by then. In that case the touched area is dropped.
void AddDirty(HWND window, const SkRegion& touched) {
    Window* w = Find(window);
    if (!w || !w->surface || touched.isEmpty()) return;
    w->surface->dirty.op(touched, SkRegion::kUnion_Op);
    ShowPixels(*w);
}

// Returns a context for the client area, or with `frame` for the whole window. `clip`: the part that may be
// drawn, in coordinates of the top-level window.
HDC MakeContext(Window& w, bool frame, SkRegion clip) {
    Window& top = TopLevel(w);
    const HWND topLevel = top.handle;
    const POINT origin = frame ? CornerInTop(w) : ClientInTop(w);
    // The surface may be larger than the window, see SurfaceOf, so the clip is what keeps drawing
    // out of the spare pixels at the right and the bottom.
    clip.op(SkIRect::MakeWH(top.Width(), top.Height()), SkRegion::kIntersect_Op);
    return TmsDrawing::MakeDC(
        {.surface = SurfaceOf(top).pixels,
         .origin = {origin.x, origin.y},
         .clip = std::move(clip),
         .onRelease = [topLevel](const SkRegion& touched) { AddDirty(topLevel, touched); }});
}

// For windows that cannot paint now: such a context only serves to measure texts.
HDC MakeEmptyContext() {
    // The surface is kept through a reference to a heap object, so no destructor runs at program
    // exit. One pixel is enough, and without `onRelease` nothing drawn here marks a window as
    // dirty.
    static sk_sp<SkSurface>& nothing =
        *new sk_sp<SkSurface>(SkSurfaces::Raster(SkImageInfo::MakeN32Premul(1, 1)));
    return TmsDrawing::MakeDC({.surface = nothing});
}

}  // namespace

// Creates the surface on first use and replaces it when the window has outgrown it; it does not
// shrink. For example, a window of 300x200 first gets exactly 300x200. At 310x200 it gets 566x456,
// and then no new surface is needed until the width exceeds 566 or the height 456.
Surface& SurfaceOf(Window& top) {
    if (!top.surface) top.surface = std::make_unique<Surface>();
    Surface& s = *top.surface;
    const bool fits = s.pixels && s.pixels->width() >= top.Width() && s.pixels->height() >= top.Height();
    if (fits) return s;
    // A window that grows gets a larger surface than it needs. Otherwise each step of a resize would need a
    // new one.
    const bool grows = s.pixels != nullptr;
    // This reference keeps the old pixels alive until they have been copied into the top left
    // corner of the new surface. Without the copy, a resize would lose everything that is not
    // repainted.
    const sk_sp<SkSurface> old = s.pixels;
    s.pixels = TmsDrawing::MakeSurface(std::max(top.Width(), 1) + (grows ? 256 : 0),
                                       std::max(top.Height(), 1) + (grows ? 256 : 0));
    if (SkPixmap pixels; old && old->peekPixels(&pixels)) s.pixels->writePixels(pixels, 0, 0);
    return s;
}

// Does nothing while FindWindowToPaint still finds a window, so that half-painted states don't
// reach the display. `dirty` keeps growing meanwhile, and a later call, such as the one in
// EndPaint, shows everything at once.
void ShowPixels(Window& w) {
    if (!IsTopLevel(w) || !w.Has(WS_VISIBLE) || !w.surface || w.surface->dirty.isEmpty() ||
        FindWindowToPaint(w))
        return;
    PresentPixels(w);
    w.surface->dirty.setEmpty();
}

// Moves pixels inside the surface. `to` is the target area in coordinates of the top-level window;
// the pixel at (x, y) comes from (x - dx, y - dy). The result is only marked as dirty, so the
// caller has to call ShowPixels.
void MovePixels(Window& top, const SkRegion& to, int dx, int dy) {
    SkPixmap pixels;
    if (to.isEmpty() || !top.surface || !top.surface->pixels || !top.surface->pixels->peekPixels(&pixels))
        return;
    // Source and target may overlap in any way, so the rows go through a copy.
    const SkIRect bounds = to.getBounds();
    std::vector<uint32_t> copy(static_cast<size_t>(bounds.width()) * static_cast<size_t>(bounds.height()));
    const SkIRect surface = pixels.bounds();
    const auto row = [&](int y) {
        return copy.data() + static_cast<size_t>(y - bounds.top()) * bounds.width();
    };
    const auto forEachRow = [&](auto&& function) {
        for (SkRegion::Iterator i(to); !i.done(); i.next()) {
            SkIRect r = i.rect();
            // Limits the target to the surface, and to the places whose source is on the surface
            // as well. With a surface 100 wide and dx = 10, columns 10 to 99 remain, which read
            // columns 0 to 89. Without this, the row copies would access memory outside the
            // pixels.
            if (!r.intersect(surface) || !r.intersect(surface.makeOffset(dx, dy))) continue;
            for (int y = r.top(); y < r.bottom(); ++y)
                function(r.left(), y, static_cast<size_t>(r.width()) * sizeof(uint32_t));
        }
    };
    // All rows are read before the second pass writes the first one. Both passes use the same
    // clipped rectangles, so each row that is written back has been filled here.
    forEachRow([&](int x, int y, size_t bytes) {
        std::memcpy(row(y) + x - bounds.left(), pixels.addr32(x - dx, y - dy), bytes);
    });
    forEachRow([&](int x, int y, size_t bytes) {
        std::memcpy(pixels.writable_addr32(x, y), row(y) + x - bounds.left(), bytes);
    });
    top.surface->dirty.op(to, SkRegion::kUnion_Op);
}

}  // namespace TmsWindows

using namespace TmsWindows;

HDC BeginPaint(HWND window, PAINTSTRUCT* paint) {
    Window* w = Find(window);
    if (!w || !w->parent || !paint) return nullptr;
    *paint = {};
    // The flag is cleared before the message is sent, so a nested BeginPaint in the handler does
    // not send WM_NCPAINT again. The handler may destroy the window, hence the new lookup.
    if (std::exchange(w->needsFramePaint, false)) {
        SendMessageW(window, WM_NCPAINT, 1);
        if (!(w = Find(window))) return nullptr;
    }
    const bool paintable = IsPaintable(*w) && !IsLocked(*w);
    const POINT origin = ClientInTop(*w);
    SkRegion region;
    // If the window cannot paint or is locked, `region` stays empty: the caller still gets a
    // context, but its clip lets nothing through.
    if (paintable) {
        region = std::exchange(w->update, SkRegion());
        InvalidatePaintedOver(*w, region);
        // Both branches turn client coordinates into those of the top-level window. If nothing was
        // rearranged since `update` was clipped, shifting it is enough. Otherwise covered parts
        // must be removed, and VisiblePart takes a region relative to the window's own corner,
        // hence the shift by `client` instead of `origin`.
        if (w->clippedAt == arrangementVersion) {
            region.translate(origin.x, origin.y);
        } else {
            region.translate(w->client.left, w->client.top);
            region = VisiblePart(*w, region, w->Has(WS_CLIPCHILDREN));
        }
    }
    w->update.setEmpty();
    const SkIRect bounds = region.getBounds();
    // Back to client coordinates: with the origin at (30, 50), bounds from (40, 60) to (80, 90)
    // become (10, 10) to (50, 40). An empty rectangle is not shifted, so it stays all zero. This
    // must precede the next line, which moves `region` away.
    paint->rcPaint = FromSk(bounds.isEmpty() ? bounds : bounds.makeOffset(-origin.x, -origin.y));
    paint->hdc = MakeContext(*w, false, std::move(region));
    // A handler that returns 0 has not erased the background, and `fErase` then tells the program
    // to do so. The handler may destroy the window, so `w` must not be used after this call.
    if (std::exchange(w->needsErase, false))
        paint->fErase = !SendMessageW(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(paint->hdc));
    return paint->hdc;
}

BOOL EndPaint(HWND window, const PAINTSTRUCT* paint) {
    if (!paint || !paint->hdc) return FALSE;
    TmsDrawing::FreeDC(paint->hdc);
    // AddDirty returns early if the context touched nothing. This call then still shows what
    // earlier contexts left waiting until the last window was painted.
    if (Window* w = Find(window)) ShowPixels(TopLevel(*w));
    return TRUE;
}

HDC GetDCEx(HWND window, HRGN clip, DWORD flags) {
    Window* w = window ? Find(window) : &Desktop();
    if (!w) return nullptr;
    const SkRegion* const given = TmsDrawing::GetRegion(clip);
    // The region is copied because `given` points into the object that the next line deletes. From
    // there on the handle belongs to this function, even on the paths that ignore the region.
    const std::optional<SkRegion> extra = given ? std::optional(*given) : std::nullopt;
    if (given) DeleteObject(clip);
    if (w == &Desktop()) return MakeScreenContext(flags & DCX_LOCKWINDOWUPDATE);
    const bool frame = flags & DCX_WINDOW;
    if (!w->parent || w->parent == &MessageRoot() || !IsPaintable(*w)) return MakeEmptyContext();
    SkRegion region = VisibleRegion(*w, frame, flags & DCX_CLIPCHILDREN);
    if (IsLocked(*w) && !(flags & DCX_LOCKWINDOWUPDATE)) {
        InvalidateAll(*w);  // what the caller draws now is lost, so the window has to paint again later
        region.setEmpty();
    }
    if (extra) {
        const POINT origin = frame ? CornerInTop(*w) : ClientInTop(*w);
        SkRegion moved = *extra;
        moved.translate(origin.x, origin.y);
        region.op(moved, flags & DCX_EXCLUDERGN ? SkRegion::kDifference_Op : SkRegion::kIntersect_Op);
    }
    return MakeContext(*w, frame, std::move(region));
}

// GetDCEx does not look at WS_CLIPCHILDREN itself, so the style is translated into the flag here.
HDC GetDC(HWND window) {
    const Window* w = Find(window);
    return GetDCEx(window, nullptr, w && w->Has(WS_CLIPCHILDREN) ? DCX_CLIPCHILDREN : 0);
}
HDC GetWindowDC(HWND window) { return GetDCEx(window, nullptr, DCX_WINDOW); }

int ReleaseDC(HWND, HDC dc) {
    if (!dc) return 0;
    TmsDrawing::FreeDC(dc);
    return 1;
}

// A window that cannot paint on its surface is asked to draw straight into `dc`. Otherwise pending
// painting is finished first, and then the surface is copied.
BOOL PrintWindow(HWND window, HDC dc, UINT flags) {
    Window* w = Find(window);
    if (!w || !w->parent || !dc) return FALSE;
    if (!IsPaintable(*w)) {
        SendMessageW(window, WM_PRINT, reinterpret_cast<WPARAM>(dc),
                     PRF_CLIENT | PRF_ERASEBKGND | PRF_CHILDREN);
        return TRUE;
    }
    PaintNow(window);
    if (!(w = Find(window))) return FALSE;
    const bool clientOnly = flags & PW_CLIENTONLY;
    // Neither way passes DCX_CLIPCHILDREN, so the pixels of child windows are copied, too.
    const HDC source = clientOnly ? GetDCEx(window, nullptr, 0) : GetWindowDC(window);
    const SkISize size = clientOnly ? ClientArea(*w).size() : SkISize{w->Width(), w->Height()};
    const BOOL done = BitBlt(dc, 0, 0, size.width(), size.height(), source, 0, 0, SRCCOPY);
    ReleaseDC(window, source);
    return done;
}

// On success the handle is used up: the window keeps a copy and the region is deleted. On failure
// the caller still owns it. A null handle removes the shape.
int SetWindowRgn(HWND window, HRGN regionHandle, BOOL redraw) {
    Window* w = Find(window);
    const SkRegion* region = TmsDrawing::GetRegion(regionHandle);
    if (!w || !w->parent || (regionHandle && !region)) return 0;
    // Must be made before the shape changes, since Update needs the earlier state. The version
    // rises in between, so that regions clipped for the old shape are clipped again.
    const Picture before(*w, redraw ? SWP_NOCOPYBITS : SWP_NOREDRAW);
    w->Extras().shape = region ? std::make_unique<SkRegion>(*region) : nullptr;
    ++arrangementVersion;
    before.Update(*w);
    if (IsTopLevel(*w)) UpdateOnDisplay(*w);
    DeleteObject(regionHandle);
    return 1;
}

BOOL SetLayeredWindowAttributes(HWND window, COLORREF key, BYTE alpha, DWORD flags) {
    Window* w = Find(window);
    if (!w || !w->HasEx(WS_EX_LAYERED)) return FALSE;
    WindowExtras& e = w->Extras();
    e.layered = flags;
    if (flags & LWA_COLORKEY) e.key = key;
    if (flags & LWA_ALPHA) e.alpha = alpha;
    if (IsTopLevel(*w)) UpdateOnDisplay(*w);
    return TRUE;
}

// Moves the pixels that are visible both before and after the scroll, and collects the rest in
// `uncovered`. Example: in a fully visible client area of 100x100 with dy = -10, `kept` becomes
// rows 0 to 89 and `uncovered` rows 90 to 99.
int ScrollWindowEx(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip, HRGN updateRegion,
                   RECT* updateRect, UINT flags) {
    Window* w = Find(window);
    if (!w || !w->parent) return ERRORREGION;
    SkIRect area = ClientArea(*w), limit = area;
    if (scroll && !area.intersect(ToSk(*scroll))) area.setEmpty();
    if (clip && !limit.intersect(ToSk(*clip))) limit.setEmpty();
    SkIRect touched = area;
    touched.join(area.makeOffset(dx, dy));
    if (!touched.intersect(limit)) return NULLREGION;

    // The part that still has to be painted moves along with the pixels.
    SkRegion pendingUpdate = w->update;
    pendingUpdate.op(area, SkRegion::kIntersect_Op);
    pendingUpdate.translate(dx, dy);
    pendingUpdate.op(touched, SkRegion::kIntersect_Op);
    SkRegion uncovered(touched);
    // If this block is skipped, no pixels move and all of `touched` counts as uncovered.
    if (IsPaintable(*w) && !IsComposited(*w)) {
        const POINT origin = ClientInTop(*w);
        SkRegion visible = VisibleRegion(*w, false, !(flags & SW_SCROLLCHILDREN));
        visible.op(touched.makeOffset(origin.x, origin.y), SkRegion::kIntersect_Op);
        SkRegion kept = visible;
        kept.translate(dx, dy);
        kept.op(visible, SkRegion::kIntersect_Op);
        kept.op(area.makeOffset(origin.x + dx, origin.y + dy), SkRegion::kIntersect_Op);
        MovePixels(TopLevel(*w), kept, dx, dy);
        kept.translate(-origin.x, -origin.y);
        uncovered.op(kept, SkRegion::kDifference_Op);
    }
    // The pixels moved from places that were still waiting to be painted are out of date, so their
    // new places have to be painted as well.
    uncovered.op(pendingUpdate, SkRegion::kUnion_Op);
    if (flags & SW_SCROLLCHILDREN)
        for (HWND child : Children(*w)) {
            const Window* c = Find(child);
            // Without a scroll rectangle all children move, even those outside the client area.
            // SWP_NOREDRAW is enough because their pixels were moved above together with those of
            // the parent.
            if (c && (!scroll || SkIRect::Intersects(ToSk(c->rect), area)))
                SetWindowPos(child, nullptr, c->rect.left + dx, c->rect.top + dy, 0, 0,
                             SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOREDRAW);
        }
    if (!(w = Find(window))) return ERRORREGION;
    if (flags & SW_INVALIDATE)
        Invalidate(*w, uncovered,
                   (flags & SW_ERASE ? RDW_ERASE : 0) | (flags & SW_SCROLLCHILDREN ? RDW_ALLCHILDREN : 0));
    if (SkRegion* region = TmsDrawing::GetRegion(updateRegion)) *region = uncovered;
    if (updateRect) *updateRect = FromSk(uncovered.getBounds());
    ShowPixels(TopLevel(*w));
    return uncovered.isEmpty() ? NULLREGION : uncovered.isRect() ? SIMPLEREGION : COMPLEXREGION;
}

BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip) {
    // With a scroll rectangle the children stay where they are; without one they move along.
    return ScrollWindowEx(window, dx, dy, scroll, clip, nullptr, nullptr,
                          SW_INVALIDATE | SW_ERASE | (scroll ? 0 : SW_SCROLLCHILDREN)) != ERRORREGION;
}
