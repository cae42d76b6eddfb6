#pragma once

#include "platform/mfc/values.h"

namespace Glazier {

inline constexpr UINT WM_POINTERENTERED = 0xB403;
inline constexpr UINT WM_POINTERLEFT = 0xB404;

// Calls `notify` once when the pointer leaves the window's frame, also when it moves into the client area. A
// later call replaces this request, even if it is for another window.
void NotifyWhenPointerLeavesFrame(HWND window, void (*notify)(HWND window));

// Whether the pointer has moved far enough from the press to begin a drag.
bool IsDrag(CPoint pressed, CPoint pointer);

// Remembers a press of the left button on a part that acts when the button is released. The pointer may leave
// the part and return, as long as it is the same press.
class HeldPress {
public:
    static HeldPress Begin();  // the press that is being handled
    bool IsHeld() const;       // false: released, or pressed again since

private:
    unsigned number = 0;
};

}  // namespace Glazier
