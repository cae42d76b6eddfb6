#pragma once

#include <functional>
#include <memory>

#include "binding/IDataBind.h"

class IDataContext;
class IDataSource;

namespace Framework {

namespace BindingHelpers {

class IInvokableBase {
public:
    virtual ~IInvokableBase() = default;
};

// Calls the method that an event is bound to.
template <class F>
class IInvokable;
template <class... Args>
class IInvokable<void(Args...)> : public virtual IInvokableBase {
public:
    virtual bool Invoke(Args... arguments) = 0;  // false: no method was found
};

}  // namespace BindingHelpers

// An event of a control, bound to a method of a data source.
class IEventBind : public IBaseBind {
public:
    using ActiveViewBind = IDataBind<IDataContext*>;
    using ActiveViewChanged = std::function<void(IEventBind*, ActiveViewBind*)>;

    ~IEventBind() override;
    BindTypeEnum GetBindType() const override { return TwoWay; }
    virtual void Init(const TmsStringT<wchar_t>& contextName, IDataSource* dataSource,
                      const TmsStringT<wchar_t>& methodPath, UpdateTypeEnum updateType) = 0;
    virtual bool IsBound() const = 0;
    virtual void Connect() = 0;  // looks the method up
    virtual BindingHelpers::IInvokableBase* GetInvokable() = 0;

    // Calls `onChanged` whenever another view becomes active, to bind the event to the data source of that
    // view.
    void FollowActiveView(std::unique_ptr<ActiveViewBind> newActiveViewBind, ActiveViewChanged onChanged);

private:
    void OnActiveViewChanged();

    std::unique_ptr<ActiveViewBind> activeViewBind;
    ActiveViewChanged onActiveViewChanged;
};

}  // namespace Framework
