#pragma once

#include "include/core/SkBitmap.h"
#include "platform/windows/system.h"

namespace TmsWindows {

void UpdateTextInputArea();  // reports to the display whether and where the user enters text
bool IsInputMethodOn(HWND window);
// Shows the text that is being composed, in a pop-up at the caret. For windows that do not draw this text
// themselves.
void ShowComposition(HWND window);

// Draws the caret into the window's pixels while they are passed to the display, and removes it afterwards.
// So the caret need not be hidden before painting, scrolling or moving.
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
