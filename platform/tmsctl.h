#pragma once
// Classes for native controls: edits, combo boxes, spin edits, sliders, tooltips, and grids in which the user
// selects cells. Also the application object.

#include "platform/tmsctl/application.h"
#include "platform/tmsctl/cell-combo.h"
#include "platform/tmsctl/combo.h"
#include "platform/tmsctl/drop-down-window.h"
#include "platform/tmsctl/edit.h"
#include "platform/tmsctl/grid-picker.h"
#include "platform/tmsctl/legacy-dialog.h"
#include "platform/tmsctl/plug-ins.h"
#include "platform/tmsctl/slider.h"
#include "platform/tmsctl/spin.h"
#include "platform/tmsctl/state-bitmap.h"
#include "platform/tmsctl/tooltips.h"
