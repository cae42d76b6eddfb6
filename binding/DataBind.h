#pragma once

#include "binding/IDataBind.h"
#include "binding/PropertyAccessors.h"

namespace Framework {

class IPropertyBind {
public:
    virtual ~IPropertyBind() = default;
    // If the property has a setter but the binding is one-way, logs that the user's input is lost.
    virtual void LogLostValue() const = 0;
};

// A bind to a property of one data source. Instantiated for all value types in DataBind.cpp.
template <class T>
class WDataBind : public IDataBind<T>, public IPropertyBind {
public:
    using Str = TmsStringT<wchar_t>;

    WDataBind(const Str& contextName, IDataSource* dataSource, const Str& path, BindTypeEnum bindType,
              UpdateTypeEnum updateType);

    const runtime_type_base& GetValueType() const override { return TypeOf<T>(); }
    BindTypeEnum GetBindType() const override { return bindType; }
    UpdateTypeEnum GetUpdateType() const override { return updateType; }
    void AddListener(const BindListener& listener) override;
    void RemoveListener(const BindListener& listener) override;
    bool IsConnected() const { return getter || argedGetter || setter || argedSetter; }
    void Connect(BindParseContext* context) override;  // looks up the getter and setter
    void Read(T& value) override;
    void Write(const T& value) override;
    void LogLostValue() const override;

private:
    DataSourcePointer dataSource;
    TmsUtils::Delegate<T()> getter;
    BindTypeEnum bindType;
    UpdateTypeEnum updateType;
    TmsUtils::Delegate<T(const Str&)> argedGetter;
    TmsUtils::Delegate<void(const T&)> setter;
    TmsUtils::Delegate<void(const Str&, const T&)> argedSetter;
};

}  // namespace Framework
