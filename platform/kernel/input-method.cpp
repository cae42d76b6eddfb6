#include "platform/kernel/shell.h"

#include "platform/windows/input.h"
#include "platform/windows/window.h"

#include <unordered_set>

namespace {

UINT processKey = 0;

// Destroyed windows may stay in here, because a new window never gets the handle of an earlier one.
std::unordered_set<HWND>& WindowsWithoutInputMethod() {
    static auto& windows = *new std::unordered_set<HWND>;
    return windows;
}

}  // namespace

UINT ImmGetVirtualKey(HWND) { return processKey; }

BOOL ImmAssociateContextEx(HWND window, HIMC context, DWORD flags) {
    if (!window || context) return FALSE;
    // Finishes the text that is being composed: it may belong to a window that now loses its input method.
    const TmsWindows::InputMethodPause pause;
    WindowsWithoutInputMethod().insert(window);
    const auto switchOff = [](HWND child, LPARAM) -> BOOL {
        WindowsWithoutInputMethod().insert(child);
        return TRUE;
    };
    if (flags & IACE_CHILDREN) EnumChildWindows(window, switchOff, 0);
    return TRUE;
}

namespace TmsKernel {

bool HasInputMethod(HWND window) { return !WindowsWithoutInputMethod().contains(window); }
void SetProcessKey(UINT key) { processKey = key; }

}  // namespace TmsKernel
