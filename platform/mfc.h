#pragma once
// The window toolkit: windows, dialogs, controls and menus as objects, message maps, command routing, the
// application.

#include "platform/mfc/application.h"
#include "platform/mfc/controls.h"
#include "platform/mfc/date-time.h"
#include "platform/mfc/dc.h"
#include "platform/mfc/menu.h"
#include "platform/mfc/message-map.h"
#include "platform/mfc/object.h"
#include "platform/mfc/values.h"
#include "platform/mfc/window.h"
