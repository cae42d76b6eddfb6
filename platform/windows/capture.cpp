#include "platform/windows/input.h"
#include "platform/windows/loops.h"
#include "platform/windows/messages.h"
#include "platform/windows/reset.h"
#include "platform/windows/system.h"

#include <algorithm>

namespace TmsWindows {
namespace {

HWND holder = nullptr;
bool isKept = false;  // the holder keeps the capture even while another program is active
// True if a window got the capture back when a modal dialog was closed. The capture then ends as soon as a
// mouse button is released. The window itself might never release the capture, because its drag was cancelled
// when the dialog opened.
bool isReturned = false;

}  // namespace

void ReleaseCaptureWithin(Window& w) {
    if (IsSameOrBelow(Find(holder), &w)) ReleaseCapture();
}

void ReleaseCaptureUnlessKept() {
    if (!isKept) ReleaseCapture();
}

void KeepCapture(bool keep) { isKept = keep; }

void ReturnCaptureUntilRelease(HWND window) {
    constexpr int buttons[] = {VK_LBUTTON, VK_RBUTTON, VK_MBUTTON};
    if (holder || std::ranges::none_of(buttons, [](int button) { return GetAsyncKeyState(button) < 0; }))
        return;
    SetCapture(window);
    isReturned = holder == window;
}

void OnButtonReleased() {
    if (isReturned) ReleaseCapture();
}

void ResetCapture() {
    isReturned = false;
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
    isReturned = false;
    if (old) SendMessageW(old, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(window));
    return old;
}

BOOL ReleaseCapture() {
    SetCapture(nullptr);
    return TRUE;
}
