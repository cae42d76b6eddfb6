#pragma once
// The bases of items and controls, for those that a host adds.

#include "core/ControlFactoryFactory.h"
#include "core/ControlTypeRegistrar.h"
#include "items/Control.h"
#include "items/ControlFactory.h"
#include "items/Guid.h"
#include "items/IUIItem.h"
#include "items/LabeledControl.h"
#include "items/UIItem.h"
#include "items/UIItem_NonWnd.h"
#include "items/UIItem_Wnd.h"
#include "items/UIItem_Wnd_NoWnd.h"
