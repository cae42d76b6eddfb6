#include "platform/tmsctl/drop-down-window.h"

#include <utility>

// The window must be destroyed here, while WindowProc is still that of this class, which notifies the
// launcher.
WDropDownWindowHelper::~WDropDownWindowHelper() { DestroyWindow(); }

LRESULT WDropDownWindowHelper::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CWnd::WindowProc(message, wParam, lParam);
    if (message == WM_DESTROY)
        if (WDropDownWindowLauncher* closing = std::exchange(launcher, nullptr)) reportClosed(closing);
    return result;
}
