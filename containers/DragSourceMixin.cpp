/*
 * Turns the messages of a host window into a drag with a start, moves and a drop or cancellation.
 * ArmDrag captures the mouse and notes the press; a WM_MOUSEMOVE far enough away then replaces
 * `armed` by `dragging`. Every ending clears both flags before the capture is released, so the
 * messages that the release causes find nothing to cancel.
 */
#include "containers/DragSourceMixin.h"

#include "frames/FrameVisual.h"
#include "items/AfterUse.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tracking.h"
#include "platform/windows/desktop.h"

void WDragSourceMixin::ArmDrag(CPoint point, bool returnsFocus) {
    pressPoint = point;
    armed = true;
    dragging = false;
    formerFocus = returnsFocus ? ::GetFocus() : nullptr;
    dragHost->SetCapture();
    dragHost->SetFocus();
}

void WDragSourceMixin::EndDrag() {
    armed = dragging = false;
    pressPoint = {None, None};
    // `former` is taken out first, so that a nested call during the focus change cannot return the
    // focus twice.
    const HWND former = std::exchange(formerFocus, nullptr), now = ::GetFocus(),
               own = dragHost->GetSafeHwnd();
    // Whether the focus is on `dragHost` or on a window around it, such as the frame that a drop has created.
    const bool hasFocus = now && (now == own || ::IsChild(now, own));
    if (!hasFocus || !former) return;
    // If `former` is `dragHost` itself, a frame, or hidden now (such as a menu that the press has closed),
    // ReturnFocusAfterUse decides which window gets the focus.
    const bool cannotTakeFocus = former == own || !::IsWindowVisible(former) ||
                                 dynamic_cast<IFrameVisual*>(CWnd::FromHandlePermanent(former));
    auto* const place = cannotTakeFocus ? dynamic_cast<_ICmnUI_UIItemContainer*>(dragHost) : nullptr;
    place ? ReturnFocusAfterUse(*place, Use::Changed) : static_cast<void>(::SetFocus(former));
}

void WDragSourceMixin::Cancel() {
    const bool wasDragging = dragging;
    EndDrag();
    if (wasDragging) OnDragCancel();
}

LRESULT WDragSourceMixin::MixinWindowProc(UINT message, WPARAM, LPARAM lParam, int& handled) {
    if (!armed && !dragging) return 0;
    const CPoint point(lParam);
    // A callback may destroy the host window, so the capture is released after a drop or
    // cancellation only if the window still exists.
    const CWnd::Alive alive(dragHost);
    switch (message) {
        case WM_MOUSEMOVE:
            if (dragging) {
                lastPoint = point;
                OnDragMove(point);
            } else if (Glazier::IsDrag(pressPoint, point) && AllowsDrag()) {
                armed = false;
                dragging = true;
                modifiers = Framework::GetModifiers();
                lastPoint = pressPoint;
                handled = 1;
                // The drag starts at the press point, not at the current one. OnDragMove follows
                // with the next move or modifier change.
                OnDragStart(pressPoint);
            }
            break;
        case WM_LBUTTONUP:
            // Cleared before the drop: if OnDragDrop opens a window that takes the focus or
            // capture, the resulting message does not call OnDragCancel.
            if (std::exchange(dragging, false)) {
                handled = 1;
                OnDragDrop(point);
                if (!alive) break;
            }
            EndDrag();
            TmsReleaseCapture();
            break;
        case WM_RBUTTONDOWN:
            handled = dragging;
            break;
        case WM_RBUTTONUP:  // cancels the drag, without a context menu
            if (!dragging) break;
            handled = 1;
            Cancel();
            if (alive) TmsReleaseCapture();
            break;
        case WM_CAPTURECHANGED:
        case WM_CANCELMODE:
            Cancel();
            break;
        case WM_KILLFOCUS:
            Cancel();
            if (alive) TmsReleaseCapture();
            break;
        case WM_KEYDOWN:
        case WM_KEYUP:
        case WM_SYSKEYDOWN:
        case WM_SYSKEYUP:
            // Key messages carry no mouse position, hence `lastPoint`. A repeating key leaves the
            // modifiers unchanged and causes no move.
            if (const auto now = Framework::GetModifiers(); dragging && now != modifiers) {
                modifiers = now;
                OnDragMove(lastPoint);
            }
            break;
        default:
            break;
    }
    return 0;
}

int WDragSourceMixin::MixinPreTranslateMessage(MSG* message) {
    const bool isKey = message->message >= WM_KEYDOWN && message->message <= WM_SYSKEYUP;
    if (!isKey || !dragging || message->wParam != VK_ESCAPE) return 0;
    Cancel();
    TmsReleaseCapture();
    return 1;
}
