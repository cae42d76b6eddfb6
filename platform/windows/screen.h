#pragma once
// The whole screen as a target: drag frames, and measuring.

#include "platform/kernel/types.h"

namespace TmsWindows {

// What is drawn goes onto the windows that lie there and stays until they paint again. Windows whose updates
// are locked are left out unless `overLocked`.
HDC MakeScreenContext(bool overLocked);
void ScreenChanged(const RECT& rect);  // other pixels stand there now

}  // namespace TmsWindows
