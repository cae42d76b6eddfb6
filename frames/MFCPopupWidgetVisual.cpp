/*
 * Shows a small window beside an anchor rectangle or in the corner of its host, and lets the
 * pointer decide how opaque it is and when it closes. Create makes the window with zero size;
 * Reposition then computes its rectangle, clips it and shows it, and runs again whenever MoveTo
 * changes the host or anchor. Widgets that fade or watch for hovering share the list `watching`
 * and one mouse hook for the thread. The hook sets the opacity, records the pointer for the hover
 * timer and closes widgets on presses outside them.
 */
#include "frames/MFCPopupWidgetVisual.h"

#include <algorithm>
#include <cmath>

#include "core/PrefObject.h"
#include "frames/Dialog.h"
#include "frames/MFCPopupDialogVisual.h"
#include "items/ILayoutItem.h"
#include "platform/glazier/services.h"
#include "platform/kernel/process.h"
#include "platform/windows/desktop.h"

namespace {

CAppPrefObject<int> autoHideDuration(L"Display Settings", L"TimeDurationAutoHide", 1500);
// Measured from the widget's center, whereas fading measures from its nearest edge.
CAppPrefObject<int> autoHideDistance(L"Display Settings", L"DistanceAutoHide", 120);

constexpr int opaque = 255;

double DistanceOf(CPoint a, CPoint b) { return std::hypot(a.x - b.x, a.y - b.y); }

// If the widget's rectangle would leave the monitor, moves it to the left of the anchor or above the anchor.
void FitToMonitor(CRect& rect, int margin) {
    // Subtracting the margin gives back the anchor's corner, so the anchor decides which monitor
    // counts. With margin 5, a work area ending at 1920 and a rectangle from 1905 to 2105, the
    // shift is -210. The result, 1695 to 1895, ends 5 pixels left of the anchor at 1900.
    const CRect area = GetNearestMonitorWorkRect(CPoint(rect.left - margin, rect.top - margin));
    if (rect.right > area.right) rect.OffsetRect(-(rect.Width() + 2 * margin), 0);
    if (rect.bottom > area.bottom) rect.OffsetRect(0, -(rect.Height() + 2 * margin));
}

}  // namespace

// A widget that fades or has a non-empty rectangle becomes a top-level window, any other a child
// window, for which clipping is turned off. The initializer of `clipToHost` reads the member
// `isTopLevel`, so `isTopLevel` must stay declared before it.
WMFCPopupWidgetVisual::WMFCPopupWidgetVisual(WDialog* dialog, CWnd* owner, const CRect& rect, bool cursorFade,
                                             bool dropShadow, bool clipToHost, bool hoverWatch,
                                             const Str& mode)
    : WMFCDialogVisual(dialog),
      cursorFade(cursorFade),
      dropShadow(dropShadow),
      closeOnOutsideClick(mode == L"openTypeListBox"),
      isTopLevel(cursorFade || !rect.IsRectEmpty()),
      clipToHost(isTopLevel && clipToHost),
      hoverWatch(hoverWatch),
      hoverTimer(TmsUtils::MakeDelegate<&WMFCPopupWidgetVisual::OnHoverTimer>(this)) {
    dialog->GetContent().SetRole(WContainer::Role_PopupDialogRoot);
    WSizingMixin::SetMixinDisabled(true);
    WFrameChromeMixin::SetMixinDisabled(true);
    SetBorderInsets({});  // without the strip for the size grip
    if (dialog->GetAnchored() == L"floatingWithLayout") SetSkipPlacement(true);
    SetHost(owner, rect);
}

WMFCPopupWidgetVisual::~WMFCPopupWidgetVisual() {
    // A widget that was never registered erases nothing and leaves the hook alone. The last
    // registered one removes it.
    if (std::erase(watching, this) && watching.empty() && hook)
        UnhookWindowsHookEx(std::exchange(hook, nullptr));
}

void WMFCPopupWidgetVisual::SetHost(CWnd* owner, const CRect& rect) {
    // A child widget is hosted by the owner's parent, which makes it a sibling of the owner. An
    // empty rectangle is not mapped, because GetWidgetRect treats an empty anchor as no anchor.
    host = AfxSafeHwnd(isTopLevel || !owner ? owner : owner->GetParent());
    anchor = rect;
    if (owner && !anchor.IsRectEmpty()) owner->MapWindowPoints(isTopLevel ? nullptr : GetHost(), &anchor);
}

// `isTopLevel` keeps the value from the constructor. A widget created as a child therefore stays
// one even if `rect` is not empty, and its anchor is mapped to the host's coordinates.
void WMFCPopupWidgetVisual::MoveTo(CWnd* owner, const CRect& rect) {
    SetHost(owner, rect);
    Reposition();
}

void WMFCPopupWidgetVisual::AdjustWindowRectUp(CRect& rect) {
    AdjustWindowRectEx(&rect, GetStyle(), FALSE, GetExStyle());
}

bool WMFCPopupWidgetVisual::Create() {
    const UINT classStyle = CS_SAVEBITS | CS_DBLCLKS | (dropShadow ? CS_DROPSHADOW : 0);
    // The widget is created on the monitor of its host, because its content is laid out for the density of
    // that monitor.
    CreateEx(isTopLevel ? WS_EX_LAYERED : 0, AfxRegisterWndClass(classStyle), L"",
             isTopLevel ? WS_POPUP : WS_CHILD, CRect(GetHostRect().TopLeft(), CSize()), GetHost(), 0);
    buttons.tracked = buttons.defaultButton = TmsUtils::GetWeak(FindDefaultButton());
    MarkSizingInitialized();
    dialog->OnVisualShown();
    // A layered window stays invisible until its attributes are set. For a fading widget, FadeFor
    // does this during Reposition.
    if (!cursorFade && m_hWnd) SetLayeredWindowAttributes(0, opaque, LWA_ALPHA);
    if (hoverWatch) StartHoverTimer();
    if (cursorFade || hoverWatch) {
        watching.push_back(this);
        // The hook sees only mouse messages of this thread, and a second widget reuses it.
        if (!hook) hook = SetWindowsHookExW(WH_MOUSE, &MouseHook, nullptr, GetCurrentThreadId());
    }
    Reposition();
    return true;
}

void WMFCPopupWidgetVisual::Destroy() {
    // Hands the focus back while the window still exists, and only if the widget's own window has
    // it.
    if (m_hWnd && ::GetFocus() == m_hWnd && IsWindow(host)) ::SetFocus(host);
    hoverTimer.Unsubscribe();
    WMFCDialogVisual::Destroy();
}

// Place

CWnd* WMFCPopupWidgetVisual::GetHost() const { return IsWindow(host) ? CWnd::FromHandle(host) : nullptr; }

// In screen coordinates for a top-level widget. For a child the rectangle starts at (0, 0) of the
// host. Empty if there is no host.
CRect WMFCPopupWidgetVisual::GetHostRect() const {
    CRect rect;
    const CWnd* const window = GetHost();
    if (!window) return rect;
    window->GetClientRect(&rect);
    if (isTopLevel) window->ClientToScreen(&rect);
    return rect;
}

CRect WMFCPopupWidgetVisual::GetRectBesideAnchor(const CRect& hostRect, CSize size) const {
    constexpr int gap = 8;
    // The widget needs its height plus the gap on one side of the anchor. Below is preferred, and
    // is also taken when neither side has room.
    const bool fitsBelow = hostRect.bottom - anchor.bottom >= size.cy + gap;
    const bool fitsAbove = anchor.top - hostRect.top >= size.cy + gap;
    int y = fitsBelow || !fitsAbove ? anchor.bottom + gap : anchor.top - size.cy - gap;
    int x = anchor.left + anchor.Width() / 2 - size.cx / 2;
    int shift = 0;
    if (x - gap < hostRect.left && x + size.cx + gap < hostRect.right)
        shift = hostRect.left - x + gap;
    else if (x + size.cx + gap > hostRect.right && x - gap > hostRect.left)
        shift = -std::min(x + size.cx - hostRect.right + gap, x - hostRect.left + gap);
    // The widget may slide only as far as it stays within the anchor's width; one wider than the
    // anchor stays centered. For a host starting at 0, an anchor from -60 to 140 and a width of
    // 100, x is -10 and the shift 18. The limit is 50, so x becomes 8.
    const int limit = std::max(0, (anchor.Width() - size.cx) / 2);
    x += std::clamp(shift, -limit, limit);
    if (clipToHost && x + size.cx > hostRect.right) x = hostRect.right - size.cx;
    // A clipped widget may run past the bottom, since ClipToVisibleHost cuts off the rest. Others
    // move to the top of the host.
    if (!clipToHost && y + size.cy > hostRect.bottom) y = hostRect.top;
    return CRect(CPoint(std::max(x, hostRect.left), y), size);
}

CRect WMFCPopupWidgetVisual::GetWidgetRect() {
    const Str& mode = dialog->GetAnchored();
    Framework::ILayoutItem* item = GetLayoutItem();
    const CSize size =
        item ? item->GetLayoutProperties(CMNUI_DOCK_POSITION(CMNUI_DOCK_NONE)).preferred : CSize();
    if (mode == L"floatingWithLayout") {
        if (!item) return {};
        CRect borders;
        // An empty rectangle grows to just the borders, which are then added to the size of the
        // content.
        AdjustWindowRectUp(borders);
        const Glazier::IMetrics& metrics = GetFrameMetrics();
        // Scales 5 pixels at 96 DPI, rounding down: 144 DPI gives 7.
        const int marginX = std::max(1, 5 * metrics.DpiX() / 96),
                  marginY = std::max(1, 5 * metrics.DpiY() / 96);
        CRect rect(CPoint(anchor.left + marginX, anchor.top + marginY), size + borders.Size());
        FitToMonitor(rect, marginX);
        return rect;
    }
    if (!anchor.IsRectEmpty() && mode == L"floating") {
        constexpr int margin = 5;
        CRect rect(CPoint(anchor.left + margin, anchor.top + margin), size);
        FitToMonitor(rect, margin);
        return rect;
    }
    const CRect hostRect = GetHostRect();
    if (!anchor.IsRectEmpty() && mode == L"rectangle") return GetRectBesideAnchor(hostRect, size);
    const Glazier::IMetrics& metrics = Glazier::Metrics(host);
    // A child is inset by a distance that grows with the density, such as 36 pixels at 144 DPI; a
    // top-level widget by a fixed 8.
    const int dx = isTopLevel ? 8 : std::max(1, 24 * metrics.DpiX() / 96);
    const int dy = isTopLevel ? 8 : std::max(1, 24 * metrics.DpiY() / 96);
    CRect rect(CPoint(hostRect.left + dx, hostRect.top + dy), size);
    rect.bottom = std::min(rect.bottom, hostRect.bottom);
    return rect;
}

void WMFCPopupWidgetVisual::ClipToVisibleHost(const CRect& widget) {
    CRect visible = GetHostRect();
    for (CWnd* above = GetHost(); above; above = above->GetParent()) {
        CRect client;
        above->GetClientRect(&client);
        above->ClientToScreen(&client);
        visible.IntersectRect(visible, client);
    }
    // A window region is relative to the window's own corner. If the host is visible from 100 to
    // 500 and the widget starts at 450, the region spans -350 to 50, so the first 50 columns show.
    visible.OffsetRect(-widget.left, -widget.top);
    // The system owns the region once it is set, so it must not be deleted here.
    SetWindowRgn(CreateRectRgnIndirect(&visible), FALSE);
}

void WMFCPopupWidgetVisual::Reposition() {
    if (!m_hWnd) return;
    // Keeps OnHoverTimer from closing the widget during the move. Each later exit must set it back
    // to true, or the widget would never close by itself.
    isPositioned = false;
    const bool isClipped = clipToHost && GetHost();
    if (isClipped && !anchor.IsRectEmpty()) {
        constexpr int leastVisible = 10;
        const CRect client = GetHostRect();
        // Hides the widget when less than 10 pixels of the anchor remain within the host
        // horizontally. With the host ending at 800, an anchor starting at 795 is enough. A later
        // call shows the widget again once the anchor is back.
        if (anchor.left + leastVisible > client.right || anchor.right - leastVisible < client.left) {
            ShowWindow(SW_HIDE);
            isPositioned = true;
            return;
        }
    }
    const CRect widget = GetWidgetRect();
    if (isClipped) ClipToVisibleHost(widget);
    // In this mode the computed size serves only the monitor fit, the clipping and the center.
    const UINT keepsSize = dialog->GetAnchored() == L"floatingWithLayout" ? SWP_NOSIZE : 0;
    ::SetWindowPos(
        m_hWnd, HWND_TOP, widget.left, widget.top, widget.Width(), widget.Height(),
        SWP_NOACTIVATE | SWP_NOREDRAW | SWP_NOCOPYBITS | SWP_NOOWNERZORDER | SWP_NOSENDCHANGING | keepsSize);
    center = TmsMath::GetRectCenter(widget);
    // Must follow the move, because FadeFor reads the window's actual rectangle.
    if (cursorFade) {
        POINT cursor = {};
        GetCursorPos(&cursor);
        FadeFor(CPoint(cursor));
    }
    // Comes before the window is shown, so that it first appears after it was sized.
    SizeToContent();
    ::SetWindowPos(m_hWnd, HWND_TOP, 0, 0, 0, 0,
                   SWP_SHOWWINDOW | SWP_FRAMECHANGED | SWP_NOACTIVATE | SWP_NOREDRAW | SWP_NOMOVE |
                       SWP_NOSIZE | SWP_NOCOPYBITS | SWP_NOOWNERZORDER | SWP_NOSENDCHANGING);
    // The calls above suppress redrawing, so the frame and all children are painted here at once.
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_UPDATENOW | RDW_FRAME);
    isPositioned = true;
}

// The pointer

int WMFCPopupWidgetVisual::GetAlphaAt(double distance) {
    // Opacity falls linearly from 255 at distance 0 to 50 at distance 50 and beyond. At 25 it is
    // 0.5 * 205 + 50, rounded to 153.
    constexpr double range = 50;
    constexpr int faint = 50;
    return distance < range ? static_cast<int>((range - distance) / range * (opaque - faint) + faint + 0.5)
                            : faint;
}

void WMFCPopupWidgetVisual::FadeFor(CPoint cursor) {
    CRect rect;
    GetWindowRect(&rect);
    // Each difference is 0 while the cursor is within that span, so the distance is 0 over the
    // widget. A cursor 30 pixels to the right and 40 above is 50 away.
    const int dx = std::max({rect.left - cursor.x, cursor.x - rect.right, 0});
    const int dy = std::max({rect.top - cursor.y, cursor.y - rect.bottom, 0});
    SetLayeredWindowAttributes(0, static_cast<BYTE>(GetAlphaAt(std::hypot(dx, dy))), LWA_ALPHA);
}

bool WMFCPopupWidgetVisual::CloseOnPress(CPoint point) {
    bool hasFading = false, passes = false;
    // Iterates over a copy, because OnCancel can lead to widgets being destroyed, which erases
    // them from `watching`. The lookup must come before any access through the pointer.
    for (WMFCPopupWidgetVisual* widget : std::vector(watching)) {
        if (std::find(watching.begin(), watching.end(), widget) == watching.end() || !widget->cursorFade)
            continue;
        hasFading = true;
        CRect client;
        if (widget->m_hWnd) {
            widget->GetClientRect(&client);
            widget->ClientToScreen(&client);
        }
        // One fading widget that does not close is enough to let the press through, even if others
        // are closed by it.
        if (!widget->closeOnOutsideClick || !widget->m_hWnd || client.PtInRect(point))
            passes = true;
        else
            widget->OnCancel();
    }
    return hasFading && !passes;
}

LRESULT WMFCPopupWidgetVisual::MouseHook(int code, WPARAM message, LPARAM record) {
    // Other codes, such as the one for messages that are only peeked at, are passed on untouched.
    // Returning 1 below discards the press.
    if (code == HC_ACTION) {
        const CPoint point(reinterpret_cast<const MOUSEHOOKSTRUCT*>(record)->pt);
        if (message == WM_MOUSEMOVE) {
            for (WMFCPopupWidgetVisual* widget : watching) {
                // Destroy leaves the widget in `watching` until the destructor runs, so an entry
                // may have no window.
                if (!widget->m_hWnd) continue;
                if (widget->cursorFade) widget->FadeFor(point);
                if (widget->hoverWatch) widget->lastCursor = point;
            }
        } else if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN) {
            if (CloseOnPress(point)) return 1;
        }
    }
    return CallNextHookEx(hook, code, message, record);
}

void WMFCPopupWidgetVisual::StartHoverTimer() {
    // Reads the setting at every start, so a change takes effect with the next interval.
    hoverTimer.Start(static_cast<unsigned>(autoHideDuration.Get()));
}

void WMFCPopupWidgetVisual::OnHoverTimer() {
    hoverTimer.Stop();
    // The widget stays open while the pointer is over it, even if the pointer is farther than
    // autoHideDistance from the widget's center.
    CRect window;
    if (m_hWnd) GetWindowRect(&window);
    // Until the pointer has moved, the widget counts as not away. By default, a pointer outside
    // the window but 100 pixels from its center keeps it open, while one at 121 closes it.
    const bool isAway = lastCursor && !window.PtInRect(*lastCursor) &&
                        DistanceOf(*lastCursor, center) > autoHideDistance.Get();
    if (isPositioned && isAway)
        OnCancel();
    else
        StartHoverTimer();
}

// Messages

const AFX_MSGMAP* WMFCPopupWidgetVisual::GetMessageMap() const {
    static const AFX_MSGMAP map(WMFCDialogVisual::GetMessageMap(),
                                {
                                    On<WM_NCACTIVATE, &WMFCPopupWidgetVisual::OnNcActivate>(),
                                    On<WM_FLOATSTATUS, &WMFCPopupWidgetVisual::OnFloatStatus>(),
                                });
    return &map;
}

BOOL WMFCPopupWidgetVisual::OnNcActivate(BOOL) {
    // Normally the message does not reach the default handling, so the frame keeps its look. With
    // WF_KEEPACTIVE set, the result FALSE refuses a deactivation.
    if (syncActive) return !(m_nFlags & WF_KEEPACTIVE);
    return static_cast<BOOL>(Default());
}

LRESULT WMFCPopupWidgetVisual::OnFloatStatus(WPARAM status, LPARAM) {
    // `syncActive` goes by reference, because the WM_NCACTIVATE that Handle sends arrives in
    // OnNcActivate during this call and must get through to Default there.
    return FloatStatus::Handle(*this, status, syncActive);
}
