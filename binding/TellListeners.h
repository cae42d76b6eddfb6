#pragma once

#include <algorithm>
#include <vector>

#include "binding/IDataBind.h"
#include "platform/utils/lifetime.h"

namespace Framework {

// Tells all that are still among the owner's listeners when it is their turn: the first one told may destroy
// others, or the owner.
template <class Owner>
void TellListeners(Owner& owner, const std::vector<BindListener>& listeners) {
    const auto self = TmsUtils::GetWeak(&owner);
    for (const BindListener& listener : std::vector(listeners)) {
        if (!self) return;
        if (std::ranges::find(listeners, listener) != listeners.end()) listener();
    }
}

}  // namespace Framework
