#pragma once
// Device contexts for the whole screen: to draw drag outlines, and to measure texts.

#include "platform/kernel/types.h"

namespace TmsWindows {

// Returns a context for drawing on the whole screen. The drawing appears on our windows until they paint
// again. A window that LockWindowUpdate has locked is left out, unless `overLocked` is true.
HDC MakeScreenContext(bool overLocked);
void ScreenChanged(const RECT& rect);  // to be called when pixels in this area have changed

}  // namespace TmsWindows
