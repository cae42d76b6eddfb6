#pragma once

#include "core/EventBroadcaster.h"
#include "platform/utils/exceptions.h"

// The application's events: any code raises them by name, with up to two arguments.
class IAppEventBroadcaster : public TmsUtl::EventBroadcaster<AEB::UpdatePolicy, AEB::ThreadingPolicy> {
public:
    using EventHook = TmsUtils::Delegate<void(TmsStringT<wchar_t>, const std::vector<TmsUtils::Any>&)>;

    static IAppEventBroadcaster& GetInstance();

    // For the library's own events: whoever fails to listen to them holds up nobody.
    template <class... Args>
    static void Announce(const TmsStringT<wchar_t>& name, const Args&... arguments) {
        TmsPlatform::CallProgram([&] { return DescribeListener(name); },
                                 [&] { GetInstance().NotifyListeners(name, arguments...); });
    }

    // A hook sees every event that is delivered, whatever its name.
    int RegisterEventHook(const EventHook& hook);
    bool UnregisterEventHook(int id);

protected:
    bool AnyEventHooksRegistered() override { return !hooks.empty(); }
    void OnEventDispatched(TmsStringT<wchar_t> name, const std::vector<TmsUtils::Any>& arguments) override;

private:
    int nextHookId = 1;
    std::map<int, EventHook> hooks;
};
