#pragma once

#include "platform/kernel/types.h"

class ICmnUI_Unknown;

// A dial beside the keyboard that serves as an input device. Implemented by a separate module.
class IRadialCtlMgr {
public:
    virtual void SetFrameWindow(HWND window) = 0;
    virtual void SetDialControl(void* dialControl) = 0;
    virtual void SetFocusWindow(HWND window) = 0;

protected:
    ~IRadialCtlMgr() = default;
};
