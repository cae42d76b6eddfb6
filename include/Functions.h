#pragma once
// Free functions: the resource module, modifier keys, pending updates.

#include "core/Modifiers.h"
#include "core/Module.h"
#include "core/UIUpdate.h"
