#pragma once

#include <cstdint>
#include <typeinfo>

#include "platform/bindery/broadcaster.h"
#include "platform/bindery/reflectable.h"
#include "platform/kernel/types.h"
#include "platform/utils/lifetime.h"

class DataSourceImpl;
class IDataContext;
class IDataSourceProvider;
class WXmlNode;

class ITamsoGeneric {
public:
    virtual ~ITamsoGeneric() = default;
    // Sets `out` to the interface. False: there is no such interface, and `out` is unchanged.
    virtual bool FindInterfaceByIID(const GUID&, void** /*out*/) { return false; }
};

// An object with properties and methods, which UI documents use by name.
class IDataSource : public ITamsoGeneric, public IReflectable, public IBroadcaster {
public:
    virtual TmsStringT<wchar_t> GetDataSourceName() = 0;
    virtual void SetDataSourceProvider(IDataSourceProvider* provider) = 0;
    virtual IDataSourceProvider* GetDataSourceProvider() = 0;

    static void Destroy(IDataSource* dataSource);  // null is allowed
};

// Gets the data source from any of its interfaces.
class IDataSourceBase {
public:
    virtual ~IDataSourceBase() = default;
    virtual IDataSource* GetDataSourceBase() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual DataSourceImpl* GetDataSourceBaseImpl() = 0;
};

namespace ITamsoGenericDetail {

// The result of a look-up: a data source or null. Converts to a pointer to any interface; null, if the data
// source does not implement it.
class FindInterfaceProxy {
public:
    explicit FindInterfaceProxy(IDataSource* dataSource) : dataSource(dataSource) {}

    template <class T>
    operator T*() const {
        return dynamic_cast<T*>(dataSource);
    }
    bool FindInterfaceByIID(const GUID& id, void** out) const {
        return dataSource && dataSource->FindInterfaceByIID(id, out);
    }

private:
    IDataSource* dataSource;
};

}  // namespace ITamsoGenericDetail

// The common part of all data sources. A virtual base, so it is destroyed last.
class DataSourceImpl : public IBroadcasterImpl<IReflectableImpl<IDataSource>>,
                       public TmsUtils::PostConstructible {
public:
    DataSourceImpl() = default;
    ~DataSourceImpl() override;
    DataSourceImpl(const DataSourceImpl&) = delete;
    DataSourceImpl& operator=(const DataSourceImpl&) = delete;

    void SetDataSourceProvider(IDataSourceProvider* newProvider) override;
    IDataSourceProvider* GetDataSourceProvider() override { return provider; }
    // Null without a provider, for instance in a constructor, and for data sources of the root provider.
    IDataContext* GetDataContext();
    void UpdateListeners(const TmsStringT<wchar_t>& names) override;

private:
    friend class DataSourceProvider;
    IDataSourceProvider* provider = nullptr;
};
using IDataSourceImpl = DataSourceImpl;

namespace details {

// Wrap a getter or setter in a function with the signature `T()` or `void(const T&)`, where T is the type of
// the property. The member function itself may, for instance, return a reference or take a T by value.
template <auto getter>
struct PropertyGetter;
template <class C, class R, R (C::*getter)()>
struct PropertyGetter<getter> {
    using Class = C;
    using Value = std::remove_cvref_t<R>;
    static Value Get(void* object) { return (static_cast<C*>(object)->*getter)(); }
};
template <class C, class R, R (C::*getter)() const>
struct PropertyGetter<getter> {
    using Class = C;
    using Value = std::remove_cvref_t<R>;
    static Value Get(void* object) { return (static_cast<const C*>(object)->*getter)(); }
};
template <auto setter, class T>
struct PropertySetter;
template <class C, class R, class A, R (C::*setter)(A), class T>
struct PropertySetter<setter, T> {
    using Class = C;
    static void Set(void* object, const T& value) { (static_cast<C*>(object)->*setter)(value); }
};

TmsStringT<wchar_t> BareClassName(const std::type_info& type);

}  // namespace details

// Base of a class X that is a part of a data source. Calls X::FillDataSourceMap, which registers the
// properties and methods of X.
template <class X>
class PartialDataSource : public virtual DataSourceImpl {
public:
    PartialDataSource() { CallOnPostConstruct({static_cast<PartialDataSource*>(this), &FillMap}); }

protected:
    template <auto getter>
    void RegisterProperty(const TmsStringT<wchar_t>& name) {
        using Getter = details::PropertyGetter<getter>;
        typename Getter::Class* object = static_cast<X*>(this);
        AddProperty<typename Getter::Value>(name, {object, &Getter::Get});
    }
    template <auto getter, auto setter>
    void RegisterReadWriteProperty(const TmsStringT<wchar_t>& name) {
        using Getter = details::PropertyGetter<getter>;
        using Setter = details::PropertySetter<setter, typename Getter::Value>;
        typename Getter::Class* read = static_cast<X*>(this);
        typename Setter::Class* write = static_cast<X*>(this);
        AddProperty<typename Getter::Value>(name, {read, &Getter::Get}, {write, &Setter::Set});
    }
    template <auto getter, auto... setter>
    void RegisterStringProperty(const TmsStringT<wchar_t>& name) {
        RegisterTyped<TmsStringT<wchar_t>, getter, setter...>(name);
    }
    template <auto getter, auto... setter>
    void RegisterIntProperty(const TmsStringT<wchar_t>& name) {
        RegisterTyped<int, getter, setter...>(name);
    }
    template <auto getter, auto... setter>
    void RegisterUIntProperty(const TmsStringT<wchar_t>& name) {
        RegisterTyped<unsigned, getter, setter...>(name);
    }
    template <auto getter, auto... setter>
    void RegisterXmlNodeProperty(const TmsStringT<wchar_t>& name) {
        RegisterTyped<WXmlNode, getter, setter...>(name);
    }
    template <auto method>
    void RegisterMethod(const TmsStringT<wchar_t>& name) {
        AddMethod(name, TmsUtils::MakeDelegate<method>(static_cast<X*>(this)));
    }
    // Registers a name that has listeners but no value.
    void MakeEventSource(const TmsStringT<wchar_t>& name) { _AddDelegate(name, {}, TypeOf<void()>()); }

private:
    template <class T, auto getter, auto... setter>
    void RegisterTyped(const TmsStringT<wchar_t>& name) {
        static_assert(std::is_same_v<T, typename details::PropertyGetter<getter>::Value>);
        if constexpr (sizeof...(setter) == 0)
            RegisterProperty<getter>(name);
        else
            RegisterReadWriteProperty<getter, setter...>(name);
    }
    template <class F>
    void AddMethod(const TmsStringT<wchar_t>& name, const TmsUtils::Delegate<F>& method) {
        _AddDelegate(name, method, TypeOf<F>());
    }
    static void FillMap(void* self) {
        static_cast<X*>(static_cast<PartialDataSource*>(self))->FillDataSourceMap();
    }
};

template <class X>
class DataSource : public PartialDataSource<X>, public IDataSourceBase {
public:
    // The name of the class without its namespace.
    static const TmsStringT<wchar_t>& GetRegisteredDataSourceName() {
        static const TmsStringT<wchar_t> name = details::BareClassName(typeid(X));
        return name;
    }
    TmsStringT<wchar_t> GetDataSourceName() override { return GetRegisteredDataSourceName(); }
    IDataSource* GetDataSourceBase() override { return this; }
    DataSourceImpl* GetDataSourceBaseImpl() override { return this; }

    static X* CreateDataSourceInstance(IDataSourceProvider* provider);
    static X* GetDataSource(IDataSourceProvider* provider);

    // Has no effect; programs may call it.
    static void AutoCreateInstance() {}
};
