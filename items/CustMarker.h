#pragma once

#include "platform/mfc/window.h"

// The line that marks where a dragged item would be inserted. There is only one at a time.
class WCmnUI_CustMarker : public CWnd {
public:
    ~WCmnUI_CustMarker() override { DestroyWindow(); }

    static WCmnUI_CustMarker* Get();  // null: no place is marked
    // Returns the marker. If there is none, creates it with a window that `container` owns. If that fails,
    // the marker is invisible, but still holds the insert index.
    static WCmnUI_CustMarker& Ensure(CWnd& container);
    static void Delete();

    void ShowAt(const CRect& screenRect);

    int insertIndex = -1;  // in the container's current list of items

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    WCmnUI_CustMarker() = default;
    void OnPaint();

    bool isWindowless = false;
};
