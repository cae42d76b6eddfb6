/*
 * Draws a rectangle with borders and handles, finds which part of it a point hits, and lets the
 * user drag that part. Handles decides which handles exist and HandleRect where they are; Draw and
 * HitTest both use them, so what is visible and what can be clicked agree. Track starts from a
 * hit, turns it into the edges to move, and runs its own message loop until the drag ends. It
 * changes m_rect during the drag and puts the old value back if the drag is cancelled.
 */
#include "platform/mfc/application.h"
#include "platform/mfc/window.h"
#include "platform/windows/desktop.h"
#include "platform/windows/loops.h"

#include <algorithm>

namespace {

// The edges that follow the mouse for a given hit. For hitMiddle none is set, and Track shifts the
// whole rectangle instead.
struct Edges {
    bool left, top, right, bottom;
};
constexpr Edges EdgesMovedBy(int hit) {
    return {
        hit == CRectTracker::hitTopLeft || hit == CRectTracker::hitBottomLeft || hit == CRectTracker::hitLeft,
        hit == CRectTracker::hitTopLeft || hit == CRectTracker::hitTopRight || hit == CRectTracker::hitTop,
        hit == CRectTracker::hitTopRight || hit == CRectTracker::hitBottomRight ||
            hit == CRectTracker::hitRight,
        hit == CRectTracker::hitBottomRight || hit == CRectTracker::hitBottomLeft ||
            hit == CRectTracker::hitBottom};
}

constexpr const wchar_t* CursorFor(int hit) {
    switch (hit) {
        case CRectTracker::hitTopLeft:
        case CRectTracker::hitBottomRight:
            return IDC_SIZENWSE;
        case CRectTracker::hitTopRight:
        case CRectTracker::hitBottomLeft:
            return IDC_SIZENESW;
        case CRectTracker::hitTop:
        case CRectTracker::hitBottom:
            return IDC_SIZENS;
        case CRectTracker::hitLeft:
        case CRectTracker::hitRight:
            return IDC_SIZEWE;
        default:
            return IDC_SIZEALL;
    }
}

}  // namespace

// The outer bounds of all that Draw paints. m_rect may be inverted, so a normalized copy is
// enlarged. The line needs 1 pixel, which the wider margin of outside handles or an outside
// hatched border already includes.
void CRectTracker::GetTrueRect(RECT* rect) const {
    CRect outer(m_rect);
    outer.NormalizeRect();
    if ((m_nStyle & resizeOutside) || ((m_nStyle & hatchedBorder) && !(m_nStyle & hatchInside)))
        outer.InflateRect(m_nHandleSize, m_nHandleSize);
    else if (m_nStyle & (solidLine | dottedLine))
        outer.InflateRect(1, 1);
    *rect = outer;
}

CRect CRectTracker::HandleRect(int handle) const {
    CRect area(m_rect);
    area.NormalizeRect();
    if (m_nStyle & resizeOutside) area.InflateRect(m_nHandleSize, m_nHandleSize);
    const Edges edges = EdgesMovedBy(handle);
    const int size = m_nHandleSize;
    // Example: for a rectangle from 10 to 50 and handles of 6, inside handles start at 10, 27 and
    // 44. Outside handles use the area from 4 to 56 and start at 4, 27 and 50.
    const int x = edges.left    ? area.left
                  : edges.right ? area.right - size
                                : (area.left + area.right - size) / 2;
    const int y = edges.top      ? area.top
                  : edges.bottom ? area.bottom - size
                                 : (area.top + area.bottom - size) / 2;
    return {CPoint(x, y), CSize(size, size)};
}

// Returns one bit for each handle that is shown. Short edges have no handle in their middle.
unsigned CRectTracker::Handles() const {
    if (!(m_nStyle & (resizeInside | resizeOutside))) return 0;
    unsigned handles = 0x0F;
    // Inside handles share the edge with two corner handles, while outside corners lie beyond it.
    // With handles of 6 the edge must be 24 or 12 long, and in both cases 3 pixels stay free on
    // each side of the middle handle.
    const int room = m_nHandleSize * (m_nStyle & resizeInside ? 4 : 2);
    if (std::abs(m_rect.Width()) >= room) handles |= 1u << hitTop | 1u << hitBottom;
    if (std::abs(m_rect.Height()) >= room) handles |= 1u << hitLeft | 1u << hitRight;
    return handles;
}

void CRectTracker::Draw(CDC* dc) const {
    const int level = dc->SaveDC();
    CRect rect(m_rect);
    rect.NormalizeRect();

    if (m_nStyle & hatchedBorder) {
        CRect outer, inner = rect;
        GetTrueRect(outer);
        if (m_nStyle & hatchInside) inner.DeflateRect(m_nHandleSize, m_nHandleSize);
        dc->SetTextColor(RGB(0, 0, 0));
        dc->SetBkColor(RGB(255, 255, 255));
        const int unclipped = dc->SaveDC();
        // With the inner part clipped away, the fill paints only the ring. The clipping must be
        // undone before the line and the handles are drawn.
        dc->ExcludeClipRect(inner);
        dc->FillRect(outer, CDC::GetHalftoneBrush());
        dc->RestoreDC(unclipped);
    }
    if (m_nStyle & (solidLine | dottedLine)) {
        CPen pen(m_nStyle & dottedLine ? PS_DOT : PS_SOLID, 1, RGB(0, 0, 0));
        dc->SelectObject(&pen);
        // Without this, Rectangle would also fill the inside and cover the content.
        dc->SelectStockObject(NULL_BRUSH);
        CRect line(rect);
        line.InflateRect(1, 1);
        dc->Rectangle(line);
        // The pen is destroyed at the end of this block, and GDI cannot delete a pen that is still
        // selected.
        dc->SelectStockObject(BLACK_PEN);
    }
    const unsigned handles = Handles();
    for (int handle = 0; handle < hitMiddle; ++handle)
        if (handles & 1u << handle) dc->FillSolidRect(HandleRect(handle), RGB(0, 0, 0));
    dc->RestoreDC(level);
}

int CRectTracker::HitTest(CPoint point) const {
    CRect outer, inner(m_rect);
    GetTrueRect(outer);
    if (!outer.PtInRect(point)) return hitNothing;
    const unsigned handles = Handles();
    // Handles are tested before the border and the inside, which they overlap. If two handles
    // overlap, the lower number wins.
    for (int handle = 0; handle < hitMiddle; ++handle)
        if ((handles & 1u << handle) && HandleRect(handle).PtInRect(point)) return handle;
    inner.NormalizeRect();
    if (!(m_nStyle & hatchedBorder)) return inner.PtInRect(point) ? hitMiddle : hitNothing;
    // With a hatched border, only the border moves the rectangle: clicks inside are for its content.
    if (m_nStyle & hatchInside) inner.DeflateRect(m_nHandleSize, m_nHandleSize);
    // Example: for a rectangle from 10 to 50 in both directions and an outside border of 6, a
    // point at (7, 30) moves the rectangle and one at (30, 30) hits nothing.
    return inner.PtInRect(point) ? hitNothing : hitMiddle;
}

BOOL CRectTracker::SetCursor(CWnd* window, UINT hitTest) const {
    // `hitTest` is the window's hit-test code, not a result of HitTest. Outside the client area,
    // FALSE leaves the cursor to the caller.
    if (hitTest != static_cast<UINT>(HTCLIENT)) return FALSE;
    CPoint point;
    GetCursorPos(&point);
    window->ScreenToClient(&point);
    const int hit = HitTest(point);
    if (hit < 0) return FALSE;
    ::SetCursor(LoadCursorW(nullptr, CursorFor(hit)));
    return TRUE;
}

// `point` and m_rect are in client coordinates of `window`. Returns TRUE only if the button was
// released and the rectangle has changed. Does nothing if any window of this thread has the
// capture already.
BOOL CRectTracker::Track(CWnd* window, CPoint point, BOOL allowInvert, CWnd* clipTo) {
    const int hit = HitTest(point);
    if (hit < 0 || ::GetCapture() || !window->m_hWnd) return FALSE;
    const CRect before = m_rect;
    const HWND tracked = window->m_hWnd;
    const HWND canvas = clipTo ? clipTo->m_hWnd : tracked;
    // At least 1, so that a drag without inversion cannot make the rectangle empty even if
    // m_sizeMin is zero.
    const CSize smallest(std::max<int>(m_sizeMin.cx, 1), std::max<int>(m_sizeMin.cy, 1));
    const Edges edges = EdgesMovedBy(hit);

    // The rubber band on the screen, or empty. It is drawn by inverting, so drawing it again removes it.
    CRect shown;
    const auto show = [&](const CRect* next) {
        const HDC handle = ::GetDCEx(canvas, nullptr, DCX_CACHE);
        if (!handle) return;
        CRect band;
        if (next) {
            band = *next;
            // An inverted band would count as empty in the IsRectEmpty tests and would then never
            // be erased.
            band.NormalizeRect();
            ::MapWindowPoints(tracked, canvas, reinterpret_cast<POINT*>(static_cast<RECT*>(band)), 2);
        }
        AfxBorrowedDC borrowed(handle);
        CDC* const dc = borrowed;
        if (next)
            dc->DrawDragRect(band, CSize(1, 1), shown.IsRectEmpty() ? nullptr : &shown, CSize(1, 1));
        else if (!shown.IsRectEmpty())
            dc->DrawDragRect(shown, CSize(1, 1), nullptr, CSize());
        shown = next ? band : CRect();
        ::ReleaseDC(canvas, handle);
    };
    const auto moveTo = [&](CPoint to) {
        const CSize by = to - point;
        // Each move starts from the original rectangle and the total distance, so earlier clamping
        // does not add up.
        CRect next = before;
        if (hit == hitMiddle) next.OffsetRect(by);
        if (edges.left) next.left += by.cx;
        if (edges.right) next.right += by.cx;
        if (edges.top) next.top += by.cy;
        if (edges.bottom) next.bottom += by.cy;
        if (!allowInvert) {
            // Only the dragged edge gives way. Example: for 10 to 50 with a minimum of 8, dragging
            // the left edge by 60 gives 70, which is cut back to 42.
            if (edges.left) next.left = std::min(next.left, next.right - smallest.cx);
            if (edges.right) next.right = std::max(next.right, next.left + smallest.cx);
            if (edges.top) next.top = std::min(next.top, next.bottom - smallest.cy);
            if (edges.bottom) next.bottom = std::max(next.bottom, next.top + smallest.cy);
        }
        // The first move draws the band even if nothing has changed, since none is shown yet.
        if (next == m_rect && !shown.IsRectEmpty()) return;
        m_rect = next;
        show(&next);
    };

    TmsWindows::InnerLoop loop;
    ::SetCapture(tracked);
    AFX_THREAD_STATE& state = *AfxGetThreadState();
    ++state.m_nModalLoops;
    bool done = false, kept = false;
    // A dispatched message can take the capture away. The drag then ends with `kept` still false,
    // which counts as a cancel.
    while (!done && ::GetCapture() == tracked) {
        MSG message;
        if (!loop.Next(message)) break;
        switch (message.message) {
            case WM_MOUSEMOVE:
            case WM_LBUTTONUP:
                // The release also moves the rectangle, so its position counts even without a
                // preceding mouse move. The macros keep the sign, which matters because captured
                // coordinates are negative to the left of or above the client area.
                moveTo({GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)});
                done = kept = message.message == WM_LBUTTONUP;
                break;
            case WM_RBUTTONDOWN:
                done = true;
                break;
            case WM_KEYDOWN:
            case WM_SYSKEYDOWN:
                // Other keys are swallowed during the drag, because they are not dispatched.
                done = message.wParam == VK_ESCAPE;
                break;
            default:
                DispatchMessageW(&message);
                break;
        }
    }
    --state.m_nModalLoops;
    // Every way out of the loop passes here; otherwise an inverted band would stay on the screen.
    show(nullptr);
    if (::GetCapture() == tracked) ReleaseCapture();
    if (!kept) m_rect = before;
    return kept && m_rect != before;
}
