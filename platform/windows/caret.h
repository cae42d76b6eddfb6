#pragma once

#include "include/core/SkBitmap.h"
#include "platform/windows/system.h"

namespace TmsWindows {

void TellInputArea();  // after a change: whether and where the person writes
bool IsInputMethodOn(HWND window);
void ShowComposition(HWND window);  // at the caret, in a strip of its own: the window does not draw it

// The caret is no part of a window's picture: it is laid over the pixels while they are handed to the
// display. So nobody has to hide it before painting, scrolling or moving.
class CaretOverlay {
public:
    CaretOverlay(const Window& topLevel, SkBitmap& pixels);
    ~CaretOverlay() { Invert(); }
    CaretOverlay(const CaretOverlay&) = delete;

private:
    void Invert();
    SkBitmap& pixels;
    SkIRect rect = SkIRect::MakeEmpty();
};

}  // namespace TmsWindows
