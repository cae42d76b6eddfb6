#pragma once
// The update regions of windows, and the pixels of their surfaces.

#include "platform/windows/system.h"

namespace TmsWindows {

inline SkIRect ToSk(const RECT& r) { return SkIRect::MakeLTRB(r.left, r.top, r.right, r.bottom); }
inline RECT FromSk(const SkIRect& r) { return {r.left(), r.top(), r.right(), r.bottom()}; }
inline SkIRect ClientArea(const Window& w) {
    return SkIRect::MakeWH(w.client.right - w.client.left, w.client.bottom - w.client.top);
}
// Whether the rectangles intersect; false if one is empty. Inline, because invalidating a window may call it
// for each of its children.
inline bool Touches(const SkIRect& a, const RECT& b) {
    return a.fLeft < b.right && b.left < a.fRight && a.fTop < b.bottom && b.top < a.fBottom &&
           b.left < b.right && b.top < b.bottom && !a.isEmpty();
}
POINT CornerInTop(const Window& w);  // in coordinates of the top-level window
POINT ClientInTop(const Window& w);

// Returns the visible part of the window, with or without its frame, in coordinates of the top-level window.
// Parts behind other top-level windows count as visible, and without `clipChildren` also parts behind
// children.
SkRegion VisibleRegion(const Window& w, bool frame, bool clipChildren);
// Returns the visible part of the region, in coordinates of the top-level window. `region` is relative to the
// corner of `w`.
SkRegion VisiblePart(const Window& w, SkRegion region, bool clipChildren);
// Whether the window and all its parents are visible and have their redrawing on.
bool IsPaintable(const Window& w);

void Invalidate(Window& w, const SkRegion& region, UINT flags);  // client coordinates, RDW_ flags
void InvalidateAll(Window& w);
// Invalidates those children that the window is about to paint over.
void InvalidatePaintedOver(Window& w, const SkRegion& region);
void InvalidateFrame(Window& w);  // caption, borders and scroll bars only
// Marks the frame for painting, even while redrawing is off. Otherwise the frame could stay outdated: when
// programs switch redrawing on, many invalidate only the client area.
void MarkFrameForPainting(Window& w);
HWND FindWindowToPaint(Window& w);  // the next window to paint: `w` or one inside it; null: none
void PaintNow(HWND window);         // the window and its children
bool IsComposited(const Window& w);
bool IsLocked(const Window& w);
Window* LockedWindow();  // set by LockWindowUpdate; null: none
// Passes the dirty pixels to the display, unless `topLevel` or a window in it is about to paint.
void ShowPixels(Window& topLevel);

Surface& SurfaceOf(Window& topLevel);
void MovePixels(Window& topLevel, const SkRegion& to, int dx, int dy);

// Remembers the position and the visible part of a window before it is moved, resized, shown, hidden or
// restacked. Afterwards `Update` moves the pixels along where possible, and invalidates only what has to be
// painted again.
class Picture {
public:
    Picture(const Window& w, UINT flags);  // SWP_ flags
    void Update(Window& w) const;

private:
    void UpdateTopLevel(Window& w) const;
    SkRegion MoveKeptPixels(const Window& w, const SkRegion& visibleNow) const;

    UINT flags;
    HWND parent = nullptr, topLevel = nullptr;
    SkRegion visible;
    POINT corner;
    RECT rect, client;
    bool shown = false;
};

}  // namespace TmsWindows
