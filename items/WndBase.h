#pragma once

#include "platform/mfc.h"

// Start of every window that holds items.
class CWndBase : public CWnd {
public:
    void Enable() { EnableWindow(TRUE); }
    void Disable() { EnableWindow(FALSE); }

    // The top-level window above, through owners, that is no pop-up.
    static CWnd* GetTopLevelOwnerWindow(CWnd* window);
};
