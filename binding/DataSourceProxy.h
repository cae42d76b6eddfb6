#pragma once

#include <map>

#include "platform/bindery/data-source.h"

namespace Framework {

// Shows, under a name of its own, whatever data source is set.
class DataSourceProxy : public IDataSourceImpl, public IDataSourceBase {
public:
    explicit DataSourceProxy(const wchar_t* name) : name(name) {}
    ~DataSourceProxy() override;

    void SetDataSource(IDataSource* newTarget);  // never null
    void PostConstruct();                        // shows the present target
    TmsStringT<wchar_t> GetDataSourceName() override { return name; }
    IDataContext* GetDataContext();  // the target's

private:
    // One reflected name. Published delegates and registered listeners point here.
    struct Entry {
        DataSourceProxy* owner;
        TmsStringT<wchar_t> name;
        TmsUtils::DelegateMemento delegate;  // the target's; empty: it has none of this type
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
