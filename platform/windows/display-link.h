#pragma once
// Connects top-level windows with the surfaces of the display.

#include "platform/display.h"
#include "platform/windows/system.h"

namespace TmsWindows {

HWND WindowOfSurface(uint64_t surface);
uint64_t SurfaceId(const Window& topLevel);  // 0: never shown
bool IsToolWindow(const Window& topLevel);   // such as a floating panel
// Hides the windows that `owner` owns, or shows those that are hidden only because of `owner`.
void ShowOwned(HWND owner, bool show);
void PresentPixels(Window& topLevel);  // passes the dirty pixels to the display
void PresentAll();                     // passes all pixels of the visible windows to the display

void PollDisplay();     // fetches the events of the display
void WakeDisplay();     // ends WaitForDisplay; thread-safe
void WaitForDisplay();  // until an event has arrived or a timer is due

bool IsPointerAbsent();  // true: the pointer has left our windows, or a finger or pen was taken away

}  // namespace TmsWindows
