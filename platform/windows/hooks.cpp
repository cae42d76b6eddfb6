/*
 * Keeps mouse and keyboard hooks in one list and runs them for input messages. CallHooks starts
 * only the newest hook of the kind; an older one gets its turn when the newer one calls
 * CallNextHookEx, which continues below the shared index calledHook. A nonzero result of the
 * newest hook swallows the message. While `running` is above 0, UnhookWindowsHookEx leaves the
 * entry in place, so that this index stays right.
 */
#include "platform/windows/immortal.h"
#include "platform/windows/input-internal.h"
#include "platform/windows/reset.h"

#include <algorithm>
#include <utility>

namespace TmsWindows {
namespace {

// A hook may remove itself or others. While hooks are being called, a removed hook is only marked. It is
// erased when no hook is running.
struct Hook {
    int kind;
    HOOKPROC function;  // null once removed
    HHOOK handle;
};
constinit Immortal<std::vector<Hook>> hookStore;
constinit std::vector<Hook>& hooks = *hookStore;  // in the order in which they were installed
int running = 0;
size_t calledHook = 0;  // index of the hook that is being called
uintptr_t lastHandle = 0;

// Runs one hook: the newest of the kind below index `end`. With mouse hooks at 0 and 2 and a
// keyboard hook at 1, a mouse event runs 2, and CallNextHookEx from there skips 1 and runs 0.
LRESULT CallFrom(size_t end, int kind, int code, WPARAM wParam, LPARAM lParam) {
    for (size_t i = end; i-- > 0;) {
        if (hooks[i].kind != kind || !hooks[i].function) continue;
        const HOOKPROC function = hooks[i].function;
        // A hook may cause another hook call before it calls CallNextHookEx, so the outer index is
        // restored after the call.
        const size_t outer = std::exchange(calledHook, i);
        LRESULT result = 0;
        ++running;
        TmsPlatform::CallProgram(L"A hook", [&] { result = function(code, wParam, lParam); });
        --running;
        calledHook = outer;
        return result;
    }
    return 0;
}

bool CallHooks(int kind, WPARAM wParam, LPARAM lParam) {
    if (hooks.empty()) return false;
    const bool swallowed = CallFrom(hooks.size(), kind, HC_ACTION, wParam, lParam) != 0;
    if (!running) std::erase_if(hooks, [](const Hook& h) { return !h.function; });
    return swallowed;
}

}  // namespace

bool CallMouseHooks(const MSG& message, int hitCode, DWORD mouseData) {
    MOUSEHOOKSTRUCT record{.pt = message.pt,
                           .hwnd = message.hwnd,
                           .wHitTestCode = static_cast<UINT>(hitCode),
                           .mouseData = mouseData};
    return CallHooks(WH_MOUSE, message.message, reinterpret_cast<LPARAM>(&record));
}

bool CallKeyboardHooks(const MSG& message) { return CallHooks(WH_KEYBOARD, message.wParam, message.lParam); }

void ResetHooks() { hooks.clear(); }

}  // namespace TmsWindows

using namespace TmsWindows;

HHOOK SetWindowsHookExW(int kind, HOOKPROC function, HINSTANCE, DWORD thread) {
    const bool known = kind == WH_MOUSE || kind == WH_KEYBOARD;
    // A `thread` of 0, which asks for a hook on all threads, is refused, too.
    if (!known || !function || !ClaimWindowThread() || thread != WindowThread()) return nullptr;
    hooks.push_back({kind, function, reinterpret_cast<HHOOK>(++lastHandle)});
    return hooks.back().handle;
}

LRESULT CallNextHookEx(HHOOK, int code, WPARAM wParam, LPARAM lParam) {
    if (!running || calledHook >= hooks.size()) return 0;
    return CallFrom(calledHook, hooks[calledHook].kind, code, wParam, lParam);
}

BOOL UnhookWindowsHookEx(HHOOK hook) {
    const auto found = std::ranges::find(hooks, hook, &Hook::handle);
    if (found == hooks.end() || !found->function) return FALSE;
    found->function = nullptr;
    if (!running) hooks.erase(found);
    return TRUE;
}
