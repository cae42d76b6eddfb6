#pragma once
// Free functions: the resource module, keys, pending updates.

#include "buttons/KeyEventByMsg.h"
#include "core/Modifiers.h"
#include "core/Module.h"
#include "core/UIUpdate.h"
