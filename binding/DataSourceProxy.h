#pragma once

#include <map>

#include "platform/bindery/data-source.h"

namespace Framework {

// A data source that exposes the members of another one, the target. The target can be replaced.
class DataSourceProxy : public IDataSourceImpl, public IDataSourceBase {
public:
    explicit DataSourceProxy(const wchar_t* name) : name(name) {}
    ~DataSourceProxy() override;

    void SetDataSource(IDataSource* newTarget);  // must not be null
    void PostConstruct();                        // exposes the members of the current target
    TmsStringT<wchar_t> GetDataSourceName() override { return name; }
    IDataContext* GetDataContext();  // the context of the target, or null

private:
    // One member that the proxy exposes. Delegates point to the entry, so its address must not change.
    struct Entry {
        DataSourceProxy* owner;
        TmsStringT<wchar_t> name;
        // The method or accessor `name` of the target. Empty: there is no target, or it has none of this name
        // and type.
        TmsUtils::DelegateMemento delegate;
        const runtime_type_base* type;

        IDataSource* GetTarget() const { return owner->target; }
        void OnChanged() { owner->UpdateListeners(name); }
    };

    IDataSource* GetDataSourceBase() override { return this; }
    DataSourceImpl* GetDataSourceBaseImpl() override { return this; }
    void Publish(Entry& entry);
    void UnregisterFromBaseDataSource();
    void BaseDataSourceDeleted();

    TmsStringT<wchar_t> name;
    TmsStringT<wchar_t> targetName;
    IDataSource* target = nullptr;
    std::map<TmsStringT<wchar_t>, Entry> entries;
};

}  // namespace Framework
