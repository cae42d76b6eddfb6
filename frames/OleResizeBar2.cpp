#include "frames/OleResizeBar2.h"

#include "containers/ViewHost.h"
#include "frames/InPlaceFrame.h"
#include "platform/glazier/services.h"

COleResizeBar2::COleResizeBar2(WInPlaceFrame& frame) : frame(frame) {
    tracker.m_nStyle = CRectTracker::resizeOutside | CRectTracker::hatchedBorder | CRectTracker::solidLine;
}

BOOL COleResizeBar2::Create(CWnd* parent, DWORD style, UINT id) {
    static const bool isRegistered = [] {
        WNDCLASSEXW windowClass{};
        windowClass.cbSize = sizeof(windowClass);
        windowClass.lpfnWndProc = &DefWindowProcW;
        windowClass.hInstance = AfxGetInstanceHandle();
        windowClass.lpszClassName = L"COleResizeBar2";
        return RegisterClassExW(&windowClass) != 0;
    }();
    return isRegistered && CreateEx(0, L"COleResizeBar2", L"", style | WS_CLIPSIBLINGS, CRect(), parent, id);
}

const AFX_MSGMAP* COleResizeBar2::GetMessageMap() const {
    static const AFX_MSGMAP map(CControlBar::GetMessageMap(),
                                {
                                    On<WM_ERASEBKGND, &COleResizeBar2::OnEraseBkgnd>(),
                                    On<WM_PAINT, &COleResizeBar2::OnPaint>(),
                                    On<WM_SIZE, &COleResizeBar2::OnSize>(),
                                    On<WM_SETCURSOR, &COleResizeBar2::OnSetCursor>(),
                                    On<WM_LBUTTONDOWN, &COleResizeBar2::OnLButtonDown>(),
                                });
    return &map;
}

void COleResizeBar2::OnSize(UINT, int, int) {
    GetClientRect(&tracker.m_rect);
    tracker.m_rect.DeflateRect(tracker.m_nHandleSize, tracker.m_nHandleSize);
}

void COleResizeBar2::OnPaint() {
    CPaintDC dc(this);
    CRect window;
    GetWindowRect(&window);
    dc.SetBrushOrg(window.left & 7, window.top & 7);  // the hatching stays aligned when the bar moves
    tracker.Draw(&dc);
}

BOOL COleResizeBar2::OnSetCursor(CWnd*, UINT hitTest, UINT) {
    POINT cursor = {};
    ::GetCursorPos(&cursor);
    ScreenToClient(&cursor);
    if (tracker.HitTest(CPoint(cursor)) >= 0 && tracker.SetCursor(this, hitTest)) return TRUE;
    return static_cast<BOOL>(Default());
}

void COleResizeBar2::OnLButtonDown(UINT, CPoint point) {
    CWnd* const parent = GetParent();
    if (parent) {
        parent->UpdateWindow();
        CRect bounds;
        parent->GetClientRect(&bounds);
        parent->ClientToScreen(&bounds);
        ClipCursor(&bounds);
    }
    const CRect before = tracker.m_rect;
    const BOOL isDone = tracker.Track(this, point, FALSE, parent);
    const CRect tracked = tracker.m_rect;
    tracker.m_rect = before;  // the bar only moves if the containing program accepts the new place
    ClipCursor(nullptr);
    IInPlaceCallback* callback = frame.GetCallback();
    WViewHost* host = frame.FindDocumentViewHost();
    CWnd* site = host ? host->CWnd::GetParent() : nullptr;
    if (!isDone || !callback || !site) return;
    CRect rect = tracked;
    ClientToScreen(&rect);
    site->ScreenToClient(&rect);
    callback->OnPosRectChange(rect);
}
