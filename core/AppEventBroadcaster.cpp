#include "core/AppEventBroadcaster.h"

IAppEventBroadcaster& IAppEventBroadcaster::GetInstance() {
    // Listeners are static objects too, and leave when the process ends.
    static auto& instance = *new IAppEventBroadcaster;
    return instance;
}

int IAppEventBroadcaster::RegisterEventHook(const EventHook& hook) {
    hooks.emplace(nextHookId, hook);
    return nextHookId++;
}

bool IAppEventBroadcaster::UnregisterEventHook(int id) { return hooks.erase(id) > 0; }

void IAppEventBroadcaster::OnEventDispatched(TmsStringT<wchar_t> name,
                                             const std::vector<TmsUtils::Any>& arguments) {
    for (const auto& [id, hook] : std::map(hooks))
        if (hooks.contains(id)) hook(name, arguments);  // one may have removed the next
}
