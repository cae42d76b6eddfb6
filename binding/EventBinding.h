#pragma once

#include "binding/BindingEngine.h"
#include "binding/BindingTracker.h"
#include "binding/IEventBind.h"
#include "platform/utils/exceptions.h"

class IBindingOwner;

// Whether the method for an event returns a result through one of its arguments, a reference or a bool*.
template <class F>
inline constexpr bool expectsResult = false;
template <class... Args>
inline constexpr bool expectsResult<void(Args...)> =
    ((std::is_lvalue_reference_v<Args> || std::is_same_v<Args, bool*>) || ...);

// The member of a control for one event. A bind has to be established before the event is fired. The bind may
// lack a method: then firing the event does nothing. The arguments must match the signature of the bind. An
// exception thrown by the method is caught and logged. But if the event expects a result, the exception
// reaches the code that fires the event.
// An event with an owner first makes this control write its pending values. Otherwise the method would, for
// instance, delete the row that was selected before.
class IEventBinding {
public:
    IEventBinding() = default;
    explicit IEventBinding(Framework::IEventBind& bind) : bind(&bind) {}

    void EstablishBind(Framework::IEventBind& newBind);
    void SetOwner(IBindingOwner& control) { owner = &control; }
    bool IsEstablished() const { return bind != nullptr; }
    Framework::IEventBind* GetEventBind() const { return bind; }
    IBindingTracker& Tracker() { return tracker; }

    void Fire() { FireAs<void()>(); }
    void Fire(unsigned value) { FireAs<void(unsigned)>(value); }
    void Fire(TmsStringT<wchar_t> value) { FireAs<void(TmsStringT<wchar_t>)>(value); }

    // Fires an event of the signature F, for instance `FireAs<void(WXmlNode)>(node)`.
    template <class F, class... Args>
    void FireAs(Args&&... arguments) {
        if (!WritePendingValues()) return;
        // Copied, because the method may destroy the control, and this member with it.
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
                if constexpr (expectsResult<void(Args...)>)
                    invoke();
                else
                    TmsPlatform::CallProgram(L"An event handler", invoke);
            });
        }
    };

    bool WritePendingValues();  // false: the owner was destroyed, and this member with it
    std::unique_ptr<BindingTracker> CopyTracker() const { return std::make_unique<BindingTracker>(tracker); }

    Framework::IEventBind* bind = nullptr;  // not owned
    IBindingOwner* owner = nullptr;         // null: the event writes nothing
    BindingTracker tracker;
};
