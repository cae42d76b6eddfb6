#pragma once
// Reference-counted interfaces, variant values, memory blocks, the clipboard, drag and drop, the taskbar, and
// editing a document inside another program's window.

#include "platform/mfc/date-time.h"
#include "platform/mfc/window.h"
#include "platform/ole/data.h"
#include "platform/ole/embedding.h"
#include "platform/ole/memory.h"
#include "platform/ole/taskbar.h"
#include "platform/ole/values.h"
