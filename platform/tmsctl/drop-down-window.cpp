#include "platform/tmsctl/drop-down-window.h"

#include <utility>

// Destroys the window here, so that the WindowProc below notifies the launcher. The destructor of CWnd could
// no longer call this WindowProc.
WDropDownWindowHelper::~WDropDownWindowHelper() { DestroyWindow(); }

LRESULT WDropDownWindowHelper::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CWnd::WindowProc(message, wParam, lParam);
    if (message == WM_DESTROY)
        if (WDropDownWindowLauncher* closing = std::exchange(launcher, nullptr)) reportClosed(closing);
    return result;
}
