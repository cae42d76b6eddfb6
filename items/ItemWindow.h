#pragma once

#include "platform/kernel/types.h"

class _ICmnUI_UIItem;

// The window of a control that has one, also of one whose visible part is a native element; else null.
HWND GetWindowOf(_ICmnUI_UIItem& item);
