#pragma once
// Bindings of values and events: for a program's own controls, and for code that listens to a data source.

#include "binding/ActiveViewDataContextDS.h"
#include "binding/BindCollection.h"
#include "binding/ControlProp.h"
#include "binding/CreateBind.h"
#include "binding/DataBind.h"
#include "binding/DynamicDataContextBind.h"
#include "binding/EventBind.h"
#include "binding/EventBinding.h"
#include "binding/IDataBind.h"
#include "binding/IEventBind.h"
#include "binding/TamsoBinding.h"
#include "binding/VariantDataBind.h"
