#pragma once
// Data contexts and the data sources in them.

#include "binding/ActiveViewDataContextDS.h"
#include "binding/DataContext.h"
#include "binding/DataSourceProxy.h"
#include "binding/IDataContext.h"
#include "platform/bindery.h"
