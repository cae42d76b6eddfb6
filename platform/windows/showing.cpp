// Showing, hiding, minimizing, maximizing, enabling.
#include "platform/windows/desktop.h"
#include "platform/windows/display-link.h"
#include "platform/windows/messages.h"
#include "platform/windows/system.h"
#include "platform/windows/visibility.h"

#include <utility>

namespace TmsWindows {
namespace {

// Puts the window into `state`: WS_MINIMIZE, WS_MAXIMIZE, or 0 for neither. The window must exist
// when this is called. The restored position is copied first and written back after the move, so
// that the place of a minimized or maximized window does not replace it. With state 0 the new
// place itself becomes the restored position.
void SetState(HWND window, DWORD state, const RECT& rect, bool activate) {
    Window* w = Find(window);
    const RECT normal = w->normal;
    // Remembers that the window was maximized before its style bit is cleared in the next step.
    // Restore reads this to choose between maximized and normal.
    if (state == WS_MINIMIZE && w->Has(WS_MAXIMIZE)) w->Extras().restoreMaximized = true;
    w->style = (w->style & ~(WS_MINIMIZE | WS_MAXIMIZE)) | state;
    MoveTo(
        {window, HWND_TOP, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top,
         SWP_SHOWWINDOW | SWP_FRAMECHANGED | stateChanges | (activate ? 0 : SWP_NOACTIVATE | SWP_NOZORDER)});
    // Moving can run code of the program that destroys the window, so it is looked up again.
    if ((w = Find(window))) w->normal = state ? normal : w->rect;
}

RECT WorkArea(HWND window) {
    MONITORINFO info;
    GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &info);
    return info.rcWork;
}

// Restores or maximizes a window. If it was minimized, the windows that it owns are shown before it becomes
// active: one of them may get the focus.
void RestoreOrMaximize(HWND window, DWORD state, const RECT& rect, bool activate) {
    // Must be read before SetState, which clears WS_MINIMIZE.
    const bool wasIconic = IsIconic(window);
    SetState(window, state, rect, activate && !wasIconic);
    if (!wasIconic) return;
    ShowOwned(window, true);
    if (activate) ActivateTopLevel(window, false);
}

// Hides the owned windows first, then minimizes. The window keeps its rectangle; only the style
// says that it is minimized. With `activate` false, another window becomes active if this one was.
void Minimize(HWND window, bool activate) {
    if (IsIconic(window)) return;
    ShowOwned(window, false);
    // Hiding the owned windows sends messages, and a handler may have destroyed this window.
    if (!Find(window)) return;
    DiscardActivationEvents(*Find(window));
    const RECT rect = Find(window)->rect;
    SetState(window, WS_MINIMIZE, rect, false);
    if (Window* w = Find(window)) UpdateOnDisplay(*w);
    if (!activate && GetActiveWindow() == window) ActivateSuccessor(window);
}

void Maximize(HWND window, bool activate) {
    // A maximized window that is hidden goes on, because SetState also shows it.
    if (IsZoomed(window) && IsWindowVisible(window)) return;
    RestoreOrMaximize(window, WS_MAXIMIZE, WorkArea(window), activate);
}

// Leaves the minimized or maximized state. A window that was maximized before it was minimized
// becomes maximized again, and the mark is cleared by that. So after maximize and minimize, the
// first restore maximizes and the second one goes to the normal position. The window must exist.
void Restore(HWND window, bool activate) {
    Window* w = Find(window);
    if (w->Has(WS_MINIMIZE) && w->extras && std::exchange(w->extras->restoreMaximized, false))
        return Maximize(window, activate);
    RestoreOrMaximize(window, 0, w->normal, activate);
}

void ChangeVisibility(HWND window, UINT flags) {
    const Window* w = Find(window);
    // Showing a child window neither activates it nor changes its order among its siblings.
    if (w && !IsTopLevel(*w)) flags |= SWP_NOACTIVATE | SWP_NOZORDER;
    MoveTo({window, nullptr, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | flags});
}

}  // namespace

// Hides or shows the windows that `owner` owns, and in turn those that they own. Only windows
// hidden here are marked with `hiddenByOwner`, and only marked ones are shown again. If a program
// hid one of two panels itself, minimizing and restoring the owner brings back just the other.
void ShowOwned(HWND owner, bool show) {
    for (HWND window : TopLevelWindows()) {
        // Handlers called for earlier windows may have destroyed this one.
        Window* w = Find(window);
        if (!w || !w->owner || w->owner->handle != owner || w->Has(WS_VISIBLE) == show) continue;
        if (show && !w->hiddenByOwner) continue;
        w->hiddenByOwner = !show;
        SendMessageW(window, WM_SHOWWINDOW, show, show ? SW_PARENTOPENING : SW_PARENTCLOSING);
        MoveTo({window, nullptr, 0, 0, 0, 0,
                SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE |
                    (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW)});
        ShowOwned(window, show);
    }
}

// Moves a maximized window to the monitor of its restored position. Restores it for that: desktops do not
// move a window that fills a monitor.
void MaximizeOnRestoreMonitor(HWND window) {
    const Window* const w = Find(window);
    // A window that is on no monitor gives null here, which differs from the nearest monitor, so
    // it is moved too.
    if (!w || !w->Has(WS_MAXIMIZE) ||
        MonitorFromWindow(window, MONITOR_DEFAULTTONULL) ==
            MonitorFromRect(&w->normal, MONITOR_DEFAULTTONEAREST))
        return;
    // Restoring brings the window to its normal position. Maximize then takes the work area of the
    // monitor that it finds there.
    Restore(window, false);
    if (Find(window)) Maximize(window, false);
}

}  // namespace TmsWindows

using namespace TmsWindows;

// Returns whether the window was visible before, not whether the command succeeded.
BOOL ShowWindow(HWND window, int command) {
    Window* w = Find(window);
    if (!w || !w->parent) return FALSE;
    const bool wasVisible = w->Has(WS_VISIBLE), show = command != SW_HIDE;
    if (!wasVisible) {
        // While its owner is minimized, a panel is not shown yet: it will appear together with the owner. The
        // same applies while the desktop hides the owner with all its panels.
        const bool isOwnerAway = w->owner && (w->owner->Has(WS_MINIMIZE) || w->owner->hidesPanels);
        // Hiding a window that is already hidden clears the mark too. So a panel that the program
        // hides while its owner is minimized stays hidden when the owner returns.
        w->hiddenByOwner = show && isOwnerAway && IsToolWindow(*w);
        if (!show || w->hiddenByOwner) return FALSE;
    }
    // WM_SHOWWINDOW is sent only if the visibility changes, and before it does. The handler may
    // destroy the window.
    if (wasVisible != show) {
        SendMessageW(window, WM_SHOWWINDOW, show, 0);
        if (!(w = Find(window))) return wasVisible;
    }
    // A minimized or maximized window has to be restored by the commands that ask for the normal
    // state. Otherwise it is enough to make it visible where it is.
    const bool changed = w->style & (WS_MINIMIZE | WS_MAXIMIZE);
    const UINT quiet = SWP_SHOWWINDOW | SWP_NOACTIVATE | SWP_NOZORDER;
    switch (command) {
        case SW_HIDE:
            ChangeVisibility(window, SWP_HIDEWINDOW | SWP_NOACTIVATE | SWP_NOZORDER);
            break;
        case SW_SHOWMINIMIZED:
            Minimize(window, true);
            break;
        case SW_MINIMIZE:
        case SW_SHOWMINNOACTIVE:
            Minimize(window, false);
            break;
        case SW_MAXIMIZE:
            Maximize(window, true);
            break;
        case SW_SHOWNOACTIVATE:
            changed ? Restore(window, false) : ChangeVisibility(window, quiet);
            break;
        // Unlike SW_SHOWNOACTIVATE, this keeps a minimized or maximized window in that state.
        case SW_SHOWNA:
            ChangeVisibility(window, quiet);
            break;
        case SW_SHOWNORMAL:
        case SW_SHOWDEFAULT:
        case SW_RESTORE:
            changed ? Restore(window, true) : ChangeVisibility(window, SWP_SHOWWINDOW);
            break;
        default:
            ChangeVisibility(window, SWP_SHOWWINDOW);
    }
    return wasVisible;
}

BOOL GetWindowPlacement(HWND window, WINDOWPLACEMENT* placement) {
    const Window* w = Find(window);
    if (!w || !placement) return FALSE;
    *placement = {.flags = w->extras && w->extras->restoreMaximized ? WPF_RESTORETOMAXIMIZED : 0,
                  .showCmd = static_cast<UINT>(w->Has(WS_MINIMIZE)   ? SW_SHOWMINIMIZED
                                               : w->Has(WS_MAXIMIZE) ? SW_SHOWMAXIMIZED
                                                                     : SW_SHOWNORMAL),
                  .ptMinPosition = {-1, -1},
                  .ptMaxPosition = {-1, -1},
                  .rcNormalPosition = w->normal};
    return TRUE;
}

// Sets the restored position and then the state. Only a window in the normal state is moved at
// once; others go to the rectangle when they are restored.
BOOL SetWindowPlacement(HWND window, const WINDOWPLACEMENT* placement) {
    Window* w = Find(window);
    if (!w || !placement || placement->length != sizeof(WINDOWPLACEMENT)) return FALSE;
    const RECT& r = placement->rcNormalPosition;
    if (!(w->style & (WS_MINIMIZE | WS_MAXIMIZE)))
        SetWindowPos(window, nullptr, r.left, r.top, r.right - r.left, r.bottom - r.top,
                     SWP_NOZORDER | SWP_NOACTIVATE);
    if (!(w = Find(window))) return TRUE;
    // Must come before ShowWindow, which takes the position from here if it restores the window.
    w->normal = r;
    ShowWindow(window, static_cast<int>(placement->showCmd));
    // Must follow ShowWindow: minimizing a maximized window sets the mark, and the caller's flag
    // has to win.
    if ((w = Find(window)) && w->Has(WS_MINIMIZE))
        w->Extras().restoreMaximized = placement->flags & WPF_RESTORETOMAXIMIZED;
    return TRUE;
}

BOOL IsWindowVisible(HWND window) {
    const Window* w = Find(window);
    return w && IsShown(*w);
}
BOOL IsIconic(HWND window) {
    const Window* w = Find(window);
    return w && w->Has(WS_MINIMIZE);
}
BOOL IsZoomed(HWND window) {
    const Window* w = Find(window);
    return w && w->Has(WS_MAXIMIZE);
}

// Returns whether the window was disabled before. If nothing changes, no messages are sent.
BOOL EnableWindow(HWND window, BOOL enable) {
    Window* w = Find(window);
    if (!w) return FALSE;
    const bool wasDisabled = w->Has(WS_DISABLED);
    if (wasDisabled == !enable) return wasDisabled;
    // Lets the window end a mouse capture or another mode while it is still enabled. The handler
    // may destroy the window.
    if (!enable) SendMessageW(window, WM_CANCELMODE);
    if (!(w = Find(window))) return wasDisabled;
    w->style = enable ? w->style & ~WS_DISABLED : w->style | WS_DISABLED;
    // A disabled top-level window keeps the focus. If it is enabled again before a dialog has taken the
    // focus, the user can go on typing.
    if (!enable && !IsTopLevel(*w)) MoveFocusOutOf(*w);
    SendMessageW(window, WM_ENABLE, enable != 0);
    if (enable) ReturnFocusIfPossible();
    return wasDisabled;
}

// Looks at the window's own style only: a child of a disabled window can still count as enabled.
BOOL IsWindowEnabled(HWND window) {
    const Window* w = Find(window);
    return w && !w->Has(WS_DISABLED);
}
