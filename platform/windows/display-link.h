#pragma once
// Top-level windows as the display knows them.

#include "platform/display.h"
#include "platform/windows/system.h"

namespace TmsWindows {

HWND WindowOfSurface(uint64_t surface);
uint64_t SurfaceId(const Window& topLevel);  // 0: never shown
bool IsTool(const Window& topLevel);         // a panel that floats
void ShowOwned(HWND owner, bool show);       // what goes and comes with a window that is minimised
void PresentPixels(Window& topLevel);        // what is dirty
void PresentAll();                           // all windows that are shown, whole

void PollDisplay();     // fetches what has come in
void WakeDisplay();     // from any thread
void WaitForDisplay();  // until something has come in or a timer is due

bool IsPointerAway();  // it rests nowhere: a finger was lifted, or it left for another program

}  // namespace TmsWindows
