#pragma once

#include "platform/mfc/list-ctrl.h"

// Gives the header of a native list a fixed height. To be attached to the header's window with
// SubclassWindow.
class WHeaderCtrl : public CHeaderCtrl {
public:
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    LRESULT OnLayout(WPARAM wParam, LPARAM lParam);

    int height = 24;  // in pixels at 96 dpi
};
