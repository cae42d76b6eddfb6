#pragma once

#include "binding/EventBinding.h"
#include "platform/utils/keyboard.h"

// Keys that fire an event mean something in the control only where something is bound to it.
inline int KeysOf(const IEventBinding& event, int keys) { return event.GetEventBind()->IsBound() ? keys : 0; }
