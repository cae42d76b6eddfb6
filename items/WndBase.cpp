/*
 * Finds the window above another one by climbing until a window is not a child.
 */
#include "items/WndBase.h"

CWnd* CWndBase::GetTopLevelOwnerWindow(CWnd* window) {
    if (!window) return nullptr;
    HWND above = ::GetWindow(window->GetSafeHwnd(), GW_OWNER);
    // A child window has no owner, so the climb starts at its parent.
    if (!above) above = ::GetParent(window->GetSafeHwnd());
    while (IsWindow(above) && GetWindowLongPtrW(above, GWL_STYLE) & WS_CHILD) above = ::GetParent(above);
    return IsWindow(above) ? FromHandle(above) : nullptr;
}
