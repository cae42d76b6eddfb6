#pragma once

#include "platform/bindery/data-source.h"

// The data sources of one data context, or the shared ones of the root provider. FindDataSource also searches
// the parent providers.
class IDataSourceProvider {
public:
    virtual IDataSourceProvider* MakeChild(const wchar_t* categories, IDataContext* context) = 0;
    virtual IDataSource* FindOwnDataSource(const wchar_t* name) = 0;
    virtual IDataSource* FindDataSource(const wchar_t* name) = 0;
    virtual IDataSource& FindDataSourceReference(const wchar_t* name) = 0;  // throws a string if not found
    virtual void AddDataSource(IDataSource* dataSource) = 0;                // takes ownership
    virtual void RemoveDataSource(IDataSource* dataSource) = 0;
    virtual void Shutdown() = 0;  // called when the data context ends; look-ups still work afterwards
    virtual IDataContext* GetDataContext() = 0;
    virtual const TmsStringT<wchar_t>& GetCategories() = 0;

    static void Destroy(IDataSourceProvider* provider);  // also destroys its data sources, the latest first

protected:
    virtual ~IDataSourceProvider() = default;
};

// Creates data sources of one class, for contexts that have one of the categories in GetContextNames.
class IDataSourceFactory {
public:
    virtual ~IDataSourceFactory() = default;
    virtual const TmsStringT<wchar_t>& GetDataSourceName() = 0;
    virtual IDataSource* Create(IDataSourceProvider* provider) = 0;  // may return null
    virtual const wchar_t* GetContextNames() = 0;                    // categories, separated by ","
};

class IDataSourceRegistrar {
public:
    static IDataSourceRegistrar& GetInstance();  // can be used before and after main

    virtual void Register(IDataSourceFactory* factory) = 0;
    virtual void UnRegister(IDataSourceFactory* factory) = 0;
    virtual void OnApplicationStart() = 0;
    virtual void OnApplicationEnd() = 0;  // destroys the data sources of the root provider
    virtual IDataSourceProvider* GetRootProvider() = 0;
    virtual void OnNewProvider(IDataSourceProvider* provider) = 0;  // creates the provider's data sources

protected:
    virtual ~IDataSourceRegistrar() = default;
};

// Registers a factory of X for contexts that have one of the listed categories:
//     static DataSourceFactory<ModalResultDS> factory(L"frame,ModalResultDS");
template <class X>
class __attribute__((visibility("hidden"))) DataSourceFactory : public IDataSourceFactory {
public:
    explicit DataSourceFactory(const wchar_t* contextNames) : contextNames(contextNames) {
        IDataSourceRegistrar::GetInstance().Register(this);
    }
    ~DataSourceFactory() override { IDataSourceRegistrar::GetInstance().UnRegister(this); }

    const TmsStringT<wchar_t>& GetDataSourceName() override { return X::GetRegisteredDataSourceName(); }
    IDataSource* Create(IDataSourceProvider* provider) override {
        return X::CreateDataSourceInstance(provider);
    }
    const wchar_t* GetContextNames() override { return contextNames; }

private:
    const wchar_t* contextNames;
};

template <class X>
X* DataSource<X>::CreateDataSourceInstance(IDataSourceProvider* provider) {
    auto dataSource = std::make_unique<X>();
    dataSource->SetDataSourceProvider(provider);
    dataSource->PostConstruct();
    return dataSource.release();
}
template <class X>
X* DataSource<X>::GetDataSource(IDataSourceProvider* provider) {
    return provider ? dynamic_cast<X*>(provider->FindDataSource(GetRegisteredDataSourceName())) : nullptr;
}

// Lets a data source listen to properties of other data sources. The listeners are removed when either side
// is destroyed.
class DataListener {
public:
    virtual ~DataListener();
    DataListener() = default;
    DataListener(const DataListener&) = delete;
    DataListener& operator=(const DataListener&) = delete;

protected:
    // Calls `listener` when the property of the other data source changes. False: that data source was not
    // found.
    bool AddDataListener(IDataSourceProvider* provider, const wchar_t* sourceName,
                         const TmsStringT<wchar_t>& property, const IBroadcaster::Listener& listener);
    bool HasDataListeners() const { return !listeners.empty(); }
    void RemoveDataListeners();
    // Should start listening to other data sources, by AddDataListener. Called when a listener is registered
    // on this data source, unless this data source already listens to others.
    virtual void InitDataListeners() {}

private:
    struct Registration {
        IDataSource* source;
        TmsStringT<wchar_t> property;
        IBroadcaster::Listener listener;
        DataListener* owner;
        static void OnSourceDestroyed(void* self);
    };
    std::vector<std::unique_ptr<Registration>> listeners;
};

template <class X>
class DataSourceListener : public DataSource<X>, public DataListener {
public:
    void Register(const IBroadcaster::Listener& listener, const TmsStringT<wchar_t>& name) override {
        if (!HasDataListeners()) InitDataListeners();
        DataSource<X>::Register(listener, name);
    }
    void RegisterP(const IBroadcaster::NamedListener& listener, const TmsStringT<wchar_t>& name) override {
        if (!HasDataListeners()) InitDataListeners();
        DataSource<X>::RegisterP(listener, name);
    }

protected:
    bool AddDataListener(const wchar_t* sourceName, const TmsStringT<wchar_t>& property,
                         const IBroadcaster::Listener& listener) {
        return DataListener::AddDataListener(this->GetDataSourceProvider(), sourceName, property, listener);
    }
};
