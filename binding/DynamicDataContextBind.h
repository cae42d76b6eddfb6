#pragma once

#include <memory>
#include <vector>

#include "binding/DataBind.h"

class IDataContext;

namespace Framework {

// A bind to a property of a data source of the active view. When another view becomes active, the data source
// is looked up in the context of that view.
template <class T>
class DynamicDataContextBind : public IDataBind<T>, public IPropertyBind, public TmsUtils::LifetimeTracked {
public:
    using Str = TmsStringT<wchar_t>;
    using ContextBind = std::unique_ptr<IDataBind<IDataContext*>>;

    DynamicDataContextBind(ContextBind&& contextBind, const Str& contextName, IDataSource* dataSource,
                           const Str& path, BindTypeEnum bindType, UpdateTypeEnum updateType);
    ~DynamicDataContextBind() override;

    const runtime_type_base& GetValueType() const override { return TypeOf<T>(); }
    BindTypeEnum GetBindType() const override { return bindType; }
    UpdateTypeEnum GetUpdateType() const override {
        return forcesImmediateUpdate ? SuperImmediate : updateType;
    }
    void AddListener(const BindListener& listener) override;
    void RemoveListener(const BindListener& listener) override;
    void Connect(BindParseContext* context) override;
    void Read(T& value) override;
    void Write(const T& value) override;
    void LogLostValue() const override;

private:
    void OnContextChanged();
    void TrackFunctionSource(IDataSource* dataSource);
    void OnFunctionSourceDestroyed();
    void NotifyListeners();

    std::shared_ptr<WDataBind<T>> inner;  // null: the data source was not found
    ContextBind contextBind;
    std::vector<BindListener> listeners;
    BindTypeEnum bindType;
    UpdateTypeEnum updateType;
    // The data source of the value that the controls read last. This data source may belong to a view that is
    // not active any more. Set only if T is Any: the value may then be a function, which controls must not
    // call after this data source is destroyed.
    IDataSource* functionSource = nullptr;
    bool forcesImmediateUpdate = false;
};

}  // namespace Framework
