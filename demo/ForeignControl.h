#pragma once

#include "platform/kernel/types.h"

// A control that the framework knows nothing of: a window that paints itself.
HWND CreateForeignControl(HWND parent);
