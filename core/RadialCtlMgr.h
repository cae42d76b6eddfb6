#pragma once

#include "platform/kernel/types.h"

class ICmnUI_Unknown;

// Supports a dial, an input device that stands beside the keyboard. Implemented by a separate module, which
// may be missing.
class IRadialCtlMgr {
public:
    virtual void SetFrameWindow(HWND window) = 0;
    virtual void SetDialControl(void* dialControl) = 0;
    virtual void SetFocusWindow(HWND window) = 0;

protected:
    ~IRadialCtlMgr() = default;
};
