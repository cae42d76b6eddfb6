#pragma once
// The native controls: window classes for CreateWindowExW, their styles, messages and notifications, and
// image lists. C++ classes for the controls are in mfc.h.
//
// A notification is sent to the parent after the change that it reports. But if the parent may still prepare
// or refuse the change, the notification is sent before the change.

#include "platform/comctl/basic.h"
#include "platform/comctl/combo-box.h"
#include "platform/comctl/date-time.h"
#include "platform/comctl/edit.h"
#include "platform/comctl/image-list.h"
#include "platform/comctl/list-view.h"
#include "platform/comctl/tree-view.h"
