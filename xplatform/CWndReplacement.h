#pragma once

#include "platform/elements.h"
#include "platform/windows/queue.h"

class CDC;
class CScrollBar;
class CWnd;

namespace Framework {

// The functions of CWnd that the host application's view calls. The view was written for a window, but runs
// on a platform element.
class ICWndReplacement {
public:
    virtual ~ICWndReplacement() = default;
    virtual PEHandle GetSafeHwnd() const = 0;
    virtual CDC* GetDC() = 0;
    virtual int ReleaseDC(CDC* dc) = 0;
    virtual CWnd* GetTopLevelParent() const = 0;
    virtual void SetCapture() = 0;
    virtual void SetFocus() = 0;
    virtual UI::IPlatformScrollbar* GetScrollbar(UI::ScrollbarOrientation orientation) = 0;
    virtual int GetScrollbarExtent() const = 0;
    virtual UINT_PTR SetTimer(UINT_PTR id, UINT elapse, TIMERPROC procedure) = 0;
    virtual int KillTimer(UINT_PTR id) = 0;
    virtual int GetUpdateRect(RECT* rect, int erase) = 0;
    virtual void Invalidate(int erase) = 0;
    virtual void InvalidateRect(const RECT* rect, int erase) = 0;  // null: the whole view
    virtual void ValidateRect(const RECT* rect) = 0;
    virtual void UpdateWindow() = 0;
    virtual void ScrollWindow(int dx, int dy, const RECT* scroll, const RECT* clip) = 0;
    virtual void GetWindowRect(RECT* rect) const = 0;
    virtual void GetClientRect(RECT* rect) const = 0;
    virtual void ScreenToClient(POINT* point) const = 0;
    virtual void ClientToScreen(RECT* rect) const = 0;
    virtual void ClientToScreen(POINT* point) const = 0;
    virtual void OnHScroll(UINT code, UINT position, CScrollBar* bar) = 0;
    virtual void OnVScroll(UINT code, UINT position, CScrollBar* bar) = 0;
    virtual void GetMousePosition(CPoint& point) const = 0;

    // Called by programs that use this library, never by the library itself.
    virtual __DCXDC* GetDCXDC() = 0;  // to be released with ReleaseDCXDC
    virtual void ReleaseDCXDC(__DCXDC* dc) = 0;
    virtual void AutopanProcessEvents(int flags) = 0;
};

}  // namespace Framework
