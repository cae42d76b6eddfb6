#pragma once

#include "platform/mfc/list-ctrl.h"

// The header over a list's columns, as high as the scheme wants it. It takes over the list's own window.
class WHeaderCtrl : public CHeaderCtrl {
public:
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    LRESULT OnLayout(WPARAM wParam, LPARAM lParam);

    int height = 24;  // in units of 96 an inch
};
