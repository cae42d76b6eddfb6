#include "items/CustMarker.h"

#include <memory>

#include "platform/drawing.h"
#include "platform/tmsctl.h"

namespace {

std::unique_ptr<WCmnUI_CustMarker>& Current() {
    static auto* const marker = new std::unique_ptr<WCmnUI_CustMarker>;
    return *marker;
}

}  // namespace

WCmnUI_CustMarker* WCmnUI_CustMarker::GetCurrent() { return Current().get(); }

WCmnUI_CustMarker& WCmnUI_CustMarker::Obtain(CWnd& container) {
    if (Current()) return *Current();
    WToolTipController::Instance().CancelToolTips();
    Current() = std::make_unique<WCmnUI_CustMarker>();
    Current()->CreateEx(WS_EX_LAYERED | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, AfxRegisterWndClass(CS_DBLCLKS), L"custmarker", WS_POPUP,
                        CRect(), &container, 0);
    Current()->SetLayeredWindowAttributes(0, 196, LWA_ALPHA);
    return *Current();
}

void WCmnUI_CustMarker::Remove() {
    const std::unique_ptr<WCmnUI_CustMarker> old = std::move(Current());
    if (old) old->DestroyWindow();
}

void WCmnUI_CustMarker::ShowAt(const CRect& screenRect) {
    SetWindowPos(&wndTop, screenRect.left, screenRect.top, screenRect.Width(), screenRect.Height(),
                 SWP_NOACTIVATE | SWP_SHOWWINDOW | SWP_NOREDRAW | SWP_DEFERERASE);
    Invalidate();
}

void WCmnUI_CustMarker::OnPaint() {
    CPaintDC dc(this);
    CRect area;
    GetClientRect(&area);
    dc.SetBkColor(RGB(255, 255, 255));
    dc.FillRect(&area, CDC::GetHalftoneBrush());
}

const AFX_MSGMAP* WCmnUI_CustMarker::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(), {
        On<WM_PAINT, &WCmnUI_CustMarker::OnPaint>(),
        On<WM_NCHITTEST, &WCmnUI_CustMarker::OnNcHitTest>(),
        On<WM_ERASEBKGND, &WCmnUI_CustMarker::OnEraseBkgnd>(),
    });
    return &map;
}
