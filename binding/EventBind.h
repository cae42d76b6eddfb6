#pragma once

#include "binding/IEventBind.h"
#include "binding/PropertyAccessors.h"

namespace Framework {

namespace BindingHelpers {

class NoEventType {};

// The resolved methods of an event: its own signature first, then each shorter one. Its parts stand in the
// source.
template <class F>
class EventType;

}  // namespace BindingHelpers

// Bound to one named data source. A method is found under its own name with the event's signature, with a
// text argument in front, or with the last arguments left off.
template <class F>
class WEventBind : public IEventBind {
public:
    explicit WEventBind(UpdateTypeEnum updateType = Timer);
    ~WEventBind() override;

    const runtime_type_base& GetValueType() const override;
    UpdateTypeEnum GetUpdateType() const override { return updateType; }
    void Init(const TmsStringT<wchar_t>& contextName, IDataSource* dataSource,
              const TmsStringT<wchar_t>& methodPath, UpdateTypeEnum updateType) override;
    bool IsBound() const override { return dataSource != nullptr; }
    void Connect() override;
    BindingHelpers::IInvokableBase* GetInvokable() override;

private:
    std::unique_ptr<BindingHelpers::EventType<F>> invokable;
    DataSourcePointer dataSource;
    UpdateTypeEnum updateType;
};

}  // namespace Framework
