/*
 * Keeps the handlers of an object and calls them in the order in which they were added.
 */
#include "platform/bindery/reflectable.h"

namespace details {

void DestroyedHandlers::Add(const Handler& handler) {
    if (!handler) return;
    if (!handlers) handlers = std::make_unique<OrderedSet<TmsUtils::DelegateMemento>>();
    handlers->Add(handler);
}

void DestroyedHandlers::Remove(const Handler& handler) {
    if (handlers) handlers->Remove(handler);
}

void DestroyedHandlers::Run() {
    if (!handlers) return;
    handlers->BeginWalk();
    // Reads the length anew each time, so a handler added during the run is called too.
    for (size_t i = 0; i < handlers->GetLength(); ++i)
        if (const TmsUtils::DelegateMemento handler = (*handlers)[i]) {
            handlers->Remove(handler);
            Handler{handler}();
        }
}

}  // namespace details
