#pragma once
// Data sources: objects whose properties and methods are found by name, and the listeners for their changes.

#include "platform/bindery/broadcaster.h"
#include "platform/bindery/data-source.h"
#include "platform/bindery/provider.h"
#include "platform/bindery/reflectable.h"
#include "platform/bindery/runtime-type.h"
