#include "frames/MovingMixin.h"

#include "platform/kernel/process.h"

#include <utility>

namespace {

CPoint PointerPosition() {
    POINT point = {};
    GetCursorPos(&point);
    return point;
}

}  // namespace

WMovingMixin::~WMovingMixin() { StopTracking(); }

void WMovingMixin::StopTracking() {
    if (current != this) return;
    current = nullptr;
    UnhookWindowsHookEx(std::exchange(hook, nullptr));
}

LRESULT WMovingMixin::MixinWindowProc(UINT message, WPARAM, LPARAM, int&) {
    switch (message) {
        case WM_ENTERSIZEMOVE:
            if (current) current->StopTracking();
            current = this;
            hook = SetWindowsHookExW(WH_KEYBOARD, &KeyboardHook, nullptr, GetCurrentThreadId());
            position = CPoint(static_cast<LPARAM>(GetMessagePos()));
            modifiers = Framework::GetModifiers();
            OnMoveStart(position);
            isMoving = true;
            break;
        case WM_MOVING:
            if (isMoving) OnMove(position = PointerPosition());
            break;
        case WM_SIZING:  // resized, not moved
            if (std::exchange(isMoving, false)) OnMoveCancel();
            break;
        case WM_EXITSIZEMOVE: {
            const bool wasMoving = std::exchange(isMoving, false);
            StopTracking();
            if (!wasMoving) break;
            // If the mouse button is still down, the move was cancelled. Otherwise the user has finished the
            // move, and OnMoveEnd may destroy the window.
            if (HasModifier(Framework::GetModifiers(), Framework::Modifier::LeftButton))
                OnMoveCancel();
            else
                OnMoveEnd(PointerPosition());
            break;
        }
        default:
            break;
    }
    return 0;
}

LRESULT WMovingMixin::KeyboardHook(int code, WPARAM key, LPARAM flags) {
    if (code >= 0 && current && current->isMoving) {
        if (key == VK_ESCAPE) {
            current->isMoving = false;
            current->OnMoveCancel();
        } else if (const Framework::Modifier now = Framework::GetModifiers(); now != current->modifiers) {
            current->modifiers = now;
            current->OnMove(PointerPosition());
        }
    }
    return CallNextHookEx(hook, code, key, flags);
}
