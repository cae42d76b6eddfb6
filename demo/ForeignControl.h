#pragma once

#include "platform/windows.h"

// A control that the framework knows nothing of: a window that paints itself.
HWND CreateForeignControl(HWND parent);
