#pragma once

#include "binding/IDataBind.h"
#include "platform/bindery/runtime-type.h"

namespace Framework {

// A bind whose value never changes, such as a constant in a binding text or the default of a property.
template <class T>
class __attribute__((visibility("hidden"))) WOneTimeConstantBind : public IDataBind<T> {
public:
    explicit WOneTimeConstantBind(const T& constant) : value(constant) {}

    const runtime_type_base& GetValueType() const override { return TypeOf<T>(); }
    BindTypeEnum GetBindType() const override { return OneTime; }
    UpdateTypeEnum GetUpdateType() const override { return NoUpdate; }
    void AddListener(const BindListener&) override {}
    void RemoveListener(const BindListener&) override {}
    void Connect(BindParseContext*) override {}
    void Read(T& out) override { out = value; }
    void Write(const T&) override {}

private:
    T value;
};

}  // namespace Framework
