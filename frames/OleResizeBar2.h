#pragma once

#include "platform/mfc/window.h"

class WInPlaceFrame;

// The hatched border with handles around a document that is active inside another program's window.
class COleResizeBar2 : public CControlBar {
public:
    explicit COleResizeBar2(WInPlaceFrame& frame);

    BOOL Create(CWnd* parent, DWORD style, UINT id);
    using CWnd::Create;
    const AFX_MSGMAP* GetMessageMap() const override;
    int GetHandleSize() const { return tracker.GetHandleSize(); }

private:
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnPaint();
    void OnSize(UINT type, int width, int height);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);

    CRectTracker tracker;
    WInPlaceFrame& frame;
};
