/*
 * Passes the button, move and pointer-left messages of a window on to `clicks`, which reports
 * clicks, double clicks and long presses through OnClick. On a release, the derived class decides
 * with IsOnPressed whether the pointer is still on what was pressed.
 */
#include "controls/grids/MouseClickMixin.h"

#include "platform/glazier/tracking.h"
#include "platform/utils/keyboard.h"

// The wParam of a mouse message has no bit for Alt, so that key is read separately. A left press
// with Ctrl, while the right button is held, gives 0x1 + 0x100 + 0x200 = 0x301.
static unsigned FlagsOf(UINT message, WPARAM keys) {
    const auto isOf = [&](UINT down, UINT twice, WPARAM button) {
        return message == down || message == twice || (keys & button);
    };
    return (keys & MK_CONTROL ? 0x1u : 0) | (IsDown(VK_MENU) ? 0x2u : 0) | (keys & MK_SHIFT ? 0x4u : 0) |
           (isOf(WM_LBUTTONDOWN, WM_LBUTTONDBLCLK, MK_LBUTTON) ? 0x100u : 0) |
           (isOf(WM_RBUTTONDOWN, WM_RBUTTONDBLCLK, MK_RBUTTON) ? 0x200u : 0) |
           (isOf(WM_MBUTTONDOWN, WM_MBUTTONDBLCLK, MK_MBUTTON) ? 0x400u : 0);
}

LRESULT WMouseClickMixin::MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) {
    const CPoint point(lParam);
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
            clicks.Press(point, FlagsOf(message, wParam),
                         GetClassLongW(clickHost->m_hWnd, GCL_STYLE) & CS_DBLCLKS);
            break;
        case WM_MOUSEMOVE:
            clicks.Move(point);
            break;
        case WM_LBUTTONUP:
        case WM_RBUTTONUP:
        case WM_MBUTTONUP:
            handled = clicks.Release(point, IsOnPressed(clicks.GetPressPoint(), point));
            break;
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDBLCLK:
        case WM_MBUTTONDBLCLK:
            handled = clicks.PressAgain(point, FlagsOf(message, wParam));
            break;
        case Glazier::WM_POINTERLEFT:
            clicks.Cancel();
            // Without the capture, the next release in this window may belong to another press.
            if (CWnd::GetCapture() != clickHost) clicks.IgnoreRelease();
            break;
        default:
            break;
    }
    return 0;
}
