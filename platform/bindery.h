#pragma once
// Data sources: properties and methods by name, and who is told when they change.

#include "platform/bindery/broadcaster.h"
#include "platform/bindery/data-source.h"
#include "platform/bindery/provider.h"
#include "platform/bindery/reflectable.h"
#include "platform/bindery/runtime-type.h"
