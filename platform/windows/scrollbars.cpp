// The scroll bars in the frames of windows. Calls for scroll bars that are windows themselves (SB_CTL) are
// passed on to those windows.
#include "platform/drawing/gdi.h"
#include "platform/windows/desktop.h"
#include "platform/windows/frame.h"
#include "platform/windows/input.h"
#include "platform/windows/loops.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/scroll-target.h"

#include <algorithm>
#include <limits>

namespace TmsWindows {
namespace {

// Keeps, draws and operates the scroll bars in window frames. Their state lies in the window's
// extras; Geometry turns it into pixels for both painting and hit tests. TrackScrollBar runs an
// inner loop while the button is held, and DragThumb or RepeatWhileHeld sends WM_HSCROLL or
// WM_VSCROLL. The stored position changes only when a handler sets it, for instance through
// SetScrollInfo. Handlers may destroy the window, so the loops look it up again after messages.
ScrollBarPainter scrollBarPainter = nullptr;

constexpr DWORD StyleOf(int bar) { return bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL; }

// Creates the extras if the window has none. Code that only reads falls back on a default
// ScrollBar instead.
ScrollBar& BarOf(Window& w, int bar) { return w.Extras().bars[bar == SB_VERT ? 1 : 0]; }

// The geometry of a bar, measured along its length.
struct Geometry {
    bool vertical;
    RECT rect;
    // Offsets count from the start of the bar, so `thumbStart` includes the first arrow. A
    // `thumbLength` of 0 means that there is no thumb.
    int arrow, thumbStart = 0, thumbLength = 0;

    Geometry(const Window& w, int bar) : vertical(bar == SB_VERT), rect(ScrollBarRect(w, bar)) {
        // On a very short bar the arrows share the length, so the track cannot become negative.
        arrow = std::min(GetSystemMetrics(vertical ? SM_CYVSCROLL : SM_CXHSCROLL), Length() / 2);
        const ScrollBar defaults, &s = w.extras ? w.extras->bars[vertical ? 1 : 0] : defaults;
        // In 64 bits, because the distance between two int limits may not fit into an int.
        const int64_t range = int64_t{s.max} - s.min + 1;
        const int track = Length() - 2 * arrow;
        if (s.LastPosition() <= s.min || range <= 0 || track <= 0) return;
        const int smallest = std::min(GetSystemMetrics(SM_CXHTHUMB) / 2, track);
        // The thumb takes the same share of the track as the page takes of the range: track 200,
        // range 100 and page 20 give 40 pixels. Without a page it gets a fixed length.
        thumbLength =
            s.page ? std::max(static_cast<int>(track * int64_t{s.page} / range), smallest) : smallest * 2;
        thumbLength = std::min(thumbLength, track);
        // During a drag the thumb follows the pointer, even if the program does not update its
        // position. With track 200, thumb 40, minimum 0, last position 80 and position 40, it
        // starts 160 * 40 / 80 = 80 pixels after the arrow.
        const int64_t position = int64_t{s.tracking ? s.track : s.position} - s.min;
        thumbStart =
            arrow + static_cast<int>((track - thumbLength) * position / (int64_t{s.LastPosition()} - s.min));
    }

    int Length() const { return vertical ? rect.bottom - rect.top : rect.right - rect.left; }
    // Takes offsets along the bar and returns a rectangle across its full thickness.
    RECT Part(int from, int to) const {
        return vertical ? RECT{rect.left, rect.top + from, rect.right, rect.top + to}
                        : RECT{rect.left + from, rect.top, rect.left + to, rect.bottom};
    }
    int Along(POINT p) const { return vertical ? p.y - rect.top : p.x - rect.left; }

    // Takes an offset from the start of the bar. With arrows of 17, length 234 and the thumb from
    // 97 to 137, offset 50 gives SB_PAGEUP, 100 SB_THUMBTRACK and 150 SB_PAGEDOWN. The codes for
    // up and down also serve for left and right.
    WORD CodeAt(int at) const {
        if (at < arrow) return SB_LINEUP;
        if (at >= Length() - arrow) return SB_LINEDOWN;
        if (thumbLength && at >= thumbStart && at < thumbStart + thumbLength) return SB_THUMBTRACK;
        return at < thumbStart ? SB_PAGEUP : SB_PAGEDOWN;
    }
    // The inverse of the calculation of `thumbStart`, rounded to the nearest position. Starts
    // beyond the track are clamped, so a drag past its end gives the first or last position.
    int PositionFor(int start, const ScrollBar& s) const {
        const int room = Length() - 2 * arrow - thumbLength;
        if (room <= 0) return s.min;
        const int64_t at = std::clamp(start - arrow, 0, room), range = int64_t{s.LastPosition()} - s.min;
        return static_cast<int>(s.min + (at * range + room / 2) / room);
    }
};

// Only 16 bits of the position fit into the message: 70000 arrives as 4464. Handlers get the full
// number from GetScrollInfo with SIF_TRACKPOS.
void Notify(HWND window, int bar, WORD code, int position = 0) {
    SendMessageW(window, bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL,
                 MAKEWPARAM(code, static_cast<UINT>(position)), 0);
}

void Repaint(HWND window) {
    if (Window* w = Find(window)) InvalidateFrame(*w);
}

void Clamp(ScrollBar& s) {
    // A page is at most the whole range: 50 becomes 10 for a range from 0 to 9.
    s.page = static_cast<UINT>(std::min<int64_t>(s.page, std::max<int64_t>(int64_t{s.max} - s.min + 1, 0)));
    // The minimum is applied last, so it wins if the last position lies below it.
    s.position = std::max(s.min, std::min(s.position, s.LastPosition()));
}

// Shows the bar only while there is something to scroll. With SIF_DISABLENOSCROLL the bar is disabled instead
// of hidden.
void ShowWhenNeeded(HWND window, int bar, UINT mask) {
    // The window must exist. `s` must not be used after ShowScrollBar, which can cause messages to
    // be sent.
    Window* w = Find(window);
    ScrollBar& s = BarOf(*w, bar);
    const bool needed = s.LastPosition() > s.min;
    // This applies whichever other fields are set, and replaces the state that EnableScrollBar has
    // stored.
    if (mask & SIF_DISABLENOSCROLL) {
        s.arrows = needed ? ESB_ENABLE_BOTH : ESB_DISABLE_BOTH;
        ShowScrollBar(window, bar, TRUE);
    } else if (mask & (SIF_RANGE | SIF_PAGE)) {
        // A call that sets only the position does not get here, so it leaves the visibility alone.
        ShowScrollBar(window, bar, needed);
    }
}

// Drags the thumb until the mouse button is released. Escape, or the loss of the capture, puts it back.
void DragThumb(InnerLoop& loop, HWND window, int bar, int grip) {
    const auto moveTo = [&](int position) {
        Window* const w = Find(window);
        // Stores the new position before the message goes out, so that a handler that asks for the
        // track position gets it. An unchanged position causes neither painting nor a message.
        if (!w || std::exchange(BarOf(*w, bar).track, position) == position) return;
        Repaint(window);
        Notify(window, bar, SB_THUMBTRACK, position);
    };
    const int start = BarOf(*Find(window), bar).track;
    // The capture is checked before waiting for a message, so the loop ends as soon as a handler
    // has taken it away.
    for (MSG message; GetCapture() == window && loop.Next(message);) {
        Window* w = Find(window);
        if (!w) return;
        const bool released = message.message == WM_LBUTTONUP;
        if (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE) break;
        // Everything else is handled as usual, so that painting and timers go on during the drag.
        if (message.message != WM_MOUSEMOVE && !released) {
            TranslateMessage(&message);
            DispatchMessageW(&message);
            continue;
        }
        // Computed anew for each move, because a handler may have changed the range, the page or
        // the size of the window.
        const Geometry g(*w, bar);
        const POINT origin = Origin(*w);
        // `grip` is the distance from the start of the thumb to the point where it was seized, so
        // the thumb does not jump. Seized at 100 with its start at 97, the thumb starts at 117
        // when the pointer is at 120.
        const int position =
            g.PositionFor(g.Along({message.pt.x - origin.x, message.pt.y - origin.y}) - grip, BarOf(*w, bar));
        moveTo(position);
        if (!released) continue;
        if ((w = Find(window))) BarOf(*w, bar).tracking = false;
        // Returns past the reset below, so a released thumb stays where it is.
        return Notify(window, bar, SB_THUMBPOSITION, position);
    }
    moveTo(start);
}

// The caller has already sent the first step. The next follows after 400 ms, then one every 50 ms.
void RepeatWhileHeld(InnerLoop& loop, HWND window, int bar, WORD code) {
    constexpr UINT firstDelay = 400, nextDelay = 50;
    UINT_PTR timer = SetTimer(nullptr, 0, firstDelay, nullptr);
    for (MSG message; GetCapture() == window && loop.Next(message);) {
        const Window* w = Find(window);
        if (!w || message.message == WM_LBUTTONUP) break;
        // The timer has no window, so its messages are recognised by a null window and the id from
        // SetTimer.
        if (message.message == WM_TIMER && !message.hwnd && message.wParam == timer) {
            KillTimer(nullptr, timer);
            timer = SetTimer(nullptr, 0, nextDelay, nullptr);
            POINT p;
            GetCursorPos(&p);
            const POINT origin = Origin(*w);
            const Geometry g(*w, bar);
            const POINT inside{p.x - origin.x, p.y - origin.y};
            // Repeats only while the pointer is over the same part. Paging thus pauses once the
            // thumb has reached the pointer, and goes on if the pointer leaves the thumb again on
            // the same side.
            if (PtInRect(&g.rect, inside) && g.CodeAt(g.Along(inside)) == code) Notify(window, bar, code);
        } else if (message.message != WM_MOUSEMOVE) {
            TranslateMessage(&message);
            DispatchMessageW(&message);
        }
    }
    KillTimer(nullptr, timer);
}

}  // namespace

RECT ScrollBarRect(const Window& w, int bar) {
    const int across = GetSystemMetrics(bar == SB_VERT ? SM_CXVSCROLL : SM_CYHSCROLL);
    // A handler of WM_NCCALCSIZE may have left no room for the bar, although the window has the style.
    const RECT frame = FrameInsets(w.style, w.exStyle);
    // The result is relative to the window, not to the screen. With width 300, a right frame of 4
    // and a bar of 17, the client area must end at 279 or before; otherwise the rectangle is
    // empty.
    if (bar == SB_VERT && w.Has(WS_VSCROLL) && w.Width() - frame.right - w.client.right >= across)
        return {w.client.right, w.client.top, w.client.right + across, w.client.bottom};
    if (bar == SB_HORZ && w.Has(WS_HSCROLL) && w.Height() - frame.bottom - w.client.bottom >= across)
        return {w.client.left, w.client.bottom, w.client.right, w.client.bottom + across};
    return {};
}

// Null brings back the plain drawing in PaintScrollBar.
void SetScrollBarPainter(ScrollBarPainter painter) { scrollBarPainter = painter; }

void PaintScrollBar(HDC dc, const Window& w, int bar) {
    const Geometry g(w, bar);
    if (IsRectEmpty(&g.rect)) return;
    const ScrollBar defaults, &s = w.extras ? w.extras->bars[bar == SB_VERT ? 1 : 0] : defaults;
    const UINT disabled = s.arrows;
    // A bar with both directions disabled shows no thumb, even if its range would allow one.
    const bool hasThumb = g.thumbLength && disabled != ESB_DISABLE_BOTH;
    if (scrollBarPainter) {
        const RECT thumb = hasThumb ? g.Part(g.thumbStart, g.thumbStart + g.thumbLength) : RECT{};
        return scrollBarPainter(w.handle, dc,
                                {g.vertical, s.tracking, g.rect, thumb, (disabled & ESB_DISABLE_LTUP) != 0,
                                 (disabled & ESB_DISABLE_RTDN) != 0});
    }
    FillRect(dc, &g.rect, GetSysColorBrush(COLOR_SCROLLBAR));
    if (hasThumb) {
        RECT thumb = g.Part(g.thumbStart, g.thumbStart + g.thumbLength);
        InflateRect(&thumb, g.vertical ? -4 : 0, g.vertical ? 0 : -4);
        FillRect(dc, &thumb, GetSysColorBrush(COLOR_BTNSHADOW));
    }
    const struct {
        RECT rect;
        int direction;
        UINT bit;
    } arrows[] = {{g.Part(0, g.arrow), 1, ESB_DISABLE_LTUP},
                  {g.Part(g.Length() - g.arrow, g.Length()), -1, ESB_DISABLE_RTDN}};
    for (const auto& [r, direction, bit] : arrows) {
        const int x = (r.left + r.right) / 2, y = (r.top + r.bottom) / 2;
        const HBRUSH brush = GetSysColorBrush(disabled & bit ? COLOR_GRAYTEXT : COLOR_BTNTEXT);
        for (int i = 0; i < 4; ++i) {  // draws a triangle, line by line
            // `i` = 0 is the tip, one pixel wide, and `i` = 3 the base of seven pixels. A
            // direction of 1 puts the tip towards the start of the bar, -1 towards its end.
            const int along = (i - 2) * direction;
            const RECT line = g.vertical ? RECT{x - i, y + along, x + i + 1, y + along + 1}
                                         : RECT{x + along, y - i, x + along + 1, y + i + 1};
            FillRect(dc, &line, brush);
        }
    }
}

// `screen` is in screen coordinates, and the window must exist. Returns only when the user has
// finished.
void TrackScrollBar(HWND window, int bar, POINT screen) {
    Window* w = Find(window);
    const Geometry g(*w, bar);
    const POINT origin = Origin(*w);
    const int at = g.Along({screen.x - origin.x, screen.y - origin.y});
    const WORD code = g.CodeAt(at);
    ScrollBar& s = BarOf(*w, bar);
    // The track on either side is disabled together with its arrow, and the thumb together with
    // the second one. A press on a disabled part sends nothing, not even SB_ENDSCROLL.
    const UINT bit = code == SB_LINEUP || code == SB_PAGEUP ? ESB_DISABLE_LTUP : ESB_DISABLE_RTDN;
    if (s.arrows == ESB_DISABLE_BOTH || s.arrows & bit) return;
    InnerLoop loop;
    SetCapture(window);
    if (code == SB_THUMBTRACK) {
        s.tracking = true;
        // DragThumb takes this as the position to return to, so it must be set before the call.
        s.track = s.position;
        DragThumb(loop, window, bar, at - g.thumbStart);
    } else {
        Notify(window, bar, code);
        RepeatWhileHeld(loop, window, bar, code);
    }
    // Another window may have taken the capture meanwhile, and must keep it.
    if (GetCapture() == window) ReleaseCapture();
    if ((w = Find(window))) BarOf(*w, bar).tracking = false;
    Repaint(window);
    // Comes last however the operation ended, also after Escape.
    Notify(window, bar, SB_ENDSCROLL);
}

}  // namespace TmsWindows

using namespace TmsWindows;

int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw) {
    Window* w = Find(window);
    if (!w || !info) return 0;
    if (bar == SB_CTL)
        return static_cast<int>(SendMessageW(window, SBM_SETSCROLLINFO, static_cast<WPARAM>(redraw),
                                             reinterpret_cast<LPARAM>(info)));
    ScrollBar& s = BarOf(*w, bar);
    if (info->fMask & SIF_RANGE) {
        s.min = info->nMin;
        // A maximum below the minimum is raised to it: 10 to 5 becomes 10 to 10.
        s.max = std::max(info->nMin, info->nMax);
    }
    if (info->fMask & SIF_PAGE) s.page = info->nPage;
    if (info->fMask & SIF_POS) s.position = info->nPos;
    // Clamps once after all fields are stored, so a position that fits only the new range is
    // accepted when both come in one call.
    Clamp(s);
    // Copied now, because showing or hiding the bar can run handlers that change the bar or
    // destroy the window.
    const int position = s.position;
    ShowWhenNeeded(window, bar, info->fMask);
    if (redraw) Repaint(window);
    return position;
}

int GetScrollTarget(HWND window, int bar, int code, int place, int line, int page) {
    switch (code) {
        case SB_LINEUP:
            // Steps are not limited to the range here; SetScrollInfo does that when the position
            // is set.
            return place - line;
        case SB_LINEDOWN:
            return place + line;
        case SB_PAGEUP:
            return place - page;
        case SB_PAGEDOWN:
            return place + page;
        case SB_TOP:
            return 0;
        case SB_BOTTOM:
            return std::numeric_limits<int>::max();
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION: {
            SCROLLINFO info{.fMask = SIF_TRACKPOS};  // the message has only 16 bits of the position
            GetScrollInfo(window, bar, &info);
            return info.nTrackPos;
        }
        default:
            return place;
    }
}

BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info) {
    const Window* w = Find(window);
    if (!w || !info) return FALSE;
    if (bar == SB_CTL) return SendMessageW(window, SBM_GETSCROLLINFO, 0, reinterpret_cast<LPARAM>(info)) != 0;
    const ScrollBar defaults, &s = w->extras ? w->extras->bars[bar == SB_VERT ? 1 : 0] : defaults;
    if (info->fMask & SIF_RANGE) {
        info->nMin = s.min;
        info->nMax = s.max;
    }
    if (info->fMask & SIF_PAGE) info->nPage = s.page;
    if (info->fMask & SIF_POS) info->nPos = s.position;
    // Outside a drag, this is the same as the position.
    if (info->fMask & SIF_TRACKPOS) info->nTrackPos = s.tracking ? s.track : s.position;
    // Gives the requested bits and not 1, so test it against 0. A mask without a known bit counts
    // as failure.
    return info->fMask & SIF_ALL;
}

int SetScrollPos(HWND window, int bar, int position, BOOL redraw) {
    const int old = GetScrollPos(window, bar);
    const SCROLLINFO info{.fMask = SIF_POS, .nPos = position};
    SetScrollInfo(window, bar, &info, redraw);
    return old;
}

int GetScrollPos(HWND window, int bar) {
    SCROLLINFO info{.fMask = SIF_POS};
    GetScrollInfo(window, bar, &info);
    return info.nPos;
}

// The present page and position are adjusted to the new range. The result tells only whether the
// window exists.
BOOL SetScrollRange(HWND window, int bar, int min, int max, BOOL redraw) {
    const SCROLLINFO info{.fMask = SIF_RANGE, .nMin = min, .nMax = max};
    SetScrollInfo(window, bar, &info, redraw);
    return IsWindow(window);
}

// Either pointer may be null. Both targets stay untouched on failure.
BOOL GetScrollRange(HWND window, int bar, int* min, int* max) {
    SCROLLINFO info{.fMask = SIF_RANGE};
    if (!GetScrollInfo(window, bar, &info)) return FALSE;
    if (min) *min = info.nMin;
    if (max) *max = info.nMax;
    return TRUE;
}

BOOL ShowScrollBar(HWND window, int bar, BOOL show) {
    Window* w = Find(window);
    if (!w) return FALSE;
    if (bar == SB_CTL) {
        ShowWindow(window, show ? SW_SHOW : SW_HIDE);
        return TRUE;
    }
    const DWORD bits = bar == SB_BOTH ? WS_HSCROLL | WS_VSCROLL : StyleOf(bar);
    const DWORD style = show ? w->style | bits : w->style & ~bits;
    // Avoids laying out the frame again when nothing changes, as SetScrollInfo gets here with each
    // new range.
    if (style == w->style) return TRUE;
    w->style = style;
    // SWP_FRAMECHANGED has the client area calculated anew, which makes or removes the room for
    // the bar.
    SetWindowPos(window, nullptr, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    return TRUE;
}

BOOL EnableScrollBar(HWND window, UINT bar, UINT arrows) {
    Window* w = Find(window);
    if (!w) return FALSE;
    if (bar == SB_CTL) return SendMessageW(window, SBM_ENABLE_ARROWS, arrows) != 0;
    // The result is TRUE only if the state of at least one bar changed, so FALSE does not have to
    // mean failure.
    bool changed = false;
    for (UINT each : {SB_HORZ, SB_VERT})
        if (bar == each || bar == SB_BOTH)
            changed |= std::exchange(BarOf(*w, static_cast<int>(each)).arrows, arrows) != arrows;
    if (changed) Repaint(window);
    return changed;
}
