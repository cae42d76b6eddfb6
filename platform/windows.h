#pragma once
// The window system: windows, messages, input, painting, native menus, and facts about the desktop.
// Device contexts and drawing are in drawing.h, classes for windows in mfc.h.

#include "platform/kernel/types.h"
#include "platform/windows/desktop.h"
#include "platform/windows/input.h"
#include "platform/windows/keys.h"
#include "platform/windows/menu.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting.h"
#include "platform/windows/pens.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"
