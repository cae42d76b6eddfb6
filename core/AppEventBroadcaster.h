#pragma once

#include "core/EventBroadcaster.h"
#include "platform/utils/exceptions.h"

// The events of the application. Any code can send them by name, with arguments.
class IAppEventBroadcaster : public TmsUtl::EventBroadcaster<AEB::UpdatePolicy, AEB::ThreadingPolicy> {
public:
    using EventHook = TmsUtils::Delegate<void(TmsStringT<wchar_t>, const std::vector<TmsUtils::Any>&)>;

    static IAppEventBroadcaster& GetInstance();

    // For events that this library sends. Exceptions of the listeners are logged, and do not reach the
    // caller.
    template <class... Args>
    static void Announce(const TmsStringT<wchar_t>& name, const Args&... arguments) {
        TmsPlatform::CallProgram([&] { return DescribeListener(name); },
                                 [&] { GetInstance().NotifyListeners(name, arguments...); });
    }

    // A hook is called for every event that is delivered, whatever its name.
    int RegisterEventHook(const EventHook& hook);
    bool UnregisterEventHook(int id);

protected:
    bool AnyEventHooksRegistered() override { return !hooks.empty(); }
    void OnEventDispatched(TmsStringT<wchar_t> name, const std::vector<TmsUtils::Any>& arguments) override;

private:
    int nextHookId = 1;
    std::map<int, EventHook> hooks;
};
