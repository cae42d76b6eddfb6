#pragma once

#include "binding/IEventBind.h"
#include "platform/bindery/data-source.h"

template <class F>
class DelegateInvokable;
template <class... Args>
class DelegateInvokable<void(Args...)> : public Framework::BindingHelpers::IInvokable<void(Args...)> {
public:
    explicit DelegateInvokable(const TmsUtils::Delegate<void(Args...)>& delegate) : delegate(delegate) {}

    bool Invoke(Args... arguments) override {
        if (!delegate) return false;
        delegate(std::forward<Args>(arguments)...);
        return true;
    }

private:
    TmsUtils::Delegate<void(Args...)> delegate;
};

// An event bind that calls a C++ delegate, not a data source. Through such a bind, the managed control in a
// WCmnUI_WPFHost requests another size.
template <class F>
class DelegateEventBind : public Framework::IEventBind {
public:
    explicit DelegateEventBind(const TmsUtils::Delegate<F>& delegate) : invokable(delegate) {}

    const runtime_type_base& GetValueType() const override { return TypeOf<F>(); }
    Framework::UpdateTypeEnum GetUpdateType() const override { return Framework::Immediate; }
    void Init(const TmsStringT<wchar_t>&, IDataSource*, const TmsStringT<wchar_t>&,
              Framework::UpdateTypeEnum) override {}
    bool IsBound() const override { return false; }
    void Connect() override {}
    Framework::BindingHelpers::IInvokableBase* GetInvokable() override { return &invokable; }

private:
    DelegateInvokable<F> invokable;
};
