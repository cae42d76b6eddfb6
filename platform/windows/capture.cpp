#include "platform/windows/reset.h"
#include "platform/windows/system.h"

namespace TmsWindows {
namespace {

HWND holder = nullptr;

}  // namespace

void CaptureLeaves(Window& w) {
    if (IsSameOrBelow(Find(holder), &w)) ReleaseCapture();
}

void ResetCapture() { holder = nullptr; }

}  // namespace TmsWindows

using namespace TmsWindows;

HWND GetCapture() { return holder; }

HWND SetCapture(HWND window) {
    if (window && !IsWindow(window)) return nullptr;
    const HWND old = holder;
    if (old == window) return old;
    holder = window;
    if (old) SendMessageW(old, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(window));
    return old;
}

BOOL ReleaseCapture() {
    SetCapture(nullptr);
    return TRUE;
}
