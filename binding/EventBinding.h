#pragma once

#include "binding/BindingEngine.h"
#include "binding/BindingTracker.h"
#include "binding/IEventBind.h"

// The member that a control keeps for one event. Firing needs an established bind of the fired signature.
class IEventBinding {
public:
    IEventBinding() = default;
    explicit IEventBinding(Framework::IEventBind& bind) : bind(&bind) {}

    void EstablishBind(Framework::IEventBind& newBind);
    bool IsEstablished() const { return bind != nullptr; }
    Framework::IEventBind* GetEventBind() const { return bind; }
    IBindingTracker& Tracker() { return tracker; }

    void Fire() { FireAs<void()>(); }
    void Fire(unsigned value) { FireAs<void(unsigned)>(value); }
    void Fire(TmsStringT<wchar_t> value) { FireAs<void(TmsStringT<wchar_t>)>(value); }

    // For the other signatures: `FireAs<void(WXmlNode)>(node)`.
    template <class F, class... Args>
    void FireAs(Args&&... arguments) {
        // The method may destroy the control, and this member with it.
        Framework::IEventBind* const firedBind = bind;
        const std::unique_ptr<BindingTracker> firedTracker = tracker.IsEnabled() ? CopyTracker() : nullptr;
        BindingEngine().Dispatch(
            new WBindingEngine::EventData<F>(Caller<F>::For(firedBind), std::forward<Args>(arguments)...),
            firedBind->GetUpdateType());
        if (firedTracker) firedTracker->TrackEvent(*firedBind);
    }

protected:
    static WBindingEngine& BindingEngine();

private:
    template <class F>
    struct Caller;
    template <class... Args>
    struct Caller<void(Args...)> {
        static TmsUtils::Delegate<void(Args...)> For(Framework::IEventBind* bind) {
            return TmsUtils::Delegate<void(Args...)>(bind, [](void* object, Args... arguments) {
                auto* invokable = dynamic_cast<Framework::BindingHelpers::IInvokable<void(Args...)>*>(
                    static_cast<Framework::IEventBind*>(object)->GetInvokable());
                if (invokable) invokable->Invoke(std::forward<Args>(arguments)...);
            });
        }
    };

    std::unique_ptr<BindingTracker> CopyTracker() const { return std::make_unique<BindingTracker>(tracker); }

    Framework::IEventBind* bind = nullptr;  // not owned
    BindingTracker tracker;
};
