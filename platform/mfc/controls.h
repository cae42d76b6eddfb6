#pragma once
// The native controls as objects. Create adds WS_CHILD to the style.

#include "platform/mfc/buttons.h"
#include "platform/mfc/combo-box.h"
#include "platform/mfc/date-time-ctrl.h"
#include "platform/mfc/edit.h"
#include "platform/mfc/file-dialog.h"
#include "platform/mfc/image-list.h"
#include "platform/mfc/list-ctrl.h"
#include "platform/mfc/tree-ctrl.h"
