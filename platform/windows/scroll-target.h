#pragma once

#include "platform/kernel/types.h"

// Returns the position to which an SB_ code scrolls from `place`: INT_MAX for the end, `place` itself for
// codes that do not scroll. `line`, `page`: the lengths of the steps.
int GetScrollTarget(HWND window, int bar, int code, int place, int line, int page);
