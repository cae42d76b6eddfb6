#pragma once
// Bindings of values and events, for controls of the host.

#include "binding/ControlProp.h"
#include "binding/CreateBind.h"
#include "binding/EventBinding.h"
#include "binding/IDataBind.h"
#include "binding/IEventBind.h"
#include "binding/TamsoBinding.h"
