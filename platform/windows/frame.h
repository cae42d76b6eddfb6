#pragma once
// The area around the client area: borders, caption, scroll bars. Plain; the framework's windows paint their
// own.

#include "platform/windows/system.h"

namespace TmsWindows {

RECT FrameInsets(DWORD style, DWORD exStyle);    // without scroll bars
RECT DefaultClient(const Window& w, RECT rect);  // of a window rectangle
int DefaultHitTest(const Window& w, POINT screenPoint);
void PaintFrame(HWND window);
void InvalidateCaption(Window& w);
void OnFramePress(HWND window, int hitCode,
                  POINT screenPoint);  // runs until the release where the part needs it
void OnSystemCommand(HWND window, WPARAM command, POINT screenPoint);
void RunMoveSize(HWND window, WPARAM edge, POINT start);  // WMSZ_ edge, 0 moves

// Scroll bars of windows
RECT ScrollBarRect(const Window& w, int bar);  // from the window's corner; empty when there is none
void PaintScrollBar(HDC dc, const Window& w, int bar);
void TrackScrollBar(HWND window, int bar, POINT screenPoint);

}  // namespace TmsWindows
