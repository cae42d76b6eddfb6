#include "core/AppEventBroadcaster.h"

#include "platform/utils/call-all.h"

IAppEventBroadcaster& IAppEventBroadcaster::GetInstance() {
    // Never destroyed: static listeners still unregister at the end of the process.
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
    TmsPlatform::CallAll all;
    for (const auto& entry : std::map(hooks))
        if (hooks.contains(entry.first))  // another hook may have removed it
            all.Call([&] { return DescribeListener(name); }, [&] { entry.second(name, arguments); });
    all.End();
}
