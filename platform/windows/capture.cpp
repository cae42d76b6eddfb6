#include "platform/windows/loops.h"
#include "platform/windows/reset.h"
#include "platform/windows/system.h"

namespace TmsWindows {
namespace {

HWND holder = nullptr;
bool isKept = false;  // while another program is active

}  // namespace

void CaptureLeaves(Window& w) {
    if (IsSameOrBelow(Find(holder), &w)) ReleaseCapture();
}

void CaptureLeavesProgram() {
    if (!isKept) ReleaseCapture();
}

void KeepCapture(bool keep) { isKept = keep; }

void ResetCapture() {
    holder = nullptr;
    isKept = false;
}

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
