#include "platform/windows/desktop.h"
#include "platform/windows/display-link.h"
#include "platform/windows/input-internal.h"

#include <algorithm>

namespace TmsWindows {
namespace {

// Whether the window covers the point, which is in the coordinates of w.rect.
bool Covers(const Window& w, POINT p) {
    if (!PtInRect(&w.rect, p)) return false;
    const SkRegion* shape = w.extras ? w.extras->shape.get() : nullptr;
    return !shape || shape->contains(p.x - w.rect.left, p.y - w.rect.top);
}

int GetHitCode(HWND window, POINT screen) {
    return static_cast<int>(SendMessageW(
        window, WM_NCHITTEST, 0, MAKELPARAM(static_cast<UINT>(screen.x), static_cast<UINT>(screen.y))));
}

// Finds the window at a point: `w` or a window inside it. `p`: the point in client coordinates of the parent
// of `w`. The result has no window if `w` is transparent at the point, or was destroyed by a handler.
Hit HitBelow(const Window& w, POINT p, POINT screen) {
    const HWND window = w.handle;
    const POINT inside{p.x - w.rect.left - w.client.left, p.y - w.rect.top - w.client.top};
    const RECT clientArea{0, 0, w.client.right - w.client.left, w.client.bottom - w.client.top};
    if (w.top && PtInRect(&clientArea, inside)) {
        std::vector<HWND> candidates;
        for (const Window* child = w.top; child; child = child->below)
            if (child->Has(WS_VISIBLE) && !child->Has(WS_DISABLED) && Covers(*child, inside))
                candidates.push_back(child->handle);
        for (HWND candidate : candidates) {
            const Window* child = Find(candidate);  // a handler called before may have destroyed the child
            if (!child) continue;
            const Hit hit = HitBelow(*child, inside, screen);
            if (hit.window) return hit;
        }
    }
    const int code = GetHitCode(window, screen);
    return code == HTTRANSPARENT || !IsWindow(window) ? Hit{} : Hit{window, code};
}

}  // namespace

uint64_t pointedSurface = 0;

Hit HitTest(POINT screen) {
    std::vector<HWND> candidates;
    for (const Window* w = Desktop().top; w; w = w->below)
        if (w->Has(WS_VISIBLE) && !IsHiddenByDesktop(*w) && Covers(*w, screen))
            candidates.push_back(w->handle);
    // On Wayland, the position of a window relative to the window under the pointer may be unknown. Such
    // windows are tried last, because they may only seem to be at the point.
    std::ranges::stable_partition(candidates, [](HWND candidate) {
        return !IDisplay::Get().IsRelativePositionUnknown(pointedSurface, SurfaceId(*Find(candidate)));
    });
    for (HWND candidate : candidates) {
        const Window* w = Find(candidate);
        if (!w) continue;
        if (w->Has(WS_DISABLED)) {
            if (GetHitCode(candidate, screen) != HTTRANSPARENT) return {candidate, HTERROR};
            continue;
        }
        const Hit hit = HitBelow(*w, screen, screen);
        if (hit.window) return hit;
    }
    return {};
}

}  // namespace TmsWindows

using namespace TmsWindows;

HWND WindowFromPoint(POINT point) { return HitTest(point).window; }

HWND ChildWindowFromPointEx(HWND parent, POINT point, UINT flags) {
    const Window* w = Find(parent);
    RECT client;
    if (!w || !GetClientRect(parent, &client)) return nullptr;
    if (w != &Desktop() && !PtInRect(&client, point)) return nullptr;  // the desktop contains every point
    for (const Window* child = w->top; child; child = child->below) {
        const bool skipped = (flags & CWP_SKIPINVISIBLE && !child->Has(WS_VISIBLE)) ||
                             (flags & CWP_SKIPDISABLED && child->Has(WS_DISABLED)) ||
                             (flags & CWP_SKIPTRANSPARENT && child->HasEx(WS_EX_TRANSPARENT));
        if (!skipped && PtInRect(&child->rect, point)) return child->handle;
    }
    return parent;
}
