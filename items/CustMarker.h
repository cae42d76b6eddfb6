#pragma once

#include "platform/mfc.h"

// The bar that shows where a dragged item would be inserted. There is one at a time.
class WCmnUI_CustMarker : public CWnd {
public:
    ~WCmnUI_CustMarker() override { DestroyWindow(); }

    static WCmnUI_CustMarker* Get();  // null: none is shown
    static WCmnUI_CustMarker* Ensure(
        CWnd& container);  // the one there is, or a new one of this container; null: failed
    static void Delete();

    void ShowAt(const CRect& screenRect);

    int insertIndex = -1;  // in the current mode of the container

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    WCmnUI_CustMarker() = default;
    void OnPaint();
};
