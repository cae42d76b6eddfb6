#include "datasources/WheelRouting.h"

#include "frames/FrameVisual.h"
#include "frames/MFCPopupDialogVisual.h"
#include "platform/comctl/drop-down-watch.h"
#include "platform/elements.h"
#include "platform/pages/page-window.h"

namespace {

// Whether the focused window gets the wheel messages: while a drop-down list is open, or if the focus is in a
// topmost window.
bool FocusKeepsWheel() {
    if (TmsControls::DropDownWatch::IsAnyOpen()) return true;
    for (HWND window = GetFocus(); window; window = GetParent(window))
        if (GetWindowLongPtrW(window, GWL_EXSTYLE) & WS_EX_TOPMOST) return true;
    return false;
}

bool CanScroll(const CWnd& window) {
    const int id = window.GetDlgCtrlID();
    return (id >= AFX_IDW_PANE_FIRST && id <= AFX_IDW_PANE_LAST) || window.GetStyle() & WS_VSCROLL ||
           window.GetScrollBarCtrl(SB_VERT) || dynamic_cast<const TmsBrowser::PageWindow*>(&window);
}

bool IsFrame(const CWnd* window) {
    return dynamic_cast<const IFrameVisual*>(window) ||
           dynamic_cast<const Framework::UI::IPlatformFrameWindow*>(window);
}

}  // namespace

bool WheelRouting::ForwardToWindowUnderCursor(const MSG* message, const CWnd* caller) {
    if (!message || !caller || FocusKeepsWheel()) return false;

    HWND target = WindowFromPoint(CPoint(message->lParam));
    while (target && !CanScroll(*CWnd::FromHandle(target))) target = GetParent(target);
    if (!target) return false;
    // While the list of a combo box in `caller` is open, the windows in `caller` do not scroll.
    if (IsChild(caller->m_hWnd, target) && WMFCPopupDialogVisual::HasOpenPopup(caller->m_hWnd, true))
        return true;

    if (!IsFrame(CWnd::FromHandlePermanent(GetAncestor(target, GA_ROOTOWNER)))) return false;
    SendMessageW(target, message->message, message->wParam, message->lParam);
    return true;
}
