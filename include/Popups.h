#pragma once
// Dialogs, menus, flyouts and tooltips that a program opens and closes.

#include "buttons/IFlyoutConductor.h"
#include "containers/BasePopupDialogOwner.h"
#include "frames/CustomTooltip.h"
#include "frames/Dialog.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/PopupMenuDS.h"
#include "frames/UserInterfaceMgr.h"
