#pragma once
// Bars, items and keys, for a program's own dialogs in which the user customizes them.

#include "commandbars/BarData.h"
#include "commandbars/BarDataCollection.h"
#include "commandbars/BarInstance.h"
#include "commandbars/IModifierKeyMgr.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "commandbars/KeyIterator.h"
#include "commandbars/KeyMgr.h"
#include "commandbars/KeySequence.h"
#include "commandbars/KeyTable.h"
#include "core/Customize.h"
#include "core/EventMgr.h"
#include "core/IUIItemFactory.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"
