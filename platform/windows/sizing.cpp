// Moving and sizing a window with the mouse or the arrow keys.
#include "platform/windows/display-link.h"
#include "platform/windows/frame.h"
#include "platform/windows/input.h"
#include "platform/windows/loops.h"
#include "platform/windows/messages.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

namespace TmsWindows {
namespace {

struct Edges {
    bool left = false, top = false, right = false, bottom = false;
};
constexpr WPARAM moving = 0;  // the whole window moves, not an edge

// The index is one of the WMSZ_ values, so the order of the table matters: WMSZ_TOPLEFT is 4 and
// finds left and top. Larger values give no edges.
constexpr Edges EdgesOf(WPARAM edge) {
    constexpr std::array<Edges, 9> edges = {Edges{},
                                            {.left = true},
                                            {.right = true},
                                            {.top = true},
                                            {.left = true, .top = true},
                                            {.top = true, .right = true},
                                            {.bottom = true},
                                            {.left = true, .bottom = true},
                                            {.right = true, .bottom = true}};
    return edges[edge <= WMSZ_BOTTOMRIGHT ? edge : 0];
}

// Moves the whole rectangle or only the dragged edges; the opposite edges stay. An edge stops at
// the smallest size. With left 100, right 300 and a smallest width of 20, dragging the left edge
// by 250 gives min(350, 280) = 280.
RECT Changed(const RECT& r, WPARAM edge, int dx, int dy, SIZE smallest) {
    if (edge == moving) return {r.left + dx, r.top + dy, r.right + dx, r.bottom + dy};
    const Edges e = EdgesOf(edge);
    RECT n = r;
    if (e.left) n.left = std::min(r.left + dx, r.right - smallest.cx);
    if (e.right) n.right = std::max(r.right + dx, r.left + smallest.cx);
    if (e.top) n.top = std::min(r.top + dy, r.bottom - smallest.cy);
    if (e.bottom) n.bottom = std::max(r.bottom + dy, r.top + smallest.cy);
    return n;
}

void SetScreenRect(HWND window, RECT screen) {
    const Window* w = Find(window);
    if (!w) return;
    // The position of a child window counts from its parent. The rectangle is converted as two
    // points.
    if (!IsTopLevel(*w)) MapWindowPoints(nullptr, w->parent->handle, reinterpret_cast<POINT*>(&screen), 2);
    SetWindowPos(window, nullptr, screen.left, screen.top, screen.right - screen.left,
                 screen.bottom - screen.top, SWP_NOZORDER | SWP_NOACTIVATE);
}

class MoveSize {
public:
    // The window must exist. The smallest size is that of the frame alone, so the client area can
    // shrink to nothing.
    MoveSize(HWND window, WPARAM edge, POINT start) : window(window), edge(edge), start(start) {
        GetWindowRect(window, &original);
        const Window& w = *Find(window);
        const RECT insets = FrameInsets(w.style, w.exStyle);
        smallest = {insets.left + insets.right, insets.top + insets.bottom};
    }

    // Runs until a message ends the drag, the window loses the capture, or the desktop takes over.
    // Setting the capture is therefore what keeps the loop going: a handler that releases it or
    // destroys the window ends the drag.
    void Run() {
        InnerLoop loop;
        SendMessageW(window, WM_ENTERSIZEMOVE);
        if (IsWindow(window)) SetCapture(window);
        for (MSG message; !takenOverByDesktop && GetCapture() == window && loop.Next(message);) {
            if (EndsDrag(message)) break;
            // Keys are not passed on to the program during the drag, nor are mouse moves for other
            // windows.
            const bool isKey = message.message >= WM_KEYDOWN && message.message <= WM_SYSKEYUP;
            if (message.message == WM_MOUSEMOVE && message.hwnd == window) {
                StepTo(message.pt);
            } else if (!isKey && message.message != WM_MOUSEMOVE) {
                TranslateMessage(&message);
                DispatchMessageW(&message);
            }
        }
        if (GetCapture() == window) ReleaseCapture();
        SendMessageW(window, WM_EXITSIZEMOVE);
    }

private:
    // Handles keys and mouse buttons: the arrow keys move the window or its edge, Escape and the right button
    // restore its original place. Returns whether the message ends the drag.
    bool EndsDrag(const MSG& message) {
        if (message.message == WM_LBUTTONUP) {
            // The button may be released at a place for which no mouse move was handled.
            StepTo(message.pt);
            return true;
        }
        if (message.message == WM_RBUTTONUP) {
            RestoreOriginal();
            return true;
        }
        // Keys arrive as WM_SYSKEYDOWN while Alt is held or no window has the focus.
        if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN)
            return message.message == WM_LBUTTONDOWN;
        constexpr int step = 8;
        switch (message.wParam) {
            case VK_ESCAPE:
                RestoreOriginal();
                return true;
            case VK_RETURN:
                return true;
            case VK_LEFT:
                Nudge(-step, 0);
                break;
            case VK_RIGHT:
                Nudge(step, 0);
                break;
            case VK_UP:
                Nudge(0, -step);
                break;
            case VK_DOWN:
                Nudge(0, step);
                break;
        }
        return false;
    }

    void Nudge(int dx, int dy) {
        if (IsZoomed(window)) return;
        // Kept apart from `moved`, which each mouse move replaces. Both are added in Step, so the
        // mouse does not undo the arrow keys.
        nudged = {nudged.x + dx, nudged.y + dy};
        Step();
    }

    void StepTo(POINT p) {
        // Counted from the start of the drag, not from the last step. An edge held at the smallest
        // size thus follows again only when the pointer has come back to it.
        moved = {p.x - start.x, p.y - start.y};
        if (!IsZoomed(window) || RestoreDuringDrag()) Step();
    }

    // Restores a maximized window when it is dragged. The pointer stays at the same fraction of the window's
    // width. Small movements, as during a click, leave the window maximized. False: the caller must not move
    // the window.
    bool RestoreDuringDrag() {
        Window& w = *Find(window);
        if (std::max(std::abs(moved.x), std::abs(moved.y)) <= GetSystemMetrics(SM_CYCAPTION)) return false;
        takenOverByDesktop = IDisplay::Get().DragSurface(SurfaceId(w), moving);
        if (takenOverByDesktop) return false;
        // Kept so that RestoreOriginal can put it back after maximizing the window again.
        former = w.normal;
        const LONG width = former->right - former->left, height = former->bottom - former->top;
        // With a maximized window from 0 to 1920, a width of 800 and the pointer at 960, left is
        // 960 - 960 * 800 / 1920 = 560. The pointer is then 400 from the left, again in the
        // middle.
        const LONG left = start.x - (start.x - original.left) * width / (original.right - original.left);
        // ShowWindow restores the window to `normal`, so this has to be set before. Later steps
        // count from `original`, which must therefore be the restored rectangle too.
        original = w.normal = {left, original.top, left + width, original.top + height};
        ShowWindow(window, SW_RESTORE);
        return IsWindow(window);
    }

    // If the drag restored a maximized window, it is maximized again, and its earlier normal
    // position replaces the one computed for the drag.
    void RestoreOriginal() {
        SetScreenRect(window, original);
        if (!former) return;
        ShowWindow(window, SW_SHOWMAXIMIZED);
        if (Window* const w = Find(window)) w->normal = *former;
    }

    void Step() {
        RECT rect = Changed(original, edge, moved.x + nudged.x, moved.y + nudged.y, smallest), now;
        // Compares with the last rectangle asked for, not the one reached: a WM_MOVING or
        // WM_SIZING handler may have altered it, and need not be asked again for the same place.
        if (rect == wanted || !GetWindowRect(window, &now)) return;
        wanted = rect;
        if (rect == now) return;
        const Window& w = *Find(window);
        // The desktop is asked first for top-level windows. If it takes over the drag, Run ends
        // its loop and the window is not moved here.
        takenOverByDesktop =
            IsTopLevel(w) && IDisplay::Get().DragSurface(SurfaceId(w), static_cast<int>(edge));
        if (takenOverByDesktop) return;
        // The handler may change the rectangle, and the window goes where the handler says. It may
        // also destroy the window, which SetScreenRect checks.
        SendMessageW(window, edge == moving ? WM_MOVING : WM_SIZING, edge, reinterpret_cast<LPARAM>(&rect));
        SetScreenRect(window, rect);
    }

    const HWND window;
    const WPARAM edge;
    const POINT start;
    RECT original, wanted;
    // Place before the window was maximized. Set when the drag restores the window.
    std::optional<RECT> former;
    SIZE smallest;
    POINT moved, nudged;
    bool takenOverByDesktop = false;
};

}  // namespace

void RunMoveSize(HWND window, WPARAM edge, POINT start) {
    const Window* w = Find(window);
    if (!w || w->Has(WS_MINIMIZE)) return;
    // A maximized window can only be moved as a whole, and only if it is top-level and the desktop
    // does not force its size. Dragging it far enough restores it.
    if (w->Has(WS_MAXIMIZE) && (edge != moving || w->isSizeForced || !IsTopLevel(*w))) return;
    MoveSize(window, edge, start).Run();
}

}  // namespace TmsWindows
