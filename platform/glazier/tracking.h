#pragma once

#include "platform/mfc/values.h"

namespace Glazier {

inline constexpr UINT WM_POINTERENTERED = 0xB403;
inline constexpr UINT WM_POINTERLEFT = 0xB404;

// Called once when the pointer leaves the frame of `window`, be it into its client area. The latest request
// counts.
void NotifyWhenPointerLeavesFrame(HWND window, void (*notify)(HWND window));

// Far enough from where it was pressed.
bool IsDrag(CPoint pressed, CPoint pointer);

// A press of the left button on something that acts when it is let go there, wherever the pointer has been.
class HeldPress {
public:
    static HeldPress Begin();  // the one that is being handled
    bool IsHeld() const;       // and no other has come since

private:
    unsigned number = 0;
};

}  // namespace Glazier
