#include "controls/grids/MouseClickMixin.h"

#include <cstdlib>
#include <utility>

#include "platform/glazier/tracking.h"
#include "platform/utils/keyboard.h"

using Clicks = Glazier::WMouseClickMixin;

void WMouseClickMixin::CancelClick() {
    if (std::exchange(doubleClickRuns, false)) clickHost->KillTimer(DoubleClickId());
    if (std::exchange(longPressRuns, false)) clickHost->KillTimer(LongPressId());
}

bool WMouseClickMixin::IsNear(CPoint point) const {
    return std::abs(point.x - pressPoint.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
           std::abs(point.y - pressPoint.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
}

LRESULT WMouseClickMixin::MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) {
    const CPoint point(lParam);
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
            OnPress(message, wParam, point);
            break;
        case WM_MOUSEMOVE:
            OnMove(point);
            break;
        case WM_LBUTTONUP:
        case WM_RBUTTONUP:
        case WM_MBUTTONUP:
            handled = OnRelease(point);
            break;
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDBLCLK:
        case WM_MBUTTONDBLCLK:
            CancelClick();
            TakePress(message, wParam, point);
            isPressed = false;  // its release says nothing more
            handled = Report(Clicks::DoubleClick);
            break;
        case WM_TIMER:
            OnTimer(wParam, handled);
            break;
        case Glazier::WM_POINTERLEFT:
            CancelClick();
            if (CWnd::GetCapture() != clickHost) isPressed = false;  // released elsewhere
            break;
        default:
            break;
    }
    return 0;
}

void WMouseClickMixin::TakePress(UINT message, WPARAM keys, CPoint point) {
    const auto isOf = [&](UINT down, UINT twice, WPARAM button) {
        return message == down || message == twice || (keys & button);
    };
    pressPoint = point;
    pressFlags = (keys & MK_CONTROL ? 0x1u : 0) | (IsDown(VK_MENU) ? 0x2u : 0) |
                 (keys & MK_SHIFT ? 0x4u : 0) |
                 (isOf(WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, MK_LBUTTON) ? 0x100u : 0) |
                 (isOf(WM_RBUTTONDOWN, WM_RBUTTONDBLCLK, MK_RBUTTON) ? 0x200u : 0) |
                 (isOf(WM_MBUTTONDOWN, WM_MBUTTONDBLCLK, MK_MBUTTON) ? 0x400u : 0);
}

void WMouseClickMixin::OnPress(UINT message, WPARAM keys, CPoint point) {
    const CWnd::Alive alive(clickHost);
    if (doubleClickRuns) Report(Clicks::FinalClick);  // the former one, which stays single
    if (!alive) return;
    CancelClick();
    const UINT time = GetDoubleClickTime();
    longPressRuns = clickHost->SetTimer(LongPressId(), 2 * time) != 0;
    if (GetClassLongW(clickHost->m_hWnd, GCL_STYLE) & CS_DBLCLKS)
        doubleClickRuns = clickHost->SetTimer(DoubleClickId(), time) != 0;
    TakePress(message, keys, point);
    isPressed = true;
}

void WMouseClickMixin::OnMove(CPoint point) {
    if ((!doubleClickRuns && !longPressRuns) || IsNear(point)) return;
    const bool isPending = doubleClickRuns;
    CancelClick();
    if (!isPending) return;
    isPressed = false;
    Report(Clicks::FinalClick);
}

bool WMouseClickMixin::OnRelease(CPoint point) {
    if (std::exchange(longPressRuns, false)) clickHost->KillTimer(LongPressId());
    if (!std::exchange(isPressed, false) || !IsNear(point)) return false;
    return Report(doubleClickRuns ? Clicks::Click : Clicks::FinalClick);
}

void WMouseClickMixin::OnTimer(UINT_PTR timer, int& handled) {
    if (timer == DoubleClickId()) {
        handled = 1;
        clickHost->KillTimer(timer);
        doubleClickRuns = false;
        if (!longPressRuns) Report(Clicks::FinalClick);  // else the button is still held
    } else if (timer == LongPressId()) {
        handled = 1;
        clickHost->KillTimer(timer);
        longPressRuns = false;
        isPressed = false;
        Report(Clicks::LongPress);
    }
}
