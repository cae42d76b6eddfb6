#pragma once

#include "platform/kernel/types.h"

// Creates a control that is not part of the framework: a window that paints itself.
HWND CreateForeignControl(HWND parent);
