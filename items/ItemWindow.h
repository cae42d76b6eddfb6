#pragma once

#include "platform/kernel/types.h"

class _ICmnUI_UIItem;

// Returns the window of an item's control, or of its native element. Null: the item has no window.
HWND GetWindowOf(_ICmnUI_UIItem& item);
