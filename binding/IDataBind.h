#pragma once

#include "binding/BaseBind.h"
#include "platform/utils/delegate.h"

namespace Framework {

using BindListener = TmsUtils::Delegate<void()>;

// A bind of a value. Listeners are only notified that the value may have changed; they read it when they need
// it. A listener has to be removed before the bind is destroyed.
class IBaseDataBind : public IBaseBind {
public:
    virtual void AddListener(const BindListener& listener) = 0;
    virtual void RemoveListener(const BindListener& listener) = 0;
    // Prepares the bind for use, for instance by looking up the property. The context is null unless a text
    // is being parsed.
    virtual void Connect(BindParseContext* context) = 0;
    virtual const runtime_type_base& GetDataType() const = 0;
};

template <class T>
class IDataBind : public IBaseDataBind {
public:
    const runtime_type_base& GetDataType() const override { return GetValueType(); }
    virtual void Read(T& value) = 0;  // may leave `value` unchanged, as when the data source is destroyed
    virtual void Write(const T& value) = 0;
};

}  // namespace Framework
