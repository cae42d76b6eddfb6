#pragma once

#include "platform/mfc/window.h"

// In the middle of the window that it belongs to, as far as the monitor has room.
void PlaceDialog(CWnd& dialog, CSize size);
