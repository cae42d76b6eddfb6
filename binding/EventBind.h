#pragma once

#include "binding/IEventBind.h"
#include "binding/PropertyAccessors.h"

namespace Framework {

namespace BindingHelpers {

class NoEventType {};

// Finds and calls the method for an event: one with all arguments of the event, or else one that lacks the
// last ones. Defined in EventBind.cpp.
template <class F>
class EventType;

}  // namespace BindingHelpers

// An event that is bound to a method of one data source. The method has the arguments of the event, but may
// leave off the last ones. With a path like "Open:recent", the method "Open" gets the text "recent" as an
// additional first argument.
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
