#pragma once

#include <algorithm>
#include <vector>

#include "binding/IDataBind.h"
#include "platform/utils/lifetime.h"

namespace Framework {

// Calls the listeners of the owner. A listener may remove other listeners, which are then skipped, or destroy
// the owner, which ends the calls.
template <class Owner>
void CallListeners(Owner& owner, const std::vector<BindListener>& listeners) {
    const auto self = TmsUtils::GetWeak(&owner);
    for (const BindListener& listener : std::vector(listeners)) {
        if (!self) return;
        if (std::ranges::find(listeners, listener) != listeners.end()) listener();
    }
}

}  // namespace Framework
