#pragma once

#include "platform/kernel/types.h"

// Where an SB_ code of a window's bar leads from `place`: INT_MAX for the end, `place` for codes that scroll
// nothing.
int GetScrollTarget(HWND window, int bar, int code, int place, int line, int page);
