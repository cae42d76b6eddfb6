#pragma once
// Connects top-level windows with the surfaces of the display.

#include "platform/display.h"
#include "platform/windows/system.h"

namespace TmsWindows {

HWND WindowOfSurface(uint64_t surface);
uint64_t SurfaceId(const Window& topLevel);  // 0: never shown
bool IsToolWindow(const Window& topLevel);   // a floating panel
// Hides or shows the windows that `owner` owns, when it is minimised or restored.
void ShowOwned(HWND owner, bool show);
void PresentPixels(Window& topLevel);  // passes the dirty pixels to the display
void PresentAll();                     // passes all pixels of the visible windows to the display

void PollDisplay();     // fetches the events of the display
void WakeDisplay();     // thread-safe
void WaitForDisplay();  // until an event has arrived or a timer is due

bool IsPointerAbsent();  // a finger was lifted, or the pointer is in another program

}  // namespace TmsWindows
