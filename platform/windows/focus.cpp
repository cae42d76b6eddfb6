#include "platform/windows/focus.h"

#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/reset.h"
#include "platform/windows/system.h"

#include <utility>

namespace TmsWindows {
namespace {

HWND focus = nullptr;
HWND notifiedFocus = nullptr;  // the window that has had WM_SETFOCUS and not yet WM_KILLFOCUS
// Number of focus changes. If it rises while a handler runs, the handler has moved the focus.
uint64_t moves = 0;
HWND windowToRefocus = nullptr;  // set by ReturnFocusLaterTo

bool CanHaveFocus(const Window& w) {
    const Window* n = &w;
    for (; !IsTopLevel(*n); n = n->parent) {
        if (n->Has(WS_DISABLED) || n->parent == &MessageRoot()) return false;
    }
    if (n->Has(WS_MINIMIZE)) return false;
    // A top-level window that a modal dialog has disabled must not take the focus from the dialog. But if the
    // disabled window is the active one, it can have the focus: when a modal dialog closes, its owner becomes
    // active, and some programs enable the owner only afterwards.
    return !n->Has(WS_DISABLED) || GetActiveWindow() == n->handle;
}

}  // namespace

void MoveFocus(HWND to) {
    if (focus == to) return;
    const HWND from = std::exchange(focus, to);
    windowToRefocus = nullptr;
    const uint64_t move = ++moves;
    FinishComposition();  // the former window gets the composed text before WM_KILLFOCUS
    if (move != moves) return;
    if (notifiedFocus)
        SendMessageW(std::exchange(notifiedFocus, nullptr), WM_KILLFOCUS, reinterpret_cast<WPARAM>(to));
    if (move != moves || !IsWindow(to)) return;
    notifiedFocus = to;
    SendMessageW(to, WM_SETFOCUS, reinterpret_cast<WPARAM>(from));
}

void MoveFocusOutOf(Window& w) {
    if (!IsSameOrBelow(Find(focus), &w)) return;
    const HWND around = w.handle, left = windowToRefocus ? windowToRefocus : focus;
    const Window* next = IsTopLevel(w) ? nullptr : w.parent;
    while (next && next != &Desktop() && !(IsShown(*next) && CanHaveFocus(*next) && !next->destroying))
        next = next->parent;
    const HWND holder = next && next != &Desktop() ? next->handle : nullptr;
    MoveFocus(holder);
    if (!holder || focus != holder) return;
    // `left` may be a temporary text field, which is destroyed when it loses the focus. Then `around` gets
    // the focus back.
    ReturnFocusLaterTo(IsWindow(left) ? left : around);
    PostMessageW(GetAncestor(holder, GA_ROOT), WM_FOCUSLEFT, reinterpret_cast<WPARAM>(windowToRefocus));
}

void ReturnFocusLaterTo(HWND window) { windowToRefocus = window; }
bool WillGetFocusBack(HWND window) { return windowToRefocus == window; }

void ReturnFocusIfPossible() {
    const Window* const owner = Find(windowToRefocus);
    if (owner && IsShown(*owner) && CanHaveFocus(*owner)) SetFocus(windowToRefocus);
}

void OnInputDispatched(const MSG& message) {
    const bool isModifier = message.wParam >= VK_SHIFT && message.wParam <= VK_MENU;
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    const bool isPress = message.message == WM_LBUTTONDOWN || message.message == WM_RBUTTONDOWN ||
                         message.message == WM_NCLBUTTONDOWN;
    if (isPress || (isKey && !isModifier)) windowToRefocus = nullptr;
}

void ResetFocus() {
    focus = notifiedFocus = nullptr;
    windowToRefocus = nullptr;
}

}  // namespace TmsWindows

using namespace TmsWindows;

HWND GetFocus() { return focus; }

HWND SetFocus(HWND window) {
    const HWND old = focus;
    if (!window) {
        MoveFocus(nullptr);
        return old;
    }
    Window* w = Find(window);
    if (!w || !w->parent || w->parent == &MessageRoot() || w->destroying) return nullptr;
    if (!CanHaveFocus(*w)) {
        RedirectFocusToRestore(window);
        return nullptr;
    }
    const HWND top = TopLevel(*w).handle;
    // May be false although the window has the focus: SetParent may have moved it to another top-level
    // window.
    const bool isActive = GetActiveWindow() == top;
    windowToRefocus = nullptr;
    if (focus == window && isActive) return old;
    if (RememberFocusWhileInactive(window)) return old;

    if (!isActive) {
        // When a window becomes active, its handlers may put the focus elsewhere. The focus is moved to
        // `window` afterwards.
        if (!ActivateFor(window)) return nullptr;
        w = Find(window);
        if (!w || !CanHaveFocus(*w)) return old;
    }
    MoveFocus(window);
    return old;
}
