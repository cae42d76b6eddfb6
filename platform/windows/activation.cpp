// Which top-level window is active, and whether this program is the active one.
#include "platform/windows/input.h"
#include "platform/windows/loops.h"
#include "platform/windows/messages.h"
#include "platform/windows/questions.h"
#include "platform/windows/reset.h"
#include "platform/windows/system.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace TmsWindows {
namespace {

HWND active = nullptr;
bool applicationActive = false;
FocusState stateToRestore;  // restored when this program becomes active again
bool isOtherProgramActive = false;
HWND requestedFocus = nullptr;      // the control that gets the focus in the window being activated
HWND activatedByDesktop = nullptr;  // the window that the desktop has just made the active one
std::vector<HWND> activated;        // the latest window first

// Notifies all top-level windows, because pop-ups close when another program becomes active.
void SendApplicationActive(bool isActive) {
    for (HWND window : TopLevelWindows()) SendMessageW(window, WM_ACTIVATEAPP, isActive, 0);
}

WPARAM ActivateWord(WPARAM how, HWND window) { return how | (IsIconic(window) ? 0x10000 : 0); }

void SendInactive(HWND window, HWND other) {
    SendMessageW(window, WM_NCACTIVATE, FALSE, 0);  // a window cannot refuse to become inactive
    SendMessageW(window, WM_ACTIVATE, ActivateWord(WA_INACTIVE, window), reinterpret_cast<LPARAM>(other));
}

// Whether the window can replace the active one, for instance when that is closed. A window on another
// workspace of the desktop cannot: the desktop would switch to that workspace, or bring the window here.
bool CanSucceed(const Window& w) {
    return w.Has(WS_VISIBLE) && !w.Has(WS_DISABLED) && !IsHiddenByDesktop(w) && !w.HasEx(WS_EX_NOACTIVATE) &&
           !w.destroying;
}

HWND Successor(const Window* leaving) {
    std::vector<HWND> owners;
    for (const Window* w = leaving ? leaving->owner : nullptr; w; w = w->owner) owners.push_back(w->handle);
    const auto canSucceed = [&](HWND each) {
        const Window* const w = Find(each);
        if (!w || w == leaving) return false;
        // A dialog's owner can become active even while it is disabled: some programs enable the owner only
        // after closing the dialog.
        return CanSucceed(*w) || (std::ranges::count(owners, each) && w->Has(WS_VISIBLE) && !w->destroying &&
                                  !IsBlockedByQuestion(*w));
    };
    for (const std::vector<HWND>& next : {activated, owners, TopLevelWindows()})
        if (const auto found = std::ranges::find_if(next, canSucceed); found != next.end()) return *found;
    return nullptr;
}

bool ActivateWith(HWND focus, HWND window, bool byMouse) {
    const HWND former = std::exchange(requestedFocus, focus);
    const bool isActive = ActivateTopLevel(window, byMouse);
    requestedFocus = former;
    return isActive;
}

FocusState MakeFocusState(HWND window, HWND focus) {
    const HWND parent = focus == window ? nullptr : GetAncestor(focus, GA_PARENT);
    const bool isControl = parent && SendMessageW(parent, WM_GETDLGCODE) & DLGC_WANTCHARS;
    return {window, focus, isControl ? parent : nullptr};
}

bool IsPopup(const Window* w) { return w && w->Has(WS_POPUP) && !w->Has(WS_CAPTION); }

bool IsPopupOf(HWND popup, HWND window) {
    const Window* w = Find(popup);
    do w = IsPopup(w) ? w->owner : nullptr;
    while (w && w->handle != window);
    return w;
}

void ActivateOrSuccessor(const FocusState& state, bool byMouse = false) {
    const Window* const w = Find(state.window);
    const HWND window = w && w->Has(WS_VISIBLE) && !w->destroying ? state.window : Successor(w);
    if (window) ActivateWith(IsWindow(state.focus) ? state.focus : state.control, window, byMouse);
}

}  // namespace

bool ActivateTopLevel(HWND window, bool byMouse) {
    const Window* w = Find(window);
    if (!w || !IsTopLevel(*w) || w->destroying) return false;
    if (active == window) return true;
    if (IsBlockedByQuestion(*w)) {
        const HWND question = GetQuestion();
        // The desktop may have activated the blocked window. Asks it to activate the modal dialog instead.
        if (question && ActivateTopLevel(question, byMouse)) ActivateOnDisplay(*Find(question));
        return false;
    }

    const HWND old = active;
    active = window;
    std::erase_if(activated, [window](HWND each) { return each == window || !IsWindow(each); });
    activated.insert(activated.begin(), window);
    const auto stillWanted = [&] { return active == window && IsWindow(window); };
    if (old) SendInactive(old, window);
    if (!stillWanted()) return false;
    PlaceOnTop(*Find(window));
    UpdateOnDisplay(*Find(window));
    if (!applicationActive) {
        applicationActive = true;
        isOtherProgramActive = false;
        SendApplicationActive(true);
        if (!stillWanted()) return false;
    }
    // If the desktop itself has activated the window, no request is sent: the desktop may already be
    // activating another window.
    if (window != activatedByDesktop) ActivateOnDisplay(*Find(window));
    SendMessageW(window, WM_NCACTIVATE, TRUE, 0);
    if (!stillWanted()) return false;
    SendMessageW(window, WM_ACTIVATE, ActivateWord(byMouse ? WA_CLICKACTIVE : WA_ACTIVE, window),
                 reinterpret_cast<LPARAM>(old));
    if (!stillWanted()) return false;

    // A window that handles WM_ACTIVATE itself may not have taken the focus, so it gets the focus here.
    const Window* focus = Find(GetFocus());
    if (!IsIconic(window) && (!focus || &TopLevel(const_cast<Window&>(*focus)) != Find(window)))
        MoveFocus(FocusOnActivation(window));
    return stillWanted();
}

bool ActivateFor(HWND focus) { return ActivateWith(focus, GetAncestor(focus, GA_ROOT), false); }

void ActivateSuccessor(HWND window) {
    const Window* leaving = Find(window);
    if (!leaving || active != window) return;
    if (IsSameOrBelow(Find(GetFocus()), leaving)) MoveFocus(nullptr);
    leaving = Find(window);
    if (!leaving || active != window) return;
    if (const HWND next = Successor(leaving)) {
        ActivateTopLevel(next, false);
        return;
    }
    active = nullptr;
    SendInactive(window, nullptr);
}

bool RememberFocusWhileInactive(HWND focus) {
    if (isOtherProgramActive) stateToRestore = MakeFocusState(stateToRestore.window, focus);
    return isOtherProgramActive;
}

void SetApplicationActive(bool isActive, HWND window, bool byMouse) {
    if (isActive) {
        isOtherProgramActive = false;
        if (applicationActive && IsPopupOf(active, window))
            return;  // the report is outdated: a pop-up of the window is active by now
        // If the user returns from another program by a click, this is not reported as an activation by the
        // mouse.
        byMouse = byMouse && applicationActive;
        const HWND focusedByDesktop = window;
        const bool isPopup = IsPopup(Find(focusedByDesktop));
        if (isPopup && applicationActive)
            return;  // the desktop also focuses menus and tooltips, but this must not activate them
        FocusState state = std::exchange(stateToRestore, {});
        if (!IsWindow(window) || (isPopup && IsWindow(state.window))) window = state.window;
        // Restores a minimized window, for instance when the user has chosen it in the task bar.
        if (IsIconic(window)) ShowWindow(window, SW_SHOWNOACTIVATE);
        state.window = IsWindowEnabled(window) ? window : GetLastActivePopup(window);
        const HWND former = std::exchange(activatedByDesktop, focusedByDesktop);
        ActivateOrSuccessor(state, byMouse);
        activatedByDesktop = former;
        // The desktop and the program may have activated different windows. If so, asks the desktop to
        // activate the window that the program has chosen.
        const Window* const chosen = isPopup || active == window ? nullptr : Find(active);
        if (chosen) ActivateOnDisplay(*chosen);
        return;
    }
    if (!applicationActive) return;
    stateToRestore = GetFocusState();
    applicationActive = false;
    isOtherProgramActive = true;
    const HWND old = std::exchange(active, nullptr);
    if (old) SendInactive(old, nullptr);
    SendApplicationActive(false);
    if (active) return;  // a handler has activated a window again
    MoveFocus(nullptr);
    ReleaseCaptureUnlessKept();
}

FocusState GetFocusState() { return applicationActive ? MakeFocusState(active, GetFocus()) : stateToRestore; }

void RestoreFocusState(const FocusState& state) {
    if (applicationActive)
        ActivateOrSuccessor(state);
    else
        stateToRestore = state;
}

HWND FocusOnActivation(HWND topLevel) {
    const bool canHaveIt = IsChild(topLevel, requestedFocus) && IsWindowVisible(requestedFocus) &&
                           IsWindowEnabled(requestedFocus);
    return canHaveIt ? requestedFocus : topLevel;
}

void ReactivateToClosePopups() {
    if (!applicationActive) return;
    SetApplicationActive(false, nullptr);
    if (!applicationActive) SetApplicationActive(true, stateToRestore.window);
}

void ResetActivation() {
    active = requestedFocus = nullptr;
    stateToRestore = {};
    activated.clear();
    applicationActive = isOtherProgramActive = false;
}

}  // namespace TmsWindows

using namespace TmsWindows;

HWND GetActiveWindow() { return active; }
HWND GetForegroundWindow() { return active; }

HWND SetActiveWindow(HWND window) {
    const Window* w = Find(window);
    if (!w || !IsTopLevel(*w)) return nullptr;
    const HWND old = active;
    ActivateTopLevel(window, false);
    return old;
}

BOOL SetForegroundWindow(HWND window) {
    Window* w = Find(window);
    return w && w->parent && ActivateTopLevel(TopLevel(*w).handle, false);
}

BOOL BringWindowToTop(HWND window) {
    return SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

HWND GetLastActivePopup(HWND window) {
    const Window* w = Find(window);
    if (!w || !w->parent) return nullptr;
    for (const HWND each : activated) {
        const Window* const last = Find(each);
        const Window* owner = last;
        while (owner && owner != w) owner = owner->owner;
        // While `window` is disabled, a hidden pop-up may be returned as well: it may represent a dialog that
        // another program shows, such as the desktop's file dialog.
        if (owner && !last->Has(WS_DISABLED) && (last->Has(WS_VISIBLE) || w->Has(WS_DISABLED))) return each;
    }
    return window;
}

void DisableProcessWindowsGhosting() {}
