#pragma once
// Between tests, each function restores the initial state of one part of the window system.

namespace TmsWindows {

void ResetActivation();
void ResetCapture();
void ResetCaret();
void ResetComposition();
void ResetCursor();
void ResetDesktopSettings();
void ResetFocus();
void ResetHooks();
void ResetInput();
void ResetKeyboard();
void ResetMouse();
void ResetPainting();
void ResetPens();
void ResetQueue();
void ResetTimers();
void ResetTouch();

}  // namespace TmsWindows
