#pragma once

#include "platform/mfc/window.h"

// Base of all windows that contain items.
class CWndBase : public CWnd {
public:
    void Enable() { EnableWindow(TRUE); }

    // For programs; the library itself never calls these.
    void Disable() { EnableWindow(FALSE); }
    // The first window above that is no child window: the owner, else the dialog or frame. Null: there is
    // none.
    static CWnd* GetTopLevelOwnerWindow(CWnd* window);
};
