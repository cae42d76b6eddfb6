#pragma once

#include "binding/BindingEngine.h"
#include "binding/BindingTracker.h"
#include "binding/IEventBind.h"
#include "platform/utils/exceptions.h"

// Whether somebody waits for what the method says: it gets the place for that.
template <class F>
inline constexpr bool wantsAnswer = false;
template <class... Args>
inline constexpr bool wantsAnswer<void(Args...)> =
    ((std::is_lvalue_reference_v<Args> || std::is_same_v<Args, bool*>) || ...);

// The member that a control keeps for one event. Firing needs an established bind of the fired signature.
// Whoever fires goes on where the method throws, unless it asks for an answer: then there is none.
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
                const auto invoke = [&] {
                    auto* invokable = dynamic_cast<Framework::BindingHelpers::IInvokable<void(Args...)>*>(
                        static_cast<Framework::IEventBind*>(object)->GetInvokable());
                    if (invokable) invokable->Invoke(std::forward<Args>(arguments)...);
                };
                if constexpr (wantsAnswer<void(Args...)>)
                    invoke();
                else
                    TmsPlatform::CallProgram(L"An event", invoke);
            });
        }
    };

    std::unique_ptr<BindingTracker> CopyTracker() const { return std::make_unique<BindingTracker>(tracker); }

    Framework::IEventBind* bind = nullptr;  // not owned
    BindingTracker tracker;
};
