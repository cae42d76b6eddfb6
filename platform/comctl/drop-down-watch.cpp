/*
 * Watches the thread's mouse clicks and the movement of windows for the one open drop-down in
 * `current`. Start closes the drop-down of another watch, then installs the mouse hook and the
 * observer; Stop removes both. OnMouse and OnWindowsMoved decide when to close and call the
 * owner's function, which has to call Stop.
 */
#include "platform/comctl/drop-down-watch.h"

#include "platform/kernel/process.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"
#include "platform/windows/visibility.h"
#include "platform/windows/window.h"

#include <utility>

namespace TmsControls {
namespace {

DropDownWatch* current = nullptr;

}  // namespace

void DropDownWatch::Start(std::function<bool(HWND)> newIsOwn, std::function<void()> newClose, HWND newField,
                          std::function<void()> newCloseByClick) {
    // Calls a copy, because the function may destroy or restart the watch that holds the original.
    // This comes first, since the other watch's Stop clears `current` and the observer, which are
    // set below.
    if (current && current != this) std::function(current->close)();
    Stop();
    isOwn = std::move(newIsOwn);
    close = std::move(newClose);
    // Copied from the member, as `newClose` has been moved from by now.
    closeByClick = newCloseByClick ? std::move(newCloseByClick) : close;
    current = this;
    hook = SetWindowsHookExW(WH_MOUSE, &OnMouse, nullptr, GetCurrentThreadId());
    field = newField;
    formerFieldRect = FieldRect();
    TmsWindows::SetArrangementObserver(&OnWindowsMoved);
}

void DropDownWatch::Stop() {
    if (hook) UnhookWindowsHookEx(std::exchange(hook, nullptr));
    // The observer belongs to another watch by then and must stay.
    if (current != this) return;
    current = nullptr;
    TmsWindows::SetArrangementObserver(nullptr);
}

bool DropDownWatch::IsAnyOpen() { return current != nullptr; }

CRect DropDownWatch::FieldRect() const {
    CRect rect;
    GetWindowRect(field, &rect);
    return rect;
}

void DropDownWatch::OnWindowsMoved() {
    if (current->FieldRect() != current->formerFieldRect) std::function(current->close)();
}

LRESULT DropDownWatch::OnMouse(int code, WPARAM wParam, LPARAM lParam) {
    const auto& event = *reinterpret_cast<const MOUSEHOOKSTRUCT*>(lParam);
    const bool isPress = wParam == WM_LBUTTONDOWN || wParam == WM_RBUTTONDOWN || wParam == WM_MBUTTONDOWN ||
                         wParam == WM_LBUTTONDBLCLK ||
                         (wParam >= WM_NCLBUTTONDOWN && wParam <= WM_NCMBUTTONDBLCLK);
    if (current && isPress && !current->isOwn(event.hwnd)) {
        // A click on the Cancel button or the close button of a dialog must not accept what is selected in
        // the drop-down. Cancel buttons are recognized by WS_EX_NOACTIVATE, dialogs by WS_EX_DLGMODALFRAME.
        const DWORD mark = event.wHitTestCode == HTCLOSE ? WS_EX_DLGMODALFRAME : WS_EX_NOACTIVATE;
        const bool cancelsDialog = GetWindowLongPtrW(event.hwnd, GWL_EXSTYLE) & mark;
        std::function(cancelsDialog ? current->close : current->closeByClick)();
    }
    // The click is passed on even if it closed the drop-down, so it still acts on the window it
    // hit.
    return CallNextHookEx(nullptr, code, wParam, lParam);
}

}  // namespace TmsControls
