#pragma once

#include "platform/mfc/values.h"

namespace Glazier {

inline constexpr UINT WM_POINTERENTERED = 0xB403;
inline constexpr UINT WM_POINTERLEFT = 0xB404;

// Calls `notify` once when the pointer leaves the window's non-client area. A later call replaces this
// request, even if it is for another window.
void NotifyWhenPointerLeavesFrame(HWND window, void (*notify)(HWND window));

// Whether the pointer has moved far enough from the press to begin a drag.
bool IsDrag(CPoint pressed, CPoint pointer);

// Remembers a press of the left button on a part. If the pointer leaves the part and returns during the same
// press, the part counts as pressed again.
class HeldPress {
public:
    static HeldPress Begin();  // the press that is being handled
    bool IsHeld() const;       // true: the left button is still down, and no button was pressed after it

private:
    unsigned number = 0;
};

}  // namespace Glazier
