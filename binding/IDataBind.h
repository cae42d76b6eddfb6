#pragma once

#include "binding/BaseBind.h"
#include "platform/utils/delegate.h"

namespace Framework {

using BindListener = TmsUtils::Delegate<void()>;

// A bind that carries a value. Listeners are told that it may have changed; they read it again when they want
// it. Whoever adds a listener removes it before the bind goes.
class IBaseDataBind : public IBaseBind {
public:
    virtual void AddListener(const BindListener& listener) = 0;
    virtual void RemoveListener(const BindListener& listener) = 0;
    virtual void Connect(BindParseContext* context) = 0;  // once, after it was built; null outside a parse
    virtual const runtime_type_base& GetDataType() const = 0;
};

template <class T>
class IDataBind : public IBaseDataBind {
public:
    const runtime_type_base& GetDataType() const override { return GetValueType(); }
    virtual void Read(T& value) = 0;  // unchanged when there is nothing to give
    virtual void Write(const T& value) = 0;
};

}  // namespace Framework
