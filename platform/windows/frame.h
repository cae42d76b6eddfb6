#pragma once
// The area around the client area: borders, caption, scroll bars. Borders and caption are drawn plainly,
// because the framework's frames draw their own.

#include "platform/windows/system.h"

namespace TmsWindows {

RECT FrameInsets(DWORD style, DWORD exStyle);    // without scroll bars
RECT DefaultClient(const Window& w, RECT rect);  // the client area if the window is at `rect`
int DefaultHitTest(const Window& w, POINT screenPoint);
void PaintFrame(HWND window);
void InvalidateCaption(Window& w);
// May run a message loop until the mouse button is released.
void OnFramePress(HWND window, int hitCode, POINT screenPoint);
void OnSystemCommand(HWND window, WPARAM command, POINT screenPoint);
void RunMoveSize(HWND window, WPARAM edge, POINT start);  // `edge`: WMSZ_..., 0 moves the window

// Scroll bars of windows
RECT ScrollBarRect(const Window& w, int bar);  // relative to the window; empty: there is no bar
void PaintScrollBar(HDC dc, const Window& w, int bar);
void TrackScrollBar(HWND window, int bar, POINT screenPoint);

}  // namespace TmsWindows
