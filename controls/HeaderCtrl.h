#pragma once

#include "platform/mfc/list-ctrl.h"

// The header of a native list, at a fixed height. Subclasses the header window that the list has created.
class WHeaderCtrl : public CHeaderCtrl {
public:
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    LRESULT OnLayout(WPARAM wParam, LPARAM lParam);

    int height = 24;  // in pixels at 96 dpi
};
