#pragma once

#include "platform/kernel/types.h"

class ICmnUI_Unknown;

// The dial beside the keyboard; a module of its own drives it.
class IRadialCtlMgr {
public:
    virtual void SetFrameWindow(HWND window) = 0;
    virtual void SetDialControl(void* dialControl) = 0;
    virtual void SetFocusWindow(HWND window) = 0;

protected:
    ~IRadialCtlMgr() = default;
};
