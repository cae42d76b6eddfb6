#pragma once

#include "binding/EventBinding.h"
#include "platform/utils/keyboard.h"

// Returns `keys` if a method is bound to the event, else 0: a control must not claim keys that do nothing.
inline int KeysIfBound(const IEventBinding& event, int keys) {
    return event.GetEventBind()->IsBound() ? keys : 0;
}
