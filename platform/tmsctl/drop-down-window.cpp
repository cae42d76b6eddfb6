#include "platform/tmsctl/drop-down-window.h"

#include <utility>

WDropDownWindowHelper::~WDropDownWindowHelper() {
    DestroyWindow();
}  // while WindowProc is still this class's

LRESULT WDropDownWindowHelper::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CWnd::WindowProc(message, wParam, lParam);
    if (message == WM_DESTROY)
        if (WDropDownWindowLauncher* closing = std::exchange(launcher, nullptr)) reportClosed(closing);
    return result;
}
