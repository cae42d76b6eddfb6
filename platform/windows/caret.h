#pragma once

#include "include/core/SkBitmap.h"
#include "platform/windows/system.h"

namespace TmsWindows {

void UpdateTextInputArea();  // reports to the display whether and where the user enters text
bool IsInputMethodOn(HWND window);
// Shows the text that is being composed, in a pop-up at the caret. For windows that do not draw this text
// themselves.
void ShowComposition(HWND window);

// Draws the caret over the pixels while they are handed to the display. The caret is never in the window's
// own pixels, so it need not be hidden before painting, scrolling or moving.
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
