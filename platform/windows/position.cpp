// The position, size and order of windows: SetWindowPos, and what is based on it.
#include "platform/windows/desktop.h"
#include "platform/windows/frame.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/system.h"

#include <algorithm>

namespace TmsWindows {

// Keeps each window's rectangle, client area and place in the z-order, and answers questions about
// coordinates. A change goes through MoveTo, which lets Apply do the work and then sends
// WM_WINDOWPOSCHANGED if something changed; a deferred batch does the same in two passes. Apply
// completes the request, lets the window edit it, drops what would change nothing, and then
// updates order, rectangle, client area, picture and activation in that order. Window rectangles
// are relative to the parent's client area, and client areas to their own window's corner.
// Handlers run in between and may destroy the window, so it is looked up again by handle after
// messages.
POINT Origin(const Window& w) {
    POINT p{w.rect.left, w.rect.top};
    // Adds the corner and client offset of each ancestor. A child at (5, 6) in a parent at (100,
    // 50) whose client area starts at (8, 30) gives (113, 86), plus what ancestors further out
    // add.
    for (const Window* n = w.parent; n; n = n->parent) {
        p.x += n->rect.left + n->client.left;
        p.y += n->rect.top + n->client.top;
    }
    return p;
}

POINT ClientOrigin(const Window& w) {
    const POINT p = Origin(w);
    return {p.x + w.client.left, p.y + w.client.top};
}

RECT ScreenRect(const Window& w) {
    const POINT p = Origin(w);
    return {p.x, p.y, p.x + w.Width(), p.y + w.Height()};
}

namespace {

// A window also counts as topmost if an owner up its chain is, so the dialogs of a topmost window
// stay in front with it.
bool IsTopmost(const Window& w) {
    const Window* n = &w;
    while (n->owner && !n->HasEx(WS_EX_TOPMOST)) n = n->owner;
    return n->HasEx(WS_EX_TOPMOST);
}

// Corrects `above`, the window below which `w` will be placed, so that topmost windows stay in front of all
// others.
Window* AdjustForTopmost(const Window& w, Window* above) {
    // Ends as the lowest topmost window other than `w`, or null if there is none. Null as `above`
    // means the very front.
    Window* lastTopmost = nullptr;
    // Searches all windows: a change of style or owner may make a window topmost without moving it to the
    // front.
    for (Window* n = Desktop().top; n; n = n->below)
        if (n != &w && IsTopmost(*n)) lastTopmost = n;
    // A topmost window may go below another topmost one, but if `above` is an ordinary window it
    // stops right behind the last topmost one.
    if (IsTopmost(w)) return above && !IsTopmost(*above) ? lastTopmost : above;
    // An ordinary window goes at the earliest right behind the last topmost one. With topmost A
    // and B in front of C, asking for the front or for a place below A gives the place below B;
    // below C stays as it is.
    return !above || (IsTopmost(*above) && above != lastTopmost) ? lastTopmost : above;
}

// Places `w` below `above` and then brings the windows it owns in front of it again, recursively,
// because each move may leave further owned windows behind.
void Restack(Window& w, Window* above) {
    Unlink(w);
    Link(w, Desktop(), AdjustForTopmost(w, above));
    // Collected first, since moving windows while following the `below` links would lead the loop
    // astray.
    std::vector<Window*> owned;  // owned windows that lie below `w`: they have to move above it
    for (Window* n = w.below; n; n = n->below)
        if (n->owner == &w) owned.push_back(n);
    // `w.above` is read anew for each window, so each lands directly in front of `w` and behind
    // the one moved before. W, A, B, with A and B owned by W, becomes A, B, W.
    for (Window* n : owned) Restack(*n, w.above);
}

// Recurses to the outermost owner first. Each nearer owner is then placed in front of the one
// before, and the window itself follows last.
void RaiseOwners(Window& w, Window* above) {
    if (!w.owner) return;
    RaiseOwners(*w.owner, above);
    Restack(*w.owner, above);
}

// Changes the z-order. False: it is the same as before.
bool ChangeOrder(Window& w, HWND insertAfter, bool withOwners) {
    // Only top-level windows take part in the topmost order, so the style bit of child windows
    // stays untouched.
    if (IsTopLevel(w)) {
        if (insertAfter == HWND_TOPMOST) w.exStyle |= WS_EX_TOPMOST;
        if (insertAfter == HWND_NOTOPMOST || insertAfter == HWND_BOTTOM) w.exStyle &= ~WS_EX_TOPMOST;
    }
    const bool toTop =
        insertAfter == HWND_TOP || insertAfter == HWND_TOPMOST || insertAfter == HWND_NOTOPMOST;
    // Null now means the front if `toTop` is set; otherwise it means that the given window was not
    // found.
    Window* after = toTop ? nullptr : insertAfter == HWND_BOTTOM ? w.parent->bottom : Find(insertAfter);
    // A window can't be linked below itself. Using its upper neighbour keeps it where it is, for
    // instance if it is at the bottom already.
    if (after == &w) after = w.above;
    if (!toTop && (!after || after->parent != w.parent)) return false;
    // Restacking may also move owners, owned windows and questions. Comparing the complete order
    // before and after catches a change in any of them.
    const std::vector<HWND> before = IsTopLevel(w) ? TopLevelWindows() : std::vector<HWND>();
    if (!IsTopLevel(w)) {
        // Child windows have no owners or topmost rules to observe, so comparing the upper
        // neighbour is enough to see whether the order changes.
        if (w.above == after) return false;
        Unlink(w);
        Link(w, *w.parent, after);
        return true;
    }
    // Invisible windows and those placed with HWND_TOPMOST do not raise their owners. Otherwise a tooltip
    // would raise its owner when it is created and when it is shown.
    if (withOwners && toTop && insertAfter != HWND_TOPMOST && w.Has(WS_VISIBLE)) RaiseOwners(w, nullptr);
    Restack(w, after);
    // A window that a question blocks must not cover it. The questions are raised from the
    // outermost to the innermost, so the innermost ends in front.
    if (IsBlockedByQuestion(w))
        for (const HWND question : GetQuestions()) Restack(*Find(question), nullptr);
    return TopLevelWindows() != before;
}

RECT Moved(const RECT& r, int dx, int dy) { return {r.left + dx, r.top + dy, r.right + dx, r.bottom + dy}; }

}  // namespace

void PlaceOnTop(Window& w) { ChangeOrder(w, HWND_TOP, true); }

// Asks the window through WM_NCCALCSIZE where its client area lies and stores the answer relative
// to the window's corner. `w->rect` must already hold the new rectangle, while `oldRect` is the
// former one.
void CalculateClient(HWND window, const RECT& oldRect, WINDOWPOS* position) {
    Window* w = Find(window);
    if (!w) return;
    // The handler gets the new window rectangle, the old one and the old client area, all in the
    // parent's coordinates; hence the old client area is shifted by the old corner.
    NCCALCSIZE_PARAMS parameters{.rgrc = {w->rect, oldRect, Moved(w->client, oldRect.left, oldRect.top)},
                                 .lppos = position};
    SendMessageW(window, WM_NCCALCSIZE, TRUE, reinterpret_cast<LPARAM>(&parameters));
    w = Find(window);
    if (!w) return;
    // The handler has replaced the first rectangle by the client area. With the window at left =
    // 100, an answer of 108 is stored as 8.
    RECT client = Moved(parameters.rgrc[0], -w->rect.left, -w->rect.top);
    // A frame larger than the window would give a negative size; the client area becomes empty
    // instead.
    client.right = std::max(client.right, client.left);
    client.bottom = std::max(client.bottom, client.top);
    w->client = client;
    ++arrangementVersion;
}

namespace {

// Fills in the current values for what the flags leave alone, so later code can use all four
// numbers without looking at the flags. Sizes are limited: -5 becomes 0, and 40000 becomes 32767.
void CompletePosition(const Window& w, WINDOWPOS& p) {
    if (p.flags & SWP_NOMOVE) {
        p.x = w.rect.left;
        p.y = w.rect.top;
    }
    if (p.flags & SWP_NOSIZE) {
        p.cx = w.Width();
        p.cy = w.Height();
    }
    p.cx = std::clamp(p.cx, 0, 32767);
    p.cy = std::clamp(p.cy, 0, 32767);
}

// Further flags of WM_WINDOWPOSCHANGED. They tell the default handling of this message that the client area
// has kept its size or its position.
constexpr UINT clientKeepsSize = 0x0800, clientStays = 0x1000;

// Cancels requests in `p.flags` that would change nothing, such as a move to the same place. Also cancels the
// activation of child windows and hidden windows.
void DropUnchanged(const Window& w, WINDOWPOS& p) {
    if (p.x == w.rect.left && p.y == w.rect.top) p.flags |= SWP_NOMOVE;
    if (p.cx == w.Width() && p.cy == w.Height()) p.flags |= SWP_NOSIZE;
    if (w.Has(WS_VISIBLE)) p.flags &= ~SWP_SHOWWINDOW;
    if (!w.Has(WS_VISIBLE)) p.flags &= ~SWP_HIDEWINDOW;
    if (w.Has(WS_CHILD) || !IsTopLevel(w) || p.flags & SWP_HIDEWINDOW) p.flags |= SWP_NOACTIVATE;
    if (!w.Has(WS_VISIBLE) && !(p.flags & SWP_SHOWWINDOW)) p.flags |= SWP_NOACTIVATE;
}

// If all of these flags are set, neither the window's place, size and order nor its client area
// has changed.
constexpr UINT nothingChanges = SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | clientStays | clientKeepsSize;

// Called after WS_VISIBLE was cleared. An active window passes activation on to a successor;
// otherwise only the focus has to leave the hidden window.
void ReleaseInputOfHidden(HWND window) {
    ReleaseCaptureWithin(*Find(window));
    if (GetActiveWindow() == window)
        ActivateSuccessor(window);
    else if (Window* const w = Find(window))
        MoveFocusOutOf(*w);
}

// Makes the requested change. Returns whether the caller has to send WM_WINDOWPOSCHANGED afterwards.
bool Apply(WINDOWPOS& p) {
    Window* w = Find(p.hwnd);
    if (!w || !w->parent) return false;
    CompletePosition(*w, p);
    if (!(p.flags & SWP_NOSENDCHANGING)) {
        // The handler may edit `p` itself. Its flags and numbers are therefore completed a second
        // time before they are used.
        SendMessageW(p.hwnd, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&p));
        w = Find(p.hwnd);
        if (!w) return false;
        CompletePosition(*w, p);
    }
    DropUnchanged(*w, p);
    // Evaluated after DropUnchanged, which sets SWP_NOACTIVATE for windows that can't be activated
    // by this request.
    const bool becomesActive = !(p.flags & SWP_NOACTIVATE) && GetActiveWindow() != p.hwnd;
    // Activation brings a window to the front, even if the caller asked to keep the order.
    if (becomesActive && p.flags & SWP_NOZORDER) {
        p.flags &= ~SWP_NOZORDER;
        p.hwndInsertAfter = HWND_TOP;
    }

    // Has to be taken before the order or the rectangle changes, because `before.Update` compares
    // against the old state further down.
    const Picture before(*w, p.flags);
    if (!(p.flags & SWP_NOZORDER) && !ChangeOrder(*w, p.hwndInsertAfter, !(p.flags & SWP_NOOWNERZORDER)))
        p.flags |= SWP_NOZORDER;
    const RECT oldRect = w->rect, oldClient = w->client, oldScreen = ScreenRect(*w);
    w->rect = {p.x, p.y, p.x + p.cx, p.y + p.cy};
    // A minimized or maximized window keeps its former normal rectangle.
    if (!w->Has(WS_MINIMIZE) && !w->Has(WS_MAXIMIZE)) w->normal = w->rect;
    if (p.flags & SWP_SHOWWINDOW) w->style |= WS_VISIBLE;
    if (p.flags & SWP_HIDEWINDOW) w->style &= ~WS_VISIBLE;
    ++arrangementVersion;
    // A mere move skips this: the client area is stored relative to the window and moves along.
    if (!(p.flags & SWP_NOSIZE) || p.flags & SWP_FRAMECHANGED) {
        CalculateClient(p.hwnd, oldRect, &p);
        w = Find(p.hwnd);
        if (!w) return false;
    }
    // Compares corners in the parent's coordinates. If the window goes from 100 to 104 while the
    // client offset shrinks from 8 to 4, the client area stays at 108.
    if (w->rect.left + w->client.left == oldRect.left + oldClient.left &&
        w->rect.top + w->client.top == oldRect.top + oldClient.top)
        p.flags |= clientStays;
    if (w->client.right - w->client.left == oldClient.right - oldClient.left &&
        w->client.bottom - w->client.top == oldClient.bottom - oldClient.top)
        p.flags |= clientKeepsSize;
    else
        w->update.op(ClientArea(*w), SkRegion::kIntersect_Op);  // drops what is outside the client area now
    before.Update(*w);
    if (IsTopLevel(*w)) UpdateOnDisplay(*w);
    if (w->Has(WS_VISIBLE) || p.flags & SWP_HIDEWINDOW) {
        // Covers the old and the new place, since windows at either may be affected.
        RECT changed = ScreenRect(*w);
        UnionRect(&changed, &changed, &oldScreen);
        OnWindowsChangedAt(changed);
    }
    if (p.flags & SWP_HIDEWINDOW) ReleaseInputOfHidden(p.hwnd);
    if (becomesActive)
        ActivateTopLevel(p.hwnd, false);
    else
        p.flags |= SWP_NOACTIVATE;
    // Showing, hiding and a changed frame need the message even if place, size and order are the
    // same.
    return (p.flags & nothingChanges) != nothingChanges ||
           p.flags & (SWP_SHOWWINDOW | SWP_HIDEWINDOW | SWP_FRAMECHANGED);
}

// Sends a copy, so a handler that writes to the structure doesn't change the flags tested
// afterwards.
void SendPositionChanged(const WINDOWPOS& p) {
    WINDOWPOS sent = p;
    SendMessageW(p.hwnd, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&sent));
    if (p.flags & SWP_SHOWWINDOW) ReturnFocusIfPossible();
}

}  // namespace

// True means that the window exists, even if nothing had to change or a handler destroyed it
// meanwhile.
bool MoveTo(WINDOWPOS position) {
    if (!IsWindow(position.hwnd)) return false;
    if (Apply(position)) SendPositionChanged(position);
    return true;
}

void OnPositionChanged(HWND window, const WINDOWPOS& p) {
    if (!(p.flags & clientStays)) SendMove(window);
    if (!(p.flags & clientKeepsSize) || p.flags & stateChanges) SendSize(window);
}

// Reports the corner of the client area, not of the window, in the parent's coordinates.
void SendMove(HWND window) {
    const Window* w = Find(window);
    if (!w) return;
    const POINT at{w->rect.left + w->client.left, w->rect.top + w->client.top};
    SendMessageW(window, WM_MOVE, 0, MAKELPARAM(static_cast<UINT>(at.x), static_cast<UINT>(at.y)));
}

void SendSize(HWND window) {
    const Window* w = Find(window);
    if (!w) return;
    const WPARAM kind = w->Has(WS_MINIMIZE)   ? SIZE_MINIMIZED
                        : w->Has(WS_MAXIMIZE) ? SIZE_MAXIMIZED
                                              : SIZE_RESTORED;
    SendMessageW(window, WM_SIZE, kind,
                 MAKELPARAM(static_cast<UINT>(w->client.right - w->client.left),
                            static_cast<UINT>(w->client.bottom - w->client.top)));
}

}  // namespace TmsWindows

using namespace TmsWindows;

BOOL SetWindowPos(HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags) {
    return MoveTo({window, insertAfter, x, y, width, height, flags});
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint) {
    return SetWindowPos(window, nullptr, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

struct HDWP__ {
    std::vector<WINDOWPOS> moves;
};

// `count` only reserves memory; more windows may be added later.
HDWP BeginDeferWindowPos(int count) {
    if (count < 0) return nullptr;
    auto* batch = new HDWP__;
    batch->moves.reserve(static_cast<size_t>(count));
    return batch;
}

HDWP DeferWindowPos(HDWP batch, HWND window, HWND insertAfter, int x, int y, int width, int height,
                    UINT flags) {
    if (!batch) return nullptr;
    if (!IsWindow(window)) {
        // One invalid window ends the whole batch. The caller must not use the old handle after
        // getting null.
        delete batch;
        return nullptr;
    }
    batch->moves.push_back({window, insertAfter, x, y, width, height, flags});
    return batch;
}

BOOL EndDeferWindowPos(HDWP batch) {
    if (!batch) return FALSE;
    const std::unique_ptr<HDWP__> moves(batch);
    // Apply also writes the final flags into each move, which the notification needs. Moves that
    // need no message, or whose window is gone, drop out here.
    std::erase_if(moves->moves, [](WINDOWPOS& move) { return !Apply(move); });
    for (const WINDOWPOS& move : moves->moves)
        SendPositionChanged(move);  // all are in their places when the first one is notified
    return TRUE;
}

BOOL GetWindowRect(HWND window, RECT* rect) {
    const Window* w = Find(window);
    if (!w || !rect) return FALSE;
    *rect = ScreenRect(*w);
    return TRUE;
}

BOOL GetClientRect(HWND window, RECT* rect) {
    const Window* w = Find(window);
    if (!w || !rect) return FALSE;
    *rect = {0, 0, w->client.right - w->client.left, w->client.bottom - w->client.top};
    return TRUE;
}

int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count) {
    POINT move;
    for (const auto& [window, sign] : {std::pair{from, 1}, std::pair{to, -1}}) {
        // Null stands for the screen, whose origin shifts nothing.
        if (!window) continue;
        const Window* w = Find(window);
        // Returns before any point has been changed.
        if (!w) return 0;
        const POINT origin = ClientOrigin(*w);
        move.x += sign * origin.x;
        move.y += sign * origin.y;
    }
    for (UINT i = 0; i < count; ++i) {
        points[i].x += move.x;
        points[i].y += move.y;
    }
    return MAKELONG(static_cast<UINT>(move.x), static_cast<UINT>(move.y));
}

BOOL ClientToScreen(HWND window, POINT* point) {
    // Checked here because MapWindowPoints would take null for the screen, and its result 0 may
    // also mean a shift by zero.
    if (!IsWindow(window) || !point) return FALSE;
    MapWindowPoints(window, nullptr, point, 1);
    return TRUE;
}

BOOL ScreenToClient(HWND window, POINT* point) {
    if (!IsWindow(window) || !point) return FALSE;
    MapWindowPoints(nullptr, window, point, 1);
    return TRUE;
}

// Grows a client rectangle outwards to the window around it. Insets of 8, 30, 8 and 8 turn (0, 0,
// 200, 100) into (-8, -30, 208, 108). The menu parameter has no effect.
BOOL AdjustWindowRectEx(RECT* rect, DWORD style, BOOL, DWORD exStyle) {
    if (!rect) return FALSE;
    const RECT insets = FrameInsets(style, exStyle);
    *rect = {rect->left - insets.left, rect->top - insets.top, rect->right + insets.right,
             rect->bottom + insets.bottom};
    return TRUE;
}
BOOL AdjustWindowRect(RECT* rect, DWORD style, BOOL menu) { return AdjustWindowRectEx(rect, style, menu, 0); }
