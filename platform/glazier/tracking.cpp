// Notifies windows when the pointer enters and leaves them.

#include "platform/glazier/tracking.h"

#include "platform/windows/desktop.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <cstdlib>
#include <utility>

namespace Glazier {
namespace {

HWND entered = nullptr;  // the window whose client area the pointer is in, or that has captured the mouse
struct {
    HWND window = nullptr;
    void (*notify)(HWND) = nullptr;
} frame;

// Called for mouse events as they leave the queue. Window messages are unsuitable: one that a child passes to
// its parent would look like a move into the parent.
void OnPointer(HWND hit, const MSG& message) {
    const bool isInFrame = message.message >= WM_NCMOUSEMOVE && message.message <= WM_NCMBUTTONDBLCLK;
    if (frame.window && !(isInFrame && hit == frame.window)) {
        const auto left = std::exchange(frame, {});
        if (IsWindow(left.window)) left.notify(left.window);
    }
    const HWND now = isInFrame ? nullptr : hit;
    if (now == entered) return;
    if (const HWND former = std::exchange(entered, now); IsWindow(former))
        SendMessageW(former, WM_POINTERLEFT);
    if (entered == now && IsWindow(now)) SendMessageW(now, WM_POINTERENTERED);
}

const bool isWatching = (TmsWindows::SetPointerObserver(OnPointer), true);

}  // namespace

void NotifyWhenPointerLeavesFrame(HWND window, void (*notify)(HWND)) { frame = {window, notify}; }

bool IsDrag(CPoint pressed, CPoint pointer) {
    return std::abs(pointer.x - pressed.x) > GetSystemMetrics(SM_CXDRAG) ||
           std::abs(pointer.y - pressed.y) > GetSystemMetrics(SM_CYDRAG);
}

HeldPress HeldPress::Begin() {
    HeldPress press;
    press.number = TmsWindows::GetLastPress().number;
    return press;
}

bool HeldPress::IsHeld() const {
    return number && number == TmsWindows::GetLastPress().number && GetKeyState(VK_LBUTTON) < 0;
}

}  // namespace Glazier
