/*
 * Turns rectangles and visibility into calls of the platform's SetWindowPos, or of the element's
 * own setters. No state is kept, so the calls do not depend on each other.
 */
#include "items/WindowMover.h"

#include "platform/elements.h"
#include "platform/windows/desktop.h"
#include "platform/windows/window.h"

namespace Framework {

void WWindowMover::SetWindowPos(HWND window, CRect rect) {
    ::SetWindowPos(window, nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                   SWP_NOZORDER | SWP_NOACTIVATE);
}
// The flags are passed on as they are: without SWP_NOACTIVATE the window is activated, and
// SWP_NOZORDER would cancel the move to the back.
void WWindowMover::SetWindowPosToBack(HWND window, CRect rect, unsigned flags) {
    ::SetWindowPos(window, HWND_BOTTOM, rect.left, rect.top, rect.Width(), rect.Height(), flags);
}
void WWindowMover::SetWindowPosToFront(HWND window, CRect rect, unsigned flags) {
    ::SetWindowPos(window, HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(), flags);
}
// SWP_NOSIZE and SWP_NOMOVE make the zeros meaningless, so the window keeps its rectangle.
void WWindowMover::ShowWindow(HWND window, bool show) {
    ::SetWindowPos(
        window, nullptr, 0, 0, 0, 0,
        SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}
void WWindowMover::SetPosition(UI::IPlatformElement& element, CRect rect) { element.SetRect(rect); }
void WWindowMover::Show(UI::IPlatformElement& element, bool show) { element.SetVisible(show); }

}  // namespace Framework
