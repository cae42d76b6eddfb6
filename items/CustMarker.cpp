/*
 * Keeps one translucent popup window and moves it to a given screen rectangle. The object can
 * outlive its window, so `Get` checks the handle before it hands out the pointer, and `Ensure`
 * replaces a stale object.
 */
#include "items/CustMarker.h"

#include "platform/tmsctl/tooltips.h"

namespace {

WCmnUI_CustMarker* marker = nullptr;

}  // namespace

WCmnUI_CustMarker* WCmnUI_CustMarker::Get() {
    return marker && (marker->m_hWnd || marker->isWindowless) ? marker : nullptr;
}
// Clears the pointer before the destructor runs, so `Get` returns null while the window is being
// destroyed.
void WCmnUI_CustMarker::Delete() { delete std::exchange(marker, nullptr); }

WCmnUI_CustMarker& WCmnUI_CustMarker::Ensure(CWnd& container) {
    if (Get()) return *marker;
    Delete();  // deletes a marker whose window was destroyed with its container
    WToolTipController::Instance().CancelToolTips();
    marker = new WCmnUI_CustMarker;
    marker->isWindowless =
        !marker->CreateEx(WS_EX_LAYERED | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
                          AfxRegisterWndClass(CS_DBLCLKS), L"custmarker", WS_POPUP, CRect(), &container, 0);
    // An alpha of 196 out of 255 makes the marker about 77 percent opaque.
    if (!marker->isWindowless) marker->SetLayeredWindowAttributes(0, 196, LWA_ALPHA);
    return *marker;
}

void WCmnUI_CustMarker::ShowAt(const CRect& rect) {
    if (isWindowless) return;
    SetWindowPos(&wndTopMost, rect.left, rect.top, rect.Width(), rect.Height(),
                 SWP_NOACTIVATE | SWP_SHOWWINDOW | SWP_NOREDRAW | SWP_DEFERERASE);
    Invalidate();
}

LRESULT WCmnUI_CustMarker::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_NCHITTEST:
            return HTTRANSPARENT;
        case WM_ERASEBKGND:
            // Claims the background is erased, because `OnPaint` fills the whole client area
            // anyway.
            return 1;
        case WM_PAINT:
            return OnPaint(), 0;
        default:
            return CWnd::WindowProc(message, wParam, lParam);
    }
}

void WCmnUI_CustMarker::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    dc.SetBkColor(RGB(255, 255, 255));
    dc.FillRect(&client, CDC::GetHalftoneBrush());
}
