#include "platform/windows/screen.h"

#include "platform/drawing/dc.h"
#include "platform/drawing/skia-version.h"
#include "platform/mfc/values.h"
#include "platform/windows/desktop.h"
#include "platform/windows/painting-internal.h"

#include <cstring>

namespace TmsWindows {
namespace {

// The pixels of the whole screen. They are updated only when a device context for the screen is requested.
// Even then, only the areas that have changed are copied. The request must be fast, because most callers only
// want to measure text and need no pixels.
struct Screen {
    sk_sp<SkSurface> pixels;
    SkIRect bounds = SkIRect::MakeEmpty();
    SkRegion stale;
};
Screen& TheScreen() {
    static Screen& screen = *new Screen;
    return screen;
}

SkIRect DesktopBounds() {
    return SkIRect::MakeXYWH(GetSystemMetrics(SM_XVIRTUALSCREEN), GetSystemMetrics(SM_YVIRTUALSCREEN),
                             GetSystemMetrics(SM_CXVIRTUALSCREEN), GetSystemMetrics(SM_CYVIRTUALSCREEN));
}

bool IsOnScreen(const Window& w) {
    // Leaves out layered windows, such as drag images. Otherwise, a program that draws on the screen would
    // draw on the drag image instead of the window below it.
    const bool isLayered = w.extras && w.extras->layered;
    return w.Has(WS_VISIBLE) && !w.Has(WS_MINIMIZE) && !isLayered && w.surface && w.surface->pixels;
}

// Copies pixels from a window to the screen, or back.
void Copy(const SkPixmap& from, const SkPixmap& to, SkIRect rect, SkIPoint fromOrigin, SkIPoint toOrigin) {
    if (!rect.intersect(from.bounds().makeOffset(fromOrigin)) ||
        !rect.intersect(to.bounds().makeOffset(toOrigin)))
        return;
    for (int y = rect.top(); y < rect.bottom(); ++y)
        std::memcpy(to.writable_addr32(rect.left() - toOrigin.x(), y - toOrigin.y()),
                    from.addr32(rect.left() - fromOrigin.x(), y - fromOrigin.y()),
                    static_cast<size_t>(rect.width()) * sizeof(uint32_t));
}

// Divides the region among the windows that are seen there. Calls `function` for each of them, with its
// pixels and its part of the region.
template <typename Function>
void ForEachWindowIn(SkRegion region, Function&& function) {
    for (HWND window : TopLevelWindows()) {
        Window* w = Find(window);
        if (!w || !IsOnScreen(*w)) continue;
        const SkIRect rect = ToSk(w->rect);
        SkRegion part = region;
        if (!part.op(rect, SkRegion::kIntersect_Op)) continue;
        region.op(rect, SkRegion::kDifference_Op);
        SkPixmap pixels;
        if (w->surface->pixels->peekPixels(&pixels)) function(*w, pixels, part);
    }
}

void RefreshStalePixels(Screen& screen) {
    const SkIRect bounds = DesktopBounds();
    if (!screen.pixels || screen.bounds != bounds) {
        screen.bounds = bounds;
        screen.pixels = SkSurfaces::Raster(SkImageInfo::MakeN32Premul(bounds.width(), bounds.height()));
        screen.stale.setRect(bounds);
    }
    SkPixmap target;
    if (screen.stale.isEmpty() || !screen.pixels || !screen.pixels->peekPixels(&target)) return;
    const SkIPoint origin = bounds.topLeft();
    ForEachWindowIn(std::exchange(screen.stale, SkRegion()),
                    [&](Window& w, const SkPixmap& pixels, const SkRegion& part) {
                        for (SkRegion::Iterator i(part); !i.done(); i.next())
                            Copy(pixels, target, i.rect(), {w.rect.left, w.rect.top}, origin);
                    });
}

void WriteBack(SkRegion touched) {
    Screen& screen = TheScreen();
    SkPixmap source;
    if (touched.isEmpty() || !screen.pixels || !screen.pixels->peekPixels(&source)) return;
    const SkIPoint origin = screen.bounds.topLeft();
    touched.translate(origin.x(), origin.y());
    ForEachWindowIn(std::move(touched), [&](Window& w, const SkPixmap& pixels, const SkRegion& part) {
        for (SkRegion::Iterator i(part); !i.done(); i.next())
            Copy(source, pixels, i.rect(), origin, {w.rect.left, w.rect.top});
        SkRegion changed = part;
        changed.translate(-w.rect.left, -w.rect.top);
        w.surface->dirty.op(changed, SkRegion::kUnion_Op);
        ShowPixels(w);
    });
}

}  // namespace

void ScreenChanged(const RECT& rect) {
    Screen& screen = TheScreen();
    if (screen.pixels && !IsRectEmpty(&rect)) screen.stale.op(ToSk(rect), SkRegion::kUnion_Op);
}

HDC MakeScreenContext(bool overLocked) {
    Screen& screen = TheScreen();
    RefreshStalePixels(screen);
    SkRegion clip(SkIRect::MakeSize(screen.bounds.size()));
    if (const Window* locked = overLocked ? nullptr : LockedWindow()) {
        const SkIRect rect = ToSk(ScreenRect(*locked));
        clip.op(rect.makeOffset(-screen.bounds.left(), -screen.bounds.top()), SkRegion::kDifference_Op);
    }
    return TmsDrawing::MakeDC({.surface = screen.pixels,
                               .origin = {-screen.bounds.left(), -screen.bounds.top()},
                               .clip = std::move(clip),
                               .onRelease = WriteBack});
}

}  // namespace TmsWindows
