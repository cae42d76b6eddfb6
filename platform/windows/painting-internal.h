#pragma once
// Update regions and the pixels behind them.

#include "platform/windows/system.h"

namespace TmsWindows {

inline SkIRect ToSk(const RECT& r) { return SkIRect::MakeLTRB(r.left, r.top, r.right, r.bottom); }
inline RECT FromSk(const SkIRect& r) { return {r.left(), r.top(), r.right(), r.bottom()}; }
inline SkIRect ClientArea(const Window& w) {
    return SkIRect::MakeWH(w.client.right - w.client.left, w.client.bottom - w.client.top);
}
// Asked of every sibling and child at every step; neither may be empty for a yes.
inline bool Touches(const SkIRect& a, const RECT& b) {
    return a.fLeft < b.right && b.left < a.fRight && a.fTop < b.bottom && b.top < a.fBottom &&
           b.left < b.right && b.top < b.bottom && !a.isEmpty();
}
POINT CornerInTop(const Window& w);  // the window's corner from that of its top-level window
POINT ClientInTop(const Window& w);

// What of the window's frame and client area, or of its client area alone, nothing covers. In the coordinates
// of the top-level window.
SkRegion VisibleRegion(const Window& w, bool frame, bool clipChildren);
SkRegion VisiblePart(const Window& w, SkRegion region,
                     bool clipChildren);  // of a region from the window's corner
bool IsPaintable(const Window& w);  // shown, and neither it nor anything above has its redrawing switched off

void Invalidate(Window& w, const SkRegion& region, UINT flags);  // client coordinates, RDW_ flags
void InvalidateAll(Window& w);
void InvalidatePaintedOver(Window& w,
                           const SkRegion& region);  // children that the window is about to paint over
void InvalidateFrame(Window& w);                     // caption, borders and scroll bars only
HWND FindOwing(Window& w);
void PaintNow(HWND window);  // it and what lies below
bool IsComposited(const Window& w);
bool IsLocked(const Window& w);
Window* LockedWindow();             // LockWindowUpdate
void ShowPixels(Window& topLevel);  // once nothing in it is owed any more

Surface& SurfaceOf(Window& topLevel);
void MovePixels(Window& topLevel, const SkRegion& to, int dx, int dy);

// The picture of a window before it moves, grows, shows, hides or changes its place in the order. Afterwards
// it is moved along, and only what has come to light is painted.
class Picture {
public:
    Picture(const Window& w, UINT flags);  // SWP_ flags
    void Update(Window& w) const;

private:
    void UpdateTopLevel(Window& w) const;
    SkRegion Kept(const Window& w, const SkRegion& visibleNow) const;

    UINT flags;
    HWND parent = nullptr, topLevel = nullptr;
    SkRegion visible;
    POINT corner;
    RECT rect, client;
    bool shown = false;
};

}  // namespace TmsWindows
