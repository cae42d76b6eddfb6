#pragma once
// The classic controls library: the application object, tooltips, and the window classes that the classic
// controls derive from. They paint with Glazier and take the font of WM_SETFONT.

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
