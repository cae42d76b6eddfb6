#pragma once

#include "platform/mfc/window.h"

// Base of all windows that contain items.
class CWndBase : public CWnd {
public:
    void Enable() { EnableWindow(TRUE); }

    // Called by programs that use this library, never by the library itself.
    void Disable() { EnableWindow(FALSE); }
    // Returns the top-level window above `window`: its owner, or the dialog or frame that contains it. Null:
    // there is none.
    static CWnd* GetTopLevelOwnerWindow(CWnd* window);
};
