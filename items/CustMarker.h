#pragma once

#include "platform/mfc.h"

// The bar that shows where a dragged item would go. There is one at a time.
class WCmnUI_CustMarker : public CWnd {
public:
    static WCmnUI_CustMarker* GetCurrent();  // null: nothing is dragged over a container
    // A drop counts even when the window could not be made.
    static WCmnUI_CustMarker& Obtain(CWnd& container);
    static void Remove();

    void ShowAt(const CRect& screenRect);
    const AFX_MSGMAP* GetMessageMap() const override;

    int insertIndex = -1;  // into the items of the current mode; -1: at no item

private:
    void OnPaint();
    LRESULT OnNcHitTest(CPoint) { return HTTRANSPARENT; }
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
};
